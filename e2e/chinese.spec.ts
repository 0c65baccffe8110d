/*
 * Walks the app in Chinese and checks that its screens are translated, that nothing is cut off or
 * covered, and that names and stored data stay as they were. The helpers work inside the page: one
 * group sets the app's state through its host object and renders it, the other reads back texts
 * and boxes. The tests choose a language, bring up a screen and compare those readings with an
 * empty list or with a reading taken earlier. Most of them therefore depend on order, since the
 * earlier reading has to be taken before the language changes.
 */
import { expect, type Page } from '@playwright/test';
import { takeFaults, test } from './support/collector';
import {
  chooseLanguage,
  enter,
  expectAccessible,
  press,
  start501,
  stored,
  tapAtOnce,
  watchErrors,
} from './support/hands';
import { englishWords } from './support/untranslated';

declare const VqLocalization: typeof import('../src/i18n').VqLocalization;
declare const __VqM16BHost: {
  state: {
    players: Record<'id' | 'displayName' | 'realName', string>[];
    leagues: { name: string }[];
    ui: { page: string };
  };
  renderApp(): void;
};

/**
 * The order counts: giveAwkwardNames gives the first two to players and the third to a league.
 */
const NAMES = ['Darts', 'Ready', 'Season Legs'];

/**
 * Goes to a route without touching the navigation, so a page can be shown whatever its menu looks
 * like in the current language.
 */
const show = (page: Page, route: string) =>
  page.evaluate(name => {
    __VqM16BHost.state.ui.page = name;
    __VqM16BHost.renderApp();
  }, route);

/** Players and a league whose names all have rows. */
const giveAwkwardNames = (page: Page) =>
  page.evaluate(([first, second, league]) => {
    const { state } = __VqM16BHost;
    // Leaves exactly two players. Each is spread from the player at the same place, so the id and
    // other fields survive and only the names change. The document must already hold two players
    // and a league.
    state.players = [first!, second!].map((name, place) => ({
      ...state.players[place]!,
      displayName: name,
      realName: name,
    }));
    state.leagues[0]!.name = league!;
    __VqM16BHost.renderApp();
  }, NAMES);

/** Every text, label and entry of the page, as it stands. */
const shown = (page: Page) =>
  page.evaluate(() =>
    [...document.body.querySelectorAll(':not(script, style, svg *)')].flatMap(element => [
      ...[...element.childNodes].flatMap(node => (node instanceof Text ? [node.data] : [])),
      ...['placeholder', 'title', 'aria-label', 'alt'].flatMap(name => element.getAttribute(name) ?? []),
      ...(element.matches('input:not([type]), [type="text"]') ? [(element as HTMLInputElement).value] : []),
    ]),
  );

/**
 * Returns the offending texts themselves, not a count, so that a failed comparison with an empty
 * list prints them.
 */
const english = async (page: Page) => (await shown(page)).filter(text => englishWords(text, NAMES).length);

/** What a box cuts off without saying so, or what makes the page scroll sideways. */
const clipped = (page: Page) =>
  page.evaluate(() => [
    ...(document.documentElement.scrollWidth > innerWidth ? ['the page'] : []),
    ...[...document.querySelectorAll('button, h1, h2, h3, .badge')]
      .filter(box => box.checkVisibility() && box.scrollWidth > box.clientWidth + 1 && box.clientWidth > 1)
      .map(box => box.textContent.trim()),
  ]);

/** The buttons of a page's head that lie under another. */
const covered = (page: Page) =>
  page.locator('.page-title button:visible').evaluateAll(buttons =>
    buttons
      .filter((button, place) => {
        // A button is compared with those after it, so an overlapping pair is reported once, by
        // its earlier button. The comparisons are strict: one button ending at 100 and another
        // starting at 100 do not overlap.
        const own = button.getBoundingClientRect();
        return buttons
          .slice(place + 1)
          .map(other => other.getBoundingClientRect())
          .some(
            other =>
              other.left < own.right && other.right > own.left && other.top < own.bottom && other.bottom > own.top,
          );
      })
      .map(button => button.textContent.trim()),
  );

