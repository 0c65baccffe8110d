/*
 * Taps controls twice in quick succession and checks how much that did. Controls that open, close
 * or move something must act once, while score keys, targets and UNDO must count both taps. The
 * tests bring the app to a known state with quick single taps, use doubleTap on the control in
 * question, and then read the stored document or the screen. Where the match itself matters,
 * standing combines the typed input, the number of visits and the open question, so an unwanted
 * second action shows in one of the three.
 */
import { expect, type Page } from '@playwright/test';
import { test } from '../support/collector';
import { doubleTap } from '../support/fingers';
import { back, button, enter, press, start501, stored, tapAtOnce } from '../support/hands';

interface Stored {
  nights: { matches: { engine: { input: string; visits: { score: number }[] } }[] }[];
}

/** What the match holds, and what is asked about it. */
async function standing(page: Page) {
  const { nights } = await stored<Stored>(page);
  const { input, visits } = nights[0]!.matches[0]!.engine;
  const asked = page.locator('#modal-root h2');
  // Counts first, because textContent would wait for a heading that isn't there. With no question
  // open the answer is an empty string.
  return { input, visits: visits.length, asked: (await asked.count()) ? await asked.textContent() : '' };
}

const OPTIONS = 'Open game options';
const NEXT = '[data-ui657-next]';
const NIGHT_NEXT = '[data-night-step="1"]';
/**
 * Matches players who are not yet ticked, so repeating it in a list of taps ticks one more player
 * each time.
 */
const THROWER = '[name="casual-player"]:not(:checked)';

/** The last control of each way is tapped twice. It opens this question, or closes what was open. */
const WAYS: [way: string[], asked: string][] = [
  [[OPTIONS], ''],
  [[OPTIONS, 'Back to scoring'], ''],
  [[OPTIONS, 'RULES'], 'RULES'],
  [[OPTIONS, 'CHANGE CURRENT THROWER'], 'Change Current Thrower'],
  [[OPTIONS, 'CHANGE CURRENT THROWER', 'CANCEL'], ''],
  [['EXIT GAME'], 'Abandon this game?'],
  [['EXIT GAME', 'STAY / CANCEL'], ''],
  [['Undo previous visit'], 'GO BACK TO SAM?'],
  [['Undo previous visit', 'CANCEL'], ''],
];

test('a double tap does no more than one tap, and a key that stays types twice', async ({ page }) => {
  await page.goto('/');
  await start501(page);
  // The first player has scored 180 + 180 + 115 = 475, so 26 are left. Typing 26 next prepares a
  // checkout that is not yet entered.
  await enter(page, 180, 45, 180, 45, 115, 45);
  await press(page, '2', '6');
  for (const [way, asked] of WAYS) {
    await test.step(way.join(' › '), async () => {
      // The controls before the last one are pressed once, to reach the state in which the last is
      // tested.
      await press(page, ...way.slice(0, -1));
      await doubleTap(page, button(page, way.at(-1)!));
      expect(await standing(page)).toEqual({ input: '26', visits: 6, asked });
      const drawer = page.locator('.match-tools');
      // Ways that begin with the options leave the drawer open, even under a question or after its
      // CANCEL. Going back to scoring is the exception.
      await expect(drawer).toBeVisible({ visible: way[0] === OPTIONS && way[1] !== 'Back to scoring' });
      // The question lies over the drawer, so it is closed first. Each way must end on the bare
      // scorer, since the next one starts there.
      if (asked) await back(page);
      if (await drawer.isVisible()) await back(page);
    });
  }
  await press(page, OPTIONS);
  await page.locator('[data-ui659-running-scores]').click();
  await doubleTap(page, page.locator('button.log-entry:visible').first());
  expect(await standing(page)).toEqual({ input: '26', visits: 6, asked: 'CHANGE AN EARLIER VISIT?' });
  await back(page);
  await back(page);
  await doubleTap(page, button(page, 'ENTER SCORE'));
  // The 26 typed equal the 26 left, so the question appears. The visit isn't counted before it is
  // answered, and the second tap must not answer it.
  expect(await standing(page)).toEqual({ input: '', visits: 6, asked: 'Checkout confirmed' });
  await doubleTap(page, button(page, 'Cancel and correct score'));
  expect(await standing(page)).toEqual({ input: '', visits: 6, asked: '' });
  // A digit key stays in place after a tap, so both taps type.
  await doubleTap(page, button(page, '1'));
  expect(await standing(page)).toEqual({ input: '11', visits: 6, asked: '' });
  await press(page, 'EXIT GAME', 'SAVE FOR LATER');
  await doubleTap(page, button(page, 'Abandon'));
  // The second tap must not confirm the deletion that the first one asks about: the match is still
  // stored with its input.
  expect(await standing(page)).toEqual({ input: '11', visits: 6, asked: 'Delete ongoing game?' });
  await back(page);
  await doubleTap(page, button(page, /^Resume/));
  // The typed 11 came back with the match, and 26 − 11 leaves 15.
  await expect(page.locator('.m12-current-visit')).toContainText('Leaves 15');
  expect(await standing(page)).toEqual({ input: '11', visits: 6, asked: '' });
});

