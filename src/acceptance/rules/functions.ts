/** The rules that a harness can ask by themselves, as members of `WenloDartsTest`. */
import { seasonFor } from '../../core/clock';
import { cricketTargets } from '../../domain/games/cricket-targets';
import { roundRobin } from '../../domain/nights/stages/matches';
import { cricketTransition, mickeyChoices, mickeyTransition } from '../../games/cricket/rules';
import type { GolfDart, GolfHoleScore } from '../../games/golf/record';
import { nextPlayoffKey } from '../../games/golf/rules/courses';
import {
  golfDartValues,
  golfHoleScoreFromDarts as holeScoreFromDarts,
  golfAdjusted as withoutPenalty,
} from '../../games/golf/rules/scoring';
import { checkoutSuggestion } from '../../games/x01/checkout';
import { validateVisit, x01InQualifies, x01Preview } from '../../games/x01/rules';

// Harnesses know these two by the older rule, in which every dart after the first cost a stroke. The scorer has none.

function golfAdjusted(base: number | null | undefined, dartNumber: number): number | null {
  const score = withoutPenalty(base);
  return score === null ? null : score + dartNumber - 1;
}

function golfHoleScoreFromDarts(darts: readonly GolfDart[]): GolfHoleScore | null {
  // By place, since hand-made darts may have no ids.
  const score = holeScoreFromDarts(darts.map((dart, place) => ({ ...dart, id: String(place) })));
  const best = score?.bestDartId && darts[Number(score.bestDartId)];
  return best ? { ...score, additionalDartPenalty: best.dartNumber - 1, bestDartId: best.id ?? null } : score;
}

export const ruleFunctions = {
  seasonFor,
  roundRobin,
  validateVisit,
  x01Preview,
  checkoutSuggestion,
  cricketTransition,
  mickeyChoices,
  mickeyTransition,
  golfDartValues,
  golfAdjusted,
  golfHoleScoreFromDarts,
  nextPlayoffKey,
  x01InQualifies,
  cricketTargets,
};
