/*
 * Covers what happens to a match once visits are on the board: correcting, leaving, resuming,
 * giving up, finishing, reopening and discarding it. `play` starts a match from inside the page
 * and skips the setup, `enter` adds visits, and `score` and `visits` compare the screen with the
 * stored document. Two ways back are tried, the browser's own and the `back` helper, because
 * neither may lead into a game that no longer exists. Native questions need a listener set before
 * the tap that raises them, and dialogs of the app are answered by their buttons.
 */
import { expect, type Page } from '@playwright/test';
import type { StateDocument } from '../../src/data/records';
import { test } from '../support/collector';
import { answer, back, button, dialog, enter, press, stored, watchErrors } from '../support/hands';

interface Stored {
  nights: { status: string; matches: { status: string; engine: { visits: { score: number }[] } | null }[] }[];
}
/**
 * Gives the scores of the first match of the first night. Without a night or an engine the list is
 * empty, so an empty list alone does not tell a fresh match from a deleted one.
 */
const visits = async (page: Page) =>
  (await stored<Stored>(page)).nights[0]?.matches[0]?.engine?.visits.map(visit => visit.score) ?? [];

/** Starts a game of the first two players. */
const play = (page: Page, start = 301, options: object = {}) =>
  page.evaluate(
    ([start, given]) => {
      const { __VqM16BHost: host } = window as unknown as {
        __VqM16BHost: { state: { players: { id: string }[] }; startCasualGame(...args: unknown[]): void };
      };
      const ids = host.state.players.slice(0, 2).map(player => player.id);
      // The date is fixed, so the match does not depend on the day of the run.
      host.startCasualGame('2026-02-01', ids, 'x01-custom', 1, start, 'double', false, given);
    },
    [start, options] as const,
  );

/**
 * Players count from zero in the order of the columns. A column may hold more than one output, and
 * the first is the score left.
 */
const score = (page: Page, player: number) => page.locator('[data-m1-player]').nth(player).locator('output').first();

test.beforeEach(({ page }) => page.goto('/'));

test('a mistake is corrected two visits later', async ({ page }) => {
  await play(page);
  await enter(page, 60, 45, 100, 26);
  await button(page, 'Open game options').click();
  await page.locator('[data-ui659-running-scores]').click();
  // The drawer is closed and opened once more, so the log has to come up from a second opening
  // too.
  await button(page, 'Back to scoring').click();
  await button(page, 'Open game options').click();
  await page.locator('[data-ui659-running-scores]').click();
  await page.locator('.running-log summary').last().click();
  // The 45 is the second player's first visit. The 100 and the 26 came after it, which are the two
  // that the question announces.
  await page.getByRole('button', { name: /Visit 1 .*45/ }).click();
  await expect(dialog(page)).toContainText('2 later recorded visits will also be removed.');
  await answer(page, 'CHANGE VISIT').click();

  await expect(page.locator('.m12-current-visit')).toContainText('45');
  // The old 45 is back in the entry but no longer counts, so the player is at the full 301 again.
  await expect(score(page, 1)).toHaveText('301');
  // One deletion for each of the two digits; otherwise the new number would be typed behind the
  // old one.
  for (const _digit of '45') await button(page, 'Delete last input digit').click();
  await enter(page, 54);
  // 301 − 54 = 247. The later visits are gone from the stored document as well.
  await expect(score(page, 1)).toHaveText('247');
  expect(await visits(page)).toEqual([60, 54]);
});

test('the last visit is taken back after a question that says so', async ({ page }) => {
  await play(page);
  await enter(page, 60, 45);
  // An unfinished entry is left standing on purpose, because the question has to mention that it
  // will be lost.
  await button(page, '4').click();
  await button(page, 'Undo previous visit').click();
  await expect(dialog(page)).toContainText('The current uncommitted score entry will be cleared.');
  await answer(page, 'CANCEL').click();
  expect(await visits(page)).toEqual([60, 45]);
  await button(page, 'Undo previous visit').click();
  await answer(page, 'GO BACK').click();
  await expect(score(page, 1)).toHaveText('301');
  expect(await visits(page)).toEqual([60]);
});

