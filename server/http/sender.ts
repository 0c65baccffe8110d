/** What a request tells of its sender. */
import type { HttpBindings } from '@hono/node-server';
import type { Context } from 'hono';

export type Env = { Bindings: Partial<HttpBindings> };

export const bearerOf = ({ req }: Context<Env>): string =>
  /^Bearer (.+)$/i.exec(req.header('Authorization') ?? '')?.[1] ?? '';

/** On the network. */
export const addressOf = ({ env }: Context<Env>): string => env?.incoming?.socket.remoteAddress ?? '';
