/** Where the buttons of the League Hub lead. */
import { onClick } from '../../core/controls';
import { neighbour } from '../../core/neighbours';
import { showChoice } from '../../data/choices';
import { state } from '../../data/document';
import type { Id, UiState } from '../../data/records';
import { historyPage } from '../../domain/history';
import { leagueById } from '../../domain/leagues';

function show(ui: Partial<UiState>): void {
  showChoice(ui);
  // The list and a league's page are one screen to the shell, which would keep its place.
  document.getElementById('main')!.scrollTop = 0;
}

const LINKS: Record<string, (leagueId: Id) => Partial<UiState>> = {
  'data-v47-open-league': leagueHubId => ({ page: 'leagues', leagueHubId }),
  'data-v47-league-back': () => ({ leagueHubId: null }),
  'data-v47-new-league-tournament': tournamentLeague => ({ page: 'new-tournament', tournamentLeague }),
  'data-v47-league-history': historyLeague => ({ ...historyPage(), historyLeague, historyDetail: null }),
  'data-v47-league-records': recordsLeague => ({ page: 'records', recordsLeague }),
};
for (const [control, destination] of Object.entries(LINKS)) onClick(control, id => show(destination(id)));

onClick('data-v47-start-league-night', id => {
  if (!leagueById(id)) return;
  neighbour('VqM15DR3LeagueShell')?.reset?.(id);
  show({ page: 'new-night', newNightType: 'league', newNightLeague: id, statsLeague: id });
});

/** Leads to the form for any kind of night; a league that is remembered would lead to that league's setup. */
onClick('data-start-match-night', () => {
  const { newNightType } = state.ui;
  const ofLeague = newNightType === 'league' || newNightType === 'league-event';
  show({ page: 'new-night', ...(ofLeague && { newNightType: '' }) });
});
