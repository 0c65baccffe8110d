/** Pairing a board's tablet, joining a night, and picking up a single match. */
import { callingDevice } from '../accounts/callers';
import { hashOf, SECRET } from '../accounts/secrets';
import type { LeagueCall, PublicCall } from '../http/call';
import { refuse } from '../http/refusal';
import { nightOf } from '../league/nights';
import type { Db } from '../store/database';
import type { Link, Match, Night } from '../store/records';
import { expectRevision } from '../store/revisions';
import { expectAvailable, expectEventOpen, expectNotRevoked, expectReady, isReserved } from '../venue/availability';
import { activeBoard, assign } from '../venue/boards';
import { changeMatch, matchAnswer, matchOf, opponentsIn } from '../venue/matches';
import { addLink, isOpen, linkOf, standingCode } from './links';
import { type Entrance, join } from './sessions';

export function pairBoard(call: PublicCall) {
  const { db, body } = call;
  const link = linkOf(call, 'board_pair');
  const { organizationId, accountId } = link;
  const board = activeBoard({ db, organizationId }, link.scopeKey);
  const answer = join(call, 'board', link, deviceId => {
    // Pairing sets `usedByDeviceId` and `closed` together, so this check has to come first.
    // Otherwise a second tablet would hear `registration_closed` and not that the code is used.
    if (link.usedByDeviceId) refuse('pairing_already_used');
    if (!isOpen(link)) refuse('registration_closed');
    // The device would refuse the answer, and the code would be spent.
    const fits = (name: string, id: string) => (body.optionalText(name) ?? id) === id;
    // A device that names no organization or account fits anywhere; one that names another is
    // refused before the board is assigned.
    if (!fits('boundOrganizationId', organizationId) || !fits('boundAccountId', accountId))
      refuse('device_bound_elsewhere');
    assign(db, organizationId, deviceId, board.id);
    db.links.update(link, { usedByDeviceId: deviceId, closed: true });
    return { boardId: board.id };
  });
  return { ...answer, boardId: board.id, boardLabel: board.label };
}

export function nightJoinCode(call: LeagueCall) {
  const night = nightOf(call);
  if (night.status !== 'open') refuse('night_closed');
  return standingCode(call, 'night', night.id, night.name);
}

/**
 * A night that no longer exists is answered like one that is not open.
 */
const nightOfLink = (db: Db, link: Link): Night => db.nights.find({ id: link.scopeKey }) ?? refuse('night_join_closed');

/** Only a link can be closed. */
type NightEntrance = Entrance & Partial<Pick<Link, 'closed'>>;

/**
 * The night comes before the link: once it is over, that is the reason given, whether or not its
 * code was closed as well. An entrance without `closed` depends on the night alone.
 */
function expectJoinable(entrance: Pick<NightEntrance, 'closed'>, night: Night): void {
  if (night.status !== 'open') refuse('night_join_closed');
  if (entrance.closed) refuse('registration_closed');
}

export function lookUpNight(call: PublicCall) {
  const link = linkOf(call, 'night');
  const night = nightOfLink(call.db, link);
  expectJoinable(link, night);
  const { name, leagueDate } = night;
  return { name, night: { nightId: night.id, name, leagueDate } };
}

export function letIntoNight(call: PublicCall, entrance: NightEntrance, night: Night) {
  const answer = join(call, 'night', entrance, () => {
    expectJoinable(entrance, night);
    return { nightId: night.id };
  });
  return { ...answer, nightId: night.id, nightName: night.name, matchId: null };
}

export function joinNight(call: PublicCall) {
  const link = linkOf(call, 'night');
  return letIntoNight(call, link, nightOfLink(call.db, link));
}

