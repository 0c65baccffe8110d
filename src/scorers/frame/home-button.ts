import { html, type Markup } from '../../core/markup';
import { ui660LogoMarkup } from '../../page/brand/markup';

/** Leads from any scorer to Home. */
export const vqScorerHomeButton = (): Markup => html`
  <button type="button" class="vq-scorer-home ui659-scorer-brand ui660-scorer-button" data-vq-scorer-home
    aria-label="Vq Vantor Lab Home" title="Vq Vantor Lab Home">
    ${ui660LogoMarkup('ui660-scorer-logo')}
  </button>`;
