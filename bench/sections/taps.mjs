// A leg thrown into a season's document on a cheap tablet: how long each dart takes to be on the screen.
import { brakeOf, load, openWith, row } from '../tools.mjs';

const DARTS = 60;
const SLOWDOWN = 4;
const LIMIT = 200;
const WAYS = {
  'darts 300 ms apart': () => 300,
  'darts with pauses of up to 5 s': () => 300 + 4700 * Math.random(),
};

/** Runs in the page: answers how long a tap waits for its turn, its work and its frame. */
function tapKey([selector, due]) {
  return new Promise(resolve => {
    document.querySelector(selector).click();
    requestAnimationFrame(() => setTimeout(() => resolve(Date.now() - due)));
  });
}

const ONE = '[data-xdart-number="1"]';

export default async function run() {
  const { seasonOfDarts } = await load('/bench/season.ts');
  for (const [name, pause] of Object.entries(WAYS)) {
    const page = await openWith(seasonOfDarts());
    await page.waitForTimeout(3000);
    await (await brakeOf(page))(SLOWDOWN);
    const times = [];
    for (let dart = 0; dart < DARTS; dart += 1) {
      await page.waitForTimeout(pause());
      times.push(await page.evaluate(tapKey, [ONE, Date.now()]));
    }
    await page.close();
    const sorted = times.toSorted((a, b) => a - b);
    row(`95 of 100 ${name}`, sorted[Math.floor(0.95 * DARTS)], LIMIT, ' ms');
    console.log(`    half of them ${sorted[DARTS / 2]} ms, the slowest ${sorted.at(-1)} ms`);
  }
}
