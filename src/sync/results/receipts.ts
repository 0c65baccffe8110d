/** What the service says of a result. A receipt changes the entities, never the game. */
import { isUuid } from '../../core/clock';
import { path } from '../../core/paths';
import type { Id } from '../../data/records';
import type { ResultSubmission, ServiceReceipt } from '../backend/answers';
import { failure } from '../backend/failure';
import { get } from '../backend/request';
import { activeOrg, type Guard } from '../backend/session';
import { client } from '../memory';
import type { MatchEntity, ResultEntity } from '../records';
import { matchEntities, saveSide } from '../side';

/** The key of a Golf game's result begins with this. */
export const GOLF_KEY = 'golf:';

const DELIVERY_STATES: unknown[] = ['matched', 'conflict', 'superseded'];
/**
 * Turns the approval of a result into the status of its match. A state that is not listed gives
 * undefined, which vqApplyReceipt refuses.
 */
const MATCH_STATUS = new Map<unknown, string>([
  ['awaiting_approval', 'awaiting_approval'],
  ['accepted', 'completed'],
  ['rejected', 'in_progress'],
]);

/**
 * Changes both entities in place and answers a word for the outcome; saving is left to the caller.
 * The checks that throw come before the first assignment, so a refused receipt leaves both
 * entities as they were.
 */
export function vqApplyReceipt(entity: ResultEntity, match: MatchEntity, receipt: ServiceReceipt): string {
  const { approvalState, submissionId, submissionRevision, matchRevision, evidenceId, deliveryState } = receipt;
  const ofThisMatch = receipt.matchId === match.canonicalId;
  // An evidence receipt is handled first, because its approval state need not be one that
  // MATCH_STATUS knows. It marks the result as reconciled and leaves the match entity alone.
  if (isUuid(evidenceId) && ofThisMatch && DELIVERY_STATES.includes(deliveryState)) {
    Object.assign(entity, { evidenceId, deliveryState, approvalState: 'reconciled' });
    return deliveryState!;
  }
  const status = MATCH_STATUS.get(approvalState);
  // An accepted result must carry the id of the final result; the other two states need only the
  // id of the submission.
  if (!status || !isUuid(approvalState === 'accepted' ? receipt.resultId : submissionId)) {
    throw failure('The server did not confirm a durable result receipt.', 'receipt_contract_invalid');
  }
  if (!ofThisMatch) throw failure('Result receipt belongs to another match.', 'receipt_identity_conflict');
  // Revisions are compared only within one submission, since another submission has a count of its
  // own. A receipt without a revision gives NaN, which is not less than anything, so it does not
  // count as older.
  const older = Number(submissionRevision) < (entity.submissionRevision ?? 0);
  if (submissionId === entity.submissionId && older) return 'stale_receipt_retained';

  // Submission id, revision and time of receipt fall back to what is held. The review fields do
  // not: a new receipt without a reason clears the reason of an earlier rejection.
  Object.assign(entity, {
    submissionId: submissionId || entity.submissionId || null,
    canonicalId: receipt.resultId || null,
    approvalState,
    submissionRevision: Number(submissionRevision) || entity.submissionRevision || null,
    receivedAt: receipt.receivedAt || entity.receivedAt || null,
    reviewedAt: receipt.reviewedAt || null,
    reviewReason: receipt.reviewReason || null,
  });
  // The match moves only if the receipt is at least as new as what is known of it. With revision 5
  // held, a receipt for 4 updates the result but not the match.
  if (Number(matchRevision) >= (match.revision ?? 0)) {
    Object.assign(match, { revision: matchRevision || match.revision, status });
  }
  return receipt.syncOutcome || 'received';
}

/**
 * With revision 3 held, a listed 2 is old and a listed 4 is news. Another 3 is news only under a
 * different submission id or with a changed approval, and a reconciled result does not count as
 * changed.
 */
function tellsNews({ id, revision, approvalState }: ResultSubmission, entity: ResultEntity): boolean {
  const held = entity.submissionRevision ?? 0;
  if (revision < held) return false;
  const decidedSince = approvalState !== entity.approvalState && entity.approvalState !== 'reconciled';
  return revision > held || id !== entity.submissionId || decidedSince;
}

/** Answers whether any result has changed. */
function vqMergeSubmissionStates(submissions: ResultSubmission[]): boolean {
  const { results } = client.side.entities;
  // Each result can be found by its client id and, once it has one, by its submission id, so a
  // submission whose first receipt was lost still finds its result.
  const keys = new Map<unknown, string>();
  for (const [key, { submissionId, clientId }] of Object.entries(results)) {
    keys.set(clientId, key);
    if (submissionId) keys.set(submissionId, key);
  }
  let changed = false;
  for (const listed of submissions) {
    const key = keys.get(listed.id) ?? keys.get(listed.clientResultId);
    if (!key) continue;
    const golf = key.startsWith(GOLF_KEY);
    // A Golf key such as golf:g1 is cut to g1 to find the match entity, while other results share
    // their key with the match.
    const match = matchEntities(golf)[golf ? key.slice(GOLF_KEY.length) : key];
    if (!match || match.canonicalId !== listed.matchId || !tellsNews(listed, results[key]!)) continue;
    // The receipt is given the match's own revision, so for a match that has one the comparison in
    // vqApplyReceipt holds: the status moves and the revision stays.
    const ids = { submissionId: listed.id, submissionRevision: listed.revision, matchRevision: match.revision };
    vqApplyReceipt(results[key]!, match, { ...listed, ...ids });
    changed = true;
  }
  return changed;
}

export interface SubmissionPage {
  submissions: ResultSubmission[];
  /** The `beforeId` of the next, older page. */
  nextCursor?: Id | null;
}

/**
 * Without a filter it asks for the results that await approval. An empty beforeId is left out of
 * the query, which asks for the first page.
 */
export async function vqListSubmissions(
  filter: { state?: string; beforeId?: Id | null } = {},
): Promise<SubmissionPage> {
  if (!activeOrg()) throw failure('Sign in to review results.', 'signed_out');
  const { state = 'awaiting_approval', beforeId } = filter;
  return get(`result-submissions?${new URLSearchParams({ state, ...(beforeId && { beforeId }) })}`);
}

export const vqGetSubmission = (id: Id): Promise<{ submission: ResultSubmission; canReview?: boolean }> =>
  get(path`result-submissions/${id}`);

export async function vqRefreshSubmissionStates(current: Guard): Promise<void> {
  const { submissions } = await vqListSubmissions({ state: 'all' });
  // The session may have changed while the request ran, and the answer must not be merged into the
  // entities of another one.
  if (!current()) return;
  if (!Array.isArray(submissions)) throw new Error('The service did not return result receipts.');
  // The side document is written only if some receipt brought news.
  if (vqMergeSubmissionStates(submissions)) saveSide();
}
