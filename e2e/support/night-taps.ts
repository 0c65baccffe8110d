/** The taps that plan a stage and play its matches. */
import type { Page } from '@playwright/test';
import { press, tapAtOnce } from './hands';

const NEXT_STEP = '[data-m14-continue]';

/** Takes a stage through the five steps; `taps` are made on the step of that number. */
export async function configure(page: Page, number: number, taps: Record<number, string[]>): Promise<void> {
  await page.locator(`[data-m15d-r3-edit-stage="${number}"]`).click();
  for (const step of [1, 2, 3, 4]) await tapAtOnce(page, ...(taps[step] ?? []), NEXT_STEP);
  await press(page, 'SAVE STAGE');
}
export const game = (family: string, id: string) => [
  `[data-m14-family-selector-item="${family}"]`,
  `[data-m14-game-id="${id}"]`,
];

export const PLAY = '[data-vq55-local-play]';
export const visit = (total: number) => [
  ...[...String(total)].map(digit => `[data-v25-key="${digit}"]`),
  '[data-v25-submit]',
];

/** The taps of a leg that the side to throw wins, in visits of 180 and a finish, while the other scores nothing. */
export function leg(from: number): string[] {
  if (from <= 170) return [...visit(from), '[data-x01-finish="3"]'];
  const scored = Math.min(180, from - 100);
  return [...visit(scored), ...visit(0), ...leg(from - scored)];
}

/** A stage for one golfer, and the way on from its result. */
export const golfRound = [
  ...Array.from({ length: 9 }, () => ['[data-golf-dart="outer"]', '#golf-stop', '#golf-advance']).flat(),
  '#modal-root [data-close-modal]',
];
