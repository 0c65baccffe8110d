/** A league night on several devices, each in a browser of its own, against the running service. */
import { readFileSync } from 'node:fs';
import { expect, type Page } from '@playwright/test';
import type { VenueMatch } from '../../src/domain/nights/shared-night';
import { aDocument } from '../../src/testing/documents';
import { type Devices, expectSoon, scan, test } from '../support/devices';
import { back, button, dialog, enter, expectAccessible, press, pressUntil } from '../support/hands';
import type { League } from '../support/league';
import { ANN } from '../support/night-roster';
import {
  checkOut,
  confirmResult,
  hostOf,
  joinNight,
  manageNight,
  pairBoard,
  pairTablet,
  panel,
  roster,
  row,
  type Stage,
  startNight,
  takeMatch,
  wins,
} from '../support/shared-play';

// Four devices share one night: the host runs it, two boards and a phone score it. Four players
// make six pairings and the golf stage adds one match, which is where the later 6 and 7/7 come
// from.
test('a host, two boards and a phone play a night of two stages', async ({ devices, league }) => {
  // Triples the time limit, because this test plays seven whole matches one after another.
  test.slow();
  const host = await devices.host(roster());
  const stages: Stage[] = [
    ['301:1', 'abcd'],
    ['golf', 'c', { golfFormat: 'front9' }],
  ];
  await startNight(host, stages, { scoringLocation: 'device' });
  await press(host, 'View night', 'JOIN CODE / QR');
  await expect(host.locator('.venue-quick-code')).toHaveText(/^\w{4}-\w{4}$/);
  await expectAccessible(host);
  const link = await host.getByLabel('Join link').inputValue();
  // The picture has to decode to the very link shown in the field, so that scanning and copying
  // lead to the same night.
  expect(await scan(host.locator('#venue-join-qr'), 300)).toBe(link);
  await host.getByText('Join link').first().click();
  await press(host, 'Copy link');
  await expect(host.locator('#toast')).toHaveText('Join link copied');
  await press(host, 'Done');
  await expectSoon(host, panel(host), '6 matches are available');

  // The awaits inside the array run in order, so the left board is paired before the right one
  // begins.
  const [left, right] = [await pairBoard(devices, league), await pairBoard(devices, league, 1)];
  // Joining takes the bare code, which is what follows "code=" in the link.
  const phone = await joinNight(devices, link.split('code=')[1]!);
  await expectAccessible(left);
  await expectAccessible(phone);

  // Back is Cancel; and of two who have chosen one match, the second is told.
  await row(right, `${ANN} vs Ben`).getByRole('button').click();
  await expectAccessible(right);
  await back(right);
  // The right board chooses the match again and stops short of starting it. That leaves its choice
  // open while the left board takes the same match.
  await row(right, `${ANN} vs Ben`).getByRole('button').click();
  await takeMatch(left, `${ANN} vs Ben`);
  // This digit is typed but not entered. It stays in the left board's entry while the other board
  // plays, and is completed further down.
  await press(left, '4');
  await expect(left.locator('#main')).toContainText('LEAGUE');
  await press(right, 'Start match');
  await expect(right.locator('#toast')).toContainText('Someone already picked this up');
  // Ben is now playing on the left board, so his other match is blocked here. Cat vs Dan is the
  // one pairing that shares no player with it.
  await expectSoon(right, row(right, 'Ben vs Cat'), 'Ben is currently in a match.');
  await takeMatch(right, 'Cat vs Dan');
  await expectSoon(host, row(host, 'Cat vs Dan'), 'Playing on Bar tablet');
  await expectAccessible(host);

  // News from the other board leaves a typed digit alone.
  await checkOut(right);
  await confirmResult(right);
  await expectSoon(host, wins(host).first(), '1', left);
  // The 5 joins the 4 typed earlier to make 45, and 301 − 45 = 256, which contains 56. Had the
  // waiting digit been lost, a 5 alone would leave 296 and the check would fail.
  await press(left, '5', 'ENTER SCORE');
  await expect(left.locator('#main')).toContainText('56');
  await checkOut(left);
  // The match is won but not yet confirmed. The reload shows that this state is kept, since the
  // confirm button must be there again.
  await left.reload();
  await expect(button(left, 'Confirm result & finish')).toBeVisible();
  await expectAccessible(left);
  // The button stays under the finger while the news of the delivery changes, and Back from it asks nothing again.
  const heightOfButton = async () => (await button(left, 'View Tonight').boundingBox())!.y;
  // Offline, the result can't be delivered, so the dialog first appears in its undelivered form.
  // The height measured then is compared with the one after delivery.
  await left.context().setOffline(true);
  await press(left, 'Confirm result & finish');
  const height = await heightOfButton();
  await left.context().setOffline(false);
  await expectSoon(left, dialog(left), 'Result saved');
  // With a precision of 0 digits the two heights may differ by less than half a pixel.
  expect(await heightOfButton()).toBeCloseTo(height, 0);
  await back(left);
  await press(left, 'Continue');
  await expect(panel(left)).toBeVisible();

  // These four pairings complete the six, after Ann vs Ben and Cat vs Dan. They are played one at
  // a time across three devices, so no player is still busy when the next match is taken.
  for (const [device, players] of [
    [phone, `${ANN} vs Cat`],
    [host, 'Ben vs Dan'],
    [left, `${ANN} vs Dan`],
    [phone, 'Ben vs Cat'],
  ] as const) {
    await takeMatch(device, players);
    await checkOut(device);
    await confirmResult(device);
  }

  // The golf stage shows up once all six results of the first stage are in.
  await expectSoon(host, panel(host), 'Stage 2 · golf');
  await takeMatch(left, 'golf');
  await playGolf(left);
  await confirmResult(left);
  await expectSoon(host, host.locator('#main'), 'READY TO FINISH');
  // The array fixes both the number of rows and their order. The wins add up to 7, six from the
  // first stage and one from golf, so a golf result that was not counted would leave 6.
  await expect(wins(host)).toHaveText(['3', '2', '2', '0']);

  await press(phone, /Leagues$/, 'Live Table');
  await expect(phone.locator('#main h1')).toHaveText(league.name);
  // Seven is the six pairings plus the golf match, read here on a device that joined by code.
  await expect(phone.locator('#main')).toContainText('7/7 RESULTS');
  await expectAccessible(phone);
  await press(phone, 'Season Stats');
  await expect(phone.getByRole('table')).toContainText('Ben');
  await expectAccessible(phone);
});

