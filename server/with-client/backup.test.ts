/** A host's backup goes to another tablet, or back to the same one. In the league every record stays one. */
import { expect, it, vi } from 'vitest';
import { nowISO, uuid } from '../../src/core/clock';
import { replaceState, state } from '../../src/data/document';
import type { NightRecord, PlayerId } from '../../src/data/records';
import { change } from '../../src/data/save';
import { workspaceService } from '../../src/data/workspace-service';
import { isOver, sharedPlay } from '../../src/domain/match/result/shared';
import { stageConfig } from '../../src/domain/nights/stages/config';
import { createGuestPlayer } from '../../src/domain/players/record';
import { demoRoster, initialState } from '../../src/intake/defaults/initial';
import { rcParseAndValidateImportText } from '../../src/intake/import/import';
import { rcInstallValidatedCandidate } from '../../src/intake/import/install';
import { toast } from '../../src/page/toast';
import { hideOnDevice } from '../../src/roster/list/remove-selected';
import { playersOnDevice } from '../../src/roster/list/rows';
import { endSession, signIn } from '../../src/sync/backend/sign-in';
import { client } from '../../src/sync/memory';
import { withoutCapture } from '../../src/sync/runtime';
import { syncService as sync } from '../../src/sync/service';
import { expectBackupKeeps } from '../../src/testing/backup';
import { aLeagueNight } from '../../src/testing/nights';
import { matchesOf } from '../../src/testing/tournaments';
import { vq65Publish } from '../../src/venue/live/hosting/publishing';
import { claimAndOpen } from '../../src/venue/play/opening';
import type { Answer } from '../testing/client';
import {
  aHost,
  aNightOf,
  aWorld,
  Device,
  finish,
  type Host,
  names,
  noNetwork,
  PASSWORD,
  pass,
  rename,
  settle,
  signedIn,
  unsentKeys,
} from './device';
import { beginTournament, confirmResult, hostTournament, inScorer, onOffer, throwDarts } from './play';
import { aVenue, playNext, playTournament, VenueDevice } from './venue';

vi.mock('../../src/page/dialog');
// Vitest hoists these calls above the imports, so the modules under test get the mocks as well.
// The recorded calls of toast are read further down.
vi.mock('../../src/page/toast');

/**
 * Takes the same two steps as an import, validation and then installation, and replaces the whole
 * document of the tablet that is running.
 */
const restore = (backup: string) => rcInstallValidatedCandidate(rcParseAndValidateImportText(backup));

/**
 * Reads the league from the service, not from the tablet, so that two moments can be compared. A
 * doubled player, night or result shows up as a longer list or a higher number. Names are sorted,
 * since their order means nothing here.
 */
async function leagueOf(host: Host) {
  const { players }: Answer = await host.ok('GET sync/players');
  const { leagueNights }: Answer = await host.ok('GET league-nights');
  const { results }: Answer = await host.ok('GET results');
  const { statistics }: Answer = await host.ok('GET statistics/players');
  return {
    players: players.map((player: Answer) => player.displayName).sort(),
    nights: leagueNights.map((night: Answer) => night.status),
    wins: statistics.map((row: Answer) => [row.matchesPlayed, row.wins]),
    results: results.length,
  };
}

/**
 * Everybody meets everybody once in the stage: three players give three results, two give one.
 * Nothing is sent before the caller lets a pass run.
 */
function playANight(players: PlayerId[]): void {
  const night = change(() => aLeagueNight([stageConfig('501', players, 1)], { scoringLocation: 'boards' }));
  for (const match of night.matches) finish(match);
}

/**
 * Leaves out the nights that are marked as venue proxies, so that only those belonging to the
 * document are counted.
 */
const ownNights = () => state.nights.filter(night => !night.vqVenueProxy);

