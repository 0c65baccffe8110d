/** A player's one sign-in to the league's website, shared by all open pages. A host's session is another thing. */
import { buildSettings } from '../core/build-settings';
import { clock } from '../core/clock';
import { announce } from '../core/dom';
import type { JsonRecord } from '../core/json';
import { leadsWhereItSays } from '../core/paths';
import { store } from '../core/storage';
import {
  identityOf,
  recordOf,
  SESSION_KEY,
  storedSession,
  userIdOf,
  type WebsiteSessionRecord,
} from './session-record';
import { type AuthReply, type Failure, failure, isWellFormedEmail, send, sendAuth, type Words } from './transport';

export const ACCOUNT_CHANGE = 'vq-player-account-change';

const RENEWAL_LOCK = 'vq-website-session-refresh';
const RENEWAL_MARGIN = 60_000;
/** What another page has stored is seen here a moment after its lock is free. */
const WRITE_ARRIVES = 100;
const FUNCTIONS = { api: buildSettings.apiFunction, gallery: 'vq-gallery' };
const WORDS: Words = {
  unreadable: 'Could not read the server response.',
  unreadableCode: 'invalid_response',
  refused: 'Request failed.',
};

let held: WebsiteSessionRecord | null = null;
/** Counts the changes of who is signed in. No answer is acted on that was asked for in an earlier epoch. */
let epoch = 0;
let renewal: Promise<string> | null = null;
/** Whose sign-in was found to have run out, as long as nobody has signed in or out since. */
let expired: ReturnType<typeof info> = null;

const info = () => held && { email: held.email ?? '', userId: userIdOf(held) };

export const expiredAccount = () => expired;

function announceChange(): void {
  epoch += 1;
  announce(ACCOUNT_CHANGE);
}

/** Taken before a wait and called after it. */
function epochGuard(message: string): () => void {
  const noted = epoch;
  return () => {
    if (epoch !== noted) throw failure(message, 'account_changed');
  };
}

function accept(reply: AuthReply | null, announced = true): void {
  const record = recordOf(reply, held);
  store.setItem(SESSION_KEY, JSON.stringify(record));
  held = record;
  expired = null;
  if (announced) announceChange();
}

function forget(hasExpired: boolean): void {
  expired = hasExpired ? info() : null;
  held = null;
  try {
    store.removeItem(SESSION_KEY);
  } catch {
    // This page is signed out all the same.
  }
  announceChange();
}

async function signIn(typedEmail: string, password: string): Promise<void> {
  const email = String(typedEmail ?? '').trim();
  if (!isWellFormedEmail(email) || !password)
    throw failure('Enter your email and password.', 'invalid_credentials', 400);
  const expectSame = epochGuard('Account changed. Try signing in again.');
  accept(await sendAuth('token?grant_type=password', { body: { email, password } }, WORDS).finally(expectSame));
}

async function signOut(): Promise<void> {
  const bearer = held?.token;
  forget(false);
  if (bearer) await sendAuth('logout?scope=local', { bearer }, WORDS).catch(() => {});
}

const isFresh = ({ expires }: WebsiteSessionRecord) => expires - clock.now() > RENEWAL_MARGIN;

/** Holds what another page has stored of the same sign-in. */
function catchUp(): WebsiteSessionRecord {
  const stored = storedSession();
  if (identityOf(stored) === identityOf(held)) held = stored;
  return held!;
}

async function renew(expectSame: () => void): Promise<string> {
  expectSame();
  const before = catchUp();
  if (isFresh(before)) return before.token;
  try {
    const reply = await sendAuth('token?grant_type=refresh_token', { body: { refresh_token: before.refresh } }, WORDS);
    expectSame();
    accept(reply, false);
  } catch (error) {
    expectSame();
    const { status } = error as Failure;
    if (status !== 400 && status !== 401) throw error;
    // The lock can be handed on before the other page's write has arrived here; then that page has spent the token.
    if (catchUp().refresh === before.refresh) {
      forget(true);
      throw error;
    }
  }
  return held!.token;
}

function startRenewal(): Promise<string> {
  const identity = identityOf(held);
  const expectEpoch = epochGuard('Account changed.');
  const work = () =>
    renew(() => {
      expectEpoch();
      if (identityOf(held) !== identity) throw failure('Account changed.', 'account_changed');
    });
  // A page that came over plain HTTP has no locks. The service bears with two renewals at a time.
  const locks = globalThis.navigator?.locks;
  if (!locks) return work();
  return locks.request(RENEWAL_LOCK, async () => {
    await new Promise(resolve => setTimeout(resolve, WRITE_ARRIVES));
    return work();
  });
}

function accessToken(): string | Promise<string> {
  if (!held) throw failure('Sign in to your Vq account.', 'reauth_required', 401);
  if (isFresh(held)) return held.token;
  renewal ??= startRenewal().finally(() => {
    renewal = null;
  });
  return renewal;
}

const isSafePath = (path: string) => /^\/(?!\/)/.test(path) && !path.includes('..') && leadsWhereItSays(`/f${path}`);

async function request<Answer = JsonRecord>(
  service: keyof typeof FUNCTIONS,
  path: string,
  method = 'GET',
  body?: unknown,
  headers?: Record<string, string>,
): Promise<Answer> {
  if (!Object.hasOwn(FUNCTIONS, service) || !isSafePath(path)) throw failure('Invalid Vq route.');
  const expectSame = epochGuard('Account changed. Reopen this page.');
  const bearer = await accessToken();
  expectSame();
  try {
    const route = `/functions/v1/${FUNCTIONS[service]}${path}`;
    return await send<Answer>(route, { method, body, bearer, headers }, WORDS).finally(expectSame);
  } catch (error) {
    if ((error as Failure).status === 401) forget(true);
    throw error;
  }
}

export const VqWebsiteSession = Object.freeze({
  isSignedIn: (): boolean => held !== null,
  info,
  accept,
  signIn,
  signOut,
  request,
});

/** Takes up the stored sign-in, and from then on what other pages do with it. Sends nothing. */
export function startSession(): void {
  held = storedSession();
  window.addEventListener('storage', ({ key }) => {
    if (key !== SESSION_KEY && key !== null) return;
    const before = identityOf(held);
    held = storedSession();
    if (identityOf(held) === before) return;
    expired = null;
    announceChange();
  });
}
