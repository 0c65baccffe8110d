/*
 * Drives the settings page as a user would, and compares what is shown with what is stored. Each
 * test begins at Home on a newly loaded page, and fails at its end if the page has reported an
 * error meanwhile. Some tests first save a running 501, so that a backup or a clearing has a match
 * to carry or to remove. Questions asked by the platform are answered through one helper, which
 * has to listen before the work that raises them begins. The last test puts a made-up native
 * bridge into the page and reads back the calls it received.
 */
import { readFileSync } from 'node:fs';
import { expect, type Page } from '@playwright/test';
import { test } from './support/collector';
import { back, button, enter, expectAccessible, press, start501, stored, watchErrors } from './support/hands';

/**
 * Names just the parts that are read here. It is a claim to the type checker, and nothing tests it
 * at run time.
 */
interface Stored {
  settings: Record<string, unknown>;
  players: unknown[];
  nights: unknown[];
}

const storedText = async (page: Page) => JSON.stringify(await stored(page));
const toast = (page: Page) => page.locator('#toast');
const title = (page: Page) => page.locator('#main h1');
const openSettings = (page: Page) => press(page, 'More', /^Settings/);

/** Leaves a running 501 for the settings. */
async function saveMatchForLater(page: Page): Promise<void> {
  await start501(page);
  // 501 - 100 leaves 401, the score that the backup test looks for on the other device.
  await enter(page, 100);
  await press(page, 'Vq Vantor Lab Home', 'SAVE FOR LATER');
  await openSettings(page);
}

/** Does something that makes the platform ask or tell; answers what it said. */
async function asked(page: Page, accept: boolean, work: () => Promise<void>): Promise<string> {
  // The question is answered as soon as it comes, because the page stands still while it is open
  // and the work could not end. If none comes, the wait runs out and the test fails.
  const said = page.waitForEvent('dialog').then(async question => {
    await (accept ? question.accept() : question.dismiss());
    return question.message();
  });
  await work();
  return said;
}

let errors: string[];
test.beforeEach(async ({ page }) => {
  // Watching starts before the page is opened, so that errors during loading count too.
  errors = watchErrors(page);
  await page.goto('/');
});
test.afterEach(() => expect(errors).toEqual([]));

test('every card is there, in reach and readable, in both themes', { tag: '@sizes' }, async ({ page }) => {
  await openSettings(page);
  // biome-ignore format: a list to be read
  await expect(page.locator('#main .card h2')).toHaveText([
    'Sync diagnostics', 'Appearance', 'Product identity', 'League identity',
    'Quick scores', 'Backup & restore', 'League logos', 'Records shown', 'Games category order', 'Scoring sounds',
    'Games management', 'MUSIC PLAYER', 'Demonstration data', 'Danger zone', 'Saved play and shared data',
    'Private device management',
  ]);
  const misfits = await page.locator('#main button').evaluateAll(buttons =>
    buttons.flatMap(one => {
      const { width, height, right } = one.getBoundingClientRect();
      // The shorter side must be at least 44 pixels: a button of 120 × 40 is listed. It must also
      // end within the window and hold its text without overflowing.
      const fits = Math.min(width, height) >= 44 && right <= innerWidth && one.scrollWidth <= one.clientWidth;
      return fits ? [] : [one.outerHTML];
    }),
  );
  expect(misfits).toEqual([]);
  // The accessibility checks, first as the page opens and then in light with gold, run only on
  // screens up to 400 pixels wide.
  if (page.viewportSize()!.width > 400) return;
  await expectAccessible(page);
  await press(page, 'Light', 'Gold');
  await expectAccessible(page);
});

test('what is chosen is stored, and what is typed outlasts a redraw', async ({ page }) => {
  await openSettings(page);
  // 179 lies between 0 and 180, but three darts cannot make it, so the whole entry is refused.
  await page.getByLabel('Quick scores').fill('60, 179');
  await press(page, 'Save Quick Scores');
  await page.getByLabel(/^Sound On/).click();
  await expect(page.getByLabel('Quick scores')).toHaveValue('60, 179');
  await expect(page.locator('#quick-error')).toHaveText('Use valid visit scores from 0 to 180.');
  // Nothing of the refused entry was stored: the list still has its 13 scores, not two.
  expect((await stored<Stored>(page)).settings.quickScores).toHaveLength(13);

  // The second 60 is dropped and the typed order stays, which gives the stored [60, 7].
  await page.getByLabel('Quick scores').fill('60, 7, 60');
  await press(page, 'Save Quick Scores', 'Purple', 'Move Cricket earlier');
  // Cricket now stands first and cannot move further, so the focus goes to the button for the
  // other direction.
  await expect(button(page, 'Move Cricket later')).toBeFocused();
  await page.getByLabel('Most HIO in One Game').uncheck();
  await page.reload();
  await expect(page.getByLabel('Most HIO in One Game')).not.toBeChecked();
  await expect(page.locator('html')).toHaveAttribute('data-accent-id', 'purple');
  expect((await stored<Stored>(page)).settings).toMatchObject({
    quickScores: [60, 7],
    soundEnabled: false,
    gameCategoryOrder: ['cricket', 'x01', 'practice', 'party'],
  });
});

