/** What narrows "All photos": ticked tags, the search and the sort, and the count of what they leave. */
import { html, type Markup } from '../../src/core/markup';
import { choice, tickBox } from '../../src/page/kit';
import { layerClosed, layerOpened } from '../back';
import { countText, KINDS, kindHeading, tr } from '../copy';
import { draw, part, setPart } from '../draw';
import type { GalleryFacet, GalleryPhoto, Listing, TagKind } from '../service';
import { page, shownList } from '../state';

export const filters = {
  facets: [] as GalleryFacet[],
  /** In the order in which they were ticked. */
  selected: new Set<string>(),
  search: '',
  sort: 'newest',
  count: null as { photos: number; more: boolean } | null,
};

export function query(): URLSearchParams {
  const parameters = new URLSearchParams();
  if (filters.search) parameters.set('search', filters.search);
  if (filters.sort !== 'newest') parameters.set('sort', filters.sort);
  for (const id of filters.selected) parameters.append('tag', id);
  return parameters;
}

export const facetsOf = (kind: string): GalleryFacet[] => filters.facets.filter(facet => facet.kind === kind);

const facetWith = (id: string) => filters.facets.find(facet => facet.id === id && KINDS.includes(facet.kind));

const tagButton = ({ id, label, photoCount }: GalleryFacet): Markup => html`
  <div class="facet" data-key="${id}">
    ${tickBox(html`<span>${label}</span><small>${photoCount}</small>`, filters.selected.has(id), html`data-facet="${id}"`)}
  </div>`;

function facetGroup(kind: TagKind): Markup | null {
  const facets = facetsOf(kind);
  const narrows = facets.some(({ id }) => filters.selected.has(id));
  if (!facets.length) return null;
  return html`
    <section data-key="${kind}">
      <div class="facet-head">
        <h3 class="eyebrow">${kindHeading(kind)}</h3>
        ${narrows && html`<button type="button" class="quiet" data-clear-kind="${kind}">${tr('clear')}</button>`}
      </div>
      ${facets.map(tagButton)}
    </section>`;
}

const chip = ({ id, kind, label }: GalleryFacet): Markup =>
  html`<button type="button" class="choice is-selected" data-unselect="${id}">${kindHeading(kind)}: ${label} ×</button>`;

export function renderBrowse(): void {
  const active = filters.selected.size > 0 || filters.search !== '';
  const allPhotos = choice(tr('allPhotos'), !active, html`id="gallery-all-photos"`, active ? '' : 'is-active');
  draw('facets', [allPhotos, KINDS.map(facetGroup)]);
  draw('selected-tags', [...filters.selected].flatMap(id => facetWith(id) ?? []).map(chip));
  setPart('clear-filters', { hidden: !active });
}

export function renderCount(): void {
  const count = page.galleryScope === 'all' ? filters.count : { photos: shownList().items.length, more: false };
  draw('count', count && countText(count.photos, count.more));
}

function countIn({ total, items, hasMore }: Listing): typeof filters.count {
  if (Number.isInteger(total)) return { photos: total!, more: false };
  return items ? { photos: items.length, more: hasMore === true } : null;
}

export function updateFilters(reply: Listing): void {
  filters.facets = reply.facets ?? filters.facets;
  for (const id of filters.selected) if (!filters.facets.some(facet => facet.id === id)) filters.selected.delete(id);
  filters.count = countIn(reply);
  renderCount();
  renderBrowse();
}

/** Takes a removed photo out of the numbers, which otherwise only a listing tells. */
export function uncount({ tags = [] }: GalleryPhoto, wasListed: boolean): void {
  if (filters.count && wasListed) filters.count.photos = Math.max(0, filters.count.photos - 1);
  for (const facet of filters.facets) if (tags.some(tag => tag.key === facet.id)) facet.photoCount -= 1;
  filters.facets = filters.facets.filter(facet => facet.photoCount > 0 || filters.selected.has(facet.id));
  renderBrowse();
}

/** On a narrow screen the tags are a drawer. Answers whether that changed anything. */
export function setDrawer(open: boolean): boolean {
  const { classList } = part('tag-panel');
  if (classList.contains('is-open') === open) return false;
  classList.toggle('is-open', open);
  part('tags-open').setAttribute('aria-expanded', String(open));
  part(open ? 'tags-close' : 'tags-open').focus({ preventScroll: true });
  if (open) layerOpened('drawer', () => setDrawer(false));
  else layerClosed('drawer');
  return true;
}
