/** The final of a stage's two group winners. */
import type { Id, MatchRecord, NightRecord, PlayerId, StagePlan } from '../../data/records';
import { save } from '../../data/save';
import { adopt } from '../match/contract';
import { correctionPreparation } from '../match/taking-back/corrections';
import { finalIsDue, GROUP_KEYS, mayPlayFinal, mayRemakeFinal, vq46Leaders } from './groups';
import type { GroupKey } from './records';
import { eventKeyOf, type VenueMatch, venuePlaces } from './shared-night';
import { matchesAmong } from './stages/matches';
import { stageByNumber, stageMatches } from './stages/plans';

declare module '../../data/records' {
  interface MatchRecord {
    /** Of a final that was made anew: the state of the published one that it is to replace. */
    replacesRevision?: number;
  }
}

/** Whom the host names of a group's tied leaders. */
export type FinalChoices = Partial<Record<GroupKey, PlayerId>>;

const isFinalOf = (plan: StagePlan) => (match: MatchRecord) => match.vq46Final && match.stage === plan.number;

function putFinal(
  night: NightRecord,
  plan: StagePlan,
  { a, b }: Record<GroupKey, PlayerId>,
  marks: { id: Id; replacesRevision?: number },
): void {
  night.matches = night.matches.filter(match => !isFinalOf(plan)(match));
  const order = stageMatches(night, plan).length + 1;
  night.matches.push(adopt({ ...matchesAmong(plan, [a, b])[0]!, ...marks, vq46Final: true, order }, night));
  plan.vq46Groups!.finalists = { a, b };
}

/** Adds the final when it is due and both winners are known. Not saved here. */
export function addFinal(night: NightRecord, plan: StagePlan, choices: FinalChoices = {}): boolean {
  if (!finalIsDue(night, plan)) return false;
  const [a, b] = GROUP_KEYS.map(key => {
    const leaders = vq46Leaders(night, plan, key);
    const chosen = choices[key] || (leaders.length === 1 && leaders[0]);
    return leaders.find(leader => leader === chosen);
  });
  if (!a || !b) return false;
  // Every device of a host makes the final by itself, and they must mean the same match.
  const id = `${eventKeyOf(night)}:final:${plan.number}`;
  const published = venuePlaces.sharedCopyOf(id);
  putFinal(night, plan, { a, b }, { id, ...(published && { replacesRevision: published.revision }) });
  return true;
}

/** Leaves the stage as it was before its final was made. Not saved here. */
function takeBackFinal(night: NightRecord, plan: StagePlan): void {
  if (!plan.vq46Groups || !mayRemakeFinal(night, plan.number)) return;
  night.matches = night.matches.filter(match => !isFinalOf(plan)(match));
  const { a, b, playoff } = plan.vq46Groups;
  plan.vq46Groups = { a, b, playoff };
}

/** A correction has left the leaders of a group level, and the host has to say again who plays the published final. */
const awaitsChoice = (night: NightRecord, plan: StagePlan, published: VenueMatch | null): boolean =>
  Boolean(published?.matchConfig?.awaitsFinalists) && GROUP_KEYS.some(key => vq46Leaders(night, plan, key).length > 1);

/** A corrected result may have sent somebody else into a final that nobody has begun. Not saved here. */
export function dropOutdatedFinal(night: NightRecord, plan: StagePlan): void {
  const final = plan.vq46Groups && night.matches.find(isFinalOf(plan));
  if (!final) return;
  const published = venuePlaces.sharedCopyOf(final.id);
  const isChosen = final.replacesRevision === published?.revision || !awaitsChoice(night, plan, published);
  if (!isChosen || !mayPlayFinal(night, plan, final.playerIds)) takeBackFinal(night, plan);
}

/** Pairs the winners that the host names, also in place of others; false, with nothing changed, when they are none. */
export function resolveFinal(night: NightRecord, plan: StagePlan, choices: FinalChoices): boolean {
  const { matches } = night;
  const { vq46Groups } = plan;
  takeBackFinal(night, plan);
  if (addFinal(night, plan, choices)) return true;
  Object.assign(night, { matches });
  Object.assign(plan, { vq46Groups });
  return false;
}

correctionPreparation.groupFinal = (night, match) => {
  const plan = night && match.vq46Group ? stageByNumber(night, match.stage) : undefined;
  if (plan) takeBackFinal(night!, plan);
  return true;
};

/**
 * The final that another device has published stands in place of an unplayed one, unless that is to replace it. Tells
 * whether that had others in it.
 */
export function takePublishedFinal(
  night: NightRecord,
  plan: StagePlan,
  players: PlayerId[],
  id: Id,
  published: VenueMatch,
): boolean {
  const own = night.matches.find(isFinalOf(plan));
  const [a, b] = players;
  // One that a conclusion has cut short before it was on offer gives way to what another device has made since.
  const isOpen = !own || own.status === 'not-started' || (own.status === 'cancelled' && own.notPlayed);
  if (!plan.vq46Groups?.playoff || !a || !b || !isOpen) return false;
  if (own?.replacesRevision === published.revision || !mayPlayFinal(night, plan, players)) return false;
  if (awaitsChoice(night, plan, published)) return false;
  const hadOthers = own !== undefined && !players.every(player => own.playerIds.includes(player));
  if (own?.id !== id || hadOthers) putFinal(night, plan, { a, b }, { id });
  return hadOthers;
}

export function vq46MakeFinal(night: NightRecord, plan: StagePlan, choices?: FinalChoices): boolean {
  const made = addFinal(night, plan, choices);
  if (made) save();
  return made;
}
