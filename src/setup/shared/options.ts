/** Rows of choices, number grids, goals and fields, for every form that is drawn from a draft. */
import { onChange, onClick, onInput } from '../../core/controls';
import { $ } from '../../core/dom';
import { html, type Markup, type MarkupPart } from '../../core/markup';
import { setText } from '../../core/neighbours';
import { ops } from '../../core/operations';
import { styleSheet } from '../../core/styles';
import { choice, type Option } from '../../page/kit';
import css from './options.css?inline';

styleSheet('vq-option-controls', 'screens', css);

export type DraftEntry = { value: string } | { checked: boolean };

export interface DraftForm {
  /** Keeps what was entered in the control with this id. */
  write(controlId: string, entry: DraftEntry): void;
  /** After a tap, never while something is typed or slid. By default the page is drawn. */
  draw?(): void;
}

/** By the id of the form. A control writes to the form it stands in. */
export const draftForms: Record<string, DraftForm> = {};

const formOf = (control: HTMLElement) => draftForms[control.closest('form')?.getAttribute('id') ?? ''];

function choose(control: HTMLElement, controlId: string, value: string | number = ''): void {
  const form = formOf(control);
  if (!form) return;
  form.write(controlId, { value: String(value) });
  if (form.draw) form.draw();
  else ops.renderApp();
}

/** Holds the value of a row, a grid or a goal, for whoever reads or fills the form by ids. */
export const backingControl = (id: string, value: string | number): Markup =>
  html`<input type="hidden" ${draftField(id)} value="${value}">`;

/** For an input, a tick box or a list whose entries go into the draft as they are made, without a draw. */
export const draftField = (id: string): Markup => html`id="${id}" data-draft-field`;

/** A row, a grid or fields under their title. */
export const optionGroup = (title: string, controls: MarkupPart, kind = ''): Markup => html`
  <section class="choice-group ui659-option-block ${kind}" role="group" aria-label="${title}">
    <h3>${title}</h3>
    ${controls}
  </section>`;

function option([value, label]: Option, selected: unknown, marks: Markup, kind = ''): Markup {
  const chosen = String(value) === String(selected);
  return choice(label, chosen, marks, `${kind}${chosen ? ' active' : ''}`);
}

export const segmentedButtons = (
  controlId: string,
  choices: readonly Option[],
  selected: unknown,
  columns = choices.length,
): Markup => html`
  <div class="choices segmented" style="--columns:${columns}">
    ${choices.map(one => option(one, selected, html`data-option-control="${controlId}" data-option-value="${one[0]}"`))}
  </div>`;

/** The numbers of the board, from 20 down. */
export const BOARD_NUMBERS: readonly Option[] = Array.from({ length: 20 }, (_, index) => [20 - index, `${20 - index}`]);

export function v29TargetNumberGrid(controlId: string, selected: string | number = '20', withBull = true): Markup {
  const marks = (value: string | number) =>
    html`data-practice-grid-control="${controlId}" data-practice-grid-value="${value}"`;
  return html`
    <div class="choices number-grid">
      ${BOARD_NUMBERS.map(number => option(number, selected, marks(number[0])))}
      ${withBull && option(['Bull', 'Bull'], selected, marks('Bull'), 'bull')}
    </div>
    ${controlId !== 'practice-target' && backingControl(controlId, selected)}`;
}

const GOAL = { least: 5, most: 100, step: 5 };

/** The nearest goal that can be chosen. */
export const goalOf = (value: unknown): number =>
  Math.min(GOAL.most, Math.max(GOAL.least, Math.round((Number(value) || 0) / GOAL.step) * GOAL.step));

export function vqGoalWidget(targetId: string, value: unknown = 10, withTarget = false): Markup {
  const goal = goalOf(value);
  const { least, most, step } = GOAL;
  return html`
    <div class="goal-control" data-vq-goal-control data-goal-target="${targetId}" data-goal-min="${least}" data-goal-max="${most}" data-goal-step="${step}">
      <p><span>Goal points</span> <output>${goal}</output></p>
      <button type="button" data-goal-delta="-${step}" data-goal-of="${targetId}" aria-label="Decrease goal by 5">−5</button>
      <input type="range" min="${least}" max="${most}" step="${step}" value="${goal}" data-goal-slider="${targetId}" aria-label="Goal points">
      <button type="button" data-goal-delta="${step}" data-goal-of="${targetId}" aria-label="Increase goal by 5">+5</button>
      <small>5 minimum · 100 maximum</small>
      ${withTarget && backingControl(targetId, goal)}
    </div>`;
}

const widgetOf = (control: HTMLElement) => control.closest<HTMLElement>('[data-vq-goal-control]')!;

onClick('data-option-control', (id, button) => choose(button, id, button.dataset.optionValue));
onClick('data-practice-grid-control', (id, button) => choose(button, id, button.dataset.practiceGridValue));
onClick('data-goal-delta', (delta, button) => {
  const slider = $<HTMLInputElement>('[data-goal-slider]', widgetOf(button))!;
  choose(button, slider.dataset.goalSlider!, goalOf(Number(slider.value) + Number(delta)));
});
// A draw would take the slider from under the finger.
onInput('data-goal-slider', (id, slider) => {
  const value = String(goalOf((slider as HTMLInputElement).value));
  const target = document.getElementById(id) as HTMLInputElement | null;
  if (target) target.value = value;
  setText($('output', widgetOf(slider))!, value);
  formOf(slider)?.write(id, { value });
});

function keepEntry(_mark: string, control: HTMLElement): void {
  const { id, type, checked, value, validity } = control as HTMLInputElement;
  // Of "60-" a browser gives nothing, so the number before the sign stays.
  if (type === 'number' && validity.badInput) return;
  formOf(control)?.write(id, type === 'checkbox' ? { checked } : { value });
}
onInput('data-draft-field', keepEntry);
onChange('data-draft-field', keepEntry);
