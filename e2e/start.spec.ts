/*
 * Walks the start of the app on a fresh device, with storage that refuses or is denied, with
 * stored data that cannot be used, and with a person who acts before the start is through. Storage
 * conditions are laid by init scripts, which have to be registered before `goto` because they run
 * ahead of the page's own scripts. The last two walks instead hold the database, reload, act on
 * the half-started page, let the database answer, and then check what the actions have brought.
 * `stored` reads at once without retrying, so the walks first wait for something on the screen.
 */
import { expect, type Page } from '@playwright/test';
import { test } from './support/collector';
import { doubleTap, fingersOn } from './support/fingers';
import { answer, button, dialog, start501 } from './support/hands';
import { holdDatabase } from './support/own-browser';

/**
 * Handed to page callbacks as an argument, since they run in the browser and cannot see this
 * module's constants.
 */
const KEY = 'wenloAndDarts.v1';

/** Makes the page's storage refuse its n-th write, and all later ones, until `window.storageWorks` is set. */
const failWritesFrom = (page: Page, first: number) =>
  page.addInitScript(from => {
    // Kept before the replacement, so that permitted writes still reach the platform.
    const setItem = Storage.prototype.setItem;
    let writes = 0;
    Storage.prototype.setItem = function (key, value) {
      // Refused writes count too, and so do those to sessionStorage, which shares this prototype.
      // With `first` 1 the very first write throws; with 3 two would pass. A navigation runs the
      // script afresh and begins again at 0.
      writes += 1;
      if (writes >= from && !(window as { storageWorks?: boolean }).storageWorks) {
        throw new DOMException('full', 'QuotaExceededError');
      }
      setItem.call(this, key, value);
    };
  }, first);

const stored = (page: Page) => page.evaluate(key => localStorage.getItem(key), KEY);

test('a new device starts with a stored document and a saved label', async ({ page }) => {
  const problems: string[] = [];
  // Both listeners are attached before the page opens, or errors from its first scripts would be
  // missed.
  page.on('pageerror', error => problems.push(error.message));
  page.on('console', message => message.type() === 'error' && problems.push(message.text()));
  await page.goto('/');
  await expect(page.getByRole('heading', { level: 1 })).toBeVisible();
  await expect(page.locator('.sync-label')).toHaveText('Saved locally');
  // Read only after the label says saved; before that the key may still be empty, and this single
  // read would fail.
  expect(JSON.parse((await stored(page))!).version).toBe(11);
  expect(await page.evaluate(() => (window as unknown as { Vq: { App: { route(): string } } }).Vq.App.route())).toBe(
    'home',
  );
  expect(problems).toEqual([]);
});

test('a start that cannot save says so, exports the data, and goes on after a retry', async ({ page }) => {
  await failWritesFrom(page, 1);
  await page.goto('/');
  const screen = page.getByRole('alertdialog', { name: 'Game data needs recovery' });
  await expect(screen).toContainText('The latest action has not been saved.');
  await expect(screen.getByRole('button', { name: 'Retry' })).toBeFocused();
  // The wait begins before the click, as a download that starts at once would otherwise slip by.
  const download = page.waitForEvent('download');
  await screen.getByRole('button', { name: 'Export recovery copy' }).click();
  expect((await download).suggestedFilename()).toMatch(/^Vq-Vantor-Lab-Recovery-\d+\.json$/);
  await screen.getByRole('button', { name: 'Retry' }).click();
  await expect(screen).toContainText('Still unable to save or load.');
  // The failed retry must not leave even a partial document behind.
  expect(await stored(page)).toBeNull();

  const questions: string[] = [];
  // With a listener attached Playwright no longer dismisses dialogs itself, so each has to be
  // accepted here or the page would hang. The types are kept to show at the end that the
  // successful retry asked nothing, not even on leaving the page.
  page.on('dialog', question => {
    questions.push(question.type());
    return question.accept();
  });
  // The flag lives on this window only. A reload would drop it and run the init script again, so
  // writes would be refused once more.
  await page.evaluate(() => Object.assign(window, { storageWorks: true }));
  await screen.getByRole('button', { name: 'Retry' }).click();
  await expect(page.locator('#main').getByRole('heading', { level: 1 })).toBeVisible();
  await expect(page.locator('.sync-label')).toHaveText('Saved locally');
  expect(questions).toEqual([]);
});

test('stored data that is no document is left alone', async ({ page }) => {
  // Valid JSON, but an array: parsing alone does not tell it from a document.
  await page.addInitScript(key => localStorage.setItem(key, '[1]'), KEY);
  await page.goto('/');
  await expect(page.getByRole('alertdialog')).toContainText('Saved data could not be loaded.');
  expect(await stored(page)).toBe('[1]');
});

