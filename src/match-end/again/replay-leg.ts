/** What can be done about a leg that has just been won, before the next one begins. */
import { onClick } from '../../core/controls';
import { html } from '../../core/markup';
import type { NightRecord } from '../../data/records';
import { commit } from '../../data/save';
import { golfPlaces } from '../../domain/match/golf-places';
import { isPaused } from '../../domain/match/lifecycle';
import { vq37ProtectedResult } from '../../domain/match/result/shared';
import { replayWonLeg } from '../../domain/match/taking-back/restart';
import { activeNight, ui653ActiveMatch } from '../../domain/open-play';
import { type Game, ui653IsGolf } from '../../domain/sides/thrower';
import { closeModal, modal } from '../../page/dialog';
import { vq37Review } from '../review';
import { refusedAsShared } from './protection';

/**
 * Has a side effect: a shared result opens the notice as well as giving true. Golf is passed on as
 * a flag because the check covers both kinds of record.
 */
const refused = (match: Game) => refusedAsShared(vq37ProtectedResult(match, ui653IsGolf(match)));

/** Takes the won leg back and has it thrown again; false when nothing is paused, or the result is shared. */
export function vq46RestartLeg(_night: NightRecord | null, match: Game, persist = true): boolean {
  // The pause is tested first, so a match that is still being thrown is turned down without a
  // notice; only a paused and shared one shows the dialog.
  if (!isPaused(match) || refused(match)) return false;
  if (ui653IsGolf(match)) golfPlaces.replayLeg(match);
  else replayWonLeg(match);
  // With persist false the replayed leg stays unsaved, and the caller has to commit it.
  if (persist) commit();
  return true;
}

/**
 * Used by both click handlers below, so that a button pressed after the pause has ended finds no
 * match and does nothing.
 */
const pausedMatch = (): Game | undefined => {
  const match = ui653ActiveMatch();
  return match && isPaused(match) ? match : undefined;
};

function askToReplay(match: Game): void {
  // Refuses before the question, so the user is not asked to confirm something that would then be
  // turned down.
  if (refused(match)) return;
  modal(html`
    <h2>Replay this leg?</h2>
    <p>This removes the result and throws from this leg only. Earlier legs and the match setup are kept.</p>
    <div class="button-row">
      <button type="button" data-close-modal>Cancel</button>
      <button type="button" class="danger" id="vq46-reset-leg-confirm">Reset leg</button>
    </div>`);
}

onClick('data-vq46-leg', action => {
  const match = pausedMatch();
  if (!match) return;
  if (action === 'review') vq37Review(match, ui653IsGolf(match));
  else askToReplay(match);
});

onClick('#vq46-reset-leg-confirm', () => {
  // Looked up again, as the next leg may have begun while the dialog was open. The check for a
  // shared result is also repeated, inside vq46RestartLeg.
  const match = pausedMatch();
  if (!match) return;
  closeModal();
  vq46RestartLeg(activeNight() ?? null, match);
});
