/** A result may be corrected until a match that depends on it has begun. What was scored is never rewritten. */
import { nowISO } from '../../core/clock';
import type { MatchRecord, TournamentRecord } from '../../data/records';
import { followSides } from './event-matches';
import { v50EventStageMatches } from './matches';
import { type EventStage, hasBothSides, isCalledOff, isUnplayed, stagesOf } from './records';

export function rcKnockoutLocation(stage: EventStage, match: MatchRecord): { round: number; slot: number } | null {
  const rounds = stage.knockout?.rounds ?? [];
  const round = rounds.findIndex(matches => matches.includes(match));
  return round < 0 ? null : { round, slot: rounds[round]!.indexOf(match) };
}

/** The matches of its own bracket that the winner can reach. */
function pathOf(stage: EventStage, match: MatchRecord): MatchRecord[] {
  const at = rcKnockoutLocation(stage, match);
  if (!at) return [];
  return stage.knockout!.rounds.slice(at.round + 1).flatMap((round, ahead) => round[at.slot >> (ahead + 1)] ?? []);
}

function stagesAfter(tournament: TournamentRecord, stage: EventStage): EventStage[] {
  const stages = stagesOf(tournament);
  return stages.slice(stages.findIndex(({ id }) => id === stage.id) + 1);
}

const rcTournamentDependents = (tournament: TournamentRecord, stage: EventStage, match: MatchRecord) => [
  ...pathOf(stage, match),
  ...stagesAfter(tournament, stage).flatMap(v50EventStageMatches),
];

/** A bye or a walkover is a result like any other. */
const blocks = ({ status, engine, winnerId, startedAt }: MatchRecord) =>
  status === 'in-progress' || status === 'completed' || Boolean(engine || winnerId || startedAt);

export function rcTournamentCorrectionCheck(tournament: TournamentRecord, stage: EventStage, match: MatchRecord) {
  const dependents = rcTournamentDependents(tournament, stage, match);
  const blocking = dependents.filter(blocks);
  return { allowed: !blocking.length, dependents, blocking };
}

function rcClearUnplayedMatchPlacement(match: MatchRecord): void {
  if (isUnplayed(match) || isCalledOff(match))
    followSides(Object.assign(match, { a: null, b: null, startedAt: null, completedAt: null }));
}

/** Empties what the match has filled, for its next result to fill again. False, with nothing changed, when blocked. */
export function rcPrepareTournamentCorrection(
  tournament: TournamentRecord,
  stage: EventStage,
  match: MatchRecord,
): boolean {
  const { allowed, dependents } = rcTournamentCorrectionCheck(tournament, stage, match);
  if (!allowed) return false;
  dependents.forEach(rcClearUnplayedMatchPlacement);
  for (const later of stagesAfter(tournament, stage)) Object.assign(later, { entrants: [], status: 'locked' });
  Object.assign(tournament, { status: 'active', completedAt: null, updatedAt: nowISO() });
  stage.status = 'active';
  return true;
}

/** Nobody has thrown for it. */
const isWalkover = (match: MatchRecord): boolean => !hasBothSides(match) && !match.engine && !match.startedAt;

/** The league has corrected the result already. Whoever has a bye further on does not keep the wrong winner there. */
export function makeRoomForCorrection(tournament: TournamentRecord, stage: EventStage, match: MatchRecord): void {
  const { blocking } = rcTournamentCorrectionCheck(tournament, stage, match);
  if (!blocking.every(isWalkover)) return;
  for (const walkover of blocking) Object.assign(walkover, { winnerId: null, status: 'not-started' });
  rcPrepareTournamentCorrection(tournament, stage, match);
}
