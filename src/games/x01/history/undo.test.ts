/*
 * Plays X01 matches to their end and takes actions back with undo, comparing scores, turn and
 * result after each step. The steps go back through winning darts, a checkout, Bull decisions and
 * a place taken while others play on. A separate case plays seeded matches and measures how large
 * the stored record grows, undo copies included.
 */
import { expect, it } from 'vitest';
import { randomBelow } from '../../../core/clock';
import { ops } from '../../../core/operations';
import type { MatchRecord, NightRecord } from '../../../data/records';
import '../../../domain/match/start/start';
import { aMatch } from '../../../testing/documents';
import { inNight, playMatch, useSeed } from '../../../testing/games/matches';
import { aSidedMatch } from '../../../testing/games/sides';
import { findCheckout } from '../checkout';
import { decideByBull, enterBullDart } from '../decider';
import { x01Engine } from '../engine';
import { enterDart, enterFinish, enterVisit } from '../entry';
import '../family';
import { throwerOf } from '../turn';
import { undoX01Action } from './undo';

const KB = 1024;
/**
 * Looks up by player id, so it serves only matches without sides.
 */
const remainingOf = (match: MatchRecord) => x01Engine(match).remaining[throwerOf(match).playerId]!;

/** Players of a good league: about 60 a visit, and every third dart at a double hits. */
const scores = ['T20', 'S20', 'S20', 'S20', 'S5', 'S1'];
/**
 * Aims at the checkout route while it needs more than one dart; the last dart is tried one time in
 * three. Otherwise a target is drawn from the list, whose six values add up to 126, so 21 a dart
 * or 63 a visit.
 */
function throwDart(night: NightRecord, match: MatchRecord): void {
  const route = findCheckout(remainingOf(match));
  const target = route && (route.length > 1 || randomBelow(3) === 0) ? route[0]! : scores[randomBelow(6)]!;
  // SB and DB have no number to split off, so they are passed whole.
  if (target.endsWith('B')) enterDart(night, match, 'S', target);
  else enterDart(night, match, target[0]!, target.slice(1));
}
function enterTotal(night: NightRecord, match: MatchRecord): void {
  const remaining = remainingOf(match);
  // The six totals add up to 357, just under 60 a visit. A score that can be checked out is taken
  // one time in three.
  const total =
    findCheckout(remaining) && randomBelow(3) === 0 ? remaining : [60, 45, 100, 41, 26, 85][randomBelow(6)]!;
  if (enterVisit(match, total) === 'finish') enterFinish(night, match, 'DOUBLE', 3);
}

it.each([
  ['visits', 'round', enterTotal, 60],
  ['darts', 'dart', throwDart, 120],
] as const)('stores a finished best of three by %s in little room', (_name, inputMode, turn, limit) => {
  // The same seed gives the same matches on each run, so the measured size does not waver.
  useSeed(7);
  const PLAYED = 10;
  let [legs, size] = [0, 0];
  for (let played = 0; played < PLAYED; played += 1) {
    const match = aMatch('m', { bestOf: 3, inputMode });
    const night = inNight(match, { mode: 'league' });
    playMatch(night, match, () => turn(night, match));
    legs = Math.max(legs, match.legs.length);
    size += JSON.stringify(match).length;
  }
  // At least one match must have gone the full three legs, or the size would say nothing about
  // long matches.
  expect(legs).toBe(3);
  // The limit holds for the mean of the ten matches, not for each one.
  expect(size / PLAYED).toBeLessThan(limit * KB);
});

/**
 * Plays the given steps on a match of 101 and fails at once if they do not complete it, so the
 * undo cases surely start from a finished match.
 */
function won(
  change: Partial<MatchRecord>,
  ...enter: ((night: NightRecord, match: MatchRecord) => unknown)[]
): MatchRecord {
  const match = aMatch('m', { type: '101', ...change });
  const night = inNight(match, { mode: 'league' });
  ops.startMatch(night, match);
  for (const step of enter) step(night, match);
  // Only games that report their winner keep a result beside the record.
  expect([match.status, match.result]).toEqual(['completed', undefined]);
  return match;
}
const visit = (total: number) => (_night: NightRecord, match: MatchRecord) => enterVisit(match, total);
const dart = (ring: string, number: string) => (night: NightRecord, match: MatchRecord) =>
  enterDart(night, match, ring, number);

