import { isRecord } from '../core/json';

function listParts(list: readonly unknown[]): string[] {
  const records = Array.from(list).flatMap(record => [',', JSON.stringify(record) ?? 'null']);
  return ['[', ...records.slice(1), ']'];
}

/**
 * The very text of `JSON.stringify`, written record by record and joined once. For ten seasons that takes a third of
 * the time, since the browser need not move an ever longer text while it writes.
 */
export function documentText(document: unknown): string {
  if (!isRecord(document) || Object.getPrototypeOf(document) !== Object.prototype || 'toJSON' in document) {
    return JSON.stringify(document);
  }
  const members = Object.entries(document).flatMap(([name, value]) => {
    const parts = Array.isArray(value) ? listParts(value) : [JSON.stringify(value)];
    return parts[0] === undefined ? [] : [',', JSON.stringify(name), ':', ...parts];
  });
  return ['{', ...members.slice(1), '}'].join('');
}
