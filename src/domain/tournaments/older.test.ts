/*
 * Builds tournaments of the older model from made-up fields such as p1 to p4 and compares their
 * matches as short strings. Seats and winners are checked as first drawn, then after wins are
 * tapped, taken back or written straight into a record. The figures and the champion are read
 * through `ops`, which importing `./outcome` fills in.
 */
import { expect, test } from 'vitest';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { TournamentRecord } from '../../data/records';
import { settle } from '../../data/save';
import { expectBackupKeeps } from '../../testing/backup';
import { aField, inDocument } from '../../testing/tournaments';
import { v47TournamentMatches } from './matches';
import { drawAnew, toggleWinner, v35BuildGroupKnockout, v35GenerateTournamentStructure } from './older';
import { v47TournamentProgress } from './outcome';
import { hasBothSides, type TournamentMatchSlot } from './records';
import { v35BuildKnockout, v35RoundRobin, v35SplitGroups } from './structures';

const told = ({ a, b, winnerId }: TournamentMatchSlot) => `${a ?? '-'} ${b ?? '-'}${winnerId ? `>${winnerId}` : ''}`;

const older = (format: string, size: number, more = {}) =>
  inDocument(
    v35GenerateTournamentStructure({ id: 'old', format, playerIds: aField(size), seedOrder: aField(size), ...more }),
  );

function tapAll(tournament: TournamentRecord): void {
  for (const match of v47TournamentMatches(tournament)) {
    // Taps only undecided matches, as a second tap on the winner would take the win back. The list
    // holds live records, so a final filled by its semi-finals is ready when the loop gets to it.
    if (hasBothSides(match) && !match.winnerId) toggleWinner(tournament, match.id, [match.a!, match.b!].sort()[0]!);
  }
}

test.each([
  [0, []],
  [1, ['']],
  [3, ['p2 p3', 'p1 p3', 'p1 p2']],
  [4, ['p1 p4,p2 p3', 'p1 p3,p4 p2', 'p1 p2,p3 p4']],
])('the rounds of a round robin of %i', (size, rounds) => {
  expect(v35RoundRobin(aField(size)).map(round => round.matches.map(told).join())).toEqual(rounds);
});

// With five, p5 meets an empty seat and then an empty branch, so walks on to the final. With six,
// p5 and p6 must play first, so nobody advances yet.
test.each([
  [2, ['p1 p2']],
  [3, ['p1 p2,p3 ->p3', '- p3']],
  [5, ['p1 p2,p3 p4,p5 ->p5,- -', '- -,p5 ->p5', '- p5']],
  [6, ['p1 p2,p3 p4,p5 p6,- -', '- -,- -', '- -']],
])('a bracket of %i: only an empty branch gives a walkover', (size, rounds) => {
  expect(v35BuildKnockout(aField(size)).rounds.map(round => round.map(told).join())).toEqual(rounds);
});

test('seeds are dealt into groups out and back', () => {
  expect(v35SplitGroups(aField(8), 3).map(String)).toEqual(['p1,p6,p7', 'p2,p5,p8', 'p3,p4']);
});

// The default stages are a round robin of 6 matches and a knockout of 3, hence 9, and they name no
// champion.
test.each([
  ['round-robin', null, 6],
  ['knockout', 'p1', 3],
  ['stages', null, 9],
])('%s is finished by tapping its winners', (format, champion, total) => {
  const tournament = older(format, 4);
  expect(ops.v47TournamentComplete(tournament)).toBe(false);
  tapAll(tournament);
  expect(ops.v47TournamentComplete(tournament)).toBe(true);
  expect(ops.v35TournamentChampion(tournament)).toBe(champion);
  expect(v47TournamentProgress(tournament)).toEqual({ done: total, total });
  expectBackupKeeps(state);
  drawAnew(tournament);
  expect(v47TournamentProgress(tournament).done).toBe(0);
  expect(tournament.seedOrder!.toSorted()).toEqual(aField(4));
});

test('a win taken back empties what it had filled; a stranger wins nothing', () => {
  const tournament = older('knockout', 4);
  tapAll(tournament);
  const [semi, , final] = v47TournamentMatches(tournament);
  expect(toggleWinner(tournament, semi!.id, 'p3')).toBe(false);
  toggleWinner(tournament, semi!.id, 'p1');
  expect(told(final!)).toBe('- p3');
  // Written past `toggleWinner`, so only `settle` can carry p2 into the final.
  semi!.winnerId = 'p2';
  settle();
  expect(told(final!)).toBe('p2 p3');
});

test('finals are built from finished groups, and go when a group result changes', () => {
  const tournament = older('groups', 6, { groupCount: 2, qualifiers: 2 });
  expect(v35BuildGroupKnockout(tournament)).toBe(false);
  tapAll(tournament);
  v35BuildGroupKnockout(tournament);
  // The groups are p1, p4, p5 and p2, p3, p6. The lowest id wins each match, so p1 and p4 qualify
  // from one, p2 and p3 from the other.
  expect(tournament.knockout!.rounds[0]!.map(told)).toEqual(['p1 p2', 'p3 p4']);
  tapAll(tournament);
  expect(ops.v35TournamentChampion(tournament)).toBe('p1');
  const match = tournament.groups![0]!.rounds[0]!.matches[0]!;
  toggleWinner(tournament, match.id, match.winnerId!);
  expect(tournament.knockout).toBeNull();
});
