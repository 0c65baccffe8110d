/** Reading and redrawing, for the forms in which a night is planned. */
import { html, type Markup } from '../../core/markup';
import type { NightOption } from '../../domain/nights/options';
import { vqDialogReplacement } from '../../page/focus';
import type { DraftEntry } from '../../setup/shared/options';
import type { Entry } from './stage-draft';

export const typedIn = (control: HTMLElement): string => (control as HTMLInputElement).value;

export const entered = (entry: DraftEntry): Entry => ('checked' in entry ? entry.checked : entry.value);

/** Marks the list or the box by which an option of the night is chosen. */
export const nightOption = (name: NightOption): Markup => html`data-night-option="${name}"`;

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
