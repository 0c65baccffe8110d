/** Which players the page lists, and in which order. */

import { p2CountryName } from '../../core/profile';
import { state } from '../../data/document';
import type { PlayerId, PlayerRecord } from '../../data/records';
import { deriveMatchCountsByPlayer } from '../../domain/players/match-counts';
import { p2NormText, v27ApplyDisplayName } from '../../domain/players/names';
import { compareText } from '../countries';
import { p2EnsureUi, type RosterFilters, type RosterSort } from './choices';

declare module '../../data/records' {
  interface PlayerRecord {
    /** Removed from this device only: never listed, but still named by the history. */
    hiddenOnDevice?: boolean;
  }
}

export type MatchCounts = ReadonlyMap<PlayerId, number>;

/**
 * Outside the ranks 0 to 3, so `found` can tell it from a real match and drop the player.
 */
const NO_MATCH = 99;

/** Lower is better; the query is in comparison form. */
export function p2SearchRank(player: PlayerRecord, query: string): number {
  // The earliest test that fits decides. For the query `al`, Alma gets 0 and Abe Salt 1; somebody
  // shown as Cy gets 2 through the real name Cy Hall.
  const shown = p2NormText(player.displayName);
  if (shown.startsWith(query)) return 0;
  if (shown.includes(query)) return 1;
  if (p2NormText(player.realName).includes(query)) return 2;
  return p2NormText(player.nickname).includes(query) ? 3 : NO_MATCH;
}

/**
 * No choice lets everybody pass. Once something is chosen, a player without the value is out.
 */
const among = (chosen: string[], value: string | null) => !chosen.length || chosen.includes(value ?? '');

function p2MatchesFilter(player: PlayerRecord, filters: RosterFilters): boolean {
  // Comparisons with NaN are false, so a player without a year of birth fails as soon as either
  // end is set, yet passes while both are null.
  const born = player.yearBorn ?? Number.NaN;
  return (
    filters.types.includes(player.playerType ?? 'full') &&
    filters.roster.includes(player.active === false ? 'archived' : 'active') &&
    among(filters.levels, String(player.manualLevel ?? 'unrated')) &&
    among(filters.from, player.countryFrom) &&
    among(filters.lives, player.countryLivesIn) &&
    (filters.yearFrom === null || born >= filters.yearFrom) &&
    (filters.yearTo === null || born <= filters.yearTo)
  );
}

type Order = (a: PlayerRecord, b: PlayerRecord, counts: MatchCounts) => number;

/** Whoever lacks the value comes last, in both directions. */
function by<Value>(
  read: (player: PlayerRecord, counts: MatchCounts) => Value | null,
  compare: (a: Value, b: Value) => number,
): Order {
  return (a, b, counts) => {
    // An undefined value is treated like null. If both are missing the answer is 0 and the name
    // decides; if only the first is, 1 - 0 puts it behind, whichever way `compare` runs.
    const [first, second] = [read(a, counts) ?? null, read(b, counts) ?? null];
    if (first === null || second === null) return Number(first === null) - Number(second === null);
    return compare(first, second);
  };
}

const rising = (a: number, b: number) => a - b;
const falling = (a: number, b: number) => b - a;
/**
 * No entry means 0, which is a value and not a gap, so players without a match come first under
 * `matches-low`.
 */
const matches = (player: PlayerRecord, counts: MatchCounts) => counts.get(player.id) ?? 0;

const ORDERS: Record<RosterSort, Order> = {
  // Calls everybody equal, which leaves the whole order to `byName`.
  name: () => 0,
  'level-high': by(player => player.manualLevel, falling),
  'level-low': by(player => player.manualLevel, rising),
  'matches-high': by(matches, falling),
  'matches-low': by(matches, rising),
  from: by(player => p2CountryName(player.countryFrom) || null, compareText),
  lives: by(player => p2CountryName(player.countryLivesIn) || null, compareText),
  'born-old': by(player => player.yearBorn, rising),
  'born-young': by(player => player.yearBorn, falling),
};

/**
 * The id settles equal names, so the order does not depend on how the players are stored.
 */
const byName = (a: PlayerRecord, b: PlayerRecord) =>
  compareText(a.displayName, b.displayName) || compareText(a.id, b.id);

/** Sorts in place. */
export const p2SortPlayers = (players: PlayerRecord[], sort: RosterSort, counts: MatchCounts): PlayerRecord[] =>
  players.sort((a, b) => ORDERS[sort](a, b, counts) || byName(a, b));

const found = (players: PlayerRecord[], query: string) =>
  players
    .map(player => ({ player, rank: p2SearchRank(player, query) }))
    .filter(({ rank }) => rank !== NO_MATCH)
    .sort((a, b) => a.rank - b.rank || byName(a.player, b.player))
    .map(({ player }) => player);

/**
 * Applied before the filters, so asking for archived players does not bring back those hidden on
 * this device.
 */
export const playersOnDevice = (): PlayerRecord[] => state.players.filter(player => player.hiddenOnDevice !== true);

export interface RosterData {
  rows: PlayerRecord[];
  counts: MatchCounts;
  filters: RosterFilters;
  query: string;
}

/** A search ranks for itself; the chosen sort holds without one. */
export function p2RosterData(counts: MatchCounts = deriveMatchCountsByPlayer(state)): RosterData {
  // Must run before the search and the sort are read: it makes sure that both hold usable values,
  // which the `!` on the sort below relies on.
  const filters = p2EnsureUi();
  const query = p2NormText(state.ui.playerSearch);
  // Display names are set before anything is compared, since search and name order both read them.
  // `filter` makes a new array, so sorting in place leaves `state.players` in its own order.
  const passed = playersOnDevice()
    .map(v27ApplyDisplayName)
    .filter(player => p2MatchesFilter(player, filters));
  const rows = query ? found(passed, query) : p2SortPlayers(passed, state.ui.p2RosterSort!, counts);
  return { rows, counts, filters, query };
}
