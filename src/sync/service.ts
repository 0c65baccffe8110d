/** The two records through which every other room reaches the league's service. What they answer are copies. */
import { uuid } from '../core/clock';
import { clone } from '../core/json';
import { APP_VERSION } from '../core/version';
import type { Id } from '../data/records';
import { deviceOnline } from '../device/connectivity';
import { assignmentExplanation } from './backend/failure';
import { manageRegistration, playerAccountRequest, publicCall, quickCall, request } from './backend/request';
import {
  activeOrg,
  hasMet,
  isBoardDevice,
  isHostSession,
  isMatchPhone,
  m31BoardSession,
  sessionIs,
} from './backend/session';
import { API_ENV, client } from './memory';
import { pullEverything } from './pull/pull';
import { drainQueue, flushResults, retryRejectedOperations } from './queue/drain';
import { playerCanonicalId, queuePlayerStatus, sharedPlayer } from './queue/players';
import { nightAdminPending, pendingResultCount } from './queue/rows';
import { type NightEntity, QUEUE_STATES } from './records';
import { vqBeginResultCorrection, vqSubmitResultCorrection } from './results/corrections';
import { vqResultStatus } from './results/delivery';
import { vqGetSubmission, vqListSubmissions } from './results/receipts';
import { vq10SubmitManualHostResult, vqReviewSubmission } from './results/review';
import { openRosterRecovery } from './roster-refresh/recovery';
import { refreshPlayerAccountRoster, refreshRosterOnly } from './roster-refresh/refresh';
import { inspectRosterRecovery, resolveRosterRecovery, restoreRetainedPlayers } from './roster-refresh/storage';
import { openAccountPanel, openHostSignIn, openRoleChooser, signOut } from './screens/account-panel';
import { openBoardConnection } from './screens/board-connection';
import { openReadOnlyDiagnostics } from './screens/diagnostics';
import { eventReadiness } from './screens/readiness';
import { installationId, localPlayerIdForCanonical, venueRemote } from './side';
import { autoAssignCurrentStage } from './venue/auto-assign';
import { boardConnectionEnded, boardConnectionInfo, leaveBoard, m31Pair } from './venue/board-device';
import { assignDevice, createBoard, registerNightDevice, renameBoard, setCurrentDeviceMode } from './venue/boards';
import * as claims from './venue/claims';
import { newCredential } from './venue/enrolment';
import * as nights from './venue/nights';
import { activateParticipantNight } from './venue/participant-night';
import * as phones from './venue/phones';
import { publishVenueMatches } from './venue/publish';
import {
  clearSharedNight,
  closeSharedNight,
  disconnectDevice,
  recoverMatch,
  recoveryState,
  refreshRecovery,
} from './venue/recovery';
import { prepareLeagueNightShare, prepareTournamentPlayers, tournamentRequest } from './venue/share';
import { pullVenueState, sharedMatch } from './venue/state';

/**
 * Gathers the operations of the sync modules into two objects, syncService and
 * registrationService, and declares both on the Neighbours interface. Most entries pass a function
 * on unchanged. Those written out here mainly answer from the state in client, and clone it where
 * they would otherwise hand out the live side document, venue lists or night entities.
 */
function sessionInfo() {
  if (!client.session) return null;
  // Four named fields are picked and the rest of the session, such as nightName and boardLabel, is
  // left out. A field added to the session therefore stays inside until it is listed here.
  const { account, organizations, activeOrganization, expires_at } = client.session;
  return clone({ account, organizations, activeOrganization, expires_at });
}

/**
 * Needs both a host session and an active organization, and answers null when either is missing.
 * An account without an email still gives an answer, with null in its place.
 */
function playerAccountHost() {
  const organization = isHostSession() && activeOrg();
  return organization ? { email: client.session?.account?.email ?? null, organizationId: organization.id } : null;
}

/**
 * The spreads of nights, claims and phones publish every export of those modules, so a new export
 * there becomes an operation here. On equal names the later entry wins: an export of nights would
 * replace an entry above the spread and be replaced by one below it.
 */
