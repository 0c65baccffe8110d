// A visit and a start on a device whose season is all in the sync queue: signed out, and as a host who has sent it.
import { getRequestListener } from '@hono/node-server';
import Driver from 'better-sqlite3';
import { load, row, service } from '../tools.mjs';
import { measure, printStart, printVisit, SIDE_KEY } from './visit.mjs';

const [EMAIL, PASSWORD] = ['host@example.com', crypto.randomUUID()];

/** The service runs in this process, at the page's own address. */
async function serve() {
  const paths = ['store/database', 'service', 'accounts/accounts', 'accounts/secrets'];
  // The exports of all four modules are merged into one object, so a name exported by two of them
  // would come from the later path.
  const server = Object.assign({}, ...(await Promise.all(paths.map(path => load(`/server/${path}.ts`)))));
  const db = server.openDatabase(Driver, ':memory:');
  server.addHostedLeague(db, server.setPassword(db, EMAIL, await server.hashPassword(PASSWORD)), 'League');
  // Once this is set, the preview server hands requests for /auth/v1/ and /functions/v1/ to the
  // listener. The option keeps the adapter from replacing the global Request and Response of a
  // process that other tools share.
  service.answer = getRequestListener(server.createService(db, 'dist').fetch, { overrideGlobalObjects: false });
}

async function signIn(page) {
  await serve();
  await page.evaluate(() => window.VqM22Sync.openHostSignIn());
  await page.fill('#vq-login-email', EMAIL);
  await page.fill('#vq-login-password', PASSWORD);
  await page.click('#vq-login-submit');
  const connected = () => document.getElementById('vq-m2-status').textContent === '● Host connected';
  // Ten minutes, checked twice a second, in place of the page's default of three. The status text
  // is the sign that signing in has succeeded.
  await page.waitForFunction(connected, null, { timeout: 600_000, polling: 500 });
}

/**
 * Serves as a `prepare` step, so it reads the queue before any round is timed. The side document
 * must already be stored, or the parsing fails. Its size is counted in characters: 2,500,000 print
 * as 2.50 MB.
 */
export async function describeQueue(page) {
  const { queue, size } = await page.evaluate(key => {
    const text = localStorage.getItem(key);
    return { queue: JSON.parse(text).queue.length, size: text.length };
  }, SIDE_KEY);
  console.log(`    ${queue} rows; side document ${(size / 1e6).toFixed(2)} MB`);
}

/**
 * Run in this order, the signed-out device is measured before signIn starts the service.
 */
const DEVICES = {
  'signed out, every night captured': describeQueue,
  'signed-in host, everything sent': page => signIn(page).then(() => describeQueue(page)),
};

export default async function run() {
  const { documents } = await load('/bench/season.ts');
  const text = documents().season;
  for (const [name, prepare] of Object.entries(DEVICES)) {
    console.log(`season document (${(text.length / 1e6).toFixed(2)} MB), ${name}:`);
    const got = await measure(text, { prepare });
    printVisit(got);
    // The figure is the highest of all visits, not a median, so a single write in one round misses
    // the limit of 0.
    row('side document writes a tap', got.sideWrites, 0);
    printStart(got);
  }
}
