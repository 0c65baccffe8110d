/** The rules of sides as they were while every side had two members. Only harnesses and the console call them. */
import { isRecord, type JsonRecord, listOf } from '../../core/json';
import { state } from '../../data/document';
import type { MatchSide, PlayerRecord } from '../../data/records';
import { check } from '../../domain/sides/engine-records';
import { type Contested, isTeamPlay, isX01 } from '../../domain/sides/sides';
import {
  checkTeamRecord,
  createMatchSide,
  type SideInput,
  type SideOptions,
  t64CompetitionEntryId,
  t64SafeSideName,
} from '../../domain/sides/validation';

export const T64_V6_MEMBERS_PER_SIDE = 2;

/**
 * A number in exactSideCount settles the count alone; null leaves it to minSides and maxSides.
 */
interface TeamPolicy {
  membersPerSide: number;
  exactSideCount: number | null;
  minSides: number;
  maxSides: number;
  allowOneSide: boolean;
}

/**
 * X01 gets exactly two sides, other games two to four. Overrides are spread last and win, even a
 * key that is present with the value undefined.
 */
const t64TeamPolicyForRecord = (record: JsonRecord, overrides: Partial<TeamPolicy> = {}): TeamPolicy => ({
  membersPerSide: T64_V6_MEMBERS_PER_SIDE,
  exactSideCount: isX01(record) ? 2 : null,
  minSides: 2,
  maxSides: isX01(record) ? 2 : 4,
  allowOneSide: false,
  ...overrides,
});

const isText = (value: unknown): value is string => typeof value === 'string' && value.trim() !== '';

const wrongMembers = (count: number) => `Every v6 Team MatchSide requires exactly ${count} Players.`;

/**
 * With an exact count the range and allowOneSide are not consulted. Three sides of cricket pass
 * the range 2–4, while three sides of 501 stop at the exact count of 2.
 */
function checkCount(count: number, { exactSideCount, allowOneSide, minSides, maxSides }: TeamPolicy): void {
  if (exactSideCount !== null) {
    check(count === exactSideCount, `This Team Match requires exactly ${exactSideCount} MatchSides.`);
    return;
  }
  // allowOneSide only lifts this objection. A single side still has to meet minSides on the next
  // line, so admitting one takes minSides 1 as well, and a null exactSideCount for X01.
  check(count !== 1 || allowOneSide, 'One-side Team activity is not enabled for this game policy.');
  check(count >= minSides && count <= maxSides, `Team MatchSide count must be ${minSides}–${maxSides}.`);
}

type KnownPlayers = readonly PlayerRecord[] | ReadonlyMap<string, PlayerRecord>;

function checkSides(sides: readonly unknown[], players: KnownPlayers, membersPerSide: number): void {
  // Reduces either form to a set of IDs. For a Map its keys are trusted as the IDs and the player
  // records are not opened.
  const known = new Set(players instanceof Map ? players.keys() : [...players.values()].map(player => player.id));
  const sideIds = new Set<string>();
  // Holds the members of the sides already passed, never those of the side being checked.
  const others = new Set<unknown>();
  for (const side of sides) {
    check(isRecord(side), 'MatchSide must be an object.');
    // The keys must exist on the side itself although their values may be null; a side that leaves
    // one out is refused.
    check(
      Object.hasOwn(side, 'displayName') && Object.hasOwn(side, 'competitionEntryId'),
      'MatchSide must contain displayName and competitionEntryId fields (nullable).',
    );
    check(isText(side.id), 'MatchSide requires a stable ID.');
    check(!sideIds.has(side.id), `Duplicate MatchSide ID ${side.id}.`);
    sideIds.add(side.id);
    const members = listOf(side.playerIds);
    check(members.length === membersPerSide, wrongMembers(membersPerSide));
    for (const [place, id] of members.entries()) {
      check(isText(id) && known.has(id), `MatchSide references unknown Player ${id}.`);
      // indexOf finds the first place of an ID. For members a, a the second stands at place 1 but
      // is found at 0, so it is a duplicate.
      check(members.indexOf(id) === place, `MatchSide ${side.id} contains duplicate Player ${id}.`);
      check(!others.has(id), `Player ${id} appears on more than one MatchSide.`);
    }
    // Added once the side is through. After a, b has passed, a side b, c fails at b because b is
    // already in the set.
    for (const id of members) others.add(id);
    t64SafeSideName(side.displayName);
    t64CompetitionEntryId(side.competitionEntryId);
  }
}

/**
 * Returns true or throws the first objection. The default players are read from the state at the
 * call. A record that is not team play must have neither sides nor a winnerSideId, and the
 * overrides play no part in it.
 */
export function validatePairSides(
  record: Contested,
  players: KnownPlayers = state.players,
  overrides?: Partial<TeamPolicy>,
): true {
  const sides = listOf<MatchSide>(record.sides);
  if (!isTeamPlay(record)) {
    check(!sides.length, 'Individual Match cannot contain Team MatchSides.');
    check((record.winnerSideId ?? null) === null, 'Individual Match cannot contain winnerSideId.');
    return true;
  }
  const policy = t64TeamPolicyForRecord(record, overrides);
  check(sides.length, 'Team Match requires MatchSides.');
  checkCount(sides.length, policy);
  checkSides(sides, players, policy.membersPerSide);
  // Comes last, when the sides have known, distinct members and unique IDs.
  checkTeamRecord(record, sides);
  return true;
}

/**
 * Counts the members before createMatchSide runs, so a wrong number is reported in the words
 * validatePairSides uses. The ID is checked afterwards, since it may have been generated there.
 */
export function createPairSide(input: SideInput, options?: SideOptions): MatchSide {
  check(listOf(input.playerIds).length === T64_V6_MEMBERS_PER_SIDE, wrongMembers(T64_V6_MEMBERS_PER_SIDE));
  const side = createMatchSide(input, options);
  check(isText(side.id), 'MatchSide requires a stable generated ID.');
  return side;
}
