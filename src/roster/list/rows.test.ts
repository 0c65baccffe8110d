/*
 * Checks the list from stored choices to visible text: sorting, searching, filtering, repair of
 * bad choices and the words for an empty list. The list tests share a small roster that is rebuilt
 * before each test, write their choices straight into `state.ui`, and read the order back as a
 * line of ids. The remaining tests call the sheet's check, the player card and the country flags
 * directly with values of their own.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { clone } from '../../core/json';
import { replaceState, state } from '../../data/document';
import { aDocument, aMatch, aNight, aPlayer } from '../../testing/documents';
import { textOf } from '../../testing/markup';
import { p2CountryTray } from '../countries';
import { p2PlayerCard } from './card';
import { defaultFilters, p2EnsureUi, p2FilterChips, type RosterFilters } from './choices';
import { filterProblem } from './filter-sheet';
import { p2RosterData } from './rows';
import { p2EmptyState } from './screen';

/**
 * Starts from the defaults, so a case names only the fields it is about.
 */
const filters = (chosen: Partial<RosterFilters> = {}) => ({ ...defaultFilters(), ...chosen });
/**
 * The choices stay in `state.ui` after the call, which lets a test ask for the chips or the empty
 * state that belong to the same list.
 */
function listed(ui: object = {}): string {
  Object.assign(state.ui, ui);
  return p2RosterData()
    .rows.map(player => player.id)
    .join(' ');
}

// The players go in as d, c, b, a, so the expected orders cannot come from leaving the input
// alone. `d` has no level, country or year and shows where missing values go. The guest, the
// archived and the hidden player are kept out by the default choices.
beforeEach(() => {
  const players = [
    aPlayer('d', { realName: 'Dee', nickname: 'Pal' }),
    aPlayer('c', { realName: 'Cy Hall', nickname: 'Cy', nameMode: 'nickname', manualLevel: 5, countryFrom: 'CH' }),
    aPlayer('b', { realName: 'Abe Salt', manualLevel: 1, countryFrom: 'DE', countryLivesIn: 'GB', yearBorn: 1990 }),
    aPlayer('a', { realName: 'Alma', manualLevel: 3, countryFrom: 'GB', countryLivesIn: 'IE', yearBorn: 1970 }),
    aPlayer('guest', { playerType: 'guest' }),
    aPlayer('old', { active: false }),
    aPlayer('hidden', { active: false, hiddenOnDevice: true }),
  ];
  // Gives `c` two matches, `a` and `d` one each and `b` none, so the sorts by matches also have a
  // tie for the name to settle.
  const played = (id: string, playerIds: string[]) => aMatch(id, { status: 'completed', playerIds });
  const nights = [aNight('n', [played('1', ['c', 'a']), played('2', ['c', 'd'])], { mode: 'league' })];
  replaceState(aDocument({ players, nights }));
});

