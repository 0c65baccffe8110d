/** Random taps, typing, Backs and restarts over all screens. `WALK_SEEDS=40` makes that many more walks, and longer. */
import { expect } from '@playwright/test';
import { closeTools, KEY, load } from '../bench/tools.mjs';
import { SIZES } from '../playwright.config';
import { asIfTyped, test } from './support/collector';
import { watchErrors } from './support/hands';
import { asMarkup, TEXTS, wander } from './support/wanderer';

const SECTIONS = ['home', 'leagues', 'tournaments', 'players', 'achievements', 'more'];
const STEPS = 40;

/** A seed that has once failed stays here. Every fourth begins on a new device, the others in a club's season. */
const KEPT = [
  { seed: 3, stretches: 6 },
  { seed: 4, stretches: 6 },
  { seed: 5, stretches: 6 },
  // A long search that found nobody widened the roster's page.
  { seed: 116, stretches: 3 },
];
const MORE = Array.from({ length: Number(process.env.WALK_SEEDS ?? 0) }, (_, place) => ({
  seed: 100 + place,
  stretches: 2 * SECTIONS.length,
}));

let club: string;
/** Chance may delete a record before the collector has learnt its name. */
const names = [...TEXTS];
test.beforeAll(async () => {
  club = (await load('/src/testing/club.ts')).clubDocument((name: string) => {
    names.push(asMarkup(name));
    return asMarkup(name);
  });
  await closeTools();
});

// A kept seed may be among the further ones; it then takes the longer way.
const WALKS = new Map([...KEPT, ...MORE].map(({ seed, stretches }) => [seed, stretches]));

for (const [seed, stretches] of WALKS) {
  test(`a random walk from seed ${seed} meets nothing wrong`, async ({ page }) => {
    test.slow();
    asIfTyped(...names);
    await page.setViewportSize(Object.values(SIZES)[seed % 3]!);
    await page.emulateMedia({ colorScheme: seed % 5 ? 'dark' : 'light' });
    const errors = watchErrors(page);
    if (seed % 4) {
      await page.addInitScript(([key, text]) => localStorage.getItem(key) ?? localStorage.setItem(key, text), [
        KEY,
        club,
      ] as const);
    }
    await page.goto('/');
    for (let stretch = 0; stretch < stretches; stretch += 1) {
      const { trail, faults } = await page.evaluate(wander, {
        seed: seed * 1000 + stretch,
        steps: STEPS,
        texts: TEXTS,
      });
      // A code or a sign-in made up at random is rightly refused by the service.
      const unexpected = errors.filter(error => !/Failed to load resource.* 4\d\d/.test(error));
      expect([...faults, ...unexpected], `stretch ${stretch}, after\n${trail.join('\n')}`).toEqual([]);
      await page.reload();
      // Chance alone would stay in the first scorer it finds.
      const section = SECTIONS[(seed + stretch) % SECTIONS.length];
      if (stretch % 3) await page.locator(`[data-nav="${section}"]`).dispatchEvent('click');
    }
  });
}
