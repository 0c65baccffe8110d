/** A result that other devices have is corrected by its host. */
import { html } from '../../core/markup';
import { correctionSteps } from '../../domain/match/corrections';
import { hasLeftDevice } from '../../domain/match/shared-result';
import { modal } from '../../page/dialog';

export const vq37ResetNotice = (): void =>
  modal(html`
    <h2>Result protected</h2>
    <p>This match belongs to a shared result. Ask the host to review it and return it for correction before changing the score. An accepted result cannot be reset here.</p>
    <div class="button-row"><button type="button" class="primary" data-close-modal>Close</button></div>`);

/** Tells why, when it refuses. */
export function refusedAsShared(isShared: boolean): boolean {
  // Hands its argument back unchanged, so a caller can refuse and explain within one condition.
  // The dialog opens as a side effect, so call it only where a refusal should be seen.
  if (isShared) vq37ResetNotice();
  return isShared;
}

// The answer is turned round: true means the match has not left this device and the correction may
// go on.
correctionSteps.sharedResult = (_night, match) => !refusedAsShared(hasLeftDevice(match));
