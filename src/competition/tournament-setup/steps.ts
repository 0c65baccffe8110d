/** Which of the six steps is shown, and when it may be left. */
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import { saveSoon } from '../../data/save';
import { tournamentDraft, v50SelectedPlayerIds } from './draft';

export const STEP_LABELS = ['DETAILS', 'PLAYERS', 'STAGES', 'CONFIG', 'PLACE', 'START'];
export const LAST_STEP = STEP_LABELS.length;

const asStep = (value: unknown) => Math.min(LAST_STEP, Math.max(1, Math.trunc(Number(value)) || 1));

export const currentStep = (): number => asStep(state.ui.ui657?.tournamentStep);

export function ui657ApplyTournamentStep(step: number, persist = true): void {
  state.ui.ui657 = { ...state.ui.ui657, tournamentStep: asStep(step) };
  tournamentDraft.message = '';
  if (persist) saveSoon();
  ops.renderApp();
  document.getElementById('main')?.scrollTo(0, 0);
}

function obstacleOf(step: number): string {
  if (step === 1 && !tournamentDraft.name.trim()) return 'Enter a Tournament name before continuing.';
  return step === 2 && v50SelectedPlayerIds().length < 2 ? 'Choose at least two Players before continuing.' : '';
}

/** Tells why, when it cannot. */
export function ui657TournamentCanAdvance(step: number): boolean {
  tournamentDraft.message = obstacleOf(step);
  if (tournamentDraft.message) ops.renderApp();
  return !tournamentDraft.message;
}

/** True when it has moved. */
export function ui657TournamentStep(step: number): boolean {
  if (step > currentStep() && !ui657TournamentCanAdvance(currentStep())) return false;
  ui657ApplyTournamentStep(step);
  return true;
}
