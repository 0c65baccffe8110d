import { afterEach, expect, it } from 'vitest';
import type { JsonRecord } from '../../../core/json';
import type { MatchRecord } from '../../../data/records';
import { aMatch } from '../../../testing/documents';
import { aSidedMatch, startSides } from '../../../testing/games/sides';
import { ui653CurrentPlayerId } from '../../sides/thrower';
import { targetTurns } from './target-turns';
import { canUndoDart, previousTurn, takeBackTurn, turnRules } from './turns';

afterEach(() => {
  turnRules.target = null;
});

/** Darts by their throwers: `aaabb`. */
const darts = (throwers: string, sides?: Record<string, string>): JsonRecord[] =>
  [...throwers].map(playerId => ({ playerId, ...(sides && { sideId: sides[playerId] }) }));

/**
 * The one snapshot in undoStack is needed for `canUndoDart`, which also wants a dart in the open
 * turn.
 */
const cricket = (throwers: string, dartsInTurn: number, engine: object = {}): MatchRecord =>
  aMatch('m', {
    type: 'cricket',
    status: 'in-progress',
    engine: { kind: 'cricket', undoStack: [{}], activeIndex: 0, events: darts(throwers), dartsInTurn, ...engine },
  });

// The open darts are cut off and the three before them must share a thrower. For aaabbba with 1
// open that is darts 3 to 5, all b; for aabbb with 1 open it is abb, so there is no turn.
it.each([
  ['aaabbba', 1, {}, 'b'],
  ['aaa', 0, {}, 'a'],
  ['aaab', 1, {}, 'a'],
  ['aa', 2, {}, ''],
  ['aabbbb', 0, {}, 'b'],
  ['aabbb', 1, {}, ''],
  ['aaabbb', 0, { decider: {} }, ''],
])('after %s with %i darts in the turn and %o, the turn before is of "%s"', (throwers, open, engine, player) => {
  turnRules.target = targetTurns(() => {});
  expect(previousTurn(cricket(throwers, open, engine))?.playerId ?? '').toBe(player);
});

/** Stands for the replay of a Cricket leg. */
const rebuild = (match: MatchRecord, events: JsonRecord[]) =>
  Object.assign(match.engine!, { events, dartsInTurn: 0, undoStack: [], activeIndex: 0, turnCursor: 0 });

it('removes the turn in progress and the one before it; its player throws next', () => {
  turnRules.target = targetTurns(rebuild);
  const match = cricket('aaabbba', 1);
  expect(canUndoDart(match)).toBe(true);
  expect(takeBackTurn(match)).toMatchObject({ kind: 'cricket', playerId: 'b', partial: 1, start: 3, end: 6 });
  // The replay sets activeIndex to 0, which is a; b is to throw only because `rewind` names the
  // turn's player afterwards.
  expect([match.engine!.events, ui653CurrentPlayerId(match)]).toEqual([darts('aaa'), 'b']);
});

it('lets the same member of a side throw again', () => {
  turnRules.target = targetTurns(rebuild);
  const sides = { a: 'one', b: 'one', c: 'two' };
  // Members a and b share a side, so going back to the side alone would not be enough to find b.
  const match = startSides(aSidedMatch('a b', 'c', { type: 'cricket' }), { events: darts('aaacccbbb', sides) });
  expect(takeBackTurn(match)).toMatchObject({ playerId: 'b', sideId: 'one', team: true });
  expect(ui653CurrentPlayerId(match)).toBe('b');
});

it('leaves the match alone when the replay fails', () => {
  turnRules.target = targetTurns(match => {
    // The engine is lost before the error, so the test passes only if `wholly` puts it back.
    match.engine = null;
    throw new Error('damaged');
  });
  const match = cricket('aaabbb', 0);
  expect(() => takeBackTurn(match)).toThrow('damaged');
  expect(match).toEqual(cricket('aaabbb', 0));
});
