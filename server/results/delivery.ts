/** Scores coming in from the devices that played them. None is ever lost: what cannot count is kept as evidence. */
import { isRecord } from '../../src/core/json';
import { outOfScope } from '../accounts/callers';
import type { LeagueCall } from '../http/call';
import { Fields } from '../http/fields';
import { refuse } from '../http/refusal';
import { wasDeleted } from '../league/deletions';
import type { Db } from '../store/database';
import { toldRevision } from '../store/put-back';
import type { Match, Result, Submission } from '../store/records';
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

/** What the service had before an older copy of its data was put back. */
interface Lost {
  /** The official result has it again. */
  kept: Partial<Result>;
  isForHost: boolean;
}

/** Whether nothing has taken the place of the lost result, whose id is told, or of the lost attempt. */
function isStillFree({ db, organizationId, session, deviceId }: LeagueCall, match: Match, resultId: string | null) {
  const isOwn = ['in_progress', 'awaiting_approval'].includes(match.status) && match.ownerId === deviceId;
  // What a host has seen as official stands, whatever has become of the match since.
  const wasOfficial = resultId && !session;
  if (isOwn || wasOfficial) return true;
  if (match.status !== 'ready' || !session) return match.status === 'ready';
  if (isReserved(match) && !standsAt(match, destinationOf(db, organizationId, deviceId!))) return false;
  // The phone keeps the result and sends it again: the results that open the stage may be on their way, too.
  if (session.kind !== 'board' && isStageLocked(db, match)) refuse('stage_locked', { status: 403 });
  return true;
}

/**
 * Whoever has the night's code may say that something was lost: a device that was sent away brings nothing back, and a
 * phone waits for its stage as for a claim.
 */
function lostIn(call: LeagueCall, match: Match | undefined): Lost | undefined {
  const { db, body, session } = call;
  if (!match || !body.has('lost') || session?.revokedAt || (session && !match.published)) return undefined;
  const told = new Fields(body.record('lost'));
  // Only a host has seen a result corrected.
  const revision = session ? 1 : Math.max(1, toldRevision(told));
  const held = db.results.find({ matchId: match.id });
  if (held) return revision > held.revision ? { kept: { revision }, isForHost: false } : undefined;
  const id = told.optionalUuid('resultId');
  if (!isStillFree(call, match, id)) return undefined;
  return { kept: id && !db.results.find({ id }) ? { id, revision } : {}, isForHost: told.flag('isForHost') };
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

interface Correction {
  correctsSubmissionId: string;
  correctionReason: string;
}

/** The caller has scored the match, or says that this was lost. */
function expectScorer(call: LeagueCall, match: Match | undefined): void {
  const { db, body, session, deviceId, params } = call;
  if (!session || hasAttempted(db, params.match!, deviceId)) return;
  if (!match || !body.has('lost') || !matchInSight(call)) outOfScope(session);
  db.attempts.insert({ matchId: params.match!, deviceId: deviceId! });
}

/** Every device that has known a lost result as official names it by the id that it had. */
const lostResultId = ({ body }: LeagueCall): string | null =>
  body.has('lost') ? new Fields(body.record('lost')).optionalUuid('resultId') : null;

/** The same score, when it has come before. An official result is brought back under one id by every device of the host. */
function arrivedBefore(call: LeagueCall, lost: Lost | undefined): Submission | undefined {
  const { db, body, organizationId, session, deviceId, params } = call;
  const [matchId, resultId] = [params.match!, lostResultId(call)];
  const sender = body.has('lost') && !session ? {} : { deviceId };
  const clientResultId = body.uuid('clientResultId');
  const first = db.submissions.find({ organizationId, matchId, ...sender, clientResultId });
  return first ?? (resultId && !lost ? db.submissions.find({ organizationId, matchId, resultId }) : undefined);
}

/** Whether it counts without the host's looking at it. */
function countsAtOnce({ db }: LeagueCall, match: Match, submission: Submission, score: Score): boolean {
  const policy = match.resultPolicy ?? policyOf(db, match);
  const text = () => db.payloads.textOf(submission.id, 'payload');
  return policy === 'scorer_confirmed' && isConfirmed(score) && isOfUsualLength(match, text());
}

function deliver(call: LeagueCall, correction?: Correction) {
  const { db, params } = call;
  const matchId = params.match!;
  const match = wasDeleted(call, 'match', matchId) ? undefined : matchOf(call);

  // What this score is.
  const lost = lostIn(call, match);
  expectScorer(call, match);
  const first = arrivedBefore(call, lost);
  if (first) return receipt(db, first);
  const score = scoreIn(call);
  const isHostsWord = match && (isHostsOwn(call, match) || Boolean(lost && !call.session));
  const mayCount = isHostsWord || lost || (match && isCurrentAttempt(call, match));

  // What becomes of it.
  const details = { clientResultId: call.body.uuid('clientResultId'), ...correction };
  if (!match || !mayCount) {
    const deliveryState = evidenceState(db, match, score);
    return receipt(db, keepEvidence(call, { ...details, resultId: lostResultId(call), deliveryState }));
  }
  const returned = { id: correction?.correctsSubmissionId, matchId, approvalState: 'rejected' } as const;
  // Its return may have been lost, too.
  if (correction && !lost && !db.submissions.find(returned)) refuse('submission_not_returned');
  if (!keepsAssignment(match, score)) refuse('assigned_rules_changed');
  const submission = keep(call, details);
  if (lost) supersedeWaiting(db, match);
  const isForHost = correction || lost?.isForHost || !(isHostsWord || countsAtOnce(call, match, submission, score));
  if (isForHost) awaitApproval(db, match, submission);
  else accept(db, match, submission, lost?.kept);
  return receipt(db, submission);
}

export const submitResult = (call: LeagueCall) => deliver(call);

export const submitCorrection = (call: LeagueCall) =>
  deliver(call, {
    correctsSubmissionId: call.body.uuid('correctsSubmissionId'),
    correctionReason: call.body.text('correctionReason', 1000),
  });
