/** Keeps what was made of a league's rows, until a table that it was read from changes there. */
import type { Database } from 'better-sqlite3';
import { clock } from '../../src/core/clock';
import { MINUTE } from './times';

/** Time alone changes little: what runs out does so after days. */
const LONGEST = MINUTE;

interface Kept {
  value: unknown;
  at: number;
  /** Each table that it was read from, with the count of its changes then. */
  tables: Map<string, number>;
}

/** A device belongs to an account, and is seen in its leagues. A change of any other row without a league counts in all. */
function leaguesOf(table: string, columns: string[], row: string): string {
  const tell = (league: string) => `SELECT tellChange('${table}', ${league})`;
  if (columns.includes('organizationId')) return tell(`${row}.organizationId`);
  return table === 'devices'
    ? `${tell('organizationId')} FROM memberships WHERE accountId = ${row}.accountId`
    : tell("''");
}

export class Keeper {
  readonly #dataVersion: () => unknown;
  readonly #changes = new Map<string, number>();
  readonly #kept = new Map<string, Kept>();
  #version: unknown;
  #reading: Set<string> | null = null;

  /** Triggers see every change that this connection makes, in whatever way; `data_version` moves with all others. */
  constructor(sql: Database, tables: string[]) {
    const dataVersion = sql.prepare('PRAGMA data_version').pluck();
    this.#dataVersion = () => dataVersion.get();
    sql.function('tellChange', (table, league) => {
      const name = `${table} ${league}`;
      this.#changes.set(name, (this.#changes.get(name) ?? 0) + 1);
      return null;
    });
    sql.pragma('temp_store = MEMORY');
    for (const table of tables) {
      const columns = (sql.pragma(`table_info(${table})`) as { name: string }[]).map(({ name }) => name);
      for (const [event, row] of Object.entries({ INSERT: 'NEW', UPDATE: 'NEW', DELETE: 'OLD' })) {
        const told = leaguesOf(table, columns, row);
        sql.exec(`CREATE TEMP TRIGGER ${table}_${event} AFTER ${event} ON ${table} BEGIN ${told}; END`);
      }
    }
  }

  /** Every read of a table is told here. */
  note(tables: Iterable<string>): void {
    for (const table of tables) this.#reading?.add(table);
  }

  /** `name` says what it is, and for whom when not for all of the league. */
  keep<T>(league: string, name: string, make: () => T): T {
    const version = this.#dataVersion();
    if (version !== this.#version) this.#kept.clear();
    this.#version = version;
    const changes = (table: string) =>
      (this.#changes.get(`${table} ${league}`) ?? 0) + (this.#changes.get(`${table} `) ?? 0);
    const isFresh = ({ at, tables }: Kept) =>
      Math.abs(clock.now() - at) < LONGEST && [...tables].every(([table, count]) => changes(table) === count);

    const key = `${league} ${name}`;
    const held = this.#kept.get(key);
    if (held && isFresh(held)) {
      this.note(held.tables.keys());
      return held.value as T;
    }
    const outer = this.#reading;
    const reading = new Set<string>();
    this.#reading = reading;
    try {
      const value = make();
      for (const [old, { at }] of this.#kept) if (Math.abs(clock.now() - at) >= LONGEST) this.#kept.delete(old);
      this.#kept.set(key, {
        value,
        at: clock.now(),
        tables: new Map([...reading].map(table => [table, changes(table)])),
      });
      return value;
    } finally {
      this.#reading = outer;
      this.note(reading);
    }
  }
}
