/** The options of an X01 game: what may be chosen, and what is chosen at first. */
import type { MatchRecord } from '../../../data/records';
import type { Validation } from '../../../setup/adapters';
import { M14_X01_PRESETS } from '../../../setup/capabilities';
import {
  type GameOptions,
  m14ChangeSetupDraft,
  m14EnsureSetupDraft,
  redraw,
  type SetupDraft,
} from '../../../setup/draft/draft';
import { setupPolicy } from '../../../setup/policy';

type Rule = MatchRecord['inMode'];
/**
 * The value is what the draft stores and the label is what a button shows, so a label can change
 * without touching stored options.
 */
type Choices<Value> = readonly (readonly [value: Value, label: string])[];

export interface X01Options extends GameOptions {
  /**
   * Kept apart from the score, since a typed score may equal a preset and the custom field must
   * still stay open.
   */
  startingScoreMode: 'preset' | 'custom';
  /** None while the typed score is not one to start from. */
  startingScore: number | null;
  /** The last custom score that was one. */
  customScore: number;
  /** The custom field as typed. */
  customScoreInput: string;
  inMode: Rule;
  outMode: Rule;
  inputMode: MatchRecord['inputMode'];
  /** Rounds a leg may take; 0 means any number. */
  roundLimit: number;
}

export const M14_X01_IN_RULES: Choices<Rule> = [
  ['straight', 'Straight in'],
  ['double', 'Double in'],
  ['master', 'Master in · Double or treble'],
];
export const M14_X01_OUT_RULES: Choices<Rule> = [
  ['straight', 'Straight out'],
  ['double', 'Double out'],
  ['master', 'Master out · Double or treble'],
];
export const M14_X01_INPUT_MODES: Choices<MatchRecord['inputMode']> = [
  ['round', 'Input each visit'],
  ['dart', 'Input each dart'],
];
export const M14_X01_ROUND_LIMITS: Choices<number> = [
  [0, 'Unlimited'],
  [10, '10'],
  [12, '12'],
  [15, '15'],
  [20, '20'],
  [25, '25'],
  [30, '30'],
];

/**
 * Both bounds are allowed scores. The error message and the hint under the field spell out 101 and
 * 1501 themselves, so a change here has to be made there too.
 */
export const CUSTOM_START = { least: 101, most: 1501 };
const USUAL_START = 501;

/** A start score, or null for what is none. */
function startScore(value: unknown): number | null {
  // Number also takes text, so '701' gives 701, while '701.5', '100' and 'abc' all end as null.
  const score = value === '' ? Number.NaN : Number(value);
  return Number.isInteger(score) && score >= CUSTOM_START.least && score <= CUSTOM_START.most ? score : null;
}

/**
 * Compares as text, so a button's '501' and a stored 501 find the same preset, and the result is
 * the number from the list. Null, undefined and 'custom' find nothing.
 */
const presetOf = (value: unknown) => M14_X01_PRESETS.find(preset => String(preset) === String(value));

/**
 * A card id such as 'x01-301' is cut to '301' and looked up among the presets; no id, 'x01-custom'
 * or an unknown score falls back to 501. From the previous options only the custom score and its
 * text are carried over.
 */
export function m14X01DefaultOptions(gameId: string | null, previous: Partial<X01Options> = {}): X01Options {
  // The typed text survives only beside a valid customScore. With 701 and '70' the field keeps
  // '70'; with 701 and an empty text it shows '701'; with neither it shows '501'.
  const custom = startScore(previous.customScore ?? '');
  return {
    startingScoreMode: gameId === 'x01-custom' ? 'custom' : 'preset',
    startingScore: presetOf(gameId?.replace('x01-', '')) ?? USUAL_START,
    customScore: custom ?? USUAL_START,
    customScoreInput: (custom && previous.customScoreInput) || String(custom ?? USUAL_START),
    inMode: 'straight',
    outMode: 'double',
    inputMode: 'round',
    roundLimit: 15,
  };
}

/**
 * The draft's own options lie over the defaults. A stored null startingScore therefore stays null
 * and is not hidden by 501, which lets validation refuse it.
 */
export const x01OptionsOf = ({ game, gameOptions }: SetupDraft): X01Options => ({
  ...m14X01DefaultOptions(game),
  ...gameOptions,
});

export interface X01Validation extends Validation {
  /**
   * Filled in even when another rule is broken; null only when the score itself will not do.
   */
  canonicalStartingScore: number | null;
}

/**
 * Compares strictly, so the text '10' does not match the number 10. Validation turns the round
 * limit into a number first for that reason.
 */
const isChoice = (choices: Choices<unknown>, value: unknown) => choices.some(([choice]) => choice === value);

/**
 * Collects the message of each broken rule in the order of the list, rather than stopping at the
 * first. In custom mode a score of 100 with otherwise offered options gives just the message about
 * the range.
 */
