/** The lists of photos: everybody's, one's own, and the administrators'. */
import { invalid } from '../http/fields';
import { refuse } from '../http/refusal';
import type { Db } from '../store/database';
import type { Account, Photo } from '../store/records';
import { albumTitle } from './albums';
import { pictureAddresses } from './pictures';
import { type GalleryCall, mayChange, type Showing } from './rights';
import { byLabel, folded, type Tag, tagsWith, uploaderLabel } from './tags';

/**
 * Turns stored photos into the pages that the gallery replies with. The public list reads all
 * photos, filters and pages them in memory and hands out a cursor, while a member's own list and
 * the administrators' list go by page number in the database. Both ways share one view of a photo
 * and one order, and the numbered pages add what the account may do with each photo.
 */
const PAGE_SIZE = 24;
const MOST_IDS = 100;
const NEWEST_FIRST = 'ORDER BY createdAt DESC, id DESC';

const photoView = ({ db, base }: Showing, photo: Photo) => ({
  id: photo.id,
  ...pictureAddresses(base, photo.id),
  caption: photo.caption,
  albumTitle: photo.albumId ? albumTitle(db, db.albums.find({ id: photo.albumId })!) : '',
  publishedAt: photo.createdAt,
  uploaderLabel: uploaderLabel(db, photo),
  organizationId: photo.organizationId,
  tags: tagsWith(db, photo.tagKeys),
  eventDate: photo.eventDate,
});

function facetsOf(db: Db, photos: Photo[]) {
  const counts = new Map<string, number>();
  // listPhotos passes all photos and not the filtered ones, so these counts stay the same while a
  // visitor ticks tags or searches.
  for (const key of photos.flatMap(photo => photo.tagKeys)) counts.set(key, (counts.get(key) ?? 0) + 1);
  // A key whose tag is not found drops out here. What is left came from the map's own keys, so the
  // lookup of its count cannot miss.
  const tags = tagsWith(db, counts.keys()).sort(byLabel);
  return { tags, facets: tags.map(({ key, kind, label }) => ({ id: key, kind, label, photoCount: counts.get(key)! })) };
}

/** Tags of one kind widen the result, of different kinds narrow it. One that is out of use does neither. */
function filterOf(query: URLSearchParams, inUse: Tag[]): (photo: Photo) => boolean {
  const album = query.get('album')?.toLowerCase();
  const search = folded(query.get('search')?.trim() ?? '');
  // An empty search is part of any label, but then it is part of any caption too, so it excludes
  // nothing.
  const named = inUse.filter(tag => folded(tag.label).includes(search));
  const ticked = inUse.filter(tag => query.getAll('tag').includes(tag.key));
  // With `year:2025`, `year:2026` and `league:7` ticked there are two groups: a photo needs one of
  // the two years, and the league.
  const groups = [...new Set(ticked.map(tag => tag.kind))].map(kind => ticked.filter(tag => tag.kind === kind));
  const carries = (photo: Photo, tags: Tag[]) => tags.some(tag => photo.tagKeys.includes(tag.key));
  return photo =>
    (!album || photo.albumId === album) &&
    (folded(photo.caption).includes(search) || carries(photo, named)) &&
    groups.every(group => carries(photo, group));
}

/** Sorts as the list does, so a cursor keeps its place whatever is published or removed. */
const positionOf = ({ createdAt, id }: Photo): string => `${createdAt}_${id}`;

export function listPhotos(showing: Showing) {
  const { db, query } = showing;
  const photos = db.photos.select(`TRUE ${NEWEST_FIRST}`);
  const { tags, facets } = facetsOf(db, photos);
  const [oldestFirst, cursor] = [query.get('sort') === 'oldest', query.get('cursor')];
  const found = (oldestFirst ? photos.toReversed() : photos).filter(filterOf(query, tags));
  // The comparison is strict, so the last photo of one page does not open the next. A cursor
  // belongs to the sort it was made under: in the other direction it would select the photos on
  // its other side.
  const left = found.filter(
    photo => !cursor || (oldestFirst ? positionOf(photo) > cursor : positionOf(photo) < cursor),
  );
  // With 30 photos left, 24 are shown and the cursor is the position of the 24th. With exactly 24
  // left there is no next page and no cursor.
  const hasMore = left.length > PAGE_SIZE;
  return {
    items: left.slice(0, PAGE_SIZE).map(photo => photoView(showing, photo)),
    hasMore,
    nextCursor: hasMore ? positionOf(left[PAGE_SIZE - 1]!) : null,
    facets,
    total: found.length,
  };
}

const rightsOn = (account: Account, photo: Photo) => ({
  canEditTags: mayChange(account, photo),
  canDelete: mayChange(account, photo),
});

/**
 * The condition becomes part of the SQL as it stands, so it has to be fixed text, with what varies
 * passed as values. Their question marks come before those of LIMIT and OFFSET.
 */
function numberedPage(call: GalleryCall, condition: string, ...values: string[]) {
  const page = call.query.get('page') ?? '0';
  if (!/^\d{1,6}$/.test(page)) invalid('page');
  const tail = `${condition} ${NEWEST_FIRST} LIMIT ? OFFSET ?`;
  // One row more than is shown tells whether another page follows, without a count. Page 2 skips
  // 48 rows and asks for 25.
  const photos = call.db.photos.select(tail, ...values, PAGE_SIZE + 1, Number(page) * PAGE_SIZE);
  return {
    items: photos.slice(0, PAGE_SIZE).map(photo => ({ ...photoView(call, photo), ...rightsOn(call.account, photo) })),
    hasMore: photos.length > PAGE_SIZE,
  };
}

export const ownPhotos = (call: GalleryCall) => numberedPage(call, 'uploaderId = ?', call.account.id);

export const allPhotos = (call: GalleryCall) =>
  call.account.galleryAdmin ? numberedPage(call, 'TRUE') : refuse('photo_access_denied');

export function photoCapabilities({ db, account, query }: GalleryCall) {
  const ids = [...new Set(query.getAll('id'))];
  if (ids.length > MOST_IDS) invalid('id');
  // An unknown id is left out and not refused, so the reply can hold fewer photos than were asked
  // for.
  const photos = ids.flatMap(id => db.photos.find({ id }) ?? []);
  return { photos: photos.map(photo => ({ id: photo.id, ...rightsOn(account, photo) })) };
}
