/** Player accounts, against the running service. */
import { execFileSync } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { expect, type Page, type Route } from '@playwright/test';
import { DATA_DIR } from '../../playwright.config';
import type { StateDocument } from '../../src/data/records';
import { aDocument, aPlayer } from '../../src/testing/documents';
import { back, button, expectAccessible, press, stored, watchErrors } from '../support/hands';
import { test } from '../support/league';

/**
 * Where the page keeps its sign-in in localStorage: JSON with `token`, `refresh` and `expires`,
 * which the tests read and alter.
 */
const SESSION_KEY = 'vq.player-account.session.v1';
/**
 * For the accounts that the tests create. The host of a league has a password of its own until a
 * test sets it to this one.
 */
const PASSWORD = 'treble twenty';

/**
 * The whole dialog. The tests take it for closed when nothing matches this.
 */
const account = (page: Page) => page.locator('.pa-overlay');
const title = (page: Page) => page.locator('#pa-title');
const message = (page: Page) => page.locator('#pa-message');
/**
 * Exact, because "Password" would otherwise also find "New password" and "Confirm new password".
 */
const field = (page: Page, label: string) => page.getByLabel(label, { exact: true });
/**
 * A new address at each call, so that accounts do not collide and a mail can be told from those of
 * other tests in the same folder.
 */
const anAddress = () => `ann-${randomUUID().slice(0, 8)}@example.com`;

async function fill(page: Page, entries: Record<string, string>): Promise<void> {
  for (const [label, text] of Object.entries(entries)) await field(page, label).fill(text);
}

/** Presses a button of the dialog, and reads the message line. */
async function expectAnswer(page: Page, name: string, text: string | RegExp): Promise<void> {
  await press(page, name);
  await expect(message(page)).toHaveText(text);
}

/**
 * Looks through the mails that the service has written to its folder, takes the first that opens
 * with this address, and returns the first line in it that starts with "http", up to a space. It
 * looks once and does not wait, so call it only after the page has said that the mail is on its
 * way. The address has to be spelled as in the mail.
 */
function linkMailedTo(email: string): string {
  const folder = `${DATA_DIR}/mail`;
  const mails = readdirSync(folder).map(name => readFileSync(`${folder}/${name}`, 'utf8'));
  return /^http\S+/m.exec(mails.find(text => text.startsWith(`To: ${email}\n`))!)![0];
}

async function openAccount(page: Page): Promise<void> {
  await page.goto('/');
  await page.locator('[data-nav="players"]').click();
  await press(page, 'My player account');
}

/**
 * Expects the dialog to be open with its sign-in form, and returns once the account is shown. For
 * a sign-in that is to fail use `expectAnswer`.
 */
async function signIn(page: Page, email: string, password: string): Promise<void> {
  await fill(page, { Email: email, Password: password });
  await press(page, 'Sign in');
  await expect(button(page, 'Sign out')).toBeVisible();
}

/** Ends in My account. */
async function createAccount(page: Page, email: string): Promise<void> {
  await openAccount(page);
  await fill(page, { Email: email, Password: PASSWORD });
  // Besides checking the answer this makes sure that the mail has been written before its link is
  // looked up.
  await expectAnswer(page, 'Create account', /^Check your email to confirm the account/);
  await page.getByText('Confirm inside the app').click();
  await fill(page, { 'Confirmation link': linkMailedTo(email) });
  await press(page, 'Confirm email');
  await expect(account(page)).toContainText(`${email} · Vq account`);
}

/**
 * Calls a member of the page's `VqM22Sync` by name and passes on what it returns, waiting for it
 * if it is a promise. An evaluation takes a single argument, so name and arguments travel as a
 * pair. What goes in and comes out has to be plain data.
 */
const askSync = (page: Page, name: string, ...given: unknown[]) =>
  page.evaluate(([member, args]) => Reflect.get(window, 'VqM22Sync')[member](...args), [name, given] as const);

