/** How far a tournament of either model has come, and who has won it. */
import { ops } from '../../core/operations';
import { nameOf, state } from '../../data/document';
import type { TournamentRecord } from '../../data/records';
import { settleSteps } from '../../data/save';
import '../player-figures';
import { v47TournamentMatches } from './matches';
import { olderChampion, olderIsFinished, v35ResolveTournamentKnockouts } from './older';
import { hasBothSides, seatedIds, stagesOf } from './records';
import { v50EventChampion, v50EventStageComplete } from './stages';
import { type TableRow, v50RoundStandings } from './structures';

ops.v35TournamentChampion = tournament =>
  tournament.eventVersion ? v50EventChampion(tournament) : olderChampion(tournament);

// In a staged event a champion is not enough: every stage must be complete as well.
ops.v47TournamentComplete = tournament =>
  tournament.eventVersion
    ? v50EventChampion(tournament) !== null && stagesOf(tournament).every(v50EventStageComplete)
    : olderIsFinished(tournament);

// Seats in later rounds follow from the winners before them, so they are worked out again here
// even when a winner was changed without `toggleWinner`.
settleSteps.tournaments = () => {
  for (const tournament of state.tournaments ?? []) {
    if (!tournament.eventVersion) v35ResolveTournamentKnockouts(tournament);
  }
};

const FORMAT_LABELS = new Map([
  ['round-robin', 'Round Robin'],
  ['knockout', 'Knockout'],
  ['groups', 'Groups → Knockout'],
  ['stages', 'Custom Stages'],
  ['event', 'Staged Tournament'],
]);
/**
 * An unknown format is shown under its own name, a missing one as an empty text.
 */
export const v35TournamentFormatLabel = (format = ''): string => FORMAT_LABELS.get(format) ?? format;

/** A bye is no match. */
const contested = (tournament: TournamentRecord) => v47TournamentMatches(tournament).filter(hasBothSides);

/**
 * The total of a knockout grows as seats are filled: a field of four starts at 0 of 2 and stands
 * at 2 of 3 once both semi-finals are decided.
 */
export function v47TournamentProgress(tournament: TournamentRecord): { done: number; total: number } {
  const matches = contested(tournament);
  return { done: matches.filter(match => match.winnerId).length, total: matches.length };
}

/** Everybody who was entered or has a match, by wins, then matches, then name. */
export function tournamentTable(tournament: TournamentRecord): TableRow[] {
  const matches = contested(tournament);
  // Players seated in a match are added even if `playerIds` lacks them, and the set keeps each id
  // once.
  const ids = new Set([...(tournament.playerIds ?? []), ...matches.flatMap(seatedIds)]);
  // Names are looked up once for each player, not at every comparison of the sort.
  const names = new Map([...ids].map(id => [id, nameOf(id)]));
  // With equal wins, whoever has played more matches comes first.
  return v50RoundStandings([...ids], matches).sort(
    (a, b) => b.w - a.w || b.p - a.p || names.get(a.id)!.localeCompare(names.get(b.id)!),
  );
}