/**
 * Plays a golf round for one player. Nine holes match the front9 format the stage was created
 * with; a different format would need another bound.
 */
async function playGolf(page: Page): Promise<void> {
  for (let hole = 1; hole <= 9; hole += 1) {
    // The order matters: a dart is thrown, the hole is stopped, and then play advances to the
    // next. The clicks are awaited in turn, so a control that is not yet usable holds up the loop
    // instead of being skipped.
    for (const control of ['[data-golf-dart="outer"]', '#golf-stop', '#golf-advance'])
      await page.locator(control).click();
  }
}

/** A board plays a match whose result the host has to approve. */
async function playForReview(devices: Devices, league: League): Promise<Page> {
  // Takes the first night of the list, so the caller must have started just one in this league.
  const { leagueNights } = await league.ask<{ leagueNights: { id: string }[] }>('GET', 'league-nights');
  // The policy has to be set before the match is confirmed. Otherwise the result would be settled
  // under the policy the night had before, and nothing would wait for approval.
  await league.ask('POST', `league-nights/${leagueNights[0]!.id}/result-policy`, { policy: 'host_review' });
  const board = await pairBoard(devices, league);
  await takeMatch(board, 'Ben vs Cat');
  await checkOut(board);
  await confirmResult(board);
  // The board is handed back so that the caller can go on with the correction on the device that
  // played the match.
  return board;
}

