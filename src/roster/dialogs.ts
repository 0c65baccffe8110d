/** What the roster's dialogs have in common: their frame, reading their fields, and the way they end. */
import { html, type Markup, type MarkupPart } from '../core/markup';
import { commit, holdSaving } from '../data/save';
import { refusalByName } from '../domain/players/record';
import { closeModal, vqShowDialogError } from '../page/dialog';
import { errorLine } from '../page/kit';
import { toast } from '../page/toast';

const ERROR_ID = 'p2-dialog-error';
const FORM_ID = 'p2-dialog-form';

export const dialogError = (): Markup => errorLine('', ERROR_ID);
export const showError = (message: string): void => vqShowDialogError(ERROR_ID, message);
export const clearError = (): void => document.getElementById(ERROR_ID)?.replaceChildren();

/** The fields of a dialog, over its error line. `marks` name the handler of Enter and of `submitButton`. */
export const dialogForm = (marks: Markup, fields: MarkupPart): Markup =>
  html`<form id="${FORM_ID}" class="p2-form" ${marks} novalidate>${fields}${dialogError()}</form>`;

export const submitButton = (label: string): Markup =>
  html`<button type="submit" class="primary" form="${FORM_ID}">${label}</button>`;

export const cancelButton = (label = 'Cancel'): Markup =>
  html`<button type="button" data-close-modal>${label}</button>`;

/** What a field holds, trimmed; empty when the dialog has no such field. */
export const entered = (id: string): string =>
  (document.getElementById(id) as HTMLInputElement | null)?.value.trim() ?? '';

/**
 * Closes the dialog whose change has been made, then stores and draws it. A failed save leaves the change in memory
 * behind the recovery screen, with no dialog that could make it twice and no word of success.
 */
export function finishDialog(success?: string): void {
  closeModal();
  commit();
  if (success) toast(success, 'good');
}

/** Makes a dialog's change, which answers the word of success. When it throws, the dialog stays and says why. */
export function submitDialog(work: () => string): void {
  let success: string;
  try {
    success = holdSaving(work);
  } catch (error) {
    showError(refusalByName(error));
    return;
  }
  finishDialog(success);
}
