/** What the logo pickers of leagues and tournaments have in common. A scope names the fields of one picker. */
import { html, type Markup } from '../../core/markup';
import { styleSheet } from '../../core/styles';
import { centreCrop, loadImage } from '../../page/pictures/centre-crop';
import { fileChooser, type PictureEditor } from '../../page/pictures/editor';
import { v32ImageSource } from '../../page/pictures/image-source';
import css from './branding.css?inline';

styleSheet('vq-competition-branding-style', 'screens', css);

export const NOT_AN_IMAGE_ADDRESS = 'Use an HTTPS image URL.';

const readAsAddress = (file: Blob): Promise<string> =>
  new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(new Error('The logo could not be read.'));
    reader.readAsDataURL(file);
  });

/** The one way in which a picture from the device becomes a logo. */
async function squareLeagueLogo(file: Blob | null | undefined, size = 256): Promise<string> {
  if (!file) return '';
  return centreCrop(file, size, {
    type: 'image/webp',
    quality: 0.84,
    tooLarge: 'Choose an image smaller than 8 MB.',
    decode: async picture => loadImage(await readAsAddress(picture), 'The logo image is not valid.'),
  });
}

export const LOGO_EDITOR = {
  fieldId: (scope: string) => `${scope}-logo-data`,
  fileId: (scope: string) => `${scope}-logo-file`,
  crop: squareLeagueLogo,
  failures: { file: 'Could not use that logo', paste: 'Could not paste logo' },
} satisfies Partial<PictureEditor>;

const part = (scope: string, name: string) =>
  document.getElementById(`${scope}-logo-${name}`) as HTMLInputElement | null;

/** The logo that the picker holds now, for its form to save; empty when there is none. */
export const pickedLogo = (scope: string): string => v32ImageSource(part(scope, 'data')?.value);

const v32ExternalImage = (value: unknown): string => {
  const source = v32ImageSource(value);
  return source.startsWith('https:') ? source : '';
};

/** The field announces its change as if it had been typed, so that a form on a page can keep it in its draft. */
export function showLogo(scope: string, source: string, preview: Markup): void {
  const [field, box, address] = [part(scope, 'data'), part(scope, 'preview'), part(scope, 'url')];
  if (box) box.innerHTML = String(preview);
  if (address) address.value = v32ExternalImage(source);
  if (!field) return;
  field.value = source;
  field.dispatchEvent(new Event('input', { bubbles: true }));
}

export const logoPicker = (
  editor: PictureEditor,
  scope: string,
  source: string,
  preview: Markup,
  tools: Markup,
): Markup =>
  html`
  <div class="logo-picker">
    <div class="logo-preview" id="${scope}-logo-preview">${preview}</div>
    ${fileChooser(editor, scope)}
    ${tools}
    <input type="hidden" id="${editor.fieldId(scope)}" value="${source}">
  </div>`;
