/*
 * Checks that the acceptance suite and the screen probes, which run inside the live app, leave no
 * trace on whatever the user has open. A test prepares a delicate state, such as typed digits, a
 * scrolled drawer or a half-filled setup, and takes a snapshot of it. It then runs the suite, lets
 * the clock go on and compares a second snapshot. Most tests then carry on from the open screen,
 * which shows that it still works and not only looks the same.
 */
import { expect, type Page } from '@playwright/test';
import type { Row } from '../../src/acceptance/runner';
import { test } from '../support/collector';
import { back, enter, press, start501, stored, watchErrors } from '../support/hands';

// biome-ignore lint/suspicious/noExplicitAny: a harness knows the page by its published names
declare const window: Window & Record<string, any>;

/** All that a run must leave as it is. */
const everything = (page: Page) =>
  page.evaluate(() => {
    window.Vq.Storage.readRaw();
    // Typed text, the caret and scroll offsets are properties and not markup, so the body's HTML
    // would not show their loss. They are read separately.
    const focused = document.activeElement as HTMLInputElement;
    const parts = [...document.querySelectorAll('*')];
    return {
      storage: { ...localStorage },
      document: JSON.stringify(window.__VqM16BHost.state),
      draft: window.VqM14ASetupPreview.diagnostics(),
      marks: [...document.documentElement.attributes].map(({ name, value }) => `${name}=${value}`).sort(),
      barColour: document.querySelector('meta[name="theme-color"]')!.outerHTML,
      page: document.body.outerHTML,
      frames: window.length,
      scrolled: parts.filter(part => part.scrollTop).map(part => [part.className, part.scrollTop]),
      focus: [focused.outerHTML.slice(0, 200), focused.value, focused.selectionStart],
      history: [history.length, history.state, location.href],
    };
  });

/** Runs the suite while starting a casual game throws, and notes whatever reaches the device from then on. */
const runWithFault = (page: Page) =>
  page.evaluate(() => {
    window.reached = [];
    // Notes the name and the start of the first argument, then calls the real operation with its
    // own `this`, so the page behaves as before while being watched.
    const watch = (owner: object, name: string) => {
      const operation = Reflect.get(owner, name);
      Reflect.set(owner, name, function (this: unknown, ...given: unknown[]) {
        window.reached.push(`${name} ${String(given[0]).slice(0, 60)}`);
        return operation.apply(this, given);
      });
    };
    // The methods are replaced on the prototype, because assigning to localStorage itself would
    // store an item of that name.
    for (const name of ['setItem', 'removeItem']) watch(Storage.prototype, name);
    for (const name of ['fetch', 'confirm', 'alert', 'prompt', 'open']) watch(window, name);
    watch(OscillatorNode.prototype, 'start');
    const host = window.__VqM16BHost;
    // The reference is kept to check identity: the host must end up with the very same document
    // object, not an equal copy.
    const { state, startNight } = host;
    host.startNight = () => {
      throw new TypeError('Broken on purpose');
    };
    const rows: Row[] = window.WenloDartsTest.runAcceptanceTests();
    host.startNight = startNight;
    // A row that no longer exists gives undefined, which matches neither expected value, so
    // renaming a row in the suite shows up here.
    const passes = (name: string) => rows.find(row => row.name === name)?.pass;
    return {
      sameDocument: host.state === state,
      passes: [passes('A Season League Night stores its league ID'), passes('Leaving 1 is a bust')],
    };
  });

/**
 * The shared check, called once the delicate state is in place. It needs the clock installed
 * before the page was loaded.
 */
async function expectRunLeavesNothing(page: Page): Promise<void> {
  // Lets the last tap's tone, toast and save pass, and later whatever the run might have left waiting.
  await page.clock.runFor(3000);
  const before = await everything(page);
  // The season night needs the broken start and has to fail, while the bust rule does without it
  // and passes. So one fault neither stops the suite nor spoils its other rows.
  expect(await runWithFault(page)).toEqual({ sameDocument: true, passes: [false, true] });
  // Five more seconds set off timers that the run may have left behind, before the calls and the
  // snapshot are checked.
  await page.clock.runFor(5000);
  expect(await page.evaluate(() => window.reached)).toEqual([]);
  expect(await everything(page)).toEqual(before);
}

test.beforeEach(async ({ page }) => {
  // Installed before a test opens the page, so the page's timers belong to a clock that runFor can
  // move forward.
  await page.clock.install();
});

