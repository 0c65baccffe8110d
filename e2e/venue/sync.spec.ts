/** Signing in, and keeping the league in step, against the running service. */
import { createServer, request } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, type Page, type Route } from '@playwright/test';
import { localDevice } from '../../scripts/local-device.mjs';
import type { StateDocument } from '../../src/data/records';
import type { RemotePlayer } from '../../src/sync/backend/answers';
import type { SyncService } from '../../src/sync/service';
import { aDocument, aMatch, aNight, aPlayer } from '../../src/testing/documents';
import { asIfTyped } from '../support/collector';
import { back, button, enter, expectAccessible, press, stored, watchErrors } from '../support/hands';
import { type League, test } from '../support/league';

/**
 * Both are keys in localStorage. The first holds the state document with players and nights; the
 * second holds the side document of the sync, with the account and league that the device is bound
 * to.
 */
const [KEY, SIDE_KEY] = ['wenloAndDarts.v1', 'vq.m2.sync.v1'];
const chip = (page: Page) => page.locator('#vq-m2-status');
/**
 * The title becomes the start of a regular expression, so a button whose name goes on with more
 * text is found too. Characters with a meaning in a pattern keep that meaning, which matters for a
 * title that comes from data.
 */
const choose = (page: Page, title: string) =>
  page
    .getByRole('button', { name: new RegExp(`^${title}`) })
    .first()
    .click();

/**
 * Calls a member of the page's sync object without arguments. Playwright waits for a promise that
 * comes back and returns its value, so a call such as `syncNow` is over when this resolves.
 */
const sync = (page: Page, name: keyof SyncService) =>
  page.evaluate(
    member => (window as unknown as { VqM22Sync: Record<string, () => unknown> }).VqM22Sync[member]!(),
    name,
  );

/** Lets the page sync, which shows nowhere, and takes the tap before that is over. */
async function pressDuringSync(page: Page, name: string, meanwhile = async () => {}): Promise<void> {
  // The route is in place before the sync starts, so its request for the results cannot slip past.
  // It catches one request and keeps it unanswered until `continue`, which holds the sync open for
  // as long as the test needs.
  const syncing = new Promise<Route>(resolve => void page.route(/\/results\b/, resolve, { times: 1 }));
  // The promise is dropped on purpose. Waiting for the sync here would never end, since it waits
  // in turn for the request that is held back.
  await page.evaluate(() => void Reflect.get(window, 'VqM22Sync').syncNow());
  const held = await syncing;
  await press(page, name);
  await meanwhile();
  await held.continue();
}

async function open(page: Page, entries: Record<string, string> = {}): Promise<void> {
  await page.addInitScript(held => {
    // This runs on each load, reloads included. An entry is written just where the key is missing,
    // so what the page has saved since the first load is not replaced by the starting data.
    for (const [key, text] of Object.entries(held))
      if (localStorage.getItem(key) === null) localStorage.setItem(key, text);
  }, entries);
  await page.goto('/');
}

const withRoster = (...names: string[]) => ({
  [KEY]: JSON.stringify(aDocument({ players: names.map(name => aPlayer(name)) })),
});

async function signIn(page: Page, { email, password }: Pick<League, 'email' | 'password'>): Promise<void> {
  await page.getByLabel('Email').fill(email);
  await page.getByLabel('Password').fill(password);
  await press(page, 'Sign In');
}

/**
 * Returns once the chip says the host is connected, so callers can go straight on with steps that
 * need the league. Entries have to be passed in here, because they must be in the storage before
 * the page first loads.
 */
async function asHost(page: Page, league: League, entries?: Record<string, string>): Promise<void> {
  await open(page, entries);
  await sync(page, 'openHostSignIn');
  await signIn(page, league);
  await expect(chip(page)).toHaveText('● Host connected');
}

