/** Darts, holes and scorecards of Golf. */
import type { GolfGame } from '../../../data/records';
import { applyGolfDartEdit } from '../../../games/golf/corrections';
import { advanceGolfHole, enterGolfDart, finishGolfPlayer } from '../../../games/golf/play';
import { type GolfDart, type GolfHoleResult, golfResult } from '../../../games/golf/record';
import { nextPlayoffKey } from '../../../games/golf/rules/courses';
import { rotatedOrder } from '../../../games/golf/rules/holes';
import { golfHoleScoreFromDarts, golfTotals, scoredDart } from '../../../games/golf/rules/scoring';
import { startGolf } from '../../fixtures/games';
import { exportAndImport, same, withoutDrawing } from '../../fixtures/records';
import { group } from '../../runner';

/**
 * Checks Golf at two levels. `dart` and `hole` build throws by hand and give them straight to the
 * scoring functions, while `playTurn` sends throws through a started game, whose saved hole
 * results, darts or current hole are then read. The lower score is the better one throughout.
 * Where several golfers play, each `playTurn` is for whoever is current at that moment, so the
 * order of the calls decides whose hole it is.
 */
const dart = (type: string, dartNumber = 1) =>
  ({ id: `d${dartNumber}`, dartNumber, ...scoredDart(type, false, dartNumber) }) as GolfDart;
/**
 * Darts are numbered from 1 by their place, which matters because a double is a hole-in-one only
 * as the first dart.
 */
const hole = (...types: string[]) => golfHoleScoreFromDarts(types.map((type, place) => dart(type, place + 1)))!;

/** The current golfer throws these, a double as his first dart, and stops. */
function playTurn(game: GolfGame, ...types: string[]): GolfGame {
  const { currentPlayerIndex } = game;
  withoutDrawing(() => {
    for (const type of types) enterGolfDart(game, type, { completionConfirmed: true, dartsUsed: 1 });
    // If the last dart already moved play to the next golfer, finishing here would end that
    // golfer's turn before a throw.
    if (game.currentPlayerIndex === currentPlayerIndex) finishGolfPlayer(game);
  });
  return game;
}

/**
 * The adjusted scores are written over the computed ones, so only the choice between 4, 3 and 3 is
 * tested. The lowest must win, and a tie for it does no harm.
 */
function bestIsChosen(): boolean {
  const handMade = [
    { ...dart('outer', 1), adjustedScore: 4 },
    { ...dart('treble', 2), adjustedScore: 3 },
    { ...dart('double', 3), adjustedScore: 3 },
  ];
  return golfHoleScoreFromDarts(handMade)?.finalHoleScore === 3;
}

/**
 * Turning the first dart into a double ends the hole there: the treble thrown after it must
 * disappear, one dart remains, and the saved score becomes 1.
 */
function editRecalculates(): boolean {
  const game = playTurn(startGolf('a'), 'outer', 'treble');
  withoutDrawing(() => applyGolfDartEdit(game, game.darts[0]!.id, 'double'));
  const result = golfResult(game, 'a', '1');
  return game.darts.length === 1 && result?.finalHoleScore === 1 && result.holeInOne;
}

function totalsAddUp(): boolean {
  const game = startGolf('a');
  // Nine 3s make 27 in front, nine 4s make 36 at the back, and hole 19 adds 2 as a playoff, 65 in
  // all.
  const scores = [...Array(9).fill(3), ...Array(9).fill(4), 2];
  // The place in the list gives the hole key, '1' to '19'. The cast covers records that hold only
  // the fields this sum is about.
  game.holeResults = scores.map(
    (finalHoleScore, place) => ({ playerId: 'a', holeKey: String(place + 1), finalHoleScore }) as GolfHoleResult,
  );
  const { front, back, playoff, total } = golfTotals(game, 'a');
  return same([front, back, playoff, total], [27, 36, 2, 65]);
}

function waitsForEveryone(): boolean {
  const game = startGolf('a b c');
  // The participants only set the number of rounds; who throws is decided by the game. After the
  // first and second golfer the hole stays '1', and only the third moves the group to '2'.
  const holes = game.participantIds.map(() => {
    playTurn(game, 'inner');
    withoutDrawing(() => advanceGolfHole(game));
    return game.currentHoleKey;
  });
  return same(holes, ['1', '1', '2']);
}

function flagsSurvive(): boolean {
  // The inner call runs first: a has a double with the first dart, then b has two walls and a
  // treble.
  playTurn(playTurn(startGolf('a b'), 'double'), 'wall', 'wall', 'treble');
  // Read from the document that went out and came back in, not from the game just played, so a
  // flag lost on the way shows up.
  const [game] = exportAndImport().golfGames;
  return golfResult(game!, 'a', '1')?.holeInOne === true && golfResult(game!, 'b', '1')?.waterHazardPenalties === 2;
}

/**
 * Worked scores: a treble is 2, and two walls add one each to make 4, even though they are thrown
 * after it.
 */
export const GOLF_RULES = [
  group('Golf', {
    'First treble, inner and outer score 2, 3, 4': () =>
      same(
        ['treble', 'inner', 'outer'].map(type => hole(type).finalHoleScore),
        [2, 3, 4],
      ),
    'Wrong-number hit scores 5': () => hole('wrong').finalHoleScore === 5,
    'Best adjusted result is selected': bestIsChosen,
    'Only first-dart double is a hole-in-one': () =>
      same(
        [1, 2, 3].map(number => golfHoleScoreFromDarts([dart('double', number)])?.holeInOne),
        [true, false, false],
      ),
    'Water hazards add one each': () => hole('treble', 'wall', 'wall').finalHoleScore === 4,
    'Fallouts consume darts but never score zero': () => {
      // Three fallouts give 7, the score of a hole without a hit, and must not be counted as
      // water.
      const { finalHoleScore, waterHazardPenalties } = hole('fallout', 'fallout', 'fallout');
      return finalHoleScore === 7 && waterHazardPenalties === 0;
    },
  }),
  group('Corrections', { 'Golf dart edit recalculates the saved hole': editRecalculates }),
  group('Golf scorecard', { 'Front, back and playoff sum to total': totalsAddUp }),
  group('Golf progression', {
    // Playoff holes rotate; a regular hole follows the scores of the one before.
    'Starting player rotates every numbered hole': () => same(rotatedOrder(['a', 'b', 'c'], 1), ['b', 'c', 'a']),
    'Everyone is represented before group advances': waitsForEveryone,
  }),
  group('Golf playoffs', {
    'Playoff sequence is 19, 20, Bull, repeated Bull': () =>
      same(['19', '20', 'B1'].map(nextPlayoffKey), ['20', 'B1', 'B2']),
  }),
  group('Golf persistence', { 'Circle and square flags survive JSON refresh': flagsSurvive }),
];
