/*
 * Walks the step-by-step form that sets up a casual game and checks what its start writes into the
 * stored document. A test seeds players and opens a game with choose, often goes on to the
 * throwing order with order, and after the start reads the stored nights. Further tests cover
 * refused starts, dragging, teams, the number of redraws and a small screen. The errors watched in
 * the page are shared by the two hooks, and one of them fails a test that otherwise passed.
 */
import { expect, type Locator, type Page } from '@playwright/test';
import type { StateDocument } from '../../src/data/records';
import { aDocument, aPlayer } from '../../src/testing/documents';
import { test } from '../support/collector';
import { answer, button, dialog, expectAccessible, press, stored, watchErrors } from '../support/hands';

const NEXT = 'NEXT →';
const form = (page: Page) => page.locator('#select-game-form');
/**
 * This line tells what the current step still needs, whereas the one below holds the reason why a
 * start was refused.
 */
const status = (page: Page) => page.locator('[data-ui658-action-status]');
const problem = (page: Page) => page.locator('#casual-error');
const expectStep = (page: Page, step: number) => expect(form(page)).toHaveAttribute('data-ui657-step', String(step));
const box = (page: Page, id: string) => page.locator(`[name="casual-player"][value="${id}"]`);
/**
 * A place is team and slot, both counted from zero: 0|1 is the second slot of Team 1.
 */
const slot = (page: Page, place: string) => page.locator(`[data-hf-team-slot="${place}"]`);
const card = (page: Page, id: string) => page.locator(`[data-ui653-drag-id="${id}"]`);
const handle = (page: Page, id: string) => card(page, id).locator('[data-ui653-drag-handle]').first();
const throwers = (page: Page) => page.locator('.ui653-order-list strong');
const finishAll = (page: Page) => page.getByRole('checkbox', { name: 'Continue until everyone finishes' });
const nights = async (page: Page) => (await stored<StateDocument>(page)).nights;

async function choose(page: Page, gameId: string, players = 4): Promise<void> {
  // The first four ids are single letters; past them the index yields undefined and a long name
  // takes over, so 40 players end with Maximilian Longname 39.
  const ids = Array.from({ length: players }, (_, index) => 'abcd'[index] ?? `Maximilian Longname ${index}`);
  // An init script runs again on each load, reloads included. It seeds only while the key is
  // absent, or a reload would wipe out what the test has set up so far.
  await page.addInitScript(
    text => localStorage.getItem('wenloAndDarts.v1') ?? localStorage.setItem('wenloAndDarts.v1', text),
    JSON.stringify(aDocument({ players: ids.map(id => aPlayer(id)) })),
  );
  await page.goto('/');
  // The part before the first hyphen is the category, so practice-20s is found under practice.
  await page.locator(`[data-open-category="${gameId.split('-')[0]}"]`).click();
  await page.locator(`[data-game-choice="${gameId}"]`).click();
}

/**
 * Takes one character per player, so it serves the ids a to d. Ticking follows the given order,
 * which becomes the throwing order.
 */
async function order(page: Page, ids: string): Promise<void> {
  await press(page, 'Step 4 PLAYERS');
  for (const id of ids) await box(page, id).check();
  await press(page, NEXT);
}

/**
 * Gives the centre in viewport coordinates, as touch events need it. The element must be visible,
 * since an invisible one has no box.
 */
async function middle(element: Locator) {
  const { x, y, width, height } = (await element.boundingBox())!;
  return { x: x + width / 2, y: y + height / 2 };
}

let errors: string[];
test.beforeEach(({ page }) => {
  errors = watchErrors(page);
});
test.afterEach(() => expect(errors).toEqual([]));

