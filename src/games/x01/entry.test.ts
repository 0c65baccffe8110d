/*
 * Plays X01 entries on a match started through the ordinary start operation and checks the engine
 * they leave behind. Importing the family and start modules registers what that operation needs.
 * The cases cover single darts under the in and out rules, typed totals with their waiting finish,
 * busts, refusals and the snapshots kept for undo. Entry functions are called directly with no
 * night, so no screen is involved.
 */
import { expect, it } from 'vitest';
import { ops } from '../../core/operations';
import type { MatchRecord } from '../../data/records';
import '../../domain/match/start/start';
import { aMatch } from '../../testing/documents';
import { inNight } from '../../testing/games/matches';
import { x01Engine } from './engine';
import { enterBust, enterDart, enterFinish, enterVisit, visitRefusal } from './entry';
import './family';
import { dartHit } from '../../domain/darts';
import { undoX01Action } from './history/undo';

/**
 * Starting the match builds the engine, so the remaining score can be set only afterwards. Only
 * player a gets it; b keeps the full starting score.
 */
function started(change: Partial<MatchRecord>, remaining = Number(change.type ?? 501)): MatchRecord {
  const match = aMatch('m', change);
  ops.startMatch(inNight(match, { mode: 'league' }), match);
  x01Engine(match).remaining.a = remaining;
  return match;
}

/** `T20`, `SB` or `MISS`, one after the other, all for player a. */
function throwDarts(match: MatchRecord, darts: string): void {
  for (const dart of darts.split(' ')) {
    // T20 splits into ring T and number 20. SB and MISS have no digits after a ring letter, so the
    // match fails and the defaults pass the whole word as the number with ring S.
    const [, ring = 'S', number = dart] = /^([SDT])(\d+)$/.exec(dart) ?? [];
    enterDart(null, match, ring, number);
  }
}

/** What has become of player a: the score and whether it is open, then the visit, when the darts have ended one. */
function outcome(match: MatchRecord): string {
  const { remaining, opened, visits } = x01Engine(match);
  const visit = visits.at(-1);
  // A checkout shows its finishing segment, any other scoring visit its points. While a turn is
  // still in progress there may be no visit, and the undefined part is filtered out below.
  const result = visit && (visit.bust ? 'bust' : (visit.finishSegment ?? visit.pointsScored));
  return [remaining.a, opened.a ? 'open' : 'shut', visit && `${result} in ${visit.darts}`]
    .filter(part => part !== undefined)
    .join(' ');
}

// With 60 left and shut, D10 opens and leaves 40, then T20 overshoots: the bust restores both the
// 60 and the shut state. With 3 left, two singles leave 1, which no double can finish, so double
// out busts after two darts while straight out goes on to a third.
it.each([
  ['double', 'double', 501, 'S20', '501 shut'],
  ['double', 'double', 501, 'S20 D20', '461 open'],
  ['master', 'double', 501, 'T20 SB MISS', '416 open 85 in 3'],
  ['double', 'double', 60, 'D10 T20', '60 shut bust in 2'],
  ['straight', 'double', 50, 'DB', '0 open DB in 1'],
  ['straight', 'double', 25, 'SB', '25 open bust in 1'],
  ['straight', 'double', 32, 'S16 S16', '32 open bust in 2'],
  ['straight', 'double', 3, 'S1 S1', '3 open bust in 2'],
  ['straight', 'straight', 3, 'S1 S1 S1', '0 open S1 in 3'],
  ['straight', 'master', 60, 'T20', '0 open T20 in 1'],
  ['straight', 'double', 60, 'T20', '60 open bust in 1'],
] as const)('%s in, %s out, %i left: %s', (inMode, outMode, remaining, darts, expected) => {
  const match = started({ inMode, outMode, inputMode: 'dart' }, remaining);
  throwDarts(match, darts);
  expect(outcome(match)).toBe(expected);
});

it('knows every place of the board', () => {
  expect(['1', 'SB', 'DB', 'MISS'].map(number => dartHit('T', number).label)).toEqual(['T1', 'SB', 'DB', 'Miss']);
  expect(dartHit('S', 'MISS')).toEqual({ ring: 'S', number: '0', value: 0, label: 'Miss', miss: true });
});

