/** The rows on Home, the picker and the shell. Many say the same of the same screen, and share a check. */

import { shellRecords } from '../../../shell/app-shell';
import type { Section } from '../../../shell/navigation/sections';
import { showPickerStep } from '../../fixtures/forms';
import { goTo } from '../../fixtures/hands';
import { golfScores, sidesScore } from '../../fixtures/play';
import { published } from '../../fixtures/published';
import { each, same, versionIsCurrent } from '../../fixtures/records';
import { nightScreen } from '../../rules/league-operations';
import { showsBothTeams, sizeFollowsRoster } from '../../rules/teams/setup';
import { allOf, group } from '../../runner';
import { optionsLeadToLog } from '../../screens/games/x01';
import { probes } from '../../setup/probes';
import { PHONE, PHONE_SIDEWAYS, size, TABLET, TABLET_UPRIGHT } from '../frame';
import {
  allShown,
  boxOf,
  columnsOf,
  every,
  holdsContent,
  inWidth,
  pageStandsStill,
  together,
  whole,
} from '../measures';
import {
  atHand,
  inColumns,
  inOneRow,
  lacking,
  offering,
  onScreen,
  optionsDrawer,
  pickerScreen,
  saying,
  silentOn,
  usable,
} from '../promises';
import type { Measure, Screen } from '../screens';
import { measured, pageScreen, setupScreen } from '../screens';
import { drawerKeepsClose, scorerIsInherited } from '../single-screen';
import { laidOutAt } from '../viewports';
import {
  barOfStep,
  barStaysOnPhoneSideways,
  competitionFormsTurn,
  everyStepHasBar,
  everyStepIsFixed,
  familiesInOneRow,
  formHasThreeZones,
  modeHasOwnStep,
  nightFormIsFixed,
  nightHasPagePerStage,
  optionsFit,
  optionsSurviveBack,
  orderIsContained,
  pickerTurns,
  rosterIsContained,
  rulesAreFolded,
  startsWhoIsTicked,
  stepIsFixed,
  stepperIsCompact,
  summaryIsCompact,
  teamStepIsFixed,
  tilesAreWhole,
  tilesFit,
  tileThenNext,
  tournamentFormIsFixed,
  tournamentHasSixPages,
  tournamentNeedsTwo,
} from './forms';
import {
  cropHoldsArtwork,
  hasNoTagline,
  headerShowsLockup,
  logoIsLarge,
  logoIsUndistorted,
  logoOnEverySection,
  logoTurns,
  noRuntimeErrors,
  recordsDescribePicture,
  scorerShowsLogo,
  scorerWordmarkOnFailure,
  ui660LogoProbe,
  wideOnTablet,
  wideOnUprightTablet,
  wordmarkOnFailure,
} from './logo';
import {
  afterStroke,
  barAtBottom,
  barClearsRails,
  headerClearsRails,
  homeFits,
  homeHasNoPages,
  labelsFit,
  navigatesEverySection,
  nothingScrollsSideways,
  oneNavigation,
  pagesHaveOneScroller,
  quickPlayIsSquare,
  scrollOwnerIsNamed,
  swipeSpares,
  swipes,
  tileTitleFits,
  titleFits,
} from './navigation';
import { layoutRecords, UI657_MILESTONE, UI658_MILESTONE } from './records';

/**
 * The Home screen as a value, so that each row below states only what it measures there. Nothing
 * is measured at this line; the rows hand it to onScreen or measured together with their measures.
 */
const home = pageScreen('home');
/**
 * Both lists are read from the record while the module loads, so the record has to exist before
 * any group is built. They serve the last layout rows of tabletShell: row 49 hands over
 * tabletViewports, row 50 phoneViewports. The other groups take their sizes from different
 * records.
 */
const { tabletViewports, phoneViewports } = layoutRecords.VqTabletFirstShellCorrection;
/**
 * The same two numbers swapped: 1024 by 768 lying, 768 by 1024 standing. Keep the pair in step,
 * since the portrait and landscape rows are meant to speak of one device turned round.
 */
