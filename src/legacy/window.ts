/** The only place that puts names on `window`, where harnesses, the console and the native side look for them. */

/** A name that nobody can replace. */
export function publishFixed(name: string, value: unknown): void {
  Object.defineProperty(globalThis, name, { value, enumerable: true, writable: false, configurable: false });
}

export function publish(names: Record<string, unknown>): void {
  Object.assign(globalThis, names);
}
