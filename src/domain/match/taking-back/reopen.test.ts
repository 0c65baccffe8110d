/*
 * Checks that closed nights and finished golf games go back into play, and that the screen follows
 * them. Each test loads its records through `open`, calls the reopening function, and then reads
 * both its own records and the shared `state`. The records are changed in place, so the night and
 * game held by the test must be the very objects that the document holds.
 */
import { afterEach, expect, it } from 'vitest';
import { clone } from '../../../core/json';
import { replaceState, state } from '../../../data/document';
import type { GolfGame, NightRecord, StagePlan } from '../../../data/records';
import { aDocument, aMatch, aNight } from '../../../testing/documents';
import { golfPlaces } from '../golf-places';
import { reopenLastHole, reopenRecord } from './reopen';

const { setupRound } = golfPlaces;
afterEach(() => {
  // The golf places are one shared object. The last test needs the original `setupRound` back, as
  // that is what throws there.
  golfPlaces.setupRound = setupRound;
});

function open(nights: NightRecord[], golfGames: GolfGame[] = []): void {
  replaceState(aDocument({ nights, golfGames }));
  // What a look at the log has left behind.
  Object.assign(state.ui, {
    page: 'history',
    playHub: true,
    historyDetail: { kind: 'casual', id: 'n' },
    currentKind: 'hub',
  });
}

it.each([
  ['casual', 'casualResult'],
  ['league', 'results'],
])('puts a closed record back into play and shows it: %s', (mode, result) => {
  const closed = { mode, status: 'complete', completedAt: '2026-01-01', [result]: { winnerId: 'a' } };
  const night = aNight('n', [aMatch('m', { status: 'completed', winnerId: 'a' })], closed);
  open([night]);
  reopenRecord(night);
  // The match keeps its winner: only the night's own result is dropped, under the key that its
  // mode uses.
  expect(night).toMatchObject({ status: 'active', completedAt: null, [result]: null, matches: [{ winnerId: 'a' }] });
  expect(state.currentNightId).toBe('n');
  expect(state.ui).toMatchObject({ page: 'current', playHub: false, currentKind: mode, historyDetail: null });
});

const hole = (holeKey: string, playerId: string) => ({ holeKey, playerId });
const golf = (last: string, change: object = {}) =>
  ({
    id: 'g',
    status: 'complete',
    completedAt: '2026-01-01',
    winnerId: 'a',
    holeResults: [hole('18', 'a'), hole('18', 'b'), hole('18', 'c'), hole(last, 'a'), hole(last, 'b')],
    darts: [hole('18', 'c'), hole(last, 'a'), hole(last, 'b')],
    ...change,
  }) as unknown as GolfGame;

// Number('B1') is NaN, so only its first letter makes it a playoff hole; 19 is one by being above
// 18. Five results less the two of the last hole leave 3.
it.each([
  ['19', 'playoff', 3],
  ['B1', 'playoff', 3],
  ['9', 'regular', 3],
])('has the last hole %s of a golf game played again', (last, phase, kept) => {
  const setUp: unknown[] = [];
  golfPlaces.setupRound = (_game, ...round) => void setUp.push(...round);
  const plan = { id: 'p', number: 2, type: 'golf', status: 'completed', winnerId: 'a' } as StagePlan;
  // The plan has no golfGameId, so the stage is found by its number, 2, alone.
  const night = aNight('night', [], { mode: 'league', status: 'complete', stagePlans: [plan] });
  const game = golf(last, { leagueNightId: 'night', leagueStageNumber: 2 });
  open([night], [game]);
  expect(reopenLastHole(game)).toBe(true);
  // Player c threw only at the 18th and is not set up again for the last hole; a and b come once
  // each, in the order of their results.
  expect(setUp).toEqual([last, ['a', 'b']]);
  expect(game).toMatchObject({ status: 'active', completedAt: null, winnerId: null, phase, darts: [hole('18', 'c')] });
  expect(game.holeResults).toHaveLength(kept);
  expect(night).toMatchObject({ status: 'active', stagePlans: [{ status: 'in-progress', winnerId: null }] });
  expect(state).toMatchObject({ currentGolfId: 'g', currentNightId: 'night' });
  expect(state.ui).toMatchObject({ page: 'current', playHub: false, currentKind: 'golf' });
});

it('leaves a golf game alone that cannot be set up, or has no hole', () => {
  const game = golf('9');
  open([], [game]);
  const before = clone(state);
  // The throw comes before the night or the open game is touched, and the game itself is put back,
  // so the whole state can be compared.
  expect(() => reopenLastHole(game)).toThrow('cannot be scored here yet');
  expect(reopenLastHole(golf('9', { holeResults: [] }))).toBe(false);
  expect(state).toEqual(before);
});
