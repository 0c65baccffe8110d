/** Every scorer can be used as it stands, also on a phone held sideways. */

import { ops } from '../../core/operations';
import { targetEngine } from '../../games/cricket/engine';
import { currentGolfPlayer, type GolfDart } from '../../games/golf/record';
import { golfHoleScoreFromDarts } from '../../games/golf/rules/scoring';
import { m14PreviewAdapter } from '../../setup/adapters';
import { UI6512_PARTY, UI6512_PRACTICE, VqCompleteScorerVisibilityHotfix } from '../drivers/scorer-markup';
import { showScorer, startGame, startGolf } from '../fixtures/games';
import { has, parsed, tap, textOf } from '../fixtures/hands';
import { sidesScore } from '../fixtures/play';
import { each, same, versionIsCurrent } from '../fixtures/records';
import { TWO_PAIRS } from '../fixtures/sides';
import { playHole } from '../launch/golf-holes';
import { allOf, type Check, group } from '../runner';
import { abandons } from '../screens/leaving';
import { matchEnds } from '../screens/match-end';
import { throwAtTargets } from '../screens/target-corrections';
import { PHONE, PHONE_SIDEWAYS, TABLET, TABLET_UPRIGHT } from './frame';
import {
  allShown,
  apart,
  every,
  highEnough,
  inViewport,
  inWidth,
  pageStandsStill,
  reachable,
  together,
  whole,
} from './measures';
import { optionsDrawer, saying } from './promises';
import { type Measure, measured, type Screen, scorerScreen, screen } from './screens';

const { fixtureHTML, teamFixtureHTML } = VqCompleteScorerVisibilityHotfix;
/**
 * Both screens come from `shared`, keyed by game and players, so a row elsewhere that asks for
 * `x01-501` with the same players gets this same Screen. It is then drawn once for them all, and
 * measures at equal sizes join one sitting.
 */
const [x01, cricket] = [scorerScreen('x01-501'), scorerScreen('cricket-standard')];

/**
 * Gives its own sizes in place of the phone and tablet that `measured` takes by default. The
 * measures are folded into one by `together`, so they are enrolled and answered as a single
 * measure. As with `measured`, call it where the row is written.
 */
const sideways = (screens: Screen | Screen[], ...measures: Measure[]) =>
  measured(screens, together(...measures), [PHONE_SIDEWAYS, TABLET]);

/**
 * Kept as a list because rows use it both ways: spread, to measure each kind of control by itself,
 * and joined with commas into one selector, to ask whether all of them stand clear of each other.
 */
const X01_CONTROLS = ['[data-v25-key]', '[data-v25-quick]', '.m1-actions button'];

/**
 * The markup is merely parsed, not laid out, so this tells that buttons exist and not that they
 * can be seen. The exact count fails the row when a game is added to or dropped from the list,
 * even if every remaining game has its buttons.
 */
const allDrawn =
  (games: readonly string[], wanted: number): Check =>
  () =>
    games.length === wanted && each(games, game => has('.v25-scorer button', parsed(fixtureHTML(game))));

function golfNotice(): boolean {
  showScorer('party-golf');
  // The two darts show both parts of the sum: the best dart counts 3, the wall adds one for water,
  // and 3 + 1 gives the 4 that the text must name.
  tap('[data-golf-dart="inner"]', '[data-golf-dart="wall"]');
  return textOf('.golf-live-score') === 'HOLE SCORE 4 · BEST DART 3 · WATER +1';
}

function golferCardLeadsBack(): boolean {
  const game = startGolf();
  playHole(game, 'inner');
  // The hole is played on the game's record, so the page is drawn again before the tap needs the
  // golfer's card. Afterwards A1 must be the current player once more, with his darts there to be
  // edited.
  ops.renderApp();
  tap('[data-golf-player="A1"]');
  return currentGolfPlayer(game) === 'A1' && has('.golf-slots [data-edit-golf-dart]');
}

function mickeyMarks(): boolean {
  // One dart of each band, on three different targets, so that each event shows its own
  // multiplier: S20 gives 1 mark, D19 gives 2 and T18 gives 3.
  const { events } = targetEngine(throwAtTargets(startGame('mickey-1'), 'S20 D19 T18'));
  return same(
    events.map(({ marks }) => marks),
    [1, 2, 3],
  );
}

function bestDartAndWater(): boolean {
  // The adjusted scores are 4 and 3, so the best is 3, and the dart in the water adds 1, which
  // makes 4. The second dart has a lower base score on purpose: counting from base scores would
  // give 2 + 1 = 3 and fail. The darts carry just these fields, hence the cast.
  const darts: Partial<GolfDart>[] = [
    { baseScore: 4, adjustedScore: 4 },
    { baseScore: 2, adjustedScore: 3 },
    { waterHazard: true },
  ];
  return golfHoleScoreFromDarts(darts as GolfDart[])?.finalHoleScore === 4;
}

