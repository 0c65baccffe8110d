import { mkdirSync } from 'node:fs';
import { dirname } from 'node:path';
import type Driver from 'better-sqlite3';
import type { Rows } from './records';
import { MIGRATIONS } from './schema';
import { Table } from './table';

type Tables = { [Name in keyof Rows]: Table<Rows[Name]> };

export interface Db extends Tables {
  /** One transaction: all that the work writes, or nothing when it throws. */
  write<T>(work: () => T): T;
  read<T>(work: () => T): T;
  /** Names the state that the data are in. */
  state(): string;
  /** False when the data have never been in that state, since an older copy was put back. */
  hasBeen(state: string): boolean;
  close(): void;
}

export const DRIVER_MISSING =
  'the database driver better-sqlite3 is missing. Install a C++ compiler, make and Python, delete node_modules and start again.';

/** The driver is compiled at install, which not every machine can do. */
export async function loadDriver(): Promise<typeof Driver | null> {
  try {
    const { default: driver } = await import('better-sqlite3');
    // Its compiled part is only looked for when a database is opened.
    new driver(':memory:').close();
    return driver;
  } catch {
    return null;
  }
}

function migrate(sql: Driver.Database): void {
  const done = sql.pragma('user_version', { simple: true }) as number;
  if (done > MIGRATIONS.length) throw new Error('This database was written by a newer version of the service.');
  for (const step of MIGRATIONS.slice(done)) sql.exec(step);
  sql.pragma(`user_version = ${MIGRATIONS.length}`);
}

export function openDatabase(driver: typeof Driver, file: string): Db {
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  const sql = new driver(file);
  // A result that got its receipt must survive a power cut.
  for (const setting of ['journal_mode = WAL', 'synchronous = FULL', 'foreign_keys = ON']) sql.pragma(setting);
  sql.transaction(migrate).immediate(sql);
  const names = sql.prepare<[], string>("SELECT name FROM sqlite_schema WHERE type = 'table'").pluck().all();
  const tables = Object.fromEntries(names.map(name => [name, new Table(sql, name)])) as unknown as Tables;
  const run = tables.runs.insert({});
  const rowsChanged = sql.prepare<[], number>('SELECT total_changes()').pluck();
  const counted = <T>(work: () => T): T => {
    const before = rowsChanged.get();
    const outcome = work();
    if (rowsChanged.get() !== before)
      tables.runs.update(run, { changes: tables.runs.find({ id: run.id })!.changes + 1 });
    return outcome;
  };
  return {
    ...tables,
    write: work => sql.transaction(counted<ReturnType<typeof work>>).immediate(work),
    state: () => `${run.id}.${tables.runs.find({ id: run.id })!.changes}`,
    hasBeen: state => {
      const [id, changes] = state.split('.');
      return Number(changes) <= (tables.runs.find({ id })?.changes ?? -1);
    },
    read: work => sql.transaction(work).deferred(),
    close: () => sql.close(),
  };
}
