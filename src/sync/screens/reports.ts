/** What this device has saved, for those who must find out why a night went wrong. No message, name or token is in it. */
import { clock, isUuid, nowISO } from '../../core/clock';
import { isRecord, listOf, oneOf } from '../../core/json';
import { APP_VERSION } from '../../core/version';
import { recoveryState } from '../../data/recovery/recovery';
import { deviceOnline } from '../../device/connectivity';
import { factsOf } from '../backend/failure';
import { apiPath, authFetch, bodyOf } from '../backend/http';
import { activeOrg, DEVICE_KINDS } from '../backend/session';
import { apiKey } from '../backend/tokens';
import { client } from '../memory';
import { pendingDependencies, statusCounts } from '../queue/rows';
import { type ErrorRecord, OPERATION_TYPES, QUEUE_STATES, type SyncOperation } from '../records';
import { deviceId, installationId, venueRemote } from '../side';

/**
 * The read-only snapshot shows a code only if it is listed here. A new one appears there as
 * unclassified until it is added.
 */
const KNOWN_CODES = [
  'offline',
  'network_error',
  'network_timeout',
  'signed_out',
  'reauth_required',
  'invalid_response',
  'invalid_session',
  'no_organization_access',
  'organization_access_denied',
  'organization_changed_with_pending_data',
  'host_account_required',
  'board_registration_expired',
  'night_session_ended',
  'event_session_ended',
  'match_session_ended',
  'stale_revision',
  'dependency_pending',
  'destination_busy',
  'client_update_required',
  'sync_error',
  'auth_unavailable',
  'invalid_credentials',
  'invalid_grant',
  'too_many_requests',
];
const UNCLASSIFIED = 'unclassified';

const classified = (value: unknown, known: readonly string[]) => oneOf(value, known, UNCLASSIFIED);
const uuidOrNull = (value: unknown) => (isUuid(value) ? value : null);
/**
 * Keeps 0 and positive whole numbers; -1, 1.5 and the text "3" become null.
 */
const countOrNull = (value: unknown) => (Number.isSafeInteger(value) && Number(value) >= 0 ? value : null);
/**
 * Three outcomes: null means that one side is missing and nothing can be compared, which differs
 * from false for two ids that disagree.
 */
const matchOrNull = (one: unknown, other: unknown) => (one && other ? one === other : null);

/**
 * The pattern admits UTC times with up to three decimals and no surrounding text. Parsing then
 * rejects what merely looks right, such as a month of 13.
 */
const timeOrNull = (value: unknown) =>
  typeof value === 'string' &&
  /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(\.\d{1,3})?Z$/.test(value) &&
  !Number.isNaN(Date.parse(value))
    ? value
    : null;

/**
 * The error's message is left behind on purpose of form: code, status and time are the parts
 * copied. A status of 404 stays, while 0 or 600 becomes null.
 */
function filteredError(error: ErrorRecord | null | undefined) {
  if (!error) return null;
  const { code, status, at } = error;
  const isStatus = Number.isInteger(status) && status! >= 100 && status! <= 599;
  return { code: classified(code, KNOWN_CODES), status: isStatus ? status : null, at: timeOrNull(at) };
}

/** Damaged ones too. */
const heldRows = () => listOf<SyncOperation | null>(client.side.queue);

/** Only values of known forms get in, so it can be shown to anybody. */
export function readOnlyDiagnosticSnapshot() {
  const { session, side, recoveryError } = client;
  // A session without a kind counts as an account. With no session this value goes unused, since
  // sessionKind then reads none.
  const kind = session?.kind ? classified(session.kind, DEVICE_KINDS) : 'account';
  // A damaged row, even a null one, keeps its place in the queue list with unclassified and null
  // values, so the list is as long as the held queue.
  return {
    schema: 'vq-readonly-sync-diagnostics-v1',
    version: APP_VERSION,
    generatedAt: nowISO(),
    online: deviceOnline(),
    savedSessionPresent: session !== null,
    sessionKind: session ? kind : 'none',
    expiresAt: countOrNull(session?.expires_at),
    selectedOrganizationId: activeOrg()?.id ?? null,
    boundOrganizationId: uuidOrNull(side.boundOrganizationId),
    accountBindingMatches: matchOrNull(session?.account?.id, side.boundAccountId),
    organizationBindingMatches: matchOrNull(activeOrg()?.id, side.boundOrganizationId),
    deviceId: uuidOrNull(deviceId()),
    installationId: uuidOrNull(side.installationId),
    lastSyncAt: timeOrNull(side.lastSyncAt),
    lastError: filteredError(side.lastError),
    storageRecoveryPending: recoveryState().pending || recoveryError !== null,
    counts: statusCounts(),
    queue: heldRows().map(row => ({
      type: classified(row?.type, OPERATION_TYPES),
      state: classified(row?.state, Object.keys(QUEUE_STATES)),
      attempts: countOrNull(row?.attempts),
      error: filteredError(row?.error),
    })),
  };
}

