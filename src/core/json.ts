export type JsonRecord = Record<string, unknown>;

/** A record as mere fields, for whoever goes through them by name. */
export const fieldsOf = (record: object) => record as JsonRecord;

/** The fields of a record whose values nobody has checked. */
export type Unchecked<Known> = { readonly [Name in keyof Known]?: unknown };

/** A deep copy made through JSON text; members without a JSON value are dropped. */
export const clone = <T>(value: T): T => (value === undefined ? value : JSON.parse(JSON.stringify(value)));

export const isRecord = (value: unknown): value is JsonRecord =>
  value !== null && typeof value === 'object' && !Array.isArray(value);

/** JSON text in which the members of every record stand in the order of their names. */
export const stableText = (value: unknown): string =>
  JSON.stringify(value, (_name, part) =>
    isRecord(part) ? Object.fromEntries(Object.entries(part).sort(([a], [b]) => (a < b ? -1 : 1))) : part,
  );

/** The value when it is a list, else an empty one. */
export const listOf = <T = unknown>(value: unknown): T[] => (Array.isArray(value) ? value : []);

export const isRecordList = (list: unknown): list is JsonRecord[] => Array.isArray(list) && list.every(isRecord);

/** The records among the elements of what should be a list. */
export const recordsIn = <T extends object = JsonRecord>(value: unknown): T[] => listOf(value).filter(isRecord) as T[];

/** The value when it is one of those known, else the other one. */
export const oneOf = <T>(value: unknown, known: readonly T[], otherwise: T): T =>
  known.includes(value as T) ? (value as T) : otherwise;

/**
 * The value with every id among `names` given its other form, as a text or as a name in a tally: a record of which all names
 * are ids. A field may be called as somebody's id is.
 */
export function renamed<T>(value: T, names: ReadonlyMap<string, string>): T {
  if (typeof value === 'string') return (names.get(value) ?? value) as T;
  if (Array.isArray(value)) return value.map(part => renamed(part, names)) as T;
  if (!isRecord(value)) return value;
  const isTally = Object.keys(value).every(name => names.has(name));
  return Object.fromEntries(
    Object.entries(value).map(([name, part]) => [isTally ? names.get(name) : name, renamed(part, names)]),
  ) as T;
}
