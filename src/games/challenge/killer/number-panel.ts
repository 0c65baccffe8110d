/** The numbers of a game of Killer that is being set up: one field for each player or side, kept in `ui`. */
import { onInput } from '../../../core/controls';
import { $, $$ } from '../../../core/dom';
import { isRecord } from '../../../core/json';
import { html, type Markup, personName } from '../../../core/markup';
import { setText } from '../../../core/neighbours';
import { styleSheet } from '../../../core/styles';
import { nameOf, state } from '../../../data/document';
import { saveSoon } from '../../../data/save';
import { onBoard } from '../../../domain/games/killer';
import { randomNumbers } from '../../../domain/games/random-numbers';
import { card, listRow } from '../../../page/kit';
import { ui661SelectedPlayerIds } from '../../../setup/wizard/pick';
import { hfRosters, teamName } from '../../../setup/wizard/sides/rosters';
import css from './number-panel.css?inline';
import { rowDetail } from './screen';

styleSheet('vq-killer-numbers', 'screens', css);

declare module '../../../data/records' {
  interface UiState {
    /** By the key of a row. */
    v6536KillerAssignments?: Record<string, number> | null;
  }
}

export interface KillerRow {
  key: string;
  label: string;
  detail: string;
}

const sideKey = (place: number) => `team-${place}`;

const sideRows = (): KillerRow[] =>
  hfRosters()
    .map((members, side) => ({ members, name: teamName(side) }))
    .filter(({ members }) => members.length)
    .map(({ members, name }, place) => ({
      key: sideKey(place),
      label: name || `Team ${place + 1}`,
      detail: rowDetail(members),
    }));

/** The two sides, or the players in throwing order. */
export const v6536KillerRows = (teams: boolean): KillerRow[] =>
  teams ? sideRows() : ui661SelectedPlayerIds().map(id => ({ key: id, label: nameOf(id), detail: rowDetail() }));

const assigned = (): Record<string, number> =>
  isRecord(state.ui.v6536KillerAssignments) ? state.ui.v6536KillerAssignments : {};

/** Gives every row without a number of the board one that is free. What was typed stays, repeats too. */
export function v6536EnsureKillerMap(rows: readonly KillerRow[]): Record<string, number> {
  const kept = rows.map(({ key }) => assigned()[key] ?? 0);
  const free = randomNumbers(20).filter(number => !kept.includes(number));
  const numbers = kept.map(number => (onBoard(number) ? number : (free.pop() ?? 0)));
  state.ui.v6536KillerAssignments = Object.fromEntries(rows.map(({ key }, place) => [key, numbers[place]!]));
  return state.ui.v6536KillerAssignments;
}

/** Two sides that change places keep their numbers. */
export function swapKillerSides(): void {
  const [first, second] = [sideKey(0), sideKey(1)];
  state.ui.v6536KillerAssignments = { [first]: assigned()[second] ?? 0, [second]: assigned()[first] ?? 0 };
}

/** For when another game is chosen. */
export function forgetKillerNumbers(): void {
  if (state.ui.v6536KillerAssignments) state.ui.v6536KillerAssignments = null;
}

/** Whether the game can start with the numbers of these rows, and the options that hand them to the start. */
export function killerNumberChoice(rows: readonly Pick<KillerRow, 'key'>[]) {
  const numbers = rows.map(({ key }) => assigned()[key] ?? 0);
  const bad = numbers.map(number => !onBoard(number) || numbers.indexOf(number) !== numbers.lastIndexOf(number));
  return {
    valid: rows.length > 1 && !bad.includes(true),
    bad,
    options: { killerNumberMode: 'manual', killerManualNumbers: numbers.join(', ') },
  };
}

export const NUMBERS_WRONG = 'Use unique numbers from 1 to 20.';
const statusText = (valid: boolean) => (valid ? 'Numbers confirmed · ready to start.' : NUMBERS_WRONG);

/** Empty without rows. */
export function v6536KillerPanel(rows: readonly KillerRow[], teams = false): Markup {
  if (!rows.length) return html``;
  const numbers = v6536EnsureKillerMap(rows);
  const { valid, bad } = killerNumberChoice(rows);
  const row = ({ key, label, detail }: KillerRow, place: number) =>
    listRow({
      title: personName(label),
      note: detail,
      trail: html`<input type="number" inputmode="numeric" min="1" max="20" step="1" value="${numbers[key] || ''}"
        aria-label="Killer number for ${label}" aria-invalid="${String(bad[place])}" data-killer-number="${key}">`,
    });
  return card(
    {
      kind: 'killer-numbers',
      title: 'KILLER NUMBER ASSIGNMENT',
      note: `Confirm one unique board number for every ${teams ? 'Side' : 'Player'} before START KILLER.`,
    },
    html`
      <div class="card-grid">${rows.map(row)}</div>
      <p class="killer-status ${!valid && 'bad'}" role="status">${statusText(valid)}</p>`,
  );
}

/** The form that shows the panel lets its START follow the numbers. */
export const killerPanelSteps = { changed: (_valid: boolean): void => {} };

// Nothing is drawn anew, so the field keeps the caret.
onInput('data-killer-number', (key, field) => {
  state.ui.v6536KillerAssignments = { ...assigned(), [key]: Number((field as HTMLInputElement).value) };
  saveSoon();
  const panel = field.closest('.killer-numbers')!;
  const fields = $$('[data-killer-number]', panel);
  const { valid, bad } = killerNumberChoice(fields.map(other => ({ key: other.dataset.killerNumber! })));
  for (const [place, other] of fields.entries()) other.setAttribute('aria-invalid', String(bad[place]));
  const status = $('.killer-status', panel)!;
  status.classList.toggle('bad', !valid);
  setText(status, statusText(valid));
  killerPanelSteps.changed(valid);
});
