/** Taking back the action that won a leg or a match. */
import { clone, type JsonRecord } from '../../core/json';
import type { MatchRecord } from '../../data/records';
import { reopenWonLeg } from '../../domain/match/result/target-finish';
import { restoreUndo } from '../../domain/match/taking-back/undo';
import { t65UndoBull } from '../../domain/match/throwing/bull-decider';
import { marksOn, openDarts, scorerOf, type TargetEngine, targetEngine } from './engine';
import { addPoints, creditOf, setMarks } from './rules';

/** The engine as it was before the last dart of its open turn: every dart tells what it added. */
function beforeLastDart(match: MatchRecord, engine: TargetEngine): TargetEngine {
  const before = clone(engine);
  const dart = before.events.pop()!;
  const { marks = 0, overflow = 0, points = 0, pointAwards = {} } = dart;
  const [scorer, target] = [scorerOf(match, dart), creditOf(match, dart)];
  if (target) setMarks(before, scorer, target, marksOn(before, scorer, target) - (marks - overflow));
  const awards = Object.keys(pointAwards).length ? pointAwards : { [scorer]: points };
  addPoints(before, Object.fromEntries(Object.entries(awards).map(([id, given]) => [id, -given])));
  before.dartsInTurn -= 1;
  return before;
}

/** The snapshots that play took before each dart of the turn in progress. */
function dartSnapshots(match: MatchRecord): JsonRecord[] {
  const snapshots: JsonRecord[] = [];
  let engine = targetEngine(match);
  for (let left = Math.min(openDarts(match), engine.events.length); left > 0; left -= 1) {
    engine = beforeLastDart(match, engine);
    const { undoStack: _stack, ...snapshot } = engine;
    snapshots.unshift(snapshot);
  }
  return snapshots;
}

export function takeBackWin(match: MatchRecord): boolean {
  const engine = targetEngine(match);
  if (engine.decider?.status === 'completed') return t65UndoBull(match);
  if (!engine.undoStack.length) return false;
  reopenWonLeg(match);
  restoreUndo(engine);
  if (!engine.undoStack.length) engine.undoStack = dartSnapshots(match);
  return true;
}

/** A match that has ended keeps the snapshot before its winning action; the earlier ones follow from that. */
export function trimUndo({ engine }: MatchRecord): void {
  if (engine) engine.undoStack = engine.undoStack.slice(-1);
}
