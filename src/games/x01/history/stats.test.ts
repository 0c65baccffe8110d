/*
 * Plays short X01 matches through the same entry functions as play does, then compares the
 * statistics and the table text with totals worked out by hand. Each case starts its match before
 * entering anything, because the numbers come from the visits the engine has recorded. The cases
 * cover several legs, high checkouts, players without a throw, and sides.
 */
import { expect, it } from 'vitest';
import { ops } from '../../../core/operations';
import '../../../domain/match/start/start';
import { hfFormat } from '../../../domain/match-format';
import { aMatch, aTeamMatch } from '../../../testing/documents';
import { inNight } from '../../../testing/games/matches';
import { enterBullDart } from '../decider';
import { enterBust, enterDart, enterFinish, enterVisit } from '../entry';
import '../family';
import { x01Engine } from '../engine';
import { hfStatsTable, hfX01Stats, x01StatsForMatch } from './stats';

it('counts what a player has thrown in all legs', () => {
  const match = aMatch('m', { playerIds: ['a'], matchFormat: hfFormat({ mode: 'legs', legsToWin: 2 }) });
  const night = inNight(match, { mode: 'league' });
  ops.startMatch(night, match);
  for (const total of [180, 140, 60]) enterVisit(match, total);
  // The 140 still typed when the bust is entered must not reach the points or the 140 band.
  x01Engine(match).input = '140';
  enterBust(match);
  enterVisit(match, 100);
  enterVisit(match, 21);
  enterFinish(night, match, 'DOUBLE', 1);
  ops.hfAdvanceLeg(match);
  enterVisit(match, 99);
  // Five full visits in the first leg, one checkout dart and three darts in the second leg make
  // 19. The points are 501 and 99, and both 60 and 99 fall in the 60 band.
  expect(hfX01Stats(match, 'a')).toMatchObject({
    scores60: 2,
    scores100: 1,
    scores140: 1,
    scores180: 1,
    points: 600,
    darts: 19,
    first9: 380,
    checkouts: 1,
    highestCheckout: 21,
    checkout60: 0,
    // One of the visits from 170 or less; a bust is no attempt.
    checkoutPct: 50,
    legs: 1,
    sets: 0,
  });
  expect(String(hfStatsTable(match))).toContain('Heatmap unavailable');
});

it('counts a checkout above 170 as an attempt too', () => {
  const match = aMatch('m', { type: '180', outMode: 'straight' });
  const night = inNight(match);
  ops.startMatch(night, match);
  enterVisit(match, 180);
  // The 180 is above the limit of 170 for attempts, so it counts only because it was a checkout.
  enterFinish(night, match, 'OUT', 3);
  expect(hfX01Stats(match, 'a')).toMatchObject({ checkouts: 1, checkoutPct: 100 });
});

it('gives a player without a throw noughts, and a game of another kind no table', () => {
  const match = aMatch('m', { inputMode: 'dart' });
  ops.startMatch(inNight(match), match);
  expect(hfX01Stats(match, 'b')).toMatchObject({ ppr: 0, first9: 0, darts: 0, checkoutPct: 0, highestCheckout: 0 });
  for (const number of [20, 20, 20]) enterDart(null, match, 'T', number);
  expect(String(hfStatsTable(match))).toContain('Dart-level segment evidence');
  expect(String(hfStatsTable(aMatch('m', { type: 'cricket' })))).toBe('');
});

it('leaves the darts of a Bull decision out, and gives each member the legs of the side', () => {
  const match = aTeamMatch('m');
  match.roundLimit = 1;
  const night = inNight(match, { mode: 'league' });
  ops.startMatch(night, match);
  enterVisit(match, 60);
  enterVisit(match, 45);
  enterBullDart(night, match, 'DB');
  enterBullDart(night, match, 'SB');
  expect(x01StatsForMatch(match, 'b')).toMatchObject({ darts: 0, points: 0 });
  // The first side wins the leg, so b gets it without having a visit.
  expect(['a', 'b', 'c'].map(id => hfX01Stats(match, id).legs)).toEqual([1, 1, 0]);
});
