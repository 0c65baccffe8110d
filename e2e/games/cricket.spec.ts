/*
 * Plays the cricket games through their screens, from the set-up tiles to the winner, and measures
 * whether the scorer fits the viewport. Some tests start from the tiles with setUp and
 * startWithTwo; others use play, which writes players and a game straight into the app's state.
 * Darts are then entered with the same buttons a person would use, and the dart list, the scores
 * or the result are read back. The layout tests hand the screen to faults, which returns a list of
 * complaints that should be empty. The hooks around each test watch for page errors from before
 * the page is opened.
 */
import { expect, type Page } from '@playwright/test';
import { test } from '../support/collector';
import { answer, button, expectAccessible, press, tapAtOnce, watchErrors } from '../support/hands';

interface Host {
  state: { players: { id: string; displayName: string }[]; nights: object[]; ui: Record<string, unknown> };
  today(): string;
  commit(): void;
  activeNight(): { matches: object[] };
  startCasualGame(...game: unknown[]): void;
  startMatch(night: object, match: object): void;
  createTeamMatchRecord(match: object, document: object): object;
}
type Harness = { __VqM16BHost: Host };

/**
 * Twelve names, enough for the largest game here. They include a very long one, a short one and
 * one in Chinese characters, to strain the layout.
 */
const NAMES = ['Alexandra Kowalczyk-Montgomery', 'Wen', '欧阳娜娜', ...[...'BCDEFGHIJ'].map(name => `Guest ${name}`)];

/** Puts a game into the scorer: of so many players, or of two sides of two. */
const play = (page: Page, choice: string, players: number | 'sides', options: object = {}) =>
  page.evaluate(
    ([names, choice, players, options]) => {
      const { __VqM16BHost: host } = window as unknown as Harness;
      const { state } = host;
      // Replaces the roster with copies of its first player that differ in id and name, so at
      // least one player must exist.
      state.players = names.map((displayName, index) => ({ ...state.players[0]!, id: `p${index}`, displayName }));
      const ids = state.players.map(player => player.id);
      const chosen = ids.slice(0, players === 'sides' ? 4 : players);
      host.startCasualGame(host.today(), chosen, choice, 1, 501, 'double', false, options);
      // With sides, the casual game just started serves as the source of the type, variant and
      // targets, and its match is then replaced by a team match.
      if (players !== 'sides') return;
      const night = host.activeNight();
      const { type, cricketVariant, targets } = night.matches[0] as Record<string, unknown>;
      // The four chosen players split in order: p0 and p1 form s0, p2 and p3 form s1.
      const sides = [chosen.slice(0, 2), chosen.slice(2)].map((playerIds, index) => ({ id: `s${index}`, playerIds }));
      // The options come last, so they win over what was taken from the casual match.
      const extra = { cricketVariant, targets, ...options };
      night.matches = [host.createTeamMatchRecord({ sides, type, scoringMode: true, extra }, state)];
      host.startMatch(night, night.matches[0]!);
    },
    [NAMES, choice, players, options] as const,
  );

const NEXT = /NEXT PLAYER$/;
const scores = (page: Page) => page.locator('.m13-competitor output');
const darts = (page: Page) => page.locator('.m13-darts strong');
const thrower = (page: Page) => page.locator('.m13-current-turn > header > strong');

const TREBLE_20 = '[data-cricket-direct="20|3"]';

/** What is wrong with the screen. `whole` asks that the board, too, shows all it has without scrolling. */
const faults = (page: Page, whole: boolean) =>
  page.evaluate(whole => {
    const found: string[] = [];
    const all = (selector: string) => [...document.querySelectorAll(selector)];
    const nameOf = (element: Element) => element.getAttribute('aria-label') ?? element.textContent!.trim();
    // One pixel is allowed, because these sizes are rounded to whole numbers.
    const scrolls = (box: Element) => box.scrollHeight > box.clientHeight + 1 || box.scrollWidth > box.clientWidth + 1;
    /** Both ends can be touched: nothing lies over them, and they are on the screen. */
    const inView = (element: Element) => {
      const { left, right, top, height } = element.getBoundingClientRect();
      // Outside the viewport elementFromPoint gives null, which no element contains, so a part
      // that is off the screen counts as hidden too.
      return [left + 3, right - 3].every(x => element.contains(document.elementFromPoint(x, top + height / 2)));
    };
    const controls = '.m13-target-controls > *, [data-vq39-actions] > button';
    for (const box of all(`html, #main, .v25-scorer, ${controls}${whole ? ', .m13-board-scroll' : ''}`)) {
      if (scrolls(box)) found.push(`scrolls: ${box.className || nameOf(box)}`);
    }
    for (const control of all(controls)) {
      const { width, height } = control.getBoundingClientRect();
      // The shorter side decides: a wide button that is too low is still reported.
      if (Math.min(width, height) < 43.5) found.push(`small: ${nameOf(control)} ${width} × ${height}`);
    }
    const always = [
      '.m13-competitor.active, .m13-column.active, .m13-darts > li, [data-vq39-actions] > button',
      '[data-m13-target="20"] :is(.m13-target-label, button)',
    ];
    // join puts a comma between the entries, which makes them one selector list.
    return [...found, ...all(always.join()).flatMap(part => (inView(part) ? [] : `hidden: ${nameOf(part)}`))];
  }, whole);

