import { cpSync, rmSync } from 'node:fs';
import { type BrowserContext, expect, type Page } from '@playwright/test';
import { findWholeChromium } from '../scripts/chromium.mjs';
import { fingersOn } from './support/fingers';
import { answer, back, button, dialog, enter, press, start501, stored } from './support/hands';
import { test } from './support/league';
import { endBrowser, giveSeason, holdDatabase, openBrowser } from './support/own-browser';

interface Stored {
  players: { displayName: string }[];
  nights: { status: string; matches: { status: string; engine: { visits: unknown[] } }[] }[];
}

const firstPage = async (context: BrowserContext): Promise<Page> => {
  const page = context.pages()[0] ?? (await context.newPage());
  await page.goto('/');
  // After a kill it starts twice, and whoever taps sooner taps again.
  await expect(page.locator('html:not([data-waits]) #main > *').first()).toBeVisible();
  return page;
};

async function begin501(page: Page): Promise<void> {
  await page.locator('[data-nav="home"]:visible').first().click();
  await start501(page);
}

async function play501(page: Page): Promise<void> {
  await begin501(page);
  await enter(page, 180, 60, 180, 60, 141);
  await answer(page, '3 darts').click();
  await button(page, 'Continue').click();
}

/** A browser whose league has played for a season. Each of its starts takes longer than others. */
async function openSeason(folder: string) {
  test.slow();
  const browser = await openBrowser(folder);
  const page = await firstPage(browser);
  await play501(page);
  await giveSeason(page);
  await page.reload();
  return { browser, page };
}

const finished = ({ nights }: Stored) => nights.filter(({ matches }) => matches[0]!.status === 'completed').length;

for (const signal of ['SIGKILL', 'SIGTERM'] as const) {
  test(`a season survives ${signal}, and so does what has just been played`, async () => {
    const folder = test.info().outputPath('profile');
    let { browser, page } = await openSeason(folder);
    const before = finished(await stored<Stored>(page));

    await page.locator('[data-nav="players"]:visible').first().click();
    await press(page, '+ Add', /^Guest Player/);
    await page.getByLabel('Name *').fill('Zoe');
    await press(page, 'Add Guest');
    for (const _ of [1, 2, 3]) await play501(page);
    await begin501(page);
    await enter(page, 26, 45, 100);
    await page.waitForTimeout(1000);
    await endBrowser(browser, folder, signal);

    browser = await openBrowser(folder);
    page = await firstPage(browser);
    await answer(page, 'Resume Match').click();
    await expect(page.locator('.m1-remaining')).toHaveText(['375', '456']);
    const document = await stored<Stored>(page);
    expect(document.players.map(({ displayName }) => displayName)).toContain('Zoe');
    expect(finished(document) - before).toBe(3);

    // In the middle of a write the document is that of one moment, the one before or the one after.
    await enter(page, 60);
    await endBrowser(browser, folder, signal);
    browser = await openBrowser(folder);
    page = await firstPage(browser);
    await answer(page, 'Resume Match').click();
    const visits = (await stored<Stored>(page)).nights.at(-1)!.matches[0]!.engine.visits.length;
    expect(visits).toBeGreaterThanOrEqual(3);
    await expect(page.locator('.m1-remaining')).toHaveText(['375', visits === 3 ? '456' : '396']);
    await browser.close();
  });
}

const goTo = (page: Page, name: string) => page.locator(`[data-nav="${name}"]:visible`).first().click();

/** Plays, kills the browser, and answers how to start it again, each time as it was then. */
async function killedAfter(before: (page: Page) => Promise<void>, play: (page: Page) => Promise<void>) {
  const folder = test.info().outputPath('profile');
  let { browser, page } = await openSeason(folder);
  await before(page);
  await page.waitForTimeout(1000);
  // As it is closed, the browser stores all that it has been given.
  await endBrowser(browser, folder, 'SIGTERM');
  browser = await openBrowser(folder);
  page = await firstPage(browser);
  await play(page);
  await page.waitForTimeout(1000);
  await endBrowser(browser, folder, 'SIGKILL');

  let starts = 0;
  return async (work: (page: Page, copy: string) => Promise<void>) => {
    starts += 1;
    const copy = test.info().outputPath(`profile-${starts}`);
    cpSync(folder, copy, { recursive: true });
    browser = await openBrowser(copy);
    await work(browser.pages()[0]!, copy);
    await browser.close();
  };
}

/**
 * Opens the page as a browser does that brings it back: its Back leads to another of its own screens. Until its database
 * answers it shows what is old.
 */