test('a practice game is set up step by step, survives a restart and starts once', async ({ page }) => {
  await choose(page, 'practice-20s');
  await expectStep(page, 1);
  // Holds on to the node itself. If NEXT built a new form, this one would no longer be connected.
  const sameForm = await form(page).elementHandle();
  await press(page, NEXT);
  expect(await sameForm!.evaluate(element => element.isConnected)).toBe(true);
  await press(page, '7');
  // The slider's 40 and one step of 5 make the goal of 45 that the stored match must hold.
  await page.getByRole('slider').fill('40');
  await press(page, 'Increase goal by 5');
  await expect(button(page, 'Increase goal by 5')).toBeFocused();
  await expectAccessible(page);

  // Without players the jump to step 5 ends on step 4, which says what it needs.
  await press(page, 'Step 5 ORDER');
  await expectStep(page, 4);
  await expect(status(page)).toHaveText('Select at least one Player.');
  await expect(button(page, NEXT)).toBeDisabled();
  await box(page, 'a').press('Enter');
  await expect(status(page)).toHaveText('Select Players to create a valid throwing order.');
  // Ticked as a, d, c, b; without d that leaves a, c, b. Moving b up later makes a, b, c, the
  // order that must outlast the reload.
  for (const id of 'adcb') await box(page, id).check();
  await box(page, 'd').uncheck();
  await expect(box(page, 'd')).toBeFocused();
  await expect(status(page)).toBeEmpty();
  await expectAccessible(page);

  // The second click of a double tap must not carry the form past the order step.
  await button(page, NEXT).dblclick();
  await press(page, 'Move b up');
  await finishAll(page).check();
  await expectAccessible(page);
  await page.reload();
  await expect(throwers(page)).toHaveText([...'abc']);
  // Two quick clicks may start one game. The comparison below also checks array lengths, so a
  // second night or match would fail it.
  await button(page, 'START GAME').dblclick();
  expect(await nights(page)).toMatchObject([
    { matches: [{ playerIds: [...'abc'], accuracyTarget: 7, accuracyGoal: 45, continueAllPlacements: true }] },
  ]);
});

test('a value that another script puts into a backing control reaches the start', async ({ page }) => {
  await choose(page, 'practice-countup');
  await page.locator('#challenge-rounds').evaluate((control: HTMLInputElement) => {
    // Setting a value by script fires no event, so the change is sent by hand and has to bubble to
    // reach listeners further up. The 0 must arrive as a number and not be taken for an empty
    // field.
    control.value = '0';
    control.dispatchEvent(new Event('change', { bubbles: true }));
  });
  await order(page, 'a');
  await press(page, 'START GAME');
  expect(await nights(page)).toMatchObject([{ matches: [{ maxRounds: 0 }] }]);
});

test('a sign behind a number leaves what was typed before it', async ({ page }) => {
  await choose(page, 'practice-random-checkout');
  await press(page, NEXT);
  await page.getByLabel('Minimum').fill('60');
  // The sign is typed behind the 60 that was just filled in. The start must store 60, not lose the
  // number or turn it negative.
  await page.keyboard.type('-');
  await order(page, 'a');
  await press(page, 'START GAME');
  expect(await nights(page)).toMatchObject([{ matches: [{ randomCheckoutMin: 60 }] }]);
});

test('NEXT hands a game with a setup of its own over, and the menu ends what was chosen', async ({ page }) => {
  await choose(page, 'party-hammer-cricket');
  await press(page, NEXT, 'Choose wild numbers');
  await expect(page.getByLabel('Wild number 1')).toHaveValue('14');
  // Going over to X01 shows that NEXT can open a setup with its own CONTINUE in place of a further
  // step of this form.
  await press(page, 'Back to previous step', 'X01', NEXT);
  await expect(button(page, 'CONTINUE')).toBeVisible();
  await press(page, 'BACK', 'Party', 'Back to menu', 'Home');
  // The page was not reloaded, so it is the way over the menu that must have put the wild numbers
  // back to random.
  await page.locator('[data-open-category="party"]').click();
  await press(page, NEXT);
  await expect(button(page, 'Random wild numbers')).toHaveAttribute('aria-pressed', 'true');
  await expect(page.getByLabel('Wild number 1')).toBeHidden();
});

test('a refused start, and one without storage, say why until something is changed', async ({ page }) => {
  await choose(page, 'party-gotcha');
  await order(page, 'abc');
  await finishAll(page).check();
  // Stepping back and forward changes nothing in the game, so the reason has to stay. Unticking
  // the box does change it and clears the reason.
  await press(page, 'START GAME', 'Back to previous step', NEXT);
  await expect(problem(page)).toHaveText('Choose Unlimited rounds for Gotcha Finish All.');
  await finishAll(page).uncheck();
  await expect(problem(page)).toBeEmpty();

  const before = await stored(page);
  await page.evaluate(() => {
    // Replaced on the prototype, the method fails for each later write of this page. Reading still
    // works, which the comparison with the earlier document relies on.
    Storage.prototype.setItem = () => {
      throw new DOMException('full', 'QuotaExceededError');
    };
  });
  await press(page, 'START GAME');
  await expect(problem(page)).toHaveText('The storage of this device is full, so the game was not started.');
  await expect(problem(page)).toBeInViewport();
  await expect(throwers(page)).toHaveText([...'abc']);
  expect(await stored(page)).toEqual(before);
});

