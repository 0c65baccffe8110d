/** One overlay that leads to every place where the device's own data is managed. It keeps nothing and grants nothing. */
import { onClick } from '../../core/controls';
import { $ } from '../../core/dom';
import { flag, html, type Markup } from '../../core/markup';
import { currentLanguage } from '../../core/neighbours';
import { styleSheet } from '../../core/styles';
import { vqCloseOwnedDialog, vqMountOwnedDialog } from '../../page/dialog';
import { badge, card, cardGrid } from '../../page/kit';
import { backLayers } from '../../page/layers';
import { m14ChangeSetupDraft, redraw } from '../../setup/draft/draft';
import { m14EnterCasualX01, m14ProductionSelectedGame } from '../../setup/picker/routing';
import { setPage, ui659Navigate } from '../navigation/navigation';
import css from './admin-hub.css?inline';

styleSheet('vq-local-admin-style', 'screens', css);

/** It is not what most people came for, and stands below what is. */
export const ui6522AdminEntryMarkup = (): Markup =>
  card(
    {
      title: 'Private device management',
      aside: badge('LOCAL MASTER ADMIN'),
      kind: 'ui6522-admin-entry',
      marks: html`data-ui6522-admin-entry`,
    },
    html`
      <p class="note">Open the local owner management hub. This does not enable cloud/System authority or create a new authorization identity.</p>
      <button type="button" data-ui6522-open-admin>OPEN MASTER ADMIN</button>`,
  );

/**
 * One card of the hub. Its `route` goes into the button's attribute and comes back as the target
 * of `ui6522AdminRoute`.
 */
interface Place {
  /** A place without one is shown, and leads nowhere. */
  route?: string;
  title: string;
  text: string;
  note?: string;
}

/**
 * Shown in this order, after the language card. Every `route` needs a key of the same name in
 * `ROUTES`; without one a tap would do nothing and leave the hub open.
 */
const PLACES: readonly Place[] = [
  { route: 'players', title: 'Players', text: 'Manage the existing local Player / Guest roster and profiles.' },
  {
    route: 'teams',
    title: 'Teams',
    text: 'Open the existing real-Player Teams / Doubles setup.',
    note: 'No separate reusable Team registry exists in this local V6.5.x build.',
  },
  { route: 'leagues', title: 'Leagues', text: 'Open the existing local League hub and management workflow.' },
  {
    route: 'tournaments',
    title: 'Tournaments',
    text: 'Open the existing local Tournament hub and management workflow.',
  },
  {
    route: 'game-management',
    title: 'Game Management',
    text: 'Open the existing Settings game catalogue for show/hide, favourites and order.',
  },
  { route: 'settings', title: 'Settings & Data', text: 'Open the existing Settings & Data controls.' },
  { route: 'history', title: 'History / Results', text: 'Open the existing Match and result History.' },
  { title: 'Venues', text: 'Reusable Venue management is not implemented in this local V6.5.x application.' },
];

/**
 * A place without a route becomes a disabled button with no route attribute, so there is nothing
 * for the click handler to act on.
 */
const placeCard = ({ route, title, text, note }: Place): Markup => html`
  <button type="button" class="card ui6522-admin-card" ${route ? html`data-ui6522-admin-route="${route}"` : html`disabled`}>
    <strong>${title}</strong>
    <span class="note">${text}</span>
    ${note && html`<small class="note">${note}</small>`}
  </button>`;

/** The localisation answers the switch. */
function languageCard(): Markup {
  // Read when the hub is drawn, for both the label and the tick. The checkbox only carries its
  // attribute; no handler for it is registered here.
  const chinese = currentLanguage() === 'zh-CN';
  return html`
    <section class="card ui6522-admin-card ui6522-language-card">
      <strong>Language / 语言</strong>
      <span class="note">Change the entire Vq interface. Player names, league names and saved data stay unchanged.</span>
      <label class="vq-language-switch">
        <span data-vq-no-translate>English / 简体中文<small>${chinese ? '简体中文' : 'English'}</small></span>
        <input type="checkbox" data-vq-language-toggle aria-label="Chinese interface"${flag('checked', chinese)}>
        <i></i>
      </label>
    </section>`;
}

/**
 * The back button is also the element named to `vqMountOwnedDialog`, so its attribute must stay
 * the same in both places and in the click handler.
 */
