/** The page's own sync client against the service, without a browser. One device runs at a time; a start is a reload. */
import { onTestFinished, vi } from 'vitest';
import { buildSettings } from '../../src/core/build-settings';
import { clock, uuid } from '../../src/core/clock';
import { ops } from '../../src/core/operations';
import { installStore } from '../../src/core/storage';
import { state } from '../../src/data/document';
import { deviceTexts } from '../../src/data/gateway';
import { STORAGE_KEY, SYNC_KEY } from '../../src/data/keys';
import type { MatchRecord, NightRecord, PlayerId } from '../../src/data/records';
import { retryAll } from '../../src/data/recovery/recovery';
import { change } from '../../src/data/save';
import { workspaceService } from '../../src/data/workspace-service';
import { loadDocument } from '../../src/intake';
import { heldSession } from '../../src/sync/backend/session';
import { signIn } from '../../src/sync/backend/sign-in';
import { cancelDrain, client, freshMemory, syncPlaces } from '../../src/sync/memory';
import { nightConfiguration } from '../../src/sync/night-configuration';
import { captureState, watchSaves } from '../../src/sync/queue/capture';
import { drainQueue } from '../../src/sync/queue/drain';
import { unsentRows } from '../../src/sync/queue/rows';
import type { VenueRuntime } from '../../src/sync/runtime';
import { syncService } from '../../src/sync/service';
import { loadSide } from '../../src/sync/side';
import { aDocument, aPlayer } from '../../src/testing/documents';
import { aLeagueNight, aStage, award } from '../../src/testing/nights';
import { fakeStorage } from '../../src/testing/storage';
import { documentRuntime } from '../../src/venue/runtime';
import { addHostedLeague, setPassword } from '../accounts/accounts';
import { hashPassword } from '../accounts/secrets';
import { issueTokens } from '../accounts/tokens';
import { aService, Client, type TestService, wait } from '../testing/client';
import '../../src/sync';

export const PASSWORD = 'one hundred and eighty';
/** At the least cost, or every sign-in would take a third of a second. */
const passwordHash = await hashPassword(PASSWORD, [2, 1, 1]);

installStore(deviceTexts);
watchSaves();
// A test makes its passes itself, and has no page.
for (const place of Object.keys(syncPlaces)) Object.assign(syncPlaces, { [place]: () => {} });
ops.renderApp = () => {};
ops.m22RefreshRemoteView = () => true;

/** Lies between device and service. `deliver` takes the request there; `name` is its method and the end of its path. */
export type Network = (deliver: () => Promise<Response>, name: string) => Promise<Response>;

export interface World {
  service: TestService;
  network: Network;
  requests: string[];
}

/** By how much the clock of the running device is ahead of the service's; while a request is there, its clock counts. */
let ahead = 0;
let beingServed = 0;

async function atTheService<T>(work: () => Promise<T>): Promise<T> {
  beingServed += 1;
  return work().finally(() => {
    beingServed -= 1;
  });
}

export function aWorld(service = aService()): World {
  const world: World = { service, network: deliver => deliver(), requests: [] };
  const { baseAddress } = buildSettings;
  ahead = 0;
  clock.now = () => clock.steady() + (beingServed ? 0 : ahead);
  buildSettings.baseAddress = 'http://service';
  vi.stubGlobal('navigator', { onLine: true });
  vi.stubGlobal('VqM22Sync', syncService);
  vi.stubGlobal('VqNightConfiguration', nightConfiguration);
  vi.stubGlobal('fetch', (address: string, { method = 'GET', headers, body }: RequestInit) => {
    const name = `${method} ${address.replace(/^.*\/(organizations\/[^/]+|v1)\//, '')}`;
    world.requests.push(name);
    return world.network(() => atTheService(async () => service.request(address, { method, headers, body })), name);
  });
  onTestFinished(() => {
    buildSettings.baseAddress = baseAddress;
    retryAll();
    cancelDrain();
    vi.unstubAllGlobals();
  });
  return world;
}

