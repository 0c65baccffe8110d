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
import { golfCourses } from '../figures/golf';
import { golfDate } from '../figures/scopes';
import { playedCard } from './card';
import type { HistoryItem } from './filters';

/**
 * Turns a Golf game into an item of the log and into its full page. `golfItem` carries the fields
 * for filtering and sorting and puts off the card until it is asked for; the card then joins the
 * standings with a line of highlights. `golfDetail` sets the button for reopening below the
 * scorecard.
 */
function highlights(game: GolfGame): string {
  // The holes of all courses are counted together, and a course without results adds none.
  // Penalties of 1, none stored and 2 read '3 water'.
  const holeResults = golfCourses(game).flatMap(course => course.holeResults ?? []);
  const aces = holeResults.filter(hole => hole.holeInOne).length;
  const water = holeResults.reduce((sum, hole) => sum + (hole.waterHazardPenalties || 0), 0);
  return `${aces} HIO · ${water} water${game.playoffRequired ? ' · Playoff' : ''}`;
}

function golfHistoryCard(game: GolfGame): Markup {
  const date = golfDate(game);
  const rows = golfStandings(game);
  const inSets = hfFormatForMatch(game).mode === 'sets';
  // The first row decides the label for all rows: without `won` there, the figures are called
  // totals. An empty table is labelled 'Final totals' too.
  const counted = rows[0]?.won === undefined ? 'Final totals' : inSets ? 'Sets won' : 'Legs won';
  return playedCard({
    kind: badge('DARTS GOLF', 'good'),
    heading: [fmtDate(date), game.season?.label].filter(Boolean).join(' · '),
    players: namesOf(game.participantIds),
    winners: [nameOf(game.winnerId)],
    score: fact(counted, personName(rows.map(row => `${nameOf(row.playerId)} ${row.won ?? row.total}`).join(' · '))),
    facts: fact('Highlights', highlights(game)),
    detail: `golf:${game.id}`,
    button: 'Full Scorecard',
  });
}

/**
 * The date comes from `golfDate`, as on the card, so a game stored without one is sorted by the
 * same day that it shows.
 */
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
