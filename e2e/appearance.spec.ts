/*
 * Walks through the app in a browser to check how it looks: light and dark, accents, the brand
 * picture and a league's own logo. The tests act through the shared hands and reach for the page's
 * globals where no button would do. Results are read from computed styles, from the markup and
 * from the stored document. Each test starts on a freshly loaded page and fails if that page
 * reported an error, even when its own expectations hold.
 */
import { expect, type Page } from '@playwright/test';
import { A63_ACCENT_PRESETS } from '../src/domain/accent/accent';
import { a63Contrast } from '../src/domain/accent/colors';
import { test } from './support/collector';
import {
  answer,
  back,
  button,
  dialog,
  enter,
  expectAccessible,
  press,
  start501,
  stored,
  watchErrors,
} from './support/hands';

/**
 * Names just the part of the stored document that these tests read.
 */
interface Stored {
  leagues: { logoData?: string }[];
}

const root = (page: Page) => page.locator('html');
const toast = (page: Page) => page.locator('#toast');
const openSettings = (page: Page) => press(page, 'More', /^Settings/);
/**
 * Calls the page's own theme switch, so the theme can change without leaving the screen being
 * measured for Settings.
 */
const setTheme = (page: Page, theme: string) =>
  page.evaluate(name => (window as unknown as { VqTheme: { set(name: string): void } }).VqTheme.set(name), theme);

let errors: string[];
// The watch starts before the page loads, so errors during startup are caught too.
test.beforeEach(async ({ page }) => {
  errors = watchErrors(page);
  await page.goto('/');
});
test.afterEach(() => expect(errors).toEqual([]));

test('the theme follows the device until one is chosen, and stays out of the document', async ({ page }) => {
  await openSettings(page);
  // Kept until the last step, where the document must still equal it although two themes were
  // chosen in between.
  const document = await stored(page);
  await page.emulateMedia({ colorScheme: 'light' });
  await expect(button(page, 'Light')).toHaveAttribute('aria-pressed', 'true');
  await expect(page.locator('body')).toHaveCSS('background-color', 'rgb(244, 246, 248)');

  // The emulated device is still light here. The native host says dark, and the event makes the
  // page ask again, so dark shows that the host's answer wins over the media query.
  await page.evaluate(() => {
    Object.assign(window, { VqNative: { isSystemDark: () => true } });
    dispatchEvent(new Event('vq:theme-system'));
  });
  await expect(root(page)).toHaveAttribute('data-vq-theme', 'dark');

  // The mark alone makes a theme button.
  await button(page, 'Light').evaluate(light => light.removeAttribute('value'));
  await press(page, 'Light');
  await expect(root(page)).toHaveAttribute('data-vq-theme', 'light');

  await press(page, 'Dark');
  // An init script runs before the page's own scripts, so after the reload the host offers light
  // from the first moment. The dark that was chosen must still win.
  await page.addInitScript(() => Object.assign(window, { VqNative: { getThemePreference: () => 'light' } }));
  await page.reload();
  await expect(root(page)).toHaveAttribute('data-vq-theme', 'dark');
  expect(await stored(page)).toEqual(document);
});

