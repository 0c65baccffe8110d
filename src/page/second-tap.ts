/** The second tap of a double tap falls on what the first has just brought to the screen, and is not meant for it. */

import { clickGuards } from '../core/controls';
import { remembered } from '../core/memory';

const SOON = 500;
const NEAR = 40;

const taps = remembered(() => ({
  last: null as MouseEvent | null,
  awaited: null as { tap: MouseEvent; until: number } | null,
}));

/** To be called when a tap has changed the screen. */
export const ignoreSecondTap = (): void => {
  taps.awaited = taps.last && { tap: taps.last, until: performance.now() + SOON };
};

clickGuards.secondTap = tap => {
  // Keys and scripts click without a place.
  if (!tap.detail) return false;
  const first = taps.awaited;
  taps.awaited = null;
  taps.last = tap;
  if (!first || tap.timeStamp > first.until) return false;
  // The clicks of a mouse are counted by the browser; two quick ones may well be meant.
  if ('pointerType' in tap && tap.pointerType === 'mouse' && tap.detail < 2) return false;
  return Math.hypot(tap.clientX - first.tap.clientX, tap.clientY - first.tap.clientY) < NEAR;
};