let errors: string[];
test.beforeEach(async ({ page }) => {
  // The watch begins before the page opens, so errors during loading count as well.
  errors = watchErrors(page);
  await page.goto('/');
});
test.afterEach(() => expect(errors).toEqual([]));

async function setUp(page: Page, gameId: string, ...options: string[]): Promise<void> {
  await page.locator('[data-open-category="cricket"]').click();
  await page.locator(`[data-game-choice="${gameId}"]`).click();
  await press(page, ...options);
}

async function startWithTwo(page: Page): Promise<void> {
  await press(page, 'CONTINUE', 'CONTINUE');
  for (const place of [0, 1]) await page.locator('[data-m14-player-id]').nth(place).click();
  await press(page, 'CONTINUE', 'START GAME');
}

test('Cricket is played from its tile to the result, and corrected on the way', async ({ page }) => {
  await setUp(page, 'cricket-standard');
  await startWithTwo(page);
  // The fourth press must have no effect, since a turn holds three darts. The first Treble 20
  // closes the number with three marks, and the second scores 3 × 20 = 60.
  await press(page, 'Treble 20', 'Treble 20', 'Single 19', 'Single 18');
  await expect(darts(page)).toHaveText(['T20', 'T20 · +60 pts', 'S19']);
  await expectAccessible(page);
  await press(page, 'UNDO DART', 'Treble 19', NEXT, 'Treble 20', NEXT);
  // Both players have now closed 20, so there is nothing left to hit on it.
  await expect(button(page, 'Single 20')).toBeDisabled();
  await press(page, 'PREVIOUS PLAYER', 'GO BACK', 'MISS', NEXT);
  // The reload shows that the corrected turn was stored and not merely drawn: the match has to be
  // resumed with 60 to 0.
  await page.reload();
  await answer(page, 'Resume Match').click();
  await expect(scores(page)).toHaveText(['60', '0']);

  await press(page, 'Treble 18', 'Treble 17', 'Single 16', NEXT, NEXT, 'Open game options', /^RUNNING SCORES/);
  await expectAccessible(page);
  await press(page, 'S16');
  await answer(page, 'CHANGE THROW').click();
  // Changing the third dart empties its place and keeps the two before it. Treble 16 fills it
  // next.
  await expect(darts(page)).toHaveText(['T18', 'T17', '—']);
  // With 20 to 16 closed, Treble 15 closes the last number, and a double and a single give the
  // Bull its 2 + 1 = 3 marks, which ends the match.
  await press(page, 'Treble 16', NEXT, NEXT, 'Treble 15', 'Double BULL', 'Single BULL');
  await expect(page.locator('.match-winner')).toBeVisible();
  await expectAccessible(page);
});

test('Tactics asks where a dart counts, by the options it was set up with', async ({ page }) => {
  await setUp(page, 'cricket-tactics', '20 → 13', 'SLOP');
  await page.getByRole('checkbox').check();
  await expectAccessible(page);
  await startWithTwo(page);
  await expect(page.locator('.m13b-shell-meta')).toContainText('SLOP · 20 → 13 · OVERKILL ON');
  // The cancelled Double 17 leaves no dart behind, so Treble 13 becomes the first of the turn.
  await press(page, 'Double 17', 'Cancel dart', 'Treble 13');
  await answer(page, 'T').click();
  await page.getByLabel('DOUBLE objective dart').selectOption('4');
  await press(page, 'RECORD DOUBLE');
  await expect(darts(page)).toHaveText(['T13 → T', 'D4 → D', '—']);
});