test('the choice translates the page in place, comes back exactly, and survives a restart', async ({ page }) => {
  const errors = watchErrors(page);
  await page.goto('/');
  await press(page, 'More', /^Settings/);
  // Both readings are taken before the first switch. They are what the page and the stored
  // document must equal after the way to Chinese and back.
  const [before, document] = [await shown(page), await stored(page)];
  // Holds the node itself, not a locator that would find a new heading after a redraw. The same
  // node must later show Chinese and still be connected.
  const heading = await page.locator('#main h1').elementHandle();
  // The load resolves to the font faces it used, so an empty list means that no VqCJK face serves
  // these characters. Inside this test the name document is the stored data, hence
  // window.document.
  const drawn = (characters: string) =>
    page.evaluate(async text => (await window.document.fonts.load('1em VqCJK', text)).length > 0, characters);
  expect(await drawn('中文＋'), 'on a device without Chinese').toBe(true);

  await press(page, '中文');
  expect(await heading!.textContent()).toContain('设置');
  await expect(page.locator('html')).toHaveAttribute('lang', 'zh-CN');
  await expect(page.locator('[data-vq-language-choice][aria-pressed="true"]')).toHaveText('中文');
  await expectAccessible(page);
  await press(page, 'English');
  expect(await shown(page)).toEqual(before);
  expect(await heading!.evaluate(node => node.isConnected)).toBe(true);
  // Choosing a language must leave no trace in the stored document.
  expect(await stored(page)).toEqual(document);

  await press(page, 'OPEN MASTER ADMIN');
  await page.getByLabel('Chinese interface').check();
  await expect(page.locator('.vq-language-switch small')).toHaveText('简体中文');
  await expect(page.getByLabel('中文界面')).toBeChecked();
  expect(await drawn('镖')).toBe(true);

  // Read in the very task that draws the first screen.
  await page.addInitScript(() => {
    // Observer callbacks run as microtasks, before the browser paints. A heading that was drawn in
    // English and translated in a later task would be caught here as English.
    new MutationObserver((_, observer) => {
      const first = window.document.querySelector('#main h1');
      if (!first) return;
      // Stops at the first heading, so a later redraw cannot overwrite what was read.
      observer.disconnect();
      window.document.body.dataset.first = first.textContent;
    }).observe(window.document, { childList: true, subtree: true });
  });
  // The init script takes effect with the next navigation, so it had to be added before this
  // reload.
  await page.reload();
  await expect(page.locator('body')).toHaveAttribute('data-first', /设置/);
  await expect(page.locator('#vq-language-settings')).toBeVisible();
  expect(errors).toEqual([]);
});

test('labels that are rewritten, exempt texts and questions follow the language', async ({ page }) => {
  await page.goto('/');
  await chooseLanguage(page, 'zh-CN');
  const seen = await page.evaluate(async () => {
    const box = document.body.appendChild(document.createElement('div'));
    box.innerHTML = '<p title="Save">Save</p><i></i><pre>Save</pre><b data-vq-no-translate title="Save">Save</b>';
    const [text, label] = [box.firstChild!.firstChild as Text, box.children[1]!];
    // The count of 9 exceeds the length of the texts replaced. replaceData cuts it down to what is
    // there, so the whole text is exchanged while the Text node stays the same.
    const steps = [
      () => VqLocalization.setText(label, 'Undo'),
      () => text.replaceData(0, 9, 'Close'),
      () => box.firstElementChild!.setAttribute('title', 'Edit'),
      () => VqLocalization.setLanguage('system'),
      () => text.replaceData(0, 9, 'Cancel'),
      () => VqLocalization.setLanguage('zh-CN'),
    ];
    const states: string[] = [];
    for (const step of steps) {
      step();
      // Gives way to microtasks, among them mutation observers that the step has set off, before
      // the state is read.
      await Promise.resolve();
      // One string holds the titles of the children first and then the text of the box. The first
      // state reads 保存 and Save for the titles of p and b, then 保存, 撤销, Save and Save for the four
      // texts.
      states.push([...box.children].map(child => child.getAttribute('title') ?? '').join('') + box.textContent);
    }
    return states;
  });
  // The pre and the exempt b keep Save throughout, the title of b included. A title set directly
  // stays Edit, and the next switch puts Save back.
  expect(seen).toEqual([
    '保存Save保存撤销SaveSave',
    '保存Save关闭撤销SaveSave',
    'EditSave关闭撤销SaveSave',
    'SaveSaveCloseUndoSaveSave',
    'SaveSaveCancelUndoSaveSave',
    '保存Save取消撤销SaveSave',
  ]);

  await show(page, 'settings');
  await tapAtOnce(page, '[aria-label$="未收藏"]');
  await expect(page.locator('[aria-label$="已收藏"]')).toHaveCount(1);
  await chooseLanguage(page, 'en');
  await expect(page.locator('[aria-label$="favourite on"]')).toHaveCount(1);

  await chooseLanguage(page, 'zh-CN');
  const questions: string[] = [];
  // With a listener attached, Playwright leaves the dialog to it, and the page would hang without
  // the dismissal. push returns the new length, which is at least 1, so the dismissal follows.
  page.on('dialog', question => void (questions.push(question.message()) && question.dismiss()));
  await press(page, '重置演示数据');
  expect(questions).toEqual(['重置为演示玩家并移除所有游戏？']);
});

