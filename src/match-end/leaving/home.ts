/** The ways from a scorer back to Home, and to the night that its match belongs to. */
import { onClick } from '../../core/controls';
import { ops } from '../../core/operations';
import { change } from '../../data/save';
import { v6536ResetFreshSetup } from '../../domain/fresh-setup';
import { ui6511SealCasual } from '../../domain/match/result/casual';
import { activeNight, leavePlay, openMatch, openNight } from '../../domain/open-play';
import { backToEvent, rcExitTournamentScorer } from './continue';

declare module '../../core/operations' {
  interface Operations {
    /** HOME of a scorer. A casual game that is over becomes history on the way. */
    vqGoHomeFromScorer(): void;
  }
}

ops.vqGoHomeFromScorer = () => {
  const match = openMatch();
  change(() => {
    if (match?.status === 'completed') {
      ui6511SealCasual(activeNight(), match);
      v6536ResetFreshSetup();
    }
    leavePlay({ page: 'home' });
  });
  window.scrollTo(0, 0);
};

/** Closes the open match; its night, or its tournament, is shown. */
export function backToNight(): void {
  change(() => {
    const night = activeNight();
    if (night?.mode === 'tournament') rcExitTournamentScorer();
    else if (night?.vqVenueProxy) backToEvent(night);
    else if (night) openNight(night);
  });
}

onClick('data-vq-scorer-home', () => ops.vqGoHomeFromScorer());
onClick('#back-to-night', backToNight);
onClick('#rc-tournament-exit', backToNight);
onClick('#league-exit', () => {
  const night = activeNight();
  if (night) change(() => openNight(night));
});
