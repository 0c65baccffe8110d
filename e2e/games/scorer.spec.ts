/*
 * Checks the X01 scorer as it is used by thumb, keyboard and screen reader. Each test puts a game
 * straight into the page through the host object, then enters visits or darts and reads back the
 * remaining scores, the messages and the active card. Two measurements recur: the positions of the
 * keys, compared before and after play, and a list of layout faults, which must be empty in
 * English and often in Chinese. Games are started repeatedly on one page, so the helper that
 * starts them resets players and format; the language is switched back after a check because
 * buttons are found by their English names.
 */
import { expect, type Locator, type Page } from '@playwright/test';
import { test } from '../support/collector';
import { doubleTap, fingersOn } from '../support/fingers';
import { button, chooseLanguage } from '../support/hands';
import { brokenWords } from '../support/layout';

interface Host {
  state: { players: { id: string; displayName: string }[]; nights: object[]; ui: Record<string, unknown> };
  today(): string;
  seasonFor(date: string): unknown;
  startMatch(night: object, match: object): void;
  startCasualGame(...game: unknown[]): void;
  createTeamMatchRecord(match: object, document: object): object;
}
type Harness = { __VqM16BHost: Host };

/**
 * Long, accented and Chinese names strain the layout. Their order matters, as tests refer to the
 * second player as Wen and the fourth as Bob.
 */
const NAMES = [
  'Alexandra Kowalczyk-Montgomery',
  'Wen',
  '欧阳娜娜与朋友们的飞镖俱乐部',
  'Bob',
  'José Ángel',
  '王伟',
  'Priyanka S.',
  'Maximilian von Habsburg',
];

/**
 * Together with the eight names above, these twelve allow games of up to twenty players.
 */
const GUESTS = Array.from({ length: 12 }, (_, index) => `Guest ${index + 1}`);

interface Game {
  /** How many play for themselves, or how many there are on each side. */
  players: number | [number, number];
  start?: number;
  inputMode?: 'dart' | 'round';
  inMode?: 'double';
  x01Rounds?: number;
  legs?: number;
}

/** Puts a game with these players into the scorer. */
const play = (page: Page, game: Game) =>
  page.evaluate(
    ([names, { players, start = 501, legs, ...options }]) => {
      const { __VqM16BHost: host } = window as unknown as Harness;
      const { state } = host;
      // The old first player serves as the template for all new ones; the assignment happens after
      // the mapping is done, so it is still there to be copied. Ids run from p0.
      state.players = names.map((displayName, index) => ({ ...state.players[0]!, id: `p${index}`, displayName }));
      // Without legs this stores undefined, which clears the format a previous game on the same
      // page has set. It is written before the game is started.
      state.ui.hfFormat = legs && { mode: 'legs', legsToWin: legs, setsToWin: 1, legsPerSetToWin: 1 };
      const ids = state.players.map(player => player.id);
      if (typeof players === 'number') {
        // Games of single players take this short way, and the remaining options, such as the
        // opening mode, go along unchanged.
        host.startCasualGame(host.today(), ids.slice(0, players), 'x01-custom', 1, start, 'double', false, options);
        return;
      }
      const [first, second] = players;
      // Sides take consecutive players: [3, 2] gives p0 to p2 against p3 and p4.
      const sides = [ids.slice(0, first), ids.slice(first, first + second)].map((playerIds, index) => ({
        id: `side${index}`,
        playerIds,
      }));
      // A team match takes the round limit under another name. The opening mode is not passed on,
      // so it has an effect in games of single players alone.
      const extra = { inputMode: options.inputMode, roundLimit: options.x01Rounds };
      const match = host.createTeamMatchRecord({ sides, type: String(start), extra }, state);
      const date = host.today();
      const night = {
        id: `night${state.nights.length}`,
        mode: 'casual',
        date,
        season: host.seasonFor(date),
        status: 'active',
      };
      const record = { ...night, matches: [match], participantIds: ids.slice(0, first + second) };
      // The casual path gets its night from the host, but here it is built by hand. The record
      // joins the state before the match is started from it.
      state.nights.push(record);
      Object.assign(state.ui, { page: 'current', playHub: false });
      host.startMatch(record, match);
    },
    [[...NAMES, ...GUESTS], game] as const,
  );

