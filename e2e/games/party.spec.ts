/*
 * Drives the party and practice games in a real browser and checks what a player would see:
 * scores, prompts, winners, focus and the fit of the screen. Most tests skip the menus: a call
 * inside the page swaps the players, starts a game through the host object on window, and the test
 * then throws darts by clicking keys. The first Half It test takes the long way through tiles and
 * setup, and the stage builder test plants its own panel. The list of page errors is shared: it is
 * renewed before a test and must still be empty after it.
 */
import { expect, type Page } from '@playwright/test';
import { test } from '../support/collector';
import { answer, button, dialog, expectAccessible, press, stored, watchErrors } from '../support/hands';
import { brokenWords } from '../support/layout';

type Loose = Record<string, unknown>;
interface Host {
  state: { players: ({ id: string } & Loose)[]; nights: { matches: ({ playerIds: string[] } & Loose)[] }[] };
  startCasualGame(...args: unknown[]): void;
  startMatch(night: unknown, match: unknown): void;
}

/** Starts a game of so many players, "Player 1" first; with `sides` the first two play against the others. */
const play = (page: Page, game: string, players: number, options: Loose = {}) =>
  page.evaluate(
    ([game, players, options]) => {
      // This callback runs inside the browser, so it can use its three arguments and page globals
      // but no constant of this module; that is why the values are handed over as an array that
      // can be serialised.
      const host = (window as unknown as { __VqM16BHost: Host }).__VqM16BHost;
      const ids = Array.from({ length: players }, (_, seat) => `p${seat + 1}`);
      // The first existing player is the template for the new ones, so it has to be read before
      // the list is replaced. Fields that are not overridden, whatever they hold, are copied from
      // it.
      const [model] = host.state.players;
      const named = (name: string) => ({ realName: name, displayName: name, nickname: '', nameMode: 'real' });
      // Emptying the nights makes the game started below the first entry, which is where the sides
      // branch looks for it. It also lets one test call this repeatedly without piling up games.
      host.state.nights.length = 0;
      host.state.players = ids.map((id, seat) => ({ ...model, id, ...named(`Player ${seat + 1}`) }));
      host.startCasualGame('2026-02-01', ids, game, 1, 501, 'double', false, options);
      if (!options.sides) return;
      const [night] = host.state.nights;
      // With three players this gives p1 and p2 against p3 alone. The casual game already exists
      // by then, so its match is rewritten as a team match, set back to not started and started
      // again.
      const sides = [ids.slice(0, 2), ids.slice(2)].map((playerIds, side) => ({ id: `s${side}`, playerIds }));
      host.startMatch(night, Object.assign(night!.matches[0]!, { playMode: 'teams', sides, status: 'not-started' }));
    },
    [game, players, options] as const,
  );

const hit = async (page: Page, ...darts: string[]) => {
  // The clicks are awaited one after another because the order of the darts matters. A dart is
  // written as ring and number, so T|20 is the treble 20.
  for (const dart of darts) await page.locator(`[data-v45-challenge-hit="${dart}"]`).click();
};
/**
 * Two ids cover the scorers, whose buttons for ending a turn differ. The click is strict, so it
 * fails if both were on the page at once.
 */
const next = (page: Page) => page.locator('#challenge-end, #total-end').click();
const thrower = (page: Page) => page.locator(':is(.v25-challenge-player, .m15c-player-card).active');
const halfIt = (halfItCustom: string) => ({ halfItMode: 'custom', halfItCustom });
const rules = (page: Page) => page.locator('.v45-half-row > strong');

let errors: string[];
test.beforeEach(async ({ page }) => {
  // The watcher is attached before the page is opened, so that errors raised while it loads can be
  // noticed too.
  errors = watchErrors(page);
  await page.goto('/');
});
test.afterEach(() => expect(errors).toEqual([]));

