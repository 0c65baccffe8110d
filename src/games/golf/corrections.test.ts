/*
 * Plays short Golf games through the testing helpers and checks what each correction leaves
 * behind: undo, reset, change of thrower, edited darts, reopening, restart and deletion. The first
 * tables work on one hole of a game between `a` and `b`, the later tests on a match in sets and on
 * a stage of a night. Toasts, dialogs and confirmations are mocked, so the answer to a question is
 * set by the test and the rest runs on the real shared state. That state is emptied before each
 * test, and questions are answered with yes unless a test says otherwise.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { clone } from '../../core/json';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { GolfGame } from '../../data/records';
import { ui653CorrectCurrentThrower } from '../../domain/match/throwing/current-thrower';
import { ui653ApplyIndividualOrder } from '../../domain/sides/pending-order';
import { reopenGolf } from '../../match-end/again/reopen';
import { ui653RestartCurrent } from '../../match-end/again/restart';
import { askToConfirm } from '../../page/ask';
import { modal } from '../../page/dialog';
import { ui653RestartLabel } from '../../scorers/options/restart-label';
import { aGolfGame, aGolfNight, emptyClubhouse, playCourse, playHole, throwDarts } from '../../testing/games/golf';
import { textOf } from '../../testing/markup';
import { applyGolfDartEdit, resetGolfGame, resetGolfPlayer, selectGolfPlayer, undoGolfDart } from './corrections';
import { confirmDeleteGolf, deleteGolfGame } from './deletion';
import { advanceGolfHole } from './play';
import { currentGolfPlayer, golfResult } from './record';
import { startGolfStage } from './start';

vi.mock('../../page/toast', () => ({ toast: vi.fn() }));
vi.mock('../../page/dialog', () => ({ modal: vi.fn(), closeModal: vi.fn() }));
vi.mock('../../page/ask', () => ({ askToConfirm: vi.fn() }));

const ask = vi.mocked(askToConfirm);
// The reset also drops a one-time answer that a test left unused, so it cannot leak into the next
// one.
beforeEach(() => {
  emptyClubhouse();
  ask.mockReset().mockReturnValue(true);
});

/**
 * The string is a script of throws and stops separated by spaces. A number after a colon is the
 * number of the finishing dart: 'double:2' leaves one dart, numbered 2.
 */
function afterDarts(darts: string): GolfGame {
  const game = aGolfGame(['a', 'b']);
  throwDarts(game, darts);
  return game;
}
/** The darts by golfer and number, who is saved, and who throws. */
const stand = (game: GolfGame) =>
  [
    game.darts.map(dart => dart.playerId + dart.dartNumber).join(' '),
    game.holeResults.map(result => result.playerId).join(''),
    game.roundComplete ? 'complete' : currentGolfPlayer(game),
  ].join(' | ');

// Each row holds a name, the script, the correction and the stand afterwards. In 'outer wall stop'
// golfer `a` throws two darts and is saved; one undo removes the save together with dart 2, hence
// 'a1 |  | a' with nobody between the bars. The last two rows differ on purpose: selecting a saved
// golfer takes the score back, correcting the thrower leaves it alone.
it.each<[string, string, (game: GolfGame) => void, string]>([
  ['undo takes the last dart', 'outer wall', undoGolfDart, 'a1 |  | a'],
  ['undo reopens a complete hole', 'outer stop wall double:3', undoGolfDart, 'a1 b1 | a | b'],
  ['undo goes back to the golfer before', 'outer wall stop', undoGolfDart, 'a1 |  | a'],
  ['a reset clears one golfer', 'outer stop wall wall wall', resetGolfPlayer, 'a1 | a | b'],
  ['a switch leaves the darts', 'outer', game => selectGolfPlayer(game, 'b'), 'a1 |  | b'],
  ['a saved golfer is taken up again', 'double:2', game => selectGolfPlayer(game, 'a'), 'a2 |  | a'],
  ['a saved golfer is not made the thrower', 'double:2', game => ui653CorrectCurrentThrower(game, 'a'), 'a2 | a | b'],
])('%s', (_name, darts, correct, after) => {
  const game = afterDarts(darts);
  correct(game);
  expect(stand(game)).toBe(after);
});