test('the order is changed by mouse and by finger, but not by a cancelled gesture', async ({ page }) => {
  await choose(page, 'practice-170');
  await order(page, 'abc');
  // The dragged card takes the place of its target. Going up, c lands before a: abc becomes cab.
  // Going down by its handle, it lands behind a: acb.
  await card(page, 'c').locator('strong').dragTo(card(page, 'a'));
  await expect(throwers(page)).toHaveText([...'cab']);
  await handle(page, 'c').dragTo(card(page, 'a'));
  await expect(throwers(page)).toHaveText([...'acb']);

  // Raw touch events come from the DevTools protocol, which ties this test to Chromium.
  const screen = await page.context().newCDPSession(page);
  const drag = async (from: string, to: string, end: 'touchEnd' | 'touchCancel') => {
    await screen.send('Input.dispatchTouchEvent', {
      type: 'touchStart',
      touchPoints: [await middle(handle(page, from))],
    });
    await screen.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [await middle(card(page, to))] });
    // Waits until the target is marked, so the gesture has truly become a drag before it is ended
    // or cancelled. Afterwards no mark may remain.
    await expect(card(page, to)).toHaveClass(/ui653-drag-over/);
    await screen.send('Input.dispatchTouchEvent', { type: end, touchPoints: [] });
    await expect(page.locator('.dragging, .ui653-drag-over')).toHaveCount(0);
  };
  await drag('b', 'a', 'touchCancel');
  // A tap after the cancelled drag must not complete it. The same drag, ended properly, then turns
  // acb into bac.
  await card(page, 'a').locator('strong').click();
  await expect(throwers(page)).toHaveText([...'acb']);
  await drag('b', 'a', 'touchEnd');
  await expect(throwers(page)).toHaveText([...'bac']);
});

test('uneven sides are filled, named and exchanged, and play Killer', async ({ page }) => {
  await choose(page, 'party-killer');
  await press(page, 'Step 3 FORMAT', 'Teams / Doubles', NEXT);
  await expect(status(page)).toHaveText('Fill every required Team slot.');
  for (const [place, id] of Object.entries({ '0|0': 'a', '0|1': 'b', '1|0': 'c' }))
    await slot(page, place).selectOption(id);
  // Scrolled to the bottom, the page would visibly jump if filling the last slot lost the scroll
  // position. The slot's box is compared before and after.
  await page.locator('#main').evaluate(main => main.scrollTo(0, main.scrollHeight));
  const stood = await slot(page, '1|1').boundingBox();
  await slot(page, '1|1').selectOption('d');
  await expect(button(page, NEXT)).toBeEnabled();
  expect(await slot(page, '1|1').boundingBox()).toEqual(stood);

  // The slot holds b, so removing it asks first, and CANCEL must leave b where it was.
  await press(page, 'Remove one Team 1 slot');
  await expect(dialog(page)).toContainText('Remove b from Team 1?');
  await answer(page, 'CANCEL').click();
  await expect(slot(page, '0|1')).toHaveValue('b');
  // Afterwards Team 1 has a alone, while Team 2 has c, d and a new slot for the guest. An empty
  // name is refused within the dialog.
  await press(page, 'Remove one Team 1 slot', 'REMOVE', 'Add one Team 2 slot', 'Add Player or Guest', 'Add & Assign');
  await expect(dialog(page).getByRole('alert')).toHaveText('Enter a Guest name.');
  await dialog(page).getByLabel('Name').fill('Gus');
  await press(page, 'Add & Assign');
  // Angle brackets in a name must be shown as text, never read as markup.
  await page.getByPlaceholder('Team 2').fill('<Reds>');
  await page.keyboard.press('Enter');
  await expectAccessible(page);

  await press(page, NEXT, 'Move Gus up');
  // The handle 1 belongs to the second side and not to a player, so c, Gus and d move ahead of a
  // together.
  await handle(page, '1').dragTo(card(page, 'a'));
  await expect(throwers(page)).toHaveText(['c', 'Gus', 'd', 'a']);
  await page.getByLabel('Killer number for <Reds>').fill('5');
  await page.getByLabel('Killer number for Team 2').fill('5');
  await expect(button(page, 'START KILLER')).toBeDisabled();
  await expect(status(page)).toHaveText('Use unique numbers from 1 to 20.');
  await page.getByLabel('Killer number for Team 2').fill('17');
  await expectAccessible(page);
  await press(page, 'START KILLER');
  const { sides, killerNumbers, startingPlayerId } = (await nights(page))[0]!.matches[0]!;
  expect([sides![0]!.displayName, startingPlayerId]).toEqual(['<Reds>', 'c']);
  // The numbers are kept under the ids of the sides, so each follows its side even though the
  // sides changed places.
  expect(killerNumbers).toEqual({ [sides![0]!.id]: '5', [sides![1]!.id]: '17' });
});

