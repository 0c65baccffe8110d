/*
 * Checks what a league shows of nights already played: its table, records, achievements and
 * visits. Instead of tapping matches, it builds a document with two closed nights, one won by each
 * player in different seasons, and puts it in local storage before the app starts. Each test then
 * walks through the pages and compares them with figures that follow from those nights. The list
 * of page errors is shared by the hooks, renewed before a test and required to be empty after it.
 */
import { expect, type Page } from '@playwright/test';
import { seasonFor } from '../../src/core/clock';
import type { NightRecord, StateDocument } from '../../src/data/records';
import { aDocument, aMatch, aNight, aPlayer } from '../../src/testing/documents';
import { test } from '../support/collector';
import { button, expectAccessible, press, stored, watchErrors } from '../support/hands';

/**
 * Markup and quotes have to come out as plain text: if the name were inserted as HTML, its tags
 * would be missing from the text compared below. Its length also strains the layout.
 */
const LONG_NAME = 'Bea <b>"The Hammer"</b> Whitfield';

/** A closed night of one 301, won in two visits. */
function aWonNight(date: string, winnerId: string, loserId: string): NightRecord {
  // The finish fields are added when the score equals what was left: 121 from 121 gets them, 180
  // from 301 does not. The id stays unique as long as a player does not repeat a score on the same
  // night.
  const visit = (playerId: string, remainingBefore: number, score: number) => ({
    id: `${date}-${playerId}-${score}`,
    playerId,
    legNumber: 1,
    score,
    pointsScored: score,
    darts: 3,
    remainingBefore,
    remainingAfter: remainingBefore - score,
    ...(score === remainingBefore && { finishSegment: 'DOUBLE', checkout: score, checkout60Plus: true }),
  });
  const visits = [visit(winnerId, 301, 180), visit(loserId, 301, 26), visit(winnerId, 121, 121)];
  // The remainders have to agree with the visits: 301 - 180 - 121 = 0 for the winner and 301 - 26
  // = 275 for the loser.
  const engine = { kind: 'x01', undoStack: [], remaining: { [winnerId]: 0, [loserId]: 275 }, visits };
  const match = aMatch(`match-${date}`, { type: '301', status: 'completed', winnerId, engine });
  const results = [
    { playerId: winnerId, sharedPlacement: 1, seasonPoints: 4 },
    { playerId: loserId, sharedPlacement: 2, seasonPoints: 3 },
  ] as NightRecord['results'];
  const league = { mode: 'league', nightType: 'league', leagueId: 'league_wenlo_darts', countsForSeason: true };
  return aNight(date, [match], { ...league, date, season: seasonFor(date), status: 'complete', results });
}

const DOCUMENT = aDocument({
  players: [
    aPlayer('a', { realName: 'Al', nameMode: 'real' }),
    aPlayer('b', { realName: LONG_NAME, nameMode: 'real' }),
  ],
  nights: [aWonNight('2025-02-01', 'a', 'b'), aWonNight('2025-06-01', 'b', 'a')],
});

const award = (page: Page, title: string) => page.locator('.award-card', { hasText: title });

/** Only a table may be wider than the screen, and it scrolls inside its card. */
async function expectFits(page: Page): Promise<void> {
  expect(await page.locator('#main').evaluate(main => main.scrollWidth - main.clientWidth)).toBe(0);
  await expectAccessible(page);
}

let errors: string[];
test.beforeEach(async ({ page }) => {
  errors = watchErrors(page);
  page.on('dialog', question => question.accept());
  // An init script runs again at a reload. Without the check it would overwrite the stored choices
  // that the first test expects to last.
  await page.addInitScript(text => {
    if (!localStorage.getItem('wenloAndDarts.v1')) localStorage.setItem('wenloAndDarts.v1', text);
  }, JSON.stringify(DOCUMENT));
  await page.goto('/');
});
test.afterEach(() => expect(errors).toEqual([]));

test('a league leads to its table and its records, and the choices last', { tag: '@sizes' }, async ({ page }) => {
  await page.locator('[data-nav="leagues"]').click();
  await press(page, 'Open League');
  await page.getByLabel('Season').selectOption({ label: '2025 Summer' });
  // The cells run together without spaces. The row begins with place 1, the name and 4 points, and
  // ends with the average of 150.5, which is 301 over two visits, and the checkout of 121.
  await expect(page.locator('.season-table tbody tr').first()).toHaveText(`1${LONG_NAME}411150.5121`);
  await expectFits(page);

  await press(page, 'League Records');
  await expect(page.getByRole('heading', { name: 'Records', exact: true })).toBeInViewport();
  // Over both nights each player has 4 points for a win and 3 for a loss, so they share the lead
  // with 7.
  await expect(award(page, 'Points Leader')).toContainText('Shared award');
  await expect(award(page, 'Points Leader')).toContainText(`Al · ${LONG_NAME}`);
  await expectFits(page);
  expect(await page.locator('.record-table').evaluate(book => book.scrollWidth - book.clientWidth)).toBe(0);
  await page.getByLabel('Period').selectOption({ label: '2025 Spring' });
  await page.getByLabel('Competition source').selectOption('all');
  await page.reload();
  await expect(award(page, 'Points Leader')).toContainText('4 pts');
  expect((await stored<StateDocument>(page)).ui).toMatchObject({
    recordsLeague: 'all',
    leagueStatsSeason: { league_wenlo_darts: '20252' },
  });

  await page.locator('[data-nav="achievements"]').click();
  await page.locator('#achievement-player').selectOption('b');
  await expect(page.locator('[data-achievement="co120"]')).toContainText('Unlocked Jun 1, 2025');
  await expect(page.locator('.achievements-count')).toHaveText('5 / 17 achieved');
  await expectFits(page);
});

test('a night opens down to its visits, and leaves the records when it is reopened', async ({ page }) => {
  await press(page, 'More', /^History/);
  await page.getByLabel('Season').selectOption('all');
  // The last entry is the February night, which Al won.
  await button(page, 'OPEN VANTOR LOG').last().click();
  await expect(button(page, '← Back to Vantor Log')).toBeInViewport();
  await page.getByText('Match records').click();
  await page.getByText('VIEW VISITS').click();
  await expect(page.locator('.visit-rows > li').last()).toHaveText('Al Visit 3 121 121 → 0');
  await expectFits(page);
  await press(page, 'Reopen Completed Night', 'More', /^Records/);
  // An array asks for exactly as many elements as it has entries. With February reopened, Al's
  // equal figures no longer count and Bea holds the record by herself.
  await expect(page.locator('.record-table tbody tr').first().locator('.record-holder strong')).toHaveText([LONG_NAME]);
});
