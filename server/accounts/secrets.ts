import { createHash, randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { Queue } from '../http/queue';

/** The form of every token, credential and link code. */
export const SECRET = /^[0-9a-f]{64}$/;

export const newSecret = (): string => randomBytes(32).toString('hex');

/** Enough for what is random; passwords need `hashPassword`. */
export const hashOf = (text: string): string => createHash('sha256').update(text).digest('hex');

/** The cost stands in every hash, so that it can be raised without locking anybody out. */
const COST = [2 ** 15, 8, 3];

const derivations = new Queue(2, 40);

function derive(password: string, salt: string, [N, r, p]: number[]): Promise<Buffer> {
  const options = { N, r, p, maxmem: 2 ** 28 };
  return derivations.run(
    () =>
      new Promise((resolve, reject) =>
        scrypt(password.normalize('NFKC'), salt, 32, options, (error, key) => (error ? reject(error) : resolve(key))),
      ),
  );
}

export async function hashPassword(password: string, cost = COST): Promise<string> {
  const salt = randomBytes(16).toString('hex');
  return ['scrypt', cost, salt, (await derive(password, salt, cost)).toString('hex')].join('$');
}

/** Takes as long without a hash, so that the time does not tell who has an account. */
export async function isPassword(password: string, hash: string | undefined): Promise<boolean> {
  const [, cost, salt = '', key = ''] = hash?.split('$') ?? [];
  const derived = await derive(password, salt, cost?.split(',').map(Number) ?? COST);
  const expected = Buffer.from(key, 'hex');
  return expected.length === derived.length && timingSafeEqual(expected, derived);
}