const tapAll = async (page: Page, names: readonly string[]) => {
  // Tapping needs a browser context with touch enabled. The taps are awaited in turn, since their
  // order makes the number.
  for (const name of names) await button(page, name).tap();
};
const type = (page: Page, total: number) => tapAll(page, [...String(total)]);
async function enter(page: Page, ...totals: number[]): Promise<void> {
  for (const total of totals) {
    // The total is typed digit by digit, so 100 is 1, 0, 0. Successive totals belong to successive
    // throwers.
    await type(page, total);
    await button(page, 'ENTER SCORE').tap();
  }
}
const scores = (page: Page) => page.locator('.m1-remaining').allTextContents();
const visit = (page: Page) => page.locator('.m12-current-visit');

/** Where every control of the pad stands. */
const pad = (page: Page) =>
  page.locator('.m12-workbench button:visible').evaluateAll(all =>
    all.map(one => {
      const { x, y, width, height } = one.getBoundingClientRect();
      // A key becomes its label and four whole numbers, for instance "20 10,400,80,48". Rounding
      // hides shifts below a pixel, and the label in the text means that both lists must be taken
      // in the same language.
      return `${one.getAttribute('aria-label') ?? one.textContent?.trim()} ${[x, y, width, height].map(Math.round)}`;
    }),
  );

/** What is wrong with the screen: what scrolls, lies outside, overlaps, is cut off, or is too small for a thumb. */
const faults = (page: Page) =>
  page.evaluate(() => {
    const LEAST = 44;
    const found: string[] = [];
    const scorer = document.querySelector('.v25-scorer')!;
    const nameOf = (element: Element) => (element.textContent ?? '').trim().replace(/\s+/g, ' ').slice(0, 24);
    // The faults are collected as readable strings instead of stopping at the first, so that a
    // failed comparison shows everything wrong with the screen at once.
    if (scorer.scrollHeight > scorer.clientHeight)
      found.push(`scrolls by ${scorer.scrollHeight - scorer.clientHeight}`);
    if (document.documentElement.scrollWidth > window.innerWidth) found.push('scrolls sideways');

    const rules = scorer.querySelector('.v25-topbar-sub');
    if (rules && rules.scrollWidth > rules.clientWidth) found.push('rules cut off');

    // Hidden controls are left out, as they have no place on the screen to judge. The boxes are
    // measured once and share their index with the controls.
    const controls = [...scorer.querySelectorAll('button, summary')].filter(one => one.checkVisibility());
    const boxes = controls.map(one => one.getBoundingClientRect());
    controls.forEach((one, index) => {
      const { left, right, top, bottom, width, height } = boxes[index]!;
      const outside = left < 0 || top < 0 || right > window.innerWidth + 0.5 || bottom > window.innerHeight + 0.5;
      // Controls in the roster strip may lie beyond the edge. They are still held to the least
      // size and checked for cut text and overlaps.
      if (outside && !one.closest('.roster-strip')) found.push(`outside: ${nameOf(one)}`);
      if (Math.min(width, height) < LEAST - 0.5) found.push(`small: ${nameOf(one)} ${width} × ${height}`);
      // Content wider or taller than its box is being clipped or spills over; a single pixel is
      // forgiven as rounding.
      if (one.scrollWidth > one.clientWidth + 1 || one.scrollHeight > one.clientHeight + 1) {
        found.push(`cut off: ${nameOf(one)}`);
      }
      // Each pair is compared once, against the controls that follow, so the second index is
      // offset by index + 1. Boxes from 0 to 100 and from 99 to 199 share one pixel and pass; more
      // than one in both directions is an overlap.
      boxes.slice(index + 1).forEach((other, step) => {
        const across = Math.min(right, other.right) - Math.max(left, other.left);
        const down = Math.min(bottom, other.bottom) - Math.max(top, other.top);
        if (across > 1 && down > 1) found.push(`overlap: ${nameOf(one)}, ${nameOf(controls[index + 1 + step]!)}`);
      });
    });

    // Figures fill about three quarters of their line; that much must be free of the name above.
    for (const card of scorer.querySelectorAll('.m1-player-card')) {
      const frame = card.getBoundingClientRect();
      const name = card.querySelector('.m1-player-name > :last-child')!.getBoundingClientRect();
      const score = card.querySelector('.m1-remaining')!.getBoundingClientRect();
      // The box of a score has empty space above its figures. For a box 50 pixels high that starts
      // at 100, the figures are taken to begin at 107.
      const top = score.top + score.height * 0.14;
      if (score.left < frame.left || score.right > frame.right || top < frame.top) found.push(`score cut off`);
      // The name may reach 4 pixels into the figures. With figures from 107, a name ending at 110
      // passes and one ending at 112 fails, provided it also extends past the left edge of the
      // score.
      if (name.right > score.left && name.bottom - 4 > top) found.push(`score over ${nameOf(card)}`);
    }
    return found;
  });

