/** The dialog's root, and the ways in which the setup ends. */
import { ops } from '../core/operations';
import { state } from '../data/document';
import { saveSoon } from '../data/save';
import { vqRememberGameSelection } from '../domain/games/selection';
import { vqCloseOwnedDialog } from '../page/dialog';
import { m14EnsureSetupDraft, m14SetupUi } from './draft/draft';
import { setupPolicy } from './policy';

export const SETUP_ROOT = 'm14-setup-preview-root';
/** The address fragment that opens the setup by itself, with every game. */
export const PREVIEW_HASH = '#m14-setup-preview';
export const BODY_MARK = 'm14-setup-preview-active';

export const setupRoot = (): HTMLElement | null => document.getElementById(SETUP_ROOT);

/** Where the steps are drawn: in the dialog, unless a harness has placed one on the page. */
export const setupSurface = (): HTMLElement => setupRoot() ?? document.body;

export function m14UnmountSetupPreview(): void {
  document.body.classList.remove(BODY_MARK);
  vqCloseOwnedDialog(setupRoot());
}

export function dropFragment(): void {
  if (location.hash !== PREVIEW_HASH) return;
  try {
    history.replaceState(history.state, '', location.pathname + location.search);
  } catch {
    location.hash = '';
  }
}

/** Closes the setup and leaves the page as it is; the draft stays until the next setup begins. */
export function closeSetup(): void {
  Object.assign(m14SetupUi, { active: false, normalRoute: false, launchError: '' });
  dropFragment();
  m14UnmountSetupPreview();
}

/** Back to the tile that the setup was opened from; false when it was opened in another way. */
export function m14ReturnToProductionGameSelector(): boolean {
  if (!m14SetupUi.normalRoute) return false;
  const { game } = m14EnsureSetupDraft();
  closeSetup();
  if (state.ui.page === 'games' && game && vqRememberGameSelection(game)) {
    saveSoon();
    ops.renderApp();
  }
  return true;
}

export function m14ExitSetupPreview(): void {
  const { exit } = setupPolicy();
  if (exit) exit();
  else if (state.ui.page !== 'games' || !m14ReturnToProductionGameSelector()) closeSetup();
}
