/** Pairing, joining and signing up by code, and live tournaments, against the running service. */
import { expect, type Page } from '@playwright/test';
import { VENUE_ADDRESS } from '../../playwright.config';
import type { StateDocument } from '../../src/data/records';
import { aDocument, aPlayer } from '../../src/testing/documents';
import type { RegistrationData } from '../../src/venue/registration/records';
import { expectSoon, loseFirstAnswer, scan, test } from '../support/devices';
import {
  answer,
  back,
  button,
  chooseLanguage,
  dialog,
  enter,
  expectAccessible,
  press,
  stored,
  tapAtOnce,
} from '../support/hands';
import { createCup } from '../support/shared-play';

/**
 * Serves as registration, player and tournament name, so the tests see tags, quotes, an ampersand
 * and an accented letter come back as plain text. The comparisons read the text of the page: if
 * the name were put in as HTML, the tags would vanish from that text and the comparison would
 * fail.
 */
const MARKUP = '<b>Zoë & "Co"</b>';
/**
 * The tests below also use the given name as the id of the player, as with 'Own player' and 'Ann'.
 * Called without names it gives a document with an empty list of players.
 */
const withPlayers = (...names: string[]) => aDocument({ players: names.map(name => aPlayer(name)) });

const overlay = (page: Page) => page.locator('#m31-registration');
const errorLine = (page: Page) => page.locator('#m31-error');
/**
 * Exact matching keeps case and takes the whole text, so 'robert' and 'Robert', or 'Zoë' and
 * 'zoë', find different requests while both are waiting.
 */
const request = (page: Page, name: string) =>
  page.locator('.m31-request', { has: page.getByText(name, { exact: true }) });

async function openPortal(host: Page, tab: string): Promise<void> {
  await press(host, /More$/, /^Settings/);
  await press(host, 'Account & Sync', 'Boards & player registration', tab);
}

/**
 * Reads the link out of the drawn QR code and holds it against the text beside it, so a caller
 * gets a link that both agree on.
 */
async function shownLink(host: Page): Promise<string> {
  const link = await scan(host.locator('#m31-qr'), 320);
  await expect(host.locator('#m31-link')).toHaveText(link);
  return link;
}

async function paste(page: Page, link: string): Promise<void> {
  // isVisible answers at once without waiting. If the field is already open, as on a second try
  // after an error, the click is left out; if the screen is still being drawn, the click on the
  // text does the waiting.
  if (!(await page.getByLabel('Registration link').isVisible()))
    await page.getByText('Paste registration link').click();
  await page.getByLabel('Registration link').fill(link);
  await press(page, 'Continue');
}

/**
 * Returns once the page shows the name as pending, so callers can move to the host, or leave this
 * page, knowing the request has been answered.
 */
async function signUp(page: Page, name: string): Promise<void> {
  await page.getByLabel('Your playing name').fill(name);
  await press(page, 'Request to join');
  await expect(overlay(page)).toContainText(`${name} · pending`);
}

async function decide(host: Page, name: string, decision: string): Promise<void> {
  await request(host, name).getByRole('button', { name: decision }).click();
  // Waiting for the request to leave the list makes sure the decision has been taken up before the
  // caller decides on the next one or checks how many are approved.
  await expect(request(host, name)).toHaveCount(0);
}

/** Whether the first frame that shows the page already has this in it. */
function noteFirstFrame(wanted: string): void {
  // Handed to addInitScript, this runs inside the page at the start of each later load, before the
  // page's own scripts. It can therefore use nothing from this module but its argument, and leaves
  // its finding as an attribute on the html element, where the test can read it. It has to be
  // registered before the step that loads the page.
  new MutationObserver((_, observer) => {
    if (!document.querySelector('#main > *')) return;
    observer.disconnect();
    // The observer is called when the first content arrives, but scripts may still add to the page
    // before it is painted. Looking inside the animation frame judges what that frame is about to
    // show: 'true' if the selector finds something, 'false' if not.
    requestAnimationFrame(() => {
      document.documentElement.dataset.firstFrame = String(document.querySelector(wanted) !== null);
    });
  }).observe(document, { childList: true, subtree: true });
}

/** A leg of 301 for whoever throws first, handed in. */
async function win301(page: Page): Promise<void> {
  // The turns alternate: 180 leaves the first thrower 301 - 180 = 121, the other side scores 0,
  // and 121 brings the first thrower to exactly zero. That takes three darts, which is the answer
  // given next. Any other starting score would not end here.
  await enter(page, 180, 0, 121);
  await answer(page, '3 darts').click();
  await press(page, 'Confirm result & finish', 'View Tonight');
}