function sidesMarkTargets(): boolean {
  // T20 gives the three marks that close the 20, and S20 then scores on it while the other pair
  // still has it open. So the first side has 20 points and the second none; the comparison relies
  // on the sides' order in `points`.
  const { points } = targetEngine(throwAtTargets(startGame('cricket-standard', TWO_PAIRS), 'T20 S20'));
  return same(Object.values(points), [20, 0]);
}

/**
 * Rows made with `measured` or `sideways` enrol their measures while this object is built, before
 * a check runs. A measure enrolled after its sitting was taken would find no answer there. Rows
 * that are plain functions, such as `golfNotice`, play on the live page instead. In row 21 an
 * absent adapter yields undefined, which is not `false`, so the row fails rather than passing by
 * default.
 */
export const scorerVisibility = group('V6.5.12 COMPLETE SCORER VISIBILITY / LANDSCAPE ACCESSIBILITY HOTFIX', {
  '02 State version remains 11': versionIsCurrent,
  '03 Topbar exposes Options and Exit Game': measured(
    x01,
    together(
      every('.v25-topbar [data-toggle-match-tools]', whole),
      every('.v25-topbar [data-ui6511-exit-game]', whole),
      saying('OPTIONS', 'EXIT GAME'),
    ),
    [PHONE, PHONE_SIDEWAYS, TABLET],
  ),
  '04 Options remains a contained scrolling drawer': sideways(
    optionsDrawer,
    pageStandsStill,
    every('.match-tools', inViewport),
    every('.match-tools-close, [data-ui659-running-scores]', reachable),
  ),
  '05 Landscape X01 uses three-purpose input columns': sideways(
    x01,
    ...X01_CONTROLS.map(controls => every(controls, whole)),
    page => apart(allShown(X01_CONTROLS.join(), page)),
  ),
  '06 Landscape Cricket target rows use width in two columns': sideways(
    cricket,
    every('.m13-target-row button', inWidth, reachable),
    page => allShown('.m13-target-row', page).length === 7,
  ),
  '07 Mickey special Double/Treble controls remain present': measured(
    scorerScreen('mickey-1'),
    together(...['D', 'T'].map(band => every(`[data-m13a-special-submit="${band}"]`, reachable))),
  ),
  '08 All fourteen Practice routines have real scorer markup': allDrawn(UI6512_PRACTICE, 14),
  '09 All seven Party formats have real scorer markup': allDrawn(UI6512_PARTY, 7),
  '10 Golf exposes current hole, best dart and Water summary': golfNotice,
  // No button has this name: the golfer's card leads back to him.
  '11 Golf exposes Previous Player in ordinary action row': golferCardLeadsBack,
  '12 Primary shell still forbids page scrolling': sideways(
    [x01, cricket],
    pageStandsStill,
    every('[data-v25-submit], #target-end', whole),
  ),
  '13 Short landscape exception is explicit rather than hidden': measured(
    x01,
    every(X01_CONTROLS.join(), control => highEnough(control, 36)),
    [PHONE_SIDEWAYS],
  ),
  '14 V6.5.11 Exit-to-Play path remains installed': abandons,
  '15 Final Continue exposes the delegated match action': matchEnds,
  '16 Mickey multiplier rules remain 1 / 2 / 3': mickeyMarks,
  '17 Golf best-dart plus Water rule remains': bestDartAndWater,
  '18 Team engine helpers remain inherited': allOf(sidesScore, sidesMarkTargets),
  '21 Team Golf remains intentionally absent': () =>
    teamFixtureHTML('party-golf') === '' && m14PreviewAdapter('party-golf')?.capabilities?.supportsTeams === false,
});

/**
 * Both rows below use this one Screen, so the dart is thrown once for them, and the page is laid
 * out at three sizes in all: the default two and the upright tablet.
 */
const golfAfterDart = screen(() => {
  showScorer('party-golf');
  tap('[data-golf-dart="inner"]');
});
/**
 * Each action gets its own `every`, and all three must hold. No height is passed to `highEnough`
 * here, unlike the 36 that the sideways phone is allowed above.
 */
const golfActions = together(
  ...['#golf-stop', '#golf-undo', '#golf-reset'].map(action => every(action, highEnough, reachable)),
);

/** No screen has a fourth action, for the golfer before. */
export const golfTouchTargets = group('V6.5.13 GOLF TABLET TOUCH-TARGET HOTFIX', {
  '02 State version remains 11': versionIsCurrent,
  '03 Obsolete global Golf 39px ID cap is removed': measured(golfAfterDart, golfActions),
  '04 Tablet portrait Golf actions explicitly require 44px': measured(golfAfterDart, golfActions, [TABLET_UPRIGHT]),
});
