/** What every device asks for every few seconds. While nothing changes, the answer is the same text. */
import type { LeagueCall } from '../http/call';
import { Packed, Part, upTo } from '../http/packed';
import { currentMatches, currentNights, currentTournaments, matchesOwedBy } from '../league/current';
import type { Db } from '../store/database';
import type { Assignment, DeviceSession, Match, Night } from '../store/records';
import { listedEvent } from '../tournaments/view';
import { assignmentView, boardView } from './boards';
import { deviceView, runningSessions } from './devices';
import { matchesInSight, matchViews, viewsOfOneEvent } from './matches';

/**
 * The time of revocation is reduced to yes or no.
 */
const phoneView = ({ deviceId, nightId, revokedAt, expiresAt }: DeviceSession) => ({
  deviceId,
  nightId,
  revoked: revokedAt !== null,
  expiresAt,
});

const policyView = ({ id, resultPolicy }: Night) => ({ nightId: id, policy: resultPolicy });

/**
 * Nulls are dropped and repeats collapse at their first place, so ['a', null, 'a'] gives one view.
 * Every id left must belong to a stored device.
 */
const deviceViews = (db: Db, ids: (string | null)[]) =>
  [...new Set(ids)].flatMap(id => (id ? [deviceView(db.devices.find({ id })!)] : []));

/**
 * A night that is not open lists no boards, and a device taken off the night is skipped even
 * though its assignment stands.
 */
const boardsOfNight = (night: Night, assignments: Assignment[]) =>
  assignments
    .filter(({ deviceId, boardId }) => night.status === 'open' && boardId && !night.devicesTakenOff.includes(deviceId))
    .map(({ deviceId, boardId }) => ({ leagueNightId: night.id, deviceId, boardId }));

/**
 * Spread first into each answer, this gives all of them the same fields. A field that is then
 * overwritten keeps its position, so the order in the text stays the same too.
 */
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
  tournaments: [],
};

/** Matches are nearly all of the answer, and its end. */
const matchesPart = (db: Db, matches: Match[], viewsOf = matchViews) => ({
  matches: new Part(`${JSON.stringify(viewsOf(db, matches))}}`),
  ownerIds: matches.map(match => match.ownerId),
  playerIds: [...new Set(matches.flatMap(match => match.participantIds))],
});

const namesOf = (db: Db, ids: string[]) => ids.map(id => db.players.textOf(id, 'displayName'));

function wholeVenue(db: Db, organizationId: string, deviceId: string | null): Packed {
  // Kept under a key of its own, apart from the venue's answers, so that those made for different
  // devices can share one text of the matches.
  const { matches, ownerIds, playerIds } = db.kept(organizationId, 'matches', () =>
    matchesPart(
      db,
      currentMatches(db, organizationId).filter(match => match.published),
    ),
  );
  const nights = currentNights(db, organizationId);
  const assignments = db.assignments.all({ organizationId });
  // True when none of the current nights is this one and open. A night missing from the list
  // therefore counts as over, and with no nights at all every night session does.
  const isOver = ({ nightId }: DeviceSession) => nights.every(({ id, status }) => id !== nightId || status !== 'open');
  // A phone that was removed, or whose night is over, matters only by a match that it holds, and is listed with that.
  const phones = runningSessions(db, organizationId).filter(
    one => one.kind !== 'board' && !one.revokedAt && !(one.kind === 'night' && isOver(one)),
  );
  // Board sessions were filtered out above, as tablets come in through their assignments. Owners
  // of matches and the asking device are added below, and deviceViews removes the overlap.
  const deviceIds = [...assignments, ...phones].map(one => one.deviceId);
  const venue = {
    ...NOTHING,
    pickupDevices: phones.filter(phone => phone.kind === 'pickup').map(phoneView),
    nightPhones: phones.filter(phone => phone.kind === 'night').map(phoneView),
    nightPolicies: nights.map(policyView),
    nightDevices: nights.flatMap(night => boardsOfNight(night, assignments)),
    playerNames: namesOf(db, playerIds),
    boards: db.boards.select('organizationId = ? ORDER BY sortOrder, rowid', organizationId).map(boardView),
    assignments: assignments.map(assignmentView),
    devices: deviceViews(db, [...deviceIds, ...ownerIds, deviceId]),
    tournaments: currentTournaments(db, organizationId).map(event => listedEvent(db, event)),
  };
  // The text of the matches already ends with the brace that closes the whole answer, so no field
  // can follow it.
  return new Packed(upTo(venue, 'matches'), matches);
}

/** The matches that the phone sees, the devices that score them, and by their names who plays. */
function sightOf(db: Db, session: DeviceSession) {
  const { kind, organizationId, deviceId, nightId, eventId, revokedAt } = session;
  // The key must name all that the result depends on. Phones of one night see the same matches and
  // share an entry; a pickup phone, or a revoked one, has a list of its own and so its device id
  // in the key.
  const [seen, sight] = revokedAt
    ? [matchesOwedBy, `owed by ${deviceId}`]
    : [matchesInSight, `${kind} ${kind === 'pickup' ? deviceId : (nightId ?? eventId)}`];
  // A function, because scorers and names need the matches only when they are built anew. It goes
  // through the kept entry each time, so the views need not be made again for each use.
  const part = () => db.kept(organizationId, sight, () => matchesPart(db, seen(db, session), viewsOfOneEvent));
  const scorers = db.kept(organizationId, `scorers of ${sight}`, () => deviceViews(db, part().ownerIds));
  const playerNames = db.kept(organizationId, `names in ${sight}`, () => namesOf(db, part().playerIds));
  return { matches: part().matches, scorers, playerNames };
}

function phonesPart(db: Db, session: DeviceSession): Packed {
  const { kind, deviceId, nightId, eventId, revokedAt, expiresAt } = session;
  const night = db.nights.find({ id: nightId ?? '' });
  const event = db.events.find({ id: eventId ?? '' });
  const { matches, scorers, playerNames } = sightOf(db, session);
  // A deleted night has ended as a cancelled one has.
  const standing = { status: (night ?? event)?.status ?? 'cancelled', revoked: revokedAt !== null, expiresAt };
  // The phone's own device comes first and is taken out of the scorers, so it is listed once. That
  // is done here and not in sightOf, whose list of scorers may be shared with other phones.
  const part = {
    ...NOTHING,
    eventSession: kind === 'event' ? { eventId, ...standing } : null,
    pickupSession: kind === 'pickup',
    nightPolicies: night ? [policyView(night)] : [],
    nightSession: kind === 'night' ? { nightId, ...standing } : null,
    playerNames,
    devices: [...deviceViews(db, [deviceId]), ...scorers.filter(({ id }) => id !== deviceId)],
  };
  return new Packed(upTo(part, 'matches'), matches);
}

export function venueState({ db, organizationId, deviceId, session }: LeagueCall): Packed {
  // Phones get their own narrow view. Board tablets and callers without a session go on to the
  // whole venue.
  if (session && session.kind !== 'board') return phonesPart(db, session);
  // Whoever has a place in the venue is listed in any case, and gets what all others get.
  const alone = db.assignments.find({ organizationId, deviceId: deviceId ?? '' }) ? null : deviceId;
  // The device is part of the key because wholeVenue adds it to the listed devices. All assigned
  // devices share the entry 'venue null', while an unassigned device d1 has 'venue d1'.
  return db.kept(organizationId, `venue ${alone}`, () => wholeVenue(db, organizationId, alone));
}
