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