// One result goes through its whole life here: submitted, returned with a note, replayed on the
// board, accepted after a failed call, and at last changed by the host. The leader of the table
// tells which version counts.
test('the host returns a result, accepts its correction, and corrects that by hand', async ({ devices, league }) => {
  const host = await hostOf(devices, ['301:1', 'abc']);
  const board = await playForReview(devices, league);

  await expectSoon(host, panel(host), '1 result needs approval');
  await press(host, 'Review results');
  await expect(button(host, 'Return for correction')).toBeVisible();
  await expectAccessible(host);
  // Pressed without a note first, which must keep the dialog open and ask for one.
  await press(host, 'Return for correction');
  await expect(dialog(host)).toContainText('Add a short correction note');
  await expectAccessible(host);
  // The note carries markup on purpose. The board must show the tags as plain characters further
  // down; if they were rendered, they would be gone from the text and the check would fail.
  await host.getByLabel('Review note').fill('<i>Cat won</i>');
  await press(host, 'Return for correction');
  // A returned result no longer waits for the host, so the list is empty until the board submits
  // again.
  await expect(dialog(host)).toContainText('No results are awaiting approval.');
  await press(host, 'Close');

  await expectSoon(board, panel(board), 'Returned for correction: <i>Cat won</i>');
  await expectAccessible(board);
  await press(board, 'Begin score correction');
  await board.getByLabel('Correction reason').fill('Wrong player');
  await expectAccessible(board);
  // Presses until the next step offers its button, because a single press may come before the
  // correction can begin.
  await pressUntil(board, 'Begin correction', button(board, 'Review / correct saved game'));
  await press(board, 'Review / correct saved game', 'Reset');
  // After the reset Ben is first to throw again. The extra 0 is his visit, so Cat is the one who
  // checks out, and the corrected result becomes "Cat beat Ben 1–0".
  await checkOut(board, 0);
  await press(board, 'NIGHT', 'Submit corrected result');

  // The answer to the acceptance is lost: the same decision is sent again.
  await expectSoon(host, panel(host), '1 result needs approval', board);
  // The route fails one call and then steps aside, so the retry below gets through.
  await host.route('**/review', call => call.abort(), { times: 1 });
  await press(host, 'Review results', 'Accept result', 'Close');
  // Opened a second time, the dialog must still hold the result and its correction reason, and
  // offer the decision already made as a retry.
  await press(host, 'Review results');
  await expect(dialog(host)).toContainText('Cat beat Ben 1–0');
  await expect(dialog(host)).toContainText('Correction: Wrong player');
  await press(host, 'Retry saved acceptance');
  await expect(dialog(host)).toContainText('No results are awaiting approval.');
  await press(host, 'Close');
  // A locator is looked up anew at each use, so this one serves for Cat now and for Ben after the
  // correction.
  const leader = host.locator('.night-tables .standings tbody tr').first();
  await expectSoon(host, leader, 'Cat');

  // Saving with nothing filled in must be refused with a message.
  await press(host, 'Correct result', 'Save correction');
  await expect(dialog(host)).toContainText('Enter each score, a valid place');
  // Choosing Ben as the winner also fills in a score, and the first field must then hold 1.
  await press(host, 'Ben');
  await expect(host.getByPlaceholder('Actual score').first()).toHaveValue('1');
  await host.getByLabel('Reason').fill('Ben after all');
  await expectAccessible(host);
  await press(host, 'Save correction');
  await expectSoon(host, leader, 'Ben');
});

test('who accepts a result that another tablet of the host has just accepted sees that it counts', async ({
  devices,
  league,
}) => {
  // Two players give a single match, and so a single submission to fetch below.
  const host = await hostOf(devices, ['301:1', 'bc']);
  await playForReview(devices, league);
  await expectSoon(host, panel(host), '1 result needs approval');
  await press(host, 'Review results');
  // The dialog must have loaded while the result was still open. Only then does the host decide on
  // a view that the next call makes out of date.
  await expect(button(host, 'Accept result')).toBeVisible();

  const { submissions } = await league.ask<{ submissions: { id: string; revision: number }[] }>(
    'GET',
    'result-submissions',
  );
  // Destructures one element, which holds because only one match was played in this league.
  const [{ id, revision }] = submissions as [(typeof submissions)[number]];
  // The decision carries an id of its own and the revision it was based on, as read just before.
  const decision = { decision: 'accepted', operationId: crypto.randomUUID(), expectedRevision: revision };
  // This call stands for the other tablet: it accepts the result without the open dialog having
  // any part in it.
  await league.ask('POST', `result-submissions/${id}/review`, decision);
  await press(host, 'Accept result');
  await expect(dialog(host)).toContainText('Accepted');
  // Close is the one button left. There is nothing to retry or decide, since the outcome the host
  // wanted already holds.
  await expect(dialog(host).getByRole('button')).toHaveText(['Close']);
});

