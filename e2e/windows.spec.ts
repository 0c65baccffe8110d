/** Several tabs and windows of one browser hold one document. */
import { expect, type Page } from '@playwright/test';
import { fingersOn } from './support/fingers';
import { answer, button, dialog, enter, press, stored } from './support/hands';
import {
  begin501,
  finished,
  firstPage,
  goTo,
  hasStarted,
  onDisk,
  opened,
  play501,
  type Stored,
  startWithOld,
  textsOf,
} from './support/kept-play';
import { test } from './support/league';

/** It goes on drawing beside the page, where a tab behind another one does so once a second. */
async function windowBeside(page: Page): Promise<Page> {
  // The wait is set up before the window opens, or its event could be missed. The promise is
  // handed to the caller without being awaited here.
  const beside = page.context().waitForEvent('page');
  // The void keeps the window object from being returned out of the page, and noopener opens it
  // without a link to the page that asked for it.
  await page.evaluate(() => void window.open('about:blank', '', 'popup,noopener'));
  return beside;
}

test('an older tab shows what a newer one has stored, before it changes anything', async ({ page, context }) => {
  await page.goto('/');
  const newer = await context.newPage();
  await newer.goto('/');
  await play501(newer);

  // A tab that is not in front draws once a second, and no finger reaches it.
  await page.bringToFront();
  // Moving to another view is the older tab's first action. By then it must have taken over the
  // finished match of the newer one, which the count of 1 confirms.
  await goTo(page, 'players');
  await expect(page.locator('#main h1')).toHaveText('Players');
  expect(finished(await stored<Stored>(page))).toBe(1);
  await begin501(page);
  await enter(page, 26, 45);
  // 501 − 26 = 475 and 501 − 45 = 456, so the first player is next to throw.
  await expect(page.locator('.m1-remaining')).toHaveText(['475', '456']);
  // Nobody is at another tab sooner, and what has been on screen for so long is stored.
  await page.waitForTimeout(1000);

  // The newer tab is the older one now: its next visit belongs to the match as it stands.
  await newer.bringToFront();
  await goTo(newer, 'home');
  await press(newer, 'Resume Game');
  await enter(newer, 100);
  // 475 − 100 = 375 shows that this tab took over the match of the other one. From its own older
  // state it could not have reached these numbers.
  await expect(newer.locator('.m1-remaining')).toHaveText(['375', '456']);
  expect(finished(await stored<Stored>(newer))).toBe(1);

  // A score typed for the turn that was shown is not entered in part. A slow hand finds the next turn there already.
  await enter(newer, 60);
  await newer.waitForTimeout(1000);
  await page.bringToFront();
  const finger = await fingersOn(page);
  // Types 125 slowly, half a second after each key, so the page may catch up in the middle of the
  // entry.
  for (const key of ['[data-v25-key="1"]', '[data-v25-key="2"]', '[data-v25-key="5"]', '[data-v25-submit]']) {
    await (await finger(page.locator(key))).lift();
    await page.waitForTimeout(500);
  }
  // Either nothing of the 125 was entered and 375 stands, or all of it counted for the present
  // turn, 375 − 125 = 250. A 350 would mean it was taken from the old 475. The check looks at the
  // page only when it is not waiting.
  await expect(page.locator('html:not([data-waits]) .m1-remaining')).toHaveText([/^(375|250)$/, '396']);
});

test('a window beside the board follows it by itself, but under no dialog, and leaves it in front', async ({
  page,
}) => {
  await page.goto('/');
  const board = await windowBeside(page);
  await board.goto('/');
  const starts: Page[] = [];
  // Listens after both first loads, so any entry in the list is a reload. The list must be empty
  // at the end: following happens within the running page.
  for (const one of [page, board]) one.on('load', () => starts.push(one));
  await begin501(board);
  await enter(board, 26);
  // Nobody has touched this window since the match began, so the button must have appeared by
  // itself.
  await expect(button(page, 'Resume Game')).toBeVisible();

  // The first touch counts, and the match goes on from what is shown.
  await press(page, 'Resume Game');
  await enter(page, 45);
  await expect(board.locator('.m1-remaining')).toHaveText(['475', '456']);
  await enter(board, 100);
  await expect(page.locator('.m1-remaining')).toHaveText(['375', '456']);

  await press(page, 'Open game options');
  await press(page, /^CHANGE CURRENT THROWER/);
  await enter(board, 60);
  // A fixed wait, since a change that must not happen gives no event to wait for. The board is at
  // 396 for the second player, but the window under the dialog stays at 456.
  await page.waitForTimeout(5000);
  await expect(dialog(page)).toBeVisible();
  await expect(page.locator('.m1-remaining')).toHaveText(['375', '456']);
  expect(starts).toEqual([]);
});

test("a host's tablet that nobody touches goes on syncing when the tab in front of it has gone", async ({
  page,
  context,
  league,
}) => {
  await page.goto('/');
  // Opens the sign-in through the page's global object; Reflect.get reads it without a declared
  // type.
  await page.evaluate(() => Reflect.get(window, 'VqM22Sync').openHostSignIn());
  await page.getByLabel('Email').fill(league.email);
  await page.getByLabel('Password').fill(league.password);
  await press(page, 'Sign In');
  await expect(page.locator('#vq-m2-status')).toHaveText('● Host connected');
  const other = await context.newPage();
  await other.goto('/');
  await expect(other.locator('#vq-m2-status')).toHaveText('● Host connected');
  await page.waitForTimeout(1000);

  // Starts listening before the other tab goes, so the request that follows can't slip by. No
  // input is given to the page after this.
  const pulls = page.waitForResponse(/\/organizations\/.*\/venue/);
  // With this option the closing tab runs its beforeunload handlers, which close skips by default.
  await other.close({ runBeforeUnload: true });
  expect((await pulls).ok()).toBe(true);
});