test('a change that cannot be stored is not called saved', async ({ page }) => {
  await openSettings(page);
  // The way here would be stored a second later, and fail first.
  await stored(page);
  await page.evaluate(() => {
    // Replacing the method on the prototype makes every later write fail as it does when storage
    // is full.
    Storage.prototype.setItem = () => {
      throw new DOMException('full', 'QuotaExceededError');
    };
  });
  await press(page, '501: favourite off');
  await expect(page.getByRole('alertdialog').or(page.getByRole('dialog'))).toBeVisible();
  await expect(toast(page)).toHaveText('');
});

test('games are managed in place, and the picker shows the result', async ({ page }) => {
  await openSettings(page);
  await page.getByText('Cricket · 5 games').click();
  // Playwright scrolls to a button that is out of view before it clicks. With the buttons in the
  // middle beforehand, a changed scroll position can only come from the page.
  await button(page, 'Move 501 up').evaluate(arrow => arrow.scrollIntoView({ block: 'center' }));
  const scrolled = () => page.locator('#main').evaluate(main => main.scrollTop);
  const before = await scrolled();

  await press(page, '701: shown in Play');
  // The button's name tells its state, so after the press the focus is looked for under the new
  // name.
  await expect(button(page, '701: hidden from Play')).toBeFocused();
  await press(page, '1001: favourite off', 'Move 501 up');
  await expect(button(page, 'Move 501 up')).toBeDisabled();
  await expect(button(page, 'Move 501 down')).toBeFocused();
  expect(await scrolled()).toBe(before);
  await page.getByLabel(/^Sound On/).click();
  await expect(button(page, 'Move Tactics up')).toBeHidden();

  await press(page, 'Home', 'SELECT A GAME');
  // 701 is missing because it was hidden, and 501 stands before 301 because it was moved up.
  await expect(page.locator('.game-tile:visible strong')).toHaveText(['501', '301', '1001', 'Custom']);
  await expect(page.locator('.game-tile.favorite strong')).toHaveText('1001');
});

test('a backup carries a running match to another device, and only when it is confirmed', async ({ page, browser }) => {
  await saveMatchForLater(page);
  const [download] = await Promise.all([page.waitForEvent('download'), press(page, 'Export All Data · JSON')]);
  await expect(page.locator('.card:has(#export-data)')).toContainText('Backup download requested.');
  const backup = readFileSync(await download.path());

  // A page opened from the browser itself gets its own context, with storage of its own, and so
  // stands for another device.
  const other = await browser.newPage();
  await other.goto(page.url());
  await openSettings(other);
  // Gives back a function, so that the file is only handed over once asked is listening.
  const choose = (buffer: Buffer) => () =>
    other.locator('#import-data').setInputFiles({ name: 'backup.json', mimeType: 'application/json', buffer });
  const untouched = await storedText(other);
  const quickScores = other.getByLabel('Quick scores');
  await quickScores.fill('7');
  // The first 500 bytes break off in the middle of the JSON.
  expect(await asked(other, true, choose(backup.subarray(0, 500)))).toBe('Backup is not valid JSON.');
  await asked(other, false, choose(backup));
  expect(await storedText(other)).toBe(untouched);
  // A file input reports no change when the same file is chosen again, so it has to be emptied
  // after a refusal.
  await expect(other.locator('#import-data')).toHaveValue('');
  await other.getByLabel(/^Sound On/).click();
  // The 7 was typed but never saved. It outlasts the redraw, and only the confirmed import below
  // puts the stored list in its place.
  await expect(quickScores).toHaveValue('7');

  await asked(other, true, choose(backup));
  await expect(toast(other)).toHaveText('Data imported');
  await expect(quickScores).toHaveValue(/^26, 32/);
  await press(other, 'Home', 'Resume Game');
  await expect(other.locator('.m1-remaining')).toHaveText(['401', '501']);
  await other.close();
});

