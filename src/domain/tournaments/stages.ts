/** A staged event on its way: each stage is built from those who came through the one before. Nothing here saves. */
import { nowISO } from '../../core/clock';
import { ops } from '../../core/operations';
import type { Id, MatchRecord, PlayerId, TournamentRecord } from '../../data/records';
import { idAfter, v50MakeEventMatch } from './event-matches';
import { v50EventStageMatches } from './matches';
import { type EventStage, hasBothSides, isUnplayed, stagesOf } from './records';
import {
  buildGroups,
  groupQualifiers,
  knockoutWinner,
  v35BuildKnockout,
  v35RoundRobin,
  v50PairIds,
  v50RoundStandings,
} from './structures';

/**
 * Draws the matches of each stage and carries an event forward as its stages are finished. The
 * walk in v50AdvanceEvent goes through the stages in order, builds one that has no entrants from
 * the seed order or from the qualifiers of the stage before, and stops at the first that is not
 * complete. A stage that already has entrants is not drawn again by that walk. Event and stages
 * are changed in place, so whoever holds them sees the new state.
 */
function structureOf(stage: EventStage, index: number, ids: readonly PlayerId[]): object {
  const prefix = `te${index + 1}`;
  if (stage.type === 'groups') return { groups: buildGroups(ids, stage.groupCount, number => `${prefix}g${number}`) };
  if (stage.type === 'round-robin') return { rounds: v35RoundRobin(ids, `${prefix}rr`) };
  if (stage.type === 'knockout') return { knockout: v35BuildKnockout(ids, `${prefix}ko`) };
  return { matches: v50PairIds(ids, index === 0).map(([a, b], pair) => v50MakeEventMatch(stage, a, b, pair + 1)) };
}

/**
 * Every device of a host builds the next stage by itself, and all must mean the same matches. One that was not played keeps
 * its id, which other devices may already hold.
 */
function settledId(stage: EventStage, place: number, before: MatchRecord | undefined): Id {
  // For a stage with the id s2, the first match gets s2:1 and the second s2:2, which needs nothing
  // but the stage and the place.
  if (!before) return `${stage.id}:${place + 1}`;
  return isUnplayed(before) ? before.id : idAfter(before.id);
}

export function v50BuildEventStage(
  event: TournamentRecord,
  index: number,
  entrants: readonly PlayerId[],
): EventStage | undefined {
  const stage = stagesOf(event)[index];
  if (!stage) return undefined;
  // The old matches must be read before the new structure replaces them, since their ids and
  // played state decide the new ids.
  const before = v50EventStageMatches(stage);
  const structure = structureOf(stage, index, entrants);
  // The assignment below overwrites just the one part that the new structure has. A knockout left
  // from another type would still decide whether the stage is complete.
  for (const part of ['groups', 'rounds', 'knockout', 'matches'] as const) if (!(part in structure)) delete stage[part];
  Object.assign(stage, structure, { entrants: [...entrants], status: 'ready' });
  v50EventStageMatches(stage).forEach((match, place) => {
    // The first stage keeps the ids its builder gave when it is drawn for the first time. Later
    // stages, and a first stage that is drawn again, take settled ids.
    if (index || before.length) match.id = settledId(stage, place, before[place]);
    ops.v50DecorateTournamentMatch(match, event, stage);
  });
  return stage;
}

export const hasEntrants = (stage: EventStage): boolean => Boolean(stage.entrants?.length);

/**
 * A knockout is complete when its final has a winner. Elsewhere matches with an empty seat are
 * left out, and the length check is needed because every() is true for an empty list: a stage with
 * one entrant and no opponent stays incomplete.
 */
export function v50EventStageComplete(stage: EventStage): boolean {
  if (!hasEntrants(stage)) return false;
  if (stage.knockout) return knockoutWinner(stage.knockout) !== null;
  const matches = v50EventStageMatches(stage).filter(hasBothSides);
  return matches.length > 0 && matches.every(match => match.winnerId);
}

export const isLastStage = (event: TournamentRecord, index: number): boolean => index === stagesOf(event).length - 1;

/** Who leaves a stage, in the order in which the next one receives them. */
function v50EventQualifiers(event: TournamentRecord, stage: EventStage, index: number): PlayerId[] {
  if (stage.type === 'groups') return groupQualifiers(stage.groups, stage.advancePerGroup, event.seedOrder);
  const matches = v50EventStageMatches(stage);
  if (stage.type === 'round-robin') {
    const table = v50RoundStandings(stage.entrants ?? [], matches, event.seedOrder);
    // The last stage lets through the top of the table alone, whatever its advanceCount says.
    // Before that, a missing count or zero means one.
    return table.slice(0, isLastStage(event, index) ? 1 : stage.advanceCount || 1).map(row => row.id);
  }
  // Winners keep the order of their matches, and undecided ones drop out. Since stages after the
  // first pair neighbours, the winners of quarter-finals 1 and 2 meet in the first semi-final.
  const winners = stage.knockout ? [knockoutWinner(stage.knockout)] : matches.map(match => match.winnerId);
  return winners.flatMap(id => id ?? []);
}

export function v50EventChampion(event: TournamentRecord | null | undefined): PlayerId | null {
  const stages = event?.eventVersion ? stagesOf(event) : [];
  const last = stages.at(-1);
  if (!last || !v50EventStageComplete(last)) return null;
  return v50EventQualifiers(event!, last, stages.length - 1)[0] ?? null;
}

/** Runs at creation and after a result only: between them it would refill what a correction has cleared. */
export function v50AdvanceEvent(event: TournamentRecord): TournamentRecord {
  const stages = stagesOf(event);
  for (const [index, stage] of stages.entries()) {
    if (!hasEntrants(stage)) {
      const entrants = index ? v50EventQualifiers(event, stages[index - 1]!, index - 1) : event.seedOrder;
      // The build fills this same stage object, so the checks below already see its entrants.
      v50BuildEventStage(event, index, entrants ?? []);
    }
    if (!v50EventStageComplete(stage)) {
      stage.status = hasEntrants(stage) ? 'active' : 'locked';
      // Clearing the finish time matters when an event that was over has an open stage again.
      Object.assign(event, { status: 'active', completedAt: null });
      break;
    }
    stage.status = 'completed';
    // A finish time that is already set stays, so running this again on a finished event does not
    // move it.
    if (stage === stages.at(-1))
      Object.assign(event, { status: 'completed', completedAt: event.completedAt || nowISO() });
  }
  event.updatedAt = nowISO();
  return event;
}
