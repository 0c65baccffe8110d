/*
 * Checks which matches count for a player, which records refer to a player, and how deletion
 * depends on those references. Small documents are put together from the fixtures below, where a
 * to d are players and s1 and s2 are sides. The two tables pass their parts through aDocument and
 * compare plain counts or labels, so a row shows the rule by its data alone. The deletion tests
 * then take one player whom nothing names and one in a running match, and look at the same
 * document before and after.
 */
import { describe, expect, it } from 'vitest';
import type { GolfGame, MatchRecord, StateDocument } from '../../../data/records';
import { aDocument, aMatch, aNight } from '../../../testing/documents';
import { deriveMatchCountsByPlayer } from '../match-counts';
import { deletePlayerIfSafe } from './deletion';
import { getPlayerDependencyInfo } from './dependencies';

/**
 * Names only the winner; the other player comes from aMatch, and the expected counts show that its
 * players are a and b.
 */
const done: Partial<MatchRecord> = { status: 'completed', winnerId: 'a' };
const sides = [
  { id: 's1', playerIds: ['a', 'b'], displayName: null, competitionEntryId: null },
  { id: 's2', playerIds: ['c', 'd'], displayName: null, competitionEntryId: null },
];
/**
 * playerIds names only x, so the expected a, b, c and d can come from nothing but the sides.
 * `change` is spread last and may override any of this.
 */
const teams = (change: Partial<MatchRecord> = {}) =>
  aMatch('t', { playMode: 'teams', sides, status: 'completed', winnerSideId: 's1', playerIds: ['x'], ...change });
/**
 * A night without this mode is casual, as the label 'Casual/Practice activity' further down shows,
 * and its matches count only once the night is complete.
 */
const league = (match: MatchRecord, change = {}) => aNight('n', [match], { mode: 'league', ...change });
/**
 * Complete unless a row says otherwise; the row for golf still in play overrides the status.
 */
const golf = (change = {}) => ({ id: 'g', status: 'complete', participantIds: ['a', 'b'], ...change }) as GolfGame;

describe('match counts', () => {
  // Each row holds a title, the parts of a document and the expected counts. A player without a
  // counted match is absent from the result, not listed with 0.
  it.each<[string, Partial<StateDocument>, Record<string, number>]>([
    ['a league match as soon as it is completed', { nights: [league(aMatch('m', done))] }, { a: 1, b: 1 }],
    ['no match of a cancelled night', { nights: [league(aMatch('m', done), { status: 'cancelled' })] }, {}],
    ['no casual game that is not kept yet', { nights: [aNight('n', [aMatch('m', done)])] }, {}],
    ['a kept casual game', { nights: [aNight('n', [aMatch('m', done)], { status: 'complete' })] }, { a: 1, b: 1 }],
    ['no practice', { nights: [league(teams({ challengeGame: 'practice-170' }))] }, {}],
    ['no solo game', { nights: [league(aMatch('m', { ...done, playerIds: ['a'] }))] }, {}],
    ['every member of both sides', { nights: [league(teams())] }, { a: 1, b: 1, c: 1, d: 1 }],
    [
      'golf by its game, not by its place in the night',
      { nights: [league(aMatch('m', { ...done, type: 'golf' }))], golfGames: [golf()] },
      { a: 1, b: 1 },
    ],
    [
      'a tournament match once, wherever it is listed',
      {
        tournaments: [
          { id: 't', eventStages: [{ matches: [aMatch('m', done)], rounds: [{ matches: [aMatch('m', done)] }] }] },
          {
            id: 'c',
            knockout: {
              rounds: [
                [
                  { id: 'm', a: 'a', b: 'c', winnerId: 'c' },
                  { id: 'n', a: 'a', b: 'b' },
                ],
              ],
            },
          },
          {
            id: 'r',
            rounds: [{ number: 1, matches: [{ id: 'm', a: 'a', b: 'd', winnerId: 'd', status: 'in-progress' }] }],
          },
        ],
      },
      { a: 2, b: 1, c: 1 },
    ],
    ['nothing in an empty document', {}, {}],
  ])('know %s', (_what, parts, expected) => {
    // In the tournament row a reaches 2: match m of t counts once though a stage and its round
    // both list it, and m of c counts as another match despite the same id. The game between a and
    // b in c has no winner and the one in r is in progress, so neither adds anything and d does
    // not appear.
    expect(Object.fromEntries(deriveMatchCountsByPlayer(aDocument(parts)))).toEqual(expected);
  });
});

