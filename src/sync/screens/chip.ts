/** The status in the header. The element is kept here, since a scorer takes it into a drawer that every draw replaces. */

import { $, $$ } from '../../core/dom';
import { onSetAside } from '../../core/memory';
import { setLabel, setText } from '../../core/neighbours';
import { isBoardDevice } from '../backend/session';
import { syncPlaces } from '../memory';
import { runtime } from '../runtime';
import { boardConnectionEnded, boardConnectionInfo } from '../venue/board-device';
import { statusDisplay } from './status';

let chip: HTMLButtonElement | null = null;
onSetAside(() => {
  const own = chip;
  chip = null;
  return () => {
    chip = own;
  };
});

function makeChip(): HTMLButtonElement {
  const button = Object.assign(document.createElement('button'), { id: 'vq-m2-status', type: 'button' });
  button.className = 'm22-sync-status';
  button.toggleAttribute('data-vq-sync-diagnostics');
  button.setAttribute('aria-haspopup', 'dialog');
  button.setAttribute('aria-controls', 'vq-readonly-sync-diagnostics');
  return button;
}

/** It stands in the header, and during play first in the scorer's drawer. */
export function placeChip(): void {
  const drawer = $('[data-m13b-shared-scorer-shell] .match-tools');
  const home = drawer ?? $('#app-header .brand') ?? document.body;
  if (!chip || chip.parentElement === home) return;
  chip.classList.toggle('m28-contained-sync', drawer !== null);
  if (drawer) drawer.prepend(chip);
  else home.append(chip);
}

export function startChip(): void {
  chip = makeChip();
  placeChip();
}

syncPlaces.renderStatus = () => {
  if (!chip) return;
  const { text, tone } = statusDisplay();
  const name = `Open sync diagnostics: ${text}`;
  if (chip.dataset.vqStatusTone !== tone) chip.dataset.vqStatusTone = tone;
  setLabel(chip, 'title', text);
  setLabel(chip, 'aria-label', name);
  setText(chip, text);
  if (!isBoardDevice()) return;
  const ended = boardConnectionEnded();
  const { status } = boardConnectionInfo();
  // The board's card then offers a new pairing in place of matches, or matches again.
  if (chip.dataset.ended !== String(ended)) {
    chip.dataset.ended = String(ended);
    runtime().claimStateChanged?.();
  }
  for (const line of $$('[data-vq35-connection], #vq35-board-status')) setText(line, status);
};
