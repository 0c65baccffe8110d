/** The log of finished play: a list that can be narrowed, and one record of it in full. */

import { onClick } from '../core/controls';
import { html, type Markup } from '../core/markup';
import { ops } from '../core/operations';
import { styleSheet } from '../core/styles';
import { state } from '../data/document';
import type { NightRecord } from '../data/records';
import { saveSoon } from '../data/save';
import { nightById } from '../domain/open-play';
import { backLink, cardGrid, emptyState } from '../page/kit';
import { pageHeading, pageOf } from '../page/page-head';
import { reopenNight } from '../scorers/match-end/reopen';
import { casualItem, renderCasualDetail } from './casual-history';
import css from './history.css?inline';
import { type HistoryItem, historyFilters, passesFilters } from './history-filters';

// Shows either the narrowed list or one game in full, as `state.ui.historyDetail` decides. A tap
// on a card or on the back link goes through `openDetail`, which sets that field, asks for a save
// and redraws; `renderHistory` then looks the night up again by its id. The click handlers are
// registered once, when the module loads.
styleSheet('vq-history-style', 'screens', css);

/**
 * Takes undefined too, so a failed lookup can be passed straight in. A night without matches is
 * neither listed nor opened.
 */
const isSealedGame = (night: NightRecord | undefined): night is NightRecord =>
  night?.status === 'complete' && night.mode === 'casual' && night.matches.length > 0;

/** Newest first; of one day in the order in which they were stored. */
const byDate = (a: HistoryItem, b: HistoryItem) => b.date.localeCompare(a.date);

function list(): Markup {
  // `filter` and `map` make new arrays, so the sort leaves the order of `state.nights` alone.
  const items = state.nights.filter(isSealedGame).map(casualItem).filter(passesFilters).sort(byDate);
  return pageOf(
    pageHeading('Vantor Log', 'Vantor Log', 'Permanent Vq match history: nights → matches → legs → visits.'),
    html`
      ${historyFilters()}
      ${
        items.length
          ? cardGrid(
              items.map(item => item.card),
              'history-list',
            )
          : emptyState('No completed games match these filters.')
      }`,
  );
}

export function renderHistory(): Markup {
  const { historyDetail } = state.ui;
  const night = historyDetail?.kind === 'casual' ? nightById(historyDetail.id) : undefined;
  // A night that was deleted or is no longer complete falls back to the list, even while
  // `historyDetail` still names it.
  if (!isSealedGame(night)) return list();
  return html`${backLink('← Back to Vantor Log', html`id="history-back"`)}${renderCasualDetail(night)}`;
}

function openDetail(detail: typeof state.ui.historyDetail): void {
  state.ui.historyDetail = detail;
  saveSoon();
  ops.renderApp();
}

onClick('data-history-detail', value => {
  const [kind = ''] = value.split(':');
  // Cuts at the first colon only, so an id may hold colons itself: 'casual:a:b' gives the kind
  // 'casual' and the id 'a:b'.
  openDetail({ kind, id: value.slice(kind.length + 1) });
});
onClick('#history-back', () => openDetail(null));
onClick('#reopen-night', () => reopenNight(nightById(state.ui.historyDetail?.id)));
