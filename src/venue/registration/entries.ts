/** The ways into the join dialog: from the head of a page, and from the dialogs of the host's account. */
import { $ } from '../../core/dom';
import { html, type MarkupPart } from '../../core/markup';
import { state } from '../../data/document';
import { activeNight } from '../../domain/open-play';
import { PICTURES } from '../../page/pictures/pictures';
import { syncPlaces } from '../../sync/memory';
import { sync } from '../client';

const onlyScores = () => Boolean(sync()?.isBoardDevice?.());

syncPlaces.joinSection = () =>
  !onlyScores() &&
  html`
    <section class="notice stack">
      <h3>Join a League Night</h3>
      <p class="note">Use the host’s quick code or QR. No account required.</p>
      <button type="button" data-m31-join>JOIN LEAGUE NIGHT</button>
    </section>`;

function mayScan(): boolean {
  const inEvent = state.ui.page === 'current' && activeNight()?.mode !== 'casual';
  return !onlyScores() && !inEvent && !document.body.classList.contains('v25-match-scorer');
}

const scanButton = (): MarkupPart =>
  mayScan() &&
  html`<button type="button" class="m31-entry" data-m31-join>${PICTURES.code}<span>Scan a match / registration</span></button>`;

syncPlaces.scanButton = scanButton;

/** After every draw. */
export function m31Decorate(): void {
  // A heading that is there for screen readers only has no room for a button.
  const head = $('#main .page-title:not(.visually-hidden *)');
  if (head && !$('.m31-entry', head)) head.insertAdjacentHTML('beforeend', String(html`${scanButton()}`));
}
