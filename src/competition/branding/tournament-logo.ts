/** A tournament's logo beside its name, and the picker of that logo. */
import { onClick } from '../../core/controls';
import { byData } from '../../core/dom';
import { html, type Markup, personName } from '../../core/markup';
import type { TournamentRecord } from '../../data/records';
import { leagueNameOf } from '../../domain/leagues';
import { logoPicture } from '../../page/brand/markup';
import { VQ_LOGO } from '../../page/brand/pictures';
import { pressed } from '../../page/kit';
import { type PictureEditor, pasteBox, wirePictureEditor } from '../../page/pictures/editor';
import { v32ImageSource } from '../../page/pictures/image-source';
import { LOGO_EDITOR, logoPicker, NOT_AN_IMAGE_ADDRESS, showLogo } from './logo-fields';

/**
 * A record may be half filled in or absent altogether; the functions below then fall back to
 * general wording and the default logo.
 */
type Shown = Partial<TournamentRecord> | null | undefined;

const v50TournamentLogoSource = (tournament: Shown): string => v32ImageSource(tournament?.logoData) || VQ_LOGO;

/**
 * The class is decided by the cleaned value, not by whether `logoData` is set: a refused address
 * such as the plain `http:` one gets the default picture and `fallback` as well.
 */
export function tournamentLogo(tournament: Shown): Markup {
  const classes = v32ImageSource(tournament?.logoData) ? 'v50-tournament-logo' : 'v50-tournament-logo fallback';
  return logoPicture(v50TournamentLogoSource(tournament), `${tournament?.name || 'Vq Tournament'} logo`, classes);
}

/**
 * Missing parts have their own wording: without a name it says Tournament, and without a
 * `leagueId` it says Standalone tournament instead of looking up a league.
 */
export function v50TournamentLogoMarkup(tournament: Shown, compact = false): Markup {
  const name = tournament?.name;
  return html`
    <div class="v50-tournament-identity ${compact && 'compact'}">
      ${tournamentLogo(tournament)}
      <div>
        <span class="eyebrow">Vq Vantor Lab Tournament</span>
        <strong>${name ? personName(name) : 'Tournament'}</strong>
        <span class="note">${tournament?.leagueId ? personName(leagueNameOf(tournament.leagueId)) : 'Standalone tournament'}</span>
      </div>
    </div>`;
}

/**
 * The default picture appears in the preview only. The hidden field stays empty, so the form sees
 * no custom logo instead of a copy of the default.
 */
const preview = (source: string): Markup =>
  source ? logoPicture(source, 'Tournament logo preview') : logoPicture(VQ_LOGO, 'Vq default logo');

/**
 * Brings button, preview and field into line with one cleaned value. The default button is pressed
 * exactly when that value is empty; it is looked up by scope and skipped if the page does not have
 * it.
 */
function v50SetLogo(scope: string, value: unknown): void {
  const source = v32ImageSource(value);
  byData('data-v50-logo-remove', scope)?.setAttribute('aria-pressed', String(!source));
  showLogo(scope, source, preview(source));
}

const editor: PictureEditor = {
  ...LOGO_EDITOR,
  controls: { open: 'data-v50-logo-open', file: 'data-v50-logo-file', paste: 'data-v50-logo-paste' },
  prompt: 'Paste logo image or HTTPS image URL',
  set: v50SetLogo,
  // The text is checked before anything is set, so a refused address leaves the logo picked
  // earlier in place.
  useText(scope, text) {
    if (!v32ImageSource(text)) throw new Error(NOT_AN_IMAGE_ADDRESS);
    v50SetLogo(scope, text);
  },
};
wirePictureEditor(editor);
// Going back to the default is the same as setting an empty logo: the button becomes pressed, the
// preview shows the default, and the field announces its change.
onClick('data-v50-logo-remove', scope => v50SetLogo(scope, ''));

const v50LogoTools = (scope: string, current: unknown = ''): Markup => html`
  <div class="logo-tools">
    <div class="button-row">
      <button type="button" data-v50-logo-open="${scope}">Camera / Gallery</button>
      <button type="button" data-v50-logo-remove="${scope}" ${pressed(!v32ImageSource(current))}>Use Vq Default</button>
    </div>
    ${pasteBox(editor, scope)}
    <p class="note">Uses the same square-crop and safe-image rules as League logos. A custom logo is optional.</p>
  </div>`;

/** Preview, chooser, tools and field in one; `pickedLogo(scope)` reads it. */
export function v50TournamentLogoPicker(scope: string, current: unknown = ''): Markup {
  const source = v32ImageSource(current);
  // The cleaned source goes to the tools too, so the pressed state of the default button matches
  // the preview: for a refused value both show the default.
  return logoPicker(editor, scope, source, preview(source), v50LogoTools(scope, source));
}
