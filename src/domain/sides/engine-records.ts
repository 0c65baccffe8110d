/** What must hold for the team data of a document that comes from outside. Each check throws the first fault. */
import { isRecord, type JsonRecord, listOf, recordsIn, type Unchecked } from '../../core/json';
import { STATE_VERSION } from '../../core/root';
import type { EngineRecord, MatchRecord, StateDocument } from '../../data/records';
import { tournamentMatches } from '../tournaments/matches';
import { hfOrder } from './order';
import {
  type Contested,
  getMatchSides,
  getSideForPlayer,
  isTeamPlay,
  t65IsExpandedTeam,
  t65IsTeamTarget,
  t641IsTeamX01,
} from './sides';
import { validateMatchSides } from './validation';

/**
 * Any falsy condition throws. After a normal return the compiler treats the condition as true, so
 * it narrows types for the code that follows.
 */
export function check(holds: unknown, message: string): asserts holds {
  if (!holds) throw new Error(message);
}

/** Every turn, visit or event names a side and one of that side's own members. */
export function checkThrowers(match: MatchRecord, entries: unknown, message: string): void {
  // The side is looked up from the player and then compared with the side named in the entry, so a
  // player listed under the opposing side is refused.
  const isOwn = (entry: unknown) => {
    const side = isRecord(entry) && getSideForPlayer(match, entry.playerId);
    return side && side.id === entry.sideId;
  };
  // Absent entries pass as an empty list, but a value such as 'none' is refused by the
  // Array.isArray test.
  check(Array.isArray(entries ?? []) && listOf(entries).every(isOwn), message);
}

/**
 * The caller must have checked turnOrder as a list first, since its length is read here. With four
 * turns 0 to 3 pass, while 4 and 1.5 do not; an empty order allows no cursor.
 */
function checkCursor({ turnOrder, turnCursor }: EngineRecord, message: string): void {
  check(Number.isInteger(turnCursor) && turnCursor! >= 0 && turnCursor! < turnOrder!.length, message);
}

/**
 * Only own keys count, so a side called 'constructor' doesn't find an inherited property.
 */
const entryOf = (map: unknown, sideId: string): unknown =>
  isRecord(map) && Object.hasOwn(map, sideId) ? map[sideId] : undefined;

/**
 * The caller supplies the expected number of turns and the message for a wrong one; the other
 * rules and messages are the same for every caller.
 */
export function checkX01Engine(match: MatchRecord, engine: EngineRecord, turns: number, wrongLength: string): void {
  check(engine.kind === 'x01' && engine.teamMode === true, 'Team X01 engine must identify the Team X01 path.');
  for (const field of ['remaining', 'opened', 'sideLegWins'] as const) {
    check(isRecord(engine[field]), `Team X01 engine ${field} is invalid.`);
    for (const { id } of getMatchSides(match)) {
      // Only undefined is refused, so 0 and false remain valid entries.
      check(entryOf(engine[field], id) !== undefined, `Team X01 engine ${field} is missing MatchSide ${id}.`);
    }
  }
  // Must come before the two checks below: checkThrowers would let an absent or shortened order
  // pass, and checkCursor reads its length.
  check(listOf(engine.turnOrder).length === turns, wrongLength);
  checkThrowers(match, engine.turnOrder, 'Team X01 turnOrder contains an invalid Side/Player reference.');
  checkCursor(engine, 'Team X01 turnCursor is invalid.');
  checkThrowers(match, engine.visits, 'Team X01 visit contains an invalid human/Side reference.');
}

/** The part that every form of the check for Cricket, Mickey and relays ends with. */
export function checkSharedPlay(match: MatchRecord, engine: EngineRecord): void {
  // Relies on the caller to have checked the turn order already.
  checkCursor(engine, 'Team game engine turn cursor is invalid.');
  checkThrowers(match, engine.events, 'Team game event contains an invalid Side/Player reference.');
  const target = t65IsTeamTarget(match);
  for (const { id } of getMatchSides(match)) {
    if (target) {
      const hasBoard = (entryOf(engine.marks, id) ?? null) !== null;
      // An absent entry turns into NaN and is refused, while 0 points pass.
      const hasPoints = Number.isFinite(Number(entryOf(engine.points, id)));
      check(hasBoard && hasPoints, 'Team target engine is missing Side-owned board state.');
    } else {
      // Anything but null or undefined will do; the routine state itself is not looked into.
      check((entryOf(engine.player, id) ?? null) !== null, 'Team Relay engine is missing Side-owned routine state.');
    }
  }
}

const isStarted = ({ engine }: MatchRecord) => engine !== null && engine !== undefined;

export function t641ValidateTeamX01EngineRecord(match: MatchRecord): true {
  if (t641IsTeamX01(match) && isStarted(match)) {
    // The expected count comes from the sides, not from the stored order: a b against c gives four
    // turns, so a stored order of three is refused.
    const turns = hfOrder(match).length;
    checkX01Engine(match, match.engine!, turns, 'Team X01 turnOrder does not match the Side roster rotation.');
  }
  return true;
}

export function t65ValidateEngineRecord(match: MatchRecord): true {
  if (!t65IsExpandedTeam(match) || !isStarted(match)) return true;
  const engine = match.engine!;
  // A wrong teamMode and a wrong length share one message.
  const fits = engine.teamMode === true && listOf(engine.turnOrder).length === hfOrder(match).length;
  check(fits, 'Team game turn order does not match the Side rosters.');
  checkThrowers(match, engine.turnOrder, 'Team game engine contains an invalid Side/Player turn.');
  checkSharedPlay(match, engine);
  return true;
}

/** The matches of every night, then of every tournament. */
const matchesOf = (document: Unchecked<StateDocument>): MatchRecord[] => [
  ...recordsIn(document.nights).flatMap(night => recordsIn<MatchRecord>(night.matches)),
  ...recordsIn(document.tournaments).flatMap(tournamentMatches),
];
/**
 * Golf games without a playMode of their own are left out of both document checks.
 */
const golfWithMode = (document: Unchecked<StateDocument>): JsonRecord[] =>
  recordsIn(document.golfGames).filter(game => Object.hasOwn(game, 'playMode'));

/**
 * An empty list of sides doesn't count, but a winner's side does even without sides.
 */
const holdsTeamData = ({ playMode, sides, winnerSideId }: Contested) =>
  playMode === 'teams' || listOf(sides).length > 0 || (winnerSideId ?? null) !== null;

/** For a document as it was read: older versions know no sides. */
export function checkTeamVersion(document: Unchecked<StateDocument>): void {
  // Whatever differs from the current version counts as old, an absent version included.
  const old = document.version !== STATE_VERSION;
  check(
    !old || ![...matchesOf(document), ...golfWithMode(document)].some(holdsTeamData),
    'Team Match data requires state.version 11. No Team downgrade is supported.',
  );
}

/** For a document of the current version: sides first, then the engines that refer to them. */
export function checkTeamData(document: StateDocument): void {
  // Separate passes decide which fault is thrown: one in the sides of the last match comes before
  // one in the engine of the first.
  const matches = matchesOf(document);
  for (const match of matches) validateMatchSides(match, document.players);
  for (const game of golfWithMode(document)) {
    check(!isTeamPlay(game), 'Team Golf is not implemented in this v11 foundation.');
  }
  for (const match of matches) t641ValidateTeamX01EngineRecord(match);
  for (const match of matches) t65ValidateEngineRecord(match);
}
