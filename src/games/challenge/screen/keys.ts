/** What the pads are made of. */
import { html, type Markup, type MarkupPart } from '../../../core/markup';
import { styleSheet } from '../../../core/styles';
import css from './keys.css?inline';

styleSheet('vq-challenge-keys', 'scorer', css);

export const keyFace = (label: string, detail?: string | number): Markup =>
  html`<strong>${label}</strong>${detail !== undefined && html` <small>${detail}</small>`}`;

/** A key that records one dart. */
export const v45HitButton = (
  ring: string,
  number: string | number,
  label: string,
  detail?: string | number,
  kind = `ring-${ring}`,
): Markup =>
  html`<button type="button" class="hit-key ${kind}" data-v45-challenge-hit="${ring}|${number}">${keyFace(label, detail)}</button>`;

/** How the keys stand: up to three large ones, one for each number, or one for each segment of the board. */
export const padOf = (size: 'few' | 'many' | 'board', keys: MarkupPart): Markup =>
  html`<div class="hit-pad ${size}">${keys}</div>`;
