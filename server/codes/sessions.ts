/** A device comes in by a code and a credential of its own making, which is its token from then on. */
import { accountView, scorersLeague } from '../accounts/accounts';
import { deviceFor, SESSION_KINDS } from '../accounts/callers';
import { hashOf, SECRET } from '../accounts/secrets';
import type { PublicCall } from '../http/call';
import { invalid } from '../http/fields';
import { refuse } from '../http/refusal';
import type { DeviceSession, Link, SessionKind } from '../store/records';
import { fromNow, hasExpired } from '../store/times';
import { deviceView, revokeSessions } from '../venue/devices';
import { Room } from './room';

type Scope = Partial<Pick<DeviceSession, 'boardId' | 'nightId' | 'matchId' | 'eventId'>>;

/** What a device comes in by: a link, or an account's own right to the night or event of this id. */
export interface Entrance extends Pick<Link, 'id' | 'organizationId' | 'accountId'> {
  /** Made by the service; else the device has sent its own. */
  credential?: string;
}

const room = new Room();

function openSession(
  call: PublicCall,
  kind: SessionKind,
  entrance: Entrance,
  letIn: (deviceId: string) => Scope,
): DeviceSession {
  const { db, body, installationId, address } = call;
  const { organizationId, accountId } = entrance;
  const credentialHash = hashOf(entrance.credential ?? body.matching('credential', SECRET));
  const first = db.deviceSessions.find({ credentialHash });
  if (first && !(first.linkId === entrance.id && first.accountId === accountId)) refuse('id_already_used');
  if (first && !hasExpired(first)) return first;
  const device = deviceFor(db, accountId, installationId ?? invalid('installation id'));
  const scope = letIn(device.id);
  const label = body.optionalText('deviceLabel', 80)?.trim();
  if (label) db.devices.update(device, { label, named: true });
  // A device has one session of a kind: the new one replaces it.
  revokeSessions(db, { organizationId, deviceId: device.id, kind });
  room.expect(db.deviceSessions.all({ organizationId, linkId: entrance.id, revokedAt: null }), address);
  const origin = { credentialHash, kind, organizationId, accountId, deviceId: device.id, linkId: entrance.id };
  if (first) db.deviceSessions.remove({ id: first.id });
  const session = db.deviceSessions.insert({ ...origin, ...scope, expiresAt: fromNow(SESSION_KINDS[kind].lasts) });
  return room.note(session, address);
}

/**
 * `letIn` refuses the device or says what its session is for. A repeat is known by its credential, and gets the first
 * session, whatever has become of the code since. Once that has expired, the code must still be good.
 */
export function join(call: PublicCall, kind: SessionKind, entrance: Entrance, letIn: (deviceId: string) => Scope) {
  const { db } = call;
  const session = openSession(call, kind, entrance, letIn);
  return {
    account: accountView(db.accounts.find({ id: session.accountId })!),
    organization: scorersLeague(db, session.organizationId),
    device: deviceView(db.devices.find({ id: session.deviceId })!),
    expiresAt: session.expiresAt,
  };
}
