/** The matches inside the records of staged tournaments. */
import { isRecord, type JsonRecord } from '../core/json';
import type { MatchRecord, TournamentRecord } from '../data/records';

const records = (value: unknown): JsonRecord[] => (Array.isArray(value) ? value.filter(isRecord) : []);
const roundMatches = (owner: JsonRecord) => records(owner.rounds).flatMap(round => records(round.matches));

function knockoutMatches(stage: JsonRecord): JsonRecord[] {
  const rounds = isRecord(stage.knockout) ? stage.knockout.rounds : null;
  return Array.isArray(rounds) ? rounds.flatMap(records) : [];
}

/** A stage's live match records: of its rounds, its knockout, its own, then of its groups' rounds. */
export const v50EventStageMatches = (stage: JsonRecord): MatchRecord[] =>
  [
    ...roundMatches(stage),
    ...knockoutMatches(stage),
    ...records(stage.matches),
    ...records(stage.groups).flatMap(roundMatches),
  ] as MatchRecord[];

/** Every match of every staged tournament, each knowing its tournament and its stage. */
export function allTournamentMatches(tournaments: readonly TournamentRecord[]): MatchRecord[] {
  return tournaments.flatMap(tournament =>
    records(tournament.eventStages).flatMap(stage => {
      const matches = v50EventStageMatches(stage);
      for (const match of matches) {
        match.tournamentId ??= tournament.id;
        match.tournamentStageId ??= stage.id;
      }
      return matches;
    }),
  );
}