/**
 * Puts a league of two players, Ann and Bo, into the storage before the application starts, then
 * signs in. The script runs at every load of this page, so a reload would put the first roster
 * back over later changes.
 */
async function asHost(page: Page, email: string, password: string): Promise<void> {
  const roster = JSON.stringify(aDocument({ players: [aPlayer('Ann'), aPlayer('Bo')] }));
  await page.addInitScript(text => localStorage.setItem('wenloAndDarts.v1', text), roster);
  await page.goto('/');
  await askSync(page, 'openHostSignIn');
  await fill(page, { Email: email, Password: password });
  await press(page, 'Sign In');
  // Waits until the service has given Bo an id. Before that a player cannot be linked, and the
  // tests use these ids right away.
  await expect.poll(() => askSync(page, 'playerCanonicalId', 'Bo')).toBeTruthy();
}

/**
 * Goes through the list of players and the profile, so the host must have no dialog open in front
 * of them.
 */
async function openLinkOf(host: Page, id: string): Promise<void> {
  await host.locator('[data-nav="players"]').click();
  await host.locator(`[data-p2-player-profile="${id}"]`).click();
  await press(host, /^Manage/, 'Account link');
}

/**
 * Reads the stored document and not the screen, to show what a device has really received.
 */
const playerOn = async (page: Page, id: string) =>
  (await stored<StateDocument>(page)).players.find(player => player.id === id)!;

