/** Deleting what was begun, or is over but not kept yet. */

import { fmtDate } from '../../core/clock';
import { onClick } from '../../core/controls';
import { messageOf } from '../../core/errors';
import { html, type Markup, type MarkupPart } from '../../core/markup';
import { nameOf, state } from '../../data/document';
import type { GolfGame, Id, NightRecord } from '../../data/records';
import { change } from '../../data/save';
import { sharedPlay } from '../../domain/match/result/shared';
import { scoringTimes } from '../../domain/match/scoring-times';
import { vq45RemoveNightLocal } from '../../domain/nights/removal';
import { activeNight, nightById, nightCanResume } from '../../domain/open-play';
import { askToConfirm } from '../../page/ask';
import { closeModal, modal } from '../../page/dialog';
import { toast } from '../../page/toast';

/**
 * Its shape is the type that nightWords has to fill as well, so a new text must be added to both.
 * The question is put by deleteNightOrGame when it is called unconfirmed, the loss is named in the
 * dialog, and the last text is the toast after removal.
 */
const GAME = {
  noun: 'game',
  button: 'Game',
  keep: 'Game',
  question: 'Delete this standalone game and every recorded score?',
  lost: 'Every recorded score in this standalone game will be removed.',
  done: 'Standalone game deleted',
};

/**
 * A night without stage plans counts as an empty list and reads "0 stages"; one plan gives "1
 * stage", three give "3 stages".
 */
function nightWords({ stagePlans = [] }: NightRecord): typeof GAME {
  const stages = `${stagePlans.length} ${stagePlans.length === 1 ? 'stage' : 'stages'}`;
  return {
    noun: 'League Night',
    button: 'League Night',
    keep: 'Night',
    question:
      'Delete this entire League Night everywhere? All stages, matches, visits, results and linked Golf scorecards will be permanently removed.',
    lost: `All ${stages}, matches, visits, results and linked Golf scorecards will be removed everywhere.`,
    done: 'League Night permanently deleted',
  };
}
const wordsFor = (night: NightRecord) => (night.mode === 'casual' ? GAME : nightWords(night));

/** False when the user declines. An error says why the night stays. */
export async function deleteNightOrGame(night: NightRecord | undefined, confirmed = false): Promise<boolean> {
  // A venue proxy is handed to the shared play before any wording or local removal. Unconfirmed,
  // the answer is false, because nothing has been deleted when the call returns.
  if (night?.vqVenueProxy) {
    if (confirmed) return sharedPlay.vq108DismissSavedMatch(night);
    sharedPlay.vq108ConfirmDismissMatch(night);
    return false;
  }
  // A night that is missing gives false even when confirmed, so a caller cannot take the
  // confirmation alone as proof of a deletion.
  if (!night || (!confirmed && !askToConfirm(wordsFor(night).question))) return false;
  const { done } = wordsFor(night);
  // The shared deletion is awaited before the local one. If it rejects, the removal below is never
  // reached, the night stays on the device and the error goes to the caller. A casual game skips
  // this step.
  if (night.mode !== 'casual') await sharedPlay.deleteNight(night);
  change(() => vq45RemoveNightLocal(night));
  toast(done);
  return true;
}

/** Said of a game that was over and has been reopened, wherever it can be given up. */
export const RECORD_LOST = 'This game was over and has been reopened. Giving it up deletes its recorded result, too.';

/** Whether it still holds some of what made its result: a reset has left nothing of that. */
export function holdsRecord(game: NightRecord | GolfGame | undefined): boolean {
  // Only a game that was reopened can hold an old record. Reopened at 12:00 with scoring at 11:50
  // and 12:05 it does, because 11:50 lies before; with 12:05 alone it does not.
  const { reopenedAt } = game ?? {};
  if (!game || !reopenedAt) return false;
  // A night is told from a golf game by having matches; a golf game stands for itself as the
  // single thing played.
  const played = 'matches' in game ? game.matches : [game];
  // A time equal to the reopening still belongs to the old result. With no scoring times left the
  // answer is false, which is how a reset ends the warning.
  return played.flatMap(scoringTimes).some(time => time <= reopenedAt);
}

