// Ten leagues in the middle of a great night at one service: how long their devices wait for its answers. The plainest
// route there is answers as many bytes in the same run, to tell what the machine itself takes.
import { fork, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import Driver from 'better-sqlite3';
import { build } from 'vite';
import { load, row } from '../tools.mjs';

const LEAGUES = 10;
const SECOND = 1000;
/** Until all devices have connected, and have what each keeps. */
const WARM_UP = 15 * SECOND;
const WHOLE = WARM_UP + 15 * SECOND;

/** What a device asks for in one pass of its client, and the time from pass to pass: `src/sync/queue/drain.ts`. */
const BOARD = ['sync/deletions', 'results?summary=1', 'league-nights', 'venue-state', 'result-submissions?state=all'];
const PHONE = ['sync/deletions', 'venue-state', 'result-submissions?state=all'];
const WHILE_PLAYING = 5.2 * SECOND;
const WHILE_WATCHING = 3.2 * SECOND;
const FROM_ANSWER_TO_QUESTION = 40;
const HEARTBEAT = 90 * SECOND;
/** Of the 60 phones a third are in a pocket. */
const PHONES_IN_HAND = 40;
/** On 32 boards, with eight minutes to a match. */
const FROM_RESULT_TO_RESULT = 15 * SECOND;

/** All requests of one league. `place` keeps the leagues from asking at the same moments. */
function timetable(league, place, api) {
  const requests = [];
  const add = (due, { token, installationId }, method, route, body) => {
    const headers = { Authorization: `Bearer ${token}`, 'X-Vq-Installation-Id': installationId };
    const path = route.startsWith('/') ? route : `/organizations/${league.organizationId}/${route}`;
    requests.push({ due, method, path: api + path, headers, body });
  };
  const every = (pause, offset, work) => {
    for (let due = (offset % 1) * pause; due < WHOLE; due += pause) work(due);
  };

  const results = [];
  every(FROM_RESULT_TO_RESULT, place / LEAGUES, due => {
    const board = league.boards[results.length];
    add(due, board, 'POST', `matches/${board.playing.id}/submissions`, board.playing.result);
    add(due + SECOND, board, 'POST', `matches/${board.next}/claim`, '{"expectedRevision":1}');
    results.push(due);
  });
  const watch = (device, routes, pause, offset) => {
    every(pause, offset, due => {
      const hasNews = routes === BOARD && results.some(time => time < due && time >= due - pause);
      for (const [step, route] of (hasNews ? [...routes, 'results'] : routes).entries())
        add(due + step * FROM_ANSWER_TO_QUESTION, device, 'GET', route);
    });
    every(HEARTBEAT, offset, due => add(due, device, 'POST', '/devices/register', '{"deviceLabel":"Vq 01234567"}'));
  };
  // Steps of the golden section spread any number of devices evenly.
  const offset = number => number * 0.618 + place / LEAGUES;
  watch(league.host, BOARD, WHILE_WATCHING, offset(0));
  for (const [number, board] of league.boards.entries()) watch(board, BOARD, WHILE_PLAYING, offset(number));
  for (const [number, phone] of league.phones.slice(0, PHONES_IN_HAND).entries())
    watch(phone, PHONE, WHILE_WATCHING, offset(number));
  return requests;
}

const children = [];

/** Answers the address that the server prints. */
async function start(file, env = {}) {
  const stdio = ['ignore', 'pipe', 'inherit'];
  const child = spawn(process.execPath, [file], { env: { ...process.env, ...env }, stdio });
  children.push(child);
  const [printed] = await once(child.stdout, 'data');
  return /http:\S+/.exec(printed)[0].replace('localhost', '127.0.0.1');
}

/** The sender is a process of its own, so that no work here delays it, and its work delays no answer. */
async function send(requests) {
  const child = fork(new URL('../load/sender.mjs', import.meta.url));
  children.push(child);
  child.send(requests);
  const [answers] = await once(child, 'message');
  child.kill();
  return answers;
}

async function measure(folder) {
  const outDir = join(folder, 'service');
  await build({ configFile: 'server/vite.config.ts', logLevel: 'error', build: { outDir } });
  const { fillLeagues } = await load('/bench/leagues.ts');
  const { buildSettings } = await load('/src/core/build-settings.ts');
  const leagues = fillLeagues(Driver, join(folder, 'league.sqlite'), LEAGUES);
  const address = await start(join(outDir, 'main.js'), { PORT: '0', DATA_DIR: folder });
  const api = `${address}/functions/v1/${buildSettings.apiFunction}/api/v1`;
  const requests = leagues
    .flatMap((league, place) => timetable(league, place, api))
    .toSorted((one, other) => one.due - other.due);
  const answers = await send(requests);
  const plainest = await start(fileURLToPath(new URL('../load/plainest.mjs', import.meta.url)));
  const measured = requests.map((one, place) => ({ ...one, ...answers[place] })).filter(({ due }) => due >= WARM_UP);
  const asLong = measured.map(one => ({ ...one, due: one.due - WARM_UP, path: `${plainest}/${one.size}` }));
  return { answers: measured, plain: await send(asLong) };
}

const slowestOf95 = answers =>
  answers.map(({ took }) => took).toSorted((a, b) => a - b)[Math.floor(0.95 * answers.length)];

export default async function run() {
  mkdirSync('.cache', { recursive: true });
  // Inside the project, where the built service finds its packages.
  const folder = mkdtempSync('.cache/load-');
  try {
    const { answers, plain } = await measure(folder);
    const aSecond = Math.round((answers.length * SECOND) / (WHOLE - WARM_UP));
    console.log(`${LEAGUES} leagues with 32 boards and 60 phones each, ${aSecond} requests a second:`);
    row('95 of 100 answers', slowestOf95(answers), 100, ' ms');
    row('the same of the plainest route', slowestOf95(plain), 25, ' ms');
    // A phone is told that the list of deletions is not for it.
    row('requests that failed', answers.filter(({ status }) => ![200, 304, 403].includes(status)).length, 0);
  } finally {
    for (const child of children.splice(0)) child.kill();
    rmSync(folder, { recursive: true, force: true });
  }
}
