/** Groups whose rows range over many screens. Their checks stand with their subjects. */

import { vqIsAndroidShell } from '../../device/device';
import { v47WedgeNumbers } from '../../games/challenge/dartboard';
import { halfItTargets } from '../../games/challenge/half-it/tokens';
import { VQ_RECORD_CHOICES, vqRecordPref } from '../../stats/records/choices';
import { find, goTo, has, textOf, textsOf } from '../fixtures/hands';
import { playGame } from '../fixtures/play';
import { published } from '../fixtures/published';
import { each, leavesDocument, same, versionIsCurrent } from '../fixtures/records';
import { platform } from '../harness/platform';
import type { Size } from '../layout/frame';
import { layOut, PHONE, PHONE_SIDEWAYS, TABLET, TABLET_UPRIGHT } from '../layout/frame';
import { allShown, highEnough, styleOf, together } from '../layout/measures';
import {
  atHand,
  offering,
  oneScroller,
  onScreen,
  optionsDrawer,
  saying,
  shownText,
  silentOn,
  usable,
} from '../layout/promises';
import { measured, pageScreen, scorerScreen } from '../layout/screens';
import { headerShowsLockup, wordmarkOnFailure } from '../layout/shell/logo';
import { finishedMatch, scorerClearsSafeAreas } from '../layout/single-screen';
import { offersTournamentLogo, onlyActiveCanBeAbandoned } from '../rules/tournament-play';
import { allOf, group } from '../runner';
import {
  bullHasTwoRings,
  mickeyShowsPoints,
  mickeyWithoutScoringShowsNone,
  newTurnShowsNoDarts,
  ringsBesideTarget,
  thirdDartWaits,
} from './games/cricket';
import {
  backNineRunsFromTen,
  countedDarts,
  frontNineHasOneCard,
  golfSharesShell,
  offersThreeCourses,
  padShowsScores,
} from './games/golf';
import {
  builderFollowsItsWidth,
  buildsWithoutTyping,
  exactScoreAwardsOnce,
  offersEveryType,
  offersWedgeAndBowtie,
  scoreAfter,
} from './games/half-it';
import {
  backspaceIsNotEnter,
  enterOutweighsBust,
  homeBeginsAfresh,
  keysWorkAfterBack,
  marksLuckyNumber,
  optionsLeadToLog,
  quickScoreEnters,
  typedScoreWaits,
  visitsCanBeCorrected,
} from './games/x01';
import {
  aroundTheClockOptions,
  backKeepsFamily,
  bullGoalRanges,
  familiesStandOnce,
  goalRangesTo100,
  golfTile,
  gotchaOptions,
  killerOptions,
  offersNoScoring,
  oneMickeyTile,
  oneStandardTile,
  sevenPartyTiles,
} from './picker';
import { stagesShareGoalControl } from './stages';

/**
 * The screen called Play is the page named 'current' in code, which is also the value of its
 * `data-nav`.
 */
const [home, play, more] = [pageScreen('home'), pageScreen('current'), pageScreen('more')];
const x01 = scorerScreen('x01-501');

/**
 * Compares the complete list of full labels in order, so adding, renaming or moving a destination
 * has to be reflected here. The full labels are read from their own elements; which labels a given
 * width really displays is asked by labelsAt.
 */
const navigationReads = onScreen(home, atHand('#nav button', 7), page =>
  same(textsOf('#nav .nav-label-full', page), [
    'Home',
    'Play',
    'Leagues',
    'Tournaments',
    'Players',
    'Achievements',
    'More',
  ]),
);
/**
 * The line break in front of Play makes it the whole last line of the tab's visible text. A label
 * such as Casual Play would end in the same word but fail.
 */
const playTab = onScreen(home, page => shownText(find('[data-nav="current"]', page)).endsWith('\nPlay'));
/**
 * Splits the visible text into lines and looks for each label as a whole line, so a longer label
 * containing the word does not count. Other labels may be present. The size is a parameter because
 * the narrow and the wide bar use different words.
 */
const labelsAt = (at: Size, ...labels: string[]) =>
  measured(home, page => labels.every(label => shownText(find('#nav', page)).split('\n').includes(label)), [at]);

