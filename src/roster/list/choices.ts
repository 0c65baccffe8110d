/** What the host has chosen on the Players page: search, filters, sort and density. */

import { ISO_ALPHA2 } from '../../core/countries';
import { clone, isRecord, listOf, oneOf } from '../../core/json';
import { P2_LEVELS, p2CountryName } from '../../core/profile';
import { showChoice } from '../../data/choices';
import { state } from '../../data/document';
import { p2LevelLabel } from '../../domain/players/labels';
import { vq65Text } from '../../page/bilingual';

/**
 * An empty `levels`, `from` or `lives` means no restriction, because `among` in the row filter
 * lets everyone through then. An empty `types` or `roster` would match nobody, so `knownValues`
 * puts the default back for those two. Levels are held as text, such as `'3'` or `'unrated'`. Both
 * year ends are inclusive, and null leaves that end open.
 */
export interface RosterFilters {
  types: string[];
  roster: string[];
  levels: string[];
  from: string[];
  lives: string[];
  yearFrom: number | null;
  yearTo: number | null;
}

/**
 * `as const` keeps the keys literal, so `RosterSort` is derived from this table, and `ORDERS` in
 * the rows module must hold a comparison for each key or it no longer compiles.
 */
export const P2_SORTS = [
  ['name', 'Name A–Z'],
  ['level-high', 'Level: High → Low'],
  ['level-low', 'Level: Low → High'],
  ['matches-high', 'Matches: Most'],
  ['matches-low', 'Matches: Least'],
  ['from', 'From Country'],
  ['lives', 'Lives In Country'],
  ['born-old', 'Born: Oldest First'],
  ['born-young', 'Born: Youngest First'],
] as const;
export type RosterSort = (typeof P2_SORTS)[number][0];
const SORT_KEYS = P2_SORTS.map(([key]) => key);

declare module '../../data/records' {
  interface UiState {
    playerSearch?: string;
    p2RosterSort?: RosterSort;
    p2RosterDensity?: 'normal' | 'compact';
    p2RosterFilters?: RosterFilters;
    /** The detail that is open on the profile, whoever it shows. */
    p2ProfileActivity?: string;
  }
}

const P2_DEFAULT_FILTERS: Readonly<RosterFilters> = {
  types: ['full'],
  roster: ['active'],
  levels: [],
  from: [],
  lives: [],
  yearFrom: null,
  yearTo: null,
};
const p2Clone = clone;
/**
 * Callers need a copy of their own: `p2EnsureUi` stores the result and then assigns over its
 * fields, which would otherwise rewrite the default that the chips are compared with.
 */
export const defaultFilters = (): RosterFilters => p2Clone(P2_DEFAULT_FILTERS);

type Labels = readonly (readonly [value: string, label: string])[];

/** The row for "Active" speaks of a game under way. */
export const activeLabel = (): string => vq65Text('Active', '已启用');

/** The groups whose values are ticked, each value with its label. */
export const FILTER_VALUES: Record<'types' | 'roster' | 'levels', Labels> = {
  types: [
    ['full', 'Full Players'],
    ['guest', 'Guests'],
  ],
  // A getter, so `activeLabel` is asked at each reading, while the labels of the other two groups
  // are fixed when the module loads.
  get roster(): Labels {
    return [
      ['active', activeLabel()],
      ['archived', 'Archived'],
    ];
  },
  levels: [['unrated', p2LevelLabel(null)], ...P2_LEVELS.map(([level, label]) => [String(level), label] as const)],
};
export type TickedGroup = keyof typeof FILTER_VALUES;

/**
 * Undefined for a value the group does not know, which `knownValues` uses as its test of
 * membership.
 */
const labelOf = (group: TickedGroup, value: string) => FILTER_VALUES[group].find(([known]) => known === value)?.[1];

/**
 * Turns entries into text before comparing, so a stored level 2 counts as `'2'`. Repeats and
 * unknown values go: `[2, '9', 'unrated']` becomes `['2', 'unrated']`. When nothing is left the
 * group takes a copy of its default, so `['robot']` as types becomes `['full']`, while levels stay
 * empty.
 */
function knownValues(group: TickedGroup, stored: unknown): string[] {
  const known = [...new Set(listOf(stored).map(String))].filter(value => labelOf(group, value));
  return known.length ? known : [...P2_DEFAULT_FILTERS[group]];
}

