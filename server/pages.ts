/** The built pages. They are read and compressed once, so that no work of others keeps a page waiting. */
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import type { Context, Hono } from 'hono';
import { etag } from 'hono/etag';
import { hashOf } from './accounts/secrets';
import { takesGzip } from './http/packed';
import { refuse } from './http/refusal';
import type { Env } from './http/sender';

const FILES = {
  '/': 'served.html',
  '/index.html': 'served.html',
  '/app.js': 'app.js',
  '/gallery.html': 'gallery.html',
};
/** A page is asked for each time whether it is still the latest. It names the script by its content. */
const CACHING = { html: 'no-cache', js: 'public, max-age=31536000, immutable' };
const TYPES = { html: 'text/html; charset=UTF-8', js: 'text/javascript; charset=UTF-8' };

function read(file: string) {
  const text = readFileSync(file);
  return { text, compressed: gzipSync(text), tag: `W/"${hashOf(text.toString())}"` };
}

export function addPages(app: Hono<Env>, dist: string): void {
  const pages = new Map<string, ReturnType<typeof read>>();
  const show = (context: Context<Env>, file: string) => {
    if (!existsSync(file)) refuse('not_found');
    const page = pages.get(file) ?? read(file);
    pages.set(file, page);
    const isSmall = takesGzip(context);
    const kind = file.endsWith('.js') ? 'js' : 'html';
    return context.body(isSmall ? page.compressed : page.text, 200, {
      'Content-Type': TYPES[kind],
      'Cache-Control': CACHING[kind],
      ETag: page.tag,
      Vary: 'Accept-Encoding',
      ...(isSmall && { 'Content-Encoding': 'gzip' }),
    });
  };
  for (const [path, file] of Object.entries(FILES)) app.get(path, etag(), context => show(context, join(dist, file)));
}
