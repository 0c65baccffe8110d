/** The drawer's restart: of the leg, the hole or the routine that is being played. */
import { onClick } from '../../core/controls';
import { html } from '../../core/markup';
import { commit } from '../../data/save';
import { golfPlaces } from '../../domain/match/golf-places';
import { isPaused } from '../../domain/match/lifecycle';
import { restartLeg } from '../../domain/match/taking-back/restart';
import { activeNight, ui653ActiveMatch } from '../../domain/open-play';
import { isTargetGame, isX01 } from '../../domain/sides/sides';
import { type Game, ui653IsGolf } from '../../domain/sides/thrower';
import { closeModal, modal } from '../../page/dialog';
import { ui653RestartLabel } from '../../scorers/options/restart-label';
import { vq46RestartLeg } from './replay-leg';

/**
 * Names what the dialog says will be restarted. Golf is asked first: a paused golf game gives
 * "leg", because its won leg is replayed, and one in play gives "hole".
 */
function unitOf(game: Game): string {
  if (ui653IsGolf(game)) return isPaused(game) ? 'leg' : 'hole';
  return isX01(game) || isTargetGame(game) ? 'leg' : 'routine / round';
}

/** Without `persist` only the match is changed. */
export function ui653RestartCurrent(game: Game, persist = true): true {
  // The pause is tested before golf, so that a golf game between legs has its won leg replayed and
  // not just a player's hole restarted.
  if (isPaused(game)) {
    // The current leg has been won: its win goes with its throws.
    vq46RestartLeg(activeNight() ?? null, game, persist);
  } else if (ui653IsGolf(game)) {
    golfPlaces.restartPlayer(game);
  } else {
    restartLeg(game);
    if (persist) commit();
  }
  // Says nothing about success: it is also true when vq46RestartLeg refused a shared result, in
  // which case the user has already seen the notice.
  return true;
}

onClick('data-ui653-restart', () => {
  const game = ui653ActiveMatch();
  if (!game) return;
  // One label serves as heading and as button, so the question and the answer read alike.
  const label = ui653RestartLabel(game);
  modal(html`
    <h2>${label}?</h2>
    <p>Only the current ${unitOf(game)} is restarted. Completed history is retained.</p>
    <div class="button-row">
      <button type="button" data-close-modal>CANCEL</button>
      <button type="button" class="danger" id="ui653-confirm-restart">${label}</button>
    </div>`);
});

onClick('#ui653-confirm-restart', () => {
  closeModal();
  // The game is looked up again after the dialog has closed; if none is active by then, nothing is
  // restarted.
  const game = ui653ActiveMatch();
  if (game) ui653RestartCurrent(game);
});
