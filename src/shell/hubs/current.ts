/** The Play route: the scorer of the open match, the overview of what it belongs to, or the Play hub. */

import { vantorCompletePanel } from '../../competition/night/closing/complete-panel';
import { renderLeagueNight } from '../../competition/night/page';
import { html, type Markup, trusted } from '../../core/markup';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import { isBoardDevice } from '../../domain/nights/shared-night';
import { activeNight, openMatch, openPlay } from '../../domain/open-play';
import { renderGolfDetail, renderGolfGame } from '../../games/golf';
import { renderCasualOverview } from '../../match-end/overview';
import { venuePage } from '../../venue/panels/panel';
import { noActiveGame, v44PlayHub } from './play-hub';

/** A night whose matches are all resolved says so under the Play hub and a Golf result too. */
function withCompletion(screen: Markup): Markup {
  const night = activeNight();
  return html`${screen}${night?.mode === 'league' && !openMatch() && vantorCompletePanel(night)}`;
}

export function renderCurrent(): Markup {
  const { playHub, nightMatchId } = state.ui;
  const { night, match, golf } = openPlay();
  if (golf?.status === 'complete') return withCompletion(renderGolfDetail(golf));
  if (golf) return renderGolfGame(golf);
  if (night && match) return trusted(ops.renderMatchScorer(night, match));
  const idle = !night && !nightMatchId;
  if (playHub || (idle && !isBoardDevice())) return withCompletion(v44PlayHub());
  // A board has no night to run, and the copy of one match is none.
  if (night?.vqVenueProxy || (isBoardDevice() && night?.mode !== 'casual')) return venuePage();
  if (!night) return noActiveGame();
  // A tournament's match that was saved for later is found again on the tournament's page.
  if (night.mode === 'tournament') return v44PlayHub();
  return night.mode === 'casual' ? renderCasualOverview(night) : renderLeagueNight(night);
}
