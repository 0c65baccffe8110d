/*
 * Plays X01 games through their screens, from the picker to the result, and checks what is shown
 * and, for the longest one, what the stored document keeps. The setup is walked button by button,
 * `pick` chooses players by their place in the list, and `enter` types the visits. The visits are
 * chosen to add up exactly to the starting score, so changing one means working out those after it
 * again. Errors of the page are gathered while a test runs and fail it at the end.
 */
import { expect, type Page } from '@playwright/test';
import { test } from '../support/collector';
import { answer, button, enter, expectAccessible, press, stored, watchErrors } from '../support/hands';

interface Stored {
  nights: { status: string; matches: { status: string; winnerId: string | null; legs: { visits: unknown[] }[] }[] }[];
}

/**
 * Reads the texts at once, without the retrying that an expect on a locator does, so the scorer
 * has to be up before this is called.
 */
const remaining = (page: Page) => page.locator('.m1-remaining').allTextContents();
/**
 * The clicks are awaited one after another, so the players are picked in the order given. Places
 * count from zero.
 */
const pick = async (page: Page, ...places: number[]) => {
  for (const place of places) await page.locator('[data-m14-player-id]').nth(place).click();
};

let errors: string[];
test.beforeEach(async ({ page }) => {
  // Watching starts before the page is opened, so that errors during loading count too.
  errors = watchErrors(page);
  await page.goto('/');
});
test.afterEach(() => expect(errors).toEqual([]));

/** From Home to the mode of a 501. */
const choose501 = async (page: Page) => {
  await press(page, 'SELECT A GAME', '501 X01');
  await expect(button(page, 'CONTINUE')).toBeVisible();
};

test('two play first to two legs, from Home to History, over a restart', { tag: '@sizes' }, async ({ page }) => {
  // Accessibility is checked before each group of taps. LEGS and 2 go with the CONTINUE before
  // them, so the format screen is checked with the choice already made.
  for (const step of [['SELECT A GAME'], ['501 X01'], ['CONTINUE', 'LEGS', '2'], ['CONTINUE']]) {
    await expectAccessible(page);
    await press(page, ...step);
  }
  await pick(page, 0, 1);
  for (const step of ['CONTINUE', 'START GAME']) {
    await expectAccessible(page);
    await press(page, step);
  }

  await expectAccessible(page);
  // The visits alternate: the starter takes 180 + 140 + 41 + 100 + 40 = 501 and wins with the
  // ninth, while the other has scored 231.
  await enter(page, 180, 60, 140, 100, 41, 26, 100, 45, 40);
  await expectAccessible(page);
  await answer(page, '1 dart').click();
  await expect(page.getByText('Leg 1 won · Legs 1–0')).toBeVisible();
  await expectAccessible(page);
  await button(page, 'Next leg').click();

  // The other player starts the second leg, which is cut off in the middle of a visit.
  await enter(page, 60, 180, 85);
  // These two digits are not entered before the reload. The 0 pressed after it turns them into a
  // visit of 100.
  await press(page, '1', '0');
  await page.reload();
  await answer(page, 'Resume Match').click();
  // The columns keep their places although the second player began this leg: 501 − 180 = 321, and
  // 501 − 60 − 85 = 356.
  expect(await remaining(page)).toEqual(['321', '356']);
  await expect(page.locator('.m12-current-visit')).toContainText('10');
  await press(page, '0', 'ENTER SCORE');
  // The first player stands at 221 after his 100, so his 100 and 121 end the leg. The 45 and 26
  // belong to the opponent.
  await enter(page, 45, 100, 26, 121);
  await answer(page, '3 darts').click();

  await expect(page.locator('.match-winner')).toContainText('won');
  await expectAccessible(page);
  await button(page, 'Continue').click();
  await expect(page.locator('#main h1')).toHaveText('Casual Play');
  await expectAccessible(page);
  await page.reload();
  const { nights } = await stored<Stored>(page);
  expect(nights).toMatchObject([{ status: 'complete', matches: [{ status: 'completed', winnerId: 'demo_p1' }] }]);
  expect(nights[0]!.matches[0]!.legs.map(leg => leg.visits.length)).toEqual([9, 8]);
});

