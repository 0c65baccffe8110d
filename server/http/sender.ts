/** What a request tells of its sender. */
import type { HttpBindings } from '@hono/node-server';
import type { Context } from 'hono';
import { TRUSTED_PROXY } from '../environment';

export type Env = { Bindings: Partial<HttpBindings> };

export const bearerOf = ({ req }: Context<Env>): string =>
  /^Bearer (.+)$/i.exec(req.header('Authorization') ?? '')?.[1] ?? '';

const withoutPrefix = (address: string) => address.replace(/^::ffff:(?=[\d.]+$)/i, '');

/**
 * On the network. Anybody can write a forwarding header, so it counts only when it comes from the `proxy` that the
 * service was told of, and of it only the last address, which that proxy has seen itself.
 */
export function addressOf({ req, env }: Context<Env>, proxy = TRUSTED_PROXY): string {
  const peer = withoutPrefix(env?.incoming?.socket.remoteAddress ?? '');
  const forwarded = peer && peer === proxy && req.header('X-Forwarded-For')?.split(',').at(-1)?.trim();
  return forwarded ? withoutPrefix(forwarded) : peer;
}
