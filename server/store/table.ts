/** One table as rows of records. Names in the SQL come from the schema and the code; values are always bound. */
import type { Database, Statement } from 'better-sqlite3';
import { nowISO, uuid } from '../../src/core/clock';
import type { JsonRecord } from '../../src/core/json';

type Bound = string | number | null;

const CONVERSIONS: Record<string, { store(value: unknown): Bound; read(stored: Bound): unknown }> = {
  JSON_TEXT: { store: value => JSON.stringify(value), read: stored => JSON.parse(String(stored)) },
  BOOLEAN: { store: Number, read: Boolean },
};

export class Table<Row extends { id: string }> {
  readonly #sql: Database;
  readonly #name: string;
  readonly #types: Map<string, string>;
  readonly #statements = new Map<string, Statement<Bound[], Record<string, Bound>>>();

  constructor(sql: Database, name: string) {
    const columns = sql.pragma(`table_info(${name})`) as { name: string; type: string }[];
    this.#sql = sql;
    this.#name = name;
    this.#types = new Map(columns.map(column => [column.name, column.type]));
  }

  find(where: Partial<Row>): Row | undefined {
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

  /** The id and the times are filled in; what else is left out has the schema's default. */
  insert(given: Partial<Row>): Row {
    const times = ['createdAt', 'updatedAt'].filter(name => this.#types.has(name)).map(name => [name, nowISO()]);
    const row = { id: uuid(), ...Object.fromEntries(times), ...given };
    const names = this.#names(row);
    const text = `INSERT INTO ${this.#name} (${names}) VALUES (${names.map(() => '?')}) RETURNING *`;
    return this.#rows(text, this.#values(row))[0]!;
  }

  /** Changes the row at hand too. */
  update(row: Row, changes: Partial<Row>): Row {
    const columns = this.#names(changes).map(name => `${name} = ?`);
    this.#statement(`UPDATE ${this.#name} SET ${columns} WHERE id = ?`).run(...this.#values(changes), row.id);
    return Object.assign(row, changes);
  }

  remove(where: Partial<Row>): void {
    this.#statement(`DELETE FROM ${this.#name} WHERE ${this.#condition(where)}`).run(...this.#values(where));
  }

  #names(part: object): string[] {
    const names = Object.keys(part);
    if (names.some(name => !this.#types.has(name))) throw new Error(`Unknown column of ${this.#name}`);
    return names;
  }

  #condition(where: object): string {
    return ['TRUE', ...this.#names(where).map(name => `${name} IS ?`)].join(' AND ');
  }

  #conversion(name: string, value: unknown) {
    return value === null || value === undefined ? undefined : CONVERSIONS[this.#types.get(name)!];
  }

  #values(part: object): Bound[] {
    return Object.entries(part).map(([name, value]) => this.#conversion(name, value)?.store(value) ?? value ?? null);
  }

  #rows(text: string, values: Bound[]): Row[] {
    const read = (stored: Record<string, Bound>) => {
      const row: JsonRecord = {};
      for (const [name, value] of Object.entries(stored))
        row[name] = this.#conversion(name, value)?.read(value) ?? value;
      return row as Row;
    };
    return this.#statement(text)
      .all(...values)
      .map(read);
  }

  #statement(text: string) {
    if (!this.#statements.has(text))
      this.#statements.set(text, this.#sql.prepare<Bound[], Record<string, Bound>>(text));
    return this.#statements.get(text)!;
  }
}
