/**
 * How a picture gets into a form: from the file chooser, or pasted or typed into a box. Photos and logos differ only in
 * their `PictureEditor`. A scope tells the editors of one kind apart; it is the value of their controls' attributes.
 */
import { onChange, onClick, onInput, onKeyDown, onPaste } from '../../core/controls';
import { html, type Markup } from '../../core/markup';
import { setText } from '../../core/neighbours';
import { vqDialogFieldCurrent } from '../dialog';
import { toast } from '../toast';

export interface PictureEditor {
  /** The data attributes of the button that opens the file chooser, of the chooser, and of the paste box. */
  controls: { open: string; file: string; paste: string };
  /** The id of the hidden field that holds the value. */
  fieldId(scope: string): string;
  fileId(scope: string): string;
  /** What the paste box says while nothing is typed into it. */
  prompt: string;
  crop(file: Blob): Promise<string>;
  /** Writes the field and shows the preview. */
  set(scope: string, value: string): void;
  /** Takes a pasted or typed text, or throws. */
  useText(scope: string, text: string): void | Promise<void>;
  /** Said when a chosen file has been taken. */
  chosen?: string;
  /** Said for a failure that has no message. Without `typed`, Enter in the box is left to the platform. */
  failures: { file: string; paste: string; typed?: string };
}

export const fileChooser = ({ controls, fileId }: PictureEditor, scope: string): Markup =>
  html`<input type="file" id="${fileId(scope)}" accept="image/*" ${controls.file}="${scope}" hidden>`;

export const pasteBox = ({ controls, prompt }: PictureEditor, scope: string): Markup => html`
  <div class="paste-box is-prompt" contenteditable="true" role="textbox" tabindex="0" inputmode="url" spellcheck="false"
    aria-label="${prompt}" ${controls.paste}="${scope}">${prompt}</div>`;

/** Crops a picture into the form; false when that form has gone meanwhile, and nothing was done. */
async function takeFile(editor: PictureEditor, scope: string, file: Blob): Promise<boolean> {
  const field = document.getElementById(editor.fieldId(scope));
  const value = await editor.crop(file);
  if (!vqDialogFieldCurrent(field)) return false;
  editor.set(scope, value);
  return true;
}

/** False when the paste held neither a picture nor a text. */
async function takePaste(editor: PictureEditor, scope: string, event: ClipboardEvent): Promise<boolean> {
  const items = Array.from(event.clipboardData?.items ?? []);
  const file = items.find(item => item.type.startsWith('image/'))?.getAsFile();
  const text = event.clipboardData?.getData('text/plain').trim();
  if (!file && !text) return false;
  event.preventDefault();
  if (file) await takeFile(editor, scope, file);
  else await editor.useText(scope, text!);
  return true;
}

/** Says what went wrong, unless the control has gone with its dialog. */
async function tried(control: HTMLElement, failure: string, work: () => Promise<void>): Promise<void> {
  try {
    await work();
  } catch (error) {
    if (control.isConnected) toast((error instanceof Error && error.message) || failure, 'bust');
  }
}

/** An address is read back from the box, so no word of it may be translated. */
const keepAsTyped = (box: HTMLElement) => box.setAttribute('data-vq-no-translate', '');

function showPrompt(box: HTMLElement, prompt: string): void {
  box.removeAttribute('data-vq-no-translate');
  if (!box.isConnected) return;
  setText(box, prompt);
  box.classList.add('is-prompt');
}

/** The prompt is the box's content, so it is selected for whatever comes next to replace it. */
function selectPrompt(box: HTMLElement): void {
  if (box.classList.contains('is-prompt')) getSelection()?.selectAllChildren(box);
}

/** Wires every editor of one kind, once. */
export function wirePictureEditor(editor: PictureEditor): void {
  const { controls, failures, prompt, chosen } = editor;
  onClick(controls.open, scope => document.getElementById(editor.fileId(scope))?.click());
  onChange(controls.file, (scope, control) => {
    const chooser = control as HTMLInputElement;
    const file = chooser.files?.[0];
    // Or the same file could not be chosen again.
    chooser.value = '';
    if (!file) return;
    void tried(chooser, failures.file, async () => {
      if ((await takeFile(editor, scope, file)) && chosen) toast(chosen, 'good');
    });
  });
  onPaste(controls.paste, (scope, box, event) => {
    void tried(box, failures.paste, async () => {
      await takePaste(editor, scope, event);
      showPrompt(box, prompt);
    });
  });
  onClick(controls.paste, (_scope, box) => selectPrompt(box));
  onInput(controls.paste, (_scope, box) => {
    box.classList.remove('is-prompt');
    keepAsTyped(box);
  });
  onKeyDown(controls.paste, (scope, box, event) => {
    if (event.key.length === 1 || event.isComposing) keepAsTyped(box);
    if (event.key !== 'Enter' || event.isComposing || !failures.typed) return selectPrompt(box);
    event.preventDefault();
    const text = box.textContent.trim();
    if (!text) return;
    void tried(box, failures.typed, async () => {
      await editor.useText(scope, text);
      showPrompt(box, prompt);
    });
  });
}