// Each row pairs the question with the action that must ask it. At that point `a` is saved with
// one dart and `b` has one dart that is not saved.
it.each<[string, (game: GolfGame) => void]>([
  ['Reset b on Hole 1? Their saved hole score and darts will be removed.', resetGolfPlayer],
  ['b has 1 unsaved dart. Switch thrower and leave those darts attached to b?', game => selectGolfPlayer(game, 'a')],
  [
    'Return to a and replace their Hole 1 score?',
    game => {
      // Two questions come up here. The first, about the unsaved dart of `b`, is answered with
      // yes, so that the refusal set by the test meets the second one.
      ask.mockReturnValueOnce(true);
      selectGolfPlayer(game, 'a');
    },
  ],
  [
    'Reset this entire Front 9 Golf game to Hole 1? Every recorded dart and hole score in this Golf game will be removed.',
    resetGolfGame,
  ],
  ['Delete this unfinished Golf game and scorecard?', deleteGolfGame],
])('changes nothing when declined: %s', (question, act) => {
  const game = afterDarts('outer stop wall');
  // A deep copy, as the state is changed in place and a mere reference would always equal itself.
  const before = clone(state);
  ask.mockReturnValue(false);
  act(game);
  expect(ask).toHaveBeenLastCalledWith(question);
  expect(state).toEqual(before);
});

it.each([
  [0, 'treble', 3, { finalHoleScore: 3, dartsThrown: 3, holeInOne: false }],
  [0, 'double', 1, { finalHoleScore: 1, dartsThrown: 1, holeInOne: true }],
  [1, 'double', 3, { finalHoleScore: 2, dartsThrown: 2, holeInOne: false }],
])('scores a saved hole anew when its dart %i becomes a %s', (place, type, kept, result) => {
  // All three darts belong to `a`, so the edit has a saved hole to score anew.
  const game = afterDarts('outer wrong wall');
  expect(applyGolfDartEdit(game, game.darts[place]!.id, type)).toBe(true);
  expect(game.darts).toHaveLength(kept);
  expect(golfResult(game, 'a')).toMatchObject({ ...result, editedAt: expect.any(String) });
  // An id that no dart has is turned down, which is what keeps the button from saving.
  expect(applyGolfDartEdit(game, 'none', type)).toBe(false);
});

/** Two sets of one leg each; `a` has won the first, and in the second `b` opens by a saved order. */
function inSecondSet(): GolfGame {
  // With one leg to a set, a won leg wins its set too, and two of them win the match. The new
  // order is given while the first leg is over and before the advance, so the second leg starts
  // with `b`, `a`, `c`.
  const game = aGolfGame(['a', 'b', 'c'], 'front9', { mode: 'sets', setsToWin: 2, legsPerSetToWin: 1 });
  playCourse(game, { a: 'inner' });
  ui653ApplyIndividualOrder(game, [...'bac']);
  ops.hfAdvanceLeg(game);
  return game;
}
/**
 * The stand in the second set with its leg still undecided: one win for `a`, no legs in the
 * current set, and no transition waiting. The tests below use it to show that a second win has
 * been taken back completely.
 */
const ONE_SET = {
  status: 'active',
  legs: [{ winnerId: 'a' }],
  legWins: { a: 1, b: 0, c: 0 },
  setWins: { a: 1, b: 0, c: 0 },
  currentSetLegWins: { a: 0, b: 0, c: 0 },
  engine: { phase: 'active', legNumber: 2, setNumber: 2 },
  lastTransition: null,
};

