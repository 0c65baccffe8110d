// Serves the built pages on a fixed local address.
import { createReadStream, existsSync } from 'node:fs';
import { createServer } from 'node:http';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

const PORT = Number(process.env.PORT ?? 4180);
const dist = process.env.DIST ?? join(dirname(fileURLToPath(import.meta.url)), '..', 'dist');
/**
 * A request's path is only looked up here and never joined to `dist`, so no other file can be
 * asked for. A new page needs its own entry.
 */
const PAGES = { '/': 'index.html', '/index.html': 'index.html', '/gallery.html': 'gallery.html' };

createServer((request, response) => {
  // request.url is a path without a host, which URL takes only with a base. Using pathname drops
  // the query: '/?a=1' still gives index.html.
  const page = PAGES[new URL(request.url ?? '/', 'http://localhost').pathname];
  const file = page && join(dist, page);
  if (!file || !existsSync(file)) {
    response.writeHead(404, { 'content-type': 'text/plain' }).end('Not found');
    return;
  }
  response.writeHead(200, { 'content-type': 'text/html; charset=utf-8', 'cache-control': 'no-store' });
  createReadStream(file).pipe(response);
}).listen(PORT, '127.0.0.1', () => console.log(`Open http://localhost:${PORT}`));
