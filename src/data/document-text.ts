/**
 * The very text of `JSON.stringify`, written record by record and a night match by match. That takes a fraction of the
 * time: the browser need not move an ever longer text while it writes, and a record that it cannot write by its quick
 * way slows no other.
 */
import { isRecord, type JsonRecord } from '../core/json';

/**
 * A document's text in order. Every record of a long list begins a piece of its own, so that a change of one leaves the
 * others as they were. Pieces are themselves in parts, since joining them takes time.
 */
export type Pieces = readonly (readonly string[])[];

/** The pieces of each record as they were last written, for a change that is known to concern one record alone. */
export interface WrittenRecords {
  readonly pieces: WeakMap<object, Pieces>;
  /** All others stand as they were; null when any may have changed. */
  changed: object | null;
}
export const noneWritten = (): WrittenRecords => ({ pieces: new WeakMap(), changed: null });

const isPlain = (value: unknown): value is JsonRecord =>
  isRecord(value) && Object.getPrototypeOf(value) === Object.prototype && !('toJSON' in value);

const matchesOf = ({ matches }: JsonRecord): unknown[] => (Array.isArray(matches) ? matches : []);

class Writer {
  readonly pieces: string[][] = [[]];
  readonly written: WrittenRecords;
  #open = this.pieces[0]!;

  constructor(written: WrittenRecords) {
    this.written = written;
  }

  begin(): void {
    this.#open = [];
    this.pieces.push(this.#open);
  }

  add(...parts: string[]): void {
    this.#open.push(...parts);
  }

  /** Writes a record, or takes it as it was written last. */
  record(record: object, write: () => void): void {
    const { pieces, changed } = this.written;
    const isSame = changed && record !== changed && !matchesOf(record as JsonRecord).includes(changed);
    const known = isSame && pieces.get(record);
    if (known) {
      const [first = [], ...rest] = known;
      this.add(...first);
      // Nothing is ever added to these: whatever follows a record begins a piece.
      this.pieces.push(...(rest as string[][]));
      return;
    }
    const [piece, part] = [this.pieces.length - 1, this.#open.length];
    write();
    pieces.set(record, [this.pieces[piece]!.slice(part), ...this.pieces.slice(piece + 1)]);
  }
}

function writeList(list: readonly unknown[], text: Writer): void {
  text.add('[');
  for (let place = 0; place < list.length; place += 1) {
    const record = list[place];
    text.begin();
    if (place) text.add(',');
    if (!isPlain(record)) text.add(JSON.stringify(record) ?? 'null');
    else if (matchesOf(record).length > 1)
      text.record(record, () => writeMembers(record, text, name => name === 'matches'));
    else text.record(record, () => text.add(JSON.stringify(record)));
  }
  text.begin();
  text.add(']');
}

function writeMembers(record: JsonRecord, text: Writer, isLong: (name: string) => boolean): void {
  let before = '{';
  for (const name of Object.keys(record)) {
    const label = `${before}${JSON.stringify(name)}:`;
    const value = record[name];
    if (Array.isArray(value) && isLong(name)) {
      text.add(label);
      writeList(value, text);
    } else {
      const member = JSON.stringify(value);
      if (member === undefined) continue;
      text.add(label, member);
    }
    before = ',';
  }
  text.add(before === '{' ? '{}' : '}');
}

export function piecesOf(document: unknown, written = noneWritten()): Pieces {
  if (!isPlain(document)) return [[JSON.stringify(document)]];
  const text = new Writer(written);
  writeMembers(document, text, () => true);
  return text.pieces;
}

export const textOf = (pieces: Pieces): string => pieces.map(parts => parts.join('')).join('');

export const lengthOf = (pieces: Pieces): number =>
  pieces.reduce((sum, parts) => parts.reduce((length, part) => length + part.length, sum), 0);

export const documentText = (document: unknown): string => textOf(piecesOf(document));

/** Whether these are the pieces of this text, which is not put together for the answer. */
export function isTextOf(pieces: Pieces, text: string): boolean {
  let end = 0;
  for (const part of pieces.flat()) {
    if (text.slice(end, end + part.length) !== part) return false;
    end += part.length;
  }
  return end === text.length;
}