async function openAgain(page: Page) {
  const database = await holdDatabase(page);
  database.hold();
  await page.route('**/before', route => route.fulfill({ contentType: 'text/html', body: '' }));
  await page.goto('/before');
  const started = page.waitForEvent('load');
  await page.evaluate(() => {
    const snap = { ui: { page: 'leagues', nightMatchId: null }, currentNightId: null, currentGolfId: null };
    history.replaceState({ vq: true, snap, era: 0 }, '', '/');
    history.pushState({ vq: true, snap, era: 0 }, '', '/');
    setTimeout(() => location.reload());
  });
  await started;
  return database;
}

/** With what the database has kept. */
async function startAnew(page: Page, database: Awaited<ReturnType<typeof holdDatabase>>): Promise<void> {
  const started = page.waitForEvent('load');
  database.answer();
  await started;
}

const tap = async (page: Page, control: string) => {
  const finger = await (await fingersOn(page))(page.locator(control).filter({ visible: true }).first());
  await finger.lift();
};
const tapResume = (page: Page) => tap(page, '[data-vq10-resume]');
const browserBack = (page: Page) => page.evaluate(() => history.back());

test('who touches the scorer while it recovers from a kill deletes nothing', async () => {
  const startAgain = await killedAfter(
    async page => {
      await begin501(page);
      await enter(page, 26);
    },
    async page => {
      await answer(page, 'Resume Match').click();
      await enter(page, 45, 100);
    },
  );
  await startAgain(async page => {
    const database = await openAgain(page);
    // How old it is depends on what a busy browser has still stored as it was closed.
    await expect(page.locator('.m1-remaining').first()).toHaveText(/^(501|475)$/);
    for (const touch of [tapResume, back, browserBack]) await touch(page);
    await startAnew(page, database);
    await answer(page, 'Resume Match').click();
    await expect(page.locator('.m1-remaining')).toHaveText(['375', '456']);
    await enter(page, 60);
    await expect(page.locator('.m1-remaining')).toHaveText(['375', '396']);
  });

  // There is no room for what was played last: nothing that is done meanwhile takes its place.
  await startAgain(async page => {
    await page.addInitScript(() => {
      const { setItem } = Storage.prototype;
      Storage.prototype.setItem = function (key, text) {
        if (window.name !== 'room') throw new DOMException('There is no room.', 'QuotaExceededError');
        setItem.call(this, key, text);
      };
    });
    const database = await openAgain(page);
    await tapResume(page);
    database.answer();
    const recovery = page.getByRole('alertdialog');
    await expect(recovery).toContainText('The latest action has not been saved.');
    await browserBack(page);
    await press(page, 'Retry');
    await expect(recovery).toContainText('Still unable to save or load.');
    await page.evaluate(() => {
      window.name = 'room';
    });
    await press(page, 'Retry');
    await answer(page, 'Resume Match').click();
    await expect(page.locator('.m1-remaining')).toHaveText(['375', '456']);
  });
});

test('who touches Players while it recovers deletes nothing, nor do damaged files of the browser', async () => {
  const startAgain = await killedAfter(
    page => goTo(page, 'players'),
    async page => {
      await goTo(page, 'players');
      await press(page, '+ Add', /^Guest Player/);
      await page.getByLabel('Name *').fill('Zoe');
      await press(page, 'Add Guest');
    },
  );
  const names = async (page: Page) => (await stored<Stored>(page)).players.map(({ displayName }) => displayName);
  await startAgain(async page => {
    const database = await openAgain(page);
    await tap(page, '[data-nav="home"]');
    await browserBack(page);
    await startAnew(page, database);
    await expect.poll(() => names(page)).toContain('Zoe');
  });

  await startAgain(async (page, folder) => {
    await endBrowser(page.context(), folder, 'SIGKILL');
    rmSync(`${folder}/Default/Local Storage`, { recursive: true });
    const browser = await openBrowser(folder);
    const again = browser.pages()[0]!;
    // Who finds nothing there loads the page once more.
    const database = await openAgain(again);
    await again.reload();
    await startAnew(again, database);
    await expect.poll(() => names(again)).toContain('Zoe');
    expect((await stored<Stored>(again)).nights.length).toBeGreaterThan(100);

    // A script that clears the storage at each start is believed.
    await again.addInitScript(() => Storage.prototype.clear.call(localStorage));
    database.hold();
    await again.reload();
    await startAnew(again, database);
    await expect(again.locator('#vq-role-panel')).toBeVisible();
    expect(await names(again)).not.toContain('Zoe');
    await browser.close();
  });
});

