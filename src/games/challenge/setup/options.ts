/** The options of the practice and party games, by the id of their control, and what has been chosen for each. */
import { USUAL_ROUNDS } from '../../../domain/games/challenge-games';
import { usualChoice } from '../../../domain/games/options';
import type { Option } from '../../../page/kit';
import type { CasualOptions } from '../../../setup/launch/casual-record';
import { BOARD_NUMBERS, goalOf } from '../../../setup/shared/options';
import { enteredTick, enteredValue } from '../../../setup/wizard/state';

export interface GameOption {
  /** Its name among the options of a start. */
  key: string;
  /**
   * Decides how an option is drawn and read: rows and grids offer choices, a goal goes through
   * goalOf, and a field is laid out by the panel that needs it.
   */
  kind: 'row' | 'grid' | 'goal' | 'field';
  /**
   * Without choices a value is not checked against anything, as for the two limits of the random
   * checkout.
   */
  choices?: readonly Option[];
}

/**
 * Shared by four options, so a change here reaches Around the Clock, 99 Darts, Hammer Cricket and
 * Killer together.
 */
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
/**
 * Longer than BOARD_NUMBERS by its one entry for the Bull. The panel compares the two lengths to
 * tell whether a grid shows the Bull.
 */
const WITH_BULL: Option[] = [...BOARD_NUMBERS, ['Bull', 'Bull']];

/**
 * The outer keys are the ids of the controls and each inner key is the name under which the start
 * receives the value. Using satisfies checks each entry against GameOption yet keeps the literal
 * ids, from which OptionId is derived. In both lists of rounds "0" stands for unlimited.
 */
