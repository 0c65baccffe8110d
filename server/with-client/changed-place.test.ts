/** A device leaves one league and serves another: a tablet is lent, comes home, and its owner hosts. */
import { expect, it, vi } from 'vitest';
import { uuid } from '../../src/core/clock';
import { replaceState, state } from '../../src/data/document';
import { ROSTER_JOURNAL_KEY, SYNC_KEY } from '../../src/data/keys';
import type { PlayerId } from '../../src/data/records';
import { change } from '../../src/data/save';
import { workspaceService } from '../../src/data/workspace-service';
import { sharedPlay } from '../../src/domain/match/result/shared';
import { stageConfig } from '../../src/domain/nights/stages/config';
import { chooseOrganization, endSession, resumeSession, signIn } from '../../src/sync/backend/sign-in';
import { client } from '../../src/sync/memory';
import { registrationService, syncService as sync } from '../../src/sync/service';
import { aDocument } from '../../src/testing/documents';
import { aLeagueNight, aStage, x01 } from '../../src/testing/nights';
import { claimAndOpen } from '../../src/venue/play/opening';
import type { Answer } from '../testing/client';
import { aHost, finish, names, noNetwork, PASSWORD, pass, rename, settle, signedIn, unsentKeys } from './device';
import { aVenue, inScorer, onOffer, playNext, shareNight, throwDarts, type Venue, VenueDevice } from './venue';

vi.mock('../../src/page/dialog');
vi.mock('../../src/page/toast');

/**
 * Leaves the host as the running device, so a test that goes on with the board has to start that
 * one again. The assignment and its revision are read after the catch-up, when the host has heard
 * of the pairing.
 */
async function disconnectBoard({ host }: Venue): Promise<void> {
  await host.catchUp();
  const { deviceId, revision } = sync.venueState().assignments.find(one => one.mode === 'board')!;
  await sync.disconnectDevice(deviceId, revision);
}

it.each(['hears of it', 'asks', 'is home'])(
  'a board that the host has disconnected is left when it %s, also with a match half played',
  async when => {
    const venue = await aVenue();
    await shareNight(venue, [aStage('301:3', 'abc', { type: '101', roundLimit: 0 })]);
    const board = await venue.addBoard();
    const match = onOffer()[0]!;
    await claimAndOpen(match);
    await board.catchUp();
    venue.world.network = noNetwork;
    // One dart at a time until the first row waits unsent, so that the board has work left over
    // when it is cut off. In the case 'asks' no dart is thrown and nothing waits.
    while (when !== 'asks' && !unsentKeys().length) throwDarts(inScorer()!, 1);
    await pass();
    venue.world.network = deliver => deliver();
    await venue.host.catchUp();
    const { revision } = sync.venueState().matches.find(one => one.id === match.id)!;
    await sync.recoverMatch(match.id, revision, true);
    await disconnectBoard(venue);
    // By now the host has recovered the match and cut the board off, while the board's storage
    // still holds its row. The start reads it back from there.
    board.start();
    expect(unsentKeys()).toHaveLength(when === 'asks' ? 0 : 1);
    // Here the board gets to hear that it has been disconnected. In the case 'asks' this pass is
    // left out, so leaveBoard is its first contact since.
    if (when !== 'asks') await pass();
    if (when === 'is home') {
      // The network goes again after the board has heard, so leaving has to succeed without an
      // answer.
      venue.world.network = noNetwork;
      await pass();
    }
    expect([await sync.leaveBoard(), sync.sessionInfo(), unsentKeys()]).toEqual([true, null, []]);
  },
);

/** The league of somebody who has visited another one's night, or has lent the device to it. */
async function anOwnLeague({ world }: Venue) {
  const owner = aHost(world);
  return {
    owner,
    async players(): Promise<string[]> {
      const { players } = await owner.ok('GET sync/players');
      return players.map((player: Answer) => player.displayName).sort();
    },
  };
}

