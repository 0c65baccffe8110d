/*
 * Drives the setup of a game as a player would, through the steps OPTIONS, MODE, PLAYERS and TURN
 * ORDER and on into the running game. A hook opens it from the tile 501 X01, so a test begins on
 * OPTIONS unless it navigates again. Taps go through the support helpers, while the page's own
 * globals are called where a tap cannot do the job, such as a redraw between two keystrokes or a
 * look at the draft. The screen is then compared with that draft or with the started game.
 */
import { expect, type Page } from '@playwright/test';
import { test } from '../support/collector';
import { back, button, press } from '../support/hands';

const title = (page: Page) => page.locator('#m14-setup-preview-root h2');
const cards = (page: Page) => page.locator('[data-m14-player-id]');
const nameOf = (page: Page, card: number) => cards(page).nth(card).locator('strong').innerText();
/**
 * Finds whatever is pressed on the step now shown, so the count means selected players only while
 * the PLAYERS step is open.
 */
const chosen = (page: Page) => page.locator('#m14-setup-preview-root [aria-pressed="true"]');
const throwers = (page: Page) => page.locator('.m14-order strong').allInnerTexts();

/**
 * Types just the globals these tests call. They exist in the page and not in the test process, so
 * each use is a cast inside page.evaluate.
 */
interface SetupWindow {
  Vq: {
    Setup: { render(): void; read(): Record<string, unknown>; enter(gameId: string): boolean };
    Router: { go(page: string): void };
  };
  VqM14ASetupPreview: { changeSetupDraft(kind: string, value: unknown): unknown };
  VqM14R5FamilyColorOwnership: {
    homeAccent(family: string): string;
    setupProbe(gameId: string): Record<string, string> | null;
  };
}
/**
 * Renders with no change to the draft, which lets a test check that focus, caret and half-typed
 * text outlive a redraw.
 */
const redraw = (page: Page) => page.evaluate(() => (window as unknown as SetupWindow).Vq.Setup.render());
const draft = (page: Page) => page.evaluate(() => (window as unknown as SetupWindow).Vq.Setup.read());

test.beforeEach(async ({ page }) => {
  await page.goto('/');
  await page.locator('[data-open-category="x01"]').click();
  await press(page, '501 X01');
});

test('players, from the tile to the first throw, with a score typed, a rule changed and steps taken back', async ({
  page,
}) => {
  await expect(title(page)).toHaveText('X01 · OPTIONS');
  await press(page, 'CUSTOM');
  const score = page.getByRole('spinbutton', { name: /CUSTOM STARTING SCORE/ });
  // 100 lies one below the lowest allowed score, so the message appears and CONTINUE is locked.
  await score.fill('100');
  await expect(page.getByText('Starting score must be a whole number from 101 to 1501.')).toBeVisible();
  await expect(button(page, 'CONTINUE')).toBeDisabled();
  // Backspace and 1 turn 100 into 10 and then 101. The 0 typed after the redraw must land behind
  // it and give 1010; a caret reset to the front would give 0101.
  await score.press('End');
  await score.press('Backspace');
  await score.press('1');
  await redraw(page);
  await expect(score).toBeFocused();
  await page.keyboard.type('0');
  await expect(score).toHaveValue('1010');
  // The click has to select the whole number: typing 101 then replaces 1010 instead of being
  // inserted into it.
  await score.click();
  await page.keyboard.type('101');
  await expect(score).toHaveValue('101');
  await press(page, '701', 'CONTINUE');

  await press(page, 'LEGS', '3', 'CONTINUE');
  await expect(button(page, 'CONTINUE')).toBeDisabled();
  await expect(page.getByText('Select at least 1 Player.')).toBeVisible();
  const names = [await nameOf(page, 0), await nameOf(page, 1), await nameOf(page, 2)];
  // The tapping order differs from the order of the cards on purpose, because it decides who
  // throws first: card 2 gets the mark 1.
  for (const card of [2, 0, 1]) await cards(page).nth(card).click();
  await expect(cards(page).nth(2).locator('.m14-pick')).toHaveText('1');

  // One step back by the helper and one by the browser lead from PLAYERS over MODE to OPTIONS, so
  // both ways must move a single step.
  expect(await back(page)).toBe(true);
  await page.goBack();
  await expect(title(page)).toHaveText('X01 · OPTIONS');
  await press(page, 'Straight out');
  // Jumps straight to PLAYERS. The three picks must have survived both the steps back and the
  // changed rule.
  await page.locator('[data-m14-step="4"]').click();
  await expect(chosen(page)).toHaveCount(3);
  await press(page, 'CONTINUE');
  expect(await throwers(page)).toEqual([names[2], names[0], names[1]]);
  // The tapped order was 2, 0, 1. Moving player 1 one place earlier makes it 2, 1, 0, which the
  // first two places of the started game confirm below.
  await press(page, `Move ${names[1]} earlier`, 'START GAME');

  await expect(page.locator('#m14-setup-preview-root')).toHaveCount(0);
  await expect(page.locator('[data-m1-player]')).toHaveCount(3);
  await expect(page.locator('[data-m1-player]').first()).toContainText(names[2]!);
  await expect(page.locator('[data-m1-player]').nth(1)).toContainText(names[1]!);
  await expect(page.locator('[data-m1-player]').first()).toContainText('701');
});

