/** What the pages of this room share. */
import { onChange } from '../core/controls';
import { html, type Markup, type MarkupPart } from '../core/markup';
import { styleSheet } from '../core/styles';
import { showChoice } from '../data/choices';
import { state } from '../data/document';
import type { UiState } from '../data/records';
import { field, type Option, options } from '../page/kit';
import css from './stats.css?inline';

styleSheet('vq-stats-style', 'screens', css);

export const chooser = (id: string, label: string, choices: MarkupPart): Markup =>
  field(label, html`<select id="${id}">${choices}</select>`);

/** Of choosers, by their ids: what each choice changes in `ui`. */
export function wireChoosers(choosers: Record<string, (value: string) => Partial<UiState>>): void {
  for (const [id, choice] of Object.entries(choosers)) {
    onChange(`#${id}`, (_value, select) => showChoice(choice((select as HTMLSelectElement).value)));
  }
}

/** The whole roster, with its guests and those who are archived. */
export const playerOptions = (selected: unknown): Markup =>
  options(
    state.players.map(({ id, displayName }): Option => [id, displayName]),
    selected,
    { names: true },
  );

export interface ValueFormat {
  decimals?: number;
  suffix?: string;
}

/** A large number, and its unit in small. */
export const bigFigure = (value: number, { decimals = 0, suffix }: ValueFormat = {}): Markup =>
  html`<span class="big-figure figure">${value.toFixed(decimals)}${suffix && html`<small>${suffix}</small>`}</span>`;
