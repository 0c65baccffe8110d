/*
 * Checks how players are found, added, changed, archived and removed, and how their photos are
 * taken in. Before each test a document with six players and two nights is put into localStorage
 * and the app is opened on its player list. The same setup counts writes of that document and can
 * make storage refuse them, which is how tests tell one save from several or from none. Some tests
 * also change the app's live state or its sync object from outside, to stand for news that arrives
 * while a dialog is open. After each test the errors gathered from the page must be an empty list.
 */
import { expect, type Page } from '@playwright/test';
import type { StateDocument } from '../../src/data/records';
import { aDocument, aMatch, aNight, aPlayer } from '../../src/testing/documents';
import { asIfTyped, test } from '../support/collector';
import {
  answer,
  back,
  button,
  dialog,
  expectAccessible,
  press,
  stored,
  tapAtOnce,
  watchErrors,
} from '../support/hands';

/**
 * The localStorage key of the document. The setup seeds it, and the replaced setItem counts and
 * refuses writes to this key alone.
 */
const KEY = 'wenloAndDarts.v1';

/**
 * What the tests put on window or read from it. The setup keeps writes and looks at full,
 * finishDecoding exists in the photo test alone, and Vq.Legacy.state gives the live document,
 * which can differ from the stored one.
 */
interface RosterWindow {
  writes: number;
  full: boolean;
  finishDecoding(): void;
  VqM22Sync: object;
  Vq: { Legacy: { state(): StateDocument } };
}
/**
 * This declaration is local to the module and exists for the type checker. It gives the functions
 * that run in the page their typed globals.
 */
declare const window: Window & RosterWindow;

const cards = (page: Page) => page.locator('[data-p2-player-profile]');
const names = (page: Page) => cards(page).locator('strong');
const card = (page: Page, id: string) => page.locator(`[data-p2-player-profile="${id}"]`);
const input = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true });
/**
 * Refusals inside a form appear as an alert in the dialog, apart from the toast, so the two are
 * looked up separately.
 */
const problem = (page: Page) => dialog(page).getByRole('alert');
const toast = (page: Page) => page.locator('#toast');
/**
 * Stored order is the order of the setup: Di is at 3, Ed at 4 and Flo at 5, and players added by a
 * test start at 6. Several tests rely on these positions.
 */
const storedPlayers = async (page: Page) => (await stored<StateDocument>(page)).players;

/** How often the document is written for what is done here. */
async function writesOf(page: Page, work: () => Promise<unknown>): Promise<number> {
  // The answer is the difference between two readings of the counter, with the document read
  // through stored before each. The work must not reload the page, because the setup script starts
  // the counter at 0 again on every load.
  await stored(page);
  const before = await page.evaluate(() => window.writes);
  await work();
  await stored(page);
  return (await page.evaluate(() => window.writes)) - before;
}

/**
 * Opens the form for one player by way of the list, so it works from any screen that shows the
 * navigation, provided the list shows that card.
 */
async function manage(page: Page, id: string): Promise<void> {
  await page.locator('[data-nav="players"]').click();
  await card(page, id).click();
  await press(page, /^Manage/);
}

let errors: string[];

