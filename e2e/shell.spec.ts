/*
 * Checks what surrounds the single pages: the navigation bar, Back, sideways strokes, dialogs,
 * focus and the size of controls. Each test starts at Home and moves on by taps, or by calls into
 * objects the page puts on its window when only the result of a longer way is needed. Back is
 * tried both as the browser's own and through the helper, whose answer tells whether there was
 * anything left to go back from. Where a test replaces part of the browser, it does so in a script
 * that runs before the page's own, and then reloads.
 */
import { expect, type Page } from '@playwright/test';
import { asIfTyped, test } from './support/collector';
import { back, tapAtOnce } from './support/hands';

const heading = (page: Page) => page.locator('#main h1');
const go = (page: Page, section: string) =>
  page.locator('#nav').getByRole('button', { name: section, exact: true }).click();

/** Starts a game of the first two players. */
const play = (page: Page) =>
  page.evaluate(() => {
    // The cast names only the two members used here. Starting the game through the host skips the
    // whole setup, so these tests do not depend on its steps.
    const { __VqM16BHost: host } = window as unknown as {
      __VqM16BHost: { state: { players: { id: string }[] }; startCasualGame(...args: unknown[]): void };
    };
    const ids = host.state.players.slice(0, 2).map(player => player.id);
    host.startCasualGame('2026-02-01', ids, 'x01-501', 1);
  });

test.beforeEach(({ page }) => page.goto('/'));

test('the sections are reached by the bar, and left by Back, one by one', async ({ page }) => {
  for (const [section, title] of [
    ['Play', 'Casual Play'],
    ['Players', 'Players'],
    ['More', 'History, records & configuration'],
  ] as const) {
    await go(page, section);
    await expect(heading(page)).toHaveText(title);
    await expect(page.locator('#nav [aria-current="page"]')).toHaveAccessibleName(section);
  }
  // The way here was Home, Play, Players, More, and it is undone in reverse. The helper answers
  // true for Players and Play, and false at Home, where nothing is left.
  await page.goBack();
  await expect(heading(page)).toHaveText('Players');
  expect(await back(page)).toBe(true);
  await expect(heading(page)).toHaveText('Casual Play');
  expect(await back(page)).toBe(true);
  await expect(heading(page)).toHaveText('HOME');
  expect(await back(page)).toBe(false);
});

test("the browser's Back closes a dialog, asks before a match is left, and then leads on", async ({ page }) => {
  const dialog = page.getByRole('dialog');
  await go(page, 'Players');
  await go(page, 'Play');
  await play(page);
  await page.getByRole('button', { name: 'Open game options' }).click();
  // The first Back only closes the options. The match stays, and no question about leaving it may
  // appear yet.
  await page.goBack();
  await expect(page.locator('.match-tools')).toBeHidden();
  await expect(dialog).toHaveCount(0);

  // With the options gone, the same Back now means leaving the match, and so brings up the
  // question.
  await page.goBack();
  await page.getByRole('button', { name: 'SAVE FOR LATER' }).click();
  await expect(heading(page)).toHaveText('Casual Play');
  await page.getByRole('button', { name: 'Abandon' }).click();
  // Back closes the question about abandoning without answering it, and the page beneath stays
  // where it is.
  await page.goBack();
  await expect(dialog).toHaveCount(0);
  await expect(heading(page)).toHaveText('Casual Play');
  // The match and its dialogs must have left no steps of their own behind: the next Back leads to
  // Players, the section opened before Play.
  await page.goBack();
  await expect(heading(page)).toHaveText('Players');
});

test('a page that Back returns to shows what was chosen there last', async ({ page }) => {
  const family = page.locator('.game-tab[aria-pressed="true"]');
  await page.locator('#main').getByRole('button', { name: /^X01/ }).click();
  // The picker was opened on X01 and then switched to Party, so coming back to X01 would show that
  // only the way in was remembered.
  await page.getByRole('button', { name: 'Party', exact: true }).click();
  await page.getByRole('button', { name: 'Back to menu' }).click();
  await page.goBack();
  await expect(family).toHaveText('Party');
});

/** How each setup is opened, and what leads on from its first step. */
const SETUPS: Record<string, [open: string[], next: string]> = {
  'a practice game': [['[data-open-category="practice"]'], '[data-ui657-next]'],
  'a game of X01': [['[data-open-category="x01"]', '[data-ui657-next]', '[data-m14-continue]'], '[data-m14-continue]'],
  'a tournament': [['[data-nav="tournaments"]', '[data-v47-new-tournament]'], '[data-ui657-tournament-next]'],
  'a night by itself': [['[data-nav="leagues"]', '[data-start-match-night]'], '[data-night-step="1"]'],
};
for (const [setup, [open, next]] of Object.entries(SETUPS)) {
  test(`Back goes through the setup of ${setup} step by step`, async ({ page }) => {
    const step = page.locator('.m14-stepper:visible [aria-current="step"]');
    await tapAtOnce(page, ...open);
    // The text is read as it is displayed, and the checks below ask for innerText as well. By
    // default they would compare the raw text content, which can differ in case or in hidden
    // parts.
    const first = await step.innerText();
    const name = page.getByLabel('Tournament name');
    // Only a setup that shows this field on its first step gets a name; the others go straight on.
    if (await name.isVisible()) await name.fill('Winter Cup');
    await page.locator(next).click();
    const second = await step.innerText();
    // Without this, a button that led nowhere would let every check of Back below pass.
    expect(second).not.toBe(first);
    // The step is undone twice, once by the browser's Back and once, after going forward again, by
    // the helper.
    await page.goBack();
    await expect(step).toHaveText(first, { useInnerText: true });
    await page.locator(next).click();
    await expect(step).toHaveText(second, { useInnerText: true });
    expect(await back(page)).toBe(true);
    await expect(step).toHaveText(first, { useInnerText: true });
  });
}

