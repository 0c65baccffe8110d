/** The options of a game of the Cricket family: what may be chosen, and what is chosen at first. */
import { m15bCanonicalGameId } from '../../../domain/games/catalogue';
import type { Validation } from '../../../setup/adapters';
import {
  type GameOptions,
  m14ChangeSetupDraft,
  m14EnsureSetupDraft,
  redraw,
  type SetupDraft,
} from '../../../setup/draft/draft';

/**
 * The keys are the ids after conversion by m15bCanonicalGameId, and they double as the list of
 * supported games, so a new entry here is also accepted by the validation.
 */
const M15R3_CRICKET_LABELS: Readonly<Record<string, string>> = Object.freeze({
  'cricket-standard': 'Standard Cricket',
  'mickey-1': 'Mickey Mouse',
  'cricket-random': 'Random Cricket',
  'cricket-tactics': 'Tactics',
  'cricket-cutthroat': 'Cut-Throat',
});
const M15R3_CRICKET_IDS: readonly string[] = Object.freeze(Object.keys(M15R3_CRICKET_LABELS));

/** The no-score forms of Cricket and Mickey count too. */
export const m15bIsMigratedTargetGame = (gameId: unknown): boolean =>
  M15R3_CRICKET_IDS.includes(m15bCanonicalGameId(gameId));

/**
 * An id outside the table gets the general name Cricket and not undefined.
 */
export const labelOf = (gameId: unknown): string => M15R3_CRICKET_LABELS[m15bCanonicalGameId(gameId)] ?? 'Cricket';

/**
 * Compares the id as it is, without converting it first.
 */
export const isTactics = (gameId: unknown): boolean => gameId === 'cricket-tactics';

/**
 * The types are wider than the offered choices, since values converted from a draft have to be
 * held before they are judged.
 */
export interface TacticsChoices {
  tacticsRange: number;
  tacticsMode: string;
  /** 0 means any number. */
  tacticsRounds: number;
  tacticsOverkill: boolean;
}

/**
 * The Tactics choices are optional because the other games have no such options in their draft.
 */
export interface TargetOptions extends GameOptions, Partial<TacticsChoices> {
  scoringMode: 'scoring' | 'no-score';
}

/**
 * Serves twice: as the first choice for Tactics, and as the values the validation uses for every
 * other game. It therefore has to stay within CHOICES, or those games would be refused too.
 */
export const USUAL_TACTICS: Readonly<TacticsChoices> = {
  tacticsRange: 15,
  tacticsMode: 'strict',
  tacticsRounds: 50,
  tacticsOverkill: false,
};

/** Every option that is chosen by buttons: its values, each with its label. */
export const CHOICES = {
  scoringMode: [
    ['scoring', 'SCORING'],
    ['no-score', 'NO SCORE'],
  ],
  tacticsRange: [
    [15, '20 → 15'],
    [13, '20 → 13'],
    [12, '20 → 12'],
  ],
  tacticsMode: [
    ['strict', 'STRICT'],
    ['slop', 'SLOP'],
  ],
  tacticsRounds: [
    [0, 'UNLIMITED'],
    [20, '20'],
    [50, '50'],
    [80, '80'],
  ],
} as const;
/**
 * Taken from CHOICES itself, so a new row of buttons extends the type.
 */
export type ChoiceKey = keyof typeof CHOICES;

/**
 * The comparison is strict: the text "15" is not the choice 15, so numbers have to be converted
 * before they are tested.
 */
const isChoice = (key: ChoiceKey, value: unknown) => CHOICES[key].some(([choice]) => choice === value);

/** Of the id as it was asked for: a no-score id is its game with that option. */
export const m15bTargetDefaultOptions = (gameId: unknown): TargetOptions => ({
  scoringMode: gameId === 'mickey-0' || gameId === 'cricket-no-score' ? 'no-score' : 'scoring',
  ...(isTactics(gameId) && USUAL_TACTICS),
});

