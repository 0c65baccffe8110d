/*
 * Renders submitted scores to text and checks what the host gets to see. Oversized ones must still
 * give a page of bounded length, and ordinary ones the right verdict, with the table folded or
 * open.
 */
import { expect, it } from 'vitest';
import type { ResultSubmission } from '../../sync/backend/answers';
import { useLeague } from '../../testing/nights';
import { evidence } from './evidence';

it.each([
  ['legs', { legs: Array(100_000).fill({}) }],
  ['visits', { legs: [{ visits: Array(300_000).fill({ playerId: 'a' }) }] }],
  ['places', { playerIds: Array(100_000).fill('a') }],
])('a score of endless %s can be opened, to be refused', (_what, match) => {
  useLeague();
  const sent = { resultPayload: { match }, approvalState: 'awaiting_approval' } as unknown as ResultSubmission;
  expect(String(evidence(sent)).length).toBeLessThan(500_000);
});

it.each<[string, object, string, boolean]>([
  ['a match of legs', { legWins: { a: 2, b: 0 } }, 'a beat b 2–0', false],
  ['a match of sets', { setWins: { a: 3, b: 1 }, legWins: { a: 7, b: 8 } }, 'a beat b 3–1', false],
  ['a total', { result: { ranking: { basis: 'Total', rows: [] } } }, 'a beat b', true],
  ['a game of three', { playerIds: ['a', 'b', 'c'], legWins: { a: 1 } }, 'Winner: a', true],
])('of %s the host reads who won, and the table where the score is told nowhere else', (_what, change, line, open) => {
  useLeague();
  const match = { playerIds: ['a', 'b'], winnerId: 'a', ...change };
  const sent = { resultPayload: { match }, approvalState: 'awaiting_approval' } as unknown as ResultSubmission;
  const page = String(evidence(sent));
  // The brackets around the line make it the whole text of its element: 'a beat b' would not pass
  // for 'a beat b 2–0'. The second value tells whether the fold starts open.
  expect([page.includes(`>${line}<`), page.includes(' open>')]).toEqual([true, open]);
});
