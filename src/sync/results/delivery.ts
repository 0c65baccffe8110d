/** A result's way to the service. Its request is fixed and stored before the first send, and never changes again. */
import { nowISO, uuid } from '../../core/clock';
import { path } from '../../core/paths';
import type { GolfGame, Id, MatchRecord, NightRecord } from '../../data/records';
import type { Played, ResultReceipt } from '../../domain/match/result/shared';
import { playersIn } from '../../domain/players/player-ids';
import type { ServiceReceipt } from '../backend/answers';
import { failure } from '../backend/failure';
import { send } from '../backend/request';
import { guard } from '../backend/session';
import { client } from '../memory';
import { enqueue, isGolfRow, matchEntityOf, queueNeedsReview, queueRows, resultType, unsentRow } from '../queue/rows';
import type { OperationType, ResultEntity, ResultRequest, RowPayload, SyncOperation } from '../records';
import { ensureEntity, matchEntities, saveSide, sharedPlayerId } from '../side';
import { safeGolfPayload, safeResultPayload } from './payloads';
import { GOLF_KEY, vqApplyReceipt } from './receipts';

export const resultKey = (localId: Id, golf: boolean): string => (golf ? GOLF_KEY + localId : localId);

/** What may have arrived changes only by a correction. */
export const isEvidence = (entity: ResultEntity | undefined, row: SyncOperation | undefined): boolean =>
  Boolean(entity?.approvalState || row?.resultRequest || row?.attempts || row?.kept);

/** `night` is missing for Golf. */
export const resultRowPayload = (record: Played, night: NightRecord | undefined): RowPayload => ({
  matchLocalId: record.id,
  winnerLocalPlayerId: record.winnerId || null,
  completedAt: record.completedAt || nowISO(),
  resultPayload: night ? safeResultPayload(night, record as MatchRecord) : safeGolfPayload(record as GolfGame),
});

/** Other devices have their own ids for the players. */
export const withSharedIds = <Record extends Played>(record: Record): Record => ({
  ...record,
  vqParticipantMap: playersIn(record).map(id => ({ localPlayerId: id, canonicalPlayerId: sharedPlayerId(id)! })),
});

const requestOf = (payload: RowPayload, entity: ResultEntity, revision: number | null | undefined): ResultRequest => ({
  expectedRevision: revision,
  clientResultId: entity.clientId,
  winnerOrganizationPlayerId: sharedPlayerId(payload.winnerLocalPlayerId),
  correctsSubmissionId: payload.correctsSubmissionId ?? null,
  correctionReason: payload.correctionReason ?? null,
});

/**
 * A confirmed result answers the attempt that it was scored in, whatever has become of the match since. A correction
 * answers the host who has returned it.
 */
function confirmedRevision({ resultPayload, correctsSubmissionId }: RowPayload): number | null | undefined {
  const { match, golf } = resultPayload ?? {};
  return correctsSubmissionId ? undefined : (match ?? golf)?.vqQuickConfirmed?.expectedRevision;
}

/** True when the result was queued. The capture stores it. */
export function vqCaptureCompletedResult(type: OperationType, localId: Id, payload: RowPayload, hash: string): boolean {
  // Two devices that have the match from a backup may finish it differently.
  const entity = ensureEntity(client.side.entities.results, resultKey(localId, type === 'GOLF_MATCH_COMPLETE'), uuid());
  if (isEvidence(entity, unsentRow(type, localId)) || entity.hash === hash) return false;
  Object.assign(entity, { hash, matchLocalId: localId });
  const row = enqueue(type, localId, payload);
  const revision = confirmedRevision(payload);
  const { winnerLocalPlayerId: winner } = payload;
  // From a backup it comes before its players are known to be the league's, and would name no winner.
  if (revision !== undefined && (!winner || sharedPlayerId(winner))) {
    row.resultRequest = requestOf(payload, entity, revision);
  }
  return true;
}

export async function vqDeliverResult(copy: SyncOperation): Promise<string> {
  const match = matchEntityOf(copy);
  if (!match?.canonicalId) throw failure('Waiting for match', 'dependency_pending');
  const entity = ensureEntity(client.side.entities.results, resultKey(copy.localId, isGolfRow(copy)), uuid());
  const row = queueRows().find(({ id }) => id === copy.id) ?? copy;
  row.resultRequest ??= requestOf(copy.payload, entity, confirmedRevision(copy.payload) ?? match.revision);
  saveSide();
  const { resultRequest } = row;
  if (resultRequest.clientResultId !== entity.clientId) {
    throw failure(
      'This saved request belongs to an earlier submission. Reconcile its receipt.',
      'receipt_identity_conflict',
    );
  }
  const current = guard();
  const { resultPayload, completedAt } = copy.payload;
  const { match: played, golf } = resultPayload ?? {};
  if (played && !played.vqParticipantMap) resultPayload!.match = withSharedIds(played);
  if (golf && !golf.vqParticipantMap) resultPayload!.golf = withSharedIds(golf);
  // What a correction was of may be lost as well, and that the host has returned a result or still looks at it.
  const isForHost = ['awaiting_approval', 'rejected', 'correction_pending'].includes(entity.approvalState!);
  const lost = match.lost && {
    correctsSubmissionId: null,
    correctionReason: null,
    lost: { resultId: entity.canonicalId, revision: 1, isForHost },
  };
  const isCorrection = resultRequest.correctsSubmissionId && !lost;
  const route = path`matches/${match.canonicalId}/${isCorrection ? 'corrections' : 'submissions'}`;
  const body = { ...resultRequest, resultPayload, completedAt, schemaVersion: 1, ...lost };
  const answer = await send<{ result?: ServiceReceipt }>('POST', route, body);
  if (!current()) throw failure('Session changed; result retained for reconciliation.', 'signed_out');
  delete match.lost;
  return vqApplyReceipt(entity, match, answer.result ?? {});
}

/** The host has used the late score: it is the official result now. */
function wasUsedLate({ approvalState }: ResultEntity, localId: Id, golf: boolean): boolean {
  if (approvalState !== 'reconciled') return false;
  const row = queueRows().find(one => one.localId === localId && one.type === resultType(golf));
  const matchId = matchEntities(golf)[localId]?.canonicalId;
  const official = client.side.remote.results.find(result => result.matchId === matchId);
  return Boolean(official) && official!.completedAt === row?.payload.completedAt;
}

export function vqResultStatus(localId: Id, golf = false): ResultReceipt | null {
  const entity = client.side.entities.results[resultKey(localId, golf)];
  if (!entity) return null;
  const row = unsentRow(resultType(golf), localId);
  const held = row && queueNeedsReview(row) ? row : undefined;
  const returned = entity.previousSubmissions?.find(
    ({ id, approvalState }) => id === entity.correctsSubmissionId && approvalState === 'rejected',
  );
  return {
    retryPaused: Boolean(held),
    deliveryError: held?.error?.message ?? null,
    approvalState: wasUsedLate(entity, localId, golf) ? 'accepted' : (entity.approvalState ?? 'pending_submission'),
    deliveryState: entity.deliveryState ?? null,
    submissionId: entity.submissionId ?? null,
    reviewReason: entity.reviewReason ?? null,
    correctionReason: entity.correctionReason ?? null,
    correctionMatchId: (entity.approvalState === 'correcting' && returned?.matchId) || null,
  };
}
