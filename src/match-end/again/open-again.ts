import { state } from '../../data/document';
import type { MatchRecord, NightRecord } from '../../data/records';

/** Puts a match that is played on into the scorer, and its night back into play. */
export function openAgain(night: NightRecord, match: MatchRecord): void {
  state.ui.nightMatchId = match.id;
  // A tournament's match is held by no stored night.
  if (night.mode === 'tournament') return;
  Object.assign(night, { status: 'active', results: null, currentMatchId: match.id });
  state.currentNightId = night.id;
  state.ui.currentKind = night.mode === 'casual' ? 'casual' : 'league';
}
