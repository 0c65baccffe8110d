/*
 * Drives tournaments from the hub through the wizard, the matches and the bracket to their
 * champion. A test starts by replacing the app's players and tournaments through an object the
 * page keeps on its window; from there it mostly uses the controls a host would tap. Creating a
 * tournament leaves its page open, and each match is then played from a ready tile back to that
 * page. Seeding by list order and letting the first thrower win make the results predictable.
 * Other tests look at layout, saved entries, corrections and a tournament record of an older
 * shape.
 */
import { expect, type Page } from '@playwright/test';
import { test } from '../support/collector';
import { answer, back, button, dialog, enter, expectAccessible, press, tapAtOnce, watchErrors } from '../support/hands';

/**
 * Describes just the members used here. The cast from window is not checked at run time, so a
 * renamed member shows up as a failure inside the page.
 */
interface Host {
  state: { players: object[]; nights: object[]; tournaments: object[]; ui: Record<string, unknown> };
  commit(): void;
  v50EventStageMatches(stage: object): { a: string }[];
  rcFinalizeTournamentMatch(event: object, stage: object, match: object, winnerId: string, persist: boolean): void;
}
type Harness = { __VqM16BHost: Host };

/**
 * A short name, a long one and one in Chinese characters take the first places. From the fourth
 * on, players are called "Player 4" and so forth.
 */
const NAMES = ['Ann', 'Alexandra Kowalczyk-Montgomery', '欧阳娜娜'];

/** The Tournament Hub of a club of so many players, `p0` the first. */
async function openHub(page: Page, size: number, tournaments: object[] = []): Promise<void> {
  await page.goto('/');
  // The function runs in the browser and cannot see this module's variables, so names, size and
  // tournaments are handed over as arguments.
  await page.evaluate(
    ([names, size, tournaments]) => {
      const { __VqM16BHost: host } = window as unknown as Harness;
      const { state } = host;
      // Copies the first existing player and overrides the identity, so the state must already
      // hold at least one. The old list is replaced after all the copies are made.
      state.players = Array.from({ length: size }, (_, index) => {
        const name = names[index] ?? `Player ${index + 1}`;
        return { ...state.players[0], id: `p${index}`, displayName: name, realName: name, nameMode: 'real' };
      });
      state.tournaments = tournaments;
      host.commit();
    },
    [NAMES, size, tournaments] as const,
  );
  await page.locator('[data-nav="tournaments"]').click();
}

const NEXT = 'NEXT →';

/** Through the wizard, with the players placed in the order of their list; `games` has one for each stage. */
async function create(page: Page, structure: () => Promise<unknown>, games: string[]): Promise<void> {
  await press(page, /^Create tournament/);
  await page.getByLabel('Tournament name').fill('Winter Cup');
  await press(page, NEXT, NEXT);
  await structure();
  await press(page, NEXT);
  // The selects are matched to the stages by position. An empty list leaves the wizard's own
  // choices, which the bracket of 64 relies on.
  for (const [stage, game] of games.entries())
    await page.getByLabel('Game & match format').nth(stage).selectOption(game);
  await press(page, NEXT);
  // List order puts p0, who is Ann, first, which lets the tests name the champion in advance.
  await page.getByLabel('Placement / seeding').selectOption('list');
  await press(page, NEXT, 'Start Tournament');
  await expect(page.locator('h1')).toHaveText('Winter Cup');
}

/** Taps the open match to its end, for whoever throws first; the other never scores. */
const winQuickly = (page: Page) =>
  page.evaluate(() => {
    const find = (selector: string) => document.querySelector<HTMLElement>(selector);
    const tap = (...selectors: string[]) => {
      for (const selector of selectors) find(selector)!.click();
    };
    if (find('[data-v25-submit]')) {
      // 180 leaves 121 of 301, the 0 is the other player's visit, and 121 finishes. The totals are
      // typed digit by digit, and the last tap answers with how many darts the finish took.
      for (const total of ['180', '0', '121'])
        tap(...[...total].map(key => `[data-v25-key="${key}"]`), '[data-v25-submit]');
      return tap('[data-x01-finish="3"]');
    }
    const numbers = [20, 19, 18, 17, 16, 15];
    const band = (name: string) => Array(3).fill(`[data-m13a-special-submit="${name}"]`);
    // Cricket takes 8 darts: six trebles, a double and a single bull. The other board has its own
    // selectors for the same hits and adds three trebles and three doubles, 14 in all.
    const darts = find('[data-cricket-direct]')
      ? [...numbers.map(number => `${number}|3`), 'Bull|2', 'Bull|1'].map(hit => `[data-cricket-direct="${hit}"]`)
      : [...numbers.map(number => `T|${number}|${number}`), 'D|DB|Bull', 'S|SB|Bull']
          .map(hit => `[data-v48-mickey-hit="${hit}"]`)
          .concat(band('T'), band('D'));
    const nextPlayer = () =>
      [...document.querySelectorAll('button')].find(key => /NEXT PLAYER/.test(key.textContent))!.click();
    darts.forEach((dart, thrown) => {
      // After three darts the turn passes twice, once to the opponent and once back. With 14 darts
      // this happens before darts 4, 7, 10 and 13.
      if (thrown && thrown % 3 === 0) for (const _turn of [1, 2]) nextPlayer();
      tap(dart);
    });
  });