test('a window that takes over and is left at once does not set the count of the writes back', async ({ context }) => {
  const page = await firstPage(context);
  await begin501(page);
  const other = await opened(await windowBeside(page));
  await answer(other, 'Resume Match').click();
  // A finger stays down for longer than its window takes to catch up.
  const finger = await (await fingersOn(page))(page.locator('[data-v25-key="1"]'));
  await page.waitForTimeout(200);
  await finger.lift();
  await press(page, 'ENTER SCORE');
  // With the 1 before, the first player has 1 + 3 + 5 + 7 = 16 and the second 2 + 4 + 6 + 8 = 20,
  // hence 485 and 481.
  await enter(page, 2, 3, 4, 5, 6, 7, 8);
  await expect(other.locator('.m1-remaining')).toHaveText(['485', '481']);
  // Keeps the state after eight scores, to be offered later as an outdated copy.
  const old = await textsOf(page);

  // The timer lets the click be handled first and then reloads at once, so the window is left
  // straight after its first touch.
  await other.evaluate(() => window.addEventListener('click', () => setTimeout(() => location.reload())));
  const left = other.waitForEvent('load');
  await press(other, '9');
  await left;
  await hasStarted(other);
  await answer(other, 'Resume Match').click();
  // The 9 typed before the reload must still be there: entering it gives 485 − 9 = 476.
  await press(other, 'ENTER SCORE');
  await expect(other.locator('.m1-remaining')).toHaveText(['476', '481']);
  // Now the window starts with the outdated copy in place. It must still show 476; a return to 485
  // would mean the older writes had passed for the newer ones.
  await startWithOld(other, old);
  await answer(other, 'Resume Match').click();
  await expect(other.locator('.m1-remaining')).toHaveText(['476', '481']);
});

test('a choice that another tab had changed can be put back', async ({ context }) => {
  const pages = [await firstPage(context), await opened(await context.newPage())] as const;
  // The third write repeats what the first page itself wrote before. It must not be skipped as
  // unchanged, because the other page has written "new" in between.
  for (const [page, text] of [
    [pages[0], 'old'],
    [pages[1], 'new'],
    [pages[0], 'old'],
  ] as const) {
    await page.evaluate(choice => localStorage.setItem('choice', choice), text);
    await expect.poll(() => onDisk(page, 'choice')).toBe(text);
  }
});

test('a tab whose database has stopped answering starts anew, and is not deaf for good', async ({ page, context }) => {
  // Installed before the page loads, so that the page's timers run on the controlled clock from
  // the start.
  await page.clock.install();
  await page.goto('/');
  await (await context.newPage()).goto('/');
  // Reads in this tab now return an object that never reports success or failure. The other tab
  // keeps its own working database calls.
  await page.evaluate(() => {
    IDBObjectStore.prototype.get = () => ({}) as IDBRequest;
  });
  // Repeats the visit until the page marks itself as waiting, which shows that it has run into the
  // silent database.
  await expect(async () => {
    await goTo(page, 'players');
    expect(await page.locator('html[data-waits]').count()).toBe(1);
  }).toPass();
  const started = page.waitForEvent('load');
  // Moves the clock on instead of waiting. The load that follows brings a new document with the
  // original database calls, so the next visit works again.
  await page.clock.fastForward(10_000);
  await started;
  await goTo(page, 'players');
  await expect(page.locator('#main h1')).toHaveText('Players');
});

test('what an older build has just stored in another tab is shown, not written over', async ({ page, context }) => {
  await firstPage(context);
  await play501(page);
  const older = await context.newPage();
  // Serves an empty page from the same origin. It shares the storage but runs none of the app's
  // code, so it can write as a foreign build would.
  await older.route('**/older', route => route.fulfill({ contentType: 'text/html', body: '' }));
  await older.goto('/older');
  await older.evaluate(key => {
    const document = JSON.parse(localStorage.getItem(key)!);
    // Copies the finished night under a new id, which raises the count of finished matches from 1
    // to 2.
    document.nights.push({ ...document.nights[0], id: 'another' });
    localStorage.setItem(key, JSON.stringify(document));
  }, 'wenloAndDarts.v1');

  // Sends the page the event of a tab coming back into view, without any real change of tabs.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await goTo(page, 'players');
  await expect(page.locator('#main h1')).toHaveText('Players');
  expect(finished(await stored<Stored>(page))).toBe(2);
});

test('a match goes on when a script takes its document away and puts it back', async ({ page, context }) => {
  await firstPage(context);
  await begin501(page);
  await enter(page, 26);
  const other = await context.newPage();
  await other.route('**/other', route => route.fulfill({ contentType: 'text/html', body: '' }));
  await other.goto('/other');
  await page.bringToFront();
  // The document is gone for seven seconds and then returns unchanged. The call waits for all of
  // it, so the next score is entered after the return.
  await other.evaluate(async key => {
    const text = localStorage.getItem(key)!;
    localStorage.removeItem(key);
    await new Promise(resolve => setTimeout(resolve, 7000));
    localStorage.setItem(key, text);
  }, 'wenloAndDarts.v1');
  await enter(page, 45);
  await expect(page.locator('.m1-remaining')).toHaveText(['475', '456']);
  // The reload reads the match back from storage, so the 45 must have been stored and not merely
  // shown.
  await page.reload();
  await answer(page, 'Resume Match').click();
  await expect(page.locator('.m1-remaining')).toHaveText(['475', '456']);
});