test('Mickey Mouse never asks, and two level sides of Tactics decide at the Bull', async ({ page }) => {
  await play(page, 'mickey-1', 'sides');
  await page.getByLabel('DOUBLE target').selectOption('DB');
  // Double 20 goes to the number without a question. The treble is recorded with the target the
  // list already shows, which is why T1 is expected.
  await press(page, 'RECORD DOUBLE', 'Double 20', 'RECORD TREBLE');
  await expect(darts(page)).toHaveText(['DB → D', 'D20 → 20', 'T1 → T']);

  await play(page, 'cricket-tactics', 'sides', { maxRounds: 1 });
  // Two empty turns use up the single round with the sides level. The first decider dart is taken
  // back, then the first side hits a single and the second a double, so the second side wins.
  await press(page, NEXT, NEXT, 'DOUBLE BULL', 'UNDO DECIDER DART');
  await expectAccessible(page);
  await press(page, 'SINGLE BULL', 'DOUBLE BULL');
  await expect(page.locator('.match-winner')).toHaveText('欧阳娜娜 & Guest B won');
});

test('a record without its board is scored on the classic screen', async ({ page }) => {
  await play(page, 'cricket-random', 2);
  await page.evaluate(() => {
    const { __VqM16BHost: host } = window as unknown as Harness;
    // Empties the targets of a running match; the commit then makes the app go on with a record
    // that has no board.
    Object.assign(host.activeNight().matches[0]!, { targets: [] });
    host.commit();
  });
  await press(page, 'Treble 20', 'MISS', 'Single 20', 'Single 19');
  await expect(page.locator('#toast')).toHaveText('Three darts recorded · Undo or press NEXT PLAYER');
  await expectAccessible(page);
  // UNDO takes back Single 20. Rewinding to the miss removes that too, which leaves T20 and two
  // open places.
  await press(page, 'UNDO', /· Miss$/, 'Rewind & Edit');
  await expect(page.locator('.v25-dart')).toHaveText(['T20', '', '']);
});

test('everyone fits, and no control moves over a turn', { tag: '@sizes' }, async ({ page }) => {
  for (const players of [2, 3, 4, 5, 8, 'sides'] as const) {
    await play(page, 'cricket-cutthroat', players);
    const before = await button(page, 'Single BULL').boundingBox();
    // Two trebles and a miss fill a turn, so the screen is measured at its fullest and the Bull's
    // button is compared with its place before the first dart.
    await tapAtOnce(page, TREBLE_20, TREBLE_20, '#target-miss');
    expect(await faults(page, true), `${players}`).toEqual([]);
    expect(await button(page, 'Single BULL').boundingBox()).toEqual(before);
  }
});

test('a long board keeps its place, and a large roster follows the thrower', { tag: '@sizes' }, async ({ page }) => {
  await play(page, 'cricket-tactics', 12, { tacticsRange: 12 });
  // Ten ended turns pass the throw from the first player to the eleventh name, Guest I.
  await tapAtOnce(page, ...Array(10).fill('#target-end'));
  await expect(thrower(page)).toHaveText('Guest I');
  expect(await faults(page, false)).toEqual([]);

  await button(page, 'Single BULL').scrollIntoViewIfNeeded();
  // Measured after scrolling. If recording the dart redrew the board from its top, the button
  // would come back at another height.
  const before = await button(page, 'Single BULL').boundingBox();
  await press(page, 'Single BULL');
  await expect(darts(page).first()).toHaveText('SB → Bull');
  expect(await button(page, 'Single BULL').boundingBox()).toEqual(before);
});

test('of a row that the dock cuts off, the sliver in sight still answers for itself', async ({ page }) => {
  await page.setViewportSize({ width: 320, height: 568 });
  await play(page, 'cricket-tactics', 2, { tacticsRange: 12 });
  const key = button(page, 'Single 15');
  const { x, y } = await key.evaluate(element => {
    const board = element.closest('.m13-board-scroll')!;
    // Scrolls until the key's top is 9 pixels above the board's lower edge. With the key at 500
    // and the edge at 400 it scrolls by 109, which puts the key at 391.
    board.scrollTop += element.getBoundingClientRect().top - board.getBoundingClientRect().bottom + 9;
    return element.getBoundingClientRect();
  });
  // Taps bare coordinates, since a tap through the locator would first scroll the key into full
  // view. Five pixels down is still within the nine in sight.
  await page.touchscreen.tap(x + 20, y + 5);
  await expect(darts(page).first()).toContainText('15');
});
