/** What the upload form's controls do. */
import { onChange, onClick, onInput, onKeyDown, onSubmit } from '../../src/core/controls';
import { part } from '../draw';
import { workspace } from '../state';
import { preparePreviews } from './previews';
import { publishQueue } from './publishing';
import { chooseFiles, removeRows, rowsIn, upload } from './queue';
import { renderQueue } from './screen';
import { uploadTags } from './tag-choices';
import { loadUploadTagOptions, resetUploadTags, searchUploadTags } from './tags';

const entry = (name: string) => part<HTMLInputElement>(name);

/**
 * Gives an empty list once a row has gone, so a late event from its controls changes nothing.
 */
const rowsWith = (fingerprint: string) => upload.uploadQueue.filter(row => row.fingerprint === fingerprint);

/**
 * Wraps a change to the queue or its tags so that the form is redrawn right after it.
 */
const thenDraw = (change: (value: string) => unknown) => (value: string) => {
  change(value);
  renderQueue();
};

/**
 * The files are copied into an array first, since emptying the chooser empties its own list as
 * well.
 */
async function takeFiles(chooser: HTMLInputElement): Promise<void> {
  const files = [...(chooser.files ?? [])];
  // Emptied, so that the same file can be chosen again.
  chooser.value = '';
  // The rows must be in the queue before they are drawn and previewed. The drawing does not wait
  // for the previews, which redraw the form themselves as each is finished.
  await chooseFiles(files);
  renderQueue();
  await preparePreviews();
}

function reloadTags(): void {
  resetUploadTags();
  void loadUploadTagOptions();
}

/**
 * Set.delete answers true when the key was there, so add runs only for a key that was not
 * selected.
 */
const toggleTag = thenDraw(key => uploadTags.selected.delete(key) || uploadTags.selected.add(key));

onChange('#gallery-files', () => void takeFiles(entry('files')));
// No redraw follows, as the field already shows what was typed.
onInput('data-upload-caption', (fingerprint, control) => {
  for (const row of rowsWith(fingerprint)) row.captionDraft = (control as HTMLInputElement).value;
});
onClick(
  'data-upload-remove',
  thenDraw(fingerprint => removeRows(rowsWith(fingerprint))),
);
onClick(
  '#gallery-clear-done',
  thenDraw(() => removeRows(rowsIn('success'))),
);
onSubmit('#gallery-upload', () => void publishQueue());
onClick('#gallery-retry-failed', () => void publishQueue(true));

// The new mode is stored before the tags are reloaded, so whatever the reload reads is current;
// the album below keeps the same order.
onChange('#gallery-as-account', () => {
  upload.asAccount = entry('as-account').checked;
  reloadTags();
});
onChange('#gallery-album', () => {
  workspace.destination = entry('album').value;
  reloadTags();
});
onChange('data-upload-tag', toggleTag);
onClick('data-upload-tag-chip', toggleTag);
onInput('#gallery-upload-tag-search', () => searchUploadTags(entry('upload-tag-search').value));
// A keyboard's search key must not publish.
onKeyDown('#gallery-upload-tag-search', (_value, _field, event) => event.key === 'Enter' && event.preventDefault());
// The cursor continues the list of the last search, so it goes together with that search's term.
onClick('#gallery-upload-more-players', () => void loadUploadTagOptions(uploadTags.searchTerm, uploadTags.nextCursor));
