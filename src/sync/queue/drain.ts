/** One pass: say that the device is there, take the deletions, send the rows one by one, pull, and plan the next. */
import { clock, nowISO } from '../../core/clock';
import { clone } from '../../core/json';
import { state } from '../../data/document';
import type { Id } from '../../data/records';
import { recoveryState } from '../../data/recovery/recovery';
import { deviceOnline } from '../../device/connectivity';
import { errorRecord, failure, isTransportFailure } from '../backend/failure';
import { inTurn } from '../backend/in-turn';
import { registerDevice } from '../backend/request';
import { apiReady, type Guard, guard, hasMet } from '../backend/session';
import { meetLeague } from '../meeting';
import { client, pageHidden, repaint, SOON, schedule, syncPlaces } from '../memory';
import { pullPlayerDeletions } from '../pull/deletions';
import { pullShared } from '../pull/pull';
import { claimAgain, reopenLostResults } from '../put-back';
import type { ErrorRecord, LinkedRecord, SyncOperation } from '../records';
import { assignChanged, deviceId, ownAssignment, saveLastError, saveSide } from '../side';
import { captureState } from './capture';
import { isNightRow, isResult, isScore, pendingDependencies, queueNeedsReview, queueRows, unsentRows } from './rows';
import { maySend, processOp } from './send';

const VENUE_HEARTBEAT_MS = 90_000;
export const AFTER_FAILURE = 10_000;
const WAITS = { linked: 500, held: 1000, venuePanel: 3000, openNight: 5000, idle: 60_000 };

const LONGEST_REST = 60_000;
const retryDelay = (attempts: number) => Math.min(LONGEST_REST, 1000 * 2 ** Math.min(6, attempts));

/** What is due later than any rest lasts was put off by an earlier page, whose clock was another. */
function restOf({ state: rowState, nextAttemptAt = 0 }: SyncOperation): number {
  const rest = nextAttemptAt - clock.steady();
  return rowState === 'SYNCED' || rest > LONGEST_REST ? 0 : Math.max(0, rest);
}

const isDue = (row: SyncOperation) =>
  row.state !== 'SYNCED' &&
  (row.state !== 'CONFLICT' || isNightRow(row)) &&
  !queueNeedsReview(row) &&
  !restOf(row) &&
  maySend(row) &&
  (isScore(row) || hasMet());

const isQueued = (row: SyncOperation) => row.state !== 'SYNCED' && client.side.queue.includes(row);

/** Answers whether the row has changed. */
function holdBack(row: SyncOperation, blockedDependencies: LinkedRecord[]): boolean {
  const waiting = failure('Waiting for linked records; saved data retained.', 'dependency_pending');
  const error = row.error?.code === waiting.code ? row.error : errorRecord(waiting, '');
  return assignChanged(row, { state: 'PENDING', error, blockedDependencies });
}

/** A service that is overloaded or down gets the next request later. */
const mustEndPass = ({ code, status }: ErrorRecord) =>
  code === 'reauth_required' || code === 'signed_out' || code === 'offline' || status === 429 || (status ?? 0) >= 500;

const gotNoAnswer = ({ status }: ErrorRecord) => status === null;

/** Notes why a send failed, and when it is due again. */
function noteFailure(row: SyncOperation, error: ErrorRecord): void {
  const { code, status } = error;
  row.error = error;
  if (code === 'reauth_required' || code === 'signed_out') row.nextAttemptAt = 0;
  else if (code === 'dependency_pending') row.nextAttemptAt = clock.steady() + WAITS.linked;
  else if (code === 'stale_revision' && isNightRow(row)) {
    // Another device of the host has changed the night. The pull brings both together, and the row goes again.
    Object.assign(row, { nextAttemptAt: clock.steady() + retryDelay(row.attempts), error: null });
  } else {
    if (status === 409 || code === 'stale_revision' || code.includes('conflict')) row.state = 'CONFLICT';
    else Object.assign(row, { state: 'FAILED', nextAttemptAt: clock.steady() + retryDelay(row.attempts) });
    client.side.lastError = error;
  }
}

/** Answers why the row is still here, if it is. */
async function sendRow(row: SyncOperation, current: Guard): Promise<ErrorRecord | undefined> {
  const { generation } = row;
  delete row.blockedDependencies;
  Object.assign(row, { state: 'PENDING', attempts: (row.attempts || 0) + 1, updatedAt: nowISO() });
  // A row whose record changed on the way is due again as it is.
  const asSent = () => isQueued(row) && row.generation === generation;
  try {
    const outcome = (await processOp(clone(row))) || 'accepted';
    if (current() && asSent()) Object.assign(row, { state: 'SYNCED', outcome, error: null, updatedAt: nowISO() });
    return undefined;
  } catch (cause) {
    const error = errorRecord(cause, 'network_error');
    if (current() && asSent()) noteFailure(row, error);
    return error;
  } finally {
    if (current()) saveSide();
    repaint();
  }
}

/** Results go first. What is captured meanwhile waits for the next pass. */
async function sendRows(current: Guard): Promise<void> {
  const rows = unsentRows();
  let [held, silences] = [false, 0];
  try {
    for (const row of [...rows.filter(isResult), ...rows.filter(row => !isResult(row))]) {
      if (!current()) return;
      if (!isDue(row)) continue;
      const missing = pendingDependencies(row);
      if (missing.length) {
        held = holdBack(row, missing) || held;
        continue;
      }
      // A save looks closely only at the match in play; what leaves for good gets one more look.
      if (isResult(row) && !row.attempts) captureState(state, row.localId);
      if (!isQueued(row)) continue;
      held = false;
      const error = await sendRow(row, current);
      silences = error && gotNoAnswer(error) ? silences + 1 : 0;
      // One lost request says nothing of the next; after two the network is taken for gone.
      if (error && (mustEndPass(error) || silences > 1))
        throw failure(error.message, error.code, error.status ?? undefined);
    }
  } finally {
    if (held && current()) saveSide();
  }
}

