// Ten leagues on a full night at one service: how long their devices wait for its answers.
import { fork, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Driver from 'better-sqlite3';
import { build } from 'vite';
import { load, median, row } from '../tools.mjs';

const LEAGUES = 10;
const SECOND = 1000;
/** The service has just started, as it never does in the middle of a night. */
const WARM_UP = 6 * SECOND;
const MEASURED = 20 * SECOND;

/** What a device asks for in one pass of its client (`src/sync/queue/drain.ts`), and the time from pass to pass. */
const BOARD = ['sync/deletions', 'results?summary=1', 'league-nights', 'venue-state', 'result-submissions?state=all'];
const PHONE = ['sync/deletions', 'venue-state', 'result-submissions?state=all'];
const PLAYING = 5.2 * SECOND;
const WATCHING = 3.2 * SECOND;
/** Of the phones a third are in a pocket. */
const PHONES_IN_HAND = 40;
const HEARTBEAT = 90 * SECOND;
/** A match takes eight minutes. */
const RESULT = 15 * SECOND;
const BETWEEN = 40;

/** The requests of one league, in the order of their times. */
export function timetable(league, place, api) {
  const requests = [];
  const add = (due, device, method, path, body) => {
    const headers = { Authorization: `Bearer ${device.token}`, 'X-Vq-Installation-Id': device.installationId };
    const base = path.startsWith('/') ? '' : `/organizations/${league.organizationId}/`;
    requests.push({ due, method, headers, path: `${api}${base}${path}`, body });
  };
  const every = (pause, offset, work) => {
    for (let due = (offset % 1) * pause; due < WARM_UP + MEASURED; due += pause) work(due);
  };

  const results = [];
  every(RESULT, place / LEAGUES, due => {
    const board = league.boards[results.length];
    const { id, result } = board.playing;
    add(due, board, 'POST', `matches/${id}/submissions`, result);
    add(due + SECOND, board, 'POST', `matches/${board.next}/claim`, '{"expectedRevision":1}');
    results.push(due);
  });
  const watch = (device, routes, pause, offset) => {
    every(pause, offset, due => {
      const news = routes === BOARD && results.some(time => time < due && time >= due - pause);
      for (const [step, route] of [...routes, ...(news ? ['results'] : [])].entries())
        add(due + step * BETWEEN, device, 'GET', route);
    });
    every(HEARTBEAT, offset, due => add(due, device, 'POST', '/devices/register', '{"deviceLabel":"Vq 01234567"}'));
  };
  // By the golden section any number of devices spread evenly.
  const offset = number => number * 0.618 + place / LEAGUES;
  watch(league.host, BOARD, WATCHING, offset(0));
  for (const [number, board] of league.boards.entries()) watch(board, BOARD, PLAYING, offset(number));
  for (const [number, phone] of league.phones.slice(0, PHONES_IN_HAND).entries())
    watch(phone, PHONE, WATCHING, offset(number));
  return requests;
}

const children = [];

async function start(file, env = {}) {
  const stdio = ['ignore', 'pipe', 'inherit'];
  const child = spawn(process.execPath, [file], { env: { ...process.env, ...env }, stdio });
  children.push(child);
  const [printed] = await once(child.stdout, 'data');
  return /http:\S+/.exec(printed)[0].replace('localhost', '127.0.0.1');
}

/** Answers what came back of each request. */
async function send(requests) {
  const child = fork(new URL('../load/sender.mjs', import.meta.url));
  children.push(child);
  child.send(requests);
  const [answers] = await once(child, 'message');
  child.kill();
  return answers;
}

const within = (answers, share) =>
  answers.map(({ took }) => took).toSorted((a, b) => a - b)[Math.floor(share * answers.length)];

async function measure(folder) {
  await build({ configFile: 'server/vite.config.ts', logLevel: 'error', build: { outDir: join(folder, 'service') } });
  const { fillLeagues } = await load('/bench/leagues.ts');
  const leagues = fillLeagues(Driver, join(folder, 'league.sqlite'), LEAGUES);
  const { buildSettings } = await load('/src/core/build-settings.ts');
  const api = `/functions/v1/${buildSettings.apiFunction}/api/v1`;
  const service = await start(join(folder, 'service', 'main.js'), { PORT: '0', DATA_DIR: folder });
  const requests = leagues
    .flatMap((league, place) => timetable(league, place, api))
    .map(one => ({ ...one, address: service }))
    .toSorted((a, b) => a.due - b.due);
  const answers = await send(requests);
  const plain = await start(new URL('../load/plain.mjs', import.meta.url).pathname);
  const same = requests.map(({ due }, place) => ({
    due,
    address: plain,
    path: `/${answers[place].size}`,
    headers: {},
  }));
  const measured = list => list.filter((_, place) => requests[place].due >= WARM_UP);
  return { requests: measured(requests), answers: measured(answers), plain: measured(await send(same)) };
}

export default async function run() {
  mkdirSync('.cache', { recursive: true });
  // Inside the project, where the built service finds its packages.
  const folder = mkdtempSync('.cache/load-');
  try {
    const { requests, answers, plain } = await measure(folder);
    console.log(`${LEAGUES} leagues, ${Math.round((SECOND * requests.length) / MEASURED)} requests a second:`);
    if (process.env.DETAIL) {
      const kinds = {};
      for (const [i, r] of requests.entries()) {
        const k = `${r.method} ${r.path.replace(/[0-9a-f-]{36}/g, ':id').replace(/.*api.v1/, '')} ${answers[i].status}`;
        (kinds[k] ??= []).push(answers[i]);
      }
      for (const [k, v] of Object.entries(kinds))
        console.log(
          k.padEnd(75),
          v.length,
          'p50',
          median(v.map(a => a.took)).toFixed(1),
          'p95',
          within(v, 0.95).toFixed(1),
          'KB',
          (median(v.map(a => a.size)) / 1000).toFixed(1),
        );
    }
    row('95 of 100 answers within', within(answers, 0.95), 100, ' ms');
    row('the plainest route, as many bytes', within(plain, 0.95), 25, ' ms');
  } finally {
    for (const child of children.splice(0)) child.kill();
    rmSync(folder, { recursive: true, force: true });
  }
}
