/** A tablet at a board: how it is paired, how its connection stands, and how it leaves. */
import { path } from '../../core/paths';
import { store } from '../../core/storage';
import { APP_VERSION } from '../../core/version';
import { recoveryLabel } from '../../data/recovery/recovery';
import { deviceOnline } from '../../device/connectivity';
import { closePlay } from '../../domain/open-play';
import type { Enrolment } from '../backend/answers';
import { endsPairing, factsOf, failure, isTransportFailure, sessionChanged, UNCONFIRMED } from '../backend/failure';
import { publicCall, send } from '../backend/request';
import { ageOf } from '../backend/service-clock';
import {
  activeOrg,
  guard,
  isBoardDevice,
  isHostSession,
  sessionGuard,
  sessionIs,
  setDeviceRole,
} from '../backend/session';
import { forgetConnection } from '../backend/sign-in';
import { client, syncPlaces } from '../memory';
import { layOwnWorkAside, leaveVisitedLeague, takeUpOwnWork } from '../own-work';
import { claimAgain, forgetLostTime, reopenLostResults } from '../put-back';
import { retryRejectedOperations } from '../queue/drain';
import { dropRows, isScore, queueNeedsReview, unsentRows } from '../queue/rows';
import { maySend } from '../queue/send';
import type { SyncOperation } from '../records';
import { changeDocument, copiesIn, runtime } from '../runtime';
import { deviceId, emptyRemote, emptyVenue, ownAssignment, venueRemote } from '../side';
import { beginWork, enrol, isWholeEnrolment, newCredential, pendingEnrolment } from './enrolment';
import { refreshRecovery, requireOnline } from './recovery';
import { handOverVenue, isSettled } from './state';

/**
 * Pairs a tablet by code, reports its connection and disconnects it. m31Pair sends the code and
 * hands the answer to takeTheBoard once it has passed the checks; leaveBoard checks the queue,
 * asks the host and then clears what the connection left. Both depend on pairingIsOver and isLost,
 * which read the session and the last error, so rows have to be judged before either is replaced.
 */
const PENDING_PAIR_KEY = 'vq.m31.pending-pair';

/**
 * Without an argument the last stored error is judged; disconnect passes in the one it has just
 * caught.
 */
const pairingIsOver = (error: unknown = client.side.lastError) => sessionIs('registered_board') && endsPairing(error);

/** Once the pairing is over, what the service has refused reaches nobody any more. */
const isLost = ({ type, error }: SyncOperation) =>
  pairingIsOver() && (type === 'MATCH_PROGRESS' || (error?.status ? !isTransportFailure(error) : false));

/** Scores that wait here may go under the new pairing. What no account has owned waits until the board is left. */
function requireNothingOwed(): void {
  if (isHostSession()) throw new Error('Sign out of the host account before pairing this board.');
  if (client.side.boundAccountId && !unsentRows().every(isScore))
    throw new Error('Sync pending local data with its original account before pairing this device.');
}

/** A board that owes its old host nothing more may serve another one: it is paired as the device that it was before. */
const mayChangeHost = () => pairingIsOver() && unsentRows().every(isLost) && client.side.ownWork;

/** What the league's nights have left on a lent tablet. Its scores stay, but nobody is asked to go on with them. */
function putBoardAway(): void {
  const { nights } = client.side.entities;
  changeDocument(copy => {
    // A night is removed only if it is marked vqRemoteOnly, has no matches and has a canonicalId.
    // The last is looked up in the side's entities, so this has to run while those of the old
    // league are still in place.
    copy.nights = copy.nights.filter(
      ({ id, vqRemoteOnly, matches }) => !(vqRemoteOnly && !matches.length && nights[id]?.canonicalId),
    );
    for (const night of copiesIn(copy)) night.handedIn = true;
    closePlay({ page: 'home' }, copy);
  });
}

