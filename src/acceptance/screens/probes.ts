/** `WenloDartsTest.v6536`: single answers for a harness. No row asks them. */

import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { GolfDart, GolfHoleScore } from '../../games/golf/record';
import { v6536GolfStatDarts } from '../../games/golf/rules/scoring';
import { v25DartStrip } from '../../scorers/frame/classic';
import { RUNTIME_GROUPS } from '../groups';
import { rowsOf } from '../runner';

/**
 * Ids of elements that must all be in the document for stylePresent to say yes.
 */
const SCORER_SHEETS = ['vq-modernization-m13b-shared-scorer-shell', 'ui656-single-screen-scorer'];

/**
 * Apart from the release, each entry is a function, so its answer is worked out when the harness
 * asks and not when the module loads.
 */
export const v6536 = {
  release: 'V6.5.36',
  stateVersion: () => state.version,
  coreAcceptance: () => rowsOf(...RUNTIME_GROUPS),
  targetFreshStrip: () => String(v25DartStrip(['S20'], 0, 0)),
  // Left-out arguments become an empty list and null, so it can be called bare.
  golfStatDarts: (darts?: GolfDart[], score?: GolfHoleScore) => v6536GolfStatDarts(darts ?? [], score ?? null),
  // String applied to a function gives its source text; the function is not called.
  resetSource: () => String(ops.vqGoHomeFromScorer),
  stylePresent: () => SCORER_SHEETS.every(id => document.getElementById(id)),
};