test.describe('a fresh device', () => {
  // Empty storage takes away the role that devices otherwise start with. Without that there would
  // be no question about what the device is for.
  test.use({ storageState: { cookies: [], origins: [] } });

  test('is asked what it is for, once, and sends nothing', { tag: '@sizes' }, async ({ page }) => {
    const errors = watchErrors(page);
    const requests: string[] = [];
    // The listener is attached before the page opens, so requests made during start-up count too.
    // Just those of the type fetch are collected; loading the page itself with its scripts and
    // styles is no breach.
    page.on('request', request => request.resourceType() === 'fetch' && requests.push(request.url()));
    await open(page);
    await expect(page.getByRole('dialog', { name: 'Welcome to Vq' })).toBeVisible();
    await expectAccessible(page);
    await back(page);
    await choose(page, 'Play Score');
    await expect(button(page, '← Back')).toBeInViewport({ ratio: 1 });
    await expectAccessible(page);
    await choose(page, 'Just score');
    await page.reload();
    await expect(chip(page)).toHaveText('Local mode · saved on this device');
    // The text is no taller than its box, so nothing of the chip is cut off.
    expect(await chip(page).evaluate(({ scrollHeight, clientHeight }) => scrollHeight - clientHeight)).toBe(0);
    await expect(page.locator('#vq-role-panel')).toHaveCount(0);
    expect([requests, errors]).toEqual([[], []]);
  });

  test('signs in as a host of two leagues, shares its players, and signs out', async ({ page, league }) => {
    // The name holds markup to show that it is displayed as text. Were it parsed, the tags would
    // be missing from the text that is compared below.
    league.addLeague('<b>Second</b>');
    await open(page, withRoster('Ann', 'Bob'));
    await choose(page, 'Run a league night');
    await press(page, 'Sign In');
    await expect(page.getByRole('alert')).toHaveText('Enter your email and password.');
    await signIn(page, { ...league, password: 'wrong' });
    await expect(page.getByRole('alert')).toHaveText('Email or password is incorrect.');
    await expectAccessible(page);

    // Errors are collected from here on, after the sign-ins that are meant to fail.
    const errors = watchErrors(page);
    await signIn(page, league);
    await expect(page.locator('#vq-org-chooser')).toContainText('<b>Second</b>');
    await expectAccessible(page);
    await choose(page, league.name);
    await expect(chip(page)).toHaveText('● Host connected');
    await expect(page.getByRole('heading', { level: 1 })).toHaveText(league.name);
    await expect(button(page, '+ League Night')).toBeVisible();
    expect(await league.ask('GET', 'sync/players')).toMatchObject({ players: { length: 2 } });

    // Cy is added in the league without this device taking part, so the refresh has exactly one
    // player to add and none to update.
    await league.ask('PUT', `sync/players/${crypto.randomUUID()}`, { displayName: 'Cy' });
    await press(page, /More$/);
    await page.locator('[data-page="settings"]').first().click();
    await press(page, 'Account & Sync');
    const status = page.locator('#vq-roster-refresh-status');
    // The refresh is asked for while a sync is still under way, and must come through once that
    // sync is let go.
    await pressDuringSync(page, 'Refresh players only');
    await expect(status).toContainText('Players refreshed: 1 added, 0 updated.');
    await page.getByText('Diagnostics → Sync').click();
    await press(page, 'Check event readiness', 'Check connection');
    await expect(page.locator('#vq-readiness')).toContainText('Local checks finished.');
    await expect(page.locator('#vq-connection-result')).toContainText('sync: service_responded (HTTP 200)');
    await press(page, 'Show / export sync diagnostics');
    await expectAccessible(page);

    // The tokens are read from the live session, so the search below looks for the values that are
    // really in use.
    const session = JSON.parse((await page.evaluate(() => localStorage.getItem('vq.m21.session.fallback')))!);
    // Three texts are searched: the sync report, the stored state document and, after the panel
    // has been closed, the snapshot behind the chip. None may contain a token, the password or the
    // email address.
    const shown = [await page.getByLabel('Sync report JSON').inputValue(), JSON.stringify(await stored(page))];
    await back(page);
    await chip(page).click();
    shown.push(await page.getByLabel('Saved sync diagnostic snapshot').inputValue());
    await expectAccessible(page);
    for (const secret of [session.access_token, session.refresh_token, league.password, league.email]) {
      expect(shown.join()).not.toContain(secret);
    }

    // Playwright dismisses a page's dialog when nobody listens, which would answer the question
    // with no. The listener must therefore be there before the press that leads to it.
    page.once('dialog', question => void question.accept());
    await press(page, 'Close', 'Account & Sync', 'Sign Out', 'Continue Offline');
    await expect(chip(page)).toHaveText('Local mode · saved on this device');
    expect(errors).toEqual([]);
  });
});

