/*
 * Checks how places are worded, how scores turn into places, and which rule vqPlacementRows picks
 * for each sort of match. Rows are flattened to short text so that order, place and tie are
 * compared at once. The last table replaces the shared challengeRules.ranking with fixed scores,
 * which is why it is put back after each test.
 */
import { afterEach, expect, it } from 'vitest';
import { replaceState } from '../../../data/document';
import type { MatchRecord } from '../../../data/records';
import { aDocument, aMatch, aNight } from '../../../testing/documents';
import { aSidedMatch } from '../../../testing/games/sides';
import { challengeRules, type PlacementRow, vqOrdinal, vqPlacementRows, vqRankedRows } from './ranking';

it('writes places as people say them', () => {
  // A tens digit of 1 forces "th", so 11 to 13 and 111 and 112 differ from 21 to 23 and 101.
  const places = [1, 2, 3, 4, 11, 12, 13, 21, 22, 23, 101, 111, 112];
  expect(places.map(vqOrdinal).join(' ')).toBe('1st 2nd 3rd 4th 11th 12th 13th 21st 22nd 23rd 101st 111th 112th');
});

const text = (rows: PlacementRow[]) => rows.map(({ id, place, tied }) => `${id}${place}${tied ? '=' : ''}`).join(' ');

// A given winner goes first whatever the score: d leads with 5, a and b then share place 2, and c
// comes fourth because the tie uses up place 3. In the last row a also has 7 but is not tied,
// since the winner is left out when equals are sought.
it.each([
  [{ a: 60, b: 60, c: 40, d: 5 }, 'd', 'd1 a2= b2= c4'],
  [{ a: 10, b: 30, c: 30 }, null, 'b1= c1= a3'],
  [{ a: 7, b: 7 }, 'b', 'b1 a2'],
])('ranks %o with the winner %s', (scores, winner, rows) => {
  const scoreOf = (id: string) => scores[id as keyof typeof scores] ?? 0;
  expect(text(vqRankedRows(Object.keys(scores), scoreOf, winner))).toBe(rows);
});

const { ranking } = challengeRules;
afterEach(() => {
  challengeRules.ranking = ranking;
});

const played = (change: Partial<MatchRecord>, engine: object): MatchRecord =>
  aMatch('m', {
    playerIds: ['a', 'b', 'c', 'd'],
    status: 'completed',
    engine: { kind: 'challenge', undoStack: [], ...engine },
    ...change,
  });

// In Killer a is still in, so a leads and c, d, b follow in reverse. The count-up game ignores its
// winner d, whose score of 1 comes last, while Shanghai puts the same d first.
it.each<[string, MatchRecord, string]>([
  [
    'Finish All: the finishing order',
    played({ continueAllPlacements: true }, { kind: 'x01', completedOrder: ['c', 'a', 'd', 'b'] }),
    'c1 a2 d3 b4',
  ],
  ['X01 without it: none', played({}, { kind: 'x01', completedOrder: [] }), ''],
  [
    'Killer: whoever went out last did best',
    played({ type: 'party-killer', challengeGame: 'party-killer' }, { completedOrder: ['c', 'd', 'b'] }),
    'a1 b2 d3 c4',
  ],
  ['other games: their own ranking', played({ type: 'practice-countup', winnerId: 'd' }, {}), 'a1 b2= c2= d4'],
  [
    'Shanghai: the winner first',
    played({ type: 'party-shanghai', challengeGame: 'party-shanghai', winnerId: 'd' }, {}),
    'd1 a2 b3= c3=',
  ],
  [
    'Total Darts: disciplines won',
    played({ winnerId: 'b' }, { kind: 'total-darts', disciplineWins: { a: 1, b: 3, c: 1 } }),
    'b1 a2= c2= d4',
  ],
  ['two sides', { ...aSidedMatch('a b', 'c'), winnerSideId: 'two' }, 'two1 one2'],
  ['two sides, nobody has won', aSidedMatch('a b', 'c'), ''],
])('%s', (_name, match, rows) => {
  challengeRules.ranking = (_match, id) => ({ a: 9, b: 5, c: 5 })[id] ?? 1;
  // Finish All looks up the night of the match in the document; without this its case would yield
  // no rows.
  replaceState(aDocument({ nights: [aNight('n', [match])] }));
  expect(text(vqPlacementRows(match))).toBe(rows);
});
