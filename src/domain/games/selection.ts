/** Which game was chosen last, of all and in each family: the game picker opens on it. */
import { isRecord } from '../../core/json';
import { state } from '../../data/document';
import type { MatchRecord } from '../../data/records';
import { gameIdOf } from '../match/facts';
import { vqGameFamilyFor } from './families';

declare module '../../data/records' {
  interface UiState {
    selectedGame?: string;
    gameByCategory?: Record<string, string>;
  }
}

/** False, and nothing remembered, for an id of no family. */
export function vqRememberGameSelection(gameId: string): boolean {
  const family = vqGameFamilyFor(gameId);
  if (!family) return false;
  const { ui } = state;
  const others = isRecord(ui.gameByCategory) ? ui.gameByCategory : {};
  Object.assign(ui, { gameCategory: family, selectedGame: gameId, gameByCategory: { ...others, [family]: gameId } });
  return true;
}

/** Remembers the game of a scorer that is left. */
export function vqRememberScorerSelection(match: MatchRecord | undefined, golf?: object): boolean {
  const gameId = golf ? 'party-golf' : match && gameIdOf(match);
  return Boolean(gameId) && vqRememberGameSelection(gameId!);
}
