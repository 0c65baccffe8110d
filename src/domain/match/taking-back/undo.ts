/** The snapshots by which an engine takes back what was entered last. */
import { clone, fieldsOf, listOf } from '../../../core/json';
import type { EngineRecord } from '../../../data/records';

const MOST_SNAPSHOTS = 25;

/**
 * To be called before every entry that can be taken back. The first `closedEvents` of the log, which no longer change,
 * are left out of the snapshot: it keeps their number.
 */
export function saveUndo(engine: EngineRecord, closedEvents = 0): void {
  const { undoStack, ...rest } = engine;
  undoStack.push(
    clone(closedEvents ? { ...rest, events: listOf(rest.events).slice(closedEvents), closedEvents } : rest),
  );
  if (undoStack.length > MOST_SNAPSHOTS) undoStack.shift();
}

/** In place of `saveUndo` before the first entry of a turn. Earlier turns are taken back by a replay: their snapshots go. */
export function saveTurnUndo(engine: EngineRecord): void {
  engine.undoStack = [];
  saveUndo(engine);
}

/** Gives a record just these fields, in place. */
export function refill(record: object, fields: object): void {
  for (const field of Object.keys(record)) if (!(field in fields)) delete fieldsOf(record)[field];
  Object.assign(record, fields);
}

/** False when there is nothing to take back. */
export function restoreUndo(engine: EngineRecord): boolean {
  const { undoStack } = engine;
  const snapshot = undoStack.pop();
  if (!snapshot) return false;
  const { closedEvents, ...fields } = snapshot;
  if (closedEvents) fields.events = [...listOf(engine.events).slice(0, closedEvents), ...listOf(fields.events)];
  refill(engine, { ...fields, undoStack });
  return true;
}
