/** From step to step, and from the last one into the game. */
import { onChange, onClick, onSubmit } from '../../core/controls';
import { $ } from '../../core/dom';
import { messageOf } from '../../core/errors';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import { saveSoon } from '../../data/save';
import { t65EnsureUi } from '../../domain/games/play-modes';
import { openPlayHub } from '../../domain/open-play';
import { backLayers } from '../../page/layers';
import { toast } from '../../page/toast';
import { pickerShown, shownFamily } from '../picker/offered-games';
import { m14EnterCasualX01 } from '../picker/routing';
import { draftForms } from '../shared/options';
import { setupForm, showStoredStep, ui653RefreshSetupOrder, ui658SyncActionBar } from './form';
import { wizardFamily } from './games';
import { finishAllSwitch, refuse, setupPrerequisite, ui658ValidationReason } from './gates';
import { tickLastThrower, ui661SelectedPlayerIds, untick } from './pick';
import { t65StartTeamGame } from './sides/launch';
import {
  choiceMade,
  enteredTick,
  FORM_ID,
  gameDate,
  inTeams,
  STEP,
  stepNumber,
  t65CategoryTeamCapable,
  ui657Ensure,
  ui658SelectedGame,
} from './state';

const currentStep = () => ui657Ensure().setupStep;

function turnTo(step: number, persist = true, reason = ''): void {
  const form = setupForm();
  if (!form) return;
  ui657Ensure().setupStep = step;
  if (reason) refuse(reason);
  if (persist) saveSoon();
  showStoredStep(form);
}

/** Shows a step; false when an earlier one had to be shown, with what is missing there. */
export function ui657ApplyStep(next: unknown = currentStep(), persist = true): boolean {
  const { ok, step, message } = setupPrerequisite(next);
  turnTo(step, persist, message);
  return ok;
}

/** Forward only from a complete step; back always. */
function ui657Step(next: unknown): boolean {
  const reason = setupPrerequisite(next).ok && stepNumber(next) > currentStep() && ui658ValidationReason(currentStep());
  if (!reason) return ui657ApplyStep(next);
  turnTo(currentStep(), false, reason);
  return false;
}

/** Hands a game with a setup of its own over to that; true when it has opened. */
const m14EnterSelectedSetup = (form = setupForm()): boolean =>
  form !== null &&
  form === setupForm() &&
  currentStep() === STEP.game &&
  m14EnterCasualX01(ui658SelectedGame(), 'continue');

/** A jump ahead ends at the first step that is not complete. */
export function v6518StepJump(target: unknown): boolean {
  const step = stepNumber(target);
  if (step <= currentStep()) return ui657ApplyStep(step);
  if (m14EnterSelectedSetup()) return true;
  const open = Object.values(STEP).find(earlier => earlier < step && ui658ValidationReason(earlier));
  if (!open) return ui657ApplyStep(step);
  turnTo(open, true, ui658ValidationReason(open));
  return false;
}

function ui658BackToPlay(): void {
  openPlayHub();
  choiceMade();
}

export function choosePlayMode(asked: string): void {
  const [family, ui] = [shownFamily(), t65EnsureUi()];
  const mode = asked === 'teams' ? 'teams' : 'individual';
  if (mode === 'teams' && !t65CategoryTeamCapable(family, ui658SelectedGame())) {
    toast('Team Golf is not included tonight', 'bust');
    return;
  }
  if (family === 'x01') ui.t641X01PlayMode = mode;
  else ui.t65PlayModeByCategory![family] = mode;
  choiceMade();
}

/** Starts the game as it has been set up. Throws what the user has to change. */
export function startChosenGame(): void {
  const [game, options] = [ui658SelectedGame(), wizardFamily.options()];
  if (inTeams()) {
    t65StartTeamGame(gameDate(), game, options);
    return;
  }
  const finishAll = finishAllSwitch();
  ops.startCasualGame(gameDate(), ui661SelectedPlayerIds(), game, 1, 501, 'double', false, {
    ...options,
    continueAllPlacements: finishAll !== undefined && enteredTick(finishAll),
  });
}

function submit(): void {
  if (!pickerShown()) return;
  if (!setupPrerequisite(STEP.order).ok) {
    ui657ApplyStep(STEP.order);
    return;
  }
  try {
    startChosenGame();
  } catch (error) {
    // The start may have failed while it drew the scorer.
    if (!setupForm()) ops.renderApp();
    turnTo(STEP.order, false, messageOf(error));
    $('#casual-error')?.scrollIntoView({ block: 'nearest' });
  }
}

draftForms[FORM_ID] = {
  write(controlId, entry) {
    ui657Ensure().draft[controlId] = entry;
    saveSoon();
    ui658SyncActionBar();
  },
};

onSubmit(`#${FORM_ID}`, submit);
onClick('data-ui657-progress', step => void v6518StepJump(step));
/** False at the first step, and when the form is not on the page. */
function stepBack(): boolean {
  if (!setupForm() || currentStep() === STEP.game) return false;
  ui657Step(currentStep() - 1);
  return true;
}
backLayers.gameStep = stepBack;
onClick('data-ui657-back', () => {
  if (!stepBack()) ui658BackToPlay();
});
onClick('data-ui657-next', () => {
  if (!m14EnterSelectedSetup()) ui657Step(currentStep() + 1);
});
onClick('data-t641-mode', choosePlayMode);
onChange('data-casual-player', (playerId, box) => {
  if ((box as HTMLInputElement).checked) tickLastThrower(playerId);
  else untick(playerId);
  saveSoon();
  ui653RefreshSetupOrder();
});
onChange('#p2-include-guests', (_mark, box) => {
  state.ui.p2GameIncludeGuests = (box as HTMLInputElement).checked;
  choiceMade();
});