// The limit is strict: a checkout of exactly 60 does not count as high, whatever the field name
// suggests.
it.each([
  [61, true],
  [60, false],
])('marks a checkout from %i: high %s', (remaining, high) => {
  const match = started({}, remaining);
  // A total that checks out is only held at this point; the visit is recorded once the number of
  // darts is given.
  expect(enterVisit(match, remaining)).toBe('finish');
  expect(x01Engine(match).visits).toHaveLength(0);
  expect(enterFinish(null, match, 'DOUBLE', 2)).toMatchObject({ checkout: remaining, checkout60Plus: high, darts: 2 });
});

// The first call fails because nothing waits, the second because the word does not fit straight
// out. A refused word leaves the waiting total in place, so the third call can still succeed.
it('asks for a finish that fits the out rule, and for one that waits', () => {
  const match = started({ outMode: 'straight' }, 40);
  expect(enterFinish(null, match, 'OUT', 1)).toBe(false);
  enterVisit(match, 40);
  expect(enterFinish(null, match, 'DOUBLE', 1)).toBe(false);
  expect(enterFinish(null, match, 'OUT', 1)).toBeTruthy();
});

it('lets an ordinary visit take the place of a finish that nobody confirmed', () => {
  const match = started({}, 40);
  enterVisit(match, 40);
  enterVisit(match, 20);
  expect(x01Engine(match).pendingFinish).toBeNull();
  // The visit of 20 passed the turn to b. Setting the index back lets a, now on 20, make a second
  // finish wait.
  x01Engine(match).activeIndex = 0;
  enterVisit(match, 20);
  enterBust(match);
  // The bust drops the waiting finish before its snapshot is taken, so undoing the bust cannot
  // bring it back.
  undoX01Action(match);
  expect(x01Engine(match).pendingFinish).toBeNull();
});

it('scores the typed total, or none, as a bust', () => {
  const match = started({});
  x01Engine(match).input = '60';
  expect(enterBust(match)).toMatchObject({ score: 60, pointsScored: 0, remainingAfter: 501, darts: 3 });
  // The first bust emptied the input and passed the turn, so this one scores 0 for b.
  expect(enterBust(match)).toMatchObject({ score: 0, playerId: 'b' });
});

it('stops scoring at the round limit until the Bull has decided', () => {
  const match = started({ roundLimit: 1 });
  enterVisit(match, 60);
  enterVisit(match, 60);
  // Once the Bull is due the turn does not pass, so the index stays on b.
  expect(x01Engine(match)).toMatchObject({ activeIndex: 1, pendingBull: { legNumber: 1, playerIds: ['a', 'b'] } });
  expect(visitRefusal(match, 60)).toBe('decider');
});

// Missing legs become an empty list, but a value that is not a list is refused and left untouched.
it.each([
  [undefined, null, []],
  ['lost', 'damaged', 'lost'],
])('scores with the legs %o: %s', (legs, refusal, kept) => {
  const match = started({});
  (match as { legs: unknown }).legs = legs;
  expect(visitRefusal(match, 60)).toBe(refusal);
  expect(match.legs).toEqual(kept);
});

it('keeps one snapshot of visit totals, also where a stored match has many', () => {
  const match = started({});
  const engine = x01Engine(match);
  engine.undoStack = Array.from({ length: 25 }, () => ({}));
  for (const total of [60, 45, 26]) enterVisit(match, total);
  // The snapshot left is the one taken before the third total: a has 501 - 60 = 441, b has 501 -
  // 45 = 456, and the 26 is not yet taken off.
  expect(engine.undoStack).toMatchObject([{ remaining: { a: 441, b: 456 } }]);
});

it('keeps the snapshots of the latest turn of darts', () => {
  const match = started({ inputMode: 'dart' });
  const kept = Array.from({ length: 7 }, () => {
    throwDarts(match, 'S1');
    return x01Engine(match).undoStack.length;
  });
  // The first dart of a turn drops the earlier snapshots and the next two add to them. A finished
  // turn can therefore be undone dart by dart until the next one begins.
  expect(kept).toEqual([1, 2, 3, 1, 2, 3, 1]);
});
