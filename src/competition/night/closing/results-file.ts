/** The ways in which a night's results leave the page: as a file, in the log, in a backup. */
import { nowISO, today } from '../../../core/clock';
import { onClick } from '../../../core/controls';
import { html, type Markup } from '../../../core/markup';
import { nameOf } from '../../../data/document';
import type { MatchRecord, NightRecord } from '../../../data/records';
import { change } from '../../../data/save';
import { matchTitle } from '../../../domain/games/labels/match';
import { leagueById } from '../../../domain/leagues';
import { isEnteredByHand } from '../../../domain/match/result/shared';
import { activeNight, nightById } from '../../../domain/open-play';
import { downloadJSON } from '../../../intake/backup';
import { closeModal } from '../../../page/dialog';
import { exportFile } from '../../../page/export-file';
import { onceOnly } from '../../../page/second-tap';
import { showInHistory } from './close';

/**
 * Turns a match into plain values for the file. Names go in beside the ids, as they read at the
 * time of export, so the file can be understood without the player list. A missing winner or end
 * time is written as null, because JSON.stringify would otherwise drop the key.
 */
const matchResult = (match: MatchRecord) => ({
  id: match.id,
  stage: match.stage,
  game: matchTitle(match),
  players: match.playerIds.map(id => ({ id, name: nameOf(id) })),
  winnerId: match.winnerId ?? null,
  status: match.status,
  completedAt: match.completedAt ?? null,
  manualHostResult: isEnteredByHand(match),
});

/**
 * Matches go out whatever their status, cancelled ones included, so a reader has to look at
 * `status` before counting a result.
 */
function exportNightResults({ id, date, season, status, leagueId, matches }: NightRecord): void {
  // A night with no league, or one whose league can't be found or has no name, gets the fixed
  // name, so `league` is filled either way.
  const results = {
    schema: 'vq-vantor-results-v1',
    exportedAt: nowISO(),
    league: leagueById(leagueId)?.name || 'Wenlo & Darts',
    night: { id, date, season, status },
    matches: matches.map(matchResult),
  };
  // A night without a date takes today's for the file name only; the `date` inside stays as it
  // was.
  exportFile(`Vq-Vantor-Results-${date || today()}.json`, JSON.stringify(results, null, 2));
}

export const exportResultsButton = ({ id }: NightRecord): Markup =>
  html`<button type="button" data-vq10-export-results="${id}">Export Results</button>`;

export const resultActions = (night: NightRecord): Markup => html`
  <div class="button-row">
    <button type="button" data-vq10-view-vantor-log>View Vantor Log</button>
    ${exportResultsButton(night)}
    <button type="button" data-vq10-save-backup>Save Backup</button>
  </div>
  <p class="note" id="backup-export-status" aria-live="polite"></p>`;

onClick('data-vq10-view-vantor-log', () => {
  // Without an active night the click still closes the dialog, but History is not opened.
  const night = activeNight();
  closeModal();
  if (night) change(() => showInHistory(night));
});
onceOnly.add('data-vq10-export-results').add('data-vq10-save-backup');
onClick('data-vq10-export-results', id => {
  // The button carries its night's id, so a night that is no longer the active one can be exported
  // too. An empty id falls back to the active night.
  const night = id ? nightById(id) : activeNight();
  if (night) exportNightResults(night);
});
onClick('data-vq10-save-backup', downloadJSON);