test('order, thrower and display are changed from the drawer, and shown at once', { tag: '@sizes' }, async ({
  page,
}) => {
  await play(page);
  // Read anew on each call, since changing the order changes who is in the first column.
  const first = () => page.locator('[data-m1-player]').first().getAttribute('data-m1-player');
  const starter = await first();
  const options = () => button(page, 'Open game options').click();
  await options();
  await page.getByRole('button', { name: 'CHANGE PLAYER ORDER' }).click();
  await dialog(page).getByRole('button', { name: 'MOVE DOWN' }).first().click();
  await answer(page, 'APPLY NOW').click();
  // Awaited before the column is read, because reading an attribute does not retry.
  await expect(page.locator('#toast')).toHaveText('Throw order updated');
  expect(await first()).not.toBe(starter);

  await enter(page, 60);
  await options();
  await page.getByRole('button', { name: 'CHANGE PLAYER ORDER' }).click();
  // A visit has been thrown by now, so the new order is kept for the next leg and the drawer says
  // so.
  await answer(page, 'APPLY FROM NEXT LEG').click();
  await options();
  await expect(page.locator('.match-tools')).toContainText('NEXT LEG ORDER SAVED');

  const stats = page.locator('[data-m1-stat="PPR"]');
  // Proves that the stats are there at first; without it the count of zero below would also pass
  // if they had never been shown.
  await expect(stats).not.toHaveCount(0);
  await page.getByLabel('Show stats below name').click();
  await expect(stats).toHaveCount(0);
  // The switch redraws the page and must still hold the focus, or a keyboard user would lose the
  // place.
  await expect(page.getByLabel('Show stats below name')).toBeFocused();
  // Back closes the open drawer first and does not leave the match.
  expect(await back(page)).toBe(true);
  await expect(page.locator('.match-tools')).toBeHidden();
});

test('a match that is left is asked about, kept, and taken up with the typed digits in place', async ({ page }) => {
  await play(page);
  await enter(page, 60);
  await button(page, '4').click();

  // The browser's Back only raises the question. Staying must leave the score at 301 − 60 = 241.
  await page.goBack();
  await expect(dialog(page)).toContainText('Abandon this game?');
  await answer(page, 'STAY / CANCEL').click();
  await expect(score(page, 0)).toHaveText('241');

  await button(page, 'Vq Vantor Lab Home').click();
  await answer(page, 'SAVE FOR LATER').click();
  await expect(page.locator('#main h1')).toHaveText('HOME');
  await button(page, 'Resume Game').click();
  // The digit was typed but never entered as a visit, yet it is kept while the match is put away,
  // and over the reload further down as well.
  await expect(page.locator('.m12-current-visit')).toContainText('4');

  await button(page, 'EXIT GAME').click();
  await answer(page, 'SAVE FOR LATER').click();
  await expect(page.locator('#main h1')).toHaveText('Casual Play');
  await page.reload();
  // The unfinished match is offered after the reload. Later puts the offer aside without deleting
  // anything, so Resume still finds it.
  await answer(page, 'Later').click();
  await button(page, 'Resume').click();
  await expect(score(page, 0)).toHaveText('241');
  await expect(page.locator('.m12-current-visit')).toContainText('4');

  // This way back leaves without a question and keeps the visit already entered.
  expect(await back(page)).toBe(true);
  await expect(dialog(page)).toHaveCount(0);
  expect(await visits(page)).toEqual([60]);
});