/**
 * Looser than filteredError: a code absent from KNOWN_CODES passes if it consists of lowercase
 * letters, digits and underscores. Text with spaces or capitals becomes unclassified. Status and
 * time are taken as stored, and the message is again left out.
 */
function reportedError(error: ErrorRecord | null | undefined) {
  if (!error) return null;
  const plain = typeof error.code === 'string' && /^[a-z0-9_]+$/.test(error.code);
  return { code: plain ? error.code : UNCLASSIFIED, status: error.status ?? null, at: error.at ?? null };
}

/**
 * Feeds the sync report, whose text the user can save. Unlike the snapshot it gives stored values
 * without checking their form, and adds dependencies, boards and the last connection check.
 */
export function syncDiagnostics() {
  const { session, side } = client;
  const { boards, assignments } = venueRemote();
  // Dependencies are looked up just for PENDING rows; other rows get an empty list, which
  // operationLine leaves out. Boards are cut down to id and status, and removed players appear as
  // a number alone.
  return {
    schema: 'vq-sync-diagnostics-v1',
    version: APP_VERSION,
    generatedAt: nowISO(),
    online: deviceOnline(),
    connectionCheck: client.lastConnectionCheck,
    signedIn: session !== null,
    sessionKind: session?.kind ?? 'account',
    expiresAt: session?.expires_at ?? null,
    installationId: installationId(),
    deviceId: deviceId(),
    organizationId: side.boundOrganizationId ?? null,
    lastSyncAt: side.lastSyncAt ?? null,
    lastError: reportedError(side.lastError),
    counts: statusCounts(),
    queue: heldRows().map(row => ({
      type: row?.type,
      state: row?.state,
      attempts: row?.attempts ?? 0,
      error: reportedError(row?.error),
      blockedDependencies: row?.state === 'PENDING' ? pendingDependencies(row) : [],
    })),
    boards: boards.map(({ id, status }) => ({ id, status })),
    assignments: assignments.map(({ deviceId, boardId, mode, revision }) => ({
      deviceId,
      boardId,
      mode,
      revision,
    })),
    removedPlayerCount: Object.values(side.entities.players).filter(entity => entity?.removedAt).length,
  };
}

/**
 * The latest result is kept on the client, from where syncDiagnostics includes it as
 * connectionCheck.
 */
export interface ConnectionCheck {
  at: string;
  online: boolean;
  /**
   * The status is missing when no reply came, and the outcome then tells a timeout from another
   * failure.
   */
  checks: { service: string; status?: number; outcome: string; elapsedMs: number }[];
}

/**
 * A failed request is turned into an outcome and not thrown, so checkConnection can go on to the
 * next service.
 */
async function probe(route: string): Promise<{ status?: number; outcome: string }> {
  try {
    const reply = await authFetch(route, { headers: { ...apiKey(), Accept: 'application/json' } });
    // The status is recorded but not judged. What counts as a response is a body that reads as a
    // record, so a refusal with such a body still shows that the service answers.
    return { status: reply.status, outcome: isRecord(bodyOf(reply)) ? 'service_responded' : 'unexpected_response' };
  } catch (error) {
    return { outcome: factsOf(error).code === 'network_timeout' ? 'timeout' : 'network_error' };
  }
}

/** Asks, without any credential, whether the service answers at all. */
export async function checkConnection(): Promise<ConnectionCheck> {
  const check: ConnectionCheck = { at: nowISO(), online: deviceOnline(), checks: [] };
  // The services are asked one after the other, so neither request competes with the other while
  // it is timed.
  for (const [service, route] of Object.entries({ authentication: '/auth/v1/settings', sync: apiPath() })) {
    const begun = clock.now();
    // The order inside this object matters: the awaited probe is evaluated before elapsedMs. A
    // start at 5000 and an end at 5230 give 230; with elapsedMs placed first, the wait would not
    // be measured.
    check.checks.push({ service, ...(await probe(route)), elapsedMs: clock.now() - begun });
  }
  // Stored once both probes are over, so a report made meanwhile shows the previous check and not
  // a half-filled one.
  client.lastConnectionCheck = check;
  return check;
}
