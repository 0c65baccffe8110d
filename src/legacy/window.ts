/** The only place that puts names on `window`, where harnesses, the console and the native side look for them. */

/** A name that nobody can replace. */
export function publishFixed(name: string, value: unknown): void {
  Object.defineProperty(globalThis, name, { value, enumerable: true, writable: false, configurable: false });
}

/** Adds members to a record that another room may have begun. */
export function publishMembers(name: string, members: object): void {
  const begun: object | undefined = Reflect.get(globalThis, name);
  if (begun && !Object.isFrozen(begun)) Object.assign(begun, members);
  else publish({ [name]: begun ? Object.freeze({ ...begun, ...members }) : members });
}

export function publish(names: Record<string, unknown>): void {
  Object.assign(globalThis, names);
}
