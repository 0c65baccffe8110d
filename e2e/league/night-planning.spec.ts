/*
 * Plans nights in the League Hub or on the night form, plays them and checks what was stored and
 * how many points the season gives. Players go by one letter, from which small helpers build the
 * selectors to tap. Planning mostly uses real clicks that wait for their control, while the long
 * runs of throws go through tapAtOnce. The order of taps carries the result: who is picked first,
 * who starts and who misses decide the winners expected at the end.
 */
import { readFileSync } from 'node:fs';
/** Whole nights by taps alone: from the League Hub, over their setup, to History. */
import { expect, type Page } from '@playwright/test';
import { test } from '../support/collector';
import { answer, back, button, dialog, expectAccessible, press, tapAtOnce } from '../support/hands';
import { ANN, seasonPoints, storedNight, walkWithRoster } from '../support/night-roster';
import { configure, game, golfRound, leg, PLAY, visit } from '../support/night-taps';

// Hooks run in the order of their registration, so any that this call adds comes before the press
// on Leagues below.
walkWithRoster();
test.beforeEach(({ page }) => press(page, 'Leagues'));

async function click(page: Page, ...controls: string[]): Promise<void> {
  for (const control of controls) await page.locator(control).click();
}
const pool = (ids: string) => [...ids].map(id => `[data-m15d-r3-night-player="${id}"]`);
/**
 * The letters are tapped one by one and a repeated letter toggles its box again: abaa puts a in, b
 * in, a out and a in, which leaves the order b, a.
 */
const boxes = (prefix: string, ids: string) => [...ids].map(id => `[name="${prefix}-player"][value="${id}"]`);
const slot = (page: Page, number: number) => page.locator(`[data-m15d-r3-stage-card="${number}"]`);
/**
 * The players of the night are already chosen for a stage, so a tap on a card takes that player
 * out.
 */
const leaveOut = (ids: string) => [...ids].map(id => `[data-m14-player-id="${id}"]`);

async function expectInReach(page: Page, name: string): Promise<void> {
  await expect(button(page, name)).toBeInViewport({ ratio: 1 });
  // The content may not be wider than the window, or the page would have to be pushed sideways.
  expect(await page.evaluate(() => document.getElementById('main')!.scrollWidth <= innerWidth)).toBe(true);
}

test('a league night of singles, teams, Half It and Golf', { tag: '@sizes' }, async ({ page }) => {
  await press(page, 'Open League', '+ League Night');
  await expect(button(page, 'CONTINUE')).toBeDisabled();
  await page.getByLabel('Night / tournament name').fill(ANN);
  // The leading space and the capitals must not matter: the search still finds Cat and nobody
  // else.
  await page.getByLabel('Search players').fill(' CA');
  await expect(page.locator('[data-m15d-r3-night-player]:visible')).toHaveText([/Cat/]);
  await click(page, ...pool('c'));
  // Clearing the search shows everyone again, and c, picked while the list was filtered, has to
  // remain selected.
  await page.getByLabel('Search players').fill('');
  await click(page, ...pool('ba'));
  await page.locator('#m15d-r3-stage-count').selectOption('4');
  await expectInReach(page, 'CONTINUE');
  await expectAccessible(page);
  await press(page, 'CONTINUE');

  // The keys are the steps of the setup: 1 the game, 2 its options, 3 the mode and 4 the players.
  // A step that is left out keeps what it offers.
  await configure(page, 1, { 1: game('x01', 'x01-301'), 4: leaveOut('c') });
  await configure(page, 2, { 1: game('x01', 'x01-301'), 3: ['[data-m14-participant-mode="teams"]'] });
  await configure(page, 3, { 1: game('party', 'party-half-it'), 4: leaveOut('ac') });
  // Three of four stages are ready, which is not enough to generate the night.
  await expect(button(page, 'GENERATE NIGHT')).toBeDisabled();
  await expect(slot(page, 2)).toContainText('TEAMS · SINGLE LEG');
  await expectAccessible(page);
  await configure(page, 4, {
    1: game('party', 'party-golf'),
    2: ['[data-m15c-golf-format="front9"]'],
    4: leaveOut('bc'),
  });
  await expectInReach(page, 'GENERATE NIGHT');
  await page.getByLabel('How many boards?').selectOption('3');
  // The click on the label toggles its box and leaves the overlap of stages off, as the stored
  // night must show.
  await page.getByText('Use free boards for the next stage').click();
  await press(page, 'GENERATE NIGHT');

  // After the reload the plan has to come from storage, not from the memory of the page.
  await page.reload();
  await press(page, 'PLAY HERE');
  await tapAtOnce(page, ...leg(301), PLAY, ...leg(301), PLAY);
  // The legs of stages 1 and 2 are over and the last PLAY has opened Half It, which these ten taps
  // bring to its end.
  await tapAtOnce(page, ...Array(10).fill('#challenge-end'));
  await press(page, 'START STAGE');
  await tapAtOnce(page, ...golfRound);
  await expect(page.getByText('READY TO CLOSE')).toBeInViewport();
  await press(page, 'Complete & Freeze Night');
  await expect(button(page, '← Back to Vantor Log')).toBeVisible();
  const options = { boardCount: 3, allowStageOverlap: false };
  expect(await storedNight(page)).toMatchObject({ name: ANN, status: 'complete', ...options });
  expect((await seasonPoints(page))[0]).toBe('a4');
});

