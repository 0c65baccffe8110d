/** No picture is ever shown broken: a brand picture gives way to its wordmark, and any other is hidden. */

import { $, $$ } from '../../core/dom';
import { html } from '../../core/markup';
import { rememberedList } from '../../core/memory';
import { ui652BrandFallbackMarkup, ui660LogoMarkup } from './markup';
import { isBrandPicture, UI661_DISPLAY_LOGO, VQ_MARK } from './pictures';

const FALLBACK = ':scope > [data-vq-brand-fallback]';

export interface BrandHost {
  host: HTMLElement;
  img: HTMLImageElement;
  fallback: HTMLElement;
  ready(): void;
  failed(): void;
}

/**
 * The element that holds a brand picture and its wordmark. A picture that was drawn bare gets both. One that has
 * finished loading is judged at once; until then it is neither ready nor failed.
 */
export function ui652BrandHost(img: HTMLImageElement | null): BrandHost | null {
  const host = img?.closest<HTMLElement>('[data-vq-brand-shell]') ?? img?.parentElement;
  if (!img || !host) return null;
  if (img.getAttribute('alt') !== '') img.alt = '';
  if (!$(FALLBACK, host)) {
    host.classList.add('vq-brand-host');
    img.dataset.vqMandatoryBrand = 'true';
    img.insertAdjacentHTML('afterend', String(ui652BrandFallbackMarkup()));
  }
  const fallback = $(FALLBACK, host) ?? (img.nextElementSibling as HTMLElement);
  const show = (loaded: boolean) => () => {
    host.classList.toggle('vq-brand-ready', loaded);
    host.classList.toggle('vq-brand-failed', !loaded);
    if (!host.hasAttribute('data-ui660-owner-logo-host')) return;
    host.classList.toggle('ui660-logo-failed', !loaded);
    fallback.setAttribute('aria-hidden', String(loaded));
  };
  if (img.complete) show(img.naturalWidth > 0)();
  return { host, img, fallback, ready: show(true), failed: show(false) };
}

/** A scorer is drawn anew at every visit; a picture that is kept is neither decoded again nor missing meanwhile. */
const ownerPictures = rememberedList<HTMLImageElement>();

function freeOwnerPicture(): HTMLImageElement {
  const free = ownerPictures.findLast(img => !img.isConnected);
  if (free) return free;
  const img = Object.assign(new Image(), { alt: '', decoding: 'sync', loading: 'eager', src: UI661_DISPLAY_LOGO });
  img.className = 'ui660-owner-logo ui661-owner-logo';
  img.dataset.vqMandatoryBrand = 'true';
  img.setAttribute('aria-hidden', 'true');
  ownerPictures.push(img);
  return img;
}

/** After a draw: every box of the owner logo gets its picture, and what has loaded already is shown at once. */
export function ui660ApplyOwnerBranding(): void {
  for (const host of $$('[data-vq-brand-shell]:not(.vq-brand-ready, .vq-brand-failed)')) {
    if (!$('img', host) && host.hasAttribute('data-ui660-owner-logo-host')) host.prepend(freeOwnerPicture());
    ui652BrandHost($<HTMLImageElement>('img', host));
  }
}

function hearPicture({ type, target: img }: Event): void {
  if (!(img instanceof HTMLImageElement)) return;
  if (img.dataset.vqMandatoryBrand || isBrandPicture(img.getAttribute('src'))) {
    ui652BrandHost(img)?.[type === 'load' ? 'ready' : 'failed']();
    return;
  }
  img.classList.toggle('optional-image-failed', type === 'error');
  if (type === 'error') img.alt = '';
}

export function startBranding(): void {
  document.addEventListener('load', hearPicture, true);
  document.addEventListener('error', hearPicture, true);
  $<HTMLLinkElement>('link[rel="icon"]')!.href = VQ_MARK;
  drawHeaderLogo();
}

export function drawHeaderLogo(): void {
  $('#vq-header-home')!.innerHTML = String(
    ui660LogoMarkup(
      'vq-brand-safe vq-brand-header ui659-brand-lockup ui660-owner-logo-host',
      html`role="img" aria-label="Vq Vantor Lab"`,
    ),
  );
  ui660ApplyOwnerBranding();
  $('#vq-header-home img')!.id = 'brand-lockup';
}
