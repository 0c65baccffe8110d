/** How far a night has come: which stages are done, which may be scored, and which fixtures can be played now. */
import type { MatchRecord, NightRecord, StagePlan } from '../../data/records';
import { addFinal, dropOutdatedFinal } from './group-final';
import { finalIsDue, isCancelled, lacksFinal } from './groups';
import { type SchedulingRow, type SchedulingVerdict, VqNightScheduling } from './scheduling';
import { golfStageId, venuePlaces } from './shared-night';
import {
  ensureStagePlans,
  golfGameOf,
  hasFixedMatches,
  isGolfStage,
  isResolved,
  stageMatches,
  statusOfMatches,
  vq46Accepted,
} from './stages/plans';

const sharedGolf = (night: NightRecord, plan: StagePlan) => venuePlaces.sharedCopyOf(golfStageId(night, plan.number));

/** Like a cancelled match, Golf that was cancelled at a board holds up nothing; nor does what a lifted conclusion cut short. */
function golfIsOver(night: NightRecord, plan: StagePlan): boolean {
  if (plan.status === 'completed' || golfGameOf(plan)?.status === 'complete') return true;
  const shared = sharedGolf(night, plan);
  const isCutShort = night.vqConcluded && shared?.matchConfig?.notPlayed;
  return shared?.status === 'cancelled' && !isCutShort && night.status !== 'cancelled';
}

/** Not played, as its night was concluded first. */
export const cutShort = ({ status, notPlayed }: MatchRecord) => status === 'cancelled' && Boolean(notPlayed);

/** The same of a stage, all or some of it. */
export function stageCutShort(night: NightRecord, plan: StagePlan): boolean {
  if (plan.notPlayed || !isGolfStage(plan)) return Boolean(plan.notPlayed) || stageMatches(night, plan).some(cutShort);
  return plan.status !== 'completed' && Boolean(sharedGolf(night, plan)?.matchConfig?.notPlayed);
}

/**
 * A plan's `status` does not tell this: groups and scoresheets wait for accepted results, and for their final. They
 * wait for nothing that a conclusion has cut short, or the night could never be closed once it is reopened.
 */
export function stageDone(night: NightRecord, plan: StagePlan): boolean {
  if (isGolfStage(plan)) return golfIsOver(night, plan);
  const matches = stageMatches(night, plan);
  if (!matches.length || (lacksFinal(night, plan) && !matches.some(cutShort))) return false;
  const isOver = (match: MatchRecord) =>
    vq46Accepted(match) || cutShort(match) || (!plan.vq46Sheet && isCancelled(match));
  return matches.every(hasFixedMatches(plan) ? isOver : isResolved);
}

/** The first stage that is not done. */
export const currentStage = (night: NightRecord): StagePlan | undefined =>
  ensureStagePlans(night).find(plan => !stageDone(night, plan));

export const allNightDone = (night: NightRecord): boolean => ensureStagePlans(night).length > 0 && !currentStage(night);

function syncGolfStage(plan: StagePlan): void {
  const game = golfGameOf(plan);
  if (game) {
    plan.status = game.status === 'complete' ? 'completed' : 'in-progress';
    plan.winnerId = game.winnerId ?? null;
  }
  // A conclusion may have passed over it before the night was reopened.
  if (plan.status === 'cancelled') plan.status = 'not-started';
  if (plan.notPlayed) plan.notPlayed = false;
}

function syncMatchStage(night: NightRecord, plan: StagePlan): void {
  dropOutdatedFinal(night, plan);
  addFinal(night, plan);
  plan.status = finalIsDue(night, plan) ? 'awaiting-playoff' : statusOfMatches(stageMatches(night, plan));
  if (plan.notPlayed && plan.status === 'completed') plan.notPlayed = false;
}

/** A device that was away hears of the night's conclusion first, and of its last results afterwards. */
function wasPlayed(night: NightRecord, plan: StagePlan): boolean {
  const matches = stageMatches(night, plan);
  return matches.length > 0 && matches.every(match => match.status === 'completed');
}

