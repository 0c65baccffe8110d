/** Every group of the report, in its order. A group may stand here more than once; a key may not. */
import { cricketSetup, scoringModes } from './launch/cricket';
import { waterPenalty } from './launch/golf-holes';
import { halfItAndGolf } from './launch/half-it-and-golf';
import { venueRelease } from './launch/venue';
import { setupOptions } from './layout/picker-form';
import { golfTouchTargets, scorerVisibility } from './layout/scorer-visibility';
import { density, responsiveShell, scrollAuthority, setupWorkflow } from './layout/scrolling';
import { tabletReflow } from './layout/tablet-reflow';
import { architecture } from './rules/architecture';
import { CORE_GROUPS } from './rules/core';
import type { Group } from './runner';
import { localAdmin } from './screens/admin';
import { leavingAndMusic } from './screens/leaving';
import { targetScorer } from './screens/target-scorer';
import { turnEnds } from './screens/turn-ends';
import { usability } from './screens/usability';
import { FAMILY_GROUPS } from './setup/families';
import { modeAndFormat, playerSearch, playerSelection, teamIsolation } from './setup/mode-and-players';
import { setupShell, x01Options } from './setup/structure';
import { teamBalance, turnOrder } from './setup/turn-order';

/** What `VqM22Runtime.runTests` gives. */
export const RUNTIME_GROUPS: Group[] = [
  ...CORE_GROUPS,

  // Games, roster, appearance and teams.

  // Layout of the scorers and the shell.
  tabletReflow,

  // The shared setup, launches and the venue.
  scorerVisibility,
  leavingAndMusic,
  setupShell,
  x01Options,
  ...FAMILY_GROUPS,
  modeAndFormat,
  playerSelection,
  playerSearch,
  teamIsolation,
  turnOrder,
  teamBalance,
  scoringModes,
  waterPenalty,
  cricketSetup,
  halfItAndGolf,
  venueRelease,

  // League operations.
];

/** All that stands before the architecture. */
export const PROTECTED_GROUPS: Group[] = [
  ...RUNTIME_GROUPS,

  // The target scorer, settings and the responsive shell.
  targetScorer,
  turnEnds,
  golfTouchTargets,
  setupOptions,
  localAdmin,
  usability,
  responsiveShell,
  density,
  setupWorkflow,
  scrollAuthority,
];

export const GROUPS: Group[] = [...PROTECTED_GROUPS, architecture];
