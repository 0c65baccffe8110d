/** How checks become rows. */
import { messageOf } from '../core/errors';
import { withFixture } from './harness/isolation';

/** Passes when its answer is truthy. It runs in a fixture of its own, once a run however many rows name it. */
export type Check = () => unknown;

export interface Group {
  name: string;
  /** By the name of the row, in the order of the report. */
  checks: Record<string, Check>;
  /** Its rows tell, in `error`, what their checks threw. */
  tellsErrors?: boolean;
}

export const group = (name: string, checks: Group['checks'], tellsErrors = false): Group => ({
  name,
  checks,
  tellsErrors,
});

export interface Row {
  group: string;
  name: string;
  pass: boolean;
  error?: string;
}

const telling = new WeakSet<Check>();

/** A check whose rows have `error` in any group. */
export function tellingErrors(check: Check): Check {
  telling.add(check);
  return check;
}

interface Run {
  known: Map<unknown, { value: unknown } | { thrown: unknown }>;
  endings: (() => void)[];
}
let run: Run | undefined;

/** Everything inside is one run; a run that begins inside another joins it. */
export function inRun<Result>(work: () => Result): Result {
  if (run) return work();
  const started: Run = { known: new Map(), endings: [] };
  return withFixture(() => {
    run = started;
    try {
      return work();
    } finally {
      run = undefined;
      for (const end of started.endings) end();
    }
  });
}

export const atEndOfRun = (end: () => void): void => void run!.endings.push(end);

const fixtureless = new WeakSet<() => unknown>();

/** Marks work that only asks other work, or the frame. Most checks do, and a fixture costs more than they do. */
export function withoutFixture<Work extends () => unknown>(work: Work): Work {
  fixtureless.add(work);
  return work;
}

/** What the work gives, or throws, in a fixture of its own: found once a run. */
export function once<Result>(work: () => Result): Result {
  return inRun(() => {
    const { known } = run!;
    if (!known.has(work)) {
      try {
        known.set(work, { value: fixtureless.has(work) ? work() : withFixture(work) });
      } catch (thrown) {
        known.set(work, { thrown });
      }
    }
    const outcome = known.get(work)!;
    if ('thrown' in outcome) throw outcome.thrown;
    return outcome.value as Result;
  });
}

function answer(key: string, check: Check): { pass: boolean; error: string } {
  try {
    return { pass: Boolean(once(check)), error: '' };
  } catch (error) {
    console.debug(key, error);
    return { pass: false, error: messageOf(error) };
  }
}

/** For a probe that a harness asks by itself. */
export const passes = (name: string, check: Check): boolean => answer(name, check).pass;

function rowsOfGroup({ name: groupName, checks, tellsErrors }: Group): Row[] {
  return Object.entries(checks).map(([name, check]) => {
    const { pass, error } = answer(`${groupName}|${name}`, check);
    return { group: groupName, name, pass, ...((tellsErrors || telling.has(check)) && { error }) };
  });
}

export const rowsOf = (...groups: Group[]): Row[] => inRun(() => groups.flatMap(rowsOfGroup));

/** The `runTests` of a suite that can be run by itself: its rows have no group, and always `error`. */
export const standalone = (suite: Group) => (): Omit<Row, 'group'>[] =>
  rowsOf({ ...suite, tellsErrors: true }).map(({ name, pass, error }) => ({ name, pass, error }));

/** The check of a row that stands for other rows; false when it finds none of them. */
export const allPass =
  (suite: Group, named = /^/): Check =>
  () => {
    const wanted = Object.entries(suite.checks).filter(([name]) => named.test(name));
    return wanted.length > 0 && wanted.every(([name, check]) => answer(`${suite.name}|${name}`, check).pass);
  };

/** The check of a row that says several things, each of which has a check. */
export const allOf = (...checks: Check[]): Check => withoutFixture(() => checks.every(check => once(check)));
