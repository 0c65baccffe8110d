/** What stands around every step: head, stepper, title, and the bar with the next action. */
import { $ } from '../core/dom';
import { flag, html, type Markup } from '../core/markup';
import { ui660LogoMarkup } from '../page/brand/markup';
import { m14PreviewAdapter } from './adapters';
import { m14FamilyLabel, setupGame } from './catalogue';
import { m14EnsureSetupDraft, m14SetupUi, type SetupDraft } from './draft';
import { m14FinalValidation } from './launch';
import { setupPolicy } from './policy';
import { isSettled, M14_STEPS, m14CanVisitStep, m14StepValid, type SetupStep } from './steps';
import { m14SummarySlot } from './summary';

const gameName = ({ game, gameFamily }: SetupDraft) => (gameFamily === 'x01' ? 'X01' : setupGame(game)?.label);

function context(draft: SetupDraft): string {
  const parts = [draft.gameFamily && m14FamilyLabel(draft.gameFamily), gameName(draft)].filter(Boolean);
  return setupPolicy.context ?? (parts.join(' · ') || 'Select a game');
}

export const setupHead = (draft: SetupDraft): Markup => html`
  <header class="m15r2-compact-header">
    ${ui660LogoMarkup('m14-logo', html`role="img" aria-label="Vq Vantor Lab"`)}
    <span class="m14-context">${context(draft)}</span>
    <button type="button" class="quiet" data-m14-exit>${setupPolicy.exitLabel}</button>
  </header>`;

function stepState({ number }: SetupStep, complete: boolean): string {
  if (number === m14SetupUi.step) return 'CURRENT';
  if (isSettled(number)) return 'SELECTED';
  if (complete) return 'COMPLETE';
  return m14CanVisitStep(number) ? 'AVAILABLE' : 'LOCKED';
}

function stepButton(step: SetupStep): Markup {
  const { number, label } = step;
  const current = number === m14SetupUi.step;
  const complete = isSettled(number) || (number < m14SetupUi.step && m14StepValid(number));
  return html`
    <button type="button" data-m14-step="${number}" class="${complete && 'is-complete'}"${current && html` aria-current="step"`}${flag('disabled', !m14CanVisitStep(number))}>
      <span class="m14-step-number">${complete ? '✓' : number}</span>
      <span class="m14-step-label">${label}</span>
      <span class="m14-step-state">${stepState(step, complete)}</span>
    </button>`;
}

export const m14Stepper = (): string =>
  String(html`
    <nav class="m14-stepper m15r2-stepper" aria-label="Game setup steps">${M14_STEPS.map(stepButton)}</nav>`);

export function m14StepHead(draft: SetupDraft): Markup {
  const { number, label } = M14_STEPS[m14SetupUi.step - 1]!;
  const name = gameName(draft) ?? 'Game';
  return html`
    <div class="m14-step-head">
      <h2>${number === 1 ? 'SELECT A GAME' : `${name} · ${label}`}</h2>
      <span class="badge">${m14FamilyLabel(draft.gameFamily)} · ${name}</span>
    </div>`;
}

const NOTES: Record<number, [valid: string, invalid: string]> = {
  1: ['Structural preview only.', 'Select a game to continue.'],
  2: ['Game options are saved to the setup draft.', 'Fix the game option shown above.'],
  3: ['Mode / Match Format is saved to the setup draft.', 'Fix the Mode / Match Format selection above.'],
  4: ['Players are saved as authoritative Player IDs only.', 'Fix the Player selection shown above.'],
};

export function m14ActionNote(step: number, valid: boolean): string {
  const configured = m14PreviewAdapter(m14EnsureSetupDraft().game)?.capabilities;
  const [well, wrong] = NOTES[step === 2 && !configured ? 1 : step]!;
  return valid ? well : wrong;
}

function continueBar(step: number): Markup {
  const valid = m14StepValid(step);
  // From step 2 on the panel itself says what is missing.
  const repeats = valid || step > 1;
  return html`
    <p class="m14-action-note ${repeats && 'visually-hidden'}">${m14ActionNote(step, valid)}</p>
    <button type="button" class="m14-next" data-m14-continue${flag('disabled', !valid)}>CONTINUE</button>`;
}

function startBar(): Markup {
  const { valid, errors } = m14FinalValidation(m14EnsureSetupDraft());
  const busy = m14SetupUi.launchInProgress;
  const { label, busy: busyLabel, ready } = setupPolicy.start;
  const off = !valid || busy;
  return html`
    <p class="m14-action-note">${valid ? ready : (errors[0] ?? 'Complete the setup.')}</p>
    <button type="button" class="m14-next ${!off && 'is-ready'}" data-m14-start${off && html` disabled aria-disabled="true"`}>${busy ? busyLabel : label}</button>`;
}

export function m14RenderActions(): string {
  const { step } = m14SetupUi;
  return String(html`
    <footer class="m14-actions">
      ${step > 1 && html`<button type="button" class="m14-back" data-m14-back>BACK</button>`}
      ${step === M14_STEPS.length ? startBar() : continueBar(step)}
    </footer>`);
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