test('two sides keep their names and begin as chosen; another player makes them anew', { tag: '@sizes' }, async ({
  page,
}) => {
  await press(page, 'CONTINUE', 'TEAMS / DOUBLES', 'CONTINUE');
  const names = [await nameOf(page, 0), await nameOf(page, 1), await nameOf(page, 2)];
  for (const card of [0, 1]) await cards(page).nth(card).click();
  await press(page, 'CONTINUE');
  // Two players make one on each side, so the move that would empty Team A is locked.
  await expect(button(page, 'MOVE TO TEAM B')).toBeDisabled();
  await press(page, 'BACK');
  await cards(page).nth(2).click();
  await press(page, 'CONTINUE');
  // The third player causes a new division: cards 0 and 2 stand on Team A and card 1 on Team B,
  // listed side by side.
  expect(await throwers(page)).toEqual([names[0], names[2], names[1]]);

  const first = page.getByRole('textbox').first();
  await first.pressSequentially('Treble');
  // The caret now stands before the last letter, so x gives Treblxe. Had the redraw moved the
  // caret to the end, the result would be Treblex.
  await first.press('ArrowLeft');
  await redraw(page);
  await first.pressSequentially('x');
  await expect(first).toHaveValue('Treblxe');
  await expect(page.locator('[data-m14-draft-team="A"] header')).toContainText('Treblxe');
  // The tap that ends the typing is not lost.
  await press(page, 'THROW FIRST');
  // This moves player 0, the first of Team A, and leaves player 2 there alone.
  await page.locator('[data-m14-draft-team="A"]').getByRole('button', { name: 'MOVE TO TEAM B' }).first().click();
  // Team B begins and has two players against one. The sides alternate, so player 2 throws second
  // and fourth while players 1 and 0 take turns.
  await expect(page.locator('.m14-throws li')).toHaveText([
    `1 ${names[1]}`,
    `2 ${names[2]}`,
    `3 ${names[0]}`,
    `4 ${names[2]}`,
  ]);
  expect(await draft(page)).toMatchObject({
    teams: [{ displayName: 'Treblxe' }, { displayName: '' }],
    turnOrder: { startingSideKey: 'B' },
  });
  await press(page, 'START GAME');
  await expect(page.locator('[data-m1-competitor]').first()).toContainText(names[1]!);
  await expect(page.locator('[data-m1-competitor]').nth(1)).toContainText('Treblxe');
});

test('in Chinese a search counts what it has found, not matches of darts', async ({ page }) => {
  await press(page, 'CONTINUE', 'CONTINUE');
  // The language changes after the steps, since the presses before it look for English labels.
  // Passed as a string, the call runs in the page's global scope and needs no entry in the window
  // type.
  await page.evaluate("VqLocalization.setLanguage('zh-CN')");
  await page.locator('[data-m14-player-search]').fill('robin');
  await expect(page.locator('[data-m14-player-search-status]')).toHaveText('1 个结果');
});

test('the setup is left for its tile, closes with its page, and lies open at its address', async ({ page }) => {
  await press(page, 'BACK');
  await expect(page.locator('.game-tile.active:visible')).toHaveText(/501/);
  await press(page, '501 X01');
  // Leaves by the router and not by a button of the setup, which must still take the setup off the
  // screen.
  await page.evaluate(() => (window as unknown as SetupWindow).Vq.Router.go('players'));
  await expect(title(page)).toHaveCount(0);
  await expect(page.locator('#main h1')).toHaveText('Players');

  await page.goto('/#m14-setup-preview');
  // A goto that changes just the fragment does not load the document again. The reload makes the
  // app start at this address, where no game is chosen yet and CONTINUE is therefore locked.
  await page.reload();
  await expect(title(page)).toHaveText('SELECT A GAME');
  await expect(button(page, 'CONTINUE')).toBeDisabled();
  await press(page, 'EXIT SETUP');
  await expect(title(page)).toHaveCount(0);
  expect(new URL(page.url()).hash).toBe('');
});

