/*
 * Checks that open matches are sorted by when their players last finished, and that the last
 * finished match is found by its end, not its place.
 */
import { expect, it } from 'vitest';
import type { MatchRecord } from '../../data/records';
import { aMatch } from '../../testing/documents';
import { lastFinished, longestWaitFirst } from './waiting';

/** Its letters are its players; `end` is the minute in which it ended. */
const match = (players: string, end?: number): MatchRecord => ({
  ...aMatch(players),
  playerIds: [...players],
  status: end === undefined ? 'not-started' : 'completed',
  completedAt: end === undefined ? null : `2026-01-01T20:${end}:00.000Z`,
});

it('those who have both waited longest play next; before the first result the plan holds', () => {
  const open = ['ab', 'ac', 'cd', 'de'].map(players => match(players));
  const order = (...played: ReturnType<typeof match>[]) =>
    longestWaitFirst(open, [...played, ...open]).map(({ id }) => id);
  expect(order()).toEqual(['ab', 'ac', 'cd', 'de']);
  const played = [match('ad', 30), match('bc', 10)];
  // Each pair has a player who ended at minute 30, so all four tie and keep the planned order.
  expect(order(...played)).toEqual(['ab', 'ac', 'cd', 'de']);
  // c and d have not played, e ended at 10, a and b at 20.
  expect(order(match('ab', 20), match('ae', 10))).toEqual(['cd', 'de', 'ab', 'ac']);
  expect([lastFinished(open), lastFinished([...played, ...open])?.id]).toEqual([undefined, 'ad']);
});