it('takes a finished match back dart by dart, to the start of the winning turn', () => {
  const others = Array.from({ length: 3 }, () => dart('S', '1'));
  const match = won(
    { inputMode: 'dart' },
    dart('S', '1'),
    dart('S', '1'),
    dart('S', '1'),
    ...others,
    dart('T', '20'),
    dart('S', '6'),
    dart('D', '16'),
  );
  // The winner goes from 101 to 98, 38, 32 and 0. Undoing gives 32, 38 and 98 again, while the two
  // earlier visits stay recorded.
  const left = [38 - 6, 38, 98].map(remaining => {
    expect(undoX01Action(match)).toBe(true);
    expect([match.status, match.legs, x01Engine(match).visits.length]).toEqual(['in-progress', [], 2]);
    return x01Engine(match).remaining.a === remaining;
  });
  // The fourth undo is refused: the darts of turns before the winning one cannot be reached from
  // here.
  expect([left, undoX01Action(match)]).toEqual([[true, true, true], false]);
});

it('takes a finished match back to before its checkout', () => {
  const match = won({}, visit(61), visit(45), visit(40), (night, game) => enterFinish(night, game, 'DOUBLE', 1));
  expect(undoX01Action(match)).toBe(true);
  expect(match).toMatchObject({ status: 'in-progress', winnerId: null, completedAt: null, legWins: { a: 0, b: 0 } });
  // One undo takes back the total of 40 and its finish together, so no question about the
  // finishing dart is left open.
  expect(x01Engine(match)).toMatchObject({ remaining: { a: 40, b: 56 }, activeIndex: 0, pendingFinish: null });
  expect(undoX01Action(match)).toBe(false);
});

it('takes a Bull decision back, and then the visit before it', () => {
  const match = won({ roundLimit: 1 }, visit(60), visit(45), (night, game) => decideByBull(night, game, 'b'));
  undoX01Action(match);
  // The round limit of 1 was reached after both visits, so the first undo brings back the open
  // decision, not a throw.
  expect(x01Engine(match).pendingBull).toMatchObject({ legNumber: 1 });
  undoX01Action(match);
  expect(x01Engine(match)).toMatchObject({ pendingBull: null, activeIndex: 1, remaining: { a: 41, b: 101 } });
});

it('takes the darts of a decider between sides back one by one, after the match it has won', () => {
  const match = aSidedMatch('a', 'b', { roundLimit: 1 });
  const night = inNight(match);
  ops.startMatch(night, match);
  for (const total of [60, 45]) enterVisit(match, total);
  // The two SB settle nothing; DB against MISS does, which makes four darts to take back.
  for (const dart of ['SB', 'SB', 'DB', 'MISS'] as const) enterBullDart(night, match, dart);
  expect(match.status).toBe('completed');
  for (const left of [3, 2, 1, 0]) {
    expect(undoX01Action(match)).toBe(true);
    // Each undo removes one dart and the decider stays active, even with no dart left in it.
    expect(x01Engine(match).decider).toMatchObject({ status: 'active', events: { length: left } });
  }
});

it('takes a place back as any other visit, while the others play on', () => {
  const match = aMatch('m', { type: '101', playerIds: ['a', 'b', 'c'], continueAllPlacements: true });
  const night = inNight(match);
  ops.startMatch(night, match);
  enterVisit(match, 60);
  enterVisit(match, 101);
  enterFinish(night, match, 'DOUBLE', 3);
  // The checkout of b gives a place without ending the match, and the turn goes on to c.
  expect(x01Engine(match)).toMatchObject({ completedOrder: ['b'], activeIndex: 2 });
  undoX01Action(match);
  // After the undo b throws again from 101, and the 60 of a still stands.
  expect(x01Engine(match)).toMatchObject({ activeIndex: 1, remaining: { a: 41, b: 101 } });
  expect(undoX01Action(match)).toBe(false);
});
