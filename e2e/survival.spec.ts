/** What has been played outlives a battery, a browser that is ended, and a page that is left. */
import { cpSync, rmSync } from 'node:fs';
import { expect, type Page } from '@playwright/test';
import { findWholeChromium } from '../scripts/chromium.mjs';
import { fingersOn } from './support/fingers';
import { answer, back, enter, press, stored } from './support/hands';
import {
  begin501,
  finished,
  firstPage,
  goTo,
  onDisk,
  opened,
  play501,
  type Stored,
  startWithOld,
  textsOf,
} from './support/kept-play';
import { test } from './support/league';
import { endBrowser, giveSeason, holdDatabase, openBrowser } from './support/own-browser';

/** A browser whose league has played for a season. Each of its starts takes longer than others. */
async function openSeason(folder: string) {
  // Triples the time limit of the test that is running, so this has to be called from within a
  // test.
  test.slow();
  const browser = await openBrowser(folder);
  const page = await firstPage(browser);
  await play501(page);
  await giveSeason(page);
  // The page then starts from what is stored, season and all, and not from what it held in memory.
  await page.reload();
  return { browser, page };
}

// A process cannot catch SIGKILL and gets no chance to tidy up; SIGTERM it can catch, and end in
// its own way. What was played has to outlive both.
for (const signal of ['SIGKILL', 'SIGTERM'] as const) {
  test(`a season survives ${signal}, and so does what has just been played`, async () => {
    const folder = test.info().outputPath('profile');
    let { browser, page } = await openSeason(folder);
    // The season brings finished matches of its own, so the test compares with this count instead
    // of expecting a fixed number.
    const before = finished(await stored<Stored>(page));

    await page.locator('[data-nav="players"]:visible').first().click();
    await press(page, '+ Add', /^Guest Player/);
    await page.getByLabel('Name *').fill('Zoe');
    await press(page, 'Add Guest');
    // These three are played to the end and make up the difference of 3 below. The match begun
    // after them stays open and is not counted.
    for (const _ of [1, 2, 3]) await play501(page);
    await begin501(page);
    // Turns alternate: the first player has 501 - 26 - 100 = 375 left, the second 501 - 45 = 456.
    await enter(page, 26, 45, 100);
    // Time for the last visit to be stored before the signal. The second kill below comes without
    // such a pause.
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
    // The signal follows the visit at once, so it may fall before, during or after the write. Both
    // outcomes are accepted below, but nothing in between.
    await endBrowser(browser, folder, signal);
    browser = await openBrowser(folder);
    page = await firstPage(browser);
    await answer(page, 'Resume Match').click();
    const visits = (await stored<Stored>(page)).nights.at(-1)!.matches[0]!.engine.visits.length;
    // Three visits were there before the 60 was entered, so fewer would mean that something
    // already kept was lost. With three the second player still has 456, with four 456 - 60 = 396.
    // The first player's 375 is the same either way.
    expect(visits).toBeGreaterThanOrEqual(3);
    await expect(page.locator('.m1-remaining')).toHaveText(['375', visits === 3 ? '456' : '396']);
    await browser.close();
  });
}

