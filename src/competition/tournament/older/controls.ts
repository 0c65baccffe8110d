/** What the buttons of an older tournament's page do. */
import { randomBelow } from '../../../core/clock';
import { onClick } from '../../../core/controls';
import { html } from '../../../core/markup';
import type { Id, PlayerId, TournamentRecord } from '../../../data/records';
import { change, commit } from '../../../data/save';
import { drawAnew, toggleWinner, v35BuildGroupKnockout } from '../../../domain/tournaments/older';
import { v35TournamentById } from '../../../domain/tournaments/records';
import { askToConfirm } from '../../../page/ask';
import { modal } from '../../../page/dialog';
import { toast } from '../../../page/toast';
import { playerName } from '../parts';

/** The page tells whose it is: History shows tournaments that `ui.tournamentId` does not name. */
const onShown = (control: string, act: (tournament: TournamentRecord, button: HTMLElement) => void) =>
  onClick(control, (_value, button) => {
    // The button's own record comes from the nearest element around it with `data-tournament`.
    // Without such an element the lookup gets undefined, and where no record is found `act` is not
    // called, so a button on a stale page does nothing.
    const tournament = v35TournamentById(button.closest<HTMLElement>('[data-tournament]')?.dataset.tournament);
    if (tournament) act(tournament, button);
  });

/**
 * Commits only when `toggleWinner` gives a true answer, so a tap that it turns down writes
 * nothing.
 */
function v35SetTournamentWinner(tournamentId: Id, matchId: Id, playerId: PlayerId): void {
  const tournament = v35TournamentById(tournamentId);
  if (tournament && toggleWinner(tournament, matchId, playerId)) commit();
}

function v35RerollTournament(tournament: TournamentRecord): void {
  const question =
    'Randomise the tournament placement? Any recorded tournament winners will be cleared and the draw regenerated.';
  // The question comes before `change`, so a refusal leaves the draw and its winners as they were.
  if (!askToConfirm(question)) return;
  change(() => drawAnew(tournament));
  toast('Tournament placement randomised', 'good');
}

/**
 * The drawn name is only shown; nothing is stored, and the next tap may draw the same player
 * again.
 */
function drawName({ playerIds = [] }: TournamentRecord): void {
  // With no players `randomBelow(0)` gives 0, and the dialog would name a player who is not there.
  if (!playerIds.length) return;
  modal(html`
    <h2>Random Name Draw</h2>
    <p class="drawn-name">${playerName(playerIds[randomBelow(playerIds.length)])}</p>
    <p class="note">Randomly selected from ${playerIds.length} tournament players.</p>
    <div class="button-row"><button type="button" class="primary" data-close-modal>Close</button></div>`);
}

// The attribute's value is the match id, and the player id stands on the same button. `olderSeat`
// writes both, which is what the two `!` rely on.
onShown('data-tourney-win', ({ id }, { dataset }) =>
  v35SetTournamentWinner(id, dataset.tourneyWin!, dataset.playerId!),
);
onShown('data-tourney-build-knockout', tournament => {
  if (!v35BuildGroupKnockout(tournament)) return;
  commit();
  toast('Knockout built from group standings', 'good');
});
onShown('data-tourney-reroll', v35RerollTournament);
onShown('data-tourney-draw-name', drawName);
