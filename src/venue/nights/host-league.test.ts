import { afterEach, expect, it, vi } from 'vitest';
import { state } from '../../data/document';
import type { League, NightRecord } from '../../data/records';
import { nightConfiguration } from '../../sync/night-configuration';
import { aNight } from '../../testing/documents';
import { aVenueDevice } from '../../testing/venue';
import { openHostLeague } from './host-league';

const ORGANIZATION = { id: 'org', name: 'Harbour' };
const own = (name: string, vqSharedLeagueKey?: string): League => ({
  id: name,
  name,
  active: true,
  createdAt: '',
  vqSharedLeagueKey,
});

function signIn(leagues: League[], { page = 'home', nights = [] as NightRecord[] } = {}): void {
  vi.stubGlobal('VqM22Sync', { sessionInfo: () => ({ activeOrganization: ORGANIZATION }) });
  vi.stubGlobal('VqNightConfiguration', nightConfiguration);
  aVenueDevice('host');
  Object.assign(state, { leagues, nights });
  state.ui.page = page;
  openHostLeague();
}
const shown = () => state.ui.page === 'leagues' && state.leagues.find(({ id }) => id === state.ui.leagueHubId)?.name;

afterEach(() => vi.unstubAllGlobals());

it.each([
  ['is made where there is none of its name', [own('Sample')], ['Sample', 'Harbour'], 'Harbour'],
  ['is the one of that name', [own('Sample'), own('harbour')], ['Sample', 'harbour'], 'harbour'],
  ['is the one that shares its nights, whatever its name', [own('Ours', 'org:ours')], ['Ours'], 'Ours'],
])('the league of whoever signs in to host %s', (_what, before, after, opened) => {
  signIn(before);
  expect([state.leagues.map(({ name }) => name), shown()]).toEqual([after, opened]);
  openHostLeague();
  expect(state.leagues).toHaveLength(after.length);
});

it('a sign-in leads nobody away from a night or a match', () => {
  signIn([own('Sample')], { page: 'current' });
  expect([state.ui.page, state.leagues.length]).toEqual(['current', 1]);
  signIn([own('Sample')], { nights: [aNight('night', [], { mode: 'league' })] });
  expect([state.ui.page, state.leagues.length]).toEqual(['home', 1]);
});
