/**
 * The second tap of a double tap falls on what the first has opened, closed or replaced, and is not meant for it. A key
 * that is still the same key answers every tap.
 */
import { clickGuards, controlAt, marksOf } from '../core/controls';
import { $, afterPaint } from '../core/dom';
import { remembered } from '../core/memory';

/** How far apart the taps of a double tap lie at most, and how soon they follow each other. */
const NEAR = 40;
const DOUBLE = 300;
/** So near, nobody means the next row: the second tap has slipped over the edge. Only a scorer has such small keys. */
const SLIP = 16;
/** How long something new is on screen before a tap can be an answer to it. */
const SEEN = 500;

/** What a control stands for besides its own marks. The rooms fill their places. */
export const meanings = {
  /** The screen that is shown. */
  screen: (): string => '',
  /** The turn that a scorer's keys enter darts for. */
  turn: (): string => '',
  /** A key that hits whichever target it has come to, in place of its marks. */
  targetKey: (_control: Element): string | null => null,
};
/** Keys that mean the same in every turn: what takes the last dart back may be tapped on into the turn before. */
export const turnless = new Set<string>();
/** What opens another window, or hands out a file: nobody means two of them. */
export const onceOnly = new Set<string>();

/** The dialog that a control stands in, and the step of a setup. */
function sceneOf(control: Element): string {
  const dialog = control.closest('[role="dialog"]');
  const step = $('[aria-current="step"]', dialog ?? document);
  const place = step && [...step.parentElement!.children].indexOf(step);
  return [meanings.screen(), place, dialog && $('h1, h2, h3', dialog)?.textContent].join();
}

/** What its row is about, or at which step its bar stands: the next row, or step, may have taken the place of one. */
function placeOf(control: Element): string | null | undefined {
  const place = control.closest('li, .list-row, .m14-actions');
  return place?.matches('.m14-actions') ? place.textContent : place && $('strong', place)?.textContent;
}

export interface Spot {
  control: Element;
  kind: string;
  meaning: string;
}

/** What a finger on this element would tap. */
export function spotAt(target: Element): Spot | null {
  const found = controlAt(target);
  if (!found) return null;
  const { control, kind } = found;
  const open = control.getAttribute('aria-expanded') ?? control.closest('details')?.open;
  const [label, pressed] = ['aria-label', 'aria-pressed'].map(name => control.getAttribute(name));
  const marks = meanings.targetKey(control) ?? marksOf(control);
  const meaning = [marks, label, pressed, open, placeOf(control), sceneOf(control)].join();
  return { control, kind, meaning };
}

interface Place extends Omit<Spot, 'control'> {
  /** Where it is tapped: on itself, or on the words of its label. */
  boxes: DOMRect[];
  ticked: boolean;
  /** Whether it was this one that was tapped. */
  tapped: boolean;
}

/** Whether a box was ticked before this click: the browser has changed it by the time that its own click is heard. */
const wasTicked = (box: Element, { target }: MouseEvent): boolean =>
  box instanceof HTMLInputElement && box.type === 'checkbox' && box.checked !== (box === target);

const boxesOf = (control: Element): DOMRect[] =>
  [control, ...((control as HTMLInputElement).labels ?? [])].map(element => element.getBoundingClientRect());

const REACH = [-NEAR, -NEAR / 2, 0, NEAR / 2, NEAR];

/** Every control that a second tap could reach. */
function placesAround(event: MouseEvent, tapped: Element | undefined): Place[] {
  const { clientX, clientY } = event;
  const points = REACH.flatMap(x => REACH.map(y => document.elementFromPoint(clientX + x, clientY + y)));
  const places = new Map<Element, Place>();
  for (const element of new Set(points)) {
    const spot = element && spotAt(element);
    if (!spot || places.has(spot.control)) continue;
    const { control, kind, meaning } = spot;
    const ticked = wasTicked(control, event);
    places.set(control, { kind, meaning, boxes: boxesOf(control), ticked, tapped: control === tapped });
  }
  return [...places.values()];
}

