/*
 * Checks that a device and the league service agree in the end, however the requests between them
 * fail. The main test signs in over a good network, then swaps `world.network` for one that
 * strikes at regular intervals, and alternates sync passes with renames and finished matches until
 * nothing is left unsent. A page reload is played by a request that stays open and a fresh start
 * of the same device. Two shorter tests look at what a second device is given, and at when a host
 * is told that the sign-in has ended.
 */
import { describe, expect, it, vi } from 'vitest';
import { state } from '../../src/data/document';
import { rcParseAndValidateImportText } from '../../src/intake/import/import';
import { writeSession } from '../../src/sync/backend/session';
import { resumeSession, signIn } from '../../src/sync/backend/sign-in';
import { client, syncPlaces } from '../../src/sync/memory';
import { unsentRows } from '../../src/sync/queue/rows';
import { syncService as sync } from '../../src/sync/service';
import {
  aHost,
  aNightOf,
  aWorld,
  Device,
  finish,
  type Network,
  names,
  noNetwork,
  PASSWORD,
  pass,
  refusal,
  rename,
  settle,
  signedIn,
} from './device';

/**
 * It neither resolves nor rejects, because a rejection would let the dead page go on and handle a
 * failure that it can no longer see.
 */
const never = new Promise<never>(() => {});

/** What happens to a request; `reload` ends the page's life. */
const FAULTS: Record<string, (deliver: Parameters<Network>[0], reload: () => void) => Promise<Response>> = {
  'is lost': noNetwork,
  'loses its answer': deliver => deliver().then(noNetwork),
  'arrives twice': deliver => deliver().then(deliver),
  'is delayed': deliver => new Promise(resolve => setTimeout(resolve, 2)).then(deliver),
  'is refused with 503': async () => refusal(503, 'service_unavailable'),
  'meets a reload on its way there': (_deliver, reload) => {
    // `deliver` is left uncalled here, so the service hears nothing of the request; on the way
    // back it has done the work before the page dies.
    reload();
    return never;
  },
  'meets a reload on its way back': (deliver, reload) =>
    deliver()
      .then(reload)
      .then(() => never),
};

describe('an evening over a bad network', () => {
  // Seven faults at six intervals make 42 cases.
  const cases = Object.keys(FAULTS).flatMap(fault => [3, 4, 5, 7, 11, 13].map(every => [every, fault] as const));

  it.each(cases)('every %i. request %s, and the league has everything once', async (every, fault) => {
    const world = aWorld();
    const host = aHost(world);
    const device = new Device('abc').start();
    finish(aNightOf('abc').matches[0]!);
    await signIn(host.email, PASSWORD);

    let reload = () => {};
    // A remainder of 0 picks the fault: with `every` at 3 it strikes when the list's length is 3,
    // 6, 9 and so on. `reload` is read at each request, so a fault ends the pass now under way.
    world.network = deliver => (world.requests.length % every ? deliver() : FAULTS[fault]!(deliver, reload));
    const troubledPass = async () => {
      const reloaded = new Promise<'reloaded'>(resolve => {
        reload = () => resolve('reloaded');
      });
      // After a reload `pass()` may stay pending for good, so awaiting it alone would hang the
      // test.
      if ((await Promise.race([pass(), reloaded])) !== 'reloaded') return;
      // What the dead page had asked at the same time runs out before the new one begins.
      await new Promise(resolve => setTimeout(resolve, 3));
      device.start();
      // The new page has told the service of itself, or a short rhythm would never let a row through.
      client.deviceHeartbeatAt = Number.POSITIVE_INFINITY;
    };
    const steps = [
      () => rename('a', 'Ann'),
      () => finish(state.nights[0]!.matches[1]!),
      () => rename('a', 'Anna'),
      () => finish(state.nights[0]!.matches[2]!),
    ];
    // The pass comes before the step, so a change can join rows that an earlier fault held up. The
    // limit of 80 turns a stuck queue into a failed expectation instead of an endless loop.
    for (let passes = 0; passes < 80 && (steps.length || unsentRows().length); passes += 1) {
      await troubledPass();
      steps.shift()?.();
    }
    expect(unsentRows()).toEqual([]);

    world.network = deliver => deliver();
    await settle();
    const { players } = await host.ok('GET sync/players');
    // A player created twice would show up as a fourth name, and a lost second rename would leave
    // 'Ann'.
    expect(players.map((player: { displayName: string }) => player.displayName).sort()).toEqual(['Anna', 'b', 'c']);
    expect((await host.ok('GET league-nights')).leagueNights).toMatchObject([{ participantIds: { length: 3 } }]);
    expect((await host.ok('GET matches')).matches).toHaveLength(3);
    expect((await host.ok('GET results')).results).toHaveLength(3);
    expect([names(), state.nights.length]).toEqual([['Anna', 'b', 'c'], 1]);
    expect(state.nights[0]!.matches.map(match => sync.resultStatus(match.id)?.approvalState)).toEqual(
      Array(3).fill('accepted'),
    );
  });
});

it('a second device gets players and nights by their ids, and its backup imports again', async () => {
  const host = aHost(aWorld());
  await signedIn(host, 'ab');
  aNightOf('ab');
  await settle();

  await signedIn(host, 'a');
  // The tablet's own 'a' is not merged with the league's 'a' merely because the names agree.
  expect(names()).toEqual(['a', 'a', 'b']);
  const [night] = state.nights;
  expect(night).toMatchObject({ vqRemoteOnly: true, status: 'active', date: '2026-02-01', season: { key: '20261' } });
  // `slice(1)` leaves out the tablet's own 'a', which stands first.
  expect(night!.participantIds).toEqual(state.players.slice(1).map(player => player.id));
  expect(() => rcParseAndValidateImportText(JSON.stringify(state))).not.toThrow();
});

it.each<[string, Network, boolean]>([
  ['is not reached', noNetwork, false],
  ['answers 503', async () => refusal(503, 'service_unavailable'), false],
  ['has ended it', async () => refusal(400, 'session_expired'), true],
])(
  'a host whose sign-in is to be renewed reads that it has expired only when it has: the service %s',
  async (_what, network, isTold) => {
    const world = aWorld();
    const host = aHost(world);
    await signedIn(host);
    const told = vi.spyOn(syncPlaces, 'signInEnded');
    // An expiry of 1 lies long in the past, so resuming has to renew the session through the
    // faulty network.
    writeSession({ ...client.session!, expires_at: 1 });
    world.network = network;
    await resumeSession();
    // Only the 400 case drops the session and reports the host's address, once; an unreachable or
    // failing service leaves both untouched.
    expect([told.mock.calls, client.session === null]).toEqual([isTold ? [[host.email]] : [], isTold]);
  },
);
