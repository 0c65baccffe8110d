/** What a harness or the console finds of Half It, the other party games and Golf on `window`. */
import { STATE_VERSION } from '../../core/root';
import type { GolfGame, MatchRecord, NightRecord } from '../../data/records';
import { v45DartColour } from '../../games/challenge/dartboard';
import { HALF_IT_RULE_TYPES } from '../../games/challenge/half-it/rule-types';
import { bowtieParts, v45EvaluateHalfVisit } from '../../games/challenge/half-it/visit';
import { v6537FillThreeDartVisit } from '../../games/challenge/play';
import { renderChallenge } from '../../games/challenge/screen/scorer';
import { m15cHalfOptionsRenderer } from '../../games/challenge/setup/half-it-step';
import { vqTargetRowState } from '../../games/cricket/screens/board/rows';
import { m15dR6GolfNextHoleOrder } from '../../games/golf/rules/holes';
import { golfScorecardState } from '../../games/golf/screens/panel';
import { golfShell } from '../../games/golf/screens/scorer';
import { endTurnLabel } from '../../scorers/frame/classic';

/**
 * The records below take the key stateVersion from this local name by shorthand, so renaming the
 * constant would rename a published member.
 */
const stateVersion = STATE_VERSION;

/**
 * The members are the functions and tables that the screens' modules export, so a harness runs the
 * same code and not a copy. Only VqV6537CrossGame is frozen, so an assignment to one of its
 * members does not take effect; the other four records stay open to change.
 */
export const halfItGolfNames = {
  VqM15CHalfGolfScorers: {
    milestone: 'M1.5C-half-it-golf-modern-scorers',
    stateVersion,
    // String() turns the drawn scorer into plain text, so a caller need not know the type that the
    // drawing code returns.
    renderHalf: (night: NightRecord | null, match: MatchRecord) => String(renderChallenge(night, match)),
    renderGolf: (game: GolfGame) => String(golfShell(game)),
    golfScorecardState,
  },
  VqM15DR6HalfItQA: {
    stateVersion,
    ruleTypes: HALF_IT_RULE_TYPES,
    restoredModernBuilderTypes: ['Any Score', 'Pie Wedge', 'Bowtie'],
    render: m15cHalfOptionsRenderer,
  },
  VqHalfIt7116: { evaluate: v45EvaluateHalfVisit, colour: v45DartColour, parts: bowtieParts },
  VqV6537CrossGame: Object.freeze({
    stateVersion,
    targetRowState: vqTargetRowState,
    fillThreeDartVisit: v6537FillThreeDartVisit,
    // A match without an engine, or with a missing or non-numeric count, gives NaN, which becomes
    // 0 here. A dartsInTurn of 2 is passed on as 2.
    bullsEndLabel: (match: MatchRecord) => endTurnLabel(Number(match.engine?.dartsInTurn) || 0),
  }),
  VqM15DR6PhysicalQA: {
    milestone: 'M1.5D-R6-darts-night-physical-qa-refinement',
    stateVersion,
    nextGolfOrder: m15dR6GolfNextHoleOrder,
  },
};
