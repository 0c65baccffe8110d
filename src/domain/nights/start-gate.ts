/** What a night says before one of its matches starts. */
import { startSteps } from '../match/start/start';
import { vq120LocalEligibility } from './progress';

startSteps.nightPause = night => {
  if (night.vqPaused) throw new Error('Resume this night before starting a match.');
  if (night.vqConcluded) throw new Error('This night has concluded.');
};

/** The lock of a sequential night's later stages is not its matter: no screen offers their matches. */
startSteps.leagueGate = (night, match) => {
  if (night.mode === 'league' && match.status === 'not-started' && !vq120LocalEligibility(night, match).ok) {
    throw new Error('Wait for a free board and free players. Earlier-stage matches have priority.');
  }
};
