/** Deleting a Golf game, and the questions before it. */
import { html, type Markup } from '../../core/markup';
import { nameOf, state } from '../../data/document';
import type { GolfGame, Id } from '../../data/records';
import { change } from '../../data/save';
import { sharedPlay } from '../../domain/match/result/shared';
import { stageOfGolf } from '../../domain/match/taking-back/reopen';
import { golfById, nightById, openNight, restoreBackgroundSession } from '../../domain/open-play';
import { holdsRecord, recordLost } from '../../match-end/leaving/deletion';
import { askToConfirm } from '../../page/ask';
import { modal } from '../../page/dialog';
import { toast } from '../../page/toast';
import { golfHoleLabel } from './rules/courses';

/** Its stage can be started anew. Not saved here. */
export function removeGolf(game: GolfGame): void {
  // The night and the stage are looked up while the game is still in the list, before anything is
  // taken away.
  const [night, plan] = [nightById(game.leagueNightId), stageOfGolf(game)];
  // Filtering by id builds a new list, so a reference to the old `state.golfGames` array still
  // holds the deleted game.
  state.golfGames = state.golfGames.filter(({ id }) => id !== game.id);
  // A game that belongs to a stage gives it back: link and winner are cleared together with the
  // status, so the stage does not go on pointing at an id that is gone.
  if (plan) Object.assign(plan, { golfGameId: null, status: 'not-started', winnerId: null });
  // This runs after the removal, so whatever opens next finds a state without the deleted game.
  if (night) openNight(night);
  else restoreBackgroundSession();
}

/**
 * Pass `confirmed` when the golfer has already agreed, as after a dialog; otherwise the question
 * is asked here, and a refusal changes nothing.
 */
export function deleteGolfGame(game: GolfGame | undefined, confirmed = false): void {
  if (!game || !(confirmed || askToConfirm('Delete this unfinished Golf game and scorecard?'))) return;
  const night = nightById(game.leagueNightId);
  // When `discard` answers true, the deletion stops here: this function neither removes the game
  // nor shows its toast.
  if (night && sharedPlay.discard(night, game)) return;
  // `removeGolf` does not save, so it has to run inside `change`.
  change(() => removeGolf(game));
  toast('Golf game deleted', 'good');
}

/**
 * Both dialogs share this notice and differ only in the consequence they pass in. A game without
 * `participantIds` gets an empty line of names instead of an error.
 */
const summary = (game: GolfGame, consequence: string): Markup => html`
  <div class="notice">
    <p>
      <strong>${golfHoleLabel(game.currentHoleKey)}</strong> ·
      <span data-vq-no-translate>${(game.participantIds ?? []).map(nameOf).join(' · ')}</span>
    </p>
    <p>${consequence}</p>
    ${recordLost(game)}
  </div>`;

/**
 * Only asks. Nothing is deleted until the danger button is pressed, and that button carries the
 * game's id, not the game itself.
 */
export function confirmDeleteGolf(id: Id | undefined): void {
  const game = golfById(id);
  if (!game) return void toast('That Golf game is no longer active', 'bust');
  const plan = stageOfGolf(game);
  const consequence = plan
    ? `Wenlo & Darts Stage ${plan.number} will return to Ready.`
    : 'The saved League Night in the background will not be deleted.';
  // The id is read from the game that was found, so the button refers to a game that existed when
  // the dialog opened.
  modal(html`
    <h2>Delete Golf game?</h2>
    <p>This permanently removes the unfinished scorecard and every dart recorded in it.</p>
    ${summary(game, consequence)}
    <div class="button-row">
      <button type="button" data-close-modal>Keep Game</button>
      <button type="button" class="danger" data-confirm-delete-golf="${game.id}">Delete Golf Game</button>
    </div>`);
}

/**
 * Chooses between two dialogs. A missing game gets the same message as a complete one, and a game
 * for which `holdsRecord` is true goes to the fuller warning, which looks it up again by id.
 */
export function v46AbandonGolf(game: GolfGame | undefined): void {
  if (!game || game.status === 'complete') return void toast('Completed Golf is managed from History', 'bust');
  if (holdsRecord(game)) return void confirmDeleteGolf(game.id);
  modal(html`
    <h2>Delete ongoing Golf game?</h2>
    <p>This will remove this unfinished Golf game and it will no longer be available to resume.</p>
    ${summary(game, 'Other resumable games and completed History are not affected.')}
    <div class="button-row">
      <button type="button" data-close-modal>CANCEL</button>
      <button type="button" class="danger" data-confirm-delete-golf="${game.id}">DELETE</button>
    </div>`);
}