test('Half It, from its tile over two legs to the result', async ({ page }) => {
  // Playwright dismisses browser dialogs when nobody listens, which would answer no to a
  // confirmation. The listener has to be in place before the first step that may ask.
  page.on('dialog', question => question.accept());
  await page.locator('[data-open-category="party"]').click();
  await page.locator('.game-tile:visible', { hasText: 'Half It' }).click();
  await expectAccessible(page);
  await press(page, 'CLEAR ALL');
  await expect(page.getByText('Add at least one Half It target.').first()).toBeVisible();
  await expect(button(page, 'CONTINUE')).toBeDisabled();

  await page.getByLabel('REQUIRED SCORE').fill('65');
  await page.getByLabel('PIE WEDGE').selectOption('5');
  const twenty = button(page, 'NUMBER 20');
  await twenty.scrollIntoViewIfNeeded();
  await twenty.click();
  // The position is taken after the first 20 was added. Six more clicks make seven rows, and the
  // key must not have been pushed away by the growing list.
  const place = await twenty.boundingBox();
  for (let more = 0; more < 6; more += 1) await twenty.click();
  expect(await twenty.boundingBox()).toEqual(place);
  // Removal runs from the bottom, since rows are labelled by position. Counting up would fail:
  // after removing 2, 3 and 4 just four rows remain, and there is no row 5 to remove. One 20 is
  // left.
  for (let row = 7; row > 1; row -= 1) await press(page, `Remove ${row}`);
  await page.locator('[data-m15c-half-add-exact]').click();
  await expect(page.getByLabel('REQUIRED SCORE')).toHaveValue('');
  await page.locator('[data-m15d-r6-half-add-wedge]').click();
  // The rows are now 20, exact 65 and wedge. Moving the third up puts the wedge second, and focus
  // must follow it to its new button, so that a keyboard user can press again.
  await press(page, 'Move 3 up');
  await expect(button(page, 'Move 2 up')).toBeFocused();
  await expect(rules(page)).toHaveText(['20', 'Pie Wedge 12 · 5 · 20', 'Exact score 65']);

  // Removing row 2 drops the wedge, which leaves 20 and exact 65. This is the sequence the stored
  // match is compared with at the end.
  await press(page, 'Remove 2', 'CONTINUE', 'LEGS', '2', 'CONTINUE');
  for (const card of [0, 1]) await page.locator('[data-m14-player-id]').nth(card).click();
  await press(page, 'CONTINUE', 'START GAME');

  await hit(page, 'T|20', 'S|20');
  // The 80 points thrown so far are withdrawn and the visit starts over. The double 20 then counts
  // as the first dart: visit 40, dart 2 of 3, and a total of 0 until the visit is ended.
  await press(page, 'CLEAR ALL');
  await hit(page, 'D|20');
  await expect(page.locator('.half-target')).toContainText('VISIT 40 · TOTAL 0 · DART 2 OF 3');
  await expectAccessible(page);
  await next(page);
  await next(page);
  // The exact target wants 65, and treble 20 with single 5 makes 60 + 5. Added to the 40 of the
  // first visit, the card must show 105.
  await press(page, 'TREBLE', '20', 'SINGLE', '5');
  await next(page);
  await expect(page.locator('.m15c-player-card').first()).toContainText('SCORE 105');
  await next(page);
  await press(page, 'Next leg');
  await next(page);
  await hit(page, 'T|20');
  // Two targets for two players make four turns in the second leg. One was ended empty above, the
  // treble falls in the second, and these three presses end that turn and the two after it.
  for (let turn = 0; turn < 3; turn += 1) await next(page);
  await expect(page.locator('.match-winner')).toBeVisible();
  const { nights } = await stored<Host['state']>(page);
  // Matching compares the length of arrays, so the two empty objects demand exactly two stored
  // legs while leaving their content open.
  expect(nights).toMatchObject([{ matches: [{ halfItSequence: ['20', 'Score:65'], legs: [{}, {}] }] }]);
});