/** Brings the statuses up to date and adds a final that is due. Nothing is saved; a second run changes nothing. */
export function syncNightStages(night: NightRecord): StagePlan[] {
  const plans = ensureStagePlans(night);
  if (night.mode === 'casual') return plans;
  for (const plan of plans) {
    if (night.vqConcluded && plan.status === 'cancelled' && !wasPlayed(night, plan)) continue;
    if (isGolfStage(plan)) syncGolfStage(plan);
    else syncMatchStage(night, plan);
  }
  night.stage = (currentStage(night) ?? plans.at(-1))?.number ?? 1;
  return plans;
}

function matchRow(match: MatchRecord): SchedulingRow {
  const shared = venuePlaces.sharedCopyOf(match.id);
  const waits = match.status === 'completed' && !vq46Accepted(match);
  return {
    id: match.id,
    stage: match.stage,
    players: match.playerIds,
    status: shared?.status ?? (waits ? 'awaiting_approval' : match.status),
    owner: shared?.scoringOwnerDeviceId,
    board: shared?.boardId,
    reserved: shared?.matchConfig?.dispatchDeviceId,
  };
}

const golfRow = (night: NightRecord, plan: StagePlan): SchedulingRow => ({
  id: `golf:${plan.number}`,
  stage: plan.number,
  players: plan.participantIds,
  status: stageDone(night, plan) ? 'completed' : golfGameOf(plan) ? 'in-progress' : 'not-started',
});

/** Judges the night's fixtures as they stand now; only a night whose stages overlap has any to refuse. */
function schedulerOf(night: NightRecord): (fixture: SchedulingRow) => SchedulingVerdict {
  if (!night.allowStageOverlap) return () => ({ ok: true });
  const plans = ensureStagePlans(night);
  const matches = [...night.matches.map(matchRow), ...plans.filter(isGolfStage).map(plan => golfRow(night, plan))];
  return match =>
    VqNightScheduling.evaluate({ matches, match, boardCount: night.boardCount, allowStageOverlap: true, plans });
}

export const vq120LocalEligibility = (night: NightRecord, match: MatchRecord): SchedulingVerdict =>
  schedulerOf(night)(matchRow(match));

export function stageUnlocked(night: NightRecord, plan: StagePlan): boolean {
  if (!night.allowStageOverlap) {
    return ensureStagePlans(night).every(other => other.number >= plan.number || stageDone(night, other));
  }
  const verdictOn = schedulerOf(night);
  if (isGolfStage(plan)) {
    const golf = golfRow(night, plan);
    return golf.status === 'in-progress' || verdictOn(golf).ok;
  }
  return stageMatches(night, plan).some(match => match.status === 'in-progress' || verdictOn(matchRow(match)).ok);
}

export interface PlayableFixture {
  plan: StagePlan;
  m: MatchRecord;
  state: 'in-progress' | 'ready';
}

/** In the order of stages and matches, without `current`. */
export function leaguePlayableFixtures(
  night: NightRecord | null | undefined,
  current?: MatchRecord | null,
): PlayableFixture[] {
  if (!night || night.status === 'cancelled' || night.vqPaused || night.vqConcluded) return [];
  const unlocked = syncNightStages(night).filter(plan => !isGolfStage(plan) && stageUnlocked(night, plan));
  const verdictOn = schedulerOf(night);
  const isPlayable = (match: MatchRecord) =>
    match.status === 'in-progress' || (match.status === 'not-started' && verdictOn(matchRow(match)).ok);
  return unlocked.flatMap(plan =>
    stageMatches(night, plan)
      .filter(match => match.id !== current?.id)
      .filter(match => match.playerIds?.length >= 2 && isPlayable(match))
      .map((m): PlayableFixture => ({ plan, m, state: m.status === 'in-progress' ? 'in-progress' : 'ready' })),
  );
}

export const fixtureState = (night: NightRecord, match: MatchRecord): PlayableFixture['state'] | null =>
  leaguePlayableFixtures(night).find(({ m }) => m.id === match.id)?.state ?? null;
