/** The card at the top of a working page that says what this device is doing tonight. */
import { $ } from '../../core/dom';
import { html, type Markup, type MarkupPart } from '../../core/markup';
import { state } from '../../data/document';
import type { TournamentRecord } from '../../data/records';
import { isBoardDevice, venuePlaces } from '../../domain/nights/shared-night';
import { activeNight } from '../../domain/open-play';
import { sync } from '../client';
import { isLocalNight, m22Remote, matchesOfEvent } from '../record';
import { m22BoardPanel } from './board';
import { m22HostPanel } from './host';
import { redrawInPlace } from './in-place';
import { pausedCard, vq55LocalTonight } from './local';
import { PANEL } from './parts';

/** A night that runs beside a tournament, or behind a board's Home, has no say there. */
const nightShown = () => (state.ui.page === 'current' ? activeNight() : undefined);

export function m22VenuePanel(night = nightShown()): Markup {
  if (night?.vqPaused) return pausedCard(night);
  if (isLocalNight(night)) return vq55LocalTonight(night);
  return isBoardDevice() ? m22BoardPanel() : m22HostPanel(night);
}

venuePlaces.nightPanel = m22VenuePanel;

/** The page of a device that has nothing to show but its card. */
export const venuePage = (): Markup => html`<section class="ui657-generic-stage">${m22VenuePanel()}</section>`;

/** A tournament that nobody can share is played from its own tiles, and needs no card. */
export function tournamentPanel({ id }: TournamentRecord): MarkupPart {
  const shared = sync()?.sessionInfo?.() || matchesOfEvent(m22Remote(), `tournament:${id}`).length > 0;
  return shared && state.ui.page === 'tournament-detail' && m22VenuePanel();
}

/** What the card on the page was made from; the page's own markup changes when it is translated. */
const madeFrom = new WeakMap<Element, string>();

const shownPanel = () => $(`#main .${PANEL}`);

/** After every draw. */
export function m22Decorate(): void {
  const panel = shownPanel();
  if (!panel || madeFrom.has(panel)) return;
  madeFrom.set(panel, String(m22VenuePanel()));
  panel.classList.toggle('m22-board-home', state.ui.page === 'home');
}

export function m22RefreshVenuePanel(): void {
  const panel = shownPanel();
  const markup = panel && String(m22VenuePanel());
  if (!markup || markup === madeFrom.get(panel)) return;
  redrawInPlace(panel.parentElement!, () => {
    panel.outerHTML = markup;
  });
  m22Decorate();
}
