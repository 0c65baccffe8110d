/** A player of the league's roster becomes, or updates, a player of this device. They are linked by ids, never by name. */
import { isUuid, nowISO } from '../../core/clock';
import { clone, fieldsOf, isRecord } from '../../core/json';
import { PROFILE, profileIn } from '../../core/profile';
import type { Id, PlayerId, PlayerRecord, StateDocument } from '../../data/records';
import { normalizePlayerForState, playerRecord } from '../../domain/players/record';
import type { RemotePlayer } from '../backend/answers';
import { client } from '../memory';
import { SHARED_PREFIX } from '../queue/players';
import { isPlayerRow, unsentRows } from '../queue/rows';
import { playerHashes } from '../queue/views';
import type { PlayerEntity } from '../records';
import { ensureEntity } from '../side';

declare module '../../data/records' {
  interface PlayerRecord {
    /** As the league has them: a stored picture, and which account the player has. */
    photoPath?: string | null;
    accountStatus?: string;
  }
}

const ACCOUNT_STATES: unknown[] = ['none', 'player', 'admin', 'inactive'];
const LONGEST_PHOTO = 90_000;

export const newPlayer = (id: PlayerId, { displayName, status, updatedAt }: RemotePlayer): PlayerRecord =>
  playerRecord(
    { id, displayName, photoData: '', active: status !== 'archived', createdAt: updatedAt || nowISO() },
    profileIn({ realName: displayName }),
  );

/** What no edit on this device can be at odds with. */
export function completePlayer(player: PlayerRecord, { organizationPlayerId, accountStatus }: RemotePlayer): void {
  Object.assign(player, normalizePlayerForState(player), { vqOrganizationPlayerId: organizationPlayerId });
  if (ACCOUNT_STATES.includes(accountStatus)) player.accountStatus = accountStatus;
}

/** A photo that was only ever on this device stays. */
function takePhoto(player: PlayerRecord, { photoPath }: RemotePlayer): void {
  if (photoPath === undefined || (photoPath || null) === (player.photoPath || null)) return;
  player.photoPath = photoPath || null;
  if (!photoPath) player.photoData = '';
  else if (photoPath.startsWith('data:image/jpeg;base64,') && photoPath.length <= LONGEST_PHOTO) {
    player.photoData = photoPath;
  }
}

/** Afterwards the hashes describe the player as merged, so the next capture finds nothing to send. */
export function takeProfile(player: PlayerRecord, entity: PlayerEntity, row: RemotePlayer): void {
  const { displayName, profile } = row;
  takePhoto(player, row);
  player.displayName = displayName;
  if (isRecord(profile)) {
    for (const field of Object.keys(PROFILE)) if (field in profile) fieldsOf(player)[field] = clone(profile[field]);
  } else if (player.nameMode !== 'nickname') {
    player.realName = displayName;
  }
  Object.assign(entity, playerHashes(player));
}

/** The local ids of the entities that carry each value. */
function idsBy(entities: Record<PlayerId, PlayerEntity>, field: 'canonicalId' | 'clientId') {
  const ids = new Map<unknown, PlayerId[]>();
  for (const [id, { [field]: value }] of Object.entries(entities))
    if (value) ids.set(value, [...(ids.get(value) ?? []), id]);
  return (value: Id | null | undefined) => ids.get(value) ?? [];
}

export function playerIndex(players: PlayerRecord[], entities: Record<PlayerId, PlayerEntity>) {
  const laidAside = (client.side.ownWork?.queue ?? []).filter(row => row.state !== 'SYNCED');
  const waiting = [...unsentRows(), ...laidAside].filter(isPlayerRow);
  return {
    players: new Map(players.map(player => [player.id, player])),
    byCanonical: idsBy(entities, 'canonicalId'),
    byClient: idsBy(entities, 'clientId'),
    edited: new Set(waiting.map(row => row.localId)),
    statusWaits: new Set(waiting.filter(row => row.type === 'PLAYER_STATUS').map(row => row.localId)),
  };
}

/** Applies a row to a copy of the state document, and answers whether its player has changed. */
export function remotePlayerToLocal(
  row: RemotePlayer,
  copy: StateDocument,
  index = playerIndex(copy.players, client.side.entities.players),
): boolean {
  const entities = client.side.entities.players;
  const { organizationPlayerId: canonicalId, clientPlayerId, revision } = row;
  if (!isUuid(canonicalId)) return false;
  const sameClient = [...index.byClient(clientPlayerId), ...index.byClient(canonicalId)];
  const known = [...index.byCanonical(canonicalId), ...sameClient, SHARED_PREFIX + canonicalId];
  const id = known.find(own => index.players.has(own)) ?? known[0]!;
  for (const own of sameClient)
    if (!entities[own]!.canonicalId) Object.assign(entities[own]!, { canonicalId, revision });
  if (known.some(own => copy.localPlayerRemovals?.[own] || entities[own]?.removedAt)) return false;

  const entity = ensureEntity(entities, id);
  if ((entity.revision ?? 0) > revision) return false;
  const held = index.players.get(id);
  const edited = index.edited.has(id);
  // An edit that has still to leave was made on what was known then.
  Object.assign(
    entity,
    { canonicalId },
    !edited && { revision },
    isUuid(clientPlayerId) && { clientId: clientPlayerId },
  );
  if (!held && edited) return false;
  const before = JSON.stringify(held);
  const player = held ?? newPlayer(id, row);
  if (!held) copy.players.push(player);
  completePlayer(player, row);
  if (!index.statusWaits.has(id)) player.active = row.status !== 'archived';
  if (!edited) takeProfile(player, entity, row);
  return JSON.stringify(player) !== before;
}
