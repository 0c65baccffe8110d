/** The rows of a dialog in which every player is put into one of two groups or teams. */
import { $$ } from '../../../core/dom';
import { html, type Markup, type MarkupPart, personName } from '../../../core/markup';
import { nameOf } from '../../../data/document';
import type { PlayerId } from '../../../data/records';
import { type Option, options } from '../../../page/kit';

interface More {
  /** The choices are called as somebody has named them. */
  names?: boolean;
  beside?: (id: PlayerId, place: number) => MarkupPart;
}

export function assignmentRows(
  players: readonly PlayerId[],
  choices: readonly Option[],
  chosenFor: (id: PlayerId, place: number) => string,
  { names = false, beside }: More = {},
): Markup {
  const row = (id: PlayerId, place: number) => html`
    <div class="assignment">
      <label>
        <strong>${personName(nameOf(id))}</strong>
        <select data-assign-player="${id}">${options(choices, chosenFor(id, place), { names })}</select>
      </label>
      ${beside?.(id, place)}
    </div>`;
  return html`<div class="row-list">${players.map(row)}</div>`;
}

/** In the order of the rows. */
export const assignedTo = (choice: string): PlayerId[] =>
  $$<HTMLSelectElement>('[data-assign-player]')
    .filter(select => select.value === choice)
    .map(select => select.dataset.assignPlayer!);
