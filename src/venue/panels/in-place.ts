/** A part of the page is drawn anew by news from elsewhere, and whoever is looking at it keeps their place. */
import { vqDialogReplacement } from '../../page/focus';
import { rememberFolds } from '../../page/folds';

function scrollPositions(region: Element): [Element, number][] {
  const positions: [Element, number][] = [];
  for (let element: Element | null = region; element; element = element.parentElement) {
    if (element.scrollTop) positions.push([element, element.scrollTop]);
  }
  return positions;
}

export function redrawInPlace(region: HTMLElement, draw: () => void): void {
  const unfold = rememberFolds(region);
  const focused = region.contains(document.activeElement) ? document.activeElement : null;
  const positions = scrollPositions(region);
  draw();
  unfold();
  if (focused && !focused.isConnected) {
    const stands = vqDialogReplacement(focused, region);
    (stands?.matches(':enabled') ? stands : region.closest<HTMLElement>('[role="dialog"]'))?.focus({
      preventScroll: true,
    });
  }
  for (const [element, top] of positions) element.scrollTop = top;
}
