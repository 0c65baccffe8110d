/*
 * Checks what scripts see through `localStorage` against what the browser really holds. The app's
 * document may lie there packed or still wait to be saved, yet a reader must get current plain
 * text, and a write by another script must win over a waiting one. `storeWithNote` makes a
 * document of a chosen size through the page's own `localStorage`, while `asStored` goes past that
 * layer to the held text. The later walks check that other keys and sessionStorage stay untouched,
 * that a workspace sees only its own entries, and that denied storage is reported.
 */
import { expect, type Page } from '@playwright/test';
import { test } from './support/collector';
import { watchErrors } from './support/hands';

const KEY = 'wenloAndDarts.v1';
const CODE = 'ABCD2345';
/**
 * An entry of the workspace lies in the platform's storage under prefix plus key, such as
 * `vq.match-phone.ABCD2345.session`.
 */
const PREFIX = `vq.match-phone.${CODE}.`;

/**
 * Types for the casts inside `evaluate` only; nothing checks at run time that the page has these
 * members.
 */
interface Names {
  Vq: {
    Storage: { readRaw(key: string, store: Storage): string; writeRaw(text: string, key: string): void };
    App: { persist(): void };
  };
  VqMatchWorkspace: { enter(code: string): void; isPhysicalStore(store: Storage): boolean };
}

const started = (page: Page) => expect(page.locator('#main').getByRole('heading', { level: 1 })).toBeVisible();
/**
 * Calls the prototype's method directly, because `localStorage.getItem` would give the unpacked or
 * still waiting text. Despite the `!` it gives null for a missing key, which a walk below relies
 * on.
 */
const asStored = (page: Page) => page.evaluate(key => Storage.prototype.getItem.call(localStorage, key)!, KEY);

/** Stores the document with a note of this length, as another script of the page would. */
const storeWithNote = (page: Page, length: number) =>
  page.evaluate(
    ([key, characters]) => {
      const text = JSON.stringify({ ...JSON.parse(localStorage.getItem(key)!), note: 'n'.repeat(characters) });
      localStorage.setItem(key, text);
      const read = [localStorage.getItem(key), (window as unknown as Names).Vq.Storage.readRaw(key, localStorage)];
      // Compared within the page, so that only a boolean and not millions of characters travels to
      // the test.
      return read.every(other => other === text);
    },
    [KEY, length] as const,
  );

test('a document larger than the storage is plain text to every script, and is left alone when damaged', async ({
  page,
}) => {
  await page.goto('/');
  // Browsers commonly grant an origin about five million characters, so this text fits only in
  // packed form.
  expect(await storeWithNote(page, 6_000_000)).toBe(true);
  const form = await asStored(page);
  expect(form.slice(0, 8)).toBe('VqPACK2\n');
  await page.reload();
  await started(page);
  expect(await page.evaluate(key => JSON.parse(localStorage.getItem(key)!).note.length, KEY)).toBe(6_000_000);

  // One character less at the end: the packed marker still stands in front, but the content is
  // incomplete.
  const damaged = form.slice(0, -1);
  await page.evaluate(([key, text]) => localStorage.setItem(key!, text!), [KEY, damaged]);
  await page.reload();
  await expect(page.getByRole('alertdialog')).toContainText('Saved data could not be loaded.');
  // The damaged text must stay exactly as it was, neither replaced by a new document nor written
  // anew.
  expect(await asStored(page)).toBe(damaged);
});

test('what waits to be saved is read by other scripts, and never comes back over their write', async ({ page }) => {
  // Installed before the page opens, so that its timers are made on the false clock. After
  // `pauseAt` they fire only when `runFor` moves the time, and a waiting save stays waiting.
  await page.clock.install();
  await page.goto('/');
  await page.clock.pauseAt(Date.now() + 60_000);
  const storedPage = () => page.evaluate(key => JSON.parse(localStorage.getItem(key)!).ui.page, KEY);
  const goTo = (name: string) => page.locator(`[data-nav="${name}"]:visible`).first().click();
  await goTo('players');
  // The held text still says home while a read through `localStorage` already says players.
  expect(JSON.parse(await asStored(page)).ui.page).toBe('home');
  expect(await storedPage()).toBe('players');

  // Taken after that read and expected to say players, so the read must have put the waiting
  // document into the store. Going home then leaves a new one waiting, which must not replace this
  // text when five seconds have run.
  const text = await asStored(page);
  await goTo('home');
  await page.evaluate(([key, document]) => localStorage.setItem(key!, document!), [KEY, text]);
  await page.clock.runFor(5000);
  expect(await storedPage()).toBe('players');

  await goTo('leagues');
  // A write to a different key, even one that ends in the same name, must not drop the document
  // that waits under the plain key.
  await page.evaluate(key => localStorage.setItem(key, '{}'), PREFIX + KEY);
  expect(await storedPage()).toBe('leagues');

  for (const [name, remove] of [
    ['home', 'removeItem'],
    ['players', 'clear'],
  ] as const) {
    await goTo(name);
    // `clear` ignores the argument that `removeItem` needs, so one call serves both. The document
    // that waits from `goTo` must not bring the key back afterwards.
    await page.evaluate(([key, remove]) => localStorage[remove](key), [KEY, remove] as const);
    await page.clock.runFor(5000);
    expect(await asStored(page), remove).toBeNull();
  }
});

