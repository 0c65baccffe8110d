/** The venue's boards, and which device stands at which. */
import { clock } from '../../src/core/clock';
import { outOfScope } from '../accounts/callers';
import { closeStandingCode } from '../codes/links';
import { type LeagueCall, lookUp } from '../http/call';
import type { Fields } from '../http/fields';
import { refuse } from '../http/refusal';
import { nightOf } from '../league/nights';
import type { Db } from '../store/database';
import type { Assignment, Board, Match } from '../store/records';
import { differs, expectRevision, isRepeat, revise } from '../store/revisions';
import { MINUTE } from '../store/times';
import { destinationOf, isBusy } from './availability';
import { deviceOf, revokeSessions, runningSessions } from './devices';
import { changeMatch, FREE, heldMatches } from './matches';

export const boardView = ({ id, label, status, sortOrder, revision }: Board) => ({
  id,
  label,
  status,
  sortOrder,
  revision,
});

export const assignmentView = ({ deviceId, mode, boardId, revision }: Assignment) => ({
  deviceId,
  mode,
  boardId,
  revision,
});

export function activeBoard(league: { db: Db; organizationId: string }, id: string): Board {
  const board = lookUp(league, league.db.boards, id, 'board_not_found');
  // An archived board gets the same answer as one that does not exist.
  return board.status === 'active' ? board : refuse('board_not_found');
}

const detailsIn = (body: Fields) => ({
  label: body.text('label', 80).trim(),
  status: body.oneOf('status', ['active', 'archived']),
  sortOrder: body.count('sortOrder'),
});

export function createBoard(call: LeagueCall) {
  const { db, body, organizationId } = call;
  const details = detailsIn(body);
  const { label } = details;
  // The label identifies a board within its organization. If it is already there, that board is
  // returned as it stands, and the status and sort order just sent are not applied.
  const known = db.boards.find({ organizationId, label });
  // It has another name by now.
  if (isRepeat(call, `board ${organizationId} ${label}`) && !known) refuse('stale_revision');
  return { board: boardView(known ?? db.boards.insert({ organizationId, ...details })) };
}

export function updateBoard(call: LeagueCall) {
  const { db, body, organizationId, params } = call;
  const board = lookUp(call, db.boards, params.board, 'board_not_found');
  const details = detailsIn(body);
  // Details that match what is stored skip every check, so sending an edit again succeeds even
  // with an outdated revision.
  if (differs(board, details)) {
    expectRevision(call, board);
    const { label, status } = details;
    // Compared only when the label changes, or the board would collide with itself. Archived
    // boards keep their labels occupied too.
    if (label !== board.label && db.boards.find({ organizationId, label })) refuse('board_label_taken');
    // With ownerId null only the board half of standsAt can match, whichever device holds the
    // match.
    const isInUse = isBusy(db, organizationId, { ownerId: null, boardId: board.id });
    if (status === 'archived' && isInUse) refuse('board_has_live_match');
    revise(db.boards, board, details);
  }
  return { board: boardView(board) };
}

/** Puts a device at a board, or makes it a host's, which has none. */
export function assign(db: Db, organizationId: string, deviceId: string, boardId: string | null): Assignment {
  const place = { mode: boardId ? 'board' : 'host', boardId } as const;
  const held = db.assignments.find({ organizationId, deviceId });
  // Must come before the next check, which would otherwise find this device's own assignment and
  // call the board taken.
  if (held && !differs(held, place)) return held;
  if (boardId && db.assignments.find({ boardId })) refuse('board_already_registered');
  // Where the device stood until now, read before anything is written. A device that still holds a
  // match there may not change its board, but one without an assignment that becomes a host's goes
  // from null to null and is not asked.
  const before = destinationOf(db, organizationId, deviceId);
  if (before.boardId !== boardId && isBusy(db, organizationId, before))
    refuse('active_match_blocks_device_reassignment');
  return held ? revise(db.assignments, held, place) : db.assignments.insert({ organizationId, deviceId, ...place });
}

/**
 * assignDevice and disconnectDevice share this key, so both count as steps concerning the same
 * place.
 */
const placeOf = ({ organizationId }: LeagueCall, deviceId: string) => `${organizationId} place of ${deviceId}`;

export function assignDevice(call: LeagueCall) {
  const { db, body, organizationId } = call;
  const deviceId = deviceOf(call).id;
  const boardId = body.oneOf('mode', ['host', 'board']) === 'board' ? activeBoard(call, body.uuid('boardId')).id : null;
  const held = db.assignments.find({ organizationId, deviceId });
  // The repeat is answered from the present assignment. If that has been removed since, the
  // request goes through the checks below.
  if (isRepeat(call, placeOf(call, deviceId)) && held) return { assignment: assignmentView(held) };
  // For a device without an assignment the left side is undefined, which differs from null as
  // well. A first assignment therefore passes through expectRevision in either mode.
  if (held?.boardId !== boardId) expectRevision(call, held);
  // A paired tablet may move to another board; it never becomes a host's, and a phone never a board's.
  for (const session of runningSessions(db, organizationId)) {
    // Only running sessions of the device being moved matter. The caller's own device is left out,
    // so a host can place the device in hand.
    if (session.deviceId !== deviceId || session.revokedAt || deviceId === call.deviceId) continue;
    if (session.kind !== 'board') refuse('tablet_not_paired');
    // The refusal is evaluated before update is called, so a paired tablet sent to host mode keeps
    // its session unchanged.
    db.deviceSessions.update(session, { boardId: boardId ?? refuse('host_account_required') });
  }
  return { assignment: assignmentView(assign(db, organizationId, deviceId, boardId)) };
}