/** Plays, kills the browser, and answers how to start it again, each time as it was then. */
async function killedAfter(before: (page: Page) => Promise<void>, play: (page: Page) => Promise<void>) {
  // The work is done in two stages. What `before` does is followed by an orderly close, what
  // `play` does only by a kill. The folder can therefore hold an older state in one place and a
  // newer one in another, which is what the tests are after.
  const folder = test.info().outputPath('profile');
  let { browser, page } = await openSeason(folder);
  await before(page);
  await page.waitForTimeout(1000);
  // As it is closed, the browser stores all that it has been given.
  await browser.close();
  browser = await openBrowser(folder);
  page = await firstPage(browser);
  await play(page);
  await page.waitForTimeout(1000);
  await endBrowser(browser, folder, 'SIGKILL');

  let starts = 0;
  // The killed profile itself is never started again. Each call works on a copy with a number of
  // its own, so what one start writes or deletes cannot reach the next.
  return async (work: (page: Page, copy: string) => Promise<void>) => {
    starts += 1;
    const copy = test.info().outputPath(`profile-${starts}`);
    // Links are copied as they stand. Otherwise relative ones would be turned into paths that lead
    // back to the first folder.
    cpSync(folder, copy, { recursive: true, verbatimSymlinks: true });
    browser = await openBrowser(copy);
    // Handed over without `firstPage`, so that `work` can add its routes and scripts before the
    // application loads.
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
  // Has to come before the application is loaded, or the database might have answered by the time
  // a test touches the page.
  database.hold();
  // An empty page of the same origin: its script may write history entries for "/", and nothing of
  // the application runs in it.
  await page.route('**/before', route => route.fulfill({ contentType: 'text/html', body: '' }));
  await page.goto('/before');
  // Listens only now, when the load of the empty page is over, and before the reload is set off.
  // So it is the load of the application that is awaited.
  const started = page.waitForEvent('load');
  await page.evaluate(() => {
    const snap = { ui: { page: 'leagues', nightMatchId: null }, currentNightId: null, currentGolfId: null };
    history.replaceState({ vq: true, snap, era: 0 }, '', '/');
    // Replacing and then pushing leaves two entries that look the same. The page stands on the
    // second, and Back leads to the first, which names the screen "leagues".
    history.pushState({ vq: true, snap, era: 0 }, '', '/');
    // Put off by a timer so that the evaluation can return before its page goes away. The address
    // is "/" by now, so the reload brings the application.
    setTimeout(() => location.reload());
  });
  await started;
  return database;
}

/** With what the database has kept. Whoever taps the old page meanwhile would have to tap again. */
async function startsAnew(page: Page, cause: () => unknown): Promise<void> {
  // Listens before the cause is set off, since the load may be over before `cause` returns.
  const started = page.waitForEvent('load');
  await cause();
  await started;
}

/**
 * Puts a finger down on the first visible match and lifts it again; without the lift the touch
 * would not end.
 */
const tap = async (page: Page, control: string) => {
  const finger = await (await fingersOn(page))(page.locator(control).filter({ visible: true }).first());
  await finger.lift();
};
const tapResume = (page: Page) => tap(page, '[data-vq10-resume]');
/**
 * Goes through the history of the browser itself, and so to the entry that `openAgain` has put
 * there.
 */
const browserBack = (page: Page) => page.evaluate(() => history.back());

test('who touches the scorer while it recovers from a kill deletes nothing', async () => {
  // The orderly close leaves 475 and 501, after the 26. The 45 and the 100 that follow are there
  // only up to the kill, and make it 375 and 456.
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
    // Each of these acts on the old match while the database is still held. None of it may replace
    // the newer document.
    for (const touch of [tapResume, back, browserBack]) await touch(page);
    // Lets the database answer, whereupon the page has to load once more by itself.
    await startsAnew(page, database.answer);
    await answer(page, 'Resume Match').click();
    await expect(page.locator('.m1-remaining')).toHaveText(['375', '456']);
    // Play has to go on from the recovered state, not just show it: 456 - 60 = 396.
    await enter(page, 60);
    await expect(page.locator('.m1-remaining')).toHaveText(['375', '396']);
  });

  // There is no room for what was played last: nothing that is done meanwhile takes its place.
  await startAgain(async page => {
    // Runs before the scripts of the page at every load, so writes are refused from the start. The
    // sign that lifts this is the name of the window, because that outlasts a reload, while a
    // variable of the page would not.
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
    // The window has no name yet, so this second attempt is refused as well and the dialog has to
    // stay.
    await press(page, 'Retry');
    await expect(recovery).toContainText('Still unable to save or load.');
    await page.evaluate(() => {
      window.name = 'room';
    });
    // Now that there is room the same button succeeds, and the page starts anew with what was
    // played last.
    await startsAnew(page, () => press(page, 'Retry'));
    await answer(page, 'Resume Match').click();
    await expect(page.locator('.m1-remaining')).toHaveText(['375', '456']);
  });
});

