/** What the controls of the form of a new night do. */
import { onChange, onClick, onKeyDown, onSubmit } from '../../core/controls';
import { $, byData } from '../../core/dom';
import { messageOf } from '../../core/errors';
import { setText } from '../../core/neighbours';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { UiState } from '../../data/records';
import { change, saveSoon } from '../../data/save';
import { stageGameCatalog } from '../../domain/games/stage-choices';
import { addPlayer } from '../../domain/players/roster';
import { vqShowDialogError } from '../../page/dialog';
import { backLayers } from '../../page/layers';
import { toast } from '../../page/toast';
import { draftForms } from '../../setup/shared/options';
import { ui657Ensure } from '../../setup/wizard/state';
import { createNightFromForm, enterForStage, FORM_ID, lastNightStep, nightForm, nightStep, stageDraft } from './draft';
import { entered, typedIn } from './drawing';
import { seasonLabel, showNightStep } from './screen';
import { redrawStage } from './stage-card';
import { chooseGame, stageCategory } from './stage-draft';
import { showPicked, wireOrderedChecks } from './stage-players';

/**
 * Whatever comes in ends as a whole step from 1 to the last one. With three stages the last is 5,
 * so 9 becomes 5, 2.7 becomes 2, and both 0 and text that is no number become 1.
 */
export function ui657ApplyNightStep(step: unknown, persist = true): void {
  ui657Ensure().nightStep = Math.min(lastNightStep(), Math.max(1, Math.trunc(Number(step)) || 1));
  // A refusal told on one step does not follow the user to the next.
  nightForm.error = '';
  if (persist) saveSoon();
  showNightStep();
}

function syncStageGameChoice(number: number, key: string): void {
  chooseGame(stageDraft(number), key);
  redrawStage(number);
}

/**
 * Choosing the category that is already shown keeps the game picked in it; another category starts
 * with the first game of its catalog.
 */
function selectStageCategory(number: number, category: string): void {
  if (stageCategory(stageDraft(number).game) !== category)
    syncStageGameChoice(number, stageGameCatalog(category)[0]![0]);
}

/**
 * The flag is set first, so it already holds when the choice reaches state.ui.
 */
function remember(choice: Partial<UiState>): void {
  nightForm.stays = true;
  change(() => Object.assign(state.ui, choice));
}

/**
 * Keyed by control id, for the fields that belong to no stage. Type and league also go to
 * state.ui, from where beginNightForm presets the next form; the others live in nightForm alone.
 */
const DETAILS: Record<string, (value: string) => void> = {
  'inline-player': newPlayer => Object.assign(nightForm, { newPlayer }),
  'night-type'(nightType) {
    nightForm.nightType = nightType;
    remember({ newNightType: nightType });
  },
  'night-league'(leagueId) {
    nightForm.leagueId = leagueId;
    remember({ newNightLeague: leagueId });
  },
  'night-date'(date) {
    nightForm.date = date;
    // Only the label's text is replaced, so the date field itself is not redrawn while it is being
    // used.
    setText($('#night-season')!, seasonLabel());
  },
  'night-stage-count'(count) {
    // Lowering the count deletes no drafts. Going from 3 to 2 and back to 3 brings stage 3 back as
    // it was entered, while createNightFromForm plans just the first stageCount stages.
    nightForm.stageCount = Number(count);
  },
};

draftForms[FORM_ID] = {
  write(controlId, entry) {
    // "stage-2-in" and "v28-stage-2-in" both give number 2 and control "in". An id such as
    // "night-stage-count" does not match, so control stays undefined and DETAILS is asked; an id
    // unknown there is ignored.
    const [, number, control] = /^(?:v28-)?stage-(\d+)-(.+)$/.exec(controlId) ?? [];
    if (!control) return DETAILS[controlId]?.(String(entered(entry)));
    enterForStage(Number(number), control, entered(entry));
    // A list asks for no draw, and those of the match settings decide what else is shown.
    if (control.startsWith('m15d-')) redrawStage(Number(number));
  },
  // Step 1 holds the details, so a stage's number is one less than its step: step 3 draws stage 2.
  draw: () => redrawStage(nightStep() - 1),
};

/**
 * A refused name stays in the field with its message, and an accepted one clears both. The draw at
 * the end is needed either way to show the outcome.
 */
function addToRoster(): void {
  try {
    addPlayer(nightForm.newPlayer);
    Object.assign(nightForm, { newPlayer: '', playerError: '' });
    toast('Player added to every stage list', 'good');
  } catch (error) {
    nightForm.playerError = messageOf(error);
  }
  ops.renderApp();
}

function copyPlayers(number: number): void {
  const draft = stageDraft(number);
  // A copy of the list, so that later picks in this stage leave the stage before it alone.
  draft.players = [...stageDraft(number - 1).players];
  showPicked(byData('data-stage-player-pick', String(number))!, draft);
  toast(`Copied ${draft.players.length} players to Stage ${number}`, 'good');
}

function generateNight(): void {
  // The date field is on the first step, so that step is shown before the browser is asked to
  // point at the field.
  if (!nightForm.date) {
    ui657ApplyNightStep(1);
    $<HTMLInputElement>('#night-date')!.reportValidity();
    return;
  }
  try {
    createNightFromForm();
  } catch (error) {
    // Kept on the form as well as shown, until a change of step clears it.
    nightForm.error = messageOf(error);
    vqShowDialogError('night-error', nightForm.error);
  }
}

onSubmit(`#${FORM_ID}`, generateNight);
onClick('data-night-step', by => ui657ApplyNightStep(nightStep() + Number(by)));
// Answers whether a step back was taken. Without the form, or on its first step, it takes none.
backLayers.nightFormStep = () => {
  if (!document.getElementById(FORM_ID) || nightStep() === 1) return false;
  ui657ApplyNightStep(nightStep() - 1);
  return true;
};
onClick('#inline-add', addToRoster);
// An Enter that merely confirms a composed character must not add a half-typed name.
onKeyDown('#inline-player', (_mark, _input, event) => {
  if (event.key === 'Enter' && !event.isComposing) addToRoster();
});
onClick('data-stage-category', (number, tab) => selectStageCategory(Number(number), tab.dataset.stageCategoryValue!));
onClick('data-stage-game', (number, tile) => syncStageGameChoice(Number(number), tile.dataset.stageChoice!));
onClick('data-copy-stage', number => copyPlayers(Number(number)));
// The marked element is the group, so the value is read from the control in it that has changed.
onChange('data-stage-course', (number, _group, { target }) =>
  enterForStage(Number(number), 'golf-format', typedIn(target as HTMLElement)),
);
wireOrderedChecks('data-stage-player-pick', number => stageDraft(Number(number)));
