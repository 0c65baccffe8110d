/** A match whose score is given up is ready to be started again; its night stays as it is. */

import type { MatchRecord, NightRecord } from '../../data/records';
import { change } from '../../data/save';
import { sharedPlay } from '../../domain/match/result/shared';
import { unstartMatch } from '../../domain/match/taking-back/restart';
import { refill } from '../../domain/match/taking-back/undo';
import { openNight } from '../../domain/open-play';
import { toast } from '../../page/toast';
import { rcExitTournamentScorer } from './continue';

function m22ResetLocalLeagueMatch(night: NightRecord, match: MatchRecord): true {
  const published = sharedPlay.asPublished(match);
  if (published) refill(match, published);
  else unstartMatch(match);
  if (night.mode === 'tournament') rcExitTournamentScorer();
  else {
    Object.assign(night, { status: 'active', results: null, currentMatchId: null });
    change(() => openNight(night));
    window.scrollTo(0, 0);
  }
  toast('Match score discarded. The League Night is intact.', 'good');
  return true;
}

/** False when nothing was discarded; a failure has told why. */
export async function m22DiscardLeagueMatch(night?: NightRecord | null, match?: MatchRecord | null): Promise<boolean> {
  if (!night || !match || night.mode === 'casual') return false;
  return sharedPlay.discard(night, match) ?? m22ResetLocalLeagueMatch(night, match);
}