/** As an earlier version has left it: each device made its own ids for the league, and its backup told none of them. */
function asBefore(): void {
  const { players, nights, matches } = client.side.entities;
  // Has to run after a night is made and before the next exchange with the service, because the
  // ids that are replaced here are the ones that go out with it.
  for (const entity of [players, nights, matches].flatMap(map => Object.values(map))) entity.clientId = uuid();
}
/**
 * The comma in front goes too, so the text stays valid JSON:
 * {"id":"a","vqOrganizationPlayerId":"x"} becomes {"id":"a"}.
 */
const withoutLinks = (backup: string) => backup.replaceAll(/,"vqOrganizationPlayerId":"[^"]*"/g, '');

/**
 * One night was played before it was shared, and one is played at the boards: by a player of its own, a demonstration
 * player with a new name, and one who came from the league.
 */
async function aLeague(isOld = false) {
  const { account: host, host: first, world } = await aVenue('');
  await host.ok(`PUT sync/players/${uuid()}`, { displayName: 'Newcomer' });
  await first.catchUp();
  const own = { ...createGuestPlayer({ displayName: 'Own' }), playerType: 'full' as const };
  change(() => state.players.push(...demoRoster(), own));
  rename('demo_p1', 'Renamed');
  // Newcomer arrived with catchUp() before the others were added and is therefore first in the
  // list.
  const players = [own.id, 'demo_p1', state.players[0]!.id];
  playANight(players);
  if (isOld) asBefore();
  await settle();
  change(() => aLeagueNight([stageConfig('501', players, 1)]));
  if (isOld) asBefore();
  // One match of the second night is played, so the backup holds four results: three from the
  // finished night and this one.
  await playNext(first);
  await first.catchUp();
  const backup = JSON.stringify(state);
  return { world, host, first, own: own.id, backup: isOld ? withoutLinks(backup) : backup };
}

it.each([
  ['before', false],
  ['after', false],
  ['before', true],
  ['after', true],
])(
  'is the same league on a second tablet that imports it %s the sign-in, by an earlier version: %s',
  async (when, isOld) => {
    const { host, first, own, backup } = await aLeague(isOld);
    const [league, roster] = [await leagueOf(host), names()];
    // Starting a device makes it the running tablet. From here on state, names() and sync belong
    // to the second one, until first.start() switches back.
    new VenueDevice().start();
    if (when === 'before') restore(backup);
    await signIn(host.email, PASSWORD);
    await settle();
    if (when === 'after') restore(backup);
    await settle();
    expect([await leagueOf(host), names(), ownNights().length]).toEqual([league, roster, 2]);
    // All three players of the league are received and none is imported: each was recognised as
    // somebody whom the backup had brought.
    expect(await sync.refreshRoster(host)).toMatchObject({ received: 3, imported: 0, preserved: 0 });

    // The id from the first tablet still works on the second. The new name must reach the first
    // tablet and replace 'Own' in the league, not add a fourth player.
    rename(own, 'Changed');
    await settle();
    first.start();
    await pass();
    expect(names()).toContain('Changed');
    expect((await leagueOf(host)).players).toEqual(['Changed', 'Newcomer', 'Renamed']);
  },
);

