/** A turn from its first dart to the next thrower, and the end of the game. Nothing here refuses, saves or draws. */
import { nowISO, uid } from '../../core/clock';
import { ops } from '../../core/operations';
import type { CompetitorId, MatchRecord, NightRecord } from '../../data/records';
import { DARTS_A_TURN, dartHit } from '../../domain/darts';
import { isPaused } from '../../domain/match/lifecycle';
import { t65Complete } from '../../domain/match/result/completion';
import { vqFinishAllEnabled, vqFinished } from '../../domain/match/result/placements';
import { atBull, goesToBull } from '../../domain/match/throwing/bull-decider';
import { throwNext } from '../../domain/match/throwing/current-thrower';
import { activeNight } from '../../domain/open-play';
import { t65AdvanceCursor } from '../../domain/sides/cursor';
import { applyOrderAtRound } from '../../domain/sides/pending-order';
import { competitorIds, isTeamPlay } from '../../domain/sides/sides';
import {
  type ChallengeDart,
  type ChallengeEvent,
  challengeEngine,
  openDarts,
  ownerOf,
  standingOf,
  throwerOf,
} from './engine';
import { challengeLimit, challengeRanking, challengeTarget, gameOf } from './rules';

/** Whether the game, or its leg, has been won. */
export const isOver = (match: MatchRecord): boolean => match.status === 'completed' || isPaused(match);

/** Whether turns are no longer played: the game is over, or the Bull decides it. */
export const isStopped = (match: MatchRecord): boolean => isOver(match) || atBull(match);

/** The built-in checks play matches that stand in no night. */
function nightOf(match: MatchRecord): NightRecord | null {
  const night = activeNight();
  return night?.matches.includes(match) ? night : null;
}

function win(match: MatchRecord, winner: CompetitorId): void {
  if (isTeamPlay(match)) t65Complete(match, winner);
  else ops.completeMatch(nightOf(match), match, winner);
}

/** The best first; equals keep their throwing order. */
const byRank = (match: MatchRecord, ids: readonly CompetitorId[]) =>
  [...ids].sort((a, b) => challengeRanking(match, b) - challengeRanking(match, a));

/** Under Finish All: those who have no place yet get theirs by rank, behind those who have. */
function placeTheRest(match: MatchRecord, unplaced: readonly CompetitorId[]): void {
  const { completedOrder } = challengeEngine(match);
  completedOrder.push(...byRank(match, unplaced));
  for (const id of unplaced) standingOf(match, id).finished = true;
  win(match, completedOrder[0]!);
}

/** Ends the game by rank, or sends those who are level to the Bull. */
export function completeChallenge(match: MatchRecord): void {
  const ids = competitorIds(match);
  const unplaced = ids.filter(id => !vqFinished(match, id));
  if (vqFinishAllEnabled(match)) {
    placeTheRest(match, unplaced);
    return;
  }
  const [best] = byRank(match, ids);
  const tied = ids.filter(id => challengeRanking(match, id) === challengeRanking(match, best!));
  match.challengeTies = tied;
  if (!goesToBull(nightOf(match), match, tied)) win(match, best!);
}

/** Where the first player from this place of the order on stands who has not finished. */
function nextUnfinished(match: MatchRecord, from: number): number {
  const { playerIds } = match;
  const places = playerIds.map((_, step) => (from + step) % playerIds.length);
  return places.find(place => !standingOf(match, playerIds[place]).finished)!;
}

function advancePlayer(match: MatchRecord): void {
  const engine = challengeEngine(match);
  const next = nextUnfinished(match, engine.activeIndex + 1);
  const reordered = applyOrderAtRound(match, engine.activeIndex, next);
  engine.activeIndex = reordered ? nextUnfinished(match, 0) : next;
}

/** Hands the turn on, or ends the game when nobody has one left. */
function nextChallengePlayer(match: MatchRecord): void {
  if (isStopped(match)) return;
  if (competitorIds(match).every(id => standingOf(match, id).finished)) {
    completeChallenge(match);
    return;
  }
  if (isTeamPlay(match)) t65AdvanceCursor(match);
  else advancePlayer(match);
  const engine = challengeEngine(match);
  engine.dartsInTurn = 0;
  engine.turnNumber += 1;
}

function throwing(match: MatchRecord) {
  const id = ownerOf(throwerOf(match));
  return { match, id, own: standingOf(match, id), relay: isTeamPlay(match) };
}

function closeTurn(match: MatchRecord): void {
  const game = gameOf(match);
  const thrower = throwing(match);
  const { id, own } = thrower;
  const darts = openDarts(match).slice(-DARTS_A_TURN);
  const target = darts[0]?.target ?? challengeTarget(match);
  own.turns += 1;
  const outcome = game.turnEnd?.({
    ...thrower,
    target,
    darts,
    hits: darts.filter(dart => dart.matched),
    report: fields => void Object.assign(darts.at(-1) ?? {}, fields),
  });
  own.finished ||= game.done?.(own, match) ?? own.turns >= challengeLimit(match);
  const { completedOrder } = challengeEngine(match);
  if (own.finished && !completedOrder.includes(id)) completedOrder.push(id);
  if (outcome?.winner && !isOver(match)) win(match, outcome.winner);
  nextChallengePlayer(match);
}

/**
 * Closes the open turn. A turn of three darts waits to be `confirmed`, by NEXT PLAYER or by a replay, unless it has
 * ended the game or earned a place. False when it waits.
 */
function finishChallengeTurn(match: MatchRecord, confirmed = false): boolean {
  const full = challengeEngine(match).dartsInTurn >= DARTS_A_TURN;
  if (full && !confirmed && !isOver(match) && !vqFinished(match, throwerOf(match).playerId)) return false;
  closeTurn(match);
  return true;
}

/** What every event says of itself; a replayed one keeps its id and its time. */
const stamp = (match: MatchRecord, recorded?: Partial<ChallengeEvent> | null) => ({
  id: recorded?.id ?? uid('challenge'),
  ...throwerOf(match),
  turnNumber: challengeEngine(match).turnNumber,
  timestamp: recorded?.timestamp ?? nowISO(),
});

/** Scores one dart for the thrower, or for the one that a `recorded` dart names. */
export function recordDart(
  match: MatchRecord,
  ring: string,
  number: string | number,
  replay = false,
  recorded?: Partial<ChallengeDart> | null,
): ChallengeDart {
  if (recorded?.playerId) throwNext(match, recorded.playerId);
  const [engine, game, thrower] = [challengeEngine(match), gameOf(match), throwing(match)];
  const dartInTurn = Math.min(DARTS_A_TURN, engine.dartsInTurn + 1);
  const dart: ChallengeDart = {
    kind: 'dart',
    ...stamp(match, recorded),
    dartInTurn,
    target: challengeTarget(match),
    miss: false,
    ...dartHit(ring, number),
    matched: false,
    points: 0,
  };
  const { endsTurn, winner } = game.dart?.({ ...thrower, dart }) ?? {};
  engine.events.push(dart);
  engine.dartsInTurn = dartInTurn;
  thrower.own.darts += 1;
  if (winner) win(match, winner);
  const ended = endsTurn || isOver(match) || dartInTurn === DARTS_A_TURN;
  if (ended && !game.closesOnCommit?.(thrower.relay)) finishChallengeTurn(match, replay);
  return dart;
}

/** Notes in the log that the thrower has ended the turn, and closes it. */
export function recordTurnEnd(match: MatchRecord, recorded?: ChallengeEvent): void {
  challengeEngine(match).events.push({ kind: 'end-turn', ...stamp(match, recorded) });
  closeTurn(match);
}
