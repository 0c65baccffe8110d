/** A league night in the log of finished play: its card, and all that was played in it. */

import { exportResultsButton } from '../../competition/night/closing/results-file';
import { winnerBanner, winnersOf } from '../../competition/night/closing/winner';
import { counted, namesOf, nightLine, stageTitle } from '../../competition/night/labels';
import { sheetTotalsCard } from '../../competition/night/scoresheet-play';
import { groupBadge, groupTables } from '../../competition/night/standings/group-tables';
import { liveStandings } from '../../competition/night/standings/standings';
import { NO_RESULTS, standingsTable } from '../../competition/night/standings/table';
import { fmtDate } from '../../core/clock';
import { html, type Markup, type MarkupPart, personName } from '../../core/markup';
import { nameOf } from '../../data/document';
import type { MatchRecord, NightRecord, StagePlan } from '../../data/records';
import { matchTitle } from '../../domain/games/labels/match';
import { leagueById, leagueNameOf } from '../../domain/leagues';
import { golfPlaces } from '../../domain/match/golf-places';
import { stageDone } from '../../domain/nights/progress';
import type { TieGroup } from '../../domain/nights/records';
import { ensureStagePlans, golfGameOf, isGolfStage, stageMatches } from '../../domain/nights/stages/plans';
import { opponentsOf } from '../../domain/sides/sides';
import { matchCard } from '../../match-end/match-card';
import { badge, card, cardGrid, fact, fold } from '../../page/kit';
import { pageHeading } from '../../page/page-head';
import { screensOf } from '../../scorers/family-screens';
import { leagueIdentity } from '../../scorers/frame/league-identity';
import { viewGolf } from '../../venue/nights/stage-cards';
import { playedCard } from './card';
import { gameKeysOf, type HistoryItem } from './filters';
import { matchRecords } from './match-records';

/**
 * `brand`, `badge` and `eyebrow` are set for every night; `remark` is set just for the nights that
 * award no season points.
 */
interface NightWords {
  brand: MarkupPart;
  badge: string;
  eyebrow: MarkupPart;
  remark?: Markup;
}

/**
 * Sorts a night into one of three kinds, for the list card and the detail page alike. The event
 * test comes first: a league event with `countsForSeason` false keeps its event badge and does not
 * become a standalone night.
 */
function wordsFor({ nightType, countsForSeason, leagueId, name }: NightRecord): NightWords {
  const brand = personName(leagueNameOf(leagueId));
  if (nightType === 'league-event') {
    const remark = html`<p class="note">Night points: one per match or group-game win. No season placement points.</p>`;
    return { brand, badge: 'LEAGUE EVENT', eyebrow: name ? personName(name) : 'League Event', remark };
  }
  // Compares with `false` itself, so a record that lacks the field still counts as a league night.
  if (countsForSeason !== false) return { brand, badge: 'LEAGUE NIGHT', eyebrow: 'Completed League Night' };
  const remark = html`
    <div class="notice">
      <strong>Standalone results</strong>
      <p>This night is saved in History but awards no league season points.</p>
    </div>`;
  return { brand: 'Standalone Night', badge: 'STANDALONE NIGHT', eyebrow: 'Completed Standalone Night', remark };
}

/**
 * Reads the stored results alone and, unlike the detail page, never works out live standings: with
 * no results stored, `winnersOf` gets an empty list. The text before the colon in `detail` is the
 * kind that `detailOf` in page.ts branches on, and `league` takes its last branch, for nights.
 */
function nightHistoryCard(night: NightRecord): Markup {
  const words = wordsFor(night);
  const winners = winnersOf(night, night.results ?? []);
  // One name for each stage, in plan order, since the fact below shows both their count and the
  // names joined with " + ".
  const games = ensureStagePlans(night).map(plan => (isGolfStage(plan) ? 'Golf' : matchTitle(plan)));
  return playedCard({
    kind: html`
      <span class="league-logo"></span>
      <strong>${words.brand}</strong>
      ${badge(words.badge, 'accent')}`,
    heading: html`${night.name && html`${personName(night.name)} · `}${[fmtDate(night.date), night.season?.label].filter(Boolean).join(' · ')}`,
    players: namesOf(night.participantIds),
    winners,
    facts: fact(counted(games.length, 'stage'), games.join(' + ')),
    detail: `league:${night.id}`,
    button: 'OPEN VANTOR LOG',
  });
}

/**
 * Reduces a night to what the filters and the sorting in page.ts need. Missing participants become
 * an empty list, and a missing season leaves `season` undefined.
 */
export function nightItem(night: NightRecord): HistoryItem {
  // A Golf game is reached through its stage plan, not through `night.matches`, so its key is
  // added separately. A Golf stage that was never finished does not bring the night up under the
  // Golf filter.
  const golf = ensureStagePlans(night).some(plan => isGolfStage(plan) && stageDone(night, plan));
  return {
    date: night.date,
    season: night.season?.key,
    players: night.participantIds ?? [],
    games: [...night.matches.flatMap(gameKeysOf), ...(golf ? ['golf'] : [])],
    // Kept as a function, so that markup is built just for the nights that pass the filters.
    card: () => nightHistoryCard(night),
  };
}

