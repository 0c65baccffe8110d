/** A night that has been played to its end freezes its results and goes into History. */
import { fmtDate, nowISO, seasonFor, today } from '../../../core/clock';
import { html } from '../../../core/markup';
import { state } from '../../../data/document';
import type { NightRecord } from '../../../data/records';
import { change } from '../../../data/save';
import { historyPage } from '../../../domain/history';
import { allNightDone, syncNightStages } from '../../../domain/nights/progress';
import type { NightResultRow } from '../../../domain/nights/records';
import { venuePlaces } from '../../../domain/nights/shared-night';
import { restoreBackgroundSession } from '../../../domain/open-play';
import { askToConfirm } from '../../../page/ask';
import { modal } from '../../../page/dialog';
import { toast } from '../../../page/toast';
import { resultsRecorded } from '../standings/standings';
import { NO_RESULTS, standingsTable } from '../standings/table';
import { ensureTieGroups } from './ties';
import { winnerBanner } from './winner';

/** Where no game was played, nobody has won the night or a point. Not saved here. */
export function freezeNight(night: NightRecord, rows: NightResultRow[]): void {
  night.results = resultsRecorded(night) ? rows : [];
  night.status = 'complete';
  night.completedAt ??= nowISO();
}

function finalRows(night: NightRecord): NightResultRow[] {
  return ensureTieGroups(night).map((row, place) => ({
    ...row,
    displayOrder: place + 1,
    tieGroup: night.tieGroups!.find(group => group.playerIds.includes(row.playerId))?.id ?? null,
  }));
}

/** Not saved here. */
export function freezeAsPlayed(night: NightRecord): void {
  syncNightStages(night);
  freezeNight(night, finalRows(night));
}

export function showInHistory({ id, season }: NightRecord): void {
  Object.assign(state.ui, { ...historyPage(), historyDetail: { kind: 'league', id } });
  // The list behind it shows the current season, and the night may have begun in the last.
  if (season?.key !== seasonFor(today()).key) state.ui.historySeason = 'all';
}

/** Records open on the league that was played last, unless they show all play. */
export function followInRecords({ leagueId }: NightRecord): void {
  if (leagueId && state.ui.recordsLeague !== 'all') state.ui.recordsLeague = leagueId;
}

export function closeNight(night: NightRecord): void {
  if (!allNightDone(night)) throw new Error('Finish or cancel every match before closing the night.');
  const resumed = change(() => {
    freezeAsPlayed(night);
    followInRecords(night);
    const next = restoreBackgroundSession(night.id);
    if (!next) showInHistory(night);
    return next;
  });
  toast(resumed ? 'Night saved; background game resumed' : 'Night saved to History', 'good');
}

/** Closes the night. Where something else is open the final table lies over it until it has been read. */
export function finishNight(night: NightRecord): void {
  closeNight(night);
  if (state.ui.page === 'history') return;
  const rows = night.results ?? [];
  modal(html`
    <h2>LEAGUE NIGHT COMPLETE</h2>
    ${winnerBanner(night, rows, fmtDate(night.date))}
    ${rows.length ? standingsTable(rows) : html`<p class="note">${NO_RESULTS}</p>`}
    <div class="button-row"><button type="button" class="primary" data-close-modal>Continue</button></div>`);
}

/** A result that waits would be missing from the frozen standings. Tells why, when it refuses. */
export function refusedForApproval(night: NightRecord): boolean {
  const waits = venuePlaces.awaitingApproval(night) > 0;
  if (waits) toast('Approve or resolve every submitted result before finishing the night.', 'bust');
  return waits;
}

export function askToCloseNight(night: NightRecord | undefined): void {
  if (!night || refusedForApproval(night)) return;
  if (askToConfirm('Complete this night and freeze its results?')) finishNight(night);
}
