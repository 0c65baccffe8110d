/** A scorer has everything on one screen, however the device is held. */

import { ops } from '../../core/operations';
import { state } from '../../data/document';
import { openMatch } from '../../domain/open-play';
import { scorerNames } from '../../legacy/games/scorers';
import { modalOpen } from '../../page/dialog';
import { refreshViewport } from '../../shell/screen-marks';
import { enterVisits, startGame } from '../fixtures/games';
import { find, has, tap, textOf, textsOf } from '../fixtures/hands';
import { playersScore, scoresLeft, whoThrows } from '../fixtures/play';
import { each, leavesDocument, same } from '../fixtures/records';
import { allOf, group } from '../runner';
import { optionsLeadToLog } from '../screens/games/x01';
import { bustKeepsDanger, scorerFollowsAccent, wearsGlobal, wearsLeague, wearsTournament } from './accent';
import { layOut, PHONE, PHONE_SIDEWAYS, size, TABLET, TABLET_UPRIGHT, withSafeArea } from './frame';
import {
  clearOfSafeAreas,
  every,
  highEnough,
  inViewport,
  pageStandsStill,
  reachable,
  scrollersOf,
  together,
  unclipped,
  whole,
} from './measures';
import { atHand, offering, optionsDrawer, usable } from './promises';
import type { Measure, Screen } from './screens';
import { measured, scorerScreen, screen } from './screens';
import { laidOutAt } from './viewports';

/**
 * Proves that each scorer keeps its controls within reach on phone and tablet, and that turning
 * the device costs no score. Screens, measures and sizes are combined into checks, and
 * `singleScreen` lists them by name. `sideways` and `everywhere` join their measures with
 * `together`, so all of them must hold at each size. The turning and undo checks play a live match
 * instead: they start a game, enter visits and draw before they touch or measure anything.
 */
const x01 = scorerScreen('x01-501');
const cricket = scorerScreen('cricket-standard');

/**
 * Visits alternate between the two sides, so the 0 belongs to the opponent. The first player goes
 * from 301 by 180 to 121 and then by 121 to 0, which ends the match.
 */
export const finishedMatch = screen(() => {
  enterVisits(startGame('x01-301'), 180, 0, 121);
  ops.renderApp();
});

const sideways = (shown: Screen, ...measures: Measure[]) => measured(shown, together(...measures), [PHONE_SIDEWAYS]);
/**
 * `TABLET_UPRIGHT` is not among these sizes; in this group only check 34 names it.
 */
const everywhere = (shown: Screen, ...measures: Measure[]) =>
  measured(shown, together(...measures), [PHONE, PHONE_SIDEWAYS, TABLET]);

/** Only a long board or a large pad may scroll inside itself. */
const standsStill: Measure = page =>
  pageStandsStill(page) &&
  scrollersOf(page).every(region => region.matches('.m13-board-scroll, .challenge-pad, .hit-pad'));

const X01_KEYS = '.m12-workbench button';
/**
 * No count is given to `atHand` here, so this measure fits any number of keys. Checks that care
 * about the number, such as the ten digits, ask for it separately.
 */
const x01Fits = together(standsStill, atHand(X01_KEYS), every('.m1-remaining', inViewport, unclipped));
const cricketFits = together(standsStill, atHand('.m13-actions button', 4), usable('.m13-target-controls button'));
const challengeFits = together(
  standsStill,
  offering('.v25-challenge-body'),
  atHand('.challenge-pad button, .v25-action-row button'),
);

/** The drawn screen is laid out upright and sideways; neither it nor the document changes. */
export function survivesTurning(holds: Measure): boolean {
  // Nothing is drawn in here, so the caller must have drawn the screen before. The markup is taken
  // as text first, to be compared once both layouts are done.
  const markup = find('#main').innerHTML;
  // The callback's own answer is not what `leavesDocument` reports, so the result of the measures
  // is carried out through this variable. It starts as false and turns true only if both layouts
  // hold.
  let held = false;
  const unchanged = leavesDocument(() => {
    held = each([PHONE, PHONE_SIDEWAYS], at => {
      refreshViewport();
      return holds(layOut(at));
    });
  });
  // `innerHTML` covers what lies inside the main region but not the attributes of that region
  // itself.
  return held && unchanged && find('#main').innerHTML === markup;
}

export function scorerTurns(): boolean {
  // A visit of 60 takes the first player from 501 to 441 and leaves the opponent at 501. The
  // tapped 4 is an entry that has not been submitted, which is just what a careless redraw would
  // lose. Hence the expected texts '441', '501' and '4', in the order of the page.
  enterVisits(startGame('x01-501'), 60);
  ops.renderApp();
  tap('[data-v25-key="4"]');
  // An imported `state` is a live binding, so comparing it with this earlier value notices if the
  // whole object was replaced, even by an equal one.
  const held = state;
  const shows = (page: Document) => same(textsOf('.m1-remaining, .m12-visit-value', page), ['441', '501', '4']);
  return survivesTurning(together(x01Fits, shows)) && leavesDocument(ops.renderApp) && state === held;
}

export const scorerClearsSafeAreas = measured(
  [x01, cricket],
  every(`.v25-topbar button, ${X01_KEYS}, .m13-actions button`, clearOfSafeAreas),
  [withSafeArea(PHONE), withSafeArea(TABLET)],
);

const CLOSE = '.match-tools-head .match-tools-close';