test('a game that is given up is gone, and the picker opens on it', async ({ page }) => {
  await play(page);
  await enter(page, 60);
  await button(page, 'EXIT GAME').click();
  await answer(page, 'ABANDON / EXIT').click();
  await expect(page.locator('#toast')).toHaveText('Standalone game deleted');
  // The match was started as 'x01-custom', but the picker opens on the tile that fits its start of
  // 301.
  expect(await stored<Stored>(page)).toMatchObject({ nights: [], ui: { page: 'games', selectedGame: 'x01-301' } });
});

test('a winner stands on one line, and a long name beside it smaller and whole', { tag: '@sizes' }, async ({
  page,
}) => {
  await page.evaluate(() => {
    const { state } = (window as unknown as { __VqM16BHost: { state: StateDocument } }).__VqM16BHost;
    const names = ['Dave Miller', 'Bartholomew Featherstonehaugh-Cholmondeley of Westbury Harbour'];
    names.forEach((name, place) => {
      Object.assign(state.players[place]!, { realName: name, displayName: name, nameMode: 'real' });
    });
  });
  await play(page, 101);
  // The first player goes 101 − 61 − 40 = 0, so the short name is the winner's.
  await enter(page, 61, 45, 40);
  await answer(page, '2 darts').click();
  const [winner, other] = await page.locator('.match-side > p').evaluateAll(names =>
    names.map(name => {
      const size = Number.parseFloat(getComputedStyle(name).fontSize);
      return {
        size,
        lines: Math.round(name.scrollHeight / size / 1.1),
        cut: name.scrollHeight - name.clientHeight > size / 2,
      };
    }),
  );
  expect(winner).toMatchObject({ lines: 1, cut: false });
  expect(other!.cut).toBe(false);
  expect(other!.size).toBeLessThan(winner!.size);
});

test('a finished match is reviewed, thrown again, finished and kept', { tag: '@sizes' }, async ({ page }) => {
  const questions: string[] = [];
  page.on('dialog', question => {
    questions.push(question.message());
    return question.accept();
  });
  // Used again after the reset, to show that the match can be thrown a second time to the same
  // end.
  const win = async () => {
    await enter(page, 61, 45, 40);
    await answer(page, '2 darts').click();
    await expect(page.locator('.match-winner')).toContainText('won');
    // Read from the oche, and gone on from, without a stroke.
    for (const first of ['.match-side >> nth=0', '.match-side >> nth=1', '[data-vq37-action="continue"]']) {
      await expect(page.locator(first)).toBeInViewport({ ratio: 1 });
    }
  };
  await play(page, 101);
  await win();
  await button(page, 'Review').click();
  await expect(dialog(page)).toContainText('61 · 101 → 40');
  // Close is the only button that can be pressed, so a review cannot change the result.
  await expect(dialog(page).locator('button:enabled')).toHaveText(['Close']);
  await answer(page, 'Close').click();

  await button(page, 'Reset').click();
  // `pop` also takes the question off the list, so the later comparison sees only what was asked
  // after it.
  expect(questions.pop()).toContain('Reset this entire 101 X01 match?');
  await expect(score(page, 0)).toHaveText('101');
  expect(await visits(page)).toEqual([]);
  await win();
  await button(page, 'Continue').click();
  await expect(page.locator('#main h1')).toHaveText('Casual Play');
  expect((await stored<Stored>(page)).nights).toMatchObject([
    { status: 'complete', matches: [{ status: 'completed' }] },
  ]);

  await page.locator('[data-nav="more"]').click();
  await page.locator('[data-page="history"]').click();
  // The match has a fixed date, so the list is widened to all seasons and does not depend on the
  // one preselected.
  await page.locator('#history-season').selectOption('all');
  await button(page, 'Game Details').click();
  await expect(page.locator('.match-winner')).toContainText('won');
  await button(page, 'Reopen Standalone Game').click();
  expect(questions).toEqual(['Reopen this standalone game and allow its result to change?']);
  // Saved without a new visit: reopening alone must not lose the result.
  await button(page, 'Save Game to Vantor Log').click();
  await expect(button(page, 'Reopen Standalone Game')).toBeVisible();

  await press(page, 'Reopen Standalone Game', /^Review Result/, 'Reset');
  await page.reload();
  await answer(page, 'Discard Local Attempt').click();
  // The reset has deleted the recorded result already.
  expect(questions.at(-1)).toBe('Discard this local unfinished scoring attempt? The server fixture is not deleted.');
});

