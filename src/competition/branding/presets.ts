/** The accent presets as buttons. */
import { html, type Markup } from '../../core/markup';
import { A63_ACCENT_PRESETS } from '../../domain/accent/accent';
import { choice } from '../../page/kit';

export const swatch = (color: string): Markup => html`<span class="a63-swatch" style="--swatch:${color}"></span>`;

/**
 * `selected` is compared strictly with the preset ids, so null or an unknown id marks no button.
 * `attribute` names the control that each button carries with its preset id, which lets another
 * caller attach its own click handler.
 */
export const a63PresetButtons = (selected: unknown, attribute = 'data-a63-global-preset'): Markup => html`
  <div class="a63-preset-grid" role="group" aria-label="Accent Colour">
    ${Object.values(A63_ACCENT_PRESETS).map(({ id, label, base }) =>
      choice(
        html`${swatch(base)}<span>${label}</span>`,
        id === selected,
        html`${attribute}="${id}"`,
        id === selected ? 'a63-preset selected' : 'a63-preset',
      ),
    )}
  </div>`;
