/** The phones of players at a league night: how they join, what they hand in, and how they leave. */
import { randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { expect } from '@playwright/test';
import Driver from 'better-sqlite3';
import { DATA_DIR } from '../../playwright.config';
import type { StateDocument } from '../../src/data/records';
import type { VenueMatch } from '../../src/domain/nights/shared-night';
import { expectSoon, test } from '../support/devices';
import { answer, button, dialog, enter, expectAccessible, press, stored } from '../support/hands';
import type { League } from '../support/league';
import { ANN } from '../support/night-roster';
import {
  checkOut,
  confirmResult,
  hostOf,
  joinNight,
  manageNight,
  nightCode,
  pairBoard,
  panel,
  roster,
  takeMatch,
  wins,
} from '../support/shared-play';

test('a phone is handed one match, scans the next, and exports its scores', async ({ devices, league }) => {
  await hostOf(devices, ['301:1', 'abc']);
  const { matches } = await league.ask<{ matches: VenueMatch[] }>('GET', 'venue-state');
  // Registers the code for a match with the service, then puts the same code into the link, so the
  // two must stay the same string. Both matches come from the one read above: the second is still
  // sent with the revision it had before the first was played.
  const linkTo = async ({ id, revision }: VenueMatch, code: string) => {
    await league.ask('POST', `matches/${id}/player-qr`, { expectedRevision: revision, code });
    return `vqvantorlab://registration?kind=match&code=${code}`;
  };
  const newCode = () => randomBytes(32).toString('hex');
  const phone = await devices.open('phone', roster());
  await phone.addInitScript(() => {
    // Reading the link also clears the storage, so each link is handed out once. A further load
    // without a new `holdUp` gets undefined and joins nothing.
    const take = () => {
      const link = sessionStorage.link;
      sessionStorage.clear();
      return link;
    };
    // A scan hands its link over as an event while the page is running, whereas
    // `takeRegistrationLink` returns it to whoever asks. Both empty the same slot.
    const scanRegistrationCode = () =>
      dispatchEvent(new CustomEvent('vq-registration-scan', { detail: { value: take() } }));
    Object.assign(window, { VqNative: { takeRegistrationLink: take, scanRegistrationCode } });
  });
  const holdUp = (link: string) => phone.evaluate(text => sessionStorage.setItem('link', text), link);
  const mode = () => phone.evaluate('Vq.Shell.Devices.mode()');

  // Back from a join that cannot come through leads to the phone's own app.
  await holdUp(`vqvantorlab://registration?kind=match&code=${newCode()}`);
  // This code was never registered with the service through `linkTo`, so the claim has no match
  // behind it.
  await phone.reload();
  await expect(button(phone, 'Retry saved claim')).toBeDisabled();
  await expectAccessible(phone);
  await phone.keyboard.press('Escape');
  await expect(button(phone, /^Play Score/)).toBeVisible();
  expect(await mode()).toBe('local');

  // `linkTo` is finished before the link is held up, so the service knows the code by the time the
  // reloaded page takes it.
  await holdUp(await linkTo(matches[0]!, newCode()));
  await phone.reload();
  await checkOut(phone);
  expect(await mode()).toBe('league-night-device');
  await confirmResult(phone);
  await expectSoon(phone, panel(phone), 'Scan for a match');
  await expectAccessible(phone);
  await phone.evaluate('VqM22Runtime.pullRefresh()');
  await expect(phone.locator('#toast')).toHaveText('League and board results refreshed');
  await phone.getByText('Connection and saved scores').click();
  // The wait for the download starts before the press. The other way round, a quick download could
  // be over before anyone listened for it.
  const [file] = await Promise.all([phone.waitForEvent('download'), press(phone, 'Export saved scores')]);
  expect(JSON.parse(readFileSync(await file.path(), 'utf8'))).toMatchObject({
    schema: 'vq-night-recovery-v1',
    matches: [{ status: 'completed' }],
  });

  // No reload this time: the phone is still in its league night mode, and the link reaches it
  // through the scan event.
  await holdUp(await linkTo(matches[1]!, newCode()));
  await press(phone, 'Scan for a match', 'SCAN QR');
  await expect(button(phone, 'ENTER SCORE')).toBeVisible();
});

test('the host removes a phone and a pairing', async ({ devices, league }) => {
  const host = await hostOf(devices, ['301:1', 'ab']);
  await pairBoard(devices, league);
  const phone = await joinNight(devices, await nightCode(league));
  await manageNight(host);
  await press(host, 'Remove');
  await expect(dialog(host)).toContainText('0 joined');
  await expectSoon(phone, panel(phone), 'This night connection has ended.');
  await expectAccessible(phone);
  await press(phone, 'Leave League Night mode', /^Play Score/, /^Join a league night/);
  await expect(phone.getByLabel('Quick code')).toBeFocused();
  await expect(button(phone, 'Resume joined night')).toBeVisible();
  await press(host, 'Disconnect legacy pairing');
  await expect(dialog(host)).toContainText('No legacy board pairings.');
});

/** Of the phones of this league: a walk cannot put the service's own clock forward. */
function endSessions({ organizationId }: League): void {
  const database = new Driver(`${DATA_DIR}/league.sqlite`);
  // The league's id is bound as a parameter and narrows the update, so sessions of other leagues
  // in the same database file stay as they are. Within the league, sessions of another kind than
  // 'night' are left alone too.
  const sessions = "UPDATE deviceSessions SET expiresAt = '2020-01-01' WHERE kind = 'night' AND organizationId = ?";
  database.prepare(sessions).run(organizationId);
  database.close();
}

test('a phone whose session has run out joins again, and hands in what it has played', async ({ devices, league }) => {
  const host = await hostOf(devices, ['301:1', 'ab']);
  const phone = await joinNight(devices, await nightCode(league));
  await takeMatch(phone, `${ANN} vs Ben`);
  await enter(phone, 26, 26);
  // The phone goes offline before the deciding visit, so the result can exist nowhere but on the
  // phone when its session ends. The sessions are ended before the network returns, or the phone
  // could hand the result in with a session that still holds.
  await phone.context().setOffline(true);
  // The leg starts at 101 here. Ann's 26 leaves 75, Ben's 26 lies in between, and this 75 takes
  // Ann to 0, which brings the question about the darts used.
  await enter(phone, 75);
  await answer(phone, '3 darts').click();
  await confirmResult(phone);
  endSessions(league);
  // This moves the phone's clock by 31 days, 2,678,400,000 ms, and leaves the service's clock
  // where it is. That is why the rows in the database had to be changed as well.
  await phone.clock.fastForward(31 * 24 * 3_600_000);
  await phone.context().setOffline(false);
  await expectSoon(phone, panel(phone), 'Join again to send them and to play on.');
  await expectAccessible(phone);
  await press(phone, 'JOIN NIGHT');
  await expect(dialog(phone)).toContainText('Club night · No account needed.');
  await answer(phone, 'JOIN NIGHT').click();
  await expectSoon(host, wins(host).first(), '1', phone);
});

test('a phone that comes back into a match that a board has decided says so, and keeps its score', async ({
  devices,
  league,
}) => {
  const host = await hostOf(devices, ['301:1', 'abc']);
  const phone = await joinNight(devices, await nightCode(league));
  await takeMatch(phone, 'Ben vs Cat');
  await enter(phone, 26);
  // Offline from here, the phone hears neither of the release by the host nor of the board that
  // takes the same match. It keeps its first visit of 26 and goes on from there.
  await phone.context().setOffline(true);
  await manageNight(host);
  await press(host, 'Release match', 'Done');
  const board = await pairBoard(devices, league);
  await takeMatch(board, 'Ben vs Cat');
  // Nobody else has decided the match yet.
  await phone.context().setOffline(false);
  // The phone gets a minute of its own time back online while the match is open on the board. The
  // 30 that follows goes in as an ordinary second visit; the board decides the match after it.
  await phone.clock.fastForward(60_000);
  await enter(phone, 30);
  await checkOut(board);
  await confirmResult(board);

  // It comes as a finger is on its way to a key: that counts, and the news wait for the next pause.
  await phone.clock.pauseAt((await phone.evaluate(() => Date.now())) + 60_000);
  // With the clock paused, time passes in steps of 200 ms, so the dialog is caught soon after it
  // opens and the next tap lands while it is still new. One large step could carry the page past
  // that moment.
  await expect(async () => {
    await phone.clock.runFor(200);
    await expect(dialog(phone)).toBeVisible({ timeout: 200 });
  }).toPass();
  await press(phone, '2');
  await phone.clock.runFor(500);
  await expect(dialog(phone)).toBeHidden();
  await phone.clock.resume();
  // The 2 from before still stands in the entry, so this 6 makes it 26. Entering the score is the
  // pause in which the dialog comes back.
  await press(phone, '6', 'ENTER SCORE');
  await expectSoon(phone, dialog(phone), /Score not counted\s*This match has already been decided/);
  await expectAccessible(phone);
  await press(phone, 'Play on');
  await enter(phone, 26);
  await expect(dialog(phone)).toBeHidden();
  await phone.reload();
  await press(phone, 'View Tonight');
  await expect(panel(phone)).toContainText(`${ANN} vs Ben`);
  // The four visits are 26, 30, 26 and 26, taken in turns. That makes 52 for one player and 56 for
  // the other, both short of 101, so the leg is still open and no visit was lost to the dialog or
  // the reload.
  expect((await stored<StateDocument>(phone)).nights[0]!.matches[0]!.engine!.visits).toHaveLength(4);
});
