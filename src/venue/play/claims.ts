/** What the buttons of the round lists do: take a match, go on with it, or cancel it. */

import { onClick } from '../../core/controls';
import { $ } from '../../core/dom';
import { html, personName } from '../../core/markup';
import { remembered } from '../../core/memory';
import { ops } from '../../core/operations';
import { isUnplayedOrRunning, type VenueMatch } from '../../domain/nights/shared-night';
import { askToConfirm } from '../../page/ask';
import { closeModal, modalOpen, vqCloseOwnedDialog, vqMountOwnedDialog } from '../../page/dialog';
import { backLayers } from '../../page/layers';
import { toast } from '../../page/toast';
import { onAction, refuse } from '../actions';
import { client, codeOf, explain, freshMatch, sync } from '../client';
import { m22MatchPlayersLabel } from '../labels';
import { vq51BusyPlayerMessage, vq51PlayerConflict } from '../panels/rounds';
import { isFree, isOwn } from '../record';
import { claimAndOpen, m22OpenRemote, m22OpenRemoteMatch } from './opening';

const CONFIRMATION = 'vq51-play-confirm';

function confirmationPanel(match: VenueMatch): HTMLElement {
  const panel = Object.assign(document.createElement('div'), { id: CONFIRMATION, className: 'modal-wrap' });
  panel.dataset.vqSyncDialog = '';
  panel.innerHTML = String(html`
    <section class="modal" data-vq-dialog-content aria-label="Play on this device?">
      <div>
        <div class="eyebrow">Tonight’s match</div>
        <h2>Play on this device?</h2>
      </div>
      <p class="venue-players">${personName(m22MatchPlayersLabel(match))}</p>
      <p class="note">This device will keep score for this match.</p>
      <div class="button-row">
        <button type="button" data-vq51-cancel>Cancel</button>
        <button type="button" class="primary" data-vq51-start>Start match</button>
      </div>
    </section>`);
  return panel;
}

/**
 * Holds the answer function of the question that is open. The buttons, the back layer and a newer
 * question all reach the dialog through it; before the first question it does nothing.
 */
const asking = remembered(() => ({ answer: (_start: boolean): void => {} }));

function vq51ConfirmPlay(match: VenueMatch): Promise<boolean> {
  // Declines a question that is still open, so that its promise settles and its panel goes before
  // another with the same id is mounted.
  asking.answer(false);
  const panel = vqMountOwnedDialog(confirmationPanel(match), '[data-vq51-cancel]');
  return new Promise(resolve => {
    // If the panel is taken out of the page by other means, this counts as Cancel. Without it the
    // promise would never settle and `playHere` would wait forever.
    const gone = new MutationObserver(() => panel.isConnected || close(false));
    const close = (start: boolean) => {
      // Disconnected first, so that removing the panel here does not set off the observer. A later
      // call cannot change the answer, as a promise keeps its first one.
      gone.disconnect();
      vqCloseOwnedDialog(panel);
      resolve(start);
    };
    gone.observe(document.body, { childList: true });
    asking.answer = close;
  });
}

onClick('data-vq51-start', () => asking.answer(true));
onClick('data-vq51-cancel', () => asking.answer(false));
// Returns whether the question was open, and so whether this layer had something to close; going
// back counts as Cancel.
backLayers.playConfirmation = () => {
  const open = $(`#${CONFIRMATION}`) !== null;
  if (open) asking.answer(false);
  return open;
};

/**
 * Conflicts are checked before the question, so nobody is asked about a match that cannot start.
 */
async function playHere(match: VenueMatch): Promise<void> {
  const venue = client().venueState();
  if (vq51PlayerConflict(venue, match)) throw new Error(vq51BusyPlayerMessage(venue, match));
  // Redraws only if the player agreed but the match did not open. After Cancel nothing has
  // changed.
  if ((await vq51ConfirmPlay(match)) && !(await claimAndOpen(match))) ops.renderApp();
}

onAction('data-vq48-play-here', id => {
  const match = freshMatch(id);
  // An imported night lists its matches before anybody has signed in.
  if (!match && !client().sessionInfo()) throw new Error('Sign in as the host or register this board first.');
  // A match that is gone and one that is no longer free get the same message; the sign-in case has
  // been told apart above.
  if (!match || !isFree(match)) throw new Error('This match is already being played on another device.');
  return playHere(match);
});

const TAKEN = 'Someone already picked this up or changed the match. Refresh the round list.';
const TAKEN_CODES = ['stale_revision', 'match_not_ready', 'match_already_started'];
/**
 * These codes all mean that the list was out of date, so they share one sentence. Other errors
 * keep their own explanation.
 */
const explainOnBoard = (error: unknown) => (TAKEN_CODES.includes(codeOf(error)) ? TAKEN : explain(error));

/**
 * Looks the match up again at the moment of the tap, since the row may have been drawn from older
 * data.
 */
function listedMatch(id: string): VenueMatch {
  const match = freshMatch(id);
  if (!match) throw new Error('The match changed. Refresh the round list.');
  return match;
}

function claim(id: string): Promise<void> {
  const match = listedMatch(id);
  if (!isFree(match)) throw new Error(TAKEN);
  return playHere(match);
}

/**
 * Refreshes before looking, so that the status check and the revision rest on recent data, and
 * again afterwards, so that the redrawn list shows the cancellation.
 */
async function cancel(id: string): Promise<void> {
  await client().refreshRecovery();
  const match = listedMatch(id);
  // Only an unplayed or running match can be cancelled; one that awaits approval already has a
  // result to be decided.
  if (!isUnplayedOrRunning(match)) throw new Error('This match is already terminal or awaiting result review.');
  const question =
    'Cancel this match? It will be terminal, nobody will finish it, and it will add nothing to stats. This is different from Free board, which returns the match to the queue.';
  if (!askToConfirm(question)) return;
  // Sends the revision just looked up. If the call fails with 'stale_revision', the player sees
  // the `TAKEN` message.
  await client().cancelMatch(match.id, match.revision);
  toast('Match cancelled. It will not count in stats.', 'good');
  await client().refreshRecovery();
  ops.renderApp();
}

onAction('data-vq38-claim', claim, explainOnBoard);
onAction('data-vq38-cancel', cancel, explainOnBoard);
onAction('data-m22-open-remote', id => {
  // The button stands in a tournament's live view too.
  if (modalOpen()) closeModal();
  return m22OpenRemote(id);
});

// Tries the ways back in order: a claim in sync, then the saved match, then the claim once more.
// Each stops the rest when it succeeds, and the final refusal appears only if none did.
onClick('data-vq54-continue-match', id => {
  if (sync()?.claimInVantor?.(id)) return;
  const match = freshMatch(id);
  if (!match) return refuse('The saved match is not available. Refresh the League Night.');
  if (!isOwn(match)) {
    refuse('This match is now being played on another device.');
    // Redraws as well, because the row still offers to continue a match that this device no longer
    // owns.
    return ops.renderApp();
  }
  // A claim that is being repeated opens the match itself.
  if (m22OpenRemoteMatch(match) || sync()?.claimInVantor?.(id)) return;
  refuse(
    'The saved score could not be reopened. Use View Night → Advanced / recovery to release the match without deleting the League Night.',
  );
});
