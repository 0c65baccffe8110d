/** Golf played as legs or sets: each leg is the whole course. */
import { nowISO, uid } from '../../../core/clock';
import { clone } from '../../../core/json';
import type { GolfGame, PlayerId } from '../../../data/records';
import { takeBackLeg } from '../../../domain/match/lifecycle';
import type { GolfEngine } from '../record';
import { v44GolfFormat } from './courses';
import { beginCourse, rotatedOrder, waitingOrder } from './holes';
import { golfResultRows } from './scoring';

export const newGolfEngine = (): GolfEngine => ({ kind: 'golf', phase: 'active', legNumber: 1, setNumber: 1 });

/**
 * A game without an engine counts as being in leg 1.
 */
const legNumberOf = (game: GolfGame) => game.engine?.legNumber ?? 1;

/** Each leg is opened by the next golfer. */
const orderOfLeg = (game: GolfGame, legNumber: number) =>
  rotatedOrder(game.throwOrder ?? game.participantIds, legNumber - 1);

/**
 * Has to run before the next leg begins, because beginCourse empties the darts and hole results
 * that are stored here.
 */
export function recordGolfLeg(game: GolfGame, winnerId: PlayerId): void {
  game.legs ??= [];
  game.legs.push({
    id: uid('golfleg'),
    number: legNumberOf(game),
    winnerId,
    golfFormat: v44GolfFormat(game),
    results: golfResultRows(game, winnerId),
    darts: clone(game.darts),
    holeResults: clone(game.holeResults),
    completedAt: nowISO(),
  });
}

export function beginGolfLeg(game: GolfGame, legNumber: number): void {
  // The engine is replaced whole: phase goes back to active and openingOrder drops out, while the
  // set number carries over.
  game.engine = { ...newGolfEngine(), legNumber, setNumber: game.engine?.setNumber ?? 1 };
  // With four golfers a b c d, leg 3 is opened in the order c d a b, unless a waiting order takes
  // its place.
  beginCourse(game, orderOfLeg(game, legNumber));
}

/**
 * Reads the waiting order without using it up, so asking who starts next changes nothing.
 */
export const nextGolfStarter = (game: GolfGame): PlayerId | undefined =>
  (waitingOrder(game, game.participantIds) ?? orderOfLeg(game, legNumberOf(game) + 1))[0];

/** Takes the won leg back, and begins it again as it began before. */
export function replayGolfLeg(game: GolfGame): void {
  // Comes first, since the opening order and leg number are then read from the game as it leaves
  // it.
  takeBackLeg(game);
  beginCourse(game, game.engine?.openingOrder ?? orderOfLeg(game, legNumberOf(game)));
}
