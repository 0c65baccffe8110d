/*
 * Importing './modules' runs its Vq.define calls, and the tests then call Teams and TurnOrder
 * through Vq, as other modules do.
 */
import { expect, it } from 'vitest';
import { Vq } from '../../core/root';
import { aMatch } from '../../testing/documents';
import { aSidedMatch, throwers } from '../../testing/games/sides';
import './modules';

/**
 * A result of type never fits wherever a value is expected, so calls can be nested without casts.
 */
type Api = Record<string, (...args: unknown[]) => never>;
const { Teams, TurnOrder } = Vq as unknown as Record<string, Api>;

it('sides are handed out in copies, and only when there are two', () => {
  const match = aSidedMatch('a b', 'x');
  // Emptying the returned list must leave the match with its two sides.
  (Teams!.sides!(match) as unknown[]).length = 0;
  expect(match.sides).toHaveLength(2);
  expect(Teams!.sides!({ sides: [{}, {}, {}] })).toEqual([]);
  expect(Teams!.membership!(match)).toEqual([
    { sideId: 'one', name: '', playerIds: ['a', 'b'] },
    { sideId: 'two', name: '', playerIds: ['x'] },
  ]);
  // In turn: the id of the first side, the key from a draft's turn order, and null when neither
  // exists.
  expect([match, { turnOrder: { startingSideKey: 'B' } }, {}].map(Teams!.startingSideKey!)).toEqual(['one', 'B', null]);
  expect([Teams!.balanceDraft!(), Teams!.moveDraftPlayer!('a', 'B')]).toEqual([false, false]);
});

it('a throwing order is told for every kind of record', () => {
  const { general, forLeg, validateDraft, golfNextHole } = TurnOrder!;
  const alone = aMatch('m', { throwOrder: ['b', 'a'] });
  const players = [
    { playerId: 'b', index: 0 },
    { playerId: 'a', index: 1 },
  ];
  // Without sides the leg number changes nothing, and throwOrder goes before playerIds.
  expect([general!(alone), forLeg!(alone, 2), general!({ participantIds: ['b', 'a'] })]).toEqual(
    Array(3).fill(players),
  );
  expect(throwers(general!(aSidedMatch('a b', 'x')))).toBe('a x b x');
  expect(throwers(forLeg!(aSidedMatch('a b', 'x'), 2))).toBe('x b x a');
  expect([general!(null), golfNextHole!({}, '1')]).toEqual([[], []]);
  expect(() => general!({ turnOrder: {} })).toThrow();
  expect(validateDraft!()).toEqual({ valid: false, errors: ['Shared setup is not active.'] });
});
