/** The second tap of a double tap on START falls on the scorer that has just taken its place, and is not meant for it. */
import { clickGuards } from '../core/controls';

const DOUBLE_TAP = { time: 500, distance: 40 };

let lastTap: MouseEvent | null = null;
let startTap: MouseEvent | null = null;

export const ignoreSecondTap = (): void => {
  startTap = lastTap;
};

clickGuards.secondTap = tap => {
  lastTap = tap;
  if (!startTap) return false;
  const distance = Math.hypot(tap.clientX - startTap.clientX, tap.clientY - startTap.clientY);
  return tap.timeStamp - startTap.timeStamp < DOUBLE_TAP.time && distance < DOUBLE_TAP.distance;
};
