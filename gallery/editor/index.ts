/** The editor of captions, tags and dates: its controls, and the record by which the page and the native screen ask it. */
import { onChange, onClick, onInput, onKeyDown, onSubmit } from '../../src/core/controls';
import { oncePerFrame } from '../../src/core/dom';
import { ACCOUNT_CHANGE } from '../../src/identity';
import { query, setDrawer, updateFilters } from '../browse/filters';
import { advanceAfterSave, closeViewer, EDIT_METADATA, VIEWER_RESET } from '../browse/viewer';
import { attribution } from '../copy';
import { part } from '../draw';
import type { TagKind } from '../service';
import { LANGUAGE_CHANGE } from '../site/language';
import { UPLOAD_BATCH } from '../upload/publishing';
import {
  closeEditor,
  discardAndContinue,
  dropQuestion,
  guardNavigation,
  isDirty,
  isEditing,
  isOccupied,
  openEditor,
  question,
  resetEditor,
  saveAndContinue,
  saveEditor,
} from './editing';
import { hidePrompt, pendingBatch, renderPrompt, showPrompt } from './prompt';
import { addNewTag, type MetadataEditor } from './record';
import { searchEditor } from './roster';
import { editor, renderEditor } from './screen';

declare module '../../src/core/neighbours' {
  interface Neighbours {
    VqGalleryMetadata: typeof VqGalleryMetadata;
  }
}

/** The native Back key: closes the topmost layer. False when there is none. */
function dismissOverlay(): boolean {
  if (isOccupied()) return true;
  if (!question().open) return closeViewer() || setDrawer(false);
  dropQuestion();
  return true;
}

export const VqGalleryMetadata = Object.freeze({
  dismissOverlay,
  query,
  updateFilters,
  usesAuthentication: () => false,
  attribution,
  openEditor,
  showPrompt,
  guardNavigation,
  isEditing,
  isDirty,
});

/** Keeps the field that is typed in clear of the on-screen keyboard. */
const centreField = oncePerFrame(() => {
  const focused = document.activeElement;
  // A box that is being clicked must not move away from under the pointer.
  if (focused?.matches('[type="checkbox"]:not(:focus-visible)')) return;
  if (focused?.matches('#gallery-editor :is(input, select)')) focused.scrollIntoView({ block: 'center' });
});

export function startMetadata(): void {
  const hear = (name: string, listener: (detail: object) => void) =>
    window.addEventListener(name, event => listener((event as CustomEvent).detail ?? {}));
  hear(EDIT_METADATA, openEditor);
  hear(UPLOAD_BATCH, showPrompt);
  hear(VIEWER_RESET, resetEditor);
  for (const step of [hidePrompt, resetEditor]) hear(ACCOUNT_CHANGE, step);
  for (const step of [renderPrompt, renderEditor]) hear(LANGUAGE_CHANGE, step);
  for (const view of [window, window.visualViewport]) view?.addEventListener('resize', centreField);
  part('editor').addEventListener('focusin', ({ target }) => {
    if (target === part('editor-search')) part('editor-groups').toggleAttribute('open', true);
    centreField();
  });
  question().addEventListener('cancel', event => editor.saving && event.preventDefault());
}

const entered = (name: string): string => part<HTMLInputElement>(name).value;

/** A photo is open as long as a field can be changed; an event that comes after its end changes nothing. */
const enter = (fields: Partial<MetadataEditor>): unknown => editor.record && Object.assign(editor.record, fields);

function toggleTag(key: string): void {
  if (!editor.record) return;
  const { selected } = editor.record;
  if (!selected.delete(key)) selected.add(key);
  renderEditor();
}

function makeTag(): void {
  if (!editor.record) return;
  editor.status = addNewTag(editor.record, editor.newKind, editor.newName);
  if (!editor.status) editor.newName = '';
  renderEditor();
}

/** Enter in a field that serves the tags must not save the form. */
const onEnter = (control: string, action?: () => void) =>
  onKeyDown(control, (_value, _field, event) => {
    if (event.key !== 'Enter' || event.isComposing) return;
    event.preventDefault();
    action?.();
  });

onInput('#gallery-editor-caption', () => enter({ caption: entered('editor-caption') }));
onInput('#gallery-editor-date', () => enter({ date: entered('editor-date'), dateTouched: true }));
onInput('#gallery-editor-search', () => searchEditor(entered('editor-search')));
onEnter('#gallery-editor-search');
onChange('data-editor-tag', toggleTag);
onClick('data-editor-chip', toggleTag);
onChange('#gallery-new-tag-kind', () => Object.assign(editor, { newKind: entered('new-tag-kind') as TagKind }));
onInput('#gallery-new-tag-name', () => Object.assign(editor, { newName: entered('new-tag-name') }));
onEnter('#gallery-new-tag-name', makeTag);
onClick('#gallery-add-tag', makeTag);

onSubmit('#gallery-editor', () => void saveEditor());
onClick('#gallery-editor-next', () => void saveEditor(advanceAfterSave));
onClick('#gallery-editor-cancel', closeEditor);
onClick('#gallery-editor-hide', () => guardNavigation(() => {}));
onClick('#gallery-unsaved-save', saveAndContinue);
onClick('#gallery-unsaved-discard', discardAndContinue);
onClick('#gallery-unsaved-keep', () => editor.saving || dropQuestion());

onClick('#gallery-prompt-open', () => openEditor({ photoIds: pendingBatch }));
onClick('#gallery-prompt-dismiss', hidePrompt);
