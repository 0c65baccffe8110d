/** What a hole of Golf scores, and who throws first on the next. */
import type { GolfGame } from '../../data/records';
import { advanceGolfHole, enterGolfDart, finishGolfPlayer } from '../../games/golf/play';
import { v44GolfFormatInfo } from '../../games/golf/rules/courses';
import { m15dR6GolfNextHoleOrder } from '../../games/golf/rules/holes';
import { startGolf } from '../fixtures/games';
import { same, versionIsCurrent, withoutDrawing } from '../fixtures/records';
import { type Check, group } from '../runner';

/** The darts of the golfer who throws, by where they land; then the hole is saved, if they have not ended it. */
export function playHole(game: GolfGame, ...darts: string[]) {
  // The number of results before the first dart is also the index at which this golfer's result
  // will be stored.
  const saved = game.holeResults.length;
  withoutDrawing(() => {
    // Places count from 0 and darts from 1, hence the addition. The completion is given as already
    // confirmed, so a dart that ends the hole does so at once.
    for (const [place, type] of darts.entries())
      enterGolfDart(game, type, { completionConfirmed: true, dartsUsed: place + 1 });
    // A double, for instance, has already saved the hole, and finishing again would act on a turn
    // that is over. Darts that leave the hole open need this call to be scored.
    if (game.holeResults.length === saved) finishGolfPlayer(game);
  });
  return game.holeResults[saved]!;
}

/**
 * Each check starts a game of its own, and the first golfer alone plays in it.
 */
const scores =
  (score: number, ...darts: string[]): Check =>
  () =>
    playHole(startGolf(), ...darts).finalHoleScore === score;

export const secondDartScoresFour = scores(4, 'fallout', 'outer');
export const thirdDartScoresFive = scores(5, 'fallout', 'fallout', 'wrong');
/**
 * The outer gives 4 and the wall adds one stroke, which makes 5. Two walls after the same dart
 * make 6, as golfOrder checks.
 */
export const waterAddsOne = scores(5, 'outer', 'wall');

export function holeInOneByFirstDart(): boolean {
  const game = startGolf();
  // Two golfers play the same hole in turn. Both score 1 with a double, but the second needed two
  // darts, so only the first has a hole in one.
  const holes = [playHole(game, 'double'), playHole(game, 'fallout', 'double')];
  return same(
    holes.map(hole => [hole.finalHoleScore, hole.holeInOne]),
    [
      [1, true],
      [1, false],
    ],
  );
}

export const waterPenalty = group('M1.5C-R4 Golf water-only penalty', {
  'Ordinary Golf score 4 remains 4': secondDartScoresFour,
  'Ordinary Golf score 5 remains 5': thirdDartScoresFive,
  'Water is the only +1 additive penalty': waterAddsOne,
  'Double stays score 1 and HIO remains first-dart only': holeInOneByFirstDart,
});

/**
 * The dart at index n scores n + 1 when it is the only one thrown: 'double' gives 1 and 'wrong'
 * gives 5. Strokes must therefore lie between 1 and 5.
 */
const DART_SCORING = ['double', 'treble', 'inner', 'outer', 'wrong'];

/** The golfers are letters, in their order; `strokes` are theirs on the first hole. */
function afterFirstHole(order: string, strokes: number[]): GolfGame {
  const game = startGolf([...order].join(' '));
  // The strokes are given in the order of throwing. For 'DCBA' the first number belongs to D, not
  // to A.
  for (const score of strokes) playHole(game, DART_SCORING[score - 1]!);
  return game;
}

/**
 * Asks the rule directly about hole 1, without going on to the next. From DCBA with 5, 2, 2 and 4
 * comes CBAD: C and B are level, and C stays in front because C threw earlier.
 */
const leadsTo =
  (order: string, strokes: number[], next: string): Check =>
  () =>
    m15dR6GolfNextHoleOrder(afterFirstHole(order, strokes), '1').join('') === next;

function nextHoleOrder(game: GolfGame): string {
  withoutDrawing(() => advanceGolfHole(game));
  // If the game did not reach hole 2, the empty string matches no expected order and the check
  // fails.
  return game.currentHoleKey === '2' ? game.currentTurnOrder.join('') : '';
}

function correctionChangesOrder(): boolean {
  const game = afterFirstHole('ABCD', [4, 2, 3, 5]);
  // A threw first, so the first result is A's. Lowering it from 4 to 1 puts A ahead of B's 2 and
  // turns BCAD into ABCD, which shows that the order is worked out from the saved results on
  // advancing.
  game.holeResults[0]!.finalHoleScore = 1;
  return nextHoleOrder(game) === 'ABCD';
}

const runsOver =
  (course: string, first: number, last: number): Check =>
  () => {
    const game = startGolf('A1 C1', course);
    const { start, end } = v44GolfFormatInfo(game);
    // The bounds are numbers and the key of the hole is a string, hence the conversion. The back
    // nine must start at '10' and not at '1'.
    return same([start, end, game.currentHoleKey], [first, last, String(first)]);
  };

/**
 * The rule is checked directly through leadsTo and once more through the real advance to hole 2,
 * so a correct rule that is not used there would still fail.
 */
export const golfOrder = group('Order of Golf', {
  'Hole 1 uses configured order': () => startGolf('C A B').currentTurnOrder.join('') === 'CAB',
  'Lowest previous-hole score goes first': leadsTo('ABCD', [4, 2, 3, 5], 'BCAD'),
  'Ascending previous-hole score order is complete': leadsTo('ABCD', [5, 2, 4, 3], 'BDCA'),
  'Ties preserve prior relative order': leadsTo('ABCD', [4, 2, 2, 5], 'BCAD'),
  'Ties preserve a non-default prior order': leadsTo('DCBA', [5, 2, 2, 4], 'CBAD'),
  'Three-player ordering works': leadsTo('ABC', [5, 3, 4], 'BCA'),
  'Correction before next-hole advance changes derived order': correctionChangesOrder,
  'Front 9 course bounds unchanged': runsOver('front9', 1, 9),
  'Back 9 course bounds unchanged': runsOver('back9', 10, 18),
  '18-hole course bounds unchanged': runsOver('18', 1, 18),
  'Cumulative Water remains unchanged': scores(6, 'outer', 'wall', 'wall'),
  'Normal dart still has no Water penalty': scores(4, 'outer'),
  'Production next-hole owner delegates to score-derived ordering': () =>
    nextHoleOrder(afterFirstHole('ABCD', [5, 2, 4, 3])) === 'BDCA',
  'State 11 and storage unchanged': versionIsCurrent,
});
