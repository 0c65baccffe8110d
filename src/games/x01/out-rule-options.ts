import { flag, html, type Markup } from '../../core/markup';

const CHOICES = [
  ['double', 'Double out'],
  ['straight', 'Straight out'],
  ['master', 'Master out · Double or treble'],
] as const;

/** The choices of a list in which the out rule is picked. */
export const x01OutOptions = (selected = 'double'): Markup =>
  html`${CHOICES.map(
    ([value, label]) => html`<option value="${value}"${flag('selected', value === selected)}>${label}</option>`,
  )}`;
