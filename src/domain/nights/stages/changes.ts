/** What may be done to a stage of a running night before its first score. Nothing is saved here. */
import { isRecord } from '../../../core/json';
import type { MatchRecord, NightRecord, PlayerId, StagePlan } from '../../../data/records';
import { adopt } from '../../match/contract';
import { isTargetGame, isX01 } from '../../sides/sides';
import { mayHaveGroups } from '../groups';
import { syncNightStages } from '../progress';
import type { StageGroups, StageTeam, StageTeamSetup } from '../records';
import { golfStageId, venuePlaces } from '../shared-night';
import { ensureStagePlans, stageMatches, stageStarted, updateNightParticipants } from './plans';

export const mayPlayInTeams = (plan: StagePlan): boolean =>
  isX01(plan) || isTargetGame(plan) || plan.challengeGame === 'party-half-it';

/** The league's service takes no change of a stage that boards and phones have. */
export const isOnBoards = (night: NightRecord, plan: StagePlan): boolean =>
  [golfStageId(night, plan.number), ...stageMatches(night, plan).map(match => match.id)].some(venuePlaces.sharedCopyOf);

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

/** Leavers leave their part, and each newcomer joins the smallest one. */
function shareOut(parts: readonly (readonly PlayerId[])[], players: readonly PlayerId[]): PlayerId[][] {
  const shares = parts.map(part => part.filter(id => players.includes(id)));
  for (const id of players) {
    if (shares.some(share => share.includes(id))) continue;
    shares.reduce((smaller, share) => (share.length < smaller.length ? share : smaller)).push(id);
  }
  return shares;
}

/** The same teams, for the players that the stage has now. One may be left empty. */
export function teamsFor(before: readonly StageTeam[], players: readonly PlayerId[]): StageTeam[] {
  const shares = shareOut(
    before.map(team => team.playerIds),
    players,
  );
  return before.map((team, place) => ({ ...team, playerIds: shares[place]! }));
}

function sidesFor({ sides: before, startingSideKey }: StageTeamSetup, players: readonly PlayerId[]): StageTeamSetup {
  const sides = teamsFor(before, players);
  if (sides.some(side => !side.playerIds.length)) throw new Error('Choose at least one player for each team.');
  return { sides, startingSideKey };
}

/** Whether they can be played shows when their matches are made. */
function groupsFor({ a, b, playoff }: StageGroups, players: readonly PlayerId[]): StageGroups {
  const [first, second] = shareOut([a, b], players);
  return { a: first!, b: second!, playoff };
}

/**
 * A new plan as the successor of a stage's own. It keeps what does not belong to the old game, whose sequences and
 * limits would otherwise get into the new one's matches. Throws when a team would be left without players.
 */
export function succeeding(
  { id, playMode, teamSetup, vq46Groups, requiresPreviousResults }: StagePlan,
  next: StagePlan,
): StagePlan {
  const plan = { ...next, id, ...(requiresPreviousResults && { requiresPreviousResults }) };
  const inTeams = playMode === 'teams' && teamSetup;
  if (vq46Groups && !inTeams && mayHaveGroups(plan)) plan.vq46Groups = groupsFor(vq46Groups, plan.participantIds);
  if (!playMode || !mayPlayInTeams(plan)) return plan;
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