test('a signup link that reached no service is tried again with the page, until its screen is closed', async ({
  devices,
}) => {
  const phone = await devices.open('phone', withPlayers('Ann Lee'));
  // The route belongs to the page and outlives a reload, so the lookup fails on both loads below.
  await phone.route('**/registration/lookup', call => call.abort());
  // Four characters repeated 16 times give 64 hex digits, the same form as the code of a real
  // signup link.
  await phone.goto(`${VENUE_ADDRESS}/#p=${'ab12'.repeat(16)}`);
  await expect(errorLine(phone)).not.toBeEmpty();
  await phone.reload();
  // An error after the reload shows that the code was not forgotten with the first failure: the
  // page has looked it up again.
  await expect(errorLine(phone)).not.toBeEmpty();
  await press(phone, 'Close registration');
  // url() reads the address once without waiting, so the code must be gone from it as soon as the
  // screen has been closed.
  expect(phone.url()).toBe(`${VENUE_ADDRESS}/`);
});

test('an evening begins with codes: players sign up, a tablet is paired, a phone joins and scores', async ({
  devices,
}) => {
  // Triples the time limit, as this test walks several devices through a whole evening.
  test.slow();
  const host = await devices.host(withPlayers('Ann Lee', 'Bob'));
  await openPortal(host, 'Player registration');
  await press(host, 'New League Night signup');
  // A name of blanks counts as no name and is refused with a message.
  await host.getByLabel('Name', { exact: true }).fill(' ');
  await press(host, 'Open registration');
  await expect(errorLine(host)).toHaveText('Enter a registration name.');
  await expectAccessible(host);
  await host.getByLabel('Name', { exact: true }).fill(MARKUP);
  // Has to be set up before the button is pressed. The returned list goes on filling while the
  // test runs and is looked at after the second try.
  const begun = await loseFirstAnswer(host, 'links');
  await press(host, 'Open registration');
  await expect(errorLine(host)).not.toBeEmpty();
  await press(host, 'Open registration');
  const signup = await shownLink(host);
  // Comparing the list with its own first entry twice passes just when there are two requests with
  // equal content. An empty list or a third request fails on the length, and a retry with a new
  // key or other data fails on the second entry.
  expect(begun).toEqual([begun[0], begun[0]]);
  expect(signup).toMatch(new RegExp(`^${VENUE_ADDRESS}#p=[0-9a-f]{64}$`));
  await press(host, 'Copy link');
  await expect(button(host, 'Copied')).toBeVisible();
  await expectAccessible(host);

  // The phone comes with a player of its own, so that the end of the test can see whether its own
  // data is there again after the evening.
  const phone = await devices.open('phone', withPlayers('Own player'), signup);
  await expect(overlay(phone).getByRole('heading')).toHaveText(MARKUP);
  // Checked after the heading has appeared, since the address is read without waiting. By then the
  // code has been taken out of it.
  expect(phone.url()).toBe(`${VENUE_ADDRESS}/`);
  await expectAccessible(phone);
  // The first submit gets no answer, and the page is then loaded anew. The same person asking
  // again must send the same request, not a second one: the two bodies are compared below, and the
  // host later counts 'annlee' once.
  const submitted = await loseFirstAnswer(phone, 'submit');
  await phone.getByLabel('Your playing name').fill('annlee');
  await press(phone, 'Request to join');
  await expect(errorLine(phone)).not.toBeEmpty();
  await phone.reload();
  // Now the lookup loses its answer as well. The reload that follows must find the code again by
  // itself, since the link is not opened a second time before signing up.
  await loseFirstAnswer(phone, 'lookup');
  await phone.goto(signup);
  await expect(errorLine(phone)).not.toBeEmpty();
  await phone.reload();
  await signUp(phone, 'annlee');
  expect(submitted).toEqual([submitted[0], submitted[0]]);
  await expectAccessible(phone);
  await press(phone, 'Register another player');
  await signUp(phone, MARKUP);
  // The first one looks how it stands, and then somebody else takes the same phone.
  await phone.goto(signup);
  await signUp(phone, 'annlee');
  await phone.goto(signup);
  await signUp(phone, 'Gatecrasher');

  await press(host, 'Manage registrations');
  // Three are waiting although five sign-ups came from this phone: 'annlee' was sent twice around
  // the lost answer and asked once more later, and counts as one beside the marked-up name and
  // Gatecrasher.
  await expect(overlay(host)).toContainText('Registration open · 0 approved · 3 waiting');
  // 'annlee' is matched to the existing 'Ann Lee' without regard to case and space, and the match
  // is already selected, so approving it adds no new player.
  await expect(request(host, 'annlee').locator('option:checked')).toHaveText('Link to existing: Ann Lee');
  await expectAccessible(host);
  await decide(host, 'annlee', 'Approve');
  // One player is approved at this point, one short of the two that a night needs, so the signup
  // stays open and the host can go on deciding.
  await press(host, 'Close signup & set up League Night');
  await expect(errorLine(host)).toHaveText('Approve at least two players first.');
  await decide(host, MARKUP, 'Approve');
  await decide(host, 'Gatecrasher', 'Decline');
  // The phone shows the request it made last, which is Gatecrasher's, so it is this one whose
  // refusal must arrive.
  await expectSoon(phone, overlay(phone), 'The host has declined this request.');
  await expectAccessible(phone);
  await press(host, 'Close signup & set up League Night');
  // Given a list, toHaveText also demands exactly two elements, so the declined player must not be
  // selected. Each pattern takes either name because the order of the two is not part of the
  // check.
  await expect(host.locator('[data-m15d-r3-night-player][aria-pressed="true"]')).toHaveText([
    /Ann Lee|Zoë/,
    /Ann Lee|Zoë/,
  ]);
  // The phone still has the form from before the signup was closed, so the refusal here has to
  // come at this late step; opening the link again must give the same answer.
  await press(phone, 'Register another player');
  await expect(errorLine(phone)).toHaveText('Registration is closed or the QR has expired.');
  expect(await back(phone)).toBe(true);
  await phone.goto(signup);
  await expect(overlay(phone)).toContainText('Registration is closed or the QR has expired.');
  await expect(phone.locator('#toast')).toHaveText('Registration is closed or the QR has expired.');
  await expectAccessible(phone);
  expect(await back(phone)).toBe(true);

  // One stage of 301 for two players gives a single fixture, hence '1 match is available' further
  // on. The choice of 301 is also what win301 relies on.
  await host.locator('#m15d-r3-stage-count').selectOption('1');
  await press(host, 'CONTINUE');
  await host.locator('[data-m15d-r3-edit-stage="1"]').click();
  await tapAtOnce(host, '[data-m14-family-selector-item="x01"]', '[data-m14-game-id="x01-301"]');
  await tapAtOnce(host, ...Array(4).fill('[data-m14-continue]'));
  await press(host, 'SAVE STAGE', 'GENERATE NIGHT');
  // The night takes its name from the registration, unchanged by any escaping.
  expect((await stored<StateDocument>(host)).nights).toMatchObject([{ name: MARKUP }]);
  await expectSoon(host, host.locator('.m22-venue-panel'), '1 match is available');
  await press(host, 'View night', 'PLAYERS / ROSTER');
  await expect(overlay(host)).toContainText('Fixtures have already been generated.');
  await expect(button(host, 'New signup QR')).toBeDisabled();
  await press(host, 'Boards');
  await expectAccessible(host);
  await button(host, 'Pair device · QR').first().click();
  const pairing = await shownLink(host);
  expect(pairing).toMatch(/^vqvantorlab:\/\/registration\?kind=board&code=[0-9a-f]{64}$/);
  await expectAccessible(host);

  const tablet = await devices.open('portrait');
  await press(tablet, /^Connect a board tablet/);
  // The last 64 characters are the code without the part of the link that says what it is for. On
  // its own such a code is refused, and the same field then accepts the full link.
  await paste(tablet, pairing.slice(-64));
  await expect(errorLine(tablet)).toHaveText('Scan a Vq registration QR or enter a League Night quick code.');
  // The answer to the first pairing is lost, so the tablet shows an error and is told to register
  // once more. The repeated request must equal the first and still end in a registered board, even
  // though a pairing code can be used by one device.
  const paired = await loseFirstAnswer(tablet, 'pair');
  await paste(tablet, pairing);
  await press(tablet, 'Register board');
  await expect(errorLine(tablet)).not.toBeEmpty();
  await expectAccessible(tablet);
  await press(tablet, 'Register board');
  await expect(overlay(tablet).getByRole('heading')).toHaveText(['Board registered', 'Board A']);
  await expect(tablet.locator('.m22-venue-panel')).toBeAttached();
  await expectAccessible(tablet);
  await press(tablet, 'Board Home');
  expect(paired[1]).toEqual(paired[0]);
  // The s flag lets the dots run across line breaks, as the three texts stand in separate parts of
  // the screen.
  await expectSoon(host, overlay(host), /Board registered.*Board A.*Board tablet/s);
  await expectAccessible(host);
  await expect(tablet.locator('.m22-venue-panel')).toContainText('Board A');

  // A different tablet with the same link is turned away, in contrast to the first one, whose
  // repeated request was accepted.
  const second = await devices.open('portrait');
  await press(second, /^Run a league night/, 'JOIN LEAGUE NIGHT');
  await paste(second, pairing);
  await press(second, 'Register board');
  await expect(errorLine(second)).toHaveText('This board QR has already been used. Ask the host for a new one.');

  await press(phone, /^Play Score/, /^Join a league night/);
  await expectAccessible(phone);
  await press(phone, 'Close registration', 'Scan a match / registration');

  await press(host, 'Close registration', 'ADD SCORING DEVICE');
  const nightLink = await scan(host.locator('#venue-join-qr'), 300);
  await expect(host.getByLabel('Join link')).toHaveValue(nightLink);
  const quickCode = await host.locator('.venue-quick-code').innerText();
  await phone.getByLabel('Quick code').fill('ABCD-EFGH');
  await press(phone, 'JOIN WITH CODE');
  await expect(phone.locator('#m31-error')).toHaveText(
    /^This registration code is not valid. A tournament’s code goes /,
  );
  // The code is typed in lower case to show that case does not matter.
  await phone.getByLabel('Quick code').fill(quickCode.toLowerCase());
  // Must come before the join, which loads the page again: the first frame of that load should
  // already show the joining screen instead of something else for a moment.
  await phone.addInitScript(noteFirstFrame, '.joining-code');
  await press(phone, 'JOIN WITH CODE', 'JOIN NIGHT');
  await expect(phone.locator('html')).toHaveAttribute('data-first-frame', 'true');
  await button(phone, 'PLAY HERE').first().click();
  await press(phone, 'Start match');
  await expect(button(phone, 'ENTER SCORE')).toBeVisible();
  // A scanned code arrives as an event while a match is being played. The page must refuse it with
  // a message and leave the match alone, which win301 then plays to its end.
  await phone.evaluate(() =>
    dispatchEvent(new CustomEvent('vq-registration-scan', { detail: { value: 'ABCD-EFGH' } })),
  );
  await expect(phone.locator('#toast')).toHaveText(/^Finish or free the current match/);
  await win301(phone);
  await press(host, 'Done');
  await expectSoon(host, host.locator('.m22-venue-panel'), 'Ann Lee won');
  // The stored document of the host must not keep the codes. The last 64 characters are searched
  // for, so a code stored without the rest of its link would be noticed too.
  for (const link of [signup, pairing, nightLink])
    expect(JSON.stringify(await stored(host))).not.toContain(link.slice(-64));
  await phone.locator('details:has([data-vq26-own-app]) > summary').click();
  await press(phone, 'Leave League Night mode');
  await expect(button(phone, /^Play Score/)).toBeVisible();
  // After leaving, the night is gone from the phone and its own player is back. Other players may
  // stand beside it, as arrayContaining asks for no complete list.
  expect(await stored<StateDocument>(phone)).toMatchObject({
    nights: [],
    players: expect.arrayContaining([expect.objectContaining({ id: 'Own player' })]),
  });
});

