/** Short matches, and what of them the browser has stored or kept on the disk. */
import { type BrowserContext, expect, type Page } from '@playwright/test';
import { answer, button, enter, start501 } from './hands';

export interface Stored {
  players: { displayName: string }[];
  nights: { status: string; matches: { status: string; engine: { visits: unknown[] } }[] }[];
}

/** Where the browser holds less than the disk, a page starts twice, and whoever taps sooner taps again. */
export const hasStarted = (page: Page) =>
  expect(page.locator('html:not([data-waits]) #main > *').first()).toBeVisible();

export async function opened(page: Page): Promise<Page> {
  await page.goto('/');
  await hasStarted(page);
  return page;
}

export const firstPage = async (context: BrowserContext): Promise<Page> =>
  opened(context.pages()[0] ?? (await context.newPage()));

export async function begin501(page: Page): Promise<void> {
  await page.locator('[data-nav="home"]:visible').first().click();
  await start501(page);
}

export async function play501(page: Page): Promise<void> {
  await begin501(page);
  await enter(page, 180, 60, 180, 60, 141);
  await answer(page, '3 darts').click();
  await button(page, 'Continue').click();
}

export const finished = ({ nights }: Stored) =>
  nights.filter(({ matches }) => matches[0]!.status === 'completed').length;

export const goTo = (page: Page, name: string) => page.locator(`[data-nav="${name}"]:visible`).first().click();

export const textsOf = (page: Page) => page.evaluate(() => Object.entries({ ...localStorage }));

/** Starts the page as after a kill: what the browser has stored is some time old. */
export async function startWithOld(page: Page, old: [string, string][]): Promise<void> {
  await page.route('**/away', route => route.fulfill({ contentType: 'text/html', body: '' }));
  await page.goto('/away');
  await page.evaluate(texts => {
    localStorage.clear();
    for (const [key, text] of texts) localStorage.setItem(key, text);
  }, old);
  await opened(page);
}

/** What a start after a kill would be given back. */
export const onDisk = (page: Page, key: string) =>
  page.evaluate(async name => {
    const answerOf = <Value>(request: IDBRequest<Value>) =>
      new Promise<Value>(resolve => {
        request.onsuccess = () => resolve(request.result);
      });
    const database = await answerOf(indexedDB.open('wenloAndDarts'));
    const text = await answerOf(database.transaction('texts').objectStore('texts').get([name, 'whole']));
    database.close();
    return text;
  }, key);