// Ann and Bo have a finished game, Bo and Cy a running one; Di has none, Ed is archived and Flo a guest.
test.beforeEach(async ({ page }) => {
  // The levels, countries and birth years are set just where a test filters or sorts by them. Cy's
  // nickname serves the search with an input method.
  const document = aDocument({
    players: [
      aPlayer('a', { realName: 'Ann', manualLevel: 2, countryFrom: 'IE', yearBorn: 1980 }),
      aPlayer('b', { realName: 'Bo Dann', manualLevel: 5 }),
      aPlayer('c', { realName: 'Cy', nickname: '小明' }),
      aPlayer('d', { realName: 'Di' }),
      aPlayer('e', { realName: 'Ed', active: false }),
      aPlayer('f', { realName: 'Flo', playerType: 'guest', countryLivesIn: 'CA' }),
    ],
    nights: [
      aNight('over', [aMatch('m1', { status: 'completed', winnerId: 'a' })], { status: 'complete' }),
      aNight('running', [aMatch('m2', { playerIds: ['b', 'c'] })]),
    ],
  });
  document.ui.page = 'players';
  // Watching starts before the page is opened, so errors during loading count too.
  errors = watchErrors(page);
  await page.addInitScript(
    ([key, text]) => {
      // This script runs on every load. Without the test for an existing entry, a reload would put
      // the first document back and hide whether the app had saved anything.
      if (!localStorage.getItem(key)) localStorage.setItem(key, text);
      // The real setItem is kept before it is replaced. The seed above has been written by then,
      // so it isn't counted.
      const { setItem } = Storage.prototype;
      window.writes = 0;
      // An ordinary function is needed here: its this is the storage that was called, and is
      // handed on to the real setItem.
      Storage.prototype.setItem = function counted(name, value) {
        // The refusal comes before the count, so a write that fails leaves the number as it was.
        if (name === key && window.full) throw new DOMException('Full', 'QuotaExceededError');
        if (name === key) window.writes += 1;
        setItem.call(this, name, value);
      };
    },
    [KEY, JSON.stringify(document)] as const,
  );
  await page.goto('/');
});
// The list is filled anew for each test. One error in the page fails a test whose own checks all
// passed.
test.afterEach(() => expect(errors).toEqual([]));

test('the list and the filter sheet fit the screen', { tag: '@sizes' }, async ({ page }) => {
  const { width, height } = page.viewportSize()!;
  const [first, second] = [await cards(page).nth(0).boundingBox(), await cards(page).nth(1).boundingBox()];
  expect(first!.height).toBeGreaterThanOrEqual(76);
  // From 700 px on, the first two cards share a row and so the same upper edge; below that they
  // stand one under the other.
  expect(second!.y === first!.y).toBe(width >= 700);
  expect(await page.locator('#main').evaluate(main => main.scrollWidth - main.clientWidth)).toBe(0);
  await press(page, 'Filter');
  const sheet = (await dialog(page).boundingBox())!;
  // The sheet must touch the right edge of the screen and take its full height.
  expect([sheet.x + sheet.width, sheet.height]).toEqual([width, height]);
  // Below 700 px the sheet takes the full width. Above that it takes 48 percent up to 420 px: a
  // width of 800 gives 384, while 1000 would give 480 and is held at 420.
  expect(sheet.width).toBeCloseTo(width < 700 ? width : Math.min(420, width * 0.48));
  await expect(answer(page, 'Show Players')).toBeInViewport({ ratio: 1 });
});

test('the longest name stays readable in the warning, and inside its word of success', async ({ page }) => {
  // Forty wide letters without a space leave no place to break the line, which is the hardest case
  // for the layout.
  const name = 'W'.repeat(40);
  const addGuest = async () => {
    await press(page, '+ Add', /^Guest Player/);
    await input(page, 'Name *').fill(name);
    await press(page, 'Add Guest');
  };
  await addGuest();
  await expect(toast(page)).toContainText(name);
  expect(await toast(page).evaluate(shown => shown.scrollWidth - shown.clientWidth)).toBe(0);
  await press(page, 'All Players');
  // The second guest has the same name, so this time the list of possible duplicates appears, and
  // its text needs room beside the buttons.
  await addGuest();
  expect((await page.locator('#p2-duplicates .list-row-text').boundingBox())!.width).toBeGreaterThan(180);
});