test('approved players stand in a 501 and in a tournament; a poll waits for a chooser, and a pairing code runs out', async ({
  devices,
}) => {
  const host = await devices.host(withPlayers('Ann', 'Bob'));
  // Signs people up on the host's own device and returns to the registration tab. The form for
  // another player is opened after the last name too, so the wait for the request button holds for
  // one name as well as for several.
  const registerHere = async (...names: string[]) => {
    await press(host, 'Register player here');
    for (const name of names) {
      await signUp(host, name);
      await press(host, 'Register another player');
    }
    await expect(button(host, 'Request to join')).toBeVisible();
    await press(host, 'Close registration');
    await openPortal(host, 'Player registration');
  };
  await openPortal(host, 'Boards');
  await press(host, 'Refresh');
  await button(host, 'Player signup · QR').first().click();
  const link = await shownLink(host);
  await registerHere('Robert');

  await request(host, 'Robert').getByRole('combobox').selectOption({ label: 'Link to existing: Bob' });
  // As long as the focus is in the chooser, a poll must not redraw the list and take away what is
  // being selected. Cy signs up meanwhile, and after a minute the list still says one is waiting.
  // With the focus moved to a button, the next minute brings it to two.
  await request(host, 'Robert').getByRole('combobox').focus();
  await signUp(await devices.open('phone', undefined, link), 'Cy');
  await host.clock.fastForward(60_000);
  await expect(overlay(host)).toContainText('1 waiting');
  await button(host, 'Decline').focus();
  await host.clock.fastForward(60_000);
  await expect(overlay(host)).toContainText('2 waiting');
  for (const name of ['Robert', 'Cy']) await decide(host, name, 'Approve');
  await press(host, 'Use approved players', 'CONTINUE', 'CONTINUE', 'CONTINUE');
  // Robert was linked to Bob by hand, so Bob appears in the setup. This also shows that the
  // selection survived the redraw. Ann is known to the host but never signed up, and must stay
  // out.
  for (const name of ['Bob', 'Cy']) await expect(host.locator('[data-m14-step-content="5"]')).toContainText(name);
  await expect(host.locator('[data-m14-step-content="5"]')).not.toContainText('Ann');
  await tapAtOnce(host, '[data-m14-exit]', '[data-nav="home"]');

  await openPortal(host, 'Player registration');
  await press(host, 'New Tournament signup');
  await host.getByLabel('Name', { exact: true }).fill('Open Cup');
  await press(host, 'Open registration');
  await registerHere('Ann', 'Dee');
  for (const name of ['Ann', 'Dee']) await decide(host, name, 'Approve');
  await press(host, 'Close signup & set up Tournament', ...Array(5).fill('NEXT →'), 'Start Tournament');
  const { tournaments, players, ui } = await stored<StateDocument>(host);
  // Ann was linked to the existing player and keeps her id. Dee is new, so her id is not known
  // beforehand and is looked up by name. The order is that of the approvals.
  const playerIds = ['Ann', players.find(player => player.displayName === 'Dee')!.id];
  expect(tournaments).toMatchObject([
    { name: 'Open Cup', playerIds, registrationScopeKey: expect.stringMatching(/^signup_/) },
  ]);
  expect(ui.m31TournamentScope).toBeUndefined();

  await openPortal(host, 'Boards');
  await button(host, 'Pair device · QR').first().click();
  await expect(overlay(host)).toContainText(/Pairing code expires in \d+ minute\(s\)/);
  // Moves the page's clock on by ten minutes, past the expiry shown above. An expired code must be
  // neither scannable nor copyable, so the picture is hidden and the copy button disabled.
  await host.clock.fastForward(600_000);
  await expect(overlay(host)).toContainText('Code expired. Tap New pairing code.');
  await expect(host.locator('#m31-qr')).toBeHidden();
  await expect(button(host, 'Copy link')).toBeDisabled();
});

