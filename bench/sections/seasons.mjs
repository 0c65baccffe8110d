// A league keeps its tablet for years: a visit and a start after three and ten seasons, against those after one.
import { KEY, load, median, openWith, row, watchFirstScreen } from '../tools.mjs';

const SEASON_CHARACTERS = 2_500_000;
const STARTS = 5;
const LIMITS = { 3: { visit: 1.25, start: 3 }, 10: { visit: 1.25, start: 8 } };

/** Runs in the page: a visit of 7, from the tap to the painted frame. */
async function enterVisit() {
  const painted = () => new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve)));
  document.querySelector('[data-v25-key="7"]').click();
  await painted();
  // Asked for before the tap, so that what the page puts behind its frame is not counted.
  const frame = painted();
  const begun = performance.now();
  document.querySelector('[data-v25-submit]').click();
  await frame;
  return performance.now() - begun;
}

/** Every visit is the first after a start, when the page knows least about what is stored. */
async function measure(text) {
  const page = await openWith('');
  await page.evaluate(document => window.Vq.Storage.writeRaw(document), text);
  await page.addInitScript(watchFirstScreen);
  const runs = [];
  for (let run = 0; run <= STARTS; run += 1) {
    await page.reload();
    const start = await page.evaluate(() => window.firstScreen);
    await page.waitForTimeout(300);
    runs.push({ start, visit: await page.evaluate(enterVisit) });
    await page.waitForTimeout(300);
  }
  const stored = await page.evaluate(key => {
    const form = window.Vq.Storage.readPhysical(key);
    return { form: form.startsWith('{') ? 'plain' : form.slice(0, 7), length: form.length };
  }, KEY);
  await page.close();
  // The first start brings the document into the shape in which the application stores it.
  const of = name => median(runs.slice(1).map(run => run[name]));
  return { visit: of('visit'), start: of('start'), stored };
}

const millions = characters => `${(characters / 1e6).toFixed(2)} million`;

export default async function run() {
  const { seasons } = await load('/bench/season.ts');
  let one;
  for (const count of [1, 3, 10]) {
    const text = seasons(count, SEASON_CHARACTERS);
    const got = await measure(text);
    one ??= got;
    console.log(`after season ${count} (${millions(text.length)} characters):`);
    console.log(`    stored as ${got.stored.form}, ${millions(got.stored.length)}`);
    console.log(`    a visit ${got.visit.toFixed(0)} ms, a start ${got.start.toFixed(0)} ms`);
    if (count === 1) continue;
    row('a visit, against one season', got.visit / one.visit, LIMITS[count].visit, ' ×');
    row('a start, against one season', got.start / one.start, LIMITS[count].start, ' ×');
  }
}