test('search, filters, sort and density find players and outlive a restart', async ({ page }) => {
  await expectAccessible(page);
  const search = page.getByRole('searchbox');
  // The element itself is kept, not a locator, which would find a replacement as well. The check
  // further down can then tell that the list was redrawn without replacing the field or taking its
  // focus.
  const field = (await search.elementHandle())!;
  await search.pressSequentially('ann');
  // A match may lie inside a name, as in Dann, but a name that begins with the text comes first.
  // For the same reason Di stands before Bo Dann below.
  await expect(names(page)).toHaveText(['Ann', 'Bo Dann']);
  await search.fill('d');
  await expect(names(page)).toHaveText(['Di', 'Bo Dann']);
  await search.clear();
  // Ed is archived and Flo is a guest, and without further choices the list shows neither.
  await expect(names(page)).toHaveText(['Ann', 'Bo Dann', 'Cy', 'Di']);
  // The composition of an input method can't be produced with ordinary key presses, so it is sent
  // through the browser's debugging protocol. The search must follow the unfinished text and then
  // the committed character, which finds Cy by nickname.
  const keyboard = await page.context().newCDPSession(page);
  await keyboard.send('Input.imeSetComposition', { text: 'xiao', selectionStart: 4, selectionEnd: 4 });
  await expect(page.getByText('No players match “xiao”.')).toBeVisible();
  await keyboard.send('Input.insertText', { text: '小' });
  await expect(names(page)).toHaveText(['Cy']);
  await expect(page.locator('#p2-roster-count')).toHaveText('1 Player');
  expect(await field.evaluate(element => element === document.activeElement)).toBe(true);
  await search.clear();

  await press(page, 'Filter');
  // Guests are not chosen to begin with, so taking away Full Players leaves no kind of player at
  // all, and the sheet refuses that.
  await page.getByLabel('Full Players').uncheck();
  await press(page, 'Show Players');
  await expect(problem(page)).toHaveText('Select Full Players, Guests, or both.');
  await page.getByLabel('Full Players').check();
  await press(page, 'From Any country', 'Canada CA');
  // Going back closes the country list and leaves the filter sheet open, as the next press needs
  // it.
  expect(await back(page)).toBe(true);
  await press(page, 'From Any country');
  await page.getByPlaceholder('Search countries…').fill('irel');
  await press(page, 'Ireland IE');
  await expectAccessible(page);
  // Apply hands the country to the sheet, but Cancel drops the sheet's changes, so all four cards
  // are still there.
  await press(page, 'Apply', 'Cancel');
  await expect(cards(page)).toHaveCount(4);
  await press(page, 'Filter', 'From Any country', 'Ireland IE', 'Canada CA', 'Apply');
  await input(page, 'To').fill('1990');
  await press(page, 'Show Players');
  // Two countries widen the choice and the year narrows it: Ann is from Ireland and was born in
  // 1980, which is not after 1990.
  await expect(names(page)).toHaveText(['Ann']);
  // Removing the countries leaves the birth year as the one filter, which the number on the button
  // shows.
  await press(page, 'From: Ireland, Canada ×', 'Filter 1', 'Reset', 'Use compact player cards');

  await page.getByLabel('Show archived').check();
  await page.getByLabel('Sort players').selectOption('level-high');
  // A search of one space hides nobody, yet it is kept as typed and must come back after the
  // reload.
  await search.fill(' ');
  await press(page, 'Select players', 'Select Ann');
  await page.reload();
  // Bo with level 5 stands before Ann with 2, and the three without a level in the setup follow by
  // name. Filters, sort and density outlive the reload; the selection does not.
  await expect(names(page)).toHaveText(['Bo Dann', 'Ann', 'Cy', 'Di', 'Ed']);
  await expect(search).toHaveValue(' ');
  await expect(button(page, 'Use normal player cards')).toBeVisible();
  await expect(button(page, 'Select players')).toBeVisible();
  await press(page, 'Reactivate Ed');
  expect((await storedPlayers(page))[4]!.active).toBe(true);
});

test("a namesake's name without a space stays inside the dialog", async ({ page }) => {
  // The first pass stores the player. The second meets that name and ends at the warning, whose
  // width is then measured.
  for (const _ of ['the first', 'the second']) {
    await tapAtOnce(page, '[data-nav="players"]', '[data-p2-add-player]');
    await press(page, /^Full Player/);
    await input(page, 'Player Name *').fill('W'.repeat(40));
    await press(page, 'Add Player');
  }
  await expect(dialog(page)).toContainText('Possible duplicate');
  expect(await dialog(page).evaluate(box => box.scrollWidth - box.clientWidth)).toBe(0);
});

