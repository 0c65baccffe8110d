/** What a match of a staged event is called, how it stands, and which can be played now. */
import { nameOf } from '../../data/document';
import type { MatchRecord, PlayerId, TournamentRecord } from '../../data/records';
import { venuePlaces } from '../nights/shared-night';
import { rcKnockoutLocation } from './corrections';
import { v47TournamentMatches, v50EventStageMatches } from './matches';
import { type EventStage, hasBothSides, isBegunElsewhere, isCalledOff, seatedIds, stagesOf } from './records';
import { v50EventChampion } from './stages';

/** Counts as the columns of a spreadsheet do: A to Z, then AA. */
export const rcMatchLetterNumber = (position: number): string =>
  position < 0 ? '' : rcMatchLetterNumber(Math.floor(position / 26) - 1) + String.fromCharCode(65 + (position % 26));

/** What every tile needs to know of the whole event. A page works it out once. */
export interface EventFacts {
  champion: PlayerId | null;
  /** What has begun here comes first, then what keeps others waiting, then what could begin. */
  next: Pick<PlayableMatch, 'stage' | 'match'> | undefined;
  /** Something comes before all play: the draw, a result to approve, or a match whose device has gone. */
  awaitsHost: boolean;
  labelOf(match: MatchRecord): string;
}

export function eventFacts(tournament: TournamentRecord): EventFacts {
  const matches = v47TournamentMatches(tournament);
  const positions = new Map(matches.map(({ id }, position) => [id, position]));
  const playable = rcTournamentPlayableMatches(tournament);
  const running = playable.find(({ state }) => state === 'in-progress');
  const calledOff = first(tournament, isCalledOff);
  const free = playable.find(({ match }) => !venuePlaces.isHeldUp(match));
  return {
    champion: v50EventChampion(tournament),
    // A league's tournament has a card above that leads to what could begin.
    next:
      running ??
      (tournament.leagueId ? (free ?? calledOff) : (calledOff ?? free)) ??
      first(tournament, isBegunElsewhere),
    awaitsHost:
      venuePlaces.isBeingDrawn(tournament.id) ||
      matches.some(match => needsHost(tournament, match)) ||
      venuePlaces.waitsElsewhere(`tournament:${tournament.id}`),
    labelOf: ({ id }) => `MATCH ${rcMatchLetterNumber(positions.get(id) ?? 0)}`,
  };
}

export const rcTournamentMatchLabel = (tournament: TournamentRecord, match: MatchRecord): string =>
  eventFacts(tournament).labelOf(match);

export type Side = 'a' | 'b';

function rcTournamentFeeder(stage: EventStage, match: MatchRecord, side: Side): MatchRecord | undefined {
  const at = rcKnockoutLocation(stage, match);
  return at ? stage.knockout!.rounds[at.round - 1]?.[2 * at.slot + Number(side === 'b')] : undefined;
}

export function rcTournamentSlotText(
  tournament: TournamentRecord,
  stage: EventStage,
  match: MatchRecord,
  side: Side,
  facts = eventFacts(tournament),
): string {
  if (match[side]) return nameOf(match[side]);
  const feeder = rcTournamentFeeder(stage, match, side);
  return feeder ? `Winner of ${facts.labelOf(feeder)}` : STATE_LABELS.tbd;
}

type Playable = 'ready' | 'in-progress';

export interface PlayableMatch {
  stage: EventStage;
  match: MatchRecord;
  state: Playable;
}

/** How a match stands that is scored by way of the service: until its result is here, only the venue's copy knows. */
function sharedState(
  { leagueId }: TournamentRecord,
  { id, engine, winnerId }: MatchRecord,
): 'in-progress' | 'elsewhere' | 'review' | 'completed' | null {
  const shared = engine || winnerId ? null : venuePlaces.sharedCopyOf(id);
  if (shared?.status === 'awaiting_approval') return 'review';
  // Its result comes a moment later. A league's tournament could still be played on here without it.
  if (shared?.status === 'completed' && !leagueId) return 'completed';
  if (shared?.status !== 'in_progress') return null;
  return venuePlaces.isScoredHere(shared) ? 'in-progress' : 'elsewhere';
}

