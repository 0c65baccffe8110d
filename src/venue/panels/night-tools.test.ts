/*
 * Draws the card of a late score and checks that its outcome is printed with quotes escaped, and
 * that a hundred thousand entries still give a short card.
 */
import { expect, it } from 'vitest';
import type { ResultPayload } from '../../sync/results/payloads';
import { useLeague } from '../../testing/nights';
import { conflictCard } from './night-tools';

it('a late score shows how it ended, and no more than a page can hold', () => {
  useLeague();
  const card = (outcome: unknown) =>
    String(conflictCard({ id: 'late', matchId: 'match', resultPayload: { outcome } as ResultPayload }));
  expect(card({ legs: 3 })).toContain('&quot;legs&quot;: 3');
  expect(card(Array(100_000).fill('x')).length).toBeLessThan(20_000);
});
