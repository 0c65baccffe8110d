/** The two sides of a draft: built from the picked players, and changed by moving them. */
import type { PlayerId, TurnSlot } from '../../data/records';
import { distinctPlayerIds } from '../../domain/players/participants';
import { ui653MoveBy } from '../../domain/sides/move';
import { hfOrder } from '../../domain/sides/order';
import {
  type DraftTeam,
  m14ChangeSetupDraft,
  m14EnsureSetupDraft,
  m14UpdateSetupDraft,
  redraw,
  type SetupDraft,
  type SideKey,
  type TeamsOrder,
} from './draft';
import { selectedIds } from './players';

/**
 * The position in this list ties a side to its key: index 0 is A and index 1 is B. Code that takes
 * a `teamIndex` relies on that order.
 */
const KEYS: readonly SideKey[] = ['A', 'B'];
export const LONGEST_TEAM_NAME = 70;

export const teamName = (team: DraftTeam, index: number): string => team.displayName || `Team ${KEYS[index]}`;

/**
 * Expects at most two rosters, since there is no key for a third. Names start empty, so `teamName`
 * shows `Team A` and `Team B`.
 */
const newTeams = (rosters: readonly PlayerId[][]): DraftTeam[] =>
  rosters.map((playerIds, index) => ({ key: KEYS[index]!, displayName: '', playerIds }));

const BALANCE = 'balance-by-count';
type Strategy = (ids: readonly PlayerId[]) => DraftTeam[];

export const M14_TEAM_BUILD_STRATEGIES: Readonly<Record<string, Strategy>> = Object.freeze({
  // Deals the players out in turn by their place: `c`, `a`, `b` gives A `c` and `b`, and B `a`.
  // The sides differ by one player at most; a single player leaves B empty.
  [BALANCE]: ids => newTeams([0, 1].map(side => ids.filter((_id, place) => place % 2 === side))),
});

export function m14BuildTeams(playerIds: readonly PlayerId[], strategy: string = BALANCE): DraftTeam[] {
  if (!Object.hasOwn(M14_TEAM_BUILD_STRATEGIES, strategy)) throw new Error(`Unknown Team build strategy: ${strategy}`);
  // Duplicates go before the dealing, because a repeated id would shift the places after it and
  // could land on both sides.
  return M14_TEAM_BUILD_STRATEGIES[strategy]!(distinctPlayerIds(playerIds));
}

export const m14BalancedTeams = (playerIds: readonly PlayerId[]): DraftTeam[] => m14BuildTeams(playerIds, BALANCE);

/** Whether a list holds each of the picked players once, and nobody else. */
export const holdsEach = (selected: readonly PlayerId[], list: readonly PlayerId[]): boolean =>
  list.length === selected.length && selected.every(id => list.includes(id));

/** Two sides, nobody on both, nobody left out. */
const coverSelection = (teams: readonly DraftTeam[], selected: readonly PlayerId[]): boolean =>
  teams.length === 2 &&
  teams.every(team => team.playerIds.length > 0) &&
  holdsEach(
    selected,
    teams.flatMap(team => team.playerIds),
  );

/**
 * An order not yet set is an empty list, which has no `kind`, so the `in` test must come before
 * the property is read.
 */
const isTeamsOrder = (order: SetupDraft['turnOrder']): order is TeamsOrder =>
  'kind' in order && order.kind === 'teams' && order.model === 'ordered-sides';

/** The side that begins, or undefined while that is not settled. */
export const startingKeyOf = ({ turnOrder }: SetupDraft): SideKey | undefined =>
  isTeamsOrder(turnOrder) ? KEYS.find(key => key === turnOrder.startingSideKey) : undefined;

const orderFrom = (startingSideKey: SideKey): TeamsOrder => ({
  kind: 'teams',
  model: 'ordered-sides',
  startingSideKey,
});

/**
 * Computes the sides without storing them. Existing teams stay if they still cover the selection;
 * otherwise they are rebuilt, which also drops their names. The starting side is kept if it is
 * settled, and is A if not.
 */
export function withTeams(draft: SetupDraft): SetupDraft {
  const selected = selectedIds(draft);
  return {
    ...draft,
    teams: coverSelection(draft.teams, selected) ? draft.teams : m14BalancedTeams(selected),
    turnOrder: orderFrom(startingKeyOf(draft) ?? KEYS[0]!),
  };
}

const BREAKS = /[\0\r\n]/g;
/**
 * Trims twice because cutting at 70 can leave a space at the end. Line breaks are removed, not
 * replaced, so two lines run together.
 */
const cleanName = (name: unknown) =>
  String(name ?? '')
    .replace(BREAKS, '')
    .trim()
    .slice(0, LONGEST_TEAM_NAME)
    .trim();

/**
 * The key comes from the position, whatever key was passed in, so callers must keep the sides in
 * their order.
 */
const cleanTeam = ({ displayName, playerIds }: DraftTeam, index: number): DraftTeam => ({
  key: KEYS[index]!,
  displayName: cleanName(displayName),
  playerIds: distinctPlayerIds(playerIds),
});

