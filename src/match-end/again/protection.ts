/** A result that other devices have is corrected by its host; one that has chosen finalists stays. */
import { html } from '../../core/markup';
import { hasLeftDevice } from '../../domain/match/result/shared';
import { startSteps } from '../../domain/match/start/start';
import { correctionSteps } from '../../domain/match/taking-back/corrections';
import { finalIsTaken, hasChosenFinalists } from '../../domain/nights/groups';
import { REFUSAL_SENTENCES } from '../../domain/refusals';
import { modal } from '../../page/dialog';

/**
 * Both values go through the html template, and the close button relies on data-close-modal, so a
 * caller has nothing to clean up after the dialog.
 */
const notice = (heading: string, text: string): void =>
  modal(html`
    <h2>${heading}</h2>
    <p>${text}</p>
    <div class="button-row"><button type="button" class="primary" data-close-modal data-vq37-close>Close</button></div>`);

const vq37ResetNotice = (): void =>
  notice(
    'Result protected',
    'This match belongs to a shared result. Ask the host to review it and return it for correction before changing the score. An accepted result cannot be reset here.',
  );

/** Tells why, when it refuses. */
export function refusedAsShared(isShared: boolean): boolean {
  // The notice opens before the answer is returned, so a caller that gets true can simply stop and
  // need not show a message of its own.
  if (isShared) vq37ResetNotice();
  return isShared;
}

// A correction step answers true to let the correction go on, hence the negation: a shared match
// gives false here.
correctionSteps.sharedResult = (_night, match) => !refusedAsShared(hasLeftDevice(match));

correctionSteps.groupResult = (night, match) => {
  // Tested first, so a group match that has not decided any finalists passes without a dialog. The
  // assertion on night below rests on this check as well.
  if (!hasChosenFinalists(night, match)) return true;
  notice(
    'Playoff already created',
    finalIsTaken(night!, match.stage)
      ? REFUSAL_SENTENCES.final_already_taken
      : 'The group result has been used to select finalists. It cannot be reset through the scorer.',
  );
  return false;
};

startSteps.groupResult = (night, match) => {
  // Only a completed match can be held back here; one in any other state starts without the
  // finalists being looked up.
  if (match.status !== 'completed' || !hasChosenFinalists(night, match)) return true;
  notice('Group result protected', 'This result has already selected the playoff finalists. Use Review to inspect it.');
  return false;
};
