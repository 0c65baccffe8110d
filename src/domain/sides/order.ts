/** Two sides throw in turn, and each walks through its members; every leg starts one turn further on. */
import { randomBelow } from '../../core/clock';
import type { MatchRecord, MatchSide, PlayerId, TurnSlot } from '../../data/records';

declare module '../../data/records' {
  interface MatchRecord {
    /** The leg from which a changed order of sides counts its rotation. */
    orderAnchorLeg?: number | null;
  }
}

const commonDivisor = (a: number, b: number): number => (b ? commonDivisor(b, a % b) : a);

/** The base order: long enough for every member of both sides to throw equally often. */
export function hfOrder({ sides = [] }: Pick<MatchRecord, 'sides'>): TurnSlot[] {
  const sizes = sides.map(side => side.playerIds.length);
  const [a = 0, b = 0] = sizes;
  if (!a || !b) return [];
  const slot = ({ id, playerIds }: MatchSide, round: number): TurnSlot => {
    const memberIndex = round % playerIds.length;
    return { sideId: id, playerId: playerIds[memberIndex]!, memberIndex };
  };
  const rounds = (a * b) / commonDivisor(a, b);
  return Array.from({ length: rounds }, (_, round) => sides.map(side => slot(side, round))).flat();
}

const playerOf = (turn: TurnSlot | PlayerId) => (typeof turn === 'string' ? turn : turn.playerId);

/** Where the first leg's starter stands in the order. A starter left to chance is drawn once and kept. */
export function hfStarterIndex(match: MatchRecord, order: readonly (TurnSlot | PlayerId)[]): number {
  const players = order.map(playerOf);
  let starter = match.startingPlayerId;
  if (match.startPolicy === 'random') {
    match.resolvedStartingPlayerId ??= players[randomBelow(players.length)];
    starter = match.resolvedStartingPlayerId;
  }
  return Math.max(0, players.indexOf(starter ?? ''));
}

function rotation(match: MatchRecord, leg: number, order: readonly TurnSlot[]): number {
  const anchor = Math.floor(Number(match.orderAnchorLeg)) || 0;
  if (anchor > 0 && leg >= anchor) return leg - anchor;
  return leg === 1 ? hfStarterIndex(match, order) : leg - 1;
}

/** The order of one leg. */
export function t641LegTurnOrder(match: MatchRecord, legNumber = 1): TurnSlot[] {
  const order = hfOrder(match);
  const leg = Number(legNumber) || 1;
  const first = order.length ? rotation(match, leg, order) % order.length : 0;
  return [...order.slice(first), ...order.slice(0, first)];
}
