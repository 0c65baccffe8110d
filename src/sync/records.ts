/** The side document: all that this device knows of the league's service. It is stored apart from the state document. */

import type { JsonRecord } from '../core/json';
import type { Profile } from '../core/profile';
import type { Id, IsoTime, PlayerId } from '../data/records';
import type { ApprovalState } from '../domain/match/result/shared';
import type { Device, RemoteCopies, ResultSubmission, ServiceReceipt } from './backend/answers';
import type { PlayerHashes } from './queue/views';
import type { ResultPayload } from './results/payloads';

/** Who a local record is on the service. */
export interface SyncEntity {
  /** By it the service knows a record that comes twice, also from another device that has it from a backup. */
  clientId: Id;
  canonicalId: Id | null;
  revision: number | null;
  /** Of what was captured last. */
  hash: string | null;
  lastSeenAt: IsoTime | null;
  removedAt?: IsoTime;
  /** Of a night: whether it was over when this device and the league agreed last. */
  wasOver?: boolean;
}

export interface PlayerEntity extends SyncEntity {
  profileHash?: string | null;
}

/** What a document said of its records when it came. */
export interface ToldRecords {
  players: Record<PlayerId, PlayerHashes>;
  nights: Record<Id, { hash: string; wasOver: boolean }>;
}

export interface NightEntity extends SyncEntity {
  configurationRevision?: number;
  /** The league knows that the night gives no season points. */
  typeTold?: boolean;
}

export interface MatchEntity extends SyncEntity {
  /** The service may have lost what this device did with it, since its data were put back to an older copy. */
  lost?: boolean;
  /** This device was scoring it just then, and since when. An earlier version did not note the time. */
  inPlay?: IsoTime | true;
  nightLocalId?: Id | null;
  startQueued?: boolean;
  progressHash?: string;
  progressSequence?: number;
  status?: string;
  boardId?: Id | null;
  scoringOwnerDeviceId?: Id | null;
  /** Of one that is being played. */
  startedAt?: IsoTime | null;
}

export interface ResultEntity extends SyncEntity {
  matchLocalId?: Id;
  approvalState?: ApprovalState;
  submissionId?: Id | null;
  submissionRevision?: number | null;
  receivedAt?: IsoTime | null;
  reviewedAt?: IsoTime | null;
  reviewReason?: string | null;
  evidenceId?: Id;
  deliveryState?: string;
  previousSubmissions?: ResultSubmission[];
  correctsSubmissionId?: Id;
  correctionReason?: string;
}

export interface Entities {
  players: Record<PlayerId, PlayerEntity>;
  nights: Record<Id, NightEntity>;
  matches: Record<Id, MatchEntity>;
  golfMatches: Record<Id, MatchEntity>;
  results: Record<Id, ResultEntity>;
}

export const OPERATION_TYPES = [
  'PLAYER_STATUS',
  'PLAYER_UPSERT',
  'PLAYER_UPDATE',
  'LEAGUE_NIGHT_UPSERT',
  'LEAGUE_NIGHT_PARTICIPANTS',
  'MATCH_START',
  'GOLF_MATCH_START',
  'MATCH_PROGRESS',
  'MATCH_COMPLETE',
  'GOLF_MATCH_COMPLETE',
] as const;
export type OperationType = (typeof OPERATION_TYPES)[number];

export const QUEUE_STATES = Object.freeze({
  LOCAL_ONLY: 'LOCAL_ONLY',
  PENDING: 'PENDING',
  SYNCED: 'SYNCED',
  CONFLICT: 'CONFLICT',
  FAILED: 'FAILED',
} as const);
type QueueState = keyof typeof QUEUE_STATES;

export interface ErrorRecord {
  code: string;
  message: string;
  status: number | null;
  at: IsoTime;
}

export interface LinkedRecord {
  kind: 'player' | 'league-night' | 'match';
  localId: Id;
  removed: boolean;
}

/** What a row has to send; each type of operation uses its own few members. */
export interface RowPayload {
  displayName?: string;
  photoPath?: string | null;
  active?: boolean;
  profile?: Partial<Profile>;
  profileExpectedRevision?: number | null;
  status?: string;
  expectedRevision?: number | null;

  leagueDate?: string;
  name?: string;
  participantIds?: PlayerId[];
  registrationScopeKey?: string | null;
  practiceNight?: boolean;