async function faultsInChinese(page: Page): Promise<string[]> {
  await chooseLanguage(page, 'zh-CN');
  const found = await faults(page);
  // English has to come back before anything else is tapped or measured, since the tests look
  // buttons up by English text.
  await chooseLanguage(page, 'en');
  return found;
}

test.beforeEach(({ page }) => page.goto('/'));

test('a 501 is played by tapping, and no key ever moves', { tag: '@sizes' }, async ({ page }) => {
  await play(page, { players: 2, legs: 2 });
  const keys = await pad(page);
  const stays = async () => {
    expect(await faults(page)).toEqual([]);
    expect(await faultsInChinese(page)).toEqual([]);
    // This comes after the Chinese check on purpose: it also shows that switching the language
    // there and back leaves the keys where they were.
    expect(await pad(page)).toEqual(keys);
  };
  await stays();
  const card = await page.locator('.m1-player-card.active').innerText();
  expect(card.match(/LEGS/g)).toHaveLength(1);
  await expect(visit(page)).toContainText('Enter the score thrown this visit');
  await type(page, 179);
  await expect(visit(page)).toContainText('Invalid visit');
  await expect(button(page, 'ENTER SCORE')).toBeDisabled();
  await stays();
  // The string serves as a count: two deletions turn 179 into 1. Typing 80 after it makes 180,
  // which leaves 321.
  for (const _digit of '79') await button(page, 'Delete last input digit').tap();
  await type(page, 80);
  await expect(visit(page)).toContainText('Leaves 321');
  // Submitting by key keeps the focus on the button, while the tap that follows must take it away.
  await button(page, 'ENTER SCORE').press('Enter');
  await expect(button(page, 'ENTER SCORE')).toBeFocused();
  await button(page, '60').tap();
  await expect(button(page, 'ENTER SCORE')).not.toBeFocused();
  await enter(page, 151, 100);
  // The first player had 321 and scores 151, leaving 170; the second had 441 after the quick 60
  // and scores 100, leaving 341.
  expect(await scores(page)).toEqual(['170', '341']);
  await expect(page.locator('.m1-player-card.active')).toContainText('T20 · T20 · DB');
  await stays();
  await type(page, 171);
  await expect(visit(page)).toContainText('BUST · score stays 170');
  await stays();
  await button(page, 'ENTER SCORE').tap();
  // The bust passed the turn, so 41 belongs to the second player. The 170 then finishes the leg,
  // and the scorer asks how many darts it took.
  await enter(page, 41, 170);
  await button(page, '3 darts').tap();
  await expect(page.getByText('Leg 1 won · Legs 1–0')).toBeVisible();
  await button(page, 'Next leg').tap();
  // The first player opened the first leg, so the second one opens this leg.
  await expect(page.locator('.m1-player-card.active')).toContainText('Wen');
  expect(await scores(page)).toEqual(['501', '501']);
});

/**
 * The name of a line-up becomes the message of a failure. The list covers one to nine and twenty
 * players, sides of equal and unequal size, both ways of entry, and games with a single round.
 */
