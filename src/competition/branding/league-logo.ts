/** The picker of a league's logo, and the dialog that changes it. */
import { onClick } from '../../core/controls';
import { html, type Markup } from '../../core/markup';
import type { Id } from '../../data/records';
import { change } from '../../data/save';
import { leagueById } from '../../domain/leagues';
import { logoPicture } from '../../page/brand/markup';
import { closeModal, modal } from '../../page/dialog';
import { type PictureEditor, pasteBox, wirePictureEditor } from '../../page/pictures/editor';
import { v32ImageSource } from '../../page/pictures/image-source';
import { toast } from '../../page/toast';
import { LOGO_EDITOR, logoPicker, NOT_AN_IMAGE_ADDRESS, pickedLogo, showLogo } from './logo-fields';

const NONE_SELECTED = 'No logo selected';

/**
 * An empty source means that there is no logo, and the text stands in for the picture.
 */
const preview = (source: string, empty: string): Markup =>
  source ? logoPicture(source, 'League logo preview') : html`<span>${empty}</span>`;

/**
 * Whatever `v32ImageSource` refuses becomes an empty source, so preview and hidden field are
 * cleared together. After a change the empty text is `NONE_SELECTED`, even in the dialog that
 * opened with its own wording.
 */
export function v32SetLeagueLogo(scope: string, value: unknown): void {
  const source = v32ImageSource(value);
  showLogo(scope, source, preview(source, NONE_SELECTED));
}

const editor: PictureEditor = {
  ...LOGO_EDITOR,
  controls: { open: 'data-league-logo-open', file: 'data-league-logo-file', paste: 'data-v34-league-paste-zone' },
  prompt: 'Paste logo image or HTTPS URL',
  set: v32SetLeagueLogo,
  // The text is put into the picker first and then read back from the hidden field. Refused text
  // therefore leaves the picker empty by the time the error is thrown.
  useText(scope, text) {
    v32SetLeagueLogo(scope, text);
    if (!pickedLogo(scope)) throw new Error(NOT_AN_IMAGE_ADDRESS);
  },
  chosen: 'Logo selected',
  failures: { ...LOGO_EDITOR.failures, typed: NOT_AN_IMAGE_ADDRESS },
};
wirePictureEditor(editor);

const v34LeagueLogoTools = (scope: string): Markup => html`
  <div class="logo-tools">
    <button type="button" data-league-logo-open="${scope}">Camera / Gallery</button>
    ${pasteBox(editor, scope)}
    <p class="note">Choose a logo already on this device, or paste an image / HTTPS image URL. Local logos are square-cropped and stored with the local backup.</p>
  </div>`;

/** Preview, chooser, tools and field in one; `pickedLogo(scope)` reads it. */
export function leagueLogoPicker(scope: string, current: unknown = '', empty = NONE_SELECTED): Markup {
  // The value is cleaned once and used for both field and preview, so the two agree from the
  // start: a refused value gives an empty field beside the `empty` text.
  const source = v32ImageSource(current);
  return logoPicker(editor, scope, source, preview(source, empty), v34LeagueLogoTools(scope));
}

/**
 * Shared by the dialog and the save button. The picker builds its hidden field as
 * `edit-league-logo-data`, and `pickedLogo(SCOPE)` looks for that same id; were the two to differ,
 * saving would read an empty logo.
 */
const SCOPE = 'edit-league';

/**
 * Opens nothing for an unknown id. The buttons carry just the league's id; the logo itself waits
 * in the hidden field until Save reads it.
 */
export function v32EditLeagueLogo(leagueId: Id): void {
  const league = leagueById(leagueId);
  if (!league) return;
  modal(html`
    <h2>${league.name} · League logo</h2>
    ${leagueLogoPicker(SCOPE, league.logoData, 'No custom logo')}
    <div class="button-row as-written">
      <button type="button" class="primary" data-save-league-logo="${league.id}">Save Logo</button>
      <button type="button" data-default-league-logo="${league.id}">Use Default</button>
      <button type="button" class="quiet" data-close-modal>Cancel</button>
    </div>`);
}

/**
 * The dialog closes even if the league has gone in the meantime, but then nothing is stored and no
 * message appears. An empty `source` is how the default logo is recorded.
 */
function storeLogo(leagueId: Id, source: string, done: string): void {
  const league = leagueById(leagueId);
  closeModal();
  if (!league) return;
  change(() => {
    league.logoData = source;
  });
  toast(done, 'good');
}

onClick('data-edit-league-logo', v32EditLeagueLogo);
// `pickedLogo` runs as an argument, so the field is read before `storeLogo` closes the dialog that
// contains it.
onClick('data-save-league-logo', id => storeLogo(id, pickedLogo(SCOPE), 'League logo updated'));
onClick('data-default-league-logo', id => storeLogo(id, '', 'Default league logo restored'));
