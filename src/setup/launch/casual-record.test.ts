import { beforeEach, expect, it } from 'vitest';
import { replaceState } from '../../data/document';
import type { MatchRecord } from '../../data/records';
import { aDocument } from '../../testing/documents';
import { useSeed } from '../../testing/games/matches';
import { type CasualGame, type CasualOptions, casualGameRecord } from './casual-record';

beforeEach(() => {
  replaceState(aDocument());
  useSeed(1);
});

const recordOf = (choice: string, game: Partial<CasualGame> = {}) =>
  casualGameRecord({ date: '2026-02-01', playerIds: ['a', 'b'], choice, ...game });
const matchOf = (choice: string, options: CasualOptions = {}, game: Partial<CasualGame> = {}): MatchRecord =>
  recordOf(choice, { options, ...game }).matches[0]!;

it('one record holds the match and a seat for each player, once', () => {
  const record = recordOf('x01-501', { playerIds: ['a', 'b', 'a'] });
  expect(record).toMatchObject({
    mode: 'casual',
    date: '2026-02-01',
    season: { key: '20261' },
    participantIds: ['a', 'b'],
    participants: [
      { playerId: 'a', seatNumber: 1, boardNumber: 1 },
      { playerId: 'b', seatNumber: 2, boardNumber: 1 },
    ],
    status: 'active',
    stage: 0,
    results: null,
    completedAt: null,
  });
  expect(record.matches).toMatchObject([{ playerIds: ['a', 'b'], legWins: { a: 0, b: 0 }, status: 'not-started' }]);
});

const THREE = { playerIds: ['a', 'b', 'c'] };