/** An account, and a way to ask the service what it holds for the first of its leagues. */
export function aHost({ service }: World, ...leagues: string[]) {
  const email = `${uuid()}@example.com`;
  const account = setPassword(service.db, email, passwordHash);
  const ids = (leagues.length ? leagues : ['League']).map(name => addHostedLeague(service.db, account, name).id);
  const asks = () =>
    Object.assign(new Client(service), {
      organizationId: ids[0]!,
      token: issueTokens(service.db, account).access_token,
    });
  return {
    email,
    organizationId: ids[0]!,
    ok: (request: string, body?: object) => atTheService(() => asks().ok(request, body)),
  };
}
export type Host = ReturnType<typeof aHost>;

export class Device {
  readonly storage;
  /** What the application offers beyond reading and changing its document. */
  venue: Partial<VenueRuntime> = {};

  /** By how much this device's clock is ahead of the service's. */
  ahead = 0;

  /** `players` has one letter for each. */
  constructor(players = '') {
    const document = aDocument({ players: [...players].map(id => aPlayer(id)) });
    this.storage = fakeStorage({ [STORAGE_KEY]: JSON.stringify(document) });
  }

  start(): this {
    cancelDrain();
    ahead = this.ahead;
    vi.stubGlobal('localStorage', this.storage);
    vi.stubGlobal('VqMatchWorkspace', workspaceService());
    vi.stubGlobal('VqM22Runtime', { ...documentRuntime, ...this.venue });
    Object.assign(client, freshMemory());
    client.side = loadSide();
    heldSession();
    loadDocument();
    captureState(state);
    return this;
  }

  /** The keys that are written while the work runs. */
  async writes(work: () => unknown): Promise<string[]> {
    const spy = vi.spyOn(this.storage, 'setItem');
    await work();
    const keys = spy.mock.calls.map(([key]) => key);
    spy.mockRestore();
    return keys;
  }

  get storedSide() {
    return JSON.parse(this.storage.getItem(SYNC_KEY)!);
  }
}

export async function signedIn(host: Host, players = ''): Promise<Device> {
  const device = new Device(players).start();
  await signIn(host.email, PASSWORD);
  await settle();
  return device;
}

/** One pass, after the longest wait between two. */
export function pass(): Promise<boolean> {
  wait(61_000);
  return drainQueue();
}

/** Passes until nothing is left to send. */
export async function settle(): Promise<void> {
  for (let passes = 0; passes < 5; passes += 1) if ((await pass()) && !unsentRows().length) return;
  throw new Error(
    `Still unsent: ${JSON.stringify([client.side.lastError, unsentRows().map(row => [row.key, row.error])])}`,
  );
}

export const aNightOf = (players: string, game = '501'): NightRecord =>
  change(() => aLeagueNight([aStage(game, players)], { scoringLocation: 'boards' }));

export function finish(match: MatchRecord, winner: PlayerId = match.playerIds[0]!): void {
  change(() => {
    award(match, winner);
    match.completedAt = '2026-03-05T19:30:00.000Z';
  });
}

export const rename = (id: PlayerId, name: string): void =>
  void change(() =>
    Object.assign(state.players.find(player => player.id === id)!, { displayName: name, realName: name }),
  );

export const names = (): string[] => state.players.map(player => player.displayName).sort();
export const unsentKeys = (): string[] => unsentRows().map(row => row.key);

/** Holds back the answers to the requests of that name, until the function that it gives is called. */
export function holdAnswers(world: World, held: RegExp): { asked: Promise<void>; release(): void } {
  let release = () => {};
  const released = new Promise<void>(resolve => {
    release = resolve;
  });
  const asked = new Promise<void>(resolve => {
    world.network = async (deliver, name) => {
      const answer = await deliver();
      if (!held.test(name)) return answer;
      resolve();
      return released.then(() => answer);
    };
  });
  return { asked, release };
}

export const refusal = (status: number, code: string) => Response.json({ code, message: code }, { status });
export const noNetwork = () => Promise.reject(new TypeError('Failed to fetch'));
