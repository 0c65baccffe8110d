/** The cards about the look: theme and accent, and the logos of the product and of the leagues. */
import { a63PresetButtons } from '../../competition/branding/presets';
import { onClick } from '../../core/controls';
import { html, type Markup, personName, trusted } from '../../core/markup';
import { neighbour } from '../../core/neighbours';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { League } from '../../data/records';
import { a63Preset } from '../../domain/accent/accent';
import { a63ResolveGlobalAccent } from '../../domain/accent/resolved';
import { logoPicture } from '../../page/brand/markup';
import { VQ_LOGO } from '../../page/brand/pictures';
import { card, choice, choiceGroup, listRow, rowList } from '../../page/kit';
import { toast } from '../../page/toast';
import { leagueLogo } from '../../scorers/frame/league-identity';
import { a63SetGlobalPreset } from '../accent';
import { resolvedTheme, type Theme } from '../theme/preference';

/**
 * Builds the Settings cards for theme, accent and logos as markup. Each card function reads the
 * current theme, accent or league list when it is called, so a card shows a change only once it is
 * drawn again. The buttons carry data attributes, and the one click handled here is that of an
 * accent preset: it stores the preset, redraws the app and then names the accent in a toast.
 */
const themeButton = (theme: Theme, label: string): Markup =>
  choice(label, resolvedTheme() === theme, html`value="${theme}" data-vq-theme-choice="${theme}"`);

export function a63SettingsSection(): Markup {
  // The id goes to the preset buttons and the label to the preview, both from one lookup, so the
  // two parts of the card cannot disagree.
  const { id, label } = a63ResolveGlobalAccent();
  return card(
    { title: 'Appearance', note: 'Choose your display theme and identity accent.', kind: 'a63-appearance' },
    html`
      ${choiceGroup('Theme', [themeButton('dark', 'Dark'), themeButton('light', 'Light')])}
      <p class="note">Defaults to your device until you choose.</p>
      ${trusted(neighbour('VqLocalization')?.settingsPanel?.() ?? '')}
      <section class="choice-group">
        <h3>Accent Colour</h3>
        ${a63PresetButtons(id)}
      </section>
      <div class="a63-preview" role="group" aria-label="Accent preview">
        <span class="a63-preview-control">Selected Control</span>
        <span class="a63-preview-line"></span>
        <strong>${label} Highlight</strong>
      </div>`,
  );
}

// The toast looks up what a63SetGlobalPreset returns, not the id that was clicked, so it names the
// preset the setter reports. The redraw is needed because the preview's label is fixed when the
// card is drawn.
onClick('data-a63-global-preset', presetId => {
  const { label } = a63Preset(a63SetGlobalPreset(presetId));
  ops.renderApp();
  toast(`${label} accent applied`, 'good');
});

export const productIdentityCard = (): Markup =>
  card(
    { title: 'Product identity', kind: 'settings-identity' },
    html`
      ${logoPicture(VQ_LOGO, 'Vq Vantor Lab')}
      <p class="note">Vq Vantor Lab owns the scorer, Casual Play, player records, statistics and future hosting.</p>`,
  );

/**
 * No league is passed to leagueLogo, so this mark does not depend on any saved league.
 */
export const leagueIdentityCard = (): Markup =>
  card(
    { title: 'League identity', kind: 'settings-identity' },
    html`
      <div class="league-mark">${leagueLogo(undefined)}<strong>${personName('Wenlo & Darts')}</strong></div>
      <p class="note">Wenlo &amp; Darts brands league setup, league scoring, standings, season points and league history.</p>`,
  );

/**
 * The note goes by whether logoData is truthy, so an empty string counts as the default logo just
 * as a missing one does.
 */
const leagueRow = (league: League): Markup =>
  listRow({
    lead: leagueLogo(league),
    title: personName(league.name),
    note: league.logoData ? 'Custom logo' : 'Default logo',
    trail: html`<button type="button" data-edit-league-logo="${league.id}">Change Logo</button>`,
  });

export const leagueLogosCard = (): Markup =>
  card(
    { title: 'League logos', note: 'Upload, paste, or link an HTTPS image for each league.', kind: 'settings-logos' },
    rowList(state.leagues.map(leagueRow)),
  );
