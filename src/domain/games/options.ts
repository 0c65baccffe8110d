/**
 * The options of practice and party games: what each usually is, and what else it may be. Setup, stages, the form of a
 * night, matches and older documents go by this table: a new option is a row here, and a control in the forms.
 */
import { randomBelow, shuffled } from '../../core/clock';
import type { JsonRecord } from '../../core/json';
import type { CompetitorId } from '../../data/records';
import { type ChallengeCategory, type ChallengeId, challengeDefinition, USUAL_ROUNDS } from './challenge-games';
import { halfItSequenceFor } from './half-it';
import { killerNumbersFor } from './killer';
import { v22RoundLimit } from './labels/x01';
import { randomNumbers } from './random-numbers';
import { numbersUpTo, V30_BERMUDA_DEFAULT } from './tables';

/** The game that asks for it, or those of its kind that store it all the same. */
type Owner = ChallengeId | ChallengeCategory | 'every';

interface Option<Value> {
  readonly of: Owner;
  readonly usual: Value;
  /** What a choice counts as. */
  read(chosen: unknown): Value;
}

const among = <Value extends string | number>(of: Owner, usual: Value, ...others: Value[]): Option<Value> => ({
  of,
  usual,
  read: chosen => others.find(value => String(value) === String(chosen)) ?? usual,
});
const amount = (of: Owner, usual: number, least: number, most: number): Option<number> => ({
  of,
  usual,
  read(chosen) {
    const number = chosen === null || chosen === '' ? Number.NaN : Number(chosen);
    return Math.min(most, Math.max(least, Math.round(Number.isNaN(number) ? usual : number)));
  },
});
/** The forms offer some; whoever starts a game otherwise may name any. */
const any = <Value>(of: Owner, usual: Value, kind: (chosen: unknown) => Value): Option<Value> => ({
  of,
  usual,
  read: chosen => (chosen ? kind(chosen) : usual) || usual,
});
const yes = (of: Owner): Option<boolean> => ({ of, usual: true, read: chosen => chosen !== false });
const no = (of: Owner): Option<boolean> => ({ of, usual: false, read: Boolean });

export type Section = 'entire' | 'double' | 'treble';
const section = (of: Owner, usual: Section) => among<Section>(of, usual, 'entire', 'double', 'treble');

/** Stored under the same names. */
export const CHALLENGE_OPTIONS = {
  practiceTarget: any('every', '20', String),
  practiceStart: any('every', 121, Number),
  atcMode: section('every', 'entire'),
  killerLives: among('every', 3, 4, 5, 6),
  atcOrder: among('practice', 'up', 'down', 'random'),
  atcHits: among('practice', 1, 2, 3),
  atcContinueAll: no('practice'),
  practiceSection: section('practice', 'entire'),
  nineFallback: among('practice', 'base', 'previous'),
  bobsAllowNegative: yes('practice'),
  practiceOutMode: among('practice', 'double', 'straight', 'master'),
  practiceCricketLow: among('practice', 15, 13, 12),
  randomCheckoutMin: amount('practice-random-checkout', 41, 2, 170),
  randomCheckoutMax: amount('practice-random-checkout', 120, 2, 170),
  bullGoal: amount('practice-bulls', 10, 2, 100),
  accuracyTarget: amount('practice-20s', 20, 1, 20),
  accuracyGoal: amount('practice-20s', 10, 1, 100),
  accuracyPenalty: no('practice-20s'),
  hammerSection: section('party-hammer-cricket', 'entire'),
  hammerWildMode: among<string>('party-hammer-cricket', 'random', 'custom'),
  shanghaiMode: among('party-shanghai', 'twenty', 'seven', 'random'),
  bermudaMode: among<string>('party-bermuda', 'default', 'random'),
  gotchaOutMode: among('party-gotcha', 'straight', 'double', 'master'),
  halfItMode: among<string>('party-half-it', 'default', 'random', 'custom'),
  killerSegment: section('party-killer', 'double'),
  killerSelfRule: among('party-killer', 'lose-life', 'lose-status'),
  killerNumberMode: among<string>('party-killer', 'automatic', 'manual'),
};
type Rows = typeof CHALLENGE_OPTIONS;
type Options = { -readonly [Name in keyof Rows]: Rows[Name]['usual'] };
const ROWS = Object.entries(CHALLENGE_OPTIONS) as [keyof Options, Option<unknown>][];

/** Choices that are stored as what the game makes of them. */
const OTHER_CHOICES = {
  bobsSequence: among('practice', 21, 20),
  hammerWild1: amount('party-hammer-cricket', 14, 1, 20),
  hammerWild2: amount('party-hammer-cricket', 12, 1, 20),
};

const CHOICES: Record<string, Option<unknown> | undefined> = { ...CHALLENGE_OPTIONS, ...OTHER_CHOICES };

/** What a form shows until somebody chooses; undefined for what is no option of these games. */
export function usualChoice(name: string): string | boolean | undefined {
  const usual = CHOICES[name]?.usual;
  return typeof usual === 'boolean' || usual === undefined ? usual : String(usual);
}

const anyOrder = () => shuffled(numbersUpTo(20));

/** Two different numbers, even where the same was chosen twice. */
function wildNumbers({ hammerWildMode, hammerWild1, hammerWild2 }: JsonRecord): number[] {
  if (hammerWildMode !== 'custom') return randomNumbers(2);
  const [first, second] = [OTHER_CHOICES.hammerWild1.read(hammerWild1), OTHER_CHOICES.hammerWild2.read(hammerWild2)];
  return [first, first === second ? first - 1 || 2 : second];
}