test('an invited player edits the profile, reads the night, enters it and leaves it again', async ({
  page,
  browser,
  league,
}) => {
  // In a context of its own, so host and player share no storage, as on two devices.
  const host = await browser.newPage();
  const errors = [watchErrors(page), watchErrors(host)];
  const email = anAddress();
  await asHost(host, league.email, league.password);
  // Only Ann takes part in the night, though the league has Bo too. So the statistics list one
  // player, while two are loaded for the league.
  const organizationPlayerIds = [await askSync(host, 'playerCanonicalId', 'Ann')];
  // The name looks like markup on purpose: it has to appear further down letter by letter.
  const night = { name: '<b>Thursday</b>', leagueDate: '2026-03-05', status: 'open' };
  const { leagueNight } = await league.ask<{ leagueNight: { id: string } }>(
    'PUT',
    `league-nights/by-client/${randomUUID()}`,
    night,
  );
  // The night has just been made, so the change is based on its first revision.
  await league.ask('PUT', `league-nights/${leagueNight.id}/participants`, {
    expectedRevision: 1,
    organizationPlayerIds,
  });
  await openLinkOf(host, 'Ann');
  // Invited in capitals, while the account is created in small letters. The two have to be taken
  // for the same address.
  await fill(host, { 'Player’s sign-in email': email.toUpperCase() });
  await expectAnswer(host, 'Create player invitation', /^Invitation ready/);
  await expectAccessible(host);
  // Kept for two purposes: the player pastes it, and at the end it is searched for in the stored
  // document.
  const invitation = await account(host).locator('textarea').inputValue();
  await press(host, 'Close');

  await createAccount(page, email);
  await fill(page, { 'Invitation code or link': invitation });
  await press(page, 'Link my player profile');
  await expect(account(page)).toContainText('2 league players loaded.');
  await expectAccessible(page);

  await press(page, 'Edit my profile');
  // Nobody checks the year as it is typed. It is refused on saving, after the photo has been dealt
  // with.
  await fill(page, { Nickname: '<i>Arrow</i>', 'Year born': '1066' });
  await page.getByLabel('Display as').selectOption('nickname');
  const chooser = page.locator('#pa-photo-file');
  // Made in the page: sending it there would take seconds.
  await chooser.evaluate((input: HTMLInputElement) => {
    const chosen = new DataTransfer();
    // One byte more than 15 MB: 15 * 1024 * 1024 + 1 = 15,728,641. The content does not matter,
    // since the size alone has to be enough for a refusal.
    chosen.items.add(new File([new Uint8Array(15 * 1024 * 1024 + 1)], 'a.png', { type: 'image/png' }));
    input.files = chosen.files;
    input.dispatchEvent(new Event('change', { bubbles: true }));
  });
  await expect(message(page)).toHaveText('Choose an image smaller than 15 MB.');
  // A real picture this time, which the page can decode. It goes in as PNG and reaches the host as
  // JPEG, so it has been converted on the way.
  await chooser.setInputFiles({ name: 'a.png', mimeType: 'image/png', buffer: await host.screenshot() });
  await expect(page.getByAltText('Your photo')).toHaveJSProperty('naturalHeight', 256);
  await expectAnswer(page, 'Save my profile', 'Check all profile fields and try again.');
  await expectAccessible(page);
  await fill(page, { 'Year born': '1990' });
  // A browser reads nothing at all in a number with a sign behind it.
  await page.getByLabel('Year born').focus();
  // Typed with the keys, as the field would not take such a text by `fill`. Its value is then
  // empty, which must not pass for a year that was left out.
  await page.keyboard.type('-');
  await expectAnswer(page, 'Save my profile', 'Check all profile fields and try again.');
  await page.getByLabel('Year born').focus();
  // Takes the sign away again, so that 1990 is what gets saved.
  await page.keyboard.press('Backspace');
  await expectAnswer(page, 'Save my profile', 'Profile saved. Other devices receive it when they sync.');
  // The host's device gets the new profile by a sync, which is set off here by hand rather than
  // waited for.
  await askSync(host, 'openPanel');
  await press(host, 'Sync now');
  await expect
    .poll(() => playerOn(host, 'Ann'))
    .toMatchObject({
      displayName: '<i>Arrow</i>',
      photoData: expect.stringMatching(/^data:image\/jpeg/),
      accountStatus: 'player',
    });

  await press(page, 'View stats');
  await expect(account(page)).toContainText('Test League · <b>Thursday</b> · 2026-03-05 · open');
  await expect(account(page).getByRole('listitem')).toHaveText(['<i>Arrow</i> · 0 wins · 0 losses']);
  await press(page, 'Back to my leagues', 'Open live night');
  // Has to be set before the button is pressed, since the question holds up the page until it is
  // answered. Refused once, then accepted: a refusal must leave the player outside the night.
  page.once('dialog', question => question.dismiss());
  await expectAnswer(page, 'Enter night', 'Cancelled.');
  page.once('dialog', question => question.accept());
  await press(page, 'Enter night');
  // Once the night is entered the dialog goes away, so there is no message line to read as there
  // was after the refusal.
  await expect(account(page)).toHaveCount(0);
  expect(await askSync(page, 'nightPhoneName')).toBe(night.name);
  // The service, too, has to know of the device now, not only the page.
  expect(JSON.stringify(await league.ask('GET', 'venue-state'))).toContain('My player device');
  // Opened by script, past the buttons of the page: the dialog itself has to refuse while the
  // device is in the night.
  await page.evaluate(() => Reflect.get(window, 'VqPlayerAccounts').open());
  await expect(account(page)).toContainText('Leave the board or scoring session before opening a personal account.');
  await press(page, 'Close');
  await page.getByText('Connection & recovery').click();
  await press(page, 'Leave League Night mode');
  // Leaving the night leads back to the account without another sign-in.
  await expect(title(page)).toHaveText('My account');
  await expect(button(page, 'Edit my profile')).toBeVisible();
  await expect(button(page, 'Open live night')).toBeVisible();

  const { token, refresh } = JSON.parse((await page.evaluate(key => localStorage.getItem(key), SESSION_KEY))!);
  const document = JSON.stringify(await stored(page));
  // None of this may get into the document of the league. Of the invitation the last 64 characters
  // are looked for, so it would be found even if stored without the beginning of its link.
  for (const secret of [PASSWORD, token, refresh, invitation.slice(-64)]) expect(document).not.toContain(secret);
  // A night phone is refused the list of deletions, which it may or may not have asked for by now.
  expect(errors.flat().filter(text => !text.includes('403'))).toEqual([expect.stringContaining('422')]);
  await host.close();
});

