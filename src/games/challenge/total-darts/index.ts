/** Total Darts takes its place among the games. */
import { familyRules } from '../../../domain/match/families';
import { resultParts } from '../../../match-end/body';
import { familyScreens } from '../../../scorers/family-screens';
import { newTotalDartsEngine, totalEngine } from './engine';
import './play';
import { renderTotalDarts, totalDartsResult, totalDartsRunningLog } from './screen';
import { undoTotalDarts } from './turn';

familyRules['total-darts'] = {
  // The engine's kind is tested as well as the game id, so either is enough to claim a match.
  serves: match => match.challengeGame === 'party-total-darts' || match.engine?.kind === 'total-darts',
  newEngine: newTotalDartsEngine,
  // There is nothing to take back without events; the `?.` allows for a match whose engine is
  // missing.
  canTakeBackWin: match => Boolean(totalEngine(match)?.events.length),
  takeBackWin: undoTotalDarts,
};
familyScreens['total-darts'] = { scorer: renderTotalDarts, log: totalDartsRunningLog };
resultParts['total-darts'] = {
  body: totalDartsResult,
  // Counts won disciplines, with 0 for a player who has no entry.
  score: (match, id) => totalEngine(match).disciplineWins[id] ?? 0,
};
