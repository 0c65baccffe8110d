/** A check draws on a body of its own. The person's body waits outside the document, with all that is open on it. */
import pageSource from '../../../index.html?raw';
import { $, $$ } from '../../core/dom';
import type { AsideStep } from '../../core/memory';

export const attributesOf = (element: Element): [string, string][] =>
  [...element.attributes].map(({ name, value }) => [name, value]);

/** In this order. It writes only from where they differ: every mark of the root that is written restyles the page. */
export function setAttributes(element: Element, attributes: Iterable<readonly [string, string]>): void {
  const wanted = new Map(attributes);
  const [present, order] = [element.getAttributeNames(), [...wanted.keys()]];
  const firstAmiss = present.findIndex((name, place) => name !== order[place]);
  if (firstAmiss >= 0) for (const name of present.slice(firstAmiss)) element.removeAttribute(name);
  for (const [name, value] of wanted) if (element.getAttribute(name) !== value) element.setAttribute(name, value);
}

let blank: HTMLElement | undefined;

/**
 * The body as the page is delivered, but not displayed: every draw would have it laid out, and that is most of what a
 * check costs. The markup and the controls are the same, and so is a copy in the frame.
 */
function blankBody(): HTMLElement {
  blank ??= new DOMParser().parseFromString(pageSource, 'text/html').body;
  const body = document.importNode(blank, true);
  for (const script of $$('script', body)) script.remove();
  body.hidden = false;
  body.style.display = 'none';
  return body;
}

/** A body that leaves the document forgets how far its parts were scrolled, and which has the focus. */
export function rememberPlace(region: HTMLElement): () => void {
  const focused = document.activeElement;
  const scrolled = [document.documentElement, region, ...$$('*', region)]
    .map(element => ({ element, top: element.scrollTop, left: element.scrollLeft }))
    .filter(({ top, left }) => top || left);
  return () => {
    if (focused instanceof HTMLElement && region.contains(focused)) focused.focus({ preventScroll: true });
    for (const { element, top, left } of scrolled) element.scrollTo({ top, left, behavior: 'instant' });
  };
}

/** A field that leaves the page while it is typed in reports a change, which nobody has made yet. */
export function unheard(work: () => void): void {
  const listening = new AbortController();
  window.addEventListener('change', event => event.stopImmediatePropagation(), {
    capture: true,
    signal: listening.signal,
  });
  try {
    work();
  } finally {
    listening.abort();
  }
}

/** What the page has measured of its window. Measuring it again would lay out every check's page. */
const SIZE_MARKS = ['data-interaction-orientation', 'data-scorer-orientation'];
const SIZE_VARIABLES = ['--ui657-client-width', '--ui657-client-height', '--vq-tablet-height'];

function markAsNew(root: HTMLElement): void {
  const sizes = SIZE_VARIABLES.map(name => `${name}: ${root.style.getPropertyValue(name)}`);
  setAttributes(root, [
    ...attributesOf(root).filter(([name]) => SIZE_MARKS.includes(name)),
    ['lang', 'en'],
    ['data-vq-theme', 'dark'],
    ['style', ['color-scheme: dark', ...sizes].join('; ')],
  ]);
}

/** For the few checks that measure, scroll or focus their own page. */
export const withLayout = (): void => void document.body.style.removeProperty('display');

export const setPageAside: AsideStep = () => {
  const { body, documentElement: root } = document;
  // The theme also marks the colour of the system's bar.
  const marked = [root, ...$$('meta[name="theme-color"]')].map(element => [element, attributesOf(element)] as const);
  const restorePlace = $('#main > *, [role="dialog"]', body) && rememberPlace(body);
  unheard(() => body.replaceWith(blankBody()));
  markAsNew(root);
  return () => {
    for (const [element, marks] of marked) setAttributes(element, marks);
    unheard(() => document.body.replaceWith(body));
    restorePlace?.();
  };
};
