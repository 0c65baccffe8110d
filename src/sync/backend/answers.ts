/** The records that the league's service answers with, as far as this device reads them. */
import type { JsonRecord } from '../../core/json';
import type { Id, IsoTime } from '../../data/records';
import type { VenueMatch } from '../../domain/nights/shared-night';
import type { ResultPayload } from '../results/payloads';

export interface Account {
  id: Id | null;
  email: string | null;
}

export interface Organization {
  id: Id;
  name?: string;
  role?: string;
}

export interface Device extends JsonRecord {
  id: Id;
  deviceLabel?: string;
  lastSeenAt?: IsoTime;
}

export interface RemotePlayer extends JsonRecord {
  organizationPlayerId: Id;
  clientPlayerId?: Id | null;
  revision: number;
  displayName: string;
  status: string;
  photoPath?: string | null;
  profile?: JsonRecord | null;
  accountStatus?: string;
  updatedAt?: IsoTime;
}

export interface RemoteNight extends JsonRecord {
  id: Id;
  clientLeagueNightId?: Id | null;
  revision: number;
  name?: string;
  leagueDate: string;
  practiceNight?: boolean;
  /** Null for a night without stages. */
  nightType?: string | null;
  registrationScopeKey?: string | null;
  participantIds?: Id[];
  status: string;
  updatedAt?: IsoTime;
  paused?: boolean;
  concluded?: boolean;
  canManage?: boolean;
  configuration?: JsonRecord | null;
  configurationRevision?: number;
}

export interface OfficialResult extends JsonRecord {
  id: Id;
  matchId: Id;
  revision?: number;
  approvalState?: string;
  resultPayload?: ResultPayload;
  completedAt?: IsoTime;
}

interface PlayerStatistics {
  organizationPlayerId: Id;
  matchesPlayed: number;
  wins: number;
  losses: number;
}

export interface Board extends JsonRecord {
  id: Id;
  label: string;
  status: string;
  sortOrder?: number;
  revision?: number;
}

export interface Assignment extends JsonRecord {
  deviceId: Id;
  mode: 'host' | 'board';
  boardId: Id | null;
  revision?: number;
}

export interface PhoneSession {
  deviceId: Id;
  nightId: Id | null;
  revoked: boolean;
  expiresAt: IsoTime;
}

/** A tournament of the league that is open, or was until lately. */
export interface HostedTournament {
  eventId: Id;
  /** On the devices of its host. */
  localId: Id;
  name: string;
  status: string;
  revision: number;
  /** Whether the device that has told of it last is there. */
  hostConnected: boolean;
}

/** Before the first pull only the four lists are there. */
export interface VenueCopy {
  eventSession?: JsonRecord | null;
  pickupDevices?: JsonRecord[];
  pickupSession?: boolean;
  nightPhones?: PhoneSession[];
  nightPolicies?: { nightId: Id; policy: string }[];
  nightSession?: JsonRecord | null;
  nightDevices?: { deviceId: Id; leagueNightId: Id; boardId: Id | null }[];
  /** Told to phones, which read the roster only when there is news in it. */
  playerNames?: string[];
  boards: Board[];
  assignments: Assignment[];
  devices: Device[];
  tournaments?: HostedTournament[];
  matches: VenueMatch[];
}

export interface ResultSubmission extends JsonRecord {
  id: Id;
  matchId: Id;
  clientResultId?: Id;
  revision: number;
  approvalState: string;
  resultId?: Id | null;
  receivedAt?: IsoTime | null;
  reviewedAt?: IsoTime | null;
  reviewReason?: string | null;
  resultPayload?: ResultPayload;
  correctsSubmissionId?: Id | null;
  correctionReason?: string | null;
}

/** The answer to a result: of its approval, or of its being kept as evidence. Nothing in it is believed unchecked. */
export interface ServiceReceipt {
  matchId?: Id;
  approvalState?: string;
  submissionId?: Id | null;
  resultId?: Id | null;
  submissionRevision?: number | null;
  matchRevision?: number | null;
  receivedAt?: IsoTime | null;
  reviewedAt?: IsoTime | null;
  reviewReason?: string | null;
  syncOutcome?: string;
  evidenceId?: Id;
  deliveryState?: string;
}

export interface RemoteCopies {
  players: RemotePlayer[];
  leagueNights: RemoteNight[];
  matches: VenueMatch[];
  results: OfficialResult[];
  statistics: PlayerStatistics[];
  submissions?: ResultSubmission[];
  venue?: VenueCopy;
}

/** What a device is told when it was paired, or has joined. */
export interface Enrolment extends JsonRecord {
  organization: Organization;
  account: Account;
  device: Device;
  expiresAt: IsoTime;
  credential?: string;
  boardId?: Id;
  boardLabel?: string;
  nightId?: Id;
  nightName?: string;
  matchId?: Id;
  event?: { eventId?: Id; name?: string };
}
