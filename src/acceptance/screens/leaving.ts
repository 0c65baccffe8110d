/** Leaving a match that is not over, coming back to it, and the music beside it. */

import { $$ } from '../../core/dom';
import { stableText } from '../../core/json';
import { standIns } from '../../core/neighbours';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import { save } from '../../data/save';
import { activeNight } from '../../domain/open-play';
import { ui6521EnsureMusicSettings, ui6521NormalizeMusicApps } from '../../native/music-apps';
import { ui6521MusicSettingsPanel } from '../../native/music-shortcut';
import { hfTeamValid, storeRosters, ui654EnsureSizes } from '../../setup/wizard/sides/rosters';
import { enterVisits, startGame } from '../fixtures/games';
import { has, parsed, tap, textOf, textsOf } from '../fixtures/hands';
import { CONTINUE, openDraft, x01Draft } from '../fixtures/open-draft';
import { published } from '../fixtures/published';
import { addPlayers, leavesDocument, same, storedDocument, versionIsCurrent } from '../fixtures/records';
import { platform } from '../harness/platform';
import { backClosesThenLeaves } from '../launch/venue';
import { sidesResizeAlone } from '../layout/picker-form';
import { allOf, type Check, group } from '../runner';

const EXIT = '[data-ui6511-exit-game]';

/**
 * The visit of 60 gives the match something worth keeping, and the render puts that state on the
 * page before a caller taps. The match is returned so that it can be compared later.
 */
function matchUnderWay() {
  const match = enterVisits(startGame('x01-501'), 60);
  ops.renderApp();
  return match;
}

/**
 * One walk through the leave dialog and back, serving three rows. It ends with the same match id,
 * the same content and the scorer on the page, so a resume that built a fresh match would fail.
 */
export function savesAndResumes(): boolean {
  const match = matchUnderWay();
  // The digits 42 are typed but never entered. The match text is taken after them, so neither
  // leaving nor resuming may turn them into a visit.
  tap('[data-v25-key="4"]', '[data-v25-key="2"]');
  const [night, before] = [activeNight()!, stableText(match)];
  // Worked out here because the next statement clears the pointer. Later it could no longer show
  // that starting the game had set it.
  const started = night.currentMatchId === match.id;
  // Neither what the start has written nor what still waits to be stored is to speak for the save marker.
  night.currentMatchId = null;
  save();
  tap(EXIT);
  // All the labels are compared, in the order of the buttons, while the dialog is still open.
  const offered = same(textsOf('#modal-root .button-row button'), [
    'STAY / CANCEL',
    'SAVE FOR LATER',
    'ABANDON / EXIT',
  ]);
  tap('[data-ui6521-save-later]');
  // Read from storage rather than from the state in memory, since a match put aside has to outlast
  // the page.
  const stored = storedDocument().nights.find(({ id }) => id === night.id);
  // Holds the last operand when all goes well, not true or false, which is why the return wraps it
  // in Boolean.
  const left = !has('.v25-scorer') && stored?.currentMatchId === match.id && stored.savedForLaterAt;
  tap(`[data-v44-resume-night="${night.id}"]`);
  return (
    Boolean(started && offered && left) &&
    state.ui.nightMatchId === match.id &&
    stableText(match) === before &&
    has('.v25-scorer')
  );
}

/** What an earlier setup has left in the picker's form. */
export function leaveChoicesBehind(): void {
  // Fills the fields that noChoicesLeft examines, each with something other than its empty form.
  // Individual and team choices are set together, so a reset that clears only one kind is noticed.
  // A field added here needs its counterpart there.
  Object.assign(state.ui, {
    ui657: { setupStep: 5, draft: { 'casual-date': { value: '2026-09-01' } } },
    ui653IndividualOrder: ['A1'],
    hfTeamRosters: [['A1'], ['C1']],
    t641TeamSlots: ['A1', '', 'C1', ''],
  });
}

/**
 * Empty has an exact shape here: the step is 1 and not 0, the draft is an empty object, there are
 * two empty rosters rather than none, and four blank slots. A missing `ui657` gives undefined for
 * step and draft, and so fails too.
 */