test('an older tab shows what a newer one has stored, before it changes anything', async ({ page, context }) => {
  await page.goto('/');
  const newer = await context.newPage();
  await newer.goto('/');
  await play501(newer);

  await goTo(page, 'players');
  await expect(page.locator('#main h1')).toHaveText('Players');
  expect(finished(await stored<Stored>(page))).toBe(1);
  await begin501(page);
  await enter(page, 26, 45);

  // The newer tab is the older one now: its next visit belongs to the match as it stands.
  await goTo(newer, 'home');
  await press(newer, 'Resume Game');
  await enter(newer, 100);
  await expect(newer.locator('.m1-remaining')).toHaveText(['375', '456']);
  expect(finished(await stored<Stored>(newer))).toBe(1);
});

test('a window beside the board follows it by itself, but under no dialog, and leaves it in front', async ({
  page,
  context,
}) => {
  await page.goto('/');
  const board = await context.newPage();
  await board.goto('/');
  const starts: Page[] = [];
  for (const one of [page, board]) one.on('load', () => starts.push(one));
  await begin501(board);
  await enter(board, 26);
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
  await page.evaluate(() => Reflect.get(window, 'VqM22Sync').openHostSignIn());
  await page.getByLabel('Email').fill(league.email);
  await page.getByLabel('Password').fill(league.password);
  await press(page, 'Sign In');
  await expect(page.locator('#vq-m2-status')).toHaveText('● Host connected');
  const other = await context.newPage();
  await other.goto('/');
  await expect(other.locator('#vq-m2-status')).toHaveText('● Host connected');
  await page.waitForTimeout(1000);

  const pulls = page.waitForResponse(/\/organizations\/.*\/venue/);
  await other.close({ runBeforeUnload: true });
  expect((await pulls).ok()).toBe(true);
});

test('Back to a page that the browser has kept does not bring back its document', async () => {
  const executablePath = findWholeChromium();
  test.skip(!executablePath, 'needs a whole browser');
  const ignoreDefaultArgs = ['--disable-back-forward-cache'];
  const browser = await openBrowser(test.info().outputPath('profile'), { executablePath, ignoreDefaultArgs });
  const page = await firstPage(browser);
  const place = await page.evaluate(() => history.length);
  await page.goto('/?again');
  await play501(page);
  await page.evaluate(first => void setTimeout(() => history.go(first - history.length)), place);
  await expect(page).toHaveURL('/');
  await goTo(page, 'players');
  await expect(page.locator('#main h1')).toHaveText('Players');
  expect(finished(await stored<Stored>(page))).toBe(1);
  await browser.close();
});

const textsOf = (page: Page) => page.evaluate(() => Object.entries({ ...localStorage }));

/** Starts the page as after a kill: what the browser has stored is some time old. */
async function startWithOld(page: Page, old: [string, string][]): Promise<void> {
  await page.route('**/away', route => route.fulfill({ contentType: 'text/html', body: '' }));
  await page.goto('/away');
  await page.evaluate(texts => {
    localStorage.clear();
    for (const [key, text] of texts) localStorage.setItem(key, text);
  }, old);
  await page.goto('/');
}

test('what is played after Back to a page that the browser has kept survives a kill', async () => {
  const executablePath = findWholeChromium();
  test.skip(!executablePath, 'needs a whole browser');
  const ignoreDefaultArgs = ['--disable-back-forward-cache'];
  const browser = await openBrowser(test.info().outputPath('profile'), { executablePath, ignoreDefaultArgs });
  const page = await firstPage(browser);
  await page.route('**/other', route => route.fulfill({ contentType: 'text/html', body: '' }));
  await begin501(page);
  await enter(page, 26);
  // It is stored as the page is left.
  await press(page, '1');
  await page.goto('/other');
  const old = await textsOf(page);
  await page.evaluate(() => void setTimeout(() => history.back()));
  await expect(page).toHaveURL('/');
  await press(page, '0', 'ENTER SCORE');
  await expect(page.locator('.m1-remaining')).toHaveText(['475', '491']);

  await startWithOld(page, old);
  await answer(page, 'Resume Match').click();
  await expect(page.locator('.m1-remaining')).toHaveText(['475', '491']);
  await browser.close();
});

test('a window that takes over and is left at once does not set the count of the writes back', async ({ context }) => {
  const page = await firstPage(context);
  await begin501(page);
  const other = await context.newPage();
  await other.goto('/');
  await answer(other, 'Resume Match').click();
  await enter(page, 1, 2, 3, 4, 5, 6, 7, 8);
  await expect(other.locator('.m1-remaining')).toHaveText(['485', '481']);
  const old = await textsOf(page);

  await other.evaluate(() => window.addEventListener('click', () => setTimeout(() => location.reload())));
  const left = other.waitForEvent('load');
  await press(other, '9');
  await left;
  await answer(other, 'Resume Match').click();
  await press(other, 'ENTER SCORE');
  await expect(other.locator('.m1-remaining')).toHaveText(['476', '481']);
  await startWithOld(other, old);
  await answer(other, 'Resume Match').click();
  await expect(other.locator('.m1-remaining')).toHaveText(['476', '481']);
});

