/** Publishing a photo. A request may come again when its reply was lost, and then publishes nothing. */
import { clock, uuid } from '../../src/core/clock';
import { hashOf, SECRET } from '../accounts/secrets';
import { Fields, invalid } from '../http/fields';
import { refuse } from '../http/refusal';
import type { Db } from '../store/database';
import type { Account, Photo } from '../store/records';
import { HOUR } from '../store/times';
import type { Pictures } from './pictures';
import { albumOfMember } from './rights';
import { captionIn, checkedKeys } from './tags';

/**
 * Takes one upload from form to stored photo. The request id and the hash of its token decide
 * whether the work is new, under way or done; new work draws the pictures first and stores the
 * rows last. A failure on the way removes the files and gives a guest's place in the hourly count
 * back. Requests under way and guest counts live in this object's memory, finished uploads in the
 * database.
 */
export const LARGEST_PHOTO = 5 * 1024 * 1024;
const GUEST_PHOTOS_AN_HOUR = 200;

/** A member, or a guest at a network address. */
export type Sender = { account: Account } | { address: string };

function fieldsOf(form: FormData): Fields {
  const list = (name: string): unknown => {
    try {
      // Form values are text, so the lists travel as JSON. A missing one reads as an empty list;
      // one that parses to something else than a list is refused when `Fields` reads it.
      return JSON.parse(String(form.get(name) ?? '[]'));
    } catch {
      invalid(name);
    }
  };
  return new Fields({ ...Object.fromEntries(form), tagKeys: list('tagKeys'), newTags: list('newTags') });
}

async function bytesOf(photo: unknown): Promise<Buffer> {
  if (!(photo instanceof Blob) || !photo.size) refuse('photo_invalid');
  return photo.size > LARGEST_PHOTO ? refuse('photo_too_large') : Buffer.from(await photo.arrayBuffer());
}

export class Uploads {
  readonly #db: Db;
  readonly #pictures: Pictures;
  /** The hashes of the tokens of the requests that are being worked on. */
  readonly #running = new Map<string, string>();
  #guestPhotos: { id: string; address: string; at: number }[] = [];

  constructor(db: Db, pictures: Pictures) {
    this.#db = db;
    this.#pictures = pictures;
  }

  /** A photo counts from its start, so that many at once gain nothing. */
  #countGuestPhoto(id: string, address: string): void {
    // Entries older than an hour are dropped at each count, which also keeps the list from
    // growing. With 200 left from one address, the next photo is refused.
    this.#guestPhotos = this.#guestPhotos.filter(({ at }) => at > clock.now() - HOUR);
    const fromThere = this.#guestPhotos.filter(photo => photo.address === address);
    if (fromThere.length >= GUEST_PHOTOS_AN_HOUR) refuse('upload_limit_reached');
    this.#guestPhotos.push({ id, address, at: clock.now() });
  }

  #placeFor(sender: Sender, fields: Fields): Partial<Photo> {
    // A guest's photo gets no album, league or uploader, even if the form names an album.
    if (!('account' in sender)) return {};
    const { id, organizationId } = albumOfMember(this.#db, sender.account, fields.text('albumId'));
    return { albumId: id, organizationId, uploaderId: sender.account.id };
  }

  async publish(sender: Sender, form: FormData): Promise<{ photoId: string }> {
    const db = this.#db;
    const fields = fieldsOf(form);
    const [requestId, tokenHash] = [fields.uuid('requestId'), hashOf(fields.matching('uploadToken', SECRET))];
    const photo = { id: uuid(), caption: captionIn(fields), ...this.#placeFor(sender, fields) };
    const done = db.uploads.find({ id: requestId });
    // The same id with another token is a conflict. With the same token, a finished request gets
    // its earlier photo id back, and one still running is refused as in progress.
    const earlierToken = done?.tokenHash ?? this.#running.get(requestId);
    if (earlierToken && earlierToken !== tokenHash) refuse('upload_conflict');
    if (done) return { photoId: done.photoId };
    if (earlierToken) refuse('upload_in_progress');

    if ('address' in sender) this.#countGuestPhoto(photo.id, sender.address);
    // Nothing is awaited between the lookup above and this entry, so two copies of a request
    // cannot both pass as new. An `await` in between would break that.
    this.#running.set(requestId, tokenHash);
    try {
      // Drawing is slow and asynchronous, so it happens before the write. No row names the photo
      // until its pictures exist.
      await this.#pictures.make(photo.id, await bytesOf(form.get('photo')));
      db.write(() => {
        const { organizationId } = photo;
        // The new photo carries no tags yet, so each key is checked as an addition. A guest's tags
        // are ignored.
        const tagKeys = organizationId ? checkedKeys(db, fields, { organizationId, tagKeys: [] }) : [];
        db.photos.insert({ ...photo, tagKeys });
        db.uploads.insert({ id: requestId, tokenHash, photoId: photo.id });
      });
      return { photoId: photo.id };
    } catch (error) {
      this.#guestPhotos = this.#guestPhotos.filter(({ id }) => id !== photo.id);
      // Removing works even if no picture was drawn, as missing files are passed over.
      await this.#pictures.remove(photo.id);
      throw error;
    } finally {
      // Frees the id on either outcome. After a success the stored row already answers for it;
      // after a failure the sender may try again.
      this.#running.delete(requestId);
    }
  }
}
