import { chmodSync, mkdirSync, readFileSync, statSync } from 'node:fs';
import { dirname } from 'node:path';
import type Driver from 'better-sqlite3';
import { clock } from '../../src/core/clock';
import { messageOf } from '../../src/core/errors';
import { Keeper } from './kept';
import type { Rows } from './records';
import { MIGRATIONS } from './schema';
import { Table } from './table';

type Tables = { [Name in keyof Rows]: Table<Rows[Name]> };

export interface Db extends Tables {
  /** One transaction: all that the work writes, or nothing when it throws. */
  write<T>(work: () => T): T;
  read<T>(work: () => T): T;
  /** What `make` makes of the league's rows, made anew only after a change there. It reads all that it needs itself. */
  kept<T>(organizationId: string, name: string, make: () => T): T;
  /** Names the state that the data are in. */
  state(): string;
  /** False when the data have never been in that state, since an older copy was put back. */
  hasBeen(state: string): boolean;
  /** Why the start could write nothing; the data can be read all the same. */
  unwritable: string | null;
  /** Whole, also while others write. */
  copyTo(file: string): Promise<unknown>;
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

const versionOf = (sql: Driver.Database) => sql.pragma('user_version', { simple: true }) as number;

function migrate(sql: Driver.Database): void {
  for (const step of MIGRATIONS.slice(versionOf(sql))) sql.exec(step);
  sql.pragma(`user_version = ${MIGRATIONS.length}`);
}

const CLOSED = 'its folder cannot be written to';
const FULL = 'the disk is full';
const OBSTACLES: Record<string, string> = {
  SQLITE_CANTOPEN: CLOSED,
  SQLITE_READONLY: CLOSED,
  SQLITE_IOERR_SHMSIZE: FULL,
  SQLITE_FULL: FULL,
};
const obstacleIn = (error: unknown) => OBSTACLES[(error as { code?: string }).code ?? ''];

/** Without room or leave for the files that stand beside it, a database is read into memory, where nothing changes it. */
function readWhole(driver: typeof Driver, file: string): Driver.Database {
  if (statSync(`${file}-wal`, { throwIfNoEntry: false })?.size) throw new Error('its latest changes cannot be read');
  const bytes = readFileSync(file);
  // These two say that there is a log beside the file.
  bytes.fill(1, 18, 20);
  return new driver(bytes, { readonly: true });
}

/** Nothing has been written yet when this throws: what cannot be understood is left as it is. */
function openChecked(driver: typeof Driver, file: string): { sql: Driver.Database; obstacle?: string } {
  const check = (sql: Driver.Database) => {
    const found = sql.pragma('quick_check(1)', { simple: true });
    if (found !== 'ok') throw new Error(`it is damaged (${found})`);
    if (versionOf(sql) > MIGRATIONS.length) throw new Error('it was written by a newer version of the service');
    return sql;
  };
  const isNew = !statSync(file, { throwIfNoEntry: false })?.size;
  if (isNew) return { sql: new driver(file) };
  try {
    // Closing this one writes nothing either.
    check(new driver(file, { readonly: true })).close();
    return { sql: new driver(file) };
  } catch (error) {
    const obstacle = obstacleIn(error);
    if (!obstacle) throw error;
    return { sql: check(readWhole(driver, file)), obstacle };
  }
}

/** Its owner alone may read it, also in a folder that was there before. */
function keepPrivate(file: string): void {
  for (const part of ['', '-wal', '-shm']) {
    try {
      chmodSync(file + part, 0o600);
    } catch {
      // It is not there, or another's.
    }
  }
}

export function openDatabase(driver: typeof Driver, file: string): Db {
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  const { sql, obstacle } = openChecked(driver, file);
  keepPrivate(file);
  // A result that got its receipt must survive a power cut.
  for (const setting of ['journal_mode = WAL', 'synchronous = FULL', 'foreign_keys = ON']) sql.pragma(setting);
  if (versionOf(sql) < MIGRATIONS.length) sql.transaction(migrate).immediate(sql);
  const names = sql.prepare<[], string>("SELECT name FROM sqlite_schema WHERE type = 'table'").pluck().all();
  const keeper = new Keeper(sql, names);
  const noteRead = (tables: string[]) => keeper.note(tables);
  // An older copy may have been put back just now. What is changed from here on has a later revision than all that is lost,
  // also where the clock is set right only after the start.
  const isFirstRun = !sql.prepare('SELECT id FROM runs').get();
  const now = () => (isFirstRun ? 1 : clock.now());
  /** The same for all that one change writes. */
  let leastRevision = now();
  const tables = Object.fromEntries(
    names.map(name => [name, new Table(sql, name, noteRead, () => leastRevision)]),
  ) as unknown as Tables;
  let run: Rows['runs'] | undefined;
  let unwritable: string | null = null;
  try {
    run = tables.runs.insert({});
  } catch (error) {
    if (!tables.runs.find({})) throw error;
    unwritable = obstacle ?? obstacleIn(error) ?? messageOf(error);
  }
  /** Until something can be written, the data are as the last run left them. */
  const latestRun = () => tables.runs.select('id = coalesce(?, id) ORDER BY rowid DESC LIMIT 1', run?.id ?? null)[0]!;
  const rowsChanged = sql.prepare<[], number>('SELECT total_changes()').pluck();
  const counted = <T>(work: () => T): T => {
    const before = rowsChanged.get();
    const outcome = work();
    if (rowsChanged.get() !== before) tables.runs.update(latestRun(), { changes: latestRun().changes + 1 });
    return outcome;
  };
  /** What is read in the middle of a change may be taken back. */
  let isChanging = false;
  return {
    ...tables,
    write: work => {
      run ??= tables.runs.insert({});
      leastRevision = now();
      isChanging = true;
      try {
        return sql.transaction(counted<ReturnType<typeof work>>).immediate(work);
      } finally {
        isChanging = false;
      }
    },
    kept: (organizationId, name, make) => (isChanging ? make() : keeper.keep(organizationId, name, make)),
    state: () => {
      const { id, changes } = latestRun();
      return `${id}.${changes}`;
    },
    hasBeen: state => {
      const [id, changes] = state.split('.');
      return Number(changes) <= (tables.runs.find({ id })?.changes ?? -1);
    },
    read: work => sql.transaction(work).deferred(),
    unwritable,
    copyTo: copy => sql.backup(copy),
    close: () => sql.close(),
  };
}
