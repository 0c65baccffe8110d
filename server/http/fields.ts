/** The members of a request's body, each checked as it is read. */
import { isDay, isUuid } from '../../src/core/clock';
import { isRecord, type JsonRecord } from '../../src/core/json';
import { refuse } from './refusal';

/**
 * Parses a request's JSON and hands out its members with the type and range that the caller asks
 * for. Each reader passes a test to one private method, which returns the member or refuses the
 * request with its name. Nothing is checked until it is read, so a member that no handler reads
 * goes unnoticed.
 */
const DEEPEST = 100;

/**
 * It returns `never` because `refuse` throws, so it can stand where a value is expected, as in `ok
 * ? value : invalid(name)`.
 */
export function invalid(what: string): never {
  refuse('invalid_request', { message: `The request has no valid ${what}.` });
}

/** Depth would overflow the stack, and a member named `toString` makes a record fail wherever it is read as a text. */
const isPlain = (value: unknown, depth = 0): boolean =>
  typeof value !== 'object' ||
  value === null ||
  (depth < DEEPEST &&
    !Object.hasOwn(value, 'toString') &&
    Object.values(value).every(part => isPlain(part, depth + 1)));

export function parseBody(text: string): Fields {
  let body: unknown;
  try {
    // An empty body counts as a record without members, so calls that need no body pass.
    body = text ? JSON.parse(text) : {};
  } catch {
    invalid('body');
  }
  return isRecord(body) && isPlain(body) ? new Fields(body) : invalid('body');
}

export class Fields {
  readonly #members: JsonRecord;

  constructor(members: JsonRecord) {
    this.#members = members;
  }

  /** Present, and not null. */
  has(name: string): boolean {
    // Missing and null are treated alike, here and in the optional readers built on it.
    return (this.#members[name] ?? null) !== null;
  }

  #read<T>(name: string, fits: (value: unknown) => boolean): T {
    // The value comes back as it was sent, neither trimmed nor converted.
    return fits(this.#members[name]) ? (this.#members[name] as T) : invalid(name);
  }

  /** Not blank. */
  text(name: string, longest = 200): string {
    // Surrounding spaces count towards the length and stay in the result, so callers trim where it
    // matters.
    return this.#read(name, value => typeof value === 'string' && value.trim() !== '' && value.length <= longest);
  }

  /** Null when it is missing or blank. */
  optionalText(name: string, longest = 200): string | null {
    // Only a missing or null member skips the check: a number is refused, not read as null.
    if (!this.has(name)) return null;
    const text = this.#read<string>(name, value => typeof value === 'string' && value.length <= longest);
    return text.trim() ? text : null;
  }

  matching(name: string, form: RegExp): string {
    // The pattern must not have the `g` flag, with which `test` remembers its place and could fail
    // on the next equal text.
    return this.#read(name, value => typeof value === 'string' && form.test(value));
  }

  texts(name: string): string[] {
    return this.#read(name, value => Array.isArray(value) && value.every(part => typeof part === 'string'));
  }

  uuid(name: string): string {
    return this.#read(name, isUuid);
  }

  optionalUuid(name: string): string | null {
    return this.has(name) ? this.uuid(name) : null;
  }

  uuids(name: string): string[] {
    return this.#read(name, value => Array.isArray(value) && value.every(isUuid));
  }

  count(name: string): number {
    // 0 passes, while -1, 1.5 and the text `3` are refused.
    return this.#read(name, value => Number.isSafeInteger(value) && Number(value) >= 0);
  }

  /** 0 when it is missing: the sender knows of no record. */
  revision(name = 'expectedRevision'): number {
    return this.has(name) ? this.count(name) : 0;
  }

  /** False when it is missing. */
  flag(name: string): boolean {
    return this.has(name) && this.#read(name, value => typeof value === 'boolean');
  }

  confirmation(name: string): void {
    // False is refused just like a missing member.
    this.#read(name, value => value === true);
  }

  time(name: string): string {
    const text = this.text(name, 40);
    // The text is returned as sent, so two spellings of one moment stay different.
    return Number.isNaN(Date.parse(text)) ? invalid(name) : text;
  }

  date(name: string): string {
    return this.#read(name, value => typeof value === 'string' && isDay(value));
  }

  oneOf<const T extends string>(name: string, known: readonly T[]): T {
    return this.#read(name, value => known.includes(value as T));
  }

  record(name: string): JsonRecord {
    return this.#read(name, isRecord);
  }

  records(name: string): JsonRecord[] {
    // Each part is known to be a record and no more; `checkedKeys` wraps each in its own `Fields`
    // to check inside.
    return this.#read(name, value => Array.isArray(value) && value.every(isRecord));
  }
}
