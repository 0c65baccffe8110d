/** One frame around every page, clear of the system's bars; in it one region scrolls, and controls are high enough. */

import { ops } from '../../core/operations';
import { state } from '../../data/document';
import { ui6528ClearTransientSetup } from '../../domain/fresh-setup';
import { ui6521LeaveDialog } from '../../match-end/leaving/leave';
import { setupPrerequisite } from '../../setup/wizard/gates';
import { storeRosters } from '../../setup/wizard/sides/rosters';
import { ui657ApplyStep } from '../../setup/wizard/steps';
import { shellRecords } from '../../shell/app-shell';
import { scrollOwnerFor } from '../../shell/screen-marks';
import { shownPickerStep, showPickerStep, useCrowd } from '../fixtures/forms';
import { enterVisits, startGame } from '../fixtures/games';
import { find, goTo, tap } from '../fixtures/hands';
import { sidesScore } from '../fixtures/play';
import { published } from '../fixtures/published';
import { each, same, versionIsCurrent } from '../fixtures/records';
import { allOf, type Check, group } from '../runner';
import { showAdmin } from '../screens/admin';
import { x01Stage } from '../screens/games/x01';
import { abandons, formatAtThirdStep, leaveChoicesBehind, noChoicesLeft, savesAndResumes } from '../screens/leaving';
import { matchEnds, resetThrowsAgain } from '../screens/match-end';
import { scoresAndSaves } from '../screens/usability';
import { probes } from '../setup/probes';
import { PHONE, PHONE_SIDEWAYS, size, TABLET, withSafeArea } from './frame';
import {
  allShown,
  apart,
  boxOf,
  clearOfSafeAreas,
  columnsOf,
  displayed,
  equallyWide,
  every,
  highEnough,
  holdsContent,
  inWidth,
  reachable,
  scrollersOf,
  styleOf,
  together,
  whole,
} from './measures';
import { formScrolls, scrolledBy } from './picker-form';
import { fixedFrame, pickerScreen } from './promises';
import { type Measure, measured, pageScreen, type Screen, scorerScreen, screen } from './screens';
import { noRuntimeErrors } from './shell/logo';
import { laidOutAt } from './viewports';

/**
 * `viewports` is counted and handed to `laidOutAt` with the sizes wanted; `scrollMatrix` holds
 * letters that may be joined by slashes, which row 17 takes apart.
 */
const { viewports, scrollMatrix } = shellRecords.VqApplicationWideResponsiveShellNormalization;

/**
 * Shared by page name, so `games` is the same Screen that the rows of the step forms measure as
 * their first step.
 */
const [home, picker, more, settings] = [
  pageScreen('home'),
  pageScreen('games'),
  pageScreen('more'),
  pageScreen('settings'),
];
const x01 = scorerScreen('x01-501');
const admin = screen(showAdmin);
const playHub = pageScreen('current');
/**
 * The crowd is added before the page is opened, so that the list is drawn with it and is long
 * enough to make the page scroll.
 */
const longRoster = screen(() => {
  useCrowd();
  goTo('players');
});
/**
 * Home is opened first, so that the dialog is measured lying over an ordinary page.
 */
const dialog = screen(() => {
  goTo('home');
  ui6521LeaveDialog();
});
const [modeStep, orderStep] = [pickerScreen(3), pickerScreen(5)];

/**
 * Lays the screens out with safe areas at the edges instead of at the bare default sizes. Without
 * insets, `clearOfSafeAreas` would have nothing to keep clear of.
 */
const withInsets = (screens: Screen | Screen[], measure: Measure) =>
  measured(screens, measure, [withSafeArea(PHONE), withSafeArea(TABLET)]);
/**
 * One check for header and navigation together, made once and used by several rows. A failure
 * therefore shows under each of those names.
 */
const frameIsClear = withInsets(home, every('#app-header button, #nav button', clearOfSafeAreas, whole));
/**
 * Two conditions, as either alone would let something through: `#main` must be what scrolls, and
 * it must be the one region that does. A list with its own scrollbar inside `#main` breaks the
 * second.
 */
const mainScrolls = measured(
  [longRoster, settings],
  together(scrolledBy('#main'), page => scrollersOf(page).length === 1),
);
/**
 * Here the number of scrolling regions is not fixed. Any that scrolls must be one of the two
 * named, and a page where nothing needs to scroll passes that part, while each card must still be
 * reachable.
 */