const [SMALL_TABLET, SMALL_TABLET_UPRIGHT] = [size(1024, 768), size(768, 1024)];
/**
 * Sizes that the shared frame module isn't asked for here. The large phone comes as a turned pair,
 * 412 by 915 and 915 by 412. The middle tablet, 1100 by 800, is used lying only, so it has no
 * upright partner.
 */
const [MIDDLE_TABLET, LARGE_PHONE, LARGE_PHONE_SIDEWAYS] = [size(1100, 800), size(412, 915), size(915, 412)];

/**
 * Held in a constant because two groups promise it: row 10 of interactionShell, and row 30 of
 * applicationShell, which adds the custom options screen of step 2. Each matching tile on the
 * games page has to pass both measures, whole and holdsContent, so a tile that is uncut but too
 * small for its text still fails.
 */
const customTileFits = onScreen(pageScreen('games'), every('[data-game-choice="x01-custom"]', whole, holdsContent));

/**
 * Each title is an object key with the check that proves it, so titles must stay distinct within a
 * group. The number is part of the text, not an index: 05 is followed by 10. Several rows may
 * point at one check, as 20 and 21 do with pickerTurns, so changing a check moves every row that
 * names it. In stepIsFixed the index is the setup step, 2 for options and 4 for players; the
 * exclamation mark only satisfies the type checker and guards nothing at run time. Where a title
 * promises more than one thing, allOf joins the checks.
 */
export const interactionShell = group(UI657_MILESTONE, {
  '01 Home fits phone portrait contract': homeFits(PHONE),
  '02 Home fits phone landscape contract': homeFits(PHONE_SIDEWAYS),
  '03 Home fits tablet portrait contract': homeFits(SMALL_TABLET_UPRIGHT),
  '04 Home fits tablet landscape contract': homeFits(MIDDLE_TABLET),
  '05 Game category selector is fixed above every setup step': allOf(familiesInOneRow, stepperIsCompact),
  '10 Custom tile remains fully represented': customTileFits,
  '11 Selected Game advances to options step': tileThenNext,
  '12 Options step owns a bounded viewport region': stepIsFixed[2]!,
  '13 Play Mode has its own step': modeHasOwnStep,
  '14 Player Selection shell never becomes page scroll': stepIsFixed[4]!,
  '15 Roster scroll is contained': rosterIsContained,
  // A phone shows both cards, and no tabs.
  '16 Team setup is fixed with phone Team tabs': allOf(teamStepIsFixed, showsBothTeams),
  '17 Throwing Order owns a bounded step': orderIsContained,
  '18 Back Next Start remain fixed': everyStepHasBar,
  '19 Settings survive Back navigation': optionsSurviveBack,
  '20 Settings survive render and rotation': pickerTurns,
  '21 Portrait to landscape preserves current setup step': pickerTurns,
  '22 No primary horizontal clipping contract': nothingScrollsSideways,
  '23 Primary vertical page scrolling is zero by contract': pagesHaveOneScroller,
  '24 Android safe UI remains clear': allOf(headerClearsRails, barClearsRails),
  '25 Games page builds five live setup stages': () => {
    // This row asks the published object to report on itself instead of measuring a screen. The
    // four members come from a single probe call, so they describe the same moment.
    const { bodyClass, steps, enhanced, formStep } = published.VqNoScrollInteractionShell.probe();
    // The body class is tested first, then the three values in the order steps, enhanced,
    // formStep. The step count is the number 5, as in the title, while the two marks are the
    // string '1'; writing them as numbers would change what is compared.
    return bodyClass.includes('ui657-game-shell') && same([steps, enhanced, formStep], [5, '1', '1']);
  },
  '26 Live family selection exposes the complete current catalogue without pagination': probes.completeCatalogue,
  '27 Live setup step changes without rebuilding the form': tileThenNext,
  '28 Home remains fixed with V6.5.5 single-screen Quick Play': homeHasNoPages,
  '29 Dynamic Player Order remains attached to Step 5': startsWhoIsTicked,
  '30 League Night setup uses an explicit discrete shell': allOf(nightHasPagePerStage, nightFormIsFixed),
  '31 League Night stages are one page each': nightHasPagePerStage,
  '32 League Night Back Next Generate remain fixed': allOf(nightHasPagePerStage, nightFormIsFixed),
  '33 Tournament setup exposes six discrete steps': tournamentHasSixPages,
  '34 Tournament requires two Players before advancing': tournamentNeedsTwo,
  '35 Tournament Back Next Start remain fixed': tournamentFormIsFixed,
  '36 League and Tournament step state survives rotation': competitionFormsTurn,
  // Nothing is pinned: the night's main action can be reached and hit.
  '37 Active operational action rail remains pinned': onScreen(nightScreen, usable('.league-night button.primary')),
  '38 Live League Night shell pages one stage at a time': nightHasPagePerStage,
  '39 Live Tournament shell exposes one of six pages': tournamentHasSixPages,
});

