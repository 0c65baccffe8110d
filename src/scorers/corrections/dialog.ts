/** The question before recorded play is taken back. */
import { onClick } from '../../core/controls';
import { html, type MarkupPart } from '../../core/markup';
import { modal } from '../../page/dialog';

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

let confirmed = (): unknown => false;

export function m13cCorrectionModal(
  type: keyof typeof WARNINGS,
  title: string,
  lines: readonly MarkupPart[],
  confirmLabel = 'CONFIRM',
  onConfirm: () => unknown = () => false,
): void {
  confirmed = onConfirm;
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

onClick('data-m13c-confirm', () => void confirmed());
