import { html, type Markup } from '../core/markup';

/** Leads from any scorer to Home. */
export const vqScorerHomeButton = (): Markup => html`
  <button type="button" class="vq-scorer-home ui659-scorer-brand ui660-scorer-button" data-vq-scorer-home
    aria-label="Vq Vantor Lab Home" title="Vq Vantor Lab Home">
    <span class="vq-brand-wordmark ui659-wordmark ui659-scorer-wordmark" data-vq-brand-fallback data-vq-no-translate>
      <strong><span class="ui659-vq">VQ</span> <span class="ui659-vantor">VANTOR LAB</span></strong>
    </span>
  </button>`;
