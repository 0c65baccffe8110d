/** Whose night it was. */
import { html, type Markup, type MarkupPart, personName } from '../../../core/markup';
import { nameOf } from '../../../data/document';
import type { NightRecord } from '../../../data/records';
import type { StandingsRow } from '../../../domain/nights/records';
import { SHEET_TEAMS } from '../../../domain/nights/scoresheet/lineup';
import { vq46SheetTotals } from '../../../domain/nights/scoresheet/scoresheet';
import { longestWord } from '../../../page/kit';

/** A team where a scoresheet was played, else the first of the standings; nobody where nothing was won. */
export function winnersOf(night: NightRecord, rows: readonly Partial<StandingsRow>[]): string[] {
  const sheet = vq46SheetTotals(night);
  if (!sheet) {
    return rows.filter(row => row.sharedPlacement === 1 && row.totalMatchWins !== 0).map(row => nameOf(row.playerId));
  }
  const most = Math.max(sheet.home, sheet.away);
  return SHEET_TEAMS.filter(team => sheet.played > 0 && sheet[team] === most).map(team => sheet.names[team]);
}

/** The name over everything else; who is level stands there together. `words` say what has ended. */
export function winnerBanner(night: NightRecord, rows: readonly Partial<StandingsRow>[], words: MarkupPart): Markup {
  const names = winnersOf(night, rows);
  const letters = names.reduce((sum, name) => sum + name.length + 2, 0);
  return html`
    <div class="night-winner">
      ${names.length > 0 && html`<p class="names" style="--letters:${letters};--word:${longestWord(...names)}">${names.map((name, place) => [place > 0 && ' ', personName(name)])}</p>`}
      <div>${words}</div>
    </div>`;
}
