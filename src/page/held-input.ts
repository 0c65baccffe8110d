/**
 * Keeps a person's taps, keys and Back from a page that may be about to change. They are answered afterwards, in their
 * order and as long as each finds what it was meant for. When the page starts anew instead, none of them is.
 */
import { controlAt } from '../core/controls';
import { remembered } from '../core/memory';
import { layerOpen } from './focus';
import { click, staysOn } from './pad-keys';
import { meanings } from './second-tap';

interface Deed {
  /** The turn that was on screen. */
  turn: string;
  /** The finger that taps, while it is down. */
  finger?: number;
  /** Where it came down: the page may be drawn anew before it lifts. */
  box?: DOMRect;
  /** False when what it was meant for has gone. */
  answer(): unknown;
}

const held = remembered(() => ({
  /** How many have not let go of the page yet. */
  by: 0,
  /** Until the last of them has, and every finger is lifted. */
  keeps: false,
  deeds: [] as Deed[],
  /** Those that came down meanwhile, until their clicks have come, too. */
  fingers: new Set<number>(),
  lastLifted: -1,
  /** While all of it is dropped: keeps on for as long as somebody goes on typing. */
  dropOn: undefined as (() => void) | undefined,
}));

/** Who has begun to type a score goes on with it by then. */
const TYPED_ON = 1500;

/** The browser itself answers these: what is typed or chosen shows at once, and the page hears of it afterwards. */
const FIELDS = 'textarea, select, input:not([type="checkbox"], [type="radio"], [type="file"])';
const isField = (element: EventTarget | null) => element instanceof Element && element.matches(FIELDS);

function turnNow(): string {
  try {
    return meanings.turn();
  } catch {
    // A page that has a question before it starts holds no document yet.
    return '';
  }
}

/** The control at an element, with what a tap on it means now. */
function targetAt(element: EventTarget | null) {
  const found = element instanceof Element && controlAt(element);
  if (!found || found.control.closest('[inert]')) return null;
  return { ...found, meaning: [found.kind, found.value, meanings.screen(), layerOpen()].join() };
}

function noteTap(event: PointerEvent, finger?: number): void {
  const target = targetAt(event.target);
  if (!target) return;
  const { clientX, clientY, timeStamp } = event;
  const answer = (): unknown => {
    // A draw may have put another element in its place.
    const { control } = target;
    const now = targetAt(control.isConnected ? control : document.elementFromPoint(clientX, clientY));
    if (now?.meaning !== target.meaning) return false;
    // Keys and other helps click without a place.
    if (finger === undefined) (now.control as HTMLElement).click();
    else click(now.control, event, timeStamp);
  };
  held.deeds.push({ turn: turnNow(), finger, box: target.control.getBoundingClientRect(), answer });
}

function noteLift(event: PointerEvent): void {
  const place = held.deeds.findIndex(({ finger }) => finger === event.pointerId);
  const deed = held.deeds[place];
  if (!deed) return;
  delete deed.finger;
  const isTap = event.type === 'pointerup' && staysOn(deed.box!, event);
  if (!isTap) held.deeds.splice(place, 1);
}

const note = (deed: () => unknown) => void held.deeds.push({ turn: turnNow(), answer: () => void deed() });
const noteEntry = ({ type, target }: Event) => note(() => target!.dispatchEvent(new Event(type, { bubbles: true })));

const NOTES = {
  pointerdown: (event: PointerEvent) => noteTap(event, event.pointerId),
  pointerup: noteLift,
  pointercancel: noteLift,
  // A finger's tap has been noted; keys and other helps only click.
  click: (event: PointerEvent) => !event.detail && noteTap(event),
  keydown: (event: KeyboardEvent) => note(() => event.target!.dispatchEvent(new KeyboardEvent('keydown', event))),
  input: noteEntry,
  change: noteEntry,
  popstate: ({ state }: PopStateEvent) => note(() => window.dispatchEvent(new PopStateEvent('popstate', { state }))),
};
type Kind = keyof typeof NOTES;

/** A page that does not answer for longer looks like it. */
function keep(keeps: boolean): void {
  held.keeps = keeps;
  document.documentElement.toggleAttribute('data-waits', keeps);
}

/** Whether an event belongs to what is kept from the page. A finger that was down before goes on as it began. */
function isKept(event: Event): boolean {
  const { type, target, detail, pointerId = held.lastLifted } = event as PointerEvent;
  // A person's tick waits as a tap; this one is a script's, which nobody keeps.
  if (/input|change/.test(type) && !isField(target)) return false;
  if (!type.startsWith('pointer') && !(type === 'click' && detail)) return held.keeps;
  if (type === 'click') return held.fingers.delete(pointerId);
  if (type === 'pointerup') held.lastLifted = pointerId;
  if (type !== 'pointerdown') return held.fingers.has(pointerId);
  if (held.keeps) held.fingers.add(pointerId);
  else held.fingers.delete(pointerId);
  return held.keeps;
}

/** Whether the browser may go on with an event that the page does not hear yet. */
function isNative({ type, target, key }: Partial<KeyboardEvent>): boolean {
  // Enter in a field would send its form; on a button it clicks, and that click is kept in its turn.
  if (type === 'keydown') return !(isField(target!) && key === 'Enter');
  return isField(targetAt(target!)?.control ?? null);
}

function hear(event: Event, native = isNative(event)): void {
  if (!event.isTrusted || !isKept(event)) return;
  event.stopImmediatePropagation();
  if (!native) event.preventDefault();
  if (!held.keeps || (native && event.type.startsWith('pointer'))) return;
  (NOTES[event.type as Kind] as (event: Event) => void)(event);
  held.dropOn?.();
  letGo();
}

const listen = (event: Event) => hear(event);

function letGo(): void {
  if (held.by || held.deeds.some(({ finger }) => finger !== undefined)) return;
  keep(false);
  const deeds = held.deeds.splice(0);
  // What is done here may well end a turn, and go on with the next; but another copy of the page may have played on.
  const turn = turnNow();
  if (deeds.some(deed => deed.turn !== turn)) dropTyped();
  else deeds.every(({ answer }) => answer() !== false);
}

/** The end of a score, typed on without its beginning, would be one, too. */
function dropTyped(): void {
  const release = holdInput();
  let timer: ReturnType<typeof setTimeout>;
  held.dropOn = () => {
    clearTimeout(timer);
    timer = setTimeout(() => {
      held.dropOn = undefined;
      release('drop');
    }, TYPED_ON);
  };
  held.dropOn();
}

/** The native side's Back key waits like the others, and counts as handled. */
export function holdsBack(answer: () => void): boolean {
  if (held.keeps) note(answer);
  return held.keeps;
}

/** `begun` is what a finger has just done. Answers what lets go of the page; what has come meanwhile may be dropped. */
export function holdInput(begun?: Event): (drop?: 'drop') => void {
  // The first listener of all hears everything first, and hears the clicks that come late.
  for (const kind of Object.keys(NOTES)) window.addEventListener(kind, listen, true);
  held.by += 1;
  keep(true);
  // A field that somebody comes back to may be drawn anew first.
  if (begun) hear(begun, false);
  return drop => {
    if (drop) held.deeds.length = 0;
    held.by -= 1;
    letGo();
  };
}
