/** What holds for every route. */
import { describe, expect, it } from 'vitest';
import { uuid } from '../src/core/clock';
import { isRecord } from '../src/core/json';
import { Refusal } from './http/refusal';
import { ACCOUNT_ROUTES, CODE_ROUTES, LEAGUE_ROUTES } from './routes';
import { type Answer, Client, contents, FUNCTION } from './testing/client';
import { aLeague, NIGHT } from './testing/league';
import { WRITES } from './testing/writes';

/**
 * Tests the route tables as a whole, so a route added to them is covered without being named here.
 * Routes outside a league get a leading slash, as in `GET /me/organizations`, and that slash tells
 * them from a league's routes later on. `scene` builds a new league and takes a sound request for
 * one route from `WRITES`; the tests then send it from another league, twice over, or with its
 * body spoiled, and compare the stored contents before and after.
 */
const underApi = ([route]: [string, ...unknown[]]) => route.replace(' ', ' /');
const WITH_TOKEN = [...ACCOUNT_ROUTES.map(underApi), ...LEAGUE_ROUTES.map(([route]) => route)];
const WRITING = [...CODE_ROUTES.map(underApi), ...WITH_TOKEN].filter(route => !route.startsWith('GET'));

/**
 * Ids fill the parameters from left to right, out of a copy, so the caller's list stays whole. A
 * parameter without an id gets a fresh uuid, which names no record.
 */
function filled(route: string, ids: string[] = []): string {
  const left = [...ids];
  return route.replace(/:\w+/g, () => left.shift() ?? uuid());
}

async function scene(route: string) {
  const league = await aLeague();
  const { by = league.host, ids, body } = await WRITES[route]!(league);
  return { league, by, body, request: filled(route, ids), db: league.service.db };
}