test('the marks of the page tell of a setup that lies over it', async ({ page }) => {
  const body = page.locator('body');
  await page.locator('#main').getByRole('button', { name: /^X01/ }).click();
  await expect(body).toHaveClass(/vq39-selection/);
  await page.getByRole('button', { name: /^701/ }).click();
  await expect(page.getByRole('dialog')).toBeVisible();
  // The page beneath is still the picker, but its mark must go while the dialog lies over it.
  await expect(body).not.toHaveClass(/vq39-selection/);
});

test('a restart comes back to the page that was left', async ({ page }) => {
  await go(page, 'Players');
  await page.reload();
  await expect(heading(page)).toHaveText('Players');
});

/** A finger's stroke to the left. */
const stroke = (page: Page, selector: string) =>
  page.evaluate(from => {
    const target = document.querySelector(from)!;
    // The events bubble, so handlers further up hear them too. From 300 to 150 the finger goes 150
    // pixels to the left, and with no clientY given the stroke is level.
    const send = (type: string, clientX: number) =>
      target.dispatchEvent(
        new PointerEvent(type, { bubbles: true, pointerType: 'touch', isPrimary: true, pointerId: 1, clientX }),
      );
    send('pointerdown', 300);
    send('pointerup', 150);
  }, selector);

test('a sideways stroke leads to the next section, but not from a button', async ({ page }) => {
  // The tile comes first because it must change nothing. The same stroke from the title then shows
  // that the movement itself is long enough to count.
  await stroke(page, '#main .home-game-tile');
  await expect(heading(page)).toHaveText('HOME');
  await stroke(page, '#main .page-title');
  await expect(heading(page)).toHaveText('Casual Play');
});

test('the options of a match keep a stroke for themselves', async ({ page }) => {
  await play(page);
  // The shell is asked directly, because the options are not open here and a closed panel cannot
  // be stroked by a finger.
  const keeps = await page
    .locator('.match-tools h2')
    .first()
    .evaluate(title => {
      const shell = window as unknown as { VqApplicationShellHotfix: { swipeProtected(target: Element): boolean } };
      return shell.VqApplicationShellHotfix.swipeProtected(title);
    });
  expect(keeps).toBe(true);
});

test('what is done beside a dialog reaches neither the page nor its focus', async ({ page }) => {
  await play(page);
  await back(page);
  await go(page, 'Play');
  const opener = page.getByRole('button', { name: 'Abandon' });
  await opener.click();
  // The click lands in the window's corner, beside the dialog, and the stroke starts on the layer
  // around it. Neither may close the dialog, turn the page or make it forget which button opened
  // it.
  await page.mouse.click(4, 4);
  await stroke(page, '.modal-wrap');
  await expect(heading(page)).toHaveText('Casual Play');
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(opener).toBeFocused();
});

