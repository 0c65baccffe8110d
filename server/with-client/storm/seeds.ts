/** Which seeds the storm's tests play. */
const { STORM_FROM = 1, STORM_SEEDS = 0 } = process.env;
const HALF_A_MINUTE = 30_000;

/** In place of the usual ones, `STORM_SEEDS` seeds from `STORM_FROM` on. */
export const ASKED_FOR = Array.from({ length: Number(STORM_SEEDS) }, (_, place) => Number(STORM_FROM) + place);

/** At its evening a phone has to join again. */
const FIRST = 15;

/** Plays one seed after another for half a minute, and so many in any case. */
export async function playOn(least: number, play: (seed: number) => Promise<void>): Promise<void> {
  const start = performance.now();
  for (let seed = FIRST; seed < FIRST + least || performance.now() < start + HALF_A_MINUTE; seed += 1) await play(seed);
}