test('whoever cannot go on as the host reads why, and what helps', async ({ page, league }) => {
  // Random ids can belong to neither this account nor this league, so the device counts as bound
  // to somebody else.
  const elsewhere = { boundAccountId: crypto.randomUUID(), boundOrganizationId: crypto.randomUUID(), revision: 1 };
  await open(page, { ...withRoster('Ann'), [SIDE_KEY]: JSON.stringify(elsewhere) });
  await sync(page, 'openHostSignIn');
  await signIn(page, league);
  await expect(page.getByRole('alert')).toContainText('This device holds the data of another account.');
  await expectAccessible(page);
  await press(page, 'Continue Offline', /More$/);
  await page.locator('[data-page="settings"]').first().click();
  page.once('dialog', question => void question.accept());
  // Clearing the data removes the binding as well, and the same sign-in that was refused above
  // then succeeds.
  await press(page, 'Clear All Data');
  await sync(page, 'openHostSignIn');
  await signIn(page, league);
  await expect(chip(page)).toHaveText('● Host connected');

  await page.locator('[data-nav="current"]').click();
  await page.evaluate(() => {
    const key = 'vq.m21.session.fallback';
    const session = JSON.parse(localStorage.getItem(key)!);
    // An expiry of 1 is long past, so the access token has to be renewed on the next load. The
    // refresh token is not one the service has given out, so the renewal fails and the page must
    // ask for a new sign-in.
    localStorage.setItem(key, JSON.stringify({ ...session, refresh_token: 'revoked', expires_at: 1 }));
  });
  await page.reload();
  await expect(page.getByRole('alert')).toContainText('Your sign-in has expired.');
  await expect(page.getByLabel('Email')).toHaveValue(league.email);
  await signIn(page, league);
  await expect(chip(page)).toHaveText('● Host connected');
});

test('a result that was played offline reaches the league, and a second device', async ({ page, league, browser }) => {
  const night = aNight('night', [aMatch('m1', { type: '301', outMode: 'straight', inputMode: 'round', bestOf: 1 })], {
    mode: 'league',
    name: 'Thursday',
  });
  const document = aDocument({ players: [aPlayer('a'), aPlayer('b')], nights: [night], currentNightId: night.id });
  Object.assign(document.ui, { page: 'current', currentKind: 'league' });
  await open(page, { [KEY]: JSON.stringify(document) });
  await page.evaluate(() => {
    const { __VqM16BHost: host, VqM22Runtime: runtime } = window as never as Record<
      string,
      Record<string, (...args: unknown[]) => never>
    >;
    // The match is looked up and started through the page's own runtime, so the live match is the
    // one in the page's state and not a copy made by the test.
    const live = runtime!.nightById!('night');
    host!.startMatch!(live, runtime!.matchById!(live, 'm1'));
  });
  // Player a scores 180 and then 121, which is 301, with b's 26 in between. The match is best of
  // one and ends with that leg.
  await enter(page, 180, 26);
  await expect(chip(page)).toHaveCount(1);
  await enter(page, 121);
  await press(page, '3 darts');
  await expect.poll(() => sync(page, 'pendingResultCount')).toBe(1);

  // The request does reach the service, and then the page is told that it failed. The device must
  // keep the result as pending although the league already has it, and sending it again must not
  // count it twice: one result is expected below.
  await page.route('**/submissions', route => route.fetch().then(() => route.abort()), { times: 1 });
  await sync(page, 'openHostSignIn');
  await signIn(page, league);
  await expect(chip(page)).toHaveText('Sync needs attention');
  await page.reload();
  // The event stands for coming back to the app and sets off the sync that sends what is pending.
  await page.evaluate(() => window.dispatchEvent(new Event('vq:resume')));
  await expect.poll(() => sync(page, 'pendingResultCount')).toBe(0);
  expect(await league.ask('GET', 'results')).toMatchObject({ results: { length: 1 } });

  // A page made from the browser gets a context of its own, with its own storage. Whatever the
  // second device shows of the night has come from the league.
  const second = await browser.newPage();
  await asHost(second, league);
  const { nights, players } = await stored<StateDocument>(second);
  expect(nights).toMatchObject([{ name: 'Thursday', vqRemoteOnly: true }]);
  expect(players.filter(player => player.id.startsWith('vq_'))).toHaveLength(2);
  await second.evaluate(() =>
    (window as never as { VqM22Runtime: { setPage(page: string): void } }).VqM22Runtime.setPage('stats'),
  );
  await expect(second.locator('#vq-m2-canonical-stats tbody')).toContainText(/a\s*110/);
  await expectAccessible(second);
  // The distance from the top of the page, so the smaller number is the table that stands higher.
  const top = async (selector: string) => (await second.locator(selector).boundingBox())!.y;
  expect(await top('#vq-m2-canonical-stats')).toBeLessThan(await top('.stats-signpost'));
  await second.close();
});

