/** Logos and the wordmarks that stand behind them. */
import { html, type Markup } from '../../core/markup';
import { inCurrentLanguage } from '../../core/neighbours';
import { styleSheet } from '../../core/styles';
import css from './brand.css?inline';
import { isBrandPicture } from './pictures';

styleSheet('vq-brand-style', 'base', css);

export const ui652BrandFallbackMarkup = (): Markup =>
  html`<span class="vq-brand-wordmark" data-vq-brand-fallback data-vq-no-translate><strong>VQ VANTOR LAB</strong></span>`;

const ui659BrandMarkup = (classes = '', marks?: Markup): Markup => html`
  <span class="vq-brand-wordmark ui659-wordmark ${classes}" role="img" aria-label="Vq Vantor Lab" ${marks}
    data-vq-brand-fallback data-vq-no-translate>
    <strong><span class="ui659-vq">VQ</span><span class="ui659-vantor">VANTOR LAB</span></strong>
  </span>`;

const ui660EmergencyFallbackMarkup = (): Markup =>
  ui659BrandMarkup('ui660-emergency-fallback', html`aria-hidden="true"`);

/** The box of the owner logo. Its picture is put in after the draw, by `ui660ApplyOwnerBranding`. */
export const ui660LogoMarkup = (classes = '', marks?: Markup): Markup => html`
  <span class="vq-brand-host ui660-logo-viewport ui661-proportional-logo ${classes}" ${marks}
    data-vq-brand-shell data-ui660-owner-logo-host="1" data-ui661-proportional-logo="1">
    ${ui660EmergencyFallbackMarkup()}
  </span>`;

/** Any logo. One of the application's own has the wordmark behind it. */
export function logoPicture(source: string, name: string, classes = ''): Markup {
  const alt = inCurrentLanguage(name);
  if (!isBrandPicture(source)) return html`<img class="${classes}" src="${source}" alt="${alt}">`;
  return html`
    <span class="vq-brand-host" data-vq-brand-shell>
      <img class="${classes}" src="${source}" alt="${alt}" data-vq-mandatory-brand="true">
      ${ui652BrandFallbackMarkup()}
    </span>`;
}