it.each<[choice: string, options: CasualOptions, game: Partial<CasualGame>, match: object]>([
  [
    'x01-501',
    {},
    {},
    { type: '501', bestOf: 1, inMode: 'straight', outMode: 'double', inputMode: 'round', roundLimit: 15 },
  ],
  ['x01-301', {}, { bestOf: 4, outMode: 'treble' }, { type: '301', bestOf: 1, outMode: 'double' }],
  [
    'x01-custom',
    { inMode: 'double', inputMode: 'dart', x01Rounds: 0 },
    { customScore: 333, bestOf: 5, outMode: 'master' },
    { type: '333', bestOf: 5, inMode: 'double', outMode: 'master', inputMode: 'dart', roundLimit: 0 },
  ],
  ['x01-501', { continueAllPlacements: true }, {}, { continueAllPlacements: false }],
  ['x01-501', { continueAllPlacements: true }, THREE, { continueAllPlacements: true, playerIds: ['a', 'b', 'c'] }],

  ['cricket-standard', {}, {}, { type: 'cricket', cricketVariant: 'standard', scoringMode: true }],
  ['cricket-standard', { scoringMode: false }, {}, { cricketVariant: 'standard', scoringMode: false }],
  ['cricket-standard', { cricketScoringMode: 'no-score' }, {}, { cricketVariant: 'no-score', scoringMode: false }],
  ['cricket-no-score', {}, {}, { scoringMode: false, targets: ['20', '19', '18', '17', '16', '15', 'Bull'] }],
  [
    'cricket-cutthroat',
    { matchFormat: { mode: 'legs', legsToWin: 7, setsToWin: 1, legsPerSetToWin: 1 } },
    {},
    { cricketVariant: 'cutthroat', matchFormat: { mode: 'legs', legsToWin: 7 }, bestOf: 13 },
  ],
  [
    'cricket-tactics',
    { tacticsRange: '13', tacticsMode: 'slop', tacticsRounds: '0', tacticsOverkill: true },
    {},
    { tacticsRange: 13, tacticsMode: 'slop', maxRounds: 0, tacticsOverkill: true, targets: { length: 11 } },
  ],
  ['cricket-tactics', { tacticsRange: 14 }, {}, { tacticsRange: 15, tacticsMode: 'strict', maxRounds: 50 }],
  ['mickey-1', {}, {}, { type: 'mickey', scoringMode: true }],
  ['mickey-0', {}, {}, { type: 'mickey', scoringMode: false }],

  ['practice-countup', {}, { playerIds: ['a'] }, { playerIds: ['a'], challengeCategory: 'practice', maxRounds: 20 }],
  ['practice-countup', { challengeRounds: '0' }, {}, { maxRounds: 0 }],
  ['practice-countup', { challengeRounds: -1 }, {}, { maxRounds: 20 }],
  [
    'practice-around-clock',
    { atcOrder: 'random', atcHits: '2', atcMode: 'treble', atcContinueAll: true },
    THREE,
    { atcSequence: { length: 21, 20: 'Bull' }, atcHits: 2, atcMode: 'treble', atcContinueAll: true, maxRounds: 0 },
  ],
  ['practice-around-clock', {}, {}, { atcOrder: 'up', atcSequence: null, atcContinueAll: false }],
  ['practice-nine-dart-out', { practiceStart: '81' }, {}, { practiceStart: 81, nineFallback: 'base' }],
  ['practice-nine-dart-out', { practiceStart: '101' }, {}, { practiceStart: 101 }],
  ['practice-99-at', { practiceTarget: 'Bull', practiceSection: 'double' }, {}, { practiceTarget: 'Bull' }],
  ['practice-99-at', { practiceTarget: 'DB' }, {}, { practiceTarget: 'DB' }],
  ['practice-bobs-27', { bobsSequence: '20', bobsAllowNegative: false }, {}, { bobsIncludeBull: false }],
  ['practice-bobs-27', {}, {}, { bobsIncludeBull: true, bobsAllowNegative: true }],
  ['practice-bulls', { bullGoal: 12.4 }, {}, { bullGoal: 12, maxRounds: 0 }],
  ['practice-bulls', { bullGoal: '0' }, {}, { bullGoal: 2 }],
  ['practice-bulls', { bullGoal: '' }, {}, { bullGoal: 10 }],
  [
    'practice-20s',
    { accuracyTarget: 30, accuracyPenalty: true },
    {},
    { accuracyTarget: 20, accuracyGoal: 10, accuracyPenalty: false, maxRounds: 0 },
  ],
  ['practice-cricket-countup', { practiceCricketLow: '12' }, {}, { practiceCricketLow: 12 }],

  [
    'party-half-it',
    { halfItMode: 'custom', halfItCustom: 'any score, d,,07,wedge:5' },
    {},
    { halfItMode: 'custom', halfItSequence: ['ANY', 'D', '7', 'Wedge:5'] },
  ],
  ['party-half-it', {}, {}, { halfItMode: 'default', halfItSequence: { length: 10 } }],
  [
    'party-killer',
    { killerNumberMode: 'manual', killerManualNumbers: '20, 7' },
    {},
    { killerNumbers: { a: '20', b: '7' }, killerSegment: 'double', ui6520KillerReady: false },
  ],
  [
    'party-shanghai',
    { shanghaiMode: 'seven' },
    {},
    { shanghaiSequence: ['1', '2', '3', '4', '5', '6', '7'], maxRounds: 7 },
  ],
  ['party-bermuda', {}, {}, { bermudaMode: 'default', maxRounds: 13 }],
  [
    'party-hammer-cricket',
    { hammerWildMode: 'custom', hammerWild1: 7, hammerWild2: 7 },
    {},
    { hammerWilds: ['7', '6'] },
  ],
  [
    'party-hammer-cricket',
    { hammerWildMode: 'custom', hammerWild1: 1, hammerWild2: 1 },
    {},
    { hammerWilds: ['1', '2'] },
  ],
  [
    'party-gotcha',
    { partyRounds: 0, continueAllPlacements: true },
    THREE,
    { gotchaOutMode: 'straight', maxRounds: 0, continueAllPlacements: true },
  ],
])('%s with %o', (choice, options, game, expected) => {
  expect(matchOf(choice, options, game)).toMatchObject(expected);
});

/** So many different numbers of the board, as they are stored. */
const expectNumbers = (values: unknown, count: number) => {
  const numbers = (values as string[]).map(Number);
  expect(new Set(numbers).size).toBe(count);
  expect(numbers.every(number => number >= 1 && number <= 20)).toBe(true);
};

