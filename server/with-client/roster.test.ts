/*
 * Checks how a device's roster takes in the players of its league: by the ordinary sync pass, by
 * an explicit refresh, and through a player's own account. The tests change the server behind the
 * device's back with `host.ok`, then let a pass or `refresh` bring the news in. Edits and removals
 * made on the device have to survive that. The shared `state` and the sync's `client.side` are
 * stored separately, and a refresh has to replace them as a pair, so the storage tests break
 * chosen writes and look at what is put back or left for a person to choose.
 */
import { describe, expect, it, vi } from 'vitest';
import { nowISO, uuid } from '../../src/core/clock';
import { state } from '../../src/data/document';
import { ROSTER_JOURNAL_KEY, STORAGE_KEY, SYNC_KEY } from '../../src/data/keys';
import { openRosterGate } from '../../src/data/roster-refresh/boot';
import { change } from '../../src/data/save';
import { deletePlayerIfSafe } from '../../src/domain/players/removal/deletion';
import { hideOnDevice } from '../../src/roster/list/remove-selected';
import { playersOnDevice } from '../../src/roster/list/rows';
import { returnToTablet, vq17SetPlayerActive } from '../../src/roster/removal';
import { client } from '../../src/sync/memory';
import { syncService as sync } from '../../src/sync/service';
import type { Answer } from '../testing/client';
import { aHost, aWorld, Device, names, pass, rename, settle, signedIn, unsentKeys } from './device';

/**
 * The newcomer goes straight to the server after the sign-in, so the device still has just a, b
 * and c. `refresh` is handed back uncalled, which leaves a test free to change either side first.
 */
async function aLeagueWithNewcomer() {
  const world = aWorld();
  const host = aHost(world);
  const device = await signedIn(host, 'abc');
  await host.ok(`PUT sync/players/${uuid()}`, { displayName: 'Newcomer' });
  return { world, host, device, refresh: () => sync.refreshRoster({ organizationId: host.organizationId }) };
}

it.each<[string, () => unknown]>([
  ['is reactivated', () => vq17SetPlayerActive('a', true)],
  ['is added again by name', () => returnToTablet(state.players[0])],
])('whoever was removed from this tablet and %s is there as the league knows them', async (_way, comeBack) => {
  const { host, device } = await aLeagueWithNewcomer();
  hideOnDevice(['a']);
  await settle();
  const profile = { realName: 'Ann', nickname: '', nameMode: 'real' };
  const known = { displayName: 'Ann', profile, expectedRevision: 1 };
  const player = `sync/players/${sync.playerCanonicalId('a')}`;
  await host.ok(`PATCH ${player}`, known);
  // The PATCH before it named revision 1 and raised it, so this request has to name 2.
  await host.ok(`POST ${player}/status`, { status: 'archived', expectedRevision: 2 });
  client.m34FullPullAt = 0;
  await pass();
  // `comeBack` runs here, not when the table is built, so `state.players[0]` is read after the
  // league's changes have come in.
  change(comeBack);
  await settle();
  device.start();
  expect(playersOnDevice().map(({ displayName, active }) => `${displayName} ${active}`)).toEqual([
    'Ann true',
    'b true',
    'c true',
    'Newcomer true',
  ]);
  const { players }: Answer = await host.ok('GET sync/players');
  expect(players.map((player: Answer) => player.status)).toEqual(Array(4).fill('active'));
});