test('Killer: the numbers, a correction from the recent darts, and the last life', async ({ page }) => {
  await play(page, 'party-killer', 2, { killerNumberMode: 'manual', killerManualNumbers: '7,3' });
  await expectAccessible(page);
  await press(page, 'CONFIRM & BEGIN KILLER');
  await hit(page, 'D|7', 'D|7');
  await expectAccessible(page);
  // The newest dart comes first in the list, hence 0 later actions. Rewinding it leaves the first
  // double 7, which has already made the player a Killer with three lives.
  await page.locator('.recent-darts button').first().click();
  await expect(dialog(page)).toContainText('This dart and 0 later actions will be removed.');
  await answer(page, 'Rewind & Edit').click();
  await expect(thrower(page)).toContainText('3 lives · KILLER');
  // Player 2 holds number 3 and loses a life to each double 3: two here, and the third after an
  // empty visit, which ends the game.
  await hit(page, 'D|3', 'D|3');
  await press(page, 'NEXT PLAYER', '3 MISSES / NEXT PLAYER');
  await hit(page, 'D|3');
  await expect(page.locator('.match-winner')).toHaveText('Player 1 won');
  await expectAccessible(page);
});

test('20s asks before the visit that finishes it', async ({ page }) => {
  await play(page, 'practice-20s', 1, { accuracyGoal: 1 });
  await press(page, 'T20 Treble', 'FILL MISSES / NEXT PLAYER');
  // Cancelling must keep the visit open, for the same step is taken again below and has to ask
  // once more.
  await answer(page, 'CANCEL').click();
  await expectAccessible(page);
  await next(page);
  await answer(page, 'FINISH PRACTICE').click();
  await expect(page.locator('.match-winner')).toHaveText('Player 1 won');
});

test('a relay without a limit is finished level, and decided at the Bull', async ({ page }) => {
  page.on('dialog', question => question.accept());
  await play(page, 'practice-countup', 3, { challengeRounds: 0, sides: true });
  await expect(page.locator('#challenge-end')).toBeDisabled();
  // Both sides reach 20, one by double 10 and the other by single 20, so finishing leads to the
  // Bull decider instead of a winner.
  await press(page, 'Double', '10', 'FILL MISSES / NEXT PLAYER', 'Single', '20', 'FILL MISSES / NEXT PLAYER');
  await expectAccessible(page);
  await press(page, 'FINISH GAME');
  await expect(page.locator('#challenge-miss')).toBeDisabled();
  await press(page, '20');
  await expect(page.locator('#toast')).toHaveText('Complete the Bull decider first');
  // The sides throw in turn: a single bull for the first, a double for the second. Player 3 is
  // alone on the second side, so the result carries that name.
  await press(page, 'SINGLE BULL', 'DOUBLE BULL');
  await expect(page.locator('.match-winner')).toHaveText('Player 3 won');
});

test('a stored game of Total Darts is played and corrected', async ({ page }) => {
  await play(page, 'party-total-darts', 2);
  await press(page, '20', 'Double', '20', 'MISS');
  // The 261 is 301 less the 40 of the double; the first 20 takes nothing off.
  await expect(thrower(page)).toContainText('REMAINING 261');
  await expectAccessible(page);
  await press(page, 'NEXT PLAYER', 'Open game options', /^RUNNING SCORES/);
  await page.locator('.running-log summary').first().click();
  await page.getByRole('button', { name: /D20 · 40 points/ }).click();
  await answer(page, 'Rewind & Edit').click();
  // Rewinding reaches back over the change of thrower: Player 1 is up again, and the double no
  // longer counts.
  await expect(thrower(page)).toContainText(/Player 1\s+0\s+REMAINING 301/);
});

test('on a small phone the cards of Total Darts show what is left', async ({ page }) => {
  await page.setViewportSize({ width: 360, height: 640 });
  for (const players of [3, 4, 6]) {
    await play(page, 'party-total-darts', players);
    const cut = await page.locator('.total-standing small > b').evaluateAll(figures => {
      const end = (element: Element) => element.getBoundingClientRect().right;
      // A figure is cut when its right edge passes that of its parent. Returning the texts makes a
      // failure show which figures were affected.
      return figures.filter(figure => end(figure) > end(figure.parentElement!)).map(figure => figure.textContent);
    });
    expect(cut, `${players} players`).toEqual([]);
  }
});

