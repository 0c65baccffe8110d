/** The host puts the ready matches of a tournament's stage on the boards that are free. */
import { clone } from '../../core/json';
import { state } from '../../data/document';
import { deviceOnline } from '../../device/connectivity';
import type { VenueMatch } from '../../domain/nights/shared-night';
import type { Board } from '../backend/answers';
import { apiReady, guard } from '../backend/session';
import { client } from '../memory';
import { captureState } from '../queue/capture';
import { drainQueue } from '../queue/drain';
import { pendingDependencies, queueRows } from '../queue/rows';
import { runtime } from '../runtime';
import { ownAssignment, venueRemote } from '../side';
import { assignMatchBoard } from './claims';
import { currentEventKey, publishablesOf } from './publish';
import { isSettled, pullVenueState, revisionOf, sharedMatch } from './state';

/**
 * Brings the venue copy up to date and then assigns waiting matches to boards one after another.
 * autoAssignCurrentStage captures local changes, drains the queue and pulls the venue state before
 * candidatesOf picks the matches, since the choice rests on that copy. The account and event are
 * checked again after the drain and the pull and before each candidate, because any wait may have
 * let them change.
 */
const MOST_PASSES = 3;

const isWaiting = (match: VenueMatch | undefined): match is VenueMatch => match?.status === 'ready' && !match.boardId;
/**
 * A settled match may still name its board, so it is left out here and holds up neither the board
 * nor its players.
 */
const onBoards = () => venueRemote().matches.filter(match => match.boardId && !isSettled(match));

const hasBusyPlayer = ({ participantIds = [] }: VenueMatch) =>
  onBoards().some(other => other.participantIds?.some(id => participantIds.includes(id)));

/**
 * A board is free if it is active, has a device assigned to it in board mode, and holds no
 * unsettled match. The runtime may narrow the list for the event; it works on a clone, so it
 * cannot alter the stored venue copy.
 */
function freeBoard(): Board | undefined {
  const venue = venueRemote();
  return (runtime().eventBoards?.(clone(venue)) ?? venue.boards).find(
    ({ id, status }) =>
      status === 'active' &&
      venue.assignments.some(({ mode, boardId }) => mode === 'board' && boardId === id) &&
      !onBoards().some(match => match.boardId === id),
  );
}

function candidatesOf(eventKey: string): VenueMatch[] {
  const offered = publishablesOf(eventKey).map(offer => offer.localMatchId);
  const published = venueRemote().matches.filter(
    match => match.eventKey === eventKey && offered.includes(match.matchConfig?.localMatchId ?? ''),
  );
  const candidates = published.filter(isWaiting);
  const { lastError } = client.side;
  const unpublished = offered.some(id => !published.some(match => match.matchConfig?.localMatchId === id));
  // An earlier error stops the run only if nothing can be assigned and an offered match is
  // unpublished. With offers A and B, where only A is published and is ready, the run goes on with
  // A.
  if (!candidates.length && unpublished && lastError) {
    throw new Error(lastError.message || 'Current-stage publication needs attention.');
  }
  return candidates;
}

/**
 * Finds rows still marked as blocked although what they waited for is no longer pending. Another
 * drain can take these up.
 */
const rowWasFreed = () =>
  queueRows().some(
    row => row.state === 'PENDING' && row.blockedDependencies?.length && !pendingDependencies(row).length,
  );

export async function autoAssignCurrentStage() {
  const eventKey = currentEventKey();
  if (!apiReady() || !deviceOnline()) throw new Error('Connect and sign in before assigning boards.');
  if (!eventKey) throw new Error('Open the event you want to assign.');
  if (eventKey.startsWith('league:')) throw new Error('Choose a match, select its device, and confirm before sending.');
  if (client.running) throw new Error('Sync is in progress. Wait for it to finish, then assign the current stage.');
  const current = guard(() => currentEventKey() === eventKey);

  captureState(state);
  // A drain can free rows that waited for others, so it is repeated while that happens, three
  // times at most.
  for (let passes = 0; passes < MOST_PASSES; passes += 1) {
    await drainQueue();
    if (!current()) throw new Error('The account or selected event changed. Reopen the night before assigning.');
    if (!rowWasFreed()) break;
  }
  await pullVenueState();
  if (!current()) throw new Error('The account or selected event changed.');
  if (ownAssignment()?.mode !== 'host') throw new Error('Set this device to Host / manage boards before Auto Assign.');

  const candidates = candidatesOf(eventKey);
  let assigned = 0;
  for (const candidate of candidates) {
    if (!current()) throw new Error('The account or selected event changed. Existing assignments are retained.');
    // A busy player rules out this candidate alone, so the loop goes on. A missing free board
    // holds for the rest too, so it ends the loop.
    if (hasBusyPlayer(candidate)) continue;
    const board = freeBoard();
    if (!board) break;
    // The candidate was read before the earlier assignments were awaited. Its current record
    // decides whether it still waits, and supplies the revision that is sent.
    const match = sharedMatch(candidate.id);
    if (!isWaiting(match)) continue;
    await assignMatchBoard(match.id, board.id, revisionOf(match));
    assigned += 1;
  }
  // Skipped candidates count as waiting: with five candidates and two assigned, waiting is 3.
  return { ...clone(venueRemote()), assignmentSummary: { assigned, waiting: candidates.length - assigned } };
}