export const recordLost = (game: NightRecord | GolfGame | undefined): MarkupPart =>
  holdsRecord(game) && html`<p>${RECORD_LOST}</p>`;

/**
 * Shared by both dialogs, so the warning about a reopened result appears in each; only the
 * consequence differs. Missing participants leave the line of names empty.
 */
const summary = (night: NightRecord, consequence: string): Markup => html`
  <div class="notice">
    <strong>${fmtDate(night.date)}</strong>
    <p data-vq-no-translate>${(night.participantIds ?? []).map(nameOf).join(' · ')}</p>
    <p>${consequence}</p>
    ${recordLost(night)}
  </div>`;

/**
 * Deletes nothing itself: the dialog carries the id on its danger button, and a click on that
 * leads to deleteConfirmed. The id may belong to a night that has gone since the button was drawn,
 * hence the toast.
 */
function confirmDeleteNight(id: Id | undefined): void {
  const night = nightById(id);
  if (!night) {
    toast('That game is no longer active', 'bust');
    return;
  }
  if (night.vqVenueProxy) return void sharedPlay.vq108ConfirmDismissMatch(night);
  const { noun, button, keep, lost } = wordsFor(night);
  modal(html`
    <h2>Delete ${noun}?</h2>
    <p>This permanently deletes this activity and cannot be undone.</p>
    ${summary(night, lost)}
    <div class="button-row">
      <button type="button" data-close-modal>Keep ${keep}</button>
      <button type="button" class="danger" data-confirm-delete="${night.id}">Delete ${button}</button>
    </div>`);
}

/** What a night has decided is lost with it; its finished games are no part of History yet. */
const holdsResults = ({ id, matches }: NightRecord): boolean =>
  [...matches, ...state.golfGames.filter(game => game.leagueNightId === id)].some(
    ({ status }) => status === 'completed' || status === 'complete',
  );

/**
 * The milder way to delete, for play that can still be resumed. The checks go from refusal,
 * through proxies, to nights with something decided, and only what is left gets the short dialog.
 */
function v46AbandonNight(night: NightRecord | undefined): void {
  const cancelled = night?.status === 'cancelled';
  if (!nightCanResume(night)) {
    toast(cancelled ? 'This night is cancelled' : 'Completed games are managed from History', 'bust');
    return;
  }
  if (night.vqVenueProxy) return void sharedPlay.vq108ConfirmDismissMatch(night);
  // The dialog below speaks of unfinished play only. A night with one completed match out of three
  // therefore goes to the full dialog, which names results among the losses.
  if (holdsRecord(night) || holdsResults(night)) return void confirmDeleteNight(night.id);
  const { noun } = wordsFor(night);
  modal(html`
    <h2>Delete ongoing ${noun}?</h2>
    <p>This will remove this unfinished ${noun} and it will no longer be available to resume.</p>
    ${summary(night, 'Other resumable games and completed History are not affected.')}
    <div class="button-row">
      <button type="button" data-close-modal>CANCEL</button>
      <button type="button" class="danger" data-confirm-delete="${night.id}">DELETE</button>
    </div>`);
}

/**
 * The button is disabled while the deletion runs, so a second click cannot start another. On
 * failure it is enabled again and the dialog stays open for a new try.
 */
async function deleteConfirmed(id: Id, button: HTMLButtonElement): Promise<void> {
  button.disabled = true;
  try {
    // The night is looked up afresh, since it may have gone while the dialog was open. The answer
    // is then false, and the dialog closes all the same.
    await deleteNightOrGame(nightById(id), true);
    closeModal();
  } catch (error) {
    button.disabled = false;
    toast(messageOf(error) || 'Could not delete League Night', 'bust');
  }
}

onClick('data-remove-night', confirmDeleteNight);
// An id on the button wins, as the casual overview writes one; without it the active night is
// meant.
onClick('#abandon-night', (_value, { dataset }) => confirmDeleteNight(dataset.nightId ?? activeNight()?.id));
onClick('data-v46-abandon-night', id => v46AbandonNight(nightById(id)));
onClick('data-confirm-delete', (id, button) => void deleteConfirmed(id, button as HTMLButtonElement));
