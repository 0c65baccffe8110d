/** A result that the host has returned is edited and sent again, under a new id. The returned one stays as history. */
import { isUuid, uuid } from '../../core/clock';
import { clone } from '../../core/json';
import { state } from '../../data/document';
import type { Id, NightRecord } from '../../data/records';
import type { Played, ResultReceipt } from '../../domain/match/result/shared';
import { golfById, matchById } from '../../domain/open-play';
import { guard } from '../backend/session';
import { client, repaint, SOON, schedule } from '../memory';
import { closeRow, enqueue, isResult, resultType, unsentRows } from '../queue/rows';
import { isFinished } from '../queue/views';
import { runtime } from '../runtime';
import { matchEntities, saveSide } from '../side';
import { resultKey, resultRowPayload, vqResultStatus } from './delivery';
import { vqGetSubmission } from './receipts';
import { shortReason } from './review';

/** Changes a result and the queue, and stores that; when it cannot be stored, both are as they were. */
function storedOrUndone(key: string, work: () => void): void {
  const { side } = client;
  // The work changes the entity in place, so it is copied deeply. Each row is paired with a
  // shallow copy, to tell afterwards whether it was given a new payload.
  const [entity, queue] = [clone(side.entities.results[key]!), side.queue.map(row => [row, { ...row }] as const)];
  try {
    work();
    saveSide();
  } catch (error) {
    side.entities.results[key] = entity;
    // Rows that the work added drop out, as the list is the earlier one. A row whose generation
    // has grown is replaced by its copy; the others stay the same objects.
    side.queue = queue.map(([row, before]) => (row.generation === before.generation ? row : before));
    throw error;
  }
  repaint();
}

/** Or the result could still leave under its old id. */
function requireNoDelivery(): void {
  if (client.running) throw new Error('Wait for the current score delivery to finish.');
}

export async function vqBeginResultCorrection(localId: Id, golf: boolean, why: string): Promise<ResultReceipt | null> {
  const correctionReason = shortReason(why, 'Add a short correction reason.');
  const key = resultKey(localId, golf);
  const entity = client.side.entities.results[key];
  const matchId = matchEntities(golf)[localId]?.canonicalId;
  // The match needs its shared id as well, because the service's copy is compared with it below.
  if (entity?.approvalState !== 'rejected' || !isUuid(entity.submissionId) || !matchId) {
    throw new Error('Only a returned result can begin this correction.');
  }
  requireNoDelivery();
  // The guard is taken before the wait, so that it can tell afterwards whether the session is
  // still the same.
  const current = guard();
  const { submission } = await vqGetSubmission(entity.submissionId);
  if (!current()) throw new Error('Session changed. Sign in before correcting this score.');
  // Asked again, since a delivery may have begun during the wait.
  requireNoDelivery();
  // The local state may be out of date, so the service's own copy decides whether the result is
  // still returned.
  if (
    submission?.id !== entity.submissionId ||
    submission.matchId !== matchId ||
    submission.approvalState !== 'rejected'
  ) {
    throw new Error('This result is no longer awaiting correction. Refresh its status.');
  }
  storedOrUndone(key, () => {
    // The new clientId makes the next send a new submission. While 'correcting' is set, the
    // ordinary capture takes the result for evidence and queues nothing, so edits wait for the
    // explicit submit. The kept submission is where the status finds the match to correct.
    Object.assign(entity, {
      previousSubmissions: [...(entity.previousSubmissions ?? []), submission],
      correctsSubmissionId: submission.id,
      correctionReason,
      clientId: uuid(),
      submissionId: null,
      submissionRevision: null,
      canonicalId: null,
      approvalState: 'correcting',
    });
    // A row left open would carry a request with the old clientId, which delivery refuses as a
    // conflict of identity.
    for (const row of unsentRows()) if (isResult(row) && row.localId === localId) closeRow(row, 'reconciled_rejected');
  });
  return vqResultStatus(localId, golf);
}

/** On a host the league night has an unplayed match of the same id, so the scorer's own copy comes first. */
function scoredGame(localId: Id, golf: boolean): { game?: Played | null; night?: NightRecord } {
  if (golf) return { game: golfById(localId) };
  const nights = state.nights.filter(night => matchById(night, localId));
  // If a host's night and a scorer's copy both hold the id, the last copy that is not cancelled
  // wins; without one, the first night does.
  const night = nights.findLast(({ vqVenueProxy, status }) => vqVenueProxy && status !== 'cancelled') ?? nights[0];
  return { game: matchById(night, localId) ?? runtime().localMatch(localId), night };
}

export function vqSubmitResultCorrection(localId: Id, golf = false): ResultReceipt | null {
  const key = resultKey(localId, golf);
  const entity = client.side.entities.results[key];
  // A second call, as from a double tap, queues nothing more.
  if (entity?.approvalState === 'correction_pending') return vqResultStatus(localId, golf);
  if (entity?.approvalState !== 'correcting' || !isUuid(entity.correctsSubmissionId)) {
    throw new Error('Begin the returned-score correction first.');
  }
  const { game, night } = scoredGame(localId, golf);
  if (!game || !isFinished(game)) throw new Error('Finish correcting the game before sending its result.');
  if (!golf && !night) throw new Error('The original match context is unavailable.');
  const { correctsSubmissionId, correctionReason } = entity;
  storedOrUndone(key, () => {
    entity.approvalState = 'correction_pending';
    // With correctsSubmissionId in the payload, delivery takes the match's current revision
    // instead of the confirmed one, and normally sends to the corrections route. State and row are
    // stored together, so neither is left without the other.
    enqueue(resultType(golf), localId, { ...resultRowPayload(game, night), correctsSubmissionId, correctionReason });
  });
  // Reached only once the row is stored, because a failed save throws before it.
  schedule(SOON);
  return vqResultStatus(localId, golf);
}
