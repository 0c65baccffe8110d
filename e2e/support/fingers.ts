/** Real touches, for what a click does not try: several fingers at once, and two taps in one place. */
import type { Locator, Page } from '@playwright/test';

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

/** A finger taps twice, 130 ms apart however busy the machine is, and not on quite the same spot. */
export async function doubleTap(page: Page, control: Locator): Promise<void> {
  const screen = await page.context().newCDPSession(page);
  // In the middle, where no row that sticks to an edge covers it.
  await control.evaluate(element => element.scrollIntoView({ block: 'center', behavior: 'instant' }));
  const { x, y, width, height } = (await control.boundingBox())!;
  const begun = Date.now() / 1000;
  for (const [after, slip] of [
    [0, 0],
    [0.13, 3],
  ] as const) {
    const point = { x: x + width / 2 + slip, y: y + height / 2 + slip };
    await screen.send('Input.dispatchTouchEvent', {
      type: 'touchStart',
      touchPoints: [point],
      timestamp: begun + after,
    });
    await screen.send('Input.dispatchTouchEvent', {
      type: 'touchEnd',
      touchPoints: [],
      timestamp: begun + after + 0.06,
    });
  }
  await screen.detach();
}