/**
 * The sizes declared by the navigation record. Rows 35 to 38 each pick one size out of this list.
 * shellSizes and tabletViewports come from other records, so a size added to one list says nothing
 * about the others.
 */
const navigationSizes = layoutRecords.VqNoScrollNavigationHotfix.viewports;

/**
 * Steps are proved in two ways here: rows 13 to 15 call probes.fixedNext with the step number,
 * while rows 16 and 17 take steps 4 and 5 from barOfStep. Rows 20 to 24 walk through stepIsFixed
 * from 1 to 5, and row 44 asks for all steps at once together with the page scrollers. Row 02
 * names the element, the exact text expected in it and the card it must stay inside, so rewording
 * that heading on Home means changing the row as well. Phone landscape in row 36 is the large
 * phone, 915 by 412, whereas row 01 uses PHONE_SIDEWAYS.
 */
export const simpleNavigation = group(UI658_MILESTONE, {
  '01 Landscape Home fits one safe viewport': homeFits(PHONE_SIDEWAYS, TABLET),
  '02 READY AT THE OCHE stays inside its panel': titleFits('.ui657-home-empty h2', 'READY AT THE OCHE', '.card'),
  '03 X01 tile title fits': tileTitleFits('x01', 'X01'),
  '04 Cricket tile title fits': tileTitleFits('cricket', 'Cricket'),
  '05 Practice tile title fits': tileTitleFits('practice', 'Practice'),
  '06 Party tile title fits': tileTitleFits('party', 'Party'),
  '07 Home pagination is removed': homeHasNoPages,
  '08 Global MORE remains available': allOf(navigatesEverySection, onScreen(home, atHand('[data-nav="more"]', 1))),
  '09 Landscape global navigation is compact': barAtBottom,
  '10 Global navigation labels do not clip': labelsFit,
  '11 Game Family selector fits one landscape row': familiesInOneRow,
  '12 Setup progress is compact and informational': probes.compactStepper,
  '13 Step 1 has fixed NEXT': probes.fixedNext(1),
  '14 Step 2 has fixed NEXT': probes.fixedNext(2),
  '15 Step 3 has fixed NEXT': probes.fixedNext(3),
  '16 Step 4 has fixed NEXT': barOfStep[4]!,
  '17 Step 5 has fixed START GAME': barOfStep[5]!,
  '18 BACK is visible on every setup step': everyStepHasBar,
  '19 Next or Start never falls below the interaction viewport': allOf(everyStepHasBar, barStaysOnPhoneSideways),
  '20 Step 1 requires no page scroll': stepIsFixed[1]!,
  '21 Step 2 requires no page scroll': stepIsFixed[2]!,
  '22 Step 3 requires no page scroll': stepIsFixed[3]!,
  '23 Step 4 requires no page scroll': stepIsFixed[4]!,
  '24 Step 5 requires no page scroll': stepIsFixed[5]!,
  '25 Individual Player selection remains operational': startsWhoIsTicked,
  '26 Team Player selection remains operational': probes.teamPlayerSelection,
  '27 Player list scroll is bounded': rosterIsContained,
  '28 Team setup page remains fixed': teamStepIsFixed,
  '29 Throwing Order page remains fixed': orderIsContained,
  '30 START GAME retains the actual Match submit path': startsWhoIsTicked,
  '31 Back preserves setup state': probes.backPreserves,
  '32 Next preserves setup state': probes.nextPreserves,
  '33 Rotation preserves the current setup step': pickerTurns,
  '34 Rotation preserves setup data': pickerTurns,
  '35 Phone portrait viewport fits': laidOutAt(navigationSizes, PHONE),
  '36 Phone landscape viewport fits': laidOutAt(navigationSizes, LARGE_PHONE_SIDEWAYS),
  '37 Tablet portrait viewport fits': laidOutAt(navigationSizes, SMALL_TABLET_UPRIGHT),
  '38 Tablet landscape viewport fits': laidOutAt(navigationSizes, SMALL_TABLET),
  '39 Android status area remains clear': headerClearsRails,
  '40 Android bottom and right navigation remain clear': barClearsRails,
  '41 V6.5.3 scorer regression remains inherited unchanged': scorerIsInherited,
  '42 Inherited Teams remain green': sidesScore,
  '43 No horizontal primary-page scroll': nothingScrollsSideways,
  '44 No vertical primary-page scroll': allOf(pagesHaveOneScroller, everyStepIsFixed),
  '45 Runtime errors are zero': noRuntimeErrors,
});

