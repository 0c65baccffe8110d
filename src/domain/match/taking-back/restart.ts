/** Throwing a leg, or a whole match, anew. Where no engine can be made, nothing is given up. */
import { nowISO } from '../../../core/clock';
import { recordsIn } from '../../../core/json';
import { ops } from '../../../core/operations';
import type { EngineRecord, MatchRecord } from '../../../data/records';
import { t641LegTurnOrder } from '../../sides/order';
import { keepOrderForLeg, setStarterIndex } from '../../sides/pending-order';
import { competitorIds, isTeamPlay, isX01 } from '../../sides/sides';
import { t65SyncActiveIndex } from '../../sides/thrower';
import { newEngine } from '../families';
import { isPaused, m27ResetLifecycle, takeBackLeg } from '../lifecycle';
import { wholly } from './wholly';

/** In Total Darts the engine's own starter is that of a discipline. */
function starterOf(match: MatchRecord): number {
  const kept = isX01(match) ? match.engine?.starterIndex : (match.targetStarterIndex ?? match.challengeStarterIndex);
  return Math.max(0, Number(kept) || 0);
}

/** Begins the running leg again, with the same starter and order. Legs before it stay as they are. */
export function restartLeg(match: MatchRecord): void {
  const before: Partial<EngineRecord> = match.engine ?? {};
  const { legNumber = 1, setNumber = 1, turnOrder } = before;
  const starter = starterOf(match);
  const engine = newEngine(match);
  match.engine = engine;
  Object.assign(engine, { legNumber, setNumber });
  keepOrderForLeg(match);
  if (match.challengeTies) match.challengeTies = null;
  if (isX01(match)) engine.visits = recordsIn(before.visits).filter(visit => visit.legNumber !== legNumber);
  if (isTeamPlay(match)) {
    if (engine.sideLegWins) engine.sideLegWins = { ...match.legWins };
    engine.turnOrder = turnOrder ?? t641LegTurnOrder(match, legNumber);
    engine.turnCursor = 0;
    t65SyncActiveIndex(match);
  } else {
    setStarterIndex(match, starter);
    if (engine.activeIndex !== undefined) engine.activeIndex = starter;
  }
  ops.hfInitLifecycle(match);
  Object.assign(match, { status: 'in-progress', winnerId: null, winnerSideId: null, completedAt: null });
}

/** Takes back the leg for which the match is paused, and begins it again. False when it is not paused. */
export function replayWonLeg(match: MatchRecord): boolean {
  if (!isPaused(match)) return false;
  wholly(match, () => {
    takeBackLeg(match);
    restartLeg(match);
    match.finishUndo = null;
  });
  return true;
}

/** Clears all that play has added to a match; how it was set up stays. */
function clearPlay(match: MatchRecord): void {
  m27ResetLifecycle(match);
  Object.assign(match, {
    winnerId: null,
    completedAt: null,
    cancelledAt: null,
    legWins: Object.fromEntries(competitorIds(match).map(id => [id, 0])),
    legs: [],
    finishUndo: null,
    challengeUndo: null,
    orderAnchorLeg: null,
    replacedOrders: [],
  });
}

/** Starts the match again from its first leg. */
export function restartMatch(match: MatchRecord): void {
  const engine = newEngine(match);
  clearPlay(match);
  Object.assign(match, { status: 'in-progress', startedAt: nowISO(), engine });
  if (!isTeamPlay(match)) setStarterIndex(match, 0);
  ops.hfInitLifecycle(match);
}

/** As if the match had never been started, except that it has its format. */
export function unstartMatch(match: MatchRecord): void {
  clearPlay(match);
  Object.assign(match, { status: 'not-started', startedAt: null, engine: null, startedBefore: true });
}
