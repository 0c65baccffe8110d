/*
 * Plays whole league nights in the browser and checks what the host sees and what is stored
 * afterwards. Each test builds its night with startNight, which calls the app through globals on
 * window, so no setup screen is involved and the stages are exact. From there the tests press
 * buttons as a host would, and playNext throws one match to its end. Players go by one-letter ids
 * in plans and stored data, while the page shows names: a is ANN, then come Ben, Cat and Dan.
 */
import { readFileSync } from 'node:fs';
import { expect, type Page } from '@playwright/test';
import type { StagePlan, StateDocument } from '../../src/data/records';
import type { nightNames } from '../../src/legacy/league/nights';
import type { venueNames } from '../../src/legacy/league/venue';
import { test } from '../support/collector';
import { answer, button, dialog, enter, expectAccessible, press, stored } from '../support/hands';
import { ANN, seasonPoints, storedNight, walkWithRoster } from '../support/night-roster';

/**
 * The globals that startNight takes off window. Their types come from the app's own modules
 * through type-only imports, so no app code is loaded into the test process.
 */
type Published = typeof nightNames & typeof venueNames & { __VqM16BHost: { state: StateDocument } };
/**
 * Players are one string with a letter for each id, so 'abc' is a, b and c. The optional change
 * replaces fields of the plan that the choice gives.
 */
type Stage = [choice: string, players: string, change?: Partial<StagePlan>];

/** Makes a night of the first league. Its X01 is thrown from 101, so that one visit wins; no stages give the scoresheet. */
const startNight = (page: Page, ...stages: Stage[]) =>
  page.evaluate(planned => {
    // This function runs in the page and can't reach anything in the test file around it. The
    // stages therefore go in as an argument and must be plain data.
    const {
      VqM22Runtime: runtime,
      VqLeagueNightUpgrade: sheet,
      __VqM16BHost: { state },
    } = window as unknown as Published;
    // The order of the spreads decides: first the plan for the choice, then type 101 for a 301,
    // and change has the last word. The scoresheet gets five ids on its first side and six on its
    // second.
    const plans = planned.length
      ? planned.map(([choice, players, change]) => ({
          ...runtime.stageConfig(choice, [...players], 1),
          ...(choice === '301' && { type: '101' }),
          ...change,
        }))
      : sheet.sheetPlans({ ...sheet.sheetDefault([...'abcde'], [...'ghijkl']), extrasConfirmed: true });
    // The night goes to the first league of the document, so one must exist. Its fixed date is
    // read back later in the name of the exported file.
    runtime.startNight('2026-02-01', plans, { leagueId: state.leagues[0]!.id, scoringLocation: 'device' });
    runtime.render();
  }, stages);

/**
 * A match may stand in the panel as the next step or as a plain row, and callers need not know
 * which.
 */
const row = (page: Page, text: string) =>
  page.locator('.m22-venue-panel :is(.next-step, .list-row)', { hasText: text });
/**
 * The numbers come in table order, so one expected list checks the ranking and the wins together.
 */
const wins = (page: Page) => page.locator('.night-tables .standings td > strong');

/** Plays the first match that is offered; the second to throw wins it when the first has a visit of nothing. */
async function playNext(page: Page, ...before: number[]): Promise<void> {
  // Several matches may offer this button. The first in page order is taken, and the wins that the
  // tests expect depend on that order.
  await button(page, 'PLAY HERE').first().click();
  await enter(page, ...before, 101);
  await answer(page, '3 darts').click();
}

// No test below opens the app itself; each calls startNight at once, so the page must be loaded
// before a test body runs.
walkWithRoster();