const LINE_UPS: [name: string, game: Game][] = [
  ...[1, 2, 3, 4, 5, 6, 7, 8].map((players): [string, Game] => [`${players} by visits`, { players, legs: 3 }]),
  ['9 by visits', { players: 9, legs: 3 }],
  ['20 by darts', { players: 20, inputMode: 'dart' }],
  ['20 in their last round', { players: 20, x01Rounds: 1 }],
  ['8 from 1001', { players: 8, start: 1001 }],
  ['2 by darts', { players: 2, inputMode: 'dart' }],
  ['8 by darts', { players: 8, inputMode: 'dart' }],
  ['one against one', { players: [1, 1] }],
  ['three against three', { players: [3, 3] }],
  ['three against two by darts', { players: [3, 2], inputMode: 'dart' }],
  ['8 in their last round', { players: 8, x01Rounds: 1 }],
  ['two sides in their last round', { players: [2, 2], x01Rounds: 1 }],
];
test('everyone fits on one screen, long names too', { tag: '@sizes' }, async ({ page }) => {
  for (const [name, game] of LINE_UPS) {
    await play(page, game);
    // Soft expectations let the loop go on, so that one run reports every line-up that does not
    // fit.
    expect.soft(await faults(page), name).toEqual([]);
    expect.soft(await faultsInChinese(page), `${name}, in Chinese`).toEqual([]);
  }
});

test('a thrower who has still to open is told so in full', { tag: '@sizes' }, async ({ page }) => {
  for (const players of [2, 4, 8]) {
    await play(page, { players, start: 160, inMode: 'double', legs: 3 });
    await expect(page.locator('.active .m1-waiting'), `of ${players}`).toBeInViewport({ ratio: 0.95 });
  }
});

test('of many players the one who throws is in view, and the pad stays', async ({ page }) => {
  await play(page, { players: 9 });
  const keys = await pad(page);
  // Nine turns bring the throw back to the first player, so the view has to follow to the end of
  // the list and return to its start.
  for (let turn = 0; turn < 9; turn += 1) {
    await enter(page, 7);
    await expect(page.locator('.m1-player-card.active')).toBeInViewport({ ratio: 1 });
  }
  expect(await pad(page)).toEqual(keys);
});

test('the pause between two legs fits too, and leads on from its middle', { tag: '@sizes' }, async ({ page }) => {
  for (const players of [2, [4, 1]] satisfies Game['players'][]) {
    await play(page, { players, start: 101, legs: 2 });
    // From 101 the first player scores 61 and leaves 40, the other side scores 45, and 40 finishes
    // with a double. The number of darts is asked before the pause appears.
    await enter(page, 61, 45, 40);
    await button(page, '2 darts').tap();
    const next = (await button(page, 'Next leg').boundingBox())!;
    // With 0 digits the two centres may differ by less than half a pixel.
    expect(next.x + next.width / 2).toBeCloseTo(page.viewportSize()!.width / 2, 0);
    expect(await faults(page)).toEqual([]);
    expect(await faultsInChinese(page)).toEqual([]);
  }
});

test('of five players over legs the smallest phone shows the names, and the whole way to finish', async ({ page }) => {
  await page.setViewportSize({ width: 320, height: 568 });
  await play(page, { players: 5, legs: 3, start: 161 });
  const roomOfCut = await page
    .locator('.m1-player-name > span:not([class])')
    .evaluateAll(names => names.map(name => (name.scrollWidth > name.clientWidth ? name.clientWidth : 999)));
  expect(Math.min(...roomOfCut)).toBeGreaterThan(60);
  const route = page.locator('.active .m12-checkout-route');
  // An inline element has one rectangle for each line it runs over, so a length of 1 means the
  // route is not wrapped. A start of 161 has a finish with three darts, which makes the text long.
  expect(await route.evaluate(text => text.getClientRects().length)).toBe(1);
});

test('on a short phone every key stays on the screen', async ({ page }) => {
  for (const [width, height, game] of [
    [360, 640, { players: 8, legs: 3 }],
    [360, 640, { players: 20 }],
    [360, 640, { players: 8, inputMode: 'dart' }],
    [360, 640, { players: [3, 3] }],
    [320, 568, { players: 4 }],
    [320, 568, { players: 8 }],
    [320, 568, { players: 8, inputMode: 'dart' }],
    [320, 568, { players: 12, inputMode: 'dart' }],
  ] satisfies [number, number, Game][]) {
    await page.setViewportSize({ width, height });
    await play(page, game);
    // One exception is made at these sizes: a Stats control may be smaller than 44 pixels. Its
    // other faults still count.
    expect((await faults(page)).filter(fault => !fault.startsWith('small: Stats'))).toEqual([]);
  }
});