test('two quick taps hit two targets in a row, and on UNDO take two entries back, also from the turn before', async ({
  page,
}) => {
  await page.goto('/');
  await tapAtOnce(page, '[data-open-category="practice"]', NEXT, NEXT, NEXT, THROWER, THROWER, NEXT);
  await tapAtOnce(page, '#casual-start-button');
  // Counts the stored events of the match, which shows what was recorded whatever the screen
  // displays.
  const entries = async () => {
    const { nights } = await stored<{ nights: { matches: { engine: { events: unknown[] } }[] }[] }>(page);
    return nights[0]!.matches[0]!.engine.events.length;
  };
  await doubleTap(page, page.locator('.hit-pad button').first());
  await expect.poll(entries).toBe(2);
  await press(page, 'MISS', /NEXT PLAYER/);
  // Read after the turn has passed on, so the two steps back have to reach into the turn before.
  const played = await entries();
  await doubleTap(page, button(page, 'UNDO'));
  await expect.poll(entries).toBe(played - 2);
});

/** Each is tapped twice where the next row, or the next step, takes its place. */
const LISTS: Record<string, [way: string[], control: string, shown: string, once: (before: string[]) => string[]]> = {
  'an arrow of a long page, which does not jump under the finger': [
    ['[data-nav="more"]', '[data-page="settings"]'],
    '[data-v46-cat-move$="|down"]',
    '[data-v46-category] strong',
    ([first, second, ...others]) => [second!, first!, ...others],
  ],
  'an arrow of the throwing order': [
    ['[data-open-category="practice"]', NEXT, NEXT, NEXT, THROWER, THROWER, THROWER, NEXT],
    '[data-ui653-move="1"]',
    '.ui653-order-list strong',
    ([first, second, ...others]) => [second!, first!, ...others],
  ],
  'NEXT in the form of a night': [
    ['[data-nav="leagues"]', '[data-start-match-night]', NIGHT_NEXT],
    NIGHT_NEXT,
    '.m14-action-note',
    () => ['STAGE 2 / 3'],
  ],
};

for (const [name, [way, control, shown, once]] of Object.entries(LISTS)) {
  test(`tapped twice, ${name} does its work once`, async ({ page }) => {
    await page.goto('/');
    await tapAtOnce(page, ...way);
    // Read before the double tap, since the expected order is worked out from it. From A, B, C one
    // move gives B, A, C; a second tap on the row now in first place would give A, B, C again.
    const before = await page.locator(shown).allTextContents();
    await doubleTap(page, page.locator(control).first());
    await expect(page.locator(shown)).toHaveText(once(before));
  });
}

test('tapped twice, a backup is handed out once', async ({ page }) => {
  const files: string[] = [];
  // Listens before the first tap, so that no download is missed.
  page.on('download', file => files.push(file.suggestedFilename()));
  await page.goto('/');
  await tapAtOnce(page, '[data-nav="more"]', '[data-page="settings"]');
  const save = page.locator('#export-data');
  await doubleTap(page, save);
  await expect.poll(() => files.length).toBe(1);
  // The second file of a double tap would come before this one.
  await save.click();
  await expect.poll(() => files.length).toBe(2);
});

test('tapped twice, a tick box has changed once, wherever the finger came down', async ({ page }) => {
  await page.goto('/');
  await tapAtOnce(page, '[data-nav="more"]', '[data-page="settings"]');
  const box = page.locator('#hf-sound-toggle');
  // The box is ticked at the start, so one change clears it and the next ticks it again. A tap
  // that counted twice would leave it as it was, which each expectation would notice.
  for (const [place, ticked] of [
    [page.locator('.tick-box', { has: box }).locator('span'), false],
    [box, true],
  ] as const) {
    await doubleTap(page, place);
    await expect(box).toBeChecked({ checked: ticked });
  }
});

test('two players are unticked as fast as a finger gets from one to the next, and one when it slips', async ({
  page,
}) => {
  await page.goto('/');
  await tapAtOnce(page, '[data-open-category="practice"]', NEXT, NEXT, NEXT, THROWER, THROWER, THROWER);
  const cards = page.locator('label', { has: page.locator('[name="casual-player"]') });
  // The height is needed to tap just above the lower edge of the first card. The next tap lands
  // just below the upper edge of the third, so the finger travels a short way.
  const { height } = (await cards.first().boundingBox())!;
  // Not by `click`, which waits as long as a person who looks.
  await cards.nth(0).tap({ position: { x: 40, y: height - 5 } });
  await cards.nth(2).tap({ position: { x: 40, y: 5 } });
  const ticked = page.locator('[name="casual-player"]:checked');
  // Three were ticked and two different cards were tapped, so one remains. A second tap swallowed
  // as part of a double tap would leave two.
  await expect(ticked).toHaveCount(1);
  await doubleTap(page, cards.nth(0), { down: 0.96, slip: 12 });
  // The first card is ticked once more and makes it two. Counting both touches on it would bring
  // the number back to one.
  await expect(ticked).toHaveCount(2);
});

test('a mouse scores like a finger, and two quick clicks are two', async ({ page }) => {
  const mouse = { button: 'left' } as const;
  await page.goto('/');
  await start501(page);
  for (const key of ['1', '8', '0', 'ENTER SCORE']) await button(page, key).click(mouse);
  await button(page, '2').dblclick(mouse);
  // The 180 went in as one visit, and the double click typed 2 twice for the next player.
  expect(await standing(page)).toEqual({ input: '22', visits: 1, asked: '' });
});