test('a dialog ends above the on-screen keyboard, with the field that is typed in', { tag: '@sizes' }, async ({
  page,
}) => {
  await page.addInitScript(() => {
    const { innerWidth: width, innerHeight: height } = window;
    // No on-screen keyboard appears in a test, so a plain event target takes the place of the
    // visual viewport, with a height that can be set at will. It starts at the window's full size.
    const viewport = Object.assign(new EventTarget(), { width, height, offsetTop: 0, offsetLeft: 0, scale: 1 });
    Object.defineProperty(window, 'visualViewport', { value: viewport });
  });
  await page.reload();
  await play(page);
  await page.getByRole('button', { name: 'EXIT GAME' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.evaluate(surface => {
    // Twelve more fields make the dialog long, and they go in before its last child, which holds
    // the answers. The fifth one is then typed in.
    const fields = Array.from({ length: 12 }, () => document.createElement('input'));
    surface.lastElementChild!.before(...fields);
  });
  const field = dialog.locator('input').nth(4);
  await field.focus();
  const free = 360;
  await page.evaluate(height => {
    // Object.assign gives back the viewport itself, so the new height is already in place when its
    // listeners hear of the resize.
    Object.assign(window.visualViewport!, { height }).dispatchEvent(new Event('resize'));
  }, free);
  const edges = () =>
    dialog.evaluate(surface => {
      const [field, answers] = [document.activeElement!, surface.lastElementChild!];
      return [
        surface.getBoundingClientRect().bottom,
        field.getBoundingClientRect().bottom,
        answers.getBoundingClientRect().top,
      ];
    });
  // The dialog may need a moment to shrink, so its lower edge is asked for until it lies within
  // the free 360 pixels. Only then are the other edges measured.
  await expect.poll(async () => (await edges())[0]).toBeLessThanOrEqual(free);
  const [, typedIn, answers] = await edges();
  // The field has to end where the answers begin, or above. With answers from 300 on, a field that
  // ends at 250 can be seen, and one that ends at 320 would be partly covered.
  expect(typedIn).toBeLessThanOrEqual(answers!);
});

test("a dialog's way out stands first and its main button last", async ({ page }) => {
  await page.locator('[data-nav="players"]:visible').click();
  await page.getByRole('button', { name: 'Quick Add', exact: true }).click();
  // Sorted by where they are seen, not by their order in the markup, since a style can rearrange
  // them. Buttons of equal height on the screen give a difference of 0, and then the left edge
  // decides.
  const asSeen = await page.locator('.modal > .button-row > button').evaluateAll(buttons =>
    buttons
      .map(button => ({ text: button.textContent, box: button.getBoundingClientRect() }))
      .sort((a, b) => a.box.top - b.box.top || a.box.left - b.box.left)
      .map(({ text }) => text),
  );
  expect(asSeen).toEqual(['Cancel', 'Preview', 'Create Players']);
});

test('a dialog keeps the keyboard, survives a redraw with the caret in place, and gives the focus back', async ({
  page,
}) => {
  asIfTyped('Title', 'OK');
  const opener = page.getByRole('button', { name: 'SELECT A GAME' });
  await opener.focus();
  await page.evaluate(() => {
    const { App } = (window as unknown as { Vq: { Shell: { App: Record<string, (...args: unknown[]) => unknown> } } })
      .Vq.Shell;
    const panel = document.createElement('div');
    panel.id = 'test-panel';
    panel.setAttribute('data-vq-sync-dialog', '');
    const form = '<h2>Title</h2><input id="first" value="abcdef"><button id="last">OK</button>';
    panel.innerHTML = form;
    // It takes the place of a panel with its id, and that one's opener.
    App.mountDialog!(panel.cloneNode(true));
    App.mountDialog!(panel, '#first', null);
    // The two events let the test set off a redraw and a closing from outside, while the panel and
    // its markup stay in this function. The redraw brings in the same markup again, so the field
    // is found by its id.
    panel.addEventListener('redraw', () => App.replaceDialogContent!(panel, form, { preserveFocus: true }));
    panel.addEventListener('done', () => App.closeDialog!(panel));
  });
  const [first, last] = [page.locator('#first'), page.locator('#last')];
  await expect(first).toBeFocused();
  // From the first control backwards and from the last one forwards, the focus must go round
  // inside the dialog and not out to the page.
  await page.keyboard.press('Shift+Tab');
  await expect(last).toBeFocused();
  await page.keyboard.press('Tab');
  await expect(first).toBeFocused();
  // Marks the "cd" of "abcdef". The field that comes with the redraw must show the same 2 and 4.
  await first.evaluate((field: HTMLInputElement) => field.setSelectionRange(2, 4));
  await page.locator('#test-panel').dispatchEvent('redraw');
  await expect(first).toBeFocused();
  expect(await first.evaluate((field: HTMLInputElement) => [field.selectionStart, field.selectionEnd])).toEqual([2, 4]);
  await page.locator('#test-panel').dispatchEvent('done');
  // The second mounting named no opener, so this can only be the button that had the focus when
  // the first panel was mounted.
  await expect(opener).toBeFocused();
});

test('no page scrolls sideways, and its controls are large enough for a thumb', { tag: '@sizes' }, async ({ page }) => {
  for (const section of ['Home', 'Play', 'More']) {
    await go(page, section);
    expect(await page.evaluate(() => document.documentElement.scrollWidth <= window.innerWidth)).toBe(true);
    const heights = await page
      .locator('#main button')
      .evaluateAll(all => all.map(one => one.getBoundingClientRect().height));
    // The lowest button decides for its whole page.
    expect(Math.min(...heights)).toBeGreaterThanOrEqual(44);
  }
});

test('what an older page script adds to the setup dialog for teams does not stay there', async ({ page }) => {
  const setup = page.locator('#m14-setup-preview-root');
  await page.evaluate(() => {
    location.hash = '#m14-setup-preview';
  });
  await setup.locator('h2').evaluate(title => {
    // The rule added along with the block serves as a witness. As it is still there, the block was
    // taken out by itself, and not lost in a redraw of the whole dialog.
    title.insertAdjacentHTML('afterend', '<div class="t641-team-setup"></div><hr>');
  });
  await expect(setup.locator('hr')).toHaveCount(1);
  await expect(setup.locator('.t641-team-setup')).toHaveCount(0);
});
