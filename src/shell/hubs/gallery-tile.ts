/** The way to the photo gallery, which is a page of its own: in the native screen, or else in a new window. */
import { buildSettings } from '../../core/build-settings';
import { onClick } from '../../core/controls';
import { html, type Markup } from '../../core/markup';
import { neighbour } from '../../core/neighbours';
import { device } from '../../core/storage';
import { styleSheet } from '../../core/styles';
import { onceOnly } from '../../page/second-tap';
import { toast } from '../../page/toast';
import { themePreference } from '../theme/preference';
import css from './gallery-tile.css?inline';

styleSheet('vq-home-gallery-style', 'screens', css);

/**
 * The method is optional on purpose: a native screen may lack it, so the click handler tests for
 * it before calling and otherwise falls back to the website.
 */
declare module '../../core/neighbours' {
  interface NativeBridge {
    openGallery?(
      language: string,
      theme: string,
      upload: boolean,
      league: string,
      season: string,
      origin: string,
    ): void;
  }
}

export const galleryTile = (): Markup => html`
  <button type="button" class="home-game-tile vq-home-gallery" data-vq-gallery="view" data-gallery-origin="home"
    aria-label="Gallery">
    <strong>Gallery</strong>
    <span>View and share photos</span>
  </button>`;

function galleryLanguage(): string {
  // A preference of 'system' is handed on as it is. Without that module, or with another
  // preference, the language of the page decides: 'zh-Hant' gives 'zh', while 'fr' or an empty
  // value gives 'en'.
  if (neighbour('VqLocalization')?.preference?.() === 'system') return 'system';
  return /^zh/i.test(document.documentElement.lang) ? 'zh' : 'en';
}

function handOver(language: string, theme: string): void {
  try {
    // For 'system' the key is removed rather than written, or an earlier explicit choice would
    // stay behind in the storage.
    if (language === 'system') device.removeItem('vq.language');
    else device.setItem('vq.language', language);
    device.setItem('vq.theme', theme);
  } catch {
    // With a full storage the gallery opens all the same, and follows the device.
  }
}

onceOnly.add('data-vq-gallery');
onClick('data-vq-gallery', (view, { dataset }, event) => {
  event.preventDefault();
  const [language, theme, upload] = [galleryLanguage(), themePreference(), view === 'upload'];
  const native = neighbour('VqNative');
  if (native?.openGallery) {
    // A control without an origin, or with an unfamiliar one, counts as coming from a league.
    const origin = dataset.galleryOrigin === 'home' ? 'home' : 'league';
    native.openGallery(language, theme, upload, dataset.leagueName ?? '', dataset.seasonKey ?? '', origin);
  } else if (buildSettings.websiteAddress) {
    // This comes before the window is opened, because the address carries only the upload mark,
    // neither language nor theme.
    handOver(language, theme);
    window.open(
      `${buildSettings.websiteAddress}/gallery.html${upload ? '#upload' : ''}`,
      '_blank',
      'noopener,noreferrer',
    );
  } else toast('The gallery needs the league’s website.', 'warn');
});
