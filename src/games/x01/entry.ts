/** What a scorer enters: a visit total, a bust, single darts, a checkout. Only the match is changed here. */

import { nowISO, uid } from '../../core/clock';
import type { MatchRecord, NightRecord } from '../../data/records';
import { dartHit } from '../../domain/darts';
import { x01RoundLimit } from '../../domain/games/labels/x01';
import { isInPlay } from '../../domain/match/lifecycle';
import { vqFinished } from '../../domain/match/result/placements';
import { saveTurnUndo, saveUndo } from '../../domain/match/taking-back/undo';
import { t641IsTeamX01 } from '../../domain/sides/sides';
import { armDecider, deciderPending } from './decider';
import { clearTurn, type X01Dart, type X01Engine, type X01Visit, x01Engine } from './engine';
import { checkoutOf, recordVisit, type VisitFacts, x01LegVisitCount } from './history/visits';
import { winX01Leg } from './leg';
import { vq46AutoOpen } from './opening';
import { validateVisit, validFinishSegment, x01InQualifies, x01OutQualifies, x01Preview } from './rules';
import { passTurn, scorerOf, type Thrower, throwerOf } from './turn';

export type Refusal = 'damaged' | 'decider' | 'closed' | 'full' | 'impossible';

/** Legs can be recorded: they are a list, or there are none yet. */
export function x01HistoryReady(match: MatchRecord): boolean {
  match.legs ??= [];
  return Array.isArray(match.legs);
}

/** A side that has thrown all its rounds waits for the other. */
const roundsUsedUp = (match: MatchRecord) => {
  const limit = t641IsTeamX01(match) ? x01RoundLimit(match) : 0;
  return limit > 0 && x01LegVisitCount(match, scorerOf(throwerOf(match))) >= limit;
};

function refusal(match: MatchRecord): Refusal | null {
  if (!x01HistoryReady(match)) return 'damaged';
  if (match.engine && deciderPending(match)) return 'decider';
  const closed = !isInPlay(match) || vqFinished(match, throwerOf(match).playerId) || roundsUsedUp(match);
  return closed ? 'closed' : null;
}

export const visitRefusal = (match: MatchRecord, total: unknown): Refusal | null =>
  refusal(match) ?? (validateVisit(total) ? null : 'impossible');

export function dartRefusal(match: MatchRecord): Refusal | null {
  const refused = refusal(match);
  if (refused) return refused;
  if (match.inputMode !== 'dart') return 'closed';
  return x01Engine(match).currentDarts.length < 3 ? null : 'full';
}

/** Players who have used up their rounds stay where they are; sides move on, and send whoever is next to the Bull. */
export function endTurn(match: MatchRecord): void {
  // Play has gone on since the leg before was won.
  match.finishUndo = null;
  if (t641IsTeamX01(match)) {
    passTurn(match);
    // A side whose member was made the thrower out of turn has used up its rounds first.
    if (!armDecider(match) && roundsUsedUp(match)) passTurn(match);
  } else if (!armDecider(match)) passTurn(match);
}

/** A total for whoever throws. One that checks out waits until the number of its darts is known. */
export function enterVisit(match: MatchRecord, total: number): X01Visit | 'finish' {
  const engine = x01Engine(match);
  const thrower = throwerOf(match);
  const remainingBefore = engine.remaining[scorerOf(thrower)]!;
  const { bust, finish } = x01Preview(remainingBefore, total, match.outMode);
  if (finish) {
    engine.pendingFinish = { ...thrower, score: total, startRemaining: remainingBefore };
    return 'finish';
  }
  return enterTurn(match, thrower, { score: total, bust, darts: 3, remainingBefore });
}

/** The typed total, or 0, as a bust. */
export function enterBust(match: MatchRecord): X01Visit {
  const engine = x01Engine(match);
  const thrower = throwerOf(match);
  const remainingBefore = engine.remaining[scorerOf(thrower)]!;
  return enterTurn(match, thrower, { score: Number(engine.input) || 0, bust: true, darts: 3, remainingBefore });
}

