import { ops } from '../core/operations';
import { state } from './document';
import type { UiState } from './records';
import { saveSoon } from './save';

/** A filter, a tab or a page is shown at once, and written with the next save. */
export function showChoice(choice: Partial<UiState>): void {
  Object.assign(state.ui, choice);
  saveSoon();
  ops.renderApp();
}
