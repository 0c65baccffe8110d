/*
 * Runs the gallery's routes against a real database file and a temporary photo folder, from the
 * request down to the files on disk. Most tests start from aGallery, which sets up a league, a
 * member who uploads and an album, and hands out helpers that send requests as a given caller.
 * Photos go in through the upload routes where pictures, rights or repeats matter, and straight
 * into the database where only the listing does. Answers hold the HTTP status beside the fields of
 * the JSON body, so one expectation can cover both.
 */
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import sharp from 'sharp';
import { describe, expect, it, onTestFinished } from 'vitest';
import { buildSettings } from '../../src/core/build-settings';
import { uuid } from '../../src/core/clock';
import { newSecret } from '../accounts/secrets';
import { createService } from '../service';
import type { Photo } from '../store/records';
import { HOUR } from '../store/times';
import { type Answer, aService, contents, wait } from '../testing/client';
import { aLeague } from '../testing/league';
import { GALLERY } from './routes';

const drawing = (width = 8, height = 6) => sharp({ create: { width, height, channels: 3, background: 'red' } });
const JPEG = await drawing().jpeg().toBuffer();
const NOBODY = { token: '' };

/**
 * A valid upload by default; a test overrides the one field it is about. Each call makes a new
 * request id and token, so two forms count as two attempts unless a test passes the same ones.
 */
function aForm(fields: Record<string, string> = {}, bytes: Buffer = JPEG): FormData {
  const form = new FormData();
  // The name and the type say PNG while the default bytes are a JPEG, so these uploads pass only
  // if the service goes by the content.
  form.set('photo', new File([new Uint8Array(bytes)], '../photo.png', { type: 'image/png' }));
  const all = { caption: '', requestId: uuid(), uploadToken: newSecret(), ...fields };
  for (const [name, value] of Object.entries(all)) form.set(name, value);
  return form;
}

/**
 * A new photo has revision 1, so this fits one that nobody has edited yet.
 */
const edit = (change: object = {}) => ({ expectedRevision: 1, caption: '', tagKeys: [], newTags: [], ...change });

/**
 * Call it only inside a running test, because onTestFinished needs one to attach the removal of
 * the folder to.
 */
