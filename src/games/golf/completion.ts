/** The end of a Golf game, or of one of its legs. */
import { nowISO } from '../../core/clock';
import { ops } from '../../core/operations';
import { nameOf } from '../../data/document';
import type { GolfGame, PlayerId } from '../../data/records';
import { commit } from '../../data/save';
import '../../domain/match/throwing/cues';
import { countWonLeg, type LegResult } from '../../domain/match/lifecycle';
import { stageOfGolf } from '../../domain/match/taking-back/reopen';
import { hfFormatForMatch } from '../../domain/match-format';
import { nightById, openGolf, openNight, restoreBackgroundSession } from '../../domain/open-play';
import { toast } from '../../page/toast';
import { isGolfInPlay } from './record';
import { recordGolfLeg } from './rules/legs';
import { golfResultRows } from './rules/scoring';

/**
 * Closes the whole game: result and winner go on the game, the stage is settled if there is one,
 * then the next screen is chosen and everything is saved together.
 */
function finish(game: GolfGame, winnerId: PlayerId): void {
  // Worked out before the winner is written to the game, which is why the winner is passed along.
  const finalResults = golfResultRows(game, winnerId);
  Object.assign(game, { finalResults, winnerId, status: 'complete', completedAt: nowISO() });
  const [night, plan] = [nightById(game.leagueNightId), stageOfGolf(game)];
  // A game that belongs to no stage has no plan to settle.
  if (plan) Object.assign(plan, { golfGameId: game.id, status: 'completed', winnerId });
  // A shared result stays on screen until its scorer has confirmed it.
  if (night?.vqVenueProxy) openGolf(game);
  else if (night) openNight(night);
  // With nothing else to go back to, the result stays on screen.
  else if (!restoreBackgroundSession()) openGolf(game);
  // Saved only now, so that the result, the stage and the newly opened screen land in the same
  // save.
  commit();
  const stage = night ? ` and earns the Stage ${game.leagueStageNumber ?? ''} win` : '';
  toast(`${nameOf(winnerId)} wins Golf${stage}!`, 'good');
}

/**
 * The leg is recorded before it is counted. The answer tells how far the win reaches, and 'match'
 * means that nothing is left to play.
 */
function winLeg(game: GolfGame, winnerId: PlayerId): LegResult {
  ops.hfInitLifecycle(game);
  recordGolfLeg(game, winnerId);
  return countWonLeg(game, winnerId, 'golf');
}

/**
 * Takes a win on the course and decides what it ends. Without a match format, or with its mode
 * 'off', the win ends the game at once; otherwise it is counted as a leg first.
 */
export function completeGolf(game: GolfGame, winnerId: PlayerId): GolfGame {
  const playsLegs = Boolean(game.matchFormat) && hfFormatForMatch(game).mode !== 'off';
  // A game with legs that is not in play is returned untouched, so a second call cannot count the
  // same leg twice.
  if (playsLegs && !isGolfInPlay(game)) return game;
  const won = playsLegs ? winLeg(game, winnerId) : 'match';
  if (won === 'match') {
    finish(game, winnerId);
  } else {
    // The game goes on after this win, so there is a cue instead of a result: 'set' gives the cue
    // 'set-win'.
    ops.hfCue(`${won}-win`);
    commit();
  }
  return game;
}
