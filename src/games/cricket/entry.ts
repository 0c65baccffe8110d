/** Entering darts and ending turns. Only the match is changed here; `play.ts` saves, draws and tells. */
import { nowISO, uid } from '../../core/clock';
import type { MatchRecord, NightRecord } from '../../data/records';
import { DARTS_A_TURN, dartHit } from '../../domain/darts';
import { isInPlay } from '../../domain/match/lifecycle';
import { vqFinished } from '../../domain/match/result/placements';
import { saveTurnUndo, saveUndo } from '../../domain/match/taking-back/undo';
import { atBull } from '../../domain/match/throwing/bull-decider';
import {
  isMickey,
  openDarts,
  scorerOf,
  type Target,
  type TargetEvent,
  type Thrower,
  targetEngine,
  throwerOf,
} from './engine';
import { cricketMarks, scoreEvent } from './rules';
import { finishTargetDart, handOnFrom, passTurn } from './turn';
import { completeTacticsByLimit, declareWinner, finishersAfter, roundsUsedUp } from './winning';

const throwerHasPlace = (match: MatchRecord) => vqFinished(match, throwerOf(match).playerId);

/** Whether the leg is being thrown: not over, not paused, and not at the Bull. */
export const takesTurns = (match: MatchRecord): boolean => isInPlay(match) && !atBull(match);

/** Why no dart can be entered now; null when one can. */
export function dartRefusal(match: MatchRecord): 'closed' | 'full' | null {
  if (!takesTurns(match) || throwerHasPlace(match)) return 'closed';
  return openDarts(match) >= DARTS_A_TURN ? 'full' : null;
}

/** Only the darts of the turn in progress can be taken back, so only their snapshots are kept. */
function keepSnapshot(match: MatchRecord): void {
  (openDarts(match) ? saveUndo : saveTurnUndo)(targetEngine(match));
}

type DartFacts = Partial<TargetEvent>;

function newEvent(match: MatchRecord, { playerId, sideId }: Thrower, facts: DartFacts): TargetEvent {
  const { turnNumber } = targetEngine(match);
  return {
    id: uid('event'),
    playerId,
    ...(sideId && { kind: 'dart', sideId, turnNumber }),
    points: 0,
    ...facts,
    dartInTurn: Math.min(DARTS_A_TURN, openDarts(match) + 1),
    timestamp: nowISO(),
  };
}

function finish(night: NightRecord | null, match: MatchRecord): void {
  const { activeIndex } = targetEngine(match);
  const finishers = finishersAfter(match, scorerOf(match));
  for (const id of finishers) if (isInPlay(match)) declareWinner(night, match, id);
  // A place under Finish All ends the turn.
  if (finishers.length && isInPlay(match)) handOnFrom(match, activeIndex);
}

/** For a match that takes a dart (`dartRefusal`). */
export function enterDart(night: NightRecord | null, match: MatchRecord, facts: DartFacts): TargetEvent {
  keepSnapshot(match);
  const engine = targetEngine(match);
  const event = scoreEvent(engine, match, scorerOf(match), newEvent(match, throwerOf(match), facts));
  engine.events.push(event);
  finishTargetDart(night, match);
  if (!event.miss) finish(night, match);
  return event;
}

export const MISS: DartFacts = { miss: true };

export const cricketDart = (target: Target, multiplier: number): DartFacts => ({
  target,
  multiplier: cricketMarks({ target, multiplier }),
});

/** A dart of Tactics or Mickey, with the one target that it counts for. */
export function creditedDart(match: MatchRecord, ring: string, number: string | number, credit: Target | null) {
  const hit = dartHit(ring, number);
  const dart: DartFacts = { ring: hit.ring, number: hit.number, actualValue: hit.value, creditTarget: credit };
  return isMickey(match) ? { kind: 'dart', ...dart } : { ...dart, miss: false };
}

const fillMiss = (facts: DartFacts) => (match: MatchRecord, thrower: Thrower) => {
  const event = newEvent(match, thrower, { kind: 'dart', ...MISS, ...facts });
  targetEngine(match).events.push(event);
  return event;
};
const v6537RecordCricketMiss = fillMiss({});
const v6537RecordMickeyMiss = fillMiss({ marks: 0, overflow: 0 });

/**
 * The darts that were not entered have missed; one snapshot takes them all back. A full turn needs one only where its end
 * is the end of the game, which can be taken back.
 */
function fillTurn(match: MatchRecord): void {
  if (openDarts(match) >= DARTS_A_TURN) {
    if (roundsUsedUp(match, scorerOf(match))) saveUndo(targetEngine(match));
    return;
  }
  keepSnapshot(match);
  const recordMiss = isMickey(match) ? v6537RecordMickeyMiss : v6537RecordCricketMiss;
  for (let thrown = openDarts(match); thrown < DARTS_A_TURN; thrown += 1) {
    recordMiss(match, throwerOf(match));
    finishTargetDart(null, match);
  }
}

/** For a match that takes turns. A stored one may have left a player to throw who has a place: he is passed over. */
export function endTurn(night: NightRecord | null, match: MatchRecord): void {
  if (throwerHasPlace(match)) {
    handOnFrom(match, targetEngine(match).activeIndex);
    return;
  }
  fillTurn(match);
  passTurn(match);
  if (roundsUsedUp(match)) completeTacticsByLimit(night, match);
}