test('a lost question is asked again at once, and what has not changed is not sent again', async ({
  browser,
  league,
  baseURL,
}) => {
  const answered: string[] = [];
  let lost: string | null = null;
  // `page.route` would switch off the browser's own store of answers.
  const network = createServer((asked, reply) => {
    const { url = '', method, headers } = asked;
    // The last part of the path names the request, with a query still attached if there is one.
    // Both `lost` and the list of answers go by this name.
    const name = url.split('/').at(-1)!;
    // The request gets no answer at all and its connection stays open, as when a network swallows
    // it. Clearing `lost` first lets the next request of that name through.
    if (name === lost) {
      lost = null;
      return;
    }
    // Method, headers and body go on unchanged. The headers matter: with them the browser asks
    // whether its stored answer still holds, and the service can say 304.
    const passOn = request(new URL(url, baseURL), { method, headers }, answer => {
      answered.push(`${answer.statusCode} ${name}`);
      reply.writeHead(answer.statusCode!, answer.headers);
      answer.pipe(reply);
    });
    asked.pipe(passOn);
  });
  // Port 0 lets the system pick a free one. The number is known once the server listens, so the
  // address can be built no earlier.
  await new Promise<void>(ready => network.listen(0, ready));
  const address = `http://localhost:${(network.address() as AddressInfo).port}/`;
  // Storage belongs to an origin, and the proxy's port makes this a different one from the usual
  // address. The prepared device state has to be made for it.
  const page = await browser.newPage({ baseURL: address, storageState: localDevice(address) });
  await asHost(page, league);
  // A 304 means that the browser already had the answer and the service sent no body again.
  await expect.poll(() => answered).toContain('304 deletions');

  lost = 'venue-state';
  const begun = Date.now();
  await sync(page, 'pullVenueState');
  // The null shows that a request was really dropped. The time shows that the pull got its answer
  // from a new attempt within 15 seconds.
  expect([lost, Date.now() - begun < 15_000]).toEqual([null, true]);
  await page.close();
  // The dropped request was never answered, and kept-alive connections may be open too. They are
  // cut first, because a server does not finish closing while connections remain.
  network.closeAllConnections();
  network.close();
});

test('a board tells of its connection, and leaves', async ({ page, league }) => {
  asIfTyped('Window');
  const errors = watchErrors(page);
  const { board } = await league.ask<{ board: { id: string } }>('POST', 'boards', {
    label: 'Window',
    status: 'active',
    sortOrder: 1,
  });
  const link = { kind: 'board_pair', scopeType: 'board', scopeKey: board.id, label: 'Window' };
  // The link is tied to the board through its id, and the code that comes back is what the device
  // pairs with below.
  const { code } = await league.ask<{ code: string }>('POST', 'registration/links', link);
  await open(page);
  await page.evaluate(
    text =>
      (
        window as never as { VqRegistrationSync: { pair(code: string, label: string): unknown } }
      ).VqRegistrationSync.pair(text, 'Tablet'),
    code,
  );
  // The chip shows the label of the board, and not the name Tablet that the device gave for
  // itself.
  await expect(chip(page)).toHaveText('● Window connected');

  await sync(page, 'openPanel');
  await back(page);
  await press(page, 'Refresh');
  await expect(page.locator('#vq22-board-panel')).toContainText('Host reached.');
  await expect(page.locator('#vq35-board-status')).toHaveText('Connected to host');
  await expectAccessible(page);
  page.on('dialog', question => void question.accept());
  // Leaving has to wait for the sync that is held, and the panel says so. Done closes the panel
  // during that wait, so the device finishes leaving with nothing open.
  await pressDuringSync(page, 'Leave this board', async () => {
    await expect(page.locator('#vq22-board-message')).toHaveText('Connecting to host…');
    await press(page, 'Done');
  });
  await expect(chip(page)).toHaveText('Local mode · saved on this device');
  // Nothing opens over what somebody does by now.
  await expect(page.getByRole('dialog')).toHaveCount(0);
  expect(errors).toEqual([]);
});