/** What a start after a kill would be given back. */
const onDisk = (page: Page, key: string) =>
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

test('a choice that another tab had changed can be put back', async ({ context }) => {
  const pages = [await firstPage(context), await context.newPage()] as const;
  await pages[1].goto('/');
  for (const [page, text] of [
    [pages[0], 'old'],
    [pages[1], 'new'],
    [pages[0], 'old'],
  ] as const) {
    await page.evaluate(choice => localStorage.setItem('choice', choice), text);
    await expect.poll(() => onDisk(page, 'choice')).toBe(text);
  }
});

test('a choice that is put back as the page is left stays so', async ({ context }) => {
  await context.addInitScript(() => window.addEventListener('pagehide', () => localStorage.setItem('choice', 'old')));
  const page = await firstPage(context);
  for (const text of ['old', 'new']) {
    await page.evaluate(choice => localStorage.setItem('choice', choice), text);
    await expect.poll(() => onDisk(page, 'choice')).toBe(text);
  }
  for (const _ of [1, 2, 3, 4]) {
    // The disk is still busy with what came before.
    await page.evaluate(() => void setInterval(() => localStorage.setItem('choice', String(performance.now())), 1));
    await page.reload();
    await expect.poll(() => onDisk(page, 'choice')).toBe('old');
    expect(await page.evaluate(() => localStorage.getItem('choice'))).toBe('old');
  }
});

test('a tab whose database has stopped answering starts anew, and is not deaf for good', async ({ page, context }) => {
  await page.clock.install();
  await page.goto('/');
  await (await context.newPage()).goto('/');
  await page.evaluate(() => {
    IDBObjectStore.prototype.get = () => ({}) as IDBRequest;
  });
  await expect(async () => {
    await goTo(page, 'players');
    expect(await page.locator('html[data-waits]').count()).toBe(1);
  }).toPass();
  const started = page.waitForEvent('load');
  await page.clock.fastForward(10_000);
  await started;
  await goTo(page, 'players');
  await expect(page.locator('#main h1')).toHaveText('Players');
});

test('play goes on when the database is deleted under it', async ({ page, context }) => {
  await firstPage(context);
  await play501(page);
  await giveSeason(page);
  await page.reload();
  await begin501(page);
  await page.evaluate(() => void indexedDB.deleteDatabase('wenloAndDarts'));
  await enter(page, 26, 45);
  const inStorage = () =>
    page.evaluate(() => {
      const text = Storage.prototype.getItem.call(localStorage, 'wenloAndDarts.v1');
      return JSON.parse(text!).nights.at(-1).matches[0].engine.visits.length;
    });
  await expect.poll(inStorage).toBe(2);
});

test('what an older build has just stored in another tab is shown, not written over', async ({ page, context }) => {
  await firstPage(context);
  await play501(page);
  const older = await context.newPage();
  await older.route('**/older', route => route.fulfill({ contentType: 'text/html', body: '' }));
  await older.goto('/older');
  await older.evaluate(key => {
    const document = JSON.parse(localStorage.getItem(key)!);
    document.nights.push({ ...document.nights[0], id: 'another' });
    localStorage.setItem(key, JSON.stringify(document));
  }, 'wenloAndDarts.v1');

  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await goTo(page, 'players');
  await expect(page.locator('#main h1')).toHaveText('Players');
  expect(finished(await stored<Stored>(page))).toBe(2);
});

test('who leaves a page that could not store its last visit can go on from the one before', async ({
  page,
  context,
}) => {
  await firstPage(context);
  await begin501(page);
  await enter(page, 26);
  // Between two digits the first would be stored, and be refused already.
  await press(page, '4', '5');
  await page.evaluate(() => {
    const refuse = () => {
      Storage.prototype.setItem = () => {
        throw new DOMException('There is no room.', 'QuotaExceededError');
      };
    };
    window.addEventListener('click', refuse, true);
  });
  await press(page, 'ENTER SCORE');
  await expect(page.getByRole('alertdialog')).toContainText('The latest action has not been saved.');
  page.on('dialog', question => question.accept());
  await page.reload();
  await answer(page, 'Resume Match').click();
  await expect(page.locator('.m1-remaining')).toHaveText(['475', '501']);
});
