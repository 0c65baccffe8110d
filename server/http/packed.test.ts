/*
 * Runs a league's service and asks for one venue state several times, to pin down when a full
 * answer, a packed one or an empty 304 comes back. The steps build on each other: the ETag of the
 * packed answer is used by all later requests.
 */
import { gunzipSync } from 'node:zlib';
import { expect, it } from 'vitest';
import { PUT_BACK_HEADER, STATE_HEADER } from '../../src/core/answer-headers';
import { FUNCTION } from '../testing/client';
import { aLeague } from '../testing/league';

it('a browser that keeps an answer gets it again only when it has changed, or when an older copy was put back', async () => {
  const league = await aLeague();
  const phone = await league.phone();
  await league.claim(await league.board(), await league.publish('AB'));
  const ask = async (headers: Record<string, string>) => {
    const path = `${FUNCTION}/api/v1/organizations/${phone.organizationId}/venue-state`;
    const asked = { Authorization: `Bearer ${phone.token}`, ...headers };
    const response = await league.service.request(path, { headers: asked });
    return { response, bytes: Buffer.from(await response.arrayBuffer()) };
  };
  const plain = await ask({});
  const packed = await ask({ 'Accept-Encoding': 'gzip' });
  expect(gunzipSync(packed.bytes).equals(plain.bytes)).toBe(true);
  expect(JSON.parse(String(plain.bytes))).toMatchObject({ devices: [{ id: phone.deviceId }, {}], matches: [{}] });

  // The tag was given with the gzip answer, yet the next request asks without gzip and must still
  // match.
  const known = { 'If-None-Match': packed.response.headers.get('ETag')! };
  const again = await ask(known);
  expect([again.response.status, again.bytes.length, again.response.headers.has(STATE_HEADER)]).toEqual([304, 0, true]);
  // The ETag still matches here; a state from another run alone must bring the full body back.
  const { response, bytes } = await ask({ ...known, [STATE_HEADER]: 'another-run.1' });
  expect([bytes.length, response.headers.get(PUT_BACK_HEADER), response.headers.get('Cache-Control')]).toEqual([
    plain.bytes.length,
    'true',
    'no-store',
  ]);
  // Another match changes the state, so the old tag no longer yields a 304.
  await league.publish('CD');
  expect((await ask(known)).response.status).toBe(200);
});