async function playNext(page: Page): Promise<void> {
  await tapAtOnce(page, '.match-tile.ready button');
  await winQuickly(page);
  await press(page, 'Continue');
}

/**
 * Gives the larger overhang of the document and the main area in pixels; 0 means that neither can
 * be scrolled sideways.
 */
const sidewaysScroll = (page: Page) =>
  page.evaluate(() =>
    Math.max(
      ...['html', '#main'].map(name => document.querySelector(name)!).map(box => box.scrollWidth - box.clientWidth),
    ),
  );

const X01 = '301:1';
const template = (name: string) => (page: Page) => press(page, name);
/**
 * A knockout needs one match fewer than it has players, so 5 make 4, and byes do not count. Eight
 * players in four groups of two make 4 + 4 + 2 + 1 = 11. Three in a round robin play 3 and then a
 * final. The games are listed one for each stage, and a wrong count of matches would stop the
 * event short or leave no tile to tap.
 */
const EVENTS = [
  { name: 'a knockout with byes', size: 5, structure: template('Straight Knockout'), games: [X01], matches: 4 },
  {
    name: 'groups and three rounds',
    size: 8,
    structure: template('Groups → QF → SF → Final'),
    games: [X01, X01, X01, 'cricket:1'],
    matches: 11,
  },
  {
    name: 'a round robin and a final',
    size: 3,
    structure: template('Round Robin → Final'),
    games: [X01, 'mickey:1'],
    matches: 4,
  },
  {
    name: 'a round robin alone',
    size: 2,
    structure: (page: Page) => page.getByLabel('Stage 1 type').selectOption('round-robin'),
    games: [X01],
    matches: 1,
  },
];

for (const { name, size, structure, games, matches } of EVENTS) {
  test(`${name}, from the hub to History`, async ({ page }) => {
    const errors = watchErrors(page);
    await openHub(page, size);
    await create(page, () => structure(page), games);
    for (let played = 0; played < matches; played += 1) await playNext(page);
    await expect(page.locator('.champion-notice strong')).toHaveText('Champion: Ann');
    await expect(button(page, 'Abandon Tournament')).toHaveCount(0);
    await page.locator('[data-nav="more"]').click();
    await page.locator('[data-page="history"]').click();
    await expect(page.locator('.tournament-card')).toContainText('Champion Ann');
    await press(page, 'Tournament Results');
    await expect(page.getByText(`${matches}/${matches} results`)).toBeVisible();
    expect([await sidewaysScroll(page), errors]).toEqual([0, []]);
  });
}

test('every step of the wizard, and a page with every kind of stage, fits the screen', { tag: '@sizes' }, async ({
  page,
}) => {
  await openHub(page, 8);
  // Overhangs are collected along the way and compared at the end, so one step that is too wide
  // does not hide the others.
  const overhangs = [await sidewaysScroll(page)];
  const tap = async (...controls: string[]) => {
    await tapAtOnce(page, ...controls);
    overhangs.push(await sidewaysScroll(page));
  };
  const next = '[data-ui657-tournament-next]';
  await tap('[data-v47-new-tournament]');
  await tap(next);
  await tap(next, '[data-v50-template="groupsFinals"]');
  // The template supplies the groups; a round robin and a knockout after them put all three kinds
  // of stage on one page.
  await page.locator('#tourney-stage-count').selectOption('3');
  await page.getByLabel('Stage 2 type').selectOption('round-robin');
  await page.getByLabel('Stage 3 type').selectOption('knockout');
  for (const _step of [4, 5, 6]) await tap(next);
  await expect(button(page, 'Start Tournament')).toBeInViewport({ ratio: 1 });
  await tap('#v50-start-tournament');
  await page.evaluate(() => {
    const { __VqM16BHost: host } = window as unknown as Harness;
    const event = host.state.tournaments[0] as { eventStages: object[] };
    // Goes through the stages in order and asks for a stage's matches after the earlier stages are
    // decided. The first player is read just before a result is entered, so one who has moved up
    // from an earlier round can be found there. A single commit follows all the results.
    for (const stage of event.eventStages) {
      for (const match of host.v50EventStageMatches(stage))
        host.rcFinalizeTournamentMatch(event, stage, match, match.a, false);
    }
    host.commit();
  });
  await expect(page.locator('.match-tile.champion')).toHaveCount(1);
  expect([...overhangs, await sidewaysScroll(page)].filter(Boolean)).toEqual([]);
});