const adminScrolls = measured(
  admin,
  page =>
    every('.ui6522-admin-card', reachable)(page) &&
    scrollersOf(page).every(region => region.matches('.ui6522-admin-content, #main')),
);

/** As high as its content, which is whole. */
const fitsContent = (element: HTMLElement) => holdsContent(element) && element.scrollHeight <= element.clientHeight + 1;
/**
 * Binds a height, so that the result can stand in the list of conditions given to `every`;
 * `atLeast(82)` asks each card for 82.
 */
const atLeast = (height: number) => (element: HTMLElement) => highEnough(element, height);

/**
 * Measured from the top of `#main`, so the header's height plays no part. In a window 800 high the
 * shell must begin less than 200 below that edge; content centred in a tall page would fall
 * further down.
 */
const beginsAtTop: Measure = page =>
  boxOf(find('.ui658-home-shell', page)).top - boxOf(find('#main', page)).top < page.documentElement.clientHeight / 4;

function ownTypefaces(): boolean {
  const faces = [...document.styleSheets].flatMap(sheet => fontFacesIn(sheet.cssRules));
  // Finds a `url(` that leads to anything but embedded data. The quote is repeated inside the
  // lookahead because the optional quote before it may be skipped: without that, `url("data:…")`
  // would match with the quote itself as the next character, and an embedded font would be
  // refused. `url("a.woff2")` matches, so that face fails.
  return each(faces, face => !/url\(["']?(?!data:|["'])/.test(face.style.getPropertyValue('src')));
}

const fontFacesIn = (rules: CSSRuleList): CSSFontFaceRule[] =>
  [...rules].flatMap(rule => {
    if (rule instanceof CSSFontFaceRule) return [rule];
    // `flatMap` merges the lists of nested rules, so the caller gets one flat list.
    return rule instanceof CSSGroupingRule ? fontFacesIn(rule.cssRules) : [];
  });

const TABLETS = [size(768, 1024), TABLET];
/**
 * Four phone sizes, upright and sideways, and the two tablets. `atNineSizes` adds three more to
 * reach the nine that row 16 counts in `viewports`, while the later group asks for these six
 * alone.
 */
const SIX_SIZES = [size(360, 800), size(412, 915), PHONE_SIDEWAYS, size(915, 412), ...TABLETS];
const atSixSizes = laidOutAt(viewports, ...SIX_SIZES);
const atNineSizes = allOf(atSixSizes, laidOutAt(viewports, size(320, 568), size(800, 1280), size(1024, 768)));
const everythingScores = allOf(scoresAndSaves, sidesScore);

/**
 * Several names share one check where one behaviour answers them all. Row 17 joins all values of
 * the matrix with slashes and splits them again, so a value `A/B` counts for both letters; after
 * doubles are dropped and the rest sorted, exactly A, B, C and D must remain, and a fifth letter
 * would fail as much as a missing one.
 */
export const responsiveShell = group(
  'V6.5.27 APPLICATION-WIDE RESPONSIVE SHELL / SAFE AREA / SCROLL OWNERSHIP NORMALIZATION',
  {
    '02 State version remains 11': versionIsCurrent,
    '03 Safe rails are centralized and aliased for inherited consumers': frameIsClear,
    '04 Shell geometry uses one header, content and nav budget': measured(
      [home, longRoster],
      page => apart(allShown('#app-header, #main', page)) && every('#nav', whole)(page) && scrolledBy('#main')(page),
    ),
    '05 Navigation has deliberate clearance beyond the safe bottom': frameIsClear,
    '06 Generic stage is not a second page scroller': mainScrolls,
    '07 Home is start-aligned with natural rows': measured(
      home,
      together(beginsAtTop, every('.ui658-home-primary > section', fitsContent), page =>
        apart(allShown('.ui658-home-primary > section', page)),
      ),
    ),
    '08 Active V47 Play cards remain content driven': measured(playHub, every('.v47-start-card', fitsContent, inWidth)),
    '09 Game setup keeps active step as contained owner': measured([picker, orderStep], formScrolls),
    '10 Flow descendants no longer compete with flow body': measured(x01Stage, fixedFrame),
    '11 More cards use content-driven density': measured(more, every('.v48-more-grid > *', atLeast(82), fitsContent)),
    '12 Admin uses central safe rails and one content owner': allOf(
      adminScrolls,
      withInsets(admin, every('.ui6522-admin-content, [data-ui6522-admin-back]', clearOfSafeAreas)),
    ),
    '13 Dialogs consume the same safe rails': withInsets(dialog, every('.modal button', clearOfSafeAreas, whole)),
    // The page embeds its fonts.
    '14 Typography remains local with tabular score numerals': allOf(
      ownTypefaces,
      measured(
        x01,
        every('.m1-remaining', score => styleOf(score).fontVariantNumeric.includes('tabular-nums')),
      ),
    ),
    '15 V6.5.25 scorer and V6.5.23 Teams remain inherited': everythingScores,
    '16 Nine requested viewport contracts are registered': allOf(() => viewports.length === 9, atNineSizes),
    '17 All four scroll-owner classes are represented': () =>
      same([...new Set(Object.values(scrollMatrix).join('/').split('/'))].sort(), [...'ABCD']),
    '18 Scoring and persistence functions remain callable': scoresAndSaves,
  },
);

/**
 * Compares the text of the custom properties on the root element, not a length worked out from
 * them. Writing 38px in another unit would fail even if it came out equally high.
 */
const threeHeights: Measure = page => {
  const root = styleOf(page.documentElement);
  return same(
    ['compact', 'standard', 'primary'].map(kind => root.getPropertyValue(`--ui6528-hit-${kind}`)),
    ['38px', '42px', '46px'],
  );
};

/**
 * Asks for the columns, equal widths and full visibility together, and for a height of at least
 * 38, the compact step of the scale above.
 */
const fourInRow: Measure = page => {
  const tabs = allShown('[data-game-tab]', page);
  return columnsOf(tabs) === 4 && equallyWide(tabs) && tabs.every(tab => whole(tab) && highEnough(tab, 38));
};

/** The reset leaves no choices, and all records and the chosen game as they were. */
const resets =
  (reset: () => unknown, page: string): Check =>
  () => {
    // 180 and 121 make exactly 301, with the other player's 60 between them, so the records hold a
    // finished game that the reset must not touch.
    enterVisits(startGame('x01-301'), 180, 60, 121);
    // Gives the reset a chosen game to keep and a known page to start from; `page` is where it
    // must have ended, which may be the same page.
    Object.assign(state.ui, { selectedGame: 'x01-301', page: 'current' });
    // Done before the records are read, so that nothing but the reset lies between the two
    // readings.
    leaveChoicesBehind();
    // A function, as it is read twice. Text is compared rather than the arrays themselves, because
    // a reset that changed them in place would leave both references equal.
    const records = () => JSON.stringify([state.nights, state.players, state.leagues, state.tournaments]);
    const before = records();
    reset();
    return noChoicesLeft() && records() === before && same([state.ui.selectedGame, state.ui.page], ['x01-301', page]);
  };
/**
 * Clearing the setup stays on the page it was called from, whereas beginning anew leads to
 * `games`. Both must pass the same test of what is cleared and what is kept.
 */
const clearsSetup = resets(ui6528ClearTransientSetup, 'current');
/**
 * Wrapped in a function so that `published` is asked for the method when the check runs, not when
 * this module loads.
 */
const beginsAnew = resets(() => published.resetNewGameWorkflow(), 'games');

/**
 * Needs the picker's form on the page. The attempt to enter step 5 must be refused, and only then
 * is the step read, so it shows where the refusal led.
 */
const sentBackTo = (step: number): boolean => !ui657ApplyStep(5) && shownPickerStep() === step;

function orderNeedsPlayers(): boolean {
  showPickerStep(3);
  // Kept before the tap, while nobody is chosen. One chosen player must then be enough to open
  // step 5, which proves that the missing player was the sole obstacle.
  const sentBack = sentBackTo(4);
  tap('[data-casual-player]');
  return sentBack && setupPrerequisite(5).ok;
}

function orderNeedsSides(): boolean {
  showPickerStep(3, { sides: [['A1', 'A2'], ['C1']] });
  // Read first, to show that these sides are accepted. When the second side then loses C1, the
  // step back to 4 can be put down to that side alone.
  const complete = setupPrerequisite(5).ok;
  storeRosters([['A1', 'A2'], ['']]);
  return complete && sentBackTo(4);
}

/** A game with a setup of its own is no choice for this form. One of the two modes is always chosen. */
function orderNeedsGame(): boolean {
  showPickerStep(3, { players: ['A1', 'C1'] });
  // Players are already chosen, so the game is all that can be at fault, and the way back must
  // lead to step 1 and not to the players at step 4.
  Object.assign(state.ui, { gameCategory: 'x01', selectedGame: 'x01-501' });
  return sentBackTo(1);
}

const lastStepIsGuarded = allOf(orderNeedsGame, orderNeedsPlayers, orderNeedsSides);

function submitNeedsPlayers(): boolean {
  showPickerStep(3);
  // The event is sent to the form itself, so the check does not depend on a button that may be
  // disabled. It bubbles, to reach a listener higher up the page, and can be cancelled as a real
  // one can. No match may have come of it: `nights` stays empty.
  find('#select-game-form').dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
  return shownPickerStep() === 4 && state.nights.length === 0;
}

/** Scrolled to its end, a page stands clear of the navigation. */
const endsAboveNavigation: Measure = page => {
  // The navigation's box is taken before the scrolling, the button's after it.
  const [main, navigation] = [find('#main', page), boxOf(find('#nav', page))];
  // `instant` overrides any smooth scrolling set by the styles; otherwise the box on the next line
  // would be read while the page was still moving.
  main.scrollTo({ top: main.scrollHeight, behavior: 'instant' });
  // Takes the last button shown in `#main`. If it ends at 730 and the navigation begins at 740,
  // the page is clear; touching edges do not count as clear.
  const clear = boxOf(allShown('#main button', page).at(-1)!).bottom < navigation.top;
  // Other measures of the same sitting read this very page, so it goes back to the top before the
  // answer is given.
  main.scrollTo({ top: 0, behavior: 'instant' });
  return clear;
};

/**
 * `clearsSetup` answers rows 09 and 14 alike, since it tests in one go what is cleared and what is
 * kept.
 */
export const density = group('V6.5.28 GLOBAL RESPONSIVE DENSITY / PAGE SCROLL / ABANDONED SETUP STATE CORRECTION', {
  '02 State version remains 11': versionIsCurrent,
  '03 One reusable 38/42/46 density scale is installed': measured(home, threeHeights),
  '04 Page main is the sole ordinary-page vertical owner': mainScrolls,
  '05 Page content includes final-control clearance above navigation': measured(
    [longRoster, settings],
    endsAboveNavigation,
  ),
  '05b Page navigation resets the real main scroll owner': probes.pageResetOwner,
  // These heights are floors.
  '06 Game family choices use content-appropriate compact rows': measured(picker, fourInRow),
  '07 Throwing Order movement controls use compact touch rows': measured(
    orderStep,
    every('[data-ui653-move]', atLeast(38), inWidth),
  ),
  '08 Settings/Admin cards use intrinsic dashboard density': allOf(
    measured(more, every('[data-ui6522-admin-entry]', atLeast(52), fitsContent)),
    measured(settings, every('[data-a63-global-preset]', atLeast(52), fitsContent)),
  ),
  '09 Transient reset clears step, draft, Players, order and Team setup only': clearsSetup,
  '10 Deliberate Abandon owns the transient reset': abandons,
  '11 Save for Later and Resume implementations remain inherited': savesAndResumes,
  '12 Back-within-setup remains draft preserving': probes.backWithinSetup,
  '13 Invalid Step 5 has a defensive earlier-step route': lastStepIsGuarded,
  '14 Completed history, Players, leagues and tournaments are not reset targets': clearsSetup,
  '15 V6.5.27 safe-area contract remains inherited': frameIsClear,
  '16 Six required viewport contracts are registered': atSixSizes,
  '17 Scoring and Match identity functions remain callable': everythingScores,
  '18 Runtime error collector is clear at test time': noRuntimeErrors,
});

function teamsOutOfReach(): boolean {
  showPickerStep(4);
  // The team setup remains in the document, so its absence is not tested. It must be both inert,
  // which keeps focus out of it, and not displayed, while the list of single players is.
  const sides = find('#t641-team-setup');
  return sides.inert && !displayed(sides) && displayed(find('#casual-player-pick'));
}

/** BUST is offered from 180 left. */
function bustAloneIsRed(): boolean {
  // 301 less 121 leaves the 180 at which the bust button is enabled, as its selector demands.
  enterVisits(startGame('x01-301', 'A1'), 121);
  ops.renderApp();
  const [bust, backspace, digit] = ['[data-hf-bust]:enabled', '[data-v25-back]', '[data-v25-key]'].map(key =>
    styleOf(find(key)),
  );
  // The toast is borrowed to let the browser resolve the variable. Computed colours come in one
  // resolved form, so the button's colour can be compared with this one but not with the text of
  // `--danger`.
  const danger = find('#toast');
  danger.style.color = 'var(--danger)';
  // Backspace must differ from the bust button in its lettering and share its background with a
  // digit key, so it reads as an ordinary key.
  return (
    bust!.color === styleOf(danger).color &&
    backspace!.color !== bust!.color &&
    backspace!.backgroundColor === digit!.backgroundColor
  );
}

export const setupWorkflow = group('V6.5.29 GAME LIFECYCLE AND SETUP WORKFLOW STATE CORRECTION', {
  '02 State version remains 11': versionIsCurrent,
  '03 Authoritative reset retains game choice and clears Players, Teams, order and wizard step': beginsAnew,
  '04 Final casual actions replace retired exits and preserve result content': matchEnds,
  '05 New Game route is fixed to Step 1': beginsAnew,
  '06 Step 5 checks selected game, mode, Players and order': lastStepIsGuarded,
  '07 Invalid setup submit redirects before match creation': submitNeedsPlayers,
  '08 Individual mode removes Team surfaces from display and focus': teamsOutOfReach,
  '09 Match format is assigned to Step 3': formatAtThirdStep,
  '10 Backspace is neutral while inherited Bust danger remains': bustAloneIsRed,
  '11 Scoring, storage and Match identity remain inherited': everythingScores,
  '12 Runtime error collector is clear': noRuntimeErrors,
});

const twoEqualHalves: Measure = page => {
  const modes = allShown('[data-t641-mode]', page);
  const panel = boxOf(modes[0]!.closest('.ui657-step-panel')!);
  // From the left edge of the first button to the right edge of the second must be more than four
  // fifths of the panel: over 320 in a panel 400 wide. Equal widths alone would also allow two
  // small buttons side by side.
  const fullWidth = boxOf(modes[1]!).right - boxOf(modes[0]!).left > panel.width * 0.8;
  return columnsOf(modes) === 2 && equallyWide(modes) && fullWidth && modes.every(whole);
};

/**
 * Row 03 asks the app how it classes each page, with `games` the one contained page among the
 * five; the rows after it measure what the layout really does. Both can break separately.
 */
export const scrollAuthority = group('V6.5.30 GLOBAL SCROLL AUTHORITY AND SETUP LAYOUT CORRECTION', {
  '02 State version remains 11': versionIsCurrent,
  '03 Standard pages are classified directly as Page scroll owners': () =>
    same(
      ['settings', 'more', 'history', 'stats', 'games'].map(page => scrollOwnerFor(page)),
      ['page', 'page', 'page', 'page', 'contained'],
    ),
  '04 Main is the sole standard-page vertical owner': mainScrolls,
  '05 Generic stage and ordinary lists return to intrinsic height': allOf(
    mainScrolls,
    measured(
      [longRoster, settings],
      every('.ui657-generic-stage', stage => stage.scrollHeight <= stage.clientHeight + 1),
    ),
  ),
  '06 Master Admin keeps one safe contained page owner': adminScrolls,
  '07 Individual and Teams form a full-width equal segment': measured(modeStep, twoEqualHalves),
  // In the shared setup the finishing rule stands with the options, at the second step.
  '08 Match Format and Checkout are assigned to Step 3': formatAtThirdStep,
  // Continue leads to a new game.
  '09 Completed match action is New Game, not Continue Playing': matchEnds,
  '10 Reset delegates to the current authoritative completion/reset contract': allOf(resetThrowsAgain, beginsAnew),
  '11 Scoring, storage and Match identity remain inherited': everythingScores,
  '12 Runtime error collector is clear': noRuntimeErrors,
});
