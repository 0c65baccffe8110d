/** On a tablet held sideways, picker, setup and scorers keep inside its width. */
import { ops } from '../../core/operations';
import { STATE_VERSION } from '../../core/root';
import { refreshViewport } from '../../shell/screen-marks';
import { enterVisits, showScorer, startGame } from '../fixtures/games';
import { find, tap } from '../fixtures/hands';
import { leavesDocument, versionIsCurrent } from '../fixtures/records';
import { group } from '../runner';
import { layOut, size, TABLET, TABLET_UPRIGHT, withSafeArea } from './frame';
import {
  allShown,
  apart,
  boxOf,
  clearOfSafeAreas,
  columnsOf,
  equallyWide,
  every,
  holdsContent,
  inside,
  inWidth,
  pageStandsStill,
  reachable,
  styleOf,
  together,
  unclipped,
  whole,
} from './measures';
import { type Measure, measured, pageScreen, type Screen, scorerScreen, screen, setupScreen } from './screens';
import { laidOutAt } from './viewports';

/**
 * Measures the picker, the setup steps and the scorers at two landscape widths, and publishes the
 * list of sizes that the layout is meant for. Small builders such as `tileFits`, `partsFit` and
 * `action` turn a selector into a measure or a finished check, and `tabletReflow` gathers the
 * results under their names. Most checks leave the drawing to a screen and only measure. The last
 * one shows a scorer itself, lays it out both ways and compares the widths.
 */
const UI655_MILESTONE = 'TABLET LANDSCAPE REFLOW CORRECTION';
/**
 * Three landscape sizes, followed by the same three with width and height exchanged. `as const`
 * keeps each pair a tuple, which is the shape that `laidOutAt` asks for.
 */
const UI655_VIEWPORTS = Object.freeze([
  [1024, 768],
  [1100, 800],
  [1280, 800],
  [768, 1024],
  [800, 1100],
  [800, 1280],
] as const);

/**
 * Publishes the same list that checks 28 and 29 test against, so the two cannot drift apart.
 */
export const VqTabletLandscapeReflow = {
  milestone: UI655_MILESTONE,
  stateVersion: STATE_VERSION,
  viewports: UI655_VIEWPORTS,
  styleId: 'ui656-single-screen-scorer',
};

const NARROW = size(1024, 768);
/**
 * Measures two tablet widths, unlike the helper of the same name in the single-screen checks,
 * which measures a phone.
 */
const sideways = (screens: Screen | Screen[], ...measures: Measure[]) =>
  measured(screens, together(...measures), [NARROW, TABLET]);

const picker = pageScreen('games');
const x01 = scorerScreen('x01-501');
/**
 * The scorer must be shown before the tap, since the options button is part of it.
 */
const drawer = screen(() => {
  showScorer('x01-501');
  tap('.ui6512-options-button');
});
/**
 * The first player wins the leg with 180 and 121, which make 301; the 60 between them is the
 * opponent's. With `legsToWin` at 2 the match still has a leg to come, with 1 it is over. Check 27
 * needs both, for the panel between legs and for the final results.
 */
const afterLeg = (legsToWin: number) =>
  screen(() => {
    const matchFormat = { mode: 'legs', legsToWin, setsToWin: 1, legsPerSetToWin: 1 } as const;
    enterVisits(startGame('x01-301', 'A1 C1', { options: { matchFormat } }), 180, 60, 121);
    ops.renderApp();
  });

const tileFits = (gameId: string) =>
  sideways(picker, every(`[data-game-choice="${gameId}"]`, whole, inside('.game-panel'), holdsContent));

/** So many of them are shown, each whole and none over another. */
const standApart =
  (selector: string, wanted: number): Measure =>
  page => {
    // The number must match exactly, so a surplus part fails as well as a missing one.
    const parts = allShown(selector, page);
    return parts.length === wanted && parts.every(whole) && apart(parts);
  };

/**
 * Bounded from both sides: it may not leave the page, yet has to take more than nine tenths of it.
 * In a body 1024 pixels wide that means more than 921.6.
 */
const fillsWidth = (element: HTMLElement) =>
  inWidth(element) && boxOf(element).width > element.ownerDocument.body.clientWidth * 0.9;
const scorerFillsWidth = together(pageStandsStill, every('.v25-scorer', fillsWidth, holdsContent));
const partsFit = (parts: string) => together(scorerFillsWidth, every(parts, inWidth, holdsContent));
/**
 * Eleven buttons match on the X01 scorer, the ten digits and Delete, and check 15 counts on that
 * number.
 */
const KEYS = '.m1-keypad button';
const ACTIONS = '.m12-workbench button';
/**
 * Tests the chosen button for being whole, but all the buttons of the workbench for overlap, so a
 * collision elsewhere in it fails this check too.
 */
const action = (selector: string) => sideways(x01, every(selector, whole), page => apart(allShown(ACTIONS, page)));

