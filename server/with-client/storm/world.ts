/** One clock and one chance for all that happens. */
import { onTestFinished, vi } from 'vitest';
import { clock } from '../../../src/core/clock';
import { seeded } from '../../../src/testing/games/matches';
import { Timeline } from './timeline';

export const SECOND = 1000;
export const MINUTE = 60 * SECOND;
export const HOUR = 60 * MINUTE;

/**
 * Call it inside a running test, because the clean-up is registered with that test. All draws
 * share one generator, so an extra draw anywhere shifts every later one of the same seed.
 */
export function aWorld(seed: number) {
  const time = new Timeline();
  const chance = seeded(seed);
  const trail: string[] = [];
  const below = (limit: number) => Math.floor(chance() * limit);
  const { random } = clock;
  // The clock object is changed in place, and now reads the timeline at each call, so it follows
  // every step.
  Object.assign(clock, { now: () => time.now, random: chance });
  const ids = vi.spyOn(crypto, 'getRandomValues').mockImplementation(bytes => {
    const drawn = bytes as unknown as Uint8Array;
    for (let at = 0; at < drawn.length; at += 1) drawn[at] = below(256);
    return bytes;
  });
  onTestFinished(() => {
    clock.random = random;
    ids.mockRestore();
  });
  return {
    time,
    chance,
    trail,
    /** Nothing breaks, and nobody does what would only make work for others. */
    calm: true,
    below,
    // An empty list gives undefined in spite of the type, since below(0) is 0.
    one: <T>(things: readonly T[]): T => things[below(things.length)]!,
    note: (text: string) => void trail.push(`${new Date(time.now).toISOString().slice(11, 19)} ${text}`),
    rest: (milliseconds: number) => new Promise(resolve => time.after(milliseconds, () => resolve(null))),
  };
}
export type World = ReturnType<typeof aWorld>;
