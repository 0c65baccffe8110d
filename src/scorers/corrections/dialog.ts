/** The question before recorded play is taken back. */

import { onClick } from '../../core/controls';
import { html, type Markup, type MarkupPart } from '../../core/markup';
import { remembered } from '../../core/memory';
import { modal } from '../../page/dialog';

/**
 * The keys serve twice: they choose the words of the warning, and they are handed to the dialog as
 * its `correction` mark.
 */
const WARNINGS = {
  'previous-turn': {
    kind: 'ONE-TURN CORRECTION',
    text: 'The immediately previous completed turn will be reopened only if you confirm.',
  },
  'historical-edit': {
    kind: 'HISTORICAL CORRECTION',
    text: 'Later recorded play will be removed only if you confirm.',
  },
};

/**
 * There is one place for the answer to a question, shared by all that ask through
 * `m13cCorrectionModal`. Until the first question, confirming does nothing.
 */
const asking = remembered(() => ({ confirmed: (): unknown => false }));

/**
 * Shows the question and returns at once; the correction itself happens later, when the confirm
 * button calls `onConfirm`.
 */
export function m13cCorrectionModal(
  type: keyof typeof WARNINGS,
  title: string,
  lines: readonly MarkupPart[],
  confirmLabel = 'CONFIRM',
  onConfirm: () => unknown = () => false,
): void {
  // Set before the dialog is shown, so that its button finds the answer to this question and not
  // to an earlier one.
  asking.confirmed = onConfirm;
  const { kind, text } = WARNINGS[type];
  const content = html`
    <h2>${title}</h2>
    ${lines.map(line => html`<p>${line}</p>`)}
    <div class="notice warning">
      <strong>${kind}</strong>
      <p>${text}</p>
    </div>
    <div class="button-row">
      <button type="button" data-close-modal>CANCEL</button>
      <button type="button" class="danger" data-m13c-confirm>${confirmLabel}</button>
    </div>`;
  modal(content, { correction: type });
}

interface EarlierEntry {
  /** How many were recorded after it. */
  later: number;
  /** Which one it is, in words. */
  point: string;
  /** The attributes of the button that takes it back. */
  confirm: Markup;
}

/** Says what changing an earlier visit or dart takes with it. */
export function historicalEditModal(unit: 'visit' | 'dart', { later, point, confirm }: EarlierEntry): void {
  const entry = unit === 'visit' ? 'VISIT' : 'THROW';
  // With 1 later visit this reads "1 later recorded visit will also be removed."; with 3 it says
  // "3 later recorded visits". A count of 0 gives the other sentence.
  const consequence = later
    ? `${later} later recorded ${later === 1 ? unit : `${unit}s`} will also be removed.`
    : 'There is no later recorded play after this point.';
  const content = html`
    <h2>CHANGE AN EARLIER ${entry}?</h2>
    <div class="notice warning">
      <strong>HISTORICAL CORRECTION</strong>
      <p>This selected ${unit} will be rewound. ${consequence}</p>
      <p>Normal UNDO DART and PREVIOUS PLAYER do not reach this far back.</p>
      <div class="correction-point">
        <strong>SELECTED POINT</strong>
        <p>${point}</p>
      </div>
    </div>
    <div class="button-row">
      <button type="button" data-close-modal>CANCEL</button>
      <button type="button" class="danger" ${confirm}>CHANGE ${entry}</button>
    </div>`;
  modal(content, { correction: 'historical-edit' });
}

// The answer is read at the click, and its result is dropped. The dialog is not closed here: that
// is left to the callback, as `goBack` does it.
onClick('data-m13c-confirm', () => void asking.confirmed());
