/** What the screens around every game ask of Darts Golf, which fills these places when it is loaded. */
import type { Markup } from '../../core/markup';
import type { GolfGame, Id, PlayerId } from '../../data/records';

const notYet = (): never => {
  throw new Error('Darts Golf cannot be scored here yet.');
};

export const golfPlaces: {
  /** Sets a hole up for these golfers, in their throwing order. */
  setupRound(game: GolfGame, holeKey: Id, players: PlayerId[]): void;
  /** Asks, and lets the current golfer throw the hole again. */
  restartPlayer(game: GolfGame): void;
  /** Takes back the leg for which the game is paused, and begins it again. Not saved there. */
  replayLeg(game: GolfGame): void;
  /** Asks, starts the whole course again, and opens its scorer. */
  reset(game: GolfGame): void;
  /** Deletes the game. Not saved there. */
  remove(game: GolfGame): void;
  /** All that was thrown, to be read. */
  scorecard(game: GolfGame): Markup;
} = { setupRound: notYet, restartPlayer: notYet, replayLeg: notYet, reset: notYet, remove: notYet, scorecard: notYet };