test('clearing asks first, leaves a complete document, and no way back to what is gone', async ({ page }) => {
  await saveMatchForLater(page);
  await press(page, 'Light');
  await asked(page, false, () => press(page, 'Clear All Data'));
  expect((await stored<Stored>(page)).nights).toHaveLength(1);

  const keys = () => page.evaluate(() => Object.keys(localStorage).sort());
  // Keys that name a checkpoint or a recovery are expected to go with the data. All the others
  // must still be there afterwards.
  const kept = (await keys()).filter(key => !/checkpoint|recovery/i.test(key));
  await asked(page, true, () => press(page, 'Clear All Data'));
  await expect(toast(page)).toHaveText('All local data cleared');
  expect(await keys()).toEqual(kept);
  expect(await back(page)).toBe(false);
  // The browser's own history still has entries from before the clearing, and each of them must
  // now end at Home.
  for (let step = 0; step < 3; step += 1) {
    await page.goBack();
    await expect(title(page)).toHaveText('HOME');
  }
  const cleared = await stored<Stored>(page);
  await page.reload();
  // A start on cleared data must add nothing: players and nights are empty, and the rest equals
  // what was stored right after the clearing.
  expect(await stored<Stored>(page)).toEqual({ ...cleared, players: [], nights: [] });

  await openSettings(page);
  await asked(page, true, () => press(page, 'Reset Demonstration Data'));
  expect((await stored<Stored>(page)).players).toHaveLength(5);
  // The theme chosen before the clearing has outlasted both the clearing and the new demonstration
  // data.
  await expect(page.locator('html')).toHaveAttribute('data-vq-theme', 'light');
});

test('the admin hub leads to the places that exist, and Back closes it', async ({ page }) => {
  await press(page, 'More', 'OPEN MASTER ADMIN');
  await expect(button(page, '← BACK')).toBeFocused();
  await expectAccessible(page);
  expect(await back(page)).toBe(true);
  await expect(button(page, 'OPEN MASTER ADMIN')).toBeFocused();

  await press(page, 'OPEN MASTER ADMIN', /^Game Management/);
  await expect(page.getByRole('heading', { name: 'Games management' })).toBeInViewport();
  await press(page, 'OPEN MASTER ADMIN', /^Teams/, 'CONTINUE');
  await expect(button(page, 'TEAMS / DOUBLES')).toHaveAttribute('aria-pressed', 'true');
});

test('with the bridge there are updates, and the chosen music app is one tap away', async ({ page }) => {
  await page.addInitScript(() => {
    const calls: unknown[] = [];
    const VqNative = {
      // push answers the new length, which is never zero, so the call is noted and the list of
      // apps is still what comes back.
      listMusicApps: () => calls.push('list') && '[{"id":"radio","label":"Radio"},{"id":"tapes","label":"Tapes"}]',
      openMusicApp: (app: string) => calls.push(app),
      checkForUpdates: (manual: boolean) => manual && calls.push('check'),
    };
    Object.assign(window, { VqNative, calls });
  });
  // splice(0) empties the list as it reads it, so each reading holds only the calls since the one
  // before.
  const calls = () => page.evaluate(() => (window as unknown as { calls: unknown[] }).calls.splice(0));
  await page.reload();
  await openSettings(page);
  await press(page, 'Check for updates');
  expect(await calls()).toContain('check');
  await page.locator('#ui6521-music-app').selectOption('Tapes');
  await expect(button(page, 'Open Tapes')).toBeVisible();
  await page.evaluate(() => {
    Object.assign(window, { VqLocalization: { current: () => 'zh-CN' } });
    document.documentElement.lang = 'zh-CN';
  });
  await expect(button(page, '检查更新')).toBeVisible();

  await press(page, 'Home');
  await start501(page);
  // Throws away the calls made so far. The two visits and the tap that follow may then ask for the
  // list of apps just once.
  await calls();
  await enter(page, 60, 45);
  await press(page, 'Open Tapes');
  expect(await calls()).toEqual(['list', 'tapes']);
  await press(page, 'Open game options');
  await page.getByLabel('MUSIC QUICK ACCESS').uncheck();
  await expect(page.locator('[data-ui6521-music]')).toHaveCount(0);
});