test('who signs up is known by every name, and of two people with one name the host says who is new', async ({
  devices,
  league,
}) => {
  // Bob's nickname and real name differ, so a match on 'Robert' can come only from looking beyond
  // the name that is displayed.
  const host = await devices.host(
    aDocument({ players: [aPlayer('Bob', { realName: 'Robert', nickname: 'Bob', nameMode: 'nickname' })] }),
  );
  await openPortal(host, 'Boards');
  await press(host, 'Refresh');
  await button(host, 'Player signup · QR').first().click();
  await press(host, 'Register player here');
  // Two pairs that differ only in case: the first pair matches an existing player, the second
  // matches nobody yet.
  for (const name of ['robert', 'Robert', 'Zoë', 'zoë']) {
    await signUp(host, name);
    await press(host, 'Register another player');
  }
  await expect(button(host, 'Request to join')).toBeVisible();
  await press(host, 'Close registration');
  await openPortal(host, 'Player registration');
  const chosen = (name: string) => request(host, name).locator('option:checked');
  for (const name of ['robert', 'Robert']) await expect(chosen(name)).toHaveText('Link to existing: Bob · Robert');

  // The second tap comes before the first has been answered.
  let letGo = () => {};
  // The promise keeps the first approval on its way until letGo is called. Once resolved it stays
  // resolved, so the later approvals through the same route pass straight on.
  const held = new Promise<void>(resolve => {
    letGo = resolve;
  });
  await host.route('**/review', call => held.then(() => call.continue()));
  await request(host, 'robert').getByRole('button', { name: 'Approve' }).click();
  // Both requests suggest Bob, but 'robert' has just been approved as him. Even before the service
  // has answered, the second tap must not link another person to the same player; the host is
  // asked to choose.
  await request(host, 'Robert').getByRole('button', { name: 'Approve' }).click();
  await expect(errorLine(host)).toHaveText('Choose a person (same names), or create new');
  letGo();
  await expect(overlay(host)).toContainText('1 approved · 3 waiting');
  // After the answer Bob is taken, so nothing is selected beforehand for the second Robert. The
  // option for Bob stays in the list, marked as already in, and the host has to create a new
  // player explicitly.
  await expect(chosen('Robert')).toHaveText('Choose a person (same names), or create new');
  await expectAccessible(host);
  await request(host, 'Robert').getByRole('button', { name: 'Approve' }).click();
  await expect(errorLine(host)).toHaveText('Choose a person (same names), or create new');
  await expect(request(host, 'Robert').locator('option')).toContainText(['Bob · Robert · already in tonight']);
  await request(host, 'Robert').getByRole('combobox').selectOption({ label: 'Create a new player' });
  await decide(host, 'Robert', 'Approve');

  // On another tablet of the host.
  const { registrations } = await league.ask<RegistrationData>('GET', 'registration');
  const zoe = registrations.find(one => one.displayName === 'Zoë')!;
  // Goes to the service directly, so the host's page does not know of this approval. When it then
  // approves 'zoë', it must notice that a Zoë has appeared meanwhile, ask who is meant, and show
  // the new count: robert, Robert and Zoë approved, one waiting.
  await league.ask('POST', `registration/requests/${zoe.id}/review`, { decision: 'accepted' });
  await request(host, 'zoë').getByRole('button', { name: 'Approve' }).click();
  await expect(errorLine(host)).toHaveText('Choose a person (same names), or create new');
  await expect(overlay(host)).toContainText('3 approved · 1 waiting');
  await decide(host, 'zoë', 'Decline');
  await press(host, 'Use approved players');
  await expect
    .poll(async () => (await stored<StateDocument>(host)).players.map(player => player.displayName))
    .toEqual(['Bob', 'Robert', 'Zoë']);
});

