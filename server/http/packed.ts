import { promisify } from 'node:util';
import { gzip } from 'node:zlib';
import type { Context } from 'hono';
import { accepts } from 'hono/accepts';
import type { Env } from './sender';

export const takesGzip = (context: Context<Env>): boolean =>
  accepts(context, { header: 'Accept-Encoding', supports: ['gzip'], default: '' }) === 'gzip';

/** A long answer that many devices get alike: written and compressed once for all. */
export class Packed {
  readonly #text: string;
  #compressed?: Promise<Buffer<ArrayBuffer>>;

  constructor(answer: object) {
    this.#text = JSON.stringify(answer);
  }

  async send(context: Context<Env>): Promise<Response> {
    const headers = { 'Content-Type': 'application/json', Vary: 'Accept-Encoding' };
    if (!takesGzip(context)) return context.body(this.#text, 200, headers);
    this.#compressed ??= promisify(gzip)(this.#text);
    return context.body(await this.#compressed, 200, { ...headers, 'Content-Encoding': 'gzip' });
  }
}
