/*
 * Checks the Golf rules for darts, holes, totals, ranking and throwing order against small tables
 * of expected results. Darts are written as words and pass through scoredDart, so each row of the
 * dart table tests the value of a landing place and the hole score made from it together. Whole
 * games are built from plain scores per golfer and hole, and hold only the fields that the
 * functions under test read, hence the casts.
 */
import { expect, it } from 'vitest';
import type { GolfGame } from '../../../data/records';
import type { GolfDart } from '../record';
import { golfHoleLabel, nextPlayoffKey, playoffKeys, v44GolfFormat } from './courses';
import { m15dR6GolfNextHoleOrder } from './holes';
import {
  golfDartValues,
  golfHoleScoreFromDarts,
  golfRegularTotal,
  golfResultRows,
  golfTotals,
  scoredDart,
  v6536GolfStatDarts,
} from './scoring';

/** A dash stands for a dart that was not entered. */
const dartsOf = (types: string, bull = false) =>
  types
    .split(' ')
    .map((type, index) => ({ id: `d${index + 1}`, dartNumber: index + 1, ...scoredDart(type, bull, index + 1) }))
    .filter(dart => dart.resultType !== '-') as GolfDart[];

// The columns are the darts, hole score, best dart, hole in one, and darts counted in the
// statistics. "wall wall fallout" makes 9: 5 without a score, 2 for the darts after the first, 2
// for the water. "inner inner" names d1, as the sort keeps equal darts in their order.
it.each([
  ['double', 1, 'd1', true, 1],
  ['- double', 1, 'd2', false, 2],
  ['wall - double', 2, 'd3', false, 3],
  ['outer wall', 5, 'd1', false, 3],
  ['wall outer', 5, 'd2', false, 3],
  ['fallout fallout wrong', 5, 'd3', false, 3],
  ['inner outer treble', 2, 'd3', false, 3],
  ['inner inner', 3, 'd1', false, 3],
  ['fallout', 5, null, false, 3],
  ['wall', 6, null, false, 3],
  ['fallout fallout fallout', 7, null, false, 3],
  ['wall wall fallout', 9, null, false, 3],
])('scores %s as %i', (types, finalHoleScore, bestDartId, holeInOne, counted) => {
  const darts = dartsOf(types);
  const score = golfHoleScoreFromDarts(darts);
  expect(score).toMatchObject({ finalHoleScore, bestDartId, holeInOne });
  expect(v6536GolfStatDarts(darts, score)).toBe(counted);
  // The id of the best dart is enough for the count; the other fields of the score are not needed.
  expect(v6536GolfStatDarts(darts, { bestDartId })).toBe(counted);
});

it('scores the Bull by its own table, and nothing without darts', () => {
  const scores = ['db', 'sb', 'wrong'].map(type => golfHoleScoreFromDarts(dartsOf(type, true))?.finalHoleScore);
  expect(scores).toEqual([1, 2, 5]);
  // A treble has no entry in the table of the Bull, so it falls back to a dart without a score.
  expect(golfDartValues('treble', true)).toEqual({ base: null, label: 'Fallout' });
  // Every plain object inherits "constructor"; only the own-key check keeps it from being found as
  // a landing place.
  expect(golfDartValues('constructor')).toEqual({ base: null, label: 'constructor' });
  expect([golfHoleScoreFromDarts([]), v6536GolfStatDarts([], null)]).toEqual([null, 0]);
});

/**
 * Golfers take part in the order of the keys given here, which is the order that ties fall back
 * on.
 */
const scored = (scores: Record<string, Record<string, number>>) =>
  ({
    participantIds: Object.keys(scores),
    holeResults: Object.entries(scores).flatMap(([playerId, holes]) =>
      Object.entries(holes).map(([holeKey, finalHoleScore]) => ({ playerId, holeKey, finalHoleScore })),
    ),
  }) as GolfGame;

it('tells the nines from the playoff, and knows the order of its holes', () => {
  // B10 is entered before B2 and also sorts before it as text, so the expected order shows that
  // the Bull holes are compared by number.
  const game = scored({ a: { B10: 1, B2: 2, 9: 3, 10: 4, 18: 5, 19: 2, 20: 3 } });
  // Front is hole 9 alone, back is 4 + 5, and the playoff is 1 + 2 + 2 + 3.
  expect(golfTotals(game, 'a')).toMatchObject({ front: 3, back: 9, playoff: 8, total: 20, holes: 7 });
  expect(golfRegularTotal(game, 'a')).toBe(12);
  expect(playoffKeys(game).map(golfHoleLabel)).toEqual(['Hole 19', 'Hole 20', 'Bull Playoff 2', 'Bull Playoff 10']);
  expect(['19', '20', 'B1', 'B9'].map(nextPlayoffKey)).toEqual(['20', 'B1', 'B2', 'B10']);
  // Neither a missing format nor "9" is a key of the courses, so both become the full 18.
  expect([game, { golfFormat: '9' }, 'back9'].map(v44GolfFormat)).toEqual(['18', '18', 'back9']);
});

// Hole 1 stands for the whole course. In the playoff case c and d both have 30 behind b, and hole
// 19 parts them, 3 against 4. With 31 each and no playoff hole, a and e share fourth place,
// although their totals are lower than b's 36.
it.each<[string, Parameters<typeof scored>[0], string]>([
  ['equal totals share a place', { a: { 1: 30 }, b: { 1: 30 }, c: { 1: 34 } }, '1b 1a 3c'],
  [
    'the winner of a playoff leads those who had fewer holes',
    { a: { 1: 31 }, b: { 1: 30, 19: 3, 20: 3 }, c: { 1: 30, 19: 4 }, d: { 1: 30, 19: 3, 20: 5 }, e: { 1: 31 } },
    '1b 2d 3c 4a 4e',
  ],
  [
    'those who went out alike share a place',
    { a: { 1: 9, 19: 4 }, b: { 1: 9, 19: 2 }, c: { 1: 9, 19: 4 } },
    '1b 2a 2c',
  ],
])('ranks: %s', (_name, scores, places) => {
  const rows = golfResultRows(scored(scores), 'b');
  expect(rows.map(row => `${row.position}${row.playerId}`).join(' ')).toBe(places);
  // The match also fixes the length of the list, so a second winner would fail it.
  expect(rows.filter(row => row.winner)).toMatchObject([{ playerId: 'b', ...golfTotals(scored(scores), 'b') }]);
});

// In the second row c and b both have 2 and stay in that order. In the third, b has no score, so
// the order is left as it was.
it.each([
  ['abcd', [4, 2, 3, 5], 'bcad'],
  ['dcba', [5, 2, 2, 4], 'cbad'],
  ['cab', [4, 2], 'cab'],
])('orders the hole after %s with %j as %s', (order, scores, next) => {
  const game = scored(Object.fromEntries(scores.map((score, place) => [order[place], { 3: score }])));
  expect(m15dR6GolfNextHoleOrder({ ...game, currentTurnOrder: [...order] }, '3').join('')).toBe(next);
});