test('a board shows its tablet, also to a host who has looked a moment too early', async ({ devices }) => {
  const host = await devices.host(withPlayers());
  await openPortal(host, 'Boards');
  await button(host, 'Pair device · QR').first().click();
  const link = await shownLink(host);
  let letGo = () => {};
  const held = new Promise<void>(resolve => {
    letGo = resolve;
  });
  // Holds back only what this page of the host asks for, so the tablet can pair while the host
  // still has the old state of the boards.
  await host.route('**/venue-state', call => held.then(() => call.continue()));
  const tablet = await devices.open('portrait');
  await press(tablet, /^Connect a board tablet/);
  await paste(tablet, link);
  await press(tablet, 'Register board');
  await expect(overlay(tablet).getByRole('heading')).toHaveText(['Board registered', 'Board A']);
  await press(host, 'Manage registrations');
  await expect(overlay(host)).toContainText('Registration expires');
  // Makes a tap fail while the held answer is outstanding. Its error must then survive the redraw
  // that the late answer sets off and that brings the tablet's name.
  await host.route('**/registration/links', call => call.abort());
  await button(host, 'Player signup · QR').first().click();
  await expect(errorLine(host)).not.toBeEmpty();
  letGo();
  await expect(overlay(host)).toContainText('Board tablet');
  // Why the last tap did nothing can still be read.
  await expect(errorLine(host)).not.toBeEmpty({ timeout: 1000 });
});

