/**
 * The one document everything is kept in. It is read live: an import or shared data replaces it whole, so no caller
 * keeps it, its `ui`, a night or a player from one tap to the next.
 */
import type { StateDocument } from './records';

export let state = null as unknown as StateDocument;

export const replaceState = (next: StateDocument): void => {
  state = next;
};

export const nameOf = (playerId: unknown): string =>
  state.players.find(player => player.id === playerId)?.displayName || 'Unknown player';
