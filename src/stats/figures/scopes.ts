/** Which play counts for which figures. Everything else in this room starts from one of these. */
import { countsForSeason } from '../../competition/leagues/league-play';
import { dayOf } from '../../core/clock';
import { state } from '../../data/document';
import type { GolfGame, Id, MatchRecord, NightRecord, PlayerId } from '../../data/records';
import { withoutSecondCopies } from '../../domain/nights/shared-night';
import { nightById } from '../../domain/open-play';

/** In place of a season's key, a player or a league. */
export const ALL = 'all';

export const isChosen = (choice: string, value: unknown): boolean => choice === ALL || choice === value;

export interface ScoredMatch {
  night: NightRecord;
  match: MatchRecord;
  date: string;
}

/** A result that was set by hand has no engine. */
const scoredMatches = (nights: NightRecord[]): ScoredMatch[] =>
  nights.flatMap(night =>
    (night.matches ?? [])
      .filter(match => match.status === 'completed' && match.engine)
      .map(match => ({ night, match, date: night.date })),
  );

/** A career: also the matches of open nights, and of games not yet saved to History. Never a tournament's. */
export const completedMatchRecords = (): ScoredMatch[] =>
  scoredMatches(withoutSecondCopies(state.nights).filter(night => night.status !== 'cancelled'));

export const completedGolfGames = (): GolfGame[] => state.golfGames.filter(game => game.status === 'complete');

/** Of a game stored without a date, the day on which it was begun. */
export const golfDate = (game: GolfGame): string => game.date || dayOf(game.createdAt);

export const isSeasonNight = (night: NightRecord): boolean => night.mode !== 'casual' && countsForSeason(night);

const isClosedIn = (record: NightRecord | GolfGame, season: string) =>
  record.status === 'complete' && isChosen(season, record.season?.key);

/** A league's table: its closed nights that count for the season. */
export const leagueStatisticsNights = (season: string, leagueId: Id): NightRecord[] =>
  state.nights.filter(night => isClosedIn(night, season) && isSeasonNight(night) && isChosen(leagueId, night.leagueId));

const countsForLeague = (night: NightRecord | undefined, leagueId: Id) =>
  night !== undefined && isSeasonNight(night) && night.leagueId === leagueId;

/** Records: every closed night and game, or those of one league. */
const recordNightIncluded = (night: NightRecord, season: string, source: Id): boolean =>
  isClosedIn(night, season) && (source === ALL || countsForLeague(night, source));

/** A Golf game counts as soon as it is over, though its night may still be open. */
const recordGolfIncluded = (game: GolfGame, season: string, source: Id): boolean =>
  isClosedIn(game, season) && (source === ALL || countsForLeague(nightById(game.leagueNightId), source));

export const recordMatches = (season: string, source: Id): ScoredMatch[] =>
  scoredMatches(state.nights.filter(night => recordNightIncluded(night, season, source)));

export const recordGolfGames = (season: string, source: Id): GolfGame[] =>
  state.golfGames.filter(game => recordGolfIncluded(game, season, source));

export const chosenPlayers = (ids: readonly PlayerId[] | undefined, playerId: PlayerId): PlayerId[] =>
  (ids ?? []).filter(id => isChosen(playerId, id));
