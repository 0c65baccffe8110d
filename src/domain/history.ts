/** The ways into History, and whose play it lists there. */
import { state } from '../data/document';
import type { PlayerId, UiState } from '../data/records';

declare module '../data/records' {
  interface UiState {
    historyPlayer?: PlayerId;
    /** Whose own list was opened last from elsewhere, until somebody chooses in the filter itself. */
    historyVisited?: PlayerId;
  }
}

/** A player's own list. It lasts for the visit. */
export const historyOf = (historyPlayer: PlayerId): Partial<UiState> => ({
  page: 'history',
  historyPlayer,
  ...(historyPlayer !== state.ui.historyPlayer && { historyVisited: historyPlayer }),
  historyDetail: null,
});

/** Every other way in shows everybody again after such a visit. */
export function historyPage(): Partial<UiState> {
  const { historyPlayer, historyVisited } = state.ui;
  return {
    page: 'history',
    ...(historyPlayer === historyVisited && { historyPlayer: 'all', historyVisited: undefined }),
  };
}
