/** A page that can be hidden and lose its network, with timers that a test moves. */
import { afterEach, beforeEach, vi } from 'vitest';

export function usePageLife() {
  let online = true;
  beforeEach(() => {
    online = true;
    vi.useFakeTimers();
    vi.stubGlobal(
      'document',
      Object.assign(new EventTarget(), { visibilityState: 'visible', documentElement: { lang: 'en' } }),
    );
    vi.stubGlobal('window', new EventTarget());
    vi.stubGlobal('VqNetworkOnline', () => online);
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });
  return {
    pass: (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000),
    show(shown: boolean) {
      Object.assign(document, { visibilityState: shown ? 'visible' : 'hidden' });
      document.dispatchEvent(new Event('visibilitychange'));
    },
    connect(connected: boolean) {
      online = connected;
      window.dispatchEvent(new Event(connected ? 'online' : 'offline'));
    },
  };
}

/** The seconds from each of these times to the next. */
export const gapsOf = (times: number[]): number[] => times.slice(1).map((time, place) => (time - times[place]!) / 1000);