describe('a roster refresh', () => {
  it('adds and updates, keeps an edit and a removal, and sends nothing', async () => {
    const { world, host, refresh } = await aLeagueWithNewcomer();
    await host.ok(`PATCH sync/players/${sync.playerCanonicalId('a')}`, { displayName: 'Ann', expectedRevision: 1 });
    rename('b', 'Bob');
    change(() => deletePlayerIfSafe(state, 'c'));
    world.requests.length = 0;
    // The four received players split up: the newcomer is imported, a becomes Ann, b keeps the
    // unsent name Bob, and c stays removed.
    expect(await refresh()).toMatchObject({ received: 4, imported: 1, updated: 1, preserved: 1, skipped: 1 });
    // An empty change saves once more, so that anything the refresh brought in would show up as
    // unsent if it were taken for an edit made here.
    change(() => {});
    expect([names(), unsentKeys(), world.requests.length]).toEqual([
      ['Ann', 'Bob', 'Newcomer'],
      ['PLAYER_UPDATE:b'],
      1,
    ]);
    // Whoever comes from the league has the same fields, in the same order, as whoever is added here.
    const [ann, , newcomer] = state.players.map(player => Object.keys(player).join());
    expect(newcomer).toBe(ann);
  });

  it.each<[string, (answer: Answer) => unknown]>([
    ['another request', answer => Object.assign(answer.rosterRefresh, { requestId: uuid() })],
    ['an old answer', answer => Object.assign(answer.rosterRefresh, { generatedAt: '2026-03-05T18:00:00.000Z' })],
    ['another contract', answer => Object.assign(answer, { profileContract: 2 })],
    ['a player twice', answer => answer.players.push(answer.players[0])],
    ['a revision of 0', answer => Object.assign(answer.players[0], { revision: 0 })],
  ])('refuses %s', async (_fault, spoil) => {
    const { world, refresh } = await aLeagueWithNewcomer();
    // The genuine answer is spoilt in one place and then passed on, so a refusal is due to that
    // place.
    world.network = async deliver => {
      const answer = await (await deliver()).json();
      spoil(answer);
      return Response.json(answer);
    };
    await expect(refresh()).rejects.toMatchObject({ code: 'invalid_roster_response' });
    expect(names()).toEqual(['a', 'b', 'c']);
  });

  it('fits beside a season, and leaves no journal that would slow every start', async () => {
    const { device, refresh } = await aLeagueWithNewcomer();
    // At roughly 33 characters of JSON a visit, this comes to about 2.3 million characters. Under
    // the quota of 5,242,880 set below there is no room for several whole copies of the document.
    const season = Array.from({ length: 70_000 }, (_, index) => ({ id: `visit_${index}`, score: index % 181 }));
    change(() => Object.assign(state, { season }));
    device.storage.quota = 5 * 1024 * 1024;
    expect(await refresh()).toMatchObject({ imported: 1, committed: true });
    expect(device.storage.getItem(ROSTER_JOURNAL_KEY)!.length).toBeLessThan(1000);
    expect(openRosterGate().pending).toBe(false);
  }, 30_000);

  const failing = (device: Device, fails: (write: number) => boolean) => {
    const { setItem } = device.storage;
    let writes = 0;
    return vi.spyOn(device.storage, 'setItem').mockImplementation((key, text) => {
      // Counting starts with the first write of the journal and then takes in writes to any key. A
      // save before that leaves `writes` at 0 and cannot fail; the journal is number 1 and
      // whatever is written next is number 2.
      if (key === ROSTER_JOURNAL_KEY || writes) writes += 1;
      if (writes && fails(writes)) throw new Error('The storage is gone.');
      setItem(key, text);
    });
  };

  // One write fails and the later ones work, so the refresh can put the old pair back by itself
  // and leave nothing pending.
  it.each([1, 2, 3, 4])('whose write %i fails leaves the old pair', async write => {
    const { device, refresh } = await aLeagueWithNewcomer();
    const before = device.storage.getItem(STORAGE_KEY);
    failing(device, count => count === write);
    await expect(refresh()).rejects.toMatchObject({ code: 'roster_storage_failed' });
    expect(device.storage.getItem(STORAGE_KEY)).toBe(before);
    expect([device.storedSide.remote.players.length, openRosterGate().pending, await pass()]).toEqual([3, false, true]);
  });

  // Here the rollback fails as well, so the stored pair stays as the broken write left it: from 2
  // on nothing is replaced, from 3 on one half is, from 4 on both are. Choosing `candidate` gives
  // four players, choosing `before` gives three.
  it.each([
    [2, 'before', 'candidate', 4],
    [3, 'mixed', 'before', 3],
    [4, 'candidate', 'candidate', 4],
  ] as const)(
    'whose writes fail from number %i on is %s, and offers the choice',
    async (write, phase, choice, players) => {
      const { device, refresh } = await aLeagueWithNewcomer();
      const broken = failing(device, count => count >= write);
      await expect(refresh()).rejects.toMatchObject({ code: 'roster_storage_recovery_required' });
      broken.mockRestore();
      expect(sync.inspectRosterRecovery()).toMatchObject({
        canChoose: true,
        phase,
        previousPlayers: 3,
        candidatePlayers: 4,
      });
      // As long as the choice is open a pass does not go through; after it is made and the device
      // has restarted, one does.
      expect([openRosterGate().inspect().canChoose, await pass()]).toEqual([true, false]);
      sync.resolveRosterRecovery(choice);
      device.start();
      expect([state.players.length, device.storedSide.remote.players.length, await pass()]).toEqual([
        players,
        players,
        true,
      ]);
    },
  );
});

it('whoever was removed stays away, also where only the sync’s own document tells of it', async () => {
  await signedIn(aHost(aWorld()), 'ab');
  await settle();
  // The removal is noted in the sync's document alone, as the next line drops b from the players
  // directly. The following pull still gets b from the league and must not bring the player back.
  client.side.entities.players.b!.removedAt = nowISO();
  change(() => Object.assign(state, { players: state.players.filter(({ id }) => id !== 'b') }));
  client.m34FullPullAt = 0;
  await settle();
  expect(names()).toEqual(['a']);
});

it('a player’s own account loads the roster, and the device keeps it over a reset', async () => {
  const host = aHost(aWorld());
  await signedIn(host, 'ab');
  await settle();
  // The host's sign-in merely fills the league. This second device starts without those players
  // and reaches the league through the stubbed session.
  const device = new Device().start();
  const request = () => host.ok('GET sync/players');
  vi.stubGlobal('VqWebsiteSession', { isSignedIn: () => true, info: () => ({ userId: 'me' }), request });
  expect(await sync.refreshPlayerAccountRoster(host)).toMatchObject({ imported: 2, committed: true });
  expect(client.side.boundOrganizationId).toBe(host.organizationId);
  await expect(sync.refreshPlayerAccountRoster({ organizationId: uuid() })).rejects.toThrow('another league');

  change(() => Object.assign(state, { players: [] }));
  // With the players emptied and the sync's document gone, the restore has to draw on what was
  // retained apart from both. Running it again writes nothing.
  device.storage.removeItem(SYNC_KEY);
  device.start();
  sync.restoreRetainedPlayers();
  expect([names(), await device.writes(sync.restoreRetainedPlayers)]).toEqual([['a', 'b'], []]);
});
