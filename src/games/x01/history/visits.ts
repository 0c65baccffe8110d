/** The visits of a match, and the rounds that they make. */
import { nowISO, uid } from '../../../core/clock';
import type { CompetitorId, MatchRecord, PlayerId } from '../../../data/records';
import { x01RoundLimit } from '../../../domain/games/labels/x01';
import { competitorIds } from '../../../domain/sides/sides';
import { type X01Visit, x01Engine } from '../engine';
import { scorerOf, type Thrower, throwerOf } from '../turn';

export type VisitFacts = Pick<X01Visit, 'score' | 'bust' | 'darts' | 'remainingBefore'> & Partial<X01Visit>;

/** Adds a visit and its points. One that is replayed keeps its id, its time and whatever else was recorded. */
export function recordVisit(match: MatchRecord, thrower: Thrower, facts: VisitFacts): X01Visit {
  const engine = x01Engine(match);
  const pointsScored = facts.bust ? 0 : facts.score;
  const visit: X01Visit = {
    id: uid('visit'),
    timestamp: nowISO(),
    ...facts,
    ...thrower,
    legNumber: engine.legNumber,
    pointsScored,
    remainingAfter: facts.remainingBefore - pointsScored,
  };
  engine.visits.push(visit);
  engine.remaining[scorerOf(thrower)] = visit.remainingAfter;
  return visit;
}

/** What a visit that finishes a leg has besides. */
export const checkoutOf = (checkout: number, finishSegment: string) => ({
  finishSegment,
  checkout,
  checkout60Plus: checkout > 60,
});

export const legVisits = (match: MatchRecord): X01Visit[] => {
  const { visits, legNumber } = x01Engine(match);
  return visits.filter(visit => visit.legNumber === legNumber);
};

export const lastVisit = (match: MatchRecord, playerId: PlayerId): X01Visit | undefined =>
  x01Engine(match).visits.findLast(visit => visit.playerId === playerId);

/** How many visits of the running leg belong to a player, or to a side. */
export const x01LegVisitCount = (match: MatchRecord, competitor: CompetitorId): number =>
  legVisits(match).filter(visit => scorerOf(visit) === competitor).length;
export const t641SideVisitCount = x01LegVisitCount;

/** The round that a player, or a side, is in; by default whoever throws. */
export const x01CurrentRound = (match: MatchRecord, competitor?: CompetitorId): number =>
  match.engine ? x01LegVisitCount(match, competitor ?? scorerOf(throwerOf(match))) + 1 : 1;

/** Whether everyone has thrown all the rounds of the leg. Someone playing alone may go on. */
export function x01AllPlayersFinishedRoundLimit(match: MatchRecord): boolean {
  const limit = x01RoundLimit(match);
  const ids = competitorIds(match);
  return Boolean(match.engine) && limit > 0 && ids.length > 1 && ids.every(id => x01LegVisitCount(match, id) >= limit);
}