export const ui6522RenderAdmin = (): Markup => html`
  <section class="ui6522-admin-shell" role="dialog" aria-modal="true" aria-label="Local Master Admin" data-vq-dialog-content>
    <header class="section-head">
      <div>
        <div class="eyebrow">LOCAL MASTER ADMIN</div>
        <h2>PRIVATE DEVICE MANAGEMENT</h2>
        <p class="lede">Existing local management tools on this device.</p>
      </div>
      <button type="button" data-ui6522-admin-back>← BACK</button>
    </header>
    <div class="ui6522-admin-content" data-vq-contained-scroll="admin">
      <div class="notice stack">
        <div class="chips">
          ${badge('LOCAL MASTER ADMIN', 'accent')}
          ${badge('PRIVATE DEVICE MODE', 'good')}
          ${badge('Cloud/System authority not enabled')}
        </div>
        <p>
          <strong>Local administration boundary</strong>
          <span class="note">Routes to existing Vq Players, League, Tournament, game-management, Settings and History data. It creates no duplicate objects and does not grant future SYSTEM_ADMIN authority.</span>
        </p>
      </div>
      ${cardGrid([languageCard(), PLACES.map(placeCard)])}
    </div>
  </section>`;

/**
 * Whether the hub is open is read from the page each time and kept in no variable, so the answer
 * stays right however the overlay was removed.
 */
const overlay = () => $('[data-ui6522-admin-overlay]');

/**
 * A second call finds the overlay and leaves it, so two never lie on top of each other. The markup
 * is made once, at opening.
 */
export function ui6522OpenAdmin(): true {
  if (overlay()) return true;
  const panel = document.createElement('div');
  panel.className = 'ui6522-admin-overlay';
  panel.dataset.ui6522AdminOverlay = '';
  panel.innerHTML = String(ui6522RenderAdmin());
  vqMountOwnedDialog(panel, '[data-ui6522-admin-back]');
  return true;
}

/** Answers whether it was open. */
export function ui6522CloseAdmin(): boolean {
  // Looked up before closing, because afterwards the overlay could no longer tell whether it had
  // been open.
  const open = overlay();
  vqCloseOwnedDialog(open);
  return open !== null;
}

/**
 * The page is set first, since the element to scroll to belongs to it. If `from` matches nothing
 * the scroll position is left alone; without `from` the page starts at the top.
 */
function showPage(page: string, from?: string): true {
  setPage(page);
  if (from) $(from)?.scrollIntoView({ block: 'start' });
  else $('#main')!.scrollTop = 0;
  return true;
}

/** Two sides play the picker's game when it is one of X01 or Cricket, and otherwise 301. */
function setUpTeams(): boolean {
  setPage('games');
  // A picker standing on X01 or Cricket keeps its exact game; one on Golf, for example, gives
  // 'x01-301'.
  const { family, gameId } = m14ProductionSelectedGame();
  if (!m14EnterCasualX01(['x01', 'cricket'].includes(family) ? gameId : 'x01-301', 'local-admin-teams')) return false;
  // Comes after the setup was entered, as it changes that setup's draft. If entering is refused,
  // the function answers false before this and the Games page stays.
  m14ChangeSetupDraft('mode', 'teams');
  redraw();
  return true;
}

/**
 * Each function is handed the target alone, so `showPage` gets the page name and no `from`, and
 * opens Settings or History at the top. Game Management has a name of its own because it leads to
 * a part of Settings.
 */
const ROUTES: Record<string, (target: string) => boolean> = {
  players: ui659Navigate,
  leagues: ui659Navigate,
  tournaments: ui659Navigate,
  settings: showPage,
  history: showPage,
  'game-management': () => showPage('settings', '#v6518-game-management'),
  teams: setUpTeams,
};

export function ui6522AdminRoute(target: string): boolean {
  // Only own keys count, so an inherited name such as 'toString' is refused, and the hub stays
  // open.
  if (!Object.hasOwn(ROUTES, target)) return false;
  // Closed before the way is taken, so that the hub does not lie over the page or setup it leads
  // to.
  ui6522CloseAdmin();
  return ROUTES[target]!(target);
}

backLayers.localAdmin = ui6522CloseAdmin;
// Bound by attribute once, when the module loads, although the buttons are drawn later and anew.
// `void` drops the boolean answers, which are meant for callers in code.
onClick('data-ui6522-open-admin', () => void ui6522OpenAdmin());
onClick('data-ui6522-admin-back', () => void ui6522CloseAdmin());
onClick('data-ui6522-admin-route', target => void ui6522AdminRoute(target));