export function noChoicesLeft(): boolean {
  const { ui657, ui653IndividualOrder, hfTeamRosters, t641TeamSlots } = state.ui;
  return same(
    [ui657?.setupStep, ui657?.draft, ui653IndividualOrder, hfTeamRosters, t641TeamSlots],
    [1, {}, [], [[], []], ['', '', '', '']],
  );
}

/**
 * The leftovers are placed after the match has started, so it is the abandoning that must clear
 * them. The night has to go along with its match, and the picker must stand at its first step.
 */
export function abandons(): boolean {
  matchUnderWay();
  leaveChoicesBehind();
  tap(EXIT, '[data-ui6521-abandon]');
  return state.nights.length === 0 && noChoicesLeft() && has('#select-game-form[data-ui657-step="1"]');
}

/** The format stands at the third step and only there; the finishing rule at the second. */
export function formatAtThirdStep(): boolean {
  openDraft(x01Draft(), 2);
  // Matches either half of the format control, so its absence means that neither the type nor the
  // value is offered.
  const FORMAT = '[data-m14-format-type], [data-m14-format-value]';
  // The wording is searched for as well as the control, so a heading about legs to win without a
  // selector under it also fails the second step.
  const second = has('[data-m14-x01-option="outMode"]') && !has(FORMAT) && !/legs to win/i.test(textOf('.m14-content'));
  tap(CONTINUE, '[data-m14-format-type="legs"]');
  // All white space is removed, so line breaks between the buttons do not matter. The one expected
  // row reads FIRST TO, then 1, 2, 3, 4, 5, 7 and 9, and nothing may follow the 9.
  const counts = $$('.m14-counts').map(row => row.textContent!.replace(/\s+/g, ''));
  const third = same(counts, ['FIRSTTO1234579']) && !has('[data-m14-x01-option]');
  // One step further on the format must be gone again, which is the "only there" of the rule.
  tap(CONTINUE);
  return second && third && !has(FORMAT);
}

/**
 * Makes a check for two sides of the given sizes. The wizard's own validity, its sizes and the
 * published validation must all accept them, so the two validators cannot drift apart unnoticed.
 */
const sidesOfSize =
  (...sizes: number[]): Check =>
  () => {
    // Names are built from side and place, so sizes 2 and 1 give q00, q01 and q10. Nobody stands
    // on both sides, which validation would refuse.
    const rosters = sizes.map((size, side) =>
      addPlayers(...Array.from({ length: size }, (_, place) => `q${side}${place}`)),
    );
    storeRosters(rosters);
    // The sizes are copied, because `sizes` is the expected value below and must not change if the
    // stored list is altered in place. Both sides are marked as touched.
    Object.assign(state.ui, { ui654TeamSizes: [...sizes], ui6521TeamSizeTouched: [true, true] });
    return hfTeamValid() && same(ui654EnsureSizes(), sizes) && validationOf(...rosters).startsWith('Ready');
  };

/**
 * Takes each roster's own length as its capacity, so a side is never reported as short of players
 * and the answer turns on who is in it. It is declared below its first mention, which works
 * because that mention runs only when a check is called.
 */
const validationOf = (...rosters: string[][]): string =>
  published.VqPrivateLeagueOwnerPhysicalHotfix.teamValidation(
    rosters,
    rosters.map(roster => roster.length),
  );

/**
 * Kept under a name because it answers two rows: uneven sides, and an odd total of three players.
 */
export const twoAgainstOne = sidesOfSize(2, 1);
export const fourAgainstOne = sidesOfSize(4, 1);

const USUAL_APP = { packageName: 'com.spotify.music', label: 'Spotify' };
const OTHER_APP = { packageName: 'org.example.music', label: 'Other Music' };
/**
 * Text rather than a list, since the native method stood in for below hands over JSON and the
 * parser is checked against the same string.
 */
const APPS = JSON.stringify([USUAL_APP, OTHER_APP]);

/**
 * The published constant and the setting must both give this package, so changing the default in
 * one place only fails here.
 */
export const usualMusicApp = (): boolean =>
  published.VqPrivateLeagueOwnerPhysicalHotfix.spotifyPackage === USUAL_APP.packageName &&
  ui6521EnsureMusicSettings().preferredMusicPackage === USUAL_APP.packageName;

export const readsMusicApps = (): boolean => same(ui6521NormalizeMusicApps(APPS), [USUAL_APP, OTHER_APP]);

