export type JsonRecord = Record<string, unknown>;

/** A deep copy made through JSON text; members without a JSON value are dropped. */
export const clone = <T>(value: T): T => (value === undefined ? value : JSON.parse(JSON.stringify(value)));

export const isRecord = (value: unknown): value is JsonRecord =>
  value !== null && typeof value === 'object' && !Array.isArray(value);

/** JSON text in which the members of every record stand in the order of their names. */
export const stableText = (value: unknown): string =>
  JSON.stringify(value, (_name, part) =>
    isRecord(part) ? Object.fromEntries(Object.entries(part).sort(([a], [b]) => (a < b ? -1 : 1))) : part,
  );