export function disconnectDevice(call: LeagueCall) {
  const { db, organizationId, session, params } = call;
  // A caller with a session may disconnect only its own device. One without a session may name
  // another.
  if (session && session.deviceId !== params.device) outOfScope(session);
  const deviceId = deviceOf(call).id;
  const held = db.assignments.find({ organizationId, deviceId });
  // An ended pairing may only hear again that it has ended: its device may have been paired anew.
  if (held && !session?.revokedAt && !isRepeat(call, placeOf(call, deviceId))) {
    expectRevision(call, held);
    // Covers both the matches that the device owns and those standing at its board.
    const isInUse = isBusy(db, organizationId, destinationOf(db, organizationId, deviceId));
    if (isInUse) refuse('resolve_board_matches_before_disconnect');
    db.assignments.remove({ id: held.id });
    // Limited to board sessions, so a phone session of the same device goes on.
    revokeSessions(db, { organizationId, deviceId, kind: 'board' });
  }
  return { disconnected: true };
}

/** Every board plays in every open night, unless the host takes it off. */
export function registerForNight(call: LeagueCall) {
  const { db, body, organizationId } = call;
  const night = nightOf(call);
  const deviceId = deviceOf(call).id;
  const wanted = body.flag('registered');
  const held = db.assignments.find({ organizationId, deviceId, mode: 'board' }) ?? refuse('tablet_not_paired');
  // A function, not a value, because it is asked twice: before the change to see whether there is
  // one, and at the end for the answer.
  const registered = () => !night.devicesTakenOff.includes(deviceId);
  if (!isRepeat(call, `${night.id} board ${deviceId}`) && wanted !== registered()) {
    // The revision checked belongs to the device's assignment and not to the night, hence the
    // separate field name.
    expectRevision(call, held, 'expectedAssignmentRevision');
    // Only a match of this very night counts. One that the device holds in another night does not
    // stand in the way.
    const plays = heldMatches(db, organizationId).some(
      match => match.nightId === night.id && match.ownerId === deviceId,
    );
    if (plays) refuse('active_match_blocks_device_reassignment');
    // The device is filtered out first, so it is never listed twice. From [a, b], registering b
    // leaves [a], and taking off c gives [a, b, c].
    const others = night.devicesTakenOff.filter(id => id !== deviceId);
    db.nights.update(night, { devicesTakenOff: wanted ? others : [...others, deviceId] });
  }
  return { leagueNightId: night.id, deviceId, boardId: held.boardId, registered: registered() };
}

/** Of phones that could not be removed, the attempt that each had to finish first. */
const toFinish = new Map<string, { attempt: string; until: number }>();

/** One that takes the next match as soon as the host has freed the last could never be removed: it loses that match. */
function expectFinished({ id, attemptRevision }: Match, deviceId: string): void {
  // The attempt revision is part of the key, so the same match begun anew counts as another
  // attempt.
  const attempt = `${id} ${attemptRevision}`;
  const told = toFinish.get(deviceId);
  // The first request notes the attempt and is refused. While that attempt runs, asking again is
  // refused too and renews the five minutes. If the phone is in a different attempt before the
  // time is up, this returns and the caller frees that match. After the five minutes it starts
  // over.
  if (told && told.until > clock.now() && told.attempt !== attempt) return;
  toFinish.set(deviceId, { attempt, until: clock.now() + 5 * MINUTE });
  refuse('finish_match_before_disconnect');
}

/** It knows the night's code, so that ends too. A repeat finds the phone gone, and leaves the new code alone. */
export function disconnectPhone(call: LeagueCall) {
  const { db, organizationId } = call;
  const nightId = nightOf(call).id;
  const deviceId = deviceOf(call).id;
  if (isRepeat(call, `${nightId} phone ${deviceId}`)) return { disconnected: true };
  // Only matches without a board, so one that this device scores at a board is not touched.
  for (const match of db.matches.all({ nightId, ownerId: deviceId, boardId: null })) {
    if (match.status === 'in_progress') expectFinished(match, deviceId);
    // A ready match is freed at once, a running one only if expectFinished let it pass. Matches in
    // other states keep their owner.
    if (match.status === 'in_progress' || match.status === 'ready') changeMatch(db, match, FREE);
  }
  // Reached only when no match held the removal up, so a phone that comes back later gets the full
  // warning again.
  toFinish.delete(deviceId);
  // Without a running session in this night there is nothing to end, and the night's code stays
  // valid for the other phones.
  if (db.deviceSessions.find({ organizationId, nightId, deviceId, revokedAt: null })) {
    closeStandingCode(call, 'night', nightId);
    revokeSessions(db, { organizationId, nightId, deviceId });
  }
  return { disconnected: true };
}
