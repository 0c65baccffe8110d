import { $ } from '../../core/dom';
import { messageOf } from '../../core/errors';
import { setText } from '../../core/neighbours';
import { closeModal } from '../../page/dialog';

/** Says in the dialog of this control what has gone wrong. */
export function tellInDialog(control: HTMLElement, message: string): void {
  const dialog = control.closest('.modal');
  const line = dialog && $('.error-line', dialog);
  if (!line) return;
  setText(line, message);
  line.scrollIntoView({ block: 'nearest' });
}

/** Does the work of a dialog's main button, once at a time. The dialog closes when it is done, or says why not. */
export async function confirmInDialog(button: HTMLElement, work: () => unknown, failure = ''): Promise<void> {
  button.toggleAttribute('disabled', true);
  try {
    await work();
    if (button.isConnected) closeModal();
  } catch (error) {
    tellInDialog(button, messageOf(error) || failure);
    button.toggleAttribute('disabled', false);
  }
}
