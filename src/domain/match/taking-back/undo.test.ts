/*
 * Saves 26 snapshots, numbered 0 to 25, one more than the stack holds: number 0 is dropped and 1
 * becomes the oldest.
 */
import { expect, it } from 'vitest';
import type { EngineRecord } from '../../../data/records';
import { saveUndo } from './undo';

it('keeps the latest 25 snapshots', () => {
  const engine: EngineRecord = { kind: 'challenge', undoStack: [] };
  for (let entry = 0; entry < 26; entry += 1) saveUndo(Object.assign(engine, { activeIndex: entry }));
  expect([engine.undoStack.length, engine.undoStack[0]!.activeIndex]).toEqual([25, 1]);
});