const knownCountries = (stored: unknown) =>
  listOf(stored)
    .map(code => String(code).toUpperCase())
    .filter(code => ISO_ALPHA2.has(code));

/**
 * Null and the empty string are turned away first because `Number` makes 0 of both, and an open
 * end would become the year 0. `'1980'` gives 1980; 1.5 and a missing value give null. The range
 * is not checked here.
 */
const yearOf = (stored: unknown) =>
  stored !== null && stored !== '' && Number.isInteger(Number(stored)) ? Number(stored) : null;

/** Repairs the stored choices in memory and answers the live filters; a second run changes nothing. */
export function p2EnsureUi(): RosterFilters {
  const { ui } = state;
  if (typeof ui.playerSearch !== 'string') ui.playerSearch = '';
  ui.p2RosterSort = oneOf(ui.p2RosterSort, SORT_KEYS, 'name');
  ui.p2RosterDensity = oneOf(ui.p2RosterDensity, ['normal', 'compact'] as const, 'normal');
  ui.p2GameIncludeGuests = ui.p2GameIncludeGuests === true;
  ui.p2ProfileActivity = oneOf(ui.p2ProfileActivity, ['career', 'leagues', 'tournaments'], '');
  if (!isRecord(ui.p2RosterFilters)) ui.p2RosterFilters = defaultFilters();
  const filters = ui.p2RosterFilters!;
  // The repaired values are worked out in full before they are written into the same object, so
  // what callers receive is the very object held in `state.ui`. Whoever wants a changed set must
  // copy it first, as `chooseFilters` does.
  return Object.assign(filters, {
    types: knownValues('types', filters.types),
    roster: knownValues('roster', filters.roster),
    levels: knownValues('levels', filters.levels),
    from: knownCountries(filters.from),
    lives: knownCountries(filters.lives),
    yearFrom: yearOf(filters.yearFrom),
    yearTo: yearOf(filters.yearTo),
  });
}

/**
 * One chip above the list. Its `fields` are compared with the default together and reset together.
 */
interface FilterGroup {
  fields: (keyof RosterFilters)[];
  label(filters: RosterFilters): string;
}

const tickedGroup = (group: TickedGroup): FilterGroup => ({
  fields: [group],
  label: filters => filters[group].map(value => labelOf(group, value)).join(' + '),
});

const countryGroup = (group: 'from' | 'lives', title: string): FilterGroup => ({
  fields: [group],
  label: filters => `${title}: ${filters[group].map(p2CountryName).join(', ')}`,
});

/**
 * The keys travel with the chips and come back to `p2ResetFilterKey`. The order written here is
 * the order of the chips.
 */
const GROUPS: Record<string, FilterGroup> = {
  types: tickedGroup('types'),
  roster: tickedGroup('roster'),
  levels: tickedGroup('levels'),
  from: countryGroup('from', 'From'),
  lives: countryGroup('lives', 'Lives'),
  year: {
    fields: ['yearFrom', 'yearTo'],
    // An open end shows as an ellipsis: 1970 and null read `Born: 1970–…`.
    label: ({ yearFrom, yearTo }) => `Born: ${yearFrom ?? '…'}–${yearTo ?? '…'}`,
  },
};

/** The groups that differ from their default, each with its key and its label. */
export const p2FilterChips = (filters = p2EnsureUi()): [key: string, label: string][] =>
  Object.entries(GROUPS)
    .filter(([, { fields }]) => fields.some(field => String(filters[field]) !== String(P2_DEFAULT_FILTERS[field])))
    .map(([key, { label }]) => [key, label(filters)]);

const p2FilterActiveCount = (filters = p2EnsureUi()): number => p2FilterChips(filters).length;
export const p2FilterIsDefault = (filters = p2EnsureUi()): boolean => p2FilterActiveCount(filters) === 0;

/**
 * Fields that are not named keep their present value, and the spread builds a new object instead
 * of changing the live filters.
 */
export function chooseFilters(chosen: Partial<RosterFilters>): void {
  showChoice({ p2RosterFilters: { ...p2EnsureUi(), ...chosen } });
}

/**
 * The key `year` puts both ends back to null in one step. An unknown key has no fields, so the
 * filters are handed on with their values unchanged.
 */
export function p2ResetFilterKey(key: string): void {
  const defaults = defaultFilters();
  chooseFilters(Object.fromEntries((GROUPS[key]?.fields ?? []).map(field => [field, defaults[field]])));
}