function needsHost(tournament: TournamentRecord, match: MatchRecord): boolean {
  const state = sharedState(tournament, match);
  return state === 'review' || (state === 'elsewhere' && venuePlaces.isUnheard(venuePlaces.sharedCopyOf(match.id)!));
}

/** In a cancelled tournament nothing begins, but a score kept on this device can still be opened. */
function playableAs(tournament: TournamentRecord, match: MatchRecord): Playable | null {
  if (!hasBothSides(match)) return null;
  const shared = sharedState(tournament, match);
  if (shared) return shared === 'in-progress' ? shared : null;
  if (match.engine) return match.status === 'in-progress' ? 'in-progress' : null;
  return match.status === 'not-started' && tournament.status !== 'cancelled' ? 'ready' : null;
}

const canBeOffered = ({ status }: TournamentRecord, match: MatchRecord): boolean =>
  status !== 'cancelled' && hasBothSides(match);

/** To be offered again. */
function first(tournament: TournamentRecord, isLeft: typeof isCalledOff): EventFacts['next'] {
  for (const stage of stagesOf(tournament)) {
    const match = v50EventStageMatches(stage).find(one => isLeft(one) && canBeOffered(tournament, one));
    if (match) return { stage, match };
  }
  return undefined;
}

const STATE_LABELS = {
  champion: 'CHAMPION',
  bye: 'ADVANCED BY BYE',
  completed: 'COMPLETED',
  'in-progress': 'IN PROGRESS',
  elsewhere: 'IN PROGRESS',
  review: 'AWAITING APPROVAL',
  ready: 'READY TO PLAY',
  waiting: 'WAITING FOR OPPONENT',
  tbd: 'TBD / UNRESOLVED',
  'called-off': 'CANCELLED',
  cancelled: 'CANCELLED',
};
export type MatchStateKey = keyof typeof STATE_LABELS;

function stateKey(
  tournament: TournamentRecord,
  stage: EventStage,
  match: MatchRecord,
  champion: PlayerId | null,
): MatchStateKey {
  const alone = seatedIds(match).length === 1;
  if (match.winnerId) {
    if (match.winnerId === champion && stage.knockout?.rounds?.at(-1)?.includes(match)) return 'champion';
    if (alone && !match.engine && !match.startedAt) return 'bye';
    if (match.status === 'completed') return 'completed';
  }
  if (isBegunElsewhere(match)) return 'elsewhere';
  if (isCalledOff(match) && canBeOffered(tournament, match)) return 'called-off';
  const unresolved = alone ? 'waiting' : 'tbd';
  const idle = tournament.status === 'cancelled' ? 'cancelled' : unresolved;
  return playableAs(tournament, match) ?? sharedState(tournament, match) ?? idle;
}

export function rcTournamentMatchState(
  tournament: TournamentRecord,
  stage: EventStage,
  match: MatchRecord,
  facts = eventFacts(tournament),
): { key: MatchStateKey; label: string } {
  const key = stateKey(tournament, stage, match, facts.champion);
  return { key, label: STATE_LABELS[key] };
}

export const rcTournamentPlayableMatches = (tournament: TournamentRecord, current?: MatchRecord): PlayableMatch[] =>
  stagesOf(tournament).flatMap(stage =>
    v50EventStageMatches(stage).flatMap(match => {
      const state = match.id !== current?.id && playableAs(tournament, match);
      return state ? [{ stage, match, state }] : [];
    }),
  );

/** Play goes straight on only when there is no choice of the next match. */
export function rcTournamentContinuation(tournament: TournamentRecord, current?: MatchRecord) {
  const playable = rcTournamentPlayableMatches(tournament, current);
  const competitionComplete = v50EventChampion(tournament) !== null;
  const next = !competitionComplete && playable.length === 1 ? playable[0]! : null;
  const kind = competitionComplete ? 'complete' : next ? 'next' : 'context';
  return { kind, label: next ? 'NEXT MATCH' : 'CONTINUE TOURNAMENT', playable, next, competitionComplete };
}