/** What the next pass waits for when this one has ended well, or came through in part. */
function usualWait(): number {
  if (globalThis.document?.querySelector('[data-m22-panel]')) return WAITS.venuePanel;
  const nightOpen = client.side.remote.leagueNights.some(night => night.status === 'open');
  return nightOpen || ownAssignment()?.mode === 'host' ? WAITS.openNight : WAITS.idle;
}

/** `error` has kept a part of the pass from coming through; `heard` tells whether anything did. */
function nextWait(error: unknown, heard: boolean): number {
  const ready = (row: SyncOperation) => row.state === 'PENDING' && isDue(row) && !pendingDependencies(row).length;
  const urgent = (row: SyncOperation) => !error || isResult(row) || Boolean(row.blockedDependencies?.length);
  // A result that is never tried stays due, and must not hammer a service that is down.
  if (client.earlyFailures < 2 && queueRows().some(row => ready(row) && urgent(row))) return SOON;
  const lost = heard && isTransportFailure(error);
  const wait = error && !lost ? AFTER_FAILURE : Math.min(usualWait(), error ? AFTER_FAILURE : WAITS.idle);
  const rests = queueRows().filter(isResult).map(restOf);
  return Math.max(SOON, Math.min(wait, ...rests.filter(rest => rest > 0)));
}

const canWork = () =>
  !client.sideStorageBlocked && !client.session?.setupPending && apiReady() && deviceOnline() && !pageHidden();

async function pass(current: Guard): Promise<boolean> {
  client.earlyFailures += 1;
  const heartbeat = async () => {
    if (!deviceId() || clock.steady() - client.deviceHeartbeatAt >= VENUE_HEARTBEAT_MS) await registerDevice();
  };
  const meeting = () => {
    client.reading = true;
    return meetLeague(current);
  };
  const rows = () => {
    client.earlyFailures = 0;
    reopenLostResults();
    return sendRows(current);
  };
  await inTurn(current, heartbeat, meeting, pullPlayerDeletions, claimAgain, rows, pullShared);
  if (!current()) return false;
  client.side.lastSyncAt = nowISO();
  saveLastError(queueRows().find(row => row.state === 'FAILED' || row.state === 'CONFLICT')?.error ?? null);
  return !client.side.lastError;
}

async function drainQueueWork(): Promise<boolean> {
  if (!canWork()) return false;
  const current = guard();
  const { answers } = client;
  let error: unknown;
  client.running = true;
  repaint();
  try {
    return await pass(current);
  } catch (cause) {
    error = cause;
    if (current() && !client.sideStorageBlocked) saveLastError(errorRecord(error, 'sync_error'));
    return false;
  } finally {
    client.running = false;
    repaint();
    if (canWork()) schedule(nextWait(error, client.answers > answers));
  }
}

/** Starts a pass, or shares the one under way. True when it ended with no failed row and no conflict. */
export function drainQueue(): Promise<boolean> {
  if (client.rosterRefreshPending || client.leavingBoard) {
    schedule(WAITS.held);
    return Promise.resolve(false);
  }
  client.flushPromise ??= drainQueueWork()
    // Only the side document's own write is left to fail here, and its recovery is on screen.
    .catch(() => false)
    .finally(() => {
      Object.assign(client, { flushPromise: null, reading: false });
    });
  return client.flushPromise;
}
syncPlaces.drain = () => void drainQueue();

/** For what is refused during a pass: nobody sees one, so nobody can wait for its end. */
export async function afterPasses<Outcome>(work: () => Promise<Outcome>): Promise<Outcome> {
  while (client.flushPromise) await client.flushPromise;
  return work();
}

/** Which nights of an imported document are the league's is only known once this device has met it. */
export async function meetFirst(): Promise<void> {
  if (!hasMet()) await drainQueue();
  if (!hasMet()) throw new Error('Could not load this night. Check the connection and try again.');
}

/** A pass that has begun to read perhaps shows what is old by now, so another one follows. */
async function freshPass(): Promise<boolean> {
  const { reading, answers } = client;
  const outcome = await drainQueue();
  // Where nothing was heard since, another one would only wait as long again.
  return reading && (outcome || client.answers > answers) ? drainQueue() : outcome;
}

/** Somebody has asked for it, so nothing rests. */
export async function flushResults(): Promise<boolean> {
  for (const row of unsentRows()) row.nextAttemptAt = 0;
  if (!(await freshPass())) return false;
  return queueRows().some(row => isResult(row) && row.state === 'PENDING') ? drainQueue() : true;
}

/** Gives the rows that the service has refused, of one record or of all, one more try. */
export function retryRejectedOperations(localId?: Id): boolean {
  if (client.sideStorageBlocked || client.recoveryError || recoveryState().pending) return false;
  for (const row of queueRows().filter(queueNeedsReview)) {
    if (!localId || row.localId === localId) Object.assign(row, { state: 'PENDING', nextAttemptAt: 0 });
  }
  saveSide();
  repaint();
  schedule(10);
  return true;
}
