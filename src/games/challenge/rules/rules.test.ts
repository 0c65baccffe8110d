/*
 * Plays short scripts of darts through the challenge games and compares the resulting standing,
 * next target and last note with what a table expects. The main table runs twice, once for single
 * players and once for the sides of a relay, because both share one set of rules. A second table
 * holds the results in which the two differ. Round limits are checked on bare matches without a
 * dart thrown, and the last test follows three players through a longer game of Gotcha.
 */
import { describe, expect, it, vi } from 'vitest';
import type { CasualOptions } from '../../../setup/launch/casual-record';
import { aMatch } from '../../../testing/documents';
import { aGame, throwDarts } from '../../../testing/games/challenges';
import { type ChallengePlayerState, challengeEngine, isDart, standingOf } from '../engine';
import { challengeLimitLabel, challengeTarget } from '.';

vi.mock('../../../page/toast');

/**
 * Fixed numbers make the Killer cases repeatable. `play` adds a second number for the rival.
 */
const KILLERS = { killerNumberMode: 'manual', killerManualNumbers: '7' };
/**
 * So many turns without a dart: each `/` closes one, and its three darts are still counted, which
 * is why 33 of them complete a routine of 99.
 */
const blank = (turns: number) => '/ '.repeat(turns);

/**
 * The standing has no target or note of its own; `play` adds both to what it returns.
 */
type Expected = Partial<ChallengePlayerState> & { target?: string; note?: string };
type Case = [game: string, options: CasualOptions, darts: string, expected: Expected];

/**
 * A script without a final `/` leaves its last turn open unless a rule ends it. So T20 T20 T20
 * alone still shows a score of 0 in Practice 20s, while S9 D16 closes its own turn by checking out
 * 41. A longer trace is the Bermuda case: 12 and 13 make 25, the blank turn halves that to 12, and
 * DB D7 add 50 + 14 for 76, as T7 does not count for that target.
 */
