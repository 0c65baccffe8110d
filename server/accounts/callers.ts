/** Who is calling, and whether they may. */
import { nowISO } from '../../src/core/clock';
import type { Call, Caller, PublicCall } from '../http/call';
import { type RefusalCode, refuse } from '../http/refusal';
import type { Db } from '../store/database';
import type { Device, DeviceSession, SessionKind } from '../store/records';
import { DAY, hasExpired } from '../store/times';
import { hashOf } from './secrets';
import { signOut, tokenOf } from './tokens';

/** A night may be played on weeks later, and a late score arrive after its end. */
const PHONE_LASTS = 30 * DAY;

export const SESSION_KINDS: Record<SessionKind, { lasts: number; outOfScope: RefusalCode; ended: RefusalCode }> = {
  board: { lasts: 90 * DAY, outOfScope: 'board_scope_only', ended: 'board_registration_expired' },
  night: { lasts: PHONE_LASTS, outOfScope: 'night_scope_only', ended: 'night_session_ended' },
  pickup: { lasts: PHONE_LASTS, outOfScope: 'match_scope_only', ended: 'pickup_session_ended' },
  event: { lasts: PHONE_LASTS, outOfScope: 'night_scope_only', ended: 'event_session_ended' },
};

/** `member` is any account of the league; `disconnected` is a board whose pairing has been ended. */
export type Role = 'account' | 'member' | SessionKind | 'disconnected';

export const outOfScope = (session: DeviceSession): never => refuse(SESSION_KINDS[session.kind].outOfScope);

export const deviceFor = (db: Db, accountId: string, installationId: string): Device =>
  db.devices.find({ accountId, installationId }) ?? db.devices.insert({ accountId, installationId });

function deviceCaller(db: Db, kind: SessionKind, credential: string): Caller {
  const session = db.deviceSessions.find({ kind, credentialHash: hashOf(credential) }) ?? refuse('unauthorized');
  if (hasExpired(session)) refuse(SESSION_KINDS[kind].ended, { status: 401 });
  return { account: db.accounts.find({ id: session.accountId })!, session, deviceId: session.deviceId };
}

/** An account's installation becomes a device with its first write. */
export function identify(
  { db, bearer, installationId }: Pick<PublicCall, 'db' | 'bearer' | 'installationId'>,
  writes: boolean,
): Caller {
  const [, kind, credential] = /^vq(board|night|pickup|event)_(.+)$/.exec(bearer) ?? [];
  if (credential) return deviceCaller(db, kind as SessionKind, credential);
  const token = tokenOf(db, 'access', bearer);
  if (token?.state !== 'good' || hasExpired(token)) refuse('unauthorized');
  const { accountId } = token;
  const device =
    writes && installationId
      ? deviceFor(db, accountId, installationId)
      : db.devices.find({ accountId, installationId: installationId ?? '' });
  return { account: db.accounts.find({ id: accountId })!, session: null, deviceId: device?.id ?? null };
}

/** A phone that its player takes out of a night may come in again as it came. A board leaves by another route. */
export function endSession(call: PublicCall) {
  const session = /^vq/.test(call.bearer) && identify(call, false).session;
  if (!session) return signOut(call);
  if (session.kind === 'board') outOfScope(session);
  call.db.deviceSessions.update(session, { expiresAt: nowISO() });
  return {};
}

/** A board or a phone is held to the league of its session; an account must be its host, unless members may call. */
export function admit(db: Db, { account, session }: Caller, roles: readonly Role[], organizationId?: string): void {
  if (organizationId !== undefined) {
    const needed = {
      accountId: account.id,
      organizationId,
      ...(!roles.includes('member') && { role: 'host' as const }),
    };
    const belongs = session ? session.organizationId === organizationId : db.memberships.find(needed);
    if (!belongs) refuse('organization_access_denied');
  }
  if (!session) {
    if (!roles.includes('account')) refuse('organization_access_denied');
  } else if (session.kind === 'board' && session.revokedAt) {
    if (!roles.includes('disconnected')) refuse('board_registration_expired');
  } else if (!roles.includes(session.kind)) outOfScope(session);
}

export const callingDevice = ({ deviceId }: Call): string =>
  deviceId ?? refuse('invalid_request', { message: 'The request names no installation.' });
