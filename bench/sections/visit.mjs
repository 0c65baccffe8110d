// A visit and a start, with an empty document and a season's, against what the platform itself needs.
import { builtPage, KEY, load, median, newTablet, openWith, row, SLOWDOWNS, watchFirstScreen } from '../tools.mjs';

export const SIDE_KEY = 'vq.m2.sync.v1';
const ROUNDS = 15;
const RUNS = [[1, 'light'], ...SLOWDOWNS.map(slowdown => [slowdown, 'dark'])];
const LIMITS = { ratio: 1.25, beside: 8, writes: 1, start: 200, startWrites: 1 };

/** Runs before the page's own scripts: counts and times what goes to the storage. */
function watchPage([key, text, sideKey]) {
  const counted = { writes: 0, sideWrites: 0, time: 0 };
  window.counted = counted;

  // The first read of a page opens the storage, which takes the platform longer than the read itself.
  if (!localStorage.getItem(key)) localStorage.setItem(key, text);
  const begun = performance.now();
  JSON.parse(localStorage.getItem(key));
  counted.ready = performance.now();
  counted.parse = counted.ready - begun;

  const { stringify } = JSON;
  const { setItem } = Storage.prototype;
  let lastEnd = 0;
  const timed = (work, counts) =>
    function measured(...args) {
      const start = performance.now();
      const result = work.apply(this, args);
      // Small texts, such as history entries, are not the document.
      if (counts(result, args)) {
        // The document's records are joined between the last of their texts and the write.
        counted.time += performance.now() - (work === setItem ? lastEnd : start);
        if (work === setItem) counted.writes += 1;
      }
      lastEnd = performance.now();
      return result;
    };
  JSON.stringify = timed(stringify, text => text?.length > 5000);
  Storage.prototype.setItem = timed(setItem, (_, [name]) => {
    if (name === sideKey) counted.sideWrites += 1;
    return name === key;
  });
}

/** Runs in the page: a visit of 45 is tapped, or the same text written and the same markup painted by the platform. */
async function measureVisit([key, done]) {
  const painted = () =>
    new Promise(resolve => {
      requestAnimationFrame(() => {
        const channel = new MessageChannel();
        channel.port1.onmessage = resolve;
        channel.port2.postMessage(0);
      });
    });
  const main = document.getElementById('main');
  const { counted } = window;
  if (done) {
    const begun = performance.now();
    Storage.prototype.setItem.call(localStorage, key, done.text);
    main.innerHTML = done.markup;
    await painted();
    return performance.now() - begun;
  }
  const tap = selector => document.querySelector(selector).click();
  tap('[data-v25-key="4"]');
  tap('[data-v25-key="5"]');
  await painted();
  Object.assign(counted, { writes: 0, sideWrites: 0, time: 0 });
  const begun = performance.now();
  tap('[data-v25-submit]');
  // The page's observers work before the next frame too.
  await Promise.resolve();
  const beside = performance.now() - begun - counted.time;
  const { sideWrites } = counted;
  await painted();
  const visit = performance.now() - begun;
  return { visit, beside, sideWrites, writes: counted.writes, text: localStorage.getItem(key), markup: main.innerHTML };
}

/** The document as the application itself stores it once it has opened it. */
export async function settled(text) {
  const page = await openWith(text);
  const stored = await page.evaluate(key => localStorage.getItem(key), KEY);
  await page.close();
  return stored;
}

/** `prepare` gets the opened page before anything is measured, and answers the document as it is stored then. */
export async function measure(stored, slowdown, colorScheme, prepare = async () => stored) {
  const { address } = await builtPage();
  const page = await newTablet(colorScheme);
  await page.addInitScript(watchPage, [KEY, stored, SIDE_KEY]);
  await page.addInitScript(watchFirstScreen);
  const client = await page.context().newCDPSession(page);
  await client.send('Emulation.setCPUThrottlingRate', { rate: slowdown });

  const starts = [];
  const visits = [];
  const fresh = async () => {
    await page.goto(address);
    await page.waitForFunction(() => window.firstScreen);
    starts.push(
      await page.evaluate(() => {
        const { ready, parse, writes } = window.counted;
        return { start: window.firstScreen - ready - parse, writes };
      }),
    );
    await page.waitForSelector('[data-v25-submit]', { state: 'attached' });
    // A signed-in device has made its first pass by then.
    await page.waitForLoadState('networkidle');
  };
  const inPage = async done => {
    await fresh();
    const measured = await page.evaluate(measureVisit, [KEY, done]);
    await page.evaluate(([key, document]) => localStorage.setItem(key, document), [KEY, text]);
    await page.waitForTimeout(200);
    return measured;
  };
  await fresh();
  starts.pop();
  const text = await prepare(page);
  for (let round = 0; round < ROUNDS; round += 1) {
    const done = await inPage(null);
    visits.push({ ...done, floor: await inPage(done) });
  }
  await page.close();
  const of = (runs, name) => median(runs.map(run => run[name]));
  const [visit, floor] = [of(visits, 'visit'), of(visits, 'floor')];
  return {
    ratio: visit / floor,
    visit,
    floor,
    beside: of(visits, 'beside'),
    writes: Math.max(...visits.map(run => run.writes)),
    sideWrites: Math.max(...visits.map(run => run.sideWrites)),
    start: of(starts, 'start'),
    startWrites: Math.max(...starts.map(run => run.writes)),
  };
}

export function printVisit(got) {
  row('one visit, tap to painted frame', got.ratio, LIMITS.ratio, ' ×');
  console.log(`    ${got.visit.toFixed(1)} ms; the platform alone ${got.floor.toFixed(1)} ms`);
  row('the part that is not saving', got.beside, LIMITS.beside, ' ms');
  row('document writes a tap', got.writes, LIMITS.writes);
}

export function printStart(got) {
  row('start-up', got.start, LIMITS.start, ' ms');
  row('document writes at start-up', got.startWrites, LIMITS.startWrites);
}

export default async function run() {
  const { documents } = await load('/bench/season.ts');
  for (const [name, made] of Object.entries(documents())) {
    const text = await settled(made);
    for (const [slowdown, theme] of RUNS) {
      const got = await measure(text, slowdown, theme);
      console.log(`${name} document (${(text.length / 1e6).toFixed(2)} MB), ${theme}, processor at 1/${slowdown}:`);
      printVisit(got);
      printStart(got);
    }
  }
}
