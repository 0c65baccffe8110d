/*
 * Runs playerBasics against the shared `ops` table, first with its empty defaults and then with
 * fixed aggregates. The order matters, because the replaced functions are not put back.
 */
import { expect, it } from 'vitest';
import { seasonFor, today } from '../core/clock';
import { ops } from '../core/operations';
import { playerBasics } from './player-figures';

it('sums a player up from the statistics, with zeros where they have no row', () => {
  const nothing = { nights: 0, wins: 0, points: 0, currentPoints: 0, currentWins: 0, golfGames: 0, golfWins: 0 };
  expect(playerBasics('a')).toEqual(nothing);
  // The two seasons differ in every figure, so swapped calls would show: 70 must land in `points`
  // and 12 in `currentPoints`.
  const rows = { all: [9, 20, 70], [seasonFor(today()).key]: [2, 5, 12] };
  ops.aggregateLeague = (season, playerId) => {
    const [nightsPlayed, totalMatchWins, seasonPoints] = rows[season] as [number, number, number];
    return [{ playerId, nightsPlayed, totalMatchWins, seasonPoints }];
  };
  ops.aggregateGolf = (_season, playerId) => [{ playerId, gamesPlayed: 4, gamesWon: 1 }];
  expect(playerBasics('a')).toEqual({
    nights: 9,
    wins: 20,
    points: 70,
    currentPoints: 12,
    currentWins: 5,
    golfGames: 4,
    golfWins: 1,
  });
});
