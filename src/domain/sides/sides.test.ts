/*
 * Checks how a record is read as a contest between sides or between single players, and which team
 * matches may be created or kept. The reading half covers play mode, participants, names, game
 * kinds and results; the other half covers building sides and validating them. Player names and
 * eligibility come from the document state, which is replaced before each test. Many records are
 * plain partial objects, because the readers also have to cope with older or incomplete shapes.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { replaceState } from '../../data/document';
import type { MatchRecord } from '../../data/records';
import { aDocument, aMatch, aPlayer } from '../../testing/documents';
import { aSidedMatch } from '../../testing/games/sides';
import {
  competitorIds,
  getMatchSides,
  getParticipantPlayerIds,
  getParticipantResult,
  getPlayMode,
  opponentsOf,
  opposing,
  resolveMatchWinner,
  t65IsExpandedTeam,
  t641IsTeamX01,
  t641SideLabel,
} from './sides';
import { createTeamMatchRecord, createTeamMatchSides, validateMatchSides } from './validation';

beforeEach(() => {
  const players = ['a', 'b', 'c', 'x', 'y', 'z'].map(id => aPlayer(id));
  const guest = aPlayer('guest', { playerType: 'guest' });
  // `gone` is inactive: the creation cases refuse this player, while the stored-match cases accept
  // the same id.
  replaceState(aDocument({ players: [...players, guest, aPlayer('gone', { active: false })] }));
});

describe('who takes part', () => {
  it('is played alone unless the record says otherwise', () => {
    expect([getPlayMode({}), getPlayMode(null), getPlayMode({ playMode: 'teams' })]).toEqual([
      'individual',
      'individual',
      'teams',
    ]);
    // A missing or null mode falls back to `individual`, but an unknown one throws, so a misspelt
    // mode cannot pass for solo play.
    expect(() => getPlayMode({ playMode: 'squad' })).toThrow('Unsupported playMode squad.');
  });

  // The rows follow the order of the fallbacks: sides, `playerIds`, `participantIds`,
  // `participants`, then `a` and `b`. An empty list counts as absent, duplicates are dropped, a
  // seat's `playerId` goes before its own `id`, and a null opponent is left out.
  it.each([
    [aSidedMatch('a b', 'x'), ['a', 'b', 'x']],
    [{ playerIds: ['b', 'a', 'b'], participantIds: ['c'] }, ['b', 'a']],
    [{ playerIds: [], participantIds: ['c'] }, ['c']],
    [{ participants: [{ playerId: 'a', id: 'seat' }, { id: 'b' }] }, ['a', 'b']],
    [{ a: 'x', b: null }, ['x']],
  ])('is told by the first list that is there (%#)', (record, expected) => {
    expect(getParticipantPlayerIds(record)).toEqual(expected);
  });

  it('scores as a side or alone', () => {
    expect(competitorIds(aSidedMatch('a b', 'x'))).toEqual(['one', 'two']);
    expect(competitorIds(aMatch('m', { sides: [] }))).toEqual(['a', 'b']);
    // Sides are ignored unless `playMode` is `teams`, even when the record carries some.
    expect(getMatchSides({ sides: [{ id: 'one' }] })).toEqual([]);
  });

  it.each([
    [aSidedMatch('a b', 'x'), 'a & b vs x'],
    [aMatch('m', { playerIds: ['a', 'b', 'x'] }), 'a vs b vs x'],
  ])('is named with those of a side together (%#)', (match, expected) => {
    expect(opponentsOf(match)).toBe(expected);
    // `opposing` cuts the flat player list at the size of the first side, here after two of `a b
    // x`, so it relies on `playerIds` listing that side first. Ids can be compared with the
    // displayed names because they are the same in these fixtures.
    expect(opposing(match.playerIds, match).map(names => names.join(' & '))).toEqual(expected.split(' vs '));
  });

  // The two booleans are team X01 and expanded team play. `333` counts as X01 because a type of
  // two to four digits is enough. Both can be false: `party-golf` is not among the team
  // challenges, and the last row is not team play at all.
  it.each<[Partial<MatchRecord>, boolean, boolean]>([
    [{ type: '333' }, true, false],
    [{ type: 'mickey' }, false, true],
    [{ type: 'party-killer', challengeGame: 'party-killer' }, false, true],
    [{ type: 'party-golf', challengeGame: 'party-golf' }, false, false],
    [{ type: '501', playMode: 'individual' }, false, false],
  ])('plays %o between sides', (change, x01, expanded) => {
    const match = aSidedMatch('a', 'x', change);
    expect([t641IsTeamX01(match), t65IsExpandedTeam(match)]).toEqual([x01, expanded]);
  });
});

describe('how it ended', () => {
  const won = aSidedMatch('a b', 'x', { status: 'completed', winnerSideId: 'one' });

  // With a winner set, a participant gets a win or a loss whatever the status. Without one,
  // `completed` and the older `complete` both give `completed`, and any other status gives `none`.
  // Someone who did not take part gets `none` even though the match was won.
  it.each([
    [won, 'b', { participated: true, sideId: 'one', outcome: 'win' }],
    [won, 'x', { participated: true, sideId: 'two', outcome: 'loss' }],
    [won, 'c', { participated: false, sideId: null, outcome: 'none' }],
    [aSidedMatch('a', 'x'), 'a', { participated: true, sideId: 'one', outcome: 'none' }],
    [aMatch('m', { winnerId: 'a' }), 'b', { participated: true, sideId: null, outcome: 'loss' }],
    [{ participantIds: ['a'], status: 'complete' }, 'a', { participated: true, sideId: null, outcome: 'completed' }],
  ])('for every member of a side alike (%#)', (record, playerId, expected) => {
    expect(getParticipantResult(record, playerId)).toEqual(expected);
  });

  it('names the winner by what the record is', () => {
    expect(resolveMatchWinner(won)).toEqual({ kind: 'side', id: 'one' });
    // Without team mode the side winner is ignored and `winnerId` counts; a blank id is no winner.
    expect(resolveMatchWinner({ winnerSideId: 'one', winnerId: 'a' })).toEqual({ kind: 'player', id: 'a' });
    expect(resolveMatchWinner({ winnerId: ' ' })).toBeNull();
  });
});

it('a side goes by its name, else by its members', () => {
  const [side] = createTeamMatchSides([['a', 'b'], ['x']]);
  expect(t641SideLabel(side)).toBe('a & b');
  expect(t641SideLabel({ ...side!, displayName: 'Owls' })).toBe('Owls');
  // Joining no members gives an empty text, which falls through to `Team`.
  expect(t641SideLabel({ ...side!, playerIds: [] })).toBe('Team');
  expect(t641SideLabel(null)).toBe('Team');
});

describe('a team match', () => {
  it('is made of new sides, guests among them', () => {
    const match = createTeamMatchRecord({
      type: 'cricket',
      sides: [{ playerIds: ['a', 'guest'], displayName: ' ' }, { playerIds: ['x'] }],
      extra: { status: 'completed', playMode: 'individual', winnerId: 'a' },
    });
    expect(match).toMatchObject({
      playMode: 'teams',
      playerIds: ['a', 'guest', 'x'],
      status: 'completed',
      winnerId: null,
      legWins: {},
      engine: null,
    });
    expect(match.sides![0]).toMatchObject({ id: expect.stringMatching(/^side_/), displayName: null });
  });

  // `toThrow` with a string looks for it within the message. An empty `id` is refused, whereas the
  // case above leaves the id out and gets a generated one.
  it.each([
    [{ sides: [] }, 'Competitive Team Match creation requires at least two MatchSides.'],
    [{}, 'Team assignments must be an array.'],
    [{ sidePlayerIds: [['a']] }, 'A competitive Team match requires exactly two MatchSides.'],
    [{ sidePlayerIds: [['a'], ['x'], ['y']] }, 'A competitive Team match requires exactly two MatchSides.'],
    [{ sidePlayerIds: [['a'], []] }, 'Each MatchSide requires at least one real Player.'],
    [{ sidePlayerIds: [['a', 'a'], ['x']] }, 'A Player cannot appear twice inside one MatchSide.'],
    [{ sidePlayerIds: [['a'], ['a']] }, 'Player a appears on more than one MatchSide.'],
    [{ sidePlayerIds: [['a'], ['nobody']] }, 'Unknown Player nobody.'],
    [{ sidePlayerIds: [['a'], ['gone']] }, 'Player gone is not eligible for a new Team Match.'],
    [{ sides: [{ id: '', playerIds: ['a'] }, { playerIds: ['x'] }] }, 'MatchSide requires a stable generated ID.'],
  ])('is not made of %o', (input, message) => {
    expect(() => createTeamMatchRecord(input)).toThrow(message);
  });

  it.each([
    ['x'.repeat(70), true],
    ['x'.repeat(71), false],
    [' Owls', false],
    ['Ow\nls', false],
  ])('takes a name or refuses it (%#)', (displayName, fits) => {
    // Creation is wrapped in a function so that `toThrow` can catch the error; the accepting
    // branch calls it directly.
    const make = () => createTeamMatchSides([{ playerIds: ['a'], displayName }, ['x']]);
    if (fits) expect(make()[0]!.displayName).toBe(displayName);
    else expect(make).toThrow('up to 70 characters');
  });

  // A null message means that the record is sound. A stored match may still include the inactive
  // player, and side rules do not bind an individual match, so its unknown `winnerSideId` passes.
  // In the last row the members are right but their order is not: the sides give `a gone x`, not
  // `a x gone`.
  it.each<[Partial<MatchRecord>, string | null]>([
    [{}, null],
    [{ winnerSideId: 'two' }, null],
    [{ playMode: 'individual', winnerSideId: 'nobody' }, null],
    [{ winnerSideId: 'three' }, 'Team Match winnerSideId must reference a participating MatchSide.'],
    [{ winnerId: 'a' }, 'Team Match winnerId must be null.'],
    [{ playerIds: ['a', 'x', 'gone'] }, 'must exactly equal the ordered MatchSide human participant projection.'],
  ])('as stored, with %o, is sound or not', (change, message) => {
    const match = aSidedMatch('a gone', 'x', change);
    if (message) expect(() => validateMatchSides(match)).toThrow(message);
    else expect(validateMatchSides(match)).toBe(true);
  });
});
