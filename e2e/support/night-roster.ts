import type { Page } from '@playwright/test';
import type { StateDocument } from '../../src/data/records';

/** The players are `a` to `l`; the name of `a` is not markup. */
export const ANN = '<b>Ann & "Co"</b>';
const NAMES = [ANN, 'Ben', 'Cat', 'Dan', 'Eve', 'Fay', 'Gus', 'Hal', 'Ivy', 'Jo', 'Kit', 'Lou'];

export const useRoster = (page: Page): Promise<void> =>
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