// The second win of `a` ends the match before the reset. Afterwards `c` wins the first leg, which
// gives 'set' and not the match, proof that the old wins no longer count.
it('resets a finished game to its first leg, from where it can be won again', () => {
  const game = inSecondSet();
  playCourse(game, { a: 'inner' });
  resetGolfGame(game);
  const none = { a: 0, b: 0, c: 0 };
  expect(game).toMatchObject({ legs: [], legWins: none, setWins: none, engine: { legNumber: 1, setNumber: 1 } });
  playCourse(game, { c: 'inner' });
  expect(game.lastTransition).toMatchObject({ kind: 'set', winnerId: 'c' });
});

// Only the last win goes: the game is back on hole 9 with the first set still counted, and playing
// that one hole again brings `a` to two sets.
it('reopens a finished game in its last leg, without that win', () => {
  const game = inSecondSet();
  playCourse(game, { a: 'inner' });
  reopenGolf(game);
  expect(game).toMatchObject({ ...ONE_SET, currentHoleKey: '9', roundComplete: false });
  playHole(game);
  expect(game).toMatchObject({ status: 'complete', setWins: { a: 2 } });
});

// `b` leads through the inner on the first hole and wins the leg. Undo, reset and switch must
// leave the paused game as it is. Editing the first dart, thrown by `b`, takes the win back, and
// the next advance awards the leg to `c`.
it('takes a won leg back when one of its darts is edited, and lets nothing else change it', () => {
  const game = inSecondSet();
  playHole(game, { b: 'inner', c: 'outer' });
  playCourse(game);
  const paused = clone(game);
  undoGolfDart(game);
  resetGolfPlayer(game);
  selectGolfPlayer(game, 'a');
  expect(game).toEqual(paused);
  applyGolfDartEdit(game, game.darts[0]!.id, 'wrong');
  expect(game).toMatchObject({ ...ONE_SET, currentHoleKey: '9', roundComplete: true });
  advanceGolfHole(game);
  expect(game.legs?.map(leg => leg.winnerId)).toEqual(['a', 'c']);
});

// The restart removes the win of `c` and all darts of the leg, but keeps the order saved for it
// and the first set.
it('replays a won leg in the order it began with', () => {
  const game = inSecondSet();
  playCourse(game, { c: 'inner' });
  expect(ui653RestartLabel(game)).toBe('RESTART CURRENT LEG');
  ui653RestartCurrent(game);
  expect(game).toMatchObject({ ...ONE_SET, currentHoleKey: '1', darts: [], currentTurnOrder: [...'bac'] });
});

it('puts a stage back in progress with a reset, and frees it with a deletion; a protected result stays', () => {
  const { night, plan } = aGolfNight();
  const game = startGolfStage(night, 2)!;
  // Reads the text of the dialog opened last, so it must be called after the action that opens
  // one.
  const shown = () => textOf(vi.mocked(modal).mock.lastCall![0]);
  playCourse(game, { a: 'inner' });
  // The night is closed by hand, so that the reset has something to reopen.
  Object.assign(night, { status: 'complete', results: {} });
  game.vqOfficialResultId = 'official';
  resetGolfGame(game);
  expect([game.status, shown()]).toEqual(['complete', expect.stringContaining('Result protected')]);

  // With the official result gone the same reset goes through, and both the night and its stage
  // are in progress again.
  game.vqOfficialResultId = undefined;
  resetGolfGame(game);
  expect(night).toMatchObject({ status: 'active', results: null });
  expect(plan).toMatchObject({ status: 'in-progress', winnerId: null });
  // This only puts the question; the game is still there until the deletion below, which then
  // frees the stage and leads back to the league.
  confirmDeleteGolf(game.id);
  expect(shown()).toContain('Hole 10 · b · a Wenlo & Darts Stage 2 will return to Ready.');
  deleteGolfGame(game, true);
  expect(plan).toMatchObject({ status: 'not-started', golfGameId: null });
  expect(state).toMatchObject({ golfGames: [], currentGolfId: null, ui: { currentKind: 'league' } });
});
