/** A player's sign-in as it is stored, for every page of the origin to find. */
import { clock } from '../core/clock';
import { isRecord, type JsonRecord } from '../core/json';
import { store } from '../core/storage';
import { type AuthReply, failure } from './transport';

export const SESSION_KEY = 'vq.player-account.session.v1';

export interface WebsiteSessionRecord {
  token: string;
  refresh: string;
  /** Of the access token, in milliseconds. */
  expires: number;
  email: string;
  userId: string;
}

/** What does not count as a record is ignored, and left where it is. */
export function storedSession(): WebsiteSessionRecord | null {
  try {
    const record = JSON.parse(store.getItem(SESSION_KEY) ?? '');
    const counts = typeof record.token === 'string' && typeof record.refresh === 'string';
    return counts && Number.isFinite(record.expires) ? record : null;
  } catch {
    return null;
  }
}

function claimsOf(token: string): JsonRecord {
  try {
    const claims: unknown = JSON.parse(atob(token.split('.')[1]!.replaceAll('-', '+').replaceAll('_', '/')));
    return isRecord(claims) ? claims : {};
  } catch {
    return {};
  }
}

export const userIdOf = ({ userId, token }: Pick<WebsiteSessionRecord, 'userId' | 'token'>): string =>
  userId || String(claimsOf(token).sub ?? '');

/** The same for every renewal of one sign-in. */
export const identityOf = (record: WebsiteSessionRecord | null): string =>
  record ? `${userIdOf(record) || record.email}/${claimsOf(record.token).session_id ?? ''}` : '';

export function recordOf(reply: AuthReply | null, held: WebsiteSessionRecord | null): WebsiteSessionRecord {
  const { access_token: token, refresh_token: refresh, expires_in, user } = reply ?? {};
  if (!token || !refresh) throw failure('Sign-in response was incomplete.', 'invalid_response');
  return {
    token,
    refresh,
    expires: clock.now() + (expires_in ?? 3600) * 1000,
    email: user?.email || held?.email || '',
    userId: userIdOf({ token, userId: user?.id || held?.userId || '' }),
  };
}