test('a player is added with details; a refusal keeps what was typed, and an equal name only warns', async ({
  page,
}) => {
  await press(page, '+ Add', /^Full Player/, 'Add Player');
  await expect(problem(page)).toHaveText('Enter a Player Name.');
  // Spaces are trimmed and case is ignored, so this meets Ed, who is archived. The stored name is
  // later expected as ed.
  await input(page, 'Player Name *').fill(' ed ');
  await page.getByText('Optional Details', { exact: true }).click();
  await press(page, 'Nickname');
  await expect(problem(page)).toHaveText('Enter a nickname before choosing it as Display As.');
  // The name looks like markup and must appear letter for letter in the toast, the heading and the
  // list.
  await input(page, 'Nickname').fill('<b>Ace');
  await press(page, 'Nickname', 'Advanced', 'Lives In Not set', 'Canada CA');
  await input(page, 'Year Born').fill('1899');
  await input(page, 'Email').fill('ed@example.org');
  await page.getByLabel('Preferred double out').selectOption('D16');
  await press(page, 'Add Player');
  await expect(dialog(page)).toContainText('Archived · 0 Matches');
  await expectAccessible(page);
  // Accepting the duplicate does not skip the other checks. The year 1899 is one below the lowest
  // allowed, so nothing is written and the form stays open with its values.
  expect(await writesOf(page, () => press(page, 'Create Anyway'))).toBe(0);
  await expect(problem(page)).toContainText('Player <b>Ace yearBorn must be null or an integer from 1900');
  await input(page, 'Year Born').fill('1977');
  expect(await writesOf(page, () => press(page, 'Create Anyway'))).toBe(1);
  await expect(toast(page)).toHaveText('<b>Ace added');
  await expect(page.getByRole('heading', { name: '<b>Ace' })).toBeVisible();
  expect((await storedPlayers(page)).slice(6)).toMatchObject([
    {
      realName: 'ed',
      displayName: '<b>Ace',
      playerType: 'full',
      countryFrom: null,
      countryLivesIn: 'CA',
      manualLevel: 4,
      yearBorn: 1977,
      email: 'ed@example.org',
      preferredDouble: 'D16',
    },
  ]);

  await press(page, 'All Players', 'Quick Add');
  // Names are split at line breaks and commas. The second gus repeats the first and ANN is already
  // there, so Gus and Hal remain.
  await input(page, 'Player names').fill('Gus\ngus, ANN\nHal');
  await press(page, 'Preview');
  await expect(dialog(page)).toContainText('Already exists as Ann');
  // Enter changes the text, which makes the preview out of date. Creating is barred until the
  // names are previewed again, and both players are then stored in one write.
  await input(page, 'Player names').press('Enter');
  await expect(button(page, 'Create 2 Players')).toBeDisabled();
  expect(await writesOf(page, () => press(page, 'Preview', 'Create 2 Players'))).toBe(1);
  await expect(names(page)).toHaveText(['<b>Ace', 'Ann', 'Bo Dann', 'Cy', 'Di', 'Gus', 'Hal']);
});

