/** The one layer in which every screen of pairing, joining and signing up is drawn, above all others. */

import { onClick, onSubmit } from '../../core/controls';
import { $ } from '../../core/dom';
import { html, type MarkupPart } from '../../core/markup';
import { remembered } from '../../core/memory';
import { setText } from '../../core/neighbours';
import { type CloseOptions, vqCloseOwnedDialog, vqMountOwnedDialog, vqShowDialogError } from '../../page/dialog';
import { toast } from '../../page/toast';
import { m31Message } from './messages';

const ID = 'm31-registration';
const ERROR_LINE = 'm31-error';

export const overlayState = remembered(() => ({
  /** The actions that are under way. */
  running: 0,
  /** Ends what the screen that is shown does by itself. */
  stop: () => {},
}));

export const overlay = (): HTMLElement | null => document.getElementById(ID);

/** Answers a test for after a wait: an overlay that the user has closed meanwhile does not come back. */
export function stillWanted(): () => boolean {
  const shown = overlay();
  return () => !shown || overlay() !== null;
}

function endScreen(): void {
  overlayState.stop();
  overlayState.stop = () => {};
}

export function m31Dialog(title: MarkupPart, body: MarkupPart, kind = ''): HTMLElement {
  endScreen();
  const panel = Object.assign(document.createElement('div'), { id: ID, className: 'modal-wrap' });
  panel.innerHTML = String(html`
    <section class="modal ${kind}" data-vq-dialog-content aria-labelledby="m31-title">
      <header>
        <h2 id="m31-title">${title}</h2>
        <button type="button" id="m31-close" aria-label="Close registration">Close</button>
      </header>
      <div class="stack" id="m31-body">${body}</div>
      <p id="${ERROR_LINE}" class="error-line" role="status" aria-live="polite"></p>
    </section>`);
  return vqMountOwnedDialog(panel);
}

export function m31Close(options?: CloseOptions): void {
  endScreen();
  vqCloseOwnedDialog(overlay(), options);
}

export function m31Error(error: unknown): void {
  if (overlay()) vqShowDialogError(ERROR_LINE, m31Message(error));
  else toast(m31Message(error), 'bust');
}

/** The labels of a button while its work runs, and afterwards. */
type Labels = readonly [working: string, resting: string];

async function m31Action(button: HTMLButtonElement, work: () => unknown, labels?: Labels): Promise<void> {
  if (button.disabled) return;
  button.disabled = true;
  if (labels) setText(button, labels[0]);
  $(`#${ERROR_LINE}`)?.replaceChildren();
  overlayState.running += 1;
  try {
    await work();
  } catch (error) {
    m31Error(error);
  } finally {
    overlayState.running -= 1;
    button.disabled = false;
    if (labels) setText(button, labels[1]);
    // A disabled button has let go of the keyboard.
    if (document.activeElement === document.body) button.focus({ preventScroll: true });
  }
}

export function onOverlayAction(control: string, work: (value: string, button: HTMLElement) => unknown): void {
  onClick(control, (value, button) => void m31Action(button as HTMLButtonElement, () => work(value, button)));
}

type Entries = Record<string, string>;

/** The work is given what the form's named fields hold. */
export function onOverlayForm(control: string, work: (entries: Entries) => unknown, labels?: Labels): void {
  onSubmit(control, (_value, form) => {
    const entries = Object.fromEntries(new FormData(form as HTMLFormElement)) as Entries;
    void m31Action($<HTMLButtonElement>('[type="submit"]', form)!, () => work(entries), labels);
  });
}

onClick('#m31-close', () => m31Close());
