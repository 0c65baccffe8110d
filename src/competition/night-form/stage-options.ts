/** The options of every game that a stage can have, by the name of their control, and the plan that they make. */
import { fieldsOf, listOf } from '../../core/json';
import type { StagePlan } from '../../data/records';
import { usualDrillRounds } from '../../domain/games/challenge-games';
import { stageConfig } from '../../domain/nights/stages/config';
import type { StageOptions } from '../../domain/nights/stages/settings';
import { bestOfText, choiceKeyOf, type Entry, type StageDraft } from './stage-draft';

type Options = Record<string, [key: string, usual: Entry]>;

const GAME_OPTIONS = {
  in: ['inMode', 'straight'],
  out: ['outMode', 'double'],
  input: ['inputMode', 'round'],
  'x01-rounds': ['x01Rounds', '15'],
  rounds: ['maxRounds', '20'],
  lives: ['killerLives', '3'],
  'tactics-range': ['tacticsRange', '15'],
  'tactics-mode': ['tacticsMode', 'strict'],
  'tactics-rounds': ['tacticsRounds', '50'],
  'tactics-overkill': ['tacticsOverkill', false],
  'killer-segment': ['killerSegment', 'double'],
  'killer-number-mode': ['killerNumberMode', 'automatic'],
  'killer-numbers': ['killerManualNumbers', ''],
  'killer-self': ['killerSelfRule', 'lose-life'],
  'hammer-section': ['hammer-section', 'entire'],
  'hammer-wild-mode': ['hammer-wild-mode', 'random'],
  'hammer-wild-1': ['hammer-wild-1', '14'],
  'hammer-wild-2': ['hammer-wild-2', '12'],
  'shanghai-mode': ['shanghai-mode', 'twenty'],
  'bermuda-mode': ['bermuda-mode', 'default'],
  'gotcha-out': ['gotcha-out', 'straight'],
  'golf-format': ['golfFormat', '18'],
} satisfies Options;

const PRACTICE_OPTIONS = {
  'practice-rounds': ['practiceRounds', '20'],
  'practice-atc-order': ['atcOrder', 'up'],
  'practice-atc-mode': ['atcMode', 'entire'],
  'practice-atc-hits': ['atcHits', '1'],
  'practice-atc-continue-ui': ['atcContinueAll', false],
  'practice-section': ['practiceSection', 'entire'],
  'practice-target': ['practiceTarget', '20'],
  'practice-start': ['practiceStart', '121'],
  'practice-fallback': ['nineFallback', 'base'],
  'practice-bobs': ['bobsSequence', '21'],
  'practice-bobs-negative-ui': ['bobsAllowNegative', true],
  'practice-out': ['practiceOutMode', 'double'],
  'practice-checkout-min': ['randomCheckoutMin', '41'],
  'practice-checkout-max': ['randomCheckoutMax', '120'],
  'practice-cricket-low': ['practiceCricketLow', '15'],
  'practice-bull-goal': ['bullGoal', '10'],
  'practice-accuracy-target': ['accuracyTarget', '20'],
  'practice-accuracy-goal': ['accuracyGoal', '10'],
  'practice-accuracy-penalty-ui': ['accuracyPenalty', false],
} satisfies Options;

const OPTIONS: Options = { ...GAME_OPTIONS, ...PRACTICE_OPTIONS };

/** What the controls show that stand for a match setting. */
const SHOWN_SETTINGS: Record<string, (draft: StageDraft) => string> = {
  game: choiceKeyOf,
  bestof: bestOfText,
  'cricket-score-mode': ({ scoring }) => scoring,
  mickey: ({ scoring }) => (scoring === 'scoring' ? '1' : '0'),
};

/** Three drills have a box for Finish All, and it is one option. */
export const optionName = (control: string): string =>
  /^vq-(bulls|20s)-continue$/.test(control) ? 'practice-atc-continue-ui' : control;

export const entryOf = (draft: StageDraft, control: string): Entry =>
  SHOWN_SETTINGS[control]?.(draft) ?? draft.entries[optionName(control)] ?? OPTIONS[optionName(control)]![1];

export const textOf = (draft: StageDraft, control: string): string => String(entryOf(draft, control));

const read = (draft: StageDraft, table: Options): StageOptions =>
  Object.fromEntries(Object.entries(table).map(([name, [key]]) => [key, entryOf(draft, name)]));

export const v31StageOptions = (draft: StageDraft): StageOptions => read(draft, PRACTICE_OPTIONS);

/** The options that a drill was planned with. */
export const v31PracticePlanOptions = (plan: StagePlan): StageOptions => ({
  ...Object.fromEntries(Object.values(PRACTICE_OPTIONS).map(([key]) => [key, fieldsOf(plan)[key]])),
  practiceRounds: plan.maxRounds,
  bobsSequence: plan.bobsIncludeBull === false ? '20' : '21',
});

/** The options of Golf and of the party games that only a new night asks for. */
export const partyPlanOptions = (plan: StagePlan): StageOptions => ({
  golfFormat: plan.golfFormat,
  'hammer-section': plan.hammerSection,
  'hammer-wild-mode': plan.hammerWildMode,
  'hammer-wild-1': listOf<string>(plan.hammerWilds)[0],
  'hammer-wild-2': listOf<string>(plan.hammerWilds)[1],
  'shanghai-mode': plan.shanghaiMode,
  'bermuda-mode': plan.bermudaMode,
  'gotcha-out': plan.gotchaOutMode,
});

/** Every other option of a drill has its default in the plan builder. */
export const v31PracticeDefaults = (game: string): StageOptions => ({
  practiceRounds: usualDrillRounds(game),
});

/** `more` are the options that the draft does not hold. Throws what the user has to change. */
export function planFromEntries(draft: StageDraft, number: number, more: StageOptions): StagePlan {
  const options = { ...read(draft, GAME_OPTIONS), matchFormat: draft.format, scoringModeKey: draft.scoring, ...more };
  return stageConfig(choiceKeyOf(draft), draft.players, number, textOf(draft, 'out'), options);
}
