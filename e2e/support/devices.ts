/** `test` with several devices at a venue, each a fresh browser that reaches the service by plain HTTP. */
import { expect, type Locator, type Page } from '@playwright/test';
import jsQR from 'jsqr';
import { SIZES, VENUE_ADDRESS } from '../../playwright.config';
import type { StateDocument } from '../../src/data/records';
import { press } from './hands';
import { test as withLeague } from './league';

/** On a busy machine a page alone has taken more than ten seconds to open. */
const PATIENCE = 60_000;

export interface Devices {
  /** `own` is what the device holds from before. */
  open(size: keyof typeof SIZES, own?: StateDocument, address?: string): Promise<Page>;
  /** Signed in, with a clock that a walk can put forward. */
  host(own: StateDocument): Promise<Page>;
}

export const test = withLeague.extend<{ devices: Devices }>({
  devices: async ({ browser, league }, use) => {
    const [pages, said]: [Page[], string[]] = [[], []];
    const open: Devices['open'] = async (size, own, address = VENUE_ADDRESS) => {
      const page = await (await browser.newContext({ viewport: SIZES[size] })).newPage();
      pages.push(page);
      page.setDefaultTimeout(PATIENCE);
      page.on('pageerror', error => said.push(error.message));
      // The browser itself reports every refusal and every lost answer.
      page.on('console', message => /^Failed to load resource/.test(message.text()) || said.push(message.text()));
      await page.clock.install();
      await page.addInitScript(text => {
        if (text && !localStorage.length) localStorage.setItem('wenloAndDarts.v1', text);
      }, own && JSON.stringify(own));
      await page.goto(address);
      expect(await page.evaluate(() => isSecureContext)).toBe(false);
      return page;
    };
    await use({
      open,
      async host(own) {
        const page = await open('landscape', own);
        await press(page, /^Run a league night/);
        await page.getByLabel('Email').fill(league.email);
        await page.getByLabel('Password').fill(league.password);
        await press(page, 'Sign In');
        await expect(page.locator('#vq-m2-status')).toHaveText('● Host connected');
        return page;
      },
    });
    for (const page of pages) await page.context().close();
    expect(said).toEqual([]);
  },
});

/** What a camera would read from a drawn code, which must be `size` wide. */
export async function scan(canvas: Locator, size: number): Promise<string> {
  const { width, height, pixels } = await canvas.evaluate((drawn: HTMLCanvasElement) => {
    const { data } = drawn.getContext('2d')!.getImageData(0, 0, drawn.width, drawn.height);
    return {
      width: drawn.width,
      height: drawn.height,
      pixels: btoa(Array.from(data, byte => String.fromCharCode(byte)).join('')),
    };
  });
  expect([width, height]).toEqual([size, size]);
  const bytes = new Uint8ClampedArray(Buffer.from(pixels, 'base64'));
  return jsQR(bytes, width, height, { inversionAttempts: 'dontInvert' })?.data ?? '';
}

/** The service gets the first request to a route, but its answer is lost. Answers the bodies of all that are sent. */
export async function loseFirstAnswer(page: Page, route: string): Promise<object[]> {
  const bodies: object[] = [];
  await page.route(`**/registration/${route}`, async call => {
    if (bodies.push(call.request().postDataJSON()) > 1) return call.continue();
    await call.fetch({ url: call.request().url().replace(new URL(VENUE_ADDRESS).hostname, 'localhost') });
    await call.abort();
  });
  return bodies;
}

/** Puts the device's clock forward until the text has come, so that no walk sits out a poll. */
export const expectSoon = (page: Page, where: Locator, text: string | RegExp, ...others: Page[]) =>
  expect(async () => {
    for (const device of [...others, page]) await device.clock.fastForward(5000);
    await expect(where).toContainText(text, { timeout: 400 });
  }).toPass({ intervals: [0], timeout: PATIENCE });