test("localStorage stays the platform's, and one write is one write", async ({ page }) => {
  await page.goto('/');
  const seen = await page.evaluate(key => {
    const { Vq, VqMatchWorkspace } = window as unknown as Names;
    const { setItem } = Storage.prototype;
    const written: string[] = [];
    // Records the names that reach the prototype's method. `persist` must add the document's key
    // once, and each of the two direct writes its own: three entries in all.
    Storage.prototype.setItem = function (name, value) {
      written.push(name);
      setItem.call(this, name, value);
    };
    Vq.App.persist();
    // The text is the packed marker itself. Under a foreign key, or in sessionStorage even under
    // the document's key, it must come back unchanged and not be taken for something to unpack.
    localStorage.setItem('other', 'VqPACK2\n');
    sessionStorage.setItem(key, 'VqPACK2\n');
    return {
      own: [localStorage instanceof Storage, VqMatchWorkspace.isPhysicalStore(localStorage)],
      keys: Object.keys(localStorage).sort(),
      untouched: [localStorage.getItem('other'), sessionStorage.getItem(key)],
      written,
    };
  }, KEY);
  expect(seen).toEqual({
    own: [true, true],
    keys: ['other', 'vq.device-role', 'vq.m2.installation.v1', KEY],
    untouched: ['VqPACK2\n', 'VqPACK2\n'],
    written: [KEY, 'other', KEY],
  });
});

test("the gateway's backend is the page's localStorage", async ({ page }) => {
  await page.goto('/');
  // Compared within the page, since an object's identity is lost on the way to the test.
  expect(await page.evaluate('Vq.Storage.backend() === localStorage')).toBe(true);
});

test("in a workspace localStorage is its view, and the owner's document makes room unseen", async ({ page }) => {
  const errors = watchErrors(page);
  // The service does not know the made-up code; the question for it is left unanswered.
  await page.route('**/match-lookup', () => {});
  // Keeps a hold on the platform's storage before the page's scripts run; in a workspace the name
  // `localStorage` leads to the view instead.
  await page.addInitScript(() => Object.assign(window, { platform: localStorage }));
  await page.goto('/');
  await expect.poll(() => page.evaluate(() => localStorage.getItem('vq.m2.installation.v1'))).toBeTruthy();
  await storeWithNote(page, 5_000_000);
  // Waited for from before `enter`, which loads the page anew, so that the event cannot pass
  // unheard.
  const loaded = page.waitForEvent('load');
  await page.evaluate(code => (window as unknown as Names).VqMatchWorkspace.enter(code), CODE);
  await loaded;
  await started(page);

  const seen = await page.evaluate(
    ([key, prefix]) => {
      const { platform, VqMatchWorkspace } = window as unknown as Names & { platform: Storage };
      const told: string[] = [];
      const own = JSON.parse(localStorage.getItem(key)!);
      addEventListener('vq:match-storage-write', event => told.push((event as CustomEvent).detail.key));
      // Together with the owner's five million characters this is too much unpacked, so the
      // owner's document has to be packed to make room. The event must tell only of `session`, not
      // of that second write.
      localStorage.setItem('session', 's'.repeat(500_000));
      const landed = platform.getItem(`${prefix}session`)?.length;
      // Clears the view only: the owner's entries must still be in the platform's storage.
      localStorage.clear();
      return {
        note: own.note ?? null,
        told,
        landed,
        replaced: Reflect.defineProperty(window, 'localStorage', { value: platform }),
        physical: [localStorage, platform].map(VqMatchWorkspace.isPhysicalStore),
        left: Object.keys(platform).sort(),
        owner: [platform[key].slice(0, 7), JSON.parse(platform.getItem(key)!).note.length],
      };
    },
    [KEY, PREFIX] as const,
  );
  // Reading `platform[key]` shows the packed form, while `getItem` on the same object gives plain
  // text with the whole note. `Reflect.defineProperty` answers false where `Object.defineProperty`
  // would throw, so a refused replacement shows up as a value.
  expect(seen).toEqual({
    note: null,
    told: ['session'],
    landed: 500_000,
    replaced: false,
    physical: [false, true],
    left: ['vq.active-match-phone', 'vq.device-role', 'vq.last-scoring-device', 'vq.m2.installation.v1', KEY],
    owner: ['VqPACK2', 5_000_000],
  });
  expect(errors).toEqual([]);
});

test('a page whose browser denies its storage says so', async ({ page }) => {
  const deny = (name: string) =>
    Object.defineProperty(window, name, {
      get() {
        throw new DOMException('Access is denied for this document.', 'SecurityError');
      },
    });
  // The function is pasted into the script as source text, so it may use nothing from around it
  // but its parameter.
  await page.addInitScript(`for (const name of ['localStorage', 'indexedDB']) (${deny})(name)`);
  await page.goto('/');
  await expect(page.getByRole('alertdialog')).toContainText('This browser lets the page store nothing');
});