export const syncService = {
  version: APP_VERSION,
  contract: 'm2.2-venue-boards-stabilization',
  environment: API_ENV,
  queueStates: QUEUE_STATES,
  installationId,
  operationId: uuid,
  networkOnline: deviceOnline,
  assignmentExplanation,
  // Changes made to the copy are not stored. If openSide left the document packed, this read is
  // what unpacks it, and it can throw as loadSide does.
  loadSide: () => clone(client.side),

  sessionInfo,
  playerAccountHost,
  playerAccountRequest,
  quickCall,
  isBoardDevice,
  isMatchPhone,
  // This and the next two ask for the kind of session at the time of the call, so an answer should
  // not be kept across a sign-in or sign-out.
  isNightPhone: () => sessionIs('night_player'),
  isPickupDevice: () => sessionIs('pickup_player'),
  isEventPlayer: () => sessionIs('event_player'),
  nightPhoneName: () => client.session?.nightName,

  syncNow: flushResults,
  flushResults,
  retryRejectedOperations,
  nightAdminPending,
  pendingResultCount,

  sharedPlayer,
  playerCanonicalId,
  localPlayerIdForCanonical,
  queuePlayerStatus,
  refreshRoster: refreshRosterOnly,
  refreshPlayerAccountRoster,
  restoreRetainedPlayers,
  inspectRosterRecovery,
  resolveRosterRecovery,

  resultStatus: vqResultStatus,
  listSubmissions: vqListSubmissions,
  getSubmission: vqGetSubmission,
  reviewSubmission: vqReviewSubmission,
  beginResultCorrection: vqBeginResultCorrection,
  submitResultCorrection: vqSubmitResultCorrection,
  submitManualHostResult: vq10SubmitManualHostResult,

  // The fallback to null comes before the clone, so an unknown night answers null and not
  // undefined. entityMaps builds the map without a prototype, so an id such as "constructor" finds
  // nothing inherited.
  nightSyncEntry: (nightId: Id): NightEntity | null => clone(client.side.entities.nights[nightId] ?? null),
  nightSyncEntries: () => clone(client.side.entities.nights),
  prepareLeagueNightShare,
  ...nights,
  recoveryState,
  refreshRecovery,
  recoverMatch,
  closeSharedNight,
  clearSharedNight,
  disconnectDevice,

  // venueRemote can return the stored object itself, so without the clone a caller's change would
  // reach the side document.
  venueState: () => clone(venueRemote()),
  pullVenueState,
  createBoard,
  renameBoard,
  assignDevice,
  setCurrentDeviceMode,
  registerNightDevice,
  matchStatus: (matchId: Id): string | null => sharedMatch(matchId)?.status ?? null,
  // Tells whether a request for this match is in the pending set at this moment, not whether the
  // match has been claimed.
  claimInVantor: (matchId: Id): boolean => client.pendingClaimRequests.has(matchId),
  ...claims,
  autoAssignCurrentStage,

  boardConnectionInfo,
  boardConnectionEnded,
  leaveBoard,
  ...phones,
  activateParticipantNight,

  // Makes a request at each call, unlike venueState, which reads the copy held on the device.
  eventView: () => request('/api/v1/event-access/view'),
  publishTournamentMatches: publishVenueMatches,
  prepareTournamentPlayers,
  tournamentRequest,

  openRoleChooser,
  openHostSignIn,
  openPanel: openAccountPanel,
  openBoardConnection,
  openDiagnostics: openReadOnlyDiagnostics,
  openRosterRecovery,
  eventReadiness,
  signOut,
};
/**
 * Derived from the object, so renaming or removing an entry above shows up as a type error where
 * callers use it.
 */
export type SyncService = typeof syncService;

/**
 * Because of Partial, callers have to allow for a missing operation, even though the object above
 * has them all.
 */
declare module '../core/neighbours' {
  interface Neighbours {
    /** A harness may put one with only some of the operations in its place. */
    VqM22Sync: Partial<SyncService>;
  }
}

/**
 * A smaller set of operations for registration, where refresh is the one entry with steps of its
 * own.
 */
export const registrationService = {
  manage: manageRegistration,
  public: publicCall,
  pair: m31Pair,
  isBoard: m31BoardSession,
  /** Always in full, or a player who was just approved would be missing for minutes. */
  refresh: async () => {
    // When hasMet() is false the queue is drained to its end before the pull starts. If the drain
    // throws, no pull is made and the caller gets the error.
    if (!hasMet()) await drainQueue();
    return pullEverything();
  },
  uuid,
  code: newCredential,
  installationId,
};

/**
 * TypeScript merges this with the earlier declaration of the same interface. Here the operations
 * are not optional.
 */
declare module '../core/neighbours' {
  interface Neighbours {
    VqRegistrationSync: typeof registrationService;
  }
}
