/** Fills the three lists. A reply counts only while nothing newer was asked for, and only for its own account. */
import { VqWebsiteSession } from '../../src/identity/session';
import { part, setPart } from '../draw';
import {
  type GalleryPhoto,
  isTimeout,
  type Listing,
  manager,
  type PhotoTagState,
  request,
  showsPhotos,
} from '../service';
import { lists, type NumberedList, page, type Scope, sameAccount } from '../state';
import { filters, query, updateFilters } from './filters';
import { clearRefusal, loadHasFailed, renderItems, setStatus } from './grid';
import { changeViewerPhotos } from './viewer';

const PAGE_SIZE = 24;
const IDS_IN_A_REQUEST = 100;
const ROUTES = { mine: '/my', admin: '/admin-photos' };

type OwnScope = keyof typeof ROUTES;

/** Tells each photo what the signed-in account may do with it. */
export async function decorateCapabilities(photos: GalleryPhoto[], generation = page.publicLoadGeneration) {
  if (!VqWebsiteSession.isSignedIn()) return;
  const isSame = sameAccount();
  const rights = new Map<string, Partial<GalleryPhoto>>();
  const asked = [...photos];
  try {
    for (let first = 0; first < asked.length; first += IDS_IN_A_REQUEST) {
      const ids = new Set(asked.slice(first, first + IDS_IN_A_REQUEST).map(photo => photo.id));
      const route = `/photo-capabilities?${new URLSearchParams([...ids].map(id => ['id', id]))}`;
      const reply = await manager<{ photos?: GalleryPhoto[] }>(route);
      if (!isSame() || generation !== page.publicLoadGeneration) return;
      for (const record of reply.photos ?? []) rights.set(record.id, record);
    }
  } catch (error) {
    if (isSame()) throw error;
    return;
  }
  for (const photo of asked) Object.assign(photo, { canEditTags: false, canDelete: false }, rights.get(photo.id));
}

function publicQuery(): string {
  const parameters = query();
  if (page.selectedAlbum) parameters.set('album', page.selectedAlbum);
  return String(parameters);
}

function markLoading(loading: boolean): void {
  part('grid').setAttribute('aria-busy', String(loading));
  setPart('more', { disabled: loading });
}

/** `preserveVisible` leaves the photos in view until the first page is there. */
export async function loadPublic(reset = true, preserveVisible = false): Promise<void> {
  if (!showsPhotos()) return setStatus('insecure');
  const generation = ++page.publicLoadGeneration;
  const isLatest = () => generation === page.publicLoadGeneration;
  const list = lists.all;
  // A further page continues the query of the first, whatever has been ticked since.
  const asked = reset ? publicQuery() : list.query;
  const parameters = new URLSearchParams(asked);
  if (!reset && list.nextCursor) parameters.set('cursor', list.nextCursor);
  if (reset && !preserveVisible) {
    Object.assign(list, { items: [], hasMore: false, nextCursor: '', query: asked });
    filters.count = null;
  }
  page.statusKey = reset ? 'loading' : '';
  markLoading(true);
  renderItems();
  try {
    const reply = await request<Listing>(`/?${parameters}`);
    const { items = [], hasMore, nextCursor } = reply;
    if (isLatest()) await decorateCapabilities(items, generation);
    if (!isLatest()) return;
    list.items = reset ? items : [...list.items, ...items];
    Object.assign(list, { hasMore: hasMore === true, nextCursor: nextCursor ?? '', query: asked });
    list.stale &&= !reset;
    page.statusKey = '';
    updateFilters(reply);
    renderItems();
  } catch (error) {
    if (isLatest()) setStatus(isTimeout(error) ? 'timeout' : 'error');
  } finally {
    if (isLatest()) markLoading(false);
  }
}

/** Loads as many photos as were there, or else leaves those. */
async function refreshLoadedPublic(): Promise<void> {
  const before = { ...lists.all };
  const target = Math.max(before.items.length, PAGE_SIZE);
  const [isSame, scope] = [sameAccount(), page.galleryScope];
  let first = true;
  do {
    const held = lists.all.items.length;
    const loading = loadPublic(first, first);
    const generation = page.publicLoadGeneration;
    await loading;
    if (generation !== page.publicLoadGeneration || !isSame() || scope !== page.galleryScope) return;
    if (loadHasFailed() || (!first && lists.all.items.length === held)) {
      Object.assign(lists.all, before);
      return renderItems();
    }
    first = false;
  } while (lists.all.hasMore && lists.all.items.length < target);
}

/** Loads the pages `first` to `last` of a list. From page 0 they replace it. */
async function loadPages(scope: OwnScope, first: number, last: number, isWanted: () => boolean): Promise<void> {
  const loaded: NumberedList = { items: [], hasMore: true, page: first, shifted: false };
  for (let number = first; number <= last && loaded.hasMore; number += 1) {
    const { items = [], hasMore } = await manager<Listing>(`${ROUTES[scope]}?page=${number}`);
    if (!isWanted()) return;
    Object.assign(loaded, { items: [...loaded.items, ...items], hasMore: hasMore === true, page: number });
  }
  // A photo published meanwhile pushes one that is held already onto the next page.
  const photos = [...(first ? lists[scope].items : []), ...loaded.items];
  clearRefusal();
  lists[scope] = { ...loaded, items: [...new Map(photos.map(photo => [photo.id, photo])).values()] };
  renderItems();
}

export const loadMy = (number: number, isSame = sameAccount()) => loadPages('mine', number, number, isSame);

export const loadAdmin = (number: number, isSame = sameAccount()) => loadPages('admin', number, number, isSame);

export function loadMore(): Promise<void> {
  const scope = page.galleryScope;
  if (scope === 'all') return loadPublic(false);
  const next = lists[scope].page + 1;
  return loadPages(scope, lists[scope].shifted ? 0 : next, next, sameAccount());
}

/** Loads the scope in view anew, with `preserveLoaded` as deep as it was. */
export async function reloadCurrent(preserveLoaded = false): Promise<void> {
  const scope = page.galleryScope;
  if (scope === 'all') return preserveLoaded ? refreshLoadedPublic() : loadPublic();
  const isSame = sameAccount();
  if (!preserveLoaded) return loadPages(scope, 0, 0, isSame);
  const isWanted = () => isSame() && scope === page.galleryScope;
  const status = await loadPages(scope, 0, lists[scope].page, isWanted).then(
    () => '' as const,
    () => 'error' as const,
  );
  // The failure of the public list must not be forgotten with it.
  lists.all.stale ||= loadHasFailed();
  if (isWanted()) setStatus(status);
}

/** The filters may have changed while another list was in view. */
export function refreshPublicIfBehind(): void {
  if (lists.all.query !== publicQuery()) void loadPublic();
  else if (lists.all.stale) void refreshLoadedPublic();
}

export function showScope(scope: Scope): void {
  page.galleryScope = scope;
  clearRefusal();
  renderItems();
  if (scope === 'all') refreshPublicIfBehind();
}

export function applyMetadata(photoId: string, { caption, eventDate, tags }: Partial<PhotoTagState>): void {
  const withDetails = (photos: GalleryPhoto[]) =>
    photos.map(photo =>
      photo.id === photoId
        ? { ...photo, caption: caption ?? photo.caption, eventDate, tags: tags ?? photo.tags }
        : photo,
    );
  for (const list of Object.values(lists)) list.items = withDetails(list.items);
  lists.all.stale = true;
  changeViewerPhotos(withDetails);
  renderItems();
}
