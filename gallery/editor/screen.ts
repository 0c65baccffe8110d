/** The editor beside the photo, drawn from what it holds. */
import { flag, html, type Markup } from '../../src/core/markup';
import { field, fold, options, tickBox } from '../../src/page/kit';
import { hasNext } from '../browse/viewer';
import { attribution, type CopyKey, countText, KINDS, kindHeading, tr } from '../copy';
import { draw, part, setPart } from '../draw';
import type { GalleryTag, TagKind } from '../service';
import { inLanguage } from '../site/language';
import { LONGEST_CAPTION } from '../upload/queue';
import { labelHolds } from '../upload/tag-choices';
import { editorChoices, LONGEST_TAG, type MetadataEditor } from './record';

const MADE_KINDS: TagKind[] = ['album', 'year', 'location', 'custom'];

/**
 * Each call builds a new object, so a reset carries over nothing from an earlier photo. `status`
 * is either a copy key or a count of unsaved photos, and `statusText` turns both into text.
 */
export const closedEditor = () => ({
  shown: false,
  /** Null while it loads, and when that has failed. */
  record: null as MetadataEditor | null,
  openingPhotoId: '',
  saving: false,
  status: '' as CopyKey | { unsaved: number },
  search: '',
  newKind: 'album' as TagKind,
  newName: '',
});

/**
 * The one state that everything here is drawn from. Other modules change its fields in place and
 * then call `renderEditor`; until that call the page shows the old values.
 */
export const editor = closedEditor();

/** Of the fields: there is nothing to change yet, or a save is under way. */
const locked = (): Markup => flag('disabled', editor.saving || !editor.record);

/**
 * With three ids the sentence names 3 photos and says that tags are only added; with a single id
 * it is the fixed `editingOne`. Who uploaded, and when, follows in both cases.
 */
function renderScope({ ids, options: { state } }: MetadataEditor): string {
  const ofBatch = inLanguage(
    `Adding shared tags to ${ids.length} photos; unrelated tags and event dates stay unchanged.`,
    `为 ${ids.length} 张照片添加共享标签；其他标签和日期保持不变。`,
  );
  const uploaded = attribution({ uploaderLabel: state.uploaderLabel, publishedAt: state.uploadedAt });
  return `${ids.length > 1 ? ofBatch : tr('editingOne')} ${uploaded}`;
}

/**
 * The default argument is the live `editor`, read anew at each call, so `statusText()` gives the
 * status of that moment.
 */
function statusText({ status } = editor): string {
  if (typeof status === 'string') return tr(status);
  // Only the object form is left here: `{ unsaved: 2 }` becomes a sentence about 2 photos, in the
  // language of the page.
  const photos = countText(status.unsaved);
  return inLanguage(
    `${photos} did not save. Retry keeps already-saved photos untouched.`,
    `${photos}未保存。重试不会更改已保存的照片。`,
  );
}

/**
 * The fields are drawn without a record too, and `locked()` then disables them until there is
 * something to edit.
 */
function detailFields(record: MetadataEditor | null): Markup {
  const caption = html`
    <input type="text" id="gallery-editor-caption" maxlength="${LONGEST_CAPTION}" value="${record?.caption}"${locked()}>`;
  // Without a `max`, browsers accept years of more than four digits in a date field.
  const date = html`<input type="date" id="gallery-editor-date" max="9999-12-31" value="${record?.date}"${locked()}>`;
  // For an additive batch the caption is hidden, not left out, so its input can still be found by
  // id. The date field stays in view.
  return html`
    <div${flag('hidden', record?.batchAdditive)}>${field(tr('caption'), caption, { hint: tr('captionHelp') })}</div>
    ${field(tr('eventDate'), date, { hint: tr('eventDateHelp') })}`;
}

function selectedChips(record: MetadataEditor): Markup {
  const choices = editorChoices(record);
  // A selected key with no matching choice yields `[]`, and `flatMap` drops it: keys a and b with
  // a choice for a alone give one chip. The chips keep the order in which the keys entered the
  // set.
  const tags = [...record.selected].flatMap(key => choices.get(key) ?? []);
  const chip = ({ key, label }: GalleryTag) => html`
    <button type="button" class="choice is-selected" data-editor-chip="${key}" aria-label="${tr('clear')} ${label}"
      ${locked()}>${label} ×</button>`;
  return tags.length ? html`${tags.map(chip)}` : html`<p class="note">${tr('noTagsSelected')}</p>`;
}

/** An unavailable tag can be taken off a photo, but not put on. */
function tagRow({ key, label, available }: GalleryTag): Markup {
  // The record is there whenever a row is drawn, because `tagFields` matches no tags without one.
  const ticked = editor.record!.selected.has(key);
  // Only an explicit `false` counts as unavailable; a tag that says nothing can be ticked. An
  // unavailable tag that is ticked stays enabled until it is taken off, and is then locked.
  const disabled = flag('disabled', editor.saving || (available === false && !ticked));
  const text = available === false ? `${label} — ${tr('unavailable')}` : label;
  return tickBox(text, ticked, html`data-editor-tag="${key}"${disabled}`);
}

