/** How a player leaves the active roster: archived, or deleted when nobody shares or mentions them. */
import { messageOf } from '../core/errors';
import { neighbour } from '../core/neighbours';
import { state } from '../data/document';
import type { PlayerId, PlayerRecord } from '../data/records';
import { resolvePlayerById } from '../domain/players/record';
import { deletePlayerIfSafe } from '../domain/players/removal/deletion';
import { toast } from '../page/toast';

export const vq21SharedPlayer = (playerId: PlayerId): boolean =>
  neighbour('VqM22Sync')?.sharedPlayer?.(playerId) === true;

function listAgain(player: PlayerRecord): void {
  if (!player.hiddenOnDevice) return;
  const { [player.id]: _returned, ...removals } = state.localPlayerRemovals ?? {};
  state.localPlayerRemovals = removals;
  Object.assign(player, { active: true, hiddenOnDevice: false });
}

/** Archives or reactivates, here and, after the next sync, for the whole league. The caller saves. */
export function vq17SetPlayerActive(playerId: PlayerId, active: boolean): boolean {
  const player = resolvePlayerById(state, playerId);
  if (!player) return false;
  try {
    neighbour('VqM22Sync')?.queuePlayerStatus?.(playerId, active);
  } catch (error) {
    toast(messageOf(error), 'bust');
    return false;
  }
  player.active = active;
  if (active) listAgain(player);
  return true;
}

/** Lists somebody again who was removed from this tablet, and perhaps archived in the league since. The caller saves. */
export function returnToTablet(player: PlayerRecord | null): void {
  if (player?.hiddenOnDevice && !vq17SetPlayerActive(player.id, true)) listAgain(player);
}

export const rcArchivePlayer = (playerId: PlayerId) => vq17SetPlayerActive(playerId, false);

/** The caller saves. */
export const rcDeletePlayerRecord = (playerId: PlayerId): boolean =>
  !vq21SharedPlayer(playerId) && deletePlayerIfSafe(state, playerId).deleted;

/** Removes one player of a selection in the way that is open to them. The caller saves. */
export function vq21RemovePlayer(playerId: PlayerId): 'archived' | 'deleted' {
  if (!resolvePlayerById(state, playerId)) throw new Error('Player no longer exists. Refresh the roster.');
  if (rcDeletePlayerRecord(playerId)) return 'deleted';
  if (rcArchivePlayer(playerId)) return 'archived';
  throw new Error('Archive could not be queued. Ask the host or check sync.');
}
