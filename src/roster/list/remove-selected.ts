/** The selected players leave: the league's roster, or only this device. */
import { nowISO } from '../../core/clock';
import { onClick } from '../../core/controls';
import { messageOf } from '../../core/errors';
import { html, personName } from '../../core/markup';
import { neighbour } from '../../core/neighbours';
import { nameOf, state } from '../../data/document';
import type { PlayerId } from '../../data/records';
import { attempt, commit } from '../../data/save';
import type { WorkspaceService } from '../../data/workspace-service';
import { withRecordsUnchanged } from '../../domain/players/removal/references';
import { playerDependencyInfo } from '../../domain/players/roster';
import { closeModal, modal } from '../../page/dialog';
import { toast } from '../../page/toast';
import { cancelButton, dialogError, finishDialog, showError } from '../dialogs';
import { vq21RemovePlayer, vq21SharedPlayer } from '../removal';
import { dropMissingPlayers, endSelection, rosterSelection } from './selection';

declare module '../../core/neighbours' {
  interface Neighbours {
    VqMatchWorkspace: WorkspaceService;
  }
}

/**
 * Ids of players who no longer exist are dropped first. The array is a snapshot, so later changes
 * to the selection do not alter it.
 */
function selectedIds(): PlayerId[] {
  dropMissingPlayers();
  return [...rosterSelection.ids];
}

const namesOf = (ids: PlayerId[]) => ids.map(nameOf).join(', ');

/**
 * A shared player is never deleted from here, whatever the records say; the dependency check is
 * then not even asked.
 */
const mayBeDeleted = (id: PlayerId) => !vq21SharedPlayer(id) && playerDependencyInfo(id).canPermanentDelete;

/**
 * Only a forecast for the dialog: nothing is removed here, and `removeSelected` decides again for
 * each player once the host confirms.
 */
function p248DeleteSelection(): void {
  const ids = selectedIds();
  const deleted = withRecordsUnchanged(() => ids.filter(mayBeDeleted));
  // Archived is whatever is not deleted, so each selected player is named in exactly one of the
  // two groups.
  const archived = ids.filter(id => !deleted.includes(id));
  modal(html`
    <h2>Remove selected players?</h2>
    <p>${archived.length} will be archived: hidden from new games everywhere after sync, with history kept.</p>
    ${archived.length > 0 && html`<p class="notice">${personName(namesOf(archived))}</p>`}
    ${
      deleted.length > 0 &&
      html`<p class="notice error">${deleted.length} unused, never-synced players will be deleted only from this device: ${namesOf(deleted)}.</p>`
    }
    <p class="note">Existing games, results and statistics stay intact. Offline archives wait for sync.</p>
    ${dialogError()}
    <div class="button-row">
      ${cancelButton()}
      <button type="button" class="danger" id="p248-confirm">Confirm removal</button>
    </div>`);
}

/** Decides anew for each player, and stops at the first who cannot be removed. The caller saves. */
export function removeSelected(): { archived: number; deleted: number; stopped?: string } {
  // The two keys are also the answers `vq21RemovePlayer` gives, which is how its result can pick
  // the counter to raise.
  const done = { archived: 0, deleted: 0 };
  // Walks the live set while taking entries out of it. A JavaScript set allows this and skips none
  // of the remaining ids.
  for (const id of rosterSelection.ids) {
    try {
      done[vq21RemovePlayer(id)] += 1;
    } catch (error) {
      return { ...done, stopped: `Stopped at ${nameOf(id)}: ${messageOf(error)}` };
    }
    // Comes after the removal, so a player who is refused stays selected. With `e`, `a`, `d`, `f`
    // and a refusal at `d`, the set keeps `d` and `f`, and confirming again goes on from there.
    rosterSelection.ids.delete(id);
  }
  // Reached only when nobody was refused; after a stop the page stays in selection mode.
  rosterSelection.selecting = false;
  return done;
}

