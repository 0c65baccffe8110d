/*
 * Checks how two sides alternate, how the order shifts from leg to leg, and what moves its
 * starting point: a chosen or drawn starter, or an anchor leg. Orders are compared as strings of
 * player ids. The draw case replaces `clock.random`, which is put back after each test.
 */
import { afterEach, describe, expect, it } from 'vitest';
import { clock } from '../../core/clock';
import { aSidedMatch, throwers } from '../../testing/games/sides';
import { hfOrder, t641LegTurnOrder } from './order';

const { random } = clock;
afterEach(() => {
  clock.random = random;
});

const legs = (match: ReturnType<typeof aSidedMatch>, ...numbers: number[]) =>
  numbers.map(leg => throwers(t641LegTurnOrder(match, leg)));

describe('two sides throw in turn', () => {
  it.each([
    ['a', 'x', 'a x'],
    ['a b', 'x', 'a x b x'],
    ['b a', 'x', 'b x a x'],
    ['a', 'x y z', 'a x a y a z'],
    ['a b', 'x y', 'a x b y'],
    ['a b c', 'x y', 'a x b y c x a y b x c y'],
    ['a b', 'x y z', 'a x b y a z b x a y b z'],
    ['a b c', 'x y z', 'a x b y c z'],
  ])('%s against %s: %s', (first, second, expected) => {
    expect(throwers(hfOrder(aSidedMatch(first, second)))).toBe(expected);
  });

  it('each leg starts one turn further on', () => {
    expect(legs(aSidedMatch('a b', 'x'), 1, 2, 3, 4, 5)).toEqual([
      'a x b x',
      'x b x a',
      'b x a x',
      'x a x b',
      'a x b x',
    ]);
    const uneven = aSidedMatch('a b c', 'x y');
    expect(legs(uneven, 2)).toEqual(['x b y c x a y b x c y a']);
    // Three against two takes 3 * 2 / 1 = 6 rounds, so 12 turns; leg 13 shifts by 12 % 12 = 0 and
    // equals leg 1.
    expect(legs(uneven, 13)).toEqual(legs(uneven, 1));
  });

  it('a chosen starter opens the first leg only', () => {
    const match = aSidedMatch('a b', 'x y', { startPolicy: 'chosen', startingPlayerId: 'b' });
    expect(legs(match, 1, 2, Number.NaN)).toEqual(['b y a x', 'x b y a', 'b y a x']);
    // An id that is not in the order gives index -1, which is raised to 0.
    match.startingPlayerId = 'somebody else';
    expect(legs(match, 1)).toEqual(['a x b y']);
  });

  it('a starter left to chance is drawn once', () => {
    const match = aSidedMatch('a b', 'x', { startPolicy: 'random' });
    clock.random = () => 0.5;
    expect(legs(match, 1)).toEqual(['b x a x']);
    // The drawn id stays on the match, so another random value no longer moves the start.
    clock.random = () => 0;
    expect(legs(match, 1)).toEqual(['b x a x']);
    expect(match.resolvedStartingPlayerId).toBe('b');
  });

  it('a changed order counts from the leg in which it took effect', () => {
    const match = aSidedMatch('x', 'a b', { orderAnchorLeg: 3 });
    // Leg 3 shifts by 3 - 3 = 0, while leg 2 lies before the anchor and still shifts by 1.
    expect(legs(match, 2, 3, 4, 5)).toEqual(['a x b x', 'x a x b', 'a x b x', 'x b x a']);
    match.orderAnchorLeg = 0;
    expect(legs(match, 3)).toEqual(['x b x a']);
  });
});
