/*
 * Checks what single darts score and when they win a game, across the variants of the family.
 * Darts go in as text through `throwDarts`, and the tests read the engine, the last logged event
 * or the match result. Where a long lead-up would hide the point, `standAt` writes marks and
 * points straight into the engine, and the dart thrown next is the one under test. A few tests
 * call the functions of the rules directly.
 */
import { describe, expect, it } from 'vitest';
import type { MatchRecord } from '../../data/records';
import { CLOSE_ALL, startTarget, throwDarts } from '../../testing/games/cricket';
import { targetEngine, throwerOf } from './engine';
import { cricketTransition, mickeyChoices, mickeyTransition, tacticsChoices } from './rules';

const lastDart = (match: MatchRecord) => targetEngine(match).events.at(-1);

/** Gives competitors these marks on every row, and points. */
function standAt(match: MatchRecord, boards: Record<string, [marks: number, points: number]>): void {
  const engine = targetEngine(match);
  for (const [id, [marks, points]] of Object.entries(boards)) {
    // Bands and the Bull are rows too, so they get the same marks. Tests that need one row still
    // open lower it afterwards.
    for (const target of Object.keys(engine.marks[id]!)) engine.marks[id]![target] = marks;
    engine.points[id] = points;
  }
}

// Each row gives the game, the players, the darts, some fields of the last event, and the points
// of everyone. For `D20 T20`, two marks stand, one of the three new ones closes the row and two
// are left over: 2 × 20 = 40. In Cut-Throat with four players the event tells 120, the sum of 60
// each for `c` and `d`, as `a` has closed the row. A closed band scores the whole dart, so `T17>T`
// gives 51.
it.each([
  ['standard', 'a b', 'T20', { marks: 3, overflow: 0 }, { a: 0, b: 0 }],
  ['standard', 'a b', 'D20 T20', { overflow: 2, points: 40, pointAwards: { a: 40 } }, { a: 40, b: 0 }],
  ['standard', 'a b', 'DB DB', { overflow: 1 }, { a: 25, b: 0 }],
  ['standard', 'a b', 'T20 next T20 T20', { overflow: 3, points: 0, pointAwards: {} }, { a: 0, b: 0 }],
  ['standard', 'a b / c', 'T20 next next S20', { playerId: 'b', sideId: 'one', turnNumber: 3 }, { one: 20, two: 0 }],
  ['cutthroat', 'a b c d', 'T20 next T20 T20', { points: 120 }, { a: 0, b: 0, c: 60, d: 60 }],
  ['cutthroat', 'a / b', 'T20 S20', { pointAwards: { two: 20 } }, { one: 0, two: 20 }],
  ['tactics', 'a b', 'D20 T20', { creditTarget: '20', actualValue: 60 }, { a: 40, b: 0 }],
  ['tactics', 'a b', 'D20>D D20>D D20>D next next D19>D', { marks: 1, overflow: 1 }, { a: 38, b: 0 }],
  ['tactics', 'a b', 'S5>', { creditTarget: null, points: 0 }, { a: 0, b: 0 }],
  ['mickey', 'a b', 'S20 T20', { marks: 3, overflow: 1 }, { a: 20, b: 0 }],
  ['mickey', 'a b', 'T5>T T5>T T5>T next next T17>T', { marks: 1 }, { a: 51, b: 0 }],
  ['mickey', 'a b', 'DB SB DB', { marks: 2, overflow: 2 }, { a: 50, b: 0 }],
  ['mickey', 'a / b', 'D1>D D1>D D1>D next next DB>D', { marks: 1 }, { one: 50, two: 0 }],
  ['mickey', 'a b', 'S5>', { marks: 0, overflow: 0, points: 0 }, { a: 0, b: 0 }],
])('%s for %s: %s', (game, who, darts, last, points) => {
  const match = throwDarts(startTarget(game, who), darts);
  expect(lastDart(match)).toMatchObject(last);
  expect(targetEngine(match).points).toEqual(points);

  // The same darts without scoring must leave the same marks and no points. The 0 stands for any
  // falsy setting, not just `false`.
  const race = throwDarts(startTarget(game, who, { scoringMode: 0 as never }), darts);
  expect(Object.values(targetEngine(race).points).every(score => score === 0)).toBe(true);
  expect(targetEngine(race).marks).toEqual(targetEngine(match).marks);
});

