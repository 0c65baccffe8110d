/** The host's look at scores: those that wait for approval, and late ones that name another winner. */
import { nowISO } from '../../src/core/clock';
import { outOfScope } from '../accounts/callers';
import { type LeagueCall, lookUp } from '../http/call';
import { Fields } from '../http/fields';
import { Packed } from '../http/packed';
import { refuse } from '../http/refusal';
import type { Db } from '../store/database';
import type { Match, Submission } from '../store/records';
import { expectRevision, once, revise } from '../store/revisions';
import { changeMatch, matchOf } from '../venue/matches';
import { receipt } from './delivery';
import { accept, payloadOf } from './official';

/**
 * Lists submissions in pages, shows one with its score, and lets a host settle those that wait. A
 * decision goes through `once`, has its state and revision checked, and then hands match and
 * submission to `accept` or to `giveBack`. Late scores take a path of their own: `listConflicts`
 * gives out the open ones, oldest first, and storing a `resolution` takes a score out of the next
 * answer.
 */
const PAGE = 50;
/** In characters: each score holds a whole match. */
const LONGEST_PAGE = 8_000_000;

export const submissionView = (submission: Submission) => ({
  id: submission.id,
  matchId: submission.matchId,
  clientResultId: submission.clientResultId,
  revision: submission.revision,
  approvalState: submission.approvalState,
  resultId: submission.resultId,
  winnerOrganizationPlayerId: submission.winnerId,
  completedAt: submission.completedAt,
  receivedAt: submission.createdAt,
  reviewedAt: submission.reviewedAt,
  reviewReason: submission.reviewReason,
  correctsSubmissionId: submission.correctsSubmissionId,
  correctionReason: submission.correctionReason,
});

/** Evidence is left out: a device takes every row for a receipt, and one that is none fails its pull. */
function submissionsPage({ db, organizationId, session }: LeagueCall, state: string, beforeId: string | null): Packed {
  // Both forms of the device test hold one placeholder, so the arguments stay in line: without a
  // session, null is bound and `? IS NULL` lets every device's rows through. A `beforeId` that
  // names no submission of this league makes the inner select null, and the page starts at the
  // newest. One row more than a page is read, to learn whether more follow.
  const found = db.submissions.select(
    `organizationId = ? AND ${session ? 'deviceId = ?' : '? IS NULL'} AND approvalState = coalesce(?, approvalState)
      AND rowid < coalesce((SELECT rowid FROM submissions WHERE organizationId = ? AND id = ?), rowid + 1)
      ORDER BY rowid DESC LIMIT ${PAGE + 1}`,
    organizationId,
    session?.deviceId ?? null,
    state === 'all' ? null : state,
    organizationId,
    beforeId,
  );
  const submissions = found.slice(0, PAGE).map(submissionView);
  // With 51 rows found, the cursor is the id of the 50th, the last one shown, and the next page
  // starts below it. With 50 or fewer it is null.
  return new Packed(JSON.stringify({ submissions, nextCursor: found[PAGE] ? found[PAGE - 1]!.id : null }));
}

export function listSubmissions(call: LeagueCall): Packed {
  const asked = new Fields({ state: 'awaiting_approval', ...call.query });
  const state = asked.oneOf('state', ['all', 'awaiting_approval', 'accepted', 'rejected']);
  const beforeId = asked.optionalText('beforeId');
  const page = () => submissionsPage(call, state, beforeId);
  if (beforeId) return page();
  // The key names what the first page varies by within a league: state and device. A later page
  // also depends on its cursor, which the key lacks, so it is read afresh above.
  return call.db.kept(call.organizationId, `submissions ${state} ${call.session?.deviceId}`, page);
}

const submissionOf = (call: LeagueCall): Submission =>
  lookUp(call, call.db.submissions, call.params.submission, 'submission_not_found');

export function readSubmission(call: LeagueCall) {
  const { db, session } = call;
  const submission = submissionOf(call);
  if (session && session.deviceId !== submission.deviceId) outOfScope(session);
  return {
    submission: { ...submissionView(submission), resultPayload: payloadOf(db, submission.id) },
    canReview: !session,
  };
}

/** The match is its scorer's again, and whatever comes next is for the host to see. */
function giveBack(db: Db, match: Match, submission: Submission): void {
  db.submissions.update(submission, { approvalState: 'rejected', reviewedAt: nowISO() });
  // A match that was not published counts as begun even without an attempt. A published one
  // without an attempt goes back to `ready`, and its result policy is left out of the change.
  const wasBegun = match.attemptRevision !== null || !match.published;
  changeMatch(db, match, wasBegun ? { status: 'in_progress', resultPolicy: 'host_review' } : { status: 'ready' });
}

export function reviewSubmission(call: LeagueCall) {
  const { db, body } = call;
  const submission = submissionOf(call);
  const decision = body.oneOf('decision', ['accepted', 'rejected']);
  // The checks stand inside the callback: once rejected, a submission no longer awaits approval,
  // and a repeat that ran them again would be refused as stale.
  return once(call, `${decision} ${submission.id}`, () => {
    if (submission.approvalState !== 'awaiting_approval') refuse('stale_revision');
    expectRevision(call, submission);
    revise(db.submissions, submission, { reviewReason: body.optionalText('reason', 1000) });
    (decision === 'accepted' ? accept : giveBack)(db, matchOf(call, submission.matchId), submission);
    return receipt(db, submission);
  });
}

/** Late scores that a host may use: they name another winner, or their match has still to be played to its end. */
const OPEN_EVIDENCE = `resolution IS NULL AND (deliveryState = 'conflict' OR deliveryState = 'superseded'
  AND matchId IN (SELECT id FROM matches WHERE published AND status IN ('ready', 'in_progress')))`;

/** The oldest come first, and the next when these have been resolved. */
export function listConflicts({ db, organizationId }: LeagueCall) {
  const conflicts: object[] = [];
  let length = 0;
  for (const { id, matchId, createdAt } of db.submissions.select(
    `organizationId = ? AND ${OPEN_EVIDENCE} ORDER BY rowid LIMIT ${PAGE}`,
    organizationId,
  )) {
    const resultPayload = payloadOf(db, id);
    length += JSON.stringify(resultPayload).length;
    // The first score goes in however long it is, or it would block the list for good. After one
    // of 5,000,000 characters, one of 4,000,000 waits for the next call.
    if (conflicts.length && length > LONGEST_PAGE) break;
    conflicts.push({ id, matchId, receivedAt: createdAt, resultPayload });
  }
  return { conflicts };
}

export function resolveConflict(call: LeagueCall) {
  const submission = submissionOf(call);
  if (!submission.deliveryState) refuse('submission_not_found');
  const resolution = call.body.oneOf('resolution', ['kept_official']);
  // Only the resolution is written; the match is not changed here.
  call.db.submissions.update(submission, { resolution });
  return { id: submission.id, resolution };
}
