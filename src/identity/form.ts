/** The controls of a view. A `name` is a field's id without the prefix, or an entry of the view's actions. */
import { html, type Markup, type MarkupPart } from '../core/markup';
import { field } from '../page/kit';
import { part } from './dialog';

const INPUT_MARKS = {
  text: html`autocomplete="off"`,
  email: html`autocomplete="email" autocapitalize="none" spellcheck="false"`,
  // A tablet at the venue is shared: it must not offer somebody's stored password.
  password: html`autocomplete="new-password"`,
  number: html`inputmode="numeric"`,
};

export const input = (
  label: string,
  name: string,
  type: keyof typeof INPUT_MARKS = 'text',
  value: unknown = '',
  marks?: Markup,
): Markup =>
  field(
    label,
    html`<input id="pa-${name}" type="${type}" value="${String(value ?? '')}" ${INPUT_MARKS[type]} ${marks}>`,
  );

/** For a code or a link, which no keyboard should correct. */
export const codeInput = (label: string, name: string): Markup =>
  input(label, name, 'text', '', html`autocapitalize="none" spellcheck="false"`);

export const select = (label: string, name: string, options: Markup, marks?: Markup): Markup =>
  field(label, html`<select id="pa-${name}" ${marks}>${options}</select>`);

/** What a field holds, trimmed. */
export const entered = (name: string): string => part(name).value.trim();

/** `value` tells the buttons of a list apart. */
export const button = (label: string, name: string, { value = '' as string | number, primary = false } = {}): Markup =>
  html`<button type="button" class="${primary && 'primary'}" value="${value}" data-pa-action="${name}">${label}</button>`;

/** The entry of a list that one of its buttons stands for. */
export const entryOf = <Entry>(list: readonly Entry[], control: HTMLElement): Entry =>
  list[Number((control as HTMLButtonElement).value)]!;

export const buttonBar = (...buttons: MarkupPart[]): Markup => html`<div class="button-row">${buttons}</div>`;

/** Its action runs on Enter, and on its `submit` button. */
export const form = (name: string, ...content: MarkupPart[]): Markup =>
  html`<form class="stack" data-pa-form="${name}" novalidate>${content}</form>`;

export const submit = (label: string, { primary = true } = {}): Markup =>
  html`<button type="submit" class="${primary && 'primary'}">${label}</button>`;

export const note = (text: MarkupPart): Markup => html`<p class="note">${text}</p>`;

export const joined = (parts: MarkupPart[], between = ' · '): Markup =>
  html`${parts.map((one, index) => [index > 0 && between, one])}`;

/** A list under its heading; `none` is said when it is empty. */
export const lines = (heading: string, rows: MarkupPart[], none = ''): Markup => html`
  <section>
    <h3>${heading}</h3>
    ${rows.length ? html`<ul class="pa-lines">${rows.map(row => html`<li>${row}</li>`)}</ul>` : note(none)}
  </section>`;
