/** A player's throwing over all time: X01 by start score, Cricket by variant. */
import type { MatchRecord, PlayerId } from '../../data/records';
import { perThreeDarts } from '../../domain/darts';
import { isX01 } from '../../domain/sides/sides';
import { variantOf } from '../../games/cricket/engine';
import { x01StatsForMatch } from '../../games/x01/history/stats';
import { chosenPlayers, completedMatchRecords, isChosen } from './scopes';
import { cricketMeasures } from './throwing';

/**
 * Sums up the completed matches of a season choice into one row for each player in each game.
 * Matches are first grouped by game and player, then each group is reduced to its totals and an
 * average, and the rows are sorted last. X01 and Cricket share the grouping and differ in the
 * function that names the game, in the measures and in the sorting.
 */
interface Career {
  playerId: PlayerId;
  game: string;
  matches: MatchRecord[];
}

/** The matches of each player in each game; `gameOf` leaves a match out by naming none. */
function careers(season: string, playerId: PlayerId, gameOf: (match: MatchRecord) => string | false): Career[] {
  const found = new Map<string, Career>();
  for (const { night, match } of completedMatchRecords()) {
    // A match outside the season gives false here, and gameOf is not asked about it.
    const game = isChosen(season, night.season?.key) && gameOf(match);
    if (!game) continue;
    for (const id of chosenPlayers(match.playerIds, playerId)) {
      // One match goes into the group of each chosen player in it, so a 501 between two players
      // can feed two groups.
      const key = `${game} ${id}`;
      if (!found.has(key)) found.set(key, { playerId: id, game, matches: [] });
      found.get(key)!.matches.push(match);
    }
  }
  return [...found.values()];
}

const total = <Key extends string>(rows: Record<Key, number>[], key: Key) =>
  rows.reduce((sum, row) => sum + row[key], 0);

/**
 * A group is made only when there is a match to put in it, so the highest checkout is taken from
 * at least one value; Math.max of none would be -Infinity.
 */
function x01Row({ playerId, game, matches }: Career) {
  const thrown = matches.map(match => x01StatsForMatch(match, playerId));
  // Points and darts are summed before dividing, so a long match weighs more: 60 points in 3 darts
  // and 60 in 6 make 40 per three darts, not the 45 between 60 and 30.
  const [points, darts] = [total(thrown, 'points'), total(thrown, 'darts')];
  return {
    playerId,
    game,
    points,
    darts,
    scores180: total(thrown, 'scores180'),
    highestCheckout: Math.max(...thrown.map(stats => stats.highestCheckout)),
    ppr: perThreeDarts(points, darts),
  };
}

function cricketRow({ playerId, game, matches }: Career) {
  const thrown = matches.map(match => cricketMeasures(match, playerId));
  const [marks, darts] = [total(thrown, 'marks'), total(thrown, 'darts')];
  return { playerId, variant: game, marks, darts, mpr: perThreeDarts(marks, darts) };
}

/**
 * The start scores are text and are compared as numbers, which puts 501 before 1001. Within a game
 * the best average comes first.
 */
export const performanceX01 = (season: string, playerId: PlayerId) =>
  careers(season, playerId, match => isX01(match) && String(match.type))
    .map(x01Row)
    .sort((a, b) => Number(a.game) - Number(b.game) || b.ppr - a.ppr);

export const performanceCricket = (season: string, playerId: PlayerId) =>
  careers(season, playerId, match => match.type === 'cricket' && variantOf(match))
    .map(cricketRow)
    .sort((a, b) => a.variant.localeCompare(b.variant) || b.mpr - a.mpr);
