/** A Golf game that is over: the page after its last hole, and its page in History. */
import { fmtDate } from '../../../core/clock';
import { html, type Markup, personName } from '../../../core/markup';
import { nameOf } from '../../../data/document';
import type { GolfGame } from '../../../data/records';
import { vqOrdinal } from '../../../domain/match/result/ranking';
import { pageHeading } from '../../../page/page-head';
import { vq37CompletionHtml } from '../../../scorers/match-end/actions';
import { enteredResult } from '../../../scorers/match-end/body';
import { sidePanel } from '../../../scorers/match-end/scoreboard';
import type { GolfResultRow } from '../record';
import { v44GolfFormatInfo } from '../rules/courses';
import { golfResultRows } from '../rules/scoring';
import { golfRunningLog } from './history';
import { golfScorecard } from './scorecards';

function nines(game: GolfGame, { front, back, playoff }: GolfResultRow): string {
  const { key } = v44GolfFormatInfo(game);
  return [key !== 'back9' && `F9 ${front ?? 0}`, key !== 'front9' && `B9 ${back ?? 0}`, playoff && `PO ${playoff}`]
    .filter(Boolean)
    .join(' · ');
}

function standings(game: GolfGame, rows: readonly GolfResultRow[]): Markup {
  const row = (result: GolfResultRow, index: number) => {
    const { position, playerId, total, winner } = result;
    const joint = rows.some(other => other !== result && other.position && other.position === position);
    return html`
      <li class="${winner && 'won'}">
        <small>${joint && 'Joint '}${vqOrdinal(position ?? index + 1)}.</small>
        <span class="name">${personName(nameOf(playerId))} <small>${nines(game, result)}</small></span>
        <strong class="figure">${total}</strong>
      </li>`;
  };
  return html`<ol class="runners-up" style="--rows:${rows.length - 1}">${rows.map(row)}</ol>`;
}

export function renderGolfDetail(game: GolfGame): Markup {
  const rows = game.finalResults?.length ? game.finalResults : golfResultRows(game, game.winnerId);
  const first = rows.find(row => row.playerId === game.winnerId) ?? rows[0];
  const ending = game.playoffRequired ? 'Playoff required' : 'Completed in regulation';
  const lede = [game.season?.label, v44GolfFormatInfo(game).label, ending].filter(Boolean).join(' · ');
  const entered = enteredResult(game);
  const winner =
    first && sidePanel(html`${nameOf(first.playerId)} wins with ${first.total ?? first.measurement}`, undefined, true);
  const page = html`
    ${pageHeading('Completed Darts Golf', game.date && fmtDate(game.date), lede)}
    <div class="match-result field">
      <div class="match-lead">${winner}${!entered && rows.length > 1 && standings(game, rows)}</div>
      ${entered ?? [golfScorecard(game), golfRunningLog(game, false)]}
    </div>`;
  return html`<div class="v6536-completed-results">${vq37CompletionHtml(page, true, game)}</div>`;
}