/**
 * Asks that each named key be among the visible ones that reach a height of 36. Keys beyond those
 * named do not matter. The name is compared with the whole text of the key's strong element, so
 * 'D10' cannot be satisfied by another key that merely contains it.
 */
const showsKeys = (choice: string, ...keys: string[]) =>
  onScreen(scorerScreen(choice), page => {
    const offered = allShown('.challenge-pad .hit-key', page).filter(key => highEnough(key, 36));
    return keys.every(key => offered.some(shown => textOf('strong', shown) === key));
  });

/**
 * Checks that already answer for single games are combined here, so a row passes only when both of
 * its panels do.
 */
export const optionPanels = group('QA v3.1', {
  'Practice option panels render': allOf(aroundTheClockOptions, bullGoalRanges),
  'Party option panels render': allOf(killerOptions, gotchaOptions),
});

/**
 * One check serves both the row about waiting for ENTER and the one about a provisional 69,
 * because it looks for the mark while the 69 is only typed. The row after them covers the opposite
 * case, a 69 that really remains. The record preferences are read without setting them first, so
 * the answer is their default, and the list must have exactly 8 entries.
 */
export const typedScores = group('Refinements v4.3', {
  'Typed score renders Enter with no automatic countdown': typedScoreWaits,
  'Quick Score controls remain direct one-tap controls': quickScoreEnters,
  'Provisional 69 does not decorate input panel': typedScoreWaits,
  'Confirmed remaining 69 decorates player state': marksLuckyNumber,
  'Scorer top bar contains Vq Vantor Lab Home control': onScreen(
    x01,
    atHand('.v25-topbar [data-vq-scorer-home][aria-label="Vq Vantor Lab Home"]', 1),
  ),
  'Record preferences default to visible': () =>
    VQ_RECORD_CHOICES.length === 8 && each(VQ_RECORD_CHOICES, ([key]) => vqRecordPref(key)),
  'Casual Play is the display term': onScreen(home, saying('Casual Play')),
});

/**
 * These rows borrow their checks from the modules of the single scorers. Some of the same checks
 * appear again in the next group, so a change to one shows up under more than one heading.
 */
export const directControls = group('Scoring & Golf v4.4', {
  'X01 keeps distinct Enter and Backspace controls under M1': backspaceIsNotEnter,
  'Cricket places S/D/T beside target': ringsBesideTarget,
  'Bull has no treble control': bullHasTwoRings,
  'Golf Back 9 keeps holes 10 through 18': backNineRunsFromTen,
  'Front 9 scorecard omits Back 9': frontNineHasOneCard,
  'Navigation calls Current tab Play': playTab,
});

export const targetScorers = group('Scorer refinement v4.5', {
  'Cricket library has one main Cricket tile': oneStandardTile,
  'Cricket setup exposes scoring mode': offersNoScoring('cricket-standard'),
  'Cricket scorer integrates S D T by 20': ringsBesideTarget,
  'Cricket Bull exposes only S and D': bullHasTwoRings,
  'Half It supports exact and colour sequence tokens': () => {
    // A mixture of a plain number, an exact score, words and sequences. Joining the resulting
    // targets must reproduce this text, so no token may be dropped, reordered or respelled on the
    // way. Commas separate the tokens, so none may contain one.
    const halfItCustom = '15,Score:65,ODD,EVEN,3C,BWB,WBW';
    return (
      halfItTargets(playGame('party-half-it', 'A1', { halfItMode: 'custom', halfItCustom })).join() === halfItCustom
    );
  },
  'Half It exact score 65 awards 65': exactScoreAwardsOnce,
  'Specialised target scorer renders large target controls': showsKeys('party-shanghai', 'S-1', 'D-1', 'T-1'),
  'Gotcha gets full-board matrix': showsKeys('party-gotcha', '1', 'D10', 'T20', 'SB 25', 'DB 50'),
  'Scorer Back restoration uses live render chain': keysWorkAfterBack,
  'Play tab remains named Play': playTab,
  'Golf Back 9 remains 10 through 18': backNineRunsFromTen,
});

