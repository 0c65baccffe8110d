/** How sides and team matches are made, and what a sound one looks like. */
import { uid } from '../../core/clock';
import { clone, isRecord, type JsonRecord } from '../../core/json';
import { state } from '../../data/document';
import type { Id, MatchRecord, MatchSide, PlayerId, PlayerRecord } from '../../data/records';
import { makeMatch } from '../match/record';
import { isPlayerEligibleForNewEvent, stableString } from '../players/record';
import { type Contested, isTeamPlay, sideMembers } from './sides';

/**
 * Length is counted in UTF-16 units, so a character outside the basic plane, such as an emoji,
 * takes two. A name of exactly 70 passes.
 */
const LONGEST_NAME = 70;

/** A side's name as it is kept: null when there is none. */
export function t64SafeSideName(value: unknown): string | null {
  // Null and undefined become '' and so end as null on the next line; any other value is turned
  // into text, so the number 7 becomes '7'.
  const name = String(value ?? '');
  if (!name.trim()) return null;
  // A padded name is refused, not trimmed, so what is returned is exactly what was given: ' Reds'
  // throws, while '   ' has already left as null.
  if (name !== name.trim() || name.length > LONGEST_NAME || ['\0', '\r', '\n'].some(sign => name.includes(sign))) {
    throw new Error('MatchSide displayName must be null or a trimmed safe string up to 70 characters.');
  }
  return name;
}

/**
 * Stricter than the name: nothing is converted, so the number 5 throws, and only '' itself counts
 * as none, so '  ' throws too. The string goes back as it came.
 */
export function t64CompetitionEntryId(value: unknown): Id | null {
  if (value === null || value === undefined || value === '') return null;
  if (typeof value !== 'string' || !value.trim()) {
    throw new Error('MatchSide competitionEntryId must be null or a stable string.');
  }
  return value;
}

function checkSides(sides: readonly unknown[], players: readonly PlayerRecord[]): void {
  const known = new Set<unknown>(players.map(player => player.id));
  // Both sets outlive a single side, so a repeated player is caught inside one side as well as
  // between the two.
  const seenSides = new Set<unknown>();
  const seenPlayers = new Set<unknown>();
  for (const side of sides) {
    if (!isRecord(side) || !stableString(side.id) || seenSides.has(side.id)) {
      throw new Error('MatchSide IDs must be stable and unique.');
    }
    seenSides.add(side.id);
    const members = side.playerIds;
    if (!Array.isArray(members) || !members.length) {
      throw new Error('Each MatchSide requires at least one real Player.');
    }
    for (const id of members) {
      if (!known.has(id)) throw new Error(`MatchSide references unknown Player ${id}.`);
      if (seenPlayers.has(id)) throw new Error(`Player ${id} appears on more than one MatchSide.`);
      seenPlayers.add(id);
    }
    // Called only for what they throw. The results are dropped, and the side is not changed.
    t64SafeSideName(side.displayName);
    t64CompetitionEntryId(side.competitionEntryId);
  }
}

/** What holds for a team record whatever the size of its sides. */
export function checkTeamRecord(record: Contested, sides: readonly MatchSide[]): void {
  const { playerIds, winnerId, winnerSideId } = record;
  const members = sideMembers(sides);
  // The lengths have to be compared as well: members p1, p2 would pass every() against p1, p2, p3.
  // Order counts, so the same players in another order are refused.
  const projected =
    Array.isArray(playerIds) &&
    playerIds.length === members.length &&
    members.every((id, position) => id === playerIds[position]);
  if (!projected) {
    throw new Error('Team match.playerIds must exactly equal the ordered MatchSide human participant projection.');
  }
  // Undefined passes like null, but '' throws. A team's win is held in winnerSideId, which may
  // stay empty until there is one.
  if ((winnerId ?? null) !== null) throw new Error('Team Match winnerId must be null.');
  if ((winnerSideId ?? null) !== null && !sides.some(side => side.id === winnerSideId)) {
    throw new Error('Team Match winnerSideId must reference a participating MatchSide.');
  }
}

/** Throws the first thing that is wrong with a team record's sides; individual records always pass. */
export function validateMatchSides(record: Contested, players: readonly PlayerRecord[] = state.players): true {
  if (!isTeamPlay(record)) return true;
  const { sides } = record;
  if (!Array.isArray(sides) || sides.length !== 2) {
    throw new Error('A competitive Team match requires exactly two MatchSides.');
  }
  // The shape of each side has to be settled first, because checkTeamRecord reads the members out
  // of sides that it takes to be well formed.
  checkSides(sides, players);
  checkTeamRecord(record, sides);
  return true;
}

/**
 * Every field may be left out here, but createMatchSide throws without members. It makes a missing
 * id itself and keeps a missing name or entry as null.
 */
export interface SideInput {
  id?: Id;
  playerIds?: readonly PlayerId[];
  displayName?: string | null;
  competitionEntryId?: Id | null;
}

export interface SideOptions {
  /** The live roster unless given. */
  players?: readonly PlayerRecord[];
  /**
   * Lifts the test of eligibility only; an id that is not on the roster still throws.
   */
  allowArchived?: boolean;
  /**
   * The index, 0 or 1 for a sound pair, is supplied by createTeamMatchSides. A side made on its
   * own passes the prefix alone.
   */
  idFactory?: (prefix: string, index?: number) => Id;
}

