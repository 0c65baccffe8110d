/** What a match of a practice or party game stores of the options chosen for it. */
import { randomBelow, shuffled } from '../../core/clock';
import { type JsonRecord, oneOf, type Unchecked } from '../../core/json';
import type { CompetitorId, StagePlan } from '../../data/records';
import { ruleOr } from '../match/record';
import { type ChallengeCategory, challengeDefinition, USUAL_ROUNDS } from './challenge-games';
import { halfItSequenceFor } from './half-it';
import { killerNumbersFor } from './killer';
import { v22RoundLimit } from './labels/x01';
import { randomNumbers } from './random-numbers';
import { numbersUpTo, SECTIONS, V30_BERMUDA_DEFAULT } from './tables';

const RANDOM_CHECKOUTS = 10;

/** A chosen number as a whole one within its limits. */
export function within(value: unknown, least: number, most: number, otherwise: number): number {
  // `Number` turns both null and the empty string into 0, which would then be raised to the least
  // value. As NaN they take the fallback: an empty choice with limits 1 to 20 and fallback 20
  // gives 20, not 1.
  const chosen = value === null || value === '' ? Number.NaN : Number(value);
  // NaN has to be replaced first, because `Math.max` and `Math.min` would pass it on. The fallback
  // is rounded and limited too. With limits 2 to 100, '250' gives 100 and 7.6 gives 8.
  return Math.min(most, Math.max(least, Math.round(Number.isNaN(chosen) ? otherwise : chosen)));
}

/**
 * A function rather than a constant, so that each call shuffles anew.
 */
const anyOrder = () => shuffled(numbersUpTo(20));

/**
 * Stored for every practice and party game, whether or not it uses them. A `practiceStart` of 0 or
 * one that is no number becomes 121.
 */
const everyGame = (options: JsonRecord): JsonRecord => ({
  practiceTarget: String(options.practiceTarget || 20),
  practiceStart: Number(options.practiceStart) || 121,
  atcMode: oneOf(options.atcMode, SECTIONS, 'entire'),
  killerLives: oneOf(Number(options.killerLives), [3, 4, 5, 6], 3),
});

const CATEGORIES: Record<ChallengeCategory, (options: JsonRecord) => JsonRecord> = {
  // A missing `bobsSequence` counts as including the Bull; only 20 leaves it out. In the same way
  // only a real `false` turns off negative scores.
  practice: options => ({
    maxRounds: v22RoundLimit(options.challengeRounds, USUAL_ROUNDS),
    atcOrder: oneOf(options.atcOrder, ['up', 'down', 'random'], 'up'),
    atcHits: oneOf(Number(options.atcHits), [1, 2, 3], 1),
    practiceSection: oneOf(options.practiceSection, SECTIONS, 'entire'),
    nineFallback: oneOf(options.nineFallback, ['base', 'previous'], 'base'),
    bobsIncludeBull: String(options.bobsSequence) !== '20',
    bobsAllowNegative: options.bobsAllowNegative !== false,
    practiceOutMode: ruleOr(options.practiceOutMode, 'double'),
    practiceCricketLow: oneOf(Number(options.practiceCricketLow), [12, 13, 15], 15),
  }),
  party: options => ({ maxRounds: v22RoundLimit(options.partyRounds, USUAL_ROUNDS) }),
};

export function randomCheckouts({ randomCheckoutMin, randomCheckoutMax }: Unchecked<StagePlan>) {
  // Each limit is checked alone, so they can still be the wrong way round here; the next step puts
  // them in order. A choice of 120 and 41 is stored as 41 and 120.
  const limits = [within(randomCheckoutMin, 2, 170, 41), within(randomCheckoutMax, 2, 170, 120)];
  const [least, most] = [Math.min(...limits), Math.max(...limits)];
  // The 1 makes the upper limit count: 41 to 120 spans 80 values. The draws are independent, so a
  // target may come up more than once.
  const draw = () => least + randomBelow(most - least + 1);
  return {
    randomCheckoutMin: least,
    randomCheckoutMax: most,
    randomTargets: Array.from({ length: RANDOM_CHECKOUTS }, draw),
  };
}

/** Two different numbers, even where the same was chosen twice. */
function hammerWilds({ hammerWildMode, hammerWild1, hammerWild2 }: JsonRecord): number[] {
  if (hammerWildMode !== 'custom') return randomNumbers(2);
  const [first, second] = [within(hammerWild1, 1, 20, 14), within(hammerWild2, 1, 20, 12)];
  // The second moves one down when both are equal: 14 and 14 give 14 and 13. For 1 and 1 that
  // would be 0, which is not on the board, so `||` makes it 2.
  return [first, first === second ? first - 1 || 2 : second];
}