test('a night from the form, with a stage that is edited, one added and one removed', { tag: '@sizes' }, async ({
  page,
}) => {
  await press(page, 'Start Match Night');
  await page.getByLabel('Night type').selectOption('standalone');
  await page.getByLabel('How many boards?').selectOption('4');
  await expect(page.locator('#night-league')).toBeHidden();
  await page.getByLabel('New player name').fill('Mo');
  await press(page, 'Add');
  await expectAccessible(page);
  await press(page, 'NEXT →', 'First to 1');
  // A length of a single leg leaves nothing for a match format to decide, so the format switches
  // itself off.
  await expect(page.locator('#stage-1-m15d-format-mode')).toHaveValue('off');
  await click(page, ...boxes('stage-1', 'abaa'));
  await expectInReach(page, 'NEXT →');
  await expectAccessible(page);
  // Copying takes over b, a from stage 1. Stage 3 is deliberately left without players, so that
  // generating is refused with its number.
  await press(page, 'NEXT →', 'Party', /^Shanghai/, '1 → 7', 'Copy Stage 1 players', 'NEXT →');
  await page.getByRole('radio', { name: /Front 9/ }).check();
  await press(page, 'NEXT →', 'Generate Night');
  await expect(page.locator('#night-error')).toHaveText('Stage 3 needs at least one player.');
  await press(page, '← BACK');
  await page.getByRole('checkbox', { name: 'Mo' }).check();
  await press(page, 'NEXT →', 'Generate Night');

  await press(page, 'View night', 'Edit stages');
  await expectAccessible(page);
  await click(page, '[data-edit-stage="1"]');
  await page.getByLabel('Add late arrival').fill('Ned');
  await answer(page, 'Add').click();
  await expect(page.locator('#edit-stage-count')).toHaveText('3 selected');
  // The late arrival joined a and b by itself, making three. Taking a out leaves Ben against Ned,
  // while stage 2 keeps its own copy of b, a.
  await click(page, ...boxes('edit-stage', 'a'));
  // The two controls follow each other: best of 5 means first to 3, and switching the format off
  // brings the length back to one leg.
  await page.getByLabel('Game & match length').selectOption('501:5');
  await expect(dialog(page).getByLabel('First To Legs')).toHaveValue('3');
  await dialog(page).getByLabel('Match format').selectOption('off');
  await expect(page.getByLabel('Game & match length')).toHaveValue('501:1');
  await expectAccessible(page);
  await press(page, 'Save Stage', 'View night', 'Edit stages', 'Add another stage');
  await page.getByLabel('Game & match length').selectOption('party-half-it');
  await page.getByLabel('Half-It mode').selectOption('custom');
  await expect(button(page, 'Random classic')).toBeVisible();
  // The stage just added goes away again without being saved, so the finished night still has
  // three.
  await press(page, 'Remove Stage');
  await expect(page.locator('.m22-venue-panel')).toContainText('Ben vs Ned');

  // Shanghai from 1 to 7 with two players takes 14 turns, each closed by one tap. The single hit
  // falls in the first turn, which is b's.
  await tapAtOnce(page, PLAY, ...leg(501), PLAY, '[data-v45-challenge-hit]', ...Array(14).fill('#challenge-end'));
  await press(page, 'START STAGE');
  await tapAtOnce(page, ...golfRound);
  await press(page, 'Complete & Freeze Night');
  const night = await storedNight(page);
  expect(night).toMatchObject({
    status: 'complete',
    leagueId: null,
    boardCount: 4,
    stagePlans: [{}, { participantIds: [...'ba'] }, {}],
  });
  // b wins the leg against Ned and Shanghai, two matches. A night outside a league gives no season
  // points.
  expect(night.results![0]).toMatchObject({ playerId: 'b', totalMatchWins: 2, seasonPoints: 0 });
});