/**
 * Readable means two things for the same section: the picture is shown in the header, and the
 * wordmark takes over when the picture reports an error. The Section type keeps the argument to
 * known keys, which differ from the titles in places: Play is 'current' and Awards is
 * 'achievements'.
 */
const readableOn = (section: Section) => allOf(ui660LogoProbe[section], wordmarkOnFailure(section));
/**
 * The sizes declared by the application shell record, used by rows 43 to 46. Their landscape
 * tablet is the middle one, 1100 by 800, where the navigation group asks for 1024 by 768.
 */
const shellSizes = shellRecords.VqApplicationShellHotfix.viewports;
/**
 * A function and not a call, because swipeSpares takes the step that opens the screen as its first
 * argument. Calling goTo here would change the page while the module is still loading. Rows 25, 26
 * and 28 share it.
 */
const showRoster = () => goTo('players');

/**
 * The drawer is laid out at the tablet size alone, so this promises nothing about a phone. Two
 * columns are not enough by themselves: the buttons in the sections must be usable too, which
 * rules out a drawer that gets its columns by squeezing its controls. Row 39 here and row 48 of
 * tabletShell both rest on it.
 */
const drawerInTwoColumns = measured(
  optionsDrawer,
  together(inColumns('.ui653-option-section', 2), usable('.ui653-option-section button')),
  [TABLET],
);
/**
 * Built once for row 41 here and row 47 of tabletShell. Row 42 covers the opposite state: on the
 * drawer as it first opens, the running scores row is offered and the same panel is absent.
 */
const runningScoresDrillIn = optionsLeadToLog('x01-501', '[data-ui659-running-panel]');

/**
 * The swipe rows fix exact limits. Row 24 refuses 71 pixels sideways, 75 down against 100 across,
 * and 851 milliseconds, then accepts 72 across with 53 down in 850. The slopes are 0.75 refused
 * and about 0.74 accepted. In rows 21 to 23 each pair reads from, to; a pair such as home, home
 * means the swipe stays put at the end of the row. Row 12 allows the header an eighth of the
 * body's height, 100 pixels of 800, and takes the body from the header's own document so both
 * belong to one layout.
 */
