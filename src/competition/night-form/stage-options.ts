/** The options of every game that a stage can have, by the name of their control, and the plan that they make. */
import { fieldsOf } from '../../core/json';
import type { StagePlan } from '../../data/records';
import { usualDrillRounds } from '../../domain/games/challenge-games';
import { usualChoice } from '../../domain/games/options';
import { stageConfig } from '../../domain/nights/stages/config';
import type { StageOptions } from '../../domain/nights/stages/settings';
import { bestOfText, choiceKeyOf, type Entry, type StageDraft } from './stage-draft';

/** The option that each control stands for. */
const CONTROLS: Record<string, string> = {
  in: 'inMode',
  out: 'outMode',
  input: 'inputMode',
  'x01-rounds': 'x01Rounds',
  rounds: 'maxRounds',
  lives: 'killerLives',
  'tactics-range': 'tacticsRange',
  'tactics-mode': 'tacticsMode',
  'tactics-rounds': 'tacticsRounds',
  'tactics-overkill': 'tacticsOverkill',
  'killer-segment': 'killerSegment',
  'killer-number-mode': 'killerNumberMode',
  'killer-numbers': 'killerManualNumbers',
  'killer-self': 'killerSelfRule',
  'hammer-section': 'hammerSection',
  'hammer-wild-mode': 'hammerWildMode',
  'hammer-wild-1': 'hammerWild1',
  'hammer-wild-2': 'hammerWild2',
  'shanghai-mode': 'shanghaiMode',
  'bermuda-mode': 'bermudaMode',
  'gotcha-out': 'gotchaOutMode',
  'golf-format': 'golfFormat',
  'practice-rounds': 'practiceRounds',
  'practice-atc-order': 'atcOrder',
  'practice-atc-mode': 'atcMode',
  'practice-atc-hits': 'atcHits',
  'practice-atc-continue-ui': 'atcContinueAll',
  'practice-section': 'practiceSection',
  'practice-target': 'practiceTarget',
  'practice-start': 'practiceStart',
  'practice-fallback': 'nineFallback',
  'practice-bobs': 'bobsSequence',
  'practice-bobs-negative-ui': 'bobsAllowNegative',
  'practice-out': 'practiceOutMode',
  'practice-checkout-min': 'randomCheckoutMin',
  'practice-checkout-max': 'randomCheckoutMax',
  'practice-cricket-low': 'practiceCricketLow',
  'practice-bull-goal': 'bullGoal',
  'practice-accuracy-target': 'accuracyTarget',
  'practice-accuracy-goal': 'accuracyGoal',
  'practice-accuracy-penalty-ui': 'accuracyPenalty',
};

/** The options of a caller that names some of them by their controls. */
export const byOption = (options: StageOptions): StageOptions =>
  Object.fromEntries(Object.entries(options).map(([name, value]) => [CONTROLS[name] ?? name, value]));

/** Until somebody chooses. The games of practice and parties have theirs in their own table. */
const USUAL: Record<string, Entry> = {
  inMode: 'straight',
  outMode: 'double',
  inputMode: 'round',
  x01Rounds: '15',
  maxRounds: '20',
  practiceRounds: '20',
  tacticsRange: '15',
  tacticsMode: 'strict',
  tacticsRounds: '50',
  tacticsOverkill: false,
  killerManualNumbers: '',
  golfFormat: '18',
};
const usualOf = (option: string): Entry => usualChoice(option) ?? USUAL[option]!;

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
  SHOWN_SETTINGS[control]?.(draft) ?? draft.entries[optionName(control)] ?? usualOf(CONTROLS[optionName(control)]!);

export const textOf = (draft: StageDraft, control: string): string => String(entryOf(draft, control));

/** What a plan keeps under another name, or of which its game has made something else. */
const CHOSEN_FOR: Record<string, (plan: StagePlan) => unknown> = {
  practiceRounds: plan => plan.maxRounds,
  bobsSequence: plan => (plan.bobsIncludeBull === false ? 20 : 21),
  hammerWild1: plan => plan.hammerWilds?.[0],
  hammerWild2: plan => plan.hammerWilds?.[1],
};

/** The options that a stage was planned with, a drill's or any other's, but for those of the named controls. */
export const v31PracticePlanOptions = (plan: StagePlan, except: readonly string[]): StageOptions =>
  Object.fromEntries(
    Object.entries(CONTROLS)
      .filter(([control]) => !except.includes(control))
      .map(([, option]) => [option, CHOSEN_FOR[option] ? CHOSEN_FOR[option](plan) : fieldsOf(plan)[option]]),
  );

/** Every other option of a drill has its usual value in the plan builder. */
export const v31PracticeDefaults = (game: string): StageOptions => ({ practiceRounds: usualDrillRounds(game) });

/** What has been entered for a stage, by option. */
const v31StageOptions = (draft: StageDraft): StageOptions =>
  Object.fromEntries(Object.entries(CONTROLS).map(([control, option]) => [option, entryOf(draft, control)]));

/** `more` are the options that the draft does not hold. Throws what the user has to change. */
export function planFromEntries(draft: StageDraft, number: number, more: StageOptions): StagePlan {
  const settings = { matchFormat: draft.format, scoringModeKey: draft.scoring };
  const options = { ...v31StageOptions(draft), ...settings, ...more };
  return stageConfig(choiceKeyOf(draft), draft.players, number, textOf(draft, 'out'), options);
}
