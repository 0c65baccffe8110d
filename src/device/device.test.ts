/*
 * Checks the network rules and the Android shell test without a real page: a bare `EventTarget`
 * takes the place of `window`, and plain objects that of `navigator` and the native side. A
 * network test changes `native.isOnline` and then sends the native notice, so that `heard` shows
 * what `watchNetwork` made of it.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { networkOnline, watchNetwork } from './connectivity';
import { vqIsAndroidShell } from './device';

describe('the network', () => {
  let heard: string[];
  let native: { isOnline(): boolean };
  const tell = (detail?: object) => window.dispatchEvent(new CustomEvent('vq:native-network', { detail }));

  beforeEach(() => {
    heard = [];
    native = { isOnline: () => true };
    // The stubs come before `watchNetwork`, which reads the network state at once and listens on
    // the `window` of that moment.
    vi.stubGlobal('window', new EventTarget());
    vi.stubGlobal('navigator', { onLine: true });
    vi.stubGlobal('VqNative', native);
    for (const name of ['online', 'offline', 'vq:resume']) window.addEventListener(name, () => heard.push(name));
    watchNetwork();
  });
  afterEach(() => vi.unstubAllGlobals());

  it('is as the native side sees it, and as the web view does when that fails', () => {
    native.isOnline = () => false;
    expect(networkOnline()).toBe(false);
    native.isOnline = () => {
      throw new Error('gone');
    };
    expect(networkOnline()).toBe(true);
  });

  it('tells each change once, and a return to the foreground every time', () => {
    // The watch began online, so the first notice brings just the resume; the third finds the page
    // still offline and does the same.
    tell({ resumed: true });
    native.isOnline = () => false;
    tell();
    tell({ resumed: true });
    expect(heard).toEqual(['vq:resume', 'offline', 'vq:resume']);
  });
});

it.each([
  ['Linux; Android 13 VqNativeProject/2', 'https:', true],
  ['VqNativeProject/2', 'file:', false],
  ['Linux; Android 13', 'file:', true],
  ['Linux; Android 13', 'https:', false],
  ['Linux; Android 13; wv)', 'https:', true],
  ['Android 4.4 Version/4.0 Chrome/30.0 Mobile Safari/537', 'https:', true],
])('takes "%s" on %s for an Android shell: %s', (userAgent, scheme, expected) => {
  expect(vqIsAndroidShell(userAgent, scheme)).toBe(expected);
});
