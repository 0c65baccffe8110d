/** What the league's roster would make of this device's, worked out on copies. */
import { isUuid } from '../../core/clock';
import { clone, isRecord } from '../../core/json';
import type { Id, PlayerId, PlayerRecord, StateDocument } from '../../data/records';
import type { RemotePlayer } from '../backend/answers';
import { failure } from '../backend/failure';
import { client } from '../memory';
import { completePlayer, newPlayer, playerIndex, takeProfile } from '../pull/players';
import { SHARED_PREFIX } from '../queue/players';
import { playerHashes } from '../queue/views';
import type { PlayerEntity } from '../records';
import { newEntity } from '../side';

const LONGEST_NAME = 100;

type RosterCounts = Record<'received' | 'imported' | 'updated' | 'preserved' | 'skipped', number>;

export interface RosterPlan {
  players: PlayerRecord[];
  entities: Record<PlayerId, PlayerEntity>;
  counts: RosterCounts;
}

/**
 * Null and a missing field are both accepted as absent; a value that is present must pass the
 * check.
 */
const absentOr = (value: unknown, isSound: (value: unknown) => boolean) =>
  value === undefined || value === null || isSound(value);

/**
 * Only whole revisions from 1 upwards pass. A row may omit its organization, but if it names one
 * it must be the one asked for.
 */
const isSoundRow = (row: unknown, organizationId: Id) =>
  isRecord(row) &&
  isUuid(row.organizationPlayerId) &&
  Number.isSafeInteger(row.revision) &&
  Number(row.revision) >= 1 &&
  (row.status === 'active' || row.status === 'archived') &&
  typeof row.displayName === 'string' &&
  row.displayName.trim() !== '' &&
  row.displayName.length <= LONGEST_NAME &&
  absentOr(row.clientPlayerId, isUuid) &&
  absentOr(row.playerId, isUuid) &&
  absentOr(row.profile, isRecord) &&
  absentOr(row.organizationId, id => id === organizationId);

/**
 * One bad row refuses the whole roster, so a plan is not made from part of an answer. Neither kind
 * of id may occur twice, while absent client ids are ignored: three rows with client ids a, b and
 * null pass, as 2 equals 2.
 */
function isSoundRoster(rows: unknown, organizationId: Id): rows is RemotePlayer[] {
  if (!Array.isArray(rows) || !rows.every(row => isSoundRow(row, organizationId))) return false;
  return ['organizationPlayerId', 'clientPlayerId'].every(field => {
    const ids = rows.map(row => row[field]).filter(Boolean);
    return new Set(ids).size === ids.length;
  });
}

type Index = ReturnType<typeof playerIndex>;

/**
 * Finds the local player for a row by stored links first, then by an imported id, and finally
 * makes a new id from the shared one. It throws rather than choose between several candidates.
 */
function localIdOf(row: RemotePlayer, { entities }: RosterPlan, index: Index): PlayerId {
  const sameClient = index.byClient(row.clientPlayerId);
  const linked = [...index.byCanonical(row.organizationPlayerId), ...sameClient];
  // Whoever came with a backup goes by their id in the league until the league has said who is who.
  const imported = index.byClient(row.organizationPlayerId).filter(own => !entities[own]!.canonicalId);
  // The set removes duplicates, so a player found through both the canonical and the client id is
  // one candidate and no conflict.
  const known = new Set(linked.length ? linked : imported);
  // An import may have brought the player under another id than before.
  const held = new Set([...known].filter(id => index.players.has(id)));
  // Ids with a player in the roster go before ids that have only an entity. Two linked ids of
  // which one is held are therefore not a conflict.
  const candidates = held.size ? held : known;
  const [id = SHARED_PREFIX + row.organizationPlayerId] = candidates;
  // A client id that already belongs to another canonical player is a conflict even with one
  // candidate, because going on would move that link to this row.
  const linkedElsewhere = sameClient.some(
    own => ![null, undefined, row.organizationPlayerId].includes(entities[own]!.canonicalId),
  );
  if (candidates.size > 1 || linkedElsewhere) {
    throw failure(
      'Player identity mappings conflict. Saved players are kept; review the sync report.',
      'roster_identity_conflict',
    );
  }
  return id;
}

/**
 * A player counts as shared only with a canonical id and with both hashes equal to the stored
 * ones; any difference means there are local changes.
 */
function isAsShared(player: PlayerRecord, entity: PlayerEntity): boolean {
  const { hash, profileHash } = playerHashes(player);
  return Boolean(entity.canonicalId) && entity.hash === hash && entity.profileHash === profileHash;
}

/** Answers what the row counts as. */
function planRow(row: RemotePlayer, plan: RosterPlan, index: Index, removals: object): keyof RosterCounts | null {
  const id = localIdOf(row, plan, index);
  const known = plan.entities[id];
  // A removal may be recorded under the local id or under the id made from the shared one. Both
  // are looked up, so the refresh does not bring a removed player back.
  const removed = known?.removedAt || id in removals || SHARED_PREFIX + row.organizationPlayerId in removals;
  // With revision 4 known, a row of revision 3 is skipped, while another 4 goes on and may turn
  // out to change nothing.
  if (removed || (known?.revision ?? 0) > row.revision) return 'skipped';
  const held = index.players.get(id);
  // Either the index lists the player as edited, or the hashes show a difference from what was
  // last shared.
  const unsent = index.edited.has(id) || (held && known && !isAsShared(held, known));
  if (unsent && !held) return 'preserved';

  const entity = known ?? newEntity();
  // The link to the shared player is recorded even when local edits are kept. In that case the
  // player and the known revision stay untouched.
  plan.entities[id] = Object.assign(entity, {
    canonicalId: row.organizationPlayerId,
    clientId: row.clientPlayerId || entity.clientId,
  });
  if (unsent) return 'preserved';
  // Taken before the steps below, which change the player in place; it is the only way to tell
  // afterwards whether the row made a difference.
  const before = JSON.stringify(held);
  const player = held ?? newPlayer(id, row);
  if (!held) plan.players.push(player);
  completePlayer(player, row);
  player.active = row.status === 'active';
  takeProfile(player, entity, row);
  entity.revision = row.revision;
  if (!held) return 'imported';
  // A row that changes nothing is counted under no outcome, so the outcomes may add up to less
  // than received.
  return JSON.stringify(player) === before ? null : 'updated';
}

/** Changes nothing. Players that no row mentions stay as they are. */
export function planRosterRefresh(rows: unknown, document: StateDocument, organizationId: Id): RosterPlan {
  if (!Array.isArray(document.players) || !isSoundRoster(rows, organizationId)) {
    throw failure('The roster response could not be verified. Saved players are kept.', 'invalid_roster_response');
  }
  // Everything below works on these clones. If a later row throws, the half-made plan is lost and
  // the live data is unchanged.
  const plan: RosterPlan = {
    players: clone(document.players),
    entities: clone(client.side.entities.players),
    counts: { received: rows.length, imported: 0, updated: 0, preserved: 0, skipped: 0 },
  };
  const index = playerIndex(plan.players, plan.entities);
  for (const row of rows) {
    const outcome = planRow(row, plan, index, document.localPlayerRemovals ?? {});
    if (outcome) plan.counts[outcome] += 1;
  }
  return plan;
}
