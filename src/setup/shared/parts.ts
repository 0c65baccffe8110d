/** What everything that is set up step by step is framed by: stepper, title, and the bar with the next action. */
import { html, type Markup, type MarkupPart } from '../../core/markup';
import { styleSheet } from '../../core/styles';
import { badge } from '../../page/kit';
import css from './parts.css?inline';

styleSheet('vq-step-flow', 'screens', css);

export interface Step {
  label: MarkupPart;
  current: boolean;
  complete: boolean;
  /** What its handler is found by, and `disabled` while it cannot be visited. Without marks a step is not tapped. */
  marks?: Markup;
  /** The word under the label; by default it follows from `current` and `complete`. */
  state?: string;
}

function step({ label, current, complete, marks, state }: Step, index: number): Markup {
  const looks = html`class="m14-step${complete && ' is-complete complete'}${current && ' active'}"${current && html` aria-current="step"`}`;
  const content = html`
    <span class="m14-step-number">${complete ? '✓' : index + 1}</span>
    <span class="m14-step-label">${label}</span>
    <span class="m14-step-state">${state ?? (current ? 'CURRENT' : complete && 'COMPLETE')}</span>`;
  return marks
    ? html`<button type="button" ${looks} ${marks}>${content}</button>`
    : html`<div ${looks}>${content}</div>`;
}

export const stepper = (label: string, steps: readonly Step[], kind = ''): Markup => html`
  <nav class="m14-stepper ${kind}" aria-label="${label}">${steps.map(step)}</nav>`;

export const stepTitle = (title: MarkupPart, aside?: MarkupPart): Markup => html`
  <div class="m14-step-head">
    <h2 tabindex="-1">${title}</h2>
    ${aside && badge(aside)}
  </div>`;

/** `kind` is `is-reason` for a line that says why the next action is off: no screen is too small for that. */
export const actionNote = (text: MarkupPart, kind = '', marks?: Markup): Markup =>
  html`<p class="m14-action-note ${kind}" ${marks}>${text}</p>`;

export const backAction = (label: string, marks: Markup): Markup =>
  html`<button type="button" class="m14-back" ${marks}>${label}</button>`;

export const nextAction = (label: string, marks: Markup, { type = 'button', kind = '' } = {}): Markup =>
  html`<button type="${type}" class="m14-next ${kind}" ${marks}>${label}</button>`;

/**
 * Holds a note, the way back and the next action. On a page it is the last child of an element with the classes
 * `setup-frame step-flow`, and sticks to the foot of the screen; the child `step-flow-body` takes the room left.
 */
export const actionBar = (actions: MarkupPart, kind = ''): Markup =>
  html`<footer class="m14-actions ${kind}">${actions}</footer>`;
