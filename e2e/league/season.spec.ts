/** A season as its host lives it, by taps alone: from an empty device to the same league on another. */
import { expect, type Page } from '@playwright/test';
import sharp from 'sharp';
import type { StateDocument } from '../../src/data/records';
import { test } from '../support/collector';
import { answer, button, dialog, press, stored, tapAtOnce, watchErrors } from '../support/hands';
import { configure, game, golfRound, leg, PLAY, visit } from '../support/night-taps';

const ROSTER = 'Ada Ben Cat Dan Eve Fay Gus Hal Ivy Jo Kit Lou Max Ned Oli Pam'.split(' ');
const LEAGUE = 'Harbour Tuesdays';
/**
 * Taps are keyed by number, so a spread can add further keys beside this one, as { ...X01, 3:
 * [...] } does for the night of doubles.
 */
const X01 = { 1: game('x01', 'x01-301') };
/** Leaves the second of a night's two players out of a stage. */
const ALONE = { 4: ['[data-m14-player-id] + [data-m14-player-id]'] };
/**
 * Eight darts close the board: a treble on each number, then a double and a single bull. Before
 * darts 4 and 7 come two taps on the end of a turn, one for the thrower and one for the opponent,
 * who scores nothing. Without the test for a zero index, the turn would pass before the first
 * dart.
 */
const CRICKET = [...[20, 19, 18, 17, 16, 15].map(number => `${number}|3`), 'Bull|2', 'Bull|1'].flatMap(
  (hit, thrown) => [
    ...(thrown && thrown % 3 === 0 ? ['#target-end', '#target-end'] : []),
    `[data-cricket-direct="${hit}"]`,
  ],
);

const openSettings = (page: Page) => press(page, 'More', /^Settings/);
/**
 * Months count from zero, so 1 is February: week 0 is the 3rd at 19:00 and week 3 the 24th, both
 * Tuesdays.
 */
const inWeek = (page: Page, week: number) => page.clock.setSystemTime(new Date(2026, 1, 3 + 7 * week, 19));

async function openLeague(page: Page): Promise<void> {
  await press(page, 'Leagues');
  // The page may still show a single league, and then the way to the cards leads back through the
  // list. isVisible answers at once, without waiting.
  if (await button(page, 'All Leagues').isVisible()) await press(page, 'All Leagues');
  await page.locator('.league-card', { hasText: LEAGUE }).getByRole('button').click();
}

/**
 * Stops before the night is generated, so that a caller can still change a stage, as the night
 * with groups does. Names are matched as substrings, so no roster name may contain another. Stages
 * are numbered from 1, hence the added one.
 */
async function planNight(page: Page, players: string[], stages: Record<number, string[]>[]): Promise<void> {
  await openLeague(page);
  await press(page, '+ League Night');
  for (const name of players) await page.locator('[data-m15d-r3-night-player]', { hasText: name }).click();
  await page.locator('#m15d-r3-stage-count').selectOption(String(stages.length));
  await press(page, 'CONTINUE');
  for (const [place, taps] of stages.entries()) await configure(page, place + 1, taps);
}

/** The league's five best, as "Ada 8". */
async function leaders(page: Page): Promise<string[]> {
  await openLeague(page);
  await page.getByText('Standings · Current Season').click();
  const rows = await page.locator('.top-five > .list-row').allInnerTexts();
  // Drops the first word of a row and joins the next two: "1 Ada 8" becomes "Ada 8". This holds
  // for names of one word.
  return rows.map(row => row.split(/\s+/).slice(1, 3).join(' '));
}

