/** The matches inside the records of tournaments, staged and classic. */
import { isRecord, type JsonRecord, listOf, recordsIn, type Unchecked } from '../../core/json';
import type { Id, MatchRecord, TournamentRecord } from '../../data/records';

declare module '../../data/records' {
  interface TournamentRecord {
    /** Marks a staged event. */
    eventVersion?: number;
  }
}

/** A tournament, a stage or a group. */
type MatchHolder = Unchecked<Pick<TournamentRecord, 'rounds' | 'groups' | 'knockout' | 'matches'>>;

const inRounds = (owner: MatchHolder) =>
  recordsIn(owner.rounds).flatMap(round => recordsIn<MatchRecord>(round.matches));
const inGroups = (owner: MatchHolder) => recordsIn(owner.groups).flatMap(inRounds);
const inKnockout = (owner: MatchHolder) =>
  isRecord(owner.knockout) ? listOf(owner.knockout.rounds).flatMap(round => recordsIn<MatchRecord>(round)) : [];

/** A stage's live match records: of its rounds, its knockout, its own, then of its groups' rounds. */
export const v50EventStageMatches = (stage: MatchHolder | null | undefined): MatchRecord[] =>
  stage ? [...inRounds(stage), ...inKnockout(stage), ...recordsIn<MatchRecord>(stage.matches), ...inGroups(stage)] : [];

const inStagesOf = (tournament: Unchecked<TournamentRecord>) =>
  recordsIn(tournament.eventStages).flatMap(v50EventStageMatches);

/** Every match of a tournament, in the order in which it is played. */
export function v47TournamentMatches(tournament: TournamentRecord): MatchRecord[] {
  if (tournament.eventVersion) return inStagesOf(tournament);
  const stages = recordsIn(tournament.stages).flatMap(stage => [...inRounds(stage), ...inKnockout(stage)]);
  return [...inRounds(tournament), ...inKnockout(tournament), ...inGroups(tournament), ...stages];
}

/** The matches of a classic structure, wherever an older release may have put them. */
export const legacyTournamentMatches = (tournament: Unchecked<TournamentRecord>): MatchRecord[] => [
  ...inRounds(tournament),
  ...inKnockout(tournament),
  ...inGroups(tournament),
  ...recordsIn(tournament.stages).flatMap(v50EventStageMatches),
  ...recordsIn<MatchRecord>(tournament.matches),
];

/** Every match of either structure, each id once. */
export function tournamentMatches(tournament: Unchecked<TournamentRecord>): MatchRecord[] {
  const byId = new Map<string, MatchRecord>();
  for (const match of [...inStagesOf(tournament), ...legacyTournamentMatches(tournament)]) {
    if (match.id && !byId.has(match.id)) byId.set(match.id, match);
  }
  return [...byId.values()];
}

/** Classic and hand-made brackets record a winner only. */
export function tournamentMatchIsCompleted(match: Partial<MatchRecord> | null | undefined): boolean {
  const status: string | null | undefined = match?.status;
  if (status === 'completed') return true;
  return Boolean(match?.winnerId) && (status === undefined || status === null || status === 'complete');
}

/** The staged match that a competition context names, if it exists. */
export function matchOfContext(tournaments: unknown, context: JsonRecord): MatchRecord | undefined {
  return recordsIn(tournaments)
    .filter(tournament => tournament.eventVersion && tournament.id === context.tournamentId)
    .flatMap(tournament => recordsIn(tournament.eventStages))
    .filter(stage => stage.id === context.tournamentStageId)
    .flatMap(v50EventStageMatches)
    .find(match => match.id === context.competitionMatchId);
}

/** Every match of every staged tournament, each knowing its tournament and its stage. */
export function allTournamentMatches(tournaments: readonly TournamentRecord[]): MatchRecord[] {
  return tournaments.flatMap(tournament =>
    recordsIn(tournament.eventStages).flatMap(stage => {
      const matches = v50EventStageMatches(stage);
      for (const match of matches) {
        match.tournamentId ??= tournament.id;
        match.tournamentStageId ??= stage.id as Id;
      }
      return matches;
    }),
  );
}