test('the host frees what is stuck, resets the night and clears it', async ({ devices, league }) => {
  const host = await hostOf(devices, ['301:1', 'abc']);
  const board = await pairBoard(devices, league);
  await takeMatch(board, 'Ben vs Cat');
  // Ben throws a 0, so the match is under way and it is Cat's turn. The board's own result below
  // depends on this.
  await enter(board, 0);
  await expectSoon(host, panel(host), 'Ben is currently in a match.');
  // From here until the board is back online it hears nothing of what the host does, which is how
  // two different results for one match come about.
  await board.context().setOffline(true);
  await manageNight(host);
  await expectAccessible(host);
  await press(host, 'Resume');
  await expect(host.locator('#manage-status')).toHaveText('Resume on Bar tablet. Its local scores are retained there.');

  // A failure locks every change until the view has been confirmed again.
  await host.route('**/free-board', call => call.abort(), { times: 1 });
  await press(host, 'Release match');
  await expect(button(host, 'CLEAR THIS NIGHT')).toBeDisabled();
  // The sync confirms the view again and lifts the lock, after which the manual finish can be
  // pressed.
  await press(host, 'Sync latest state', 'Finish match manually');
  await host.getByLabel('Winner').selectOption({ label: 'Cat' });
  // Position and value make the pairs: the first player gets place 2 and score 0, the second place
  // 1 and score 1. That agrees with Cat as the winner.
  for (const [at, place] of ['2', '1'].entries()) {
    await host.getByLabel('Place').nth(at).fill(place);
    await host.getByPlaceholder('Actual score').nth(at).fill(String(at));
  }
  await press(host, 'Save & free players');
  await expect(wins(host)).toHaveText(['1', '0', '0']);

  // The board has heard nothing of it, and brings a result of its own.
  await checkOut(board, 0);
  await press(board, 'Confirm result & finish');
  await board.context().setOffline(false);
  await expectSoon(board, dialog(board), /Score not counted\s*This match has already been decided/);
  await expectAccessible(board);
  await press(board, 'View Tonight');
  await host.getByText('Join phones / result settings').click();
  // The conflict may not have reached the host at the first look. Each failed try closes the
  // dialog before it passes the error on, so that the next one can press the button behind it
  // again.
  await expect(async () => {
    await press(host, 'Review score conflicts');
    await expect(dialog(host).locator('article'))
      .toContainText('Ben vs Cat', { timeout: 500 })
      .catch(async error => press(host, 'Close').then(() => Promise.reject(error)));
  }).toPass();
  await expectAccessible(host);
  await expect(dialog(host).locator('article')).toContainText('Winner: Ben');
  // The host's manual result stands and the late score is merely marked as seen.
  await press(host, 'Keep official result · reviewed');
  await expect(host.getByText('No late score conflicts.')).toBeVisible();
  await press(host, 'Close');

  await manageNight(host);
  await press(host, 'Reset all matches and stats');
  await host.getByLabel('Type the night name').fill('Club night');
  await host.getByLabel('I have saved the backup').check();
  // The name is typed and the box ticked, yet the button stays locked: the backup must really have
  // been saved in this dialog.
  await expect(button(host, 'Reset all matches and stats')).toBeDisabled();
  // The wait for the download starts together with the press, because an event fired before anyone
  // listens would be missed.
  const [backup] = await Promise.all([host.waitForEvent('download'), press(host, 'Save backup')]);
  // Compares the keys in their order, so a part added, dropped or moved in the backup fails here.
  expect(Object.keys(JSON.parse(readFileSync(await backup.path(), 'utf8')))).toEqual([
    'schema',
    'exportedAt',
    'server',
    'localState',
    'localSync',
  ]);
  await expectAccessible(host);
  await press(host, 'Reset all matches and stats');
  // The win counted above is gone and all three pairings of three players are open again.
  await expect(dialog(host)).toContainText('0 recorded match wins');
  await expect(dialog(host)).toContainText('3 ready');
  await press(host, 'Done');
  await expectSoon(host, panel(host), '3 matches are available');

  // The board is still paired after the reset and can play the match it lost before.
  await takeMatch(board, 'Ben vs Cat');
  await enter(board, 26);
  await manageNight(host);
  await press(host, 'CLEAR THIS NIGHT');
  await expect(dialog(host)).toContainText('No open league nights.');
  // Clearing the night must also take the board out of its running match, back to the leagues.
  await expectSoon(board, board.locator('#main h1'), /Leagues?/i);
});