/**
 * Around the Clock needs two screens' worth of evidence: keys large enough to hit and the words
 * that name the target. The first row also feeds in an unknown family name, so it covers more than
 * the default order.
 */
export const playAndScorers = group('Play & scorer refinement v4.6', {
  'Game category order defaults valid': familiesStandOnce,
  'Score Log replaces Tools in shared topbar': optionsLeadToLog('x01-501', '.match-tools .match-progress'),
  'Around the Clock uses current-target scorer': allOf(
    showsKeys('practice-around-clock', 'S-1', 'T-1'),
    onScreen(scorerScreen('practice-around-clock'), saying('CURRENT TARGET')),
  ),
  'Homepage lockup wording updated in embedded asset': allOf(headerShowsLockup, wordmarkOnFailure('home')),
});

/**
 * The Half It sums start from 40. S11, SB and T6 add 11 + 25 + 18 = 54, and D5, S20 and T1 add 10
 * + 20 + 3 = 33. With S12 in place of S20 one part of the wedge is missed, so nothing is added and
 * 40 is halved to 20. On doubles, DB and D20 add 50 + 40 = 90 while S5 adds nothing.
 */
export const hubs = group('Hubs, Half It & Golf v4.7', {
  'Play cards have one title and whole-card targets': onScreen(play, usable('button.v47-start-card'), page =>
    same(textsOf('button.v47-start-card strong', page), ['+ Game', '+ League Night', '+ Tournament']),
  ),
  'Half It exposes target types, wedge and Bowtie': offersWedgeAndBowtie,
  'Half It wedge token resolves adjacent board numbers': () => v47WedgeNumbers(20).join() === '5,20,1',
  'Bowtie scorer accepts 11 Bull 6 with multipliers': () => scoreAfter('BOW', 'S11 SB T6') === 40 + 54,
  'Pie Wedge requires all three physical wedge parts': () =>
    scoreAfter('Wedge:20', 'D5 S20 T1') === 40 + 33 && scoreAfter('Wedge:20', 'D5 S12 T1') === 20,
  'Golf uses common scorer shell with no duplicate Golf logo header': golfSharesShell,
  'Golf wedge shows label plus direct current-dart score': padShowsScores,
  // The double Bull counts as a double.
  'Half It Double excludes Double Bull and scores D1-D20 only': () => scoreAfter('D', 'DB D20 S5') === 40 + 90,
  // Achievements stand where Stats stood.
  'Navigation exposes product pillars and More': navigationReads,
  'Completed tournaments have no abandon control': onlyActiveCanBeAbandoned,
});

/**
 * Several rows pair a text that must appear with one that must not, so an empty page cannot pass
 * merely by lacking the old wording. The records page is measured at the tablet size alone.
 */
export const destinations = group('Context, Achievements & Navigation v4.8', {
  'Primary navigation removes global Stats and adds Achievements': navigationReads,
  'Play uses Casual Play language': onScreen(play, saying('Casual Play'), silentOn('ordinary darts')),
  'Half It visibly lists all supported special choices': offersEveryType,
  'More keeps History separate from Settings': onScreen(
    more,
    usable('[data-page="history"]'),
    usable('[data-page="settings"]'),
    saying('History', 'Settings'),
    silentOn('Records & Awards'),
  ),
  'Records no longer uses Awards as statistical destination': measured(
    pageScreen('records'),
    together(saying('Records'), silentOn('Records & Awards')),
    [TABLET],
  ),
  'Achievements expose locked/achieved model': onScreen(pageScreen('achievements'), saying('Achievements', 'LOCKED')),
  'Back context helper preserves game category snapshot': backKeepsFamily,
  'LIVE Half It panel uses visible 12-choice builder': buildsWithoutTyping,
});

/**
 * Every row here uses an imported check, so the behaviour is maintained beside its subject and
 * only the wording of the row belongs to this group.
 */
