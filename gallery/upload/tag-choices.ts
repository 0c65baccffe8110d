/** The tags that every photo of a batch gets: which are offered, which are chosen, and how they are shown. */
import { flag, html, type Markup } from '../../src/core/markup';
import { field, tickBox } from '../../src/page/kit';
import { type CopyKey, either, KINDS, tr } from '../copy';
import { UPLOAD_TAG_KINDS } from '../copy/photos';
import type { GalleryTag, TagKind } from '../service';
import { inAccountMode, upload } from './queue';

/**
 * Holds the tags on offer and the chosen keys in one shared object, `uploadTags`, and draws them
 * as chips and grouped tick boxes. The loading code fills that object, and publishing copies
 * `selected` from it when a batch starts. Drawing changes nothing in it.
 */
const MOST_PAGES = 10;

/**
 * A function, so that each reset gets a fresh map and set instead of sharing the old ones.
 */
export const noUploadTags = () => ({
  choices: new Map<string, GalleryTag>(),
  selected: new Set<string>(),
  /** Asks for the next page of players. */
  nextCursor: '',
  pageCount: 0,
  /** What the pages held were asked for with, and what the search field holds. */
  searchTerm: '',
  typed: '',
  /** A load runs, or has failed. */
  status: '' as CopyKey,
});

/**
 * A reset overwrites the fields of this object and never replaces it, so importers may hold on to
 * it, but not to its `choices` or `selected`.
 */
export const uploadTags = noUploadTags();

const offersMorePlayers = (): boolean => uploadTags.nextCursor !== '' && uploadTags.pageCount < MOST_PAGES;

/**
 * An empty or blank search matches every label.
 */
export const labelHolds = ({ label }: GalleryTag, typed: string): boolean =>
  label.toLocaleLowerCase().includes(typed.trim().toLocaleLowerCase());

const chip = ({ key, label }: GalleryTag): Markup => html`
  <button type="button" class="choice is-selected" data-upload-tag-chip="${key}" aria-label="${tr('remove')} ${label}"
    ${flag('disabled', upload.uploading)}>${label} ×</button>`;

/**
 * A kind without visible tags gives no group, so no heading stands alone.
 */
function tagGroup(kind: TagKind, visible: GalleryTag[]): Markup | null {
  const tags = visible.filter(tag => tag.kind === kind);
  const box = ({ key, label }: GalleryTag) =>
    tickBox(label, uploadTags.selected.has(key), html`data-upload-tag="${key}"${flag('disabled', upload.uploading)}`);
  if (!tags.length) return null;
  return html`
    <fieldset class="tag-group" data-key="${kind}">
      <legend class="eyebrow">${either(UPLOAD_TAG_KINDS[kind])}</legend>
      ${tags.map(box)}
    </fieldset>`;
}

/**
 * A running or failed load comes first. After ten pages with a cursor still left, the button for
 * more goes and the advice to refine the search appears.
 */
function statusOf(visible: GalleryTag[]): CopyKey {
  if (uploadTags.status) return uploadTags.status;
  if (uploadTags.nextCursor && !offersMorePlayers()) return 'refinePlayerSearch';
  return visible.length ? '' : 'noUploadTags';
}

export function renderUploadTags(): Markup {
  const { choices, selected, typed } = uploadTags;
  // Filters what is already held, so typing has an effect before any reply. A tag is dropped only
  // when `available` is exactly false; a missing value lets it through.
  const visible = [...choices.values()].filter(tag => tag.available !== false && labelHolds(tag, typed));
  const disabled = flag('disabled', upload.uploading);
  const search = html`
    <input type="search" id="gallery-upload-tag-search" value="${typed}" placeholder="${tr('searchUploadTags')}"${disabled}>`;
  // Chips ignore the search, so a chosen tag can be removed even when its box is filtered out.
  return html`
    <fieldset id="gallery-upload-tags" class="stack"${flag('hidden', !inAccountMode())}>
      <legend>${tr('sharedTags')}</legend>
      <p class="note">${tr(inAccountMode() ? 'sharedTagsHelp' : 'tagsNeedSignIn')}</p>
      ${field(tr('searchUploadTags'), search)}
      <div class="chips" role="group" aria-label="${tr('sharedTags')}">
        ${[...selected].flatMap(key => choices.get(key) ?? []).map(chip)}
      </div>
      <div class="tag-groups">${KINDS.map(kind => tagGroup(kind, visible))}</div>
      <button type="button" id="gallery-upload-more-players"${flag('hidden', !offersMorePlayers())}${disabled}>${tr('morePlayers')}</button>
      <p class="status-line" role="status">${tr(statusOf(visible))}</p>
    </fieldset>`;
}
