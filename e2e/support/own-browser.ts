/** A browser of its own, with a profile that outlives it, for what a battery, a restart or its own cache can do. */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { type BrowserContext, chromium, type LaunchOptions, type Page, test } from '@playwright/test';

const FLAGS = ['--disable-gpu', '--no-first-run', '--disable-background-networking'];

export async function openBrowser(folder: string, options: LaunchOptions = {}): Promise<BrowserContext> {
  const isNew = !existsSync(folder);
  const { launchOptions, baseURL, viewport, hasTouch } = test.info().project.use;
  const context = await chromium.launchPersistentContext(folder, {
    ...launchOptions,
    args: FLAGS,
    baseURL,
    viewport,
    hasTouch,
    ...options,
  });
  context.setDefaultTimeout(30_000);
  if (isNew) await context.addInitScript(() => localStorage.setItem('vq.device-role', 'local'));
  return context;
}

const commandOf = (process: string): string[] => {
  try {
    return readFileSync(`/proc/${process}/cmdline`, 'utf8').split('\0');
  } catch {
    return [];
  }
};

/** Ends every process of the browser, or asks its first one to end, as the system does at a log-off. */
export async function endBrowser(context: BrowserContext, folder: string, signal: 'SIGKILL' | 'SIGTERM') {
  const gone = new Promise(resolve => context.on('close', resolve));
  for (const process_ of readdirSync('/proc').filter(name => /^\d+$/.test(name))) {
    const command = commandOf(process_);
    if (!command.includes(`--user-data-dir=${folder}`)) continue;
    const isFirst = !command.some(argument => argument.startsWith('--type='));
    if (signal === 'SIGKILL' || isFirst) process.kill(Number(process_), signal);
  }
  await gone;
}

/** Runs in the page, before its own scripts. */
function waitForDatabase(): void {
  const { open } = IDBFactory.prototype;
  const { set } = Object.getOwnPropertyDescriptor(IDBRequest.prototype, 'onsuccess')!;
  const mayAnswer = Reflect.get(window, 'databaseMayAnswer') as () => Promise<void>;
  IDBFactory.prototype.open = function (...given) {
    const request = open.apply(this, given);
    const late = (hear: (event: Event) => void) =>
      set!.call(request, (event: Event) => mayAnswer().then(() => hear(event)));
    return Object.defineProperty(request, 'onsuccess', { set: late });
  };
}

/** The page's database answers at once, or while it is held only when the walk is ready, as on a slow tablet. */
export async function holdDatabase(page: Page) {
  let answer = () => {};
  let answered = Promise.resolve();
  const hold = () => {
    answered = new Promise(resolve => {
      answer = resolve;
    });
  };
  await page.exposeFunction('databaseMayAnswer', () => answered);
  await page.addInitScript(waitForDatabase);
  return { hold, answer: () => answer() };
}

/** Lets the league have played for a season: its document is then longer than what the browser stores at once. */
export const giveSeason = (page: Page) =>
  page.evaluate(() => {
    const key = 'wenloAndDarts.v1';
    const document = JSON.parse(localStorage.getItem(key)!);
    const [night] = document.nights;
    const copies = Math.ceil(2_500_000 / JSON.stringify(night).length);
    document.nights = Array.from({ length: copies }, (_, place) => ({
      ...structuredClone(night),
      id: [night.id, place].join('_'),
    }));
    localStorage.setItem(key, JSON.stringify(document));
  });
