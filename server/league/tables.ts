/** Standings and statistics, counted from every official result. Only wins rank. */
import { seasonFor } from '../../src/core/clock';
import { recordsIn } from '../../src/core/json';
import { perThreeDarts } from '../../src/domain/darts';
import { seasonPointsFor } from '../../src/domain/nights/season-points';
import { sharedLeagueKey } from '../../src/domain/nights/shared-league';
import type { LeagueCall } from '../http/call';
import type { Db } from '../store/database';
import type { Night, Result } from '../store/records';
import { expectNotRevoked } from '../venue/availability';
import { configurationOf } from './configuration';
import { nightOf } from './nights';

const emptyRow = (organizationPlayerId: string) => ({
  organizationPlayerId,
  matchesPlayed: 0,
  wins: 0,
  losses: 0,
  stageWins: {} as Record<number, number>,
  totalDarts: 0,
  totalPoints: 0,
  scores180: 0,
  highestCheckout: 0,
});

/** A row for everyone in the results, and for `playerIds` in any case. */
function count(results: Result[], playerIds: string[] = []) {
  // A Map keeps the order of insertion and holds each id once. `playerIds` therefore come first,
  // in their order, even if an id is given several times, as `seasonTable` does for a player of
  // several nights.
  const rows = new Map(playerIds.map(id => [id, emptyRow(id)]));
  for (const { players, stageNumber } of results) {
    // Without a winner the match counts as played for everyone, but as neither won nor lost, so
    // `wins` and `losses` may add up to less than `matchesPlayed`.
    const isDecided = players.some(player => player.won);
    for (const { playerId, won, darts, points, scores180, highestCheckout } of players) {
      const row = rows.get(playerId) ?? emptyRow(playerId);
      rows.set(playerId, row);
      row.matchesPlayed += 1;
      if (isDecided) row[won ? 'wins' : 'losses'] += 1;
      // Two wins in stage 1 and one in stage 3 give { 1: 2, 3: 1 }. A stage without a win has no
      // key.
      if (won) row.stageWins[stageNumber] = (row.stageWins[stageNumber] ?? 0) + 1;
      row.totalDarts += darts;
      row.totalPoints += points;
      row.scores180 += scores180;
      // The best of all matches, where the lines above add up.
      row.highestCheckout = Math.max(row.highestCheckout, highestCheckout);
    }
  }
  return [...rows.values()];
}

/** Equal scores share a position. */
const ranked = <Row>(rows: Row[], score: (row: Row) => number) =>
  rows
    .toSorted((a, b) => score(b) - score(a))
    .map(row => ({
      ...row,
      position: rows.filter(other => score(other) > score(row)).length + 1,
      tied: rows.some(other => other !== row && score(other) === score(row)),
    }));

export const resultsOf = (db: Db, { id, organizationId }: Night) => db.results.all({ organizationId, nightId: id });

/**
 * Participants who have not played yet stand in the table with zeros. Wins of 3, 2, 2 and 0 give
 * the positions 1, 2, 2 and 4, and the two in the middle are marked as tied.
 */
const standings = (db: Db, night: Night) => ranked(count(resultsOf(db, night), night.participantIds), row => row.wins);

/**
 * Each id in the rows must have a player in the store, or reading the name throws.
 */
const named = <Row extends { organizationPlayerId: string }>(db: Db, rows: Row[]) =>
  rows.map(row => ({ displayName: db.players.find({ id: row.organizationPlayerId })!.displayName, ...row }));

/** Later stages are published only when their turn comes; the configuration knows them already. */
function totalMatches(db: Db, night: Night): number {
  const matches = db.matches.all({ nightId: night.id });
  const { matches: fixtures, stagePlans } = configurationOf(db, night.id) ?? {};
  // A golf stage counts as one match on top of the fixtures.
  const planned = recordsIn(fixtures).length + recordsIn(stagePlans).filter(plan => plan.type === 'golf').length;
  // With four fixtures, one golf plan and three stored matches, one of them cancelled, this is
  // max(5, 3) - 1 = 4.
  return Math.max(planned, matches.length) - matches.filter(match => match.status === 'cancelled').length;
}

