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
  x: number;
  y: number;
  /** What it came down on. */
  on: string;
  answer: Answer | undefined;
  answered: boolean;
  byMouse: boolean;
}

/** The fingers that came down last, by their pointers: the click of one may follow the next one's touch. */
const presses = remembered(() => ({ fingers: new Map<number, Press>(), last: null as Press | null }));
const KEPT = 10;

/** Names a control and all that it stands for now. */
const nameOf = (spot: Spot | null): string => (spot ? [spot.kind, spot.meaning, meanings.turn()].join() : '');

/** A finger on such a key may be about to scroll. */
function scrolls(key: Element): boolean {
  for (let element: Element | null = key; element; element = element.parentElement) {
    const { overflowX, overflowY, touchAction } = getComputedStyle(element);
    if (touchAction === 'none') return false;
    if (element.scrollHeight > element.clientHeight + 1 && /auto|scroll/.test(overflowY)) return true;
    if (element.scrollWidth > element.clientWidth + 1 && /auto|scroll/.test(overflowX)) return true;
  }
  return false;
}

/** Clicks as the browser would, for the same guards and the same handler. */
function click(control: Element, finger: PointerEvent): void {
  const { clientX, clientY, pointerId, pointerType, timeStamp } = finger;
  const like = { bubbles: true, cancelable: true, composed: true, detail: 1 };
  const event = new PointerEvent('click', { ...like, clientX, clientY, pointerId, pointerType });
  // A busy page hears of a finger late; what counts is when it came.
  control.dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: timeStamp }));
}

function comeDown(event: PointerEvent): void {
  if (!event.isTrusted || !(event.target instanceof Element)) return;
  const spot = spotAt(event.target);
  const answer = spot ? answers.get(spot.kind) : undefined;
  const byMouse = event.pointerType === 'mouse';
  const press: Press = { x: event.clientX, y: event.clientY, on: nameOf(spot), answer, answered: false, byMouse };
  presses.last = press;
  // The Enter key is then for what has been typed.
  if (answer) (document.activeElement as HTMLElement | null)?.blur();
  if (byMouse) return;
  const { fingers } = presses;
  fingers.set(event.pointerId, press);
  if (fingers.size > KEPT) fingers.delete(fingers.keys().next().value!);
  if (answer !== 'touch' || scrolls(spot!.control)) return;
  press.answered = true;
  click(spot!.control, event);
}

/** How far a finger may slip off its key. */
const SLIP = 16;

function lift(event: PointerEvent): void {
  const press = presses.fingers.get(event.pointerId);
  if (!press?.answer || press.answered) return;
  press.answered = true;
  const { clientX: x, clientY: y } = event;
  const near = Math.hypot(x - press.x, y - press.y) <= SLIP;
  const element = near ? document.elementFromPoint(press.x, press.y) : document.elementFromPoint(x, y);
  const spot = element && spotAt(element);
  if (spot && nameOf(spot) === press.on) click(spot.control, event);
}

/** A finger that lifts never clicks what has only just appeared under it. */
clickGuards.lifted = (event, target) => {
  if (!event.isTrusted || !event.detail) return false;
  const { fingers, last } = presses;
  const { pointerId } = event as Partial<PointerEvent>;
  // Some browsers do not say whose click it is.
  const press = pointerId === undefined ? last : fingers.get(pointerId);
  fingers.delete(pointerId ?? 0);
  if (!press || press.byMouse) return false;
  return press.answer !== undefined || nameOf(spotAt(target)) !== press.on;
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
      const target = event.target as Element;
      if (last && (last.answer || nameOf(spotAt(target)) !== last.on)) event.preventDefault();
    },
    true,
  );
}
