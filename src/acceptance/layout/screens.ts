/** Screens that rows measure. Each is drawn once a run, and laid out once at each size for all rows that ask. */

import type { PlayMode } from '../../data/records';
import { showScorer } from '../fixtures/games';
import { goTo } from '../fixtures/hands';
import { showSetup } from '../fixtures/setup';
import { type Check, once, withoutFixture } from '../runner';
import { type Drawing, drawing, layOut, PHONE, type Size, TABLET } from './frame';

/** Asks a page that is laid out, and leaves it as it is. */
export type Measure = (page: Document) => unknown;

interface Sitting {
  measures: Set<Measure>;
  /** The answer of every measure, or what it threw, as a function that gives or throws it. */
  take(): Map<Measure, () => unknown>;
}

export interface Screen {
  draw(): Drawing;
  sittings: Map<string, Sitting>;
}

/** `show` brings the screen onto the page of a fresh fixture. */
export const screen = (show: () => unknown): Screen => ({
  draw() {
    show();
    return drawing();
  },
  sittings: new Map(),
});

function outcomeOf(measure: Measure, page: Document): () => unknown {
  try {
    const answer = measure(page);
    return () => answer;
  } catch (error) {
    return () => {
      throw error;
    };
  }
}

function sittingOf(shown: Screen, at: Size): Sitting {
  const key = JSON.stringify(at);
  const measures = new Set<Measure>();
  const take = withoutFixture(() => {
    const page = layOut(at, once(shown.draw));
    return new Map([...measures].map(measure => [measure, outcomeOf(measure, page)]));
  });
  if (!shown.sittings.has(key)) shown.sittings.set(key, { measures, take });
  return shown.sittings.get(key)!;
}

/** The check that a measure holds of each screen at each size. To be called where the row is written, not in a check. */
export function measured(
  screens: Screen | Screen[],
  measure: Measure,
  sizes: readonly Size[] = [PHONE, TABLET],
): Check {
  const sittings = [screens]
    .flat()
    .flatMap((shown, place) => sizes.map(at => ({ place, at, sitting: sittingOf(shown, at) })));
  for (const { sitting } of sittings) sitting.measures.add(measure);
  return withoutFixture(() => {
    const failed = sittings.find(({ sitting }) => !once(sitting.take).get(measure)!());
    if (failed) console.debug('A measure does not hold:', JSON.stringify({ screen: failed.place, ...failed.at }));
    return !failed;
  });
}

const known = new Map<string, Screen>();

export function shared(key: string, show: () => void): Screen {
  if (!known.has(key)) known.set(key, screen(show));
  return known.get(key)!;
}

/** A page of a new device. */
export const pageScreen = (page: string): Screen => shared(page, () => goTo(page));

/** The scorer of a game that has just begun; `who` as for `startGame`. */
export const scorerScreen = (choice: string, who = 'A1 C1'): Screen =>
  shared(`${choice}: ${who}`, () => showScorer(choice, who));

/** A step of the shared setup, from the second on. */
export const setupScreen = (gameId: string, step: number, mode: PlayMode = 'individual'): Screen =>
  shared(`${gameId}, step ${step}, ${mode}`, () => showSetup(gameId, step, mode));
