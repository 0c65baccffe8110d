/** The Play route: the scorer of the open match, the overview of what it belongs to, or the Play hub. */

import { vantorCompletePanel } from '../../competition/night/closing/complete-panel';
import { renderLeagueNight } from '../../competition/night/page';
import { html, type Markup, trusted } from '../../core/markup';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import { isBoardDevice } from '../../domain/nights/shared-night';
import { activeGolf, activeNight, openMatch } from '../../domain/open-play';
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
  const { ui, golfGames, currentGolfId } = state;
  const finished = golfGames.find(game => game.id === currentGolfId && game.status === 'complete');
  if (finished && ui.currentKind === 'golf') return withCompletion(renderGolfDetail(finished));

  const [night, golf] = [activeNight(), activeGolf()];
  const idle = !night && !golf && !ui.nightMatchId;
  if (ui.playHub || (idle && !isBoardDevice())) return withCompletion(v44PlayHub());
  const match = openMatch();
  if (night && match) return trusted(ops.renderMatchScorer(night, match));
  if (golf && (ui.currentKind === 'golf' || !night)) return renderGolfGame(golf);
  // A board has no night to run, and the copy of one match is none.
  if (night?.vqVenueProxy || (isBoardDevice() && night?.mode !== 'casual')) return venuePage();
  if (!night) return noActiveGame();
  // A tournament's match that was saved for later is found again on the tournament's page.
  if (night.mode === 'tournament') return v44PlayHub();
  return night.mode === 'casual' ? renderCasualOverview(night) : renderLeagueNight(night);
}