test.describe('on a Chinese device', () => {
  test.use({ locale: 'zh-TW' });

  test('the device is followed until a language is chosen', async ({ page }) => {
    await page.goto('/');
    const told = await page.evaluate(() => {
      const languages: string[] = [];
      const report = (language: string) =>
        dispatchEvent(new CustomEvent('vq:language-system', { detail: { language } }));
      document.addEventListener('vqlanguagechange', event => languages.push((event as CustomEvent).detail.language));
      localStorage.setItem('vq.ui.language', 'zh');
      languages.push(VqLocalization.preference());
      // The reports give en, zh-CN, en, zh-CN and en in turn. Case and the underscore make no
      // difference, but zhuang is not taken for Chinese merely because it begins with zh.
      for (const language of ['en-GB', 'zh_HK', 'zhuang', 'ZH', 'de']) report(language);
      // This event carries no language, so the device's own zh-TW is read again and gives zh-CN.
      dispatchEvent(new Event('languagechange'));
      VqLocalization.setLanguage('system');
      report('zh');
      return [...languages, VqLocalization.preference()];
    });
    expect(told).toEqual(['system', 'en', 'zh-CN', 'en', 'zh-CN', 'en', 'zh-CN', 'en', 'en']);
  });
});

test('every page is Chinese and whole, and names stay', { tag: '@sizes' }, async ({ page }) => {
  await page.goto('/');
  await chooseLanguage(page, 'zh-CN');
  await giveAwkwardNames(page);
  const pages = ['home', 'current', 'games', 'new-night', 'leagues', 'tournaments', 'new-tournament', 'players'];
  for (const route of [...pages, 'achievements', 'stats', 'history', 'records', 'more', 'settings']) {
    await show(page, route);
    // A soft expectation records the failure and goes on, so one run reports on all the routes.
    // The route is the message, since the three lists do not tell where they came from.
    expect.soft([await english(page), await clipped(page), await covered(page)], route).toEqual([[], [], []]);
  }
  await show(page, 'leagues');
  await expect(page.locator('#main')).toContainText('Season Legs');
  await show(page, 'players');
  await page.getByRole('button', { name: '打开 Ready 的资料' }).click();
  await expect(page.locator('#main')).toContainText('Ready');
  expect(await english(page)).toEqual([]);
});

test('the same play stores the same in both languages, under the same names', async ({ browser }) => {
  const documents = [];
  for (const language of ['en', 'zh-CN']) {
    // A page made by the browser gets a context of its own, so the second language does not start
    // with the first one's storage.
    const page = await browser.newPage();
    // With the clock fixed, times written into the two documents can be equal.
    await page.clock.setFixedTime('2026-03-04T20:00:00');
    await page.goto('/');
    await giveAwkwardNames(page);
    await start501(page);
    await enter(page, 180, 45);
    await chooseLanguage(page, language);
    for (const total of ['180', '45', '141']) {
      // Turns a total into key presses: 141 becomes the keys 1, 4 and 1, followed by the submit
      // key.
      await tapAtOnce(page, ...[...total].map(digit => `[data-v25-key="${digit}"]`), '[data-v25-submit]');
    }
    if (language === 'zh-CN') {
      // Ready has scored 45 twice, and 501 − 90 leaves 411. Darts has scored 180, 180 and 141,
      // which is exactly 501, so the next press answers how many darts the checkout took.
      await expect(page.getByLabel('Ready 剩余分数 411')).toBeVisible();
      await expect(page.locator('.m1-player-name')).toContainText(['Darts', 'Ready']);
      expect(await english(page)).toEqual([]);
    }
    await press(page, language === 'en' ? '3 darts' : '3 镖');
    // Takes the seven-character end off ids of this shape, so that _abcd1234_x7y8z9q is compared
    // as _abcd1234. The rest of the document must match to the letter.
    documents.push(JSON.stringify(await stored(page)).replace(/(_[a-z0-9]{8})_[a-z0-9]{7}/g, '$1'));
    await page.close();
  }
  expect(documents[1]).toEqual(documents[0]);
});

test('the collector names a text that has no row', async ({ page }) => {
  await page.goto('/');
  await page.evaluate(() => document.body.append('Sign in to juggle'));
  // The text reaches the collector some time after it was added, hence the poll. The expected
  // message shows a partial translation: 登录 stands for the first words, and the remainder is still
  // English.
  await expect
    .poll(takeFaults)
    .toEqual([expect.stringMatching(/^"Sign in to juggle" .* needs a row: 登录 to juggle$/)]);
});