test('a host revokes an invitation, links the own account and edits that profile', async ({ page, league }) => {
  const errors = watchErrors(page);
  await asHost(page, league.email, league.password);
  await openLinkOf(page, 'Bo');
  await expectAnswer(page, 'Create player invitation', 'Enter the player’s email.');
  await fill(page, { 'Player’s sign-in email': anAddress() });
  await press(page, 'Create player invitation');
  // Without this interface the page has to copy in another way, and still succeed.
  await page.evaluate(() => Object.defineProperty(navigator, 'clipboard', { value: undefined }));
  await expectAnswer(page, 'Copy invitation', 'Invitation copied.');
  // Pasting into a field shows what was really copied, whatever the message says.
  await page.getByLabel('Player’s sign-in email').press('ControlOrMeta+V');
  await expect(page.getByLabel('Player’s sign-in email')).toHaveValue(/vqplayer:\/\/join\?code=/);
  page.once('dialog', question => question.accept());
  await press(page, 'Link my account to this player', 'Revoke');
  // The complete list of buttons: once the account is linked, nothing about invitations may be
  // left.
  await expect(account(page).getByRole('button')).toHaveText(['Close', 'Edit my profile']);

  // This leads to the account view, which has a button of the same name; only the second press
  // opens the form. There is no "Sign out" here, since the sign-in is that of the host.
  await press(page, 'Edit my profile');
  await expect(account(page)).toContainText(`${league.email} · Host access unchanged`);
  await expect(account(page).getByRole('button')).toHaveText(['Close', 'Edit my profile', 'Refresh account status']);
  await press(page, 'Edit my profile');
  await fill(page, { 'Player name': 'Bobby' });
  // Catches the next reading of the players and lets it hang, since nothing here continues it.
  // Only one is caught; later ones pass. It has to be set before saving, which sets off that
  // reading.
  const reading = new Promise<Route>(resolve => void page.route(/\/sync\/players\b/, resolve, { times: 1 }));
  await expectAnswer(page, 'Save my profile', /^Profile saved/);
  // It is changed once more while the device still reads how it was, and the last word is shown.
  const held = await reading;
  // Gets the answer now, while the name is still Bobby, but keeps it from the page.
  const response = await held.fetch();
  await press(page, 'Edit my profile');
  await fill(page, { 'Player name': 'Boris' });
  await expectAnswer(page, 'Save my profile', /^Profile saved/);
  // The old answer arrives after Boris has been saved. It must not bring Bobby back.
  await held.fulfill({ response });
  await expect.poll(() => playerOn(page, 'Bo')).toMatchObject({ displayName: 'Boris', accountStatus: 'admin' });

  // Ends the session of the website only; the sync must still know its host.
  await page.evaluate(() => Reflect.get(window, 'VqWebsiteSession').signOut());
  expect(await askSync(page, 'playerAccountHost')).toMatchObject({ email: league.email });
  // Makes every player look as if the service had given it no id, which is the case that the last
  // message is about.
  await page.evaluate(() => Object.assign(Reflect.get(window, 'VqM22Sync'), { playerCanonicalId: () => null }));
  await press(page, /^Manage/);
  await expect(page.locator('#p2-edit-name')).toHaveValue('Boris');
  await press(page, 'Account link');
  await expect(page.locator('#toast')).toHaveText('Sync this player before linking an account.');
  expect(errors).toEqual([]);
});

