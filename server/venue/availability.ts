/** Whether a match may go to a device now. */
import { MOST_BOARDS, type SchedulingRow, VqNightScheduling } from '../../src/domain/nights/scheduling';
import { SESSION_KINDS } from '../accounts/callers';
import { refuse } from '../http/refusal';
import { configurationOf, nightScheduling } from '../league/configuration';
import type { Db } from '../store/database';
import type { DeviceSession, Match } from '../store/records';
import { isDrawn } from '../tournaments/draw';
import { heldMatches, hostedEventOf, isOver, matchesOfSameEvent } from './matches';

/** Where a match is to be scored. A host's device and a phone have no board; a board may still lack its device. */
export interface Destination {
  ownerId: string | null;
  boardId: string | null;
}

/**
 * A device without an assignment gets a null board and is then matched by its ownerId alone.
 */
export const destinationOf = (db: Db, organizationId: string, deviceId: string): Destination => ({
  ownerId: deviceId,
  boardId: db.assignments.find({ organizationId, deviceId })?.boardId ?? null,
});

/**
 * Either half is enough. The null checks matter: without them a phone, whose boardId is null,
 * would stand at every match that has no board.
 */
export const standsAt = (match: Match, { ownerId, boardId }: Destination): boolean =>
  (ownerId !== null && match.ownerId === ownerId) || (boardId !== null && match.boardId === boardId);

export const isBusy = (db: Db, organizationId: string, destination: Destination): boolean =>
  heldMatches(db, organizationId).some(match => standsAt(match, destination));

/**
 * One of the two suffices, so a match set down for a board counts even while no device owns it.
 */
export const isReserved = ({ ownerId, boardId }: Match): boolean => Boolean(ownerId || boardId);

export function expectNotRevoked(session: DeviceSession | null): void {
  if (session?.revokedAt) refuse(SESSION_KINDS[session.kind].ended);
}

export function expectReady({ status }: Match): void {
  // Every status other than ready and cancelled is reported as already started, finished matches
  // included.
  if (status !== 'ready') refuse(status === 'cancelled' ? 'match_not_ready' : 'match_already_started');
}

/**
 * A match without a night or a hosted event skips that part. The order picks the answer: a
 * cancelled event whose draw is incomplete says event_closed, not stage_locked.
 */
export function expectEventOpen(db: Db, match: Match): void {
  const night = db.nights.find({ id: match.nightId ?? '' });
  if (night && night.status !== 'open') refuse('night_closed');
  if (night?.paused) refuse('night_paused');
  const event = hostedEventOf(db, match);
  if (event && event.status !== 'open') refuse('event_closed');
  if (event && !isDrawn(event)) refuse('stage_locked');
}

/**
 * A match without a stage number counts as stage 1, as it does in the comparison in reasonToWait.
 */
const schedulingRow = (match: Match): SchedulingRow => ({
  id: match.id,
  stage: match.stageNumber ?? 1,
  players: match.participantIds,
  status: match.status,
  owner: match.ownerId,
  board: match.boardId,
});

/** Why the match may not begin yet, by the rules of its event. */
function reasonToWait(db: Db, match: Match, otherBoards = {}) {
  // Comes before any scheduling rule, so a match still waiting for its finalists is locked even
  // where stages may overlap.
  if (match.matchConfig?.awaitsFinalists) return 'stage_locked';
  const ofEvent = matchesOfSameEvent(db, match);
  const overlap = nightScheduling(configurationOf(db, match.nightId));
  if (overlap) {
    // otherBoards is spread after overlap so that its boardCount wins. isStageLocked uses this,
    // with an emptied player list, to leave only the stage as a reason to wait.
    const question = { ...overlap, ...otherBoards, matches: ofEvent.map(schedulingRow), match: schedulingRow(match) };
    const verdict = VqNightScheduling.evaluate(question);
    return verdict.ok ? null : verdict.reason;
  }
  // Reached only where no overlap is configured, and then stages run strictly in turn. An
  // unfinished match of stage 1 holds back stage 2, while two matches of stage 2 do not hold back
  // each other.
  const isEarlier = (other: Match) => !isOver(other) && (other.stageNumber ?? 1) < (match.stageNumber ?? 1);
  return ofEvent.some(isEarlier) ? 'stage_locked' : null;
}

function expectItsTurn(db: Db, match: Match): void {
  const reason = reasonToWait(db, match);
  if (reason) refuse(reason);
}

/** Whoever is playing, and wherever. */
export const isStageLocked = (db: Db, match: Match): boolean =>
  reasonToWait(db, { ...match, participantIds: [] }, { boardCount: MOST_BOARDS }) === 'stage_locked';

/**
 * The checks run from the widest to the narrowest, and the first that fails gives the answer:
 * night and event, destination, turn, players.
 */
export function expectAvailable(db: Db, match: Match, destination: Destination): void {
  expectEventOpen(db, match);
  const takenOff = db.nights.find({ id: match.nightId ?? '' })?.devicesTakenOff;
  // Applies only to a destination with a board. A host's device or a phone is not stopped by this
  // list.
  if (destination.boardId && takenOff?.includes(destination.ownerId ?? '')) refuse('tablet_not_registered_for_night');
  // The match itself is left out, or one already standing at this destination would block itself.
  const others = heldMatches(db, match.organizationId).filter(other => other.id !== match.id);
  if (others.some(other => standsAt(other, destination))) refuse('destination_busy');
  expectItsTurn(db, match);
  // One shared player is enough, on whatever board or in whatever event the other match is held.
  if (others.some(other => other.participantIds.some(id => match.participantIds.includes(id)))) refuse('players_busy');
}
