/** The five steps, and the ways between them. */
import { m14PreviewAdapter } from '../adapters';
import { m14EnsureSetupDraft, m14SetupUi, redraw, type SetupDraft } from '../draft/draft';
import { m14EnsureModeDefaults, m14ModeValidation } from '../draft/mode';
import { m14PlayerValidation } from '../draft/players';
import { m14EnsureTurnOrderDefaults, m14TurnOrderValidation } from '../draft/turn-order';
import { m14ReturnToProductionGameSelector } from '../leaving';
import { setupPolicy } from '../policy';

/**
 * Holds a fixed table of setup steps and decides which of them may be shown for the current draft.
 * Checks are paired with steps by position; moving forward or jumping consults them, going back
 * does not. A move between steps fills the defaults of the new step, stores its number in the
 * shared m14SetupUi and redraws. Going forward also raises maxStepReached, which limits later
 * jumps.
 */
export interface SetupStep {
  readonly id: 'game' | 'options' | 'mode' | 'players' | 'turnOrder';
  readonly number: number;
  readonly label: string;
  readonly question: string;
}

const STEPS: SetupStep[] = [
  { id: 'game', number: 1, label: 'GAME', question: 'WHAT ARE WE PLAYING?' },
  { id: 'options', number: 2, label: 'OPTIONS', question: "WHAT ARE THIS GAME'S RULE OPTIONS?" },
  { id: 'mode', number: 3, label: 'MODE', question: 'WHAT KIND OF MATCH ARE WE CREATING?' },
  { id: 'players', number: 4, label: 'PLAYERS', question: 'WHO IS PLAYING?' },
  { id: 'turnOrder', number: 5, label: 'TURN ORDER', question: 'WHO THROWS WHEN?' },
];
export const M14_STEPS: readonly SetupStep[] = Object.freeze(STEPS.map(step => Object.freeze(step)));
const LAST = STEPS.length;

/**
 * Entry n judges step n + 1, so the order must match STEPS. A game without an adapter, or whose
 * adapter has no validation, passes step 2.
 */
const CHECKS: ((draft: SetupDraft) => boolean)[] = [
  () => true,
  draft => m14PreviewAdapter(draft.game)?.validation?.(draft.gameOptions).valid ?? true,
  draft => m14ModeValidation(draft).valid,
  draft => m14PlayerValidation(draft).valid,
  draft => m14TurnOrderValidation(draft).valid,
];

export const m14StepValid = (step: number, draft: SetupDraft = m14EnsureSetupDraft()): boolean =>
  Boolean(draft.game) && (CHECKS[step - 1]?.(draft) ?? false);

/** The game of a setup that was opened from its tile is settled. */
export const isSettled = (step: number) => step === 1 && m14SetupUi.normalRoute;

/**
 * Earlier steps are judged again on each call: step 4 needs steps 1 to 3 to be valid now, even if
 * it was reached before.
 */
export const m14CanVisitStep = (step: number): boolean =>
  step >= 1 &&
  step <= Math.min(LAST, m14SetupUi.maxStepReached) &&
  !isSettled(step) &&
  M14_STEPS.slice(0, step - 1).every(({ number }) => m14StepValid(number));

/** What nobody has chosen yet when a step is shown. */
export function fillDefaults(step: number): void {
  if (step === 3) m14EnsureModeDefaults();
  if (step === 5) m14EnsureTurnOrderDefaults();
}

function show(step: number): true {
  // Defaults come first, so that the redraw already shows them.
  fillDefaults(step);
  m14SetupUi.step = step;
  redraw();
  return true;
}

export const m14GoToStep = (step: number): boolean => m14CanVisitStep(step) && show(step);

export function m14Continue(): boolean {
  const { step, maxStepReached } = m14SetupUi;
  if (step >= LAST || !m14StepValid(step)) return false;
  // Going back does not lose progress: continuing from 2 with 4 already reached leaves 4.
  m14SetupUi.maxStepReached = Math.max(maxStepReached, step + 1);
  return show(step + 1);
}

export function m14Back(): boolean {
  const { step } = m14SetupUi;
  // At step 2 of a settled game there is no step 1 to return to, so this leaves for the selector
  // instead.
  if (isSettled(step - 1)) return m14ReturnToProductionGameSelector();
  if (step > 1) return show(step - 1);
  const { exit } = setupPolicy();
  exit?.();
  return exit !== undefined;
}