test('with larger text every key keeps its words', async ({ page }) => {
  const browser = await page.context().newCDPSession(page);
  for (const standard of [21, 24]) {
    await browser.send('Page.setFontSizes', { fontSizes: { standard } });
    for (const game of [{ players: 2 }, { players: 8 }, { players: 2, inputMode: 'dart' }] satisfies Game[]) {
      await play(page, game);
      expect(await faults(page), `${standard} px`).toEqual([]);
      expect(await brokenWords(page), `${standard} px`).toEqual([]);
    }
  }
});

test('a result breaks no name, and the visits of one that is opened are seen', async ({ page }) => {
  for (const players of [2, 4]) {
    await play(page, { players, start: 101 });
    // Everyone first scores 1, which leaves 100, and the first player then takes that out with two
    // darts.
    await enter(page, ...Array.from({ length: players }, () => 1), 100);
    await button(page, '2 darts').tap();
    await expect(page.locator('.match-winner')).toBeVisible();
    expect(await brokenWords(page)).toEqual([]);
  }
  await page.locator('.running-log summary').first().tap();
  const bar = (await page.locator('.match-actions').boundingBox())!;
  const bottom = async () => {
    const visit = (await page.locator('.running-log [open] > :last-child').boundingBox())!;
    return visit.y + visit.height;
  };
  // Opening an entry may scroll the page, so the position is polled until the last part of the
  // visits ends above the action bar.
  await expect.poll(bottom).toBeLessThanOrEqual(bar.y);
});

test('the Bull decides in the place of the pad', { tag: '@sizes' }, async ({ page }) => {
  await play(page, { players: 8, x01Rounds: 1 });
  // All eight score 26 in the only round and stand level at 475, which calls for the tie-break.
  await enter(page, ...NAMES.map(() => 26));
  await expect(page.getByText('Bull tie-break active')).toBeVisible();
  expect(await faults(page)).toEqual([]);
  await button(page, 'Bob won Bull').tap();
  await expect(page.getByText('Bob won', { exact: true })).toBeVisible();

  await play(page, { players: [2, 1], x01Rounds: 1 });
  await enter(page, 60, 45);
  expect(await faults(page)).toEqual([]);
  // The sides stand at 441 and 456 here. One key is tapped for each of them, and the test asks
  // that the match ends, not who wins it.
  await tapAll(page, ['MISS', 'SINGLE BULL']);
  await expect(page.locator('.match-winner')).toBeVisible();
});

test('darts are entered one by one; the ring stays, and a dart can be taken back', { tag: '@sizes' }, async ({
  page,
}) => {
  await play(page, { players: 2, inputMode: 'dart' });
  const keys = await pad(page);
  await tapAll(page, ['Treble', '20', '19']);
  await expect(visit(page)).toContainText('T20 · T19');
  // The treble stays chosen for the 19, so 60 + 57 = 117 is taken off at once, before the visit is
  // complete.
  expect(await scores(page)).toEqual(['384', '501']);
  expect(await pad(page)).toEqual(keys);
  await button(page, 'UNDO DART').tap();
  await expect(visit(page)).toContainText('60');
  await tapAll(page, ['MISS', 'DB']);
  // After the undo the visit is treble 20, a miss and the double bull: 60 + 0 + 50 = 110, leaving
  // 391. The third dart passes the turn without a further key.
  expect(await scores(page)).toEqual(['391', '501']);
  await expect(page.locator('.m1-player-card.active')).toContainText('Wen');
});

test('two thumbs type both digits, and a key that a finger slides on still answers', async ({ page }) => {
  await play(page, { players: 2 });
  const touch = await fingersOn(page);
  // The second finger goes down while the first still rests on its key, as in fast typing with two
  // thumbs. Both digits must arrive, in this order, as 26.
  const [left, right] = [await touch(button(page, '2')), await touch(button(page, '6'))];
  await left.lift();
  await right.lift();
  await expect(visit(page)).toContainText('Leaves 475');
  const sliding = await touch(button(page, 'ENTER SCORE'));
  await sliding.slide(10, 20);
  await sliding.lift();
  expect(await scores(page)).toEqual(['475', '501']);
  const leaving = await touch(button(page, 'ENTER SCORE'));
  await leaving.slide(0, -200);
  await leaving.lift();
  expect(await scores(page)).toEqual(['475', '501']);
});