const hostANight = (...players: PlayerId[]) =>
  change(() => aLeagueNight([stageConfig('501', players, 1)], { scoringLocation: 'boards' }));

it('whoever has visited another league’s night hosts on the same phone, and takes along only whom they play', async () => {
  const venue = await aVenue('abc');
  const { account } = venue;
  const { owner, players } = await anOwnLeague(venue);
  const phone = new VenueDevice('z').start();
  // The host's account fetches the players; the phone itself has no session with that league.
  workspaceService().retainPlayers(account.organizationId, (await account.ok('GET sync/players')).players);
  sync.restoreRetainedPlayers();
  // The phone's own player stands first and the restored ones follow, so `own` is z and `first` is
  // a.
  const [own, first] = state.players;
  rename(first!.id, 'Visitor');
  // As an older build has left it.
  phone.storage.setItem(SYNC_KEY, JSON.stringify({ ...client.side, boundOrganizationId: account.organizationId }));
  // The start reads the side from storage again. Without it the binding written above would go
  // unseen, as memory was filled before.
  phone.start();

  await signIn(owner.email, PASSWORD);
  await settle();
  // Signing in uploads z alone. The night then names z and Visitor, so exactly one more goes up,
  // while b and c stay on the phone.
  expect([await players(), names()]).toEqual([['z'], ['Visitor', 'b', 'c', 'z']]);
  hostANight(own!.id, first!.id);
  await settle();
  expect(await players()).toEqual(['Visitor', 'z']);
  expect((await account.ok('GET sync/players')).players).toHaveLength(3);
});

it('a guest’s phone that had no room for the players of the night is still free to host another league', async () => {
  const { world, account } = await aVenue('ab');
  const { storage } = new VenueDevice('z').start();
  workspaceService().retainPlayers(account.organizationId, (await account.ok('GET sync/players')).players);
  const { setItem } = storage;
  storage.setItem = (key, text) => {
    // Writing the roster journal is the one thing that fails. The restore has to throw and add no
    // player, so the names at the end are z alone.
    if (key === ROSTER_JOURNAL_KEY) throw new Error('There is no room.');
    setItem(key, text);
  };
  expect(sync.restoreRetainedPlayers).toThrow('Could not save');
  await signIn(aHost(world).email, PASSWORD);
  await settle();
  expect(names()).toEqual(['z']);
});

it('a guest’s phone loads the players of its owner’s own league', async () => {
  const { world, account } = await aVenue('ab');
  const own = aHost(world);
  await signedIn(own, 'cd');
  const phone = new VenueDevice('z').start();
  workspaceService().retainPlayers(account.organizationId, (await account.ok('GET sync/players')).players);
  phone.start();
  sync.restoreRetainedPlayers();
  const request = () => own.ok('GET sync/players');
  vi.stubGlobal('VqWebsiteSession', { isSignedIn: () => true, info: () => ({ userId: 'me' }), request });
  // The stubbed session answers with the list of the owner's league, whatever is asked. Its c and
  // d have to join a and b of the visited league and the phone's z, and push none of them out.
  await sync.refreshPlayerAccountRoster(own);
  expect(names()).toEqual(['a', 'b', 'c', 'd', 'z']);
});

it('a host of two leagues who was a guest elsewhere before choosing one may still choose', async () => {
  const { world, account } = await aVenue('ab');
  const host = aHost(world, 'First', 'Second');
  const phone = new VenueDevice('z').start();
  await signIn(host.email, PASSWORD);
  workspaceService().retainPlayers(account.organizationId, (await account.ok('GET sync/players')).players);
  phone.start();
  sync.restoreRetainedPlayers();
  const [first] = (await resumeSession())!;
  await chooseOrganization(first);
  await settle();
  expect(client.side.boundOrganizationId).toBe(host.organizationId);
});

