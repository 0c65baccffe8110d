/** Taking play back: by snapshots, or by making the game anew from the part of its log that is kept. */
import { clone } from '../../core/json';
import type { MatchRecord } from '../../data/records';
import { holdSaving } from '../../data/save';
import { dropLastLeg, reopenWonLeg } from '../../domain/match/result/target-finish';
import { restoreUndo, saveUndo } from '../../domain/match/taking-back/undo';
import { t65UndoBull } from '../../domain/match/throwing/bull-decider';
import { throwNext } from '../../domain/match/throwing/current-thrower';
import { hfStarterIndex } from '../../domain/sides/order';
import { replayingOrders, restoreOrderOfSnapshot } from '../../domain/sides/pending-order';
import { isTeamPlay } from '../../domain/sides/sides';
import { t65SyncActiveIndex } from '../../domain/sides/thrower';
import { type ChallengeDart, type ChallengeEvent, challengeEngine, closedEvents, isDart } from './engine';
import { newChallengeEngine } from './rules';
import { isOver, isStopped, recordDart, recordTurnEnd } from './turn';

/** To be called before everything that UNDO takes back in one step. */
export function snapshot(match: MatchRecord): void {
  const engine = challengeEngine(match);
  saveUndo(engine, closedEvents(engine));
}

/** Leaves the match without the result, or the won leg, that its engine has come to. */
function reopen(match: MatchRecord): void {
  if (isOver(match)) dropLastLeg(match);
  reopenWonLeg(match);
  if (match.challengeTies) match.challengeTies = null;
}

/** False when there is nothing to take back. */
export function undoChallenge(match: MatchRecord): boolean {
  if (!match.engine?.undoStack.length) return false;
  reopen(match);
  restoreUndo(match.engine);
  restoreOrderOfSnapshot(match);
  return true;
}

/** Where the Bull has decided, its last dart is what won. */
export const takeBackWin = (match: MatchRecord): boolean => t65UndoBull(match) || undoChallenge(match);

export function trimUndo(match: MatchRecord): void {
  const engine = challengeEngine(match);
  engine.undoStack = engine.undoStack.filter(({ turnNumber }) => turnNumber === engine.turnNumber);
}

/** Darts that a correction has kept have no snapshots. */
export function canClearVisit(match: MatchRecord): boolean {
  const { dartsInTurn, undoStack } = challengeEngine(match);
  return dartsInTurn > 0 && undoStack.length >= dartsInTurn && !isStopped(match);
}

/** The engine as it was before the first dart of the running leg. */
function beginAgain(match: MatchRecord): void {
  const { legNumber = 1, setNumber = 1, turnOrder } = match.engine ?? {};
  const engine = Object.assign(newChallengeEngine(match), { phase: 'active' as const, legNumber, setNumber });
  match.engine = engine;
  if (isTeamPlay(match)) {
    if (turnOrder) engine.turnOrder = turnOrder;
    t65SyncActiveIndex(match);
  } else engine.activeIndex = Math.max(0, match.challengeStarterIndex ?? hfStarterIndex(match, match.playerIds));
}

function replayEvent(match: MatchRecord, event: ChallengeEvent): void {
  const engine = challengeEngine(match);
  if (isDart(event)) {
    recordDart(match, event.ring, event.miss || String(event.number) === '0' ? 'MISS' : event.number, true, event);
  } else if (event.turnNumber === engine.turnNumber && !isStopped(match)) {
    throwNext(match, event.playerId);
    recordTurnEnd(match, event);
  } else {
    // Its third dart has closed the turn. The turn number does not tell when that was the last one of the game.
    engine.events.push(event);
  }
}

export function rebuildChallengeFromEvents(match: MatchRecord, events: readonly ChallengeEvent[]): MatchRecord {
  const kept = clone(events);
  reopen(match);
  match.status = 'in-progress';
  holdSaving(() =>
    replayingOrders(match, () => {
      beginAgain(match);
      for (const event of kept) replayEvent(match, event);
    }),
  );
  return match;
}

/** Removes a dart and all that came after it; its thrower is to throw, with its ring chosen. */
export function rewindToDart(match: MatchRecord, dart: ChallengeDart): void {
  const { events } = challengeEngine(match);
  rebuildChallengeFromEvents(match, events.slice(0, events.indexOf(dart)));
  throwNext(match, dart.playerId);
  challengeEngine(match).ring = dart.ring || 'S';
}