function turnsWithoutChange(): boolean {
  showScorer('x01-501');
  // A scorer shrunk by a transform or by zoom would also seem to fit, so scaling is ruled out on
  // every element from the body down to the scorer that the selector names.
  const unscaled = (element: Element) => styleOf(element).transform === 'none' && styleOf(element).zoom === '1';
  const widths: number[] = [];
  const unchanged = leavesDocument(() => {
    // Landscape has to come first, because the widths are later compared by position.
    for (const at of [TABLET, TABLET_UPRIGHT]) {
      refreshViewport();
      const page = layOut(at);
      // A width is noted only if nothing is scaled. If either layout fails, `widths[1]` stays
      // undefined, the comparison below is false and the whole check fails.
      if (every('body, .app, #main, .v25-scorer', unscaled)(page)) widths.push(boxOf(find('.v25-scorer', page)).width);
    }
  });
  // The scorer must be wider in landscape than upright, which shows that it really adapted to the
  // turn and did not keep one fixed width.
  return unchanged && widths[0]! > widths[1]! && versionIsCurrent();
}

export const tabletReflow = group(UI655_MILESTONE, {
  '01 301 card participates in shrinkable grid': tileFits('x01-301'),
  '02 501 card participates in shrinkable grid': tileFits('x01-501'),
  '03 701 card participates in shrinkable grid': tileFits('x01-701'),
  '04 1001 card participates in shrinkable grid': tileFits('x01-1001'),
  '05 Custom card is bounded to its grid cell': tileFits('x01-custom'),
  '06 Five X01 choices deliberately reflow': sideways(picker, standApart('[data-game-choice]', 5)),
  // A tile leads straight to the game's options, so these are the panel of the selected game.
  '07 Selected-game panel stacks on narrower landscape tablets': measured(
    setupScreen('x01-501', 2),
    together(pageStandsStill, every('[data-m14-x01-options] button', inWidth, reachable)),
    [NARROW],
  ),
  '08 Custom configuration remains inside setup width': sideways(
    setupScreen('x01-custom', 2),
    every('[data-m14-x01-custom]', inWidth, reachable),
  ),
  '09 X01 501 scorer owns the full safe width': sideways(x01, scorerFillsWidth),
  '10 X01 1001 score uses responsive bounded type': sideways(
    scorerScreen('x01-1001'),
    every('.m1-remaining', unclipped, inside('.m1-player-card'), holdsContent),
  ),
  '11 Score panels never establish independent width': sideways(
    [x01, scorerScreen('x01-1001', 'A1 A2 C1 C2')],
    partsFit('.m1-player-region, .m1-player-card'),
  ),
  // On a wide screen the digits stand in two rows of five.
  '12 Keypad has three equal shrinkable columns': sideways(x01, standApart('[data-v25-key]', 10), page => {
    // Two rows of five digits give five columns, which passes. The lower bound also admits a
    // keypad of three columns, but not one of two.
    const keys = allShown('[data-v25-key]', page);
    return equallyWide(keys) && columnsOf(keys) >= 3;
  }),
  '13 Shortcut scores use seven equal cells': sideways(x01, standApart('[data-v25-quick]', 7), page =>
    equallyWide(allShown('[data-v25-quick]', page)),
  ),
  '14 Enter remains aligned in the keypad grid': action('[data-v25-submit]'),
  '15 Delete remains aligned in the keypad grid': sideways(
    x01,
    standApart(KEYS, 11),
    every('[data-v25-back]', inside('.m1-keypad')),
  ),
  '16 Bust owns a full-width action row': action('[data-hf-bust]'),
  '17 Previous Player owns a deliberate shortcut row span': action('#xundo'),
  '18 Dynamic remainder readout is shrinkable': sideways(x01, every('.m12-current-visit', whole, holdsContent)),
  '19 Team scorer uses the same full-width scorer shell': sideways(
    scorerScreen('x01-501', 'A1 A2 | C1 C2'),
    partsFit('.m1-player-card'),
  ),
  '20 Team setup cards stack safely in tablet landscape': sideways(
    setupScreen('x01-501', 5, 'teams'),
    every('[data-m14-draft-team]', inWidth, holdsContent),
    page => apart(allShown('[data-m14-draft-team]', page)),
  ),
  '21 Player Order controls reflow below the identity row': sideways(
    setupScreen('x01-501', 5),
    every('.m14-order button', inWidth, reachable),
    page => apart(allShown('.m14-order li > *', page)),
  ),
  '22 Cricket scorer children can shrink': sideways(
    scorerScreen('cricket-standard'),
    partsFit('.m13-target-board, .m13-target-row'),
  ),
  '23 Mickey scorer children can shrink': sideways(
    scorerScreen('mickey-1'),
    partsFit('.m13-target-board, .m13-target-controls'),
  ),
  '24 Practice scorer children can shrink': sideways(
    scorerScreen('practice-bulls'),
    partsFit('.challenge-entry, .challenge-pad'),
  ),
  '25 Party scorer shares the bounded challenge shell': sideways(
    scorerScreen('party-shanghai'),
    partsFit('.v25-challenge-body'),
  ),
  '26 Options drawer subtracts Android safe rails': measured(
    drawer,
    every('.match-tools-head, .match-tools-close', clearOfSafeAreas),
    [withSafeArea(TABLET)],
  ),
  '27 Stats and end-game panels are width bounded': sideways(
    [afterLeg(2), afterLeg(1)],
    pageStandsStill,
    every('.hf-transition, .v6536-completed-results', inWidth, holdsContent),
  ),
  '28 1024 by 768 landscape target is declared': laidOutAt(UI655_VIEWPORTS, NARROW),
  '29 1100 and 1280 landscape targets are declared': laidOutAt(UI655_VIEWPORTS, size(1100, 800), TABLET),
  '30 Rotation reflow is CSS-driven and state neutral': turnsWithoutChange,
});
