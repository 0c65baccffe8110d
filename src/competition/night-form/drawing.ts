/** Reading and redrawing, for the forms in which a night is planned. */
import type { Markup } from '../../core/markup';
import { vqDialogReplacement } from '../../page/focus';
import type { DraftEntry } from '../../setup/shared/options';
import type { Entry } from './stage-draft';

export const typedIn = (control: HTMLElement): string => (control as HTMLInputElement).value;

export const entered = (entry: DraftEntry): Entry => ('checked' in entry ? entry.checked : entry.value);

/** Draws one part anew, with the focus where it was. */
export function redraw(part: HTMLElement, markup: Markup): void {
  const focused = part.contains(document.activeElement) ? document.activeElement : null;
  part.outerHTML = String(markup);
  vqDialogReplacement(focused)?.focus({ preventScroll: true });
}

/** For another step of the same page, which a draw would leave scrolled. */
export function scrollToTop(): void {
  document.getElementById('main')!.scrollTop = 0;
}
