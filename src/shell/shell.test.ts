/*
 * Checks what the shell works out from the page state: where a swipe leads, which section a page
 * marks, what a navigation snapshot holds, which night Home offers and which accent applies.
 * Storage and document are renewed before each test, so the tests write straight into the shared
 * `state` and then call the function. Drawing is a mock; the Home test calls `renderHome` itself
 * and reads its markup.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { ops } from '../core/operations';
import { replaceState, state } from '../data/document';
import type { League, NightRecord, TournamentRecord } from '../data/records';
import { a63CurrentContext, a63ResolveCurrentAccent } from '../domain/accent/resolved';
import { initialState } from '../intake/defaults/initial';
import { aNight } from '../testing/documents';
import { useStorage } from '../testing/storage';
import { renderHome } from './hubs/home';
import { vqNavSnapshot } from './navigation/history';
import { v48NavActive } from './navigation/sections';
import { isSwipe, ui659SwipeDestination } from './navigation/swipe';

beforeEach(() => {
  useStorage();
  replaceState(initialState());
  ops.renderApp = vi.fn();
});

describe('the section swipe', () => {
  // The rows sit on the limits: 72 across counts and 71 does not, 850 ms counts and 851 does not.
  // With 100 across, 70 down still counts and 80 down does not.
  it.each([
    [100, 70, 850, true],
    [72, 0, 850, true],
    [71, 0, 100, false],
    [100, 0, 851, false],
    [100, 80, 100, false],
  ])('of %i across and %i down in %i ms counts: %s', (dx, dy, ms, counts) => {
    // The mirrored call holds the rule that direction plays no part here: -100 and -70 must give
    // the same answer as 100 and 70.
    expect([isSwipe(dx, dy, ms), isSwipe(-dx, -dy, ms)]).toEqual([counts, counts]);
  });

  // A negative distance moves on to the next section, a positive one back. The ends do not wrap
  // round, and `settings` has no neighbour at all; both give an empty string.
  it.each([
    ['home', -100, 'current'],
    ['more', 100, 'achievements'],
    ['home', 100, ''],
    ['more', -100, ''],
    ['settings', -100, ''],
  ])('on %s by %i leads to "%s"', (page, dx, to) => expect(ui659SwipeDestination(page, dx)).toBe(to));
});

it.each([
  ['games', 'current'],
  ['player-profile', 'players'],
  ['settings', 'more'],
  ['achievements', 'achievements'],
])('the page %s marks %s', (page, section) => expect(v48NavActive(page)).toBe(section));

it('a remembered screen names the screen and nothing a person has typed', () => {
  Object.assign(state.ui, { page: 'players', playerSearch: 'ann', historyGame: '501' });
  // On a fresh document no match and no history entry is open, and the snapshot says so with null
  // instead of leaving the fields out.
  expect(vqNavSnapshot().ui).toMatchObject({ page: 'players', nightMatchId: null, historyDetail: null });
  expect(vqNavSnapshot().ui).not.toHaveProperty('playerSearch');
});

it('Home begins with the latest night, and draws one without a date', () => {
  const { date: _, ...undated } = aNight('undated', [], { mode: 'league' });
  // The undated night stands first in the list, so taking simply the first entry would fail here.
  state.nights = [undated as NightRecord, aNight('latest', [], { mode: 'league' })];
  expect(String(renderHome())).toContain('data-resume-night="latest"');
});

describe('the accent', () => {
  const accent = () => [a63CurrentContext().kind, a63ResolveCurrentAccent().id];
  // Runs after the outer `beforeEach`, so these records land in the fresh document. `t1` has only
  // its league to take an accent from, `t2` overrides that league with the global one, and `t3`
  // brings its own colour without a league.
  beforeEach(() => {
    const crimson = { kind: 'preset', presetId: 'crimson' } as const;
    state.leagues = [{ id: 'l1', name: 'One', accentOverride: crimson } as League];
    state.nights = [{ id: 'n1', leagueId: 'l1' } as NightRecord];
    state.currentNightId = 'n1';
    state.tournaments = [
      { id: 't1', leagueId: 'l1' },
      { id: 't2', leagueId: 'l1', accentOverride: { kind: 'global' } },
      { id: 't3', accentOverride: { kind: 'color', color: '#22AA88', source: 'logo' } },
    ] as TournamentRecord[];
  });

  // The kind and the accent are separate answers: `t2` is still of a tournament though its accent
  // is the global `vq-cyan`, and a league id that finds nothing stays of kind `league`. Home
  // ignores the current night, even with `currentKind` set.
  it.each<[object, string, string]>([
    [{ page: 'current', currentKind: 'league' }, 'league', 'crimson'],
    [{ page: 'home', currentKind: 'league' }, 'global', 'vq-cyan'],
    [{ page: 'leagues', leagueHubId: 'l1' }, 'league', 'crimson'],
    [{ page: 'tournament-detail', tournamentId: 't1' }, 'tournament', 'crimson'],
    [{ page: 'tournament-detail', tournamentId: 't2' }, 'tournament', 'vq-cyan'],
    [{ page: 'tournament-detail', tournamentId: 't3' }, 'tournament', 'custom'],
    [{ page: 'leagues', leagueHubId: 'gone' }, 'league', 'vq-cyan'],
  ])('of %o is of a %s, %s', (ui, kind, id) => {
    Object.assign(state.ui, ui);
    expect(accent()).toEqual([kind, id]);
  });
});