test('of several who played, one who was tapped by mistake keeps the place', async ({ devices }) => {
  const host = await hostOf(devices, ['party-killer', 'abc']);
  await takeMatch(host, 'Killer');
  // The match is left unfinished on purpose, since the manual finish works on one that has been
  // started.
  await press(host, 'NIGHT', 'SAVE FOR LATER');
  await manageNight(host);
  await press(host, 'Finish match manually', ANN, 'Ben', 'Cat');
  const places = host.locator('[name="place"]');
  // After one tap on each of the three players the places must be 3, 2 and 1, without a gap or a
  // duplicate. The values are read from the fields themselves, as an input has no text to compare.
  expect(await places.evaluateAll(all => all.map(field => (field as HTMLInputElement).value))).toEqual(['3', '2', '1']);
});

test('the host’s tablet is gone, and another goes on with the night', async ({ devices }) => {
  const host = await hostOf(devices, ['301:1', 'ab'], ['301:1', 'cd']);
  await host.close();
  // The second tablet starts without the night in its own document, so what it resumes has to come
  // from the service.
  const second = await devices.host(aDocument({}));
  await press(second, 'Resume');
  await takeMatch(second, `${ANN} vs Ben`);
  await checkOut(second);
  await confirmResult(second);
  // Cat vs Dan belongs to the second stage. It can be played once Ann vs Ben, the whole of the
  // first stage, is decided.
  await expectSoon(second, row(second, 'Cat vs Dan'), 'PLAY HERE');
  await expect(wins(second).first()).toHaveText('1');
});

test('a night goes on from its host’s backup on another tablet, in the same league', async ({ devices, league }) => {
  const host = await hostOf(devices, ['301:1', 'abc']);
  await takeMatch(host, 'Ben vs Cat');
  await checkOut(host);
  await confirmResult(host);
  await press(host, 'More', /^Settings/);
  const [backup] = await Promise.all([host.waitForEvent('download'), press(host, 'Export All Data · JSON')]);

  const tablet = await devices.open('portrait');
  // Must be in place before the import. Without a listener Playwright dismisses a browser dialog,
  // which would answer the question with no.
  tablet.on('dialog', question => question.accept());
  await press(tablet, /^Play Score/, /^Just score/, 'More', /^Settings/);
  await tablet.locator('#import-data').setInputFiles(await backup.path());
  await expect(tablet.locator('#toast')).toHaveText('Data imported');
  await press(tablet, 'Play', 'Resume League Night');
  await panel(tablet).getByRole('button', { name: 'PLAY HERE' }).first().click();
  // The imported night can be seen but not played yet, because the tablet has not been signed in
  // or registered.
  await expect(tablet.locator('#toast')).toHaveText('Sign in as the host or register this board first.');

  await press(tablet, 'More', /^Settings/, 'Account & Sync', 'Sign In', /^Run a league night/);
  await tablet.getByLabel('Email').fill(league.email);
  await tablet.getByLabel('Password').fill(league.password);
  // Until the league has said which of its nights this is, nobody is told that there is none.
  await tablet.route('**/sync/meeting', call => call.abort());
  await press(tablet, 'Sign In');
  await expect(tablet.locator('#vq-m2-status')).toHaveText('Sync needs attention');
  await press(tablet, 'Play', 'Resume League Night', 'View night');
  await expect(tablet.locator('#manage-status')).toContainText('Could not load this night.');
  await expect(dialog(tablet)).not.toContainText('No open league nights.');
  await tablet.unroute('**/sync/meeting');
  await dialog(tablet).getByText('Advanced / recovery').click();
  await press(tablet, 'Sync latest state');
  // The one completed match is Ben vs Cat from the first tablet.
  await expect(dialog(tablet)).toContainText('1 completed');
  await press(tablet, 'Done');
  await expect(tablet.locator('#vq-m2-status')).toHaveText('● Host connected');
  await takeMatch(tablet, `${ANN} vs Cat`);
  await checkOut(tablet);
  await confirmResult(tablet);
  await press(host, 'Play', 'Resume League Night');
  await expectSoon(host, panel(host), '2/3', tablet);
  // Both devices must agree: one win from each tablet, and none for the third player.
  for (const device of [host, tablet]) await expect(wins(device)).toHaveText(['1', '1', '0']);
  // These checks look at the length of each list. The import must not have added second copies:
  // four players, one night, and the three pairings of three players.
  expect(await league.ask('GET', 'sync/players')).toMatchObject({ players: { length: 4 } });
  expect(await league.ask('GET', 'league-nights')).toMatchObject({ leagueNights: { length: 1 } });
  expect(await league.ask('GET', 'matches')).toMatchObject({ matches: { length: 3 } });
});

