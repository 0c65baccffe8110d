/** What a device has until somebody chooses otherwise. */
import { fieldsOf } from '../../core/json';
import type { SettingsState } from '../../data/records';
import { ensureMusicChoice } from '../../domain/default-music';
import { vqGameFamilies } from '../../domain/games/families';

declare module '../../data/records' {
  interface SettingsState {
    /** Kept for whoever reads the stored document; no screen here asks for it. */
    golfSort?: SettingsState['statsSort'];
  }
}

const defaults = (): Partial<SettingsState> => ({
  soundEnabled: true,
  favoriteGames: [],
  hiddenGames: [],
  gameCategoryOrder: vqGameFamilies().map(({ id }) => id),
  gameOrder: {},
  recordVisibility: {},
  golfSort: { key: 'gamesWon', dir: -1 },
  ui653ShowStats: true,
  ui653CheckoutGuide: true,
  ui653Shortcuts: true,
  ui653Average: 'ppr',
});

export function completeSettings(settings: SettingsState): void {
  for (const [key, value] of Object.entries(defaults())) fieldsOf(settings)[key] ??= value;
  ensureMusicChoice(settings);
}
