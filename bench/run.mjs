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

/** Runs before the page's own scripts: counts and times what goes to the storage. */
function watchStorage() {
  const counted = { writes: 0, time: 0 };
  window.counted = counted;
  const { stringify } = JSON;
  const { setItem } = Storage.prototype;
  const timed = (work, counts) =>
    function measured(...args) {
      const begun = performance.now();
      const result = work.apply(this, args);
      // Small texts, such as history entries, are not the document.
      if (counts(result, args)) {
        counted.time += performance.now() - begun;
        if (work === setItem) counted.writes += 1;
      }
      return result;
    };
  JSON.stringify = timed(stringify, text => text?.length > 5000);
  Storage.prototype.setItem = timed(setItem, (_, [key]) => key === 'wenloAndDarts.v1');
}

/** One visit of 45, tapped; then the same text written and the same markup painted by the bare platform. */
async function measureVisit() {
  const painted = () =>
    new Promise(resolve => {
      requestAnimationFrame(() => {
        const channel = new MessageChannel();
        channel.port1.onmessage = resolve;
        channel.port2.postMessage(0);
      });
    });
  const tap = selector => document.querySelector(selector).click();
  const main = document.getElementById('main');
  const counted = window.counted;

  tap('[data-v25-key="4"]');
  tap('[data-v25-key="5"]');
  await painted();
  Object.assign(counted, { writes: 0, time: 0 });
  let begun = performance.now();
  tap('[data-v25-submit]');
  const beside = performance.now() - begun - counted.time;
  await painted();
  const visit = performance.now() - begun;
  const { writes } = counted;

  const text = localStorage.getItem('wenloAndDarts.v1');
  const markup = main.innerHTML;
  await painted();
  begun = performance.now();
  localStorage.setItem('wenloAndDarts.v1', `${text} `);
  main.innerHTML = markup;
  await painted();
  const floor = performance.now() - begun;
  localStorage.setItem('wenloAndDarts.v1', text);
  return { visit, floor, beside, writes };
}

/** From the first script of the page to its first screen, without the one read and parse nobody can save. */
function measureStart() {
  const begun = performance.now();
  JSON.parse(localStorage.getItem('wenloAndDarts.v1'));
  const parse = performance.now() - begun;
  const { responseEnd } = performance.getEntriesByType('navigation')[0];
  return { start: window.firstScreen - responseEnd - parse, writes: window.counted.writes };
}

async function measure(browser, address, text, slowdown) {
  const page = await browser.newPage({ viewport: { width: 800, height: 1280 } });
  await page.addInitScript(watchStorage);
  await page.addInitScript(() => {
    new MutationObserver((_, observer) => {
      if (!document.querySelector('#main > *')) return;
      observer.disconnect();
      requestAnimationFrame(() => {
        window.firstScreen = performance.now();
      });
    }).observe(document, { childList: true, subtree: true });
  });
  await page.goto(address);
  await page.evaluate(([key, document]) => localStorage.setItem(key, document), [KEY, text]);
  const client = await page.context().newCDPSession(page);
  await client.send('Emulation.setCPUThrottlingRate', { rate: slowdown });

  const starts = [];
  for (let round = 0; round < 5; round += 1) {
    await page.reload();
    await page.waitForFunction(() => window.firstScreen);
    starts.push(await page.evaluate(measureStart));
  }
  const visits = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    visits.push(await page.evaluate(measureVisit));
    await page.reload();
    await page.evaluate(([key, document]) => localStorage.setItem(key, document), [KEY, text]);
    await page.reload();
    await page.waitForSelector('[data-v25-submit]');
  }
  await page.close();
  const of = (runs, name) => median(runs.map(run => run[name]));
  return {
    ratio: median(visits.map(run => run.visit / run.floor)),
    visit: of(visits, 'visit'),
    floor: of(visits, 'floor'),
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
  for (const [name, text] of Object.entries(documents)) {
    for (const slowdown of SLOWDOWNS) {
      const got = await measure(browser, pathToFileURL(join(folder, 'index.html')).href, text, slowdown);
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