const SCREENS: [game: string, players: number, options?: Loose][] = [
  ['practice-nine-dart-out', 8, { challengeRounds: 0 }],
  ['practice-around-clock', 2],
  ['party-gotcha', 8],
  ['party-bermuda', 12],
  ['party-half-it', 5, { ...halfIt('ANY'), sides: true }],
  ['party-half-it', 4, halfIt('BOW')],
  ['party-half-it', 12, halfIt('Wedge:20')],
  ['party-total-darts', 8],
];

test('every kind of scorer fits the screen, with the last player to throw', { tag: '@sizes' }, async ({ page }) => {
  for (const [game, players, options] of SCREENS) {
    await play(page, game, players, options);
    const problems = await page.evaluate(turns => {
      // One click fewer than there are players brings the last one to throw. The button is looked
      // up again for each click, because a redraw may have replaced it.
      for (let turn = 0; turn < turns; turn += 1) document.querySelector<HTMLElement>('.end-turn')!.click();
      const all = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)];
      const outside = (element: Element) => {
        const { left, top, right, bottom, height } = element.getBoundingClientRect();
        // Besides lying outside the window, a part lower than 44 pixels counts as a problem. The
        // extra pixel at the right and bottom absorbs rounding.
        return height < 44 || left < 0 || top < 0 || right > innerWidth + 1 || bottom > innerHeight + 1;
      };
      const inView =
        '.v25-scorer [aria-current], .t65-side-strip, .target-focus, .challenge-pad, [data-vq39-actions] > *';
      return [
        ...all('html, #main, .v25-scorer, .v25-challenge-body, .half-main').filter(
          part => part.scrollHeight > part.clientHeight + 1,
        ),
        ...all(inView).filter(outside),
        ...all('.v25-topbar-sub').filter(
          line => line.scrollWidth > line.clientWidth && getComputedStyle(line).overflowX === 'visible',
        ),
        ...all('.challenge-pad button').filter(key => key.offsetHeight < 44),
      ].map(element => element.className || element.tagName);
    }, players - 1);
    expect(problems, `${game} for ${players}`).toEqual([]);
  }
});

test('scores are read from the oche, and larger text leaves the keys their words', async ({ page }) => {
  const browser = await page.context().newCDPSession(page);
  const killer = { killerNumberMode: 'manual', killerManualNumbers: '1,2,3,4,5,6,7,8' };
  const games: typeof SCREENS = [
    ['party-killer', 8, killer],
    ['party-half-it', 8, halfIt('20')],
    ['party-half-it', 12, halfIt('ANY')],
    ['practice-countup', 8],
    ['practice-countup', 4, { sides: true }],
    ['cricket-standard', 4],
    ['cricket-standard', 4, { sides: true }],
  ];
  for (const standard of [16, 24]) {
    // The default font size is changed through the Chromium protocol, as a reader would do in the
    // browser settings. It outlasts the games of the inner loop.
    await browser.send('Page.setFontSizes', { fontSizes: { standard } });
    for (const [game, players, options] of games) {
      await play(page, game, players, options);
      if (game === 'party-killer') await press(page, 'CONFIRM & BEGIN KILLER');
      const scores = page.locator(':is(.v25-challenge-player, .m15c-player-card) .figure');
      const sizes = await scores.evaluateAll(all => all.map(one => Number.parseFloat(getComputedStyle(one).fontSize)));
      expect(Math.min(...sizes), `${game}, text of ${standard} px`).toBeGreaterThanOrEqual(38);
      expect(await brokenWords(page), `${game}, text of ${standard} px`).toEqual([]);
    }
  }
});

test('the whole board is in reach without a scroll', { tag: '@sizes' }, async ({ page }) => {
  for (const [game, players] of [
    ['party-gotcha', 2],
    ['party-gotcha', 8],
    ['party-hammer-cricket', 4],
    ['party-hammer-cricket', 12],
    ['party-half-it', 2],
    ['party-half-it', 8],
    ['party-half-it', 12],
  ] as const) {
    await play(page, game, players, { hammerSection: 'treble', ...halfIt('ANY') });
    // The difference is the height that could be reached by scrolling alone, so 0 means that the
    // pad shows its full content.
    const hidden = await page.locator('.challenge-pad').evaluate(pad => pad.scrollHeight - pad.clientHeight);
    expect(hidden, `${game} for ${players}`).toBe(0);
  }
});