test('who touches Players while it recovers deletes nothing, nor do damaged files of the browser', async () => {
  // The first stage ends without Zoe. She is added in the second, just before the kill, so her
  // name tells the newer document from the older one.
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
    // Not through `startsAnew`, which would wait in vain if no load follows. The names are asked
    // for repeatedly instead, also when a reading fails because the page is just being loaded.
    database.answer();
    // On a slow machine the browser has perhaps stored it before the kill, and nothing starts anew.
    await expect(async () => expect(await names(page)).toContain('Zoe')).toPass();
  });

  await startAgain(async (page, folder) => {
    await endBrowser(page.context(), folder, 'SIGKILL');
    // Takes away the files behind localStorage while no browser runs. The database lies in another
    // folder of the profile and is left alone.
    rmSync(`${folder}/Default/Local Storage`, { recursive: true });
    const browser = await openBrowser(folder);
    const again = browser.pages()[0]!;
    // Who finds nothing there loads the page once more.
    const database = await openAgain(again);
    await again.reload();
    await startsAnew(again, database.answer);
    await expect.poll(() => names(again)).toContain('Zoe');
    // The season has to be back as well, not only the player who was added last.
    expect((await stored<Stored>(again)).nights.length).toBeGreaterThan(100);

    // A script that clears the storage at each start is believed.
    await again.addInitScript(() => Storage.prototype.clear.call(localStorage));
    // The database has answered already in this page, so it has to be held again for the next
    // start.
    database.hold();
    await again.reload();
    await startsAnew(again, database.answer);
    await expect(again.locator('#vq-role-panel')).toBeVisible();
    // An emptied storage counts here as the user's wish, so the database must not bring back what
    // it still has.
    expect(await names(again)).not.toContain('Zoe');
    await browser.close();
  });
});

test('Back to a page that the browser has kept does not bring back its document', async () => {
  const executablePath = findWholeChromium();
  test.skip(!executablePath, 'needs a whole browser');
  // Playwright starts Chromium with this switch, which turns off the keeping of pages. Leaving it
  // out turns that on again.
  const ignoreDefaultArgs = ['--disable-back-forward-cache'];
  const browser = await openBrowser(test.info().outputPath('profile'), { executablePath, ignoreDefaultArgs });
  const page = await firstPage(browser);
  // The length of the history while this page is its last entry serves as the place of the page.
  // If it is 2 now and 5 later, going by 2 - 5 = -3 leads back to it.
  const place = await page.evaluate(() => history.length);
  await page.goto('/?again');
  await play501(page);
  await page.evaluate(first => void setTimeout(() => history.go(first - history.length)), place);
  await expect(page).toHaveURL('/');
  await goTo(page, 'players');
  await expect(page.locator('#main h1')).toHaveText('Players');
  // The match was played in the later page, after the kept one had read its document. It has to
  // count all the same.
  expect(finished(await stored<Stored>(page))).toBe(1);
  await browser.close();
});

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
  // Leaves the page with a 1 typed and not yet entered.
  await page.goto('/other');
  const old = await textsOf(page);
  await page.evaluate(() => void setTimeout(() => history.back()));
  await expect(page).toHaveURL('/');
  // The 0 joins the 1 that was typed before the page was left: 501 - 10 = 491. This works only if
  // the page comes back as it was.
  await press(page, '0', 'ENTER SCORE');
  await expect(page.locator('.m1-remaining')).toHaveText(['475', '491']);

  // These texts were read before the 10 was entered. A start that meets them must still find the
  // newer state.
  await startWithOld(page, old);
  await answer(page, 'Resume Match').click();
  await expect(page.locator('.m1-remaining')).toHaveText(['475', '491']);
  await browser.close();
});

