/** What every device asks for every few seconds. While nothing changes, the answer is the same text. */
import type { LeagueCall } from '../http/call';
import { currentMatches, currentNights } from '../league/current';
import type { Db } from '../store/database';
import type { Assignment, DeviceSession, Night } from '../store/records';
import { assignmentView, boardView } from './boards';
import { deviceView, runningSessions } from './devices';
import { matchesInSight, matchViews } from './matches';

const phoneView = ({ deviceId, nightId, revokedAt, expiresAt }: DeviceSession) => ({
  deviceId,
  nightId,
  revoked: revokedAt !== null,
  expiresAt,
});

const policyView = ({ id, resultPolicy }: Night) => ({ nightId: id, policy: resultPolicy });

const deviceViews = (db: Db, ids: (string | null)[]) =>
  [...new Set(ids)].flatMap(id => (id ? [deviceView(db.devices.find({ id })!)] : []));

const boardsOfNight = (night: Night, assignments: Assignment[]) =>
  assignments
    .filter(({ deviceId, boardId }) => night.status === 'open' && boardId && !night.devicesTakenOff.includes(deviceId))
    .map(({ deviceId, boardId }) => ({ leagueNightId: night.id, deviceId, boardId }));

const NOTHING = {
  eventSession: null,
  pickupDevices: [],
  pickupSession: false,
  nightPhones: [],
  nightPolicies: [],
  nightSession: null,
  nightDevices: [],
  boards: [],
  assignments: [],
  devices: [],
  matches: [],
};

function wholeVenue({ db, organizationId, deviceId }: LeagueCall) {
  const nights = currentNights(db, organizationId);
  const matches = currentMatches(db, organizationId).filter(match => match.published);
  const assignments = db.assignments.all({ organizationId });
  // A phone that was removed matters only by a match that it still holds, and is listed with that.
  const phones = runningSessions(db, organizationId).filter(one => one.kind !== 'board' && !one.revokedAt);
  const deviceIds = [...assignments, ...phones].map(one => one.deviceId);
  return {
    ...NOTHING,
    pickupDevices: phones.filter(phone => phone.kind === 'pickup').map(phoneView),
    nightPhones: phones.filter(phone => phone.kind === 'night').map(phoneView),
    nightPolicies: nights.map(policyView),
    nightDevices: nights.flatMap(night => boardsOfNight(night, assignments)),
    boards: db.boards.select('organizationId = ? ORDER BY sortOrder, rowid', organizationId).map(boardView),
    assignments: assignments.map(assignmentView),
    devices: deviceViews(db, [...deviceIds, ...matches.map(match => match.ownerId), deviceId]),
    matches: matchViews(db, matches),
  };
}

function phonesPart(db: Db, session: DeviceSession) {
  const { kind, nightId, eventId, revokedAt, expiresAt } = session;
  const night = db.nights.find({ id: nightId ?? '' });
  const event = db.events.find({ id: eventId ?? '' });
  const matches = matchesInSight(db, session);
  // A deleted night has ended as a cancelled one has.
  const standing = { status: (night ?? event)?.status ?? 'cancelled', revoked: revokedAt !== null, expiresAt };
  return {
    ...NOTHING,
    eventSession: kind === 'event' ? { eventId, ...standing } : null,
    pickupSession: kind === 'pickup',
    nightPolicies: night ? [policyView(night)] : [],
    nightSession: kind === 'night' ? { nightId, ...standing } : null,
    devices: deviceViews(db, [session.deviceId, ...matches.map(match => match.ownerId)]),
    matches: matchViews(db, matches),
  };
}

export const venueState = (call: LeagueCall) =>
  call.session && call.session.kind !== 'board' ? phonesPart(call.db, call.session) : wholeVenue(call);
