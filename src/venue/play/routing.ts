/** A published match is scored by the device that owns it, whichever device shows it. */
import { openingSteps } from '../../competition/tournament-play/opening';
import type { MatchRecord, NightRecord } from '../../data/records';
import { startSteps } from '../../domain/match/start/start';
import { isBoardDevice, type VenueMatch, venuePlaces } from '../../domain/nights/shared-night';
import { refuse, telling } from '../actions';
import { client, sync } from '../client';
import { m22BoardLabel } from '../labels';
import { isFree, isOwn, m22DeviceAssignment, m22Remote, m22RemoteByLocal, vq55SharedNightBound } from '../record';
import { claimAndOpen, expectNoKeptScore, m22OpenRemote, m22OpenRemoteMatch } from './opening';

/** After the change that is under way: an attempt must be stored before its claim is used up. */
const openLater = ({ id }: VenueMatch): false => {
  // The microtask runs once the present synchronous code has ended. The false answer keeps the
  // caller from starting the match by itself.
  queueMicrotask(() => void m22OpenRemote(id));
  return false;
};

/**
 * Three cases are told apart in order: this device's own running match is opened again without a
 * dispatch, a match that is not free is refused, and a free one is dispatched to this device and
 * opened as a new claim.
 */
async function takeAsHost(shared: VenueMatch | null): Promise<boolean> {
  if (!shared) throw new Error('Sync this night before playing.');
  if (shared.status === 'in_progress' && isOwn(shared)) return m22OpenRemoteMatch(shared);
  if (!isFree(shared)) throw new Error('This match is already being played. Refresh the match list.');
  expectNoKeptScore(shared);
  // The revision sent along is the one in this device's snapshot. What the service answers, not
  // the older `shared`, is then opened.
  const sent = await client().dispatchMatch(shared.id, m22Remote().currentDeviceId!, shared.revision);
  return m22OpenRemoteMatch(sent, { newClaim: true });
}

/** The host sends a published match to itself, and opens it. */
export async function m22ChooseBoardForMatch(_night: NightRecord, match: MatchRecord): Promise<boolean> {
  // Lets a change that is under way come to its end first.
  await undefined;
  return telling(() => takeAsHost(m22RemoteByLocal(match.id)));
}

function isOnOwnBoard({ boardId }: VenueMatch): boolean {
  const assignment = m22DeviceAssignment();
  // The check for a board id matters because both sides can be null: without it, a board device
  // with no board would own every match that has none.
  return assignment?.mode === 'board' && Boolean(boardId) && assignment.boardId === boardId;
}

/**
 * The answer is false on each path, since a board never starts a shared match through the local
 * steps; it opens or claims it separately, or refuses.
 */
function takeAsBoard(shared: VenueMatch | null): false {
  if (!shared) {
    // Nothing waits for this sync. It may bring the match in for the next attempt, while this one
    // is refused.
    void sync()?.syncNow?.();
    return refuse('Sync this match before playing');
  }
  if (isOnOwnBoard(shared)) return openLater(shared);
  if (m22DeviceAssignment()?.mode === 'board' && isFree(shared)) {
    void telling(() => claimAndOpen(shared));
    return false;
  }
  return refuse(
    shared.boardId
      ? `${m22BoardLabel(shared.boardId)} is already playing this match`
      : 'Choose this match from the board’s match list',
  );
}

// True lets the ordinary local start go on; false means that the start has been taken over here or
// refused. Casual nights, proxy nights and devices without a sync client pass at once.
startSteps.venueRoute = (night, match) => {
  if (night.mode === 'casual' || night.vqVenueProxy || !sync()) return true;
  const shared = m22RemoteByLocal(match.id);
  // Any one trace is enough, so a match with a canonical id still counts as published when the
  // snapshot does not list it.
  const published = shared || match.venueCanonicalId || match.venueBoardId || match.vqVenueRemote;
  const keptHere = night.scoringLocation === 'device' && !night.vqRemoteOnly && !isBoardDevice();
  // An unpublished match starts locally if the night is scored on this device or takes no part in
  // shared play. A published one is routed whatever the night's settings say.
  if (!published && (keptHere || !vq55SharedNightBound(night))) return true;
  if (m22DeviceAssignment()?.mode !== 'host') return takeAsBoard(shared);
  void m22ChooseBoardForMatch(night, match);
  return false;
};

// A tournament match with no shared copy, or with a completed one, opens normally. Otherwise only
// the device assigned to its board may open it.
openingSteps.venueGate = ({ match }) => {
  const shared = sync() && m22RemoteByLocal(match.id);
  if (!shared || shared.status === 'completed') return true;
  if (!shared.boardId) return refuse('Assign this Tournament match to a board first');
  return isOnOwnBoard(shared) ? openLater(shared) : refuse(`${m22BoardLabel(shared.boardId)} owns this match`);
};

venuePlaces.boardLabelOf = match => {
  const boardId = m22RemoteByLocal(match.id)?.boardId || match.venueBoardId;
  return boardId ? m22BoardLabel(boardId) : '';
};

venuePlaces.tournamentHint = match => {
  // The value is false or null when no hint applies, that is for a started match, on a board
  // device or without a shared copy.
  const shared =
    match.status === 'not-started' && m22DeviceAssignment()?.mode !== 'board' && m22RemoteByLocal(match.id);
  if (!shared) return '';
  return shared.boardId ? `${m22BoardLabel(shared.boardId)} assigned` : 'Assign board above';
};
