import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

// The headless shell starts no window of its own for each test, and needs half the time.
const NAMES = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

const runnable = file => {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
};

/** The browser for the tests: the setting CHROMIUM_PATH, else the first Chromium on PATH, else nothing. */
export function findChromium() {
  const set = process.env.CHROMIUM_PATH;
  if (set) return set;
  const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean);
  return NAMES.flatMap(name => folders.map(folder => join(folder, name))).find(runnable);
}
