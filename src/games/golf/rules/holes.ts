/** How a hole is set up, and in which order it is thrown. */
import type { GolfGame, PlayerId } from '../../../data/records';
import { golfResult } from '../record';
import { golfTargetLabel, v44GolfFormatInfo } from './courses';

export function rotatedOrder<T>(list: readonly T[], start: number): T[] {
  const first = start % list.length || 0;
  return [...list.slice(first), ...list.slice(0, first)];
}

/** The order that waits for the next hole, for the golfers of that hole; null when none waits, or it lacks one. */
export function waitingOrder({ pendingThrowOrder }: GolfGame, golfers: readonly PlayerId[]): PlayerId[] | null {
  const order = pendingThrowOrder?.order;
  return order && golfers.every(id => order.includes(id)) ? order.filter(id => golfers.includes(id)) : null;
}

/** A waiting order serves one hole. One that holds every golfer also becomes the order of the game. */
export function takeWaitingOrder(game: GolfGame, golfers: readonly PlayerId[]): PlayerId[] | null {
  if (!game.pendingThrowOrder) return null;
  const [order, everyone] = [waitingOrder(game, golfers), waitingOrder(game, game.participantIds)];
  delete game.pendingThrowOrder;
  if (everyone) Object.assign(game, { participantIds: everyone, throwOrder: [...everyone] });
  return order;
}

/** Begins a hole in exactly this order. */
export function m15dR6StartRegularHoleExact(
  game: GolfGame,
  holeKey: string | number,
  order: readonly PlayerId[],
): void {
  game.currentHoleKey = String(holeKey);
  game.currentTarget = golfTargetLabel(game);
  game.currentTurnOrder = [...order];
  game.currentPlayerIndex = 0;
  game.roundComplete = false;
}

/** Begins a hole whose order does not follow from scores: the first, one of a playoff, or one that is replayed. */
export function setupGolfRound(game: GolfGame, holeKey: string | number, golfers: readonly PlayerId[]): void {
  const offset =
    game.phase === 'playoff' ? game.playoffRound : Math.max(0, Number(holeKey) - v44GolfFormatInfo(game).start);
  m15dR6StartRegularHoleExact(game, holeKey, takeWaitingOrder(game, golfers) ?? rotatedOrder(golfers, offset));
}

/** The lowest score of a hole throws first on the next; equal scores keep their order. */
export function m15dR6GolfNextHoleOrder(game: GolfGame, holeKey: string = game.currentHoleKey): PlayerId[] {
  const order = [...(game.currentTurnOrder ?? game.participantIds ?? [])];
  const scoreOf = (id: PlayerId) => golfResult(game, id, holeKey)?.finalHoleScore;
  return order.every(id => Number.isFinite(scoreOf(id))) ? order.sort((a, b) => scoreOf(a)! - scoreOf(b)!) : order;
}

/** Leaves nothing of what was thrown, and begins the first hole of the course. */
export function beginCourse(game: GolfGame, order: readonly PlayerId[]): void {
  Object.assign(game, {
    status: 'active',
    phase: 'regular',
    playoffRequired: false,
    playoffRound: 0,
    activePlayoffIds: [],
    darts: [],
    holeResults: [],
    finalResults: null,
    winnerId: null,
    completedAt: null,
  });
  setupGolfRound(game, v44GolfFormatInfo(game).start, order);
}
