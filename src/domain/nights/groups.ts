/** A stage in two groups, each with a round robin and a table of its own. */
import { listOf } from '../../core/json';
import type { MatchRecord, NightRecord, PlayerId, StagePlan } from '../../data/records';
import { countedLegs } from '../match/lifecycle';
import { isTargetGame, isX01 } from '../sides/sides';
import type { GroupKey, StageGroups } from './records';
import { isOnOffer, venuePlaces } from './shared-night';
import { stageMatches, vq46Accepted } from './stages/plans';

export const GROUP_KEYS: readonly GroupKey[] = ['a', 'b'];

export const mayHaveGroups = (plan: StagePlan): boolean =>
  plan.playMode !== 'teams' && (isX01(plan) || isTargetGame(plan));

/** Throws the first thing that is wrong with the split. */
export function vq46ValidateGroups(plan: StagePlan, { a, b }: Pick<StageGroups, GroupKey>): true {
  if (!mayHaveGroups(plan)) throw new Error('Two groups use individual X01, Cricket or Mickey matches.');
  if (!a?.length || !b?.length) throw new Error('Assign at least one player to each group.');
  const all = [...a, ...b];
  if (all.length < 3) throw new Error('Two groups need at least three players so a match can be played.');
  if (all.length !== plan.participantIds.length || !plan.participantIds.every(id => all.includes(id))) {
    throw new Error('Assign every stage player to exactly one group.');
  }
  return true;
}

export interface GroupRow {
  id: PlayerId;
  wins: number;
  diff: number;
}

function legLead(match: MatchRecord, id: PlayerId): number {
  const legs = countedLegs(match);
  return match.playerIds.reduce((lead, player) => lead + (player === id ? 1 : -1) * (legs[player] ?? 0), 0);
}

/** By wins, then leg difference, then the order of the group. Only accepted results count. */
export function vq46GroupRows(night: NightRecord, plan: StagePlan, key: GroupKey): GroupRow[] {
  const results = stageMatches(night, plan).filter(match => match.vq46Group === key && vq46Accepted(match));
  const rows = (plan.vq46Groups?.[key] ?? []).map(id => {
    const played = results.filter(match => match.playerIds.includes(id));
    return {
      id,
      wins: played.filter(match => match.winnerId === id).length,
      diff: played.reduce((sum, match) => sum + legLead(match, id), 0),
    };
  });
  return rows.sort((one, other) => other.wins - one.wins || other.diff - one.diff);
}

export function vq46Leaders(night: NightRecord, plan: StagePlan, key: GroupKey): PlayerId[] {
  const rows = vq46GroupRows(night, plan, key);
  return rows.filter(({ wins, diff }) => wins === rows[0]!.wins && diff === rows[0]!.diff).map(row => row.id);
}

function vq46GroupsDone(night: NightRecord, plan: StagePlan): boolean {
  const matches = stageMatches(night, plan).filter(match => match.vq46Group);
  return matches.length > 0 && matches.every(match => vq46Accepted(match) || isCancelled(match));
}

/** False once the groups have played and one of these does not lead his own, as after a corrected result. */
export const mayPlayFinal = (night: NightRecord, plan: StagePlan, players: readonly PlayerId[]): boolean =>
  !vq46GroupsDone(night, plan) ||
  GROUP_KEYS.every(key => vq46Leaders(night, plan, key).some(id => players.includes(id)));

/** Nobody waits for a match whose player has gone home. What a conclusion has cut short is another matter. */
export const isCancelled = ({ status, notPlayed }: MatchRecord): boolean => status === 'cancelled' && !notPlayed;

const finalOf = (night: NightRecord, stage: number): MatchRecord | undefined =>
  night.matches.find(match => match.vq46Final && match.stage === stage);
const hasFinal = (night: NightRecord, stage: number) => finalOf(night, stage) !== undefined;

/** Whether the published final is on a device, or is over there. */
export function finalIsTaken(night: NightRecord, stage: number): boolean {
  const final = finalOf(night, stage);
  const shared = final && venuePlaces.sharedCopyOf(final.id);
  return Boolean(shared && !isOnOffer(shared));
}

/** Until its first score the final may be made anew, unless another device has taken it. */
export const mayRemakeFinal = (night: NightRecord, stage: number): boolean => {
  const final = finalOf(night, stage);
  if (!final || finalIsTaken(night, stage)) return false;
  const { status, engine, legs } = final;
  const scored = [engine?.visits, engine?.events, engine?.currentDarts, legs].some(
    entries => listOf(entries).length > 0,
  );
  return status === 'not-started' || isCancelled(final) || (status === 'in-progress' && !scored);
};

export const lacksFinal = (night: NightRecord, plan: StagePlan): boolean =>
  Boolean(plan.vq46Groups?.playoff) && !hasFinal(night, plan.number);

/** The groups have played, and their winners are still to be paired. */
export const finalIsDue = (night: NightRecord, plan: StagePlan): boolean =>
  lacksFinal(night, plan) && vq46GroupsDone(night, plan);

export const hasChosenFinalists = (night: NightRecord | null, match: MatchRecord): boolean =>
  Boolean(night && match.vq46Group && hasFinal(night, match.stage) && !mayRemakeFinal(night, match.stage));