const SHANGHAI: Record<string, () => string[]> = {
  seven: () => numbersUpTo(7),
  twenty: () => numbersUpTo(20),
  random: anyOrder,
};

function shanghai(options: JsonRecord): JsonRecord {
  const shanghaiMode = oneOf(options.shanghaiMode, Object.keys(SHANGHAI), 'twenty');
  // The assertion holds because the mode is chosen from this table's own keys, with 'twenty', also
  // a key, as the fallback.
  const shanghaiSequence = SHANGHAI[shanghaiMode]!();
  // One round per target: 'seven' stores 7 and replaces the chosen party rounds.
  return { shanghaiMode, shanghaiSequence, maxRounds: shanghaiSequence.length };
}

function bermuda(options: JsonRecord): JsonRecord {
  const bermudaMode = oneOf(options.bermudaMode, ['random'], 'default');
  const random = () => shuffled([...randomNumbers(9).map(String), 'D', 'T', 'Bull', 'DB']);
  // The default is copied, so the match does not share its array with the table.
  const bermudaSequence = bermudaMode === 'random' ? random() : [...V30_BERMUDA_DEFAULT];
  return { bermudaMode, bermudaSequence, maxRounds: bermudaSequence.length };
}

function halfIt(options: JsonRecord): JsonRecord {
  const halfItMode = oneOf(options.halfItMode, ['random', 'custom'], 'default');
  return { halfItMode, halfItSequence: halfItSequenceFor(halfItMode, options.halfItCustom) };
}

function killer(options: JsonRecord, ids: readonly CompetitorId[], sides: boolean): JsonRecord {
  // Anything but 'manual' becomes 'automatic'.
  const killerNumberMode = oneOf(options.killerNumberMode, ['manual'], 'automatic');
  return {
    killerSegment: oneOf(options.killerSegment, SECTIONS, 'double'),
    killerSelfRule: oneOf(options.killerSelfRule, ['lose-status'], 'lose-life'),
    killerNumberMode,
    killerNumbers: killerNumbersFor(ids, killerNumberMode, options.killerManualNumbers, sides),
    // The numbers are shown, and confirmed, before the first throw.
    ui6520KillerReady: false,
  };
}

type GameFields = (options: JsonRecord, competitors: readonly CompetitorId[], sides: boolean) => JsonRecord;

/**
 * Keyed by the full id. A game without an entry has no fields of its own, and `ownFields` gives an
 * empty object for it.
 */
const GAMES: Record<string, GameFields> = {
  'practice-around-clock': ({ atcOrder }) => ({
    atcSequence: atcOrder === 'random' ? [...anyOrder(), 'Bull'] : null,
  }),
  'practice-random-checkout': randomCheckouts,
  'practice-bulls': ({ bullGoal }) => ({ bullGoal: within(bullGoal, 2, 100, 10) }),
  'practice-20s': ({ accuracyTarget, accuracyGoal }) => ({
    accuracyTarget: within(accuracyTarget, 1, 20, 20),
    accuracyGoal: within(accuracyGoal, 1, 100, 10),
    accuracyPenalty: false,
  }),
  'party-half-it': halfIt,
  'party-killer': killer,
  'party-shanghai': shanghai,
  'party-bermuda': bermuda,
  'party-gotcha': ({ gotchaOutMode }) => ({ gotchaOutMode: ruleOr(gotchaOutMode, 'straight') }),
  'party-hammer-cricket': options => ({
    hammerSection: oneOf(options.hammerSection, SECTIONS, 'entire'),
    hammerWildMode: oneOf(options.hammerWildMode, ['custom'], 'random'),
    hammerWilds: hammerWilds(options).map(String),
  }),
};

/** What is this game's alone; its random sequences and numbers are drawn anew at every call. */
export const ownFields = (gameId: string, options: JsonRecord, competitors: readonly CompetitorId[], sides = false) =>
  GAMES[gameId]?.(options, competitors, sides) ?? {};

/** `competitors` are the players in throwing order, or the two sides. */
export function challengeFields(
  gameId: string,
  options: JsonRecord,
  competitors: readonly CompetitorId[],
  sides = false,
): JsonRecord {
  const challengeCategory: ChallengeCategory = gameId.startsWith('practice-') ? 'practice' : 'party';
  // The order matters, as later fields replace earlier ones. A party game starts with the chosen
  // rounds, and Shanghai then sets its sequence length over them. For a drill that is a race, 0
  // replaces the chosen rounds; for other games the spread of `false` or undefined adds nothing.
  return {
    challengeGame: gameId,
    challengeCategory,
    ...everyGame(options),
    ...CATEGORIES[challengeCategory](options),
    ...(challengeDefinition(gameId)?.length === 'race' && { maxRounds: 0 }),
    ...ownFields(gameId, options, competitors, sides),
  };
}
