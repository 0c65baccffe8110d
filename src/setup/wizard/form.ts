/** The form around the game picker: five finished steps, of which one is shown, between stepper and action bar. */
import { $, $$ } from '../../core/dom';
import { flag, html, type Markup, type MarkupPart, trusted } from '../../core/markup';
import { setLabel, setText } from '../../core/neighbours';
import { styleSheet } from '../../core/styles';
import { vqGameFamilyAccentStyle } from '../../domain/games/families';
import { vqDialogReplacement } from '../../page/focus';
import { m14FamilyLabel } from '../catalogue';
import { shownFamily } from '../picker/offered-games';
import { actionBar, actionNote, backAction, nextAction, stepper, stepTitle } from '../shared/parts';
import { gameName, optionsStep, t641PlayModeMarkup } from './choice-steps';
import { wizardGame } from './games';
import { refusal, settleWizard, standingRefusal, ui658ValidationReason } from './gates';
import { orderStep } from './order-step';
import { playersStep, ui653HydrateSetupOrder } from './players-step';
import { ui6523TeamSetupMarkup } from './sides/panel';
import { FORM_ID, inTeams, STEP, t65EffectiveMode, UI658_STEPS, ui657Ensure } from './state';
import css from './wizard.css?inline';

// Draws the setup form with all step panels at once and afterwards updates it in place. The stored
// setupStep decides which panel is visible, both at the first drawing and when showStoredStep
// turns the form. The action bar takes its state from one function in both cases, so a fresh form
// and a synced one agree. A refresh settles the wizard first, then redraws the order panel and
// finally the bar, because the later parts read what settling may have changed.
styleSheet('vq-setup-wizard', 'screens', css);

export const setupForm = (): HTMLElement | null => document.getElementById(FORM_ID);

/**
 * Steps count from 1 and the names from 0, hence the subtraction. The mode step has wording of its
 * own, shorter here than in stepName.
 */
const progressLabel = (step: number) => (step === STEP.mode ? 'FORMAT' : UI658_STEPS[step - 1]!);
const stepName = (step: number) => (step === STEP.mode ? 'MODE / FORMAT' : UI658_STEPS[step - 1]!);

/**
 * Completion here is only a matter of position: with step 3 shown, 1 and 2 are complete, 3 is
 * current, 4 and 5 read AVAILABLE.
 */
function head(shown: number): Markup {
  const steps = Object.values(STEP).map(step => ({
    label: progressLabel(step),
    current: step === shown,
    complete: step < shown,
    state: step > shown ? 'AVAILABLE' : undefined,
    marks: html`data-ui657-progress="${step}" aria-label="Step ${step} ${progressLabel(step)}"`,
  }));
  const title = shown === STEP.game ? 'SELECT A GAME' : `${gameName()} · ${progressLabel(shown)}`;
  return html`
    ${stepper('Game setup steps', steps, 'ui657-progress')}
    ${stepTitle(title, `${m14FamilyLabel(shownFamily())} · ${gameName()}`)}`;
}

/** What the action bar shows at a step. */
function actions(step: number) {
  const last = step === STEP.order;
  const { beforeStart } = wizardGame();
  // The step's own reason comes first, and the game's beforeStart problem is asked for only at the
  // last step. The final empty string absorbs the false or undefined that the middle part can
  // yield.
  const reason = ui658ValidationReason(step) || (last && beforeStart?.problem()) || '';
  // At the last step a refusal has the error line to itself.
  const refused = !last && refusal.step === step && standingRefusal();
  // Only a reason disables the button. A standing refusal replaces the status text but leaves the
  // button usable, so the same attempt can be repeated.
  return {
    last,
    off: reason !== '',
    status: refused || reason,
    back: step === STEP.game ? 'Back to menu' : '← BACK',
    backName: step === STEP.game ? 'Back to menu' : 'Back to previous step',
    start: beforeStart?.startLabel ?? 'START GAME',
  };
}

function bar(step: number): Markup {
  const { last, off, status, back, backName, start } = actions(step);
  // Next and Start are both in the markup at each step, one of them hidden, so that the sync can
  // swap them without rebuilding the bar.
  const startMarks = html`id="casual-start-button"${flag('hidden', !last)}${flag('disabled', last && off)}`;
  return actionBar(
    html`
      <div class="ui657-step-count">
        <span class="visually-hidden" data-ui658-step-name>${stepName(step)}</span>
        ${actionNote(status, 'is-reason', html`role="status" data-ui658-action-status`)}
      </div>
      ${backAction(back, html`data-ui657-back aria-label="${backName}"`)}
      ${nextAction('NEXT →', html`data-ui657-next${flag('hidden', last)}${flag('disabled', off)}`)}
      ${nextAction(start, startMarks, { type: 'submit' })}`,
    'ui657-wizard-footer ui661-fixed-action-bar',
  );
}

