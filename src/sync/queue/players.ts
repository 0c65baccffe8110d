/** Which players the league knows, and how a change of one gets into the queue. */
import { uuidOf } from '../../core/clock';
import type { Id, PlayerId, PlayerRecord } from '../../data/records';
import { m31BoardSession } from '../backend/session';
import { client, SOON, schedule } from '../memory';
import type { PlayerEntity } from '../records';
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

export const isStarter = (id: PlayerId): boolean => id.startsWith('demo_p');

/** Came with another league's night, or from its board. */
const isVisitor = (id: PlayerId): boolean => id.startsWith(SHARED_PREFIX) && !sharedPlayerId(id);

/** Demonstration players and visitors stay on the device until they play in a shared event. */
export const isOnlyHere = (id: PlayerId): boolean =>
  (isStarter(id) || isVisitor(id)) && !client.side.adoptedStarterPlayers[id];

/** The demonstration players have the same ids on every device, and are told apart by the moment when it made them. */
export const clientIdOf = ({ id, createdAt, vqOrganizationPlayerId }: PlayerRecord) =>
  vqOrganizationPlayerId ??
  (isStarter(id) ? uuidOf(`_${Date.parse(createdAt).toString(36)}_0${id.replace('_', '')}`) : null);

export const playerEntity = (player: PlayerRecord): PlayerEntity =>
  ensureEntity(client.side.entities.players, player.id, clientIdOf(player));

/** Queues the first upload of a player who is needed on the service now. The caller saves. */
export function queuePlayerUpload(player: PlayerRecord): void {
  const entity = playerEntity(player);
  if (entity.canonicalId) return;
  if (isOnlyHere(player.id)) client.side.adoptedStarterPlayers[player.id] = true;
  Object.assign(entity, playerHashes(player));
  const profile = { profile: playerProfile(player), profileExpectedRevision: entity.revision };
  enqueue('PLAYER_UPSERT', player.id, { ...playerView(player), ...profile });
}

export function enqueueStatus(id: PlayerId, active: boolean): void {
  const { canonicalId, revision = null, removedAt } = client.side.entities.players[id] ?? {};
  // Of somebody who was removed from this tablet only the league's list is up to date, and it is read anew afterwards.
  const listed = removedAt && client.side.remote.players.find(row => row.organizationPlayerId === canonicalId);
  if (listed) client.m34FullPullAt = 0;
  const expectedRevision = listed ? listed.revision : revision;
  enqueue('PLAYER_STATUS', id, { status: active ? 'active' : 'archived', expectedRevision });
}

export function queuePlayerStatus(id: PlayerId, active: boolean): true {
  if (m31BoardSession()) throw new Error('Ask the host to archive or reactivate shared players.');
  // Its row would wait for ever for an upload that never comes.
  if (isOnlyHere(id) && !sharedPlayerId(id)) return true;
  enqueueStatus(id, active);
  saveSide();
  schedule(SOON);
  return true;
}
