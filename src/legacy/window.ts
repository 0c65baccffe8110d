/** The only place that puts names on `window`, where harnesses, the console and the native side look for them. */
import { isRecord } from '../core/json';
import { Markup } from '../core/markup';

type Operation = (...args: never[]) => unknown;
const textForms = new WeakMap<Operation, Operation>();

/** The same form for the same operation, wherever it is published. */
function textForm(operation: Operation): Operation {
  const form: Operation =
    textForms.get(operation) ??
    ((...args) => {
      const answer = operation(...args);
      return answer instanceof Markup ? String(answer) : answer;
    });
  textForms.set(operation, Object.defineProperty(form, 'name', { value: operation.name }));
  return form;
}

/** A record whose operations, and those of the records in it, answer with text where they draw markup. */
export const answeringText = (record: object): Record<string, unknown> =>
  Object.fromEntries(
    Object.entries(record).map(([name, member]) => [
      name,
      typeof member === 'function' ? textForm(member) : isRecord(member) ? answeringText(member) : member,
    ]),
  );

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

/** A name whose value is made when somebody first looks at it. It can be replaced like any other. */
export function publishLater(target: object, name: string, make: () => unknown): void {
  const settle = (value: unknown) =>
    void Object.defineProperty(target, name, { value, enumerable: true, writable: true, configurable: true });
  Object.defineProperty(target, name, {
    get() {
      const value = make();
      settle(value);
      return value;
    },
    set: settle,
    enumerable: true,
    configurable: true,
  });
}

export function publish(names: Record<string, unknown>): void {
  Object.assign(globalThis, names);
}
