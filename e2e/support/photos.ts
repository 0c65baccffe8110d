/** Photos for the gallery's walks, and what a person does with them. */
import { randomBytes, randomUUID } from 'node:crypto';
import { expect, type Page } from '@playwright/test';
import sharp from 'sharp';
import { press } from './hands';
import type { League } from './league';

const GALLERY = '/functions/v1/vq-gallery';

/**
 * Drawn once, when the module loads, and shared by every photo of the process: two photos have the
 * same bytes, so a walk tells them apart by their captions.
 */
const PICTURE = await sharp({ create: { width: 400, height: 300, channels: 3, background: 'teal' } })
  .jpeg()
  .toBuffer();

/**
 * The shape that Playwright takes for a file held in memory, in a file field as well as in a
 * multipart request.
 */
export const aPhoto = (name: string) => ({ name, mimeType: 'image/jpeg', buffer: PICTURE });

/** All walks share one gallery, so each finds its own photos by a word in their captions. */
export const aWord = (): string => `w${randomUUID().slice(0, 8)}`;

export const part = (page: Page, name: string) => page.locator(`#gallery-${name}`);

export const captions = (page: Page) => page.locator('.photo-caption');

export const openPhoto = (page: Page, caption: string) => page.getByRole('button', { name: caption }).click();

export async function search(page: Page, text: string): Promise<void> {
  // Listening starts before the text is filled in, because an answer that came before the wait
  // began would be missed and the wait would run out.
  const answered = page.waitForResponse(/search=/);
  await page.getByLabel('Search photos').fill(text);
  await answered;
}

/** Gives the league a season and a player to tag. */
export async function playANight(league: League): Promise<void> {
  // Both records get a random id in their address, so a second call writes further records and
  // does not overwrite the first ones.
  const night = { name: 'Thursday', leagueDate: '2026-03-05', status: 'open' };
  await league.ask('PUT', `league-nights/by-client/${randomUUID()}`, night);
  await league.ask('PUT', `sync/players/${randomUUID()}`, { displayName: 'Alex <b>' });
}

/**
 * Returns only when the status reads `told`, so the caller goes on after the answer to the
 * sign-in. A walk that expects another outcome passes its text.
 */
export async function signIn(page: Page, { email, password }: League, told = 'Signed in.'): Promise<void> {
  await page.getByText('Manage photos (optional sign-in)').click();
  await page.getByLabel('Account email').fill(email);
  await page.getByLabel('Password').fill(password);
  await press(page, 'Sign in');
  await expect(part(page, 'manage-status')).toHaveText(told);
}

/** Opens the league's album, signed in, with these photos in it, the first one on top. */
export async function openAlbum(page: Page, league: League, ...photos: string[]) {
  await playANight(league);
  const { email, password, organizationId } = league;
  // These requests carry a token of their own. The page gets its sign-in separately, through the
  // form, once the photos are there.
  const granted = await page.request.post('/auth/v1/token?grant_type=password', { data: { email, password } });
  const headers = { Authorization: `Bearer ${(await granted.json()).access_token}` };
  // `body` is spread into the request's options, so the caller picks the encoding by its key:
  // `data` goes out as JSON, `multipart` as a form.
  const send = async (method: string, path: string, body: object = {}) =>
    (await page.request.fetch(GALLERY + path, { method, headers, ...body })).json();
  const albumId = (await send('POST', '/albums', { data: { organizationId, seasonKey: '20261' } })).album.id;
  const ids: string[] = [];
  // Uploaded last to first, while `unshift` puts each id in front: for 'one', 'two' the upload of
  // 'two' comes first, yet `ids` is in the order of 'one', 'two'.
  for (const caption of photos.toReversed()) {
    const attempt = { requestId: randomUUID(), uploadToken: randomBytes(32).toString('hex') };
    const multipart = { photo: aPhoto('photo.jpg'), caption, albumId, ...attempt };
    ids.unshift((await send('POST', '/photos', { multipart })).photoId);
  }
  await page.goto(`/gallery.html?album=${albumId}`);
  await signIn(page, league);
  return { ids, send };
}
