/** The request that each type of row makes, and what is kept of its answer. */

import { path } from '../../core/paths';
import type { Id } from '../../data/records';
import { nightById } from '../../domain/open-play';
import { failure, UNCONFIRMED } from '../backend/failure';
import { send } from '../backend/request';
import { m31BoardSession } from '../backend/session';
import { client } from '../memory';
import type { OperationType, SyncOperation } from '../records';
import { vqDeliverResult } from '../results/delivery';
import { ensureEntity, matchEntities, saveNewIds, sharedNightId, sharedPlayerId } from '../side';
import { enqueueStatus } from './players';
import { advancePlayerRevision, isGolfRow, isScore, matchEntityOf, pendingDependencies, unsentRow } from './rows';

/**
 * One shape serves the answers for players, nights and matches; each sender reads only the id of
 * its own kind.
 */
interface Stored {
  organizationPlayerId: Id;
  leagueNightId: Id;
  matchId: Id;
  revision: number;
  status?: string;
  syncOutcome?: string;
}

/** An answer without the record proves nothing, and is taken for a lost one. */
async function upload(name: string, method: string, tail: string, body: object): Promise<Stored> {
  // By now the sender has called ensureEntity, and the request has not left yet; if this throws,
  // nothing is sent.
  saveNewIds();
  const stored = (await send<Record<string, Stored | undefined>>(method, tail, body))[name];
  // Thrown before the sender writes to its entity, so id and revision keep their old values and
  // the row can go again.
  if (!stored) throw failure(UNCONFIRMED, 'network_error');
  return stored;
}

/**
 * drainQueue's pass hands over a clone of the row, so what must last belongs in the entity, not in
 * the payload. An undefined answer is recorded as 'accepted'.
 */
type Sender = (row: SyncOperation) => Promise<string | undefined>;

const sendStatus: Sender = async ({ localId, payload }) => {
  const entity = ensureEntity(client.side.entities.players, localId);
  const body = { status: payload.status, expectedRevision: payload.expectedRevision ?? entity.revision };
  const player = await upload('player', 'POST', path`sync/players/${entity.canonicalId}/status`, body);
  // With revision 4 known, an answer of 5 is taken, but 7 only if the outcome is 'created' or
  // 'updated'; otherwise the entity stays at 4.
  advancePlayerRevision(localId, entity, player.revision, player.syncOutcome);
  return player.syncOutcome;
};

const sendPlayer: Sender = async ({ type, localId, payload }) => {
  const entity = ensureEntity(client.side.entities.players, localId);
  const { displayName, photoPath = null, profile, profileExpectedRevision } = payload;
  const body = { displayName, photoPath, profile, expectedRevision: profileExpectedRevision ?? entity.revision };
  // Holds the shared id or something falsy. An update of a player without one therefore goes out
  // as a PUT under the client id, like a first upload.
  const known = type === 'PLAYER_UPDATE' && entity.canonicalId;
  const player = await upload('player', known ? 'PATCH' : 'PUT', path`sync/players/${known || entity.clientId}`, body);
  if (!known) entity.canonicalId = player.organizationPlayerId;
  // Must come before enqueueStatus, which copies the entity's revision into the new row as the one
  // it expects.
  advancePlayerRevision(localId, entity, player.revision, player.syncOutcome);
  // An upload makes an active player, and the next pull would bring an archived one back into the roster.
  if (!known && payload.active === false && !unsentRow('PLAYER_STATUS', localId)) enqueueStatus(localId, false);
  return player.syncOutcome;
};

/**
 * The revision is read from the entity at sending time, not from the payload, so a row that has
 * waited still names the latest one kept here.
 */