describe('what refers to a player', () => {
  // Keeps only the labels, in the order in which they are found: a night comes before its matches,
  // and a tournament before its own.
  const contextsOf = (parts: Partial<StateDocument>, playerId = 'a') => {
    const { activeContexts, historicalContexts } = getPlayerDependencyInfo(aDocument(parts), playerId);
    return { active: activeContexts.map(({ label }) => label), past: historicalContexts.map(({ label }) => label) };
  };

  // After the title and the parts come the labels expected as active and then those expected as
  // past.
  it.each<[string, Partial<StateDocument>, string[], string[]]>([
    [
      'a closed night that only lists them',
      { nights: [league(aMatch('m', { playerIds: ['b', 'c'] }), { participantIds: ['a'], status: 'complete' })] },
      [],
      ['League activity'],
    ],
    ['a running night', { nights: [league(aMatch('m'))] }, ['League activity', 'Active match'], []],
    [
      'a match that this device has scored for the league',
      { nights: [aNight('n', [aMatch('m', done)], { vqVenueProxy: true, participantIds: ['a', 'b'] })] },
      [],
      ['Completed match'],
    ],
    [
      'a cancelled match',
      { nights: [aNight('n', [aMatch('m', { status: 'cancelled' })])] },
      ['Casual/Practice activity'],
      [],
    ],
    [
      'the winner of a stage',
      { nights: [aNight('n', [], { mode: 'league', stagePlans: [{ winnerId: 'a' }] as never })] },
      ['League activity'],
      [],
    ],
    [
      'a side of a team match',
      { nights: [league(teams(), { status: 'complete' })] },
      [],
      ['League activity', 'Completed match'],
    ],
    [
      'a dart in an engine',
      {
        nights: [
          league(aMatch('m', { playerIds: ['b'], engine: { kind: 'x', undoStack: [], events: [{ playerId: 'a' }] } })),
        ],
      },
      ['League activity', 'Active match'],
      [],
    ],
    [
      'golf',
      { golfGames: [golf({ status: 'active', participantIds: [], holeResults: [{ winnerId: 'a' }] })] },
      ['Active Golf'],
      [],
    ],
    [
      'a tournament',
      {
        tournaments: [
          {
            id: 't',
            status: 'completed',
            playerIds: ['a'],
            rounds: [{ number: 1, matches: [{ id: 'm', a: 'a', b: 'b', winnerId: 'b' }] }],
          },
        ],
      },
      [],
      ['Completed Tournament', 'Completed Tournament match'],
    ],
    [
      'only a seat of a tournament match',
      { tournaments: [{ id: 't', playerIds: ['b'], matches: [{ id: 'm', a: 'a', b: 'b' }] }] },
      ['Active Tournament match'],
      [],
    ],
    ['old records', { records: { best: { holderIds: ['a'] } }, awards: [{ sideId: 'a' }] }, [], ['Records source']],
    [
      'only things called like them',
      {
        nights: [
          aNight('n', [
            aMatch('m', {
              playerIds: ['b'],
              engine: {
                kind: 'a',
                undoStack: [],
                turnOrder: [{ sideId: 'a', playerId: 'b', memberIndex: 0 }],
                events: [{ winnerSideId: 'a' }],
              },
            }),
          ]),
        ],
      },
      [],
      [],
    ],
  ])('%s', (_what, parts, active, past) => {
    // A cancelled match appears in neither list, though its running night is still active. With
    // vqVenueProxy it is the other way round: the night appears in neither, and its completed
    // match is history. In the golf row the winner of a hole is enough, since participantIds is
    // empty.
    expect(contextsOf(parts)).toEqual({ active, past });
  });

  // Asks about s1, which stands in the match as a side's id, as winnerSideId and as the sideId of
  // a pending finish. If one of these were read as a player, the lists would not be empty.
  it('does not mistake a side for a player', () => {
    expect(
      contextsOf(
        { nights: [league(teams({ engine: { kind: 'x', undoStack: [], pendingFinish: { sideId: 's1' } } }))] },
        's1',
      ),
    ).toEqual({ active: [], past: [] });
  });
});

describe('deletion', () => {
  it('takes the record alone, for good, and leads screens elsewhere', () => {
    // The match is still running but seats only b and c, so nothing refers to a.
    const nights = [league(aMatch('m', { playerIds: ['b', 'c'] }))];
    const document = aDocument({ nights });
    Object.assign(document.ui, { statsPlayer: 'a', historyPlayer: 'b', playerProfileId: 'a', achievementPlayer: 'a' });
    // This is b, the next player after a. Being inactive, b must be passed over, so
    // achievementPlayer moves on to c.
    document.players[1]!.active = false;

    expect(deletePlayerIfSafe(document, 'a').deleted).toBe(true);
    expect(document.players.map(player => player.id)).toEqual(['b', 'c', 'd', 'e', 'f']);
    // The time comes from the clock, so only its type is checked.
    expect(document.localPlayerRemovals).toEqual({ a: { removedAt: expect.any(String) } });
    // Checks identity, not equality: deletion builds a new list of players but must leave the very
    // same nights in place.
    expect(document.nights).toBe(nights);
    // historyPlayer pointed at b, who stays, so it must not be reset with the others.
    expect(document.ui).toMatchObject({
      statsPlayer: 'all',
      historyPlayer: 'b',
      playerProfileId: '',
      achievementPlayer: 'c',
    });
  });

  it('changes nothing when anything refers to the player', () => {
    const document = aDocument({ nights: [league(aMatch('m'))] });
    // Deletion works on the document in place, so its earlier state has to be kept as text for the
    // comparison.
    const before = JSON.stringify(document);
    // Both the night and its match refer to a, but matchCount leaves the night out and gives 1.
    expect(deletePlayerIfSafe(document, 'a')).toMatchObject({ deleted: false, impact: { matchCount: 1 } });
    expect(JSON.stringify(document)).toBe(before);
  });
});