const playersOf = async (league: League) =>
  (await league.ask<{ players: RemotePlayer[] }>('GET', 'sync/players')).players;

/** On the page of the only player. */
async function rename(page: Page, name: string): Promise<void> {
  await press(page, 'Manage Player');
  await page.getByRole('textbox', { name: 'Player Name', exact: true }).fill(name);
  await press(page, 'Save Player');
}

/**
 * Ends on the page of Ann, the single player in the roster, which is where `rename` must begin.
 */
async function asHostOfAnn(page: Page, league: League): Promise<void> {
  await asHost(page, league, withRoster('Ann'));
  await page.locator('[data-nav="players"]').click();
  await page.locator('[data-p2-player-profile]').click();
}

test('a player who is changed on two tablets is told of, and can be changed again', async ({ page, league }) => {
  await asHostOfAnn(page, league);
  const [{ organizationPlayerId, profile }] = (await playersOf(league)) as [RemotePlayer];
  // The new player stands at revision 1, so this change is accepted and moves her on. The page
  // still holds her as she was, and its next change rests on an outdated revision.
  const other = { displayName: 'Ann', profile: { ...profile, countryFrom: 'IE' }, expectedRevision: 1 };
  await league.ask('PATCH', `sync/players/${organizationPlayerId}`, other);

  await rename(page, 'Annie');
  await expect(page.locator('#toast')).toHaveText('Ann was changed on another device. Look at it again.');
  await expect(page.getByRole('heading', { name: 'Ann', exact: true })).toBeVisible();
  await expect(chip(page)).toHaveText('● Host connected');
  await rename(page, 'Anna');
  const inLeague = () => playersOf(league);
  // The country set by the other tablet is still there beside the new name, so the second change
  // was built on the player as the league had her and did not overwrite her with an older profile.
  await expect.poll(inLeague).toMatchObject([{ displayName: 'Anna', profile: { countryFrom: 'IE' } }]);
});

test('of two names the last holds, though the network has kept the first one back', async ({ page, league }) => {
  await asHostOfAnn(page, league);
  const held: Route[] = [];
  // The first request that fits is kept and never answered for now; later ones pass. What reaches
  // the league next is therefore the page's own repeat.
  await page.route('**/sync/players/*', route => (held.length ? route.continue() : void held.push(route)));
  await rename(page, 'Annie');
  const nameInLeague = async () => (await playersOf(league))[0]!.displayName;
  // Unheard, it goes again beside the first.
  await expect.poll(nameInLeague).toBe('Annie');
  await rename(page, 'Anna');
  await expect.poll(nameInLeague).toBe('Anna');
  // The held request is let out at last, after both names have been saved. It carries a revision
  // that is no longer current, so the service answers 409 and Anna stays.
  expect((await held[0]!.fetch()).status()).toBe(409);
  expect(await nameInLeague()).toBe('Anna');
});

test('a player who is added while the device syncs is here after another “Sync now”', async ({ page, league }) => {
  await asHost(page, league);
  const reading = new Promise<Route>(resolve => void page.route('**/sync/players', resolve, { times: 1 }));
  await sync(page, 'openPanel');
  await press(page, 'Sync now');
  const held = await reading;
  // The answer is taken from the service now, before Cy exists, but is given to the page later.
  // The sync under way will therefore finish with a roster that lacks Cy.
  const response = await held.fetch();
  await league.ask('PUT', `sync/players/${crypto.randomUUID()}`, { displayName: 'Cy' });
  // Counting starts after the held read was sent, so that one is not included.
  let reads = 0;
  page.on('request', request => {
    if (request.url().endsWith('/sync/players')) reads += 1;
  });
  for (let taps = 0; taps < 3; taps += 1) {
    await sync(page, 'openPanel');
    await press(page, 'Sync now');
  }
  // The stale answer ends the first sync. Cy can be on the device just through another read, which
  // the taps have asked for.
  await held.fulfill({ response });
  const names = async () => (await stored<StateDocument>(page)).players.map(player => player.displayName);
  await expect.poll(names).toContain('Cy');
  // Impatient taps make no queue of syncs.
  await sync(page, 'syncNow');
  // One read answers for the three taps and the last call together.
  expect(reads).toBe(1);
});

