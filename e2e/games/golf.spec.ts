/*
 * Plays golf rounds from the party tile to the result, and follows them through saving,
 * correcting, reopening and deleting, also beside a waiting 501. `startGolf` goes through the
 * setup, and `playHoles` then runs through holes inside the page with a known outcome, so the
 * totals can be worked out by hand. The lowest total wins. The stored document is read to see
 * which game was touched, and in the roster test it is also written, to set up more golfers than
 * the other tests use. Native questions of the browser are accepted for all tests, while those
 * drawn by the app are answered one by one.
 */
import { expect, type Page } from '@playwright/test';
import { test } from '../support/collector';
import {
  answer,
  button,
  dialog,
  enter,
  expectAccessible,
  press,
  start501,
  stored,
  watchErrors,
} from '../support/hands';

/**
 * `darts` is left as unknown because only their number matters here.
 */
interface Stored {
  players: { id: string; displayName: string }[];
  golfGames: { id: string; status: string; darts: unknown[] }[];
  currentGolfId: string | null;
}

const region = (page: Page, type: string) => page.locator(`[data-golf-dart="${type}"]`);
const cards = (page: Page) => page.locator('.m15c-golf-players > button');
const thrower = (page: Page) => page.locator('.m15c-golf-players > .active');
const scorecard = (page: Page) => page.locator('[data-m15r7-golf-scorecard]');

/** From Home to the first hole of the Front 9. */
async function startGolf(page: Page, golfers: number, format?: () => Promise<void>): Promise<void> {
  await page.locator('[data-open-category="party"]').click();
  await page.locator('[data-game-choice="party-golf"]').click();
  await press(page, /FRONT 9/, 'CONTINUE');
  await format?.();
  await press(page, 'CONTINUE');
  for (let place = 0; place < golfers; place += 1) await page.locator('[data-m14-player-id]').nth(place).click();
  await press(page, 'CONTINUE', 'START GAME');
  await expect(cards(page)).toHaveCount(golfers);
}

/** Taps within the page, for the holes that only have to pass: the first of two golfers scores 2, the other 4. */
const playHoles = (page: Page, holes: number) =>
  page.evaluate(count => {
    const turns = ['treble', 'outer'].flatMap(type => [`[data-golf-dart="${type}"]`, '#golf-stop']);
    for (let hole = 0; hole < count; hole += 1) {
      for (const control of [...turns, '#golf-advance']) document.querySelector<HTMLElement>(control)!.click();
    }
  }, holes);

let errors: string[];
test.beforeEach(async ({ page }) => {
  errors = watchErrors(page);
  // Answers native dialogs only. Those found with `dialog` are elements of the page and are not
  // touched by this.
  page.on('dialog', question => question.accept());
  await page.goto('/');
});
test.afterEach(() => expect(errors).toEqual([]));

test('a round is played from its tile to the scorecard, corrected, put away and taken up again', async ({ page }) => {
  await startGolf(page, 2);
  // A turn cannot be stopped before it has a dart.
  await expect(button(page, 'STOP & SAVE')).toBeDisabled();
  await region(page, 'double').click();
  // A double on the first dart asks how many darts it took. Cancelling must leave the turn empty,
  // so the wall becomes the first dart.
  await answer(page, 'CANCEL').click();
  await region(page, 'wall').click();
  await expect(region(page, 'double')).toHaveText('Double2');
  // Tapping the filled slot corrects that dart: the wall becomes an outer single, which gives the
  // hole a score of 4.
  await page.locator('.golf-slots > button').click();
  await answer(page, 'Outer single').click();
  await expect(page.getByText('HOLE SCORE 4 · BEST DART 4')).toBeVisible();
  await press(page, 'STOP & SAVE', 'Open game options', 'CHANGE CURRENT THROWER');
  // Alex has saved his turn on this hole, so he cannot be made the thrower again.
  await expect(answer(page, 'Alex')).toBeDisabled();
  await answer(page, 'CANCEL').click();
  await press(page, 'Back to scoring', 'SCORECARD');
  await expectAccessible(page);
  await region(page, 'double').click();
  await answer(page, '1 DART').click();
  await press(page, 'NEXT HOLE');
  // Sam won the hole with 1 against 4 and goes first on the next one, which decides who gets the
  // low scores from `playHoles`.
  await expect(thrower(page)).toContainText('Sam');
  await expect(scorecard(page).locator('.hole-in-one').first()).toBeVisible();
  const nine = scorecard(page).locator('.golf-nine');
  // The card is wide, so its box is measured for hidden overflow. Zero means that no hole has to
  // be scrolled to.
  expect(await nine.evaluate(box => box.scrollWidth - box.clientWidth), 'holes out of view').toBe(0);
  await scorecard(page).locator('summary').click();
  await expect(button(page, 'SCORECARD')).toHaveAttribute('aria-expanded', 'false');

  await region(page, 'wrong').click();
  await press(page, 'EXIT GAME', 'SAVE FOR LATER');
  await page.reload();
  // UNDO takes back the wrong dart thrown before the reload, so that `playHoles` finds the second
  // hole empty.
  await press(page, 'Resume', 'UNDO');
  await playHoles(page, 8);
  // Sam has 1 from the first hole and 2 on each of the eight others: 1 + 8 × 2 = 17.
  await expect(page.locator('.match-side')).toContainText('Sam wins with 17');
  await expectAccessible(page);
  await press(page, 'Review');
  await expect(dialog(page)).toContainText('Running dart history');
  await press(page, 'Close', 'Reset');
  await expect(page.locator('.golf-hole')).toContainText('Hole 1');
  await press(page, 'EXIT GAME', 'ABANDON / EXIT');
  expect((await stored<Stored>(page)).golfGames).toEqual([]);
});