test('one plays against two, who throw in turn', { tag: '@sizes' }, async ({ page }) => {
  await choose501(page);
  await press(page, '301', 'CONTINUE', 'TEAMS / DOUBLES', 'CONTINUE');
  await pick(page, 0, 1, 2);
  await press(page, 'CONTINUE', 'START GAME');
  for (const thrower of ['Alex', 'Sam', 'Robin', 'Sam']) {
    await expect(page.locator('.m12-visit-side')).toContainText(thrower);
    await enter(page, 60);
  }
  expect(await remaining(page)).toEqual(['181', '181']);
  // The pair goes from 181 by 141 to 40 and then to 0. The 100 between them is Sam's, who throws
  // every second visit.
  await enter(page, 141, 100, 40);
  await answer(page, '2 darts').click();
  await expect(page.locator('.match-winner')).toContainText('won');
});

test('darts are entered one by one, to the double', { tag: '@sizes' }, async ({ page }) => {
  await choose501(page);
  await press(page, 'CUSTOM');
  await page.getByRole('spinbutton', { name: /CUSTOM STARTING SCORE/ }).fill('101');
  await press(page, 'Input each dart', 'CONTINUE', 'CONTINUE');
  await pick(page, 0);
  await press(page, 'CONTINUE', 'START GAME');
  const dart = async (ring: string, number: string) => press(page, ring, number);
  // Treble 20 leaves 41. The single 1 is undone, so 9 leaves 32, which double 16 finishes exactly.
  await dart('Treble', '20');
  await dart('Single', '1');
  await button(page, 'UNDO DART').click();
  await dart('Single', '9');
  await dart('Double', '16');
  await expect(page.locator('.match-winner')).toContainText('won');
});

test('a name is a name, whatever it holds', async ({ page }) => {
  const name = '<img src=x onerror=alert(1)>';
  const alerts: string[] = [];
  // A dialog that has a listener must be answered by it, or the page would hang. The message is
  // kept for the check at the end.
  page.on('dialog', alert => {
    alerts.push(alert.message());
    return alert.dismiss();
  });
  await page.evaluate(given => {
    const { __VqM16BHost: host } = window as unknown as {
      __VqM16BHost: { state: { players: { displayName: string; realName: string }[] }; commit(): void };
    };
    Object.assign(host.state.players[0]!, { displayName: given, realName: given });
    host.commit();
  }, name);
  const shown = async (where: string) =>
    expect(page.locator(where).getByText(name, { exact: false }).first()).toBeVisible();

  await choose501(page);
  // With two legs to win, the 141 below ends only a leg, so the match can still be saved for
  // later.
  await press(page, 'CONTINUE', 'LEGS', '2', 'CONTINUE');
  await shown('#m14-setup-preview-root');
  await pick(page, 0, 1);
  await button(page, 'CONTINUE').click();
  await shown('#m14-setup-preview-root');
  await button(page, 'START GAME').click();
  await shown('#main');
  await enter(page, 180, 60, 180, 60);
  await button(page, 'Open game options').click();
  await shown('.match-tools');
  await button(page, 'Back to scoring').click();
  await enter(page, 141);
  await shown('#modal-root');
  await answer(page, '3 darts').click();
  await shown('#main');
  await page.locator('[data-vq-scorer-home]').click();
  await page.locator('#modal-root').getByRole('button', { name: /SAVE/ }).click();
  await shown('#main');
  await page.locator('[data-nav="home"]').click();
  await shown('#main');
  expect(alerts).toEqual([]);
  // No alert is not enough: an image element would show that the name was parsed as markup even if
  // its handler never ran.
  expect(await page.locator('img[src="x"]').count()).toBe(0);
});
