/** One table as rows of records. Names in the SQL come from the schema and the code; values are always bound. */
import type { Database, Statement } from 'better-sqlite3';
import { nowISO, uuid } from '../../src/core/clock';
import type { JsonRecord } from '../../src/core/json';

/**
 * What SQLite takes as a bound value here and gives back; a boolean has to become a number first.
 */
type Bound = string | number | null;

/**
 * Keyed by a column's declared type. True is stored as 1 and read back through Boolean(1); a type
 * that is absent here passes through unchanged.
 */
const CONVERSIONS: Record<string, { store(value: unknown): Bound; read(stored: Bound): unknown }> = {
  JSON_TEXT: { store: value => JSON.stringify(value), read: stored => JSON.parse(String(stored)) },
  BOOLEAN: { store: Number, read: Boolean },
};

interface Prepared {
  statement: Statement<Bound[], Record<string, Bound>>;
  /** A condition may look into other tables, too. */
  tables: string[];
}

export class Table<Row extends { id: string }> {
  readonly #sql: Database;
  readonly #name: string;
  readonly #noteRead: (tables: string[]) => void;
  readonly #leastRevision: () => number;
  readonly #types: Map<string, string>;
  readonly #converted: string[];
  readonly #prepared = new Map<string, Prepared>();

  constructor(sql: Database, name: string, noteRead: (tables: string[]) => void = () => {}, leastRevision = () => 1) {
    // The columns are read once, so the table must exist by now, and a column added later would be
    // refused as unknown.
    const columns = sql.pragma(`table_info(${name})`) as { name: string; type: string }[];
    this.#sql = sql;
    this.#name = name;
    this.#noteRead = noteRead;
    this.#leastRevision = leastRevision;
    this.#types = new Map(columns.map(column => [column.name, column.type]));
    this.#converted = columns.filter(({ type }) => type in CONVERSIONS).map(column => column.name);
  }

  /** A revision only grows, also when an older copy of the data was put back. */
  revisionAfter(revision: number): number {
    // Revision 4 becomes 5 with a floor of 1, but 10 with a floor of 10.
    return Math.max(revision + 1, this.#leastRevision());
  }

  find(where: Partial<Row>): Row | undefined {
    // An empty `where` matches every row and so gives the oldest.
    return this.select(`${this.#condition(where)} ORDER BY rowid LIMIT 1`, ...this.#values(where))[0];
  }

  /** Oldest first. */
  all(where: Partial<Row>): Row[] {
    return this.select(`${this.#condition(where)} ORDER BY rowid`, ...this.#values(where));
  }

  /** `tail` is what follows WHERE. */
  select(tail: string, ...values: Bound[]): Row[] {
    return this.#rows(`SELECT * FROM ${this.#name} WHERE ${tail}`, values);
  }

  /** One column as it is stored, without reading the record; empty when there is none. */
  textOf(id: string, name: keyof Row & string): string {
    const { statement, tables } = this.#prepare(`SELECT ${name} FROM ${this.#name} WHERE id = ?`);
    // Noted before the lookup, so a record that is not found counts as read too.
    this.#noteRead(tables);
    // No conversion happens: JSON comes as its text, and a stored null as an empty string.
    return String(statement.get(id)?.[name] ?? '');
  }

  /** The id and the times are filled in; what else is left out has the schema's default. */
  insert(given: Partial<Row>): Row {
    const times = ['createdAt', 'updatedAt'].filter(name => this.#types.has(name)).map(name => [name, nowISO()]);
    const revision = this.#types.has('revision') && { revision: this.revisionAfter(0) };
    // `given` comes last and wins over the filled-in values; a key present as undefined wins too,
    // and is bound as null.
    const row = { id: uuid(), ...Object.fromEntries(times), ...revision, ...given };
    const names = this.#names(row);
    // Arrays in a template join with commas, so two names give two placeholders. RETURNING brings
    // back the schema's defaults.
    const text = `INSERT INTO ${this.#name} (${names}) VALUES (${names.map(() => '?')}) RETURNING *`;
    return this.#rows(text, this.#values(row))[0]!;
  }

  /** Changes the row at hand too. */
  update(row: Row, changes: Partial<Row>): Row {
    // Neither `updatedAt` nor the revision moves by itself; the caller puts them in `changes`,
    // which must name at least one column for valid SQL.
    const columns = this.#names(changes).map(name => `${name} = ?`);
    this.#prepare(`UPDATE ${this.#name} SET ${columns} WHERE id = ?`).statement.run(...this.#values(changes), row.id);
    // Runs after the statement, so a failed write leaves the row at hand as it was.
    return Object.assign(row, changes);
  }

  remove(where: Partial<Row>): void {
    // An empty `where` deletes every row.
    this.#prepare(`DELETE FROM ${this.#name} WHERE ${this.#condition(where)}`).statement.run(...this.#values(where));
  }

  #names(part: object): string[] {
    const names = Object.keys(part);
    // Names become part of the SQL text, so they must match a real column first.
    if (names.some(name => !this.#types.has(name))) throw new Error(`Unknown column of ${this.#name}`);
    return names;
  }

  #condition(where: object): string {
    // IS also matches null, which = would not. TRUE keeps the clause valid when there are no
    // names.
    return ['TRUE', ...this.#names(where).map(name => `${name} IS ?`)].join(' AND ');
  }

  #conversion(name: string, value: unknown) {
    // Null skips conversion, so an absent JSON value is stored as null and not as the text 'null'.
    return value === null || value === undefined ? undefined : CONVERSIONS[this.#types.get(name)!];
  }

  #values(part: object): Bound[] {
    // Follows the key order of the same object as #names, which keeps values and placeholders
    // aligned.
    return Object.entries(part).map(([name, value]) => this.#conversion(name, value)?.store(value) ?? value ?? null);
  }

  #rows(text: string, values: Bound[]): Row[] {
    const { statement, tables } = this.#prepare(text);
    this.#noteRead(tables);
    const rows = statement.all(...values);
    for (const row of rows as JsonRecord[]) {
      for (const name of this.#converted) {
        const stored = row[name] as Bound;
        row[name] = this.#conversion(name, stored)?.read(stored) ?? null;
      }
    }
    return rows as unknown[] as Row[];
  }

  #prepare(text: string): Prepared {
    // Values are not in the text, so calls that differ only in them share a statement.
    const known = this.#prepared.get(text);
    if (known) return known;
    // Finds upper-case keywords followed by one space and a name, in subqueries too. UPDATE is not
    // matched; writes without RETURNING do not report their tables.
    const tables = [...text.matchAll(/\b(?:FROM|JOIN|INTO) (\w+)/g)].map(([, table]) => table!);
    const prepared = { statement: this.#sql.prepare<Bound[], Record<string, Bound>>(text), tables };
    this.#prepared.set(text, prepared);
    return prepared;
  }
}