test('a won leg is reviewed, reset, edited and followed by the next', async ({ page }) => {
  await startGolf(page, 2, () => press(page, 'LEGS', '2'));
  await playHoles(page, 9);
  await expect(page.getByText('Next starter: Sam')).toBeVisible();
  await press(page, 'Review');
  // Alex starts and scores 2 on nine holes, hence 18.
  await expect(dialog(page).getByRole('row', { name: /Alex/ })).toContainText('18');
  await press(page, 'Close', 'Reset leg');
  await answer(page, 'Reset leg').click();
  // A reset leg goes back to its own starter. Sam, announced as next a moment ago, starts only
  // when the leg has been won.
  await expect(thrower(page)).toContainText('Alex');

  await playHoles(page, 9);
  await press(page, 'Open game options', /RUNNING SCORES/);
  await page.locator('.log-entry:visible').first().click();
  await answer(page, 'Inner single').click();
  // Correcting a dart opens the finished leg again, so it has to be finished by hand before it
  // counts.
  await press(page, 'FINISH / PLAYOFF');
  await expect(page.getByText('Leg 1 won · Legs 1–0')).toBeVisible();
  await press(page, 'Next leg');
  await expect(thrower(page)).toContainText('Sam');
});

test('the row of a result acts on its own game; unfinished games are deleted from Play and Home', async ({ page }) => {
  await startGolf(page, 2);
  await playHoles(page, 9);
  // Keeps the markup of the result, to be put back when another game has become the current one.
  const result = await page.locator('#main').innerHTML();
  await press(page, 'Continue', 'Go to Vq Vantor Lab home');
  await startGolf(page, 2);
  await region(page, 'outer').click();
  await press(page, 'EXIT GAME', 'SAVE FOR LATER');
  // The finished game is looked at while the other is the current one.
  await page.locator('#main').evaluate((main, markup) => Object.assign(main, { innerHTML: markup }), result);
  await press(page, 'Reset');
  await expect(cards(page)).toHaveCount(2);
  const { golfGames, currentGolfId } = await stored<Stored>(page);
  // The reset game is empty and current, while the other still has its one dart; `{}` matches
  // whatever that dart holds.
  expect(golfGames).toMatchObject([{ id: currentGolfId, status: 'active', darts: [] }, { darts: [{}] }]);

  await press(page, 'EXIT GAME', 'SAVE FOR LATER');
  await button(page, 'Abandon').first().click();
  await answer(page, 'DELETE').click();
  await press(page, 'Delete Golf game', 'Delete Golf Game');
  expect((await stored<Stored>(page)).golfGames).toEqual([]);
});

test('who has won is shown before a game that waits', async ({ page }) => {
  await start501(page);
  await enter(page, 60);
  await press(page, 'EXIT GAME', 'SAVE FOR LATER', 'Home');
  await startGolf(page, 2);
  await playHoles(page, 9);
  // Nine holes of 2 make 18. This result has to come first, and only Continue leads to the 501
  // that waits at 501 − 60 = 441.
  await expect(dialog(page)).toContainText('Alex wins with 18');
  await press(page, 'Continue');
  await expect(page.locator('.m1-remaining').first()).toHaveText('441');
});

