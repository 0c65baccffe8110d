/** What the rooms remember outside the document. The built-in checks set all of it aside, and start from nothing. */

/** Clears something, and answers what puts it back. */
export type AsideStep = () => () => void;

const asideSteps: AsideStep[] = [];

/** For what a room keeps in variables or in a collection. */
export const onSetAside = (step: AsideStep): void => void asideSteps.push(step);

function fill(record: object, members: object): void {
  for (const name of Object.keys(record)) if (!(name in members)) Reflect.deleteProperty(record, name);
  Object.assign(record, members);
}

/** Gives a record other members, in place, and answers what gives it its own again. */
export function swapMembers(record: object, members: object = record): () => void {
  const own = { ...record };
  fill(record, members);
  return () => fill(record, own);
}

/** A draft, an open panel: one record, filled in place. */
export function remembered<Memory extends object>(fresh: () => Memory): Memory {
  const memory = fresh();
  onSetAside(() => swapMembers(memory, fresh()));
  return memory;
}

/** Gives a record a member that is made when it is first read, unless it has been set by then. */
export function onFirstRead<Memory, Name extends keyof Memory>(
  memory: Memory,
  name: Name,
  make: () => Memory[Name],
): void {
  const set = (value: Memory[Name]) => Object.defineProperty(memory, name, { value, writable: true });
  Object.defineProperty(memory, name, { get: () => set(make())[name], set });
}

export function rememberedMap<Key, Value>(): Map<Key, Value> {
  const map = new Map<Key, Value>();
  onSetAside(() => {
    const own = [...map];
    map.clear();
    return () => {
      map.clear();
      for (const [key, value] of own) map.set(key, value);
    };
  });
  return map;
}

export function rememberedList<Item>(): Item[] {
  const list: Item[] = [];
  onSetAside(() => {
    const own = list.splice(0);
    return () => void list.splice(0, list.length, ...own);
  });
  return list;
}

/** Takes the steps in order, and answers what undoes them, the last first. When one fails, none is left standing. */
export function setAside(steps: readonly AsideStep[] = asideSteps): () => void {
  const undoings: (() => void)[] = [];
  const putBack = () => {
    for (const undo of undoings.splice(0).reverse()) undo();
  };
  try {
    for (const step of steps) undoings.push(step());
  } catch (error) {
    putBack();
    throw error;
  }
  return putBack;
}
