/** Visits, finishes and checkout hints of X01. */
import type { MatchRecord } from '../../../data/records';
import { dartHit } from '../../../domain/darts';
import type { X01Rule } from '../../../domain/match/record';
import { stageConfig } from '../../../domain/nights/stages/config';
import { stagePlanMatches } from '../../../domain/nights/stages/matches';
import { checkoutSuggestion, findCheckoutEnding, preferredDoubleSuggestion } from '../../../games/x01/checkout';
import { newX01Engine, x01Engine } from '../../../games/x01/engine';
import { rebuildX01FromVisits } from '../../../games/x01/history/replay';
import { x01Average, x01StatsForMatch } from '../../../games/x01/history/stats';
import { validateVisit, validFinishSegment, x01InQualifies, x01Preview } from '../../../games/x01/rules';
import { v25InputPreview } from '../../../games/x01/screens/keypad';
import { enterVisits, startGame } from '../../fixtures/games';
import { same } from '../../fixtures/records';
import { group } from '../../runner';

/**
 * Segments are written as ring and number, such as D20, or as the word OUT, by which a straight
 * finish is confirmed.
 */
const finishes = (outMode: X01Rule, segment: string) => validFinishSegment({ outMode }, segment);
/**
 * The number is 20 unless given; the straight-in row passes 1, to show that even the lowest single
 * opens the scoring.
 */
const opens = (inMode: X01Rule, ring: string, number = 20) => x01InQualifies({ inMode }, dartHit(ring, number));
/**
 * Scores without their ids, in the order in which the engine's keys were added. That holds for ids
 * such as a and b; keys that look like whole numbers would be sorted to the front.
 */
const remaining = (match: MatchRecord) => Object.values(x01Engine(match).remaining);

/** The figures of somebody who plays a 301 alone. */
const statsAfter = (...totals: number[]) => x01StatsForMatch(enterVisits(startGame('x01-301', 'a'), ...totals), 'a');

/**
 * After 180 there are 121 left, so 140 busts and may not enter the 140 band. The second game
 * throws 140 from 301, where it does count, which shows that the zero came from the bust.
 */
function bustCountsInNoBand(): boolean {
  const { scores100, scores140, scores180 } = statsAfter(180, 140);
  return same([scores100, scores140, scores180], [0, 0, 1]) && statsAfter(140).scores140 === 1;
}

function longMatch(): boolean {
  // A choice is written as game and length, so '1001:9' has to become type 1001 and best of 9,
  // with the out rule passed on to the match.
  const firstOf = (choice: string) => stagePlanMatches(stageConfig(choice, ['a', 'b'], 1, 'master'))[0]!;
  const { type, bestOf, outMode } = firstOf('1001:9');
  return same([type, bestOf, outMode], ['1001', 9, 'master']) && firstOf('701:1').type === '701';
}

function replays(): boolean {
  // The visits are made at 501, where they leave 441 and 456. Replayed from 301 they must leave
  // 241 and 256, so remainders copied from the old visits would be noticed.
  const { visits } = x01Engine(enterVisits(startGame('x01-501', 'a b'), 60, 45));
  const match = rebuildX01FromVisits(startGame('x01-301', 'a b'), visits);
  return same(remaining(match), [241, 256]) && x01Engine(match).visits.length === 2;
}

/**
 * Totals below 180 that no three darts can add up to; an upper limit alone would let them through.
 * Neighbours such as 177 and 174 can be thrown.
 */
const IMPOSSIBLE = [179, 178, 176, 175, 173, 172, 169, 166, 163];