test('a guest is added and promoted; a profile is changed and leads on', async ({ page }) => {
  await card(page, 'a').click();
  await press(page, 'Career', 'All Players', '+ Add', /^Guest Player/);
  // Nothing is clicked first, so this also checks that the name field has the focus and that Enter
  // sends the form.
  await page.keyboard.type('Gus\n');
  await expect(toast(page)).toHaveText('Gus added as Guest');
  await press(page, 'Close');
  // The career section was opened for Ann and must not be open in the profile of the new guest.
  await expect(page.getByRole('heading', { name: 'Career' })).toHaveCount(0);
  await press(page, 'All Players', '+ Add', /^Guest Player/);
  await page.keyboard.type('flo\n');
  await press(page, 'View Existing', 'Promote to Full Player', 'Expert');
  await input(page, 'Year Born').fill('abc');
  await press(page, 'Promote');
  await expect(problem(page)).toContainText('Player Flo yearBorn');
  // The live document is read here, not the stored one: a refused promotion must not leave Flo
  // half changed in memory.
  expect(await page.evaluate(() => window.Vq.Legacy.state().players[5]!.playerType)).toBe('guest');
  await input(page, 'Year Born').clear();
  expect(await writesOf(page, () => press(page, 'Promote'))).toBe(1);
  await expect(toast(page)).toHaveText('Flo is now a Full Player');

  await press(page, 'Manage Player');
  // The choice to display the nickname is hidden while there is none, and can be pressed once the
  // box has text.
  await expect(button(page, 'Nickname')).toBeHidden();
  await input(page, 'Nickname').fill('Flow');
  await press(page, 'Nickname');
  await expectAccessible(page);
  expect(await writesOf(page, () => press(page, 'Save Player'))).toBe(1);
  await expect(page.getByRole('heading', { name: 'Flow' })).toBeVisible();
  await press(page, 'Manage Player');
  await input(page, 'Nickname').clear();
  // What a sync brings while the form is open is not written over.
  const synced = { realName: 'Flora', preferredDouble: 'D16' };
  // This changes the live player behind the open form. Saving must write the cleared nickname and
  // country and leave alone the fields that the user didn't touch.
  await page.evaluate(news => Object.assign(window.Vq.Legacy.state().players[5]!, news), synced);
  await press(page, 'Lives In Canada', 'Not Set / Clear', 'Save Player', 'Career');
  // With the nickname gone, the displayed name follows the real name that the sync brought. Level
  // 5 comes from the choice of Expert at the promotion.
  const flo = { id: 'f', playerType: 'full', displayName: 'Flora', manualLevel: 5, countryLivesIn: null };
  expect((await storedPlayers(page))[5]).toMatchObject({ ...flo, ...synced });
  await expect(page.getByText('Golf rounds')).toBeInViewport();
  await expectAccessible(page);

  // An opened night is left in the history state on purpose. Coming from a profile must clear it
  // and show the list for Flo.
  await page.evaluate(() =>
    Object.assign(window.Vq.Legacy.state().ui, { historyDetail: { kind: 'night', id: 'over' } }),
  );
  await press(page, 'History');
  expect((await stored<StateDocument>(page)).ui).toMatchObject({ historyPlayer: 'f', historyDetail: null });
  const shown = page.locator('#history-player');
  // The filter set by the profile lasts for that visit, so without a choice of one's own the next
  // visit shows all. A player chosen by hand stays chosen.
  for (const [chosen, kept] of [
    ['', 'all'],
    ['a', 'a'],
  ] as const) {
    if (chosen) await shown.selectOption(chosen);
    await press(page, 'More');
    await page.locator('[data-page="history"]').click();
    await expect(shown).toHaveValue(kept);
  }
});

test('whoever is added for a game throws last', async ({ page }) => {
  const order = async () => (await stored<StateDocument>(page)).ui.ui653IndividualOrder;
  await press(page, 'Home');
  await page.locator('[data-open-category="practice"]').click();
  await press(page, 'Step 4 PLAYERS');
  const quickAdd = async (name: string) => {
    await press(page, '+ Add Player');
    await input(page, 'Name').fill(name);
    await press(page, 'Add & Select');
  };
  await quickAdd(' ');
  await expect(problem(page)).toHaveText('Enter a Guest name.');
  await input(page, 'Name').fill('Gus');
  await press(page, 'Add Full Player');
  await page.keyboard.press('Enter');
  for (const name of ['ann', 'ed']) {
    await quickAdd(name);
    await press(page, 'Use Existing');
  }
  expect((await stored<StateDocument>(page)).ui.p2GameIncludeGuests).toBe(false);
  expect(await writesOf(page, () => quickAdd('Hal'))).toBe(1);
  await expect(toast(page)).toHaveText('Hal added & selected');
  const [gus, hal] = (await storedPlayers(page)).slice(6);
  // Ed was found but is archived, and he gets no place. Gus, Ann and Hal remain in the order in
  // which they were added, and neither ann nor ed made a new player.
  expect(await order()).toEqual([gus!.id, 'a', hal!.id]);
  await expect(page.locator('[name="casual-player"]:checked')).toHaveCount(3);
  await expect(page.getByRole('checkbox', { name: /Hal/ })).toHaveAttribute('data-order', '3');
});