test('the first match of a new bracket is started without scrolling', { tag: '@sizes' }, async ({ page }) => {
  await openHub(page, 12);
  await create(page, () => press(page, 'Straight Knockout'), [X01]);
  await expect(button(page, 'PLAY MATCH').first()).toBeInViewport();
});

test('the wizard says what is missing, and keeps its entries while it is drawn anew', async ({ page }) => {
  const errors = watchErrors(page);
  await openHub(page, 7);
  await expectAccessible(page);
  await press(page, /^Create tournament/);
  const message = page.locator('[data-ui657-tournament-message]');
  const name = page.getByLabel('Tournament name');
  // A name made of blanks counts as missing.
  await name.fill(' ');
  await press(page, NEXT);
  await expect(message).toHaveText('Enter a Tournament name before continuing.');
  await expectAccessible(page);
  await name.fill('Cup');
  await name.press('Enter');
  // Asking for the fifth step does not skip the choice of players: the wizard stands at step 2 of
  // 6.
  await page.locator('[data-ui657-tournament-progress="5"]').click();
  await expect(page.locator('[data-ui657-tournament-count]')).toContainText('2 / 6');
  await press(page, 'Clear', NEXT);
  await expect(message).toHaveText('Choose at least two Players before continuing.');
  // Seven players are one short of four groups of two, which the review has to report while it
  // keeps the start disabled.
  await press(page, 'Select all', NEXT, 'Groups → QF → SF → Final');
  await page.getByLabel('Stage 4 name').fill('Showdown');
  await expectAccessible(page);
  await press(page, NEXT, NEXT);
  // Read before the placement is applied, to be compared in the review: neither applying it nor
  // moving on may change the order.
  const draw = await page.locator('#tourney-seed-order').inputValue();
  await press(page, 'Apply placement', NEXT);
  await expect(page.getByText('Stage 1: 4 groups need at least 8 players.')).toBeVisible();
  await expect(page.locator('.tournament-review')).toContainText('Stage 4 · Showdown');
  await expect(button(page, 'Start Tournament')).toBeDisabled();
  await expect(page.locator('#tourney-seed-order')).toHaveValue(draw);
  await page.reload();
  await expect(page.getByRole('heading', { name: 'Review and start' })).toBeVisible();
  expect(errors).toEqual([]);
});

test('a match outlasts a reload, is corrected until the final begins, and makes its champion', async ({ page }) => {
  const errors = watchErrors(page);
  page.on('dialog', question => question.accept());
  await openHub(page, 3);
  await create(page, async () => {}, [X01]);
  await expectAccessible(page);
  await press(page, 'PLAY MATCH');
  await enter(page, 180, 45);
  await page.reload();
  // Both ways out of a game have to save it and lead back into it.
  for (const wayOut of ['NIGHT', 'EXIT GAME']) await press(page, wayOut, 'SAVE FOR LATER', 'CONTINUE MATCH');
  // This finishes the leg only if the 180 from before the reload was kept, as 301 - 180 = 121.
  await enter(page, 121);
  await press(page, '3 darts');
  await expect(page.locator('.lede')).toContainText('Winter Cup · Stage 1 · MATCH A · Ann');
  // The final has not begun, so the result can still be taken back and the match played again.
  // Once the final is played, the same button is refused below.
  await press(page, 'Reset');
  await winQuickly(page);
  await press(page, 'EXIT TO TOURNAMENT');
  await playNext(page);
  await button(page, 'REVIEW / SCORE LOG').first().click();
  await press(page, 'Reset');
  await expect(dialog(page)).toContainText('Later Tournament history has already started.');
  await press(page, 'Close', 'Continue', 'Edit Tournament');
  await expectAccessible(page);
  await dialog(page).getByRole('textbox', { name: 'Name', exact: true }).fill('Spring Cup');
  await answer(page, 'Save Tournament').click();
  await page.locator('[data-nav="players"]').click();
  await page.getByRole('button', { name: /Ann/ }).first().click();
  await page
    .locator('#main')
    .getByRole('button', { name: /^Tournaments/ })
    .click();
  await expect(page.locator('#main')).toContainText(/Spring Cup\s*Champion/);
  expect(errors).toEqual([]);
});

test('a tournament started from a league stands on its hub, where Back leads', async ({ page }) => {
  await openHub(page, 2);
  await page.locator('[data-nav="leagues"]').click();
  // Five taps lead through the six steps. No name is typed, although an empty one would hold the
  // wizard at its first step, so it has to come already filled in.
  await press(page, 'Open League', '+ Tournament', ...Array(5).fill(NEXT), 'Start Tournament');
  await back(page);
  await expect(page.locator('.tournament-card')).toContainText('Wenlo & Darts · 0/1 matches recorded');
});

