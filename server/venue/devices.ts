/** The devices of a league: hosts' own, boards' tablets and players' phones. */
import { nowISO } from '../../src/core/clock';
import { isHost } from '../accounts/accounts';
import { callingDevice, SESSION_KINDS } from '../accounts/callers';
import type { Call, LeagueCall } from '../http/call';
import { refuse } from '../http/refusal';
import type { Db } from '../store/database';
import type { Device, DeviceSession } from '../store/records';
import { fromNow } from '../store/times';

/** A device registers every 90 seconds; it may miss once. */
const ONLINE_WITHIN = 210_000;

export const isOnline = (device: Device | undefined): boolean => (device?.lastSeenAt ?? '') >= fromNow(-ONLINE_WITHIN);

export const deviceView = ({ id, label, lastSeenAt }: Device) => ({ id, deviceLabel: label, lastSeenAt });

/**
 * A tablet leaves its board before a host signs in there, but may be back at it by an older copy of the data. What it has
 * sent before it was paired comes late, and changes nothing.
 */
function leaveOldBoards({ db, order }: Call, deviceId: string): void {
  for (const { organizationId, expiresAt } of db.deviceSessions.all({ deviceId, kind: 'board', revokedAt: null })) {
    if (order < Date.parse(expiresAt) - SESSION_KINDS.board.lasts) continue;
    const place = db.assignments.find({ organizationId, deviceId });
    // A board that it was given after the pairing had run out is none of that.
    if (place && place.updatedAt < expiresAt) db.assignments.remove({ id: place.id });
    revokeSessions(db, { organizationId, deviceId, kind: 'board' });
  }
}

/** Also the heartbeat. */
export function registerDevice(call: Call) {
  const device = call.db.devices.find({ id: callingDevice(call) })!;
  if (!call.session) leaveOldBoards(call, device.id);
  const offered = call.body.optionalText('deviceLabel', 80);
  const label = device.named ? device.label : (offered ?? device.label);
  return { device: deviceView(call.db.devices.update(device, { label, lastSeenAt: nowISO() })) };
}

/** Those that have not expired; some may have been revoked. */
export const runningSessions = (db: Db, organizationId: string): DeviceSession[] =>
  db.deviceSessions.select('organizationId = ? AND expiresAt > ? ORDER BY rowid', organizationId, nowISO());

export function revokeSessions(db: Db, where: Partial<DeviceSession> & { organizationId: string }): void {
  for (const session of db.deviceSessions.all({ ...where, revokedAt: null })) {
    db.deviceSessions.update(session, { revokedAt: nowISO() });
  }
}

/** A host of two leagues has one list of devices, but what joined one league is unknown to the other. */
export function deviceOf(call: LeagueCall, id = call.params.device): Device {
  const { db, organizationId } = call;
  const device = db.devices.find({ id }) ?? refuse('device_not_found');
  const here = { organizationId, deviceId: device.id };
  const isHostsOwn = !db.deviceSessions.find({ deviceId: device.id }) && isHost(db, device.accountId, organizationId);
  const belongs = id === call.deviceId || isHostsOwn || db.deviceSessions.find(here) || db.assignments.find(here);
  return belongs ? device : refuse('device_not_found');
}
