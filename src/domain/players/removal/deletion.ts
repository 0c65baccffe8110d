/** A player's record may go only when nothing refers to it; history always stays readable. */
import { nowISO } from '../../../core/clock';
import type { IsoTime, PlayerId, StateDocument } from '../../../data/records';
import { getPlayerDependencyInfo, type PlayerDependencyInfo } from './dependencies';

declare module '../../../data/records' {
  interface StateDocument {
    /** Players removed from this device; whoever is named here never comes back from shared data. */
    localPlayerRemovals?: Record<PlayerId, PlayerRemoval>;
  }
  interface UiState {
    statsPlayer?: PlayerId;
  }
}

interface PlayerRemoval {
  removedAt: IsoTime;
  /** Hidden on this device only. */
  deviceOnly?: true;
  /** Deleted on the shared roster. */
  shared?: true;
}

/** Screens that were showing the player show everybody, or somebody else. */
export function clearDisposablePlayerPointers(document: StateDocument, playerId: PlayerId): void {
  const { ui, players } = document;
  if (!ui) return;
  if (ui.statsPlayer === playerId) ui.statsPlayer = 'all';
  if (ui.historyPlayer === playerId) ui.historyPlayer = 'all';
  if (ui.playerProfileId === playerId) ui.playerProfileId = '';
  if (ui.achievementPlayer === playerId) {
    ui.achievementPlayer = players.find(player => player.id !== playerId && player.active === true)?.id ?? '';
  }
}

export function deletePlayerIfSafe(
  document: StateDocument,
  playerId: PlayerId,
): { deleted: boolean; impact: PlayerDependencyInfo } {
  const impact = getPlayerDependencyInfo(document, playerId);
  if (!impact.canPermanentDelete) return { deleted: false, impact };
  document.localPlayerRemovals = { ...document.localPlayerRemovals, [playerId]: { removedAt: nowISO() } };
  document.players = document.players.filter(player => player.id !== playerId);
  clearDisposablePlayerPointers(document, playerId);
  return { deleted: true, impact };
}
