// Prints how the application keeps its promises of speed, measured against what the platform itself needs.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { chromium } from '@playwright/test';
import { build, createServer } from 'vite';
import { findChromium } from '../scripts/chromium.mjs';

const KEY = 'wenloAndDarts.v1';
const ROUNDS = 15;
const SLOWDOWNS = [1, 4];
const LIMITS = { ratio: 1.25, beside: 8, writes: 1, start: 200, startWrites: 1, visits: 60_000, darts: 120_000 };

const median = values => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)];

async function makeDocuments() {
  const server = await createServer({ server: { middlewareMode: true }, appType: 'custom', logLevel: 'error' });
  try {
    const season = await server.ssrLoadModule('/bench/season.ts');
    return { documents: season.documents(), sizes: season.matchSizes() };
  } finally {
    await server.close();
  }
}

/** Runs before the page's own scripts: counts and times what goes to the storage, and notes the first screen. */
function watchPage([key, text]) {
  const counted = { writes: 0, time: 0, firstScreen: 0 };
  window.counted = counted;

  // The first read of a page opens the storage, which takes the platform longer than the read itself.
  if (!localStorage.getItem(key)) localStorage.setItem(key, text);
  const begun = performance.now();
  JSON.parse(localStorage.getItem(key));
  counted.ready = performance.now();
  counted.parse = counted.ready - begun;
  new MutationObserver((_, observer) => {
    if (!document.querySelector('#main > *')) return;
    observer.disconnect();
    requestAnimationFrame(() => {
      counted.firstScreen = performance.now();
    });
  }).observe(document, { childList: true, subtree: true });

  const { stringify } = JSON;
  const { setItem } = Storage.prototype;
  const timed = (work, counts) =>
    function measured(...args) {
      const start = performance.now();
      const result = work.apply(this, args);
      // Small texts, such as history entries, are not the document.
      if (counts(result, args)) {
        counted.time += performance.now() - start;
        if (work === setItem) counted.writes += 1;
      }
      return result;
    };
  JSON.stringify = timed(stringify, text => text?.length > 5000);
  Storage.prototype.setItem = timed(setItem, (_, [name]) => name === key);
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
    localStorage.setItem(key, done.text);
    main.innerHTML = done.markup;
    await painted();
    return performance.now() - begun;
  }
  const tap = selector => document.querySelector(selector).click();
  tap('[data-v25-key="4"]');
  tap('[data-v25-key="5"]');
  await painted();
  Object.assign(counted, { writes: 0, time: 0 });
  const begun = performance.now();
  tap('[data-v25-submit]');
  const beside = performance.now() - begun - counted.time;
  await painted();
  const visit = performance.now() - begun;
  return { visit, beside, writes: counted.writes, text: localStorage.getItem(key), markup: main.innerHTML };
}

/** The document as the application itself stores it once it has opened it. */
async function settled(browser, address, text) {
  const page = await browser.newPage();
  await page.addInitScript(([key, document]) => localStorage.setItem(key, document), [KEY, text]);
  await page.goto(address);
  await page.waitForSelector('#main > *', { state: 'attached' });
  const stored = await page.evaluate(key => localStorage.getItem(key), KEY);
  await page.close();
  return stored;
}

async function measure(browser, address, text, slowdown) {
  const page = await browser.newPage({ viewport: { width: 800, height: 1280 } });
  await page.addInitScript(watchPage, [KEY, text]);
  const client = await page.context().newCDPSession(page);
  await client.send('Emulation.setCPUThrottlingRate', { rate: slowdown });

  const starts = [];
  const visits = [];
  const fresh = async () => {
    await page.goto(address);
    await page.waitForFunction(() => window.counted.firstScreen);
    starts.push(
      await page.evaluate(() => {
        const { firstScreen, ready, parse, writes } = window.counted;
        return { start: firstScreen - ready - parse, writes };
      }),
    );
    await page.waitForSelector('[data-v25-submit]', { state: 'attached' });
    await page.waitForTimeout(300);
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
    start: of(starts, 'start'),
    startWrites: Math.max(...starts.map(run => run.writes)),
  };
}

const verdict = (value, limit) => (value <= limit ? 'kept' : `missed by ${(value - limit).toFixed(2)}`);
const row = (what, value, limit, unit = '') =>
  console.log(
    `  ${what.padEnd(34)}${`${value.toFixed(2)}${unit}`.padStart(12)}  of ${limit}${unit}  ${verdict(value, limit)}`,
  );

const folder = mkdtempSync(join(tmpdir(), 'bench-'));
const { documents, sizes } = await makeDocuments();
await build({ logLevel: 'error', build: { outDir: folder, emptyOutDir: true } });
const browser = await chromium.launch({ executablePath: findChromium() });
try {
  const address = pathToFileURL(join(folder, 'index.html')).href;
  for (const [name, made] of Object.entries(documents)) {
    const text = await settled(browser, address, made);
    for (const slowdown of SLOWDOWNS) {
      const got = await measure(browser, address, text, slowdown);
      console.log(`${name} document (${(text.length / 1e6).toFixed(2)} MB), processor at 1/${slowdown}:`);
      row('one visit, tap to painted frame', got.ratio, LIMITS.ratio, ' ×');
      console.log(`    ${got.visit.toFixed(1)} ms; the platform alone ${got.floor.toFixed(1)} ms`);
      row('the part that is not saving', got.beside, LIMITS.beside, ' ms');
      row('document writes a tap', got.writes, LIMITS.writes);
      row('start-up', got.start, LIMITS.start, ' ms');
      row('document writes at start-up', got.startWrites, LIMITS.startWrites);
    }
  }
  console.log('a best-of-three 501, stored:');
  row('by visits', sizes.visits / 1000, LIMITS.visits / 1000, ' KB');
  row('by darts', sizes.darts / 1000, LIMITS.darts / 1000, ' KB');
} finally {
  await browser.close();
  rmSync(folder, { recursive: true, force: true });
}
