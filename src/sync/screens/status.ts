/** One short text that tells, at all times, where this device's shared data stands. */
import { state } from '../../data/document';
import { recoveryLabel } from '../../data/recovery/recovery';
import { currentWorkspace } from '../../data/workspace';
import { deviceOnline } from '../../device/connectivity';
import type { ApprovalState } from '../../domain/match/result/shared';
import { ageOf } from '../backend/service-clock';
import { activeOrg, apiReady, deviceRole } from '../backend/session';
import { client } from '../memory';
import { pendingDependencies, queueRows, statusCounts } from '../queue/rows';
import type { LinkedRecord } from '../records';
import { ownAssignment, venueRemote } from '../side';
import { boardConnectionInfo, VENUE_ONLINE_MS } from '../venue/board-device';

/**
 * Turns the session, the queue and the connection into one line of text through ordered checks, of
 * which the first that applies wins. friendlyStatus hands over to queueStatus while rows are
 * pending and to resultStatus once none are. statusDisplay compares the outcome with UP_TO_DATE
 * and only then lets the venue's boards speak, so the constant has to stay the exact text that
 * resultStatus returns.
 */
const UP_TO_DATE = 'Up to date';
const NAMED = 3;

const pendingRows = () => queueRows().filter(row => row.state === 'PENDING');

function labelOf({ kind, localId }: LinkedRecord): string {
  const player = kind === 'player' ? state.players.find(({ id }) => id === localId) : undefined;
  return player?.displayName || player?.realName || kind;
}

/**
 * Keying by kind and local id names a record once, however many rows wait for it. With five
 * distinct links, three are named and the text ends in "+2 more".
 */
function blockedDependencyLabel(): string {
  const missing = pendingRows().flatMap(pendingDependencies);
  const distinct = [...new Map(missing.map(link => [`${link.kind}:${link.localId}`, link])).values()];
  const named = distinct.slice(0, NAMED).map(labelOf).join(', ');
  return distinct.length > NAMED ? `${named} +${distinct.length - NAMED} more` : named;
}

function queueStatus(waiting: number): string {
  if (client.running) return 'Syncing…';
  if (!pendingRows().some(row => row.blockedDependencies?.length)) {
    return `${waiting} ${waiting === 1 ? 'item' : 'items'} waiting to sync`;
  }
  // The rows' stored blockedDependencies led here, but the label comes from pendingDependencies.
  // When that finds nothing, the label is empty and the second text is used.
  const label = blockedDependencyLabel();
  return label
    ? `Waiting for ${label} sync — saved data retained`
    : 'Linked records need attention — saved data retained';
}

const resultsThatAre = (wanted: ApprovalState) =>
  Object.values(client.side.entities.results).filter(result => result.approvalState === wanted).length;

/**
 * Rejected results come first, so with one rejected and four awaiting approval the text speaks of
 * the one.
 */
function resultStatus(): string {
  const [returned, awaiting] = [resultsThatAre('rejected'), resultsThatAre('awaiting_approval')];
  if (returned) return `${returned} result(s) need correction`;
  return awaiting ? `${awaiting} result(s) awaiting host approval` : UP_TO_DATE;
}

/**
 * A chosen workspace outranks an expired sign-in, and a device whose role is local is not told
 * that its sign-in expired.
 */
function signedOutStatus(): string {
  if (currentWorkspace()) return 'Connecting to host…';
  const hasEnded = client.side.lastError?.code === 'reauth_required' && deviceRole() !== 'local';
  return hasEnded ? 'Sign-in expired · saved on this device' : 'Local mode · saved on this device';
}

/**
 * The order of the checks is the rule. Recovery and invalid rows come before the offline text, so
 * being offline cannot hide them, while a missing session or a failed row shows only once the
 * device is online.
 */
export function friendlyStatus(): string {
  const { session, side, recoveryError } = client;
  const recovery = recoveryLabel() ?? recoveryError;
  if (recovery) return recovery;
  const { PENDING, CONFLICT, FAILED, INVALID } = statusCounts();
  if (INVALID) return 'Saved sync data needs recovery';
  if (!deviceOnline()) return 'Offline — saved on this device';
  if (!session) return signedOutStatus();
  if (session.setupPending) return 'Connection unfinished — retry connection';
  if (!activeOrg()) return 'Choose organization';
  if (!apiReady() || side.lastError || CONFLICT || FAILED) return 'Sync needs attention';
  return PENDING ? queueStatus(PENDING) : resultStatus();
}

export interface Display {
  text: string;
  tone: 'connected' | 'partial' | 'sync';
}

/**
 * Counts assignments in board mode that name a board. With three of them and two devices seen
 * lately the text is "● 2/3 boards connected" in the partial tone; with none, the host alone is
 * reported as connected.
 */
function hostDisplay(): Display {
  const { assignments, devices } = venueRemote();
  const boards = assignments.filter(({ mode, boardId }) => mode === 'board' && boardId);
  if (!boards.length) return { text: '● Host connected', tone: 'connected' };
  const online = boards.filter(
    board => ageOf(devices.find(({ id }) => id === board.deviceId)?.lastSeenAt) <= VENUE_ONLINE_MS,
  );
  if (online.length < boards.length)
    return { text: `● ${online.length}/${boards.length} boards connected`, tone: 'partial' };
  return { text: `● ${boards.length} ${boards.length === 1 ? 'board' : 'boards'} connected`, tone: 'connected' };
}

function venueConnectionDisplay(): Display | null {
  const mode = ownAssignment()?.mode;
  if (mode !== 'board') return mode === 'host' ? hostDisplay() : null;
  const { name, connected, status } = boardConnectionInfo();
  return connected ? { text: `● ${name} connected`, tone: 'connected' } : { text: status, tone: 'partial' };
}

/** With nothing else to tell, a device at the venue tells of its boards. */
export function statusDisplay(): Display {
  const text = friendlyStatus();
  // A device whose mode is neither board nor host gets null from venueConnectionDisplay, and the
  // plain text is kept.
  return (text === UP_TO_DATE && venueConnectionDisplay()) || { text, tone: recoveryLabel() ? 'partial' : 'sync' };
}
