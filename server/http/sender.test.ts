import { Hono } from 'hono';
import { expect, it } from 'vitest';
import { addressOf, type Env } from './sender';

it.each([
  ['from a guest who writes the header', '192.168.1.7', '10.0.0.1', '192.168.1.7'],
  ['from the proxy', '127.0.0.1', '10.0.0.1, 192.168.1.7', '192.168.1.7'],
  ['from the proxy, as a socket for both kinds of addresses tells it', '::ffff:127.0.0.1', 'fd00::2', 'fd00::2'],
  ['from the proxy’s own machine', '127.0.0.1', undefined, '127.0.0.1'],
])('the address of a request %s', async (_how, remoteAddress, forwarded, address) => {
  const app = new Hono<Env>().get('/', context => context.text(addressOf(context, '127.0.0.1')));
  const headers: HeadersInit = forwarded ? { 'X-Forwarded-For': forwarded } : {};
  const response = await app.request('/', { headers }, { incoming: { socket: { remoteAddress } } as never });
  expect(await response.text()).toBe(address);
});
