/** The page's language. It has nothing to do with the application's translation, which never runs here. */
import { $$, announce } from '../../src/core/dom';
import { siteDictionary } from '../copy/site';
import { keepChoice, storedChoice } from './choices';

export const LANGUAGE_CHANGE = 'vq-language-change';

let language = 'en';

/**
 * A stored 'en' or 'zh' wins; anything else counts as no choice. One Chinese entry anywhere in the
 * device's list is then enough, so ['en-GB', 'zh-CN'] gives 'zh'.
 */
export function languageFor(stored: string, deviceLanguages: readonly string[]): string {
  if (stored === 'en' || stored === 'zh') return stored;
  return deviceLanguages.some(entry => /^zh(-|$)/i.test(entry)) ? 'zh' : 'en';
}

export const inLanguage = (english: string, chinese: string): string => (language === 'zh' ? chinese : english);

/**
 * An unknown key, or an empty translation, comes back as the key itself. The own-property check
 * keeps a key such as 'toString' from finding an inherited member.
 */
const t = (key: string): string => (Object.hasOwn(siteDictionary, key) && inLanguage(...siteDictionary[key]!)) || key;

/**
 * The root limits only the data-i18n elements; the document's language, the theme chooser's label
 * and the language buttons are brought up to date on every call.
 */
function apply(root: ParentNode = document): void {
  document.documentElement.lang = inLanguage('en', 'zh-CN');
  for (const element of $$('[data-i18n]', root)) {
    const { i18n, i18nAttr } = element.dataset;
    if (i18nAttr) element.setAttribute(i18nAttr, t(i18n!));
    else element.textContent = t(i18n!);
  }
  document.querySelector('.theme-switch select')?.setAttribute('aria-label', t('theme.label'));
  for (const button of $$('[data-language]')) {
    button.setAttribute('aria-pressed', String(button.dataset.language === language));
  }
}

/**
 * The variable is set first because apply() and the listeners read it, and the announcement comes
 * last so that they find the page already translated.
 */
function setLanguage(chosen: string): void {
  language = chosen;
  keepChoice('vq.language', chosen);
  apply();
  announce(LANGUAGE_CHANGE);
}

export const VqI18n = {
  t,
  // A getter, because a plain property would stay at the value from when this object was made.
  get language() {
    return language;
  },
  apply,
  setLanguage,
};

export function startLanguage(): void {
  const { languages, language: preferred } = navigator;
  language = languageFor(storedChoice('vq.language'), languages?.length ? languages : [preferred ?? 'en']);
  apply();
}
