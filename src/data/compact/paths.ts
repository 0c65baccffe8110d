/** A way from the root of a document to one of its values. */
export type Path = readonly (string | number)[];

const MOST_STEPS = 100;
/** Limits of every compact form, in characters of JSON text and in references. */
export const LARGEST_TEXT = 32 * 1024 * 1024;
export const MOST_REFS = 100_000;

export const wholeNumber = (value: unknown): value is number => Number.isInteger(value) && (value as number) >= 0;

export interface Place {
  parent: Record<string | number, unknown>;
  step: string | number;
  value: unknown;
}

/** Follows a path that came out of stored text: only own members, only steps that are there. */
export function follow(root: unknown, path: unknown): Place {
  if (!Array.isArray(path) || path.length > MOST_STEPS) throw new Error('Invalid recovery path');
  let place: Place = { parent: { '': root }, step: '', value: root };
  for (const step of path) {
    const parent = place.value;
    const known = typeof step === 'string' || wholeNumber(step);
    if (!known || parent === null || typeof parent !== 'object' || !Object.hasOwn(parent, step)) {
      throw new Error('Invalid recovery reference');
    }
    place = { parent: parent as Place['parent'], step, value: (parent as Place['parent'])[step] };
  }
  return place;
}

/** An address for a path, to find the same one again. */
export const pathKey = (path: Path) => JSON.stringify(path);