test('a night of singles, teams and Golf goes from its first match to History', { tag: '@sizes' }, async ({ page }) => {
  await startNight(page, ['301', 'abc'], ['301', 'abcd'], ['golf', 'd', { golfFormat: 'front9' }]);
  await expect(row(page, `${ANN} vs Ben`)).toContainText('SINGLE LEG · Ready');
  await expectAccessible(page);
  await press(page, 'View night');
  await dialog(page).getByText('Matches', { exact: true }).first().click();
  await expectAccessible(page);
  // The third Cancel belongs to Ben v Cat, which leaves Ann's two matches in the first stage.
  await answer(page, 'Cancel').nth(2).click();
  await expect(dialog(page).locator('.match-card', { hasText: 'Ben v Cat' }).first()).toContainText('Cancelled');
  await answer(page, 'Singles / Teams').click();
  await page.getByLabel('Format').selectOption('teams');
  await expectAccessible(page);
  await answer(page, 'Save stage').click();

  await playNext(page);
  await expect(page.locator('.last-result')).toContainText(`${ANN} won`);
  await page.reload();
  await playNext(page, 0);
  await expect(row(page, `${ANN} & Cat vs Ben & Dan`)).toBeVisible();
  await playNext(page);
  // Ann won the first match and Cat, second to throw, the next. Both then won the team match, so
  // they have 1 + 1 = 2 each, and Ben and Dan have none.
  await expect(wins(page)).toHaveText(['2', '2', '0', '0']);
  // The Golf stage is still to be played, so the night must not offer to finish.
  await expect(page.getByText('READY TO FINISH')).toHaveCount(0);
  // Each name gives a string of its font size and height. A name that shrank or wrapped beside the
  // others would add a second string to the set.
  const lines = await page
    .locator('.night-tables .standing-name > :first-child')
    .evaluateAll(names =>
      names.map(name => `${getComputedStyle(name).fontSize}, ${name.getBoundingClientRect().height} px high`),
    );
  expect(new Set(lines).size, `one size and one line for ${lines.join('; ')}`).toBe(1);

  await press(page, 'START STAGE');
  for (let hole = 1; hole <= 9; hole += 1) {
    for (const control of ['[data-golf-dart="outer"]', '#golf-stop', '#golf-advance'])
      await page.locator(control).click();
  }
  await expect(dialog(page)).toContainText('Dan wins with');
  await expectAccessible(page);
  await press(page, 'Continue', 'View night');
  await answer(page, 'View').last().click();
  // The reopened game does not ask for all nine holes again: one round of the three controls
  // finishes it.
  await press(page, 'Reopen Golf Game');
  await page.locator('[data-golf-dart="outer"]').click();
  for (const control of ['#golf-stop', '#golf-advance']) await page.locator(control).click();
  // Ann and Cat are level, so the host may set their order by hand. The tie-break recorded below
  // then gives the display order to Ann.
  await press(page, 'Continue', 'Move Cat first');
  await expect(page.locator('.night-review .standing').first()).toContainText('Cat');
  await expectAccessible(page);
  expect(await page.evaluate(() => document.getElementById('main')!.scrollWidth <= innerWidth)).toBe(true);
  await press(page, 'Record tie-break details');
  await page.getByLabel('Winner / first in display order').selectOption('a');
  await answer(page, 'Save Tie-break').click();
  await press(page, 'Complete & Freeze Night');
  // The lower edge of the message is compared with the upper edge of the button, straight after
  // the press, while the message is still shown.
  const [message, wayOn] = [
    await page.locator('#toast').boundingBox(),
    await button(page, 'Open League').boundingBox(),
  ];
  expect(message!.y + message!.height, 'the message leaves the way on in sight').toBeLessThan(wayOn!.y);

  await expect(page.getByText(`${ANN} won display order using 101 X01.`)).toBeVisible();
  await page.getByText('Stage results').click();
  await expect(page.getByText('Dan earned the Stage 3 win.')).toBeVisible();
  await expectAccessible(page);
  // The tie-break settles the display order and not the points: Ann and Cat both have 4.
  expect(await seasonPoints(page)).toEqual(['a4', 'c4', 'd2', 'b1']);
  await press(page, '← Back to Vantor Log');
  await page.getByLabel('Season').selectOption('all');
  await page.getByLabel('Game').selectOption('golf');
  await expect(page.locator('.history-list')).toContainText(`Winners ${ANN} & Cat`);
});

