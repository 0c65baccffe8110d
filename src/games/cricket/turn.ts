/** How a turn is counted and handed on, in play and in a replay alike. */

import type { MatchRecord, NightRecord } from '../../data/records';
import { DARTS_A_TURN } from '../../domain/darts';
import { vqNextUnfinishedIndex } from '../../domain/match/result/placements';
import { t65AdvanceCursor } from '../../domain/sides/cursor';
import { applyOrderAtRound } from '../../domain/sides/pending-order';
import { competitorIds, isTeamPlay } from '../../domain/sides/sides';
import { openDarts, scorerOf, targetEngine } from './engine';

/** Counts a dart that is in the log. The turn never passes here: after the third dart it waits. */
export function finishTargetDart(_night: NightRecord | null, match: MatchRecord): boolean {
  const thrown = openDarts(match);
  if (thrown >= DARTS_A_TURN) return false;
  targetEngine(match).dartsInTurn = thrown + 1;
  return true;
}

export function countTurn(match: MatchRecord): void {
  const engine = targetEngine(match);
  // Older engines were stored without these counts.
  engine.rounds ??= Object.fromEntries(competitorIds(match).map(id => [id, 0]));
  const scorer = scorerOf(match);
  engine.rounds[scorer] = (engine.rounds[scorer] ?? 0) + 1;
  engine.dartsInTurn = 0;
  if (isTeamPlay(match)) engine.turnNumber = (engine.turnNumber ?? 1) + 1;
}

/** Lets the next player without a place follow the one at this place of the order; a waiting order may come in. */
export function handOnFrom(match: MatchRecord, index: number): void {
  const engine = targetEngine(match);
  engine.activeIndex = vqNextUnfinishedIndex(match, index);
  if (applyOrderAtRound(match, index, engine.activeIndex)) engine.activeIndex = vqNextUnfinishedIndex(match, -1);
}

export function passTurn(match: MatchRecord): void {
  countTurn(match);
  if (isTeamPlay(match)) t65AdvanceCursor(match);
  else handOnFrom(match, targetEngine(match).activeIndex);
}
