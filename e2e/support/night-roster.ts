/** What the walks through a league night start from. */
import { expect, type Page } from '@playwright/test';
import type { NightRecord, StateDocument } from '../../src/data/records';
import { test } from './collector';
import { stored, watchErrors } from './hands';

/** The players are `a` to `l`; the name of `a` is not markup. */
export const ANN = '<b>Ann & "Co"</b>';
const NAMES = [ANN, 'Ben', 'Cat', 'Dan', 'Eve', 'Fay', 'Gus', 'Hal', 'Ivy', 'Jo', 'Kit', 'Lou'];

const useRoster = (page: Page): Promise<void> =>
  page.evaluate(names => {
    const { state } = (window as unknown as { __VqM16BHost: { state: StateDocument } }).__VqM16BHost;
    state.players = names.map((name, place) => ({
      ...state.players[0]!,
      id: 'abcdefghijkl'[place]!,
      realName: name,
      displayName: name,
      nameMode: 'real',
    }));
  }, NAMES);

/** Each walk of the file opens the page with the roster, says yes to every question, and must leave no error. */
export function walkWithRoster(): void {
  let errors: string[];
  test.beforeEach(async ({ page }) => {
    errors = watchErrors(page);
    page.on('dialog', question => question.accept());
    await page.goto('/');
    await useRoster(page);
  });
  test.afterEach(() => expect(errors).toEqual([]));
}

/** A walk makes one night, and only one. */
export async function storedNight(page: Page): Promise<NightRecord> {
  const { nights } = await stored<StateDocument>(page);
  expect(nights).toHaveLength(1);
  return nights[0]!;
}

/** The frozen results, as "a4". */
export const seasonPoints = async (page: Page): Promise<string[]> =>
  (await storedNight(page)).results!.map(row => row.playerId + row.seasonPoints);
