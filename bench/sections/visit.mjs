// A visit and a start, with an empty document and a season's, against what the platform itself needs.
import {
  brakeOf,
  builtPage,
  KEY,
  load,
  median,
  openWith,
  row,
  SLOWDOWNS,
  timeRow,
  watchFirstScreen,
} from '../tools.mjs';

export const SIDE_KEY = 'vq.m2.sync.v1';
/** By slowdown. A round on the slow processor takes four times as long. */
export const ROUNDS = { 1: 9, 4: 3 };
const RUNS = [[1, 'light'], ...SLOWDOWNS.map(slowdown => [slowdown, 'dark'])];
const LIMITS = { ratio: 1.25, beside: 8, writes: 1, start: 200, startWrites: 1 };

/** Runs before the page's own scripts: counts and times what goes to the storage. */
function watchPage([key, sideKey, firstName]) {
  const counted = { writes: 0, sideWrites: 0, time: 0, saving: null };
  window.counted = counted;

  // The first read of a page opens the storage, which takes the platform longer than the read itself.
  localStorage.getItem(key);
  const begun = performance.now();
  const text = localStorage.getItem(key);
  // A season and all that was sent of it fill the storage, and the document takes a shorter form, which has a name before it.
  JSON.parse(text.slice(text.indexOf('{')));
  counted.ready = performance.now();
  counted.parse = counted.ready - begun;

  // Saving lasts from the first name of the document's text to the end of its write.
  const { stringify } = JSON;
  const { setItem } = Storage.prototype;
  JSON.stringify = (value, ...rest) => {
    if (value === firstName) counted.saving ??= performance.now();
    return stringify(value, ...rest);
  };
  Storage.prototype.setItem = function measured(name, text) {
    if (name === sideKey) counted.sideWrites += 1;
    if (name !== key) return setItem.call(this, name, text);
    counted.saving ??= performance.now();
    setItem.call(this, name, text);
    counted.time += performance.now() - counted.saving;
    counted.writes += 1;
    counted.saving = null;
  };
}

/**
 * Runs in the page: a visit of 45 is tapped, or the markup of the last one is painted by the platform alone. Both begin
 * just after a frame. The markup waits in the browser's cache, from one start to the next.
 */
async function measureVisit([key, floor]) {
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
  const cache = await caches.open('bench');
  const before = localStorage.getItem(key);
  const markup = floor && (await (await cache.match('visit')).text());
  const tap = selector => document.querySelector(selector).click();
  tap('[data-v25-key="4"]');
  tap('[data-v25-key="5"]');
  await painted();
  Object.assign(counted, { writes: 0, sideWrites: 0, time: 0, saving: null });
  // Asked for before the tap, so that what the page puts behind its frame is not counted.
  const frame = painted();
  const begun = performance.now();
  if (floor) main.innerHTML = markup;
  else tap('[data-v25-submit]');
  // The page's observers work before the next frame too.
  await Promise.resolve();
  const drawn = performance.now();
  const beside = drawn - begun - counted.time;
  await frame;
  const ended = performance.now();
  // What is stored behind the frame counts as well.
  await new Promise(resolve => setTimeout(resolve, 100));
  const { sideWrites } = counted;
  const measured = { visit: ended - begun, frame: ended - drawn, beside, sideWrites, writes: counted.writes };
  if (!floor) await cache.put('visit', new Response(main.innerHTML));
  localStorage.setItem(key, before);
  // The next start would bring back what the disk alone still has.
  const answerOf = request =>
    new Promise(resolve => Object.assign(request, { onsuccess: () => resolve(request.result) }));
  const disk = await answerOf(indexedDB.open('wenloAndDarts'));
  const isBehind = async () => {
    const { at, storedAt } = await answerOf(disk.transaction('keys').objectStore('keys').get(key));
    return at !== storedAt;
  };
  do await new Promise(resolve => setTimeout(resolve, 250));
  while (await isBehind());
  disk.close();
  return measured;
}

/**
 * A tablet on which this document has been opened once, so that it is stored as the application itself stores it.
 * `prepare` gets the opened page before anything is measured.
 */
