/*
 * Walks from Home through the picker and the setup to a started game, and checks that hasty or
 * failing taps leave exactly the state they should. `setUp501` stops one tap short of the start,
 * so a test can double tap, fill the storage or go back from there. What the screen shows is
 * compared with the stored document, where a night appears only once a game has really begun. The
 * last tests look at the picker itself: the size of its tiles and its memory of the game chosen in
 * each family.
 */
import { expect, type Page } from '@playwright/test';
import { test } from '../support/collector';
import { doubleTap } from '../support/fingers';
import * as hands from '../support/hands';
import { back, button, enter, press } from '../support/hands';

const start = (page: Page) => button(page, 'START GAME');
const competitors = (page: Page) => page.locator('[data-m1-player]');

/**
 * Names just the fields these tests look at. `ui` stays a loose record because only single entries
 * of it are compared.
 */
interface Stored {
  nights: { matches: { type: string; engine: { visits: unknown[] } }[] }[];
  currentNightId: string | null;
  ui: Record<string, unknown>;
}
/**
 * Fixes the type once for the whole file. The helper of the same name is reached through the
 * namespace import, so the two do not clash.
 */
const stored = (page: Page) => hands.stored<Stored>(page);

/** Seven taps from Home; START is the eighth. */
async function setUp501(page: Page): Promise<void> {
  // The first tap already opens the picker at the X01 family, which saves choosing the family
  // there.
  await page.locator('[data-open-category="x01"]').click();
  await press(page, '501 X01', 'CONTINUE', 'CONTINUE');
  await page.locator('[data-m14-player-id]').first().click();
  await page.locator('[data-m14-player-id]').nth(1).click();
  await button(page, 'CONTINUE').click();
}

test.beforeEach(({ page }) => page.goto('/'));

test('a double tap leads to the picker and no further, from Home and from the setup', async ({ page }) => {
  await doubleTap(page, button(page, 'SELECT A GAME'));
  await expect(page.locator('.game-tile:visible')).toHaveCount(5);
  // CONTINUE belongs to the screen after a chosen game. If the second tap had landed on a tile,
  // the button would be here.
  await expect(button(page, 'CONTINUE')).toHaveCount(0);
  await button(page, '501 X01').click();
  await doubleTap(page, button(page, 'BACK'));
  await expect(page.locator('.game-tile:visible')).toHaveCount(5);
});

test('a double tap on START makes one game, and enters nothing in it', async ({ page }) => {
  await setUp501(page);
  await doubleTap(page, start(page));
  await expect(competitors(page)).toHaveCount(2);
  // An array in `toMatchObject` must match in length, so this proves one night with one match. The
  // empty visits show that the second tap did not reach the score pad.
  expect((await stored(page)).nights).toMatchObject([{ matches: [{ type: '501', engine: { visits: [] } }] }]);
  await enter(page, 60);
  await expect(competitors(page).first()).toContainText('441');
});

test('a double tap on the last CONTINUE shows the order, and starts nothing', async ({ page }) => {
  await setUp501(page);
  // `setUp501` has already pressed the last CONTINUE, so one step back is needed to have it under
  // the finger again.
  await button(page, 'BACK').click();
  await doubleTap(page, button(page, 'CONTINUE'));
  await expect(start(page)).toBeVisible();
  expect((await stored(page)).nights).toEqual([]);
});

test('a start that finds the storage full says so, changes nothing, and can be tried again', async ({ page }) => {
  await setUp501(page);
  // Taken before the storage is broken, so the comparison after the failed start covers the whole
  // document.
  const before = await stored(page);
  await page.evaluate(() => {
    // The method is replaced on the prototype because assigning to `localStorage.setItem` would
    // store an item of that name instead. The original is kept in a closure for `mendStorage`.
    // Both live only as long as the page, so nothing may reload before the storage is mended.
    const { setItem } = Storage.prototype;
    Object.assign(window, { mendStorage: () => Object.assign(Storage.prototype, { setItem }) });
    Storage.prototype.setItem = () => {
      throw new DOMException('full', 'QuotaExceededError');
    };
  });
  await doubleTap(page, start(page));
  // The locator must match a single element, so a double tap that raised two alerts would fail
  // here.
  await expect(page.getByRole('alert')).toHaveText('The storage of this device is full, so the game was not started.');
  expect(await stored(page)).toEqual(before);
  // Once it has been said, the keyboard stays where it is put.
  await start(page).focus();
  // Draws the setup again by hand, since a redraw that replaces the button or repeats the alert
  // could take the focus away.
  await page.evaluate(() => (window as unknown as { Vq: { Setup: { render(): void } } }).Vq.Setup.render());
  await expect(start(page)).toBeFocused();

  await page.evaluate(() => (window as unknown as { mendStorage(): void }).mendStorage());
  await start(page).click();
  await expect(competitors(page)).toHaveCount(2);
  expect((await stored(page)).nights).toHaveLength(1);
});

test('the picker begins afresh when Back leads to it, and the game stays to be resumed', async ({ page }) => {
  await setUp501(page);
  await start(page).click();
  await enter(page, 100);
  expect(await back(page)).toBe(true);
  await expect(page.locator('.game-tile.active:visible')).toHaveText(/501/);
  // The night is no longer the current one but is still stored, which is why Resume can bring back
  // 501 − 100 = 401.
  expect(await stored(page)).toMatchObject({ currentNightId: null, ui: { page: 'games', nightMatchId: null } });
  await button(page, 'Back to menu').click();
  await button(page, 'Resume').click();
  await expect(competitors(page).first()).toContainText('401');
});

test('no game runs out of its tile, and none is too small for a thumb', { tag: '@sizes' }, async ({ page }) => {
  await button(page, 'SELECT A GAME').click();
  for (const family of ['X01', 'Cricket', 'Practice', 'Party']) {
    await button(page, family).click();
    // Measures two things for each tile and tab: how far its content is wider than its box, and
    // its height. The largest excess and the smallest height then speak for the whole family.
    const tiles = await page
      .locator('.game-tile:visible, .game-tab')
      .evaluateAll(all => all.map(tile => [tile.scrollWidth - tile.clientWidth, tile.getBoundingClientRect().height]));
    expect(Math.max(...tiles.map(([excess]) => excess!))).toBeLessThanOrEqual(0);
    expect(Math.min(...tiles.map(([, height]) => height!))).toBeGreaterThanOrEqual(44);
  }
  expect(await page.evaluate(() => document.documentElement.scrollWidth <= window.innerWidth)).toBe(true);
});

test('each family comes back to its own game', async ({ page }) => {
  await page.locator('[data-open-category="practice"]').click();
  await button(page, 'Count Up Highest total wins.').click();
  await button(page, 'Party').click();
  // Party shows its own game, not the Count Up just chosen in Practice. After the reload, Practice
  // must still have it, so the choice has to outlive the page.
  await expect(page.locator('.game-tile.active:visible')).toHaveText(/Half It/);
  await page.reload();
  await button(page, 'Practice').click();
  await expect(page.locator('.game-tile.active:visible')).toHaveText(/Count Up/);
  await expect(page.locator('.game-tile:visible')).toHaveCount(14);
});
