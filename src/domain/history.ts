/** The ways into History, and whose play it lists there. */
import { seasonFor, today } from '../core/clock';
import { state } from '../data/document';
import type { PlayerId, UiState } from '../data/records';

declare module '../data/records' {
  interface UiState {
    /** A season's key, or `all`; so with the others. */
    historySeason?: string;
    historyPlayer?: PlayerId;
    /** Whose own list was opened last from elsewhere, until somebody chooses in the filter itself. */
    historyVisited?: PlayerId;
    /** What somebody has chosen in the filters themselves. It holds until they choose again. */
    historyChosen?: { season?: string };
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

/** Until somebody chooses a season it is the current one, whatever the first start has named. */
export function followSeason(ui: UiState): void {
  const { historySeason = 'all', historyChosen } = ui;
  if (historySeason !== 'all' && historySeason !== historyChosen?.season) ui.historySeason = seasonFor(today()).key;
}
