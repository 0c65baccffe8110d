/** What a harness or the console finds of Half It and Golf on `window`. */
import { STATE_VERSION } from '../core/root';
import type { GolfGame } from '../data/records';
import { m15dR6GolfNextHoleOrder } from '../games/golf/holes';
import { golfScorecardState } from '../games/golf/screens/panel';
import { golfShell } from '../games/golf/screens/scorer';

const stateVersion = STATE_VERSION;

export const halfItGolfNames = {
  VqM15CHalfGolfScorers: {
    milestone: 'M1.5C-half-it-golf-modern-scorers',
    stateVersion,
    renderGolf: (game: GolfGame) => String(golfShell(game)),
    golfScorecardState,
  },
  VqM15DR6PhysicalQA: {
    milestone: 'M1.5D-R6-darts-night-physical-qa-refinement',
    stateVersion,
    nextGolfOrder: m15dR6GolfNextHoleOrder,
  },
};