test('a fresh tablet that is handed a pairing link is no longer asked what it is for', async ({ devices }) => {
  const host = await devices.host(withPlayers());
  // The list of registrations cannot be loaded, so openPortal is not used here, as it would go on
  // to press a tab. The way to scan or enter a code must be offered all the same.
  await host.route('**/registration', call => call.abort());
  await press(host, /More$/, /^Settings/, 'Account & Sync', 'Boards & player registration');
  await expect(button(host, 'Scan or enter a QR code')).toBeVisible();
  await host.unroute('**/registration');
  await expectAccessible(host);
  await press(host, 'Close registration', 'Account & Sync', 'Boards & player registration', 'Refresh');
  await button(host, 'Pair device · QR').first().click();
  const value = await shownLink(host);

  const tablet = await devices.open('portrait');
  // includeHidden finds the heading also when a dialog lies over it. The count of zero below
  // therefore means that the question has been removed, not just covered.
  const question = tablet.getByRole('heading', { name: 'Welcome to Vq', includeHidden: true });
  await expect(question).toBeVisible();
  // The function runs in the page and cannot see the test's variables, so the link is passed in as
  // the argument and becomes the detail of the event.
  await tablet.evaluate(detail => dispatchEvent(new CustomEvent('vq-registration-scan', { detail })), { value });
  await press(tablet, 'Register board', 'Board Home');
  await expect(question).toHaveCount(0);
  await expect(tablet.locator('.m22-venue-panel')).toContainText('Board A');
});

