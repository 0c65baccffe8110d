import { expect, it } from 'vitest';
import { ASKED_FOR, playOn } from './seeds';
import { anEvening } from './storm';

/**
 * Evenings that once went wrong, and what did. Where a seed leads depends on what the devices show, so each fault is also
 * held by a test of its own beside this folder.
 */
const KEPT: [number, string][] = [
  [9, 'a late copy of one correction took the next one back'],
  [17, 'phones kept a name that was lost with the service’s data'],
  [32, 'a returned result that an older copy of the data did not know could not be corrected'],
  [45, 'a correction was refused for good when an older copy of the data did not know its claim'],
  [308, 'a host that changed one stage never heard what the other had made of the next'],
  [502, 'a match whose score was discarded offline could not be played any more'],
  [702, 'a correction never left once an older copy of the data was put back'],
  [5048, 'a tournament’s match that was given back stayed closed once an older copy of the data was put back'],
];

async function expectComesRight(seed: number): Promise<void> {
  const evening = await anEvening(seed);
  await evening.storm();
  await evening.end();
  expect(await evening.faults(), `seed ${seed}, after\n${evening.trail.join('\n')}`).toEqual([]);
}

it.each(KEPT)('the evening of seed %i comes right, at which %s', expectComesRight);
it.each(ASKED_FOR)('the evening of seed %i comes right', expectComesRight);

const isKept = (seed: number) => KEPT.some(([kept]) => kept === seed);
it.skipIf(ASKED_FOR.length)('whatever breaks, an evening comes right', { timeout: 300_000 }, () =>
  playOn(5, async seed => {
    if (!isKept(seed)) await expectComesRight(seed);
  }),
);
