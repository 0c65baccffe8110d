/** The forms that are filled step by step keep their frame, whatever a step holds. */

import { $$ } from '../../../core/dom';
import { ops } from '../../../core/operations';
import { openMatch } from '../../../domain/open-play';
import { setupForm } from '../../../setup/wizard/form';
import {
  FIRST_STAGE,
  NIGHT_NEXT,
  PICKER_NEXT,
  showNightForm,
  shownPickerStep,
  showPickerStep,
  showStageCard,
  showTournamentStep,
  TOURNAMENT_NEXT,
} from '../../fixtures/forms';
import { count, find, has, tap, textOf, textsOf, valuesOf } from '../../fixtures/hands';
import { addPlayers, each, same } from '../../fixtures/records';
import type { Check } from '../../runner';
import { allOf, once } from '../../runner';
import { x01Stage } from '../../screens/games/x01';
import type { Size } from '../frame';
import { PHONE, PHONE_SIDEWAYS, TABLET } from '../frame';
import { allShown, boxOf, displayed, every, holdsContent, reachable, together } from '../measures';
import {
  ACTION_BAR,
  atHand,
  fixedFrame,
  inOneRow,
  lacking,
  offering,
  onScreen,
  pickerScreen,
  saying,
  usable,
} from '../promises';
import type { Measure } from '../screens';
import { measured, pageScreen, screen } from '../screens';
import { survivesTurning } from '../single-screen';

const picker = pageScreen('games');
/**
 * The picker has five steps; the checks below are built from this list, so a new step has to be
 * added here to be covered.
 */
const STEPS = [1, 2, 3, 4, 5];
/** The first step is that of X01, the others those of a practice game. */
const atStep = (step: number) => (step === 1 ? picker : pickerScreen(step));
const PANEL = '.ui657-step-panel:not([hidden])';

/**
 * Builds all the checks at once, as `measured` requires, and keys them by step, so that a row can
 * take a single one. The combined checks below reuse these same checks and enrol nothing new.
 */
const byStep = (make: (step: number) => Check) => Object.fromEntries(STEPS.map(step => [step, make(step)]));
export const stepIsFixed = byStep(step => onScreen(atStep(step), fixedFrame));
export const everyStepIsFixed = allOf(...Object.values(stepIsFixed));
export const teamStepIsFixed = onScreen(pickerScreen(4, 'teams'), fixedFrame);

/**
 * Compares all shown buttons of the bar in order, and their text exactly, so an extra button, a
 * changed arrow or a stray space fails. `atHand` adds that they are whole without scrolling.
 */
const barReads =
  (...labels: string[]): Measure =>
  page =>
    atHand(ACTION_BAR)(page) &&
    same(
      allShown(ACTION_BAR, page).map(control => control.textContent),
      labels,
    );

/**
 * Only the ends differ: step 1 has no step to go back to, and step 5 starts the game. Steps 2 to 4
 * read BACK and NEXT.
 */
export const barOfStep = byStep(step =>
  onScreen(atStep(step), barReads(step === 1 ? 'Back to menu' : '← BACK', step === 5 ? 'START GAME' : 'NEXT →')),
);
export const everyStepHasBar = allOf(...Object.values(barOfStep));
export const barStaysOnPhoneSideways = measured([1, 4, 5].map(atStep), fixedFrame, [PHONE_SIDEWAYS]);

/** Stepper, step and action bar stand one below the other, the bar at the foot of the form. */
export const formHasThreeZones = onScreen(STEPS.map(atStep), page => {
  // The edges may be off by 1 for rounding. The bar's foot may lie at most 24 above the end of the
  // form or of the page, whichever comes first: with a form ending at 900 in a page 800 high, it
  // must lie between 776 and 801.
  const [head, bar, form] = ['.wizard-head', '.m14-actions', '#select-game-form'].map(part => boxOf(find(part, page)));
  // The selector skips panels marked hidden, so this is the step in use.
  const panel = boxOf(find(PANEL, page));
  return (
    offering('.wizard-head', PANEL, ACTION_BAR)(page) &&
    head!.bottom <= panel.top + 1 &&
    head!.bottom < bar!.top &&
    bar!.bottom <= page.body.clientHeight + 1 &&
    bar!.bottom >= Math.min(form!.bottom, page.body.clientHeight) - 24
  );
});

