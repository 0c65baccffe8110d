/*
 * Plays Golf games through the testing helpers and compares the visible text of the screens with
 * what a user should read. The games go from a first dart over playoffs and legs to old records
 * with few fields. Most checks render afresh after each change to the game, so they cover the
 * scoring rules as well as the markup. The clubhouse is emptied before each test, because the
 * games and players live in shared state.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { ops } from '../../../core/operations';
import { state } from '../../../data/document';
import type { GolfGame } from '../../../data/records';
import { golfItem } from '../../../stats/history/golf';
import { aGolfGame, emptyClubhouse, playCourse, playHole, throwDarts, throwHole } from '../../../testing/games/golf';
import { textOf } from '../../../testing/markup';
import { selectGolfPlayer } from '../corrections';
import { v44GolfFormatChooser } from '../setup/options';
import { renderGolfDetail, renderGolfGame } from '.';
import { golfRunningLog } from './history';
import { v44GolfBoardInput } from './pad';
import { golfScorecard, v35GolfScorecard } from './scorecards';

vi.mock('../../../page/toast', () => ({ toast: vi.fn() }));
beforeEach(() => void emptyClubhouse());

/**
 * Reduces the screen to its text, so the expectations do not depend on tags or classes.
 */
const shown = (game: GolfGame) => textOf(renderGolfGame(game));

it('shows on the pad what each region would make of the hole', () => {
  const game = aGolfGame(['a', 'b']);
  const pad = () => textOf(v44GolfBoardInput(game));
  expect(pad()).toBe('HOLE IN ONE 1 Outer Single 4 Treble 2 Inner Single 3 Wrong Number 5 Wall +1 Miss —');
  expect(shown(game)).toContain('— Dart 1 — Dart 2 — Dart 3 Tap where the dart landed.');
  throwDarts(game, 'wall');
  // One wall adds 1 to each region, so the outer single goes from 4 to 5, and a double is no
  // longer a hole in one but 2.
  expect(pad()).toBe('Double 2 Outer Single 5 Treble 3 Inner Single 4 Wrong Number 6 Wall +1 Miss —');
  expect(shown(game)).toContain('Wall / guard WATER +1 — Dart 2 — Dart 3 HOLE SCORE 6 · BEST DART 5 · WATER +1');
  // Setting the key directly brings up the bull pad without playing nine holes first. Nobody has
  // thrown there, so the double is a hole in one again.
  game.currentHoleKey = 'B1';
  expect(pad()).toBe('HOLE IN ONE 1 Single Bull 2 Other Board Hit 5 Wall +1 Miss —');
  expect(shown(game)).toContain('CURRENT HOLE Bull Playoff 1 TARGET / COURSE Bull · Front 9');
});

it('names the dart that comes next, also after a gap', () => {
  const game = aGolfGame(['a', 'b']);
  // The double is entered as the second dart with no first, so the next is 3 and not 2. The golfer
  // is chosen again because the turn has moved on.
  throwDarts(game, 'double:2');
  vi.stubGlobal('confirm', () => true);
  selectGolfPlayer(game, 'a');
  expect(shown(game)).toContain('DART 3 / 3 · TOTAL 0');
});

it('offers the next hole, and the finish on the last', () => {
  const game = aGolfGame(['a', 'b'], 'back9');
  // One string serves both golfers: the first three darts are a's, 4 and two walls making 6, and
  // the double with the first dart gives b 1.
  throwDarts(game, 'wall wall outer double:1');
  expect(shown(game)).toContain('LEG 1 · SINGLE LEG · Back 9 · Hole 10');
  expect(shown(game)).toContain('HOLE COMPLETE a · 6 · b · 1 UNDO LAST DART NEXT HOLE SCORECARD');
  // Eight dashes stand for holes 11 to 18, which are still open.
  expect(textOf(v35GolfScorecard(game))).toMatch(/wins Back 9 10 .* 18 IN a 6 W×2( —){8} 6 b 1( —){8} 1 1 Hole in one/);
  while (game.currentHoleKey !== '18') playHole(game);
  // Throws the last hole without advancing, so the finish button is still on screen.
  throwHole(game);
  expect(shown(game)).toContain('UNDO LAST DART FINISH / PLAYOFF');
});

it('shows a result with its playoff, and the darts latest first', () => {
  const game = aGolfGame(['a', 'b', 'c', 'd']);
  // Both leaders take 3 on each of nine holes and tie at 27, while c and d take 5 each time and
  // share third place with 45.
  playCourse(game, { a: 'inner', b: 'inner' });
  // In the playoff, holes of 5 and 5 and a single bull for 2 give b 12 and 39 in all. Three fives
  // give a 15 and 42.
  for (const darts of [{}, {}, { b: 'sb' }]) playHole(game, darts as Record<string, string>);
  expect(shown(game)).toContain(
    '2026 Spring · Front 9 · Playoff required b wins with 39 1st. b F9 27 · PO 12 39 2nd. a F9 27 · PO 15 42 Joint 3rd. c F9 45 45',
  );
  expect(textOf(golfScorecard(game))).toMatch(/9 F9 19 20 Bull 1 PO Total HIO Wall a( 3){9} 27 5 5 5 15 42 0 0 b/);
  expect(textOf(golfRunningLog(game))).toContain(
    'b 12 darts Bull Playoff 1 · Dart 1 Single Bull · Adjusted 2 Saved Hole 20 · Dart 1',
  );
});

it('ranks a game of legs by these, whoever was best in the last', () => {
  const game = aGolfGame(['a', 'b', 'c'], 'front9', { mode: 'legs', legsToWin: 2 });
  for (const best of ['a', 'b', 'b']) {
    // The first call finds no finished leg to leave, so three rounds end in leg 3.
    ops.hfAdvanceLeg(game);
    playCourse(game, { c: 'outer', [best]: 'inner' });
  }
  // The record keeps the last leg, where b had 27, c 36 and a 45. The screen goes by legs instead
  // and puts a before c.
  expect(game.finalResults!.map(row => row.playerId)).toEqual([...'bca']);
  expect(shown(game)).toContain('b won 2 1st. b 2 2nd. a 1 3rd. c 0 Leg 3 Player');
  expect(textOf(golfItem(game).card())).toContain('Legs won b 2 · a 1 · c 0');
});

it('draws an older game that has little more than its golfers, and escapes their names', () => {
  // The text shows the name as typed, so escaping is checked further down on the raw markup.
  state.players[0]!.displayName = '<img>';
  const game = { id: 'old', status: 'complete', participantIds: ['a', 'gone'] } as GolfGame;
  expect(textOf(renderGolfDetail(game))).toContain('18 Holes · Completed in regulation <img> wins with 0');
  expect(
    `${renderGolfDetail(game)}${renderGolfGame({ ...game, status: 'active', currentTurnOrder: ['a'] })}`,
  ).not.toContain('<img>');
});

it('offers the courses to a form', () => {
  const chooser = v44GolfFormatChooser('stage-course', 'back9');
  expect(textOf(chooser)).toBe('Front 9 Holes 1–9 Back 9 Holes 10–18 18 Holes Holes 1–18');
  // The pattern stays within one tag, so a second checked radio would add an entry and fail the
  // test.
  expect(String(chooser).match(/name="[^>]* checked/g)).toEqual(['name="stage-course" value="back9" checked']);
});
