/** Two removals that must ask the shared state first: of a practice night for good, and of a match's copy from this device. */
import { onClick } from '../../core/controls';
import { messageOf } from '../../core/errors';
import { html } from '../../core/markup';
import { state } from '../../data/document';
import type { NightRecord } from '../../data/records';
import { change } from '../../data/save';
import { sharedPlay } from '../../domain/match/result/shared';
import { vq45RemoveNightLocal } from '../../domain/nights/removal';
import { leaveNight, nightById, openPlayHub } from '../../domain/open-play';
import { askToConfirm } from '../../page/ask';
import { closeModal, modal } from '../../page/dialog';
import { toast } from '../../page/toast';
import { onAction, telling } from '../actions';
import { client, sync } from '../client';
import { isOpenInLeague } from '../record';

/** False when the host declines. An error says why the night stays. */
async function vq42DeletePracticeNight(night: NightRecord | undefined): Promise<boolean> {
  // An undefined night fails this same test, so the code below can rely on having one.
  if (night?.nightType !== 'practice') throw new Error('Only nights created as Practice can be permanently deleted.');
  // The service knows the night by its canonicalId, which is found through the sync entry of the
  // local id. Without it there is nothing to delete there.
  const entry = sync()?.nightSyncEntry?.(night.id);
  if (!entry?.canonicalId) throw new Error('Sync this Practice Night before deleting it from the server.');
  const question =
    'Permanently delete this Practice Night from the server? This removes its test matches and results and cannot be undone.';
  if (!askToConfirm(question)) return false;
  // The server goes first. If it refuses, the error leaves the function before the local copy is
  // touched. The revision from the sync entry goes along with the id.
  await client().deletePracticeNight(entry.canonicalId, entry.revision);
  // Removing the night and leaving its page happen in one change.
  change(() => {
    vq45RemoveNightLocal(night);
    openPlayHub();
  });
  toast('Practice Night permanently deleted', 'good');
  return true;
}

onAction(
  'data-vq42-delete-practice',
  id => vq42DeletePracticeNight(nightById(id)),
  error => messageOf(error) || 'Could not delete Practice Night',
);

/**
 * Collects the ids under which work for this night may be queued: its own, those of its matches,
 * and those of golf games linked from either side. Plans without a golf game add nothing.
 * Duplicates do not matter, because the result is just searched.
 */
function idsIn(proxy: NightRecord): unknown[] {
  const games = state.golfGames.filter(game => game.leagueNightId === proxy.id);
  const stageGames = (proxy.stagePlans ?? []).flatMap(plan => plan.golfGameId ?? []);
  return [...[proxy, ...proxy.matches, ...games].map(record => record.id), ...stageGames];
}

/** Its scores stay in the document. An error says why it stays in the list. */
export function vq108DismissSavedMatch(proxy: NightRecord | undefined): true {
  if (!proxy?.vqVenueProxy) throw new Error('Only a saved match can be dismissed here.');
  const queue = sync()?.loadSide?.()?.queue;
  // An unreadable queue is not taken for an empty one, since unsent work could then not be ruled
  // out.
  if (!Array.isArray(queue)) throw new Error('Sync data is unavailable. Keep this saved match and retry.');
  const ids = idsIn(proxy);
  // Any state other than SYNCED counts as unsent. A single such row with one of the collected ids
  // stops the dismissal.
  if (queue.some(row => row.state !== 'SYNCED' && ids.includes(row.localId))) {
    throw new Error('This match has unsent work. Send or export its saved result before dismissing it.');
  }
  if (isOpenInLeague(proxy)) {
    throw new Error('This shared match is still open. Finish it or ask the host to close it first.');
  }
  // The record is marked, not deleted, and then left. The checks above have thrown by now if
  // something was wrong, so a refused dismissal changes nothing.
  change(() => {
    Object.assign(proxy, { status: 'cancelled', vqDismissedSavedMatch: true });
    leaveNight(proxy);
  });
  toast('Saved match dismissed on this device', 'good');
  return true;
}

/**
 * Merely asks. The button carries the id, and the click handler below looks the night up again at
 * that moment.
 */
function vq108ConfirmDismissMatch(proxy: NightRecord): void {
  modal(html`
    <h2>Dismiss saved match?</h2>
    <p>This removes the old match from this device’s active list. Saved scores are retained. The shared league night, players and standings are not deleted.</p>
    <div class="button-row">
      <button type="button" class="danger" data-dismiss-saved-match="${proxy.id}">Dismiss saved match</button>
      <button type="button" data-close-modal>Keep match</button>
    </div>`);
}

// Offers both functions through sharedPlay, so domain code can call them without importing this
// module.
Object.assign(sharedPlay, { vq108DismissSavedMatch, vq108ConfirmDismissMatch });

// The dialog closes after a dismissal that returned true. When a check throws, closeModal is not
// reached and the question stays.
onClick(
  'data-dismiss-saved-match',
  id => void telling(() => vq108DismissSavedMatch(nightById(id)) && closeModal(), messageOf),
);