describe('rights', () => {
  const EVERY_DEVICE = [
    'GET /me/organizations',
    'POST /devices/register',
    'GET venue-state',
    'GET sync/players',
    'GET result-submissions',
    'GET result-submissions/:submission',
    ...['claim', 'release', 'progress', 'submissions', 'corrections'].map(action => `POST matches/:match/${action}`),
  ];
  // The role table also admits a board to `POST devices/:device/disconnect`. It is not listed
  // because the try names a random device, and that too must be refused with `board_scope_only`.
  const BOARD = [
    ...['league-nights', 'matches', 'results', 'statistics/players', 'sync/deletions'].map(path => `GET ${path}`),
    'POST matches/:match/cancel',
  ];

  it.each([
    ['board', 'board_scope_only', BOARD],
    ['night', 'night_scope_only', ['GET league-dashboard']],
    ['pickup', 'match_scope_only', ['POST pickup']],
    ['event', 'night_scope_only', ['GET /event-access/view']],
  ] as const)('a %s device is let in to its own routes, and gets %s from all others', async (kind, code, own) => {
    const league = await aLeague();
    // Functions, so that only the device asked for is set up.
    const device = await {
      board: () => league.board(),
      night: () => league.phone(),
      pickup: async () => league.join('pickup', await league.matchCode(await league.publish('AB'))),
      event: async () => league.cupScorer(await league.hostCup()),
    }[kind]();
    const letIn: string[] = [];
    // Any outcome but the scope refusal counts as let in, a 404 or 400 too, since the ids are
    // random and no body is sent.
    for (const route of WITH_TOKEN) if ((await device.outcome(filled(route))) !== `403 ${code}`) letIn.push(route);
    expect(letIn.sort()).toEqual([...EVERY_DEVICE, ...own].sort());
  });

  it("refuses every route without a token, and every league's route with another league's", async () => {
    const league = await aLeague();
    const other = await aLeague(league.service);
    const strangers = [other.host, await other.board(), await other.phone()];
    const [nobody, forger] = [
      new Client(league.service),
      Object.assign(new Client(league.service), { token: 'vqboard_00' }),
    ];
    // The strangers keep their own league's tokens but now address the first league.
    for (const client of [nobody, forger, ...strangers]) client.organizationId = league.host.organizationId;
    for (const route of WITH_TOKEN) {
      for (const client of [nobody, forger])
        expect(await client.outcome(filled(route)), route).toBe('401 unauthorized');
      // A route outside a league names no organization, so there is nothing to deny a stranger
      // there.
      for (const client of route.includes(' /') ? [] : strangers) {
        expect(await client.outcome(filled(route)), route).toBe('403 organization_access_denied');
      }
    }
  });

  // The others make a record under an id of the sender's own, or have a refusal of their own.
  const namingIds = WRITING.filter(route => route.includes(':') && !/^PUT (sync|.*by-client)|^PATCH \//.test(route));
  // The five named here have no parameter in their path; the foreign id is in the body.
  it.each([
    ...namingIds,
    'POST matches',
    'POST venue-matches',
    'POST registration/links',
    'POST tournaments',
    'POST community/invitations',
  ])("%s knows no id of another league's", async route => {
    const { league, request, body, db } = await scene(route);
    const { host } = await aLeague(league.service);
    const before = contents(db);
    expect(await host.outcome(request, body)).toMatch(/^404 \w+_not_found$/);
    expect(contents(db)).toEqual(before);
  });

  it("leaves another league's final alone, and its night free to be deleted", async () => {
    const league = await aLeague();
    const final = await league.publish('AB', {}, { vq46Final: true });
    const { host, ...other } = await aLeague(league.service);
    const replaced = league.fixture('AB', { organizationPlayerIds: [other.ids.A] }, final.matchConfig.template);
    expect(await host.outcome('POST venue-matches', replaced)).toBe('404 league_night_not_found');
    // This night bears the id of the first league's final, so a deletion that went by that id
    // alone could reach into the other league.
    const underItsId = { ...NIGHT, leagueNightId: final.id };
    const { leagueNight } = await host.ok(`PUT league-nights/by-client/${uuid()}`, underItsId);
    await host.ok(`DELETE league-nights/${leagueNight.id}/delete`, { expectedRevision: 1 });
    expect(await league.host.outcome(`DELETE ${league.night}/delete`, { expectedRevision: 2 })).toBe('ok');
  });

  it("shows nothing of another league's in any list or record", async () => {
    const { league, request } = await scene('POST result-submissions/:submission/review');
    await league.configure();
    const ids = {
      night: league.nightId,
      player: league.ids.A!,
      submission: request.split('/')[1]!,
      event: (await league.hostCup()).split('/')[1]!,
    };
    // Collected before the second league exists, or that league's own ids would count as leaks.
    const known = Object.values(contents(league.service.db)).flatMap(rows => (rows as Answer[]).map(row => row.id));
    const { host } = await aLeague(league.service);
    for (const route of WITH_TOKEN.filter(one => one.startsWith('GET'))) {
      const { status, answer } = await host.send(route.replace(/:(\w+)/, (_all, name: keyof typeof ids) => ids[name]));
      // A route that names a record must find none, while a list must answer, only without the
      // known ids.
      expect(status === 404, route).toBe(route.includes(':'));
      expect(
        known.filter(id => JSON.stringify(answer).includes(id)),
        route,
      ).toEqual([]);
    }
  });
});

/** A secret that the service makes is told once, so a repeat adds another to its table. */
const SECOND_SECRETS: Record<string, string> = {
  'POST registration/links': 'links',
  'POST community/invitations': 'invitations',
  'POST /player-account/league-nights/:night/join': 'deviceSessions',
};

it.each(WRITING)('%s may arrive twice', async route => {
  const { by, request, body, db } = await scene(route);
  const secondSecret = SECOND_SECRETS[route];
  const stored = () => contents(db, secondSecret ?? '');
  const withoutOutcome = (answer: Answer) => JSON.stringify(answer).replace(/,"syncOutcome":"\w+"/, '');
  const first = await by.ok(request, body);
  // Taken after the first arrival, so that only what the repeat changes can show.
  const before = stored();
  const second = await by.ok(request, body);
  expect(stored()).toEqual(before);
  // Where a secret is made anew, the two answers differ by right and are not compared.
  if (!secondSecret) expect(withoutOutcome(second)).toBe(withoutOutcome(first));
});

/**
 * Longer than the highest limit in `routes.ts`, 16 * 1024 * 1024 = 16,777,216 bytes, so one text
 * is too long for every route.
 */
const OVERSIZED = ' '.repeat(17_000_000);

/** The value with one member, at any depth, replaced by `junk`, in every way there is. */
function spoiled(value: unknown, junk: unknown): unknown[] {
  // Only the first element is spoiled, and `with` copies the array. An empty array yields nothing.
  if (Array.isArray(value))
    return value.slice(0, 1).flatMap(first => [junk, ...spoiled(first, junk)].map(bad => value.with(0, bad)));
  if (!isRecord(value)) return [];
  // With null as junk, `{ a: { b: 1 } }` yields `{ a: null }` and `{ a: { b: null } }`.
  return Object.entries(value).flatMap(([name, part]) =>
    [junk, ...spoiled(part, junk)].map(bad => ({ ...value, [name]: bad })),
  );
}

it.each(WRITING)('%s refuses a bad body whole, and never fails on one', async route => {
  const { by, request, body, db } = await scene(route);
  const before = contents(db);
  // Sound JSON, but nested so deep that code which walks it by recursion may run out of stack.
  const deep = `{"a":${'['.repeat(5000)}${']'.repeat(5000)}}`;
  for (const text of ['{', '[]', 'null', deep]) expect(await by.outcome(request, text)).toBe('400 invalid_request');
  expect(await by.outcome(request, OVERSIZED)).toBe('413 request_too_large');
  expect(contents(db)).toEqual(before);

  // Each try is taken back, so that the next finds the scene as it was.
  const { write } = db;
  // The work runs to its end before the throw, so an error inside it still shows as a 500. `write`
  // was taken out first, or the replacement would call itself.
  db.write = work =>
    write(() => {
      work();
      throw new Refusal('invalid_request');
    });
  // `String()` throws on `{ toString: 1 }`, which finds values turned into text before they are
  // checked.
  for (const bad of [null, -1.5, 'x', [null], { toString: 1 }].flatMap(junk => spoiled(body, junk))) {
    expect((await by.send(request, bad as object)).status, JSON.stringify(bad)).toBeLessThan(500);
  }
});

it('a body is read only of a caller who may send it, and progress only while it is short', async () => {
  const league = await aLeague();
  const { host, service } = league;
  const path = `${FUNCTION}/api/v1/organizations/${host.organizationId}/matches/${uuid()}/progress`;
  const send = async (token: string) => {
    let wasRead = false;
    // With a high water mark of 0, `pull` runs only when somebody reads. The default would pull at
    // once, and `wasRead` would be true even for a refused caller.
    const body = new ReadableStream(
      {
        pull(stream) {
          wasRead = true;
          // One chunk already exceeds the 40 * 1024 = 40,960 bytes that progress may have. The
          // stream never closes, so the service has to stop reading by itself.
          stream.enqueue(new Uint8Array(50_000));
        },
      },
      { highWaterMark: 0 },
    );
    const headers = { Authorization: `Bearer ${token}` };
    const { status } = await service.request(path, { method: 'POST', headers, body, duplex: 'half' } as RequestInit);
    return [status, wasRead];
  };
  expect(await send('nobody')).toEqual([401, false]);
  expect(await send((await aLeague(service)).host.token)).toEqual([403, false]);
  expect(await send((await league.phone()).token)).toEqual([413, true]);
});