const RANDOM_CHECKOUTS = 10;

function checkouts({ randomCheckoutMin: least, randomCheckoutMax: most }: Options): number[] {
  return Array.from({ length: RANDOM_CHECKOUTS }, () => least + randomBelow(most - least + 1));
}

const bermuda = ({ bermudaMode }: Options): string[] =>
  bermudaMode === 'random'
    ? shuffled([...randomNumbers(9).map(String), 'D', 'T', 'Bull', 'DB'])
    : [...V30_BERMUDA_DEFAULT];

const shanghai = ({ shanghaiMode }: Options): string[] =>
  shanghaiMode === 'random' ? anyOrder() : numbersUpTo(shanghaiMode === 'seven' ? 7 : 20);

interface Draw<Value> {
  readonly of: Owner;
  /** `chosen` also holds what was typed. `competitors` are the players in throwing order, or the two sides. */
  make(options: Options, chosen: JsonRecord, competitors: readonly CompetitorId[], sides: boolean): Value;
}
const drawn = <Value>(of: Owner, make: Draw<Value>['make']): Draw<Value> => ({ of, make });

/** What a game makes of its options before it begins. Whatever is left to chance is drawn anew each time. */
const DRAWN = {
  atcSequence: drawn('practice-around-clock', ({ atcOrder }) =>
    atcOrder === 'random' ? [...anyOrder(), 'Bull'] : null,
  ),
  bobsIncludeBull: drawn(
    'practice',
    (_options, { bobsSequence }) => OTHER_CHOICES.bobsSequence.read(bobsSequence) === 21,
  ),
  randomTargets: drawn('practice-random-checkout', checkouts),
  hammerWilds: drawn('party-hammer-cricket', (_options, chosen) => wildNumbers(chosen).map(String)),
  shanghaiSequence: drawn('party-shanghai', shanghai),
  bermudaSequence: drawn('party-bermuda', bermuda),
  halfItSequence: drawn('party-half-it', ({ halfItMode }, { halfItCustom }) =>
    halfItSequenceFor(halfItMode, halfItCustom),
  ),
  killerNumbers: drawn('party-killer', ({ killerNumberMode }, { killerManualNumbers }, competitors, sides) =>
    killerNumbersFor(competitors, killerNumberMode, killerManualNumbers, sides),
  ),
};
type Drawn = { [Name in keyof typeof DRAWN]: ReturnType<(typeof DRAWN)[Name]['make']> };
const DRAWS = Object.entries(DRAWN) as [keyof Drawn, Draw<unknown>][];

type Stored = Options & Drawn;
type Planned = { [Name in keyof Stored]?: Stored[Name] | null };

declare module '../../data/records' {
  interface MatchRecord extends Partial<Stored> {}
  interface StagePlan extends Planned {}
}

/** What the match of a stage takes from its plan, which has drawn the rest. */
export const PLANNED_FIELDS = [...ROWS, ...DRAWS].map(([name]) => name);

type Asked = (of: Owner) => boolean;

function optionsIn(chosen: JsonRecord): Options {
  const options = Object.fromEntries(ROWS.map(([name, { read }]) => [name, read(chosen[name])])) as unknown as Options;
  const { randomCheckoutMin: one, randomCheckoutMax: other } = options;
  return { ...options, randomCheckoutMin: Math.min(one, other), randomCheckoutMax: Math.max(one, other) };
}

export function chosenOptions(chosen: JsonRecord, isAsked: Asked): Partial<Options> {
  const options = optionsIn(chosen);
  return Object.fromEntries(ROWS.filter(([, { of }]) => isAsked(of)).map(([name]) => [name, options[name]]));
}

function fieldsFor(isAsked: Asked, chosen: JsonRecord, competitors: readonly CompetitorId[], sides: boolean) {
  const options = optionsIn(chosen);
  const made = DRAWS.filter(([, { of }]) => isAsked(of)).map(([name, { make }]) => [
    name,
    make(options, chosen, competitors, sides),
  ]);
  const fields: Partial<Drawn> = Object.fromEntries(made);
  // These take as many rounds as they have targets.
  const run = fields.shanghaiSequence ?? fields.bermudaSequence;
  return { ...chosenOptions(chosen, isAsked), ...fields, ...(run && { maxRounds: run.length }) };
}

/** What is this game's alone. */
export const ownFields = (gameId: string, chosen: JsonRecord, competitors: readonly CompetitorId[], sides = false) =>
  fieldsFor(of => of === gameId, chosen, competitors, sides);

/** `competitors` are the players in throwing order, or the two sides. */
export function challengeFields(
  gameId: string,
  chosen: JsonRecord,
  competitors: readonly CompetitorId[],
  sides = false,
): JsonRecord {
  const challengeCategory: ChallengeCategory = gameId.startsWith('practice-') ? 'practice' : 'party';
  const rounds = challengeCategory === 'practice' ? chosen.challengeRounds : chosen.partyRounds;
  const isRace = challengeDefinition(gameId)?.length === 'race';
  const fields = fieldsFor(of => ['every', challengeCategory, gameId].includes(of), chosen, competitors, sides);
  return {
    challengeGame: gameId,
    challengeCategory,
    maxRounds: isRace ? 0 : v22RoundLimit(rounds, USUAL_ROUNDS),
    ...fields,
    // The numbers are shown, and confirmed, before the first throw.
    ...(gameId === 'party-killer' && { ui6520KillerReady: false }),
  };
}
