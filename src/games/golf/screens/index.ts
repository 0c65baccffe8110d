/** Which screen shows a Golf game, and its places in the frames around every game. */
import { html, type Markup } from '../../../core/markup';
import { styleSheet } from '../../../core/styles';
import type { GolfGame } from '../../../data/records';
import { golfPlaces } from '../../../domain/match/golf-places';
import { isPaused } from '../../../domain/match/lifecycle';
import type { Game } from '../../../domain/sides/thrower';
import { familyScreens } from '../../../scorers/family-screens';
import { transitionShell } from '../../../scorers/frame/pause';
import { registerScorer } from '../../../scorers/registry';
import { golfRunningLog } from './history';
import { golfScorecardState } from './panel';
import { renderGolfDetail } from './result';
import { golfScorecard } from './scorecards';
import scorecards from './scorecards.css?inline';
import { golfRecords, golfShell } from './scorer';
import scorer from './scorer.css?inline';

// Runs once as the module loads, as do the registrations below: importing this module is what
// makes Golf available to the shared frames.
styleSheet('vq-golf-scorer', 'scorer', scorer);
styleSheet('vq-golf-scorecards', 'scorer', scorecards);

export { renderGolfDetail };

/**
 * A complete game goes to its result before any pause is considered; the scorer is left for a game
 * that is neither complete nor paused.
 */
export function renderGolfGame(game: GolfGame): Markup {
  if (game.status === 'complete') return renderGolfDetail(game);
  return isPaused(game) ? transitionShell(game, 'golf') : golfShell(game);
}

// Passing false keeps the log read-only here, even while the game is active.
golfPlaces.scorecard = game => html`${golfScorecard(game)}${golfRunningLog(game, false)}`;

// These draw the scorer and its records directly, without the choice by status that renderGolfGame
// makes.
familyScreens.golf = {
  scorer: (_night, game: Game) => golfShell(game as GolfGame),
  log: (game: Game) => golfRecords(game as GolfGame),
};

registerScorer('golf', {
  owner: 'M1.5C/R7 Golf body',
  // The markup is turned into plain text for the registry.
  render: record => String(golfShell(record as GolfGame)),
  scorecardState: golfScorecardState,
  format: 'Vq.MatchFormat',
});
