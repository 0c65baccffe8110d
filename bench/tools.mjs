// What the sections share. The build, the browser and the module loader are started when a section first asks.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from '@playwright/test';
import { build, createServer, preview } from 'vite';
import { findChromium } from '../scripts/chromium.mjs';
import { localDevice } from '../scripts/local-device.mjs';

export const KEY = 'wenloAndDarts.v1';
export const SLOWDOWNS = [1, 4];

/** A busy machine is to show in the figures, and not to end the run. */
const PATIENCE = 180_000;

const toClose = [];
let loader;
let built;

export const median = values => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)];

/** Prints a figure beside its limit. */
export function row(what, value, limit, unit = '') {
  const verdict = value <= limit ? 'kept' : `missed by ${(value - limit).toFixed(2)}`;
  console.log(`  ${what.padEnd(34)}${`${value.toFixed(2)}${unit}`.padStart(12)}  of ${limit}${unit}  ${verdict}`);
}

/** A limit in milliseconds holds for the processor as it is; the figure of a slowed one is only printed. */
export function timeRow(what, value, limit, slowdown = 1) {
  if (slowdown === 1) row(what, value, limit, ' ms');
  else console.log(`  ${what.padEnd(34)}${`${value.toFixed(2)} ms`.padStart(12)}`);
}

async function startLoader() {
  const options = { server: { middlewareMode: true, ws: false, watch: null }, appType: 'custom', logLevel: 'error' };
  const server = await createServer(options);
  toClose.push(() => server.close());
  return server;
}

/** Imports a TypeScript module of the project, such as `/bench/season.ts`. */
export async function load(path) {
  loader ??= startLoader();
  return (await loader).ssrLoadModule(path);
}

/** A section that needs the league's service puts its request listener here. */
export const service = { answer: null };

const withService = {
  name: 'with-service',
  configurePreviewServer({ middlewares }) {
    middlewares.use((request, response, next) => {
      if (service.answer && /^\/(auth|functions)\/v1\//.test(request.url)) return service.answer(request, response);
      // As the service does.
      if (request.url === '/') request.url = '/served.html';
      next();
    });
  },
};

/** The address of a build of the present sources, made with these plugins besides its own. */
export async function servedBuild(plugins = []) {
  const folder = mkdtempSync(join(tmpdir(), 'bench-'));
  toClose.push(() => rmSync(folder, { recursive: true, force: true }));
  await build({ logLevel: 'error', plugins, build: { outDir: folder, emptyOutDir: true } });
  // Served, not opened as a file: there a test browser now and then shows a reloaded page an empty storage.
  const server = await preview({
    logLevel: 'error',
    plugins: [withService],
    build: { outDir: folder },
    preview: { port: 0 },
  });
  toClose.push(() => server.close());
  return server.resolvedUrls.local[0];
}

async function buildAndLaunch() {
  const address = await servedBuild();
  const browser = await chromium.launch({ executablePath: findChromium() });
  toClose.push(() => browser.close());
  return { browser, address };
}

/** A browser, and the address of the page as it is built from the present sources. */
export function builtPage() {
  built ??= buildAndLaunch();
  return built;
}

/** A tablet that has not opened the page yet. The caller closes it. */
export async function newTablet(colorScheme = 'dark', otherAddress = undefined) {
  const { browser, address } = await builtPage();
  const storageState = localDevice(otherAddress ?? address);
  const page = await browser.newPage({ viewport: { width: 800, height: 1280 }, colorScheme, storageState });
  page.setDefaultTimeout(PATIENCE);
  return page;
}

/** A tablet that shows the page with this text as its stored document. The caller closes it. */
export async function openWith(text, colorScheme = 'dark') {
  const { address } = await builtPage();
  const page = await newTablet(colorScheme);
  // Stored from an empty page: a script that held the text would be compiled at every start, and measured with it.
  const empty = `${address}empty`;
  await page.route(empty, route => route.fulfill({ contentType: 'text/html', body: '' }), { times: 1 });
  await page.goto(empty);
  await page.evaluate(([key, document]) => localStorage.setItem(key, document), [KEY, text]);
  await page.goto(address);
  await page.waitForSelector('#main > *', { state: 'attached' });
  return page;
}

/** Answers what slows the page's processor by a factor. */
export async function brakeOf(page) {
  const client = await page.context().newCDPSession(page);
  return rate => client.send('Emulation.setCPUThrottlingRate', { rate });
}

/** For `addInitScript`: `window.firstScreen` promises the time at which the first screen is painted. */
export function watchFirstScreen() {
  window.firstScreen = new Promise(resolve => {
    new MutationObserver((_, observer) => {
      if (!document.querySelector('#main > *')) return;
      observer.disconnect();
      requestAnimationFrame(() => resolve(performance.now()));
    }).observe(document, { childList: true, subtree: true });
  });
}

export async function closeTools() {
  for (const close of toClose.splice(0).toReversed()) await close();
  loader = undefined;
  built = undefined;
}