test('a forgotten password is set anew by a pasted link, from the host sign-in', async ({ page, league }) => {
  const { email } = league;
  await page.goto('/');
  await askSync(page, 'openHostSignIn');
  await fill(page, { Email: email });
  await press(page, 'Forgot password');
  await expectAnswer(page, 'Send reset email', /^If an account exists for this email/);
  // A valid link together with a wrong address: it must be refused, and still be usable with the
  // right one afterwards.
  await fill(page, { 'Account email': 'other@example.com', 'Reset link from email': linkMailedTo(email) });
  await expectAnswer(page, 'Verify reset link', /^This link is for a different email address/);
  // Capitals make no difference here either, and the answer gives the address in its usual
  // spelling.
  await fill(page, { 'Account email': email.toUpperCase() });
  await expectAnswer(page, 'Verify reset link', `Verified ${email}. Enter your new password.`);
  await expect(field(page, 'New password')).toBeFocused();
  await expectAccessible(page);
  await fill(page, { 'New password': PASSWORD, 'Confirm new password': 'double top' });
  await expectAnswer(page, 'Save new password', 'The two passwords do not match.');
  await fill(page, { 'Confirm new password': PASSWORD });
  await expectAnswer(page, 'Save new password', /^Password updated/);
  // A new password does not sign anybody in: no session may be left from the link.
  expect(await page.evaluate(key => localStorage.getItem(key), SESSION_KEY)).toBeNull();

  await press(page, 'Back to sign in', 'Link account');
  await expect(title(page)).toHaveText('Link account');
  // The password from before no longer works. It stays in the field after the refusal, so that a
  // slip could be corrected.
  await fill(page, { Password: league.password });
  await expectAnswer(page, 'Sign in', 'Email or password is incorrect.');
  await expect(field(page, 'Password')).toHaveValue(league.password);
  await signIn(page, email, PASSWORD);
});

test('a player asks to join by the league code, and is approved by the command', async ({ page, league }) => {
  // Runs the command of the service on the same data folder: without words it lists the requests,
  // with "approve" and an id it accepts one. The environment holds nothing but DATA_DIR, which is
  // enough because Node is started by its full path.
  const requests = (...words: string[]) =>
    execFileSync(process.execPath, ['.cache/service/requests.js', ...words], { env: { DATA_DIR }, encoding: 'utf8' });
  const email = anAddress();
  await createAccount(page, email);
  await page.getByText('Register with a league').click();
  // A link of the right form but without a code has to be answered on the spot.
  await fill(page, { 'League code or link': 'vqleague://join', 'Your player name': 'Eve' });
  await expectAnswer(page, 'Request to join league', 'Paste the league code provided by your host.');
  // The code is the id of the organization, and is accepted in capitals too.
  await fill(page, { 'League code or link': `vqleague://join?code=${league.organizationId.toUpperCase()}` });
  await expectAnswer(page, 'Request to join league', /^Registration request received/);
  await expect(account(page)).toContainText('Test League · Eve · Waiting for host approval');

  // Takes the id from the line of the list that holds the name and this address, each set off by
  // two spaces. As the address is new, it can be no other request.
  requests('approve', new RegExp(`(\\w+)  "Eve"  ${email}`).exec(requests())![1]!);
  // Holds the first loading of the players, so that the view can be refreshed while it is under
  // way.
  const loading = new Promise<Route>(resolve => void page.route(/sync\/players/, resolve, { times: 1 }));
  await press(page, 'Refresh account status');
  await expect(account(page)).toContainText('Test League · Eve · Approved');
  const held = await loading;
  // Counts from here on, so the loading that is held is not among them.
  let loads = 0;
  page.on('request', asked => {
    if (asked.url().includes('sync/players')) loads += 1;
  });
  // The view is drawn anew, and again, while its players are still loading.
  for (let taps = 0; taps < 2; taps += 1) {
    // Waits for the answer to this very tap, and so has to listen before it. The button is enabled
    // again once the view can take the next one.
    const anew = page.waitForResponse(/player-account\/league-nights/);
    await press(page, 'Refresh account status');
    await anew;
    await expect(button(page, 'Refresh account status')).toBeEnabled();
  }
  await held.continue();
  await expect(account(page)).toContainText('1 league players loaded.');
  // Two refreshes during the held loading lead to one more, not to two.
  expect(loads).toBe(1);

  // Another host of the dialogs hears of every view, also while its first load is under way.
  await page.evaluate(() => {
    const asked: string[] = [];
    Reflect.get(window, 'VqPlayerAccounts').configure({
      // Notes who asks and never finishes, so the first load is still under way when the second is
      // asked for.
      refreshRoster: (id: string) => new Promise(() => asked.push(id)),
    });
    Object.assign(window, { asked });
  });
  for (const loads of [1, 2]) {
    await press(page, 'Refresh account status');
    await expect.poll(() => page.evaluate(() => Reflect.get(window, 'asked').length)).toBe(loads);
  }
});