test('what comes onto a light page is converted once, and dark comes back exactly', async ({ page }) => {
  // Takes five computed properties of each element as one line of text, so that a single
  // comparison at the end shows whether dark came back exactly.
  const colours = () =>
    page.locator('body, header, #main *, nav *').evaluateAll(elements =>
      elements.map(element => {
        const { color, background, borderColor, boxShadow, fill } = getComputedStyle(element);
        return [color, background, borderColor, boxShadow, fill].join(' | ');
      }),
    );
  // Home must be drawn before its colours are taken, or the lists would differ in length.
  await expect(button(page, 'Gallery')).toBeVisible();
  const dark = await colours();
  await setTheme(page, 'light');
  // The late element brings both kinds of colour: a rule nested in a layer and a media query, and
  // an inline style with `!important` and a custom property. It arrives when the page is already
  // light, so it is converted only if additions are noticed.
  await page.evaluate(() => {
    document.body.insertAdjacentHTML(
      'beforeend',
      `<style>@layer screens { @media (min-width: 1px) { #late { border: 1px solid #888 } } }</style>
       <p id="late" hidden style="color: #64c8ff !important; --swatch: #fff"></p>`,
    );
  });
  const late = page.locator('#late');
  await expect(late).toHaveCSS('border-top-color', 'rgb(203, 215, 225)');
  // Choosing light again must not convert a second time. The inline #64c8ff has become 68, 137,
  // 174 and has to stay there.
  await setTheme(page, 'light');
  await expect(late).toHaveCSS('color', 'rgb(68, 137, 174)');
  // A style written by script on a light page is converted as well: the dark #101820 shows as
  // white.
  await late.evaluate(element => element.style.setProperty('background-color', '#101820'));
  await expect(late).toHaveCSS('background-color', 'rgb(255, 255, 255)');

  // The original values return, with `!important` kept and the swatch untouched. The background
  // that was set during light comes back as the 16, 24, 32 it was given.
  await setTheme(page, 'dark');
  await expect(late).toHaveAttribute(
    'style',
    'color: rgb(100, 200, 255) !important; --swatch: #fff; background-color: rgb(16, 24, 32);',
  );
  // Polled, because the computed colours may need a moment to settle after the switch.
  await expect.poll(colours).toEqual(dark);
});

test('an evening in light is readable from Home to the result', async ({ page }) => {
  await page.emulateMedia({ colorScheme: 'light' });
  await expect(root(page)).toHaveAttribute('data-vq-theme', 'light');
  await expectAccessible(page);
  await press(page, 'SELECT A GAME', '501 X01');
  await expectAccessible(page);
  await press(page, 'EXIT SETUP');
  await expectAccessible(page);
  await press(page, 'Go to Vq Vantor Lab home');
  await start501(page);
  // The visits alternate between two players, so the first has 501 − 180 − 180 = 141 left, which
  // the next visit checks out.
  await enter(page, 180, 60, 180, 60);
  await expectAccessible(page);
  // A finishing visit opens a question about the number of darts, and the match is won only after
  // it is answered.
  await enter(page, 141);
  await answer(page, '3 darts').click();
  await expect(page.locator('.match-winner')).toContainText('won');
  await expectAccessible(page);
});

test('in light, the main button is the loudest thing on the page in every accent', async ({ page }) => {
  await page.emulateMedia({ colorScheme: 'light' });
  await expect(root(page)).toHaveAttribute('data-vq-theme', 'light');
  for (const [id, accent] of Object.entries(A63_ACCENT_PRESETS)) {
    await page.evaluate(
      palette => (window as unknown as { VqAppearance: { apply(palette: object): void } }).VqAppearance.apply(palette),
      accent,
    );
    await expect(root(page)).toHaveAttribute('data-accent-id', id);
    // A computed colour can come in several CSS notations. Painting one pixel and reading it back
    // gives plain red, green and blue bytes, which are joined into the hex form that the contrast
    // function is given.
    const [text, fill] = await button(page, 'SELECT A GAME').evaluate(main => {
      const surface = document.createElement('canvas').getContext('2d', { willReadFrequently: true })!;
      const { color, backgroundColor } = getComputedStyle(main);
      return [color, backgroundColor].map(colour => {
        surface.fillStyle = colour;
        surface.fillRect(0, 0, 1, 1);
        return `#${[...surface.getImageData(0, 0, 1, 1).data.slice(0, 3)].map(part => part.toString(16).padStart(2, '0')).join('')}`;
      });
    });
    // 4.5 is the WCAG AA contrast for normal text. The second check holds the button's fill
    // against #f4f6f8, the light page's ground, which is rgb(244, 246, 248) in the first test.
    expect(a63Contrast(text, fill), `text, ${id}`).toBeGreaterThan(4.5);
    expect(a63Contrast(fill, '#f4f6f8'), `ground, ${id}`).toBeGreaterThan(4.5);
  }
});

