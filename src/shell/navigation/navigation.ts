/** The ways from one page to another. */
import { onClick } from '../../core/controls';
import { $, $$ } from '../../core/dom';
import { html } from '../../core/markup';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import { saveSoon } from '../../data/save';
import { historyPage } from '../../domain/history';
import { leavePlay, openPlayHub, showPlay } from '../../domain/open-play';
import { isSection, UI659_LABELS, V48_NAV, v48NavActive } from './sections';

/** Shows what `ui` now names, from its top. */
function show(): void {
  saveSoon();
  ops.renderApp();
  window.scrollTo(0, 0);
}

/** An ordinary link. An open match stays open only on the way to it. */
export function setPage(page: string): void {
  if (page === 'current') showPlay();
  else leavePlay(page === 'history' ? historyPage() : { page });
  show();
}

/** What entering a section by the bar or a swipe starts with. */
const SECTION_START: Record<string, () => void> = {
  current: openPlayHub,
  leagues: () => Object.assign(state.ui, { leagueHubId: null }),
  achievements: () => {
    const { players, ui } = state;
    ui.achievementPlayer ||= (players.find(player => player.active) ?? players[0])?.id ?? '';
  },
};

export function ui659Navigate(page: string): boolean {
  if (!isSection(page)) return false;
  if (page !== 'current') leavePlay({ page });
  SECTION_START[page]?.();
  show();
  return true;
}

const navButton = ([page, icon, label]: (typeof V48_NAV)[number]) => html`
  <button type="button" data-nav="${page}" aria-label="${label}" title="${label}">
    <span class="ni" aria-hidden="true">${icon}</span>
    <span class="nav-label-full">${label}</span>
    <span class="nav-label-compact">${UI659_LABELS[page]}</span>
  </button>`;

/** Drawn once; from then on only the mark of the active section moves, so that no button loses the focus. */
export function renderNav(): void {
  const nav = document.getElementById('nav');
  if (!nav) return;
  if (!$('[data-nav]', nav)) nav.innerHTML = String(html`${V48_NAV.map(navButton)}`);
  const active = v48NavActive(state.ui.page);
  for (const button of $$('[data-nav]', nav)) {
    const current = button.dataset.nav === active;
    button.classList.toggle('active', current);
    if (current) button.setAttribute('aria-current', 'page');
    else button.removeAttribute('aria-current');
  }
}

onClick('data-nav', ui659Navigate);
onClick('data-page', setPage);
onClick('data-v47-go-leagues', () => ui659Navigate('leagues'));
onClick('data-v47-go-play', () => ui659Navigate('current'));
onClick('#vq-header-home', () => {
  if (state.ui.page !== 'home' || state.ui.nightMatchId) setPage('home');
});