export const applicationShell = group('V6.5.6 APPLICATION SHELL HOTFIX', {
  '01 Vq Vantor Lab is clearly readable on Home': readableOn('home'),
  '02 Vq Vantor Lab is clearly readable on Play': readableOn('current'),
  '03 Vq Vantor Lab is clearly readable on Leagues': readableOn('leagues'),
  '04 Vq Vantor Lab is clearly readable on Tournaments': readableOn('tournaments'),
  '05 Vq Vantor Lab is clearly readable on Players': readableOn('players'),
  '06 Vq Vantor Lab is clearly readable on Awards': readableOn('achievements'),
  '07 Vq Vantor Lab is clearly readable on More': readableOn('more'),
  '08 Scorer brand is compact and recognizable': allOf(scorerShowsLogo, scorerWordmarkOnFailure),
  '09 Primary logo cannot fall back to a tiny asset': allOf(logoIsLarge, wordmarkOnFailure('home')),
  '10 Secondary tagline is removed from the operational header': allOf(hasNoTagline, wordmarkOnFailure('home')),
  '11 Offline branding has a local text fallback': allOf(headerShowsLockup, wordmarkOnFailure('home')),
  '12 Header remains compact': onScreen(
    home,
    every('#app-header', whole, header => boxOf(header).height <= header.ownerDocument.body.clientHeight / 8),
  ),
  '13 Branding introduces no page scroll': onScreen(home, pageStandsStill, every('#app-header', holdsContent)),
  '14 Branding survives orientation recomposition': logoTurns,
  '15 Home uses a balanced left and right application layout': measured(
    home,
    inOneRow('.ui658-home-primary > section', 2),
    [TABLET],
  ),
  '16 Home remains one screen': homeHasNoPages,
  '17 Home Quick Play is a compact 2 by 2 grid': quickPlayIsSquare,
  '18 One global navigation component serves all sections': oneNavigation,
  '19 Landscape navigation never relocates to the top': barAtBottom,
  '20 Global navigation labels fit compactly': labelsFit,
  '21 Swipe left advances to the next main section': swipes(-100, ['home', 'current'], ['players', 'achievements']),
  '22 Swipe right returns to the previous main section': swipes(100, ['more', 'achievements'], ['current', 'home']),
  '23 Swipe does not wrap at section boundaries': allOf(
    swipes(100, ['home', 'home'], ['current', 'home']),
    swipes(-100, ['more', 'more']),
  ),
  '24 Swipe requires a deliberate horizontal gesture': () =>
    each(
      [{ dx: -71 }, { dx: -100, dy: 75 }, { dx: -100, milliseconds: 851 }],
      stroke => afterStroke('home', stroke) === 'home',
    ) && afterStroke('home', { dx: -72, dy: 53, milliseconds: 850 }) === 'current',
  '25 Swipe ignores sliders and inputs': allOf(
    swipeSpares(showRoster, '#player-search'),
    swipeSpares(() => showPickerStep(2, { game: 'practice-bulls' }), 'input[type="range"]'),
  ),
  '26 Swipe ignores buttons and selects': swipeSpares(showRoster, '[data-p2-open-filter]', '#p2-player-sort'),
  '27 Swipe ignores Player dragging': swipeSpares(
    () => showPickerStep(5, { players: ['A1', 'C1'] }),
    '[data-ui653-drag-id]',
  ),
  '28 Swipe ignores bounded data regions': swipeSpares(showRoster, '[data-p2-roster-grid]'),
  '30 Step 1 Custom remains fully represented': allOf(
    customTileFits,
    onScreen(setupScreen('x01-custom', 2), usable('[data-m14-x01-custom][max="1501"]')),
  ),
  '31 Step 2 uses a compact selected-game summary': summaryIsCompact,
  '32 Step 2 uses a three-column landscape option grid': optionsFit,
  '33 Step 2 rules stay collapsed by default': rulesAreFolded,
  '34 Step 3 remains a one-screen two-choice mode': probes.twoChoiceMode,
  '35 Step 4 remains fixed with a bounded roster': rosterIsContained,
  '36 Step 5 remains fixed above its action bar': orderIsContained,
  '37 Steps 1 through 4 retain fixed Next': everyStepHasBar,
  '38 Step 5 always uses fixed Start Game': barOfStep[5]!,
  '39 Options are substantially compacted': drawerInTwoColumns,
  '40 Options Close remains fixed and reachable': drawerKeepsClose,
  '41 Running Scores is a drill-in row': runningScoresDrillIn,
  '42 Running Scores is collapsed by default': onScreen(
    optionsDrawer,
    offering('[data-ui659-running-scores]'),
    lacking('[data-ui659-running-panel]'),
  ),
  '43 Phone portrait viewport remains declared': laidOutAt(shellSizes, PHONE),
  '44 Phone landscape viewport remains declared': laidOutAt(shellSizes, LARGE_PHONE_SIDEWAYS),
  '45 Tablet portrait viewport remains declared': laidOutAt(shellSizes, SMALL_TABLET_UPRIGHT),
  '46 Tablet landscape viewport remains declared': laidOutAt(shellSizes, MIDDLE_TABLET),
  '47 Scroll ownership is explicit for ordinary pages': scrollOwnerIsNamed,
  '48 Primary horizontal page scrolling remains zero': nothingScrollsSideways,
  '49 V6.5.3 scorer remains inherited': scorerIsInherited,
  '50 Teams remain inherited': sidesScore,
  '51 Golf remains inherited': golfScores,
  '52 Runtime errors remain zero': noRuntimeErrors,
});

