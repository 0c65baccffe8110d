/** The final of a stage's two group winners. */
import type { NightRecord, PlayerId, StagePlan } from '../../data/records';
import { save } from '../../data/save';
import { adopt } from '../match/contract';
import { finalIsDue, GROUP_KEYS, vq46Leaders } from './groups';
import type { GroupKey } from './records';
import { matchesAmong } from './stages/matches';
import { stageMatches } from './stages/plans';

/** Whom the host names of a group's tied leaders. */
export type FinalChoices = Partial<Record<GroupKey, PlayerId>>;

/** Adds the final when it is due and both winners are known. Not saved here. */
export function addFinal(night: NightRecord, plan: StagePlan, choices: FinalChoices = {}): boolean {
  if (!finalIsDue(night, plan)) return false;
  const [a, b] = GROUP_KEYS.map(key => {
    const leaders = vq46Leaders(night, plan, key);
    const chosen = choices[key] || (leaders.length === 1 && leaders[0]);
    return leaders.find(leader => leader === chosen);
  });
  if (!a || !b) return false;
  const final = { ...matchesAmong(plan, [a, b])[0]!, vq46Final: true, order: stageMatches(night, plan).length + 1 };
  night.matches.push(adopt(final, night));
  plan.vq46Groups!.finalists = { a, b };
  return true;
}

export function vq46MakeFinal(night: NightRecord, plan: StagePlan, choices?: FinalChoices): boolean {
  const made = addFinal(night, plan, choices);
  if (made) save();
  return made;
}
