/** The platform's own questions. Each calls the function that stands on `window` at that moment. */
import { inCurrentLanguage } from '../core/neighbours';

/** They are not in the page, where the localisation would find them. */
const worded = (text: string): string => text.split('\n').map(inCurrentLanguage).join('\n');

export const askToConfirm = (question: string): boolean => globalThis.confirm(worded(question));

/** The platform asks by itself before the page is left while something would be lost. */
export function askBeforeLeaving(wouldLose: () => boolean): void {
  window.addEventListener('beforeunload', event => {
    if (!wouldLose()) return;
    event.preventDefault();
    // Web views before Chromium 119 ask for this alone.
    event.returnValue = true;
  });
}

export const tell = (message: string): void => globalThis.alert(worded(message));