describe('the list', () => {
  // Countries are ordered by name, not by code: Germany, Switzerland, United Kingdom puts `b`
  // before `c`, although CH comes before DE. Whoever has no value stands last in both directions,
  // ordered by name.
  it.each([
    ['name', 'b a c d'],
    ['level-high', 'c a b d'],
    ['level-low', 'b a c d'],
    ['matches-high', 'c a d b'],
    ['matches-low', 'b a d c'],
    ['from', 'b c a d'],
    ['lives', 'a b c d'],
    ['born-old', 'a b c d'],
    ['born-young', 'b a c d'],
  ])('sorted by %s is %s', (p2RosterSort, order) => {
    // A search of nothing but spaces counts as none; otherwise the chosen sort would not apply.
    expect(listed({ p2RosterSort, playerSearch: '  ' })).toBe(order);
  });

  it('ranks a search by where the letters stand, whatever the sort, and tells equal names apart by id', () => {
    // The query is found at the start of Alma, inside Abe Salt, in the real name of `c`, who is
    // shown as Cy, and in the nickname of `d`. That is one player for each rank, and a second Alma
    // for the tie.
    state.players.push(aPlayer('0', { realName: 'Alma' }));
    expect(listed({ playerSearch: ' AL', p2RosterSort: 'level-high' })).toBe('0 a b c d');
  });

  // Values within a group widen the choice, and groups narrow each other: levels 1 and 5 allow `b`
  // and `c`, the two countries allow `a` and `b`, and only `b` is in both. A year at either end
  // shuts out `c` and `d`, who have none.
  it.each<[Partial<RosterFilters>, string, string]>([
    [{ types: ['guest'] }, 'guest', 'Guests'],
    [{ roster: ['active', 'archived'] }, 'b a c d old', 'Active + Archived'],
    [{ levels: ['3', 'unrated'] }, 'a d', 'Intermediate + Unrated'],
    [{ levels: ['1', '5'], lives: ['GB', 'IE'] }, 'b', 'Beginner + Expert|Lives: United Kingdom, Ireland'],
    [{ from: ['CH'] }, 'c', 'From: Switzerland'],
    [{ yearFrom: 1970 }, 'b a', 'Born: 1970–…'],
    [{ yearTo: 1970 }, 'a', 'Born: …–1970'],
  ])('filtered by %o is %s', (chosen, ids, chips) => {
    expect(listed({ p2RosterFilters: filters(chosen) })).toBe(ids);
    expect(p2FilterChips().map(([, label]) => label)).toEqual(chips.split('|'));
  });

  it('repairs stored choices at once, and for good', () => {
    // Mixes what can be kept, such as the number 2, the lower-case code and the year as text, with
    // what must go. `roster`, `lives` and the missing parts come from the defaults.
    const stored = { types: ['robot'], levels: [2, '9', 'unrated'], from: ['gb', 'XX'], yearFrom: '1980', yearTo: 1.5 };
    Object.assign(state.ui, { p2RosterSort: 'rating', p2RosterDensity: 'tiny', p2RosterFilters: stored });
    expect(p2EnsureUi()).toEqual(filters({ levels: ['2', 'unrated'], from: ['GB'], yearFrom: 1980 }));
    expect(state.ui).toMatchObject({ p2RosterSort: 'name', p2RosterDensity: 'normal' });
    // The copy is needed because the repair works in place; without it the state would be compared
    // with itself.
    const repaired = clone(state.ui);
    p2EnsureUi();
    expect(state.ui).toEqual(repaired);
  });

  it.each<[object, string]>([
    [{ playerSearch: ' <b> ' }, 'No players match “<b>”.'],
    [{}, 'No active full players yet. + Add Player'],
    [{ p2RosterFilters: filters({ roster: ['archived'] }) }, 'No archived players.'],
    [{ p2RosterFilters: filters({ levels: ['2'] }) }, 'No players match these filters. Clear Filters'],
  ])('that is empty says why: %o', (ui, text) => {
    // Leaves a guest and a hidden player. The hidden one is inactive too, so the case for archived
    // players also proves that hiding outweighs the filter.
    state.players = state.players.filter(player => ['guest', 'hidden'].includes(player.id));
    expect(listed(ui)).toBe('');
    expect(textOf(p2EmptyState(p2RosterData()))).toBe(text);
  });
});

// With both groups empty the player types are named first. NaN stands for an entry that is no
// number, and a range of one single year is accepted.
it.each<[Partial<RosterFilters>, string]>([
  [{ types: [], roster: [] }, 'Select Full Players, Guests, or both.'],
  [{ roster: [] }, 'Select Active, Archived, or both.'],
  [{ yearFrom: 1899 }, 'Year Born must be between 1900 and 2026.'],
  [{ yearTo: 2027 }, 'Year Born must be between 1900 and 2026.'],
  [{ yearTo: Number.NaN }, 'Year Born must be between 1900 and 2026.'],
  [{ yearFrom: 1990, yearTo: 1980 }, 'From year cannot be after To year.'],
  [{ yearFrom: 1990, yearTo: 1990 }, ''],
])('the filter sheet answers %o with "%s"', (chosen, problem) => {
  // The latest year is passed in, so the answers do not depend on the day the test runs.
  expect(filterProblem(filters(chosen), 2026)).toBe(problem);
});

it('a card tells standing and experience, never an address, and nothing on it is markup', () => {
  // Quotes and tags are put into the id and the photo address, the two places from which they
  // could break out of an attribute.
  const player = aPlayer('"><i>', {
    playerType: 'guest',
    active: false,
    manualLevel: 3,
    accountStatus: 'admin',
    email: 'ann@example.org',
    photoData: 'https://example.org/"><i>',
  });
  const card = String(p2PlayerCard(player, new Map([[player.id, 42]])));
  expect(textOf(card)).toBe('"><i> Host/Admin account Guest Archived Intermediate · 42 Matches ›');
  expect(card).not.toMatch(/<i>|ann@/);
});

// The same country twice gives one flag, two countries give both with the origin first, and no
// country gives no text.
it.each([
  ['CA', 'CA', '🇨🇦'],
  ['CN', 'CA', '🇨🇳 🇨🇦'],
  [null, null, ''],
])('somebody from %s in %s wears "%s"', (countryFrom, countryLivesIn, flags) => {
  expect(textOf(p2CountryTray(aPlayer('a', { countryFrom, countryLivesIn })))).toBe(flags);
});
