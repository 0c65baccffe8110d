/** The gallery function, and the pictures that it names. */
import type { Context, Hono, MiddlewareHandler } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { csrf } from 'hono/csrf';
import type { buildSettings } from '../../src/core/build-settings';
import { admit, identify } from '../accounts/callers';
import { invalid, parseBody } from '../http/fields';
import { Queue } from '../http/queue';
import { refuse } from '../http/refusal';
import { addressOf, bearerOf, type Env } from '../http/sender';
import type { Db } from '../store/database';
import type { Account } from '../store/records';
import { createAlbum, managementData } from './albums';
import { allPhotos, listPhotos, ownPhotos, photoCapabilities } from './listing';
import { isPictureSize, PICTURES, Pictures } from './pictures';
import { type GalleryCall, photoToChange, type Showing } from './rights';
import { photoTagOptions, readTags, uploadTagOptions, writeTags } from './tags';
import { LARGEST_PHOTO, type Sender, Uploads } from './uploads';

/**
 * Binds the gallery's addresses to their handlers and decides who may call them. Signed-in calls
 * pass a check of the account, a limit on the body and then a handler inside one database call.
 * Uploads by members and by guests take turns in one shared queue before their bodies are read,
 * and both end in the same `Uploads`. The list and the pictures are served without an account.
 */
export const GALLERY = '/functions/v1/vq-gallery';

/** Of a body of JSON, and of what an upload holds beside its photo. */
const LARGEST_FIELDS = 64 * 1024;

/** Each is held in memory until it is drawn. */
const PHOTOS_AT_ONCE = 24;

/**
 * The method also picks the database call: GET runs in `db.read`, the others in `db.write`. A
 * handler that stores anything therefore needs another method than GET. Handlers return their
 * reply directly, not a promise.
 */
const SIGNED_IN_ROUTES: [method: string, path: string, handle: (call: GalleryCall) => object][] = [
  ['GET', '/photo-capabilities', photoCapabilities],
  ['GET', '/manage', managementData],
  ['GET', '/my', ownPhotos],
  ['GET', '/admin-photos', allPhotos],
  ['POST', '/albums', createAlbum],
  ['GET', '/upload-tag-options', uploadTagOptions],
  ['GET', '/photos/:photo/tag-options', photoTagOptions],
  ['GET', '/photos/:photo/tags', readTags],
  ['PUT', '/photos/:photo/tags', writeTags],
];

/** A board or a phone runs under its host's account, and must not get the host's rights here. */
function accountOf(db: Db, context: Context<Env>): Account {
  const caller = identify({ db, bearer: bearerOf(context), installationId: null }, false);
  admit(db, caller, ['account']);
  return caller.account;
}

export function addGalleryRoutes(app: Hono<Env>, db: Db, settings: typeof buildSettings, pictureFolder: string): void {
  const { baseAddress, portalAddress, websiteAddress } = settings;
  const pictures = new Pictures(pictureFolder);
  const uploads = new Uploads(db, pictures);

  const showing = ({ req }: Context<Env>): Showing => {
    // Without a configured base address, picture addresses begin with the origin that this request
    // came to.
    const { origin, searchParams } = new URL(req.url);
    return { db, base: baseAddress || origin, query: searchParams };
  };
  // Called with the context alone, this identifies the account itself, and refuses where that
  // fails. The empty text then parses to a body without members.
  const callOf = (context: Context<Env>, account = accountOf(db, context), text = ''): GalleryCall => ({
    ...showing(context),
    account,
    body: parseBody(text),
    params: context.req.param(),
  });

  app.on('GET', [GALLERY, `${GALLERY}/`], context => context.json(db.read(() => listPhotos(showing(context)))));

  /** Before a body is read. */
  const membersOnly: MiddlewareHandler<Env> = (context, next) => {
    // Called for its refusal alone; the handler looks the account up again.
    accountOf(db, context);
    return next();
  };
  const fieldsLimit = bodyLimit({ maxSize: LARGEST_FIELDS, onError: () => refuse('request_too_large') });
  for (const [method, path, handle] of SIGNED_IN_ROUTES) {
    app.on(method, GALLERY + path, membersOnly, fieldsLimit, async context => {
      const text = await context.req.text().catch(() => invalid('body'));
      // The body may have taken a while to arrive since `membersOnly` ran, so the account is
      // looked up anew, in the same database call as the work that relies on it.
      return context.json(
        db[method === 'GET' ? 'read' : 'write'](() => handle(callOf(context, accountOf(db, context), text))),
      );
    });
  }

  app.delete(`${GALLERY}/photos/:photo`, async context => {
    // The row goes before the files. Were the files removed first and the row then kept by a
    // failure, the lists would name pictures that are gone.
    const { id } = photoToChange(callOf(context));
    db.photos.remove({ id });
    await pictures.remove(id);
    return context.json({ deleted: true });
  });

  const uploadLimit = bodyLimit({ maxSize: LARGEST_PHOTO + LARGEST_FIELDS, onError: () => refuse('photo_too_large') });
  const arriving = new Queue(PHOTOS_AT_ONCE, 0);
  const publish = (sender: (context: Context<Env>) => Sender) => (context: Context<Env>) =>
    arriving.run(async () => {
      // Called by hand with a `next` that does nothing, so that the limit applies inside the
      // queue's turn and before the form is read. It comes to 5 MiB for the photo and 64 KiB for
      // the rest, 5,308,416 bytes.
      await uploadLimit(context, async () => {});
      const form = await context.req.formData().catch(() => invalid('body'));
      // The sender is worked out after the form has arrived, so a member's account is checked once
      // more at that point.
      return context.json(await uploads.publish(sender(context), form));
    });
  app.post(
    `${GALLERY}/photos`,
    membersOnly,
    publish(context => ({ account: accountOf(db, context) })),
  );
  // A form on any other website can make a visitor's browser send a photo.
  const ownPages = [baseAddress, portalAddress, websiteAddress].filter(Boolean).map(address => new URL(address).origin);
  // The origin that the request itself came to is accepted besides the configured ones, so the
  // pages also work where no address is set.
  const fromOwnPage = csrf({ origin: (origin, { req }) => [new URL(req.url).origin, ...ownPages].includes(origin) });
  app.post(
    `${GALLERY}/public-photos`,
    fromOwnPage,
    publish(context => ({ address: addressOf(context) })),
  );

  app.get(`${PICTURES}/:photo/:size`, async context => {
    const { photo: id, size } = context.req.param();
    // The file's name is made of the stored id, never of what was asked for.
    const photo = db.photos.find({ id }) ?? refuse('photo_not_found');
    // An unknown size is refused before `read` is called, so it does not become part of a file
    // name.
    const picture = await pictures.read(photo.id, isPictureSize(size) ? size : refuse('not_found'));
    // A browser may keep a picture for 3600 seconds, so a deleted photo can still show there for
    // up to an hour.
    return context.body(picture, 200, { 'Content-Type': 'image/jpeg', 'Cache-Control': 'private, max-age=3600' });
  });
}
