/** The pad on which single darts are entered: the ring first, then the number. */
import { $$ } from '../core/dom';
import { esc, html, type Markup, trusted } from '../core/markup';
import { styleSheet } from '../core/styles';
import css from './dart-pad.css?inline';

styleSheet('vq-dart-pad', 'scorer', css);

const RINGS = [
  ['S', 'Single'],
  ['D', 'Double'],
  ['T', 'Treble'],
] as const;
const NUMBERS = Array.from({ length: 20 }, (_, index) => index + 1);

/** An attribute whose name belongs to the game that asks for the pad. */
const mark = (prefix: string, kind: string, value: string | number) =>
  trusted(`data-${prefix}-${kind}="${esc(value)}"`);

/** Marks the chosen ring on the pad that is shown. */
export function showRing(prefix: string, ring: string): void {
  for (const button of $$(`[data-${prefix}-ring]`)) {
    const chosen = button.getAttribute(`data-${prefix}-ring`) === ring;
    button.classList.toggle('active', chosen);
    button.setAttribute('aria-pressed', String(chosen));
  }
}

/** `prefix` names the game's own attributes: with `xdart` a number is `data-xdart-number`. */
export const renderDartPad = (prefix: string, ring = 'S', numbers = NUMBERS): Markup => html`
  <div class="dart-pad">
    <div class="dart-rings" role="group" aria-label="Ring">
      ${RINGS.map(
        ([key, label]) =>
          html`<button type="button" class="${key === ring && 'active'}" aria-pressed="${String(key === ring)}" ${mark(prefix, 'ring', key)}>${label}</button>`,
      )}
    </div>
    <div class="dart-numbers figure">
      ${numbers.map(number => html`<button type="button" ${mark(prefix, 'number', number)}>${number}</button>`)}
      ${['SB', 'DB'].map(bull => html`<button type="button" ${mark(prefix, 'special', bull)}>${bull}</button>`)}
    </div>
  </div>`;
