/** The native side finds, verifies and installs updates. The page only asks it to look, and never during play. */
import { onClick } from '../core/controls';
import { $ } from '../core/dom';
import { html, type Markup } from '../core/markup';
import { currentLanguage, neighbour } from '../core/neighbours';
import { APP_VERSION } from '../core/version';
import { state } from '../data/document';
import { card } from '../page/kit';

declare module '../core/neighbours' {
  interface NativeBridge {
    checkForUpdates?(manual: boolean, language: string): unknown;
  }
}

const PLAYING = ['in-progress', 'in_progress'];
const GOLF_OVER = ['complete', 'completed', 'cancelled', 'abandoned'];
const ATTEMPT_EVERY = 1500;
const MOST_ATTEMPTS = 20;

const offered = () => typeof neighbour('VqNative')?.checkForUpdates === 'function';

function canInstall(): boolean {
  try {
    return !(
      document.hidden ||
      document.body.dataset.vqScrollOwner === 'scorer' ||
      state.nights.some(night => night.matches.some(match => PLAYING.includes(match.status))) ||
      state.golfGames.some(game => !GOLF_OVER.includes(game.status))
    );
  } catch {
    return false;
  }
}

function check(manual: unknown = true): void {
  try {
    neighbour('VqNative')?.checkForUpdates?.(Boolean(manual), currentLanguage());
  } catch {
    // What a check comes to is for the native side to tell; the button stays for another try.
  }
}

export const VqAppUpdates = Object.freeze({ canInstall, check });

/** The card chooses its language itself. */
const TEXTS = {
  en: {
    title: 'App updates',
    version: 'Installed version',
    note: 'Get verified updates from the Vq website. Install after finishing your games.',
    button: 'Check for updates',
  },
  zh: {
    title: '应用更新',
    version: '已安装版本',
    note: '从 Vq 网站下载已验证的更新。请在比赛结束后安装。',
    button: '检查更新',
  },
};

export function updateCard(): Markup | null {
  if (!offered()) return null;
  const language = currentLanguage().startsWith('zh') ? 'zh' : 'en';
  const { title, version, note, button } = TEXTS[language];
  return card(
    {
      title,
      note: `${version}: ${APP_VERSION}`,
      marks: html`id="vq-app-update-settings" data-language="${language}" data-vq-no-translate`,
    },
    html`
      <div class="section-head">
        <div><p class="note">${note}</p></div>
        <button type="button" class="primary" data-vq-check-update>${button}</button>
      </div>`,
  );
}

/** The rest of the page is translated in place, without a draw. */
function refreshUpdateCard(): void {
  const shown = $('#vq-app-update-settings');
  if (shown) shown.outerHTML = String(updateCard() ?? '');
}

export function startUpdateCheck(): void {
  new MutationObserver(refreshUpdateCard).observe(document.documentElement, { attributeFilter: ['lang'] });
  // One silent check a start, as soon as the bridge is there.
  let attempts = 0;
  const timer = setInterval(() => {
    attempts += 1;
    if (offered() || attempts === MOST_ATTEMPTS) clearInterval(timer);
    if (offered() && canInstall()) check(false);
  }, ATTEMPT_EVERY);
}

onClick('data-vq-check-update', () => check(true));
