/** One device scores a match: how it gets the match, reports on it, and gives it up. */
import { nowISO } from '../../src/core/clock';
import { callingDevice, outOfScope } from '../accounts/callers';
import type { LeagueCall } from '../http/call';
import { refuse } from '../http/refusal';
import { wasDeleted } from '../league/deletions';
import type { Db } from '../store/database';
import type { Match, ResultPolicy } from '../store/records';
import { differs, expectRevision } from '../store/revisions';
import {
  type Destination,
  destinationOf,
  expectAvailable,
  expectNotRevoked,
  expectReady,
  isReserved,
  standsAt,
} from './availability';
import { activeBoard } from './boards';
import { deviceOf, isOnline, runningSessions } from './devices';
import {
  cancel,
  changeMatch,
  FREE,
  hasAttempted,
  isOver,
  matchAnswer,
  matchesInSight,
  matchInSight,
  matchOf,
} from './matches';

/**
 * A tournament match gets 'host_review' without a look at any night. Other matches take the policy
 * of their night, and fall back to 'host_review' if no night is found or it has no policy.
 */
export const policyOf = (db: Db, { nightId, eventType }: Match): ResultPolicy =>
  (eventType !== 'tournament' && db.nights.find({ id: nightId ?? '' })?.resultPolicy) || 'host_review';

const callersPlace = (call: LeagueCall) => destinationOf(call.db, call.organizationId, callingDevice(call));

export function claimMatch(call: LeagueCall) {
  const { db, body, session } = call;
  const match = matchInSight(call);
  const here = callersPlace(call);
  // A repeat must be told apart before expectReady, since the first claim has already put the
  // match in progress. If a claim at revision 4 stored attemptRevision 5, the same request again
  // has 4 < 5 and gets the match unchanged, with no second attempt recorded.
  const isRepeat = match.ownerId === here.ownerId && body.revision() < match.attemptRevision!;
  if (isRepeat) return matchAnswer(db, match, 'unchanged');
  expectNotRevoked(session);
  expectReady(match);
  if (isReserved(match) && !standsAt(match, here)) refuse('match_sent_to_another_device');
  expectAvailable(db, match, here);
  expectRevision(call, match);
  // This record outlives the claim: free and releaseMatch look it up to recognise a device that
  // once scored the match, even after the match has gone elsewhere.
  db.attempts.insert({ matchId: match.id, deviceId: callingDevice(call) });
  // Worked out ahead because it is stored by the very change that starts the attempt.
  // isCurrentAttempt later takes only requests with at least this revision.
  const attemptRevision = db.matches.revisionAfter(match.revision);
  // An older copy of the data may have lost an earlier claim.
  const startedAt = [body.has('startedAt') ? body.time('startedAt') : nowISO(), nowISO()].sort()[0]!;
  // The start is the earlier of the device's time and the server's, so a device whose clock is
  // ahead cannot put it in the future.
  const attempt = { attemptRevision, resultPolicy: policyOf(db, match), startedAt };
  return matchAnswer(db, changeMatch(db, match, { ...here, ...attempt, status: 'in_progress' }));
}

/** The work makes one change and stamps it; the same request again gets the match as it stands. */
function changeOnce(call: LeagueCall, action: string, work: (match: Match, stamp: Partial<Match>) => void) {
  const match = matchOf(call);
  // Action, device and revision together identify a request. Only the latest stamp is kept, and
  // changeMatch clears it on any change that brings none, so a request is recognised only until
  // the next such change.
  const lastChange = JSON.stringify([action, call.deviceId, call.body.revision()]);
  // Read before the work runs: work that returns early leaves the revision alone, and the answer
  // is then 'unchanged'.
  const { revision } = match;
  if (match.lastChange !== lastChange) work(match, { lastChange });
  return matchAnswer(call.db, match, match.revision === revision ? 'unchanged' : 'updated');
}

function expectUnfinished(match: Match): void {
  if (match.status === 'awaiting_approval') refuse('review_result_before_releasing');
  if (isOver(match) || !match.published) refuse('match_not_ready');
}

/** The device that the host names must be there, and able to see the match. */
function targetOf(call: LeagueCall, match: Match): Destination {
  const { db, body, organizationId } = call;
  const device = deviceOf(call, body.uuid('targetDeviceId'));
  const destination = destinationOf(db, organizationId, device.id);
  if (device.id === call.deviceId) return destination;
  // runningSessions leaves out expired sessions but not revoked ones, so those are dropped here.
  const sessions = runningSessions(db, organizationId).filter(one => one.deviceId === device.id && !one.revokedAt);
  if (!db.assignments.find({ organizationId, deviceId: device.id })) {
    if (!sessions.length) refuse('tablet_not_paired');
    // A pickup phone passes without a search, because matchesInSight shows it only what it already
    // owns, and this match is just about to be sent to it.
    const wouldSee = sessions.some(
      one => one.kind === 'pickup' || matchesInSight(db, one).some(({ id }) => id === match.id),
    );
    if (!wouldSee) refuse('tablet_not_registered_for_night');
  }
  if (!isOnline(device)) refuse('tablet_offline');
  return destination;
}