/** The host's device makes this code itself. */
export function offerMatch(call: LeagueCall) {
  const { db, body } = call;
  const match = matchOf(call);
  const code = body.matching('code', SECRET);
  // A repeated request with the same code for the same match gets the first expiry again, without
  // a second link and before the checks below, which the match may no longer pass. A code that
  // serves anything else is refused.
  const first = db.links.find({ codeHash: hashOf(code) });
  if (first)
    return first.kind === 'match' && first.scopeKey === match.id
      ? { expiresAt: first.expiresAt }
      : refuse('id_already_used');
  expectReady(match);
  if (isReserved(match)) refuse('free_match_before_qr');
  expectRevision(call, match);
  expectEventOpen(db, match);
  // The link remembers the revision the match has now. Any later change to it makes
  // `expectStillOnOffer` refuse the code.
  const purpose = { scopeType: 'match', scopeKey: match.id, label: match.gameType, matchRevision: match.revision };
  return { expiresAt: addLink(call, code, { kind: 'match', ...purpose }).expiresAt };
}

const matchOfLink = (db: Db, link: Link): Match => db.matches.find({ id: link.scopeKey }) ?? refuse('match_changed');

function expectStillOnOffer(link: Link, match: Match): void {
  // Use is checked before the revision, because `reserve` itself changes the match: a used code
  // should be reported as used, not as outdated.
  if (link.usedByDeviceId) refuse('match_code_used');
  if (!isOpen(link)) refuse('match_code_expired');
  if (match.revision !== link.matchRevision) refuse('match_changed');
}

/** The match waits, ready, for the phone's own claim. */
function reserve(db: Db, link: Link, match: Match, deviceId: string): void {
  // Both checks come before both writes, so a refused attempt leaves the match and the code as
  // they were, and the phone can try the code again later.
  expectStillOnOffer(link, match);
  const destination = { ownerId: deviceId, boardId: null };
  expectAvailable(db, match, destination);
  changeMatch(db, match, destination);
  // Marks the code as spent and also records by whom, which is how `lookUpMatch` and `pickUp`
  // recognise a repeat by the same phone.
  db.links.update(link, { usedByDeviceId: deviceId });
}

export function lookUpMatch(call: PublicCall) {
  const { db, installationId } = call;
  const link = linkOf(call, 'match');
  const match = matchOfLink(db, link);
  // A phone that lost the answer to its claim looks the code up again before it repeats the claim.
  const isOwn = db.devices.find({ id: link.usedByDeviceId ?? '', installationId: installationId ?? '' });
  // The owner skips these checks, since its own claim has made the code a used one. Both the
  // device that used the code and the caller's installation must match.
  if (!isOwn) expectStillOnOffer(link, match);
  return { match: { matchId: match.id, gameType: match.gameType, players: opponentsIn(db, match) } };
}

export function claimPickup(call: PublicCall) {
  const { db } = call;
  const link = linkOf(call, 'match');
  const match = matchOfLink(db, link);
  const scope = { nightId: match.nightId, matchId: match.id };
  const answer = join(call, 'pickup', link, deviceId => {
    reserve(db, link, match, deviceId);
    return scope;
  });
  return { ...answer, ...scope, nightName: db.nights.find({ id: match.nightId ?? '' })?.name ?? null };
}

/** A further match for a phone that has picked one up before. */
export function pickUp(call: LeagueCall) {
  const { db, organizationId, session } = call;
  const link = linkOf(call, 'match');
  // Answers as for an unknown code, so the phone does not learn that it belongs to another
  // organization.
  if (link.organizationId !== organizationId) refuse('registration_not_found');
  const match = matchOfLink(db, link);
  // A repeat must be caught before `reserve`, which would refuse the code as used. Nothing is
  // written for it.
  if (link.usedByDeviceId === call.deviceId) return matchAnswer(db, match, 'unchanged');
  expectNotRevoked(session);
  reserve(db, link, match, callingDevice(call));
  // Moves the session on to the new match and its night, after the reservation has succeeded.
  db.deviceSessions.update(session!, { nightId: match.nightId, matchId: match.id });
  return matchAnswer(db, match);
}
