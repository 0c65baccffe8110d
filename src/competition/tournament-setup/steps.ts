/** Which of the six steps is shown, and when it may be left. */
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import { saveSoon } from '../../data/save';
import { clamped, ui657Ensure } from '../../setup/wizard/state';
import { drawNewField, tournamentDraft, v50SelectedPlayerIds } from './draft';

/**
 * Moves the tournament setup between its steps and decides whether the shown one may be left. A
 * move forward first looks for an obstacle in the draft; if there is one, its message is put
 * there, the app is drawn again and the step stays. Otherwise the clamped step is stored, the
 * message cleared and the page shown from its top.
 */
export const STEP_LABELS = ['DETAILS', 'PLAYERS', 'STAGES', 'CONFIG', 'PLACE', 'START'];
export const LAST_STEP = STEP_LABELS.length;
const PLACE = 5;

export const currentStep = (): number => clamped(state.ui.ui657?.tournamentStep, 1, LAST_STEP);

export function ui657ApplyTournamentStep(step: number, persist = true): void {
  ui657Ensure().tournamentStep = clamped(step, 1, LAST_STEP);
  tournamentDraft.message = '';
  // Read back after the write, so the clamped value counts. The field has to be drawn before the
  // render below shows it.
  if (currentStep() >= PLACE) drawNewField();
  if (persist) saveSoon();
  ops.renderApp();
  document.getElementById('main')?.scrollTo(0, 0);
}

function obstacleOf(step: number): string {
  if (step === 1 && !tournamentDraft.name.trim()) return 'Enter a Tournament name before continuing.';
  return step === 2 && v50SelectedPlayerIds().length < 2 ? 'Choose at least two Players before continuing.' : '';
}

/** Tells why, when it cannot. */
function ui657TournamentCanAdvance(step: number): boolean {
  tournamentDraft.message = obstacleOf(step);
  if (tournamentDraft.message) ops.renderApp();
  return !tournamentDraft.message;
}

/** True when it has moved. */
export function ui657TournamentStep(step: number): boolean {
  // The step being left is the one that is checked, not the target. Going back is not checked at
  // all.
  if (step > currentStep() && !ui657TournamentCanAdvance(currentStep())) return false;
  ui657ApplyTournamentStep(step);
  return true;
}
