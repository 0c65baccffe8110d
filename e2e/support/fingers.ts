/** Real touches: every `click` of a walk is one. And several fingers at once, and two taps in one place. */
import { type ElementHandle, expect, type Locator, type Page } from '@playwright/test';

type Click = Parameters<Locator['click']>[0];
type Tick = Parameters<Locator['check']>[0];

/** A tap that comes so soon after what the last one has brought, and so near, is taken for the second of a double tap. */
const SOON = 550;
const NEAR = 60;
const lastTaps = new WeakMap<Page, { x: number; y: number; seen: Promise<number> }>();

/** When the page, which may be slow, stands still, or be left, has painted what a tap has brought. */
const painted = (page: Page): Promise<number> =>
  Promise.race([
    page.evaluate(() => new Promise(done => requestAnimationFrame(() => setTimeout(done)))),
    page.waitForTimeout(2000),
  ]).then(Date.now, Date.now);

/** The middle of a control. What has to be scrolled to may come to lie anywhere. */
async function placeOf(control: Locator, timeout?: number): Promise<{ x: number; y: number }> {
  try {
    return await control.evaluate(
      element => {
        const { left, top, width, height } = element.getBoundingClientRect();
        const x = left + width / 2;
        const shows = (y: number) => element.contains(document.elementFromPoint(x, y));
        const isWhole = [top + 1, top + height / 2, top + height - 1].every(shows);
        return isWhole ? { x, y: top + height / 2 } : { x: NaN, y: NaN };
      },
      undefined,
      { timeout },
    );
  } catch (error) {
    // The page has started anew just then: a person looks again.
    if (/context was destroyed/.test(String(error))) return placeOf(control, timeout);
    throw error;
  }
}

/** A person sees what has come under the finger before it taps again. */
async function tapSeeing(control: Locator, tap: () => Promise<void>, timeout?: number): Promise<void> {
  const page = control.page();
  const { x, y } = await placeOf(control, timeout);
  const last = lastTaps.get(page);
  const isFar = last && Math.hypot(x - last.x, y - last.y) >= NEAR;
  const rest = last && !isFar ? (await last.seen) + SOON - Date.now() : 0;
  if (rest > 0) await page.waitForTimeout(rest);
  await tap();
  lastTaps.set(page, { x, y, seen: painted(page) });
}

/** Also of a tick box that is on the page no more. */
export const isTicked = (box: ElementHandle): Promise<boolean> =>
  box.evaluate(element => (element as HTMLInputElement).checked);

/** Makes every locator's `click`, `check` and `uncheck` a touch. Whoever means a mouse names its button. */
export function giveFingers(page: Page): void {
  const locators = Object.getPrototypeOf(page.locator('html')) as Locator;
  const { click } = locators;
  async function touch(this: Locator, options: Click = {}) {
    if (options.button) await click.call(this, options);
    else await tapSeeing(this, () => this.tap(options), options.timeout);
  }
  const tick = (wanted: boolean) =>
    async function (this: Locator, options?: Tick) {
      const box = (await this.elementHandle())!;
      if ((await isTicked(box)) === wanted) return;
      // The page may be drawn anew before the tap, and afterwards the box be called or stand for something else.
      const changed = this.page().evaluate(
        () =>
          new Promise<boolean>(heard => {
            const tell = ({ target }: Event) => {
              const { type, checked } = target as HTMLInputElement;
              // A text that was typed before changes as its field is left.
              if (type === 'checkbox' || type === 'radio') heard(checked);
            };
            document.addEventListener('change', tell, { capture: true });
          }),
      );
      await this.click(options);
      expect(await Promise.race([changed, this.page().waitForTimeout(15_000)])).toBe(wanted);
    };
  Object.assign(locators, { click: touch, check: tick(true), uncheck: tick(false) });
}

interface Finger {
  lift(): Promise<void>;
  /** In steps, as a finger does. */
  slide(across: number, down: number): Promise<void>;
}

export async function fingersOn(page: Page): Promise<(control: Locator) => Promise<Finger>> {
  const screen = await page.context().newCDPSession(page);
  const touching = new Set<{ id: number; x: number; y: number }>();
  let id = 0;
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints = [...touching]) =>
    screen.send('Input.dispatchTouchEvent', { type, touchPoints });

  return async control => {
    const { x, y, width, height } = (await control.boundingBox())!;
    const point = { id: id++, x: x + width / 2, y: y + height / 2 };
    touching.add(point);
    await send('touchStart');
    return {
      async lift() {
        touching.delete(point);
        // The browser wants to hear which one lifts, unless it is the last.
        await send('touchEnd', touching.size ? [point] : []);
      },
      async slide(across, down) {
        for (let step = 0; step < 4; step += 1) {
          point.x += across / 4;
          point.y += down / 4;
          await send('touchMove');
        }
      },
    };
  };
}

/**
 * A finger taps twice, 130 ms apart however busy the machine is, and not on quite the same spot. `down` of the control's
 * height it comes down first, and by `slip` lower then.
 */
export async function doubleTap(page: Page, control: Locator, { down = 1 / 2, slip = 3 } = {}): Promise<void> {
  const screen = await page.context().newCDPSession(page);
  // In the middle, where no row that sticks to an edge covers it.
  await control.evaluate(element => element.scrollIntoView({ block: 'center', behavior: 'instant' }));
  await tapSeeing(control, async () => {
    const { x, y, width, height } = (await control.boundingBox())!;
    const begun = Date.now() / 1000;
    for (const [after, across, lower] of [
      [0, 0, 0],
      [0.13, 3, slip],
    ] as const) {
      const touchPoints = [{ x: x + width / 2 + across, y: y + height * down + lower }];
      await screen.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints, timestamp: begun + after });
      await screen.send('Input.dispatchTouchEvent', {
        type: 'touchEnd',
        touchPoints: [],
        timestamp: begun + after + 0.06,
      });
    }
  });
  await screen.detach();
}