it('draws what is left to chance once, within its limits', () => {
  for (let game = 0; game < 50; game += 1) {
    const cricket = matchOf('cricket-random').targets!;
    expect(cricket.pop()).toBe('Bull');
    expectNumbers(cricket, 6);
    expect(cricket.map(Number)).toEqual(cricket.map(Number).sort((a, b) => b - a));

    const checkouts = matchOf('practice-random-checkout', { randomCheckoutMin: 150, randomCheckoutMax: 60 });
    expect(checkouts).toMatchObject({ randomCheckoutMin: 60, randomCheckoutMax: 150, randomTargets: { length: 10 } });
    const targets = checkouts.randomTargets as number[];
    expect(Math.min(...targets)).toBeGreaterThanOrEqual(60);
    expect(Math.max(...targets)).toBeLessThanOrEqual(150);

    const bermuda = matchOf('party-bermuda', { bermudaMode: 'random' }).bermudaSequence as string[];
    expect(bermuda.filter(target => ['D', 'T', 'Bull', 'DB'].includes(target))).toHaveLength(4);
    expectNumbers(
      bermuda.filter(target => Number(target)),
      9,
    );
    expectNumbers(matchOf('party-hammer-cricket').hammerWilds, 2);
    expectNumbers(Object.values(matchOf('party-killer', {}, THREE).killerNumbers as object), 3);
    expectNumbers(matchOf('party-shanghai', { shanghaiMode: 'random' }).shanghaiSequence, 20);
    expect(matchOf('x01-501', {}, { ...THREE, randomize: true }).playerIds.toSorted()).toEqual(THREE.playerIds);
  }
});

it.each<[message: string, choice: string, options?: CasualOptions, game?: Partial<CasualGame>]>([
  ['Choose a valid game.', 'golf'],
  ['Choose at least one player.', 'x01-501', {}, { playerIds: [] }],
  ['Killer requires at least two Players.', 'party-killer', {}, { playerIds: ['a', 'a'] }],
  ['Choose Unlimited rounds for Gotcha Finish All.', 'party-gotcha', { continueAllPlacements: true }, THREE],
  [
    'Killer needs exactly 3 player numbers from 1 to 20.',
    'party-killer',
    { killerNumberMode: 'manual', killerManualNumbers: '20,7' },
    THREE,
  ],
  [
    'Every Killer player needs a unique number.',
    'party-killer',
    { killerNumberMode: 'manual', killerManualNumbers: '20,7,20' },
    THREE,
  ],
  ['Add at least one Half It target.', 'party-half-it', { halfItMode: 'custom', halfItCustom: ' ,' }],
  ['Invalid Half It target “Wedge:21”.', 'party-half-it', { halfItMode: 'custom', halfItCustom: 'Wedge:21' }],
  ['Exact Half It score must be from 1 to 180.', 'party-half-it', { halfItMode: 'custom', halfItCustom: 'score=0' }],
])('%s', (message, choice, options, game) => {
  expect(() => matchOf(choice, options, game)).toThrow(message);
});

it.each([100, 1502, 250.5, '', undefined])('X01 does not start from %s', customScore => {
  expect(() => matchOf('x01-custom', {}, { customScore })).toThrow(
    'Custom X01 must be a whole number from 101 to 1501.',
  );
});

const SIDES = { playerIds: undefined, sides: [{ playerIds: ['c'], displayName: 'Home' }, { playerIds: ['a', 'b'] }] };

it.each<[choice: string, options: CasualOptions, match: object]>([
  ['x01-701', { inputMode: 'dart', x01Rounds: 0 }, { type: '701', inputMode: 'dart', roundLimit: 0 }],
  ['cricket-tactics', { tacticsRange: 12 }, { scoringMode: true, tacticsRange: 12, targets: { length: 12 } }],
  ['practice-bulls', {}, { challengeGame: 'practice-bulls', bullGoal: 10 }],
  ['party-killer', {}, { challengeCategory: 'party', killerLives: 3 }],
])('%s between two sides, the first one first', (choice, options, expected) => {
  const record = recordOf(choice, { ...SIDES, options });
  expect(record.participantIds).toEqual(['c', 'a', 'b']);
  const [match] = record.matches;
  expect(match).toMatchObject({
    playMode: 'teams',
    playerIds: ['c', 'a', 'b'],
    sides: [{ displayName: 'Home' }, { displayName: null }],
    legWins: {},
    ...expected,
  });
  if (choice === 'party-killer') {
    expect(Object.keys(match!.killerNumbers as object)).toEqual(match!.sides!.map(side => side.id));
  }
});

it('the sides of Killer own two different numbers', () => {
  const options = { killerNumberMode: 'manual', killerManualNumbers: '5,5' };
  expect(() => recordOf('party-killer', { ...SIDES, options })).toThrow(
    'Team Killer needs exactly 2 unique Team numbers from 1 to 20.',
  );
});