/**
 * A falsy key stands for a night of no league, and `nightsOfSeason` relies on that.
 */
const leagueOf = (db: Db, { id, organizationId }: Night) =>
  sharedLeagueKey(configurationOf(db, id)?.league, organizationId);

/** A night whose host has told nothing of this counts, for whatever league. */
const countsForSeason = ({ nightType }: Night) => (nightType ?? 'league') === 'league';

/** The nights that count with this one, as on the host's device. One of no league has the table of the latest that has. */
function nightsOfSeason(db: Db, night: Night): Night[] {
  const season = seasonFor(night.leagueDate).key;
  // Practice nights, cancelled nights, nights of another type and nights without a single result
  // are left out, and so may be the very night that was asked for.
  const counting = db.nights
    .all({ organizationId: night.organizationId, practiceNight: false })
    .filter(one => one.status !== 'cancelled' && countsForSeason(one))
    .filter(one => seasonFor(one.leagueDate).key === season && resultsOf(db, one).length)
    .map(one => ({ one, league: leagueOf(db, one) }));
  const home = leagueOf(db, night) || counting.findLast(({ league }) => league)?.league;
  // With the keys X, Y, none and X, and X as home, three nights remain: a night of no league
  // counts along with any league.
  return counting.filter(({ league }) => !league || league === home).map(({ one }) => one);
}

function seasonTable(db: Db, night: Night) {
  const nights = nightsOfSeason(db, night);
  // Only completed nights give places, and with them season points. The results below come from
  // open nights too, so wins and averages move during a night while the points wait for its end.
  const places = nights.filter(({ status }) => status === 'completed').flatMap(one => standings(db, one));
  const results = nights.flatMap(one => resultsOf(db, one));
  const rows = count(
    results,
    places.map(place => place.organizationPlayerId),
  ).map(row => {
    // One entry for each completed night in which the player has a row, also for a participant who
    // played no match there. Second on one night and first on another adds the points for 2 to the
    // points for 1.
    const own = places.filter(place => place.organizationPlayerId === row.organizationPlayerId);
    return {
      ...row,
      nightsPlayed: own.length,
      seasonPoints: own.reduce((sum, { position }) => sum + seasonPointsFor(position), 0),
      average: perThreeDarts(row.totalPoints, row.totalDarts),
    };
  });
  // Sorting is stable, so the order by wins survives in `ranked` among equal season points. Such
  // players still share their position.
  const byWins = rows.toSorted((a, b) => b.wins - a.wins);
  return {
    label: seasonFor(night.leagueDate).label,
    rows: named(
      db,
      ranked(byWins, row => row.seasonPoints),
    ),
  };
}

export const dashboardOf = (db: Db, night: Night) => ({
  live: {
    acceptedResults: resultsOf(db, night).length,
    totalMatches: totalMatches(db, night),
    rows: named(db, standings(db, night)),
  },
  season: seasonTable(db, night),
});

/** Of a phone's own night; for the host, of the latest. */
export function leagueDashboard(call: LeagueCall) {
  const { db, organizationId, session } = call;
  expectNotRevoked(session);
  // The comparison gives 1 or 0, so an open night goes before a later one that is not open. Then
  // the date decides, and for equal dates the row that was added last.
  const latest = "organizationId = ? ORDER BY status = 'open' DESC, leagueDate DESC, rowid DESC LIMIT 1";
  // A league without nights gives undefined here, and the answer below is then an empty table.
  const night = session ? nightOf(call, session.nightId) : db.nights.select(latest, organizationId)[0];
  return night
    ? dashboardOf(db, night)
    : { live: { acceptedResults: 0, totalMatches: 0, rows: [] }, season: { rows: [] } };
}

/**
 * Takes the results of all the league's nights, practice included. No ids are passed to `count`,
 * so a player without a result has no row.
 */
export const playerStatistics = ({ db, organizationId }: LeagueCall) => ({
  statistics: count(db.results.all({ organizationId })).map(
    ({ organizationPlayerId, matchesPlayed, wins, losses }) => ({
      organizationPlayerId,
      matchesPlayed,
      wins,
      losses,
    }),
  ),
});