it.each(['this', 'an earlier'])(
  'takes nothing back when it is older, and brings back nothing deleted, by %s version',
  async version => {
    const { host, first, backup } = await aLeague(version === 'an earlier');
    // Both changes are made after the backup, which still has the old name and an unfinished
    // night. The league must come out of the import exactly as it is read below.
    rename('demo_p1', 'Anna');
    change(() => Object.assign(state.nights[0]!, { status: 'complete', completedAt: '2026-03-05T22:00:00.000Z' }));
    await settle();
    const league = await leagueOf(host);
    new VenueDevice().start();
    restore(backup);
    await signIn(host.email, PASSWORD);
    await settle();
    expect([await leagueOf(host), state.nights[0]!.status]).toEqual([league, 'complete']);
    expect(names()).toContain('Anna');

    // The first tablet runs again, as it has both nights. One of them is deleted and the other
    // reset, so the backup now holds two things that the league has dropped on purpose.
    first.start();
    const [deleted, kept] = state.nights.map(({ id }) => id);
    const { canonicalId, revision } = sync.nightSyncEntry(deleted!)!;
    await sync.deleteLeagueNight(canonicalId!, revision!);
    const reset = `league-nights/${sync.nightSyncEntry(kept!)!.canonicalId}/reset`;
    // The reset wants the fingerprint and the name from its preview sent back, so the preview has
    // to be read first.
    const { fingerprint, name: confirmName } = await host.ok(`GET ${reset}/preview`);
    await host.ok(`POST ${reset}`, { operationId: uuid(), fingerprint, confirmName, confirmReset: true });
    new VenueDevice().start();
    restore(backup);
    await signIn(host.email, PASSWORD);
    await settle();
    // The backup holds two nights and four results, and none of that may return: one open night
    // stays, with no finished match on either side.
    expect(await leagueOf(host)).toMatchObject({ nights: ['open'], results: 0 });
    expect(ownNights().map(({ id, matches }) => [id, matches.filter(isOver)])).toEqual([[kept, []]]);
  },
);

// The last column says how many nights the work takes away. In the last row the deletion starts
// from the restored night itself and is rejected, so both nights stay.
it.each<[string, boolean, (night: { id: string; revision: number }) => unknown, number]>([
  ['looks at a night', false, () => sync.refreshRecovery(), 0],
  ['closes a night', false, ({ id, revision }) => sync.closeSharedNight(id, revision), 0],
  ['deletes a night', false, ({ id, revision }) => sync.deleteLeagueNight(id, revision), 1],
  ['deletes a night', true, ({ id, revision }) => sync.deleteLeagueNight(id, revision), 1],
  ['wants to delete a night', false, () => expect(sharedPlay.deleteNight(ownNights()[0]!)).rejects.toThrow('Check'), 0],
])(
  'is the same league where somebody %s before it has been asked who is who, by an earlier version: %s',
  async (_what, isOld, work, fewer) => {
    const { host, world, backup } = await aLeague(isOld);
    new VenueDevice().start();
    await signIn(host.email, PASSWORD);
    await settle();
    // Taken before the import, so the work below uses the service's id and revision of the night
    // and not the restored copy.
    const [night] = sync.recoveryState().nights;
    restore(backup);
    const left = ownNights().length - fewer;
    // Only the request that settles who is who fails; everything else gets through. The work is
    // thus done while the restored nights are not yet matched with those of the league.
    world.network = (deliver, name) => (name.endsWith('sync/meeting') ? noNetwork() : deliver());
    await pass();
    await work(night!);
    world.network = deliver => deliver();
    await settle();
    // Two nights less the deleted ones must be left both in the league and on the tablet. An
    // unmatched copy would raise one of the counts.
    expect([(await leagueOf(host)).nights.length, ownNights().length]).toEqual([left, left]);
  },
);

it.each<[string, (backup: string) => void, string[]]>([
  ['the backup of another league', restore, ['Newcomer', 'Own', 'Renamed']],
  ['a reset', () => change(() => replaceState({ ...initialState(), documentId: uuid() })), []],
])('%s puts nobody in the place of a demonstration player whom the league knows', async (_what, replace, added) => {
  const { world, backup } = await aLeague();
  // A second host in the same world has a league of its own. There 'demo_p1' is Stranger, while
  // the backup uses the same id for Renamed, so the id alone must not join the two.
  const host = aHost(world);
  await signedIn(host);
  change(() => state.players.push(...demoRoster()));
  rename('demo_p1', 'Stranger');
  playANight(['demo_p1', 'demo_p2']);
  await settle();
  replace(backup);
  await settle();
  await sync.refreshRoster(host);
  // The backup adds its three players beside Sam and Stranger; a reset adds nobody. Had Renamed
  // been taken for Stranger, one of the two names would be gone.
  expect((await leagueOf(host)).players).toEqual([...added, 'Sam', 'Stranger']);
  expect(names()).toContain('Stranger');
});