test('a Killer has the numbers of all eight in reach', { tag: '@sizes' }, async ({ page }) => {
  await play(page, 'party-killer', 8, { killerNumberMode: 'manual', killerManualNumbers: '1,2,3,4,5,6,7,8' });
  await press(page, 'CONFIRM & BEGIN KILLER');
  await hit(page, 'D|1');
  await expect(page.locator('[data-v45-challenge-hit="D|8"]')).toBeInViewport({ ratio: 0.95 });
});

test('a pad that scrolls keeps its place over a dart', async ({ page }) => {
  await page.setViewportSize({ width: 360, height: 640 });
  await play(page, 'party-gotcha', 8);
  const key = page.locator('[data-v45-challenge-hit="T|1"]');
  await key.scrollIntoViewIfNeeded();
  // The wait proves that the pad itself has scrolled. Were its offset still 0, a redraw that jumps
  // back to the top would go unnoticed.
  await expect.poll(() => page.locator('.challenge-pad').evaluate(pad => pad.scrollTop)).toBeGreaterThan(0);
  const place = await key.boundingBox();
  await key.click();
  // Waiting for the dart to appear makes sure the scorer has answered before the key is measured a
  // second time.
  await expect(page.locator('.dart-pill').first()).toContainText('T1');
  expect(await key.boundingBox()).toEqual(place);
});

test('the builder of a stage adds, moves and refuses rounds, and keeps them over a change of mode', async ({
  page,
}) => {
  // A panel draws itself anew at the first tap on one of its modes.
  await page.locator('#main').evaluate(main => {
    main.innerHTML = `<div class="v49-half-it-live" data-half-panel="stage-2"><ol class="half-sequence"></ol><button data-half-mode="custom">Custom</button></div>`;
  });
  const field = page.locator('#stage-2-half-custom');
  await press(page, 'Custom');
  await expect(field).toHaveValue('15,16,D,17,18,T,19,20,Bull');
  // Nine targets and nine removals: the last is refused with a message, so the 15 stays in the
  // list.
  for (let row = 9; row > 0; row -= 1) await press(page, `Remove ${row}`);
  await expect(page.locator('#toast')).toHaveText('Half It needs at least one target');

  await press(page, /^Pie Wedge/);
  await expect(page.locator('[data-half-wedge="20"]')).toBeFocused();
  await expectAccessible(page);
  await press(page, '20 5 · 20 · 1', /^Required Score/);
  // Typing goes to whatever has focus, so opening the form must have placed the cursor in its
  // field. The 181 is refused because three darts score at most 180.
  await page.keyboard.type('181');
  await press(page, 'Add Required Score');
  await expect(page.locator('#toast')).toHaveText('Required Score must be 1–180');
  await page.getByLabel('Exact three-dart visit total').fill('65');
  await page.keyboard.press('Enter');
  await press(page, 'Double', 'Move 1 down', 'Default');
  await expect(rules(page).first()).toBeHidden();
  await press(page, 'Custom');
  // The list was 15, wedge 20, score 65 and D until the first row moved down. Passing through the
  // default mode, which hides the rows, must not lose that order.
  await expect(field).toHaveValue('Wedge:20,15,Score:65,D');
});

test('a harness gets the sample scorers of practice and party games', async ({ page }) => {
  for (const [kind, shown] of [
    ['party', 'S-1'],
    ['practice', 'GOAL 10'],
  ]) {
    await page.evaluate(
      sample =>
        (
          window as unknown as { VqSingleScreenScorer: { installFixture(kind?: string): void } }
        ).VqSingleScreenScorer.installFixture(sample),
      kind,
    );
    await expect(page.locator('.v25-challenge-body')).toContainText(shown!);
  }
});