test('neither Back leads into a match that was discarded', async ({ page }) => {
  // Set after the page has opened, so it covers the reload and the steps back, which could fail on
  // a match that is gone.
  const errors = watchErrors(page);
  page.on('dialog', question => question.accept());
  await play(page);
  await enter(page, 60);
  await page.reload();
  await answer(page, 'Discard Local Attempt').click();
  // Waits until the discarding has led to the next screen; going back sooner would start from the
  // wrong place.
  await expect(button(page, 'Cancel')).toBeVisible();
  await page.goBack();
  await expect(page.locator('#main')).not.toBeEmpty();
  await back(page);
  await expect(page.locator('#main .m1-remaining')).toHaveCount(0);
  expect(errors).toEqual([]);
});

test('neither Back leads into a game that is over or given up', async ({ page }) => {
  const heading = page.locator('#main h1');
  // One visit of 101 wins at once, which leaves the shortest trail of screens to go back through.
  const finish = async () => {
    await play(page, 101);
    await enter(page, 101);
    await answer(page, '3 darts').click();
    await button(page, 'Continue').click();
  };
  await finish();
  await back(page);
  await expect(heading).toHaveText('HOME');

  await finish();
  await page.locator('[data-nav="home"]').click();
  // Jumps two entries in one go, past the screen just left, to where the finished game was. The
  // picker must be there instead.
  await page.evaluate(() => history.go(-2));
  await expect(heading).toHaveText('Casual Play');
  await back(page);
  await expect(heading).toHaveText('HOME');

  await play(page);
  await press(page, 'EXIT GAME', 'ABANDON / EXIT');
  await page.goBack();
  await expect(heading).toHaveText('Casual Play');
});

test('the head of the running scores is readable on the narrowest phone', async ({ page }) => {
  await play(page);
  await press(page, 'Open game options', /RUNNING SCORES/);
  for (const width of [320, 360, 430, 480]) {
    await page.setViewportSize({ width, height: 800 });
    const cut = await page
      .locator('.match-tools-head, .match-tools-head > *')
      .evaluateAll(parts => parts.filter(part => part.scrollWidth > part.clientWidth).map(part => part.textContent));
    expect(cut, `at ${width}`).toEqual([]);
  }
});

test('a match cut off by a restart is offered with its score', async ({ page }) => {
  await play(page);
  await enter(page, 60, 45);
  await page.reload();
  await expect(dialog(page)).toContainText('UNFINISHED MATCH FOUND');
  // 301 − 60 = 241 and 301 − 45 = 256, so the offer shows both scores as they stood.
  await expect(dialog(page)).toContainText(/ 241 · .* 256/);
  await answer(page, 'Resume Match').click();
  await enter(page, 41);
  expect(await visits(page)).toEqual([60, 45, 41]);

  await page.reload();
  // Registered before the tap, because the native question opens during it and has to be accepted
  // then.
  page.once('dialog', question => question.accept());
  await answer(page, 'Discard Local Attempt').click();
  await expect(page.locator('#toast')).toHaveText('Local attempt discarded');
  // Discarding keeps the night and its match but empties the attempt, unlike giving a game up,
  // which removes the night.
  expect((await stored<Stored>(page)).nights).toMatchObject([{ matches: [{ status: 'not-started', engine: null }] }]);
  await page.reload();
  // The heading is awaited first, so that the missing dialog is not simply a page that has not
  // been drawn yet.
  await expect(page.locator('#main h1')).toBeVisible();
  await expect(dialog(page)).toHaveCount(0);
});
