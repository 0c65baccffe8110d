/** The queue. A record that changes ten times before the next send has one row, with what it says now. */
import { nowISO, uuid } from '../../core/clock';
import { isRecord, listOf } from '../../core/json';
import type { Id, PlayerId } from '../../data/records';
import { client } from '../memory';
import type { LinkedRecord, OperationType, PlayerEntity, RowPayload, SyncOperation } from '../records';
import { matchEntities } from '../side';

/** A damaged queue is told by the status; nothing else trips over it. */
export const queueRows = (): SyncOperation[] => listOf<SyncOperation>(client.side.queue).filter(row => isRecord(row));
export const unsentRows = (): SyncOperation[] => queueRows().filter(row => row.state !== 'SYNCED');

export const queueKey = (type: OperationType, localId: Id): string => `${type}:${localId}`;

export function unsentRow(type: OperationType, localId: Id): SyncOperation | undefined {
  return queueRows().find(row => row.localId === localId && row.type === type && row.state !== 'SYNCED');
}

export const isResult = ({ type }: SyncOperation): boolean =>
  type === 'MATCH_COMPLETE' || type === 'GOLF_MATCH_COMPLETE';
/** All that a board or a phone may send. */
export const isScore = (row: SyncOperation): boolean => isResult(row) || row.type === 'MATCH_PROGRESS';
export const isGolfRow = ({ type }: SyncOperation): boolean => type.startsWith('GOLF_');
export const isNightRow = ({ type }: SyncOperation): boolean => String(type).startsWith('LEAGUE_NIGHT_');
export const isPlayerRow = ({ type }: SyncOperation): boolean => String(type).startsWith('PLAYER_');

export const resultType = (golf: boolean) => (golf ? 'GOLF_MATCH_COMPLETE' : 'MATCH_COMPLETE');
export const startType = (golf: boolean) => (golf ? 'GOLF_MATCH_START' : 'MATCH_START');

export const matchEntityOf = (row: SyncOperation) => matchEntities(isGolfRow(row))[row.localId];

const REVIEW_STATUSES = [400, 403, 404, 405, 410, 413, 415, 422];

/** Sending the same again cannot succeed: the row waits for a change of its record, or for the user. */
export const queueNeedsReview = ({ state, error }: SyncOperation): boolean =>
  state === 'FAILED' && REVIEW_STATUSES.includes(error?.status ?? 0);

export function enqueue(type: OperationType, localId: Id, payload: RowPayload, dependencies: string[] = []) {
  client.queueGeneration += 1;
  const now = nowISO();
  const known = unsentRow(type, localId);
  if (known) {
    const state = known.state === 'CONFLICT' && !isNightRow(known) ? known.state : 'PENDING';
    const generation = (known.generation ?? 0) + 1;
    return Object.assign(known, { generation, payload, dependencies, state, updatedAt: now, nextAttemptAt: 0 });
  }
  const row: SyncOperation = {
    id: uuid(),
    key: queueKey(type, localId),
    type,
    localId,
    payload,
    dependencies,
    state: 'PENDING',
    attempts: 0,
    nextAttemptAt: 0,
    error: null,
    createdAt: now,
    updatedAt: now,
  };
  client.side.queue.push(row);
  return row;
}

/** Tells whether there were any. */
export function dropRows(isDropped: (row: SyncOperation) => boolean): boolean {
  const dropped = new Set(queueRows().filter(isDropped));
  if (!dropped.size) return false;
  client.side.queue = client.side.queue.filter(row => !dropped.has(row));
  client.queueGeneration += 1;
  return true;
}

/** Ends a row that need not be sent any more. */
export function closeRow(row: SyncOperation, syncOutcome: string): void {
  client.queueGeneration += 1;
  Object.assign(row, { generation: (row.generation ?? 0) + 1, state: 'SYNCED', syncOutcome, updatedAt: nowISO() });
}

/** A status that waits behind this device's own change must not come back as a conflict with it. */
export function advancePlayerRevision(localId: PlayerId, entity: PlayerEntity, revision: number, outcome = ''): void {
  // What was taken as a repeat may have another device's change in it, which is still to be pulled.
  if (revision > (entity.revision ?? 0) + 1 && !['created', 'updated'].includes(outcome)) return;
  const status = unsentRow('PLAYER_STATUS', localId);
  if (
    status?.state === 'PENDING' &&
    !status.attempts &&
    (status.payload.expectedRevision ?? null) === entity.revision
  ) {
    status.payload.expectedRevision = revision;
  }
  entity.revision = revision;
}

type Link = [kind: LinkedRecord['kind'], localId: Id];
const withPlayers = (night: Id, players: PlayerId[] = []): Link[] => [
  ['league-night', night],
  ...players.map((id): Link => ['player', id]),
];
const ofStart = ({ payload }: SyncOperation) => withPlayers(payload?.nightLocalId as Id, payload?.playerIds);
const ofMatch = ({ localId }: SyncOperation): Link[] => [['match', localId]];

const LINKS: Partial<Record<OperationType, (row: SyncOperation) => Link[]>> = {
  PLAYER_STATUS: ({ localId }) => [['player', localId]],
  LEAGUE_NIGHT_PARTICIPANTS: ({ localId, payload }) => withPlayers(localId, payload?.participantIds),
  MATCH_START: ofStart,
  GOLF_MATCH_START: ofStart,
  MATCH_PROGRESS: ofMatch,
  MATCH_COMPLETE: ofMatch,
  GOLF_MATCH_COMPLETE: ofMatch,
};

/** The records that a row speaks of and the service does not know yet. */
export function pendingDependencies(row: SyncOperation): LinkedRecord[] {
  const { players, nights } = client.side.entities;
  return (LINKS[row.type]?.(row) ?? []).flatMap(([kind, localId]) => {
    const entity = { player: players, 'league-night': nights, match: matchEntities(isGolfRow(row)) }[kind][localId];
    return entity?.canonicalId ? [] : [{ kind, localId, removed: kind === 'player' && Boolean(entity?.removedAt) }];
  });
}

export function statusCounts() {
  const { queue } = client.side;
  const counts = { PENDING: 0, SYNCED: 0, CONFLICT: 0, FAILED: 0, INVALID: Array.isArray(queue) ? 0 : 1 };
  for (const row of listOf<SyncOperation | null>(queue)) {
    const state = row?.state;
    if (state !== 'LOCAL_ONLY') counts[state && Object.hasOwn(counts, state) ? state : 'INVALID'] += 1;
  }
  return counts;
}

export const nightAdminPending = (): boolean => unsentRows().some(row => isScore(row) || row.type === 'MATCH_START');
export const pendingResultCount = (): number => unsentRows().filter(isResult).length;