test('the logo has its width, and is the same picture after every visit', { tag: '@sizes' }, async ({ page }) => {
  // Keyed by viewport width, with the header's logo first and the scorer's second. A run at
  // another width finds no entry and fails, so a new size needs its row here.
  const WIDTHS: Record<number, number[]> = { 390: [164, 98], 800: [260, 142], 1280: [230, 150] };
  const widthOf = async (box: string) => Math.round((await page.locator(box).boundingBox())!.width);
  const fetched: string[] = [];
  // Listening starts before the reload, so the pictures of the first draw are counted. Data URLs
  // are left out at the end, and nothing may remain.
  page.on('request', request => request.resourceType() === 'image' && fetched.push(request.url()));
  await page.reload();
  await expect(page.locator('#brand-lockup')).toBeVisible();
  const header = await widthOf('.vq-brand-header');

  await start501(page);
  expect([header, await widthOf('.ui660-scorer-logo')]).toEqual(WIDTHS[page.viewportSize()!.width]);
  // A handle holds this very element. A redraw that made a new image would leave the handle on a
  // detached one, which does not count as visible.
  const picture = await page.locator('.ui660-scorer-logo img').elementHandle();
  await press(page, '6', '0');
  // Click and check happen in one call, with no chance for the browser to paint between them. The
  // disconnected key proves that the scorer was redrawn, and the image must be in place at that
  // same moment.
  const shownAtOnce = await button(page, 'ENTER SCORE').evaluate((key: HTMLElement, img) => {
    key.click();
    return !key.isConnected && img!.checkVisibility({ visibilityProperty: true });
  }, picture);
  expect(shownAtOnce).toBe(true);
  expect(fetched.filter(address => !address.startsWith('data:'))).toEqual([]);
});

test('a brand picture that fails gives way to the wordmark, and any other is hidden', async ({ page }) => {
  await openSettings(page);
  // The address is well formed but holds no picture, so loading it fails without touching the
  // network.
  await page.locator('#brand-lockup, #main img').evaluateAll((pictures: HTMLImageElement[]) => {
    for (const picture of pictures) picture.src = 'data:image/png;base64,AAAA';
  });
  await expect(page.locator('#app-header .ui660-emergency-fallback')).toBeVisible();
  await expect(page.locator('#main').getByText('VQ VANTOR LAB', { exact: true })).toBeVisible();
  await expect(page.locator('img:visible')).toHaveCount(0);
});

/** A picture twice as wide as high: red in the middle, blue at its ends. */
async function widePicture(page: Page) {
  // Drawn in the page for its canvas. Red covers 250 to 750 of 1000, so the middle square of 500
  // is red throughout, and any blue in the logo would mean a wrong crop.
  const digits = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 1000, height: 500 });
    const surface = canvas.getContext('2d')!;
    surface.fillStyle = '#0000ff';
    surface.fillRect(0, 0, 1000, 500);
    surface.fillStyle = '#dc323c';
    surface.fillRect(250, 0, 500, 500);
    return canvas.toDataURL().split(',')[1]!;
  });
  return { name: 'logo.png', mimeType: 'image/png', buffer: Buffer.from(digits, 'base64') };
}