it.each(['this', 'an earlier'])(
  'takes nothing back on its own device, though that is killed at the import, by %s version',
  async version => {
    const { host, first, own, backup } = await aLeague(version === 'an earlier');
    rename(own, 'Anna');
    change(() => Object.assign(state.nights[0]!, { status: 'complete', completedAt: '2026-03-05T22:00:00.000Z' }));
    await settle();
    await first.catchUp();
    await claimAndOpen(onOffer()[0]!);
    throwDarts(inScorer()!);
    confirmResult();
    // The import runs without being captured for the sync. That is the state a device is in when
    // it is killed before it could note what the import did.
    withoutCapture(() => restore(backup));
    await first.catchUp();
    expect(names()).toContain('Anna');
    // The extra match played after the backup is back as well: three results and two make the five
    // that the league has.
    expect(ownNights().map(({ status, matches }) => [status, matches.filter(isOver).length])).toEqual([
      ['complete', 3],
      ['active', 2],
    ]);
    expect(await leagueOf(host)).toMatchObject({
      players: ['Anna', 'Newcomer', 'Renamed'],
      nights: ['completed', 'open'],
      results: 5,
    });
  },
);

it.each(['a second tablet', 'its own'])(
  'what is changed on %s after the import is an edit, and takes nothing else back',
  async which => {
    const { world, host, own, backup } = await aLeague();
    const end = (night: NightRecord) => Object.assign(night, { status: 'complete', completedAt: nowISO() });
    change(() => end(state.nights[0]!));
    await settle();
    const { players }: Answer = await host.ok('GET sync/players');
    const { organizationPlayerId, revision } = players.find((player: Answer) => player.displayName === 'Renamed');
    const there = { displayName: 'There', expectedRevision: revision };
    // The league gets a newer name for the player whom the tablet is about to rename too, which
    // sets up the one real conflict of this test.
    await host.ok(`PATCH sync/players/${organizationPlayerId}`, there);

    if (which === 'a second tablet') new VenueDevice().start();
    // Without a network, the import and the edits pile up before anything is exchanged. The sync
    // must then tell the edits from what is merely old in the backup.
    world.network = noNetwork;
    restore(backup);
    rename(own, 'Changed');
    rename('demo_p1', 'Here');
    change(() => state.nights[0]!.participantIds!.push('demo_p2'));
    change(() => end(state.nights[1]!));
    vi.mocked(toast).mockClear();
    world.network = deliver => deliver();
    if (which === 'a second tablet') await signIn(host.email, PASSWORD);
    await settle();
    await pass();
    // 'There' wins over 'Here', because the league had changed that name since. Sam is new: the
    // edit made demo_p2 a participant, and that takes the player into the league.
    expect(await leagueOf(host)).toMatchObject({
      players: ['Changed', 'Newcomer', 'Sam', 'There'],
      nights: ['completed', 'completed'],
    });
    expect(ownNights().map(night => [night.status, night.participantIds!.length])).toEqual([
      ['complete', 4],
      ['complete', 3],
    ]);
    expect(names()).toEqual(expect.arrayContaining(['Changed', 'There']));
    const told = 'There was changed on another device. Look at it again.';
    // Exactly one message is expected, for the name that lost. The edits that went through, and
    // the old values in the backup, are not reported.
    expect(vi.mocked(toast).mock.calls).toEqual([[told, 'bust']]);
  },
);

it('a result that waited to be sent goes, and comes back into the older document', async () => {
  const { host, account } = await aVenue();
  host.start();
  const night = change(() => aLeagueNight([stageConfig('501', ['a', 'b', 'c'], 1)]));
  const backup = JSON.stringify(state);
  finish(night.matches[0]!);
  restore(backup);
  // The result is gone from the document, but it still waits in the sync's own data. That is why
  // it can be sent and then come back from the league.
  expect(state.nights[0]!.matches.filter(isOver)).toEqual([]);
  await host.catchUp();
  expect((await leagueOf(account)).results).toBe(1);
  expect(state.nights[0]!.matches.filter(isOver)).toHaveLength(1);
});

