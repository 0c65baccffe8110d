/** What the statistics and the tournaments tell the other rooms. Until they set these, nobody has played. */
import { seasonFor, today } from '../core/clock';
import { ops } from '../core/operations';
import type { Id, PlayerId, TournamentRecord } from '../data/records';

export interface LeagueFigures {
  playerId: PlayerId;
  nightsPlayed: number;
  totalMatchWins: number;
  seasonPoints: number;
}

interface GolfStatRow {
  playerId: PlayerId;
  gamesPlayed: number;
  gamesWon: number;
}

/** One for each start score that the player has played. */
interface X01PerformanceRow {
  playerId: PlayerId;
  points: number;
  darts: number;
  scores180: number;
  highestCheckout: number;
}

/** One for each variant that the player has played. */
interface CricketPerformanceRow {
  playerId: PlayerId;
  marks: number;
  darts: number;
}

declare module '../core/operations' {
  /** A season, a player, a game type or a league may be `all`. */
  interface Operations {
    aggregateLeague(season: string, playerId: PlayerId, gameType: string, leagueId: Id): LeagueFigures[];
    aggregateGolf(season: string, playerId: PlayerId): GolfStatRow[];
    performanceX01(season: string, playerId: PlayerId): X01PerformanceRow[];
    performanceCricket(season: string, playerId: PlayerId): CricketPerformanceRow[];
    /** The seventh entry of a row is the date on which it was unlocked. */
    v48AchievementDefs(playerId: PlayerId): readonly (readonly unknown[])[];
    v47TournamentComplete(tournament: TournamentRecord): boolean;
    v35TournamentChampion(tournament: TournamentRecord): PlayerId | null;
  }
}

// Whoever sets one of these may be loaded first.
ops.aggregateLeague ??= () => [];
ops.aggregateGolf ??= () => [];
ops.performanceX01 ??= () => [];
ops.performanceCricket ??= () => [];
ops.v48AchievementDefs ??= () => [];
ops.v47TournamentComplete ??= () => false;
ops.v35TournamentChampion ??= () => null;

/** The figures that entrants are ranked by. */
export function playerBasics(playerId: PlayerId) {
  const [ever] = ops.aggregateLeague('all', playerId, 'all', 'all');
  const [current] = ops.aggregateLeague(seasonFor(today()).key, playerId, 'all', 'all');
  const [golf] = ops.aggregateGolf('all', playerId);
  return {
    nights: ever?.nightsPlayed ?? 0,
    wins: ever?.totalMatchWins ?? 0,
    points: ever?.seasonPoints ?? 0,
    currentPoints: current?.seasonPoints ?? 0,
    currentWins: current?.totalMatchWins ?? 0,
    golfGames: golf?.gamesPlayed ?? 0,
    golfWins: golf?.gamesWon ?? 0,
  };
}
