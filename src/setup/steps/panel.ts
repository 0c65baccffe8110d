/** What the panels of the steps are made of. */
import { html, type Markup } from '../../core/markup';
import { setText } from '../../core/neighbours';
import type { Validation } from '../adapters';

/** What the step is about, for those who hear the page; for all others the title of the step says it. */
export const panelHead = (kicker: string, title: string, sentence?: string): Markup => html`
  <header class="visually-hidden"><p>${kicker}</p><h3>${title}</h3>${sentence && html`<p>${sentence}</p>`}</header>`;

const lineClass = (valid: boolean) => `m14-option-validation ${valid ? 'is-valid visually-hidden' : 'is-error'}`;

const lineText = ({ valid, errors }: Validation, allWell: string) => (valid ? allWell : (errors[0] ?? ''));

/** Says what is wrong. While all is well only those who hear the page are told. */
export const validationLine = (result: Validation, marks: Markup, allWell: string): Markup =>
  html`<p class="${lineClass(result.valid)}" role="status" ${marks}>${lineText(result, allWell)}</p>`;

/** The same line, brought up to date in place. */
export function updateValidationLine(line: HTMLElement | null, result: Validation, allWell: string): void {
  if (!line) return;
  line.className = lineClass(result.valid);
  setText(line, lineText(result, allWell));
}

export const counted = (count: number, one: string, more = `${one}S`): string => `${count} ${count === 1 ? one : more}`;
