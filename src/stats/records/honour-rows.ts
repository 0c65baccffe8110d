/** The sums behind the performance honours. */
import type { Id, MatchRecord, PlayerId } from '../../data/records';
import { perThreeDarts } from '../../domain/darts';
import { isX01 } from '../../domain/sides/sides';
import { golfRowsForRecords } from '../figures/golf';
import { Rows } from '../figures/rows';
import { recordMatches } from '../figures/scopes';
import { cricketMeasures, x01Measures } from '../figures/throwing';
import { challengeGameOf } from './performances';

/**
 * Adds up, match by match, what each player brings to the performance honours. `v32HonourRows`
 * walks the matches of a season and source and sends each player of a match to one counter at
 * most: activity, X01 or Cricket. A counter changes its row in place, raising the totals and
 * deriving the rates from them anew, so the rates fit the totals after each match. Golf rows come
 * finished from `golfRowsForRecords`.
 */
const emptyX01 = (playerId: PlayerId) => ({
  playerId,
  first9Points: 0,
  first9Darts: 0,
  first9: 0,
  checkoutAttempts: 0,
  checkouts: 0,
  checkoutPct: 0,
  highestCheckout: 0,
  legsWon: 0,
});
const emptyCricket = (playerId: PlayerId) => ({ playerId, marks: 0, darts: 0, mpr: 0, nineMarkTurns: 0 });
const emptyActivity = (playerId: PlayerId) => ({
  playerId,
  practiceSessions: 0,
  partyWins: 0,
  games: new Set<string>(),
  versatility: 0,
});

export type X01HonourRow = ReturnType<typeof emptyX01>;
export type CricketHonourRow = ReturnType<typeof emptyCricket>;
export type ActivityRow = ReturnType<typeof emptyActivity>;

/** A side's legs are not its members' here. */
function countX01(row: X01HonourRow, match: MatchRecord): void {
  const thrown = x01Measures(match, row.playerId);
  row.first9Points += thrown.first9Points;
  row.first9Darts += thrown.first9Darts;
  // Taken from the running totals, not from the averages of single matches: 180 points in 9 darts
  // and then 60 in 18 make 240 in 27, about 26.7, not the 35 that lies between 60 and 10.
  row.first9 = perThreeDarts(row.first9Points, row.first9Darts);
  row.checkoutAttempts += thrown.checkoutAttempts;
  row.checkouts += thrown.checkouts;
  // Stays 0 before the first attempt instead of becoming NaN from 0 / 0; 2 of 5 gives 40.
  row.checkoutPct = row.checkoutAttempts && (row.checkouts / row.checkoutAttempts) * 100;
  row.highestCheckout = Math.max(row.highestCheckout, thrown.highestCheckout);
  row.legsWon += match.legWins?.[row.playerId] || 0;
}

function countCricket(row: CricketHonourRow, match: MatchRecord): void {
  const { marks, darts, nineMarkTurns } = cricketMeasures(match, row.playerId);
  row.marks += marks;
  row.darts += darts;
  row.mpr = perThreeDarts(row.marks, row.darts);
  row.nineMarkTurns += nineMarkTurns.length;
}

function countActivity(row: ActivityRow, match: MatchRecord, game: string): void {
  // The stored category decides; the name of the game is asked only when there is none.
  const category = match.challengeCategory || (game.startsWith('practice-') ? 'practice' : 'party');
  row.versatility = row.games.add(game).size;
  if (category === 'practice') row.practiceSessions += 1;
  else if (match.winnerId === row.playerId) row.partyWins += 1;
}

export function v32HonourRows(season: string, source: Id) {
  const [x01, cricket, activity] = [new Rows(emptyX01), new Rows(emptyCricket), new Rows(emptyActivity)];
  for (const { match } of recordMatches(season, source)) {
    const game = challengeGameOf(match);
    for (const id of match.playerIds) {
      // Asked first, so a practice or party match is never added to the X01 or Cricket sums,
      // whatever its type.
      if (game) countActivity(activity.of(id), match, game);
      else if (isX01(match)) countX01(x01.of(id), match);
      else if (match.type === 'cricket') countCricket(cricket.of(id), match);
    }
  }
  return {
    x01: x01.list(),
    cricket: cricket.list(),
    activity: activity.list(),
    golf: golfRowsForRecords(season, source),
  };
}
