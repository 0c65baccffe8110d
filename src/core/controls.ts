/**
 * Controls are wired once, for the life of the page, by a data attribute or an id; a redraw needs no new binding.
 * The innermost control with a handler answers, alone.
 */
export type ControlHandler<Kind extends Event = Event> = (value: string, control: HTMLElement, event: Kind) => void;

interface ControlEvents {
  click: MouseEvent;
  input: Event;
  change: Event;
  submit: SubmitEvent;
  keydown: KeyboardEvent;
  paste: ClipboardEvent;
  pointerdown: PointerEvent;
  toggle: Event;
  contextmenu: MouseEvent;
  dragstart: DragEvent;
  dragover: DragEvent;
  dragend: DragEvent;
  drop: DragEvent;
}
type ControlEvent = keyof ControlEvents;

const handlers: Record<ControlEvent, Map<string, ControlHandler<never>>> = {
  click: new Map(),
  input: new Map(),
  change: new Map(),
  submit: new Map(),
  keydown: new Map(),
  paste: new Map(),
  pointerdown: new Map(),
  toggle: new Map(),
  contextmenu: new Map(),
  dragstart: new Map(),
  dragover: new Map(),
  dragend: new Map(),
  drop: new Map(),
};

/** `control` is a data attribute (`data-v25-key`) or an id (`#finish-setup`). */
const on =
  <Kind extends ControlEvent>(kind: Kind) =>
  (control: string, handler: ControlHandler<ControlEvents[Kind]>) => {
    if (handlers[kind].has(control)) throw new Error(`${control} already has a handler for ${kind}.`);
    handlers[kind].set(control, handler);
  };

export const onClick = on('click');
export const onInput = on('input');
export const onChange = on('change');
/** A form with a handler is never sent by the browser. */
export const onSubmit = on('submit');
export const onKeyDown = on('keydown');
export const onPaste = on('paste');
export const onPointerDown = on('pointerdown');
/** A `details` element has opened or closed. */
export const onToggle = on('toggle');
export const onContextMenu = on('contextmenu');
export const onDragStart = on('dragstart');
export const onDragOver = on('dragover');
export const onDragEnd = on('dragend');
export const onDrop = on('drop');

export interface PointerFollower {
  move?(event: PointerEvent): void;
  /** `released` is false when the system took the pointer away, as it does for a scroll. */
  end(event: PointerEvent, released: boolean): void;
}

/** Follows the pointer that has just gone down, until it is lifted or cancelled. */
export function followPointer(down: PointerEvent, follower: PointerFollower): void {
  const following = new AbortController();
  const hear = (event: PointerEvent) => {
    if (event.pointerId !== down.pointerId) return;
    try {
      if (event.type === 'pointermove') return follower.move?.(event);
      following.abort();
      follower.end(event, event.type === 'pointerup');
    } catch (error) {
      reportProblem(error);
    }
  };
  for (const kind of ['pointermove', 'pointerup', 'pointercancel'] as const) {
    document.addEventListener(kind, hear, { signal: following.signal });
  }
}

/** What must see a click before the control it was meant for. A guard that answers true keeps the click. */
type ClickGuard = (event: MouseEvent, target: Element) => boolean;
const pass: ClickGuard = () => false;
export const clickGuards = {
  lifted: pass,
  secondTap: pass,
  leaveMatch: pass,
};

type Found = [handler: ControlHandler<never>, control: HTMLElement, value: string, key: string];

function handlerFor(kind: ControlEvent, target: Element): Found | null {
  for (let element: Element | null = target; element; element = element.parentElement) {
    const keys = [...element.getAttributeNames(), `#${element.id}`].filter(key => handlers[kind].has(key));
    if (keys.length > 1) throw new Error(`One control, two handlers for ${kind}: ${keys.join(', ')}`);
    const key = keys[0];
    if (key) return [handlers[kind].get(key)!, element as HTMLElement, element.getAttribute(key) ?? '', key];
  }
  return null;
}

/** What the browser answers by itself. */
const NATIVE = 'a[href], button, input, select, textarea, label, summary';

/** All that tells a control from others of its kind: not its place in an order, which a tap on another one changes. */
export const marksOf = (control: Element): string =>
  control
    .getAttributeNames()
    .filter(name => /^(data-(?!order$)|id$|name$|type$)/.test(name))
    .map(name => `${name}=${control.getAttribute(name)}`)
    .join();

export interface Control {
  control: Element;
  /** What it does, and to what. */
  kind: string;
  value: string;
}

/** The control that a click on this element would reach. */
export function controlAt(target: Element): Control | null {
  const found = handlerFor('click', target);
  const native = target.closest(NATIVE);
  if (found && !(native && native !== found[1] && found[1].contains(native))) {
    const [, control, value, kind] = found;
    return { control, kind, value };
  }
  // A label is tapped for its field.
  const control = native instanceof HTMLLabelElement ? (native.control ?? native) : native;
  return control && { control, kind: control.localName, value: marksOf(control) };
}

let reportProblem = (error: unknown): void => {
  throw error;
};
/** Where the error of a control's handler goes. */
export const onProblem = (report: (error: unknown) => void) => {
  reportProblem = report;
};

function answer(kind: ControlEvent, event: Event): void {
  const found = event.target instanceof Element && handlerFor(kind, event.target);
  if (!found) return;
  const [handler, control, value] = found;
  if (kind === 'submit') event.preventDefault();
  if (control.matches(':disabled, [aria-disabled="true"]')) return;
  try {
    handler(value, control, event as never);
  } catch (error) {
    reportProblem(error);
  }
}

function guard(event: MouseEvent): void {
  const target = event.target;
  if (!(target instanceof Element)) return;
  try {
    if (!Object.values(clickGuards).some(keeps => keeps(event, target))) return;
  } catch (error) {
    reportProblem(error);
  }
  event.preventDefault();
  event.stopImmediatePropagation();
}

export function startControls(): void {
  document.addEventListener('click', guard, true);
  for (const kind of Object.keys(handlers) as ControlEvent[]) {
    // A toggle does not bubble, so it is heard on its way down.
    document.addEventListener(kind, event => answer(kind, event), kind === 'toggle');
  }
}