test('a tab behind that stores something as it is closed does not set the count of the writes back', async ({
  context,
}) => {
  const behind = await context.newPage();
  await behind.addInitScript(() => window.addEventListener('pagehide', () => localStorage.setItem('choice', 'last')));
  await opened(behind);
  // A test browser shows every tab.
  await behind.evaluate(() => Object.defineProperty(document, 'visibilityState', { value: 'hidden' }));
  const page = await opened(await context.newPage());
  await begin501(page);
  await enter(page, 1, 2, 3, 4);
  const old = await textsOf(page);
  // With this option the page gets to run its closing handlers, but the call does not wait for
  // them; hence the poll that follows.
  await behind.close({ runBeforeUnload: true });
  await expect.poll(() => onDisk(page, 'choice')).toBe('last');

  // After 1, 2, 3 and 4 the players have 497 and 495 left, and this makes the first 492. The visit
  // is newer than the texts in `old` and has to win over them.
  await enter(page, 5);
  await startWithOld(page, old);
  await answer(page, 'Resume Match').click();
  await expect(page.locator('.m1-remaining')).toHaveText(['492', '495']);
});

test('a choice that is put back as the page is left stays so', async ({ context }) => {
  await context.addInitScript(() => window.addEventListener('pagehide', () => localStorage.setItem('choice', 'old')));
  const page = await firstPage(context);
  for (const text of ['old', 'new']) {
    await page.evaluate(choice => localStorage.setItem('choice', choice), text);
    // Each value has to reach the disk before the next is set, so that the disk has really held
    // both.
    await expect.poll(() => onDisk(page, 'choice')).toBe(text);
  }
  for (const _ of [1, 2, 3, 4]) {
    // The disk is still busy with what came before.
    await page.evaluate(() => void setInterval(() => localStorage.setItem('choice', String(performance.now())), 1));
    // Leaving the page sets off the handler above, which writes "old" last, behind a stream of
    // other values. Both the disk and the new page have to end with it.
    await page.reload();
    await expect.poll(() => onDisk(page, 'choice')).toBe('old');
    expect(await page.evaluate(() => localStorage.getItem('choice'))).toBe('old');
  }
});

test('play goes on when the database is deleted under it', async ({ page, context }) => {
  await firstPage(context);
  await play501(page);
  await giveSeason(page);
  await page.reload();
  await begin501(page);
  // Only asked for, not awaited: a deletion has to wait until open connections to the database are
  // closed.
  await page.evaluate(() => void indexedDB.deleteDatabase('wenloAndDarts'));
  await enter(page, 26, 45);
  // Reads localStorage directly, since the database is what is being taken away here.
  const inStorage = () =>
    page.evaluate(() => {
      const text = Storage.prototype.getItem.call(localStorage, 'wenloAndDarts.v1');
      return JSON.parse(text!).nights.at(-1).matches[0].engine.visits.length;
    });
  await expect.poll(inStorage).toBe(2);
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
    // Listening on the window in the capture phase, this runs before the handler of the button.
    // The storage therefore refuses already when the score is entered.
    window.addEventListener('click', refuse, true);
  });
  await press(page, 'ENTER SCORE');
  await expect(page.getByRole('alertdialog')).toContainText('The latest action has not been saved.');
  expect([await back(page), await back(page)]).toEqual([true, true]);
  // The 45 still counts on the screen, though it could not be stored.
  await expect(page.locator('.m1-remaining')).toHaveText(['475', '456']);
  // Agrees to a question that leaving the page may raise, so that the reload goes through.
  page.on('dialog', question => question.accept());
  await page.reload();
  await answer(page, 'Resume Match').click();
  // The 26 was stored and stays; the 45 was not, so the second player is back at 501.
  await expect(page.locator('.m1-remaining')).toHaveText(['475', '501']);
});
