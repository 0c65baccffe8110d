/** A host's backup goes to another tablet, or back to the same one. In the league every record stays one. */
import { expect, it, vi } from 'vitest';
import { uuid } from '../../src/core/clock';
import { replaceState, state } from '../../src/data/document';
import type { PlayerId } from '../../src/data/records';
import { change } from '../../src/data/save';
import { stageConfig } from '../../src/domain/nights/stages/config';
import { createGuestPlayer } from '../../src/domain/players/record';
import { demoRoster } from '../../src/intake/defaults/initial';
import { rcParseAndValidateImportText } from '../../src/intake/import/import';
import { rcInstallValidatedCandidate } from '../../src/intake/import/install';
import { signIn } from '../../src/sync/backend/sign-in';
import { syncService as sync } from '../../src/sync/service';
import { aLeagueNight } from '../../src/testing/nights';
import type { Answer } from '../testing/client';
import { aHost, aWorld, Device, finish, type Host, names, PASSWORD, pass, rename, settle, signedIn } from './device';

vi.mock('../../src/page/toast');

const restore = (backup: string) => rcInstallValidatedCandidate(rcParseAndValidateImportText(backup));

async function leagueOf(host: Host) {
  const { players }: Answer = await host.ok('GET sync/players');
  const { leagueNights }: Answer = await host.ok('GET league-nights');
  const { statistics }: Answer = await host.ok('GET statistics/players');
  return {
    players: players.map((player: Answer) => player.displayName).sort(),
    nights: leagueNights.map((night: Answer) => night.status),
    wins: statistics.map((row: Answer) => [row.matchesPlayed, row.wins]),
  };
}

function playANight(players: PlayerId[]): void {
  const night = change(() => aLeagueNight([stageConfig('501', players, 1)], { scoringLocation: 'boards' }));
  for (const match of night.matches) finish(match);
}

/** Its night is played by a player of its own, a demonstration player with a new name, and one who came from the league. */
async function aLeague(world = aWorld()) {
  const host = aHost(world);
  await host.ok(`PUT sync/players/${uuid()}`, { displayName: 'Newcomer' });
  const first = await signedIn(host);
  const own = { ...createGuestPlayer({ displayName: 'Own' }), playerType: 'full' as const };
  change(() => state.players.push(...demoRoster(), own));
  rename('demo_p1', 'Renamed');
  playANight([own.id, 'demo_p1', state.players[0]!.id]);
  await settle();
  return { host, first, own: own.id, backup: JSON.stringify(state) };
}

it.each(['before', 'after'])('is the same league on a second tablet that imports it %s the sign-in', async when => {
  const { host, first, own, backup } = await aLeague();
  const [league, roster] = [await leagueOf(host), names()];
  new Device().start();
  if (when === 'before') restore(backup);
  await signIn(host.email, PASSWORD);
  await settle();
  if (when === 'after') restore(backup);
  await settle();
  expect([await leagueOf(host), names(), state.nights.length]).toEqual([league, roster, 1]);
  expect(await sync.refreshRoster(host)).toMatchObject({ received: 3, imported: 0, preserved: 0 });

  rename(own, 'Changed');
  await settle();
  first.start();
  await pass();
  expect(names()).toContain('Changed');
  expect((await leagueOf(host)).players).toEqual(['Changed', 'Newcomer', 'Renamed']);
});

it('takes nothing back when it is older, and brings back nothing that was deleted', async () => {
  const { host, first, backup } = await aLeague();
  rename('demo_p1', 'Anna');
  change(() => Object.assign(state.nights[0]!, { status: 'complete', completedAt: '2026-03-05T22:00:00.000Z' }));
  await settle();
  const league = await leagueOf(host);
  new Device().start();
  restore(backup);
  await signIn(host.email, PASSWORD);
  await settle();
  expect([await leagueOf(host), state.nights[0]!.status]).toEqual([league, 'complete']);
  expect(names()).toContain('Anna');

  first.start();
  const { canonicalId, revision } = sync.nightSyncEntry(state.nights[0]!.id)!;
  await sync.deleteLeagueNight(canonicalId!, revision!);
  new Device().start();
  restore(backup);
  await signIn(host.email, PASSWORD);
  await settle();
  expect([(await leagueOf(host)).nights, state.nights]).toEqual([[], []]);
});

it.each<[string, (backup: string) => void, string[]]>([
  ['the backup of another league', restore, ['Newcomer', 'Own', 'Renamed']],
  ['a reset', () => change(() => replaceState({ ...state, players: demoRoster(), nights: [] })), []],
])('%s puts nobody in the place of a demonstration player whom the league knows', async (_what, replace, added) => {
  const world = aWorld();
  const { backup } = await aLeague(world);
  const host = aHost(world);
  await signedIn(host);
  change(() => state.players.push(...demoRoster()));
  rename('demo_p1', 'Stranger');
  playANight(['demo_p1', 'demo_p2']);
  await settle();
  replace(backup);
  await settle();
  await sync.refreshRoster(host);
  expect((await leagueOf(host)).players).toEqual([...added, 'Sam', 'Stranger']);
  expect(names()).toContain('Stranger');
});
