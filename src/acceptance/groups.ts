/** Every group of the report, in its order. A group may stand here more than once; a key may not. */
import { tabletReflow } from './layout/tablet-reflow';
import { architecture } from './rules/architecture';
import { CORE_GROUPS } from './rules/core';
import type { Group } from './runner';

/** What `VqM22Runtime.runTests` gives. */
export const RUNTIME_GROUPS: Group[] = [
  ...CORE_GROUPS,

  // Games, roster, appearance and teams.

  // Layout of the scorers and the shell.
  tabletReflow,

  // The shared setup, launches and the venue.

  // League operations.
];

/** All that stands before the architecture. */
export const PROTECTED_GROUPS: Group[] = [
  ...RUNTIME_GROUPS,

  // The target scorer, settings and the responsive shell.
];

export const GROUPS: Group[] = [...PROTECTED_GROUPS, architecture];
