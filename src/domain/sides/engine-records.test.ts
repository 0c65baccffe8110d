/*
 * Feeds small documents to checkTeamData and checkTeamVersion. Builders make a sound match of each
 * kind and lay one changed engine field over it, so a refused case can be traced to that field by
 * its message.
 */
import { describe, expect, it } from 'vitest';
import type { EngineRecord, GolfGame, MatchRecord } from '../../data/records';
import { aDocument, aMatch, aNight } from '../../testing/documents';
import { aSidedMatch, startSides } from '../../testing/games/sides';
import { checkTeamData, checkTeamVersion } from './engine-records';

/**
 * The 0 for side two matters: a zero is a valid entry and must not be taken for an absent one.
 */
const both = { one: 1, two: 0 };
/**
 * The change is spread last, so it replaces a sound value of the engine.
 */
const x01 = (change: Partial<EngineRecord> = {}) =>
  startSides(aSidedMatch('a b', 'c'), { remaining: both, opened: both, sideLegWins: both, visits: [], ...change });
const cricket = (change: Partial<EngineRecord> = {}) =>
  startSides(aSidedMatch('a b c', 'd e', { type: 'cricket' }), { marks: both, points: both, events: [], ...change });
const relay = (change: Partial<EngineRecord> = {}) =>
  startSides(aSidedMatch('a', 'c', { type: 'party-killer', challengeGame: 'party-killer' }), {
    player: both,
    ...change,
  });

const documentOf = (match: MatchRecord) => aDocument({ nights: [aNight('n', [match])] });
const order = x01().engine!.turnOrder!;
/**
 * A real player of the Cricket match, but from side two, so the pair is wrong although both names
 * exist.
 */
const stranger = { playerId: 'd', sideId: 'one' };

describe('an engine between sides', () => {
  // The last two rows have sides without an engine, and an engine without sides; neither gives the
  // engine checks anything to refuse.
  it.each([x01(), cricket(), relay(), aSidedMatch('a', 'c'), aMatch('m', { engine: { kind: 'x01', undoStack: [] } })])(
    'that play can produce is sound (%#)',
    match => {
      expect(() => checkTeamData(documentOf(match))).not.toThrow();
    },
  );

  it.each([
    [x01({ kind: 'cricket' }), 'Team X01 engine must identify the Team X01 path.'],
    [x01({ opened: [] }), 'Team X01 engine opened is invalid.'],
    [x01({ remaining: { one: 501 } }), 'Team X01 engine remaining is missing MatchSide two.'],
    [x01({ turnOrder: order.slice(1) }), 'Team X01 turnOrder does not match the Side roster rotation.'],
    [
      x01({ turnOrder: order.map(turn => ({ ...turn, sideId: 'one' })) }),
      'Team X01 turnOrder contains an invalid Side/Player reference.',
    ],
    [x01({ turnCursor: 4 }), 'Team X01 turnCursor is invalid.'],
    [x01({ turnCursor: 1.5 }), 'Team X01 turnCursor is invalid.'],
    [x01({ visits: [null] }), 'Team X01 visit contains an invalid human/Side reference.'],
    [x01({ visits: 'none' }), 'Team X01 visit contains an invalid human/Side reference.'],
    [cricket({ teamMode: false }), 'Team game turn order does not match the Side rosters.'],
    [cricket({ turnCursor: -1 }), 'Team game engine turn cursor is invalid.'],
    [cricket({ events: [stranger] }), 'Team game event contains an invalid Side/Player reference.'],
    [cricket({ points: { one: 0 } }), 'Team target engine is missing Side-owned board state.'],
    [relay({ player: { one: {}, two: null } }), 'Team Relay engine is missing Side-owned routine state.'],
  ])('that it cannot is refused (%#)', (match, message) => {
    expect(() => checkTeamData(documentOf(match))).toThrow(message);
  });
});

it('team data comes with the current version only, and never with golf', () => {
  const golf = (playMode: string) => aDocument({ golfGames: [{ id: 'g', playMode } as unknown as GolfGame] });
  expect(() => checkTeamData(golf('teams'))).toThrow('Team Golf is not implemented in this v11 foundation.');
  expect(() => checkTeamData(golf('individual'))).not.toThrow();
  // A winning side alone, without any sides, already counts as team data.
  for (const document of [golf('teams'), documentOf(aMatch('m', { winnerSideId: 'one' }))]) {
    expect(() => checkTeamVersion(document)).not.toThrow();
    expect(() => checkTeamVersion({ ...document, version: 10 })).toThrow('No Team downgrade is supported.');
  }
});
