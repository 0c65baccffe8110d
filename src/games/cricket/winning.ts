/** Who has won: by closing everything, by points on a dead board, or by rank when the rounds of Tactics run out. */
import { ops } from '../../core/operations';
import type { CompetitorId, MatchRecord, NightRecord } from '../../data/records';
import { t65Complete } from '../../domain/match/result/completion';
import { vqFinished } from '../../domain/match/result/placements';
import { goesToBull } from '../../domain/match/throwing/bull-decider';
import { activeNight } from '../../domain/open-play';
import { competitorIds, isTeamPlay } from '../../domain/sides/sides';
import {
  hasClosed,
  marksOn,
  pointsOf,
  type Target,
  type TargetEngine,
  targetEngine,
  targetsOf,
  variantOf,
} from './engine';
import { opponentsOf } from './rules';

export const targetClosedAll = (engine: TargetEngine, id: CompetitorId, targets: readonly Target[]): boolean =>
  targets.every(target => hasClosed(engine, id, target));

export const closedCount = (engine: TargetEngine, id: CompetitorId, targets: readonly Target[]): number =>
  targets.filter(target => hasClosed(engine, id, target)).length;

/** The higher one is better: Cut-Throat is won with the fewest points. */
const standing = (match: MatchRecord, id: CompetitorId) =>
  pointsOf(targetEngine(match), id) * (variantOf(match) === 'cutthroat' ? -1 : 1);

/** Level points are enough. Whoever has a place under Finish All is no opponent any more. */
export function targetWinReady(match: MatchRecord, id: CompetitorId, targets = targetsOf(match)): boolean {
  if (vqFinished(match, id) || !targetClosedAll(targetEngine(match), id, targets)) return false;
  const rivals = opponentsOf(match, id).filter(other => !vqFinished(match, other));
  return !match.scoringMode || rivals.every(other => standing(match, id) >= standing(match, other));
}

/**
 * Who finishes with a dart that was no miss, the winner first. Once everyone has closed everything no dart can be
 * entered any more, so the points decide for all who are left.
 */
export function finishersAfter(match: MatchRecord, thrower: CompetitorId): CompetitorId[] {
  const own = targetWinReady(match, thrower) ? [thrower] : [];
  const everyone = competitorIds(match);
  if (!everyone.every(id => targetClosedAll(targetEngine(match), id, targetsOf(match)))) return own;
  const left = everyone.filter(id => !own.includes(id) && !vqFinished(match, id));
  return [...own, ...left.sort((a, b) => standing(match, b) - standing(match, a))];
}

export function declareWinner(night: NightRecord | null, match: MatchRecord, winner: CompetitorId): void {
  if (isTeamPlay(match)) t65Complete(match, winner);
  else ops.completeMatch(night, match, winner);
}

const RANK = { closedTarget: 100_000, mark: 1000 };

function boardRank(match: MatchRecord, id: CompetitorId): number {
  const [engine, targets] = [targetEngine(match), targetsOf(match)];
  const marks = targets.reduce((sum, target) => sum + marksOn(engine, id, target), 0);
  return closedCount(engine, id, targets) * RANK.closedTarget + marks * RANK.mark;
}

const t65TargetRank = (match: MatchRecord, id: CompetitorId): number =>
  boardRank(match, id) + pointsOf(targetEngine(match), id);

/** Turns that a competitor has in a leg; 0 means any number. */
export const roundLimitOf = (match: MatchRecord): number =>
  variantOf(match) === 'tactics' ? Math.max(0, Number(match.maxRounds) || 0) : 0;

/** Whether nobody has a turn left, once the open one of `thrower` is counted, too. */
export function roundsUsedUp(match: MatchRecord, thrower?: CompetitorId): boolean {
  const limit = roundLimitOf(match);
  const turnsOf = (id: CompetitorId) => (targetEngine(match).rounds?.[id] ?? 0) + Number(id === thrower);
  return limit > 0 && competitorIds(match).every(id => turnsOf(id) >= limit);
}

/** Whether a leg that is over was won on the board: the points are level, or the rounds had run out before they counted. */
export function boardDecides(match: MatchRecord): boolean {
  const differ = (figure: (id: CompetitorId) => number) => new Set(competitorIds(match).map(figure)).size > 1;
  return (
    !differ(id => pointsOf(targetEngine(match), id)) || (roundsUsedUp(match) && differ(id => boardRank(match, id)))
  );
}

/** Ends the game by rank, or sends those who are level to the Bull. */
export function completeTacticsByLimit(night: NightRecord | null | undefined, match: MatchRecord): void {
  if (match.status === 'completed') return;
  const everyone = competitorIds(match);
  const best = Math.max(...everyone.map(id => t65TargetRank(match, id)));
  const leaders = everyone.filter(id => t65TargetRank(match, id) === best);
  match.challengeTies = leaders;
  const home = night ?? activeNight() ?? null;
  if (!goesToBull(home, match, leaders, 'round-limit')) declareWinner(home, match, leaders[0]!);
}