export async function tabletWith(text, { theme = 'dark', prepare, file = '' } = {}) {
  const { address } = await builtPage();
  const page = await openWith(text, theme);
  await prepare?.(page);
  await page.addInitScript(watchPage, [KEY, SIDE_KEY, Object.keys(JSON.parse(text))[0]]);
  await page.addInitScript(watchFirstScreen);
  const slowTo = await brakeOf(page);

  async function begin(slowdown) {
    await slowTo(slowdown);
    await page.goto(address + file);
    return page.evaluate(async () => {
      const shown = await window.firstScreen;
      const { ready, parse, writes } = window.counted;
      // A long side document is unpacked after the first screen, and a tap would wait for that.
      while (!document.getElementById('vq-m2-status').textContent) await new Promise(resolve => setTimeout(resolve));
      return { start: shown - ready - parse, synced: performance.now() - ready - parse, startWrites: writes };
    });
  }

  /** A start, and the first visit after it. */
  async function round(slowdown, floor = false) {
    const start = await begin(slowdown);
    // The visit is not to meet a signed-in device's first pass, which fetches the whole season.
    await page.waitForLoadState('networkidle');
    await page.evaluate(() => window.VqM22Sync.syncNow());
    const visit = await page.evaluate(measureVisit, [KEY, floor]);
    // A slowed page keeps a core busy even while it rests.
    await slowTo(1);
    return { ...start, ...visit };
  }
  return { begin, round, close: () => page.close() };
}

export const medianOf = (runs, name) => median(runs.map(run => run[name]));
const mostOf = (runs, name) => Math.max(...runs.map(run => run[name]));
const leastOf = (runs, name) => Math.min(...runs.map(run => run[name]));

export const startOf = runs => ({
  start: medianOf(runs, 'start'),
  synced: medianOf(runs, 'synced'),
  bestStart: leastOf(runs, 'start'),
  startWrites: mostOf(runs, 'startWrites'),
});

/** Milliseconds from the end of the script to the painted frame; it usually takes ten. */
const STALLED = 40;

/**
 * In about every second round with a season, floor and tap alike, Chromium on Linux waits a third of a second for a
 * font behind its own work on the write. Such a round is made again, a few times: a frame that is always slow still shows.
 */
async function steadyRound(tablet, slowdown, floor) {
  for (let repeats = 0; ; repeats += 1) {
    const round = await tablet.round(slowdown, floor);
    if (round.frame < STALLED * slowdown || repeats === 2) return { ...round, repeats };
  }
}

/** Visits, and the platform's floor, in turns. */
export async function measure(text, { slowdown = 1, ...options } = {}) {
  const tablet = await tabletWith(text, options);
  const [visits, floors] = [[], []];
  for (let round = 0; round < ROUNDS[slowdown]; round += 1) {
    visits.push(await steadyRound(tablet, slowdown, false));
    floors.push(await steadyRound(tablet, slowdown, true));
  }
  await tablet.close();
  const [visit, floor] = [medianOf(visits, 'visit'), medianOf(floors, 'visit')];
  return {
    ratio: visit / floor,
    visit,
    floor,
    repeats: [visits, floors].map(runs => runs.reduce((sum, run) => sum + run.repeats, 0)),
    beside: medianOf(visits, 'beside'),
    bestBeside: leastOf(visits, 'beside'),
    writes: mostOf(visits, 'writes'),
    sideWrites: mostOf(visits, 'sideWrites'),
    ...startOf([...visits, ...floors]),
  };
}

export function printVisit(got, slowdown = 1) {
  row('one visit, tap to painted frame', got.ratio, LIMITS.ratio, ' ×');
  const repeats = `rounds made again: ${got.repeats.join(' and ')}`;
  console.log(`    ${got.visit.toFixed(1)} ms; the platform alone ${got.floor.toFixed(1)} ms; ${repeats}`);
  timeRow('the part that is not saving', got.beside, LIMITS.beside, slowdown);
  console.log(`    at best ${got.bestBeside.toFixed(1)} ms`);
  row('document writes a tap', got.writes, LIMITS.writes);
}

export function printStart(got, slowdown = 1) {
  timeRow('start-up', got.start, LIMITS.start, slowdown);
  console.log(`    at best ${got.bestStart.toFixed(1)} ms; with the sync client at work ${got.synced.toFixed(1)} ms`);
  row('document writes at start-up', got.startWrites, LIMITS.startWrites);
}

/** Whoever opens the built page as a file has its script inside it, which the browser reads anew each time. */
async function printStartOfFile(text, slowdown, theme) {
  const tablet = await tabletWith(text, { theme, file: 'index.html' });
  const starts = [];
  for (let round = 0; round < ROUNDS[slowdown]; round += 1) starts.push(await tablet.begin(slowdown));
  await tablet.close();
  timeRow('start-up of the page as one file', medianOf(starts, 'start'), LIMITS.start, slowdown);
}

export default async function run() {
  const { documents } = await load('/bench/season.ts');
  for (const [name, text] of Object.entries(documents())) {
    for (const [slowdown, theme] of RUNS) {
      const got = await measure(text, { slowdown, theme });
      console.log(`${name} document (${(text.length / 1e6).toFixed(2)} MB), ${theme}, processor at 1/${slowdown}:`);
      printVisit(got, slowdown);
      printStart(got, slowdown);
      await printStartOfFile(text, slowdown, theme);
    }
  }
}
