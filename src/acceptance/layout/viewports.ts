/** What it means that the application is made for a size. */
import type { Check } from '../runner';
import type { Size } from './frame';
import { every, inWidth, pageStandsStill, reachable, together } from './measures';
import { measured, pageScreen, scorerScreen } from './screens';

const MAIN_SCREENS = [pageScreen('home'), pageScreen('games'), scorerScreen('x01-501')];
const usable = together(pageStandsStill, every('#main button', inWidth, reachable));

/** The published list names each size, and Home, the picker and the X01 scorer can be used at it. */
export function laidOutAt(declared: readonly (readonly [number, number])[], ...sizes: Size[]): Check {
  const fits = measured(MAIN_SCREENS, usable, sizes);
  const isDeclared = (at: Size) => declared.some(([width, height]) => width === at.width && height === at.height);
  return () => sizes.every(isDeclared) && fits();
}
