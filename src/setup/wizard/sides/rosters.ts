/** The two sides that are being set up: who stands on them, how many places each has, and whether they can play. */
import { listOf } from '../../../core/json';
import { nameOf, state } from '../../../data/document';
import type { PlayerId, TurnSlot, UiState } from '../../../data/records';
import { hfEnsure } from '../../../domain/match/start/setup-choices';
import { draftedPlayers } from '../../../domain/players/drafts';
import { eligiblePlayers, t641Eligible } from '../../../domain/players/roster';
import { hfOrder } from '../../../domain/sides/order';
import { clamped } from '../state';

declare module '../../../data/records' {
  interface UiState {
    t641TeamNames?: string[];
    ui654TeamSizes?: number[];
    /** For each side: its size was set by hand. */
    ui6521TeamSizeTouched?: boolean[];
    /** For each side: a size stored by an earlier document has been checked against its roster. */
    ui6521TeamSizeMigrated?: boolean[];
  }
}

export type Rosters = PlayerId[][];
export const SIDES = [0, 1];
export const LONGEST_TEAM_NAME = 60;
const USUAL_SIZE = 2;

const sized = <T>(list: unknown, length: number, fill: T): T[] =>
  listOf(list).length === length ? (list as T[]) : Array<T>(length).fill(fill);

export function t641EnsureUi(): UiState {
  const { ui } = state;
  if (ui.t641X01PlayMode !== 'teams') ui.t641X01PlayMode = 'individual';
  ui.t641TeamSlots = sized(ui.t641TeamSlots, 4, '').map(id => (typeof id === 'string' ? id : ''));
  ui.t641TeamNames = sized(ui.t641TeamNames, 2, '').map(name => String(name ?? '').slice(0, LONGEST_TEAM_NAME));
  ui.t641IncludeGuests = Boolean(ui.t641IncludeGuests);
  return hfEnsure();
}

/** Each place keeps its player when that is an active one, named here for the first time; else it is emptied. */
export function cleanPlaces(lists: Rosters): Rosters {
  const unplaced = new Set(eligiblePlayers(true).map(({ id }) => id));
  return lists.map(list => list.map(id => (unplaced.delete(id) ? id : '')));
}

const gapless = (lists: Rosters): Rosters => lists.map(list => list.filter(Boolean));

export const pairsOf = (slots: readonly PlayerId[]): Rosters => [slots.slice(0, 2), slots.slice(2)];

/** The sides as every screen and every start reads them, in new lists. */
export function hfRosters(): Rosters {
  const { hfTeamRosters: stored = [], t641TeamSlots: slots = [] } = t641EnsureUi();
  const fromSlots = !stored.every(side => side.length) && slots.every(Boolean);
  return gapless(cleanPlaces(fromSlots ? pairsOf(slots) : stored));
}

draftedPlayers.push(() => hfRosters().flat());

export function storeRosters(rosters: Rosters): void {
  // The four slots of an earlier document would stand in again as soon as a side is emptied.
  Object.assign(state.ui, { hfTeamRosters: gapless(rosters), t641TeamSlots: ['', '', '', ''] });
}

export const teamName = (side: number): string => t641EnsureUi().t641TeamNames![side]?.trim() ?? '';

/** One player is always left for the other side. */
export const ui6520TeamMax = (): number => Math.max(1, t641Eligible(t641EnsureUi().t641IncludeGuests).length - 1);

function flags(name: 'ui6521TeamSizeTouched' | 'ui6521TeamSizeMigrated'): boolean[] {
  state.ui[name] = sized(state.ui[name], 2, false);
  return state.ui[name];
}
export const ui6521TeamTouched = (): boolean[] => flags('ui6521TeamSizeTouched');

/** The stored list itself. */
export function ui654EnsureSizes(): number[] {
  const most = ui6520TeamMax();
  const { ui } = state;
  const placed = ui.hfTeamRosters!.map(side => side.length);
  const sizes = listOf(ui.ui654TeamSizes).length === 2 ? ui.ui654TeamSizes! : [...placed];
  const [touched, migrated] = [ui6521TeamTouched(), flags('ui6521TeamSizeMigrated')];
  for (const [side, count] of placed.entries()) {
    const followsRoster = !migrated[side] && !touched[side] && count > 0;
    const wanted = followsRoster ? count : Number(sizes[side]) || USUAL_SIZE;
    sizes[side] = clamped(Math.max(wanted, count), 1, most);
    migrated[side] = true;
  }
  ui.ui654TeamSizes = sizes;
  return sizes;
}

const players = (count: number) => (count === 1 ? 'Player' : 'Players');

function sideIssues(roster: readonly PlayerId[], size: number | undefined, team: string): (string | false)[] {
  const missing = (size || 1) - roster.length;
  const guests = state.players.filter(player => player.playerType === 'guest' && roster.includes(player.id));
  return [
    size !== undefined && size < 1 && `${team} needs at least 1 Player`,
    missing > 0 && `${team} needs ${missing} ${players(missing)}`,
    guests.length > 0 &&
      !state.ui.t641IncludeGuests &&
      `${team} holds a Guest; include Guests or choose another Player`,
    missing < 0 && `${team} has ${-missing} ${players(-missing)} too many`,
  ];
}

function issues(rosters: Rosters, sizes: readonly number[]): string[] {
  const placed = rosters.flat();
  return [
    ...SIDES.flatMap(side => sideIssues(rosters[side] ?? [], sizes[side], `Team ${side + 1}`)),
    new Set(placed).size < placed.length && 'A Player can only be assigned once',
  ].filter(issue => issue !== false);
}

export function ui6520TeamValidation(rosters = hfRosters(), sizes: readonly number[] = ui654EnsureSizes()): string {
  const lineUp = (side: number) => `Team ${side + 1}: ${rosters[side]?.map(nameOf).join(', ') || 'None'}`;
  const found = issues(rosters, sizes);
  return (found.length ? found : ['Ready', ...SIDES.map(lineUp)]).join(' · ');
}

export const hfTeamValid = (): boolean => issues(hfRosters(), ui654EnsureSizes()).length === 0;

/** Who throws after whom until everything repeats. */
export const firstCycle = (): TurnSlot[] =>
  hfOrder({
    sides: hfRosters().map((playerIds, side) => ({
      id: `team-${side}`,
      playerIds,
      displayName: null,
      competitionEntryId: null,
    })),
  });
