/** Carries focus, caret, open folds and scroll positions over a draw that replaces the markup they were in. */
import { remembered } from '../../core/memory';
import { rememberCaret, vqDialogReplacement, vqFocusDialogNode } from '../../page/focus';
import { rememberFolds } from '../../page/folds';

interface Scroller {
  path: number[];
  className: string;
  top: number;
  left: number;
}

/** Elements that have been scrolled; a draw looks at these instead of at the whole page. */
const view = remembered(() => ({ scrolled: new Set<Element>() }));

export const watchScrolling = () =>
  document.addEventListener(
    'scroll',
    event => {
      if (event.target instanceof Element) view.scrolled.add(event.target);
    },
    { capture: true, passive: true },
  );

/** The way from the region down to an element, by position. */
function pathWithin(region: Element, element: Element): number[] {
  const path: number[] = [];
  for (let step: Element = element; step !== region && step.parentElement; step = step.parentElement) {
    path.unshift([...step.parentElement.children].indexOf(step));
  }
  return path;
}

const at = (region: Element, path: number[]) =>
  path.reduce<Element | undefined>((element, place) => element?.children[place], region);

function rememberScrolls(region: HTMLElement): Scroller[] {
  const kept: Scroller[] = [];
  for (const element of view.scrolled) {
    if (!element.isConnected) view.scrolled.delete(element);
    else if (region.contains(element) && (element.scrollTop || element.scrollLeft)) {
      const { className, scrollTop: top, scrollLeft: left } = element;
      kept.push({ path: pathWithin(region, element), className, top, left });
    }
  }
  return kept;
}

function restoreScrolls(region: HTMLElement, kept: Scroller[]): void {
  for (const { path, className, top, left } of kept) {
    const element = at(region, path);
    if (element?.className === className) element.scrollTo({ top, left, behavior: 'instant' });
  }
}

/** A message that has taken the focus during the draw is what has to be seen. */
const ANSWERS = '[role="alert"], [aria-invalid="true"]';

/** Remembers the view of a region and answers what puts it back after the draw. */
export function rememberView(region: HTMLElement): () => void {
  const focused = region.contains(document.activeElement) ? (document.activeElement as HTMLElement) : null;
  // Where a control has gone, or answers no more, a screen reader goes on from what was around it.
  const around = focused ? pathWithin(region, focused) : [];
  if (focused && focused.tabIndex >= 0) around.pop();
  const restoreCaret = rememberCaret(focused);
  const kept = rememberScrolls(region);
  const unfold = rememberFolds(region);
  return () => {
    unfold();
    const now = document.activeElement;
    if (now?.matches(ANSWERS) && region.contains(now)) return;
    restoreScrolls(region, kept);
    if (!focused || focused === region || (now && now !== document.body)) return;
    const stands = vqDialogReplacement(focused, region);
    stands?.focus({ preventScroll: true });
    restoreCaret(stands);
    for (; around.length && document.activeElement === document.body; around.pop()) {
      vqFocusDialogNode(at(region, around));
    }
  };
}
