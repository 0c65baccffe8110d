/** The calls to the service's API. */
import { clock } from '../../core/clock';
import type { JsonRecord } from '../../core/json';
import { leadsWhereItSays, path } from '../../core/paths';
import { APP_VERSION } from '../../core/version';
import { client } from '../memory';
import { assignChanged, installationId, saveSideIf } from '../side';
import type { Device } from './answers';
import { factsOf, failure, sessionChanged } from './failure';
import { apiPath, authFetch, JSON_HEADERS, parseResponse } from './http';
import { insistently } from './insistence';
import { orderHeader } from './service-clock';
import { hearState, stateHeader } from './service-state';
import { accessToken, activeOrg, apiReady, heldSession, sessionExpiredSoon, sessionGuard } from './session';
import { refreshSession } from './tokens';

export interface Call {
  method?: string;
  /** Sent as JSON. */
  body?: unknown;
}

/**
 * Built anew for each call of apiRaw, so the second try after a 401 carries the renewed token.
 */
export const identityHeaders = () => ({
  Authorization: `Bearer ${accessToken()}`,
  'X-Vq-Installation-Id': installationId(),
  'X-Client-Info': `vq-vantor-lab/${APP_VERSION}`,
});

const signInRequired = () => failure('Sign in required', 'signed_out');

/**
 * Being offline is no reason to stop here: the call goes on with the token it has. Any other
 * failed renewal ends it.
 */
async function renewWhenDue(): Promise<void> {
  try {
    await refreshSession();
  } catch (error) {
    if (factsOf(error).code !== 'offline') throw error;
  }
}

/** For where no organisation can be active yet. A call that has outlived its session fails, whatever was answered. */
export async function apiRaw<Answer = JsonRecord>(route: string, call: Call = {}, mayRetry = true): Promise<Answer> {
  if (!heldSession()) throw signInRequired();
  const current = sessionGuard();
  // Run in finally after each wait, where its throw replaces both an answer and an error. So a
  // caller never gets data that was fetched for a session since left.
  const requireSession = () => {
    if (!current()) throw failure('Session changed. Try again from the current account.', 'signed_out');
  };
  const { method = 'GET', body } = call;
  if (sessionExpiredSoon()) await renewWhenDue().finally(requireSession);
  // Stands after the renewal, because the flag may have changed during that wait. Questions still
  // pass.
  if (client.rosterRefreshPending && method !== 'GET') {
    throw failure('Player refresh is in progress. Pending work is kept.', 'roster_refresh_in_progress');
  }
  const sentToken = accessToken();
  const { serviceState } = client.side;
  const isQuestion = method === 'GET';
  // Made once, so all repeats by insistently carry the same order number. orderHeader raises the
  // stored number, so it must not run for a question; spreading false adds nothing.
  const headers = { ...JSON_HEADERS, ...identityHeaders(), ...stateHeader(), ...(!isQuestion && orderHeader()) };
  // Without a body JSON.stringify gives undefined, which fetch needs for a GET: it rejects one
  // that has a body.
  const options = { method, headers, body: JSON.stringify(body) };
  // Being async turns a throw of requireSession into a rejection, which insistently can handle.
  // The check runs before each repeat, and the undefined patience selects the default deadline.
  const ask = async (heard: () => void, cache: RequestCache) => {
    requireSession();
    return authFetch(apiPath(route), { ...options, cache }, undefined, heard);
  };
  const reply = await insistently(ask, isQuestion).finally(requireSession);
  hearState(reply, serviceState);
  if (reply.status !== 401 || !mayRetry || !client.session?.refresh_token) return parseResponse<Answer>(reply);
  // Another call may have renewed the token meanwhile.
  if (accessToken() === sentToken) await refreshSession(true).finally(requireSession);
  // With mayRetry false a second 401 goes to parseResponse and is thrown, so this cannot loop.
  return apiRaw(route, call, false);
}

export async function request<Answer = JsonRecord>(route: string, call?: Call): Promise<Answer> {
  if (!apiReady()) throw signInRequired();
  return apiRaw(route, call);
}

/**
 * The tail is joined on outside the path tag and goes in as it is, so callers pass it without a
 * leading slash and ready for a URL.
 */
export const orgRoute = (tail: string, organizationId = activeOrg()?.id): string =>
  path`/api/v1/organizations/${organizationId}/` + tail;

/** Reads a route of the active organisation. */
export const get = <Answer = JsonRecord>(tail: string): Promise<Answer> => request(orgRoute(tail));

export const send = <Answer = JsonRecord>(method: string, tail: string, body?: unknown): Promise<Answer> =>
  request(orgRoute(tail), { method, body });

/**
 * The body decides the method: an empty object is sent as POST, while null or nothing at all makes
 * it a GET.
 */
export const quickCall = <Answer = JsonRecord>(tail: string, body?: unknown): Promise<Answer> =>
  body ? send('POST', tail, body) : get(tail);

/** The routes by which a device gets its first credential take no bearer. */
export async function publicCall<Answer = JsonRecord>(route: string, body: unknown): Promise<Answer> {
  const headers = { 'Content-Type': 'application/json', 'X-Vq-Installation-Id': installationId() };
  const options = { method: 'POST', headers, body: JSON.stringify(body) };
  // Goes straight to authFetch: no session guard, no repeat while nothing is heard, and no second
  // try after a 401.
  return parseResponse(await authFetch(apiPath(`/api/v1/registration/${route}`), options));
}

export async function manageRegistration<Answer = JsonRecord>(route = '', body?: unknown): Promise<Answer> {
  if (!activeOrg()) throw failure('Sign in as the host or register this board first.', 'signed_out');
  return quickCall(route ? `registration/${route}` : 'registration', body);
}

/**
 * The last group demands a whole segment: '/api/v1/player-account/x' passes,
 * '/api/v1/player-accounts' does not. Organisation ids have to be lower-case hex digits and
 * dashes.
 */
const ACCOUNT_ROUTES =
  /^\/api\/v1\/(player-account|organizations\/[0-9a-f-]+\/(player-accounts|community\/invitations))(\/|$)/;

export async function playerAccountRequest<Answer = JsonRecord>(
  route: string,
  method = 'GET',
  body?: unknown,
): Promise<Answer> {
  // The pattern leaves open what follows its last slash, so the route has to pass leadsWhereItSays
  // as well.
  if (!ACCOUNT_ROUTES.test(route) || !leadsWhereItSays(route)) throw new Error('Unsupported account action');
  // A null body would be sent as the text 'null', which fetch rejects for a GET, so it becomes
  // undefined.
  return request(route, { method, body: body ?? undefined });
}

/** Also the heartbeat by which the host sees that a board is there. */
export async function registerDevice(): Promise<Device | null> {
  if (!apiReady()) return null;
  const current = sessionGuard();
  const body = { platform: 'android', deviceLabel: `Vq ${installationId().slice(0, 8)}`, appVersion: APP_VERSION };
  const { device = null } = await request<{ device?: Device }>('/api/v1/devices/register', { method: 'POST', body });
  // The answer belongs to the session that asked. Without this check it would be written into the
  // side of whoever signed in meanwhile.
  if (!current()) throw sessionChanged();
  const { side } = client;
  // The held record takes the new time first, so the two no longer differ by it when assignChanged
  // gets them.
  if (side.device && device) side.device.lastSeenAt = device.lastSeenAt;
  client.deviceHeartbeatAt = clock.steady();
  saveSideIf(assignChanged(side, { device }));
  return device;
}
