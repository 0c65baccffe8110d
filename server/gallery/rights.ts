/** Who may do what in the gallery. */

import type { Fields } from '../http/fields';
import { refuse } from '../http/refusal';
import type { Db } from '../store/database';
import type { Account, Album, Photo } from '../store/records';

/** What the views of a reply need. */
export interface Showing {
  db: Db;
  /** What the addresses of pictures begin with. */
  base: string;
  query: URLSearchParams;
}

export interface GalleryCall extends Showing {
  account: Account;
  body: Fields;
  params: Record<string, string>;
}

/** A guest's photo has no uploader, and is the administrators' alone. */
export const mayChange = (account: Account, photo: Photo): boolean =>
  account.galleryAdmin || photo.uploaderId === account.id;

export function photoToChange({ db, account, params }: GalleryCall): Photo {
  const photo = db.photos.find({ id: params.photo }) ?? refuse('photo_not_found');
  return mayChange(account, photo) ? photo : refuse('photo_access_denied');
}

export function needMembership(db: Db, account: Account, organizationId: string): void {
  if (!db.memberships.find({ accountId: account.id, organizationId })) refuse('organization_access_denied');
}

export function albumOfMember(db: Db, account: Account, id: string): Album {
  const album = db.albums.find({ id }) ?? refuse('album_not_found');
  needMembership(db, account, album.organizationId);
  return album;
}
