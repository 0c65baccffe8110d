/*
 * Holds the two-member side rules and the four-turn engine checks to records that just pass and
 * records that just fail. The first test runs a table of matches through validatePairSides and
 * compares the thrown message, with null standing for acceptance. The second creates a side, then
 * starts engines from the same match builder and spoils them.
 */
import { describe, expect, it } from 'vitest';
import type { MatchRecord } from '../../data/records';
import { aPlayer } from '../../testing/documents';
import { aSidedMatch, startSides } from '../../testing/games/sides';
import { validateFourTurnGame, validateFourTurnX01 } from './pair-engines';
import { createPairSide, validatePairSides } from './pair-sides';

describe('the rules of sides with two members', () => {
  const pairs = (change: Partial<MatchRecord> = {}) => aSidedMatch('a b', 'c d', change);
  const players = ['a', 'b', 'c', 'd', 'e', 'f'].map(id => aPlayer(id));
  const third = { id: 'three', playerIds: ['e', 'f'], displayName: null, competitionEntryId: null };
  // Adds the side of e and f to a valid pair match. Only the type then decides: cricket allows up
  // to four sides, 501 exactly two.
  const three = (type: string) => {
    const match = pairs({ type });
    return { ...match, sides: [...match.sides!, third], playerIds: ['a', 'b', 'c', 'd', 'e', 'f'] };
  };

  it.each([
    [pairs(), null],
    [three('cricket'), null],
    [three('501'), 'This Team Match requires exactly 2 MatchSides.'],
    [aSidedMatch('a b', 'c'), 'Every v6 Team MatchSide requires exactly 2 Players.'],
    [pairs({ playMode: 'individual' }), 'Individual Match cannot contain Team MatchSides.'],
    [pairs({ sides: [] }), 'Team Match requires MatchSides.'],
    [aSidedMatch('a a', 'c d'), 'MatchSide one contains duplicate Player a.'],
    [aSidedMatch('a b', 'b c'), 'Player b appears on more than one MatchSide.'],
  ])('hold or not (%#)', (match, message) => {
    const known = new Map(players.map(player => [player.id, player]));
    // Failing rows pass the players as an array and accepted rows as a Map, so both forms of the
    // argument are exercised.
    if (message) expect(() => validatePairSides(match, players)).toThrow(message);
    else expect(validatePairSides(match, known)).toBe(true);
  });

  it('want two members of a new side, and four turns in an order', () => {
    expect(() => createPairSide({ playerIds: ['a'] }, { players })).toThrow('requires exactly 2 Players.');
    expect(createPairSide({ playerIds: ['a', 'b'] }, { players }).playerIds).toEqual(['a', 'b']);
    const tally = { one: 0, two: 0 };
    const x01 = startSides(pairs(), { remaining: tally, opened: tally, sideLegWins: tally });
    expect(validateFourTurnX01(x01)).toBe(true);
    // The engine has just passed, so the error can only come from this decider, which lacks its
    // representatives.
    x01.engine!.decider = { type: 'bull' } as never;
    expect(() => validateFourTurnX01(x01)).toThrow('Team X01 decider is malformed.');
    // Four players, but three against one: the turn order this produces does not have four
    // entries.
    const cricket = startSides(aSidedMatch('a b c', 'd', { type: 'cricket' }));
    expect(() => validateFourTurnGame(cricket)).toThrow('requires four human turn-order entries.');
  });
});
