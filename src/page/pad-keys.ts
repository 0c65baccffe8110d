/**
 * The keys of a scorer answer each finger for itself. The browser clicks only for a single finger that lifts where it
 * came down: of two quick thumbs, or of one that slides a little, nothing would be entered.
 */
import { clickGuards } from '../core/controls';
import { remembered } from '../core/memory';
import { meanings, type Spot, spotAt } from './second-tap';

type Answer = 'touch' | 'lift';
const answers = new Map<string, Answer>();

/** Digits and darts answer when a finger comes down; what ends a turn, or takes something back, when it lifts. */
export function padKeys(answer: Answer, ...controls: string[]): void {
  for (const control of controls) answers.set(control, answer);
}

interface Press {
  down: PointerEvent;
  /** The control that it came down on: the browser may have chosen one beside it. */
  box: DOMRect | undefined;
  /** A point of that control, or of the bare page, and what lay there. */
  x: number;
  y: number;
  under: string;
  answer: Answer | undefined;
  answered: boolean;
  byMouse: boolean;
}

/** The fingers that came down last, by their pointers: the click of one may follow the next one's touch. */
const presses = remembered(() => ({ fingers: new Map<number, Press>(), last: null as Press | null }));
const KEPT = 10;

const spotUnder = ({ x, y }: Pick<Press, 'x' | 'y'>): Spot | null => {
  const element = document.elementFromPoint(x, y);
  return element && spotAt(element);
};

/** Names the control at a place and all that it stands for now. */
function nameUnder(place: Pick<Press, 'x' | 'y'>): string {
  const spot = spotUnder(place);
  return spot ? [spot.kind, spot.meaning, meanings.turn()].join() : '';
}

/** The nearest point of a box that lies so far inside of it. */
function pointIn({ left, right, top, bottom }: DOMRect, x: number, y: number, edge: number) {
  return {
    x: Math.min(Math.max(x, left + edge), right - edge),
    y: Math.min(Math.max(y, top + edge), bottom - edge),
  };
}

/** A point at which the control is met: well inside of it, unless a bar covers it there or its pad has scrolled on. */
function pointOf(control: Element, box: DOMRect, x: number, y: number) {
  const points = [Math.min(box.width, box.height) / 3, 1].map(edge => pointIn(box, x, y, edge));
  return points.find(point => spotUnder(point)?.control === control);
}

/** Less than this is no scrolling, only a pad that is rounded up. */
const ROUNDING = 8;

/** A finger on such a key may be about to scroll. */
function scrolls(key: Element): boolean {
  for (let element: Element | null = key; element; element = element.parentElement) {
    const { overflowX, overflowY, touchAction } = getComputedStyle(element);
    if (touchAction === 'none') return false;
    if (element.scrollHeight > element.clientHeight + ROUNDING && /auto|scroll/.test(overflowY)) return true;
    if (element.scrollWidth > element.clientWidth + ROUNDING && /auto|scroll/.test(overflowX)) return true;
  }
  return false;
}

/** Clicks as the browser would, for the same guards and the same handler. */
export function click(control: Element, { clientX, clientY, pointerType }: PointerEvent, at: number): void {
  const like = { bubbles: true, cancelable: true, composed: true, detail: 1 };
  const event = new PointerEvent('click', { ...like, clientX, clientY, pointerType });
  // A busy page hears of a finger late; what counts is when it came.
  control.dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: at }));
}

/** Clicks the key that a finger came down on, once, if it is still there. */
function enter(press: Press, at: number): void {
  if (press.answered) return;
  press.answered = true;
  const spot = spotUnder(press);
  if (spot && nameUnder(press) === press.under) click(spot.control, press.down, at);
}

function comeDown(event: PointerEvent): void {
  if (!event.isTrusted || !(event.target instanceof Element)) return;
  const spot = spotAt(event.target);
  const answer = spot ? answers.get(spot.kind) : undefined;
  const { clientX: x, clientY: y } = event;
  const byMouse = event.pointerType === 'mouse';
  const box = spot?.control.getBoundingClientRect();
  const place = (spot && pointOf(spot.control, box!, x, y)) ?? { x, y };
  const press: Press = { down: event, box, ...place, under: nameUnder(place), answer, answered: false, byMouse };
  presses.last = press;
  // The Enter key is then for what has been typed. A screen reader focuses the key that it presses, and goes on from there.
  if (answer && document.activeElement !== spot!.control) (document.activeElement as HTMLElement | null)?.blur();
  if (byMouse) return;
  const { fingers } = presses;
  // Nobody scrolls with one thumb and types with the other: what the first one touched comes first.
  if (answer) for (const other of fingers.values()) if (other.answer === 'touch') enter(other, event.timeStamp);
  fingers.set(event.pointerId, press);
  if (fingers.size > KEPT) fingers.delete(fingers.keys().next().value!);
  if (answer === 'touch' && !scrolls(spot!.control)) enter(press, event.timeStamp);
}

/** How far a finger may slip off its key. */
const SLIP = 16;

export const staysOn = ({ left, right, top, bottom }: DOMRect, { clientX: x, clientY: y }: PointerEvent): boolean =>
  x >= left - SLIP && x <= right + SLIP && y >= top - SLIP && y <= bottom + SLIP;

function lift(event: PointerEvent): void {
  const press = presses.fingers.get(event.pointerId);
  if (!press?.answer || !press.box) return;
  if (staysOn(press.box, event)) enter(press, event.timeStamp);
  press.answered = true;
}

/** A finger that lifts never clicks what has only just appeared under it. */
clickGuards.lifted = event => {
  if (!event.isTrusted || !event.detail) return false;
  const { fingers, last } = presses;
  const { pointerId } = event as Partial<PointerEvent>;
  // Some browsers do not say whose click it is.
  const press = pointerId === undefined ? last : fingers.get(pointerId);
  fingers.delete(pointerId ?? 0);
  if (!press || press.byMouse) return false;
  return press.answer !== undefined || nameUnder(press) !== press.under;
};

export function watchFingers(): void {
  document.addEventListener('pointerdown', comeDown, true);
  document.addEventListener('pointerup', lift, true);
  document.addEventListener('pointercancel', ({ pointerId }) => presses.fingers.delete(pointerId), true);
  // Neither a key of a pad nor what has appeared in its place takes the focus.
  document.addEventListener(
    'mousedown',
    event => {
      const { last } = presses;
      if (last && (last.answer || nameUnder(last) !== last.under)) event.preventDefault();
    },
    true,
  );
}
