/** The page of one tournament, of either model. */
import { html, type Markup } from '../../core/markup';
import { state } from '../../data/document';
import type { TournamentRecord } from '../../data/records';
import { v35TournamentById } from '../../domain/tournaments/records';
import { pageHeading } from '../../page/page-head';
import { eventBody, eventHead } from './event/page';
import { livePlaces } from './live-places';
import { olderBody, olderHead } from './older/page';
import { hubButton } from './parts';
import { v48TournamentStats } from './statistics';

/**
 * Puts together the page of a single tournament. Whether it has an event version picks the head
 * and body, and whether it belongs to a league picks the shared panel or the host's own task, so
 * the two choices combine freely. The entry point looks the tournament up by the id in the UI
 * state and hands it on.
 */
export function tournamentPage(tournament: TournamentRecord): Markup {
  // The hosted block needs both a staged event and no league, while entering results by hand
  // depends on the league alone.
  const staged = Boolean(tournament.eventVersion);
  return html`
    <div class="tournament-frame">
      ${staged && !tournament.leagueId && livePlaces.hostedBlock(tournament)}
      ${(staged ? eventHead : olderHead)(tournament)}
      <section class="ui657-generic-stage tournament-page" data-tournament="${tournament.id}">
        <div class="leading">
          ${tournament.leagueId ? livePlaces.sharedPanel(tournament) : livePlaces.hostTask(tournament)}
        </div>
        ${(staged ? eventBody : olderBody)(tournament)}
        ${!tournament.leagueId && livePlaces.resultsByHand(tournament)}
        ${v48TournamentStats(tournament)}
      </section>
    </div>`;
}

export function renderTournamentDetail(): Markup {
  // The stored id may be empty or belong to a tournament that was removed. The page then says so
  // and offers the way back to the hub.
  const tournament = v35TournamentById(state.ui.tournamentId);
  return tournament
    ? tournamentPage(tournament)
    : pageHeading(
        'Tournament',
        'Tournament not found',
        'Return to the Tournament Hub.',
        html`<div class="tournament-actions">${hubButton}</div>`,
      );
}