export const stepperIsCompact = onScreen(STEPS.map(atStep), inOneRow('[data-ui657-progress]', 5));

/** The families stand on the first step only; from every other, the stepper leads back to them. */
export const familiesInOneRow = measured(picker, inOneRow('[data-game-tab]', 4), [PHONE, PHONE_SIDEWAYS, TABLET]);

/** Thirty rows: the first and the last can be reached, by the one region that scrolls. */
const listIsContained = (step: number, rows: string) =>
  onScreen(pickerScreen(step), fixedFrame, page => {
    const listed = allShown(rows, page);
    // The count comes first: it guards the two lookups after it, and it shows that no row between
    // the ends is missing.
    return listed.length === 30 && each([listed[0]!, listed.at(-1)!], row => reachable(row));
  });
export const rosterIsContained = listIsContained(4, '#casual-player-pick label');
export const orderIsContained = listIsContained(5, '.ui653-order-list li');

/**
 * Enrols its measure when called, so call it with further sizes where a row is written, not inside
 * a check.
 */
export const tilesAreWhole = (...sizes: Size[]): Check =>
  measured(picker, together(atHand('[data-game-choice]', 5), every('[data-game-choice]', holdsContent)), sizes);
export const tilesFit = tilesAreWhole(PHONE, TABLET);

/**
 * Nine options must be whole at once without scrolling, which is asked of the tablet alone.
 */
export const optionsFit = measured(pickerScreen(2), atHand(`${PANEL} [data-option-control]`, 9), [TABLET]);

export const summaryIsCompact = onScreen(
  pickerScreen(2),
  usable('.ui659-selected-summary summary'),
  saying('Around the Clock'),
);
/**
 * `lacking` allows the rules to be in the document as long as they are not shown, which is what a
 * folded section does.
 */
export const rulesAreFolded = onScreen(
  pickerScreen(2),
  offering('.ui659-setup-rules summary'),
  lacking('#selected-game-rules'),
);
/**
 * The selector ties both buttons to the panel of step 3, and the options of step 2 must not show
 * beside them.
 */
export const modeHasOwnStep = onScreen(
  pickerScreen(3),
  atHand('[data-ui657-step="3"] > * [data-t641-mode]', 2),
  lacking('[data-option-control]'),
);

/** A tile is chosen where it stands; NEXT leads on, in the same form. */
export function tileThenNext(): boolean {
  showPickerStep(1);
  tap('[data-game-choice="practice-bulls"]');
  // The form is remembered so that it can be compared after NEXT: the very same element must still
  // be there, not a new one drawn in its place.
  const form = setupForm();
  // Read before NEXT is tapped, while the tile is still on the step in view.
  const waited = has('[data-game-choice="practice-bulls"].active');
  tap(PICKER_NEXT);
  const oneShown = allShown('.ui657-step-panel', document).length === 1;
  return waited && setupForm() === form && shownPickerStep() === 2 && oneShown && saying('Goal points')(document);
}

const TREBLES = '[data-option-control="atc-mode"][data-option-value="treble"]';
const treblesChosen = (page: Document) => has(`${TREBLES}[aria-pressed="true"]`, page);

export function optionsSurviveBack(): boolean {
  showPickerStep(2);
  // Goes from step 2 to 3, back to 2, back to 1, and forward to 2 again, so the choice is left in
  // both directions before it is looked at.
  tap(TREBLES, PICKER_NEXT, '[data-ui657-back]', '[data-ui657-back]', PICKER_NEXT);
  return shownPickerStep() === 2 && treblesChosen(document);
}

export function pickerTurns(): boolean {
  showPickerStep(2);
  tap(TREBLES);
  // The redraw comes before the turning, so the choice must be kept by the app and not just by the
  // button that was tapped.
  ops.renderApp();
  return survivesTurning(page => shownPickerStep(page) === 2 && treblesChosen(page) && fixedFrame(page));
}

