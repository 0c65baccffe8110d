/** The log of finished play: a list that can be narrowed, and one record of it in full. */

import { tournamentHistoryCard } from '../../competition/tournament/cards';
import { tournamentPage } from '../../competition/tournament/detail';
import { onClick } from '../../core/controls';
import { html, type Markup, type MarkupPart } from '../../core/markup';
import { ops } from '../../core/operations';
import { styleSheet } from '../../core/styles';
import { showChoice } from '../../data/choices';
import { state } from '../../data/document';
import type { Id, NightRecord } from '../../data/records';
import { golfById, nightById } from '../../domain/open-play';
import { v35TournamentById } from '../../domain/tournaments/records';
import { reopenGolf, reopenNight } from '../../match-end/again/reopen';
import { WD_LOGO } from '../../page/brand/pictures';
import { backLink, cardGrid, emptyPage, section } from '../../page/kit';
import { pageHeading, pageOf } from '../../page/page-head';
import { PICTURES } from '../../page/pictures/pictures';
import { onAction } from '../../venue/actions';
import { completedGolfGames } from '../figures/scopes';
import { casualItem, renderCasualDetail } from './casual';
import { type HistoryItem, historyFilters, passesFilters, passesPlayerFilter } from './filters';
import { golfDetail, golfItem } from './golf';
import css from './history.css?inline';
import { nightItem, renderNightDetail } from './night';

// The emblem stands once in the sheet: in the markup it would weigh twenty times what a night's card does.
styleSheet('vq-history-style', 'screens', `${css}.played-kind > .league-logo { background-image: url("${WD_LOGO}") }`);

/**
 * Shared by the list and the detail view, so that both admit the same casual games: complete, and
 * with at least one match. It accepts undefined, which lets `detailOf` pass on a failed lookup,
 * and it narrows the type for the code after it.
 */
const isSealedGame = (night: NightRecord | undefined): night is NightRecord =>
  night?.status === 'complete' && night.mode === 'casual' && night.matches.length > 0;

/**
 * Returns a list of one or none, so that `flatMap` drops unfinished nights. Every mode other than
 * casual is treated as a league night.
 */
function itemsOf(night: NightRecord): HistoryItem[] {
  if (night.mode === 'casual') return isSealedGame(night) ? [casualItem(night)] : [];
  return night.status === 'complete' ? [nightItem(night)] : [];
}

/** Newest first; of one day the nights, then Golf, as they were stored. */
const byDate = (a: HistoryItem, b: HistoryItem) => (b.date ?? '').localeCompare(a.date ?? '');

/** Of the filters only the player's holds for tournaments. */
function finishedTournaments(): MarkupPart {
  // Checks the player filter before asking whether the tournament is complete; a document without
  // tournaments gives no cards and so no section.
  const cards = (state.tournaments ?? [])
    .filter(tournament => passesPlayerFilter(tournament.playerIds ?? []) && ops.v47TournamentComplete(tournament))
    .map(tournamentHistoryCard);
  const head = { title: 'Completed Tournaments', note: 'CompetitionMatch scoring remains inside each Tournament' };
  return cards.length > 0 && section(head, cardGrid(cards));
}

function list(): Markup {
  // The Golf of a league night is found in its night.
  const golf = completedGolfGames().filter(game => !game.leagueNightId);
  // The spread makes a new array, so sorting leaves `state.nights` in its stored order. An item
  // without a date compares as an empty string and comes last.
  const items = [...state.nights.flatMap(itemsOf), ...golf.map(golfItem)].filter(passesFilters).sort(byDate);
  return pageOf(
    pageHeading('Vantor Log', 'Vantor Log', 'Permanent Vq match history: nights → matches → legs → visits.'),
    html`
      ${historyFilters()}
      ${
        items.length
          ? cardGrid(
              items.map(item => item.card()),
              'history-list',
            )
          : emptyPage(PICTURES.clock, 'No completed games match these filters.')
      }
      ${finishedTournaments()}`,
  );
}

/**
 * Gives undefined when the record is gone or does not suit its kind, and `renderHistory` then
 * falls back to the list. Golf and casual games must be complete.
 */
function detailOf({ kind, id }: { kind: string; id: Id }): Markup | undefined {
  if (kind === 'tournament') {
    const tournament = v35TournamentById(id);
    return tournament && tournamentPage(tournament);
  }
  if (kind === 'golf') {
    const game = golfById(id);
    return game?.status === 'complete' ? golfDetail(game) : undefined;
  }
  const night = nightById(id);
  if (kind === 'casual') return isSealedGame(night) ? renderCasualDetail(night) : undefined;
  // Reached by `league` and by any kind not handled above. The status is not tested, since
  // `renderNightDetail` can also draw an open night.
  return night && night.mode !== 'casual' ? renderNightDetail(night) : undefined;
}

export function renderHistory(): Markup {
  const { historyDetail } = state.ui;
  // The lookup runs anew on every drawing, so a stored id whose record has been deleted leads to
  // the list and not to an empty page.
  const detail = historyDetail && detailOf(historyDetail);
  return detail ? html`${backLink('← Back to Vantor Log', html`id="history-back"`)}${detail}` : list();
}

const openDetail = (historyDetail: typeof state.ui.historyDetail) => showChoice({ historyDetail });

onClick('data-history-detail', value => {
  // Splits at the first colon only: `league:night0` gives the kind `league` and, cut from position
  // 7, the id `night0`. An id that itself contains a colon stays whole.
  const [kind = ''] = value.split(':');
  openDetail({ kind, id: value.slice(kind.length + 1) });
});
// This attribute holds the bare tournament id, so the kind is supplied here.
onClick('data-rc-history-tournament', id => openDetail({ kind: 'tournament', id }));
onClick('#history-back', () => openDetail(null));
onClick('#reopen-golf', () => reopenGolf(golfById(state.ui.historyDetail?.id)));
// The id is read at the time of the click, so it is that of the record then open.
onAction('#reopen-night', () => reopenNight(nightById(state.ui.historyDetail?.id)));