test('two tabs share the session, renew it at the same moment, and sign out together', async ({
  page,
  context,
  league,
}) => {
  await openAccount(page);
  await signIn(page, league.email, league.password);
  // In the same context, so both tabs share localStorage and with it the session.
  const other = await context.newPage();
  const sent: string[] = [];
  // Notes the fetches of both tabs, but not the loading of pages, scripts or pictures.
  context.on('request', request => request.resourceType() === 'fetch' && sent.push(request.url()));
  await page.evaluate(key => {
    // Moves the end of the session into the past. Whoever needs it next has to renew it first.
    localStorage.setItem(key, JSON.stringify({ ...JSON.parse(localStorage.getItem(key)!), expires: 0 }));
  }, SESSION_KEY);
  await Promise.all([page.reload(), other.goto('/')]);
  // Loading the application alone renews nothing; that waits until the account is opened.
  expect(sent).toEqual([]);

  // A roster that one tab receives is the other's reason to start anew, and not what this is about.
  const open = () => {
    Object.assign(Reflect.get(window, 'VqM22Sync'), { refreshPlayerAccountRoster: async () => ({ received: 0 }) });
    Reflect.get(window, 'VqPlayerAccounts').open();
  };
  // Both at once, so that they compete for the renewal. One has to do it, and the other to use the
  // result.
  await Promise.all([page, other].map(tab => tab.evaluate(open)));
  for (const tab of [page, other]) await expect(button(tab, 'Sign out')).toBeVisible();
  expect(sent.filter(address => address.endsWith('grant_type=refresh_token'))).toHaveLength(1);
  await press(page, 'Sign out');
  await expect(title(page)).toHaveText('Create or sign in to your account');
  // The other tab closes its dialog by itself, without a tap.
  await expect(account(other)).toHaveCount(0);
});

test('a sign-in that has run out is asked for again, and what was entered comes back', async ({ page, league }) => {
  const { email, password } = league;
  // As after a month away, or a new password.
  const runOut = async () => {
    // Read anew each time, since every sign-in brings another token. The session is ended at the
    // service only: the page still holds it, and learns of it at its next request.
    const { token } = JSON.parse((await page.evaluate(key => localStorage.getItem(key), SESSION_KEY))!);
    await page.request.post('/auth/v1/logout', { headers: { Authorization: `Bearer ${token}` } });
  };
  await openAccount(page);
  await signIn(page, email, password);
  await press(page, 'Close');
  await runOut();
  await press(page, 'My player account');
  await expect(message(page)).toHaveText('Your sign-in has expired. Sign in again.');
  // The address is kept, so that only the password has to be typed again.
  await expect(field(page, 'Email')).toHaveValue(email);
  await signIn(page, email, password);

  await page.getByText('Register with a league').click();
  await fill(page, { 'League code or link': league.organizationId, 'Your player name': 'Eve' });
  // This time the session ends with a form filled in, which must not be lost.
  await runOut();
  await expectAnswer(page, 'Request to join league', /^Your sign-in has expired. Sign in again: /);
  // A detour through another view of the dialog, which must not lose the entries either.
  await press(page, 'Forgot password', 'Back to sign in');
  await signIn(page, email, password);
  await expect(field(page, 'Your player name')).toHaveValue('Eve');
  await expectAnswer(page, 'Request to join league', /^Registration request received/);
});

