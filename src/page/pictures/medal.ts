/** Gold, silver and bronze. A `data-metal` gives all that stands in it the colour `--metal`. */
import { html, type Markup } from '../../core/markup';
import { styleSheet } from '../../core/styles';
import css from './medal.css?inline';

styleSheet('vq-medal-style', 'base', css);

const PODIUM = ['gold', 'silver', 'bronze'];

/** A place in a table, counted from 1. */
export function placeMedal(place: number): Markup {
  const metal = PODIUM[place - 1];
  return html`<span class="place figure" ${metal && html`data-metal="${metal}"`}>${place}</span>`;
}