export const currentChoices = group('RC obsolete assertion updates', {
  'Party Golf remains a visible Party tile': golfTile,
  'Mickey Mouse remains visible in Cricket selection': oneMickeyTile,
  'Party library contains the current seven unique formats': sevenPartyTiles,
  'Tournament creation intentionally supports its optional logo': offersTournamentLogo,
  'Golf wedge presents direct region score values': padShowsScores,
});

const ANDROID =
  'Mozilla/5.0 (Linux; Android 16; wv) AppleWebKit/537.36 Version/4.0 Chrome/138 Mobile Safari/537.36 VqNativeProject/4.0';
/**
 * Ends in the same VqNativeProject marker as the Android string. Both are asked with the `file:`
 * protocol too, so the marker and the protocol together are not enough: the answer has to turn on
 * the Android part.
 */
const OTHER_PHONE = 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) VqNativeProject/4.0';

const EDGES = ['top', 'right', 'bottom', 'left'];

/** The native view's own margins keep clear of the system's bars, so the page reserves nothing a second time. */
function androidHasNoRails(): boolean {
  // Compares the same laid-out page before and after one class is added. The insets stay at 30px
  // throughout, so a change in the reserved space can come only from the rules for that class.
  goTo('home');
  const page = layOut(PHONE);
  const root = page.documentElement;
  // As the system's insets do, these come from a sheet: the frame's own would overrule every rule.
  for (const edge of EDGES) root.style.removeProperty(`--vq-safe-${edge}`);
  // Puts 30px on each edge through the `tokens` layer. Unlayered rules and those of later layers
  // can still override it, as they could not with an inline value of normal rules.
  const insets = EDGES.map(edge => `--vq-safe-${edge}: 30px`).join('; ');
  page.body.insertAdjacentHTML('beforeend', `<style>@layer tokens { :root { ${insets} } }</style>`);
  // Reads the computed custom property on the root and trims it, since its value may carry white
  // space. All the edges must have the given width, so one forgotten side fails.
  const railsAre = (width: string) =>
    each(EDGES, edge => styleOf(root).getPropertyValue(`--vq-shell-safe-${edge}`).trim() === width);
  // Taken before the class is added. Without it, 0px afterwards might only mean that the insets
  // had never reached the shell.
  const inBrowser = railsAre('30px');
  root.classList.add('android-webview');
  // The variables alone are not enough: the navigation bar itself must sit at the bottom edge,
  // with no gap of its own.
  return inBrowser && railsAre('0px') && styleOf(find('#nav', page)).bottom === '0px';
}

/**
 * The first two rows ask the device test about a user agent given as text, so they do not depend
 * on the browser that runs them. The third row is about styles only and sets the class by hand, so
 * recognising the device and laying out for it fail separately.
 */
export const physicalDevices = group('v5.0 physical-device UI regression', {
  'Native Vq Android UA receives Android safe-area shell': () => vqIsAndroidShell(ANDROID, 'file:'),
  'Non-Android native UA does not receive Android fallback': () => !vqIsAndroidShell(OTHER_PHONE, 'file:'),
  'Global shell defines Android top and bottom fallback insets': androidHasNoRails,
  'Shared full-screen scorer consumes shell safe-area variables': scorerClearsSafeAreas,
  'Scoring Mickey shares prominent Points state': mickeyShowsPoints,
  'No-score Mickey omits meaningless Points row': mickeyWithoutScoringShowsNone,
});

function settingsShowNoReport(): boolean {
  const REPORT = '__WD_TEST_REPORT__';
  // Keeps the whole descriptor and not just the value, so a getter or a property that is not
  // enumerable is put back as it was. It is undefined if there was no report.
  const kept = Object.getOwnPropertyDescriptor(globalThis, REPORT);
  // A report with recognisable words is planted, so that the page has something to show if it were
  // to show reports at all. Restoring happens on globalThis, so this relies on `published` writing
  // to the same object.
  published[REPORT] = [{ group: 'Reported group', name: 'Reported row', pass: true }];
  try {
    goTo('settings');
    // Appearance must be present, which shows that Settings was really drawn. The pattern ignores
    // case and catches the heading as well as the planted group and row.
    return textOf().includes('Appearance') && !/Acceptance-test report|Reported/i.test(textOf());
  } finally {
    // Puts the earlier property back, or removes the planted one if there was none, even after an
    // error. Setting it to undefined would leave a property behind that was not there before.
    if (kept) Object.defineProperty(globalThis, REPORT, kept);
    else Reflect.deleteProperty(globalThis, REPORT);
  }
}