test('a tournament is drawn live, and scored by a phone and by its host up to the champion', async ({ devices }) => {
  test.slow();
  const host = await devices.host(withPlayers('Ann', 'Bob', 'Cy', 'Dee'));
  await createCup(host, MARKUP);
  await press(host, 'JOIN CODE / QR');
  const link = await scan(host.locator('#live-qr'), 280);
  expect(link).toMatch(/^vqvantorlab:\/\/registration\?kind=event&code=[0-9a-f]{64}$/);
  await expect(host.getByLabel('Event link')).toHaveValue(link);
  const code = await host.locator('.venue-quick-code').innerText();
  await expectAccessible(host);
  await press(host, 'Done');
  await expectAccessible(host);
  // The matches are already listed, but none may be started before the draw has been revealed, or
  // the phones would learn the pairings too early.
  await button(host, 'PLAY MATCH').first().click();
  await expect(host.locator('#toast')).toHaveText('Finish revealing the live draw before starting a match.');

  const phone = await devices.open('phone');
  await press(phone, /^Play Score/, /^Just score/);
  await phone.locator('[data-nav="tournaments"]').click();
  await press(phone, /^Join tournament/);
  const joinWith = async (text: string) => {
    await phone.getByLabel('Event code').fill(text);
    await answer(phone, 'Join tournament').click();
  };
  // Changes kind=event to kind=night; the code consists of hex digits and cannot contain the word.
  // A link of the wrong kind is refused for its kind, whatever its code.
  await joinWith(link.replace('event', 'night'));
  await expect(phone.getByRole('alert')).toHaveText('Use a tournament event QR or code.');
  await joinWith('ABCD-EFGH');
  await expect(phone.getByRole('alert')).toHaveText(
    /^This registration code is not valid. A league night’s code goes /,
  );
  await expectAccessible(phone);
  await phone.addInitScript(noteFirstFrame, '.joining-code');
  // The first join gets no answer, so the form stays open with a way back, and joining again must
  // send an equal request that also names the app version.
  const joins = await loseFirstAnswer(phone, 'event-join');
  await joinWith(code.toLowerCase());
  await expect(button(phone, 'Back to my app')).toBeVisible();
  await answer(phone, 'Join tournament').click();
  await expect(phone.locator('html')).toHaveAttribute('data-first-frame', 'true');
  await expect(dialog(phone)).toContainText('Live draw · 0/4');
  expect(joins).toEqual([expect.objectContaining({ appVersion: '7.0.70' }), joins[0]]);

  await press(host, 'VIEW TOURNAMENT', 'REVEAL NEXT PLACE', 'REVEAL NEXT PLACE');
  await expectSoon(phone, dialog(phone), 'Live draw · 2/4');
  await expect(phone.locator('.live-draw li')).toHaveText(['Ann', 'Bob']);
  // Two of four places are revealed, and the phone must not give away the other two names.
  await expect(dialog(phone)).not.toContainText(/Cy|Dee/);
  await expect(dialog(phone).getByRole('heading').first()).toHaveText(MARKUP);
  await expectAccessible(host);
  await press(host, 'REVEAL NEXT PLACE', 'REVEAL NEXT PLACE');
  await expectSoon(phone, dialog(phone), 'Ann vs Bob · Ready');
  await expectAccessible(phone);

  // Takes one waiting result through the host's review with the given decision. It opens the
  // tournament itself, so no other dialog should be open when it is called, and it closes the
  // dialog at the end.
  const review = async (decision: string) => {
    await press(host, 'VIEW TOURNAMENT');
    await expectSoon(host, dialog(host), 'Review results');
    await expectAccessible(host);
    await answer(host, 'Approve').click();
    await host.getByLabel('Review note').fill('Checked');
    await press(host, decision);
    await expect(dialog(host)).toContainText('No results are awaiting approval.');
    await answer(host, 'Close').click();
  };
  const playFirst = async (page: Page) => {
    await expectSoon(page, dialog(page), 'PLAY HERE', host);
    await answer(page, 'PLAY HERE').first().click();
    await win301(page);
  };
  await answer(host, 'Close').click();
  await playFirst(phone);
  // The first result is sent back once, so that the phone goes through the correction and hands
  // the same score in again. The match must not be offered for resuming, as it was already played
  // to its end.
  await review('Return for correction');
  await expectSoon(phone, dialog(phone), 'Returned for correction: Checked');
  await expect(button(phone, 'RESUME')).toHaveCount(0);
  await press(phone, 'Begin score correction');
  await phone.getByLabel('Correction reason').fill('It was right');
  await press(phone, 'Begin correction');
  await press(phone, 'Submit corrected result', 'View Tonight');
  await review('Accept result');
  await expectSoon(phone, dialog(phone), 'Ann vs Bob · Winner: Ann', host);

  // The page of the tournament says by itself what waits for the host, also after the host's own match.
  await press(host, 'PLAY MATCH');
  // The first thrower wins here too, which puts Cy into the final against Ann.
  await playFirst(host);
  await expectSoon(host, host.locator('.tournament-page .next-step'), '1 result needs approval');
  await expect(host.locator('.match-tile.review')).toContainText('AWAITING APPROVAL');
  await expectAccessible(host);
  await press(host, 'Review results', 'Accept result');
  await expect(dialog(host)).toContainText('No results are awaiting approval.');
  // The tablet is left like this until the next result has come.
  await playFirst(phone);
  await expectSoon(host, dialog(host), 'Ann vs Cy', phone);
  await press(host, 'Review score', 'Accept result');
  await expect(dialog(host)).toContainText('No results are awaiting approval.');
  await answer(host, 'Close').click();
  await answer(phone, 'Close').click();
  await phone.locator('[data-nav="tournaments"]').click();
  await press(phone, 'Resume joined event');
  await expectSoon(phone, dialog(phone), 'Champion: Ann', host);
  // Ann won two matches of 301, each in two turns: 602 points in 4 turns give 150.50, and 121 was
  // the score that ended each. The match that was returned and corrected counts once.
  await expect(phone.getByRole('row', { name: /^Ann/ }).getByRole('cell')).toHaveText([
    '2',
    '2',
    '0',
    '150.50',
    '2',
    '121',
  ]);
  await expect(host.locator('.champion-notice')).toContainText('Ann');

  // Without a connection the phone keeps showing the last state it received, together with a
  // notice, and can still change its language.
  await phone.context().setOffline(true);
  await expectSoon(phone, dialog(phone), 'Not connected. Showing the last update.');
  await expect(dialog(phone)).toContainText('Ann vs Cy · Winner: Ann');
  await expectAccessible(phone);
  await chooseLanguage(phone, 'zh-CN');
  await expectSoon(phone, phone.locator('#live-status'), '连接中断，显示上次更新。无法连接');
});

