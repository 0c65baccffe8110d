/** What a player has done that counts towards an achievement, each with its day. */
import { dayOf } from '../../core/clock';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { Id, PlayerId } from '../../data/records';
import { isX01 } from '../../domain/sides/sides';
import '../../domain/player-figures';
import { golfCourses } from '../figures/golf';
import {
  ALL,
  completedGolfGames,
  completedMatchRecords,
  golfDate,
  isSeasonNight,
  leagueStatisticsNights,
} from '../figures/scopes';
import { cricketMeasures, isCheckout, x01Visits } from '../figures/throwing';

/**
 * Gathers what one player has done from the saved matches, league nights, tournaments and golf
 * games into one list for each kind of fact. The collectors all push into the same object, which
 * must hold an empty list for every kind before the first of them runs. Sorting comes last, once
 * all sources are in, because a single list can be fed by several collectors. Readers of the lists
 * count their entries or take the first that fits, so both completeness and order matter.
 */
export interface AchievementFact {
  date: string;
  /** The visit, match, night, tournament, game or hole behind it. */
  source?: Id;
  /**
   * Set for checkouts, where it is the points of the visit, and for nine-mark turns; the other
   * kinds count by their number alone.
   */
  value?: number;
}

/**
 * Both the type and the empty lists are made from these names, so a kind added here is also
 * created and sorted. It stays empty until a collector pushes to it.
 */
const KINDS = [
  'maximums',
  'checkouts',
  'nineMarkTurns',
  'leagueWins',
  'leagueFirsts',
  'tournamentWins',
  'holesInOne',
  'participations',
] as const;
export type AchievementFacts = Record<(typeof KINDS)[number], AchievementFact[]>;

function collectMatches(facts: AchievementFacts, playerId: PlayerId): void {
  for (const { night, match, date } of completedMatchRecords()) {
    if (!match.playerIds.includes(playerId)) continue;
    // Pushed before any test of winner or game, so a lost match counts as an activity too.
    facts.participations.push({ date, source: match.id });
    // A side's win is nobody's own.
    if (isSeasonNight(night) && match.winnerId === playerId) facts.leagueWins.push({ date, source: match.id });
    if (match.type === 'cricket') {
      // Each entry becomes a fact of its own, so two such turns in one match count as two.
      for (const value of cricketMeasures(match, playerId).nineMarkTurns) facts.nineMarkTurns.push({ date, value });
    }
    // A match that is not X01 gets an empty list, and the loop is passed over.
    for (const visit of isX01(match) ? x01Visits(match) : []) {
      if (visit.playerId !== playerId) continue;
      const { id: source, pointsScored: value } = visit;
      if (value === 180) facts.maximums.push({ date, source });
      if (isCheckout(visit) && value > 0) facts.checkouts.push({ date, source, value });
    }
  }
}

function collectNights(facts: AchievementFacts, playerId: PlayerId): void {
  for (const { id, date, results } of leagueStatisticsNights(ALL, ALL)) {
    // A night without results, or without a row for this player, gives undefined and adds nothing.
    const result = results?.find(row => row.playerId === playerId);
    if (result?.sharedPlacement === 1) facts.leagueFirsts.push({ date, source: id });
  }
}

function collectTournaments(facts: AchievementFacts, playerId: PlayerId): void {
  for (const tournament of state.tournaments ?? []) {
    if (!tournament.playerIds?.includes(playerId) || !ops.v47TournamentComplete(tournament)) continue;
    const { id: source, date, createdAt, updatedAt, completedAt } = tournament;
    // A tournament with no date of its own is placed on the day it was created.
    facts.participations.push({ date: date || dayOf(createdAt), source });
    if (ops.v35TournamentChampion(tournament) === playerId) {
      // The win prefers the day of completion to that of creation. Without a date of its own, a
      // tournament created on a Monday and completed on the Wednesday has its participation on
      // Monday and its win on Wednesday.
      facts.tournamentWins.push({ date: date || dayOf(completedAt || updatedAt || createdAt), source });
    }
  }
}

function collectGolf(facts: AchievementFacts, playerId: PlayerId): void {
  for (const game of completedGolfGames()) {
    if (!game.participantIds?.includes(playerId)) continue;
    const date = golfDate(game);
    facts.participations.push({ date, source: game.id });
    // A game is one participation however many legs it has, but its holes are read leg by leg: an
    // ace in each of two legs gives two facts.
    for (const hole of golfCourses(game).flatMap(course => course.holeResults ?? [])) {
      if (hole.playerId === playerId && hole.holeInOne) facts.holesInOne.push({ date, source: hole.id });
    }
  }
}

/** Each list is in the order of its days, which need not be the order in which the play was stored. */
export function v48AchievementFacts(playerId: PlayerId): AchievementFacts {
  const facts = Object.fromEntries(KINDS.map(kind => [kind, [] as AchievementFact[]])) as AchievementFacts;
  for (const collect of [collectMatches, collectNights, collectTournaments, collectGolf]) collect(facts, playerId);
  // Dates are compared as text, so they must be written with the year first and with leading
  // zeros. Facts of the same day keep the order in which they were collected, since the sort is
  // stable.
  for (const kind of KINDS) facts[kind].sort((a, b) => Number(a.date > b.date) - Number(a.date < b.date));
  return facts;
}
