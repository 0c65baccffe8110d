import type { GolfGame, MatchRecord, StateDocument } from '../../data/records';
import { allTournamentMatches } from '../tournaments/matches';

/** The live matches of a document: of its nights and casual games, its golf games, its staged tournaments. */
export const allMatches = ({ nights, golfGames, tournaments }: StateDocument): (MatchRecord | GolfGame)[] => [
  ...(nights ?? []).flatMap(night => night.matches ?? []),
  ...(golfGames ?? []),
  ...allTournamentMatches(tournaments ?? []),
];
