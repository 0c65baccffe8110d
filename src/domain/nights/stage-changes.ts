/** What may be done to a stage of a running night before its first score. Nothing is saved here. */
import type { MatchRecord, NightRecord, StagePlan } from '../../data/records';
import { adopt } from '../match/contract';
import { isTargetGame, isX01 } from '../sides/sides';
import { syncNightStages } from './progress';
import { ensureStagePlans, updateNightParticipants } from './stage-plans';

/** Groups and scoresheets stay as they were generated. */
export const hasFixedMatches = (plan: StagePlan): boolean => Boolean(plan.vq46Groups || plan.vq46Sheet);

export const mayPlayInTeams = (plan: StagePlan): boolean =>
  isX01(plan) || isTargetGame(plan) || plan.challengeGame === 'party-half-it';

/**
 * Puts a plan and its matches in the place of the stage of that number, or after the last one. Both are made
 * beforehand, so that whatever is wrong with them is refused before the night changes.
 */
export function putStage(night: NightRecord, plan: StagePlan, matches: MatchRecord[]): void {
  const others = ensureStagePlans(night).filter(other => other.number !== plan.number);
  night.stagePlans = [...others, plan].sort((a, b) => a.number - b.number);
  night.matches = [...night.matches.filter(match => match.stage !== plan.number), ...matches];
  for (const match of matches) adopt(match, night);
  updateNightParticipants(night);
  syncNightStages(night);
}
