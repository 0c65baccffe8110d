/** Choices that change what is shown, and no record. */
import { ops } from '../core/operations';
import { state } from '../data/document';
import type { PlayerId, UiState } from '../data/records';
import { saveSoon } from '../data/save';

/** Drawn at once, stored with the next save. */
export function showChoice(choice: Partial<UiState>): void {
  Object.assign(state.ui, choice);
  saveSoon();
  ops.renderApp();
}

export const openProfile = (playerId: PlayerId, also: Partial<UiState> = {}): void =>
  showChoice({ page: 'player-profile', playerProfileId: playerId, ...also });