test('only somebody whom nothing names is deleted, and that is decided at the press', async ({ page }) => {
  await manage(page, 'b');
  await press(page, 'Delete Player In an active event — archive instead');
  await expect(dialog(page)).toContainText('This player is currently being used in an active event.');
  await press(page, 'Close');
  await manage(page, 'a');
  await press(page, 'Delete Player Has game history — archive instead', 'Archive Player');
  await expect(toast(page)).toHaveText('Ann archived here; shared change queued');
  // The browser's own question must have a listener before the press, since Playwright dismisses
  // such dialogs when nobody listens.
  page.once('dialog', question => void question.accept());
  await press(page, 'Manage Player', 'Reactivate Player');
  await expect(toast(page)).toHaveText('Ann reactivated here; shared change queued');

  // Changes the participants of the running night in the live document, behind the open dialog.
  const seatDi = (ids: string[]) =>
    page.evaluate(participantIds => Object.assign(window.Vq.Legacy.state().nights[1]!, { participantIds }), ids);
  // The sync object is replaced by one with a fixed answer about shared players. Without void the
  // call would give back window itself, which is no plain result to return to the test.
  const share = (shared: boolean) =>
    page.evaluate(answer => void Object.assign(window, { VqM22Sync: { sharedPlayer: () => answer } }), shared);
  await manage(page, 'd');
  await press(page, 'Delete Player');
  // Di was free when the dialog opened and is in the running night at the press. Deletion must
  // look again at that moment and refuse.
  await seatDi(['b', 'c', 'd']);
  await press(page, 'Delete from this device');
  await expect(toast(page)).toHaveText('Player deletion blocked');
  await seatDi(['b', 'c']);
  // A player who has become shared can't be deleted here either; the press leads to archiving, and
  // the form stops offering deletion.
  await share(true);
  await press(page, 'Delete from this device');
  await expect(dialog(page)).toContainText('Archive Di?');
  await press(page, 'Cancel', 'Manage Player');
  await expect(button(page, /^Delete/)).toHaveCount(0);
  await share(false);
  await press(page, 'Cancel', 'Manage Player', 'Delete Player', 'Delete from this device');
  await expect(names(page)).toHaveText(['Ann', 'Bo Dann', 'Cy']);
});

test('a steady hold selects, and the selection leaves the league or this tablet', async ({ page }) => {
  // The page gets a clock that the test controls, so the length of a hold doesn't depend on the
  // speed of the machine.
  await page.clock.install();
  const hold = async (id: string, moved: number, mouseButton: 'left' | 'right' = 'left') => {
    await card(page, id).hover();
    const { x, y } = (await card(page, id).boundingBox())!;
    await page.mouse.move(x + 50, y + 30);
    // The clock can only be paused at a time still to come, so it jumps five seconds ahead. From
    // there until runFor no page timer moves, and the hold lasts exactly 500 ms.
    await page.clock.pauseAt((await page.evaluate(() => Date.now())) + 5000);
    await page.mouse.down({ button: mouseButton });
    await page.mouse.move(x + 50 + moved, y + 30);
    await page.clock.runFor(500);
    await page.clock.resume();
  };
  const release = async (mouseButton: 'left' | 'right' = 'left') => {
    // The pointer leaves the card before the button goes up, so no click lands on the card and
    // opens the profile.
    await page.mouse.move(0, 0);
    await page.mouse.up({ button: mouseButton });
  };
  const count = page.locator('#p248-count');
  // A drift of 11 px breaks the hold, while 10 px, used further down, is still steady. The right
  // button and a pointer that leaves the card must not select either.
  await hold('d', 11);
  await release();
  await hold('d', 0, 'right');
  await release('right');
  await card(page, 'd').dispatchEvent('pointerdown', { isPrimary: true, button: 0 });
  await card(page, 'd').dispatchEvent('pointerleave');
  await page.clock.runFor(500);
  await expect(count).toBeHidden();
  /** Where each card answers a finger in its middle. */
  const answering = () =>
    page.locator('[data-p2-player-profile]').evaluateAll(cards =>
      cards.map(one => {
        // Gives the upper edge of a card when the point in its middle belongs to that card, and
        // false when something covers it. Equal lists before and after mean that the selection bar
        // neither moved nor covered a card.
        const { x, y, width, height } = one.getBoundingClientRect();
        return one.contains(document.elementFromPoint(x + width / 2, y + height / 2)) && y;
      }),
    );
  const selecting = async () => {
    // Hovering may scroll the list, so it happens before the positions are taken; otherwise the
    // scroll would look like a shift.
    await card(page, 'd').hover();
    const before = await answering();
    await hold('d', 10);
    await page.mouse.up();
    await expect(count).toHaveText('1 selected');
    expect(await answering()).toEqual(before);
    // No click follows this hold; the next tap counts all the same.
    await hold('c', 0);
    await release();
    await press(page, 'Select Ann');
  };
  // Selecting is a matter of the screen alone and must not write the document.
  expect(await writesOf(page, selecting)).toBe(0);
  // One player in an unfinished event stops the removal for the whole selection.
  await press(page, 'Remove from this tablet');
  await expect(toast(page)).toContainText('Cy is still in an unfinished event.');
  await press(page, 'League archive / delete');
  // Cy and Ann appear in games and can only be archived, while Di is unused and is deleted. The s
  // flag lets the pattern run across line breaks. All three changes go into one write.
  await expect(dialog(page)).toContainText(/2 will be archived.*Cy, Ann.*1 unused.*: Di\./s);
  expect(await writesOf(page, () => press(page, 'Confirm removal'))).toBe(1);
  await expect(toast(page)).toHaveText('2 archived; 1 local players deleted. Shared archives wait for sync.');

  await page.getByLabel('Show archived').check();
  await page.getByRole('searchbox').fill('ed');
  // Select visible takes what the search shows, which is Ed alone.
  await press(page, 'Select players', 'Select visible', 'Remove from this tablet');
  await answer(page, 'Remove from this tablet').click();
  await page.getByRole('searchbox').clear();
  // Archived players are shown here, as Ann and Cy prove, so Ed is missing because he was removed
  // from this tablet.
  await expect(names(page)).toHaveText(['Ann', 'Bo Dann', 'Cy']);
  await expect(count).toBeHidden();

  await press(page, 'Quick Add');
  await input(page, 'Player names').fill('ed\nAnn');
  await press(page, 'Preview');
  // A removed player is recognised by name and brought back, while Ann is already there, so the
  // button counts one.
  await expect(dialog(page)).toContainText('Returns to this tablet');
  await press(page, 'Create 1 Player');
  await expect(names(page)).toHaveText(['Ann', 'Bo Dann', 'Cy', 'Ed']);
});

