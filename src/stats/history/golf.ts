/** A Golf game of its own in the log of finished play. */
import { namesOf } from '../../competition/night/labels';
import { fmtDate } from '../../core/clock';
import { html, type Markup, personName } from '../../core/markup';
import { nameOf } from '../../data/document';
import type { GolfGame } from '../../data/records';
import { hfFormatForMatch } from '../../domain/match-format';
import { golfStandings } from '../../games/golf/rules/scoring';
import { renderGolfDetail } from '../../games/golf/screens/result';
import { badge, fact } from '../../page/kit';
import { golfDate } from '../figures/scopes';
import type { HistoryItem } from './filters';

function highlights({ holeResults = [], playoffRequired }: GolfGame): string {
  const aces = holeResults.filter(hole => hole.holeInOne).length;
  const water = holeResults.reduce((sum, hole) => sum + (hole.waterHazardPenalties || 0), 0);
  return `${aces} HIO · ${water} water${playoffRequired ? ' · Playoff' : ''}`;
}

function golfHistoryCard(game: GolfGame): Markup {
  const date = golfDate(game);
  const rows = golfStandings(game);
  const inSets = hfFormatForMatch(game).mode === 'sets';
  const counted = rows[0]?.won === undefined ? 'Final totals' : inSets ? 'Sets won' : 'Legs won';
  return html`
    <article class="card">
      ${badge('DARTS GOLF', 'good')}
      <h3>${[fmtDate(date), game.season?.label].filter(Boolean).join(' · ')}</h3>
      <p data-vq-no-translate>${namesOf(game.participantIds)}</p>
      ${fact('Winner', personName(nameOf(game.winnerId)))}
      ${fact(counted, personName(rows.map(row => `${nameOf(row.playerId)} ${row.won ?? row.total}`).join(' · ')))}
      ${fact('Highlights', highlights(game))}
      <button type="button" data-history-detail="golf:${game.id}">Full Scorecard</button>
    </article>`;
}

export const golfItem = (game: GolfGame): HistoryItem => ({
  date: golfDate(game),
  season: game.season?.key,
  players: game.participantIds ?? [],
  games: ['golf'],
  card: () => golfHistoryCard(game),
});

export const golfDetail = (game: GolfGame): Markup => html`
  ${renderGolfDetail(game)}
  <div class="ui657-generic-stage">
    <button type="button" class="golf-reopen" id="reopen-golf">Reopen Golf Game</button>
  </div>`;