test('a run during a match leaves the match, the typed digits and the open drawer', async ({ page }) => {
  const errors = watchErrors(page);
  await page.emulateMedia({ colorScheme: 'light' });
  await page.goto('/');
  await start501(page);
  await enter(page, 60);
  await press(page, '4', '5');
  await page.locator('.ui6512-options-button').click();
  // Gives the drawer an offset that a careless redraw would reset to the top.
  await page.locator('.match-tools').evaluate(drawer => drawer.scrollBy(0, 80));
  await expectRunLeavesNothing(page);

  // Going back closes the drawer, and the 45 typed before the run can still be entered: 501 − 60 =
  // 441 and 501 − 45 = 456.
  expect(await back(page)).toBe(true);
  await press(page, 'ENTER SCORE');
  await expect(page.locator('.m1-remaining')).toHaveText(['441', '456']);
  expect(errors).toEqual([]);
});

test('a run under an open setup leaves its draft, its search and the way back', async ({ page }) => {
  const errors = watchErrors(page);
  await page.goto('/');
  await press(page, 'SELECT A GAME', '701 X01', 'CONTINUE', 'CONTINUE');
  await page.locator('[data-m14-player-id]').first().click();
  await page.locator('#m14-setup-preview-root input[type="search"]').pressSequentially('Sa');
  // A run ends with a draw, and the picker under the setup has had none since its tile was tapped.
  await page.evaluate(() => window.vqFinalizeColdStartAfterQa());
  await expectRunLeavesNothing(page);

  // Typed at the keyboard and not into a named field, so the letter completes "Sam" only if the
  // search still has its focus and caret.
  await page.keyboard.type('m');
  await page.locator('[data-m14-player-id]:visible').click();
  await press(page, 'CONTINUE', 'START GAME');
  await expect(page.locator('.m1-player-name')).toHaveText([/Alex/, /Sam/]);
  // Just the game started by hand is stored, and none of the nights that the run played.
  expect((await stored<{ nights: unknown[] }>(page)).nights).toHaveLength(1);
  expect(errors).toEqual([]);
});

test.describe('on a Chinese device', () => {
  // Expectations written for English texts could fail under another language, so the rows are run
  // here once with a Chinese locale.
  test.use({ locale: 'zh-CN' });

  test('every row passes under an open account dialog, which still works afterwards', async ({ page }) => {
    const errors = watchErrors(page);
    await page.goto('/');
    await page.evaluate(() => window.VqPlayerAccounts.open());
    await page.locator('#pa-dialog input').first().pressSequentially('sam@');
    await page.clock.runFor(3000);
    const before = await everything(page);
    const rows: Row[] = await page.evaluate(() => window.WenloDartsTest.runAcceptanceTests());
    // Compared as a list of failed rows, so a failure prints which they were. No fault is planted
    // in this run.
    expect(rows.filter(row => !row.pass)).toEqual([]);
    await page.clock.runFor(5000);
    expect(await everything(page)).toEqual(before);

    await page.locator('#pa-close').click();
    await expect(page.locator('#pa-dialog')).toHaveCount(0);
    expect(errors).toEqual([]);
  });
});

test('the snapshots and the probe of the options measure real screens, and leave an open setup alone', async ({
  page,
}) => {
  const errors = watchErrors(page);
  await page.goto('/');
  await press(page, 'SELECT A GAME', '701 X01', 'CONTINUE');
  await page.clock.runFor(3000);
  const before = await everything(page);
  // The three measurements share one call, so each must cope with what the one before it left
  // behind.
  const measured = await page.evaluate(() => [
    window.VqM15DR3LeagueShell.viewportSnapshot(),
    window.VqM15DR4LeagueTeams.viewportSnapshot(),
    window.VqSetupOptionsAccessibilityHotfix.fixtureProbe(),
  ]);
  expect(measured).toMatchObject([
    { viewport: page.viewportSize(), openLeague: { present: true }, night: { footerInside: true, bodyScroll: false } },
    { sharedStageOwnersIntact: true, sections: { stages: { primaryInside: true, labels: ['PLAYERS', 'STAGES'] } } },
    { lastReachable: true, kept: true, modified: true },
  ]);
  // Gives delayed work of the probes time to show before the comparison.
  await page.clock.runFor(5000);
  expect(await everything(page)).toEqual(before);

  // A forced redraw must keep the same game and step in a single root. Two roots would mean that
  // the setup was drawn beside the old one.
  const setup = { roots: 1, active: true, game: 'x01-701', step: 3 };
  expect(await page.evaluate(() => window.VqM14RoutingTrace.rerenderProbe())).toEqual({
    before: setup,
    after: { ...setup, legacyVisible: false },
  });
  expect(errors).toEqual([]);
});