const sendNight: Sender = async ({ localId, payload }) => {
  const entity = ensureEntity(client.side.entities.nights, localId);
  const night = await upload('leagueNight', 'PUT', path`league-nights/by-client/${entity.clientId}`, {
    leagueDate: payload.leagueDate,
    name: payload.name,
    registrationScopeKey: payload.registrationScopeKey ?? null,
    practiceNight: payload.practiceNight === true,
    resultPolicy: 'scorer_confirmed',
    status: payload.status === 'complete' ? 'completed' : payload.status,
    expectedRevision: entity.revision,
    // Before anybody else knew of it.
    ...(!entity.canonicalId && nightById(localId)?.vqPaused && { paused: true }),
  });
  const wasOver = payload.status === 'complete';
  // Once canonicalId is set, pendingDependencies stops holding back the participants and match
  // starts of this night.
  Object.assign(entity, { canonicalId: night.leagueNightId, revision: night.revision, wasOver });
  return night.syncOutcome;
};

/**
 * processOp lets this row through only when the night and each listed participant have a
 * canonicalId.
 */
const sendParticipants: Sender = async ({ localId, payload }) => {
  const entity = ensureEntity(client.side.entities.nights, localId);
  const night = await upload('leagueNight', 'PUT', path`league-nights/${entity.canonicalId}/participants`, {
    expectedRevision: entity.revision,
    organizationPlayerIds: payload.participantIds?.map(sharedPlayerId) ?? [],
  });
  // The next request for this night has to name this revision: if 3 was sent and 4 came back, 4 is
  // expected from now on.
  entity.revision = night.revision;
  return night.syncOutcome;
};

const sendStart: Sender = async row => {
  const { nightLocalId, gameType, playerIds = [], startedAt } = row.payload;
  // Golf and other matches keep their entities in separate tables, and the row's type picks the
  // one.
  const entity = ensureEntity(matchEntities(isGolfRow(row)), row.localId);
  const match = await upload('match', 'POST', 'matches', {
    clientMatchId: entity.clientId,
    leagueNightId: sharedNightId(nightLocalId),
    gameType,
    organizationPlayerIds: playerIds.map(sharedPlayerId),
    startedAt,
  });
  Object.assign(entity, { canonicalId: match.matchId, revision: match.revision, status: match.status });
  return match.syncOutcome;
};

/**
 * Does without upload, so an answer that lacks the match still counts as success. The entity's
 * revision is left as it was.
 */
const sendProgress: Sender = async row => {
  const { expectedRevision, progressPayload } = row.payload;
  const tail = path`matches/${matchEntityOf(row)?.canonicalId}/progress`;
  const { match } = await send<{ match?: Stored }>('POST', tail, { expectedRevision, progressPayload });
  return match?.syncOutcome || 'progressed';
};

const SENDERS: Record<OperationType, Sender> = {
  PLAYER_STATUS: sendStatus,
  PLAYER_UPSERT: sendPlayer,
  PLAYER_UPDATE: sendPlayer,
  LEAGUE_NIGHT_UPSERT: sendNight,
  LEAGUE_NIGHT_PARTICIPANTS: sendParticipants,
  MATCH_START: sendStart,
  GOLF_MATCH_START: sendStart,
  MATCH_PROGRESS: sendProgress,
  MATCH_COMPLETE: vqDeliverResult,
  GOLF_MATCH_COMPLETE: vqDeliverResult,
};

const WAITS_FOR = {
  player: 'waiting for players',
  'league-night': 'waiting for league night',
  match: 'Waiting for match',
};

/** The rows of a host stay in the queue while the device scores for somebody else. */
export const maySend = (row: SyncOperation): boolean => isScore(row) || !m31BoardSession();

/** Sends a copy of a row, and answers the service's word for what became of it. */
export async function processOp(row: SyncOperation): Promise<string | undefined> {
  if (!maySend(row)) throw failure('This local item needs its original host account.', 'host_account_required');
  // The type comes from a stored queue, so it may be one that the table lacks; hasOwn also keeps
  // out inherited names such as 'toString'.
  if (!Object.hasOwn(SENDERS, row.type)) throw failure(`Unknown queue operation ${row.type}`, 'unknown_operation');
  // Normally sendRows has held such a row back already. If one gets here, noteFailure leaves it
  // PENDING and due again after 500 ms.
  const [missing] = pendingDependencies(row);
  if (missing) {
    throw failure(row.type === 'PLAYER_STATUS' ? 'Waiting for player' : WAITS_FOR[missing.kind], 'dependency_pending');
  }
  return SENDERS[row.type](row);
}
