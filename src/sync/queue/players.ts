/** Which players the league knows, and how a change of one gets into the queue. */
import type { Id, PlayerId, PlayerRecord } from '../../data/records';
import { m31BoardSession } from '../backend/session';
import { client, SOON, schedule } from '../memory';
import { ensureEntity, saveSide, sharedPlayerId } from '../side';
import { enqueue, queueRows } from './rows';
import { playerHashes, playerProfile, playerView } from './views';

/** A player who came from the league's roster has the shared id behind this. */
export const SHARED_PREFIX = 'vq_';

export const playerCanonicalId = (id: PlayerId): Id | null =>
  sharedPlayerId(id) ?? /^vq_([0-9a-f-]{36})$/i.exec(id)?.[1] ?? null;

/** Also true from the moment an upload may have arrived. */
export const sharedPlayer = (id: PlayerId): boolean =>
  playerCanonicalId(id) !== null ||
  queueRows().some(
    ({ type, localId, attempts, state }) =>
      localId === id &&
      (type === 'PLAYER_UPSERT' || type === 'PLAYER_UPDATE') &&
      (client.running || attempts > 0 || state === 'SYNCED'),
  );

/** The demonstration players stay on the device until they play in a shared event. */
export const isUnusedStarter = (id: PlayerId): boolean =>
  id.startsWith('demo_p') && !client.side.adoptedStarterPlayers[id];

/** Queues the first upload of a player who is needed on the service now. The caller saves. */
export function queuePlayerUpload(player: PlayerRecord): void {
  const entity = ensureEntity(client.side.entities.players, player.id);
  if (entity.canonicalId) return;
  if (isUnusedStarter(player.id)) client.side.adoptedStarterPlayers[player.id] = true;
  Object.assign(entity, playerHashes(player));
  const profile = { profile: playerProfile(player), profileExpectedRevision: entity.revision };
  enqueue('PLAYER_UPSERT', player.id, { ...playerView(player), ...profile });
}

export function enqueueStatus(id: PlayerId, active: boolean): void {
  const expectedRevision = client.side.entities.players[id]?.revision ?? null;
  enqueue('PLAYER_STATUS', id, { status: active ? 'active' : 'archived', expectedRevision });
}

export function queuePlayerStatus(id: PlayerId, active: boolean): true {
  if (m31BoardSession()) throw new Error('Ask the host to archive or reactivate shared players.');
  // Its row would wait for ever for an upload that never comes.
  if (isUnusedStarter(id) && !sharedPlayerId(id)) return true;
  enqueueStatus(id, active);
  saveSide();
  schedule(SOON);
  return true;
}