/**
 * The parts directly inside the drawer may scroll, but the drawer itself does not match the
 * selector and would fail as a scroller.
 */
export const drawerScrollsByItself = everywhere(
  optionsDrawer,
  pageStandsStill,
  usable('.ui659-options-main button'),
  page => scrollersOf(page).every(region => region.matches('.match-tools > *')),
);

/** Also once the last of the drawer's rows has been scrolled to. */
export const drawerKeepsClose = everywhere(
  optionsDrawer,
  every(CLOSE, whole, close => highEnough(close, 42)),
  page => reachable(find('[data-ui659-running-scores]', page), row => whole(row) && whole(find(CLOSE, page))),
);

export const scorerIsInherited = allOf(playersScore, sideways(x01, x01Fits));

/**
 * Compared as a list with the texts on the page, so both a changed score and a changed order fail.
 */
const QUICK_SCORES = ['41', '45', '60', '81', '85', '100', '140'];

/**
 * The keys are the names that appear in the reported rows, so rewording one changes what a harness
 * finds. The numbers are part of these names and have gaps, for instance between 15 and 22.
 */
export const singleScreen = group('V6.5.3 SINGLE-SCREEN SCORER HOTFIX', {
  '01 Orange X01 scorer has no permanent cyan primary controls': scorerFollowsAccent,
  '02 Purple scorer reflects Purple throughout': wearsGlobal('purple'),
  '03 Emerald scorer reflects Emerald throughout': wearsGlobal('emerald', 'cricket-standard'),
  '04 League contextual Accent drives the whole scorer': wearsLeague('gold'),
  '05 Tournament contextual Accent drives the whole scorer': wearsTournament('teal', 'electric-blue'),
  '06 Bust and Delete remain semantic danger under every Accent': bustKeepsDanger,
  '07 X01 phone landscape shows full 0 to 9 keypad': sideways(x01, atHand('[data-v25-key]', 10)),
  '08 X01 phone landscape shows Delete': sideways(x01, atHand('[data-v25-back]', 1)),
  '09 X01 phone landscape shows Enter': sideways(x01, atHand('[data-v25-submit]', 1)),
  '10 X01 phone landscape shows every Quick Score': sideways(x01, atHand('[data-v25-quick]', 7), page =>
    same(textsOf('[data-v25-quick]', page), QUICK_SCORES),
  ),
  '11 X01 M1 restores Previous Player through the authoritative xundo path': () => {
    enterVisits(startGame('x01-501'), 60);
    ops.renderApp();
    // Read before the tap, because undoing the only visit may change what the button offers.
    const offered = textOf('.m1-actions #xundo').includes('UNDO LAST VISIT') && !has('.v25-prev');
    tap('#xundo');
    // A confirmation is answered only if one has opened, so the check holds with or without that
    // question. Afterwards it is A1's turn again and the 60 is given back, which leaves 501 on
    // both sides.
    if (modalOpen()) tap('#modal-root :is(.primary, .danger)');
    return offered && whoThrows(openMatch()!) === 'A1' && same(scoresLeft(openMatch()!), [501, 501]);
  },
  '12 X01 phone landscape shows Bust': sideways(x01, atHand('[data-hf-bust]', 1)),
  '13 X01 phone landscape requires no scorer scrolling by contract': sideways(x01, x01Fits),
  '14 X01 tablet landscape uses the same full keypad composition': measured(
    x01,
    together(atHand('[data-v25-key]', 10), x01Fits),
    [size(1100, 800)],
  ),
  '15 X01 tablet landscape requires no scorer scrolling by contract': measured(x01, x01Fits, [TABLET]),
  '22 Cricket Bull is visible': everywhere(
    cricket,
    every('[data-m13-target="Bull"] button', control => reachable(control)),
  ),
  '23 Cricket S D T controls are visible': everywhere(cricket, atHand('[data-cricket-direct^="20|"]', 3)),
  '24 Cricket Miss is visible': everywhere(cricket, atHand('#target-miss', 1)),
  '25 Cricket Undo is visible': everywhere(cricket, atHand('#target-undo', 1)),
  '26 Cricket Next Player or Round is visible': everywhere(cricket, atHand('#target-end', 1)),
  '27 Cricket Options Score Log is visible': allOf(
    everywhere(cricket, atHand('.ui6512-options-button', 1)),
    optionsLeadToLog('cricket-standard', '[data-vq39-history]'),
  ),
  '28 Cricket phone landscape requires no scrolling by contract': sideways(cricket, cricketFits),
  '29 Cricket tablet landscape requires no scrolling by contract': measured(
    cricket,
    together(cricketFits, atHand('.m13-target-controls button', 20)),
    [size(1024, 768)],
  ),
  '31 Party normal input shares the single-screen challenge grid': everywhere(
    scorerScreen('party-shanghai'),
    challengeFits,
  ),
  '32 Practice normal input shares the single-screen challenge grid': everywhere(
    scorerScreen('practice-bulls'),
    challengeFits,
  ),
  '33 Orientation reflow preserves scoring state': scorerTurns,
  '34 Tablet portrait regression viewports remain declared': laidOutAt(
    scorerNames.VqSingleScreenScorer.viewports,
    size(768, 1024),
    size(800, 1100),
    TABLET_UPRIGHT,
  ),
  '35 Android safe areas remain owned by the scorer main viewport': scorerClearsSafeAreas,
});
