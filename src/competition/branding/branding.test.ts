/*
 * Checks the logo and accent pieces of leagues and tournaments as rendered text, then the storing
 * of an override. Each test starts from a fresh document with one tournament, `cup`, that belongs
 * to the league `LEAGUE`. The logo tests send one value through four renderers at once; the accent
 * tests compare the visible text of the block. The last test follows `storeOverride` through a
 * success and a storage failure.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { ops } from '../../core/operations';
import { replaceState, state } from '../../data/document';
import type { AccentOverride } from '../../data/records';
import { VQ_LOGO, WD_LOGO } from '../../page/brand/pictures';
import { toast } from '../../page/toast';
import { leagueIdentity } from '../../scorers/frame/league-identity';
import { aDocument } from '../../testing/documents';
import { textOf } from '../../testing/markup';
import { useStorage } from '../../testing/storage';
import { a63CompetitionBlock } from './accent-block';
import { type OwnerKind, storeOverride } from './accent-owners';
import { leagueLogoPicker } from './league-logo';
import { v50TournamentLogoMarkup, v50TournamentLogoPicker } from './tournament-logo';

vi.mock('../../page/toast');

const LEAGUE = 'league_wenlo_darts';

// The toast mock is shared by the whole module, so its calls must be cleared here; the last test
// compares the complete list of them. The two `ops` entries are replaced because `storeOverride`
// ends in an editor that this test does not draw.
beforeEach(() => {
  useStorage();
  replaceState(aDocument({ tournaments: [{ id: 'cup', name: 'Cup', leagueId: LEAGUE }] }));
  Object.assign(ops, { renderApp: vi.fn(), v50EditTournamentModal: vi.fn() });
  vi.clearAllMocks();
});

/**
 * The order of the result is relied on below: league identity, tournament identity, tournament
 * picker, league picker. The first of them reads the league from `state`, which is why the logo is
 * put there beforehand.
 */
function everyLogo(logoData: string): string[] {
  state.leagues[0]!.logoData = logoData;
  return [
    leagueIdentity(false, LEAGUE),
    v50TournamentLogoMarkup({ logoData }),
    v50TournamentLogoPicker('new-tournament', logoData),
    leagueLogoPicker('new-league', logoData),
  ].map(String);
}

// This text is accepted as a picture, so it does reach the markup. The first expectation proves
// that it was escaped and not merely dropped for a default, the second that no raw tag is left.
it('a logo that only begins like a picture cannot break out of its attribute', () => {
  for (const markup of everyLogo('data:image/png;base64,"><script>')) {
    expect(markup).toContain('base64,&quot;&gt;&lt;script&gt;');
    expect(markup).not.toContain('<script');
  }
});

// A plain `http:` address is refused, and each place has its own answer: a default picture for the
// league, another with the `fallback` class for the tournament, a pressed default button, and a
// line of text.
it('a logo that is not accepted gives way to the default', () => {
  const [league, tournament, picker, empty] = everyLogo('http://example.com/logo.png');
  expect(league).toContain(WD_LOGO);
  expect(tournament).toContain(`class="v50-tournament-logo fallback" src="${VQ_LOGO}"`);
  expect(picker).toContain('aria-pressed="true">Use Vq Default');
  expect(textOf(empty!)).toContain('No logo selected');
});

it.each<[OwnerKind, string | null, AccentOverride | null, string]>([
  ['league', null, null, 'Use Global Vq Accent Resolved #57C3F0 Use Global Vq Accent From League Logo Choose Accent'],
  ['league', null, { kind: 'color', color: '#22AA88', source: 'logo' }, 'Logo · #22AA88'],
  ['tournament', LEAGUE, null, 'Inherit Wenlo & Darts accent Resolved #F05C6A Inherit from Wenlo & Darts'],
  ['tournament', 'gone', null, 'Inherit League accent Resolved #57C3F0 Inherit from League'],
  ['tournament', null, null, 'Inherit Global accent Resolved #57C3F0 Inherit Context · Global'],
  ['tournament', LEAGUE, { kind: 'global' }, 'Use Global Vq Accent Resolved #57C3F0'],
  ['tournament', LEAGUE, { kind: 'preset', presetId: 'teal' }, 'Teal Resolved #43CFC2'],
])('the accent block of a %s of %s with %j', (kind, leagueId, accentOverride, expected) => {
  // The stored league is crimson in every row, which is what makes inheritance visible: a
  // tournament of `LEAGUE` resolves to #F05C6A, while one whose league is `gone` or null falls
  // back to the global #57C3F0. The league rows stay global too, since the block is given its own
  // object and not the stored league.
  state.leagues[0]!.accentOverride = { kind: 'preset', presetId: 'crimson' };
  expect(textOf(a63CompetitionBlock(kind, { id: 'it', leagueId, accentOverride }))).toContain(expected);
});

it('a chosen accent is stored before its editor opens again, and not called done when that fails', () => {
  const cup = { kind: 'tournament', id: 'cup' } as const;
  storeOverride(cup, { kind: 'global' }, 'done');
  expect(state.tournaments![0]!.accentOverride).toEqual({ kind: 'global' });
  expect(ops.v50EditTournamentModal).toHaveBeenCalledWith('cup');

  // With storage failing, the error leaves `storeOverride` before its toast, so the list of calls
  // still holds the first message alone.
  useStorage().failsFrom = 1;
  expect(() => storeOverride(cup, null, 'not done')).toThrow();
  expect(vi.mocked(toast).mock.calls).toEqual([['done', 'good']]);
});