/** The match waits, ready, for the device's own claim. */
function sendTo(call: LeagueCall, action: string, expectMovable: (match: Match) => void) {
  // The target is part of the action, so sending the match to tablet A and then to tablet B from
  // the same revision is not taken for one request repeated.
  return changeOnce(call, `${action} ${call.body.uuid('targetDeviceId')}`, (match, stamp) => {
    expectMovable(match);
    expectRevision(call, match);
    const destination = targetOf(call, match);
    expectAvailable(call.db, match, destination);
    // The order of the spreads matters: FREE clears owner, board and progress, then the
    // destination fills in its own place. The status stays 'ready' until the target claims.
    changeMatch(call.db, match, { ...FREE, ...destination, ...stamp });
  });
}

/**
 * A device that names itself has nothing to wait for and starts scoring at once, under all the
 * checks of a claim.
 */
export const dispatchMatch = (call: LeagueCall) =>
  call.body.uuid('targetDeviceId') === call.deviceId ? claimMatch(call) : sendTo(call, 'dispatch', expectReady);

/**
 * Unlike a dispatch, this may take a match that is in progress, and FREE then drops the progress
 * reported so far.
 */
export const takeOverMatch = (call: LeagueCall) => sendTo(call, 'takeover', expectUnfinished);

export function putOnBoard(call: LeagueCall) {
  // Without a board the match is taken off the one it had, and no availability is checked.
  const boardId = call.body.optionalUuid('boardId');
  return changeOnce(call, `board ${boardId}`, (match, stamp) => {
    expectReady(match);
    expectRevision(call, match);
    if (boardId) expectAvailable(call.db, match, { ownerId: null, boardId: activeBoard(call, boardId).id });
    changeMatch(call.db, match, { ...FREE, boardId, ...stamp });
  });
}

function expectOwn(call: LeagueCall, match: Match): void {
  if (call.session && !standsAt(match, callersPlace(call))) outOfScope(call.session);
}

function free(call: LeagueCall, action: string, mayDiscard: boolean) {
  return changeOnce(call, action, (match, stamp) => {
    // Nothing is left to do for a match that is already free. A caller with a session must also
    // have attempted it once; otherwise the checks below decide.
    const isFree = match.status === 'ready' && !isReserved(match);
    // The host may have been quicker than the scorer who gives up.
    if (isFree && (!call.session || hasAttempted(call.db, match.id, call.deviceId))) return;
    expectOwn(call, match);
    expectUnfinished(match);
    expectRevision(call, match);
    if (match.status === 'in_progress' && !mayDiscard) refuse('discard_not_confirmed');
    changeMatch(call.db, match, { ...FREE, ...stamp });
  });
}

export function releaseMatch(call: LeagueCall) {
  const { db, deviceId, params } = call;
  const answer = free(call, 'release', true);
  // Reached only if free did not refuse, so a failed release leaves the attempts as they were. A
  // repeated release passes here again and sets the same mark.
  for (const attempt of db.attempts.all({ matchId: params.match, deviceId: deviceId ?? '' })) {
    db.attempts.update(attempt, { givenUp: true });
  }
  return answer;
}

export const freeBoard = (call: LeagueCall) => free(call, 'free', call.body.flag('confirmDiscard'));

export const cancelMatch = (call: LeagueCall) =>
  changeOnce(call, 'cancel', (match, stamp) => {
    expectOwn(call, match);
    // Has to come before expectUnfinished, which would refuse a cancelled match as over.
    // Cancelling twice is thus no error.
    if (match.status === 'cancelled') return;
    expectUnfinished(match);
    expectRevision(call, match);
    cancel(call.db, match, stamp);
  });

/** The caller scores the match now, and speaks of this attempt, not of an earlier one of its own. */
export const isCurrentAttempt = ({ body, deviceId }: LeagueCall, match: Match): boolean =>
  match.status === 'in_progress' &&
  match.ownerId !== null &&
  match.ownerId === deviceId &&
  body.revision() >= match.attemptRevision!;

/** Progress that is late or another's is no fault of its sender's, and is only ignored. */
export function reportProgress(call: LeagueCall) {
  const { db, body, params } = call;
  const progress = body.record('progressPayload');
  const answer = (syncOutcome: string) => ({ match: { matchId: params.match, syncOutcome } });
  // Asked before matchOf, so that late progress for a deleted match is ignored and not refused.
  if (wasDeleted(call, 'match', params.match)) return answer('ignored');
  const match = matchOf(call);
  const progressPayload = { ...progress, ownerRevision: match.revision };
  // Sequence 7 after a stored 9 is older. If either side has no sequence, the comparison is with
  // NaN and therefore false, so a first report passes.
  const isOlder = Number(progress.sequence) < Number(match.progressPayload?.sequence);
  if (!isCurrentAttempt(call, match) || isOlder || !differs(match, { progressPayload })) return answer('ignored');
  // Written without changeMatch, so lastChange stays and a retried command is still recognised
  // after progress has come in.
  db.matches.update(match, { progressPayload, progressRevision: match.progressRevision + 1 });
  return answer('progressed');
}
