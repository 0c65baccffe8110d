/** Taking back what was entered last, a won leg or match included. */
import { clone, type JsonRecord } from '../../core/json';
import type { MatchRecord } from '../../data/records';
import { isInPlay } from '../../domain/match/lifecycle';
import { restoreUndo } from '../../domain/match/undo';
import { t641SyncActiveIndex } from '../../domain/sides/cursor';
import { restoreOrderOfLeg } from '../../domain/sides/pending-order';
import { type X01Visit, x01Engine } from './engine';

/** An engine as it was. Of a match that has ended it has, for its visits, how many of the match's own they were. */
type Snapshot = JsonRecord & { visits?: X01Visit[]; visitCount?: number };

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

/** The match as it was before the action that won its latest leg; without `legs`, all of the match's but the last. */
export interface FinishUndo extends Partial<Pick<MatchRecord, (typeof COUNTED)[number]>> {
  engine: Snapshot & { undoStack: Snapshot[] };
}

declare module '../../data/records' {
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

export function takeBackWin(match: MatchRecord): boolean {
  if (!match.finishUndo) return false;
  const { engine, ...counted } = match.finishUndo;
  const { visits } = x01Engine(match);
  restoreOrderOfLeg(match, Number(engine.legNumber));
  const whole = ({ visitCount, ...snapshot }: Snapshot): JsonRecord => ({
    visits: visits.slice(0, visitCount),
    ...snapshot,
  });
  Object.assign(match, {
    winnerSideId: null,
    setWins: {},
    currentSetLegWins: {},
    legs: match.legs.slice(0, -1),
    ...counted,
    engine: { ...whole(engine), undoStack: engine.undoStack.map(whole) },
    finishUndo: null,
    lastTransition: null,
  });
  t641SyncActiveIndex(match);
  return true;
}

/** False when there is nothing to take back. */
export function undoX01Action(match: MatchRecord): boolean {
  if (!isInPlay(match) || !restoreUndo(match.engine!)) return takeBackWin(match);
  t641SyncActiveIndex(match);
  return true;
}

/**
 * A match that has ended keeps what takes back its winning action and the darts of that turn; after a Bull decision,
 * of the last visit. What it holds itself, its visits and legs, is not kept twice.
 */
export function trimUndo(match: MatchRecord): void {
  x01Engine(match).undoStack = [];
  if (!match.finishUndo) return;
  const { legs: _legs, engine, ...counted } = match.finishUndo;
  const visitsOf = (snapshot: Snapshot) => snapshot.visits?.length ?? 0;
  const thin = ({ visits = [], ...snapshot }: Snapshot): Snapshot => ({ ...snapshot, visitCount: visits.length });
  const since = visitsOf(engine) - (engine.pendingBull ? 1 : 0);
  const turn = engine.undoStack.filter(snapshot => visitsOf(snapshot) >= since);
  match.finishUndo = { ...counted, engine: { ...thin(engine), undoStack: turn.map(thin) } };
}
