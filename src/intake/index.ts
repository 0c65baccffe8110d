import { openDocument } from '../data/load';
import { recoveryState } from '../data/recovery/recovery';
import { completeDocument } from './defaults/complete';
import { initialState } from './defaults/initial';
import { normalizeLoaded } from './defaults/normalize';

export { openCheckpoint, showRecoveryPrompt, startCheckpoint } from './recovery-prompt';

/** False when the stored data cannot be used; the recovery screen then says so. */
export function loadDocument(): boolean {
  try {
    openDocument({ fresh: initialState, normalize: normalizeLoaded, complete: completeDocument });
    return true;
  } catch (error) {
    if (!recoveryState().pending) throw error;
    return false;
  }
}
