import { expect, it } from 'vitest';
import { anEvening } from './storm';

/** Evenings that once went wrong. */
const KEPT: number[] = [];

const MINUTE = 60_000;
/** So many further evenings from this seed on; else as many as a minute holds. */
const [first, count] = [
  Number(process.env.STORM_FROM || 1),
  Number(process.env.STORM_SEEDS || Number.POSITIVE_INFINITY),
];

async function expectComesRight(seed: number): Promise<void> {
  const evening = await anEvening(seed);
  await evening.storm();
  await evening.end();
  expect(await evening.faults(), `seed ${seed}, after\n${evening.trail.join('\n')}`).toEqual([]);
}

it.each(KEPT)('the evening of seed %i comes right', expectComesRight);

it('every evening comes right, whatever breaks', { timeout: 60 * MINUTE }, async () => {
  const end = performance.now() + (count < Number.POSITIVE_INFINITY ? 60 * MINUTE : MINUTE);
  for (let seed = first; seed < first + count && performance.now() < end; seed += 1) await expectComesRight(seed);
});
