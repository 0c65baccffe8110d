/*
 * Runs a service on a folder that holds a single made-up page, and checks how that page is sent.
 * Each test makes its own folder and service, so no page kept in memory passes between them. One
 * follows the page through its plain, gzipped and 304 answers; the other lets it race against
 * password hashing.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gunzipSync } from 'node:zlib';
import { expect, it, onTestFinished } from 'vitest';
import { hashPassword } from './accounts/secrets';
import { createService } from './service';

const PAGE = `<p>${'Darts '.repeat(1000)}</p>`;

function aDist(): string {
  const dist = mkdtempSync(join(tmpdir(), 'pages-test-'));
  onTestFinished(() => rmSync(dist, { recursive: true }));
  writeFileSync(join(dist, 'served.html'), PAGE);
  return dist;
}

it('sends the page compressed to whoever can read that, and not at all when it is known', async () => {
  const { request } = createService(null, aDist());
  const plain = await request('/');
  expect([plain.headers.get('Content-Encoding'), await plain.text()]).toEqual([null, PAGE]);
  const small = await request('/', { headers: { 'Accept-Encoding': 'br, gzip' } });
  const bytes = Buffer.from(await small.arrayBuffer());
  expect([small.headers.get('Content-Encoding'), gunzipSync(bytes).toString()]).toEqual(['gzip', PAGE]);
  // The tag came with the gzipped answer but fits this plain request too, because it is made from
  // the uncompressed text.
  const known = await request('/', { headers: { 'If-None-Match': small.headers.get('ETag')! } });
  expect([known.status, await known.text()]).toEqual([304, '']);
  expect(known.headers.get('Cache-Control')).toBe('no-cache');
});

it('sends the page while passwords are being checked', async () => {
  const { request } = createService(null, aDist());
  const hashes = Array.from({ length: 12 }, () => hashPassword('no').then(() => 'a password'));
  const page = Promise.resolve(request('/')).then(() => 'the page');
  // The hashes were started first and stand first in the race, so the page wins only by finishing
  // before all twelve.
  expect(await Promise.race([...hashes, page])).toBe('the page');
  await Promise.all(hashes);
});