test('three nights, a correction and a knockout, and on from a backup', { tag: '@landscape' }, async ({
  page,
  browser,
}) => {
  // Triples the time limit of the whole test, while an action on this page still gives up after 15
  // seconds, so a missing control fails at its own step.
  test.slow();
  page.setDefaultTimeout(15_000);
  const errors = watchErrors(page);
  // Playwright dismisses dialogs that have no listener, which would cancel the confirmations.
  page.on('dialog', question => question.accept());
  await inWeek(page, 0);
  await page.goto('/');

  await test.step('the roster and the league', async () => {
    await openSettings(page);
    await press(page, 'Clear All Data', 'Players', 'Quick Add');
    await page.getByLabel('Player names').fill(ROSTER.join('\n'));
    await press(page, 'Preview', 'Create 16 Players', 'Leagues', '+ New League');
    await page.getByLabel('League name').fill(LEAGUE);
    const logo = sharp({ create: { width: 300, height: 300, channels: 3, background: 'teal' } });
    const picture = { name: 'logo.png', mimeType: 'image/png', buffer: await logo.png().toBuffer() };
    await page.locator('#new-league-logo-file').setInputFiles(picture);
    // The file is read asynchronously. Without this wait the league could be created before its
    // logo is there.
    await expect(page.locator('#new-league-logo-data')).toHaveValue(/^data:image/);
    await press(page, 'Create League');
  });

  await test.step('a night of X01 and Cricket', async () => {
    await planNight(page, ['Ada', 'Ben'], [X01, { 1: game('cricket', 'cricket-standard') }]);
    await press(page, 'GENERATE NIGHT');
    await tapAtOnce(page, PLAY, ...leg(301), PLAY, ...CRICKET);
    await press(page, 'Complete & Freeze Night');
    expect(await leaders(page)).toEqual(['Ada 4', 'Ben 3']);
  });

  await test.step('a week later its 301 turns out to have been won by Ben', async () => {
    await inWeek(page, 1);
    await page.reload();
    await page.locator('[data-v47-league-history]').click();
    await press(page, 'OPEN VANTOR LOG', 'Reopen Completed Night', 'View night');
    await dialog(page).getByText('Matches', { exact: true }).first().click();
    await answer(page, 'View').first().click();
    await press(page, 'Reset');
    // The empty visit uses up Ada's first turn, so the winning leg that follows belongs to Ben.
    // With one win each, both now have 4 points.
    await tapAtOnce(page, ...visit(0), ...leg(301));
    await press(page, 'Complete & Freeze Night');
    expect(await leaders(page)).toEqual(['Ada 4', 'Ben 4']);
  });

  await test.step('a night of doubles, and of groups with a final', async () => {
    await planNight(page, ROSTER.slice(0, 4), [{ ...X01, 3: ['[data-m14-participant-mode="teams"]'] }, X01]);
    await button(page, 'Groups / playoff').last().click();
    await page.getByLabel('Group winners play a final').check();
    await press(page, 'Save groups', 'GENERATE NIGHT');
    // One match between the pairs, one in each group of two, and the final make four.
    for (let match = 0; match < 4; match += 1) await tapAtOnce(page, PLAY, ...leg(301));
    await press(page, 'Complete & Freeze Night');
  });

  await test.step('a night of Half It and Golf, and a drill added to it', async () => {
    await inWeek(page, 2);
    await planNight(
      page,
      ['Eve', 'Fay'],
      [
        { 1: game('party', 'party-half-it'), ...ALONE },
        { 1: game('party', 'party-golf'), 2: ['[data-m15c-golf-format="front9"]'], ...ALONE },
      ],
    );
    await press(page, 'GENERATE NIGHT', 'View night', 'Edit stages', 'Add another stage');
    await page.getByLabel('Game & match length').selectOption('practice-countup');
    await dialog(page).getByRole('checkbox', { name: 'Eve' }).check();
    await press(page, 'Save Stage');
    // Starts the match, then ends turns until the control is gone, so the number of rounds need
    // not be known here. It serves Half It and the drill, while Golf is tapped through by its own
    // round.
    const passEveryTurn = async () => {
      await tapAtOnce(page, PLAY);
      while (await page.locator('#challenge-end').count()) await tapAtOnce(page, '#challenge-end');
    };
    await passEveryTurn();
    await press(page, 'START STAGE');
    await tapAtOnce(page, ...golfRound);
    await passEveryTurn();
    await press(page, 'Complete & Freeze Night');
  });

  const playInCup = async (device: Page, matches: number) => {
    for (let match = 0; match < matches; match += 1) {
      await tapAtOnce(device, '.match-tile.ready button', ...leg(301));
      await press(device, 'Continue');
    }
  };
  await test.step('a knockout of eleven, up to its final', async () => {
    await press(page, 'Tournaments', /^Create tournament/);
    await page.getByLabel('Tournament name').fill('Winter Cup');
    await press(page, 'NEXT →');
    // Five of the sixteen drop out. Eleven players need ten matches, so the nine played below
    // leave the final for the other device.
    for (const name of ROSTER.slice(11)) await page.getByRole('checkbox', { name }).uncheck();
    await press(page, 'NEXT →', 'Straight Knockout', 'NEXT →');
    await page.getByLabel('Game & match format').selectOption('301:1');
    await press(page, 'NEXT →');
    await page.getByLabel('Placement / seeding').selectOption('list');
    await press(page, 'NEXT →', 'Start Tournament');
    await playInCup(page, 9);
  });

  // Since the table stood at 4 each, Ada has gained 4 and Ben 3. Eve's 4 come from the night on
  // which she played alone.
  const table = await leaders(page);
  expect(table).toEqual(['Ada 8', 'Ben 7', 'Eve 4', 'Cat 3', 'Dan 1']);
  await press(page, 'League Records');
  await expect(page.locator('.award-card', { hasText: 'Points Leader' })).toContainText(/8 pts.*Ada/s);

  await test.step('another device goes on from the backup', async () => {
    await openSettings(page);
    // The wait for the download has to begin before the tap, or a quick download would be missed.
    const [backup] = await Promise.all([page.waitForEvent('download'), press(page, 'Export All Data · JSON')]);
    // A page opened from the browser gets a context of its own, so it shares no storage with the
    // first.
    const other = await browser.newPage();
    const otherErrors = watchErrors(other);
    other.on('dialog', question => question.accept());
    await inWeek(other, 3);
    await other.goto(page.url());
    await openSettings(other);
    await other.locator('#import-data').setInputFiles(await backup.path());
    await expect(other.locator('#toast')).toHaveText('Data imported');
    const [here, there] = await Promise.all([page, other].map(device => stored<StateDocument>(device)));
    // Compares just these three parts, so the rest of the two documents may differ.
    expect(there).toMatchObject({ players: here!.players, leagues: here!.leagues, nights: here!.nights });
    expect(await leaders(other)).toEqual(table);
    await press(other, 'Tournaments', 'Resume');
    await playInCup(other, 1);
    await expect(other.locator('.champion-notice strong')).toHaveText('Champion: Ada');
    await other.close();
    expect(otherErrors).toEqual([]);
  });
  expect(errors).toEqual([]);
});