  nightLocalId?: Id | null;
  gameType?: string;
  playerIds?: PlayerId[];
  startedAt?: IsoTime;
  progressPayload?: object;

  matchLocalId?: Id;
  winnerLocalPlayerId?: PlayerId | null;
  completedAt?: IsoTime | null;
  resultPayload?: ResultPayload;
  correctsSubmissionId?: Id;
  correctionReason?: string;
}

/** Fixed before a result is first sent, and sent unchanged ever after. */
export interface ResultRequest {
  expectedRevision: number | null | undefined;
  clientResultId: Id;
  winnerOrganizationPlayerId: Id | null;
  correctsSubmissionId: Id | null;
  correctionReason: string | null;
}

export interface SyncOperation {
  id: Id;
  key: string;
  type: OperationType;
  localId: Id;
  payload: RowPayload;
  dependencies: string[];
  state: QueueState;
  attempts: number;
  nextAttemptAt: number;
  error: ErrorRecord | null;
  createdAt: IsoTime;
  updatedAt: IsoTime;
  /** Grows with every new payload, so that the answer to an older one is not taken for this one's. */
  generation?: number;
  outcome?: string;
  syncOutcome?: string;
  blockedDependencies?: LinkedRecord[];
  resultRequest?: ResultRequest;
  /** The document that it was played in has been replaced. It goes as it is. */
  kept?: boolean;
}

export interface ClaimIntent {
  matchId: Id;
  expectedRevision: number;
  organizationId: Id;
  deviceId: Id;
  sessionId: Id;
  sessionKind: string;
  createdAt: IsoTime;
  rejected?: { code: string; status: number | null; at: IsoTime };
}

/** A match that the service has given to this device, and that is not in the scorer yet. */
interface PendingMatchStart {
  revision: number;
  deviceId: Id;
  startBlocked?: { code: string; at: IsoTime };
}

export interface ManualResultOperation {
  operationId: Id;
  fields: JsonRecord;
  receipt?: ServiceReceipt;
}

/** What a device has to send. */
interface OwnWork {
  queue: SyncOperation[];
  /** Once set, this installation's data goes to no other account and no other organisation. */
  boundAccountId: Id | null;
  boundOrganizationId: Id | null;
}

export interface SideDocument extends OwnWork {
  schema: number;
  installationId: Id;
  device: Device | null;
  entities: Entities;
  remote: RemoteCopies;
  adoptedStarterPlayers: Record<PlayerId, true>;
  lastSyncAt: IsoTime | null;
  lastError: ErrorRecord | null;
  revision: number;
  /** Of the document that was captured last. */
  documentId?: Id;
  /** Another document has taken its place, and the league has still to say which of the records it has. */
  unrecognised?: ToldRecords;
  /** Waits while the device is somebody else's board, or its player scores a night here with their own account. */
  ownWork?: OwnWork & Partial<Pick<Entities, 'players' | 'nights'>> & Pick<SideDocument, 'documentId'>;
  /** Results that another league has still to get, once the device is back in the night. */
  leftResults?: SyncOperation[];

  claimIntents?: Record<Id, ClaimIntent>;
  claimIntentHistory?: ClaimIntent[];
  pendingMatchStarts?: Record<Id, PendingMatchStart>;
  manualResults?: Record<string, ManualResultOperation>;
  /** The place of the latest change that was sent, by whichever copy of the page. */
  lastOrder?: number;
  /** The latest state of the service's data that this device has heard of. */
  serviceState?: string;
  /** The device and its league have told each other what they have, and nothing has parted them since. */
  met?: boolean;
  /** The service's time, when this device heard of a change there last, before anything parted them. */
  heardAt?: IsoTime;
  /** The same, when it has read the league's lists last as a host's. */
  readAt?: IsoTime;
  /** An older copy of the service's data was put back, and the host has still to bring back what was played since. */
  toBringBack?: boolean;
  /** The same of this device's own scores. */
  putBack?: boolean;
  venueCheckedAt?: IsoTime | null;
  recoveryCheckedAt?: IsoTime;
  recoveryDiscrepancies?: number;
  lastRosterRefreshAt?: IsoTime;
  lastRosterSnapshot?: JsonRecord;
}
