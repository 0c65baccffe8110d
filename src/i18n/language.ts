/** Which language this device wants. The choice is the device's own, and never enters the document. */
import { device } from '../core/storage';

export const EN = 'en';
export const ZH = 'zh-CN';
export type Language = typeof EN | typeof ZH;
const KEY = 'vq.ui.language';

/** What the native side last reported. */
let deviceLanguage = '';
export const setDeviceLanguage = (language: string): void => {
  deviceLanguage = language;
};

/** A choice that a full or denied storage did not take holds until the page is closed. */
let unstored: Language | null = null;

function stored(): string | null {
  try {
    return device.getItem(KEY);
  } catch {
    return null;
  }
}

export function preference(): Language | 'system' {
  const chosen = unstored ?? stored();
  return chosen === EN || chosen === ZH ? chosen : 'system';
}

export function current(): Language {
  const chosen = preference();
  if (chosen !== 'system') return chosen;
  const locale = deviceLanguage || navigator.language || navigator.languages?.[0] || EN;
  return /^zh(?:[-_]|$)/i.test(locale) ? ZH : EN;
}

export function storeChoice(language: Language): void {
  try {
    device.setItem(KEY, language);
    unstored = null;
  } catch {
    unstored = language;
  }
}