function enterTurn(match: MatchRecord, thrower: Thrower, facts: VisitFacts): X01Visit {
  const engine = x01Engine(match);
  engine.pendingFinish = null;
  saveTurnUndo(engine);
  const visit = recordVisit(match, thrower, facts);
  engine.input = '';
  endTurn(match);
  return visit;
}

function checkOut(
  night: NightRecord | null,
  match: MatchRecord,
  thrower: Thrower,
  facts: Omit<VisitFacts, 'bust'>,
  segment: string,
): X01Visit {
  const visit = recordVisit(match, thrower, { ...facts, bust: false, ...checkoutOf(facts.remainingBefore, segment) });
  winX01Leg(night, match, scorerOf(thrower));
  return visit;
}

/** The total that waits, with its number of darts, wins the leg. False when it cannot. */
export function enterFinish(
  night: NightRecord | null,
  match: MatchRecord,
  segment: string,
  darts: number,
): X01Visit | false {
  const engine = x01Engine(match);
  const pending = engine.pendingFinish;
  if (!x01HistoryReady(match) || !isInPlay(match) || !pending || !validFinishSegment(match, segment)) return false;
  engine.pendingFinish = null;
  engine.input = '';
  saveTurnUndo(engine);
  const { score, startRemaining, ...thrower } = pending;
  const facts = { score, darts, remainingBefore: startRemaining, ...(thrower.sideId && { finishDouble: null }) };
  return checkOut(night, match, thrower, facts, segment);
}

/** Adds a dart to the turn in progress. It scores once the player, or the side, has opened. */
function throwDart(match: MatchRecord, thrower: Thrower, ring: string, number: string | number): X01Dart {
  const engine = x01Engine(match);
  const id = scorerOf(thrower);
  const hit = dartHit(ring, number);
  const remainingBefore = engine.remaining[id]!;
  if (!engine.currentDarts.length) {
    engine.turnStartRemaining = remainingBefore;
    engine.turnStartOpened = engine.opened[id]!;
  }
  const opened = !engine.opened[id] && x01InQualifies(match, hit);
  if (opened) engine.opened[id] = true;
  const scoringValue = engine.opened[id] ? hit.value : 0;
  const dart: X01Dart = {
    id: uid('x01dart'),
    ...(thrower.sideId && thrower),
    dartNumber: engine.currentDarts.length + 1,
    ...hit,
    scoringValue,
    opened,
    remainingBefore,
    remainingAfter: remainingBefore - scoringValue,
    timestamp: nowISO(),
  };
  engine.currentDarts.push(dart);
  return dart;
}

/** What a turn thrown dart by dart comes to; it is no longer in progress then. */
function closeDarts(engine: X01Engine): Pick<X01Visit, 'score' | 'darts' | 'dartsDetail' | 'remainingBefore'> {
  const { currentDarts: dartsDetail, turnStartRemaining } = engine;
  const score = dartsDetail.reduce((sum, dart) => sum + dart.scoringValue, 0);
  clearTurn(engine);
  return { score, darts: dartsDetail.length, dartsDetail, remainingBefore: turnStartRemaining! };
}

/** One dart for whoever throws; answers the visit when it ends one. */
export function enterDart(
  night: NightRecord | null,
  match: MatchRecord,
  ring: string,
  number: string | number,
): X01Dart | X01Visit {
  const engine = x01Engine(match);
  const thrower = throwerOf(match);
  if (engine.currentDarts.length) saveUndo(engine);
  else saveTurnUndo(engine);
  const dart = throwDart(match, thrower, ring, number);
  const { bust, finish, next } = x01Preview(dart.remainingBefore, dart.scoringValue, match.outMode);
  if (finish && x01OutQualifies(match, dart)) {
    return checkOut(night, match, thrower, closeDarts(engine), dart.label);
  }
  const overthrown = bust || finish;
  if (overthrown) engine.opened[scorerOf(thrower)] = engine.turnStartOpened!;
  else engine.remaining[scorerOf(thrower)] = next;
  if (!overthrown && engine.currentDarts.length < 3) return dart;
  const visit = recordVisit(match, thrower, { ...closeDarts(engine), bust: overthrown });
  vq46AutoOpen(match);
  endTurn(match);
  return visit;
}
