/** What stands around every step: head, stepper, title, and the bar with the next action. */
import { $ } from '../core/dom';
import { flag, html, type Markup } from '../core/markup';
import { ui660LogoMarkup } from '../page/brand/markup';
import { m14PreviewAdapter } from './adapters';
import { m14FamilyLabel, setupGame } from './catalogue';
import { m14EnsureSetupDraft, m14SetupUi, type SetupDraft } from './draft/draft';
import { m14FinalValidation } from './launch/launch';
import { setupPolicy } from './policy';
import { actionBar, actionNote, backAction, nextAction, type Step, stepper, stepTitle } from './shared/parts';
import { isSettled, M14_STEPS, m14CanVisitStep, m14StepValid, type SetupStep } from './steps/steps';
import { m14SummarySlot } from './steps/summary';

const gameName = ({ game, gameFamily }: SetupDraft) => (gameFamily === 'x01' ? 'X01' : setupGame(game)?.label);

function context(draft: SetupDraft): string {
  const parts = [draft.gameFamily && m14FamilyLabel(draft.gameFamily), gameName(draft)].filter(Boolean);
  return setupPolicy().context ?? (parts.join(' · ') || 'Select a game');
}

export const setupHead = (draft: SetupDraft): Markup => html`
  <header class="m15r2-compact-header">
    ${ui660LogoMarkup('m14-logo', html`role="img" aria-label="Vq Vantor Lab"`)}
    <span class="m14-context">${context(draft)}</span>
    <button type="button" class="quiet" data-m14-exit>${setupPolicy().exitLabel}</button>
  </header>`;

function stepState({ number }: SetupStep, complete: boolean): string {
  if (number === m14SetupUi.step) return 'CURRENT';
  if (isSettled(number)) return 'SELECTED';
  if (complete) return 'COMPLETE';
  return m14CanVisitStep(number) ? 'AVAILABLE' : 'LOCKED';
}

function stepOf(step: SetupStep): Step {
  const { number, label } = step;
  const complete = isSettled(number) || (number < m14SetupUi.step && m14StepValid(number));
  return {
    label,
    complete,
    current: number === m14SetupUi.step,
    state: stepState(step, complete),
    marks: html`data-m14-step="${number}"${flag('disabled', !m14CanVisitStep(number))}`,
  };
}

export const m14Stepper = (): string => String(stepper('Game setup steps', M14_STEPS.map(stepOf), 'm15r2-stepper'));

export function m14StepHead(draft: SetupDraft): Markup {
  const { number, label } = M14_STEPS[m14SetupUi.step - 1]!;
  const name = gameName(draft) ?? 'Game';
  return stepTitle(
    number === 1 ? 'SELECT A GAME' : `${name} · ${label}`,
    `${m14FamilyLabel(draft.gameFamily)} · ${name}`,
  );
}

const NOTES: Record<number, [valid: string, invalid: string]> = {
  1: ['Structural preview only.', 'Select a game to continue.'],
  2: ['Game options are saved to the setup draft.', 'Fix the game option shown above.'],
  3: ['Mode / Match Format is saved to the setup draft.', 'Fix the Mode / Match Format selection above.'],
  4: ['Players are saved as authoritative Player IDs only.', 'Fix the Player selection shown above.'],
};

function m14ActionNote(step: number, valid: boolean): string {
  const configured = m14PreviewAdapter(m14EnsureSetupDraft().game)?.capabilities;
  const [well, wrong] = NOTES[step === 2 && !configured ? 1 : step]!;
  return valid ? well : wrong;
}

function continueBar(step: number): Markup {
  const valid = m14StepValid(step);
  // From step 2 on the panel itself says what is missing.
  const repeats = valid || step > 1;
  return html`
    ${actionNote(m14ActionNote(step, valid), repeats ? 'visually-hidden' : '')}
    ${nextAction('CONTINUE', html`data-m14-continue${flag('disabled', !valid)}`)}`;
}

function startBar(): Markup {
  const { valid, errors } = m14FinalValidation(m14EnsureSetupDraft());
  const busy = m14SetupUi.launchInProgress;
  const { label, busy: busyLabel, ready } = setupPolicy().start;
  const off = !valid || busy;
  const marks = html`data-m14-start${off && html` disabled aria-disabled="true"`}`;
  return html`
    ${actionNote(valid ? ready : (errors[0] ?? 'Complete the setup.'))}
    ${nextAction(busy ? busyLabel : label, marks, { kind: off ? '' : 'is-ready' })}`;
}

export function m14RenderActions(): string {
  const { step } = m14SetupUi;
  const back = step > 1 && backAction('BACK', html`data-m14-back`);
  return String(actionBar([back, step === M14_STEPS.length ? startBar() : continueBar(step)]));
}

/** The parts without a field, drawn anew while one is typed in. */
const FIELDLESS: Record<string, () => string> = {
  '.m14-stepper': m14Stepper,
  '.m14-final-summary': m14SummarySlot,
  '.m14-actions': m14RenderActions,
};

export function refreshFrame(root: HTMLElement): void {
  for (const [part, draw] of Object.entries(FIELDLESS)) {
    const element = $(part, root);
    if (element) element.outerHTML = draw();
  }
}
