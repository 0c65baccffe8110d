/** What devices ask for again and again is written, named and compressed once for all who get it alike. */
import { createHash } from 'node:crypto';
import { promisify } from 'node:util';
import { constants, crc32, deflateRaw, deflateRawSync } from 'node:zlib';
import type { Context } from 'hono';
import { accepts } from 'hono/accepts';
import type { Env } from './sender';

export const takesGzip = (context: Context<Env>): boolean =>
  accepts(context, { header: 'Accept-Encoding', supports: ['gzip'], default: '' }) === 'gzip';

const deflate = promisify(deflateRaw);
const UP_TO_A_BYTE = { finishFlush: constants.Z_SYNC_FLUSH };
/** Done sooner than handed to another thread, most of all with little memory to clear. */
const SHORT = 8000;
const IN_SHORT = { ...UP_TO_A_BYTE, windowBits: 12, memLevel: 5 };

const hashOf = (text: string | Buffer): string => createHash('sha1').update(text).digest('base64');

/** A piece of an answer's text, which may stand in many answers. */
export class Part {
  readonly bytes: Buffer;
  #name?: string;
  #compressed?: Buffer | Promise<Buffer>;

  constructor(text: string) {
    this.bytes = Buffer.from(text);
  }

  get name(): string {
    this.#name ??= hashOf(this.bytes);
    return this.#name;
  }

  /** Ends with a whole byte, so that any parts follow each other in one file. */
  compressed(): Buffer | Promise<Buffer> {
    const { bytes } = this;
    this.#compressed ??= bytes.length < SHORT ? deflateRawSync(bytes, IN_SHORT) : deflate(bytes, UP_TO_A_BYTE);
    return this.#compressed;
  }
}

const GZIP_HEAD = Buffer.from([31, 139, 8, 0, 0, 0, 0, 0, 0, 255]);
const LAST_BLOCK = Buffer.from([3, 0]);

async function gzip(parts: Part[]): Promise<Buffer<ArrayBuffer>> {
  const end = Buffer.alloc(8);
  end.writeUInt32LE(parts.reduce((sum, { bytes }) => crc32(bytes, sum), 0));
  end.writeUInt32LE(parts.reduce((sum, { bytes }) => sum + bytes.length, 0) % 2 ** 32, 4);
  const compressed = await Promise.all(parts.map(part => part.compressed()));
  return Buffer.concat([GZIP_HEAD, ...compressed, LAST_BLOCK, end]);
}

/** The text of the record up to the value of one more member. */
export const upTo = (record: object, member: string): string => `${JSON.stringify(record).slice(0, -1)},"${member}":`;

/** An answer in JSON that devices ask for again and again. */
export class Packed {
  readonly #parts: Part[];
  /** A browser keeps the answer, and asks each time whether it is still the latest. */
  readonly headers: Record<'Cache-Control' | 'ETag' | 'Vary', string>;
  #compressed?: Promise<Buffer<ArrayBuffer>>;

  constructor(...pieces: (string | Part)[]) {
    this.#parts = pieces.map(piece => (typeof piece === 'string' ? new Part(piece) : piece));
    const tag = `W/"${hashOf(this.#parts.map(part => part.name).join())}"`;
    this.headers = { 'Cache-Control': 'private, no-cache', ETag: tag, Vary: 'Accept-Encoding' };
  }

  async send(context: Context<Env>): Promise<Response> {
    const headers = { ...this.headers, 'Content-Type': 'application/json' };
    if (!takesGzip(context)) return context.body(Buffer.concat(this.#parts.map(({ bytes }) => bytes)), 200, headers);
    this.#compressed ??= gzip(this.#parts);
    return context.body(await this.#compressed, 200, { ...headers, 'Content-Encoding': 'gzip' });
  }
}
