/** What can be measured of a page that is laid out: the frame's, or the check's own at the size of the window. */
import { $$ } from '../../core/dom';
import { each } from '../fixtures/records';
import { withLayout } from '../harness/page';
import type { Measure } from './screens';

/** Rounding is no fault. */
const SLACK = 1;

const windowOf = (element: Element) => element.ownerDocument.defaultView!;

export function boxOf(element: Element): DOMRect {
  if (element.ownerDocument === document) withLayout();
  return element.getBoundingClientRect();
}

export const styleOf = (element: Element): CSSStyleDeclaration => windowOf(element).getComputedStyle(element);

/** No style hides it, or what it stands in. This needs no layout. */
export const displayed = (element: Element): boolean =>
  element.matches('body') || (styleOf(element).display !== 'none' && displayed(element.parentElement!));

/** All in it that no style hides. Most of a form is its other steps, which are never entered. */
export const displayedParts = (root: Element): HTMLElement[] =>
  ([...root.children] as HTMLElement[]).flatMap(part =>
    styleOf(part).display === 'none' ? [] : [part, ...displayedParts(part)],
  );

/** False, too, for what is there for screen readers only. */
export function shown(element: Element): boolean {
  if (element.ownerDocument === document) withLayout();
  // First, since measuring what is folded away would have it laid out.
  if (!element.checkVisibility({ visibilityProperty: true, opacityProperty: true })) return false;
  const { width, height } = boxOf(element);
  return width > SLACK && height > SLACK && !element.closest('.visually-hidden');
}

export const allShown = (selector: string, page: ParentNode): HTMLElement[] => $$(selector, page).filter(shown);

type Edges = Pick<DOMRect, 'top' | 'right' | 'bottom' | 'left'>;
const withinWidth = (inner: Edges, outer: Edges) =>
  inner.left >= outer.left - SLACK && inner.right <= outer.right + SLACK;
const withinHeight = (inner: Edges, outer: Edges) =>
  inner.top >= outer.top - SLACK && inner.bottom <= outer.bottom + SLACK;
export const within = (inner: Edges, outer: Edges): boolean => withinWidth(inner, outer) && withinHeight(inner, outer);

/** Within the nearest element around it that matches. */
export const inside =
  (holder: string) =>
  (element: Element): boolean =>
    within(boxOf(element), boxOf(element.closest(holder)!));

/** The viewport less its safe areas. */
function roomOf(element: Element, safe = false): Edges {
  const { innerWidth, innerHeight } = windowOf(element);
  const root = styleOf(element.ownerDocument.documentElement);
  const inset = (edge: string) => (safe && Number.parseFloat(root.getPropertyValue(`--vq-safe-${edge}`))) || 0;
  return {
    top: inset('top'),
    left: inset('left'),
    right: innerWidth - inset('right'),
    bottom: innerHeight - inset('bottom'),
  };
}

export const inViewport = (element: Element): boolean => within(boxOf(element), roomOf(element));
export const inWidth = (element: Element): boolean => withinWidth(boxOf(element), roomOf(element));
export const clearOfSafeAreas = (element: Element): boolean => within(boxOf(element), roomOf(element, true));

/** The elements around it that can cut it off, the nearest first. */
function holdersOf(element: Element): Element[] {
  const holder = element.parentElement;
  return !holder || styleOf(element).position === 'fixed' ? [] : [holder, ...holdersOf(holder)];
}

/** Nothing around it cuts a part of it off. */
export const unclipped = (element: Element): boolean =>
  holdersOf(element).every(holder => {
    const { overflowX, overflowY } = styleOf(holder);
    const [inner, outer] = [boxOf(element), boxOf(holder)];
    return (
      (overflowX === 'visible' || withinWidth(inner, outer)) && (overflowY === 'visible' || withinHeight(inner, outer))
    );
  });

/** Its content is no wider than itself. */
export const holdsContent = (element: Element): boolean => element.scrollWidth <= element.clientWidth + SLACK;

/** A finger on its centre meets it. */
function hit(element: Element): boolean {
  const { left, top, width, height } = boxOf(element);
  return element.contains(element.ownerDocument.elementFromPoint(left + width / 2, top + height / 2));
}

/** All of it can be seen, and tapped, as the page stands. */
export const whole = (element: Element): boolean => inViewport(element) && unclipped(element) && hit(element);

export const highEnough = (element: Element, least = 44): boolean => boxOf(element).height >= least - SLACK;

const SCROLLING = ['auto', 'scroll'];
const scrollsBy = (element: Element, overflow: 'overflowX' | 'overflowY') =>
  SCROLLING.includes(styleOf(element)[overflow]);

export const scrollsDown = (element: Element): boolean =>
  element.scrollHeight > element.clientHeight + SLACK && scrollsBy(element, 'overflowY');

/** Everything that a finger can scroll up and down. */
export const scrollersOf = (page: Document): HTMLElement[] => displayedParts(page.body).filter(scrollsDown);

/** Scrolls as a finger can, never what merely hides its overflow, and puts everything back. */
export function reachable(element: Element, holds: (element: Element) => boolean = whole): boolean {
  if (holds(element)) return true;
  const holders = holdersOf(element).map(holder => ({ holder, top: holder.scrollTop, left: holder.scrollLeft }));
  for (const { holder } of holders) {
    const [inner, outer] = [boxOf(element), boxOf(holder)];
    const top = scrollsBy(holder, 'overflowY') ? (inner.top + inner.bottom - outer.top - outer.bottom) / 2 : 0;
    const left = scrollsBy(holder, 'overflowX') ? (inner.left + inner.right - outer.left - outer.right) / 2 : 0;
    holder.scrollBy({ top, left, behavior: 'instant' });
  }
  const reached = holds(element);
  for (const { holder, top, left } of holders) holder.scrollTo({ top, left, behavior: 'instant' });
  return reached;
}

function overlap(one: Element, other: Element): boolean {
  const [a, b] = [boxOf(one), boxOf(other)];
  const across = Math.min(a.right, b.right) - Math.max(a.left, b.left);
  return across > SLACK && Math.min(a.bottom, b.bottom) - Math.max(a.top, b.top) > SLACK;
}

export const apart = (elements: readonly Element[]): boolean =>
  each(elements, (one, place) => !elements.slice(place + 1).some(other => overlap(one, other)));

export const columnsOf = (elements: readonly Element[]): number =>
  new Set(elements.map(element => Math.round(boxOf(element).left))).size;

export const equallyWide = (elements: readonly Element[]): boolean =>
  each(elements, element => Math.abs(boxOf(element).width - boxOf(elements[0]!).width) <= SLACK);

/** Root and body do not scroll, and the main region does not sideways. */
export const pageStandsStill = (page: Document): boolean =>
  [page.documentElement, page.body].every(part => part.scrollHeight <= part.clientHeight + SLACK) &&
  [page.documentElement, page.body, page.getElementById('main')!].every(holdsContent);

/** Something that matches is shown, and all that is shown passes the tests. */
export const every =
  (selector: string, ...tests: ((element: HTMLElement) => unknown)[]): Measure =>
  page =>
    each(allShown(selector, page), element => tests.every(test => test(element)));

export const together =
  (...measures: Measure[]): Measure =>
  page =>
    measures.every(measure => measure(page));
