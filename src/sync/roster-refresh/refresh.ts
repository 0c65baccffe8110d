/** Loading the league's players and sending nothing: as its host, or with a player's own account. */
import { clock, isUuid, nowISO } from '../../core/clock';
import { isRecord } from '../../core/json';
import { neighbour } from '../../core/neighbours';
import { path } from '../../core/paths';
import type { Id } from '../../data/records';
import { recoveryState } from '../../data/recovery/recovery';
import { currentWorkspace } from '../../data/workspace';
import { deviceOnline } from '../../device/connectivity';
import { failure } from '../backend/failure';
import { apiPath, authFetch, parseResponse } from '../backend/http';
import { identityHeaders, orgRoute } from '../backend/request';
import { serviceNow } from '../backend/service-clock';
import { accessToken, activeOrg, sessionExpiredSoon, sessionGuard } from '../backend/session';
import { client } from '../memory';
import { leaveVisitedLeague } from '../own-work';
import { runtime } from '../runtime';
import { commitRoster, FROM_WORKSPACES, rosterRequestId } from './storage';

/**
 * Both ways of loading players end in commitRoster, and both check their conditions before the
 * request and again after it, since account, network or storage can change while it is away. The
 * host's way goes with the host's token and accepts only an answer that repeats the request and is
 * recent; the player's way goes through the website session and stamps the snapshot itself. Both
 * run inside holdingAllElse, which keeps the running promise in client.rosterRefreshPending. A
 * second host call joins that promise, while a second player call is refused.
 */
type Check = [fails: unknown, message: string, code?: string];

/**
 * The order of the rows is their priority: the first truthy one is thrown, the rest go
 * unmentioned. The caller's array is evaluated in full beforehand, so a later row may not rely on
 * an earlier one having passed, and has to cope with a missing session.
 */
function refuseFirst(checks: Check[]): void {
  const failed = checks.find(([fails]) => fails);
  if (failed) throw failure(failed[1], failed[2]);
}

const storageUnsafe = () => client.recoveryError || client.sideStorageBlocked;

/** While it runs nothing is sent, and every pull that was under way is void. */
function holdingAllElse<Outcome>(work: () => Promise<Outcome>): Promise<Outcome> {
  client.sharedPullGeneration += 1;
  // Starting from a resolved promise puts the work off until rosterRefreshPending is set below,
  // and turns an error thrown at once into a rejection.
  const refresh = Promise.resolve()
    .then(work)
    .finally(() => {
      // Cleared after failure too; otherwise later host calls would be handed the old rejected
      // promise, and later player calls refused.
      client.rosterRefreshPending = null;
    });
  client.rosterRefreshPending = refresh;
  return refresh;
}

/**
 * Runs before a refresh is started or joined, and once more when the answer is there. It changes
 * nothing and only throws.
 */
function rosterRefreshContext(organizationId: Id): void {
  const { session, side } = client;
  const accountId = session?.account?.id;
  // A device that is both signed out and offline is told to sign in, because that row stands
  // before the one for the network.
  refuseFirst([
    [storageUnsafe(), 'Resolve saved-data recovery before refreshing players.', 'storage_recovery_required'],
    [!accessToken(), 'Sign in as the host before refreshing players.', 'signed_out'],
    [session?.kind, 'Use the host account to refresh the organization roster.', 'host_account_required'],
    [session?.setupPending, 'Finish connecting this host account before refreshing players.', 'connection_unfinished'],
    [currentWorkspace(), 'Use the original host workspace to refresh its roster.', 'host_account_required'],
    [
      !isUuid(organizationId) || activeOrg()?.id !== organizationId || !isUuid(accountId),
      'The selected organization changed. Reopen Account & Sync.',
      'organization_changed',
    ],
    [
      side.boundOrganizationId !== organizationId || side.boundAccountId !== accountId,
      'Saved data belongs to another account or organization. Keep it intact.',
      'organization_changed_with_pending_data',
    ],
    [!deviceOnline(), 'Connect to refresh players. Saved players are kept.', 'offline'],
    [
      sessionExpiredSoon(),
      'The host sign-in needs renewal. Saved players and pending work are kept.',
      'reauth_required',
    ],
    [client.running, 'Wait for the current sync to finish before refreshing players.', 'sync_in_progress'],
    [
      !runtime().commitRosterRefresh,
      'This app needs the roster persistence update before refreshing players.',
      'roster_runtime_update_required',
    ],
  ]);
}

/**
 * Milliseconds, so two minutes, allowed on either side.
 */
const CLOCKS_MAY_DIFFER = 120_000;

/** Made by the service since the request, which took so long. */
function isFresh(time: unknown, took: number): boolean {
  // Month 13 fits the pattern but parses to NaN, and comparisons with NaN are false, so such a
  // time is refused below as well.
  if (typeof time !== 'string' || !/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/.test(time)) return false;
  const at = Date.parse(time);
  // For a request that took 3,000 ms, the time may lie from 123,000 ms before the service's
  // present time to 120,000 ms after it.
  return at >= serviceNow() - took - CLOCKS_MAY_DIFFER && at <= serviceNow() + CLOCKS_MAY_DIFFER;
}