/**
 * The default also applies when players is present but undefined, so callers can hand on their own
 * optional roster without checking it.
 */
function checkEligible(ids: readonly PlayerId[], { players = state.players, allowArchived }: SideOptions): void {
  for (const id of ids) {
    const player = players.find(known => known.id === id);
    if (!player) throw new Error(`Unknown Player ${id}.`);
    if (!allowArchived && !isPlayerEligibleForNewEvent(player, { includeGuests: true })) {
      throw new Error(`Player ${id} is not eligible for a new Team Match.`);
    }
  }
}

export function createMatchSide(input: SideInput, options: SideOptions = {}): MatchSide {
  // Copied, so that a later change to the caller's list does not reach the side.
  const playerIds = Array.isArray(input.playerIds) ? [...input.playerIds] : [];
  if (!playerIds.length) throw new Error('Each MatchSide requires at least one real Player.');
  // With p1 listed twice the set holds 1 and the list 2, so it throws. A player shared by two
  // sides cannot be seen from here and is left to validateMatchSides.
  if (new Set(playerIds).size < playerIds.length) {
    throw new Error('A Player cannot appear twice inside one MatchSide.');
  }
  checkEligible(playerIds, options);
  const side = {
    id: input.id ?? (options.idFactory ?? uid)('side'),
    playerIds,
    displayName: t64SafeSideName(input.displayName),
    competitionEntryId: t64CompetitionEntryId(input.competitionEntryId),
  };
  // An id of '' is not replaced by ??, so it gets this far, as does an empty one from the factory.
  if (!side.id) throw new Error('MatchSide requires a stable generated ID.');
  return side;
}

export type SideAssignment = readonly PlayerId[] | SideInput;

/**
 * Array.isArray by itself does not rule out a readonly array in the other branch, so the guard
 * spells out the type for the choice in createTeamMatchSides.
 */
const isMemberList = (assignment: SideAssignment): assignment is readonly PlayerId[] => Array.isArray(assignment);

/** Two new sides, from lists of members or from what is known of each side. */
export function createTeamMatchSides(
  assignments: readonly SideAssignment[] | undefined,
  options: SideOptions = {},
): MatchSide[] {
  if (!Array.isArray(assignments)) throw new Error('Team assignments must be an array.');
  const { idFactory } = options;
  // The given factory is wrapped to learn the position of its side. Without one the spread adds
  // nothing, and createMatchSide falls back to uid.
  const sides = assignments.map((assignment: SideAssignment, index) =>
    createMatchSide(isMemberList(assignment) ? { playerIds: assignment } : assignment, {
      ...options,
      ...(idFactory && { idFactory: prefix => idFactory(prefix, index) }),
    }),
  );
  // The number of sides is tested only now: three assignments build three sides and then throw.
  validateMatchSides({ playMode: 'teams', sides, playerIds: sideMembers(sides) }, options.players);
  return sides;
}

export interface TeamMatchInput {
  /** Complete sides, each with its id, or what is known of new ones. */
  sides?: readonly SideInput[];
  /**
   * Read only when sides is null or undefined.
   */
  sidePlayerIds?: readonly (readonly PlayerId[])[];
  type?: string;
  stage?: number;
  scoringMode?: boolean | null;
  order?: number;
  bestOf?: number | null;
  outMode?: string;
  extra?: JsonRecord;
}

export interface TeamMatchOptions {
  players?: readonly PlayerRecord[];
  allowArchived?: boolean;
  sideIdFactory?: SideOptions['idFactory'];
}

/**
 * One side without an id sends the whole list to be built, where ids already given are kept. An
 * empty list counts as complete, and is refused later for want of two players.
 */
const isComplete = (sides: unknown): sides is MatchSide[] => Array.isArray(sides) && sides.every(side => side?.id);

/** A new match between two sides, not yet stored anywhere. */
export function createTeamMatchRecord(input: TeamMatchInput, options: TeamMatchOptions = {}): MatchRecord {
  const { players, sideIdFactory: idFactory } = options;
  const sides = isComplete(input.sides)
    ? clone(input.sides)
    : createTeamMatchSides(input.sides ?? input.sidePlayerIds, { players, idFactory });
  // Complete sides have not passed through createMatchSide, so for them this is the first look at
  // whether their members are known and eligible.
  checkEligible(sideMembers(sides), options);
  // The first member of each side stands for it in makeMatch, which takes two players. A third
  // side is not noticed here but by the validation at the end.
  const [a, b] = sides.map(side => side.playerIds?.[0]);
  if (!a || !b) throw new Error('Competitive Team Match creation requires at least two MatchSides.');

  const { stage = 1, type = '501', scoringMode = null, order = 1, bestOf, outMode = 'double', extra } = input;
  // The fields after the spread must stay after it: they replace the two players given to
  // makeMatch with all members, and nothing that extra brings in can override them.
  const match: MatchRecord = {
    ...makeMatch(a, b, stage, type, scoringMode, order, bestOf, outMode, extra),
    playMode: 'teams',
    sides,
    playerIds: sideMembers(sides),
    winnerId: null,
    winnerSideId: null,
    legWins: {},
    legs: [],
    engine: null,
  };
  validateMatchSides(match, players);
  return match;
}
