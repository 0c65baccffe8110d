/** How well one player threw in one match. */

import { listOf } from '../../core/json';
import type { MatchRecord, PlayerId } from '../../data/records';
import { DARTS_A_TURN } from '../../domain/darts';
import type { TargetEvent } from '../../games/cricket/engine';
import { BOGEYS } from '../../games/x01/checkout';
import type { X01Visit } from '../../games/x01/engine';

/** The engine holds the visits of all legs; the stored legs only repeat them. */
export const x01Visits = (match: MatchRecord): X01Visit[] => listOf(match.engine?.visits);

export const isCheckout = (visit: X01Visit): boolean => Boolean(visit.finishSegment || visit.finishDouble);

/** Whatever the match's rules, and a bust too. */
const isCheckoutAttempt = ({ remainingBefore }: X01Visit) =>
  remainingBefore >= 2 && remainingBefore <= 170 && !BOGEYS[remainingBefore];

const OPENING_VISITS = 3;

/** How the player opened each leg, and finished it. */
export function x01Measures(match: MatchRecord, playerId: PlayerId) {
  const measures = { first9Points: 0, first9Darts: 0, checkoutAttempts: 0, checkouts: 0, highestCheckout: 0 };
  const visitsInLeg: number[] = [];
  for (const visit of x01Visits(match)) {
    if (visit.playerId !== playerId) continue;
    const earlier = visitsInLeg[visit.legNumber] ?? 0;
    visitsInLeg[visit.legNumber] = earlier + 1;
    if (earlier < OPENING_VISITS) {
      measures.first9Points += visit.pointsScored || 0;
      measures.first9Darts += visit.darts || 3;
    }
    if (isCheckoutAttempt(visit)) measures.checkoutAttempts += 1;
    if (isCheckout(visit)) measures.checkouts += 1;
    measures.highestCheckout = Math.max(measures.highestCheckout, visit.checkout || 0);
  }
  return measures;
}

export interface DartLeg {
  number: number;
  events: TargetEvent[];
}

/** Every leg of Cricket has an engine of its own, so the earlier ones are found only among the stored legs. */
export function dartLegs({ legs, engine }: MatchRecord): DartLeg[] {
  const stored = (legs ?? []).flatMap(({ number, events }) => (Array.isArray(events) ? [{ number, events }] : []));
  const number = engine?.legNumber ?? 1;
  return stored.some(leg => leg.number === number) ? stored : [...stored, { number, events: listOf(engine?.events) }];
}

/** The marks of the player's darts, taken in threes within each leg. */
export function cricketMeasures(match: MatchRecord, playerId: PlayerId) {
  const turns: number[] = [];
  let darts = 0;
  for (const { events } of dartLegs(match)) {
    const thrown = events.filter(event => event.playerId === playerId && (event.kind ?? 'dart') === 'dart');
    darts += thrown.length;
    for (let first = 0; first < thrown.length; first += DARTS_A_TURN) {
      turns.push(thrown.slice(first, first + DARTS_A_TURN).reduce((sum, dart) => sum + (dart.marks || 0), 0));
    }
  }
  return {
    darts,
    marks: turns.reduce((sum, marks) => sum + marks, 0),
    nineMarkTurns: turns.filter(marks => marks >= 9),
  };
}