test('a league gets the middle of a picture as its logo, and its colour as its accent', async ({ page }) => {
  await openSettings(page);
  await press(page, 'Change Logo');
  const [chooser, field] = [page.locator('#edit-league-logo-file'), page.locator('#edit-league-logo-data')];
  const picture = await widePicture(page);
  await chooser.setInputFiles(picture);
  await expect(dialog(page).getByRole('img')).toHaveJSProperty('naturalWidth', 256);
  // Kept as the measure for what follows: after three refused files, saving must still store this
  // picture.
  const logo = await field.inputValue();
  await expectAccessible(page);

  // Each entry spoils one property of a good picture: its type, its size by a single byte over 8
  // MB, or its content by cutting it after 20 bytes.
  const REFUSED = [
    [{ mimeType: 'application/pdf' }, 'Choose an image file.'],
    [{ buffer: Buffer.alloc(8 * 1024 * 1024 + 1) }, 'Choose an image smaller than 8 MB.'],
    [{ buffer: picture.buffer.subarray(0, 20) }, 'The logo image is not valid.'],
  ] as const;
  for (const [fault, message] of REFUSED) {
    await chooser.setInputFiles({ ...picture, ...fault });
    await expect(toast(page)).toHaveText(message);
  }
  await press(page, 'Save Logo');
  expect((await stored<Stored>(page)).leagues[0]!.logoData).toBe(logo);
  expect(logo).toMatch(/^data:image\/webp;base64,/);

  await press(page, 'Leagues', 'Open League', 'Manage', 'From League Logo');
  // The list must hold exactly one candidate. The pattern allows for small shifts from scaling and
  // lossy encoding around #dc323c: red starts with D or E, green and blue with 3 or 4.
  await expect(dialog(page).locator('.a63-logo-candidate')).toHaveText([/Candidate 1\s*#[DE].[34].[34]./]);
  await expect(answer(page, 'Use This Accent')).toBeDisabled();
  await press(page, /^Candidate 1/);
  await expect(answer(page, 'Use This Accent')).toBeEnabled();
  await expectAccessible(page);
  await press(page, 'Use This Accent');
  await expect(dialog(page)).toContainText('Logo · #');
  await expect(root(page)).toHaveAttribute('data-accent-id', 'custom');
  await press(page, 'Choose Accent', 'Teal');
  await expect(root(page)).toHaveAttribute('data-accent-id', 'teal');
  await back(page);

  await openSettings(page);
  await press(page, 'Change Logo');
  await dialog(page).getByRole('textbox').fill('http://example.com/logo.png');
  await page.keyboard.press('Enter');
  await expect(toast(page)).toHaveText('Use an HTTPS image URL.');
  // The refused address must not stay in the field that holds the logo's data.
  await expect(field).toHaveValue('');
  await press(page, 'Use Default');
  expect((await stored<Stored>(page)).leagues[0]!.logoData).toBe('');
});

test('a picture that is read after its dialog was closed lands nowhere', async ({ page }) => {
  await openSettings(page);
  await press(page, 'Change Logo');
  // The file is read only when the walk says so, and the walk learns when it has been cropped.
  const reading = await page.evaluateHandle(() => {
    // The handle keeps this object alive in the page. Choosing a file now only stores a release
    // function, which starts the real reading when the test calls it.
    const { readAsDataURL } = FileReader.prototype;
    const held = { release: () => {}, cropped: Promise.resolve() };
    FileReader.prototype.readAsDataURL = function hold(file) {
      held.release = () => readAsDataURL.call(this, file);
    };
    held.cropped = new Promise(resolve => {
      const { toDataURL } = HTMLCanvasElement.prototype;
      HTMLCanvasElement.prototype.toDataURL = function told(type) {
        // Only the crop names a type; widePicture calls this without one and so does not count.
        // The timeout lets the code that asked for the encoding go on before the promise resolves.
        if (type) setTimeout(resolve);
        return toDataURL.call(this, type);
      };
    });
    return held;
  });
  await page.locator('#edit-league-logo-file').setInputFiles(await widePicture(page));
  // The dialog is opened again before the release, so fields with the same ids exist and a late
  // picture would show up in them.
  await press(page, 'Cancel', 'Change Logo');
  await reading.evaluate(held => {
    held.release();
    return held.cropped;
  });
  await expect(page.locator('#edit-league-logo-preview')).toHaveText('No custom logo');
});
