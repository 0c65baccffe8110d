/** A player's photo in a dialog. It is stored only with the dialog's own save. */
import { onClick } from '../../core/controls';
import { byData } from '../../core/dom';
import { html, type Markup } from '../../core/markup';
import type { PlayerRecord } from '../../data/records';
import { v27Avatar, v27PhotoSrc } from '../../page/pictures/avatar';
import { centreCrop, decodePhoto } from '../../page/pictures/centre-crop';
import { fileChooser, type PictureEditor, pasteBox, wirePictureEditor } from '../../page/pictures/editor';
import { v32ImageSource } from '../../page/pictures/image-source';
import { entered } from '../dialogs';

/**
 * Crops a picked file to a square, of side 256 unless told otherwise, and encodes it as JPEG. The
 * resulting string is what the hidden field carries until the dialog is saved.
 */
const v27SquarePhoto = (file: Blob | null | undefined, side = 256): Promise<string> =>
  centreCrop(file, side, {
    type: 'image/jpeg',
    quality: 0.82,
    tooLarge: 'Photo must be under 8 MB.',
    decode: decodePhoto,
  });

const fieldId = (scope: string) => `${scope}-photo-data`;

/**
 * Filters the field once more on reading, because its first value is written by the markup and has
 * not passed through v27SetPhotoPreview.
 */
export const photoOf = (scope: string): string => v32ImageSource(entered(fieldId(scope)));

/**
 * Writes the hidden field and the visible picture together so that they agree. Both are looked up
 * at the time of the call and may be null: cropping is asynchronous, and the dialog can be gone
 * when it ends.
 */
function v27SetPhotoPreview(scope: string, value: string): void {
  const photoData = v32ImageSource(value);
  const field = document.getElementById(fieldId(scope)) as HTMLInputElement | null;
  const preview = byData('data-photo-preview', scope);
  if (field) field.value = photoData;
  if (preview) preview.innerHTML = String(v27Avatar({ photoData, displayName: 'Player' }, 'large'));
}

/**
 * Throws before anything is written, so text that is no usable image leaves the earlier photo in
 * place.
 */
function v32UsePhotoValue(scope: string, text: string): void {
  if (!v32ImageSource(text)) throw new Error('Use an HTTPS image URL or an image copied from your device.');
  v27SetPhotoPreview(scope, text);
}

/**
 * The attribute names under `controls` must match the markup: `data-photo-open` is written out by
 * hand in v32PlayerPhotoEditor, so a change here needs one there.
 */
const PHOTO: PictureEditor = {
  controls: { open: 'data-photo-open', file: 'data-photo-scope', paste: 'data-v34-paste-zone' },
  fieldId,
  fileId: scope => `${scope}-gallery`,
  prompt: 'Paste image or HTTPS URL',
  crop: v27SquarePhoto,
  set: v27SetPhotoPreview,
  useText: v32UsePhotoValue,
  chosen: 'Photo selected',
  failures: { file: 'Could not use that photo', paste: 'Could not paste that image', typed: 'Use an HTTPS image URL' },
};

export function v32PlayerPhotoEditor(scope: string, player: Partial<PlayerRecord>): Markup {
  // The current photo also fills the hidden field, so saving without touching the editor hands the
  // same photo back through photoOf.
  const photo = v27PhotoSrc(player);
  return html`
    <div class="p2-photo-editor">
      <div data-photo-preview="${scope}">${v27Avatar(player, 'large')}</div>
      <div>
        <strong>Player photo</strong>
        <p class="note">One photo source is enough — choose it from your device or paste it.</p>
      </div>
      <div class="p2-photo-tools">
        <button type="button" data-photo-open="${scope}" data-photo-input="${PHOTO.fileId(scope)}">Camera / Gallery</button>
        ${photo && html`<button type="button" data-photo-remove="${scope}">Remove</button>`}
        ${pasteBox(PHOTO, scope)}
        <small class="note">Choose a photo already on this device, or paste an image / HTTPS image URL into the box. Local images are square-cropped and stored with the local backup.</small>
      </div>
      ${fileChooser(PHOTO, scope)}
      <input type="hidden" id="${fieldId(scope)}" value="${photo}">
    </div>`;
}

// Wired once on import. One registration serves all dialogs, because each function in PHOTO is
// given the scope it works on.
wirePictureEditor(PHOTO);
// Calls the setter directly, since v32UsePhotoValue would refuse text that holds no image. The
// stored photo changes only when the dialog is saved.
onClick('data-photo-remove', scope => v27SetPhotoPreview(scope, ''));