test('every control of every step is large enough for a thumb, and nothing runs out of the screen', {
  tag: '@sizes',
}, async ({ page }) => {
  const root = page.locator('#m14-setup-preview-root');
  for (const mode of ['INDIVIDUAL', 'TEAMS / DOUBLES']) {
    for (const step of ['OPTIONS', 'MODE', 'PLAYERS', 'TURN ORDER']) {
      await expect(title(page)).toHaveText(`X01 · ${step}`);
      if (step === 'MODE') {
        // Measured before the tap, because SETS + LEGS brings in counts that could push the format
        // buttons away from under the thumb.
        const before = await button(page, 'LEGS').boundingBox();
        await press(page, mode, 'SETS + LEGS');
        expect(await button(page, 'LEGS').boundingBox(), 'the counts move no format').toEqual(before);
      }
      // The picks stay in the draft for the second round with teams. Tapping the cards again there
      // would take the players out.
      if (step === 'PLAYERS' && mode === 'INDIVIDUAL')
        for (const card of [0, 1, 2]) await cards(page).nth(card).click();
      const boxes = await root.locator('button:visible').evaluateAll(all =>
        all.map(one => {
          const { width, height, left, right } = one.getBoundingClientRect();
          // One pixel of tolerance keeps rounding from being reported as cut-off text.
          const cut = one.scrollWidth > one.clientWidth + 1;
          return { name: one.textContent?.trim(), fits: left >= 0 && right <= innerWidth && !cut, width, height };
        }),
      );
      // Comparing the list itself with an empty one makes a failure print the name and size of
      // each control that does not fit.
      expect(boxes.filter(({ fits, width, height }) => !fits || width < 44 || height < 44)).toEqual([]);
      if (step !== 'TURN ORDER') await press(page, 'CONTINUE');
    }
    // Step 2 is OPTIONS, where the second round of the outer loop expects to begin.
    if (mode === 'INDIVIDUAL') await page.locator('[data-m14-step="2"]').click();
  }
});

test('other scripts open the setup on the page of the games only, fill it in, and see one colour for a family', async ({
  page,
}) => {
  const entered = await page.evaluate(() => {
    const { Vq, VqM14ASetupPreview } = window as unknown as SetupWindow;
    const enterFrom = (from: string, gameId: string) => {
      Vq.Router.go(from);
      return Vq.Setup.enter(gameId);
    };
    // The entries run from left to right: a good game on the wrong page, an unaccepted id on the
    // right page, then both right. The accepted one comes last, so its setup stays open for the
    // checks that follow.
    const answers = [enterFrom('players', 'x01-301'), enterFrom('games', 'x01-333'), enterFrom('games', 'x01-301')];
    // The draft takes a player id that belongs to nobody as it is, and the render after it must
    // cope with that.
    VqM14ASetupPreview.changeSetupDraft('players', ['nobody']);
    Vq.Setup.render();
    return answers;
  });
  expect(entered).toEqual([false, false, true]);
  await expect(title(page)).toHaveText('X01 · OPTIONS');
  expect(await draft(page)).toMatchObject({ game: 'x01-301', players: ['nobody'] });

  const [home, card] = await page.evaluate(() => {
    const { homeAccent, setupProbe } = (window as unknown as SetupWindow).VqM14R5FamilyColorOwnership;
    return [homeAccent('cricket'), setupProbe('mickey-1')];
  });
  expect(card).toMatchObject({ family: 'cricket', cardRail: home, familyTabBorder: home });
  // Asking for the colours of another game must not put that game into the draft.
  expect(await draft(page)).toMatchObject({ game: 'x01-301' });
});

test("the browser's Back does not lead from a game into the setup that its address had opened", async ({ page }) => {
  await page.reload();
  // Here the setup opens in the running page, with no reload after the address changes, and the
  // game is chosen by script instead of by its tile.
  await page.goto('/#m14-setup-preview');
  await expect(title(page)).toHaveText('SELECT A GAME');
  await page.evaluate(() => {
    const { VqM14ASetupPreview: setup, Vq } = window as unknown as SetupWindow;
    setup.changeSetupDraft('game', 'x01-301');
    Vq.Setup.render();
  });
  await press(page, 'CONTINUE', 'CONTINUE', 'CONTINUE');
  await cards(page).first().click();
  await press(page, 'CONTINUE', 'START GAME');
  // Back during a game asks first. After staying, neither the setup nor its fragment in the
  // address may return.
  await page.goBack();
  await press(page, 'STAY / CANCEL');
  await expect(title(page)).toHaveCount(0);
  expect(new URL(page.url()).hash).toBe('');
});

test('what keeps a game from starting stands below the tick box that caused it', async ({ page }) => {
  await press(page, 'CONTINUE', 'CONTINUE');
  for (const card of [0, 1, 2, 3]) await cards(page).nth(card).click();
  await press(page, 'CONTINUE');
  const tick = page.getByRole('checkbox', { name: 'Continue until everyone finishes' });
  await tick.check();
  const reason = page.locator('.m14-final-summary > .is-error');
  await expect(reason).toBeInViewport({ ratio: 1 });
  // Both boxes are measured with no scrolling in between, so their heights on the page can be
  // compared: the reason must begin at or below the lower edge of the tick box.
  const [above, below] = [(await tick.boundingBox())!, (await reason.boundingBox())!];
  expect(below.y).toBeGreaterThanOrEqual(above.y + above.height);
});
