/** The photos of the scope in view, and the status line above them. */
import { html, type Markup } from '../../src/core/markup';
import { badge, options } from '../../src/page/kit';
import { attribution, type CopyKey, photoTitle, tr } from '../copy';
import { draw, part, setPart } from '../draw';
import { type GalleryPhoto, isShowable, safeMedia, takesUploads } from '../service';
import { page, shownList, workspace } from '../state';
import { renderCount } from './filters';

const TAGS_ON_A_CARD = 4;

export const shownPhotos = (): GalleryPhoto[] => shownList().items.filter(isShowable);

export const loadHasFailed = (): boolean => page.statusKey === 'error' || page.statusKey === 'timeout';

function photoCard(photo: GalleryPhoto): Markup {
  const { id, tags = [] } = photo;
  const title = photoTitle(photo);
  return html`
    <article class="photo-card" data-key="${id}">
      <button type="button" data-photo="${id}" aria-label="${title}">
        <img loading="lazy" decoding="async" src="${safeMedia(photo.thumbnailUrl)}" alt="${title}">
      </button>
      <p class="photo-caption">${title}</p>
      ${tags.length > 0 && html`<div class="photo-tags">${tags.slice(0, TAGS_ON_A_CARD).map(tag => badge(tag.label))}</div>`}
      <p class="note" title="${photo.publishedAt}">${attribution(photo)}</p>
      ${photo.canDelete === true && html`<button type="button" class="quiet" data-delete="${id}">${tr('delete')}</button>`}
    </article>`;
}

/** With nothing else to say, the line tells of the list in view. */
function statusShown(): CopyKey {
  if (page.statusKey) return page.statusKey;
  if (!takesUploads()) return 'insecure';
  return shownList().items.length ? '' : 'empty';
}

function renderStatus(): void {
  draw('status', tr(statusShown()));
  part('status').dataset.status = statusShown();
  setPart('public-retry', { hidden: !loadHasFailed() });
}

export function setStatus(key: CopyKey): void {
  page.statusKey = key;
  renderStatus();
}

/** What a tap was refused with has been said, once another one succeeds. */
export function clearRefusal(): void {
  if (page.statusKey === 'requestFailed' || page.statusKey.startsWith('remove')) page.statusKey = '';
}

function renderScopes(): void {
  const scopes = [
    ['all', tr('allPhotos')],
    ['mine', tr('myPhotos')],
    ...(workspace.siteAdmin ? [['admin', tr('manageAll')] as const] : []),
  ] as const;
  draw('scope', options(scopes, page.galleryScope));
  setPart('scope-field', { hidden: !workspace.loaded });
}

export function renderItems(): void {
  draw('grid', shownPhotos().map(photoCard));
  setPart('more', { hidden: !shownList().hasMore });
  renderScopes();
  renderCount();
  renderStatus();
}
