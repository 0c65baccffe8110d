/*
 * Tests the view through its public methods: which matches may be started, what the figures add up
 * to, and what a snapshot gives away. Events come from shared helpers and are moved on by deciding
 * rounds, then altered by hand to reach the case in question.
 */
import { expect, test } from 'vitest';
import type { MatchRecord, TournamentRecord } from '../../../data/records';
import { anEvent, decideRound, matchesOf } from '../../../testing/tournaments';
import { stagesOf } from '../records';
import { TournamentView as view } from './view';

// Each entry breaks one condition of a match that could otherwise be started.
test.each<[string, (event: TournamentRecord, match: MatchRecord) => unknown]>([
  ['the event is over', event => Object.assign(event, { status: 'completed' })],
  ['the draw is being revealed', event => Object.assign(event, { liveDraw: { revealed: 3 } })],
  ['it has begun', (_event, match) => Object.assign(match, { status: 'in-progress' })],
  ['its sides are swapped', (_event, match) => Object.assign(match, { a: match.b, b: match.a })],
  ['the stage before is open', event => Object.assign(stagesOf(event)[0]!, { status: 'active' })],
])('a match may not be started when %s', (_why, spoil) => {
  const event = anEvent(4, 'groups', 'knockout');
  decideRound(event);
  decideRound(event);
  // In a knockout of four the two first-round matches come before the final, which puts it at
  // index 2.
  const final = matchesOf(event, 1)[2]!;
  // This has to hold before the event is spoiled; without it, the false below could have another
  // cause.
  expect(view.eligible(event, final.id)).toBe(true);
  spoil(event, final);
  expect(view.eligible(event, final.id)).toBe(false);
});

test('figures count sound visits of decided matches, and live ones once', () => {
  const event = anEvent(3, 'knockout');
  decideRound(event);
  // 180 and 110 make 290 points. The bust adds its 3 darts and no points, and the visit with 4
  // darts is dropped, so 9 darts remain and the 110 is the only score from 100 to 139.
  const visits = [
    { pointsScored: 180, darts: 3 },
    { score: 140, darts: 3, bust: true },
    { score: 110, darts: 3, checkout: 110 },
    { score: 100, darts: 4 },
  ].map(visit => ({ playerId: 'p1', ...visit }));
  matchesOf(event)[0]!.engine = { kind: 'x01', undoStack: [], visits };
  const rows = view.statistics(event);
  // p3 had no opponent, so nothing counts as played. Neither p3 nor p2 has a win, and p3 comes
  // first for having no loss.
  expect(rows).toMatchObject([
    {
      id: 'p1',
      wins: 1,
      points: 290,
      darts: 9,
      average: (3 * 290) / 9,
      scores100: 1,
      scores140: 0,
      scores180: 1,
      highestCheckout: 110,
    },
    { id: 'p3', played: 0, average: null },
    { id: 'p2', losses: 1 },
  ]);

  const stats = { remote3: { points: 60, darts: 3, scores100: 'many' } };
  const progressPayload = { schema: 'vq-live-progress-v1', gameType: 'x01-501', ownerRevision: 2, stats };
  // The repeated match counts once, the one taken over has a revision other than the report's, and
  // the completed one is no longer live. That leaves one live and one waiting match: twice 60
  // points and 3 darts, so 120 from 6.
  const remote = [
    ['live', 'in_progress', '2'],
    ['live', 'in_progress', '2'],
    ['taken over', 'in_progress', 3],
    ['waiting', 'awaiting_approval', 3],
    ['over', 'completed', 2],
  ].map(([id, status, revision]) => ({ id, status, revision, progressPayload }));
  const merged = view.withProgress(rows, remote, [{ id: 'p3', organizationPlayerId: 'remote3' }]);
  expect(merged[1]).toMatchObject({ points: 120, darts: 6, average: 60, scores100: 0, provisional: true });
  // p1 has no live figures and stays equal, and the row passed in for p3 still has 0 points, which
  // shows that merging works on copies.
  expect([merged[0], rows[1]!.points]).toEqual([rows[0], 0]);
});

test('a snapshot tells nothing of the stages before the whole draw is revealed', () => {
  const event = anEvent(4, 'groups', 'knockout');
  decideRound(event);
  expect(view.publicSnapshot(event, [], 1)).toMatchObject({ draw: { total: 4, order: ['p1'] }, stages: [], stats: [] });
  // Joining the keys pins their order as well as their names, and shows that no champion is listed
  // while there is none.
  expect(Object.keys(view.publicSnapshot(event)).join()).toBe('type,localId,name,date,status,roster,draw,stages,stats');
  // Asking for 12 of 4 seeds is cut down to 4, which reveals the whole draw.
  const { draw, stages, roster } = view.publicSnapshot(event, [{ id: 'p1', displayName: 'Ann' }], 12);
  expect([draw.revealed, roster]).toEqual([4, [{ id: 'p1', displayName: 'Ann', organizationPlayerId: null }]]);
  // Group matches have no round number and are already decided. In the knockout both first-round
  // matches can be played, while the final still lacks its sides.
  expect(stages.map(stage => stage.matches.map(({ round, canPlay }) => `${round} ${canPlay}`).join())).toEqual([
    'null false,null false',
    '1 true,1 true,2 false',
  ]);
});
