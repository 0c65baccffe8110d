/** Opening, starting and abandoning a tournament, from any card or page. */
import { onClick } from '../../core/controls';
import { oneOf } from '../../core/json';
import { neighbour } from '../../core/neighbours';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { Id, UiState } from '../../data/records';
import { change, commit, saveSoon } from '../../data/save';
import { leavePlay } from '../../domain/open-play';
import { offerAgain } from '../../domain/tournaments/event-matches';
import { v47TournamentProgress } from '../../domain/tournaments/outcome';
import { v35TournamentById, v50FindEventMatch } from '../../domain/tournaments/records';
import { askToConfirm } from '../../page/ask';
import { toast } from '../../page/toast';
import { livePlaces } from './live-places';

/**
 * Answers the clicks that open, create, abandon or offer again, wherever their buttons are drawn.
 * The value of the clicked data attribute says which tournament, match or place is meant.
 * Navigation goes through one helper that leaves play, saves and draws; abandoning asks first,
 * then removes the record and moves to the hub in one commit.
 */
export function v47AbandonTournament(id: Id): void {
  const tournament = v35TournamentById(id);
  if (!tournament) return;
  if (ops.v47TournamentComplete(tournament)) {
    toast('Completed tournament history cannot be abandoned here', 'bust');
    return;
  }
  // False when nothing was recorded, and the filter below then drops it, so the warning about lost
  // results appears from the first result on.
  const lost = v47TournamentProgress(tournament).done > 0 && 'All results recorded in it are deleted with it.';
  const question = `Abandon ${tournament.name}?\n\nThis removes only this unfinished/resumable tournament record. Completed historical tournaments are not affected.`;
  if (!askToConfirm([question, lost].filter(Boolean).join('\n\n'))) return;
  const { ui } = state;
  state.tournaments = state.tournaments!.filter(other => other !== tournament);
  // Cleared if it points at the removed record, since the detail page looks its tournament up by
  // this id.
  if (ui.tournamentId === id) ui.tournamentId = null;
  ui.page = 'tournaments';
  commit();
  toast('Unfinished tournament abandoned', 'good');
}

/**
 * The target screen is handed to leavePlay, and saving and drawing come after it so that both work
 * with the state it leaves.
 */
function goTo(screen: Partial<UiState>): void {
  leavePlay(screen);
  saveSoon();
  ops.renderApp();
}

onClick('data-open-tournament', tournamentId => goTo({ page: 'tournament-detail', tournamentId }));
// The empty league clears one left over from an earlier visit to the setup.
onClick('data-v47-new-tournament', () => goTo({ page: 'new-tournament', tournamentLeague: '' }));
onClick('data-v47-abandon-tournament', id => {
  if (!livePlaces.showsInsteadOfAbandon(id)) v47AbandonTournament(id);
});
onClick('data-offer-again', ids => {
  // The value is "tournament|stage|match", as the match tile writes it. A missing part becomes an
  // empty string.
  const [tournamentId, stageId = '', matchId = ''] = ids.split('|');
  const event = v35TournamentById(tournamentId)!;
  const { stage, match } = v50FindEventMatch(event, stageId, matchId);
  // Without both the stage and the match there is nothing to offer, and the state stays as it is.
  if (!stage || !match) return;
  change(() => offerAgain(match, event, stage));
  // Runs after the change, so that a sync sees the new offer. It is optional and not waited for.
  void neighbour('VqM22Sync')?.syncNow?.();
});
// "join" is not in the list: it arrives as the fallback, and so does an unknown value.
onClick('data-live-tournaments', place =>
  livePlaces[oneOf(place, ['hosted', 'mine', 'resumeJoined'] as const, 'join')](),
);