const CASES: Case[] = [
  ['practice-around-clock', {}, 'S1 T2 S4', { score: 2, target: '3' }],
  ['practice-around-clock', { atcHits: 2, atcOrder: 'down' }, 'S20 S20 S19', { score: 3, targetHits: 1, target: '19' }],
  ['practice-around-clock', { atcMode: 'double' }, 'S1 T1 D1', { progress: 1 }],
  ['practice-99-at', { practiceTarget: 19 }, 'T19 D19 S20', { score: 5 }],
  ['practice-99-at', { practiceSection: 'treble' }, 'T20 D20 S20', { score: 3 }],
  ['practice-99-at', { practiceTarget: 'Bull', practiceSection: 'treble' }, 'SB DB', { score: 3 }],
  ['practice-99-at', {}, blank(33), { darts: 99, finished: true }],
  ['practice-round-world', {}, 'D1 D1 T1 /', { score: 2, target: 'S2' }],
  ['practice-cricket-countup', { practiceCricketLow: 13 }, 'T13 SB S12', { score: 4, target: '20–13 & Bull' }],
  ['practice-countup', { challengeRounds: 1 }, 'T20 - DB /', { score: 110, finished: true }],
  ['practice-jdc', {}, 'S10 D10 T10', { score: 160, shanghais: 1, note: 'Shanghai bonus +100' }],
  ['practice-jdc', {}, 'S10 / D11 T11 / S12', { score: 77, shanghais: 0 }],
  ['practice-jdc', {}, `${blank(6)} D1 S2 D3 / ${blank(5)} - - DB /`, { score: 200, target: '15' }],
  ['practice-jdc', {}, `${blank(18)} T20 S20 D20 /`, { score: 220, finished: true }],
  ['practice-bobs-27', {}, '/', { score: 25, target: 'D2', note: 'Missed double · −2' }],
  ['practice-bobs-27', {}, 'D1 S1 D1 /', { score: 31 }],
  ['practice-bobs-27', {}, blank(21), { score: -443, note: 'Missed double · −50', finished: true }],
  ['practice-bobs-27', { bobsSequence: 20, bobsAllowNegative: false }, blank(20), { score: 0, target: 'Complete' }],
  ['practice-41-60', {}, 'S9 D16', { score: 1, turns: 1, target: '42', remaining: 42 }],
  ['practice-41-60', {}, 'S20 S20', { remaining: 41, attemptDarts: 2 }],
  ['practice-41-60', {}, 'S20 S1 S20 /', { score: 0, target: '42' }],
  ['practice-41-60', { practiceOutMode: 'master' }, 'S20 T7', { score: 1 }],
  ['practice-41-60', { practiceOutMode: 'straight' }, 'S20 S20 S1 /', { score: 1, progress: 1 }],
  [
    'practice-random-checkout',
    { randomCheckoutMin: 50, randomCheckoutMax: 50 },
    `DB ${blank(9)}`,
    { score: 1, finished: true },
  ],
  ['practice-catch-40', {}, 'T15 D8', { score: 3, target: '62' }],
  ['practice-catch-40', {}, 'S1 S20 D20 /', { score: 2 }],
  ['practice-catch-40', {}, 'S1 / S20 D20', { score: 1 }],
  ['practice-catch-40', {}, `${blank(76)} T19 S10 D16`, { score: 3, target: '100' }],
  ['practice-nine-dart-out', { practiceStart: 81 }, 'T19 D12', { lives: 6, target: '82' }],
  ['practice-nine-dart-out', { practiceStart: 81 }, 'T19 / D12', { lives: 4 }],
  [
    'practice-nine-dart-out',
    { practiceStart: 81 },
    `T19 D12 ${blank(3)}`,
    { lives: 5, target: '81', note: 'Nine darts missed · back to base' },
  ],
  [
    'practice-nine-dart-out',
    { practiceStart: 81, nineFallback: 'previous' },
    `T19 D12 DB D16 ${blank(3)}`,
    { target: '82' },
  ],
  ['practice-nine-dart-out', {}, blank(9), { lives: 0, finished: true }],
  ['practice-170', {}, 'T20 T20 DB / T20 /', { score: 1, remaining: 170, attemptDarts: 0 }],
  ['practice-bulls', { bullGoal: 4 }, 'DB SB DB', { score: 1, note: 'Double Bull from 3 · back to 1' }],
  ['practice-bulls', { bullGoal: 4 }, 'DB DB', { finished: true, turns: 1, note: 'GOAL REACHED' }],
  ['practice-20s', {}, 'T20 T20 T20', { score: 0 }],
  ['practice-20s', {}, 'T20 T20 T20 / T20 T20 S20 /', { score: 9, note: 'Practice 20s · visit +4' }],
  ['practice-20s', {}, 'T20 D20 D20 / T20 T20 /', { score: 6 }],
  ['practice-20s', {}, 'T20 S20 / S20 S20 S20 / S20 S20 S19 /', { score: 2, note: 'Practice 20s · visit +0' }],
  ['party-shanghai', {}, 'S1 S1 D1 /', { score: 4, target: '2' }],
  ['party-shanghai', {}, 'T1 S1 D1 /', { shanghais: 1, finished: true }],
  ['party-shanghai', { shanghaiMode: 'seven' }, blank(7), { finished: true }],
  ['party-bermuda', {}, 'S12 / S13 / / DB D7 T7 /', { score: 76, target: '15' }],
  ['party-hammer-cricket', {}, 'S20 S20 S20 /', { score: 120 }],
  ['party-hammer-cricket', { hammerSection: 'double' }, 'S20 /', { score: -60, target: 'D19', note: 'Hammer −60' }],
  ['party-hammer-cricket', { hammerSection: 'treble' }, blank(7), { note: 'Hammer −75' }],
  ['party-gotcha', {}, 'T20 T20 T20 / T20 T20 S2 /', { score: 180, note: 'Bust · total restored' }],
  ['party-gotcha', {}, 'T20 T20 T20 / T20 T20 S1 /', { score: 301, finished: true }],
  [
    'party-gotcha',
    { gotchaOutMode: 'double' },
    'T20 T20 T20 / T20 T20 S1 /',
    { note: 'Invalid finish · total restored' },
  ],
  ['party-gotcha', { gotchaOutMode: 'double' }, 'T20 T20 T20 / T20 S1 D20 / D10 /', { score: 301 }],
  ['party-half-it', {}, 'S15 / S15 /', { score: 30, target: '16' }],
  ['party-half-it', {}, 'S15 / S20 /', { score: 7 }],
  ['party-killer', KILLERS, 'S7 T7', { killer: false, target: 'Own 7 · Hit its double' }],
  [
    'party-killer',
    { ...KILLERS, killerSegment: 'entire' },
    'S7 T7',
    { lives: 2, target: 'Own 7 · Attack matching section' },
  ],
  ['party-killer', { ...KILLERS, killerSelfRule: 'lose-status' }, 'D7 D7', { lives: 3, killer: false }],
];

/** The first competitor throws the darts of a case, and the rival never throws. */
function play(who: string, [game, options, darts]: Case) {
  // For Killer this turns '7' into '7,3', so the thrower owns 7 and the rival 3.
  const killerManualNumbers = `${options.killerManualNumbers},3`;
  // The order of the fields matters: a case may replace the 0 rounds with its own number, but the
  // completed list of Killer numbers has to come last to replace the one in `options`.
  const match = aGame(game, who, { challengeRounds: 0, ...options, killerManualNumbers });
  // Relies on the thrower standing first in `player`, which is filled in the order of the
  // competitors.
  const [id, rival] = Object.keys(challengeEngine(match).player);
  // A finished rival is passed over, so every turn in the script belongs to the first competitor.
  // Without this, each `/` would hand the darts to the other.
  standingOf(match, rival).finished = true;
  throwDarts(match, darts);
  // Rules write a turn's note into its last dart, so the latest dart in the log carries it. It is
  // undefined when that dart has none.
  const note = challengeEngine(match).events.findLast(isDart)?.note;
  // The target is read after the script has run, so it is the one due next and not the one last
  // thrown at.
  return { ...standingOf(match, id), target: challengeTarget(match, id), note };
}

