/** A Golf game that is over: the page after its last hole, and its page in History. */
import { fmtDate } from '../../../core/clock';
import { html, type Markup, personName } from '../../../core/markup';
import { nameOf } from '../../../data/document';
import type { GolfGame } from '../../../data/records';
import { vqOrdinal } from '../../../domain/match/result/ranking';
import { vq37CompletionHtml } from '../../../match-end/actions';
import { enteredResult } from '../../../match-end/body';
import { sidePanel } from '../../../match-end/scoreboard';
import { modal } from '../../../page/dialog';
import { lettersOf } from '../../../page/kit';
import { pageHeading } from '../../../page/page-head';
import type { GolfResultRow, GolfStanding } from '../record';
import { v44GolfFormatInfo } from '../rules/courses';
import { golfStandings } from '../rules/scoring';
import { golfRunningLog } from './history';
import { golfScorecard } from './scorecards';

/**
 * Sums up one golfer's strokes for the small print of a standings row. A nine outside the course
 * is left out, and one that belongs to it but has no figure counts as 0. The playoff shows only
 * when it is not 0: front 27 and playoff 12 on the front nine give "F9 27 · PO 12".
 */
function nines(game: GolfGame, { front, back, playoff }: GolfResultRow): string {
  const { key } = v44GolfFormatInfo(game);
  return [key !== 'back9' && `F9 ${front ?? 0}`, key !== 'front9' && `B9 ${back ?? 0}`, playoff && `PO ${playoff}`]
    .filter(Boolean)
    .join(' · ');
}

/**
 * Lists the golfers in the order golfStandings gave them. In a game of legs each row shows the
 * legs won; otherwise it shows the total, with the nines beside the name.
 */
function standings(game: GolfGame, rows: readonly GolfStanding[]): Markup {
  const row = (result: GolfStanding, index: number) => {
    const { position, playerId, total, winner, won } = result;
    // A place is shared when another row holds the same one, so two golfers at 3 both read "Joint
    // 3rd". The check that the other position is set keeps rows without one, which are numbered by
    // their index, from counting as ties.
    const joint = rows.some(other => other !== result && other.position && other.position === position);
    return html`
      <li class="${winner && 'won'}">
        <small>${joint && 'Joint '}${vqOrdinal(position ?? index + 1)}.</small>
        <span class="name" style="--letters:${lettersOf(nameOf(playerId))}">${personName(nameOf(playerId))} ${won === undefined && html`<small>${nines(game, result)}</small>`}</span>
        <strong class="figure">${won ?? total}</strong>
      </li>`;
  };
  return html`<ol class="runners-up" style="--rows:${rows.length - 1}">${rows.map(row)}</ol>`;
}

/** Who won, everyone's legs or total, and the card, which is of the last leg. */
function outcome(game: GolfGame, more?: Markup): Markup {
  const rows = golfStandings(game);
  // The recorded winner leads. The top row stands in when no row belongs to winnerId.
  const first = rows.find(row => row.playerId === game.winnerId) ?? rows[0];
  // An entered result takes the place of the standings, the card and whatever was passed as more.
  const entered = enteredResult(game);
  // The field won is set only for games of legs, and 0 legs still counts as set, hence the test
  // against undefined and the ?? below.
  const inLegs = first?.won !== undefined;
  const figure = first?.won ?? first?.total ?? first?.measurement;
  const winner = first && sidePanel(`${nameOf(first.playerId)} ${inLegs ? 'won' : 'wins with'}`, figure, true);
  // The number of characters in the leading figure goes to the style, so 39 gives 2.
  return html`
    <div class="match-result field" data-match-result style="--digits:${String(figure).length}">
      <div class="match-lead">${winner}${!entered && rows.length > 1 && standings(game, rows)}</div>
      ${entered ?? [inLegs && html`<h3>Leg ${game.engine?.legNumber}</h3>`, golfScorecard(game), more]}
    </div>`;
}

/** Over whatever else is on screen, until it has been read. */
export function showGolfResult(game: GolfGame): void {
  // Calls outcome without a log, so the dialog ends with the card. The reopen button carries the
  // game's id for its click handler.
  modal(html`
    <h2>Completed Darts Golf</h2>
    ${outcome(game)}
    <div class="button-row">
      <button type="button" class="quiet" data-reopen-golf="${game.id}">Reopen Golf Game</button>
      <button type="button" class="primary" data-close-modal>Continue</button>
    </div>`);
}

export function renderGolfDetail(game: GolfGame): Markup {
  const ending = game.playoffRequired ? 'Playoff required' : 'Completed in regulation';
  // An older game may have no season, so empty parts are dropped before joining and no stray
  // separator is left.
  const lede = [game.season?.label, v44GolfFormatInfo(game).label, ending].filter(Boolean).join(' · ');
  // Unlike the dialog, the page adds the running log below the card. The date is formatted only
  // when there is one.
  const page = html`
    ${pageHeading('Completed Darts Golf', game.date && fmtDate(game.date), lede)}
    ${outcome(game, golfRunningLog(game, false))}`;
  return html`<div class="v6536-completed-results">${vq37CompletionHtml(page, true, game)}</div>`;
}
