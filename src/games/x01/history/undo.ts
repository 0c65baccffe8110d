/** Taking back what was entered last, a won leg or match included. */
import { clone, listOf } from '../../../core/json';
import type { EngineSnapshot, MatchRecord } from '../../../data/records';
import { isInPlay } from '../../../domain/match/lifecycle';
import { restoreUndo } from '../../../domain/match/taking-back/undo';
import { deciderBefore } from '../../../domain/match/throwing/bull-decider';
import { t641SyncActiveIndex } from '../../../domain/sides/cursor';
import { restoreOrderOfLeg } from '../../../domain/sides/pending-order';
import { x01Engine } from '../engine';
import { scorerOf, throwerOf } from '../turn';

const COUNTED = [
  'legWins',
  'setWins',
  'currentSetLegWins',
  'legs',
  'status',
  'winnerId',
  'winnerSideId',
  'completedAt',
] as const;

/** The match as it was before the action that won its latest leg. */
interface FinishUndo extends Partial<Pick<MatchRecord, (typeof COUNTED)[number]>> {
  engine: EngineSnapshot & { undoStack: EngineSnapshot[] };
}

declare module '../../../data/records' {
  interface MatchRecord {
    finishUndo?: FinishUndo | null;
  }
}

/** Keeps the latest undo snapshot, and the stack below it, for after the leg. */
export function rememberWin(match: MatchRecord): void {
  const engine = x01Engine(match);
  const below = [...engine.undoStack];
  const before = below.pop();
  const counted = Object.fromEntries(COUNTED.map(field => [field, match[field]]));
  match.finishUndo = { ...clone(counted), engine: { ...before, undoStack: below } };
  engine.undoStack = [];
}

/** The snapshots that play took before each dart of the turn in progress. */
function dartSnapshots(match: MatchRecord): EngineSnapshot[] {
  const { undoStack: _stack, ...engine } = x01Engine(match);
  const { currentDarts, turnStartRemaining, turnStartOpened } = engine;
  const scorer = scorerOf(throwerOf(match));
  return currentDarts.map((dart, thrown) => {
    const before = currentDarts.slice(0, thrown);
    return clone({
      ...engine,
      currentDarts: before,
      remaining: { ...engine.remaining, [scorer]: dart.remainingBefore },
      opened: { ...engine.opened, [scorer]: Boolean(turnStartOpened) || before.some(({ opened }) => opened) },
      turnStartRemaining: thrown ? turnStartRemaining : null,
      turnStartOpened: thrown ? turnStartOpened : null,
    });
  });
}

/** Those before each dart that two sides have thrown at the Bull. */
function deciderSnapshots({ engine }: MatchRecord): EngineSnapshot[] {
  const { undoStack: _stack, decider, ...rest } = engine!;
  const darts = listOf(decider?.events).length;
  return Array.from({ length: darts }, (_, thrown) => clone({ ...rest, decider: deciderBefore(decider!, thrown) }));
}

export function takeBackWin(match: MatchRecord): boolean {
  if (!match.finishUndo) return false;
  const { engine, ...counted } = match.finishUndo;
  restoreOrderOfLeg(match, Number(engine.legNumber));
  Object.assign(match, {
    winnerSideId: null,
    setWins: {},
    currentSetLegWins: {},
    legs: [],
    ...counted,
    engine,
    finishUndo: null,
    lastTransition: null,
  });
  t641SyncActiveIndex(match);
  if (!engine.undoStack.length) engine.undoStack = [...deciderSnapshots(match), ...dartSnapshots(match)];
  return true;
}

/** False when there is nothing to take back. */
export function undoX01Action(match: MatchRecord): boolean {
  if (!isInPlay(match) || !restoreUndo(match.engine!)) return takeBackWin(match);
  t641SyncActiveIndex(match);
  return true;
}

/**
 * A match that has ended keeps what takes back its winning action; after a Bull decision also the visit before it. The
 * darts of a winning turn, and of two sides' decider, stand in the engine itself.
 */
export function trimUndo(match: MatchRecord): void {
  x01Engine(match).undoStack = [];
  if (!match.finishUndo) return;
  const { engine } = match.finishUndo;
  engine.undoStack = engine.pendingBull ? engine.undoStack.slice(-1) : [];
}
