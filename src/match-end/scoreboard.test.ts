/*
 * Plays or builds finished matches and compares the text of the board that matchResult draws with
 * the words expected, in page order. Each entry of a table pairs a function that makes a match
 * with its board, and one parametrised test runs through them. Some matches are plain records with
 * a few fields replaced, which exercises stored leg and set wins; others are games played from
 * strings of darts, so their figures come from the scoring itself. The table holds functions, not
 * matches, because each must be built after the document has been reset for its test.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { replaceState } from '../data/document';
import type { MatchRecord } from '../data/records';
import '../games/challenge';
import '../games/cricket';
import '../games/x01';
import { aDocument, aMatch, aTeamMatch } from '../testing/documents';
import { aGame, throwDarts } from '../testing/games/challenges';
import { CLOSE_ALL, startTarget, throwDarts as throwAtTargets } from '../testing/games/cricket';
import { textOf } from '../testing/markup';
import { matchResult } from './scoreboard';

// Darts are thrown for real in some cases, and a notice raised on the way ends in this empty
// function instead of the page.
vi.mock('../page/toast', () => ({ toast: () => {} }));

/**
 * The change is spread last, so a case may also replace the winner given here, as the single leg
 * won by b does.
 */
const over = (change: Partial<MatchRecord>): MatchRecord =>
  aMatch('m', { status: 'completed', winnerId: 'a', ...change });
/**
 * `as const` keeps the mode a literal type instead of a plain string.
 */
const LEGS = { mode: 'legs', legsToWin: 3, setsToWin: 1, legsPerSetToWin: 1 } as const;
/**
 * Sets of two legs each. The case that uses it stores 5 and 4 legs beside 2 and 1 sets, so a board
 * that read the wrong record would show it.
 */
const SETS = { mode: 'sets', legsToWin: 1, setsToWin: 2, legsPerSetToWin: 2 } as const;
const aLeg = { id: 'leg', number: 1, winnerId: 'a', winnerSideId: null, completedAt: '2026-02-01T20:00:00Z' };
/**
 * One round gives each player a single visit: 'S5 / T20 / S5 / S20 /' leaves a on 5, b on 60, c on
 * 5 and d on 20, hence the joint third place.
 */
const countUp = (who: string, darts: string) =>
  throwDarts(aGame('practice-countup', who, { challengeRounds: 1 }), darts);

/** What stands there, in the order of the page. */
const CASES: Record<string, [match: () => MatchRecord, board: string]> = {
  'the legs of a longer match': [() => over({ matchFormat: LEGS, legWins: { a: 3, b: 1 } }), 'a won 3 b 1'],
  'the sets, not the legs': [
    () => over({ matchFormat: SETS, setWins: { a: 2, b: 1 }, legWins: { a: 5, b: 4 } }),
    'a won 2 b 1',
  ],
  'a single leg as won': [() => over({ winnerId: 'b' }), 'a 0 b won 1'],
  'a side by its members': [
    () => ({ ...aTeamMatch('m'), status: 'completed', winnerId: null, winnerSideId: 'away' }),
    'a & b 0 c won 1',
  ],
  'the points of a single leg of Cricket': [
    () => throwAtTargets(startTarget('standard'), `T20 T20 miss next next ${CLOSE_ALL.replace('T20 ', '')}`),
    'a won 60 b 0',
  ],
  'everyone after the winner with place and score': [
    () => countUp('a b c d', 'S5 / T20 / S5 / S20 /'),
    'b won 60 2nd d 20 Joint 3rd a 5 Joint 3rd c 5',
  ],
  'a Shanghai, that wins with fewer points': [
    () => throwDarts(aGame('party-shanghai'), 'T1 T1 T1 / S1 D1 T1 /'),
    'a 9 b won 6 SHANGHAI · instant win',
  ],
  'one player alone': [() => countUp('a', 'T20 /'), 'a won 60'],
  'equal scores as they are': [() => countUp('a b', 'S5 / S5 /'), 'a won 5 b 5'],
  'legs of more than two, whom no table lists beside them': [
    () => over({ type: 'cricket', playerIds: ['a', 'b', 'c'], matchFormat: LEGS, legWins: { a: 3, c: 2 } }),
    'a won 3 b 0 c 2',
  ],
  'who won at the Bull, whatever is left': [
    () => over({ legs: [{ ...aLeg, decidedBy: 'bull' }] }),
    'a won 1 b 0 Decided at the Bull',
  ],
  'nobody but the winner, where the statistics list the others': [() => over({ playerIds: ['a', 'b', 'c'] }), 'a won'],
  'the closed targets where the points are level': [
    () => throwAtTargets(startTarget('standard'), CLOSE_ALL),
    'a won 7 b 0',
  ],
  'the closed targets of a Cricket without points, however many play': [
    () =>
      throwAtTargets(
        startTarget('standard', 'a b c', { scoringMode: false }),
        'T20 T19 T18 next T20 next next T17 T16 T15 next next next DB SB',
      ),
    'a won 7',
  ],
  'the closed targets when the rounds of Tactics run out': [
    () => throwAtTargets(startTarget('tactics', 'a b', { maxRounds: 1 }), 'T20 T19 next T20 T20 next'),
    'a won 2 b 1',
  ],
  'the points when the boards are level by then': [
    () => throwAtTargets(startTarget('tactics', 'a b', { maxRounds: 1 }), 'T20 next T19 T19 next'),
    'a 0 b won 57',
  ],
  'the win where a single mark decides': [
    () => throwAtTargets(startTarget('tactics', 'a b', { maxRounds: 1 }), 'T20 S19 next T20 next'),
    'a won 1 b 0',
  ],
};

beforeEach(() => replaceState(aDocument()));

// The name fills %s. The match is made only here, once beforeEach has run, and the empty content
// leaves nothing but the board in the text.
it.each(Object.entries(CASES))('shows %s', (_name, [match, board]) => {
  expect(textOf(matchResult(match(), ''))).toBe(board);
});