test('a tap draws at most once, and only the start writes the document at once', async ({ page }) => {
  await choose(page, 'practice-bulls');
  const next = '[data-ui657-next]';
  // Each tap builds on the ones before it, since a control must be on the page when its turn
  // comes. The last number counts writes and is 0 when left out.
  const taps: [control: string, draws: number, writes?: number][] = [
    ['[data-game-choice="practice-20s"]', 1],
    [next, 0],
    ['[data-casual-options="practice-20s"] [data-practice-grid-value="7"]', 1],
    ['[data-goal-delta="5"][data-goal-of="number-accuracy-goal-input"]', 1],
    [next, 0],
    ['[data-t641-mode="teams"]', 1],
    [next, 0],
    ['[data-ui6523-team-size-delta="0|1"]', 1],
    ['[data-ui657-back]', 0],
    ['[data-t641-mode="individual"]', 1],
    ['[data-ui657-progress="4"]', 0],
    ['#p2-include-guests', 1],
    ['[data-casual-player="a"]', 0],
    ['[data-casual-player="b"]', 0],
    [next, 0],
    ['[data-ui653-move="1"]', 0],
    ['#casual-start-button', 1, 1],
  ];
  const counted = await page.evaluate(
    controls => {
      let writes = 0;
      const { setItem } = Storage.prototype;
      // Counts writes of the game's document only and passes every call on, so storing works as
      // before.
      Storage.prototype.setItem = function count(key, text) {
        if (key === 'wenloAndDarts.v1') writes += 1;
        setItem.call(this, key, text);
      };
      const draws = new MutationObserver(() => {});
      draws.observe(document.getElementById('main')!, { childList: true });
      // All taps run in one piece of synchronous work. takeRecords empties the queue after each,
      // so a draw is counted for the tap that caused it, and work put off until later is not
      // counted.
      return controls.map(control => {
        writes = 0;
        document.querySelector<HTMLElement>(control)!.click();
        return [control, draws.takeRecords().length, writes];
      });
    },
    taps.map(([control]) => control),
  );
  expect(counted).toEqual(taps.map(([control, draws, writes = 0]) => [control, draws, writes]));
  expect(await nights(page)).toMatchObject([{ matches: [{ playerIds: [...'ba'], accuracyTarget: 7 }] }]);
});

test('forty players fit the smallest screen, with the next action always in sight', async ({ page }) => {
  await page.setViewportSize({ width: 320, height: 568 });
  await choose(page, 'practice-countup', 40);
  const expectFit = async (action: string) => {
    await expect(button(page, action)).toBeInViewport({ ratio: 1 });
    // Returns the markup of each visible control that leaves the screen, is lower than 44 pixels
    // or cuts its text, so a failure shows the culprit.
    const misfits = await form(page).evaluate(root =>
      [...root.querySelectorAll('button, select, label, [data-ui653-drag-handle]')]
        .filter(control => control.checkVisibility())
        .filter(control => {
          const { left, right, height } = control.getBoundingClientRect();
          return left < 0 || right > innerWidth || height < 44 || control.scrollWidth > control.clientWidth + 1;
        })
        .map(control => control.outerHTML),
    );
    expect(misfits).toEqual([]);
  };
  for (let step = 1; step < 4; step += 1) {
    await expectFit(NEXT);
    await press(page, NEXT);
  }
  // All but the last are ticked within the page to save time. The last gets a real click, which
  // proves that the end of the long list can be reached.
  await page.locator('[name="casual-player"]').evaluateAll(all => {
    for (const tick of all.slice(0, -1)) (tick as HTMLElement).click();
  });
  await page.locator('[name="casual-player"]').last().check();
  await expectFit(NEXT);
  // 39 was last and moves up one place, so 38 now closes the list and must be in sight.
  await press(page, NEXT, 'Move Maximilian Longname 39 up');
  await expect(throwers(page).last()).toHaveText('Maximilian Longname 38');
  await expect(throwers(page).last()).toBeInViewport();
  await expectFit('START GAME');
  await press(page, 'Step 3 FORMAT', 'Teams / Doubles', NEXT);
  await expectFit(NEXT);
});
