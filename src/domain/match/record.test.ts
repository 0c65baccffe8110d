/*
 * Builds records with `makeMatch` and checks the defaults, the replacement of unknown rules and
 * the copying of extras.
 */
import { expect, it } from 'vitest';
import { makeMatch } from './record';

const made = (type: string, ...rest: [bestOf?: number | null, outMode?: string, extra?: object]) =>
  makeMatch('a', 'b', 0, type, null, 1, rest[0], rest[1], { ...rest[2] });

it('makes a match of one player when both are the same', () => {
  expect(makeMatch('a', 'a', 0, '501', null, 1)).toMatchObject({ playerIds: ['a'], legWins: { a: 0 } });
});

// 301 gets best of 3, other types 1. "treble" and "visits" are not accepted values, so they fall
// back to the defaults, while the board number given in the extras replaces 1.
it.each([
  [made('301'), { bestOf: 3, status: 'not-started', engine: null }],
  [made('501'), { bestOf: 1, outMode: 'double', inMode: 'straight', inputMode: 'round' }],
  [
    made('301', 1, 'treble', { inMode: 'treble', inputMode: 'visits' }),
    { bestOf: 1, outMode: 'double', inMode: 'straight', inputMode: 'round' },
  ],
  [
    made('501', 5, 'master', { inMode: 'double', inputMode: 'dart', boardNumber: 4 }),
    { outMode: 'master', inMode: 'double', inputMode: 'dart', boardNumber: 4 },
  ],
])('fills in the rules nobody chose (%#)', (match, expected) => {
  expect(match).toMatchObject(expected);
});

it('keeps no reference to what it was given', () => {
  const targets = ['20'];
  const match = made('cricket', 1, 'double', { targets });
  // Changing the list after the match is made shows that the extras were cloned.
  targets.push('19');
  expect(match.targets).toEqual(['20']);
});