it('whoever clears a device does not get the players of its leagues back with the next start', async () => {
  const { account, host } = await aVenue('ab');
  const { players } = await account.ok('GET sync/players');
  const clearAndRestart = (device: VenueDevice): string[] => {
    // An empty document with an id of its own replaces the old one before the device starts, so
    // names() shows just what the start and the restore bring back.
    change(() => replaceState({ ...aDocument({ players: [] }), documentId: uuid() }));
    sharedPlay.startOver();
    device.start();
    sync.restoreRetainedPlayers();
    return names();
  };
  await endSession();
  expect(clearAndRestart(host)).toEqual([]);

  const phone = new VenueDevice('z').start();
  const visit = () => {
    workspaceService().retainPlayers(account.organizationId, players);
    sync.restoreRetainedPlayers();
    return names();
  };
  expect(visit()).toEqual(['a', 'b', 'z']);
  expect(clearAndRestart(phone)).toEqual([]);
  // The second visit brings a and b again, so clearing does not bar later visits. z stays away, as
  // it was only in the document that was cleared.
  expect(visit()).toEqual(['a', 'b']);
});

it('a tablet with work of its own is a board for an evening, is paired twice, and comes home to its owner', async () => {
  const venue = await aVenue('abc');
  await shareNight(venue, [x01('abc')]);
  const { owner, players } = await anOwnLeague(venue);
  const tablet = new VenueDevice('yz').start();
  finish(hostANight('y', 'z').matches[0]!);
  // What the tablet's own night has left to send is noted here. It must vanish from the queue
  // while the tablet is a board, and be back unchanged after the evening.
  const own = unsentKeys();
  await venue.addBoard(tablet);
  expect([unsentKeys(), onOffer()]).toMatchObject([[], [{ status: 'ready' }, {}, {}]]);
  await playNext(tablet);
  await disconnectBoard(venue);
  await venue.addBoard(tablet, 0);
  await playNext(tablet);
  await disconnectBoard(venue);

  // disconnectBoard has left the host running, so without this start leaveBoard would be asked of
  // the host.
  tablet.start();
  await sync.leaveBoard();
  expect(unsentKeys()).toEqual(own);
  expect(state.nights.filter(night => !night.vqVenueProxy)).toMatchObject([{ participantIds: ['y', 'z'] }]);
  await signIn(owner.email, PASSWORD);
  await settle();
  expect([await players(), (await owner.ok('GET league-nights')).leagueNights.length]).toEqual([['y', 'z'], 1]);
  // The one result is the match of y and z, the two are those played on the tablet for the venue.
  // Neither league gets the other's.
  expect([await owner.ok('GET results'), await venue.account.ok('GET results')]).toMatchObject([
    { results: { length: 1 } },
    { results: { length: 2 } },
  ]);
  expect((await venue.account.ok('GET sync/players')).players).toHaveLength(3);
});

it('a board of another league says so, and one whose pairing is over may serve a new host at once', async () => {
  const venue = await aVenue('ab');
  await shareNight(venue, [x01('ab')]);
  const board = await venue.addBoard(new VenueDevice('y'));
  const { owner } = await anOwnLeague(venue);
  const { board: own } = await owner.ok('POST boards', { label: 'Own', status: 'active', sortOrder: 1 });
  const link = { kind: 'board_pair', scopeType: 'board', scopeKey: own.id, label: 'Own' };
  const { code } = await owner.ok('POST registration/links', link);
  await expect(registrationService.pair(code, 'Tablet')).rejects.toThrow('Leave that board');
  await disconnectBoard(venue);
  board.start();
  // This pass lets the board hear that its pairing is over. The same code that was refused above
  // then works without leaveBoard.
  await pass();
  await registrationService.pair(code, 'Tablet');
  await settle();
  expect([client.side.boundOrganizationId, state.nights]).toEqual([owner.organizationId, []]);
  await sync.leaveBoard();
  // y was on the tablet before either pairing. Its upload reappears once the board is left, and is
  // still waiting.
  expect(unsentKeys()).toEqual(['PLAYER_UPSERT:y']);
});
