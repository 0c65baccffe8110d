/** Every page with the screen that draws it. */

import { renderLeagues } from '../competition/leagues/hub';
import { beginNightForm } from '../competition/night-form/draft';
import { renderNewNight } from '../competition/night-setup/screen';
import { renderTournamentDetail } from '../competition/tournament/detail';
import { renderTournaments } from '../competition/tournament/hub';
import { resetTournamentDraft } from '../competition/tournament-setup/draft';
import { renderNewTournament } from '../competition/tournament-setup/page';
import type { Markup } from '../core/markup';
import { isBoardDevice } from '../domain/nights/shared-night';
import { renderPlayers } from '../roster/list/screen';
import { v48RenderPlayerProfile } from '../roster/profile/screen';
import { enterGameSelector, renderGameSelector } from '../setup/picker/picker';
import { renderAchievements } from '../stats/achievements/page';
import { renderHistory } from '../stats/history/page';
import { renderRecords } from '../stats/records/page';
import { v48StatsMoved } from '../stats/signpost';
import { venuePage } from '../venue/panels/panel';
import { renderCurrent } from './hubs/current';
import { renderHome } from './hubs/home';
import { renderMore } from './hubs/play-hub';
import { resetSettingsDraft } from './settings/draft';
import { renderSettings } from './settings/page';

/**
 * What `renderApp` needs of a page. It calls `enter` only when the page differs from the one last
 * drawn, so a redraw of the same page keeps its draft, and the first draw after a start skips it
 * too. Then it turns the result of `render` into the markup of the main region.
 */
export interface Screen {
  /** Markup from records and drafts; it changes nothing. */
  render(): Markup;
  /** Runs once when the page is entered from another, before it is drawn. */
  enter?(): void;
}

/**
 * Keyed by the value of `state.ui.page`. Pages with a form or draft prepare it in `enter`, not in
 * `render`, because `render` runs again at every redraw and would wipe what was typed. Home
 * chooses between its two screens at each draw, so it follows a change of the device's role.
 * `screenOf` looks up own keys only, so a page called 'toString' falls back to Home instead of
 * finding an inherited function. A new page also belongs in one of the page lists of
 * `screen-marks.ts`, or it goes without the primary shell classes.
 */
const routes: Record<string, Screen> = {
  home: { render: () => (isBoardDevice() ? venuePage() : renderHome()) },
  current: { render: renderCurrent },
  games: { render: renderGameSelector, enter: enterGameSelector },
  'new-night': { render: renderNewNight, enter: beginNightForm },
  leagues: { render: renderLeagues },
  tournaments: { render: renderTournaments },
  'new-tournament': { render: renderNewTournament, enter: resetTournamentDraft },
  'tournament-detail': { render: renderTournamentDetail },
  players: { render: renderPlayers },
  'player-profile': { render: v48RenderPlayerProfile },
  achievements: { render: renderAchievements },
  stats: { render: v48StatsMoved },
  records: { render: renderRecords },
  history: { render: renderHistory },
  more: { render: renderMore },
  settings: { render: renderSettings, enter: resetSettingsDraft },
};

/** An old name of the game picker. */
routes.golf = routes.games!;

/** The screen of a page; a page nobody knows shows Home. */
export const screenOf = (page: string): Screen => (Object.hasOwn(routes, page) ? routes[page]! : routes.home!);