// The bar parts the sides: `a` and `b` play together against `c`.
describe.each([
  ['a player', 'a b'],
  ['a side', 'a b | c'],
])('the rules for %s', (_form, who) => {
  // Only the fields named in a row are compared, so a case can leave out what it does not care
  // about.
  it.each(CASES)('%s %j: %s', (...row) => expect(play(who, row)).toMatchObject(row[3]));
});

// Each row gives one script and two results, first for a player and then for a side. Apart from
// wording, the drill at 170 differs in substance: a missed attempt raises `progress` for a player
// only.
it.each<[game: string, darts: string, player: Expected, side: Expected]>([
  ['practice-170', '/', { progress: 1 }, { progress: 0 }],
  ['party-shanghai', 'S1 D1 T1 /', { note: 'SHANGHAI · instant win' }, { note: 'SHANGHAI · Team instant win' }],
  [
    'party-gotcha',
    'T20 T20 T20 / T20 T20 S1 /',
    { note: 'Straight out · game won' },
    { note: 'Straight out · Team won' },
  ],
  ['party-killer', 'D7', { note: 'Killer activated' }, { note: 'Team Killer activated' }],
  [
    'party-half-it',
    'T20 S20 /',
    { note: '2 qualifying darts · +80 · Half It visit +80' },
    { note: '2 qualifying darts · +80' },
  ],
  [
    'party-half-it',
    'D20 / /',
    { note: 'No qualifying dart · Blank turn · score halved 40 → 20' },
    { note: 'No qualifying dart · score halved' },
  ],
])('players and sides differ in %s', (game, darts, player, side) => {
  // The Killer options go to every game in the table, and the empty object merely fills the fourth
  // place of a `Case`.
  expect(play('a b', [game, KILLERS, darts, {}])).toMatchObject(player);
  expect(play('a b | c', [game, KILLERS, darts, {}])).toMatchObject(side);
});

// Games with a limit of their own ignore `maxRounds`: the JDC routine has 57 darts and so 19
// turns, even with 5 rounds set. Catch 40 allows two turns for each of 40 numbers. For the rest, 0
// means no end and a negative number falls back to the usual rounds.
it.each([
  ['practice-countup', { maxRounds: 0 }, 'Unlimited'],
  ['practice-countup', { maxRounds: 7 }, '7'],
  ['practice-countup', { maxRounds: -1 }, '20'],
  ['practice-unknown', {}, '20'],
  ['practice-jdc', { maxRounds: 5 }, '19'],
  ['practice-catch-40', {}, '80'],
  ['practice-bobs-27', { bobsIncludeBull: false }, '20'],
  ['party-killer', { maxRounds: 20 }, 'Unlimited'],
  ['party-hammer-cricket', {}, '9'],
  ['party-half-it', { halfItSequence: ['1', 'D'] }, '2'],
])('%s with %j has the limit %s', (challengeGame, fields, limit) => {
  expect(challengeLimitLabel(aMatch('m', { challengeGame, ...fields }))).toBe(limit);
});

it('Gotcha sends a rival on the same total back to nothing, unless he has a place', () => {
  // Play has to go on after the first place, or nobody could reach 301 a second time.
  const match = aGame('party-gotcha', 'a b c', { partyRounds: 0, continueAllPlacements: true });
  // `a` stands on 60 when `b` makes 20 + 40 = 60, which sends `a` back to 0.
  throwDarts(match, 'T20 / S20 D20 /');
  expect([standingOf(match, 'a').score, challengeEngine(match).events.findLast(isDart)?.note]).toEqual([
    0,
    'Gotcha · a reset',
  ]);
  // `c` begins with 180, `a` throws nothing and `b` goes from 60 to 240. Then `c` adds 121 for 301
  // and takes first place, `a` is blank again, and `b` adds 61 to land on the same total.
  throwDarts(match, 'T20 T20 T20 / / T20 T20 T20 / T20 T20 S1 / / T20 S1 /');
  expect(['b', 'c'].map(id => standingOf(match, id).score)).toEqual([301, 301]);
  // `c` keeps its 301 because it already has a place. The match is still open, as `a` has none.
  expect([match.status, match.engine!.completedOrder]).toEqual(['in-progress', ['c', 'b']]);
});
