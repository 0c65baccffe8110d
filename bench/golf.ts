/** The largest round of Golf that an evening sees, played through the real rules. */
import { uid } from '../src/core/clock';
import { holdSaving } from '../src/data/save';
import { advanceGolfHole, isLastRegularHole } from '../src/games/golf/play';
import { golfResultRows } from '../src/games/golf/rules/scoring';
import { aGolfGame, emptyClubhouse, throwDarts } from '../src/testing/games/golf';

/** 18 holes for four golfers with three darts each, and its final table. */
export function golfSize(): number {
  emptyClubhouse();
  return holdSaving(() => {
    const golfers = [1, 2, 3, 4].map(() => uid('player'));
    const game = aGolfGame(golfers, '18');
    for (;;) {
      while (!game.roundComplete) throwDarts(game, 'wrong outer treble');
      if (isLastRegularHole(game)) break;
      advanceGolfHole(game);
    }
    return JSON.stringify({ ...game, finalResults: golfResultRows(game, golfers[0]) }).length;
  });
}