function takeTheBoard(credential: string, answer: Enrolment): void {
  const { side } = client;
  // A different organization gets this far only when mayChangeHost let m31Pair compare with the
  // device's own work. Lost rows are dropped before enrol, because isLost needs the old board
  // session.
  if (side.boundOrganizationId && side.boundOrganizationId !== answer.organization.id) {
    putBoardAway();
    dropRows(isLost);
    takeUpOwnWork();
  }
  // Reads the binding as takeUpOwnWork has left it, so the order of these two steps matters.
  if (!side.boundAccountId) layOwnWorkAside(answer.organization.id);
  enrol('registered_board', credential, answer, { boardId: answer.boardId, boardLabel: answer.boardLabel });
}

export async function m31Pair(code: string, deviceLabel: string): Promise<Enrolment> {
  requireNothingOwed();
  leaveVisitedLeague();
  const known = pendingEnrolment(PENDING_PAIR_KEY);
  // The same code reuses its stored credential, so a second try after a lost answer sends the same
  // pair. It is stored before the request and so outlasts a reload; another code gets a new
  // credential.
  const credential = known?.code === code ? known.credential : newCredential();
  store.setItem(PENDING_PAIR_KEY, JSON.stringify({ code, credential }));
  const current = sessionGuard();
  // mayChangeHost answers the own work laid aside, or something falsy. With the former, the
  // bindings sent and checked are those from before the old pairing.
  const { boundOrganizationId, boundAccountId } = mayChangeHost() || client.side;
  const body = { code, credential, deviceLabel, appVersion: APP_VERSION, boundOrganizationId, boundAccountId };
  const answer = await publicCall<Enrolment>('pair', body).catch(error => {
    // Only a tablet that is already a board gets this wording; any other error passes through
    // unchanged.
    const isBoard = sessionIs('registered_board') && factsOf(error).code === 'device_bound_elsewhere';
    throw isBoard ? new Error('This tablet is a board of another league. Leave that board, then scan again.') : error;
  });
  // The session may have changed while the request was out, and the answer would then be stored
  // under the wrong one.
  if (!current()) throw sessionChanged();
  if (!isWholeEnrolment(answer)) throw failure(UNCONFIRMED, 'invalid_response');
  // A device with no binding passes both checks. They run before takeTheBoard, so a refused answer
  // enrols nothing.
  if (boundOrganizationId && boundOrganizationId !== answer.organization.id) {
    throw new Error('This device contains another organization’s data. Use a separate installation.');
  }
  if (boundAccountId && boundAccountId !== answer.account.id) {
    throw new Error('This device contains another account’s data. Use a separate installation.');
  }
  takeTheBoard(credential, answer);
  // Removed only after the board is taken. Any error above leaves the code and credential for the
  // next try.
  store.removeItem(PENDING_PAIR_KEY);
  // What the old pairing was refused may go now.
  retryRejectedOperations();
  syncPlaces.closeLogin();
  beginWork();
  return answer;
}

/**
 * Three and a half minutes. The host's count of boards in the status text uses the same limit.
 */
export const VENUE_ONLINE_MS = 210_000;

export const ownBoard = () => venueRemote().boards.find(board => board.id === ownAssignment()?.boardId);

const ENDED = ['board_registration_expired', 'board_scope_only', 'unauthorized'];
/**
 * Rests on the last stored error, so the answer changes as soon as that is replaced or cleared.
 */
export const boardConnectionEnded = (): boolean => ENDED.includes(client.side.lastError?.code ?? '');

/**
 * Offline comes first, so it also covers an ended connection. Whether the host was heard matters
 * only when nothing else applies.
 */
function boardStatus(heard: boolean): string {
  const { lastError } = client.side;
  if (!deviceOnline()) return 'Offline · scores saved here';
  if (boardConnectionEnded()) return 'Connection ended · ask the host to reconnect';
  if (unsentRows().some(queueNeedsReview)) return 'Saved result needs review · automatic retry paused';
  if (lastError) return 'Connection interrupted · retrying';
  return heard ? 'Connected to host' : 'Connecting to host…';
}