test('a removal that is refused half way keeps what it has done', async ({ page }) => {
  asIfTyped('Ask the host');
  await page.evaluate(() => {
    // The replaced sync object throws as soon as an archive is to be queued. Di is unused and
    // needs no queue, so the work gets past Di and stops at Ann.
    window.VqM22Sync = {
      queuePlayerStatus() {
        throw new Error('Ask the host.');
      },
    };
  });
  await press(page, 'Select players', 'Select Di', 'Select Ann', 'League archive / delete', 'Confirm removal');
  await expect(problem(page)).toContainText('0 archived, 1 deleted. Stopped at Ann: Archive could not be queued.');
  // The deletion done before the stop is kept and not rolled back.
  expect((await storedPlayers(page)).map(player => player.id)).not.toContain('d');
});

test('a player who cannot be stored waits behind the recovery screen, and is there once after it', async ({ page }) => {
  await press(page, '+ Add', /^Full Player/);
  // From here each write of the document throws as a full storage would. The form is already open,
  // so the failure falls on saving the new player.
  await page.evaluate(() => void Object.assign(window, { full: true }));
  await page.keyboard.type('Gus\n');
  await expect(button(page, /^Retry/)).toBeVisible();
  await expect(dialog(page)).toHaveCount(0);
  // No word of success may appear while the player isn't stored.
  await expect(toast(page)).toBeEmpty();
  await page.evaluate(() => void Object.assign(window, { full: false }));
  await press(page, /^Retry/);
  // The list must have exactly one entry, so the retry stored Gus and did not add him a second
  // time.
  expect((await storedPlayers(page)).slice(6)).toMatchObject([{ displayName: 'Gus' }]);
});

