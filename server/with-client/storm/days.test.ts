/*
 * Lives through several days of a league for each seed and passes only if no fault comes back.
 */
import { expect, it } from 'vitest';
import { someDays } from './days';
import { ASKED_FOR, playOn } from './seeds';

async function expectInOrder(seed: number): Promise<void> {
  const days = await someDays(seed);
  // A rejection becomes a fault as well, so that it is shown with its seed and trail.
  const faults = await days.live().catch(error => [String(error)]);
  expect(faults, `seed ${seed}, after\n${days.trail.join('\n')}`).toEqual([]);
}

it.each(ASKED_FOR)('after the days of seed %i the league holds one of everything', { timeout: 300_000 }, expectInOrder);

it.skipIf(ASKED_FOR.length)(
  'whatever becomes of its devices, a league holds one of everything',
  { timeout: 300_000 },
  () => playOn(1, expectInOrder),
);
