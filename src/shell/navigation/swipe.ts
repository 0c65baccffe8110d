/** A deliberate sideways stroke leads to the neighbouring section. */
import { state } from '../../data/document';
import { layerOpen } from '../../page/focus';
import { ui659Navigate } from './navigation';
import { isSection, type Section, UI659_SECTIONS } from './sections';

/**
 * A stroke counts from 72 pixels of sideways travel, within 850 milliseconds and at least 1.35
 * times as far across as up or down.
 */
const UI659_SWIPE_MIN = 72;
const UI659_SWIPE_RATIO = 1.35;
const UI659_SWIPE_MAX_MS = 850;

/** Leftwards to the next section, rightwards to the one before, nowhere beyond the ends. */
export function ui659SwipeDestination(page: string, dx: number): Section | '' {
  if (!isSection(page)) return '';
  // Home has index 0, so a rightward stroke asks for index -1, and More has index 6, so a leftward
  // one asks for 7; both read undefined and become the empty string.
  return UI659_SECTIONS[UI659_SECTIONS.indexOf(page) + (dx < 0 ? 1 : -1)] ?? '';
}

/**
 * Joined into one selector for `closest`, so a touch on an icon inside a button counts as the
 * button. The contained-scroll mark is set by `ui659MarkContainedScroll` after a draw.
 */
const PROTECTED = [
  'button',
  'a',
  'input',
  'select',
  'textarea',
  'label',
  'summary',
  '[contenteditable="true"]',
  '[draggable="true"]',
  '[role="slider"]',
  '[data-ui653-drag-id]',
  '[data-ui653-drag-handle]',
  '[data-ui659-contained-scroll]',
  '[data-ui659-no-swipe]',
  '.modal',
  '.ui653-options-drawer',
].join(', ');

/** Whether what was touched needs the stroke for itself. */
export const ui659SwipeProtected = (target: unknown): boolean =>
  !(target instanceof Element) || (target as HTMLElement).draggable === true || target.closest(PROTECTED) !== null;

interface Stroke {
  pointer: number;
  x: number;
  y: number;
  at: number;
  page: string;
}

/**
 * 80 across and 50 down in 300 ms passes, since 1.35 × 50 is 67.5; 80 across and 60 down fails,
 * since that asks for 81.
 */
export function isSwipe(dx: number, dy: number, duration: number): boolean {
  const travel = Math.abs(dx);
  return duration <= UI659_SWIPE_MAX_MS && travel >= UI659_SWIPE_MIN && travel >= UI659_SWIPE_RATIO * Math.abs(dy);
}

export function ui659WireSwipe(): void {
  const root = document.documentElement;
  // The mark on the root element makes a second call do nothing; two sets of listeners would
  // navigate twice for one stroke.
  if (root.dataset.ui659SwipeWired) return;
  root.dataset.ui659SwipeWired = '1';
  let stroke: Stroke | null = null;

  const press = (event: PointerEvent) => {
    stroke = null;
    const { page } = state.ui;
    if (event.pointerType === 'mouse' || !event.isPrimary || !isSection(page) || layerOpen()) return;
    if (document.body.classList.contains('v25-match-scorer') || ui659SwipeProtected(event.target)) return;
    stroke = { pointer: event.pointerId, x: event.clientX, y: event.clientY, at: event.timeStamp, page };
  };
  const release = (event: PointerEvent) => {
    const begun = stroke;
    stroke = null;
    // With no stroke begun the left side is undefined and never equals a pointer id, so this one
    // test also covers null. A page that changed under the finger voids the stroke.
    if (begun?.pointer !== event.pointerId || begun.page !== state.ui.page || ui659SwipeProtected(event.target)) return;
    const dx = event.clientX - begun.x;
    if (isSwipe(dx, event.clientY - begun.y, event.timeStamp - begun.at)) {
      ui659Navigate(ui659SwipeDestination(begun.page, dx));
    }
  };
  document.addEventListener('pointerdown', press, { passive: true });
  document.addEventListener('pointerup', release, { passive: true });
  document.addEventListener(
    'pointercancel',
    () => {
      stroke = null;
    },
    { passive: true },
  );
}
