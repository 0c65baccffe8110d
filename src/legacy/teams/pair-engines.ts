/** The checks of team engines as they were while an order had four turns. Only harnesses and the console call them. */
import { isRecord, listOf } from '../../core/json';
import type { MatchRecord } from '../../data/records';
import { check, checkSharedPlay, checkThrowers, checkX01Engine } from '../../domain/sides/engine-records';
import { t65IsExpandedTeam, t65SideOf, t641IsTeamX01 } from '../../domain/sides/sides';

const TURNS = 4;

/**
 * Null and undefined both pass as no side yet. Otherwise the side found is itself the answer, so
 * callers may test it for truth but not compare it with true.
 */
const isSideOrNull = (match: MatchRecord, sideId: unknown) => (sideId ?? null) === null || t65SideOf(match, sideId);

/**
 * A missing decider passes. A present one is checked from the outside in: with only type 'bull' it
 * already fails for want of a representatives array, before throwers or events are read.
 */
function checkDecider(match: MatchRecord, decider: unknown): void {
  if ((decider ?? null) === null) return;
  check(isRecord(decider) && decider.type === 'bull', 'Team X01 decider is malformed.');
  check(Array.isArray(decider.representatives), 'Team X01 decider is malformed.');
  checkThrowers(match, decider.representatives, 'Team X01 decider representative is invalid.');
  checkThrowers(match, decider.events, 'Team X01 decider event is invalid.');
  check(isSideOrNull(match, decider.winnerSideId), 'Team X01 decider winnerSideId is invalid.');
}

/**
 * True also comes back for a match that is not team X01 or has no engine yet, so it means no
 * objection rather than a finished check. Objections are thrown.
 */
export function validateFourTurnX01(match: MatchRecord): true {
  const { engine } = match;
  if (!t641IsTeamX01(match) || !engine) return true;
  checkX01Engine(match, engine, TURNS, 'Team X01 turnOrder must contain four human turns.');
  checkDecider(match, engine.decider);
  // Finished legs keep their own decider and winner. A side wins a team leg, so a player's
  // winnerId must stay empty.
  for (const leg of match.legs ?? []) {
    check((leg.winnerId ?? null) === null, 'Team X01 leg winnerId must be null.');
    check(isSideOrNull(match, leg.winnerSideId), 'Team X01 leg winnerSideId is invalid.');
    checkDecider(match, leg.decider);
  }
  return true;
}

export function validateFourTurnGame(match: MatchRecord): true {
  const { engine } = match;
  if (!t65IsExpandedTeam(match) || !engine) return true;
  check(engine.teamMode === true, 'Team game engine must declare teamMode true.');
  // Length comes before the throwers, so an order of six turns is refused for its size even when
  // all six are valid.
  check(listOf(engine.turnOrder).length === TURNS, 'Team game engine requires four human turn-order entries.');
  checkThrowers(match, engine.turnOrder, 'Team engine turn order contains an invalid Side/Player reference.');
  checkSharedPlay(match, engine);
  return true;
}
