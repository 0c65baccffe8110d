/** The header's tools: language, theme and the account link. */
import { onChange, onClick } from '../../src/core/controls';
import { $$ } from '../../src/core/dom';
import { flag, html, type Markup } from '../../src/core/markup';
import { neighbour } from '../../src/core/neighbours';
import { ACCOUNT_CHANGE } from '../../src/identity';
import { inLanguage, LANGUAGE_CHANGE, VqI18n } from './language';
import { chooseTheme, themeChoice } from './theme';

/**
 * English first, then Chinese, the order in which inLanguage takes them. The keys also end up on
 * the link as its data-account-state.
 */
const ACCOUNT_TEXTS = {
  unavailable: ['Sign in / Account', '登录 / 账户'],
  'signed-in': ['Signed in · My account', '已登录 · 我的账户'],
  'signed-out': ['Signed out · Sign in', '未登录 · 登录'],
} as const;

/**
 * The option is drawn without text; VqI18n.apply fills it in from its data-i18n key.
 */
const themeOption = (choice: string): Markup =>
  html`<option value="${choice}" data-i18n="theme.${choice}"${flag('selected', choice === themeChoice())}></option>`;

export const siteHeader = (): Markup => html`
  <header class="site-header">
    <div class="header-tools">
      <div class="language-switch">
        <button type="button" data-language="en">EN</button>
        <button type="button" data-language="zh">中文</button>
      </div>
      <label class="theme-switch">
        <span class="sr-only" data-i18n="theme.label"></span>
        <select id="site-theme">${['system', 'dark', 'light'].map(themeOption)}</select>
      </label>
      <a class="account-link" href="/player.html" data-vq-account-status data-i18n="nav.account"></a>
    </div>
  </header>`;

/**
 * A page without a session object is kept apart from one where nobody is signed in, since only the
 * latter can truthfully say "Signed out".
 */
function accountState(): keyof typeof ACCOUNT_TEXTS {
  const session = neighbour('VqWebsiteSession');
  if (!session) return 'unavailable';
  return session.isSignedIn() ? 'signed-in' : 'signed-out';
}

/**
 * The links are collected once, so the header must be in the document before this runs.
 */
export function startHeader(): void {
  const links = $$('[data-vq-account-status]');
  const showAccount = () => {
    const state = accountState();
    const [english, chinese] = ACCOUNT_TEXTS[state];
    for (const link of links) {
      // With the key left on, the next apply() would write the general 'nav.account' text over the
      // account's state.
      link.removeAttribute('data-i18n');
      link.setAttribute('aria-live', 'polite');
      link.dataset.accountState = state;
      link.textContent = inLanguage(english, chinese);
    }
  };
  showAccount();
  // Since apply() now passes these links by, a change of language has to redraw them here.
  for (const event of [ACCOUNT_CHANGE, LANGUAGE_CHANGE]) window.addEventListener(event, showAccount);
}

onClick('data-language', VqI18n.setLanguage);
onChange('#site-theme', (_value, chooser) => chooseTheme((chooser as HTMLSelectElement).value));
// Without the accounts object the click is left alone, and the link leads to its own address.
onClick('data-vq-account-status', (_value, _link, event) => {
  const accounts = neighbour('VqPlayerAccounts');
  if (!accounts) return;
  event.preventDefault();
  accounts.open();
});
