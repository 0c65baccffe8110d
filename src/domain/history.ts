/** The ways into History, and whose play it lists there. */
import { state } from '../data/document';
import type { PlayerId, UiState } from '../data/records';

declare module '../data/records' {
  interface UiState {
    historyPlayer?: PlayerId;
    /** What somebody has chosen in the filters themselves. It holds until they choose again. */
    historyChosen?: { season?: string; player?: PlayerId };
  }
}

/** A player's own list. It lasts for the visit. */
export const historyOf = (historyPlayer: PlayerId): Partial<UiState> => ({
  page: 'history',
  historyPlayer,
  historyDetail: null,
});

/** Every other way in shows everybody, unless a player was chosen there. */
export function historyPage(): Partial<UiState> {
  const { historyPlayer, historyChosen } = state.ui;
  return { page: 'history', historyPlayer: historyPlayer === historyChosen?.player ? historyPlayer : 'all' };
}
