/*
 * Plays Golf through taps, whole holes and whole courses, and checks the saved results, the
 * throwing order, the playoffs and the legs that follow from them. Toasts and dialogs are mocked,
 * so a test can read back the last message or question. `throwHole` leaves the step to the next
 * hole to the test, while `playHole` takes it. Orders are compared as joined ids, so 'cab' means
 * that c throws first.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { clone } from '../../core/json';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { GolfGame } from '../../data/records';
import { hfNextStarterName } from '../../domain/match/lifecycle';
import { ui653ApplyIndividualOrder } from '../../domain/sides/pending-order';
import { modal } from '../../page/dialog';
import { toast } from '../../page/toast';
import {
  aGolfGame,
  aGolfNight,
  emptyClubhouse,
  playCourse,
  playHole,
  throwDarts,
  throwHole,
} from '../../testing/games/golf';
import { textOf } from '../../testing/markup';
import type { FakeStorage } from '../../testing/storage';
import { completeGolf } from './completion';
import { advanceGolfHole } from './play';

vi.mock('../../page/toast', () => ({ toast: vi.fn() }));
vi.mock('../../page/dialog', () => ({ modal: vi.fn(), closeModal: vi.fn() }));

let storage: FakeStorage;
// The mocks are cleared as well as the state; otherwise `told()` could return a message from the
// test before, and the rows that expect none would fail.
beforeEach(() => {
  storage = emptyClubhouse();
  vi.clearAllMocks();
});
/**
 * The text of the latest toast, or undefined when there has been none since the mocks were
 * cleared.
 */
const told = () => vi.mocked(toast).mock.lastCall?.[0];
const orderOf = (game: GolfGame) => game.currentTurnOrder.join('');

// A wall adds one to the double's 1, which gives 2. An inner beats a wrong, so the third row of
// three darts scores 3. After 'outer stop' one dart is recorded, yet `dartsThrown` is expected to
// be 3.
it.each([
  ['double:1', { finalHoleScore: 1, holeInOne: true, dartsThrown: 1 }, 'HOLE IN ONE!'],
  ['wall double:3', { finalHoleScore: 2, holeInOne: false, dartsThrown: 3 }, undefined],
  ['outer stop', { finalHoleScore: 4, dartsThrown: 3 }, undefined],
  ['wrong inner fallout', { finalHoleScore: 3, dartsThrown: 3 }, undefined],
])('saves the hole after %s, with one save and one draw a tap', (darts, result, message) => {
  const game = aGolfGame(['a', 'b']);
  // Creating the game may write too, so the count starts again here and covers the taps alone.
  storage.writes = 0;
  ops.renderApp = vi.fn();
  throwDarts(game, darts);
  expect(game).toMatchObject({ holeResults: [{ playerId: 'a', holeNumber: 1, ...result }], currentPlayerIndex: 1 });
  // A stop counts as a tap. 'outer stop' must therefore give two writes and two draws, and a dart
  // that also saves the hole must still give only one of each.
  const taps = darts.split(' ').length;
  expect([storage.writes, vi.mocked(ops.renderApp).mock.calls.length, told()]).toEqual([taps, taps, message]);
});

it('asks which dart a double was, and records nothing that is refused', () => {
  const game = aGolfGame(['a', 'b']);
  const asked = () => textOf(vi.mocked(modal).mock.lastCall![0]);
  // A double without a number only opens the question, so the stop after it finds no dart to save.
  throwDarts(game, 'double stop');
  expect(asked()).toBe('HOLE IN ONE HOW MANY DARTS? 1 DART 2 DARTS 3 DARTS CANCEL');
  expect(told()).toBe('Throw at least one dart first');
  // The outer takes number 1, which leaves 2 and 3 to choose from. The answer 1 is then refused.
  throwDarts(game, 'outer double double:1');
  expect(asked()).toBe('DOUBLE HOW MANY DARTS? 2 DARTS 3 DARTS CANCEL');
  expect(told()).toBe('That dart is no longer available');
  // The hole is not complete, so this call must change nothing; only the outer has been recorded.
  advanceGolfHole(game);
  expect(game).toMatchObject({ currentHoleKey: '1', darts: [{ resultType: 'outer' }], holeResults: [] });
});

it.each([
  ['front9', 9],
  ['back9', 9],
  ['18', 18],
])('lets one golfer win %s, and keeps the result on screen', (course, holes) => {
  const game = aGolfGame(['a'], course);
  // An inner scores 3 on each hole, hence 27 over nine holes and 54 over eighteen.
  playCourse(game, { a: 'inner' });
  expect(game).toMatchObject({ status: 'complete', winnerId: 'a', finalResults: [{ total: 3 * holes, holes }] });
  expect(state).toMatchObject({ currentGolfId: game.id, ui: { page: 'current', currentKind: 'golf' } });
  expect(told()).toBe('a wins Golf!');
});

// Unlike the test above, a night is there to return to, so the finished game is no longer the
// current one.
it('gives way to a night that can be resumed', () => {
  aGolfNight();
  playCourse(aGolfGame(['a']));
  expect(state).toMatchObject({ currentGolfId: null, currentNightId: 'night', ui: { currentKind: 'league' } });
});

