/** Devices whose clocks stand and whose requests are waited for: a walk takes the same way on a slow machine. */
import type { Page } from '@playwright/test';

/** Runs in the page, before its own scripts. `atRest()` waits for every request, and for those that its answer sets off. */
function countRequests(): void {
  const send = window.fetch;
  let [open, begun] = [0, 0];
  window.fetch = async (...request) => {
    open += 1;
    begun += 1;
    try {
      const response = await send(...request);
      // Read whole here, so that nothing of it is still on its way when the page has it.
      const body = await response.text();
      return Object.assign(response, { text: async () => body, json: async () => JSON.parse(body) });
    } finally {
      open -= 1;
    }
  };
  // A page that is leaving never comes to rest.
  addEventListener('beforeunload', () => (open += 1));
  const nextTask = () =>
    new Promise(resolve => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = resolve;
      port2.postMessage(null);
    });
  async function atRest(): Promise<void> {
    for (let seen = -1; open || seen < begun; await nextTask()) seen = begun;
  }
  Object.assign(window, { atRest });
}

async function atRest(page: Page): Promise<void> {
  try {
    await page.evaluate('atRest()');
  } catch (error) {
    if (!/context was destroyed/.test(String(error))) throw error;
    await page.waitForLoadState();
    await atRest(page);
  }
}

/** Lets what is due within that time happen, once. */
export async function passTime(page: Page, milliseconds: number): Promise<void> {
  await atRest(page);
  await page.clock.fastForward(milliseconds);
  await atRest(page);
}

/** From here on the device's time passes only by `passTime`. */
export async function stopClock(page: Page, at: number): Promise<void> {
  await page.addInitScript(countRequests);
  await page.clock.setSystemTime(at - 60_000);
  await page.clock.pauseAt(at);
  await page.reload();
  await passTime(page, 1000);
}