test('a bracket of 64 is fitted, zoomed and swiped, each tile level between its feeders', async ({ page }) => {
  await openHub(page, 64);
  await create(page, async () => {}, []);
  // Measures how far a tile's middle lies from the mean of its two feeders. Tile 1 of a round,
  // counted from 0, is fed by tiles 2 and 3 of the round before. As the first round is cut off,
  // the running index points to the feeding round in the full list.
  const offLevel = await page.evaluate(() => {
    const middle = (tile: Element) => (tile.getBoundingClientRect().top + tile.getBoundingClientRect().bottom) / 2;
    const rounds = [...document.querySelectorAll('.bracket-round')].map(round =>
      [...round.querySelectorAll('.match-tile')].map(middle),
    );
    return rounds
      .slice(1)
      .flatMap((tiles, before) =>
        tiles.map((at, place) => Math.abs(at - (rounds[before]![2 * place]! + rounds[before]![2 * place + 1]!) / 2)),
      );
  });
  // The rounds after the first hold 16 + 8 + 4 + 2 + 1 = 31 tiles. The count matters because the
  // maximum of an empty list is -Infinity, which would pass the next check.
  expect(offLevel).toHaveLength(31);
  expect(Math.max(...offLevel)).toBeLessThan(1);

  const viewport = page.getByRole('region', { name: 'Scrollable knockout bracket' });
  const zoom = page.locator('.bracket-tools output');
  const openTools = () => page.getByText('Bracket view', { exact: true }).click();
  await openTools();
  await press(page, 'Zoom in', 'Zoom in');
  await expect(zoom).toHaveText('150%');
  await expect(button(page, 'Zoom in')).toBeDisabled();
  // Brings the bracket below the tools onto the screen, since the touches are sent to screen
  // positions measured right after this.
  await button(page, 'Zoom out').evaluate(tool => tool.scrollIntoView());
  const { y } = (await viewport.boundingBox())!;
  const finger = await page.context().newCDPSession(page);
  // Without an x the list of touch points is empty, as the end of a touch requires.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', x?: number) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints: x ? [{ x, y: y + 100 }] : [] });
  await touch('touchStart', 330);
  for (const x of [280, 200, 120, 60]) await touch('touchMove', x);
  await touch('touchEnd');
  // Scrolling follows the touches with a delay, so the position is polled.
  await expect.poll(() => viewport.evaluate(box => box.scrollLeft)).toBeGreaterThan(100);
  // A tap on what still glides only stops it.
  await viewport.evaluate(async box => {
    // Ends when two readings 100 ms apart agree. Starting from -1, which is no scroll position
    // here, makes it wait at least once.
    for (let before = -1; before !== box.scrollLeft; await new Promise(done => setTimeout(done, 100))) {
      before = box.scrollLeft;
    }
  });
  expect(await sidewaysScroll(page)).toBe(0);

  await press(page, 'Fit bracket');
  // Kept to show that leaving for the hub and resuming restores the same zoom, with the fitting
  // still switched on.
  const fitted = await zoom.textContent();
  expect(
    await viewport.evaluate(box => [box.scrollWidth <= box.clientWidth, box.clientHeight < 0.66 * innerHeight]),
  ).toEqual([true, true]);
  await press(page, 'Tournament Hub', 'Resume');
  await expect(zoom).toHaveText(fitted!);
  await openTools();
  await expect(button(page, 'Fit bracket')).toHaveAttribute('aria-pressed', 'true');
});

test('a tournament of the older model is drawn anew, decided by taps, and abandoned', async ({ page }) => {
  const errors = watchErrors(page);
  page.on('dialog', question => question.accept());
  const playerIds = ['p0', 'p1', 'p2', 'p3'];
  // The record holds its format and players directly, without a list of stages. Two groups of two
  // with one qualifier each give two group matches and one final.
  await openHub(page, 4, [{ id: 'old', name: 'Old Cup', format: 'groups', groupCount: 2, qualifiers: 1, playerIds }]);
  await press(page, 'Resume', 'Randomise Placement');
  await button(page, 'Win').first().click();
  await button(page, 'Win').last().click();
  await press(page, 'Build Knockout from Group Standings');
  await button(page, 'Win').last().click();
  await expect(page.locator('.champion-notice')).toBeVisible();
  await expectAccessible(page);
  // Taking back a group result has to remove the finals built upon it.
  await button(page, 'Winner ✓').first().click();
  await expect(page.getByRole('heading', { name: 'Finals' })).toHaveCount(0);
  await press(page, 'Random Name Draw');
  await expect(dialog(page)).toContainText('Randomly selected from 4 tournament players.');
  await press(page, 'Close', 'Abandon Tournament');
  await expect(page.getByText('No active tournaments')).toBeVisible();
  expect(errors).toEqual([]);
});