/**
 * A group without a `winnerId` yields that empty value and no notice. The winner moves up in
 * display order alone; the points stay shared, as the text says.
 */
const tieBreak = ({ winnerId, selectedGame }: TieGroup): MarkupPart =>
  winnerId &&
  html`
    <p class="notice">
      <strong>Tie-break:</strong>
      ${nameOf(winnerId)} won display order using ${selectedGame || 'a game played that night'}. Shared points remained unchanged.
    </p>`;

/**
 * A stage may have no game yet, because the detail page is also drawn for open nights; then there
 * is nothing to show. A game without a winner still gets its scorecard, without the notice.
 */
function golfResult(plan: StagePlan): MarkupPart {
  const game = golfGameOf(plan);
  if (!game) return null;
  return html`
    ${game.winnerId && html`<p class="notice">${nameOf(game.winnerId)} earned the Stage ${plan.number} win.</p>`}
    <div class="card">${golfPlaces.scorecard(game)}${viewGolf(plan)}</div>`;
}

/**
 * The `good` class marks a finished stage, so on an open night finished and unfinished stages can
 * stand side by side. A Golf stage shows its scorecard, any other stage its match cards.
 */
function stageResult(night: NightRecord, plan: StagePlan): Markup {
  const cards = stageMatches(night, plan).map(match => matchCard(match, true, groupBadge(match)));
  return html`
    <div class="notice ${stageDone(night, plan) && 'good'}">
      <strong>${stageTitle(plan)}</strong>
      <p data-vq-no-translate>${namesOf(plan.participantIds)}</p>
    </div>
    ${isGolfStage(plan) ? golfResult(plan) : cardGrid(cards, 'match-cards')}`;
}

/**
 * Called for matches that have an engine. If `screensOf` finds no screens for the match, the fold
 * keeps its heading and gets no log.
 */
const recordedScoring = (match: MatchRecord): Markup =>
  fold(
    html`<span>Stage ${match.stage} · ${personName(opponentsOf(match))}</span><small class="note">${matchTitle(match)}</small>`,
    screensOf(match)?.log(match, false),
  );

/** The winner, the final table, and the way on to the league whose own table has moved. Also of a night that is still open. */
export function renderNightDetail(night: NightRecord): Markup {
  // Decides between the two forms of the page: a closed night gets the winner banner, the final
  // title and the buttons below; an open one gets a plain heading and live standings.
  const closed = night.status === 'complete';
  const { eyebrow, remark } = wordsFor(night);
  // Stored results win even when the list is empty: `[]` is not nullish, so it leads to the
  // `NO_RESULTS` note and not to live standings.
  const rows = night.results ?? liveStandings(night);
  const plans = ensureStagePlans(night);
  // Keeps the matches with an engine, the source of the log; a result set by hand can count as a
  // win without having one.
  const scored = night.matches.filter(match => match.engine);
  const standings = [
    rows.length ? standingsTable(rows) : html`<p class="note">${NO_RESULTS}</p>`,
    (night.tieGroups ?? []).map(tieBreak),
  ];
  // An open night takes a neutral eyebrow, because the words from `wordsFor` may call it
  // completed. A night without a league passes an empty id.
  const heading = html`
    ${leagueIdentity(true, night.leagueId ?? '')}
    ${pageHeading(closed ? eyebrow : 'League Night', fmtDate(night.date), nightLine(night))}`;
  // The reopen button carries no id; its handler in page.ts takes the night from
  // `state.ui.historyDetail`. The league button needs the league to exist still, so a night whose
  // league is gone ends without it. The test `scored.length > 0` yields `false` rather than the
  // number 0 when there is no scoring to fold.
  return html`
    <div class="v6536-completed-results night-detail">
      ${closed ? winnerBanner(night, rows, heading) : heading}
      ${matchRecords(night, !closed)}
      ${remark}
      ${sheetTotalsCard(night)}
      ${card({ title: closed ? 'Final standings' : 'Live standings', kind: 'final-standings' }, standings)}
      ${plans.filter(plan => plan.vq46Groups).map(plan => groupTables(night, plan))}
      ${fold(
        'Stage results',
        plans.map(plan => stageResult(night, plan)),
      )}
      ${scored.length > 0 && fold('Recorded scoring', scored.map(recordedScoring))}
      ${
        closed &&
        html`
          <div class="button-row night-after">
            ${exportResultsButton(night)}
            <button type="button" class="quiet" id="reopen-night">Reopen Completed Night</button>
          </div>`
      }
      ${
        closed &&
        leagueById(night.leagueId) &&
        html`<div class="foot-bar"><button type="button" class="primary" data-v47-open-league="${night.leagueId}">Open League</button></div>`
      }
    </div>`;
}
