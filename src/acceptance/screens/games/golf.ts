/** The Golf scorer's pad and card, and the choice of a course. */

import { $$ } from '../../../core/dom';
import { numbersUpTo } from '../../../domain/games/tables';
import { advanceGolfHole, enterGolfDart } from '../../../games/golf/play';
import type { GolfDart } from '../../../games/golf/record';
import { golfHoleScoreFromDarts, scoredDart, v6536GolfStatDarts } from '../../../games/golf/rules/scoring';
import { v35GolfScorecard } from '../../../games/golf/screens/scorecards';
import { FIRST_STAGE, showStageCard } from '../../fixtures/forms';
import { startGolf } from '../../fixtures/games';
import { parsed } from '../../fixtures/hands';
import { stopDrawing } from '../../fixtures/play';
import { same } from '../../fixtures/records';
import { allShown, displayed } from '../../layout/measures';
import { atHand, onScreen } from '../../layout/promises';
import { scorerScreen } from '../../layout/screens';

const golf = scorerScreen('party-golf');

/**
 * Compares the parts of a key one by one, so the wording and the score must stand in separate
 * elements in that order: a double shows 1 and a wrong number 5.
 */
export const padShowsScores = onScreen(golf, page => {
  const face = (type: string) => allShown(`[data-golf-dart="${type}"] > *`, page).map(part => part.textContent);
  return same(
    [face('double'), face('wrong')],
    [
      ['HOLE IN ONE', '1'],
      ['Wrong Number', '5'],
    ],
  );
});

/**
 * Exactly one element may host the owner's logo, so a second one brought in by the shared shell
 * would fail.
 */
export const golfSharesShell = onScreen(
  golf,
  atHand('[data-m13b-shared-scorer-shell] .v25-topbar', 1),
  page => allShown('[data-ui660-owner-logo-host]', page).length === 1,
);

/**
 * Nine holes are each closed by one double and then advanced. The game must be complete with the
 * keys 10 to 18, which is the list up to 18 without its first nine. Joining both lists to text
 * means that keys held as text or as numbers compare alike.
 */
export function backNineRunsFromTen(): boolean {
  stopDrawing();
  const game = startGolf('A1', 'back9');
  for (const _hole of numbersUpTo(9)) {
    enterGolfDart(game, 'double', { completionConfirmed: true, dartsUsed: 1 });
    advanceGolfHole(game);
  }
  return (
    game.status === 'complete' && game.holeResults.map(hole => hole.holeKey).join() === numbersUpTo(18).slice(9).join()
  );
}

/**
 * A card that left the other nine in as an empty section would still carry its heading, and so
 * fail.
 */
export function frontNineHasOneCard(): boolean {
  const card = parsed(v35GolfScorecard(startGolf('A1', 'front9'))).textContent!;
  return card.includes('Front 9') && !card.includes('Back 9');
}

/**
 * Hidden labels are left out before the comparison, and the order of the three counts.
 */
export function offersThreeCourses(): boolean {
  showStageCard('golf');
  const courses = $$(`${FIRST_STAGE} .golf-courses strong`).filter(displayed);
  return same(
    courses.map(label => label.textContent),
    ['Front 9', 'Back 9', '18 Holes'],
  );
}

/** The darts that the statistics count for a hole that ends after these. */
export function countedDarts(...types: string[]): number {
  // Places start at 0 but darts at 1: the first type becomes `dart 0` with `dartNumber` 1.
  const darts = types.map(
    (type, place) =>
      ({ id: `dart ${place}`, ...scoredDart(type, false, place + 1), dartNumber: place + 1 }) as GolfDart,
  );
  // The hole's score is worked out from these same darts, so the two arguments cannot disagree.
  return v6536GolfStatDarts(darts, golfHoleScoreFromDarts(darts));
}
