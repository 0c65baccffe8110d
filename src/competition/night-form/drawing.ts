/** Reading and redrawing, for the forms in which a night is planned. */
import type { Markup } from '../../core/markup';
import { ops } from '../../core/operations';
import { vqDialogReplacement } from '../../page/focus';
import type { DraftEntry } from '../../setup/flow/options';
import type { Entry } from './stage-draft';

export const typedIn = (control: HTMLElement): string => (control as HTMLInputElement).value;

export const entered = (entry: DraftEntry): Entry => ('checked' in entry ? entry.checked : entry.value);

/** Draws one part anew, with the focus where it was. Twelve stage cards are too much to draw for every tap. */
export function redrawInside(part: HTMLElement, content: Markup): void {
  const focused = part.contains(document.activeElement) ? document.activeElement : null;
  part.innerHTML = String(content);
  vqDialogReplacement(focused, part)?.focus({ preventScroll: true });
}

/** For another step of the same page, which the draw alone would leave scrolled. */
export function showFromTop(): void {
  ops.renderApp();
  document.getElementById('main')!.scrollTop = 0;
}
