/** Which theme this device wants. The choice is the device's own, and never enters the document. */

import { oneOf } from '../../core/json';
import { onSetAside } from '../../core/memory';
import { neighbour } from '../../core/neighbours';
import { device } from '../../core/storage';

/**
 * Holds one choice for the whole module, dark, light or system, and turns it into the theme to be
 * shown. The choice starts as system, so a stored one takes effect only after readPreference has
 * run. From then on prefer changes it, mirrorPreference passes it to the native side, and
 * resolvedTheme settles what system means at the moment of asking.
 */
declare module '../../core/neighbours' {
  interface NativeBridge {
    getThemePreference?(): unknown;
    setThemePreference?(preference: string): unknown;
    isSystemDark?(): unknown;
  }
}

export type Theme = 'dark' | 'light';
export type ThemePreference = Theme | 'system';

const KEY = 'vq-theme';
const PREFERENCES: readonly ThemePreference[] = ['dark', 'light', 'system'];

let preference: ThemePreference = 'system';
// Dark stands in for the choice until the returned function puts back the one found here.
onSetAside(() => {
  const own = preference;
  preference = 'dark';
  return () => {
    preference = own;
  };
});

/** Neither the storage nor the native side has to answer. */
function tolerating<T>(ask: () => T): T | undefined {
  try {
    return ask();
  } catch {
    return undefined;
  }
}

export function readPreference(): void {
  const native = tolerating(() => neighbour('VqNative')?.getThemePreference?.());
  const stored = tolerating(() => device.getItem(KEY));
  // The device's stored value goes first, the native one is its fallback, and system the last
  // resort.
  preference = oneOf(stored, PREFERENCES, oneOf(native, PREFERENCES, 'system'));
}

export const themePreference = (): ThemePreference => preference;

/** False when the value is none of the choices. */
export function prefer(value: unknown): boolean {
  if (!PREFERENCES.includes(value as ThemePreference)) return false;
  preference = value as ThemePreference;
  // The variable is set before this, so the choice holds for the session even when storing it
  // throws.
  tolerating(() => device.setItem(KEY, preference));
  return true;
}

export const mirrorPreference = (): void =>
  void tolerating(() => neighbour('VqNative')?.setThemePreference?.(preference));

export const darkScheme = (): MediaQueryList | undefined => globalThis.matchMedia?.('(prefers-color-scheme: dark)');

export function resolvedTheme(): Theme {
  if (preference !== 'system') return preference;
  const native = tolerating(() => neighbour('VqNative')?.isSystemDark?.());
  // Only a boolean counts as a native answer, and false is one: it gives light without asking the
  // media query. Where matchMedia is missing too, the result is dark.
  const dark = typeof native === 'boolean' ? native : (darkScheme()?.matches ?? true);
  return dark ? 'dark' : 'light';
}
