/** `Vq.TournamentView`: a staged event as hosts, guests and players are shown it. It changes nothing. */
import { clone } from '../../../core/json';
import { Vq } from '../../../core/root';
import type { Id, IsoTime, MatchRecord, TournamentRecord } from '../../../data/records';
import { rcKnockoutLocation } from '../corrections';
import { type EventStage, hasBothSides, stagesOf } from '../records';
import { matchesInRounds } from '../structures';
import { type RosterEntry, statisticsOf, withProgress } from './statistics';

/** In the order in which they are published, which is not that of their letters. */
const matches = (stage: Pick<EventStage, 'matches' | 'rounds' | 'knockout' | 'groups'>): MatchRecord[] => [
  ...(stage.matches ?? []),
  ...matchesInRounds(stage.rounds),
  ...(stage.knockout?.rounds?.flat() ?? []),
  ...(stage.groups ?? []).flatMap(matches),
];

/**
 * Keeps the stage beside each match, because whether a match can be played also depends on its
 * stage.
 */
const rows = (event: TournamentRecord) =>
  stagesOf(event).flatMap(stage => matches(stage).map(match => ({ stage, match })));

/**
 * Slot n of a round takes its sides from slots 2n and 2n + 1 of the round before, so slot 1
 * expects the winners of slots 2 and 3, in that order. Swapped sides therefore fail. A first-round
 * match, or one outside a knockout, has no feeders and passes.
 */
function followsItsFeeders(stage: EventStage, match: MatchRecord): boolean {
  const at = rcKnockoutLocation(stage, match);
  const feeders = at && stage.knockout!.rounds[at.round - 1];
  return !feeders || [match.a, match.b].every((id, side) => feeders[2 * at.slot + side]?.winnerId === id);
}

/**
 * The stage must be one of the event's own objects, not a copy: indexOf compares by identity, and
 * its place decides which earlier stages have to be completed.
 */
function canPlay(event: TournamentRecord, stage: EventStage, match: MatchRecord): boolean {
  const stages = stagesOf(event);
  // With 4 seeds, a live draw that has revealed 3 still blocks play and one that has revealed 4
  // does not. Without a live draw nothing is held back.
  const drawing = event.liveDraw && event.liveDraw.revealed < (event.seedOrder?.length ?? 0);
  return (
    ['active', 'open'].includes(event.status ?? '') &&
    !drawing &&
    hasBothSides(match) &&
    !match.winnerId &&
    ['not-started', 'ready'].includes(match.status) &&
    stages.slice(0, stages.indexOf(stage)).every(earlier => earlier.status === 'completed') &&
    followsItsFeeders(stage, match)
  );
}

/**
 * A missing event and an unknown match id both give false, so callers need no check of their own.
 */
function eligible(event: TournamentRecord | null | undefined, matchId: Id): boolean {
  const found = event && rows(event).find(({ match }) => match.id === matchId);
  return found ? canPlay(event, found.stage, found.match) : false;
}

/**
 * Matches of all stages go in together, finished or not; statisticsOf picks out the decided ones.
 * An event without playerIds gets no rows.
 */
const statistics = (event: TournamentRecord) => statisticsOf(event.playerIds ?? [], stagesOf(event).flatMap(matches));

function roundOf(stage: EventStage, match: MatchRecord): number | null {
  const at = rcKnockoutLocation(stage, match);
  // Knockout rounds are indexed from 0 and shown from 1, while a round robin carries its own
  // numbers. Only the stage's own rounds are searched, so a match inside a group gets null.
  return at ? at.round + 1 : (stage.rounds?.find(round => round.matches?.includes(match))?.number ?? null);
}

/**
 * Builds new objects and copies the player lists, so changing the result leaves the event alone.
 */
function publicStage(event: TournamentRecord, stage: EventStage) {
  const { id, number, name, type, status } = stage;
  return {
    id,
    number,
    name,
    type,
    status,
    groups: (stage.groups ?? []).map(group => ({ name: group.name, playerIds: [...(group.playerIds ?? [])] })),
    matches: matches(stage).map(match => ({
      id: match.id,
      a: match.a,
      b: match.b,
      winnerId: match.winnerId ?? null,
      status: match.status,
      round: roundOf(stage, match),
      canPlay: canPlay(event, stage, match),
    })),
  };
}

/** Stages and figures would give the draw away, so they wait until all of it is revealed. */
function publicSnapshot(event: TournamentRecord, roster: readonly RosterEntry[] = [], shown?: number) {
  const { id: localId, name, date, status } = event;
  const seeds = event.seedOrder ?? [];
  const total = seeds.length;
  // Without a whole number in shown, the full draw counts as revealed. Otherwise the number is
  // held between 0 and the total: with 4 seeds, -1 becomes 0 and 12 becomes 4.
  const revealed = Number.isInteger(shown) ? Math.max(0, Math.min(total, shown!)) : total;
  // An event without seeds counts as fully drawn, since 0 equals 0, and so shows its stages.
  const drawn = revealed === total;
  // The champion's key is present only when the draw is complete and a champion is set, because
  // spreading a false value adds nothing. A roster entry without a service id gets null, so its
  // key survives being turned into JSON.
  return {
    type: 'tournament',
    localId,
    name,
    date,
    status,
    roster: roster.map(({ id, displayName, organizationPlayerId = null }) => ({
      id,
      displayName,
      organizationPlayerId,
    })),
    draw: { total, revealed, order: seeds.slice(0, revealed) },
    stages: drawn ? stagesOf(event).map(stage => publicStage(event, stage)) : [],
    stats: drawn ? statistics(event) : [],
    ...(drawn && event.championId && { championId: event.championId }),
  };
}

/** What the service tells of a hosted tournament. */
export interface LiveEvent extends ReturnType<typeof publicSnapshot> {
  eventId: Id;
  organizationId: Id;
  revision: number;
  updatedAt: IsoTime;
}

export interface EventAnswer {
  event: LiveEvent;
}

/**
 * Freezing keeps callers from replacing a function that others reach through this same object.
 */
export const TournamentView = Object.freeze({
  contractVersion: 1,
  matches,
  rows,
  eligible,
  statistics,
  withProgress,
  publicSnapshot,
  copy: clone,
});
Vq.TournamentView = TournamentView;
