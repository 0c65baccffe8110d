/** Putting right who throws now: before the turn is scored in, or by the older selector that drops unfinished input. */
import { onClick } from '../../core/controls';
import { flag, html, type Markup, type MarkupPart, personName } from '../../core/markup';
import { nameOf } from '../../data/document';
import type { MatchRecord, PlayerId } from '../../data/records';
import { commit } from '../../data/save';
import { throwsNoMore, vqFinished } from '../../domain/match/result/placements';
import { placeOf } from '../../domain/match/result/ranking';
import { activatePlayer, hasSavedHole, ui653CorrectCurrentThrower } from '../../domain/match/throwing/current-thrower';
import { openMatch, ui653ActiveMatch } from '../../domain/open-play';
import { ui653CurrentTurnHasEvidence } from '../../domain/sides/pending-order';
import { isTeamPlay } from '../../domain/sides/sides';
import { type Game, ui653CurrentPlayerId, ui653IsGolf, ui653Order } from '../../domain/sides/thrower';
import { closeModal, modal } from '../../page/dialog';
import { toast } from '../../page/toast';

/**
 * In Golf a player is done once the hole is saved for them; in other games, once they throw no
 * more.
 */
const hasFinished = (game: Game, id: PlayerId) => (ui653IsGolf(game) ? hasSavedHole(game, id) : throwsNoMore(game, id));

/**
 * One flag decides both the notice and the buttons. With evidence in the turn every choice is
 * disabled; without it only players who are already done are. The Set removes repeats from the
 * throwing order, so an order of a, c, b, c gives one button each for a, c and b.
 */
function ui653OpenThrowerCorrection(game: Game): void {
  const fixed = ui653CurrentTurnHasEvidence(game);
  const notice = fixed
    ? html`<p class="notice warning">Undo the active dart or visit evidence first. Recorded scoring will not be relabelled.</p>`
    : html`<p>No dart or visit evidence exists for the active turn. Choose the correct human.</p>`;
  const choice = (id: PlayerId) =>
    html`<button type="button" data-ui653-correct="${id}"${flag('disabled', fixed || hasFinished(game, id))}>${personName(nameOf(id))}</button>`;
  modal(html`
    <h2>Change Current Thrower</h2>
    ${notice}
    <div class="thrower-choices">${[...new Set(ui653Order(game))].map(choice)}</div>
    <div class="button-row"><button type="button" data-close-modal>CANCEL</button></div>`);
}

// The game is looked up at the click, and without one no dialog opens.
onClick('data-ui653-current-thrower', () => {
  const game = ui653ActiveMatch();
  if (game) ui653OpenThrowerCorrection(game);
});

// The game is looked up again, since it may have changed while the dialog was open. If the
// correction is refused, the handler stops early: the dialog stays open, nothing is committed and
// no message appears.
onClick('data-ui653-correct', playerId => {
  const game = ui653ActiveMatch();
  if (!game || !ui653CorrectCurrentThrower(game, playerId)) return;
  closeModal();
  commit();
  toast('Current thrower corrected', 'good');
});

/** For players who throw for themselves; empty otherwise. */
export function turnSelector(game: Game): MarkupPart {
  // Golf, team play and any match not in progress get no selector at all, so callers must be ready
  // for null.
  if (ui653IsGolf(game) || isTeamPlay(game) || game.status !== 'in-progress') return null;
  const current = ui653CurrentPlayerId(game);
  // Two separate checks are used here: throwsNoMore disables the button, while vqFinished decides
  // whether the place is shown after the name, as in "Ann · 2".
  const choice = (id: PlayerId): Markup => {
    const finished = vqFinished(game, id);
    return html`
      <button type="button" data-select-turn="${id}" aria-pressed="${String(id === current)}"${flag('disabled', throwsNoMore(game, id))}>
        ${personName(nameOf(id))}${finished && ` · ${placeOf(game, id)}`}
      </button>`;
  };
  return html`
    <section class="turn-selector">
      <h3>Correct active player</h3>
      <div class="thrower-choices">${game.playerIds.map(choice)}</div>
      <p class="note">Use this if the scorer is on the wrong player. Saved scores stay intact; any unfinished input is cleared.</p>
    </section>`;
}

/**
 * The outcome has three cases. A string is the reason for a refusal and is shown as a message;
 * true means the player was changed, so the match is saved and the change announced; anything
 * else, such as undefined when no match is open, ends without a word. The commit must stay behind
 * the test for true, or a refused change would be saved as well.
 */
function setActivePlayer(match: MatchRecord | undefined, playerId: PlayerId): void {
  const outcome = match && activatePlayer(match, playerId);
  if (typeof outcome === 'string') toast(outcome, 'bust');
  if (outcome !== true) return;
  commit();
  toast(`${nameOf(playerId)} is now active`, 'good');
}

// The match is fetched at the moment of the click; setActivePlayer copes with there being none.
onClick('data-select-turn', playerId => setActivePlayer(openMatch(), playerId));