interface Tap {
  x: number;
  y: number;
  at: number;
  byMouse: boolean;
  /** When what it has brought came to the screen. */
  shown: number;
  turn: string;
  places: Place[];
}

const byMouse = (event: MouseEvent) => 'pointerType' in event && event.pointerType === 'mouse';

/** A tap on a label is followed by the browser's own click on its field. */
const taps = remembered(() => ({ last: null as Tap | null, followed: null as Element | null }));

function remember(event: MouseEvent, target: Element): void {
  const tap: Tap = {
    x: event.clientX,
    y: event.clientY,
    at: event.timeStamp,
    byMouse: byMouse(event),
    shown: Infinity,
    turn: meanings.turn(),
    places: placesAround(event, spotAt(target)?.control),
  };
  taps.last = tap;
  afterPaint(() => {
    tap.shown = performance.now();
  });
}

/** A tap between two controls counts for the nearer one. */
const GAP = 5;
const hold = (boxes: DOMRect[], x: number, y: number) =>
  boxes.some(
    ({ left, right, top, bottom }) => x >= left - GAP && x <= right + GAP && y >= top - GAP && y <= bottom + GAP,
  );

/** What a second tap has hit, and what stood there at the first one. */
interface Hit {
  now: Spot;
  before: Place | undefined;
  /** Between the two fingers. */
  distance: number;
}

function hitBy(first: Tap, { clientX: x, clientY: y }: MouseEvent, target: Element): Hit | null {
  const distance = Math.hypot(x - first.x, y - first.y);
  const now = distance < NEAR ? spotAt(target) : null;
  if (!now) return null;
  const there = first.places.filter(({ kind, boxes }) => kind === now.kind && hold(boxes, x, y));
  return { now, before: there.find(({ meaning }) => meaning === now.meaning) ?? there[0], distance };
}

/** Something else stands there now, or stands for something else. */
const isReplaced = ({ now, before }: Hit, event: MouseEvent): boolean =>
  before?.meaning !== now.meaning || before.ticked !== wasTicked(now.control, event);

/** The first tap ended a turn, and the same key would enter a dart of the next player. */
const isOfAnotherTurn = ({ now, before }: Hit, first: Tap): boolean =>
  Boolean(before?.tapped) && !turnless.has(now.kind) && first.turn !== meanings.turn();

/** A double tap whose second finger came down on the neighbour of the control that is meant. */
const hasSlipped = ({ before, distance }: Hit, first: Tap, { timeStamp }: MouseEvent): boolean =>
  !first.turn &&
  distance < SLIP &&
  timeStamp < first.at + DOUBLE &&
  !before?.tapped &&
  first.places.some(({ tapped }) => tapped);

/** Whether a tap falls on something that a person cannot have seen there yet. */
function comesTooSoon(first: Tap, event: MouseEvent, target: Element): boolean {
  const hit = hitBy(first, event, target);
  if (!hit) return false;
  const isMeant = !isReplaced(hit, event) && !isOfAnotherTurn(hit, first) && !hasSlipped(hit, first, event);
  if (isMeant && !onceOnly.has(hit.now.kind)) return false;
  // A key that has gone on to the next target, step or player may well be meant again, only not so soon.
  return event.timeStamp < (hit.before?.tapped ? Math.max(first.at + DOUBLE, first.shown) : first.shown + SEEN);
}

clickGuards.secondTap = (event, target) => {
  // Keys and scripts click without a place.
  if (!event.detail) return false;
  const { followed } = taps;
  const field = target.closest('label')?.control ?? null;
  taps.followed = null;
  // It belongs to the same tap, whatever place, time and pointer a browser gives it.
  if (followed && followed === target) return false;
  // The clicks of a mouse are counted by the browser; two quick ones may well be meant.
  const { last } = taps;
  const maybeSecond = last?.byMouse === byMouse(event) && !(last.byMouse && event.detail < 2);
  if (maybeSecond && comesTooSoon(last, event, target)) return true;
  remember(event, target);
  if (field !== target) taps.followed = field;
  return false;
};
