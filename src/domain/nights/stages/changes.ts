/** What may be done to a stage of a running night before its first score. Nothing is saved here. */
import { isRecord } from '../../../core/json';
import type { MatchRecord, NightRecord, PlayerId, StagePlan } from '../../../data/records';
import { adopt } from '../../match/contract';
import { isTargetGame, isX01 } from '../../sides/sides';
import { syncNightStages } from '../progress';
import type { StageTeamSetup } from '../records';
import { ensureStagePlans, stageStarted, updateNightParticipants } from './plans';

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

/** Leavers leave their side, and each newcomer joins the smaller one. */
function sidesFor({ sides: before, startingSideKey }: StageTeamSetup, players: readonly PlayerId[]): StageTeamSetup {
  const sides = before.map(side => ({ ...side, playerIds: side.playerIds.filter(id => players.includes(id)) }));
  for (const id of players) {
    if (sides.some(side => side.playerIds.includes(id))) continue;
    sides
      .reduce((smaller, side) => (side.playerIds.length < smaller.playerIds.length ? side : smaller))
      .playerIds.push(id);
  }
  if (sides.some(side => !side.playerIds.length)) throw new Error('Choose at least one player for each team.');
  return { sides, startingSideKey };
}

/**
 * A new plan as the successor of a stage's own. It keeps what does not belong to the old game, whose sequences and
 * limits would otherwise get into the new one's matches. Throws when a team would be left without players.
 */
export function succeeding(
  { id, playMode, teamSetup, requiresPreviousResults }: StagePlan,
  next: StagePlan,
): StagePlan {
  const plan = { ...next, id, ...(requiresPreviousResults && { requiresPreviousResults }) };
  if (!playMode || !mayPlayInTeams(plan)) return plan;
  const inTeams = playMode === 'teams' && teamSetup;
  return { ...plan, playMode, ...(inTeams && { teamSetup: sidesFor(teamSetup, plan.participantIds) }) };
}

/** The later stages move up. The only stage of a night stays. */
export function removeNightStage(night: NightRecord, number: number): void {
  const plans = ensureStagePlans(night);
  if (plans.length < 2 || !plans.some(plan => plan.number === number)) return;
  if (plans.some(plan => plan.number >= number && stageStarted(night, plan))) {
    throw new Error('A started stage and the stages after it cannot be removed.');
  }
  const staying = plans.filter(plan => plan.number !== number);
  const renumbered = new Map(staying.map((plan, place) => [plan.number, place + 1]));
  night.matches = night.matches.filter(match => match.stage !== number);
  for (const match of night.matches) {
    match.stage = renumbered.get(match.stage) ?? match.stage;
    if (isRecord(match.context)) match.context.stageId = match.stage;
  }
  night.stagePlans = staying.map((plan, place) => Object.assign(plan, { number: place + 1 }));
  updateNightParticipants(night);
  syncNightStages(night);
}