function finalizerRedrawsInPlace(): boolean {
  goTo('players');
  // The page is emptied first, so a roster grid found afterwards must have been drawn by the
  // finalizer.
  find('#main').replaceChildren();
  // Counted after goTo, because opening the players page may add an entry of its own. The
  // finalizer itself may add none, and it must leave the document unchanged.
  const entries = platform.historyEntries.length;
  return (
    leavesDocument(published.vqFinalizeColdStartAfterQa) &&
    has('[data-p2-roster-grid]') &&
    platform.historyEntries.length === entries
  );
}

/**
 * The compact and the full labels are asked at different sizes, phone and upright tablet, since
 * both sets belong to one bar. The two goal rows run the same steps on different fields, and the
 * league night row is answered by the stages' own check.
 */
export const followUps = group('v5.0 RC2 physical-test follow-up', {
  'Phone navigation provides compact Tourney and Awards labels': labelsAt(PHONE, 'Tourney', 'Awards'),
  'Full navigation labels remain available for wider screens': labelsAt(TABLET_UPRIGHT, 'Tournaments', 'Achievements'),
  'Bullseyes goal control exposes 5–100 touch range': bullGoalRanges,
  '20s goal control exposes 5–100 touch range': goalRangesTo100('practice-20s', 'number-accuracy-goal-input'),
  'League Night Practice reuses the same goal control': stagesShareGoalControl,
  'Normal Settings hides Acceptance Test Report': settingsShowNoReport,
  // The entry cannot be run from inside its own run; the lists behind it can.
  'QA acceptance runner remains programmatically exposed': () =>
    typeof published.WenloDartsTest.runAcceptanceTests === 'function' && published.Vq.Tests.architecture().length > 0,
  'Cold-start QA finalizer exists without route change logic': finalizerRedrawsInPlace,
});

/** The player is chosen in Settings; its shortcut is switched in the scorer. */
const musicHasTwoPlaces = allOf(
  measured(pageScreen('settings'), together(saying('MUSIC PLAYER'), silentOn('SHOW MUSIC SHORTCUT')), [TABLET]),
  onScreen(optionsDrawer, saying('MUSIC QUICK ACCESS')),
);

/**
 * In the golf rows a hole ended by one dart in the outer still counts three darts, while a double
 * on the second dart counts two and the dart listed after it is left out. The finished match is
 * measured on the phone both ways up as well as on the tablet, because the single scroller must
 * hold in a low window too.
 */
export const stabilisation = group('V6.5.36 RELEASE STABILIZATION PASS 1', {
  '01 effective state version remains 11': versionIsCurrent,
  '02 M1 X01 chalkboard visits preserve correction and score progression': visitsCanBeCorrected,
  '03 fresh target Dart strip suppresses stale labels': newTurnShowsNoDarts,
  '04 individual target third dart waits for Next Player': thirdDartWaits,
  '05 Music Player stays in Settings while Quick Access lives in active-game Options': musicHasTwoPlaces,
  '06 Golf format options remain Front 9 Back 9 and 18 Holes': offersThreeCourses,
  '07 Golf early non-target end counts three statistical darts': () => countedDarts('outer') === 3,
  '08 Golf target double on Dart 2 counts two statistical darts': () => countedDarts('outer', 'double', 'inner') === 2,
  '09 Half It Custom uses container-responsive full-width sequence': builderFollowsItsWidth,
  '10 completed result render is marked for vertical scroll ownership': measured(
    finishedMatch,
    together(offering('.v6536-completed-results'), oneScroller),
    [PHONE, PHONE_SIDEWAYS, TABLET],
  ),
  '11 completed scorer Home delegates to authoritative fresh-game reset': homeBeginsAfresh,
  '12 X01 ENTER is promoted while Bust is secondary': enterOutweighsBust,
});