test('the recovery screen speaks the language that a workspace holds', async ({ page }) => {
  // The active code is ABCD2345, so language and document lie under that code's prefix. The text
  // 'null' parses without error yet yields no document, which brings up the recovery screen, and
  // its language must come from the prefixed entry.
  await page.addInitScript(key => {
    localStorage.setItem('vq.active-match-phone', 'ABCD2345');
    localStorage.setItem('vq.match-phone.ABCD2345.vq.ui.language', 'zh-CN');
    localStorage.setItem(`vq.match-phone.ABCD2345.${key}`, 'null');
  }, KEY);
  await page.goto('/');
  await expect(page.getByRole('alertdialog')).toContainText('游戏数据需要恢复');
});

test('a browser that lets the page store nothing is told so, and what to do', async ({ page }) => {
  await page.addInitScript(() => {
    const deny = () => {
      throw new DOMException('Access is denied for this document.', 'SecurityError');
    };
    // Reading the property itself throws, before a method could be called, so a check around
    // `getItem` alone would come too late.
    for (const name of ['localStorage', 'sessionStorage']) Object.defineProperty(window, name, { get: deny });
    IDBFactory.prototype.open = deny;
  });
  await page.goto('/');
  const panel = page.getByRole('alertdialog', { name: 'This browser lets the page store nothing' });
  await expect(panel).toContainText('Allow cookies and site data for this page');
  await expect(panel.getByRole('button', { name: 'Reload' })).toBeFocused();
});

test('an interrupted roster refresh pauses the start', async ({ page }) => {
  await page.addInitScript(() => localStorage.setItem('vq.recovery.roster-refresh.v3', '{"committed":false}'));
  await page.goto('/');
  const panel = page.getByRole('alertdialog', { name: 'Interrupted roster refresh' });
  await expect(panel.getByRole('button', { name: 'Use previous roster' })).toBeDisabled();
  await expect(panel.getByRole('button', { name: 'Reload (keep recovery protection)' })).toBeFocused();
  expect(await page.evaluate(() => (window as unknown as { vqHandleNativeBack(): boolean }).vqHandleNativeBack())).toBe(
    true,
  );
  await expect(panel).toContainText('App startup stays paused.');
  // Lists the modules that are both frozen and have an owner. Just Events and Storage may be there
  // while the start is paused; a further name would mean that the start had gone on behind the
  // panel.
  const modules = await page.evaluate('Object.keys(Vq).filter(name => Object.isFrozen(Vq[name]) && Vq[name].owner)');
  expect(modules).toEqual(['Events', 'Storage']);
  expect(await stored(page)).toBeNull();
});

test('what is tapped while the page starts counts in its order, and once', async ({ page }) => {
  const database = await holdDatabase(page);
  await page.goto('/');
  await start501(page);
  // Held before the reload, so that the new page meets the delay from its beginning.
  database.hold();
  await page.reload();
  // What comes over the scorer later would be met by a finger that is typing already.
  expect(await dialog(page).isVisible()).toBe(true);
  await answer(page, 'Resume Match').click();
  database.answer();
  await expect(dialog(page)).toBeHidden();

  // The rounds build on each other. 60 from 501 leaves 441, and the second tap on ENTER must not
  // enter another score, so the other side stays at 501. Then 100 from 501 leaves 401, and 45 from
  // 441 leaves 396. A lost, repeated or reordered tap gives other numbers.
  for (const [keys, left] of [
    ['6 0 ENTER-TWICE', ['441', '501']],
    ['1 0 0 ENTER 4 5 ENTER', ['396', '401']],
  ] as const) {
    // Not every match is offered again.
    await page.evaluate(() => localStorage.removeItem('vq.recovery-checkpoint.v1'));
    database.hold();
    await page.reload();
    const finger = await fingersOn(page);
    for (const key of keys.split(' ')) {
      // Both ENTER and ENTER-TWICE begin with ENTER and so find the submit button; the other keys
      // are digits with a button of their own.
      const control = page.locator(key.startsWith('ENTER') ? '[data-v25-submit]' : `[data-v25-key="${key}"]`);
      if (key === 'ENTER-TWICE') await doubleTap(page, control);
      else await (await finger(control)).lift();
    }
    // Released only after the last tap, so the whole entry falls into the time of starting.
    database.answer();
    await expect(page.locator('.m1-remaining')).toHaveText(left);
  }
});

test('what is typed, or pressed by a key, while the page starts is not lost', async ({ page }) => {
  const database = await holdDatabase(page);
  await page.goto('/');
  await page.locator('[data-nav="players"]:visible').first().click();
  await expect(page.locator('#main h1')).toHaveText('Players');
  database.hold();
  await page.reload();
  const search = page.locator('#player-search');
  await search.click();
  await page.keyboard.type('Sam');
  // Checked while the database is still held: the field must keep its text before the rest of the
  // page is ready.
  await expect(search).toHaveValue('Sam');
  database.answer();
  // The absence of Alex is the sign that the typed text filters the list once the start is
  // through, and does not merely stand in the field.
  await expect(page.locator('#main')).not.toContainText('Alex');

  database.hold();
  await page.reload();
  // Focus and Enter press the control without a touch, which takes another way through the page
  // than the taps of the walk before.
  await page.locator('[data-nav="home"]:visible').first().focus();
  await page.keyboard.press('Enter');
  database.answer();
  await expect(button(page, 'SELECT A GAME')).toBeVisible();
});
