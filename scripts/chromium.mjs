import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

// The headless shell starts no window of its own for each test, and needs half the time.
const SHELL = 'chromium-headless-shell';
const BROWSERS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

const runnable = file => {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
};

const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean);
const firstOf = names => names.flatMap(name => folders.map(folder => join(folder, name))).find(runnable);

/** The browser for the tests: the setting CHROMIUM_PATH, else the first Chromium on PATH, else nothing. */
export const findChromium = () => process.env.CHROMIUM_PATH || firstOf([SHELL, ...BROWSERS]);

/** Only a whole browser keeps a page that was left, and brings it back as it was. */
export const findWholeChromium = () => firstOf(BROWSERS);
