/*
 * Pins down how a stored match is read, adopted, checked and finished through the match contract.
 * Tables of small records go through `viewOf` and `validateMatch`, so another old shape can be
 * covered by adding a row. The adoption and completion tests work on built matches, since
 * `hydrate` and `completeWithResult` act on the record they are given.
 */
import { expect, it } from 'vitest';
import { clone, type JsonRecord } from '../../core/json';
import type { MatchRecord, NightRecord } from '../../data/records';
import { aMatch, aNight, aTeamMatch } from '../../testing/documents';
import { inNight } from '../../testing/games/matches';
import { completeWithResult, hydrate, validateMatch, viewOf } from './contract';
import { resultFor } from './result/result';

/**
 * Its mode makes a match a league match, and its `leagueId` becomes the `competitionId`.
 */
const league = aNight('night', [], { mode: 'league', leagueId: 'l' });

// Each row holds a name, the stored record, the context hint and the part of the view that
// matters. A hint of 7 is neither text nor a record, so the tournament row must find its context
// in the record alone.
it.each<[string, JsonRecord, unknown, JsonRecord]>([
  [
    'a bare X01 match',
    { id: 'm', type: '501', playerIds: ['p1', 'p2'] },
    'casual',
    {
      gameId: 'x01-501',
      context: { type: 'casual' },
      initialTurnOrder: ['p1', 'p2'],
      status: 'not-started',
      result: null,
    },
  ],
  ['a match that knows its context', { context: { type: 'league' } }, 'practice', { context: { type: 'league' } }],
  ['a league match', { stage: 2 }, { night: league }, { context: { type: 'league', competitionId: 'l', stageId: 2 } }],
  [
    'a tournament match',
    { id: 'm', tournamentId: 't', tournamentStageId: 's' },
    7,
    { context: { type: 'tournament', competitionId: 't', stageId: 's', bracketMatchId: 'm' } },
  ],
  ['random Cricket', { type: 'cricket', cricketVariant: 'random' }, null, { gameId: 'cricket-random' }],
  ['Mickey without points', { type: 'mickey', scoringMode: false }, null, { gameId: 'mickey-0' }],
  ['Golf', { kind: 'golf' }, null, { gameId: 'party-golf', gameOptions: { golfFormat: '18' } }],
  ['a running match', { status: 'Started' }, null, { status: 'in-progress' }],
  [
    'a finished match',
    { status: 'complete', winnerId: 'a' },
    null,
    { status: 'completed', result: { winnerParticipantId: 'a' } },
  ],
])('sees %s', (_name, record, hint, view) => {
  expect(viewOf(record, hint)).toMatchObject(view);
  // `toMatchObject` lets extra keys pass, so the context is compared once more in full: a part
  // that should have been left out fails here.
  expect(viewOf(record, hint)!.context).toEqual(view.context ?? expect.anything());
});

it('adopts a match once and for all', () => {
  const match = aMatch('m');
  // `hydrate` writes into the match itself. Without this copy the second call would be compared
  // with the very same object and could not fail.
  const adopted = clone(hydrate(match, { night: league }));
  expect(adopted).toMatchObject({ vqContract: 'match-v1', playMode: 'individual', participantIds: ['a', 'b'] });
  expect(hydrate(match, 'casual')).toEqual(adopted);
});

it.each<[string, object, string[]]>([
  ['a match', aMatch('m'), []],
  [
    'one side',
    { ...aTeamMatch('m'), sides: [{ id: 'home', playerIds: ['a'] }] },
    ['Team Matches require exactly two sides.'],
  ],
  ['a strange status', aMatch('m', { status: 'paused' as never }), ['Match status is invalid.']],
  ['an empty record', {}, ['Match id is required.', 'gameId is required.', 'At least one participant is required.']],
])('finds the faults of %s', (_name, record, errors) => {
  expect(validateMatch(record)).toMatchObject({ valid: !errors.length, errors });
  // A view is judged by the record in its `raw`, so both ways must find the same faults.
  expect(validateMatch(viewOf(record)).errors).toEqual(errors);
});

it('names the winning side, never a player, of two sides', () => {
  expect(resultFor(aTeamMatch('m'), 'home')).toMatchObject({ winnerSideKey: 'home', winnerParticipantId: null });
});

it.each<[string, Partial<MatchRecord>, object, (() => void) | undefined, string]>([
  ['nobody ends it', {}, { winnerParticipantId: 'a' }, undefined, 'Competition result adapter is unavailable.'],
  ['nobody has won', {}, {}, () => {}, 'Canonical result has no winner.'],
])('keeps no result when %s', (_name, change, result, legacyComplete, message) => {
  const match = aMatch('m', change);
  const night: NightRecord = inNight(match);
  // The error has to come before the result is put on the match, which is what the last
  // expectation checks.
  expect(() => completeWithResult(match, result, { night, legacyComplete })).toThrow(message);
  expect(match.result).toBeUndefined();
});