test('two groups with level leaders get the final that the host names, and keep their results', async ({ page }) => {
  // Each player of group A wins one of its three matches, so nobody leads. Dan is alone in group B
  // and has no match there.
  await startNight(page, ['301', 'abcd', { vq46Groups: { a: [...'abc'], b: ['d'], playoff: true } }]);
  await playNext(page);
  await playNext(page, 0);
  await playNext(page);
  await press(page, 'FINISH NIGHT');
  await expect(page.locator('#toast')).toHaveText('Finish or cancel every match before closing the night.');
  await press(page, 'Resolve tied group winners', 'Create final');
  await dialog(page).getByLabel('Group A').selectOption('c');
  await answer(page, 'Create final').click();
  await expect(row(page, 'Cat vs Dan')).toContainText('GROUP WINNERS FINAL');
  // The final has not been thrown yet, so its players can still be changed, and Ben takes Cat's
  // place.
  await press(page, 'Change group winners');
  await dialog(page).getByLabel('Group A').selectOption('b');
  await answer(page, 'Create final').click();
  await expect(row(page, 'Ben vs Dan')).toContainText('GROUP WINNERS FINAL');
  await playNext(page);

  await press(page, 'View night');
  await dialog(page).getByText('Matches', { exact: true }).click();
  await expect(answer(page, 'Cancel')).toHaveCount(0);
  await answer(page, 'View').first().click();
  // The final was drawn from the group's results, so a group match can't be reset once it exists.
  await press(page, 'Reset');
  await expect(dialog(page)).toContainText('Playoff already created');
  await press(page, 'Close', 'Continue');
  await page.getByText('Review and finish').first().click();
  await press(page, 'FINISH NIGHT');
  // Ben's group win and the final make 1 + 1 = 2, and he is no longer tied.
  expect((await storedNight(page)).results![0]).toMatchObject({ playerId: 'b', totalMatchWins: 2, tieGroup: null });
  await expect(page.getByRole('region', { name: 'Group A' }).getByRole('row')).toHaveCount(4);
  await expect(page.locator('.group-tables')).toContainText('Ben won');
});

test('the final table comes before another night that waits', async ({ page }) => {
  await startNight(page, ['301', 'cd']);
  // The night started last is in front, so playNext plays Ann against Ben while Cat and Dan wait.
  await startNight(page, ['301', 'ab']);
  await playNext(page);
  await press(page, 'Complete & Freeze Night');
  await expect(dialog(page).locator('.standings td > strong')).toHaveText(['1', '0']);
  await expectAccessible(page);
  await press(page, 'Continue');
  await expect(row(page, 'Cat vs Dan')).toBeVisible();
});

test('a night is paused, concluded, exported and reopened', async ({ page }) => {
  await startNight(page, ['301', 'abc']);
  await playNext(page);
  await press(page, 'View night');
  await dialog(page).getByText('Night actions').click();
  // The wait is set up before the press; the other way round, the download could begin unnoticed.
  const [download] = await Promise.all([page.waitForEvent('download'), press(page, 'Export Results')]);
  expect(download.suggestedFilename()).toBe('Vq-Vantor-Results-2026-02-01.json');
  const { matches } = JSON.parse(readFileSync(await download.path(), 'utf8'));
  // The list must have exactly three entries, but an empty object accepts any match or player in
  // its place.
  expect(matches).toMatchObject([{ winnerId: 'a', players: [{ name: ANN }, {}] }, { status: 'not-started' }, {}]);
  await press(page, 'View Vantor Log');
  await expect(page.getByText('Recorded scoring')).toBeVisible();
  await expect(button(page, 'Reopen Completed Night')).toHaveCount(0);

  await press(page, 'Home', 'Resume League Night', 'Pause night');
  await answer(page, 'Pause night').click();
  await expect(button(page, 'PLAY HERE')).toHaveCount(0);
  await press(page, 'Home');
  await expect(page.locator('.resume-card')).toContainText('· Paused');
  await press(page, 'Conclude night');
  await answer(page, 'Conclude night').click();
  await press(page, 'More', /^History/, '← Back to Vantor Log');
  await page.getByLabel('Season').selectOption('all');
  await press(page, 'OPEN VANTOR LOG');
  // Concluding keeps the two matches that were never started and shows them as not played.
  await expect(page.getByText('Not played')).toHaveCount(2);
  await press(page, 'Reopen Completed Night');
  await expect(button(page, 'Complete & Freeze Night')).toBeVisible();

  await press(page, 'Leagues', 'Abandon');
  await expect(dialog(page)).toContainText('matches, visits, results and linked Golf scorecards will be removed');
  await answer(page, 'Keep Night').click();
});