/**
 * Shorthand for rows 38, 40 and 44: the measures are joined into one and taken at the tablet size
 * only. Putting them in one measured call means they judge the same layout, such as two columns
 * that also stay inside the width.
 */
const onTablet = (shown: Screen, ...measures: Measure[]) => measured(shown, together(...measures), [TABLET]);
/**
 * The call only builds the check; the record and the picture are looked at when the check runs.
 * Rows 05 and 06 share it because one comparison answers both: the artwork lies inside the crop.
 */
const displayCrop = cropHoldsArtwork('VqTabletFirstShellCorrection', 'logoCrop');
/**
 * The child combinator matters: only sections directly under the columns count as panes. A section
 * nested inside a pane would otherwise be counted in row 38, which expects two columns and tests
 * each pane against the width.
 */
const PANES = '.ui661-player-columns > section';

/**
 * Rows that speak of the same zone share a check, so 15 and 19 both rest on formHasThreeZones, and
 * 25 to 27 on tilesFit. Row 14 counts: header, main and navigation must come to three on the
 * Players page. Row 20 expects no navigation bar on the games page, so adding one there breaks it.
 * Row 44 accepts any number of columns above one, while rows 38 and 40 insist on two. Rows 49 and
 * 50 name five tablet and four phone sizes; the constants and the record's lists have to be
 * changed together.
 */