it('whoever is removed from the device is uploaded with what they have played, and stays hidden there', async () => {
  const host = aHost(aWorld());
  const device = new Device().start();
  change(() => state.players.push(...demoRoster()));
  playANight(['demo_p1', 'demo_p2']);
  change(() => Object.assign(state.nights[0]!, { status: 'complete', completedAt: '2026-03-05T22:00:00.000Z' }));
  hideOnDevice(['demo_p1', 'demo_p3']);
  device.start();
  await signIn(host.email, PASSWORD);
  await settle();
  const { players }: Answer = await host.ok('GET sync/players');
  // Only the two who have played are uploaded, and Alex counts as active although hidden on the
  // device. The hidden demo_p3 never played and is not sent.
  expect(players.map((player: Answer) => [player.displayName, player.status])).toEqual([
    ['Alex', 'active'],
    ['Sam', 'active'],
  ]);
  expect((await leagueOf(host)).wins).toEqual([
    [1, 1],
    [1, 0],
  ]);
  expect([sync.nightAdminPending(), playersOnDevice().map(({ id }) => id)]).toEqual([
    false,
    ['demo_p2', 'demo_p4', 'demo_p5'],
  ]);

  change(() => replaceState({ ...initialState(), players: [], documentId: uuid() }));
  await settle();
  // An empty document gets back the two whom the league knows, and none of the demonstration
  // players who stayed local.
  expect(names()).toEqual(['Alex', 'Sam']);
  expect(() => rcParseAndValidateImportText(JSON.stringify(state))).not.toThrow();
});

it.each(['a second tablet', 'its own'])(
  'a live tournament is led on by %s from where the service has it',
  async which => {
    const venue = await aVenue();
    const { host, account } = venue;
    const undrawn = beginTournament('abcd');
    // The backup is made before the tournament is hosted, so it knows none of the matches that
    // follow.
    const before = JSON.stringify(state);
    await hostTournament('abcd', undrawn);
    await host.catchUp();
    const board = await venue.addBoard();
    await playTournament(venue, board, 1);
    host.start();
    if (which === 'a second tablet') {
      // The venue's host is replaced too, so that the second playTournament() is led from the new
      // tablet and not from the one left behind.
      venue.host = new VenueDevice().start();
      restore(before);
      await signIn(account.email, PASSWORD);
    } else restore(before);
    await venue.host.catchUp();
    expect(matchesOf(state.tournaments![0]!).filter(isOver)).toHaveLength(1);
    // Four players need three matches in a knockout: one was played before the import, and these
    // two finish it.
    await playTournament(venue, board, 2);
    expect(state.tournaments![0]!.status).toBe('completed');
    await vq65Publish(state.tournaments![0]);
    expect((await account.ok('GET tournaments')).events).toMatchObject([{ status: 'completed' }]);
    expectBackupKeeps(state);
  },
);

it('a night that the league has cancelled since can be changed, and nothing is refused for ever', async () => {
  const { host, account, world } = await aVenue('abc');
  host.start();
  aNightOf('ab');
  await settle();
  const backup = JSON.stringify(state);
  const { canonicalId } = sync.nightSyncEntry(state.nights[0]!.id)!;
  const { leagueNight }: Answer = await account.ok(`GET league-nights/${canonicalId}/lifecycle`);
  await account.ok(`POST league-nights/${canonicalId}/cancel`, { expectedRevision: leagueNight.revision });
  await host.catchUp();
  world.network = noNetwork;
  // The tablet had learned of the cancellation, and the older document now hides it again. The
  // edit is therefore made on a night that looks open but is cancelled in the league.
  restore(backup);
  change(() => state.nights[0]!.participantIds!.push('c'));
  world.network = deliver => deliver();
  for (let passes = 0; passes < 3; passes += 1) await pass();
  expect(state.nights[0]!.status).toBe('cancelled');
  // Whatever was refused is tried once more. Nothing may be left unsent afterwards and no error
  // may stand, or the tablet would repeat the same refusal without end.
  sync.retryRejectedOperations();
  await pass();
  expect([unsentKeys(), client.side.lastError]).toEqual([[], null]);
});

