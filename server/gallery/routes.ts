/** The gallery function, and the pictures that it names. */
import type { Context, Hono } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { admit, identify } from '../accounts/callers';
import { invalid, parseBody } from '../http/fields';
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

export const GALLERY = '/functions/v1/vq-gallery';

/** Of a body of JSON, and of what an upload holds beside its photo. */
const LARGEST_FIELDS = 64 * 1024;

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

export function addGalleryRoutes(app: Hono<Env>, db: Db, baseAddress: string, pictureFolder: string): void {
  const pictures = new Pictures(pictureFolder);
  const uploads = new Uploads(db, pictures);

  const showing = ({ req }: Context<Env>): Showing => {
    const { origin, searchParams } = new URL(req.url);
    return { db, base: baseAddress || origin, query: searchParams };
  };
  const callOf = (context: Context<Env>, text = ''): GalleryCall => ({
    ...showing(context),
    account: accountOf(db, context),
    body: parseBody(text),
    params: context.req.param(),
  });

  app.on('GET', [GALLERY, `${GALLERY}/`], context => context.json(db.read(() => listPhotos(showing(context)))));

  const fieldsLimit = bodyLimit({ maxSize: LARGEST_FIELDS, onError: () => refuse('request_too_large') });
  for (const [method, path, handle] of SIGNED_IN_ROUTES) {
    app.on(method, GALLERY + path, fieldsLimit, async context => {
      const text = await context.req.text().catch(() => invalid('body'));
      return context.json(db[method === 'GET' ? 'read' : 'write'](() => handle(callOf(context, text))));
    });
  }

  app.delete(`${GALLERY}/photos/:photo`, async context => {
    const { id } = photoToChange(callOf(context));
    db.photos.remove({ id });
    await pictures.remove(id);
    return context.json({ deleted: true });
  });

  const uploadLimit = bodyLimit({ maxSize: LARGEST_PHOTO + LARGEST_FIELDS, onError: () => refuse('photo_too_large') });
  const publish = async (context: Context<Env>, sender: Sender) =>
    context.json(await uploads.publish(sender, await context.req.formData().catch(() => invalid('body'))));
  app.post(`${GALLERY}/photos`, uploadLimit, context => publish(context, { account: accountOf(db, context) }));
  app.post(`${GALLERY}/public-photos`, uploadLimit, context => publish(context, { address: addressOf(context) }));

  app.get(`${PICTURES}/:photo/:size`, async context => {
    const { photo: id, size } = context.req.param();
    // The file's name is made of the stored id, never of what was asked for.
    const photo = db.photos.find({ id }) ?? refuse('photo_not_found');
    const picture = await pictures.read(photo.id, isPictureSize(size) ? size : refuse('not_found'));
    return context.body(picture, 200, { 'Content-Type': 'image/jpeg', 'Cache-Control': 'private, max-age=3600' });
  });
}