/** `library` is the first step. */
export function wizardForm(library: Markup): Markup {
  const shown = ui657Ensure().setupStep;
  const [family, teams] = [shownFamily(), inTeams()];
  // Exactly the shown panel carries the scroll-owner mark, and the rest are hidden; showStoredStep
  // has to keep the same pairing. The order panel must stay the last one, because the refresh
  // finds it by position.
  const panel = (step: number, content: MarkupPart) => html`
    <div class="ui657-step-panel step-flow-body" data-ui657-step="${step}"${step === STEP.mode && html` data-ui6529-role="mode-format"`} ${step === shown ? html`data-vq-scroll-owner="contained"` : 'hidden'}>${content}</div>`;
  return html`
    <form id="${FORM_ID}" class="setup-frame step-flow ui657-wizard-shell ui658-action-shell ui661-budget-shell t641-mode-${t65EffectiveMode()}" novalidate
      data-ui657-step="${shown}" data-ui657-enhanced="1" data-ui658-enhanced="1" data-vq-visual-system="m14g"
      data-vq-family="${family}" style="${trusted(vqGameFamilyAccentStyle(family))}">
      <header class="wizard-head">${head(shown)}</header>
      <div class="step-flow-body ui657-stage-body ui661-budget-body">
        ${panel(STEP.game, library)}
        ${panel(STEP.options, optionsStep())}
        ${panel(STEP.mode, t641PlayModeMarkup())}
        ${panel(STEP.players, [playersStep(teams), ui6523TeamSetupMarkup(!teams)])}
        ${panel(STEP.order, orderStep())}
      </div>
      ${bar(shown)}
    </form>`;
}

/** Brings the action bar and the error line up to date where they stand; `message` takes the status line. */
export function ui658SyncActionBar(message = ''): void {
  const form = setupForm();
  if (!form) return;
  const step = ui657Ensure().setupStep;
  const { last, off, status, back, backName } = actions(step);
  // The assertion relies on the form having been drawn whole: most of these parts come from bar(),
  // while the error line sits in the order panel and exists even when that panel is hidden.
  const part = (selector: string) => $(selector, form)!;
  setText(part('[data-ui658-step-name]'), stepName(step));
  // The message is not stored, so the next sync without one brings back the computed status.
  setText(part('[data-ui658-action-status]'), message || status);
  setText(part('[data-ui657-back]'), back);
  setText(part('#casual-error'), standingRefusal());
  setLabel(part('[data-ui657-back]'), 'aria-label', backName);
  Object.assign(part('[data-ui657-next]'), { hidden: last, disabled: off });
  Object.assign(part('#casual-start-button'), { hidden: !last, disabled: last && off });
}

/** Shows anew all that follows from the order, and leaves the rest of the form standing. */
export function ui653RefreshSetupOrder(): void {
  const form = setupForm();
  if (!form) return;
  // Settling comes before any drawing: it can change the player order, the switches and the stored
  // step that the following lines read.
  settleWizard();
  // Remembered before the order panel's content is replaced, since a focused button inside it
  // would be removed with the old markup.
  const focused = document.activeElement;
  ui653HydrateSetupOrder(form);
  $$('.ui657-step-panel', form).at(-1)!.innerHTML = String(orderStep());
  vqDialogReplacement(focused, form)?.focus({ preventScroll: true });
  ui658SyncActionBar();
}

/** Turns the form on screen to the stored step. */
export function showStoredStep(form: HTMLElement): void {
  // Must run before the step is read, as settling can move it back: a stored step 5 with no
  // individual player selected becomes 4.
  ui653RefreshSetupOrder();
  const step = ui657Ensure().setupStep;
  // When the step has not changed, heading focus and scroll position are left alone.
  if (form.dataset.ui657Step === String(step)) return;
  form.dataset.ui657Step = String(step);
  for (const panel of $$('.ui657-step-panel', form)) {
    panel.hidden = panel.dataset.ui657Step !== String(step);
    if (panel.hidden) panel.removeAttribute('data-vq-scroll-owner');
    else panel.dataset.vqScrollOwner = 'contained';
  }
  $('.wizard-head', form)!.innerHTML = String(head(step));
  // The heading was just replaced, so it is looked up afresh. Focus is kept from scrolling, and
  // the form's parent is then put at the top explicitly.
  $('.wizard-head h2', form)!.focus({ preventScroll: true });
  form.parentElement!.scrollTop = 0;
}