test('a roster refresh that can neither finish nor be taken back asks which roster stays', async ({ page, league }) => {
  await asHost(page, league, withRoster('Ann'));
  await league.ask('PUT', `sync/players/${crypto.randomUUID()}`, { displayName: 'Cy' });
  // Writing the state document works once, and from then on each write throws. The refreshed
  // roster is saved, but neither the steps after it nor a return to the old roster can be written.
  // `mendStorage` puts the original method back.
  await page.evaluate(key => {
    const { setItem } = Storage.prototype;
    let broken = false;
    Object.assign(window, { mendStorage: () => Object.assign(Storage.prototype, { setItem }) });
    Storage.prototype.setItem = function (name, text) {
      if (broken) throw new Error('The storage is gone.');
      setItem.call(this, name, text);
      broken = name === key;
    };
  }, KEY);
  await sync(page, 'openPanel');
  await press(page, 'Refresh players only');
  // The previous roster has Ann; the refreshed one has Ann and Cy.
  await expect(page.locator('#vq-roster-recovery-panel')).toContainText('Previous: 1 players. Refreshed: 2 players.');
  await expectAccessible(page);
  await press(page, 'Close — keep paused', 'Close');
  // The storage is mended before a roster is chosen, since the choice itself has to be written.
  await page.evaluate(() => (window as never as { mendStorage(): void }).mendStorage());
  await press(page, 'Roster recovery — sync paused', 'Use refreshed roster');
  await expect(chip(page)).toHaveText('● Host connected');
  expect((await stored<StateDocument>(page)).players.map(player => player.displayName)).toEqual(['Ann', 'Cy']);
});

test('a damaged side document is left untouched, behind the recovery screen', async ({ page }) => {
  // This is valid JSON but a list and not an object, so parsing it is not enough to notice the
  // damage.
  await open(page, { [SIDE_KEY]: '[1]' });
  await expect(page.locator('#vq-storage-recovery')).toBeVisible();
  // The sync object is missing, so nothing was started that could write over the entry, and the
  // text is as it was.
  expect(await page.evaluate(key => ['VqM22Sync' in window, localStorage.getItem(key)], SIDE_KEY)).toEqual([
    false,
    '[1]',
  ]);
});

test('a compressed side document is there before it has been unpacked, and is left alone when damaged', async ({
  page,
}) => {
  await open(page);
  // A million equal characters make a large document that packs well. The second read calls the
  // method of the prototype, to get the text as it lies in the storage with its packed header.
  const form = await page.evaluate(key => {
    localStorage.setItem(key, JSON.stringify({ schema: 2, note: 'n'.repeat(1_000_000) }));
    return Storage.prototype.getItem.call(localStorage, key)!;
  }, SIDE_KEY);
  expect(form.slice(0, 8)).toBe('VqPACK2\n');
  await page.reload();
  await expect(chip(page)).toHaveText('Local mode · saved on this device');

  // Without a first frame nothing but the question unpacks it.
  await page.addInitScript(() => Object.assign(window, { requestAnimationFrame: () => 0 }));
  // Callbacks for a frame are never run after this, here and on the later reloads too, since the
  // init script stays with the page.
  await page.reload();
  // Asking for the side document has to unpack it there and then, and the full length shows that
  // nothing was cut.
  expect(((await sync(page, 'loadSide')) as { note: string }).note).toHaveLength(1_000_000);

  // The question of a device without a role comes at once, under whatever a link opens.
  await page.evaluate(() => localStorage.removeItem('vq.device-role'));
  await page.reload();
  await expect(page.locator('#vq-role-panel')).toBeVisible();

  // One character is missing at the end while the header is whole. The text still looks packed,
  // and the damage shows when it is unpacked.
  const damaged = form.slice(0, -1);
  await page.evaluate(([key, text]) => localStorage.setItem(key!, text!), [SIDE_KEY, damaged]);
  await page.reload();
  await expect(page.locator('#vq-storage-recovery')).toBeVisible();
  expect(
    await page.evaluate(key => ['VqM22Sync' in window, Storage.prototype.getItem.call(localStorage, key)], SIDE_KEY),
  ).toEqual([false, damaged]);
});
