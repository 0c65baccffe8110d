/** The page's `localStorage` leads every other script through the same door as the application. */
import { device, holdPlatformStorage, store } from '../core/storage';
import { hasCompactForms } from '../data/compact/forms';
import { deviceTexts } from '../data/gateway';
import { isRosterJournalKey } from '../data/keys';
import { currentWorkspace } from '../data/workspace';
import { publishFixed } from './window';

/**
 * The two large documents are read and written as plain text. A storage takes any property set on it for an item, so
 * the operations stand on a prototype between it and `Storage.prototype`, which stays the platform's.
 */
export function routeLocalStorage(): void {
  const platform = holdPlatformStorage();
  if (!platform) return;
  const routed = {
    getItem(key: string): string | null {
      if (hasCompactForms(key) || isRosterJournalKey(key)) return deviceTexts.getItem(String(key));
      return Storage.prototype.getItem.call(platform, key);
    },
    setItem(key: string, value: string): void {
      if (hasCompactForms(key)) deviceTexts.setItem(String(key), value);
      else device.setItem(String(key), String(value));
    },
    // What waits to be saved must not bring a removed document back.
    removeItem: (key: string) => deviceTexts.removeItem(String(key)),
    clear: deviceTexts.clear,
  };
  Object.setPrototypeOf(platform, Object.setPrototypeOf(routed, Storage.prototype));
}

/** Inside a workspace no script sees any keys but the workspace's own. */
export function confineLocalStorage(): void {
  if (currentWorkspace()) publishFixed('localStorage', store);
}