it('plays a tie off on 19, 20 and at the Bull, between those who are still level', () => {
  const game = aGolfGame(['a', 'b', 'c', 'd']);
  const stand = () => [told(), game.currentTarget, orderOf(game)];
  // a scores worse than the three outers and is out before the playoff begins.
  playCourse(game, { b: 'outer', c: 'outer', d: 'outer' });
  expect(stand()).toEqual(['PLAYOFF · HOLE 19', '19', 'bcd']);
  playHole(game, { b: 'inner', c: 'inner' });
  expect(stand()).toEqual(['PLAYOFF · HOLE 20', '20', 'cb']);
  playHole(game);
  expect(stand()).toEqual(['PLAYOFF · BULL PLAYOFF 1', 'Bull', 'bc']);
  playHole(game);
  playHole(game, { c: 'sb' });
  expect(game.holeResults.at(-1)).toMatchObject({ holeKey: 'B2', holeNumber: null, target: 'Bull' });
  // d dropped out on 19 and so stands above a, who did not reach the playoff.
  expect(game.finalResults?.map(row => `${row.position}${row.playerId}`)).toEqual(['1c', '2b', '3d', '4a']);
});

it('throws the next hole in a saved order, and later ones by the scores again', () => {
  const game = aGolfGame(['a', 'b', 'c']);
  // By the scores b would open the next hole. The order saved on the next line has to win over
  // that, but for one hole only.
  throwHole(game, { b: 'treble' });
  expect(ui653ApplyIndividualOrder(game, [...'cab'])).toBe('pending');
  advanceGolfHole(game);
  expect([orderOf(game), game.participantIds, game.throwOrder]).toEqual(['cab', [...'cab'], [...'cab']]);
  expect(game).not.toHaveProperty('pendingThrowOrder');
  playHole(game, { b: 'treble' });
  // b leads with his treble. c and a are level and keep their places from 'cab', which gives
  // 'bca'.
  expect(orderOf(game)).toBe('bca');
});

it('keeps a playoff to its golfers, and the game to all of them, whatever order is saved', () => {
  const game = aGolfGame(['a', 'b', 'c', 'd'], 'front9', { mode: 'legs', legsToWin: 2 });
  const level = { a: 'inner', b: 'inner', c: 'inner' };
  while (game.currentHoleKey !== '9') playHole(game, level);
  // The order names all four, but d is not level. The playoff takes 'dcba' without him and starts
  // with 'cba', while the game itself keeps all four.
  ui653ApplyIndividualOrder(game, [...'dcba']);
  playHole(game, level);
  expect(orderOf(game)).toBe('cba');
  // This order is for the playoff alone. c then drops out, which leaves 'ab', and `participantIds`
  // stays at 'dcba'.
  ui653ApplyIndividualOrder(game, [...'cab']);
  playHole(game, { a: 'inner', b: 'inner' });
  expect([orderOf(game), game.participantIds.join('')]).toEqual(['ab', 'dcba']);
  // An order of two cannot open a leg of four.
  ui653ApplyIndividualOrder(game, [...'ba']);
  playHole(game, { a: 'inner' });
  expect(game.legs?.[0]?.results.map(row => row.playerId)).toEqual([...'abcd']);
  expect(hfNextStarterName(game)).toBe('c');
  ops.hfAdvanceLeg(game);
  // 'cbad' is 'dcba' turned round until c comes first. The order of two has been dropped, not kept
  // waiting.
  expect([orderOf(game), game.pendingThrowOrder]).toEqual(['cbad', undefined]);
});

it('pauses after each leg and set, lets the next golfer open, and ends with the match', () => {
  const game = aGolfGame(['a', 'b'], 'back9', { mode: 'sets', setsToWin: 2, legsPerSetToWin: 2 });
  const legs = [1, 2, 3, 4].map(() => {
    // On the first pass no leg has ended, and the game is still expected to stand at hole 10 with
    // a first and no darts.
    ops.hfAdvanceLeg(game);
    const opening = `${game.currentHoleKey} ${orderOf(game)} ${game.darts.length}`;
    playCourse(game, { a: 'inner' });
    // Once a leg is won, neither naming another winner nor advancing the hole may alter the game,
    // so it is compared with this copy.
    const won = clone(game);
    completeGolf(game, 'b');
    advanceGolfHole(game);
    expect(game).toEqual(won);
    return `${opening} ${game.lastTransition?.kind} ${game.status}`;
  });
  // The opener alternates although a wins each time. Two legs make a set and two sets the match,
  // so the fourth leg ends everything.
  expect(legs).toEqual(['10 ab 0 leg active', '10 ba 0 set active', '10 ab 0 leg active', '10 ba 0 match complete']);
  expect(game).toMatchObject({ winnerId: 'a', legWins: { a: 4, b: 0 }, setWins: { a: 2 }, engine: { setNumber: 2 } });
  // Nine holes with one dart from each of two golfers make 18 darts a leg.
  expect(game.legs?.map(leg => leg.darts.length)).toEqual([18, 18, 18, 18]);
});
