/** The calls that make and recover an account, and the links from its mails, which are checked before any is sent. */
import { buildSettings } from '../core/build-settings';
import { type Call, sendAuth, type Words } from './transport';

export const SHORTEST_PASSWORD = 8;

/**
 * There is no unreadableCode here, so an answer that is no JSON fails with a message and a status
 * but without a code.
 */
const WORDS: Words = { unreadable: 'Server update required. Nothing was changed.', refused: 'Request failed' };

/**
 * The call is spread last: a body in it replaces the one given here, and headers in it replace the
 * default apikey header of sendAuth.
 */
export const askAuth = (route: string, body: object, call: Call = {}) => sendAuth(route, { body, ...call }, WORDS);

const LINKS = {
  confirmation: {
    types: ['signup', 'email'],
    noLink: 'Paste the confirmation link from your email.',
    foreign: 'Use the original Vq confirmation link from your email.',
    noCode: 'Confirmation code missing.',
  },
  reset: {
    types: ['recovery'],
    noLink: 'Paste the original reset link from your email.',
    foreign: 'Use the Vq password-reset link, not a signup or invitation link.',
    noCode: 'The reset link is incomplete.',
  },
};

/** Web views before Chromium 120 have no `URL.canParse`. */
export function addressIn(text: string): URL | null {
  try {
    return new URL(text);
  } catch {
    return null;
  }
}

export async function verifyLink(kind: keyof typeof LINKS, text: string) {
  const { types, noLink, foreign, noCode } = LINKS[kind];
  const link = addressIn(text);
  if (!link) throw new Error(noLink);
  // A link without a type gets an empty one, which neither list holds, so it is refused as
  // foreign.
  const type = link.searchParams.get('type') ?? '';
  const own = addressIn(`${buildSettings.baseAddress}/auth/v1/verify`);
  // Origin and path must match exactly, and the query is left out of the comparison. Without a
  // base address there is no address to match, so every link is refused here.
  if (link.origin + link.pathname !== own?.href || !types.includes(type)) throw new Error(foreign);
  // An empty token falls through to token_hash. Whichever is found goes out as token_hash.
  const code = link.searchParams.get('token') || link.searchParams.get('token_hash');
  if (!code) throw new Error(noCode);
  return askAuth('verify', { token_hash: code, type });
}