it('a result that waits to be sent can still be corrected', async () => {
  const { host, account, world } = await aVenue('ab');
  host.start();
  world.network = noNetwork;
  finish(aNightOf('ab').matches[0]!, 'a');
  // The import brings back the document just as it is, with the first result still unsent. The
  // correction to 'b' must replace that waiting result, not queue up behind it and lose.
  restore(JSON.stringify(state));
  finish(state.nights[0]!.matches[0]!, 'b');
  world.network = deliver => deliver();
  await host.catchUp();
  const { results }: Answer = await account.ok('GET results');
  expect([results[0].winnerOrganizationPlayerId, state.nights[0]!.matches[0]!.winnerId]).toEqual([
    sync.playerCanonicalId('b'),
    'b',
  ]);
});

it.each(['its own tablet', 'another one'])(
  'a night that its host scored alone and ended has its results again on %s, with a backup from before it',
  async which => {
    const { host, account } = await aVenue('abc');
    // The night is played signed out, so its results reach the league only with the sign-in below.
    // The backup is made before the first of them.
    await endSession();
    const night = aNightOf('abc');
    const backup = JSON.stringify(state);
    for (const match of night.matches) finish(match);
    change(() => Object.assign(night, { status: 'complete', completedAt: nowISO() }));
    await signIn(account.email, PASSWORD);
    await host.catchUp();
    const tablet = which === 'its own tablet' ? host : new VenueDevice().start();
    restore(backup);
    // The host's own tablet is still signed in; another one has to sign in after the import before
    // it can fetch the results.
    if (tablet !== host) await signIn(account.email, PASSWORD);
    await tablet.catchUp();
    expect(ownNights().map(({ status, matches }) => [status, matches.filter(isOver).length])).toEqual([
      ['complete', 3],
    ]);
  },
);

it('each player is there once, also when the tablet starts anew before the league has said who is who', async () => {
  const { host, account, world } = await aVenue('ab');
  host.start();
  const backup = JSON.stringify(state);
  const second = new VenueDevice().start();
  await signIn(account.email, PASSWORD);
  await second.catchUp();
  world.network = noNetwork;
  restore(backup);
  // The restart comes while the backup's players are not yet matched with those of the league.
  // Restoring the retained players now must recognise 'a' and 'b' and not add them a second time.
  second.start();
  sync.restoreRetainedPlayers();
  expect(names()).toEqual(['a', 'b']);
  world.network = deliver => deliver();
  await second.catchUp();
  expect(names()).toEqual(['a', 'b']);
});

it('a tablet that has the players from a backup, and visits their night by its code, doubles them nowhere', async () => {
  const { host, account } = await aVenue('ab');
  host.start();
  const backup = JSON.stringify(state);
  const leaguePlayers = async () => (await account.ok('GET sync/players')).players;
  const tablet = new VenueDevice('').start();
  restore(backup);
  // Keeps the league's players on the tablet before anybody has signed in, so they stand beside
  // the same two people from the backup.
  workspaceService().retainPlayers(account.organizationId, await leaguePlayers());
  sync.restoreRetainedPlayers();
  expect(names()).toEqual(['a', 'b']);
  const ids = state.players.map(({ id }) => id);
  change(() => aLeagueNight([stageConfig('501', ids, 1)], { scoringLocation: 'boards' }));
  await signIn(account.email, PASSWORD);
  await tablet.catchUp();
  // The night was made with the ids on this tablet. Had those not been matched with the league's
  // players, the upload would have created two more.
  expect([names(), (await leaguePlayers()).length]).toEqual([['a', 'b'], 2]);
});