/**
 * The name falls back from the venue's board to the label kept in the session, so a tablet can be
 * named before its first pull. pending counts scores alone, not other waiting rows.
 */
export function boardConnectionInfo() {
  const heard = ageOf(client.side.venueCheckedAt) < VENUE_ONLINE_MS;
  return {
    name: ownBoard()?.label || client.session?.boardLabel || 'Board tablet',
    organization: activeOrg()?.name || 'Host',
    status: recoveryLabel() ?? boardStatus(heard),
    connected: deviceOnline() && heard && !client.side.lastError,
    pending: unsentRows().filter(isScore).length,
  };
}

/**
 * Only rows that may still be sent and are not lost hold the board back.
 */
function requireEmptyQueue(): void {
  if (client.running) throw new Error('Sync is running. Wait for it to finish.');
  if (unsentRows().some(row => maySend(row) && !isLost(row))) {
    throw new Error('Unsent work is saved on this device. Sync or review it before leaving this board.');
  }
}

/**
 * Settles with the host in order: refresh, claim again, check the queue, look for open matches,
 * then disconnect. The session is checked after every wait, so no later step acts for another one.
 */
async function askHost(): Promise<void> {
  if (client.side.putBack) forgetLostTime();
  const current = guard();
  const requireSession = () => {
    if (!current()) throw new Error('Session changed. Check this device again.');
  };
  await refreshRecovery();
  requireSession();
  // An older copy of the service's data may lack what this board has done.
  await claimAgain();
  requireSession();
  reopenLostResults();
  // Checked a second time, since the claims and reopened results just above may have put work back
  // in the queue.
  requireEmptyQueue();
  // Without an assignment the revision is null and there is no board id, so only matches that this
  // device owns for scoring can hold it back.
  const { boardId, revision = null } = ownAssignment() ?? {};
  const isHere = venueRemote().matches.some(
    match => !isSettled(match) && (match.scoringOwnerDeviceId === deviceId() || (boardId && match.boardId === boardId)),
  );
  if (isHere) throw new Error('Resolve this board’s assigned match or pending result on the host before leaving.');
  const { disconnected } = await send('POST', path`devices/${deviceId()}/disconnect`, { expectedRevision: revision });
  requireSession();
  // Anything but an explicit true counts as unconfirmed, and the local connection is then kept.
  if (disconnected !== true) {
    throw failure(
      'Could not confirm the result. Ask the host to check this tablet before retrying.',
      'invalid_response',
    );
  }
}

async function disconnect(): Promise<void> {
  // If asking the host fails because the pairing has ended, there is nobody left to ask and
  // leaving goes on. Any other error stops it with the connection intact.
  if (!pairingIsOver()) {
    await askHost().catch(error => {
      if (!pairingIsOver(error)) throw error;
    });
  }
  // Both steps come before forgetConnection: one reads the league's entities, the other needs the
  // board session to recognize lost rows.
  if (client.side.ownWork) putBoardAway();
  dropRows(isLost);
  setDeviceRole('board');
  forgetConnection({ ...emptyRemote(), venue: emptyVenue() });
  handOverVenue([]);
  runtime().render();
}

/**
 * Refuses a second call while one is under way. An ended pairing needs no network, since
 * disconnect then skips the host.
 */
export async function leaveBoard(): Promise<true> {
  if (client.leavingBoard) throw new Error('Already checking this board.');
  if (!isBoardDevice()) throw new Error('This device is not connected as a board.');
  requireEmptyQueue();
  if (!pairingIsOver()) requireOnline('Connect to leave this board. Saved scores stay here.');
  client.leavingBoard = true;
  const { putBacks } = client;
  try {
    await disconnect().catch(error => {
      // A second try is made only if putBacks changed during the first. If it fails too, that
      // error reaches the caller.
      if (client.putBacks === putBacks) throw error;
      // The first answer only told that an older copy was put back.
      return disconnect();
    });
    return true;
  } finally {
    // Cleared on failure as well, or the tablet could not try to leave again.
    client.leavingBoard = false;
  }
}