test('a double tap enters one visit, not one for the next player too', async ({ page }) => {
  await play(page, { players: 2 });
  // The 60 is a quick key that enters a whole visit. A second visit from the double tap would have
  // put the next player on 441 as well.
  await doubleTap(page, button(page, '60'));
  expect(await scores(page)).toEqual(['441', '501']);
  await type(page, 45);
  await doubleTap(page, button(page, 'ENTER SCORE'));
  expect(await scores(page)).toEqual(['441', '456']);
  await expect(page.locator('.m1-player-card.active')).toContainText('441');
});

test("a keyboard's Enter submits what was typed, and nothing else", async ({ page }) => {
  await play(page, { players: 2 });
  await page.keyboard.press('Enter');
  expect(await scores(page)).toEqual(['501', '501']);
  await type(page, 60);
  await page.keyboard.press('Enter');
  expect(await scores(page)).toEqual(['441', '501']);
  // The clicks may leave the focus on the 6. Enter must still submit the 26 and not press that
  // digit again.
  for (const digit of '26') await button(page, digit).click();
  await page.keyboard.press('Enter');
  expect(await scores(page)).toEqual(['441', '475']);
  // Focus placed without a click is treated differently: here Enter presses the key, and 441 less
  // 6 gives 435.
  await button(page, '6').focus();
  await page.keyboard.press('Enter');
  await expect(visit(page)).toContainText('Leaves 435');
  await button(page, 'Delete last input digit').tap();
  await type(page, 45);
  await button(page, 'Undo previous visit').tap();
  // A typed 45 is waiting while the dialog is open. Enter on its heading must not submit it behind
  // the dialog, so the scores are unchanged after cancelling.
  await page.locator('#modal-root h2').press('Enter');
  await button(page, 'CANCEL').tap();
  expect(await scores(page)).toEqual(['441', '475']);
});

test('who hears the page stays on the keypad, and hears every BUST', async ({ page }) => {
  /** A screen reader focuses what it presses, and clicks as a mouse does. */
  const presses = async (control: Locator) => {
    await control.focus();
    await control.click({ button: 'left' });
  };
  const hasFocus = (control: Locator) => expect(control).toBeFocused();
  await play(page, { players: 2, start: 101 });
  for (const thrower of NAMES.slice(0, 2)) {
    await expect(visit(page).getByRole('status').first()).toHaveText(`${thrower} TO THROW`);
    // A visit of 180 from 101 is a bust, and the key pressed last has to keep the focus each time,
    // even when the turn changes.
    for (const name of ['1', '8', '0', 'ENTER SCORE']) {
      await presses(button(page, name));
      await hasFocus(button(page, name));
    }
    const message = page.locator('#toast > span', { hasText: 'BUST' });
    await expect(message).toBeVisible();
    // What appears is read out; what only stays, or is written again, is not.
    await expect(message).toBeHidden();
  }

  await play(page, { players: 2, inputMode: 'dart' });
  await presses(button(page, 'MISS'));
  const undo = button(page, 'UNDO DART');
  await presses(undo);
  // With the sole dart taken back the button is disabled and can no longer hold the focus, which
  // must move to the pad around it and not be lost.
  await expect(undo).toBeDisabled();
  await hasFocus(page.locator('.m12-workbench'));
});

test('a harness gets a sample scorer, and the frame for its own', async ({ page }) => {
  const shown = await page.evaluate(() => {
    const { VqSingleScreenScorer: sample, Vq } = window as unknown as {
      VqSingleScreenScorer: { installFixture(kind?: string): boolean };
      Vq: { Scorer: { shell(config: object): string } };
    };
    return [sample.installFixture(), Vq.Scorer.shell({ data: { gameName: 'TEST' } }).includes('TEST')];
  });
  expect(shown).toEqual([true, true]);
  await expect(visit(page)).toContainText('Leaves 441');
  await expect(page.locator('body')).toHaveClass(/vq45-x01-mode/);
  expect(await faults(page)).toEqual([]);
});
