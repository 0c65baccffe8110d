/** The editor's life: opening, saving, closing, and the question before unsaved changes are left. */
import { path } from '../../src/core/paths';
import { VqWebsiteSession } from '../../src/identity/session';
import { applyMetadata, reloadCurrent } from '../browse/loading';
import {
  listedPhoto,
  type Navigation,
  openForEditing,
  type ViewerContext,
  viewerContext,
  viewerContextMatches,
} from '../browse/viewer';
import { part } from '../draw';
import { type Failure, type GalleryPhoto, manager, type PhotoTagOptions, type PhotoTagState } from '../service';
import { isDeleting, page } from '../state';
import { hidePrompt } from './prompt';
import { eventDay, hasChanges, type MetadataEditor, newEditor, payloadFor, saveFailure } from './record';
import { loadRosterPages } from './roster';
import { closedEditor, editor, renderEditor } from './screen';

export interface EditRequest {
  photoId?: string;
  photoIds?: string[];
}

/** Grows with every opening and closing; a load or a save that finds it changed stops. */
let editorGeneration = 0;
/** What was being edited when the sign-in ran out. */
let kept: { record: MetadataEditor; photo?: GalleryPhoto } | null = null;
let pendingNavigation: { action: Navigation; keepEditing: boolean } | null = null;

export const question = () => part<HTMLDialogElement>('unsaved');

export const isEditing = (): boolean => editor.record !== null;

export const isDirty = (): boolean => editor.record !== null && hasChanges(editor.record);

export const isOccupied = (): boolean => editor.saving || isDeleting();

function sameEditor(): () => boolean {
  const generation = editorGeneration;
  return () => generation === editorGeneration;
}

async function load(ids: string[]): Promise<void> {
  const isSame = sameEditor();
  try {
    const options = await manager<PhotoTagOptions>(path`/photos/${ids[0]}/tag-options`);
    const states = new Map([[ids[0]!, options.state]]);
    for (const id of ids.slice(1)) if (isSame()) states.set(id, await manager<PhotoTagState>(path`/photos/${id}/tags`));
    if (!isSame()) return;
    const record = newEditor(options, states);
    Object.assign(editor, { record, openingPhotoId: '', status: '' });
    renderEditor();
    part('editor-search').focus();
    void loadRosterPages(record, options.nextPlayerCursor);
  } catch (error) {
    if (!isSame()) return;
    editor.openingPhotoId = '';
    editor.status = (error as Failure).status === 403 ? 'editDenied' : 'tagsFailed';
    renderEditor();
  }
}

export function openEditor(request: EditRequest): void {
  if (!VqWebsiteSession.isSignedIn() || editor.saving || isDeleting()) return;
  const ids = [...new Set(request.photoIds ?? [request.photoId ?? ''])].filter(Boolean);
  const [first] = ids;
  const held = editor.record?.ids[0] ?? editor.openingPhotoId;
  if (!first || first === held) return;
  if (held) guardNavigation(() => openEditor(request));
  else if (openForEditing(first)) {
    editorGeneration += 1;
    Object.assign(editor, closedEditor(), { shown: true, openingPhotoId: first, status: 'loadingTags' });
    renderEditor();
    void load(ids);
  }
}

export function dropQuestion(): void {
  pendingNavigation = null;
  question().close();
}

export function closeEditor(): void {
  editorGeneration += 1;
  dropQuestion();
  if (!editor.shown) return;
  Object.assign(editor, closedEditor());
  renderEditor();
  part('viewer').focus();
}

/** Without asking: the account has changed, or the viewer was emptied. */
export function resetEditor(): void {
  const { record } = editor;
  if (record && page.awaited && isDirty()) kept = { record, photo: listedPhoto(record.ids[0]!) };
  closeEditor();
}

export const hasKeptEdits = (): boolean => kept !== null;

export const hasUnsavedEdits = (): boolean => isDirty() || hasKeptEdits();

export function dropKeptEdits(): void {
  kept = null;
}

/** The person whose sign-in had run out is back, and goes on with the same photo. */
export function resumeEdits(): void {
  const edits = kept;
  kept = null;
  if (!edits || isEditing() || !openForEditing(edits.record.ids[0]!, edits.photo)) return;
  editorGeneration += 1;
  Object.assign(editor, closedEditor(), { shown: true, record: edits.record, status: 'notSavedYet' });
  renderEditor();
}

/** True when the action ran at once. */
export function guardNavigation(action: Navigation, keepEditing = false): boolean {
  if (editor.saving || isDeleting()) return false;
  if (isDirty()) {
    pendingNavigation = { action, keepEditing };
    // Closed first, so that it comes to lie on top also of a viewer that was shown anew.
    question().close();
    question().showModal();
    return false;
  }
  const wasEditing = isEditing();
  closeEditor();
  action(false, wasEditing && keepEditing);
  return true;
}

/** Photos are written one after another. Those that fail stay in the editor, for a retry to write only them. */
export async function saveEditor(followUp?: (context: ViewerContext) => unknown): Promise<boolean> {
  const { record } = editor;
  if (!record || editor.saving) return false;
  const day = eventDay(record.date);
  // What is no date at all reaches nobody but the field.
  if (day === null || part<HTMLInputElement>('editor-date').validity.badInput) {
    editor.status = 'badDate';
    renderEditor();
    return false;
  }
  record.date = day;
  const [isSame, context] = [sameEditor(), viewerContext()];
  const bodies = record.ids.map(id => [id, payloadFor(record, id)] as const);
  const failed = new Map<string, number | undefined>();
  Object.assign(editor, { saving: true, status: 'savingTags' });
  renderEditor();
  for (const [id, body] of bodies) {
    try {
      const saved = await manager<PhotoTagState>(path`/photos/${id}/tags`, 'PUT', body);
      if (!isSame()) return false;
      applyMetadata(id, saved);
      record.ids = record.ids.filter(one => one !== id);
    } catch (error) {
      failed.set(id, (error as Failure).status);
    }
    if (!isSame()) return false;
  }
  if (failed.size) {
    Object.assign(editor, { saving: false, status: saveFailure([...failed.values()]) });
    renderEditor();
    return false;
  }
  hidePrompt();
  closeEditor();
  await reloadCurrent(true);
  if (viewerContextMatches(context)) followUp?.(context);
  return true;
}

export function saveAndContinue(): void {
  // Taken first: closing drops it.
  const pending = pendingNavigation;
  void saveEditor(() => pending?.action(true, pending.keepEditing));
}

export function discardAndContinue(): void {
  const pending = pendingNavigation;
  if (editor.saving) return;
  closeEditor();
  pending?.action(false, pending.keepEditing);
}
