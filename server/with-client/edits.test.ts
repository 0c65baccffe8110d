/** A player is changed on two tablets of one host, or twice on a bad network. */
import { expect, it, vi } from 'vitest';
import { clock } from '../../src/core/clock';
import { state } from '../../src/data/document';
import { change } from '../../src/data/save';
import { toast } from '../../src/page/toast';
import { vq17SetPlayerActive } from '../../src/roster/removal';
import { orderHeader } from '../../src/sync/backend/service-clock';
import { client } from '../../src/sync/memory';
import { syncService as sync } from '../../src/sync/service';
import { x01 } from '../../src/testing/nights';
import { MINUTE } from '../store/times';
import { aHost, aWorld, names, noNetwork, pass, rename, settle, signedIn, unsentKeys } from './device';
import { aVenue, shareNight } from './venue';

vi.mock('../../src/page/toast');

const photoPath = 'data:image/jpeg;base64,AAAA';
const TOLD = 'Ann was changed on another device. Look at it again.';

/** This tablet knows the player as the first change was made there, and makes one of its own. */
async function changedOnBoth(changeHere: () => unknown) {
  const world = aWorld();
  const host = aHost(world);
  const device = await signedIn(host, 'a');
  const inLeague = async () => (await host.ok('GET sync/players')).players[0];
  const { organizationPlayerId, profile } = await inLeague();
  // The league's change raises the player's revision from 1 to 2, while the tablet still holds 1.
  // The tablet's own change only waits in the queue, as no pass is made here; each test decides
  // what the network does with it.
  await host.ok(`PATCH sync/players/${organizationPlayerId}`, {
    displayName: 'Ann',
    profile: { ...profile, realName: 'Ann', countryFrom: 'GB' },
    expectedRevision: 1,
  });
  // A mock gathers calls until it is cleared, so the tests count only the toasts from here on.
  vi.mocked(toast).mockClear();
  changeHere();
  return { world, device, inLeague };
}

it.each<[string, () => unknown]>([
  ['renamed', () => rename('a', 'Al')],
  ['archived', () => vq17SetPlayerActive('a', false)],
  ['given a photo', () => change(() => Object.assign(state.players[0]!, { photoPath }))],
  ['renamed and archived', () => [rename('a', 'Al'), vq17SetPlayerActive('a', false)]],
])('a player who is %s here after a change there is as there, and can be changed again', async (_what, changeHere) => {
  const { inLeague } = await changedOnBoth(changeHere);
  // A single pass has to empty the queue and bring over the league's version. Two changes at once,
  // as in the last case, still give one toast.
  expect([await pass(), unsentKeys()]).toEqual([true, []]);
  expect(vi.mocked(toast).mock.calls).toEqual([[TOLD, 'bust']]);
  expect(state.players).toMatchObject([{ displayName: 'Ann', countryFrom: 'GB', active: true }]);
  expect(state.players[0]!.photoPath).toBeFalsy();
  // A new change goes through only if the tablet has taken over the league's revision as well as
  // its values. GB from there and FR from here then stand side by side.
  change(() => Object.assign(state.players[0]!, { countryLivesIn: 'FR' }));
  await settle();
  expect(await inLeague()).toMatchObject({ displayName: 'Ann', profile: { countryFrom: 'GB', countryLivesIn: 'FR' } });
});

it('a photo whose first request was lost takes no name back that has come with a pull meanwhile', async () => {
  const { world, inLeague } = await changedOnBoth(() => change(() => Object.assign(state.players[0]!, { photoPath })));
  world.network = (deliver, name) => (name.startsWith('PATCH') ? noNetwork() : deliver());
  client.m34FullPullAt = 0;
  // PATCH requests fail while the others get through, so this pass brings the name Ann and leaves
  // the photo waiting. Sent later, the photo still rests on the old state and is dropped, with one
  // toast.
  await pass();
  world.network = deliver => deliver();
  await settle();
  expect(await inLeague()).toMatchObject({ displayName: 'Ann', photoPath: null });
  expect(vi.mocked(toast).mock.calls).toEqual([[TOLD, 'bust']]);
});