export function startsWhoIsTicked(): boolean {
  addPlayers('A1', 'C1');
  showPickerStep(4);
  // Read while nobody is ticked: the button must be disabled and the reason given in words.
  const waits =
    has(`${PICKER_NEXT}:disabled`) && textOf('[data-ui658-action-status]') === 'Select at least one Player.';
  // C1 is ticked before A1, against the order in which they were added. The match must list C1
  // first, so the order of ticking decides who throws first.
  tap('[data-casual-player="C1"]', '[data-casual-player="A1"]', PICKER_NEXT);
  const ordered = offering('[data-ui657-step="5"] > #ui653-setup-order[data-ui657-order-kind="individual"]')(document);
  tap('#select-game-form #casual-start-button[type="submit"]');
  return waits && ordered && same(openMatch()?.playerIds, ['C1', 'A1']) && has('.v25-scorer');
}

/** NEXT is tapped through a night of three stages; answers the cards that each page shows. */
function nightPages(): string[] {
  showNightForm();
  const pages: string[] = [];
  // The limit ends the walk should NEXT never go away. Five pages are expected, so a longer walk
  // is still recorded and fails the comparison.
  while (pages.length < 14) {
    const cards = $$('.ui657-night-wizard [data-stage-setup]').filter(displayed);
    // An array put into text is joined with commas, and an empty one gives nothing. The second
    // page thus reads `1|← BACK,NEXT →`, and a page without cards begins with the bar.
    pages.push(`${cards.map(card => card.dataset.stageSetup)}|${textsOf(ACTION_BAR)}`);
    if (!has(NIGHT_NEXT)) break;
    tap(NIGHT_NEXT);
  }
  return pages;
}

/**
 * Expects a page without cards, one for each of the three stages, and a last one that generates
 * the night.
 */
export const nightHasPagePerStage = (): boolean =>
  same(once(nightPages), [...['', 1, 2, 3].map(stage => `${stage}|← BACK,NEXT →`), '|← BACK,Generate Night']);

export const nightFormIsFixed = onScreen(x01Stage, fixedFrame, barReads('← BACK', 'NEXT →'));

/**
 * Gives the numbers as text, as they come from the attributes, so callers compare with strings.
 */
const shownTournamentSteps = (page: Document) =>
  allShown('.ui657-tournament-wizard [data-ui657-tournament-step]', page).map(
    panel => panel.dataset.ui657TournamentStep,
  );

export function tournamentHasSixPages(): boolean {
  showTournamentStep(2);
  // NEXT refuses to leave step 2 with fewer than two players, so all are chosen first.
  tap('#v50-select-all');
  return each([2, 3, 4, 5, 6], step => {
    // The form already stands at step 2, so the first round looks without tapping. All six panels
    // stay in the document on each page, while just one is shown.
    if (step > 2) tap(TOURNAMENT_NEXT);
    return count('[data-ui657-tournament-step]') === 6 && same(shownTournamentSteps(document), [String(step)]);
  });
}

export function tournamentNeedsTwo(): boolean {
  showTournamentStep(2);
  const [first, second] = valuesOf('data-tourney-player').map(id => `[data-tourney-player="${id}"]`);
  // With one player left, NEXT must explain itself and stay at step 2. This is read before the
  // second player is ticked, after which the same button must lead to step 3.
  tap('#v50-clear-players', first!, TOURNAMENT_NEXT);
  const refused =
    saying('Choose at least two Players before continuing.')(document) && same(shownTournamentSteps(document), ['2']);
  tap(second!, TOURNAMENT_NEXT);
  return refused && same(shownTournamentSteps(document), ['3']);
}

export const tournamentFormIsFixed = allOf(
  onScreen(pageScreen('new-tournament'), fixedFrame, barReads('← BACK', 'NEXT →')),
  onScreen(
    screen(() => showTournamentStep(6)),
    fixedFrame,
    barReads('← BACK', 'Start Tournament'),
  ),
);

/**
 * Each form is opened inside its own function, right before it is turned, because the second would
 * replace the first on the page.
 */
export const competitionFormsTurn = allOf(
  () => {
    showStageCard();
    return survivesTurning(offering(FIRST_STAGE));
  },
  () => {
    showTournamentStep(2);
    return survivesTurning(page => same(shownTournamentSteps(page), ['2']));
  },
);