test('a photo is the centre of a picture, or a safe address; a late crop finds no dialog', async ({ page }) => {
  const wide = await page.evaluate(() => {
    // The picture is three squares of 300 px side by side, red, lime and red. A crop to the centre
    // square leaves nothing but lime.
    const canvas = Object.assign(document.createElement('canvas'), { width: 900, height: 300 });
    const surface = canvas.getContext('2d')!;
    for (const [third, colour] of ['red', 'lime', 'red'].entries()) {
      surface.fillStyle = colour;
      surface.fillRect(third * 300, 0, 300, 300);
    }
    return canvas.toDataURL();
  });
  const picture = Buffer.from(wide.split(',')[1]!, 'base64');
  const choose = async (buffer: Buffer, mimeType = 'image/png') => {
    // The wait for the file chooser begins before the press that opens it, and is awaited after
    // it.
    const chooser = page.waitForEvent('filechooser');
    await press(page, 'Camera / Gallery');
    await (await chooser).setFiles({ name: 'picture', mimeType, buffer });
  };
  const box = input(page, 'Paste image or HTTPS URL');
  const paste = (text: string, asFile = false) =>
    box.evaluate(
      async (element, [pasted, file]) => {
        // The clipboard is built in the page and sent as an event, so no permission is needed. The
        // same picture can be pasted as a file or as its data URL in text.
        const clipboardData = new DataTransfer();
        if (file) clipboardData.items.add(new File([await (await fetch(pasted)).blob()], 'p', { type: 'image/png' }));
        else clipboardData.setData('text/plain', pasted);
        element.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
      },
      [text, asFile] as const,
    );
  const value = page.locator('#p2-edit-photo-data');
  // Requests for the example address are answered with the picture made above, so no network is
  // used.
  await page.route('https://example.org/**', route => route.fulfill({ body: picture }));

  await manage(page, 'd');
  await choose(picture, 'application/pdf');
  await expect(toast(page)).toHaveText('Choose an image file.');
  // One byte more than 8 MB, the smallest size that must be refused.
  await choose(Buffer.alloc(8 * 1024 * 1024 + 1));
  await expect(toast(page)).toHaveText('Photo must be under 8 MB.');
  // The language is changed while the form is open: the message has to follow the language at the
  // time of the failure.
  await page.evaluate(() => Object.assign(document.documentElement, { lang: 'zh-CN' }));
  await choose(Buffer.from('no picture'));
  await expect(toast(page)).toHaveText('无法读取该照片。');
  await page.evaluate(() => Object.assign(document.documentElement, { lang: 'en' }));
  await box.click();
  await page.keyboard.type('HTTPS://Example.org/a\n');
  await paste('http://example.org/b');
  await expect(toast(page)).toHaveText('Use an HTTPS image URL or an image copied from your device.');
  // The scheme and host were typed with capitals and are kept in lower case. The refused address
  // leaves this earlier value in place.
  await expect(value).toHaveValue('https://example.org/a');
  await paste(wide, true);
  // A pasted file is turned into a JPEG, whereas a data URL pasted as text is kept exactly as it
  // is.
  await expect(value).toHaveValue(/^data:image\/jpeg/);
  await paste(wide);
  await expect(value).toHaveValue(wide);
  await choose(picture);
  await expect(toast(page)).toHaveText('Photo selected');
  await press(page, 'Save Player');
  const cropped = await page.locator('#main img.player-avatar').evaluate(async (image: HTMLImageElement) => {
    await image.decode();
    const surface = new OffscreenCanvas(256, 256).getContext('2d')!;
    surface.drawImage(image, 0, 0);
    // Two points near the left and right edges are tested for green. Red has none, so a crop that
    // reached into a red square would fail. The limit of 200 leaves room for losses in the JPEG.
    const green = [8, 247].map(x => surface.getImageData(x, 128, 1, 1).data[1]! > 200);
    return [image.src.slice(0, 15), image.naturalWidth, image.naturalHeight, ...green];
  });
  expect(cropped).toEqual(['data:image/jpeg', 256, 256, true, true]);

  await page.evaluate(() => {
    const picture = new OffscreenCanvas(9, 9).getContext('2d')!.canvas.transferToImageBitmap();
    // Decoding now waits until the test calls finishDecoding, so the form can be closed while a
    // picture is still being read.
    const createImageBitmap = () =>
      new Promise(resolve => Object.assign(window, { finishDecoding: () => resolve(picture) }));
    Object.assign(window, { createImageBitmap });
  });
  await press(page, 'Manage Player');
  await choose(picture);
  // The form that asked for the picture is gone and a second one for the same player is open. The
  // late picture must not reach it, since its photo has just been removed.
  await press(page, 'Cancel', 'Manage Player', 'Remove');
  await page.evaluate(() => window.finishDecoding());
  await press(page, 'Save Player');
  expect((await storedPlayers(page))[3]!.photoData).toBe('');
});
