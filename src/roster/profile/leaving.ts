/** Archiving, reactivating and deleting one player. What may be done is decided again at the press of the button. */
import { onClick } from '../../core/controls';
import { html, type Markup } from '../../core/markup';
import { nameOf, state } from '../../data/document';
import type { PlayerId, PlayerRecord } from '../../data/records';
import { resolvePlayerById } from '../../domain/players/record';
import { playerDependencyInfo } from '../../domain/players/roster';
import { askToConfirm } from '../../page/ask';
import { modal } from '../../page/dialog';
import { toast } from '../../page/toast';
import { cancelButton, finishDialog } from '../dialogs';
import { rcArchivePlayer, rcDeletePlayerRecord, vq17SetPlayerActive, vq21SharedPlayer } from '../removal';

/**
 * The id travels in the attribute to the confirming handler below. Both the archive question and
 * the refusal to delete offer this button.
 */
const archiveButton = (id: PlayerId) =>
  html`<button type="button" class="primary" data-p2-confirm-archive="${id}">Archive Player</button>`;

const askToArchive = ({ id, displayName }: PlayerRecord) =>
  modal(html`
    <h2>Archive ${displayName}?</h2>
    <p>${displayName} will be hidden from new-event selection across this organization after sync. Offline changes stay queued.</p>
    <p class="notice">Existing active events and recorded history will not be removed.</p>
    <div class="button-row">${cancelButton()}${archiveButton(id)}</div>`);

/**
 * Nothing is changed unless the question is answered with yes, and the success message appears
 * only if the change was accepted.
 */
function reactivate({ id, displayName }: PlayerRecord): void {
  const question = `Reactivate ${displayName}?\n\n${displayName} will return to normal new-event player selection.`;
  if (askToConfirm(question) && vq17SetPlayerActive(id, true)) {
    finishDialog(`${displayName} reactivated here; shared change queued`);
  }
}

/**
 * Only an explicit false means archived; a record without the flag gets the archive question. An
 * unknown id does nothing.
 */
export function p2ArchiveToggle(playerId: PlayerId): void {
  const player = resolvePlayerById(state, playerId);
  if (player?.active === false) reactivate(player);
  else if (player) askToArchive(player);
}

/** All that can be done about a player whom the league shares. */
function vq21ArchiveFlow(playerId: PlayerId): void {
  // Unlike p2ArchiveToggle, this does not reactivate an archived player: it is reached by way of
  // deleting, and a press on delete must not bring somebody back.
  const player = resolvePlayerById(state, playerId);
  if (player?.active === false) toast('Already archived. Use Show archived to reactivate.', 'info');
  else if (player) askToArchive(player);
}

/**
 * Goes before the history: a player with both an active event and recorded games is told this
 * reason.
 */
const IN_PLAY = html`
  <p>This player is currently being used in an active event.</p>
  <p class="notice warning">Vq will not change that event just to remove the player.</p>
  <small class="note">You can archive the player to hide them from future event selection.</small>`;

/**
 * Told whenever deletion is barred and no active event is the cause.
 */
const IN_HISTORY = html`
  <p>This player has recorded Vq history and must remain identifiable.</p>
  <small class="note">You can archive the player to hide them from new events.</small>`;

/**
 * Someone already archived gets only the Close button, as there is nothing left to offer.
 */
const refuseToDelete = ({ id, active }: PlayerRecord, reason: Markup) =>
  modal(html`
    <h2>Player Cannot Be Deleted</h2>
    ${reason}
    <div class="button-row">${cancelButton('Close')}${active !== false && archiveButton(id)}</div>`);

const askToDelete = ({ id, displayName }: PlayerRecord) =>
  modal(html`
    <h2>Delete Player</h2>
    <p>Permanently delete <strong data-vq-no-translate>${displayName}</strong>?</p>
    <div class="notice error stack">
      <p>This player is not used in an active event or retained Vq history.</p>
      <strong>This cannot be undone on this device.</strong>
      <p>Shared roster records on other devices are unchanged.</p>
    </div>
    <div class="button-row">
      ${cancelButton()}
      <button type="button" class="danger" data-p2-confirm-delete="${id}">Delete from this device</button>
    </div>`);

/**
 * Sharing is asked first, so a shared player is led to the archive even if the dependencies would
 * permit deletion. Of the others, one without ties gets the delete question, and one with ties
 * gets the refusal with its reason.
 */
export function p2DeleteFlow(playerId: PlayerId): void {
  const player = resolvePlayerById(state, playerId);
  if (!player) return;
  const { canPermanentDelete, hasActiveDependency } = playerDependencyInfo(playerId);
  if (vq21SharedPlayer(playerId)) vq21ArchiveFlow(playerId);
  else if (canPermanentDelete) askToDelete(player);
  else refuseToDelete(player, hasActiveDependency ? IN_PLAY : IN_HISTORY);
}

// The name can still be read after the change, since archiving keeps the record.
onClick('data-p2-confirm-archive', playerId => {
  if (rcArchivePlayer(playerId)) finishDialog(`${nameOf(playerId)} archived here; shared change queued`);
});

onClick('data-p2-confirm-delete', playerId => {
  // Read before the deletion, because afterwards there is no record left to take the name from.
  const name = nameOf(playerId);
  // Asked again, since a sync may have made the player a shared one while the dialog stood open.
  // The archive question then takes the place of the deletion.
  if (vq21SharedPlayer(playerId)) {
    vq21ArchiveFlow(playerId);
  } else if (rcDeletePlayerRecord(playerId)) {
    // The open page may be the profile of the player just deleted, so the list is set as the page
    // before the dialog is finished.
    state.ui.page = 'players';
    finishDialog(`${name} deleted`);
  } else {
    // The record is still there, so the page stays as it is and finishDialog is not called.
    toast('Player deletion blocked', 'bust');
  }
});