async function aGallery() {
  const folder = mkdtempSync(join(tmpdir(), 'gallery-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const league = await aLeague(aService(join(folder, 'league.sqlite')));
  const { db } = league.service;
  // A second service over the same database, this one with the photo folder inside the temporary
  // folder. All requests sent by `send` go to it.
  const { request } = createService(db, 'dist', buildSettings, undefined, join(folder, 'photos'));
  const send = async ({ token }: { token: string }, route: string, body?: object, address = 'bar') => {
    const [method, path] = route.split(' ');
    // With an empty token the header is left out altogether, which is how a guest calls.
    const headers: HeadersInit = { Origin: 'http://localhost', ...(token && { Authorization: `Bearer ${token}` }) };
    // A form goes as it is, so that its multipart boundary is set for it. Without a body
    // JSON.stringify gives undefined, which a GET needs.
    const sent = { method, headers, body: body instanceof FormData ? body : JSON.stringify(body) };
    // The third argument stands in for the server's connection and gives the caller a network
    // address, by which guest uploads are limited.
    const response = await request(GALLERY + path, sent, { incoming: { socket: { remoteAddress: address } } as never });
    return { status: response.status, ...(await response.json()) } as Answer;
  };
  const uploader = await league.member('A');
  const season = { organizationId: league.host.organizationId, seasonKey: '20261' };
  // This works because the league already has a night in season 20261; createAlbum refuses a
  // season without one.
  const albumId: string = (await send(uploader, 'POST /albums', season)).album.id;
  return {
    league,
    db,
    folder,
    send,
    uploader,
    season,
    albumId,
    // Searches subfolders too. A published photo accounts for two of these files.
    files: () => readdirSync(folder, { recursive: true }).filter(name => String(name).endsWith('.jpg')),
    publish: async (fields = {}) => (await send(uploader, 'POST /photos', aForm({ albumId, ...fields }))).photoId,
    asGuest: (form = aForm(), address?: string) => send(NOBODY, 'POST /public-photos', form, address),
    list: (query = '') => send(NOBODY, `GET /?${query}`),
    /** A photo without pictures, a second after the one before. */
    add(photo: Partial<Photo> = {}): string {
      wait(1000);
      return db.photos.insert({ caption: '', tagKeys: [], ...photo }).id;
    },
  };
}

it('each route lets in whom it should', async () => {
  const { league, db, send, uploader, season, albumId, publish, asGuest } = await aGallery();
  const administrator = league.stranger('admin@example.com');
  db.accounts.update(db.accounts.find({ email: 'admin@example.com' })!, { galleryAdmin: true });
  const callers = [NOBODY, league.stranger(), uploader, await league.member('B'), administrator, await league.board()];
  // Functions, since every caller needs a form with its own request id. A shared form would make
  // the second caller's upload a repeat of the first.
  const bodies: Record<string, () => object> = {
    'POST /albums': () => season,
    'POST /photos': () => aForm({ albumId }),
    'POST /public-photos': aForm,
  };
  // A guest, an account without a league, the uploader, another member, an administrator, the host's board.
  const expected = {
    'GET /': '200 200 200 200 200 200',
    'POST /public-photos': '200 200 200 200 200 200',
    'GET /photo-capabilities?id=OWN': '401 200 200 200 200 403',
    'GET /manage': '401 403 200 200 200 403',
    'GET /my?page=0': '401 200 200 200 200 403',
    'GET /admin-photos?page=0': '401 403 403 403 200 403',
    'POST /albums': '401 403 200 200 403 403',
    'POST /photos': '401 403 200 200 403 403',
    [`GET /upload-tag-options?albumId=${albumId}`]: '401 403 200 200 403 403',
    'GET /photos/OWN/tag-options': '401 403 200 403 200 403',
    'GET /photos/OWN/tags': '401 403 200 403 200 403',
    'PUT /photos/OWN/tags': '401 403 200 403 200 403',
    'DELETE /photos/OWN': '401 403 200 403 200 403',
    'PUT /photos/GUESTS/tags': '401 403 403 403 200 403',
    'DELETE /photos/GUESTS': '401 403 403 403 200 403',
    'DELETE /photos/gone': '401 404 404 404 404 403',
  };
  for (const [route, statuses] of Object.entries(expected)) {
    const found: number[] = [];
    for (const caller of callers) {
      // Each caller gets a fresh photo, because the one before may have deleted or edited it. For
      // routes that name no photo the id is false, and the replacement below finds nothing to
      // replace.
      const id = route.includes('OWN') ? await publish() : route.includes('GUESTS') && (await asGuest()).photoId;
      const body = route.startsWith('PUT') ? edit() : bodies[route]?.();
      found.push((await send(caller, route.replace(/OWN|GUESTS/, id), body)).status);
    }
    // The route is given as the message, so a failure tells which row of the table is wrong.
    expect(found.join(' '), route).toBe(statuses);
  }
  expect((await send(callers[1]!, 'GET /manage')).code).toBe('account_not_linked');
  const id = await publish();
  // Leaves out the guest at 0 and the board at 5, whom this route refuses outright in the table
  // above.
  const mayDelete = async (index: number) =>
    (await send(callers[index]!, `GET /photo-capabilities?id=${id}`)).photos[0].canDelete;
  expect(await Promise.all([1, 2, 3, 4].map(mayDelete))).toEqual([false, true, false, true]);
});

it('a league has one album for each season of its nights', async () => {
  const { league, send, season, albumId } = await aGallery();
  // The host asks for the album that the uploader has made, and gets that one back.
  expect((await send(league.host, 'POST /albums', season)).album.id).toBe(albumId);
  expect((await send(league.host, 'POST /albums', { ...season, seasonKey: '20251' })).code).toBe('season_not_found');
  expect(await send(league.host, 'GET /manage')).toMatchObject({
    organizations: [{ name: 'League', seasons: [{ key: '20261', label: '2026 Spring' }] }],
    albums: [{ id: albumId, is_public: true, league_name: 'League', season_label: '2026 Spring' }],
    siteAdmin: false,
  });
});

describe('uploads', () => {
  it('a request publishes once, also at the same moment and after a removal', async () => {
    const { send, uploader, albumId, files, list } = await aGallery();
    const attempt = { albumId, requestId: uuid(), uploadToken: newSecret() };
    const upload = (change = {}) => send(uploader, 'POST /photos', aForm({ ...attempt, ...change }));
    // Both carry the same request id and token, and the second arrives while the first is still at
    // work.
    const [{ photoId }, meanwhile] = await Promise.all([upload(), upload()]);
    expect(meanwhile.code).toBe('upload_in_progress');
    expect((await upload()).photoId).toBe(photoId);
    // The request id alone is not enough: with another token it is a conflict and does not reveal
    // the photo.
    expect(await upload({ uploadToken: newSecret() })).toMatchObject({ status: 409, code: 'upload_conflict' });
    // One photo is listed, with two files.
    expect([(await list()).total, files().length]).toEqual([1, 2]);
    await send(uploader, `DELETE /photos/${photoId}`);
    // The attempt is remembered beyond the removal. The repeat gets the old id, but neither the
    // listing nor the folder gets the photo back.
    expect((await upload()).photoId).toBe(photoId);
    expect([(await list()).total, files().length]).toEqual([0, 0]);
  });

  it('takes a photo by its content, and keeps nothing of what it refuses', async () => {
    const { db, send, uploader, albumId, asGuest, files } = await aGallery();
    // Buffer.concat fills up to the given size with zeros, so the picture stays readable and only
    // its size changes.
    const padded = (size: number) => Buffer.concat([JPEG], size);
    // Taken before the first refusal, to be compared with the database after the last one.
    const before = contents(db);
    const refused: [Buffer, string][] = [
      [Buffer.alloc(0), 'photo_invalid'],
      [Buffer.from('<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>'), 'photo_type_required'],
      [await drawing().gif().toBuffer(), 'photo_type_required'],
      [JPEG.subarray(0, 40), 'photo_decode_failed'],
      [padded(5_242_881), 'photo_too_large'],
      [padded(6_000_000), 'photo_too_large'],
    ];
    for (const [bytes, code] of refused) expect((await asGuest(aForm({}, bytes))).code).toBe(code);
    // Each breaks one field of an otherwise valid form: a caption of 301 characters, an id that is
    // no UUID, an empty token and tags that are no JSON.
    for (const bad of [{ caption: 'x'.repeat(301) }, { requestId: '1' }, { uploadToken: '' }, { tagKeys: '{' }]) {
      expect((await asGuest(aForm(bad as never))).status).toBe(400);
    }
    // The tags are readable JSON here but name no tag that exists, hence 422 instead of 400.
    expect((await send(uploader, 'POST /photos', aForm({ albumId, tagKeys: '["x"]' }))).status).toBe(422);
    expect([contents(db), files()]).toEqual([before, []]);
    // 5,242,880 bytes is 5 times 1024 times 1024 and still passes; one byte more was refused
    // above.
    for (const bytes of [padded(5_242_880), await drawing().png().toBuffer(), await drawing().webp().toBuffer()]) {
      expect((await asGuest(aForm({}, bytes))).status).toBe(200);
    }
  });

  it('serves an upright picture without metadata, also after a restart', async () => {
    const { folder, asGuest } = await aGallery();
    // Orientation 6 means that a viewer must turn the picture by a quarter. Stored as 800 by 600,
    // it has to come out as 600 by 800.
    const taken = drawing(800, 600).withExif({ IFD3: { GPSLatitude: '51/1 30/1 0/1' } });
    await asGuest(aForm({}, await taken.withMetadata({ orientation: 6 }).jpeg().toBuffer()));
    // Opens the same database file again, so the pictures must be found from what is stored and
    // not from memory.
    const { db } = aService(join(folder, 'league.sqlite'));
    const settings = { ...buildSettings, baseAddress: 'https://league.example' };
    const { request } = createService(db, 'dist', settings, undefined, join(folder, 'photos'));
    const [{ imageUrl, thumbnailUrl }] = (await (await request(`${GALLERY}/?`)).json()).items;
    const served = async (address: string) => sharp(await (await request(address)).arrayBuffer()).metadata();
    expect(imageUrl).toMatch(/^https:\/\/league\.example\//);
    expect(await served(imageUrl)).toMatchObject({ width: 600, height: 800 });
    // The location was written into the EXIF block, so both sizes must come without one.
    for (const address of [imageUrl, thumbnailUrl]) expect((await served(address)).exif).toBeUndefined();
    // The database lies one folder above the photos, and an encoded slash in the id must not lead
    // there.
    expect((await request('/photos/..%2Fleague.sqlite/image')).status).toBe(404);
  });

  it('a page of another website publishes nothing, unless it is the league’s own', async () => {
    const { db } = aService();
    // The address has a path, but browsers send an Origin without one, so only the origin part can
    // match.
    const settings = { ...buildSettings, websiteAddress: 'https://league.example/darts' };
    const { request } = createService(db, 'dist', settings);
    const from = async (Origin: string) =>
      (await request(`${GALLERY}/public-photos`, { method: 'POST', headers: { Origin }, body: new FormData() })).status;
    expect(await from('https://thief.example')).toBe(403);
    // The form is empty, so 400 shows that the request got past the check of its origin and failed
    // on its content.
    for (const origin of ['http://localhost', 'https://league.example']) expect(await from(origin)).toBe(400);
  });

  it('one address publishes 200 guest photos an hour', async () => {
    const { asGuest } = await aGallery();
    const first = { requestId: uuid(), uploadToken: newSecret() };
    // A refused upload does not use up the allowance, or two of the uploads below would fail
    // instead of one.
    await asGuest(aForm({}, Buffer.from('no photo')));
    await asGuest(aForm(first));
    const others: Answer[] = [];
    // Ten rounds of 20. With the first photo that makes 201 from one address, so exactly one must
    // be turned away.
    while (others.length < 200) others.push(...(await Promise.all(Array.from({ length: 20 }, () => asGuest()))));
    expect(others.filter(({ status }) => status !== 200)).toMatchObject([{ status: 429 }]);
    // The allowance is used up, yet a repeat of an attempt that has succeeded is still answered.
    expect((await asGuest(aForm(first))).status).toBe(200);
    // Another address has an allowance of its own.
    expect((await asGuest(aForm(), 'home')).status).toBe(200);
    wait(HOUR);
    expect((await asGuest()).status).toBe(200);
  });
});

describe('the listing', () => {
  const idsIn = ({ items }: Answer) => items.map((photo: Photo) => photo.id);

  it.each(['newest', 'oldest'])('%s first, a new photo neither repeats nor hides one', async sort => {
    const { add, list } = await aGallery();
    const ids = Array.from({ length: 30 }, () => add());
    const first = await list(`sort=${sort}`);
    // Added between the two pages, which is where paging by offset would go wrong: newest first,
    // it would push a photo already shown onto the second page.
    const late = add();
    const second = await list(`sort=${sort}&cursor=${first.nextCursor}`);
    expect([first.items.length, first.total, first.hasMore, second.hasMore]).toEqual([24, 30, true, false]);
    // Oldest first, the late photo comes at the end of the second page, which then holds 7. Newest
    // first, it belongs before the first page and does not appear, which leaves 6.
    expect([...idsIn(first), ...idsIn(second)]).toEqual(sort === 'oldest' ? [...ids, late] : ids.toReversed());
  });

  it('is narrowed by search, tags and album, and its facets by nothing', async () => {
    const { league, add, list, albumId } = await aGallery();
    const [a, b] = league.idsOf('AB').map(id => `player:${id}`) as [string, string];
    add({ caption: 'ÉTÉ 100%', tagKeys: [a, 'year:2025'] });
    add({ caption: 'two', tagKeys: [b, 'year:2026'], albumId });
    add({ caption: 'three', tagKeys: [a, 'year:2026'] });
    // Case is ignored beyond ASCII too, and a percent sign is searched for literally, not as a
    // wildcard that would find all three. A search also finds tags, as 2026 does. Two players
    // widen the result, while a player and a year narrow it. An album id matches in capitals as
    // well.
    const cases = {
      'search=été': ['ÉTÉ 100%'],
      'search=%25': ['ÉTÉ 100%'],
      'search=2026': ['three', 'two'],
      [`tag=${a}&tag=${b}`]: ['three', 'two', 'ÉTÉ 100%'],
      [`tag=${a}&tag=year:2026`]: ['three'],
      [`album=${albumId.toUpperCase()}`]: ['two'],
    };
    for (const [query, captions] of Object.entries(cases)) {
      const { items, total, facets } = await list(query);
      expect([items.map((photo: Photo) => photo.caption), total], query).toEqual([captions, captions.length]);
      // The same counts for every query, since they cover all three photos and not only those
      // found.
      expect(facets.map((facet: Answer) => `${facet.label}:${facet.photoCount}`).join()).toBe('2025:1,2026:2,A:2,B:1');
    }
  });

  it('names the uploader without an address', async () => {
    const { league, send, albumId, publish, asGuest, list } = await aGallery();
    await asGuest();
    await publish();
    await send(league.host, 'POST /photos', aForm({ albumId }));
    const labels = (await list()).items.map((photo: Answer) => photo.uploaderLabel);
    // Sorted, so the order of the listing does not matter here.
    expect(labels.sort()).toEqual(['A', 'Guest', 'Vq member']);
  });
});

describe('tags', () => {
  it('the second of two editors overwrites nothing, and a batch shares its new tag', async () => {
    const { send, uploader, publish, list } = await aGallery();
    const [one, other] = [await publish(), await publish()];
    const put = (id: string, change: object) => send(uploader, `PUT /photos/${id}/tags`, edit(change));
    const first = { caption: 'First', eventDate: '2026-03-05' };
    const saved = await put(one, { ...first, newTags: [{ kind: 'location', label: 'The Crown' }] });
    expect(saved).toMatchObject({ ...first, revision: 2 });
    // This edit still expects revision 1, but the first one has raised it to 2.
    expect((await put(one, { caption: 'Second' })).status).toBe(409);
    expect(await send(uploader, `GET /photos/${one}/tags`)).toEqual(saved);
    // Differs from the first tag in case and spacing only, so it counts as the same one. The facet
    // keeps the first spelling and counts both photos.
    await put(other, { newTags: [{ kind: 'location', label: ' the  crown' }] });
    expect((await list()).facets).toMatchObject([{ kind: 'location', label: 'The Crown', photoCount: 2 }]);
  });

  it('a photo is dated only with a day of the calendar', async () => {
    const { send, uploader, publish } = await aGallery();
    const photo = `/photos/${await publish()}/tags`;
    const put = (eventDate: string | null, expectedRevision: number) =>
      send(uploader, `PUT ${photo}`, edit({ eventDate, expectedRevision }));
    // 2028 is a leap year and 2026 is not, so 29 February passes here and is refused below.
    expect(await put('2028-02-29', 1)).toMatchObject({ eventDate: '2028-02-29' });
    // Refused edits leave the revision at 2, which is why the last edit can still expect 2.
    for (const day of ['2026-02-31', '2026-02-29', '2026-2-3', '31']) expect((await put(day, 2)).status, day).toBe(400);
    expect(await put(null, 2)).toMatchObject({ eventDate: null });
  });

  it("offers and takes only the league's own, and lets an archived player stay", async () => {
    const { league, db, send, uploader, publish } = await aGallery();
    const foreign = await aLeague(league.service);
    const [b, c] = league.idsOf('BC').map(id => `player:${id}`);
    // Tagged with B while B is still active; C is never on the photo. Both are archived next.
    const photo = `/photos/${await publish({ tagKeys: JSON.stringify([b]) })}`;
    for (const id of league.idsOf('BC')) db.players.update(db.players.find({ id })!, { status: 'archived' });
    expect(await send(uploader, `GET ${photo}/tag-options`)).toMatchObject({
      state: { tags: [{ label: 'B', available: false }] },
      league: { label: 'League' },
      players: [{ label: 'A' }, { label: 'D' }],
    });
    // An archived player who is not on the photo, a player and a league from elsewhere, a year out
    // of range and an unknown label.
    for (const key of [c, `player:${foreign.ids.A}`, `league:${foreign.host.organizationId}`, 'year:1899', 'label:1']) {
      expect((await send(uploader, `PUT ${photo}/tags`, edit({ tagKeys: [key] }))).status, key).toBe(422);
    }
    // B may stay because the photo already had that tag. The revision is still 1, since none of
    // the refused edits changed it.
    expect((await send(uploader, `PUT ${photo}/tags`, edit({ tagKeys: [b, 'year:2026'] }))).tags).toHaveLength(2);
  });
});