/**
 * A full run finishes the dialog. A run that stopped has still removed the players before the
 * stop, so these are saved first and the dialog stays open with the counts and the reason.
 */
function confirmRemoval(): void {
  const { archived, deleted, stopped } = withRecordsUnchanged(removeSelected);
  if (!stopped) {
    finishDialog(`${archived} archived; ${deleted} local players deleted. Shared archives wait for sync.`);
    return;
  }
  try {
    commit();
  } catch (error) {
    // If saving fails, the dialog is closed before the error travels on, so the counts are never
    // shown as done.
    closeModal();
    throw error;
  }
  showError(`${archived} archived, ${deleted} deleted. ${stopped}`);
}

/**
 * The first in the order of selection, or undefined when nobody is in play.
 */
const firstInPlay = (ids: PlayerId[]) =>
  withRecordsUnchanged(() => ids.find(id => playerDependencyInfo(id).hasActiveDependency));

/**
 * Stricter than the league's removal: one player in an unfinished event blocks the whole group,
 * and the dialog does not open.
 */
function p7117RemoveFromTablet(): void {
  const ids = selectedIds();
  const inPlay = firstInPlay(ids);
  if (inPlay) {
    toast(
      `${nameOf(inPlay)} is still in an unfinished event. Finish or leave that event before removing them.`,
      'warn',
    );
    return;
  }
  modal(html`
    <h2>Remove from this tablet?</h2>
    <p class="notice">${personName(namesOf(ids))}</p>
    <p>These players will be hidden here. League profiles, photos and results on other devices stay unchanged. Local match history is kept.</p>
    ${dialogError()}
    <div class="button-row">
      ${cancelButton()}
      <button type="button" class="danger" id="p7117-confirm">Remove from this tablet</button>
    </div>`);
}

/** Hides all of them, stored and drawn, or throws and hides none. The league is told nothing. */
export function hideOnDevice(ids: PlayerId[]): void {
  // Asked again because an event may have begun while the dialog was open.
  if (firstInPlay(ids)) throw new Error('A selected player is now in an unfinished event.');
  // Players without a canonical id, or a missing sync neighbour, give nothing here and are
  // filtered out: of `d` and `e`, where only `d` is shared, one id remains.
  const sharedIds = ids.map(id => neighbour('VqM22Sync')?.playerCanonicalId?.(id)).filter(Boolean);
  neighbour('VqMatchWorkspace')?.removeRetainedPlayers(sharedIds);
  // These are the values the undo step puts back. That works because the change below builds a new
  // array, new player objects and a new removals record, and leaves the old ones untouched.
  const { players, localPlayerRemovals } = state;
  const removals = ids.map(id => [id, { removedAt: nowISO(), deviceOnly: true }]);
  attempt(
    () => {
      state.localPlayerRemovals = { ...localPlayerRemovals, ...Object.fromEntries(removals) };
      state.players = players.map(player =>
        ids.includes(player.id) ? { ...player, active: false, hiddenOnDevice: true } : player,
      );
    },
    () => Object.assign(state, { players, localPlayerRemovals }),
  );
}

/**
 * Reads the selection afresh instead of keeping the ids from the dialog. On an error both dialog
 * and selection remain, so the host can try again; the selection ends only after the hiding has
 * succeeded.
 */
function confirmHiding(): void {
  try {
    hideOnDevice(selectedIds());
  } catch (error) {
    showError(messageOf(error));
    return;
  }
  endSelection();
  closeModal();
  toast('Removed from this tablet. League players are unchanged.', 'good');
}

// Both removals take two presses: the first button opens a dialog that tells the consequences, and
// the confirm button inside it does the work.
onClick('#p248-delete', p248DeleteSelection);
onClick('#p248-confirm', confirmRemoval);
onClick('#p7117-remove-local', p7117RemoveFromTablet);
onClick('#p7117-confirm', confirmHiding);