it.each([
  ['standard', 'a b', 'S20', 'marks multiplier overflow pointAwards target'],
  ['standard', 'a b', 'miss', 'miss'],
  ['standard', 'a b', 'next', 'kind miss'],
  ['standard', 'a / b', 'miss', 'kind miss sideId turnNumber'],
  ['tactics', 'a b', 'S20', 'actualValue creditTarget marks miss number overflow pointAwards ring'],
  ['tactics', 'a b', 'S5>', 'actualValue creditTarget miss number ring'],
  ['mickey', 'a b', 'S20', 'actualValue creditTarget kind marks number overflow ring'],
  ['mickey', 'a b', 'next', 'kind marks miss overflow'],
])('%s for %s stores %s with the fields that logs have always had', (game, who, darts, fields) => {
  const stored = Object.keys(lastDart(throwDarts(startTarget(game, who), darts))!);
  // The names must match exactly, in any order, so a key holding undefined counts as a field too.
  // The five common names are added here to those of each row.
  expect(stored.sort()).toEqual(`id playerId points dartInTurn timestamp ${fields}`.split(' ').sort());
});

it('tells the rule for one dart', () => {
  // From two marks, a treble closes with one and scores the other two at the default value of 20.
  // The next two calls switch off the open opponent and the scoring, either of which is enough for
  // no points.
  expect([cricketTransition(2, 3), cricketTransition(3, 1, false), cricketTransition(3, 2, true, false)]).toEqual([
    { marks: 3, points: 40 },
    { marks: 3, points: 0 },
    { marks: 3, points: 0 },
  ]);
  // With two marks the dart is used up in closing; with three its whole value of 57 is surplus.
  expect([2, 3].map(before => mickeyTransition(before, true, true, 57).points)).toEqual([0, 57]);
});

// `T14` loses its number in Mickey, whose board lacks 14, but keeps the band. `D10` lies below the
// range of 13, so strict Tactics refuses the band that slop allows. For the double Bull,
// `Number('DB')` is NaN, which fails the comparison with the range and so drops the band in strict
// play.
it.each([
  ['S', '17', '17', '17', '17'],
  ['D', '17', '17 D', '17 D', '17 D'],
  ['T', '14', '14 T', '14 T', 'T'],
  ['D', '10', '', 'D', 'D'],
  ['S', '5', '', '', ''],
  ['S', 'SB', 'Bull', 'Bull', 'Bull'],
  ['D', 'DB', 'Bull', 'Bull D', 'Bull D'],
])('%s%s counts for "%s" in strict Tactics to 13, "%s" in slop and "%s" in Mickey', (ring, number, ...expected) => {
  const tactics = (tacticsMode: string) =>
    tacticsChoices(startTarget('tactics', 'a b', { tacticsRange: 13, tacticsMode }), ring, number);
  const choices = [tactics('strict'), tactics('slop'), mickeyChoices(ring, number)];
  expect(choices.map(targets => targets.join(' '))).toEqual(expected);
});

it.each([
  ['T20>T', 150, true],
  ['T19>T', 207, undefined],
])('overkill withholds a lead of 200: %s leaves %i', (dart, points, overkill) => {
  const match = startTarget('tactics', 'a b c', { tacticsOverkill: true });
  // The lead is measured against the lowest opponent, here `b` with 10. `T1>T` merely closes the
  // band. `T20>T` would then lead by 150 + 60 - 10 = 200 and is withheld, while `T19>T` leads by
  // 197 and counts.
  standAt(match, { a: [2, 150], b: [0, 10], c: [0, 140] });
  throwDarts(match, `T1>T ${dart}`);
  expect([targetEngine(match).points.a, lastDart(match)!.overkill]).toEqual([points, overkill]);
});

