/** The Play route: the scorer of the open match, the overview of what it belongs to, or the Play hub. */
import { html, type Markup, trusted } from '../core/markup';
import { ops } from '../core/operations';
import { state } from '../data/document';
import type { NightRecord } from '../data/records';
import { activeGolf, activeNight, openMatch } from '../domain/open-play';
import { renderGolfDetail, renderGolfGame } from '../games/golf';
import { pageHeading } from '../page/page-head';
import { renderCasualOverview } from '../scorers/match-end/overview';
import { noActiveGame, v44PlayHub } from './play-hub';

/**
 * Answers a function, so the page is put together when it is drawn and not on import.
 */
const notBuilt = (title: string) => () =>
  html`
  ${pageHeading('Play', title, 'This view is not part of the application yet.')}
  <button type="button" data-page="home">Home</button>`;

/** What the rooms of the single kinds of play draw here. */
export const currentScreens = {
  golfResult: renderGolfDetail,
  golfScorer: renderGolfGame,
  casualOverview: renderCasualOverview,
  leagueNight: notBuilt('League Night') as (night: NightRecord) => Markup,
};

/**
 * The order of the cases decides. The drawing functions are looked up in `currentScreens` at each
 * draw, so an entry exchanged later takes effect.
 */
export function renderCurrent(): Markup {
  const { ui, golfGames, currentGolfId } = state;
  const finished = golfGames.find(game => game.id === currentGolfId && game.status === 'complete');
  // Comes before the hub: a finished golf game is no longer an active one, and its result would
  // otherwise give way to the hub.
  if (finished && ui.currentKind === 'golf') return currentScreens.golfResult(finished);

  const [night, golf] = [activeNight(), activeGolf()];
  // A `nightMatchId` left without its night passes this line and ends at `noActiveGame`, unless
  // golf is open.
  if (ui.playHub || (!night && !golf && !ui.nightMatchId)) return v44PlayHub();
  const match = openMatch();
  if (night && match) return trusted(ops.renderMatchScorer(night, match));
  // With a night and golf both open, `currentKind` chooses; without a night, golf is shown
  // whatever it says.
  if (golf && (ui.currentKind === 'golf' || !night)) return currentScreens.golfScorer(golf);
  if (!night) return noActiveGame();
  return night.mode === 'casual' ? currentScreens.casualOverview(night) : currentScreens.leagueNight(night);
}
