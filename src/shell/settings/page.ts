/** The Settings page, card by card. */
import { html, type Markup } from '../../core/markup';
import { styleSheet } from '../../core/styles';
import { APP_VERSION } from '../../core/version';
import { ui6521MusicSettingsPanel } from '../../native/music-shortcut';
import { updateCard } from '../../native/updates';
import { card, cardGrid } from '../../page/kit';
import { pageHeading, pageOf } from '../../page/page-head';
import { ui6522AdminEntryMarkup } from './admin-hub';
import { a63SettingsSection, leagueIdentityCard, leagueLogosCard, productIdentityCard } from './appearance';
import { backupCard, clearCard, demonstrationCard } from './data';
import { v6518SettingsPanel } from './games-card';
import { categoryOrderCard, recordsCard, soundCard } from './preferences';
import { quickScoresCard } from './quick-scores';
import css from './settings.css?inline';

// Puts the Settings page together from the cards of the neighbouring modules and adds a few plain
// cards of its own. The style sheet is registered once, when the module loads. renderSettings
// calls every card function on each drawing, so the page shows the state of that moment and keeps
// none itself.
styleSheet('vq-settings-style', 'screens', css);

const versionCard = (): Markup => html`
  <section class="card" id="vq18-version">
    <strong data-vq-no-translate>Vq Vantor Lab</strong>
    <p>Version ${APP_VERSION}</p>
    <small class="note">Server: re-dev-ire (development name; used for live venue data)</small>
  </section>`;

/**
 * The data attributes are the only hooks on these buttons, so they must stay as they are for a
 * click to be recognised.
 */
const diagnosticsCard = (): Markup =>
  card(
    {
      title: 'Sync diagnostics',
      note: 'View a read-only snapshot of this device’s saved connection and pending work.',
    },
    html`
      <div class="button-row">
        <button type="button" data-vq-sync-diagnostics>Open sync diagnostics</button>
        <button type="button" data-vq-account-sync>Account &amp; Sync</button>
      </div>`,
  );

/**
 * The card has no body; the null leaves just its title and note.
 */
const savedPlayCard = (): Markup =>
  card(
    {
      title: 'Saved play and shared data',
      note: 'Games are saved on this device. Shared Vq data uses the selected account and organization when connected. Opening diagnostics does not upload saved work or verify a live connection.',
    },
    null,
  );

/**
 * Any number of cards is accepted, though each call below passes two.
 */
const pair = (...cards: Markup[]): Markup => cardGrid(cards, 'settings-pair level-actions');

/**
 * The order of this list is the order in which the cards are handed to the page. Unsaved quick
 * scores and folded game families survive a redraw because their cards read them from
 * settingsDraft. Cards that also update themselves in place, such as Games management, must draw
 * the same here as their own update leaves them.
 */
export const renderSettings = (): Markup =>
  pageOf(
    pageHeading(
      'App settings',
      'Settings & Data',
      'Local play and shared Vq connections are available. View sync diagnostics to inspect this device’s saved connection state.',
    ),
    [
      updateCard(),
      pair(versionCard(), diagnosticsCard()),
      a63SettingsSection(),
      pair(productIdentityCard(), leagueIdentityCard()),
      pair(quickScoresCard(), backupCard()),
      leagueLogosCard(),
      pair(recordsCard(), categoryOrderCard()),
      soundCard(),
      v6518SettingsPanel(),
      ui6521MusicSettingsPanel(),
      pair(demonstrationCard(), clearCard()),
      savedPlayCard(),
      ui6522AdminEntryMarkup(),
    ],
  );