test("on a page without the application's dialog contract, the dialog sees to the keyboard itself", async ({
  page,
}) => {
  await page.goto('/');
  await page.locator('[data-nav="players"]').click();
  // Takes away the part of the application that dialogs otherwise rely on. It is done before the
  // dialog opens, so that the dialog meets the page without it.
  await page.evaluate(() => Reflect.deleteProperty(Reflect.get(window, 'Vq').Shell, 'App'));
  await press(page, 'My player account', 'Forgot password');
  await expect(button(page, 'Close')).toBeFocused();
  // Going back from the first button leads round to the last one: the focus must not leave the
  // dialog.
  await page.keyboard.press('Shift+Tab');
  await expect(button(page, 'Back to sign in')).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(account(page)).toHaveCount(0);
  // The focus returns to the button that opened the dialog.
  await expect(button(page, 'My player account')).toBeFocused();
});

test.describe('on a fresh device', () => {
  // Empties what the other tests start with, so that the application greets somebody who has never
  // used it.
  test.use({ storageState: { cookies: [], origins: [] } });

  test('the host sign-in and the join dialog lead to the account dialog', async ({ page }) => {
    const email = anAddress();
    await page.goto('/');
    await press(page, /^Run a league night/);
    await fill(page, { Email: email });
    await press(page, 'Create account');
    await expect(title(page)).toHaveText('Create account');
    // Only the password is filled in: the address has to come along from the host sign-in, or no
    // mail would reach it.
    await fill(page, { Password: PASSWORD });
    await page.keyboard.press('Enter');
    await expect(message(page)).toHaveText(/^Check your email to confirm the account/);
    // Opens the link outside the application, as from a mail program, and not by pasting it as
    // `createAccount` does.
    await page.request.get(linkMailedTo(email));
    await press(page, 'Close', 'Scan a match / registration', 'PLAYER ACCOUNT SIGN IN');
    await signIn(page, email, PASSWORD);
  });

  test('the dialog fits, holds Back while it works, and says when the service is down', { tag: '@sizes' }, async ({
    page,
  }) => {
    await page.goto('/');
    await press(page, /^Play Score/, /^Player account/);
    await expectAccessible(page);
    // Resolves once the sign-in reaches the network, with a function that breaks it off. Until
    // that is called the request hangs, and the dialog stays at work as long as the test needs.
    const request = new Promise<() => Promise<void>>(resolve => {
      void page.route('**/auth/v1/**', route => resolve(() => route.abort()));
    });
    await fill(page, { Email: 'ann@example.com', Password: PASSWORD });
    await press(page, 'Sign in');
    await expect(message(page)).toHaveText('Working…');
    await expect(button(page, 'Close')).toBeDisabled();
    await page.keyboard.press('Escape');
    // Back counts as dealt with, yet the dialog has to stay, as after Escape: the message that
    // follows is still read in it.
    expect(await back(page)).toBe(true);
    // Waits for the request to be there and then breaks it off, which to the page looks like a
    // service that cannot be reached.
    await (await request)();
    await expect(message(page)).toHaveText('Cannot reach the league’s service. Check your connection and try again.');
    await expect(button(page, 'Sign in')).toBeFocused();
    // The panel has to fit the screen as a whole, also with the message in it.
    await expect(page.locator('#pa-panel')).toBeInViewport({ ratio: 1 });
    await page.keyboard.press('Escape');
    await expect(account(page)).toHaveCount(0);

    await page.locator('[data-nav="players"]').click();
    await press(page, 'My player account');
    // With nothing under way the same Back does close the dialog, and the focus goes to the button
    // that opened it.
    expect(await back(page)).toBe(true);
    await expect(button(page, 'My player account')).toBeFocused();
  });
});