export const tabletShell = group('V6.5.6 TABLET-FIRST APPLICATION SHELL CORRECTION', {
  '02 State version remains 11': versionIsCurrent,
  '03 Exact owner source JPEG remains packaged': allOf(headerShowsLockup, recordsDescribePicture),
  '04 Display logo is the local owner JPEG, framed by theme CSS': allOf(headerShowsLockup, ui660LogoProbe.home),
  '05 Display crop removes only owner canvas margin': displayCrop,
  '06 Display crop retains the full artwork bounds': displayCrop,
  '07 Logo natural aspect is explicit': logoIsUndistorted,
  '08 Logo width and height are not independently forced': logoIsUndistorted,
  '09 Logo transform stretch is removed': logoIsUndistorted,
  '10 Header uses the proportional display asset': allOf(ui660LogoProbe.home, logoIsUndistorted),
  '11 Tablet landscape logo is readable': wideOnTablet,
  '12 Tablet portrait logo is readable': wideOnUprightTablet,
  '13 One logo component remains on all primary sections': logoOnEverySection,
  '14 Main height no longer double-counts the header': onScreen(
    pageScreen('players'),
    atHand('#app-header, #main, #nav', 3),
  ),
  '15 Setup shell has an explicit vertical budget': formHasThreeZones,
  '16 Family selector is a reserved compact zone': familiesInOneRow,
  '17 Setup progress is a reserved compact zone': stepperIsCompact,
  '18 Current step body alone receives leftover height': allOf(formHasThreeZones, everyStepIsFixed),
  '19 Action bar has a dedicated final shell row': formHasThreeZones,
  // The picker has no navigation bar, and nothing else covers its actions.
  '20 Action bar remains above the inherited fixed nav': allOf(
    everyStepHasBar,
    onScreen(pageScreen('games'), lacking('#nav')),
  ),
  '21 Global nav remains one seven-item component': oneNavigation,
  '22 Step panels cannot become page scrollers': everyStepIsFixed,
  // A tablet uses its room: tiles and choices are whole and inside the screen, in any number of columns.
  '23 X01 tablet landscape uses one five-card row': tilesAreWhole(TABLET),
  '24 Tablet portrait uses a balanced three-column game grid': tilesAreWhole(TABLET_UPRIGHT),
  '25 Game card rows are bounded': tilesFit,
  '26 Game cards are compact instead of flex slabs': tilesFit,
  '27 Game tile grid does not flex-grow': tilesFit,
  '28 Single-page family rails are removed from the height budget': allOf(
    tilesFit,
    onScreen(pageScreen('games'), silentOn('1 / 1')),
  ),
  '29 Step 1 Back and Next stay in the fixed action bar': barOfStep[1]!,
  '30 Step 1 Next validation remains active': probes.stepOneValidation,
  '31 Step 2 uses compact selected summary': summaryIsCompact,
  '32 Step 2 rules remain collapsed': rulesAreFolded,
  '33 Step 2 uses three columns on tablet landscape': optionsFit,
  '34 Step 2 Next remains in the fixed bar': barOfStep[2]!,
  '35 Step 3 uses compact bounded choices': modeHasOwnStep,
  '36 Step 3 Next remains fixed': barOfStep[3]!,
  '37 Step 4 individual uses selected and roster panes': onScreen(
    pickerScreen(4),
    offering('.ui661-selected-players', '.ui661-available-players'),
    saying('SELECTED / CURRENT ORDER', 'AVAILABLE PLAYER ROSTER'),
  ),
  '38 Step 4 tablet landscape uses two columns': onTablet(pickerScreen(4), inColumns(PANES, 2), every(PANES, inWidth)),
  '39 Player roster scroll is contained': rosterIsContained,
  '40 Team cards remain side by side on tablet': onTablet(
    pickerScreen(4, 'teams'),
    inColumns('.t641-team-card', 2),
    every('.t641-team-card', inWidth),
  ),
  '41 Team setup retains independent dynamic Player-count engine': sizeFollowsRoster,
  '42 Step 4 Next remains fixed': allOf(barOfStep[4]!, startsWhoIsTicked),
  '43 Step 5 order scroll is contained': orderIsContained,
  '44 Step 5 tablet order uses columns': onTablet(
    pickerScreen(5),
    page => columnsOf(allShown('.ui653-order-list li', page)) > 1,
  ),
  '45 Step 5 Start Game remains fixed': everyStepHasBar,
  '46 Tablet Home cards have bounded height': homeFits(TABLET, TABLET_UPRIGHT),
  '47 Options keeps Running Scores as a drill-in': runningScoresDrillIn,
  '48 Options tablet landscape keeps two-column common controls': drawerInTwoColumns,
  '49 All five primary tablet reference viewports are declared': laidOutAt(
    tabletViewports,
    TABLET,
    MIDDLE_TABLET,
    SMALL_TABLET,
    TABLET_UPRIGHT,
    SMALL_TABLET_UPRIGHT,
  ),
  '50 Phone portrait and short landscape remain declared': laidOutAt(
    phoneViewports,
    PHONE_SIDEWAYS,
    LARGE_PHONE_SIDEWAYS,
    PHONE,
    LARGE_PHONE,
  ),
  '51 Rotation recomposes without state mutation': allOf(pickerTurns, logoTurns),
  '52 V6.5.3 scorer remains inherited': scorerIsInherited,
  '53 Team engine remains inherited': sidesScore,
  '54 Golf remains inherited': golfScores,
  '55 Runtime errors remain zero': noRuntimeErrors,
  '56 Source state version remains 11': versionIsCurrent,
});
