/*
 * Follows a host's identity through its life: signing in, choosing an organisation, renewing the
 * token, signing out and changing accounts. The tests steer the service by replacing
 * `world.network` or holding back its answers, then check what the device keeps in `client` and
 * its storage. Through them runs one rule: unsent data belongs to one account and one
 * organisation, and waits for them rather than going elsewhere. The last test checks that ids and
 * paths given to the sync service cannot lead a request to another route.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { buildSettings } from '../../src/core/build-settings';
import { uuid } from '../../src/core/clock';
import { state } from '../../src/data/document';
import { SYNC_KEY } from '../../src/data/keys';
import { chooseOrganization, endSession, retrySignInSetup, signIn } from '../../src/sync/backend/sign-in';
import { refreshSession } from '../../src/sync/backend/tokens';
import { client } from '../../src/sync/memory';
import { friendlyStatus } from '../../src/sync/screens/status';
import { registrationService as registration, syncService as sync } from '../../src/sync/service';
import { wait } from '../testing/client';
import {
  aHost,
  aWorld,
  Device,
  holdAnswers,
  names,
  noNetwork,
  PASSWORD,
  pass,
  refusal,
  rename,
  settle,
  signedIn,
  unsentKeys,
} from './device';

describe('signing in', () => {
  it('sends nothing until one of two organisations is chosen, and then stays with it', async () => {
    const host = aHost(aWorld(), 'First', 'Second');
    new Device('a').start();
    const [first, second] = await signIn(host.email, PASSWORD);
    // With two organisations the sign-in ends in a list to choose from, so a pass reports false
    // until the choice is made.
    expect([await pass(), friendlyStatus()]).toEqual([false, 'Connection unfinished — retry connection']);
    await chooseOrganization(first);
    await settle();
    // The device's player has been sent to the first organisation by now, so a change would split
    // its data over two leagues.
    await expect(chooseOrganization(second)).rejects.toMatchObject({ code: 'organization_changed_with_pending_data' });
    expect(sync.sessionInfo()?.activeOrganization).toEqual(first);
  });

  it.each([
    ['no answer', noNetwork, true],
    ['503', async () => refusal(503, 'down'), true],
    ['403', async () => refusal(403, 'forbidden'), false],
  ])('with %s to the registration keeps the session: %s', async (_answer, answer, kept) => {
    const world = aWorld();
    const host = aHost(world);
    new Device().start();
    // Only the registration fails; the password is accepted, so the device is left half signed in.
    world.network = (deliver, name) => (name.endsWith('register') ? answer() : deliver());
    await expect(signIn(host.email, PASSWORD)).rejects.toThrow();
    world.network = deliver => deliver();
    // The network is good again, so `false` means that the 403 had already ended the session. No
    // answer and a 503 count as passing trouble, and the retry completes.
    expect(await retrySignInSetup().then(Boolean, () => false)).toBe(kept);
    expect(await pass()).toBe(kept);
  });

  it.each([
    ['no answer', noNetwork],
    ['403', async () => refusal(403, 'forbidden')],
    ['a sign-out', () => endSession().then(noNetwork)],
  ])('that was never finished, for %s, keeps no other account from signing in', async (_answer, answer) => {
    const world = aWorld();
    const [one, other] = [aHost(world), aHost(world)];
    const device = new Device('a').start();
    world.network = (deliver, name) => (name.endsWith('register') ? answer() : deliver());
    await expect(signIn(one.email, PASSWORD)).rejects.toThrow();
    world.network = deliver => deliver();
    await endSession();
    device.start();
    // The device was not bound to the first account, as that registration never succeeded, so its
    // player may go to the second.
    await signIn(other.email, PASSWORD);
    await settle();
    expect((await other.ok('GET sync/players')).players).toHaveLength(1);
  });

  it('stays with the organisation that was chosen last, when the first choice is answered late', async () => {
    const world = aWorld();
    const host = aHost(world, 'First', 'Second');
    new Device('a').start();
    const [first, second] = await signIn(host.email, PASSWORD);
    const held = holdAnswers(world, /register/);
    // The rejection is expected before it can occur, so it is not left unhandled while the second
    // choice is made.
    const late = expect(chooseOrganization(first)).rejects.toThrow('Session changed');
    await held.asked;
    // The first registration is already held, so opening the network lets only later requests
    // through.
    world.network = deliver => deliver();
    await chooseOrganization(second);
    await settle();
    held.release();
    await late;
    // The first answer arrives last, and must not overwrite the binding that the second choice
    // made.
    expect(client.side.boundOrganizationId).toBe(second!.id);
  });

  it('that got into neither of two organisations keeps the device from none', async () => {
    const world = aWorld();
    const [host, other] = [aHost(world, 'First', 'Second'), aHost(world)];
    new Device('a').start();
    const organizations = await signIn(host.email, PASSWORD);
    world.network = (deliver, name) => (name.endsWith('register') ? noNetwork() : deliver());
    // Both attempts fail in the network. A mere attempt must not bind the device, or the other
    // host below would be refused.
    for (const organization of organizations) await expect(chooseOrganization(organization)).rejects.toThrow('fetch');
    world.network = deliver => deliver();
    await endSession();
    await signIn(other.email, PASSWORD);
    await settle();
    expect((await other.ok('GET sync/players')).players).toHaveLength(1);
  });

  it('sends nothing of a device that belongs to another league', async () => {
    const host = aHost(aWorld());
    const device = new Device('a').start();
    // A random organisation id is put into the stored sync data, and the restart makes the device
    // read it as its own binding.
    device.storage.setItem(SYNC_KEY, JSON.stringify({ ...client.side, boundOrganizationId: uuid() }));
    device.start();
    await expect(signIn(host.email, PASSWORD)).rejects.toMatchObject({
      code: 'organization_changed_with_pending_data',
    });
    expect((await host.ok('GET sync/players')).players).toEqual([]);
  });

  it('gives up after 30 seconds, also when only the body is late', async () => {
    aWorld();
    new Device().start();
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    // The headers arrive at once and the body never does; only the abort signal ends the wait. A
    // limit on `fetch` alone would miss this.
    vi.stubGlobal('fetch', async (_address: string, { signal }: { signal: AbortSignal }) => ({
      headers: new Headers(),
      text: () => new Promise((_resolve, reject) => signal.addEventListener('abort', reject)),
    }));
    const failed = vi.fn();
    signIn('host@example.com', PASSWORD).catch(failed);
    // One millisecond short of the limit nothing has failed yet, which fixes it at exactly 30,000
    // ms.
    await vi.advanceTimersByTimeAsync(29_999);
    expect(failed).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(1);
    expect(failed).toHaveBeenCalledWith(expect.objectContaining({ code: 'network_timeout' }));
  });

  it('keeps its session in the native store alone, where there is one', async () => {
    const host = aHost(aWorld());
    const native = new Map<string, string>();
    vi.stubGlobal('VqNative', {
      getAuthSession: () => native.get('session') ?? null,
      putAuthSession: (text: string) => native.set('session', text),
      clearAuthSession: () => native.clear(),
    });
    // The restart makes the device take its session from the native store, which the pass then
    // proves usable.
    const device = (await signedIn(host, 'a')).start();
    expect([await pass(), device.storage.getItem('vq.m21.session.fallback')]).toEqual([true, null]);
    await endSession();
    expect(native.size).toBe(0);
  });

  it('fails at once without an address', async () => {
    const world = aWorld();
    new Device().start();
    buildSettings.baseAddress = '';
    await expect(signIn('host@example.com', PASSWORD)).rejects.toMatchObject({ code: 'offline' });
    // The failure comes from the device itself, before a request is made.
    expect(world.requests).toEqual([]);
  });
});

describe('a token', () => {
  const renewals = (requests: string[]) => requests.filter(name => name.endsWith('refresh_token'));

  it('is renewed once for two calls that were refused together', async () => {
    const world = aWorld();
    await signedIn(aHost(world));
    client.session!.access_token = 'stale';
    // Both calls carry the stale token and are refused; the second has to share the renewal that
    // the first began.
    await Promise.all([sync.quickCall('results'), sync.quickCall('matches')]);
    expect(renewals(world.requests)).toHaveLength(1);
  });

  it('is renewed before it runs out, and signs the host out when it cannot be', async () => {
    const world = aWorld();
    await signedIn(aHost(world), 'a');
    // That is 58 minutes and 20 seconds, late enough for the next call to renew first.
    wait(3_500_000);
    await sync.quickCall('results');
    expect(renewals(world.requests)).toHaveLength(1);
    rename('a', 'Ann');
    wait(31 * 24 * 3_600_000);
    // After 31 days the renewal fails. The session goes, but the rename stays in the queue for the
    // next sign-in.
    expect([await pass(), sync.sessionInfo(), unsentKeys()]).toEqual([false, null, ['PLAYER_UPDATE:a']]);
    expect(friendlyStatus()).toBe('Sign-in expired · saved on this device');
  });
});

it('a copy of the page that has rested goes on with the token that another one renewed', async () => {
  await signedIn(aHost(aWorld()));
  // A deep copy, so the renewals below do not reach it.
  const rested = structuredClone(client.session);
  // Two renewals leave the copy two tokens behind, not just one.
  for (const _time of ['once', 'again']) {
    wait(3_600_000);
    await refreshSession();
  }
  client.session = rested;
  await sync.quickCall('results');
  expect(sync.sessionInfo()).not.toBeNull();
});

describe('one account’s data', () => {
  it('waits for that account after a sign-out', async () => {
    const world = aWorld();
    const [host, other] = [aHost(world), aHost(world)];
    await signedIn(host, 'a');
    rename('a', 'Ann');
    await endSession();
    // The rename is still unsent, so another account is refused, and so is pairing as a board;
    // either could carry it into the wrong league.
    await expect(signIn(other.email, PASSWORD)).rejects.toMatchObject({ code: 'account_changed_with_pending_data' });
    await expect(registration.pair('code', 'Tablet')).rejects.toThrow('Sync pending local data');
    expect([await pass(), (await other.ok('GET sync/players')).players]).toEqual([false, []]);
    await signIn(host.email, PASSWORD);
    await settle();
    expect((await host.ok('GET sync/players')).players).toMatchObject([{ displayName: 'Ann' }]);
  });

  // Each pattern stops the pass at a different request, so the sign-out falls into each of these
  // stages once.
  it.each([/register/, /deletions/, /^PATCH/, /^GET sync\/players/, /submissions/, /venue-state/])(
    'is not written by a late answer to %s',
    async request => {
      const world = aWorld();
      const device = await signedIn(aHost(world), 'a');
      rename('a', 'Ann');
      wait(300_000);
      const held = holdAnswers(world, request);
      const running = pass();
      // Waits until the request has really been made; signing out sooner would test nothing about
      // late answers.
      await held.asked;
      await endSession();
      // Taken after the sign-out, so whatever differs later can come only from the released
      // answer.
      const before = JSON.stringify([client.side, state]);
      held.release();
      expect(await device.writes(() => running)).toEqual([]);
      expect([JSON.stringify([client.side, state]), names()]).toEqual([before, ['Ann']]);
    },
  );
});

it('no id and no path leads to another route', async () => {
  const world = aWorld();
  const { organizationId } = aHost(world);
  await signedIn(aHost(world));
  // Emptied in place, so the same list goes on collecting and the final check sees only this
  // test's requests.
  world.requests.length = 0;
  // They try a longer name with an allowed beginning, a step upwards, the same step in encoded
  // form, and a route of another kind.
  for (const route of [
    '/api/v1/player-accounts',
    '/api/v1/player-account/../me',
    '/api/v1/player-account/%2E%2e/me',
    `/api/v1/organizations/${organizationId}/results`,
  ]) {
    await expect(sync.playerAccountRequest(route)).rejects.toThrow('Unsupported account action');
  }
  // Encoding leaves dots as they are, so '..' has to be refused outright.
  await expect(sync.getSubmission('..')).rejects.toThrow();
  await expect(sync.tournamentRequest('ab/reveal/cancel')).rejects.toThrow('Invalid tournament action.');
  // This id is sent, but with its slash and question mark encoded it stays one path segment and
  // finds nothing.
  await expect(sync.getSubmission('../results?x')).rejects.toMatchObject({ status: 404 });
  expect(world.requests).toEqual(['GET result-submissions/..%2Fresults%3Fx']);
});
