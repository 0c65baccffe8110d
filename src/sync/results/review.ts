/** The host's word on a result. Each has an id that is stored before it is sent, so that a lost answer does no harm. */
import { isUuid, uuid } from '../../core/clock';
import { clone, isRecord } from '../../core/json';
import { path } from '../../core/paths';
import type { Id, IsoTime } from '../../data/records';
import type { ServiceReceipt } from '../backend/answers';
import { failure } from '../backend/failure';
import { send } from '../backend/request';
import { activeOrg, guard } from '../backend/session';
import { client } from '../memory';
import { pullShared } from '../pull/pull';
import type { ManualResultOperation } from '../records';
import { saveSide } from '../side';

const LONGEST_REASON = 1000;

/**
 * The reason is trimmed before it is measured: 1000 characters pass, 1001 do not, and blanks alone
 * count as empty. The caller supplies the words of the refusal.
 */
export function shortReason(reason: unknown, refusal: string): string {
  const text = String(reason ?? '').trim();
  if (!text || text.length > LONGEST_REASON) throw new Error(refusal);
  return text;
}

export interface ReviewDecision {
  expectedRevision: number;
  operationId: Id;
  decision: 'accepted' | 'rejected';
  reason?: string;
}

/**
 * The caller makes and stores the operationId, and must send the same one again when it repeats a
 * decision. Nothing is stored here.
 */
export async function vqReviewSubmission(submissionId: Id, review: ReviewDecision): Promise<ServiceReceipt> {
  const { expectedRevision, operationId, decision, reason = '' } = review;
  if (!isUuid(operationId)) throw new Error('A saved review operation is required.');
  // Taken before the request, so that the check after it can tell whether the session is still the
  // same.
  const current = guard();
  const body = { expectedRevision, operationId, decision, reason };
  const { result } = await send<{ result?: ServiceReceipt }>(
    'POST',
    path`result-submissions/${submissionId}/review`,
    body,
  );
  if (!current()) throw failure('Session changed; reconcile the review after signing in.', 'signed_out');
  // The answer must name this submission and this decision and carry a match revision of at least
  // 1. An acceptance must also bring a result id. Anything less counts as unconfirmed, though the
  // service may have acted.
  const proved =
    result?.submissionId === submissionId &&
    result.approvalState === decision &&
    Number.isInteger(result.matchRevision) &&
    result.matchRevision! >= 1 &&
    (decision !== 'accepted' || isUuid(result.resultId));
  if (!proved) {
    throw failure('The service did not confirm this saved review. Retry the same decision.', 'review_receipt_invalid');
  }
  // Pulled only after the proof, so that the local records catch up with the decision before the
  // caller goes on.
  await pullShared();
  return result;
}

export interface ManualResult {
  expectedRevision: number;
  winnerOrganizationPlayerId?: Id | null;
  resultPayload: unknown;
  completedAt: IsoTime;
  reason: string;
}

/**
 * Checks the input, then finds or creates the operation and saves it before anything is sent. If
 * the answer is lost, the next call with the same input finds the same operationId.
 */
function savedOperation(matchId: Id, manual: ManualResult): ManualResultOperation {
  const { expectedRevision, winnerOrganizationPlayerId = null, resultPayload, completedAt } = manual;
  if (!isUuid(matchId)) throw new Error('A valid match is required.');
  const reason = shortReason(manual.reason, 'Add a short reason for the manual result.');
  if (!isRecord(resultPayload)) throw new Error('Manual result evidence is required.');
  if (typeof completedAt !== 'string' || Number.isNaN(Date.parse(completedAt))) {
    throw new Error('Manual result completion time is invalid.');
  }
  const organization = activeOrg();
  if (!organization) throw failure('Sign in as Venue Host.', 'signed_out');

  // The order of these fields matters, because a repeat is recognised by comparing their JSON
  // text. A field added or moved here would make a saved operation look different from its own
  // repeat.
  const fields = {
    expectedRevision: Number(expectedRevision),
    winnerOrganizationPlayerId,
    resultPayload: clone(resultPayload),
    completedAt,
    reason,
    schemaVersion: 1,
  };
  // One operation is kept for each match in each organization, so a change of organization does
  // not meet the other's entry.
  const key = `${organization.id}:${matchId}`;
  const known = client.side.manualResults?.[key];
  const same = known && JSON.stringify(known.fields) === JSON.stringify(fields);
  // Changed evidence is refused while the earlier operation has no receipt, since the service may
  // already hold it. Once there is a receipt, different evidence gets a new operationId and
  // replaces the entry.
  if (known && !same && !known.receipt) {
    throw new Error('A previous manual result is unconfirmed. Retry its original evidence before changing it.');
  }
  const operation = same ? known : { operationId: uuid(), fields };
  client.side.manualResults = { ...client.side.manualResults, [key]: operation };
  saveSide();
  return operation;
}

export async function vq10SubmitManualHostResult(matchId: Id, manual: ManualResult): Promise<ServiceReceipt> {
  const operation = savedOperation(matchId, manual);
  // An operation with a receipt is not sent again; a repeat only pulls and answers the saved
  // receipt.
  if (!operation.receipt) {
    const current = guard();
    const body = { ...operation.fields, operationId: operation.operationId };
    const { result } = await send<{ result?: ServiceReceipt }>('POST', path`matches/${matchId}/manual-result`, body);
    if (!current()) throw failure('Session changed; refresh before continuing.', 'signed_out');
    // A manual result is confirmed only as awaiting approval, so a receipt in another state is
    // refused and the operation stays open for a retry.
    if (result?.matchId !== matchId || result.approvalState !== 'awaiting_approval' || !isUuid(result.submissionId)) {
      throw failure('The server did not confirm the manual result receipt.', 'receipt_contract_invalid');
    }
    // This is the object that savedOperation put into manualResults, so the receipt set here is
    // what saveSide stores.
    operation.receipt = result;
    saveSide();
  }
  await pullShared();
  // A copy, so that the caller cannot change the saved receipt.
  return clone(operation.receipt);
}
