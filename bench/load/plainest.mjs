// The plainest route there is. It answers with as many bytes as its path says.
import { serve } from '@hono/node-server';
import { Hono } from 'hono';

const bytes = new Uint8Array(32 * 1024 * 1024);
const app = new Hono().all('/:size', context => context.body(bytes.subarray(0, Number(context.req.param('size')))));
serve({ fetch: app.fetch, port: 0, hostname: '127.0.0.1' }, ({ port }) => console.log(`http://localhost:${port}`));
