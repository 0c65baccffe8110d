/** Who this device is to the service, and whether that still holds after a wait. */
import { isUuid } from '../../core/clock';
import { announce } from '../../core/dom';
import { isRecord } from '../../core/json';
import { neighbour } from '../../core/neighbours';
import { store } from '../../core/storage';
import { isInFront } from '../../data/disk/copies';
import { SESSION_FALLBACK_KEY } from '../../data/keys';
import type { Id, IsoTime } from '../../data/records';
import { currentWorkspace } from '../../data/workspace';
import { client } from '../memory';
import { ownAssignment } from '../side';
import type { Account, Organization } from './answers';
import { serviceNow } from './service-clock';

declare module '../../core/neighbours' {
  interface NativeBridge {
    getAuthSession?(): string | null;
    putAuthSession?(text: string): unknown;
    clearAuthSession?(): unknown;
  }
}

const PHONE_KINDS = ['match_player', 'night_player', 'pickup_player', 'event_player'] as const;
export const DEVICE_KINDS = ['registered_board', ...PHONE_KINDS] as const;
export type DeviceKind = (typeof DEVICE_KINDS)[number];

export interface AuthSession {
  /** An account's session has none. */
  kind?: DeviceKind;
  access_token: string;
  refresh_token?: string;
  /** In seconds. */
  expires_at: number;
  account: Account;
  organizations: Organization[];
  activeOrganization: Organization | null;
  cachedAt: IsoTime;
  /** From the password until an organisation is chosen and the device registered. */
  setupPending?: boolean;
  authUserId?: Id;
  claimSessionId?: Id;
  boardId?: Id;
  boardLabel?: string;
  nightId?: Id;
  nightName?: string;
  matchId?: Id;
  eventId?: Id;
  eventName?: string;
}

const ROLE_KEY = 'vq.device-role';

export const deviceRole = (): string | null => store.getItem(ROLE_KEY);
export const setDeviceRole = (role: 'host' | 'board' | 'local'): void => store.setItem(ROLE_KEY, role);

/** The native side keeps the device's own session; a workspace never touches that one. */
function sessionStore(): { read(): string | null; write(text: string): unknown; clear(): unknown } {
  const bridge = neighbour('VqNative');
  if (bridge?.getAuthSession && bridge.putAuthSession && bridge.clearAuthSession && !currentWorkspace()) {
    return {
      read: () => bridge.getAuthSession!(),
      write: text => bridge.putAuthSession!(text),
      clear: () => bridge.clearAuthSession!(),
    };
  }
  return {
    read: () => store.getItem(SESSION_FALLBACK_KEY),
    write: text => store.setItem(SESSION_FALLBACK_KEY, text),
    clear: () => store.removeItem(SESSION_FALLBACK_KEY),
  };
}

function readSession(): AuthSession | null {
  try {
    const stored: unknown = JSON.parse(sessionStore().read() || 'null');
    return isRecord(stored) ? (stored as unknown as AuthSession) : null;
  } catch {
    return null;
  }
}

/** The session in memory, else the stored one. */
export function heldSession(): AuthSession | null {
  client.session ??= readSession();
  return client.session;
}

/** Takes over the tokens that another copy of the page has stored for this account; false when there are no newer ones. */
export function takeRenewal(session: AuthSession): boolean {
  const stored = readSession();
  if (!stored || stored.account?.id !== session.account?.id || stored.expires_at <= session.expires_at) return false;
  const { access_token, refresh_token, expires_at } = stored;
  Object.assign(session, { access_token, refresh_token, expires_at });
  return true;
}

export function writeSession(session: AuthSession): void {
  // A new session begins with a full pull.
  if (session !== client.session) client.m34FullPullAt = 0;
  client.session = session;
  sessionStore().write(JSON.stringify(session));
  announce('vq:session-change');
}

/** Whatever was under way is given up, and nobody waits for its answers. */
export function endIdentity(): void {
  client.authEpoch += 1;
  client.pendingClaimRequests = new Map();
}

export function clearSession(): void {
  endIdentity();
  client.session = null;
  sessionStore().clear();
  announce('vq:session-change');
}

export function activeOrg(): Organization | null {
  const organization = client.session?.activeOrganization;
  return isUuid(organization?.id) ? organization : null;
}

export const accessToken = (): string =>
  typeof client.session?.access_token === 'string' ? client.session.access_token : '';

const RENEWAL_MARGIN = 60_000;

export const sessionExpiredSoon = (): boolean =>
  !client.session?.expires_at || client.session.expires_at * 1000 < serviceNow() + RENEWAL_MARGIN;

/** An older copy of the service's data was put back, from before the device came. */
const isUnknown = (): boolean => client.side.lastError?.code === 'unauthorized';

/** A phone joins again by its code: it keeps all that it holds. */
export const hasRunOut = (): boolean => m31BoardSession() && (sessionExpiredSoon() || isUnknown());

/** The service may come to let a device stay for longer than it said when that joined. */
export function takeExpiry(expiresAt: string | undefined): void {
  const { session } = client;
  const told = Math.floor(Date.parse(expiresAt ?? '') / 1000);
  if (session && m31BoardSession() && told > session.expires_at) {
    writeSession(Object.assign(session, { expires_at: told }));
  }
}

export const sessionIs = (kind: DeviceKind): boolean => client.session?.kind === kind;
export const isMatchPhone = (): boolean => PHONE_KINDS.some(sessionIs);
/** A board or a phone: it scores, and shares nothing of its own. */
export const m31BoardSession = (): boolean => DEVICE_KINDS.some(sessionIs);
export const isHostSession = (): boolean => client.session !== null && !client.session.kind;
export const isBoardDevice = (): boolean => m31BoardSession() || ownAssignment()?.mode === 'board';

/** Nothing is sent unless the session is the one that this installation's data belongs to. */
export function apiReady(): boolean {
  const { session, side, recoveryError } = client;
  const organization = activeOrg();
  if (!isInFront() || recoveryError || !session || !accessToken() || !organization) return false;
  const ownAccount = !side.boundAccountId || side.boundAccountId === session.account?.id;
  return ownAccount && (!side.boundOrganizationId || side.boundOrganizationId === organization.id);
}

/** Taken before a wait and asked after it: may the answer still be written? */
export type Guard = () => boolean;

/** For signing in, which goes on while the organisation is being settled. */
export function sessionGuard(): Guard {
  const { authEpoch, session } = client;
  return () => client.authEpoch === authEpoch && client.session === session;
}

/** For all work within an organisation. `also` is what else must still hold, such as being the newest pull. */
export function guard(also: Guard = () => true): Guard {
  const sameSession = sessionGuard();
  const { side, putBacks } = client;
  const organization = activeOrg()?.id;
  return () =>
    sameSession() &&
    client.side === side &&
    client.putBacks === putBacks &&
    activeOrg()?.id === organization &&
    apiReady() &&
    also();
}

/** Before that, nothing but scores is sent, and nothing is pulled. Only a host's session tells of the league's records. */
export const hasMet = (): boolean => !isHostSession() || Boolean(client.side.met && !client.side.unrecognised);
