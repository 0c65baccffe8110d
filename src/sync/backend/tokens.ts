/** Getting a token, renewing it and giving it back. */
import { buildSettings } from '../../core/build-settings';
import { nowISO } from '../../core/clock';
import { deviceOnline } from '../../device/connectivity';
import { client, syncPlaces } from '../memory';
import { saveLastError } from '../side';
import { errorRecord, factsOf, failure, sessionChanged } from './failure';
import { authFetch, JSON_HEADERS, parseResponse } from './http';
import { serviceNow } from './service-clock';
import {
  type AuthSession,
  clearSession,
  heldSession,
  m31BoardSession,
  sessionExpiredSoon,
  sessionGuard,
  sessionIs,
  takeRenewal,
  writeSession,
} from './session';

interface Grant {
  access_token?: string;
  refresh_token?: string;
  expires_in?: number;
  user?: { id?: string; email?: string };
}

/**
 * These refusals end the sign-in; after any other error the session stays for a later attempt.
 */
const DEAD_TOKEN = ['refresh_token_not_found', 'refresh_token_already_used', 'session_not_found', 'session_expired'];
const DEFAULT_LIFE = 3600;
export const SIGN_IN_ENDED =
  'Your sign-in has expired. Sign in again with the same account; saved games and pending results are retained.';

export const apiKey = () => ({ apikey: buildSettings.publishableKey });

async function grant(type: string, body: object): Promise<Grant> {
  const options = { method: 'POST', headers: { ...apiKey(), ...JSON_HEADERS }, body: JSON.stringify(body) };
  return parseResponse<Grant>(await authFetch(`/auth/v1/token?grant_type=${type}`, options));
}

/**
 * Null unless both tokens came. The end is in whole seconds on the service's clock: at
 * 1,700,000,000,500 ms and without `expires_in` it is 1,700,000,000 + 3600 = 1,700,003,600. A zero
 * takes the default, too.
 */
function tokensOf({ access_token, refresh_token, expires_in }: Grant) {
  if (!access_token || !refresh_token) return null;
  return { access_token, refresh_token, expires_at: Math.floor(serviceNow() / 1000) + (expires_in || DEFAULT_LIFE) };
}

/** The session that it stores still has its setup before it. */
export async function passwordSignIn(email: string, password: string): Promise<void> {
  const current = sessionGuard();
  const answer = await grant('password', { email, password });
  const tokens = tokensOf(answer);
  if (!tokens) throw failure('Sign in did not return a session.', 'invalid_session');
  // Somebody may have signed out or in while the password was on its way; the tokens are dropped
  // then.
  if (!current()) throw sessionChanged();
  const account = { id: answer.user?.id ?? null, email: answer.user?.email || email };
  writeSession({
    ...tokens,
    account,
    organizations: [],
    activeOrganization: null,
    cachedAt: nowISO(),
    setupPending: true,
  });
}

const deviceExpiry = () =>
  sessionIs('night_player')
    ? failure('Night recovery expired. Export saved scores for the host.', 'night_session_ended')
    : failure('Ask the host to renew this board registration.', 'board_registration_expired');

/**
 * A board or a phone keeps the session it has, even when forced. An account first takes tokens
 * that another copy has stored, and asks the service only if those do not serve.
 */
async function performRefresh(force: boolean): Promise<AuthSession> {
  const session = heldSession();
  if (session && m31BoardSession()) {
    // Until the service has told its time, only the service knows whether the session has ended.
    if (client.serviceAhead !== null && sessionExpiredSoon()) throw deviceExpiry();
    return session;
  }
  if (!session?.refresh_token) throw failure('Sign in again to continue synchronization.', 'reauth_required');
  // An old refresh token would be refused, and end the sign-in for every copy.
  const isRenewed = takeRenewal(session);
  // Unforced, a token with 90 seconds left is kept and one with 30 is renewed, as the margin is a
  // minute. Forced, only tokens just taken over can spare the request. This comes before the
  // network is looked at, so a lasting token serves offline.
  if ((isRenewed || !force) && !sessionExpiredSoon()) return session;
  if (!deviceOnline()) throw failure('Offline', 'offline');

  const current = sessionGuard();
  const answer = await grant('refresh_token', { refresh_token: session.refresh_token }).catch(error => {
    const { code, status } = factsOf(error);
    // A dead token ends only the session it came from. If another has taken its place, the error
    // passes on and that one stays.
    if (!DEAD_TOKEN.includes(code) || !current()) throw error;
    clearSession();
    const ended = failure(SIGN_IN_ENDED, 'reauth_required', status ?? undefined);
    saveLastError(errorRecord(ended, ''));
    syncPlaces.signInEnded(session.account?.email ?? '');
    throw ended;
  });
  if (!current()) throw sessionChanged();
  const tokens = tokensOf(answer);
  if (!tokens) throw failure('Session refresh returned an incomplete response. Try again.', 'invalid_response');
  // The same object is filled, so guards taken before the renewal still hold for work under way.
  Object.assign(session, tokens, { cachedAt: nowISO() });
  if (answer.user) {
    session.authUserId = answer.user.id;
    // The id in the answer goes to `authUserId`; `account.id` stays, as the data's binding is
    // compared with that.
    session.account = { ...session.account, email: answer.user.email || session.account?.email || null };
  }
  writeSession(session);
  return session;
}

/** Whoever asks while a renewal is under way shares it. */
export function refreshSession(force = false): Promise<AuthSession> {
  // A shared renewal keeps the `force` of its first caller. The field is emptied after a failure
  // too, so the next call begins anew.
  client.refreshPending ??= performRefresh(force).finally(() => {
    client.refreshPending = null;
  });
  return client.refreshPending;
}

export async function revokeToken(token: string): Promise<void> {
  const headers = { ...apiKey(), Authorization: `Bearer ${token}` };
  // This device is signed out either way, and the token runs out by itself.
  await authFetch('/auth/v1/logout?scope=local', { method: 'POST', headers }).catch(() => {});
}