describe('winning', () => {
  // Level points are enough to win. Without scoring, the 40 points of the opponent do not matter,
  // and the Mickey row shows that the higher score wins there even when the record says
  // Cut-Throat.
  it.each([
    ['standard', true, 40, 40, 'a'],
    ['standard', true, 39, 40, null],
    ['standard', false, 0, 40, 'a'],
    ['cutthroat', true, 40, 40, 'a'],
    ['cutthroat', true, 41, 40, null],
    ['mickey', true, 41, 40, 'a'],
  ])('%s, scoring %s, with everything closed at %i against %i: %s', (game, scoringMode, own, other, winner) => {
    // A Mickey record may carry any variant.
    const match = startTarget(game, 'a b', { scoringMode, ...(game === 'mickey' && { cricketVariant: 'cutthroat' }) });
    standAt(match, { a: [3, own], b: [0, other] });
    // Lowered after `standAt`, so that the single Bull is the dart that closes the board.
    targetEngine(match).marks.a!.Bull = 2;
    expect(throwDarts(match, 'SB').winnerId).toBe(winner);
  });

  it('takes a dart of one’s own that is no miss', () => {
    const match = startTarget('cutthroat', 'a b c');
    standAt(match, { a: [3, 0], b: [0, 20], c: [0, 20] });
    // `a` meets every condition from the start, but neither a miss nor the dart of `b` ends the
    // game. The `S15` adds no marks, and still wins.
    expect(throwDarts(match, 'miss next S20 next next').status).toBe('in-progress');
    expect(throwDarts(match, 'S15').winnerId).toBe('a');
  });

  it('belongs to a side, not to its member', () => {
    expect(throwDarts(startTarget('standard', 'a b / c'), CLOSE_ALL)).toMatchObject({
      status: 'completed',
      winnerSideId: 'one',
      winnerId: null,
    });
  });

  // `a` closes the last row, yet others may win: fewest points lead in Cut-Throat, most in
  // Standard. `b` and `d` are level at 20 and keep their playing order. Without Finish All no
  // places are recorded.
  it.each([
    ['cutthroat', false, 'b', undefined],
    ['cutthroat', true, 'b', ['b', 'd', 'a', 'c']],
    ['standard', true, 'c', ['c', 'a', 'b', 'd']],
  ])('on a board that everyone has closed goes by points: %s, Finish All %s', (game, finishAll, winner, places) => {
    const match = startTarget(game, 'a b c d', { continueAllPlacements: finishAll });
    standAt(match, { a: [3, 50], b: [3, 20], c: [3, 90], d: [3, 20] });
    targetEngine(match).marks.a!.Bull = 2;
    throwDarts(match, 'SB');
    expect([match.status, match.winnerId, match.engine!.completedOrder]).toEqual(['completed', winner, places]);
  });

  it('under Finish All gives a place, after which that player neither throws nor counts as an opponent', () => {
    const match = startTarget('standard', 'a b c', { continueAllPlacements: true });
    standAt(match, { a: [3, 90], b: [3, 0] });
    // The first dart gives `a` a place and ends the turn, so the two `next` belong to `b` and `c`.
    // `b` then finishes with 20 points against 0, although `a` has more, as `a` no longer counts.
    throwDarts(match, 'S20 next next S20');
    expect([match.status, match.engine!.completedOrder]).toEqual(['in-progress', ['a', 'b']]);
    // `c` is the last one left, so passing the turn comes back to `c`.
    expect(throwerOf(throwDarts(match, 'next')).playerId).toBe('c');
  });
});

describe('the round limit of Tactics', () => {
  const limited = (who: string, darts: string) => throwDarts(startTarget('tactics', who, { maxRounds: 1 }), darts);

  // The first row stops before the closing `next`: the limit is judged when the turn passes, not
  // at the third dart. In the second, one closed row of `b` beats six marks of `a` on three open
  // rows. In the third each has closed one, and 20 points beat 19.
  it.each([
    ['S20 next T19 T19 T19', null, undefined],
    ['D20 D19 D18 next T19 next', 'b', ['b']],
    ['T20 S20 next T19 S19 next', 'a', ['a']],
    ['S20 next S19 next', 'a', ['a', 'b']],
  ])('after %s has the winner %s', (darts, winner, level) => {
    const match = limited('a b', darts);
    expect([match.winnerId, match.challengeTies]).toEqual([winner, level]);
  });

  it('sends level sides to the Bull, each with its next member', () => {
    // The round ends after `a` and `c`. `b` is next for the first side, while `c` stands alone and
    // throws again.
    const match = limited('a b / c', 'next next');
    expect(match.status).toBe('in-progress');
    expect(match.engine!.decider).toMatchObject({
      reason: 'round-limit',
      representatives: [{ playerId: 'b' }, { playerId: 'c' }],
    });
  });
});