test('a player enrols from their own tournaments, and the host cancels in place of abandoning', async ({
  devices,
  league,
}) => {
  const host = await devices.host(withPlayers('Ann', 'Bob'));
  await createCup(host, MARKUP);
  await press(host, 'VIEW TOURNAMENT', 'REVEAL NEXT PLACE', 'REVEAL NEXT PLACE');
  await expect(dialog(host)).toContainText('Ann vs Bob · Ready');
  await answer(host, 'Close').click();

  const phone = await devices.open('phone');
  await press(phone, /^Play Score/, /^Just score/);
  await phone.locator('[data-nav="tournaments"]').click();
  await press(phone, 'My tournaments');
  await phone.getByLabel('Email', { exact: true }).fill(league.email);
  await phone.getByLabel('Password', { exact: true }).fill(league.password);
  await press(phone, 'Sign in');
  await expect(button(phone, 'Sign out')).toBeVisible();
  await press(phone, 'Close');
  // The service knows the player under another id than the host's document. The page's own object
  // translates it, read through Reflect.get because the type of window does not declare it.
  const ann = await host.evaluate(() => Reflect.get(window, 'VqM22Sync').playerCanonicalId('Ann'));
  await league.ask('POST', `player-accounts/${ann}/link-self`, { confirm: true });
  await press(phone, 'My tournaments', `${MARKUP} · Live`, 'PLAY HERE');
  await expect(phone.locator('.m22-venue-panel')).toContainText('Tournament scoring device');
  await expectAccessible(phone);
  await press(phone, 'PLAY HERE');
  // One turn leaves the match unfinished, so the tournament is cancelled while a phone is in the
  // middle of scoring.
  await enter(phone, 60);

  await press(host, 'Abandon Tournament');
  // Playwright dismisses browser dialogs when nobody listens, which would answer the confirmation
  // with no.
  host.on('dialog', question => question.accept());
  // On a small screen the message about the failed attempt could lie outside the visible part, and
  // the check below demands that it is in view.
  await host.setViewportSize({ width: 390, height: 600 });
  // Just the first cancellation is aborted; the second press goes through to the service.
  await host.route('**/cancel', call => call.abort(), { times: 1 });
  await press(host, 'Cancel tournament');
  await expect(dialog(host).getByText('Failed to fetch')).toBeInViewport();
  await press(host, 'Cancel tournament');
  await expect(dialog(host)).toContainText('Standalone tournament · Cancelled');
  await enter(phone, 60);
  await expectSoon(phone, dialog(phone), 'The host has cancelled this tournament.');
  await expectAccessible(phone);
  expect((await stored<StateDocument>(host)).tournaments).toMatchObject([{ status: 'cancelled' }]);
  await answer(host, 'Close').click();
  await host.locator('[data-nav="tournaments"]').click();
  await expect(host.locator('.tournament-card .badge')).toHaveText('Cancelled');
  await press(host, 'Hosted tournaments');
  await expect(button(host, `${MARKUP} · Cancelled`)).toBeVisible();
  await expectAccessible(host);
  await press(host, `${MARKUP} · Cancelled`);
  await expect(dialog(host)).toContainText('The host has cancelled this tournament.');
});

test('the host’s tablet dies in the middle of a tournament, and another one leads it on', async ({ devices }) => {
  test.slow();
  const host = await devices.host(withPlayers('Ann', 'Bob', 'Cy', 'Dee'));
  await createCup(host, MARKUP);
  await press(host, 'VIEW TOURNAMENT', ...Array(4).fill('REVEAL NEXT PLACE'));
  // Plays one match as first thrower and accepts its result on the same page. It expects the
  // dialog with the match to be open and leaves it closed, so the caller has to open it again
  // before the next match.
  const play = async (page: Page) => {
    await expectSoon(page, dialog(page), 'PLAY HERE');
    await answer(page, 'PLAY HERE').first().click();
    await win301(page);
    await expectSoon(page, page.locator('.tournament-page .next-step'), '1 result needs approval');
    await press(page, 'Review results', 'Accept result');
    await expect(dialog(page)).toContainText('No results are awaiting approval.');
    await answer(page, 'Close').click();
  };
  await play(host);
  // The page stays open but is cut off, so it learns nothing of what the second tablet does.
  await host.context().setOffline(true);

  // Starts with an empty document, so the tournament it finds and leads on must come from the
  // service.
  const second = await devices.host(aDocument());
  await second.locator('[data-nav="tournaments"]').click();
  await expectSoon(second, second.locator('#main'), 'Live in your league');
  await expectAccessible(second);
  await press(second, 'VIEW TOURNAMENT');
  await expectSoon(second, dialog(second), 'LEAD IT ON HERE');
  await expectAccessible(second);
  await press(second, 'LEAD IT ON HERE');
  await press(second, 'PLAY MATCH');
  // Four players need three matches. The first was accepted on the lost tablet, so two are left
  // here: the other opening match and the final.
  await play(second);
  await press(second, 'PLAY MATCH');
  await play(second);
  await expectSoon(second, second.locator('.champion-notice'), 'Ann');

  // Back online, the first tablet must take over the outcome it had no part in and show the same
  // champion.
  await host.context().setOffline(false);
  await expectSoon(host, host.locator('.champion-notice'), 'Ann');
});