test('late arrivals join the smaller team, and the teams stay what they were', async ({ page }) => {
  const team = (key: string, displayName: string, players: string) => ({ key, displayName, playerIds: [...players] });
  const sides = [team('A', 'Reds', 'abc'), team('B', 'Blues', 'd')];
  await startNight(page, ['301', 'abcd', { playMode: 'teams', teamSetup: { sides, startingSideKey: 'B' } }]);
  await press(page, 'View night', 'Edit stages', 'Edit stage');
  for (const name of ['Ned', 'Ola']) {
    await page.getByLabel('Add late arrival').fill(name);
    await press(page, 'Add');
  }
  await press(page, 'Singles / Teams');
  // The sides stand at 3 to 1. Ned makes it 3 to 2 and Ola 3 to 3, so both join the Blues.
  for (const name of ['Ned', 'Ola']) await expect(page.getByLabel(name).locator('option:checked')).toHaveText('Blues');
  await press(page, 'Save stage');
  await expect(dialog(page)).toBeHidden();
  const { stagePlans, matches } = await storedNight(page);
  // The app makes the ids of the arrivals, so any string will do, but their number, the order of
  // the sides and the starting side must match.
  expect(stagePlans![0]!.teamSetup).toMatchObject({
    sides: [sides[0], { ...sides[1], playerIds: ['d', expect.any(String), expect.any(String)] }],
    startingSideKey: 'B',
  });
  expect(matches).toHaveLength(1);
});

test('a scoresheet game starts with the team that won the bull', async ({ page }) => {
  await startNight(page);
  await expect(page.locator('.sheet-score')).toHaveText('Home -2 — 0 Away');
  await press(page, 'PLAY HERE', 'Cancel', 'PLAY HERE');
  await expectAccessible(page);
  await answer(page, 'Away').click();
  const [match] = (await storedNight(page)).matches;
  // Away won the bull, so g, the first of its players, leads the turn order.
  expect([match!.status, match!.engine!.turnOrder![0]!.playerId]).toEqual(['in-progress', 'g']);
});

test('the League Hub makes a league, renames it, and shows a night as it stands', async ({ page }) => {
  await startNight(page, [
    '301',
    'abcd',
    {
      playMode: 'teams',
      teamSetup: {
        sides: [
          { key: 'A', displayName: null, playerIds: [...'ab'] },
          { key: 'B', displayName: null, playerIds: [...'cd'] },
        ],
        startingSideKey: 'A',
      },
    },
  ]);
  await playNext(page);
  await press(page, 'Leagues', '+ New League');
  // This differs from the existing name in case and outer spaces alone, and still counts as the
  // same league.
  await page.getByLabel('League name').fill(' wenlo & darts ');
  await press(page, 'Create League');
  await expect(page.locator('#new-league-error')).toHaveText('That league already exists.');
  await expectAccessible(page);
  await page.getByLabel('League name').fill(ANN);
  await press(page, 'Create League');
  await expect(page.locator('.league-card h3')).toHaveText(['Wenlo & Darts', ANN]);
  await expectAccessible(page);

  await button(page, 'Open League').first().click();
  // The night has not been completed, yet the match already played is counted.
  await expect(page.getByText('· 1 results recorded')).toBeVisible();
  await expectAccessible(page);
  await press(page, 'Manage');
  await page.getByLabel('League name').fill(' ');
  await press(page, 'Save League');
  await expect(page.locator('#toast')).toHaveText('Enter a league name');
  await page.getByLabel('League name').fill('Tuesdays');
  await page.getByLabel('League is active').uncheck();
  await press(page, 'Save League');
  await page.reload();
  await expect(page.locator('#main h1')).toHaveText('Tuesdays');
  await press(page, 'All Leagues', 'Start Match Night');
  const { leagues, ui } = await stored<StateDocument>(page);
  expect([leagues[0]!.active, ui.page, ui.newNightType]).toEqual([false, 'new-night', '']);
});