/** The scorer's button and the published launcher open the preferred app, and the match stays as it is. */
export function opensMusic(): boolean {
  const opened: string[] = [];
  // Notes each package name asked for, in order, instead of launching anything.
  standIns.VqNative = { listMusicApps: () => APPS, openMusicApp: (name: string) => opened.push(name) };
  // Deliberately not the default app: a launcher that ignored the setting would open the usual one
  // and be noticed.
  state.settings.preferredMusicPackage = OTHER_APP.packageName;
  // Started before the document is watched, because a new match is itself a change to it.
  matchUnderWay();
  const untouched = leavesDocument(() => {
    tap('#main [data-ui6521-music]');
    published.VqPrivateLeagueOwnerPhysicalHotfix.openMusic();
  });
  // Two entries are expected, one from the button and one from the published call. Nothing may
  // have been opened through the platform besides the native method.
  return untouched && same(opened, [OTHER_APP.packageName, OTHER_APP.packageName]) && platform.opened.length === 0;
}

/**
 * The panel is parsed by itself, so a checkbox elsewhere in the settings cannot disturb the
 * answer. The select must be there and a checkbox must not, because the quick-access switch is
 * found in the scorer's options.
 */
function settingsChooseApp(): boolean {
  const card = parsed(ui6521MusicSettingsPanel());
  return card.textContent!.includes('MUSIC PLAYER') && has('select', card) && !has('[type="checkbox"]', card);
}

/**
 * The button is looked for before and after the toggle, so its disappearance is the toggle's
 * doing. The setting must be exactly false; an undefined value would not do.
 */
function optionsSwitchMusic(): boolean {
  matchUnderWay();
  const atFirst = has('#main [data-ui6521-music]') && textOf('.match-tools').includes('MUSIC QUICK ACCESS');
  tap('.ui6512-options-button', '[data-ui6521-music-quick-toggle]');
  return atFirst && state.settings.musicShortcutVisible === false && !has('#main [data-ui6521-music]');
}

/**
 * The numbers are part of the row names and do not run without gaps, so they are not positions.
 * Several rows share one check when a single walk proves them together, and changing that check
 * affects each of them.
 */
export const leavingAndMusic = group('PRIVATE LEAGUE OWNER PHYSICAL / MUSIC / RESUME HOTFIX', {
  '02 State version remains 11': versionIsCurrent,
  // X01 has its options in the shared setup.
  '03 Casual X01 no longer renders duplicate Legs to win selector': formatAtThirdStep,
  '04 Legs Match Format presents FIRST TO without trailing legs label': formatAtThirdStep,
  '05 Team capacities are stored independently': sidesResizeAlone,
  '06 Team validation supports 2 vs 1': twoAgainstOne,
  '07 Team validation supports 3 vs 2': sidesOfSize(3, 2),
  '08 Team validation supports 4 vs 1': fourAgainstOne,
  '09 Team validation supports 4 vs 3 with seven real Players': sidesOfSize(4, 3),
  '10 Unequal Teams can have an odd total': twoAgainstOne,
  '11 Duplicate human across Teams remains invalid': () => validationOf(['a'], ['a']).includes('only be assigned once'),
  '12 Ready validation names both Team rosters': () =>
    validationOf(addPlayers('A1', 'A2'), addPlayers('C1')).includes('Team 1: A1, A2 · Team 2: C1'),
  '13 Leave dialog defines all three protected actions': savesAndResumes,
  '14 Save marker preserves the Match object and ID': savesAndResumes,
  '15 Play hub resume path uses existing in-progress Match ID': savesAndResumes,
  '16 Native Back handler is exposed': backClosesThenLeaves,
  '19 Music shortcut defaults ON': allOf(() => ui6521EnsureMusicSettings().musicShortcutVisible, optionsSwitchMusic),
  '20 Spotify package is canonical default': usualMusicApp,
  '21 Native music app parser accepts alternate applications': readsMusicApps,
  '22 Music bridge uses required native method names': opensMusic,
  '23 Settings owns Music Player selection without Quick Access toggle': settingsChooseApp,
  '24 Active-game Options owns the shared Music Quick Access toggle': optionsSwitchMusic,
  '25 Music launch does not change active Match identifiers': opensMusic,
});