/** Goes with the token as it is: no renewal, and no second try. */
async function hostRefresh(organizationId: Id) {
  // Taken before the request, so that current() can tell afterwards whether the session is still
  // the one that asked.
  const current = sessionGuard();
  // The request id goes out with the route and has to come back in the answer, which rules out the
  // answer to some other request.
  const [askedAt, requestId] = [clock.steady(), rosterRequestId()];
  const route = apiPath(orgRoute(path`sync/players?rosterRefresh=2&requestId=${requestId}`, organizationId));
  const headers = { Accept: 'application/json', ...identityHeaders() };
  const answer = parseResponse(await authFetch(route, { headers, cache: 'no-store' }));
  // Comes before anything of the answer is used: a sync may have begun, or another organization
  // been chosen, during the wait.
  rosterRefreshContext(organizationId);
  if (!current()) throw failure('The account changed. Reopen Account & Sync.', 'organization_changed');
  // An answer without this record becomes an empty one, which fails the comparison below and ends
  // in the same error as a wrong one.
  const told = isRecord(answer.rosterRefresh) ? answer.rosterRefresh : {};
  const asAsked = told.version === 2 && told.organizationId === organizationId && told.requestId === requestId;
  if (answer.profileContract !== 1 || !asAsked || !isFresh(told.generatedAt, clock.steady() - askedAt)) {
    throw failure(
      'The server roster scope or freshness could not be verified. Existing players are kept.',
      'invalid_roster_response',
    );
  }
  const pausedText = 'Roster storage needs recovery. Sync is paused; keep saved data intact.';
  // There is no await between the checks above and this call, and commitRoster itself is
  // synchronous, so nothing else can run in between.
  return commitRoster({
    rows: answer.players,
    snapshot: { ...told, organizationId, requestId },
    pulled: true,
    pausedText,
  });
}

/**
 * The conditions are checked even when a refresh is under way and its promise is merely handed on.
 */
export async function refreshRosterOnly({ organizationId }: { organizationId: Id }): ReturnType<typeof hostRefresh> {
  rosterRefreshContext(organizationId);
  const underWay = client.rosterRefreshPending as ReturnType<typeof hostRefresh> | null;
  return underWay ?? holdingAllElse(() => hostRefresh(organizationId));
}

export async function refreshPlayerAccountRoster({ organizationId }: { organizationId: Id }) {
  const website = neighbour('VqWebsiteSession');
  // Remembered together with authEpoch, so that check() can compare the account at the start with
  // the one present after the wait.
  const userId = website?.info()?.userId;
  const { authEpoch } = client;
  // Whoever was a guest at a night is not connected to its league.
  if (client.side.lastRosterSnapshot?.source === FROM_WORKSPACES) leaveVisitedLeague();
  // Reads the live values at each call. A device bound to no league passes the league row with
  // whichever id is asked for; one bound to league A is refused league B.
  const check = () =>
    refuseFirst([
      [
        !website?.isSignedIn() || website.info()?.userId !== userId || client.authEpoch !== authEpoch,
        'Account changed. Sign in and refresh players again.',
      ],
      [client.session, 'Use Account & Sync to refresh players, or leave the scoring connection first.'],
      [!isUuid(organizationId), 'Choose a league before loading players.'],
      [
        (client.side.boundOrganizationId ?? organizationId) !== organizationId,
        'This tablet is connected to another league. Existing players and scores have been kept.',
      ],
      [storageUnsafe() || recoveryState().pending, 'Resolve saved-data recovery before loading players.'],
      [client.running || currentWorkspace(), 'Finish the current match or sync before loading players.'],
      [!deviceOnline(), 'Offline. Saved players are still available. Reconnect to refresh the league roster.'],
      [!runtime().commitRosterRefresh, 'The player storage update is unavailable.'],
    ]);
  check();
  if (client.rosterRefreshPending) throw new Error('Players are already loading. Please wait.');
  return holdingAllElse(async () => {
    const requestId = rosterRequestId();
    const answer = await website!.request('api', orgRoute(path`sync/players?requestId=${requestId}`, organizationId));
    check();
    if (answer.profileContract !== 1) {
      throw new Error('The server roster response could not be verified. Existing players are kept.');
    }
    // The time is this device's own. Once committed, this source replaces FROM_WORKSPACES in
    // lastRosterSnapshot, so the next refresh does not leave the league as a visited one.
    const snapshot = {
      version: 2,
      organizationId,
      requestId,
      generatedAt: nowISO(),
      source: 'authenticated-player-roster',
    };
    const pausedText = 'Roster storage needs recovery. Keep saved data intact.';
    const { viewRefreshed: _drawn, ...outcome } = commitRoster({
      rows: answer.players,
      snapshot,
      pulled: true,
      pausedText,
    });
    // Comes after the commit, which throws on failure, so the workspace is handed only players
    // that were stored.
    neighbour('VqMatchWorkspace')?.retainPlayers(organizationId, answer.players);
    return outcome;
  });
}
