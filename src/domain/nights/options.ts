/**
 * The options of a league night: what each usually is, and what a choice counts as. The night's start, its configuration,
 * its published matches and a board's copy go by this table: a new option is a row here, and a control, marked by
 * `nightOption`, in a league's own setup and on the form of any night.
 */
import type { Unchecked } from '../../core/json';
import { vqBoardCount } from './scheduling';

interface Option<Value> {
  readonly usual: Value;
  /** What a choice counts as. An error is for the user. */
  read(chosen: unknown): Value;
}
const option = <Value>(usual: Value, read: (chosen: unknown) => Value): Option<Value> => ({
  usual,
  read: chosen => ((chosen ?? null) === null ? usual : read(chosen)),
});

/** Stored under the same names. */
export const NIGHT_OPTIONS = {
  allowStageOverlap: option(false, chosen => chosen === true),
  boardCount: option<number | null>(null, vqBoardCount),
};
type Rows = typeof NIGHT_OPTIONS;
export type NightOption = keyof Rows;
type Options = { -readonly [Name in NightOption]: Rows[Name]['usual'] };
/** As they stand in a record that may be older than some of them. */
export type HeldOptions = Partial<Options>;

declare module '../../data/records' {
  interface NightRecord extends HeldOptions {}
}

const rows = () => Object.entries(NIGHT_OPTIONS) as [NightOption, Option<unknown>][];

export const chosenOptions = (chosen: Unchecked<Options>): Options =>
  Object.fromEntries(rows().map(([name, { read }]) => [name, read(chosen[name])])) as Options;

/** These stand in every configuration, and the service tells the boards of them, with the stages that they rule. */
const FIRST: readonly NightOption[] = ['allowStageOverlap', 'boardCount'];

/** The others, where they are not as usual: so a new row changes no night that is already shared. */
export const laterOptions = (record: HeldOptions): HeldOptions =>
  Object.fromEntries(
    rows().flatMap(([name, { usual }]) => {
      const value = record[name] ?? usual;
      return FIRST.includes(name) || value === usual ? [] : [[name, value]];
    }),
  );

/** What the devices of a host tell one another. */
export const sharedOptions = (record: HeldOptions): HeldOptions => ({
  ...Object.fromEntries(FIRST.map(name => [name, record[name] ?? NIGHT_OPTIONS[name].usual])),
  ...laterOptions(record),
});
