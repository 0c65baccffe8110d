/** What the wizard's controls do. What is typed goes into the draft; what is chosen draws the page as well. */
import { onChange, onClick, onInput, onSubmit } from '../../core/controls';
import { $ } from '../../core/dom';
import { messageOf } from '../../core/errors';
import { ops } from '../../core/operations';
import type { PlayerId } from '../../data/records';
import { v50CloneTemplate } from '../../domain/tournaments/stage-types';
import { vqShowDialogError } from '../../page/dialog';
import { backLayers } from '../../page/layers';
import { v50CreateTournament } from './create';
import { offeredPlayers, setStageCount, setStageType, tournamentDraft, v50UpdatePlacement } from './draft';
import type { StageSetting } from './stage-sections';
import { currentStep, LAST_STEP, ui657TournamentStep } from './steps';

/**
 * Inputs and selects both carry a value, so one cast serves both kinds of control.
 */
const entryOf = (control: HTMLElement) => (control as HTMLInputElement).value;
/**
 * Stage numbers start at 1 and the array at 0, so a control marked "2" gets the entry at index 1.
 * The control must belong to a stage that is still in the draft, since nothing here handles a
 * missing one.
 */
const stageOf = ({ dataset }: HTMLElement) => tournamentDraft.v50DraftStages[Number(dataset.stageNumber) - 1]!;

/**
 * Pairs each field's selector with the draft entry it fills. The loop below relies on the
 * right-hand names being keys of the draft.
 */
const TYPED = { '#tourney-name': 'name', '#tourney-date': 'date', '#new-tournament-logo-data': 'logoData' } as const;
for (const [id, entry] of Object.entries(TYPED)) {
  onInput(id, (_value, control) => {
    tournamentDraft[entry] = entryOf(control);
  });
}
onInput('data-draft-stage-name', (_value, control) => {
  stageOf(control).name = entryOf(control);
});

type Choose = (value: string, control: HTMLElement) => void;
/**
 * Wraps a choice so that the page follows it. The order matters: the page is drawn from the draft,
 * so the draft must be changed and the old message and error emptied before the drawing. If the
 * choice throws, neither happens.
 */
const drawing =
  (choose: Choose): Choose =>
  (value, control) => {
    choose(value, control);
    Object.assign(tournamentDraft, { message: '', error: '' });
    ops.renderApp();
  };

/**
 * Selecting all, clearing and ticking go through here, so the seed order is worked out again
 * whenever the field changes. An empty field also marks the draft as undrawn.
 */
function setField(playerIds: PlayerId[]): void {
  tournamentDraft.playerIds = playerIds;
  v50UpdatePlacement();
}

/**
 * The id is taken out first, so ticking a player who is already in makes no duplicate: with a and
 * b chosen, ticking a gives b, a. That order does no harm, because the selection is later read in
 * the roster's order.
 */
function tickPlayer(id: PlayerId, box: HTMLElement): void {
  const others = tournamentDraft.playerIds.filter(other => other !== id);
  setField((box as HTMLInputElement).checked ? [...others, id] : others);
}

/**
 * A control's value is text, so the kind of the present value decides what is stored: a group
 * count of 2 becomes the number 4 when "4" is chosen, while a text setting stays text. The type
 * goes its own way because it also changes the stage's game and perhaps its name.
 */
function chooseForStage(setting: string, control: HTMLElement): void {
  const [stage, value] = [stageOf(control), entryOf(control)];
  if (setting === 'type') setStageType(stage, value);
  else Object.assign(stage, { [setting]: typeof stage[setting as StageSetting] === 'number' ? Number(value) : value });
}

/**
 * The method is stored first, because the placement reads it from the draft. Choosing a method
 * asks for a new draw, just as the Randomise button does.
 */
function placeBy(seeding: string): void {
  tournamentDraft.seeding = seeding;
  v50UpdatePlacement(true);
}

/**
 * A template replaces the whole list of stages, with their names and settings. Applying the
 * placement passes no wish to randomise, unlike the button after it.
 */
const TAPPED: Record<string, Choose> = {
  '#v50-select-all': () => setField(offeredPlayers().map(player => player.id)),
  '#v50-clear-players': () => setField([]),
  'data-v50-template': key => Object.assign(tournamentDraft, { v50DraftStages: v50CloneTemplate(key) }),
  '#v50-apply-placement': () => v50UpdatePlacement(),
  '#v50-randomise-placement': () => placeBy('random'),
};
const CHANGED: Record<string, Choose> = {
  'data-tourney-player': tickPlayer,
  '#tourney-stage-count': (_value, control) => setStageCount(Number(entryOf(control))),
  'data-stage-setting': chooseForStage,
  '#tourney-seeding': (_value, control) => placeBy(entryOf(control)),
};
for (const [control, choose] of Object.entries(TAPPED)) onClick(control, drawing(choose));
for (const [control, choose] of Object.entries(CHANGED)) onChange(control, drawing(choose));

onClick('data-ui657-tournament-back', () => ui657TournamentStep(currentStep() - 1));
// Gives false when the wizard is not on the page or stands at its first step, so that there is
// nothing to step back from.
backLayers.tournamentStep = () =>
  $('#new-tournament-form') !== null && currentStep() > 1 && ui657TournamentStep(currentStep() - 1);
onClick('data-ui657-tournament-next', () => ui657TournamentStep(currentStep() + 1));
// Going back may reach any earlier step, going forward just the next one: from step 2 a tap on 3
// is passed on, a tap on 4 does nothing.
onClick('data-ui657-tournament-progress', step => {
  // No step is skipped: each has its own check.
  if (Number(step) <= currentStep() + 1) ui657TournamentStep(Number(step));
});

function start(): void {
  try {
    v50CreateTournament();
  } catch (error) {
    // Kept in the draft so that the review step still shows it when the page is drawn again, and
    // put into the page at once because nothing is redrawn here.
    tournamentDraft.error = messageOf(error);
    vqShowDialogError('tourney-error', tournamentDraft.error);
  }
}

// The keyboard's Enter sends the form from any step.
onSubmit('#new-tournament-form', () =>
  currentStep() === LAST_STEP ? start() : ui657TournamentStep(currentStep() + 1),
);