/** By the rule and by the keypad, as the score thrown and as the score left. */
function refusesImpossible(): boolean {
  const match = startGame('x01-501');
  // Each call overwrites the typed input and then asks the preview, which reads the match's entry
  // mode at that moment.
  const takes = (typed: number) => {
    x01Engine(match).input = String(typed);
    return v25InputPreview(match).valid;
  };
  // Has to be settled before the entry mode changes, since the same digits mean something else
  // afterwards.
  const takesThrown = IMPOSSIBLE.some(takes);
  match.entryMode = 'remaining';
  // Typing 322 as what is left of 501 stands for a throw of 179, so it must be refused too. The
  // 441, a throw of 60, shows that the keypad does not simply refuse everything in this mode.
  return !takesThrown && !IMPOSSIBLE.some(total => takes(501 - total)) && takes(441) && !IMPOSSIBLE.some(validateVisit);
}

/**
 * Figures behind the rows: 180, 60, 61 finishes 301 on 61 and counts, whereas 180, 61, 60 finishes
 * on 60 and does not. Of 41, a 40 leaves 1, which is a bust. D16 is worth 32, hence the setup that
 * leaves 32.
 */
export const X01_RULES = [
  group('X01', {
    'A valid visit reduces remaining': () =>
      validateVisit(60) && same(remaining(enterVisits(startGame('x01-301'), 60)), [241, 301]),
    'Leaving 1 is a bust': () => x01Preview(41, 40).bust,
    'Going below zero is a bust': () => x01Preview(20, 25).bust,
    'Zero requires finish confirmation': () => x01Preview(40, 40).finish,
    'Impossible visit scores are rejected': refusesImpossible,
    '61 checkout counts; 60 does not': () =>
      statsAfter(180, 60, 61).checkout60 === 1 && statsAfter(180, 61, 60).checkout60 === 0,
    'Bust score bands are excluded': bustCountsInNoBand,
    'Bogey checkout advises setup': () => checkoutSuggestion(169).startsWith('No direct checkout'),
    'Preferred double route ends on selected double': () => findCheckoutEnding(100, 'D16')?.at(-1) === 'D16',
    'Preferred double setup leaves the selected target': () =>
      preferredDoubleSuggestion(170, 'D16').includes('leave 32'),
  }),
  group('X01 options', {
    'Double out accepts doubles but rejects trebles': () => finishes('double', 'D20') && !finishes('double', 'T20'),
    'Master out accepts doubles and trebles': () => finishes('master', 'D20') && finishes('master', 'T20'),
    'Straight out requires the straight-out confirmation': () =>
      finishes('straight', 'OUT') && !finishes('straight', 'D20'),
    'X01 supports 701, 1001 and best of 9': longMatch,
    'Custom standalone range reaches 1501': () =>
      same(remaining(startGame('x01-custom', 'a b', { customScore: 1501 })), [1501, 1501]),
  }),
  group('X01', {
    'Standalone X01 supports five remaining scores': () =>
      same(remaining(startGame('x01-501', 'a b c d e')), Array(5).fill(501)),
  }),
  group('Corrections', { 'X01 replay recalculates every remaining score': replays }),
];

export const X01_RESET = group('Reset', {
  'A fresh X01 engine removes visits and restores every score': () => {
    const played = enterVisits(startGame('x01-501', 'a b'), 60);
    // The new engine is built beside the old one: the played match must still stand at 441 and 501
    // afterwards, so putting the fresh engine in place is up to the caller.
    const fresh = newX01Engine(played);
    return same(remaining(played), [441, 501]) && same([fresh.visits, fresh.remaining], [[], { a: 501, b: 501 }]);
  },
});

export const X01_IN_RULES = group('X01 options', {
  'Double-in ignores a single and accepts a double': () => !opens('double', 'S') && opens('double', 'D'),
  'Master-in accepts doubles and trebles': () => opens('master', 'D') && opens('master', 'T'),
  'Straight-in accepts the first scoring dart': () => opens('straight', 'S', 1),
});

/**
 * 180 + 60 = 240 points with six darts is 40 a dart, or 120 for three.
 */
export const X01_AVERAGE = group('Statistics', {
  'X01 PPR uses recorded points and darts': () =>
    x01Average(enterVisits(startGame('x01-501', 'a'), 180, 60), 'a') === 120,
});
