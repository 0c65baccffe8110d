/** Where a visit is typed, or its darts are entered one by one. */
import { html, type Markup } from '../../../core/markup';
import type { MatchRecord } from '../../../data/records';
import { renderDartPad } from '../../../scorers/dart-pad';
import { x01Engine } from '../engine';
import { v25EntryMode, v25PrimaryQuickScores } from './keypad';

/**
 * This is the order of the buttons in the markup, with 0 last. The wide layout does not reorder
 * them; it gets each key's place from the style that `wideRows` writes.
 */
const DIGITS = [7, 8, 9, 4, 5, 6, 1, 2, 3, 0];
/** On a wide screen the keys stand in two rows: 1 to 5, then 6 to 0. */
const wideRows = (digit: number) => {
  // Adding 9 modulo 10 moves 1 to place 0 and 0 to place 9, so that zero follows nine. Key 7 gets
  // (7 + 9) % 10 = 6, which is row 2, column 2; key 0 gets 9, which is row 2, column 5.
  const place = (digit + 9) % 10;
  return `--row: ${place < 5 ? 1 : 2}; --column: ${(place % 5) + 1}`;
};

/**
 * The buttons say what they stand for through data attributes alone, and drawing them changes no
 * input. The entry mode alters just the hidden heading: digits and quick scores are the same
 * whether a thrown or a remaining score is typed.
 */
export const m1X01VisitInput = (match: MatchRecord): Markup => html`
  <section class="m1-visit-input" aria-label="Main scoring input">
    <header class="visually-hidden">
      <h3>SCORING</h3>
      <span>${v25EntryMode(match) === 'remaining' ? 'REMAINING SCORE MODE' : 'SCORE THROWN MODE'}</span>
    </header>
    <div class="m1-quick figure" role="group" aria-label="Quick scores">
      ${v25PrimaryQuickScores().map(score => html`<button type="button" data-v25-quick="${score}">${score}</button>`)}
    </div>
    <div class="m1-keypad figure" role="group" aria-label="Numeric keypad">
      ${DIGITS.map(digit => html`<button type="button" data-v25-key="${digit}" style="${wideRows(digit)}">${digit}</button>`)}
      <button type="button" class="m1-backspace" data-v25-back aria-label="Delete last input digit">
        <span aria-hidden="true">⌫</span> <small>BACKSPACE</small>
      </button>
    </div>
  </section>`;

/**
 * The engine is taken apart without a check, so the match must have one before this is drawn. The
 * count of darts out of three is in the visually hidden header; `m12CurrentVisit` shows it on
 * screen.
 */
export function m1X01DartInput(match: MatchRecord): Markup {
  const { currentDarts, ring } = x01Engine(match);
  return html`
    <section class="m1-dart-input" aria-label="Dart scoring input">
      <header class="visually-hidden">
        <h3>DART INPUT</h3>
        <span class="figure">${currentDarts.length}/3</span>
      </header>
      ${renderDartPad('xdart', ring)}
      <button type="button" class="m1-miss" data-xdart-miss>MISS</button>
    </section>`;
}