const TABLE = {
  'atc-order': {
    key: 'atcOrder',
    kind: 'row',
    choices: [
      ['up', '1 → 20 + Bull'],
      ['down', '20 → 1 + Bull'],
      ['random', 'Random + Bull'],
    ],
  },
  'atc-mode': { key: 'atcMode', kind: 'row', choices: SECTIONS },
  'atc-hits': {
    key: 'atcHits',
    kind: 'row',
    choices: [
      ['1', 'Hit 1 time'],
      ['2', 'Hit 2 times'],
      ['3', 'Hit 3 times'],
    ],
  },
  'practice-start': {
    key: 'practiceStart',
    kind: 'row',
    choices: [
      ['121', '121'],
      ['81', '81'],
    ],
  },
  'nine-fallback': {
    key: 'nineFallback',
    kind: 'row',
    choices: [
      ['base', 'Fall back to base'],
      ['previous', 'Fall back one number'],
    ],
  },
  'practice-section': { key: 'practiceSection', kind: 'row', choices: SECTIONS },
  'practice-target': { key: 'practiceTarget', kind: 'grid', choices: WITH_BULL },
  'bobs-sequence': {
    key: 'bobsSequence',
    kind: 'row',
    choices: [
      ['20', 'D1 → D20'],
      ['21', 'D1 → D20 + Bull'],
    ],
  },
  'practice-out': { key: 'practiceOutMode', kind: 'row', choices: FINISHES },
  'random-checkout-min': { key: 'randomCheckoutMin', kind: 'field' },
  'random-checkout-max': { key: 'randomCheckoutMax', kind: 'field' },
  'practice-cricket-low': {
    key: 'practiceCricketLow',
    kind: 'row',
    choices: [
      ['15', '20 → 15 + Bull'],
      ['13', '20 → 13 + Bull'],
      ['12', '20 → 12 + Bull'],
    ],
  },
  'challenge-rounds': {
    key: 'challengeRounds',
    kind: 'row',
    choices: [
      ['5', '5'],
      ['10', '10'],
      ['15', '15'],
      ['20', '20'],
      ['50', '50'],
      ['0', 'Unlimited'],
    ],
  },
  'practice-bulls-goal-input': { key: 'bullGoal', kind: 'goal' },
  'number-accuracy-target-input': { key: 'accuracyTarget', kind: 'grid', choices: BOARD_NUMBERS },
  'number-accuracy-goal-input': { key: 'accuracyGoal', kind: 'goal' },
  'hammer-section': { key: 'hammerSection', kind: 'row', choices: SECTIONS },
  'hammer-wild-mode': {
    key: 'hammerWildMode',
    kind: 'row',
    choices: [
      ['random', 'Random wild numbers'],
      ['custom', 'Choose wild numbers'],
    ],
  },
  'hammer-wild-1': { key: 'hammerWild1', kind: 'field', choices: BOARD_NUMBERS },
  'hammer-wild-2': { key: 'hammerWild2', kind: 'field', choices: BOARD_NUMBERS },
  'killer-lives': {
    key: 'killerLives',
    kind: 'row',
    choices: [
      ['3', '3 lives'],
      ['4', '4 lives'],
      ['5', '5 lives'],
      ['6', '6 lives'],
    ],
  },
  'killer-segment': { key: 'killerSegment', kind: 'row', choices: SECTIONS },
  'killer-self-rule': {
    key: 'killerSelfRule',
    kind: 'row',
    choices: [
      ['lose-life', 'Lose 1 life'],
      ['lose-status', 'Lose Killer status'],
    ],
  },
  'shanghai-mode': {
    key: 'shanghaiMode',
    kind: 'row',
    choices: [
      ['seven', '1 → 7'],
      ['twenty', '1 → 20'],
      ['random', 'Random order · 20 numbers'],
    ],
  },
  'bermuda-mode': {
    key: 'bermudaMode',
    kind: 'row',
    choices: [
      ['default', 'Default mode'],
      ['random', 'Random mode'],
    ],
  },
  'gotcha-out': { key: 'gotchaOutMode', kind: 'row', choices: FINISHES },
  'party-rounds': {
    key: 'partyRounds',
    kind: 'row',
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
/**
 * The same table under its wider type, so that choices can be read from an entry of any id,
 * including those that have none.
 */
export const OPTIONS: Record<OptionId, GameOption> = TABLE;
/**
 * The cast is needed because Object.keys gives plain strings. The order is that of the table.
 */
export const OPTION_IDS = Object.keys(TABLE) as OptionId[];

/**
 * An option for which usualChoice has no value gets USUAL_ROUNDS, which covers the options that
 * count rounds. The result is text, like the values of the choices.
 */
const usualOf = (id: OptionId): string => String(usualChoice(OPTIONS[id].key) ?? USUAL_ROUNDS);

/** A stored value that no choice offers counts as the usual one. What is typed stays; the start clamps it. */
export function optionValue(id: OptionId): string {
  const [{ kind, choices }, usual] = [OPTIONS[id], usualOf(id)];
  // Only a missing entry is replaced here. Emptied text stays empty, so that a field can be
  // cleared while typing.
  const value = enteredValue(id) ?? usual;
  // Goals leave before the check of the choices, since they accept numbers that no list holds.
  if (kind === 'goal') return String(goalOf(value));
  // Offered values are compared as text. For the rounds of a challenge, a stored "10" is kept,
  // while "7" is not among the choices and gives way to the usual value.
  return !choices || choices.some(([offered]) => String(offered) === value) ? value : usual;
}

/**
 * Names the tick box for the panel and for the reader below; both must use the same id or the tick
 * is not found.
 */
export const NEGATIVE_SWITCH = 'bobs-negative';
export const allowsNegative = (): boolean => enteredTick(NEGATIVE_SWITCH, true);

/**
 * Collects the options of all games and not just of the one chosen, each under its key:
 * "atc-order" arrives as atcOrder. An emptied field is replaced by the usual value here, which
 * optionValue leaves undone. The switch is added by hand because it is a tick and has no entry in
 * the table.
 */
export const t65ReadSetupOptions = (): CasualOptions => ({
  ...Object.fromEntries(OPTION_IDS.map(id => [OPTIONS[id].key, optionValue(id) || usualOf(id)])),
  bobsAllowNegative: allowsNegative(),
});