test('two groups are planned, and their level leaders get a final', async ({ page }) => {
  await press(page, 'Open League', '+ League Night');
  await tapAtOnce(page, ...pool('abcd'));
  await page.locator('#m15d-r3-stage-count').selectOption('1');
  await press(page, 'CONTINUE');
  await configure(page, 1, { 1: game('x01', 'x01-301') });
  await press(page, 'Groups / playoff');
  // Moving b gives group A the players a, b and c and leaves d alone in group B.
  await page.locator('[data-assign-player="b"]').selectOption('a');
  await page.getByText('Group winners play a final').click();
  await expectAccessible(page);
  await press(page, 'Save groups');
  await expect(slot(page, 1)).toContainText('Group A: 3 · Group B: 1 · Group winners final');
  await press(page, 'GENERATE NIGHT');

  // Three players in group A make three matches. The visit of 0 in the second gives that leg to
  // the other player, so each wins once and the group has no clear leader.
  await tapAtOnce(page, PLAY, ...leg(301), PLAY, ...visit(0), ...leg(301), PLAY, ...leg(301));
  await expectInReach(page, 'Resolve tied group winners');
  await press(page, 'Resolve tied group winners');
  // Group B has d alone, so just group A needs a decision. c then wins the final, and a and b
  // share the same points behind.
  await dialog(page).getByLabel('Group A').selectOption('c');
  await press(page, 'Create final');
  await tapAtOnce(page, PLAY, ...leg(301));
  await press(page, 'Complete & Freeze Night');
  expect(await seasonPoints(page)).toEqual(['c4', 'a3', 'b3', 'd1']);
});

test('the scoresheet is entered, and its 17 games are played', async ({ page }) => {
  await press(page, 'Open League', '+ League Night');
  await tapAtOnce(page, ...pool('abcdefghijkl'));
  await press(page, 'Set up KTPV team night', 'Lineups');
  await page.getByLabel('Home team name').fill(ANN);
  await expectAccessible(page);
  await press(page, 'Use this scoresheet');
  await expect(button(page, 'Review / edit lineups')).toHaveCount(5);

  // Lou goes home, and comes back.
  await tapAtOnce(page, '[data-m15d-r3-prev]', ...pool('l'));
  await press(page, 'CONTINUE');
  await button(page, 'Review / edit lineups').first().click();
  // The lineups still name l, who is no longer in the night, so using the sheet again is refused
  // and only 11 players can be assigned.
  await press(page, 'Use this scoresheet');
  await expect(page.getByRole('alert').last()).toHaveText('Not selected for this night: Lou. Choose the teams again.');
  await press(page, 'Teams');
  await expect(page.locator('[data-assign-player]')).toHaveCount(11);
  // Cancel leaves the entered lineups as they were. Once l is picked again they are valid, and the
  // night can be generated.
  await press(page, 'Cancel');
  await tapAtOnce(page, '[data-m15d-r3-prev]', ...pool('l'));
  await press(page, 'CONTINUE');
  await press(page, 'GENERATE NIGHT');

  // Each game first asks who starts. Sending the click as an event skips the wait for the button
  // to be ready for a pointer, which adds up over 17 games.
  const play = async (starter: string, taps: string[]) => {
    await tapAtOnce(page, PLAY);
    await answer(page, starter).dispatchEvent('click');
    await tapAtOnce(page, ...taps);
  };
  const dart = (ring: string, number: number) => [`[data-xdart-ring="${ring}"]`, `[data-xdart-number="${number}"]`];
  const misses = Array(3).fill('[data-xdart-miss]');
  // Three treble 20s score 180, and the three misses after them are the turn of the other side.
  const maximum = [...dart('T', 20), ...dart('T', 20), ...dart('T', 20), ...misses];
  // The opening gives 40 + 60 + 60 = 160 and begins on a double. Four turns of 180 add 720 and the
  // finish gives 60 + 45 + 16 = 121, ending on a double: 1001 in all.
  const opening = [...dart('D', 20), ...dart('T', 20), ...dart('T', 20), ...misses];
  const finish = [...dart('T', 20), ...dart('T', 15), ...dart('D', 8)];
  await play(ANN, [...opening, ...Array(4).fill(maximum).flat(), ...finish]);
  // The starter wins, so these twelve are shared six to six, and the three of 801 below go to
  // Away.
  for (let game = 0; game < 12; game += 1) await play(game % 2 ? 'Away' : ANN, leg(501));
  for (let game = 0; game < 3; game += 1) await play('Away', leg(801));
  const treble = (number: number) => `[data-v48-mickey-hit="T|${number}|${number}"]`;
  const band = (ring: string) => Array(3).fill(`[data-m13a-special-submit="${ring}"]`);
  // The trebles close 20 down to 15 in two turns, followed by a turn of three trebles and one of
  // three doubles. The bulls need no turn end, because they finish the game.
  const turns = [[20, 19, 18].map(treble), [17, 16, 15].map(treble), band('T'), band('D')];
  const bulls = ['D|DB', 'S|SB'].map(hit => `[data-v48-mickey-hit="${hit}|Bull"]`);
  await play(ANN, [...turns.flatMap(turn => [...turn, '#target-end', '#target-end']), ...bulls]);

  // The home side wins 8 games and Away 9. The sheet adds up to 23 for 17 games, so it counts
  // points and not games.
  await expect(page.locator('.sheet-score')).toHaveText(`${ANN} 11 — 12 Away`);
  await press(page, 'Complete & Freeze Night');
  expect((await storedNight(page)).status).toBe('complete');
  await expect(page.locator('.sheet-score')).toHaveText(`${ANN} 11 — 12 Away`);
  // Waiting for the download begins before the press, or a quick download could be missed.
  const [download] = await Promise.all([page.waitForEvent('download'), press(page, 'Export Results')]);
  expect(JSON.parse(readFileSync(await download.path(), 'utf8')).matches).toHaveLength(17);
  await press(page, '← Back to Vantor Log');
  await page.getByLabel('Season').selectOption('all');
  await expect(page.locator('.played-winner')).toHaveText('Winner Away');
});