test('a disconnected board brings its score, which the host uses, and is paired anew', async ({ devices, league }) => {
  const host = await hostOf(devices, ['301:1', 'abc']);
  const board = await pairBoard(devices, league);
  await takeMatch(board, 'Ben vs Cat');
  await enter(board, 26);
  await board.context().setOffline(true);
  await manageNight(host);
  await press(host, 'Release match', 'Disconnect legacy pairing', 'Done');
  // Ben's 26 has been entered, so it is Cat's turn and Cat wins, as the host reads in the
  // conflict.
  await checkOut(board);
  await press(board, 'Confirm result & finish');
  await board.context().setOffline(false);
  await expectSoon(board, dialog(board), 'Score not counted');

  await host.getByText('Join phones / result settings').click();
  await press(host, 'Review score conflicts');
  await expect(dialog(host).locator('article')).toContainText('Winner: Cat');
  await expectAccessible(host);
  // The other way out of a conflict: the late score becomes the official result, and the table
  // gains its first win.
  await press(host, 'Use this score');
  await expect(host.getByText('No late score conflicts.')).toBeVisible();
  await press(host, 'Close');
  await expectSoon(host, wins(host).first(), '1');

  // The same page is paired again, with whatever the board has kept from before.
  await pairTablet(board, league);
  await press(board, 'Continue');
  // Nobody waits for a score once the board has heard that the host has used it.
  await pressUntil(board, 'View Tonight', button(board, 'PLAY HERE').first());
});

test('a host is reminded of an older night, and closes it', async ({ devices }) => {
  const host = await devices.host(roster());
  // The date lies far in the past, which makes this night overdue while the practice night below
  // is not.
  await startNight(host, [['301:1', 'ab']], { name: 'Old night' }, '2020-01-06');
  await expectSoon(host, panel(host), '1 match is available');
  await startNight(host, [['301:1', 'cd']], { nightType: 'practice' });
  await expectSoon(host, panel(host), 'Cat vs Dan');
  await press(host, /Home$/);
  await expect(host.locator('.venue-overdue')).toContainText('1 older night is still open');
  await expectAccessible(host);
  await press(host, 'Review old nights');
  await dialog(host).getByText('Advanced / recovery').click();
  await press(host, 'Close eligible overdue nights');
  await expect(dialog(host)).toContainText('1 nights closed. 0 need individual review. Approved results kept.');
  await press(host, 'Done');
  // The reminder must vanish altogether once the old night is closed.
  await expect(host.locator('.venue-overdue')).toHaveCount(0);

  await press(host, /Play$/, 'Delete Practice Night');
  await expect(host.locator('#toast')).toHaveText('Practice Night permanently deleted');
  // With the old night closed and the practice night deleted, no card is left at all.
  await expect(host.locator('.v47-activity-card')).toHaveCount(0);
});

test('sharing goes on after the sign-in, and a match that is cancelled leaves the scorer', async ({
  devices,
  league,
}) => {
  const host = await devices.open('phone', roster());
  // The phone begins without an account, so the night exists before anyone has signed in as its
  // host.
  await press(host, /^Play Score/, /^Just score/);
  await startNight(host, [['301:1', 'abc']], { scoringLocation: 'device' });
  await press(host, 'View night', 'JOIN CODE / QR');
  await expectAccessible(host);
  await press(host, 'HOST SIGN IN & SHARE');
  await host.getByLabel('Email').fill(league.email);
  await host.getByLabel('Password').fill(league.password);
  // Set before the sign-in, because the request for the code follows it. The sign-in succeeds
  // while the first code fails, and TRY AGAIN gets the second.
  await host.route('**/join-qr', call => call.abort(), { times: 1 });
  await press(host, 'Sign In');
  await expect(dialog(host)).toContainText('Connect the host device to the internet');
  await expectAccessible(host);
  await press(host, 'TRY AGAIN', 'Done');

  await takeMatch(host, 'Ben vs Cat');
  await enter(host, 26);
  const { matches } = await league.ask<{ matches: VenueMatch[] }>('GET', 'venue-state');
  // One match is being played, so the first in progress is the one on this phone. Its revision
  // goes along with the cancellation.
  const { id, revision } = matches.find(match => match.status === 'in_progress')!;
  await league.ask('POST', `matches/${id}/cancel`, { expectedRevision: revision });
  // The match was cancelled from outside the page, so the scorer has to close by itself.
  await expectSoon(host, host.locator('#main h1'), /Leagues?/i);
});
