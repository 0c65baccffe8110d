/** The options of the practice and party games, by the id of their control, and what has been chosen for each. */
import type { Option } from '../../../page/kit';
import type { CasualOptions } from '../../../setup/launch/casual-record';
import { BOARD_NUMBERS, goalOf } from '../../../setup/shared/options';
import { enteredTick, enteredValue } from '../../../setup/wizard/state';

export interface GameOption {
  /** Its name among the options of a start. */
  key: string;
  kind: 'row' | 'grid' | 'goal' | 'field';
  usual: string;
  choices?: readonly Option[];
}

const SECTIONS: Option[] = [
  ['entire', 'Entire section'],
  ['double', 'Double section'],
  ['treble', 'Treble section'],
];
const FINISHES: Option[] = [
  ['straight', 'Straight out'],
  ['double', 'Double out'],
  ['master', 'Master out'],
];
const WITH_BULL: Option[] = [...BOARD_NUMBERS, ['Bull', 'Bull']];

const TABLE = {
  'atc-order': {
    key: 'atcOrder',
    kind: 'row',
    usual: 'up',
    choices: [
      ['up', '1 → 20 + Bull'],
      ['down', '20 → 1 + Bull'],
      ['random', 'Random + Bull'],
    ],
  },
  'atc-mode': { key: 'atcMode', kind: 'row', usual: 'entire', choices: SECTIONS },
  'atc-hits': {
    key: 'atcHits',
    kind: 'row',
    usual: '1',
    choices: [
      ['1', 'Hit 1 time'],
      ['2', 'Hit 2 times'],
      ['3', 'Hit 3 times'],
    ],
  },
  'practice-start': {
    key: 'practiceStart',
    kind: 'row',
    usual: '121',
    choices: [
      ['121', '121'],
      ['81', '81'],
    ],
  },
  'nine-fallback': {
    key: 'nineFallback',
    kind: 'row',
    usual: 'base',
    choices: [
      ['base', 'Fall back to base'],
      ['previous', 'Fall back one number'],
    ],
  },
  'practice-section': { key: 'practiceSection', kind: 'row', usual: 'entire', choices: SECTIONS },
  'practice-target': { key: 'practiceTarget', kind: 'grid', usual: '20', choices: WITH_BULL },
  'bobs-sequence': {
    key: 'bobsSequence',
    kind: 'row',
    usual: '21',
    choices: [
      ['20', 'D1 → D20'],
      ['21', 'D1 → D20 + Bull'],
    ],
  },
  'practice-out': { key: 'practiceOutMode', kind: 'row', usual: 'double', choices: FINISHES },
  'random-checkout-min': { key: 'randomCheckoutMin', kind: 'field', usual: '41' },
  'random-checkout-max': { key: 'randomCheckoutMax', kind: 'field', usual: '120' },
  'practice-cricket-low': {
    key: 'practiceCricketLow',
    kind: 'row',
    usual: '15',
    choices: [
      ['15', '20 → 15 + Bull'],
      ['13', '20 → 13 + Bull'],
      ['12', '20 → 12 + Bull'],
    ],
  },
  'challenge-rounds': {
    key: 'challengeRounds',
    kind: 'row',
    usual: '20',
    choices: [
      ['5', '5'],
      ['10', '10'],
      ['15', '15'],
      ['20', '20'],
      ['50', '50'],
      ['0', 'Unlimited'],
    ],
  },
  'practice-bulls-goal-input': { key: 'bullGoal', kind: 'goal', usual: '10' },
  'number-accuracy-target-input': { key: 'accuracyTarget', kind: 'grid', usual: '20', choices: BOARD_NUMBERS },
  'number-accuracy-goal-input': { key: 'accuracyGoal', kind: 'goal', usual: '10' },
  'hammer-section': { key: 'hammerSection', kind: 'row', usual: 'entire', choices: SECTIONS },
  'hammer-wild-mode': {
    key: 'hammerWildMode',
    kind: 'row',
    usual: 'random',
    choices: [
      ['random', 'Random wild numbers'],
      ['custom', 'Choose wild numbers'],
    ],
  },
  'hammer-wild-1': { key: 'hammerWild1', kind: 'field', usual: '14', choices: BOARD_NUMBERS },
  'hammer-wild-2': { key: 'hammerWild2', kind: 'field', usual: '12', choices: BOARD_NUMBERS },
  'killer-lives': {
    key: 'killerLives',
    kind: 'row',
    usual: '3',
    choices: [
      ['3', '3 lives'],
      ['4', '4 lives'],
      ['5', '5 lives'],
      ['6', '6 lives'],
    ],
  },
  'killer-segment': { key: 'killerSegment', kind: 'row', usual: 'double', choices: SECTIONS },
  'killer-self-rule': {
    key: 'killerSelfRule',
    kind: 'row',
    usual: 'lose-life',
    choices: [
      ['lose-life', 'Lose 1 life'],
      ['lose-status', 'Lose Killer status'],
    ],
  },
  'shanghai-mode': {
    key: 'shanghaiMode',
    kind: 'row',
    usual: 'twenty',
    choices: [
      ['seven', '1 → 7'],
      ['twenty', '1 → 20'],
      ['random', 'Random order · 20 numbers'],
    ],
  },
  'bermuda-mode': {
    key: 'bermudaMode',
    kind: 'row',
    usual: 'default',
    choices: [
      ['default', 'Default mode'],
      ['random', 'Random mode'],
    ],
  },
  'gotcha-out': { key: 'gotchaOutMode', kind: 'row', usual: 'straight', choices: FINISHES },
  'party-rounds': {
    key: 'partyRounds',
    kind: 'row',
    usual: '20',
    choices: [
      ['15', '15 rounds'],
      ['20', '20 rounds'],
      ['50', '50 rounds'],
      ['80', '80 rounds'],
      ['0', 'Unlimited'],
    ],
  },
} satisfies Record<string, GameOption>;

export type OptionId = keyof typeof TABLE;
export const OPTIONS: Record<OptionId, GameOption> = TABLE;
export const OPTION_IDS = Object.keys(TABLE) as OptionId[];

/** A stored value that no choice offers counts as the usual one. What is typed stays; the start clamps it. */
export function optionValue(id: OptionId): string {
  const { kind, usual, choices } = OPTIONS[id];
  const value = enteredValue(id) ?? usual;
  if (kind === 'goal') return String(goalOf(value));
  return !choices || choices.some(([offered]) => String(offered) === value) ? value : usual;
}

export const NEGATIVE_SWITCH = 'bobs-negative';
export const allowsNegative = (): boolean => enteredTick(NEGATIVE_SWITCH, true);

export const t65ReadSetupOptions = (): CasualOptions => ({
  ...Object.fromEntries(OPTION_IDS.map(id => [OPTIONS[id].key, optionValue(id) || OPTIONS[id].usual])),
  bobsAllowNegative: allowsNegative(),
});