test('Back walks out of a stage and the setup, and casual games are as they were', async ({ page }) => {
  await press(page, 'Open League', '+ League Night', '+ ADD PLAYER');
  await page.keyboard.press('Enter');
  await expect(dialog(page)).toContainText('Enter the player’s real name.');
  await page.getByLabel('Player name').fill('Mo');
  await page.keyboard.press('Enter');
  await click(page, ...pool('a'));
  // The player just added is selected without a tap, so together with a there are two.
  await expect(page.getByText('2 Night Players selected')).toBeVisible();
  await press(page, 'CONTINUE');
  await click(page, '[data-m15d-r3-edit-stage="2"]', '[data-m14-game-id="x01-701"]');
  await expect(page.locator('[data-m15d-r3-league-stage]')).toContainText('Wenlo & Darts · STAGE 2');
  // The first Back leads from the stage to the plan, where stage 2 is still incomplete despite its
  // chosen game. The second leads to the players, who are both still selected.
  await back(page);
  await expect(slot(page, 2)).toContainText('INCOMPLETE · CHOOSE MATCH FORMAT');
  await back(page);
  await expect(page.getByText('Selected: 2')).toBeVisible();

  await press(page, 'CONTINUE');
  await click(page, '[data-m15d-r3-edit-stage="2"]');
  // Leaves from inside a stage. The casual setup opened next must show its own exit and nothing of
  // the night.
  await tapAtOnce(page, '[data-nav="home"]');
  await press(page, 'SELECT A GAME', /^Custom/);
  await expect(button(page, 'EXIT SETUP')).toBeVisible();
});

test('a league chosen on the form leads to its own setup only after the page is left', async ({ page }) => {
  await press(page, 'Start Match Night');
  await page.getByLabel('Night type').selectOption('practice');
  await page.getByLabel('Night type').selectOption('league');
  await page.locator('#night-league').selectOption({ index: 0 });
  // An empty date holds the form back and puts the focus there, so choosing a league has not yet
  // replaced the form.
  await page.getByLabel('Night date').fill('');
  await page.getByLabel('Number of stages').selectOption('1');
  await press(page, 'NEXT →', 'NEXT →', 'Generate Night');
  await expect(page.getByLabel('Night date')).toBeFocused();
  await press(page, 'Home');
  // Coming back after the page was left opens the league's own setup, whose exit leads to the
  // league.
  await back(page);
  await press(page, 'EXIT NIGHT SETUP');
  await expect(button(page, '+ League Night')).toBeVisible();
});