function writeTeams(teams: readonly DraftTeam[]): boolean {
  const draft = m14EnsureSetupDraft();
  const clean = teams.map(cleanTeam);
  // Tests the cleaned teams before any write, so a refused call leaves the draft as it was.
  // Duplicates within one side are already gone, but a player on both sides is still refused.
  if (draft.mode !== 'teams' || !coverSelection(clean, selectedIds(draft))) return false;
  m14UpdateSetupDraft('teams', clean);
  // Stored along with the teams so that saved sides come with a starting side. The earlier choice
  // survives, as `draft` was read before the writes.
  m14UpdateSetupDraft('turnOrder', orderFrom(startingKeyOf(draft) ?? KEYS[0]!));
  return true;
}

function m14SetDraftTeams(teams: readonly DraftTeam[]): boolean {
  if (!writeTeams(teams)) return false;
  redraw();
  return true;
}

/**
 * Lets the moves below work before any teams are stored: they start from the balanced sides, and
 * the first accepted change saves them.
 */
const currentTeams = () => withTeams(m14EnsureSetupDraft()).teams;

export function m14MoveTeamMember(teamIndex: number, playerId: PlayerId, step: number): boolean {
  const teams = currentTeams();
  // Also covers an index without a team, where the optional chain gives undefined.
  if (!teams[teamIndex]?.playerIds.includes(playerId)) return false;
  // Only the direction of `step` counts: 3 becomes 1 and -2 becomes -1, so a player moves one
  // place at a time.
  return m14SetDraftTeams(
    teams.map((team, index) =>
      index === teamIndex ? { ...team, playerIds: ui653MoveBy(team.playerIds, playerId, Math.sign(step)) } : team,
    ),
  );
}

/** The last member of a side stays. */
export function m14MovePlayerToOtherTeam(teamIndex: number, playerId: PlayerId): boolean {
  const teams = currentTeams();
  const from = teams[teamIndex];
  // A side with one member gives nobody away, since an empty side would fail `coverSelection`.
  if (!from?.playerIds.includes(playerId) || from.playerIds.length < 2) return false;
  const others = (team: DraftTeam) => team.playerIds.filter(id => id !== playerId);
  // With two sides, the team that is not `from` is the target, and the player joins at its end:
  // from A `c`, `b` and B `a`, moving `b` gives A `c` and B `a`, `b`.
  return m14SetDraftTeams(
    teams.map(team => ({ ...team, playerIds: team === from ? others(team) : [...team.playerIds, playerId] })),
  );
}

/** Brings a player to the side with this key; true when he was on the other one. */
export function m14MovePlayerToTeam(playerId: PlayerId, sideKey: string): boolean {
  const teams = currentTeams();
  const from = teams.findIndex(team => team.playerIds.includes(playerId));
  const known = teams.some(team => team.key === sideKey);
  // The index test must come before `teams[from]` is read, since `findIndex` gives -1 for a player
  // on neither side.
  return known && from >= 0 && teams[from]!.key !== sideKey && m14MovePlayerToOtherTeam(from, playerId);
}

/** Takes a name as it is typed; nothing is drawn. */
export function writeTeamName(teamIndex: number, name: string): boolean {
  const teams = currentTeams();
  if (!teams[teamIndex]) return false;
  // Passes through `writeTeams`, so the stored name is cleaned: a trailing space just typed is not
  // in the draft.
  return writeTeams(teams.map((team, index) => (index === teamIndex ? { ...team, displayName: name } : team)));
}

export function m14SetTeamName(teamIndex: number, name: string): boolean {
  if (!writeTeamName(teamIndex, name)) return false;
  redraw();
  return true;
}

export function m14SetStartingSide(sideKey: string): boolean {
  const draft = m14EnsureSetupDraft();
  const key = KEYS.find(known => known === sideKey);
  if (draft.mode !== 'teams' || !key) return false;
  // Choosing the side that already starts succeeds without a write or a redraw.
  if (startingKeyOf(draft) !== key) {
    m14ChangeSetupDraft('turnOrder', orderFrom(key));
    redraw();
  }
  return true;
}

/** Builds the sides anew from the picked players; names and the starting side stay. */
export function m14BalanceTeams(strategy: string = BALANCE): boolean {
  const draft = m14EnsureSetupDraft();
  if (draft.mode !== 'teams') return false;
  // Names are collected by key before the rebuild, because new teams start with empty ones.
  const names = new Map(draft.teams.map(team => [team.key, team.displayName]));
  // Returns false and keeps the old sides when the result does not cover the selection, as with a
  // single player, where B would be empty.
  return m14SetDraftTeams(
    m14BuildTeams(draft.players, strategy).map(team => ({ ...team, displayName: names.get(team.key) ?? '' })),
  );
}

/** Who throws when: the same order that the match will have. */
export function m14TeamOrderEntries(teams: readonly DraftTeam[], startingKey: string = 'A'): TurnSlot[] {
  if (teams.length !== 2) return [];
  // An unknown key falls back to the first team, so there is always a side to begin.
  const first = teams.find(team => team.key === startingKey) ?? teams[0]!;
  // Puts the starting side first and the other after it: with the key `B`, the sides go in as B,
  // A. Ids are copied, so the order built from them does not share the draft's lists.
  const sides = [first, ...teams.filter(team => team !== first)].map(({ key, playerIds }) => ({
    id: `m14-draft-side-${key}`,
    playerIds: [...playerIds],
    displayName: null,
    competitionEntryId: null,
  }));
  return hfOrder({ sides });
}