function tagGroup(kind: TagKind, matching: GalleryTag[]): Markup | null {
  const tags = matching.filter(tag => tag.kind === kind);
  // The null is needed as well as tidy: `tagFields` looks for a group that is not null to decide
  // whether to say that nothing matched.
  if (!tags.length) return null;
  return html`
    <fieldset class="tag-group" data-key="${kind}">
      <legend class="eyebrow">${kindHeading(kind)}</legend>
      ${tags.map(tagRow)}
    </fieldset>`;
}

function tagFields(record: MetadataEditor | null): Markup {
  // The filter works on the choices already held by the record, so typing narrows the list at
  // once, before any reply to the search adds more players.
  const matching = record ? [...editorChoices(record).values()].filter(tag => labelHolds(tag, editor.search)) : [];
  const groups = KINDS.map(kind => tagGroup(kind, matching));
  const search = html`
    <input type="search" id="gallery-editor-search" placeholder="${tr('tagSearchHint')}" value="${editor.search}"${locked()}>`;
  // The note about no matches needs a record and no group at all. While the record loads there are
  // no groups either, and the note stays hidden.
  return html`
    <div class="chips" role="group" aria-label="${tr('selectedTags')}">${record && selectedChips(record)}</div>
    ${field(tr('addATag'), search)}
    ${fold(tr('browseGroups'), html`<div class="tag-groups">${groups}</div>`, html`id="gallery-editor-groups"`)}
    <p class="note"${flag('hidden', !record || groups.some(Boolean))}>${tr('noMatchingTags')}</p>`;
}

/**
 * The kind and name shown are those in `editor`, not what the inputs happen to hold, so typed text
 * has to be stored there to be drawn again.
 */
function newTagFields(): Markup {
  const kinds = MADE_KINDS.map(kind => [kind, kindHeading(kind)] as const);
  const name = html`
    <input type="text" id="gallery-new-tag-name" maxlength="${LONGEST_TAG}" placeholder="${tr('tagNameHint')}"
      value="${editor.newName}"${locked()}>`;
  return html`
    <div class="new-tag">
      ${field(tr('tagType'), html`<select id="gallery-new-tag-kind"${locked()}>${options(kinds, editor.newKind)}</select>`)}
      ${field(tr('tagName'), name)}
      <button type="button" id="gallery-add-tag"${locked()}>${tr('addTag')}</button>
    </div>`;
}

function editorForm(): Markup {
  const { record, saving } = editor;
  // Saving and moving on needs a single photo with another after it: a batch of two, or the last
  // photo, leaves the button disabled. Hiding and cancelling depend on `saving` alone, so an
  // editor whose record did not load can still be closed.
  const leadsOn = !saving && record?.ids.length === 1 && hasNext();
  return html`
    <div class="section-head">
      <div>
        <div class="eyebrow">${tr('photoDetails')}</div>
        <h2 id="gallery-editor-title">${tr('editorTitle')}</h2>
      </div>
      <button type="button" id="gallery-editor-hide"${flag('disabled', saving)}>${tr('hideEditor')}</button>
    </div>
    <p id="gallery-editor-scope" class="note">${record && renderScope(record)}</p>
    ${detailFields(record)}
    ${tagFields(record)}
    ${fold(tr('makeTag'), newTagFields())}
    <div class="editor-actions">
      <p id="gallery-editor-status" class="status-line" role="status">${statusText()}</p>
      <button type="submit" class="primary"${locked()}>${tr('save')}</button>
      <button type="button" id="gallery-editor-next"${flag('disabled', !leadsOn)}>${tr('saveNext')}</button>
      <button type="button" id="gallery-editor-cancel"${flag('disabled', saving)}>${tr('cancelChanges')}</button>
    </div>`;
}

/**
 * Draws the whole editor from the state, and may be called after any change to it. The form is
 * drawn first because the fold opened at the end is part of it; a closed editor has no such fold,
 * hence the last condition.
 */
export function renderEditor(): void {
  draw('editor', editor.shown && editorForm());
  setPart('editor', { hidden: !editor.shown });
  part('viewer').classList.toggle('is-editing', editor.shown);
  // Having neither a record nor a photo being opened means that loading ended with nothing.
  part('viewer').classList.toggle('has-failed', editor.shown && !editor.record && !editor.openingPhotoId);
  // Set again at each drawing: a search of "an" opens the groups to show what matched, while an
  // empty or blank search closes them.
  if (editor.shown) part('editor-groups').toggleAttribute('open', editor.search.trim() !== '');
}
