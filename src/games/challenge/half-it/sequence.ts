/** A sequence that is being built, in the setup or on the form of a stage: its edits, and its list. */
import { byData } from '../../../core/dom';
import { flag, html, type Markup, trusted } from '../../../core/markup';
import { styleSheet } from '../../../core/styles';
import { MOST_POINTS, MOST_TARGETS, v45HalfToken } from '../../../domain/games/half-it';
import css from './sequence.css?inline';
import { v45HalfLabel } from './tokens';

styleSheet('vq-half-it-sequence', 'screens', css);

const STEPS: Record<string, number> = { up: -1, down: 1 };

/** A new sequence. What cannot be done leaves it as it was. */
export function m15dR6HalfMutate(sequence: readonly string[], action: string, index = -1, value?: unknown): string[] {
  if (action === 'clear') return [];
  if (action === 'remove') return sequence.filter((_token, place) => place !== index);
  const next = [...sequence];
  if (action === 'add') {
    const token = next.length < MOST_TARGETS && v45HalfToken(value);
    return token ? [...next, token] : next;
  }
  const other = index + (STEPS[action] ?? 0);
  if (index in next && other in next) [next[index], next[other]] = [next[other]!, next[index]!];
  return next;
}

/** The token for a typed total; null unless that is a whole number from 1 to 180. */
export function requiredScore(typed: string): string | null {
  const total = Number(typed);
  return Number.isInteger(total) && total >= 1 && total <= MOST_POINTS ? `Score:${total}` : null;
}

export const ROW_ACTIONS = ['up', 'down', 'remove'] as const;

/** `prefix` names the buttons: with `data-half` the one that removes a row is `data-half-remove`. */
export function sequenceRows(sequence: readonly string[], prefix: string): Markup[] {
  return sequence.map((token, index) => {
    const place = index + 1;
    const button = (action: string, sign: string, name: string, disabled = false) =>
      html`<button type="button" ${trusted(`${prefix}-${action}`)}="${index}" aria-label="${name}"${flag('disabled', disabled)}>${sign}</button>`;
    return html`
      <li class="v45-half-row">
        <span class="half-place figure">${place}</span>
        <strong>${v45HalfLabel(token)}</strong>
        ${button('up', '↑', `Move ${place} up`, index === 0)}
        ${button('down', '↓', `Move ${place} down`, place === sequence.length)}
        ${button('remove', '×', `Remove ${place}`)}
      </li>`;
  });
}

/** After a redraw: the focus goes with a rule that has moved, and stays in the list when one is removed. */
export function followRow(root: ParentNode, prefix: string, action: string, index: number): void {
  const place = index + (STEPS[action] ?? 0);
  const button = (name: string, at = place) => byData(`${prefix}-${name}`, String(at), root);
  const candidates = [button(action), button('up'), button('down'), button('remove', place - 1)];
  candidates.find(candidate => candidate && !candidate.matches(':disabled'))?.focus();
}

/** The list keeps its size and scrolls by itself, so that the buttons which add to it stay under the finger. */
export function showLastRow(root: ParentNode): void {
  const list = root.querySelector('.half-sequence');
  if (list) list.scrollTop = list.scrollHeight;
}