/**
 * What the draft holds wins over the defaults. A draft for mickey-0 starts without scoring, but a
 * scoringMode stored in it counts first.
 */
export const targetOptionsOf = ({ game, gameOptions }: SetupDraft): TargetOptions => ({
  ...m15bTargetDefaultOptions(game),
  ...gameOptions,
});

/**
 * The verdict together with the options in the form that the launch takes over.
 */
export interface TargetValidation extends Validation, TacticsChoices {
  gameId: string;
  scoringMode: TargetOptions['scoringMode'];
}

/**
 * Converting makes a value that was never set fail later: an undefined range becomes NaN and an
 * undefined mode the text "undefined", neither of which is on offer.
 */
const tacticsChoicesOf = (options: GameOptions): TacticsChoices => ({
  tacticsRange: Number(options.tacticsRange),
  tacticsMode: String(options.tacticsMode),
  tacticsRounds: Number(options.tacticsRounds),
  tacticsOverkill: Boolean(options.tacticsOverkill),
});

/**
 * All rules are checked, so several messages can come back at once, in the order of the list. For
 * games other than Tactics the usual values are judged in place of the draft's, and a stray
 * tacticsRange does no harm there.
 */
export function m15bTargetValidation(gameId: unknown, options: GameOptions = {}): TargetValidation {
  const tactics = isTactics(gameId) ? tacticsChoicesOf(options) : USUAL_TACTICS;
  const rules: [holds: boolean, message: string][] = [
    [m15bIsMigratedTargetGame(gameId), 'Choose a supported Cricket-family game.'],
    [isChoice('scoringMode', options.scoringMode), 'Choose Scoring or No Score.'],
    [isChoice('tacticsRange', tactics.tacticsRange), 'Choose the Tactics number range.'],
    [isChoice('tacticsMode', tactics.tacticsMode), 'Choose Strict or Slop Tactics.'],
    [isChoice('tacticsRounds', tactics.tacticsRounds), 'Choose the Tactics round limit.'],
  ];
  const errors = rules.filter(([holds]) => !holds).map(([, message]) => message);
  // The id is returned in its canonical form. An unknown scoring mode is reported as an error and
  // still comes back as "scoring", so the field keeps to its two values.
  return {
    valid: !errors.length,
    errors,
    gameId: m15bCanonicalGameId(gameId),
    scoringMode: options.scoringMode === 'no-score' ? 'no-score' : 'scoring',
    ...tactics,
  };
}

/**
 * The one path by which the options below change. It refuses before touching the draft when the
 * game does not fit. Otherwise it stores the defaults, the earlier choices and the change
 * together, so the first change also writes the defaults down, and then redraws.
 */
function setOption(serves: (gameId: unknown) => boolean, change: GameOptions): boolean {
  const draft = m14EnsureSetupDraft();
  if (!serves(draft.game)) return false;
  m14ChangeSetupDraft('gameOptions', { ...targetOptionsOf(draft), ...change });
  redraw();
  return true;
}

/** Each sets one option by its control; false for a game, or a key, that is not its own. */
export const m15bSetTargetOption = (key: string, value: string): boolean =>
  key === 'scoringMode' && isChoice(key, value) && setOption(m15bIsMigratedTargetGame, { scoringMode: value });

/**
 * Control values may arrive as text, so range and rounds become numbers and the mode a string. The
 * key and the game are checked here; whether the value is on offer is left to
 * m15bTargetValidation.
 */
export function m15r3SetVariantOption(key: string, value: string | number): boolean {
  if (key === 'tacticsMode') return setOption(isTactics, { tacticsMode: String(value) });
  return (key === 'tacticsRange' || key === 'tacticsRounds') && setOption(isTactics, { [key]: Number(value) });
}

/**
 * Goes by truthiness: 1 switches overkill on and 0 switches it off, but any non-empty text counts
 * as on.
 */
export const m15r3SetOverkill = (value: unknown): boolean => setOption(isTactics, { tacticsOverkill: Boolean(value) });
