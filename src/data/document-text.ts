/**
 * The very text of `JSON.stringify`, written record by record and a night match by match. That takes a fraction of the
 * time: the browser need not move an ever longer text while it writes, and a record that it cannot write by its quick
 * way slows no other.
 */
import { isRecord, type JsonRecord } from '../core/json';

const isPlain = (value: unknown): value is JsonRecord =>
  isRecord(value) && Object.getPrototypeOf(value) === Object.prototype && !('toJSON' in value);

const holdsMatches = ({ matches }: JsonRecord) => Array.isArray(matches) && matches.length > 1;

function writeList(list: readonly unknown[], parts: string[]): void {
  parts.push('[');
  for (let place = 0; place < list.length; place += 1) {
    const record = list[place];
    if (place) parts.push(',');
    if (isPlain(record) && holdsMatches(record)) writeMembers(record, parts, name => name === 'matches');
    else parts.push(JSON.stringify(record) ?? 'null');
  }
  parts.push(']');
}

function writeMembers(record: JsonRecord, parts: string[], isLong: (name: string) => boolean): void {
  let before = '{';
  for (const name of Object.keys(record)) {
    const label = `${before}${JSON.stringify(name)}:`;
    const value = record[name];
    if (Array.isArray(value) && isLong(name)) {
      parts.push(label);
      writeList(value, parts);
    } else {
      const text = JSON.stringify(value);
      if (text === undefined) continue;
      parts.push(label, text);
    }
    before = ',';
  }
  parts.push(before === '{' ? '{}' : '}');
}

function partsOf(document: JsonRecord): string[] {
  const parts: string[] = [];
  writeMembers(document, parts, () => true);
  return parts;
}

export const documentText = (document: unknown): string =>
  isPlain(document) ? partsOf(document).join('') : JSON.stringify(document);

/** Whether this is the document's text, which is not put together for the answer. */
export function isTextOf(document: object, text: string): boolean {
  let end = 0;
  for (const part of partsOf(document as JsonRecord)) {
    if (text.slice(end, end + part.length) !== part) return false;
    end += part.length;
  }
  return end === text.length;
}