export function m14X01Validation(options: GameOptions): X01Validation {
  const { startingScoreMode, startingScore, inMode, outMode, inputMode, roundLimit } = options;
  const start = startScore(startingScore ?? '');
  const isPreset = M14_X01_PRESETS.includes(start ?? 0);
  // A missing round limit is turned into NaN, which matches no choice. Number(null) would be 0,
  // and that is the offered 'Unlimited'.
  const rules: [broken: boolean, message: string][] = [
    [start === null, 'Starting score must be a whole number from 101 to 1501.'],
    [startingScoreMode !== 'custom' && !isPreset, 'Choose one of the supported X01 preset scores or Custom.'],
    [!isChoice(M14_X01_IN_RULES, inMode), 'Choose a supported starting rule.'],
    [!isChoice(M14_X01_OUT_RULES, outMode), 'Choose a supported finishing rule.'],
    [!isChoice(M14_X01_INPUT_MODES, inputMode), 'Choose a supported score-entry method.'],
    [!isChoice(M14_X01_ROUND_LIMITS, Number(roundLimit ?? Number.NaN)), 'Choose a supported round limit.'],
  ];
  const errors = rules.filter(([broken]) => broken).map(([, message]) => message);
  // The policy is asked only once the rules above have passed. A null start is one of their
  // errors, so start is a number here.
  const refusal = errors.length ? null : setupPolicy().refuseX01Start(start!);
  if (refusal) errors.push(refusal);
  return { valid: !errors.length, errors, canonicalStartingScore: start };
}

/** The card of the GAME step that stands for the chosen score. */
export function m14X01CompatibilityGameId(draft: SetupDraft): string | null {
  if (draft.gameFamily !== 'x01') return draft.game;
  const { startingScoreMode, startingScore } = draft.gameOptions;
  // Custom mode keeps the custom card even when the typed score equals a preset; the launch
  // config, by contrast, goes by the number alone.
  const preset = startingScoreMode === 'custom' ? undefined : presetOf(startingScore);
  return `x01-${preset ?? 'custom'}`;
}

/**
 * Builds the setter for one option. A button can only send text, so the text is matched against
 * the choices and the typed value is taken from the list: '10' becomes the number 10.
 */
const chosen =
  <Key extends keyof X01Options>(key: Key, choices: Choices<X01Options[Key]>) =>
  (value: string): Partial<X01Options> | null => {
    const found = choices.find(([choice]) => String(choice) === value);
    // Tests the pair and not its value, because the round limit 0 is a real choice and would count
    // as false.
    return found ? { [key]: found[0] } : null;
  };

/**
 * Going to custom reads the kept text again, so '70' left in the field gives a null score that
 * validation then refuses. Going to a preset leaves customScore and its text alone, so they are
 * still there on the way back.
 */
function chosenStart(value: string, { customScoreInput }: X01Options): Partial<X01Options> | null {
  if (value === 'custom') return { startingScoreMode: 'custom', startingScore: startScore(customScoreInput) };
  const preset = presetOf(value);
  return preset ? { startingScoreMode: 'preset', startingScore: preset } : null;
}

/**
 * The options a button may set. The custom score and its text have no entry, as they change
 * through m14SetX01CustomScore.
 */
const CHANGES = new Map<string, (value: string, options: X01Options) => Partial<X01Options> | null>([
  ['startingScore', chosenStart],
  ['inMode', chosen('inMode', M14_X01_IN_RULES)],
  ['outMode', chosen('outMode', M14_X01_OUT_RULES)],
  ['inputMode', chosen('inputMode', M14_X01_INPUT_MODES)],
  ['roundLimit', chosen('roundLimit', M14_X01_ROUND_LIMITS)],
]);

/** Sets one option by its button; false for what is not offered. */
export function m14SetX01Option(key: string, value: string | number): boolean {
  const draft = m14EnsureSetupDraft();
  const options = x01OptionsOf(draft);
  // Another game family, an unknown key and a value that is not offered all end up falsy, and the
  // draft then stays as it was.
  const change = draft.gameFamily === 'x01' && CHANGES.get(key)?.(String(value), options);
  if (!change) return false;
  // Stores the full set, defaults included, and not just the changed option.
  m14ChangeSetupDraft('gameOptions', { ...options, ...change });
  redraw();
  return true;
}

/** Takes the custom score as it is typed. Nothing is drawn, so the field keeps the caret. */
export function m14SetX01CustomScore(text: string): X01Validation | false {
  const draft = m14EnsureSetupDraft();
  if (draft.gameFamily !== 'x01') return false;
  const options = x01OptionsOf(draft);
  const score = startScore(text);
  // While the text will not do, startingScore is null but customScore keeps the last good number.
  // After 701, typing '80' gives null and 701; one more digit, '801', sets both to 801.
  const next = m14ChangeSetupDraft('gameOptions', {
    ...options,
    startingScoreMode: 'custom',
    startingScore: score,
    customScore: score ?? options.customScore,
    customScoreInput: text,
  });
  return m14X01Validation(next.gameOptions);
}