test('a game that is reopened beside a saved one is alone on screen, and only it is given up', async ({ page }) => {
  // `recorded` is how often the warning about a recorded result must appear: 1 for a game that has
  // one, 0 for a game that has none.
  const giveUp = async (recorded: number) => {
    await press(page, 'EXIT GAME');
    await expect(dialog(page)).toContainText('Abandon this game?');
    await expect(dialog(page).getByText('Giving it up deletes its recorded result, too.')).toHaveCount(recorded);
    await answer(page, 'ABANDON / EXIT').click();
    await expect(dialog(page)).toHaveCount(0);
  };
  await start501(page);
  await press(page, 'EXIT GAME', 'SAVE FOR LATER', 'Home');
  await startGolf(page, 2);
  await playHoles(page, 9);
  await answer(page, 'Reopen Golf Game').click();
  await expect(cards(page)).toHaveCount(2);
  // The round was finished before it was reopened, so giving it up costs a result. The saved 501
  // must stay active.
  await giveUp(1);
  expect(await stored(page)).toMatchObject({ nights: [{ status: 'active' }], golfGames: [] });

  await press(page, 'Go to Vq Vantor Lab home');
  await startGolf(page, 2);
  await press(page, 'EXIT GAME', 'SAVE FOR LATER');
  await page.locator('[data-v44-resume-night]').click();
  // The starter takes 180 + 180 + 141 = 501, so this match gets a recorded result as well.
  await enter(page, 180, 60, 180, 60, 141);
  await answer(page, '3 darts').click();
  await press(page, 'Continue', 'More', /^History/, 'Game Details', 'Reopen Standalone Game', /^Review Result/);
  await press(page, 'Reset');
  // Reset has already removed the recorded result, so there is nothing left to warn about. This
  // time the golf game is the one that must survive.
  await giveUp(0);
  expect(await stored(page)).toMatchObject({ nights: [], golfGames: [{ status: 'active' }] });
});

test('any number of golfers leaves the whole pad on screen', { tag: '@sizes' }, async ({ page }) => {
  await startGolf(page, 2);
  // The snapshot serves every pass below, so each roster starts from the same document and not
  // from the one before.
  const document = await stored<Stored>(page);
  const guests = Array.from({ length: 14 }, (_, index) => {
    const name = `Bartholomew Featherstone ${index}`;
    return { ...document.players[0], id: `guest${index}`, displayName: name, realName: name };
  });
  // 5 is the largest roster with the plain layout and 8 the largest without the strip, so both
  // sides of each limit are seen.
  for (const count of [2, 5, 8, 14]) {
    const ids = guests.slice(0, count).map(guest => guest.id);
    // The last golfer is made the thrower, because his card is the likeliest to fall outside the
    // screen.
    const last = { participantIds: ids, currentTurnOrder: ids, currentPlayerIndex: count - 1 };
    const next = {
      ...document,
      players: [...document.players, ...guests],
      golfGames: [{ ...document.golfGames[0], ...last }],
    };
    await page.evaluate(text => localStorage.setItem('wenloAndDarts.v1', text), JSON.stringify(next));
    await page.reload();
    await expect(cards(page)).toHaveCount(count);
    await expect(page.locator('.m28-large-roster .roster-strip')).toHaveCount(count > 8 ? 1 : 0);
    await expect(page.locator('.m28-large-roster')).toHaveCount(count > 5 ? 1 : 0);
    const misfits = () =>
      page.evaluate(() => {
        // `window.document` is written out because the outer constant `document` hides the global
        // one from the type checker.
        const scorer = window.document.querySelector('.m15c-golf-scorer')!;
        const parts = scorer.querySelectorAll('.golf-hole, .active, .golf-pad > *, .m15c-golf-actions > *');
        const out = [...parts].filter(part => {
          const { left, right, bottom, height } = part.getBoundingClientRect();
          const cut = part.scrollWidth > part.clientWidth;
          return cut || left < 0 || right > innerWidth || bottom > innerHeight || height < 44;
        });
        const scrolls = scorer.scrollHeight > scorer.clientHeight || scorer.scrollWidth > scorer.clientWidth;
        // Returns the texts of the parts that do not fit, so a failure names them.
        return [...out.map(part => part.textContent), ...(scrolls ? ['the page scrolls'] : [])];
      });
    // Polled because the layout may still be settling after the reload.
    await expect.poll(misfits, `${count} golfers`).toEqual([]);
    await page.evaluate(() => {
      const tap = (control: string) => window.document.querySelector<HTMLElement>(control)!.click();
      // The pad disappears when the hole is complete, which ends the loop without counting darts.
      // It never yields, so it relies on each tap redrawing the page at once.
      while (window.document.querySelector('.golf-pad')) tap('[data-golf-dart="wrong"]');
    });
    await expect.poll(misfits, `${count} golfers, hole complete`).toEqual([]);
  }
});

test('after a hole of five, a phone held sideways shows the key to the next', async ({ page }) => {
  await page.setViewportSize({ width: 740, height: 360 });
  await startGolf(page, 5);
  // Five golfers with three darts each make fifteen, since a wrong dart does not end a turn early.
  for (let dart = 0; dart < 15; dart += 1) await region(page, 'wrong').click();
  await expect(page.locator('#golf-advance')).toBeInViewport({ ratio: 1 });
});

test('a finished round is found in History, and reopened from there', async ({ page }) => {
  await startGolf(page, 2);
  await playHoles(page, 9);
  await press(page, 'Continue', 'Go to Vq Vantor Lab home', 'More', /^History/);
  await expect(page.locator('.history-list')).toContainText('Final totals Alex 18 · Sam 36');
  await press(page, 'Full Scorecard');
  await expectAccessible(page);
  await press(page, 'Reopen Golf Game');
  await expect(cards(page)).toHaveCount(2);
});
