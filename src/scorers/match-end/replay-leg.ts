/** What can be done about a leg that has just been won, before the next one begins. */
import { onClick } from '../../core/controls';
import { html } from '../../core/markup';
import type { MatchRecord, NightRecord } from '../../data/records';
import { commit } from '../../data/save';
import { isPaused } from '../../domain/match/lifecycle';
import { replayWonLeg } from '../../domain/match/restart';
import { vq37ProtectedResult } from '../../domain/match/shared-result';
import { activeNight, openMatch } from '../../domain/open-play';
import { closeModal, modal } from '../../page/dialog';
import { refusedAsShared } from './protection';
import { vq37Review } from './review';

/** Takes the won leg back and has it thrown again; false when nothing is paused, or the result is shared. */
export function vq46RestartLeg(_night: NightRecord | null, match: MatchRecord, persist = true): boolean {
  if (!isPaused(match) || refusedAsShared(vq37ProtectedResult(match)) || !replayWonLeg(match)) return false;
  if (persist) commit();
  return true;
}

const pausedMatch = (): MatchRecord | undefined => {
  const match = openMatch();
  return match && isPaused(match) ? match : undefined;
};

function askToReplay(match: MatchRecord): void {
  if (refusedAsShared(vq37ProtectedResult(match))) return;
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
  if (action === 'review') vq37Review(match);
  else askToReplay(match);
});

onClick('#vq46-reset-leg-confirm', () => {
  const match = pausedMatch();
  if (!match) return;
  closeModal();
  vq46RestartLeg(activeNight() ?? null, match);
});
