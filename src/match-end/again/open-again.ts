import type { MatchRecord, NightRecord } from '../../data/records';
import { openNight } from '../../domain/open-play';

/** Puts a match that is played on into the scorer, and its night back into play. */
export function openAgain(night: NightRecord, match: MatchRecord): void {
  if (night.mode !== 'tournament') Object.assign(night, { status: 'active', results: null, currentMatchId: match.id });
  openNight(night, match);
}
