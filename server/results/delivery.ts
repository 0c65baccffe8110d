/** Scores coming in from the devices that played them. None is ever lost: what cannot count is kept as evidence. */
import { isRecord } from '../../src/core/json';
import { outOfScope } from '../accounts/callers';
import type { LeagueCall } from '../http/call';
import { Fields } from '../http/fields';
import { refuse } from '../http/refusal';
import { wasDeleted } from '../league/deletions';
import type { Db } from '../store/database';
import { toldRevision } from '../store/put-back';
import type { Match, Submission } from '../store/records';
import { destinationOf, isReserved, isStageLocked, standsAt } from '../venue/availability';
import { isCurrentAttempt, policyOf } from '../venue/claims';
import { changeMatch, hasAttempted, matchInSight, matchOf, supersedeWaiting } from '../venue/matches';
import { accept, evidenceState } from './official';
import { isOfUsualLength, keepsAssignment, type Score } from './score';

export const scoreIn = ({ body }: LeagueCall): Score => ({
  winnerId: body.optionalUuid('winnerOrganizationPlayerId'),
  payload: body.record('resultPayload'),
});

export function keep(call: LeagueCall, details: Partial<Submission> & { clientResultId: string }): Submission {
  const { db, body, organizationId, deviceId, params } = call;
  if (db.submissions.find({ organizationId, clientResultId: details.clientResultId })) refuse('id_already_used');
  const { winnerId, payload } = scoreIn(call);
  const origin = { organizationId, matchId: params.match, deviceId };
  const submission = db.submissions.insert({ ...origin, winnerId, completedAt: body.time('completedAt'), ...details });
  db.payloads.insert({ id: submission.id, payload });
  return submission;
}

export function receipt(db: Db, submission: Submission) {
  const { id, matchId, approvalState, deliveryState, resultId, reviewedAt, reviewReason } = submission;
  if (deliveryState) return { result: { evidenceId: id, matchId, deliveryState } };
  return {
    result: {
      submissionId: id,
      matchId,
      approvalState,
      resultId,
      submissionRevision: submission.revision,
      matchRevision: db.matches.find({ id: matchId })!.revision,
      receivedAt: submission.createdAt,
      reviewedAt,
      reviewReason,
    },
  };
}

export function awaitApproval(db: Db, match: Match, submission: Submission): void {
  db.submissions.update(submission, { approvalState: 'awaiting_approval' });
  changeMatch(db, match, { status: 'awaiting_approval' });
}

/** The host played it on its own device, without a claim. */
function isHostsOwn({ db, body, session, deviceId }: LeagueCall, match: Match): boolean {
  if (session) return false;
  if (!match.published) return match.status === 'in_progress';
  const isOfFreedAttempt = hasAttempted(db, match.id, deviceId) && body.revision() < match.revision;
  return match.status === 'ready' && !isOfFreedAttempt;
}

/**
 * The service had this result, or the attempt, before an older copy of its data was put back. Whoever has the night's code
 * may say so: a device that was sent away brings nothing back, and a phone waits for its stage as for a claim.
 */
function lostIn({ db, body, organizationId, session, deviceId }: LeagueCall, match: Match | undefined) {
  const isHeard = body.has('lost') && !session?.revokedAt;
  if (!isHeard || !match || (session && !match.published)) return undefined;
  const told = new Fields(body.record('lost'));
  // Only a host has seen a result corrected.
  const revision = session ? 1 : Math.max(1, toldRevision(told));
  const held = db.results.find({ matchId: match.id });
  if (held) return revision > held.revision ? { kept: { revision }, isForHost: false } : undefined;
  const id = told.optionalUuid('resultId');
  const isOwn = ['in_progress', 'awaiting_approval'].includes(match.status) && match.ownerId === deviceId;
  // What a host has seen as official stands, whatever has been begun since.
  const isSentHere = () => !isReserved(match) || standsAt(match, destinationOf(db, organizationId, deviceId!));
  const isOnOffer = match.status === 'ready' && (!session || isSentHere());
  // The phone keeps the result and sends it again: the results that open the stage may be on their way, too.
  if (isOnOffer && session && session.kind !== 'board' && isStageLocked(db, match)) {
    refuse('stage_locked', { status: 403 });
  }
  const isFree = isOnOffer || isOwn || (id && !session && match.status !== 'cancelled');
  const kept = { ...(id && !db.results.find({ id }) && { id, revision }) };
  return isFree ? { kept, isForHost: told.flag('isForHost') } : undefined;
}

/** A device that is out of order, or its holder, can send late scores without end. */
const LATE_SCORES_KEPT = 5;

function keepEvidence(call: LeagueCall, details: Partial<Submission> & { clientResultId: string }): Submission {
  const { db, deviceId } = call;
  const submission = keep(call, details);
  const late = db.submissions.all({ matchId: submission.matchId, deviceId }).filter(one => one.deliveryState);
  for (const { id } of late.slice(0, -LATE_SCORES_KEPT)) db.submissions.remove({ id });
  return submission;
}

const isConfirmed = ({ payload: { confirmation } }: Score) =>
  isRecord(confirmation) && confirmation.contract === 'vq-confirmed-v1' && confirmation.confirmed === true;

function deliver(call: LeagueCall, correction?: { correctsSubmissionId: string; correctionReason: string }) {
  const { db, body, organizationId, session, deviceId, params } = call;
  const matchId = params.match!;
  const match = wasDeleted(call, 'match', matchId) ? undefined : matchOf(call);
  const lost = lostIn(call, match);
  if (session && !hasAttempted(db, matchId, deviceId)) {
    // The attempt may be lost, too; what cannot count any more is evidence as ever.
    if (!body.has('lost') || !match || !matchInSight(call)) outOfScope(session);
    db.attempts.insert({ matchId, deviceId: deviceId! });
  }
  const details = { clientResultId: body.uuid('clientResultId'), ...correction };
  // An official result is brought back under one id by every device of the host.
  const sender = body.has('lost') && !session ? {} : { deviceId };
  const { clientResultId } = details;
  const first = db.submissions.find({ organizationId, matchId, ...sender, clientResultId });
  if (first) return receipt(db, first);

  const score = scoreIn(call);
  const needsNoClaim = match && (isHostsOwn(call, match) || (lost && !session));
  if (!match || !(needsNoClaim || lost || isCurrentAttempt(call, match))) {
    return receipt(db, keepEvidence(call, { ...details, deliveryState: evidenceState(db, match, score) }));
  }
  const wasReturned = () =>
    db.submissions.find({ id: correction!.correctsSubmissionId, matchId, approvalState: 'rejected' });
  // Its return may have been lost, too.
  if (correction && !lost && !wasReturned()) refuse('submission_not_returned');
  if (!keepsAssignment(match, score)) refuse('assigned_rules_changed');
  const submission = keep(call, details);
  const policy = match.resultPolicy ?? policyOf(db, match);
  const isUsual = () => isOfUsualLength(match, db.payloads.textOf(submission.id, 'payload'));
  const countsAtOnce = needsNoClaim || (policy === 'scorer_confirmed' && isConfirmed(score) && isUsual());
  if (lost) supersedeWaiting(db, match);
  if (countsAtOnce && !correction && !lost?.isForHost) accept(db, match, submission, lost?.kept);
  else awaitApproval(db, match, submission);
  return receipt(db, submission);
}

export const submitResult = (call: LeagueCall) => deliver(call);

export const submitCorrection = (call: LeagueCall) =>
  deliver(call, {
    correctsSubmissionId: call.body.uuid('correctsSubmissionId'),
    correctionReason: call.body.text('correctionReason', 1000),
  });
