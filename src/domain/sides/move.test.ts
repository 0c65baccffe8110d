/*
 * Tests moving a player to a place or by steps: places beyond either end are clamped, repeats and
 * blanks dropped, and strangers move nobody.
 */
import { expect, it } from 'vitest';
import { ui653Move, ui653MoveBy } from './move';

it.each([
  ['b', 0, 'b a c'],
  ['a', 9, 'b c a'],
  ['c', -3, 'c a b'],
  ['x', 0, 'a b c'],
])('%s put at place %i', (id, place, order) => {
  expect(ui653Move(['a', 'b', '', 'a', 'c'], id, place).join(' ')).toBe(order);
});

it.each([
  ['b', 1, 'a c b'],
  ['a', -1, 'a b c'],
  ['c', 1, 'a b c'],
  ['x', 1, 'a b c'],
])('%s moved by %i', (id, by, order) => {
  expect(ui653MoveBy(['a', 'b', 'c'], id, by).join(' ')).toBe(order);
});
