/*
 * Checks which league openHostLeague leaves open after a sign-in, and which one leagueAtHand
 * names, by running both against the shared state. signIn stubs the sync client and the night
 * configuration, fills state and awaits openHostLeague; the expectations then read the page, the
 * league names and their number back from state. A syncNow that is passed in stands for what
 * happens while the host waits for the service. The stubbed globals are removed after each test.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { state } from '../../data/document';
import type { League, NightRecord } from '../../data/records';
import { nightConfiguration } from '../../sync/night-configuration';
import { aNight } from '../../testing/documents';
import { aVenueDevice } from '../../testing/venue';
import { leagueAtHand, openHostLeague } from './host-league';

const ORGANIZATION = { id: 'org', name: 'Harbour' };
/**
 * The id equals the name, so a leagueHubId or leagueId can be written as a league's name. Without
 * a key, String(undefined) does not begin with 'org:', and the league does not count as shared.
 */
const own = (name: string, vqSharedLeagueKey?: string): League => ({
  id: name,
  name,
  active: true,
  createdAt: '',
  vqSharedLeagueKey,
});

async function signIn(
  leagues: League[],
  { page = 'home', nights = [] as NightRecord[], syncNow = async () => {} } = {},
): Promise<void> {
  vi.stubGlobal('VqM22Sync', { sessionInfo: () => ({ activeOrganization: ORGANIZATION }), syncNow });
  vi.stubGlobal('VqNightConfiguration', nightConfiguration);
  aVenueDevice('host');
  Object.assign(state, { leagues, nights });
  state.ui.page = page;
  await openHostLeague();
}
const shown = () => state.ui.page === 'leagues' && state.leagues.find(({ id }) => id === state.ui.leagueHubId)?.name;

afterEach(() => vi.unstubAllGlobals());

it.each([
  ['is made where there is none of its name', [own('Sample')], ['Sample', 'Harbour'], 'Harbour'],
  ['is the one of that name', [own('Sample'), own('harbour')], ['Sample', 'harbour'], 'harbour'],
  ['is the one that shares its nights, whatever its name', [own('Ours', 'org:ours')], ['Ours'], 'Ours'],
])('the league of whoever signs in to host %s', async (_what, before, after, opened) => {
  await signIn(before);
  expect([state.leagues.map(({ name }) => name), shown()]).toEqual([after, opened]);
  await openHostLeague();
  expect(state.leagues).toHaveLength(after.length);
});

const aLeagueNight = (leagueId: string) => aNight('night', [], { mode: 'league', leagueId });

it('a night that another device has begun is waited for, and its league opened', async () => {
  await signIn([own('Sample')], {
    async syncNow() {
      // openHostLeague swallows a rejection of syncNow, a failed expectation included. It would
      // still show: the pushes below would not run, and the last expectation would miss 'Tonight'.
      expect([state.ui.page, state.ui.leagueHubId]).toEqual(['leagues', null]);
      // 'Old' stands first among the shared leagues, so only the running night makes 'Tonight' the
      // choice.
      state.leagues.push(own('Old', 'org:old'), own('Tonight', 'org:tonight'));
      state.nights.push(aLeagueNight('Tonight'));
    },
  });
  expect([shown(), state.leagues.length]).toEqual(['Tonight', 3]);
});

it('a sign-in leads nobody away from a night, a match, or where they have gone meanwhile', async () => {
  await signIn([own('Sample')], { page: 'current' });
  expect([state.ui.page, state.leagues.length]).toEqual(['current', 1]);
  await signIn([own('Sample')], { nights: [aLeagueNight('Sample')] });
  expect([state.ui.page, state.leagues.length]).toEqual(['home', 1]);
  // The failed sync is swallowed and the league is still made, hence two, but it is not opened
  // because the page is no longer 'leagues'.
  await signIn([own('Sample')], {
    async syncNow() {
      state.ui.page = 'players';
      throw new Error('offline');
    },
  });
  expect([state.ui.page, state.leagues.length]).toEqual(['players', 2]);
});

it('a new signup begins with the league on the page, the one looked at last, or that of the account', async () => {
  await signIn([own('Sample'), own('Other'), own('Ours', 'org:ours')]);
  expect(leagueAtHand()).toBe('Ours');
  Object.assign(state.ui, { page: 'home', leagueHubId: 'Other' });
  expect(leagueAtHand()).toBe('Other');
  Object.assign(state.ui, { leagueHubId: null });
  expect(leagueAtHand()).toBe('Ours');
  state.nights.push(aLeagueNight('Sample'));
  Object.assign(state.ui, { page: 'current', currentKind: 'league', leagueHubId: 'Other' });
  state.currentNightId = 'night';
  expect(leagueAtHand()).toBe('Sample');
});
