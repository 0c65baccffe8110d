/** Results that the host types in: for a match whose device is gone, or in place of a wrong one. */
import { mayBeginEarly } from '../../src/domain/nights/scheduling';
import type { LeagueCall } from '../http/call';
import { refuse } from '../http/refusal';
import { configurationOf, stagesOf } from '../league/configuration';
import type { Db } from '../store/database';
import type { Match, Result, Submission } from '../store/records';
import { expectRevision, once } from '../store/revisions';
import { isReserved } from '../venue/availability';
import { changeMatch, matchesOfSameEvent, matchOf, templateOf } from '../venue/matches';
import { awaitApproval, keep, receipt, scoreIn } from './delivery';
import { accept } from './official';
import { figuresOf, haveSameWinners, keepsAssignment } from './score';

/**
 * The one path of all three exports. expectState runs before keep, so a refused call stores no
 * submission. take then decides what the stored one does to the match, and the receipt is built
 * last, with the match's revision as it is by then.
 */
function enter(
  call: LeagueCall,
  action: string,
  expectState: (call: LeagueCall, match: Match) => void,
  take: (db: Db, match: Match, submission: Submission) => void,
) {
  const match = matchOf(call);
  return once(call, `${action} ${match.id}`, operationId => {
    expectState(call, match);
    if (!keepsAssignment(match, scoreIn(call))) refuse('assigned_rules_changed');
    const submission = keep(call, { clientResultId: operationId, reason: call.body.text('reason', 1000) });
    take(call.db, match, submission);
    return receipt(call.db, submission);
  });
}

/**
 * A finished match is reported before the revision is compared, so a host with an old copy learns
 * that there is a result already, not merely that its copy is out of date.
 */
function expectNoResult(call: LeagueCall, match: Match): void {
  if (match.status === 'completed' || match.status === 'awaiting_approval') refuse('match_already_finalized');
  expectRevision(call, match);
  if (match.status === 'cancelled') refuse('match_not_ready');
}

/** Who plays the later match may follow from who won this one. What was published before the result cannot. */
function dependsOn(db: Db, later: Match, match: Match, result: Result): boolean {
  if (later.createdAt <= result.createdAt) return false;
  const isLaterStage = (later.stageNumber ?? 1) > (match.stageNumber ?? 1);
  // Outside a night one shared player is enough: a match of a and b touches a later one of b and
  // c.
  if (!match.nightId) return isLaterStage || later.participantIds.some(id => match.participantIds.includes(id));
  // In a night, a match that is not of a later stage depends on the result only as a vq46Final.
  // One of a later stage does unless its plan lets it begin early.
  if (!isLaterStage) return Boolean(templateOf(later).vq46Final);
  const plan = stagesOf(configurationOf(db, match.nightId)).find(({ number }) => number === later.stageNumber);
  return Boolean(plan) && !mayBeginEarly(plan);
}

function expectAmendable(call: LeagueCall, match: Match): void {
  const { db } = call;
  const result = db.results.find({ matchId: match.id }) ?? refuse('result_not_accepted');
  expectRevision(call, result);
  // With the same winners nobody's place elsewhere changes, so a 3:1 corrected to 3:2 passes even
  // when later matches have been played.
  if (haveSameWinners(result.players, figuresOf(match, scoreIn(call)))) return;
  const begun = matchesOfSameEvent(db, match).filter(other => other.status === 'completed' || isReserved(other));
  const dependent = begun.filter(other => dependsOn(db, other, match, result));
  // The order sorts the cases: first any dependent match other than the final, then a final
  // already played. What is left for the last refusal is a final that is reserved but not
  // completed.
  if (dependent.some(other => !isFinalOf(match, other))) refuse('dependent_matches_started');
  if (dependent.some(final => final.status === 'completed')) refuse('final_already_played');
  if (dependent.length) refuse('final_already_taken');
}

const isFinalOf = (match: Match, other: Match): boolean =>
  Boolean(templateOf(match).vq46Group && templateOf(other).vq46Final) && match.stageNumber === other.stageNumber;

/** Nobody takes the final of two groups before the host has said who plays it after the correction. */
function amend(db: Db, match: Match, submission: Submission): void {
  // The old winners must be read before accept takes the new score in the next line.
  const { players } = db.results.find({ matchId: match.id })!;
  if (haveSameWinners(players, accept(db, match, submission).players)) return;
  for (const final of matchesOfSameEvent(db, match).filter(other => isFinalOf(match, other))) {
    if (final.status !== 'ready' || isReserved(final)) continue;
    changeMatch(db, final, { matchConfig: { ...final.matchConfig, awaitsFinalists: true } });
  }
}

/**
 * awaitApproval leaves the match awaiting_approval, so a further manual or finalize operation is
 * refused by expectNoResult.
 */
export const submitManualResult = (call: LeagueCall) => enter(call, 'manual', expectNoResult, awaitApproval);

export const finalizeMatch = (call: LeagueCall) => enter(call, 'finalize', expectNoResult, accept);

export const amendResult = (call: LeagueCall) => enter(call, 'amend', expectAmendable, amend);