it('a tablet that an earlier version has left stuck comes free, and sends nothing old', async () => {
  const { world, device, inLeague } = await changedOnBoth(() => rename('a', 'Al'));
  // With every GET lost, the tablet learns that its change is refused but not what the league
  // holds, and the row is stored as CONFLICT.
  world.network = (deliver, name) => (name.startsWith('GET') ? noNetwork() : deliver());
  await pass();
  expect(device.storedSide.queue.at(-1)).toMatchObject({ state: 'CONFLICT' });
  // Puts the tablet level with the league's revision 2 although it never took over the name Ann,
  // so the revision alone no longer shows that it is behind.
  client.side.entities.players.a!.revision = 2;
  rename('a', 'Alan');
  device.start();
  world.network = deliver => deliver();
  // Empties the log, so that the filter below sees only what is sent after the reload. Names with
  // P first cover POST, PUT and PATCH, and registering the device is the one such request
  // expected.
  world.requests.length = 0;
  await settle();
  expect(world.requests.filter(name => name.startsWith('P'))).toEqual(['POST devices/register']);
  expect([state.players[0]!.displayName, (await inLeague()).displayName]).toEqual(['Ann', 'Ann']);
  expect(sync.pendingResultCount()).toBe(0);
});

it('of two names the last holds, though a copy of the first comes late', async () => {
  const world = aWorld();
  const host = aHost(world);
  const device = await signedIn(host, 'a');
  const copies: (() => Promise<unknown>)[] = [];
  world.network = (deliver, name) => {
    // Keeps a way to deliver the same request again, with its first headers and body, while the
    // original goes through as usual.
    if (name.startsWith('PATCH')) copies.push(deliver);
    return deliver();
  };
  rename('a', 'Ann');
  await settle();
  device.start();
  // A service that has not told its time may be another, which lets no strange header through.
  expect(orderHeader()).toEqual({});
  rename('a', 'Anna');
  await settle();
  await copies[0]!();
  expect((await host.ok('GET sync/players')).players).toMatchObject([{ displayName: 'Anna' }]);
});

it('a name is not taken for an older one where another copy of the page knows the time less well', async () => {
  const world = aWorld();
  const host = aHost(world);
  const device = await signedIn(host, 'a');
  rename('a', 'Ann');
  await settle();
  device.start();
  // It has slept since it heard the time, and its first questions are lost.
  Object.assign(client, { serviceAhead: -5 * MINUTE, deviceHeartbeatAt: clock.steady() });
  world.network = (deliver, name) => (name.startsWith('GET') ? noNetwork() : deliver());
  rename('a', 'Anna');
  // pass() lets 61 seconds go by, but an estimate five minutes low would still put Anna about four
  // minutes before Ann. Anna has to hold all the same.
  await pass();
  expect((await host.ok('GET sync/players')).players).toMatchObject([{ displayName: 'Anna' }]);
});

it('a photo that had arrived, unheard, hides no change that another tablet has made since', async () => {
  const world = aWorld();
  const host = aHost(world);
  await signedIn(host, 'a');
  const inLeague = async () => (await host.ok('GET sync/players')).players[0];
  const givePhoto = () => change(() => Object.assign(state.players[0]!, { photoPath }));
  givePhoto();
  // The service stores the photo, which takes the player to revision 2, but the tablet hears a
  // failure and keeps the row.
  world.network = (deliver, name) => (name.startsWith('PATCH') ? deliver().then(noNetwork) : deliver());
  await pass();
  world.network = deliver => deliver();
  const { organizationPlayerId, profile } = await inLeague();
  await host.ok(`PATCH sync/players/${organizationPlayerId}`, {
    displayName: 'a',
    photoPath,
    profile: { ...profile, countryFrom: 'GB' },
    expectedRevision: 2,
  });
  await settle();
  // A tablet that saw only its own photo confirmed would now send a profile without GB and wipe
  // out the other tablet's change.
  change(() => Object.assign(state.players[0]!, { countryLivesIn: 'FR' }));
  await settle();
  expect(await inLeague()).toMatchObject({ photoPath, profile: { countryFrom: 'GB' } });
});

it('a phone that joined before a name was corrected shows it when it starts anew', async () => {
  const venue = await aVenue('ab');
  await shareNight(venue, [x01('ab')]);
  const phone = await venue.addPhone();
  expect(names()).toEqual(['a', 'b']);
  // addPhone has left the phone running, so the host must be started before the rename, or the
  // phone's document would be changed instead.
  venue.host.start();
  rename('a', 'Ann');
  await venue.host.catchUp();
  await phone.catchUp();
  expect(names()).toEqual(['Ann', 'b']);
});
