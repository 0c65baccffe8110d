/** The rows of the tables. Ids are UUIDs, and times are ISO texts, which sort as times do. */
import type { JsonRecord } from '../../src/core/json';

export interface Revised {
  id: string;
  revision: number;
  updatedAt: string;
}

/** Every change after the revision `authorSince` came from the device `authorId`. */
export interface Authored extends Revised {
  authorId: string | null;
  authorSince: number;
}

export interface OfLeague {
  id: string;
  organizationId: string;
}

export interface Account {
  id: string;
  email: string;
  passwordHash: string;
  /** The address is known to be its holder's. */
  confirmed: boolean;
  /** May edit and remove every photo. */
  galleryAdmin: boolean;
}

export interface Organization {
  id: string;
  name: string;
}

interface Membership extends OfLeague {
  accountId: string;
  role: 'host' | 'member';
}

export interface Token {
  id: string;
  hash: string;
  /** `signup` and `recovery` are the links in mails; `new_password` is given for a verified `recovery`. */
  kind: 'access' | 'refresh' | 'signup' | 'recovery' | 'new_password';
  accountId: string;
  /** Shared by all tokens that go back to one entry of the password. */
  signInId: string;
  /** The refresh token that this one was given for. */
  parentId: string | null;
  state: 'good' | 'used' | 'ended';
  expiresAt: string;
}

export interface Device {
  id: string;
  accountId: string;
  installationId: string;
  label: string | null;
  /** A person chose the label. */
  named: boolean;
  lastSeenAt: string | null;
}

export type SessionKind = 'board' | 'night' | 'pickup' | 'event';

export interface DeviceSession extends OfLeague {
  credentialHash: string;
  kind: SessionKind;
  accountId: string;
  deviceId: string;
  /** What it came in by: a link, or the night or event that a player's account entered. */
  linkId: string | null;
  boardId: string | null;
  nightId: string | null;
  matchId: string | null;
  eventId: string | null;
  expiresAt: string;
  revokedAt: string | null;
}

export interface Player extends OfLeague, Authored {
  clientId: string | null;
  displayName: string;
  photoPath: string | null;
  profile: JsonRecord | null;
  status: 'active' | 'archived';
  accountId: string | null;
}

interface Invitation extends OfLeague {
  playerId: string;
  email: string;
  tokenHash: string;
  expiresAt: string;
  revokedAt: string | null;
  acceptedAt: string | null;
}

export interface JoinRequest extends OfLeague {
  accountId: string;
  displayName: string;
  status: 'pending' | 'approved' | 'rejected';
}

export type ResultPolicy = 'host_review' | 'scorer_confirmed';
export type EventStatus = 'open' | 'completed' | 'cancelled';

export interface Night extends OfLeague, Authored {
  clientId: string;
  sourceDeviceId: string | null;
  name: string;
  leagueDate: string;
  practiceNight: boolean;
  /** Follows from the stages, and is null without any. */
  nightType: string | null;
  registrationScopeKey: string | null;
  status: EventStatus;
  paused: boolean;
  concluded: boolean;
  resultPolicy: ResultPolicy;
  participantIds: string[];
  /** The boards' devices that do not score in this night. */
  devicesTakenOff: string[];
}

/** Has the id of its night. */
export interface Configuration extends Authored {
  configuration: JsonRecord;
}

interface NightBackup extends OfLeague {
  nightId: string;
  backup: JsonRecord;
}

/** Has the id of what was deleted. */
export interface Deletion extends OfLeague {
  kind: 'match' | 'night';
  clientId: string;
  sourceDeviceId: string | null;
  /** Of a match: by these a backup that is older than its deletion is known again. */
  localMatchId: string | null;
  nightId: string | null;
}

interface Operation extends OfLeague {
  operationId: string;
  subject: string;
  answer: object;
}

export interface Board extends OfLeague, Revised {
  label: string;
  status: 'active' | 'archived';
  sortOrder: number;
}

export interface Assignment extends OfLeague, Revised {
  deviceId: string;
  mode: 'host' | 'board';
  boardId: string | null;
}

export interface Match extends OfLeague, Revised {
  clientId: string;
  sourceDeviceId: string | null;
  /** Offered to the venue's devices; any other match was played on the host's own. */
  published: boolean;
  nightId: string | null;
  eventType: string | null;
  eventKey: string | null;
  stageNumber: number | null;
  localMatchId: string | null;
  gameType: string;
  participantIds: string[];
  matchConfig: JsonRecord | null;
  status: 'ready' | 'in_progress' | 'awaiting_approval' | 'completed' | 'cancelled';
  boardId: string | null;
  /** The device that scores it, or that it is reserved for. */
  ownerId: string | null;
  /** The revision with which the owner's attempt began. */
  attemptRevision: number | null;
  resultPolicy: ResultPolicy | null;
  progressPayload: JsonRecord | null;
  progressRevision: number;
  /** The request that made this revision, by which its repeat is known. */
  lastChange: string | null;
  startedAt: string | null;
  completedAt: string | null;
  createdAt: string;
}

/** A device once claimed a match. It outlives the match, so that a late score still finds a place. */
interface Attempt {
  id: string;
  matchId: string;
  deviceId: string;
  /** By the device itself, which keeps no score of it. */
  givenUp: boolean;
}

/** A score as it came in. It has an approval state, or it is evidence and has a delivery state. */
export interface Submission extends OfLeague, Revised {
  matchId: string;
  deviceId: string | null;
  clientResultId: string;
  winnerId: string | null;
  completedAt: string;
  correctsSubmissionId: string | null;
  correctionReason: string | null;
  /** Why the host entered it by hand. */
  reason: string | null;
  approvalState: 'awaiting_approval' | 'accepted' | 'rejected' | null;
  deliveryState: 'matched' | 'conflict' | 'superseded' | null;
  resolution: string | null;
  resultId: string | null;
  reviewedAt: string | null;
  reviewReason: string | null;
  createdAt: string;
}

/** Has the id of its submission. It holds a whole match, so it stands apart from what is listed every few seconds. */
interface Payload {
  id: string;
  payload: JsonRecord;
}

export interface PlayerFigures {
  playerId: string;
  won: boolean;
  darts: number;
  points: number;
  scores180: number;
  highestCheckout: number;
}

/** The one official result of a match, with all that tables and statistics count of it. */
export interface Result extends OfLeague, Revised {
  matchId: string;
  nightId: string | null;
  submissionId: string;
  stageNumber: number;
  players: PlayerFigures[];
  createdAt: string;
}

export interface Link extends OfLeague {
  accountId: string;
  kind: 'board_pair' | 'players' | 'match' | 'night' | 'event';
  scopeType: string;
  /** The id of the board, match, night or event, or the key of a signup. */
  scopeKey: string;
  label: string;
  codeHash: string;
  /** Only of a night or an event, whose code is shown again and again. */
  code: string | null;
  quickCode: string | null;
  matchRevision: number | null;
  usedByDeviceId: string | null;
  closed: boolean;
  expiresAt: string | null;
}

export interface Signup extends OfLeague {
  linkId: string;
  clientRequestId: string;
  displayName: string;
  status: 'pending' | 'accepted' | 'rejected';
  playerId: string | null;
}

export interface RosterEntry {
  id: string;
  displayName: string;
  organizationPlayerId: string;
}

/** A hosted tournament. */
export interface HostedEvent extends OfLeague, Authored {
  localId: string;
  creatorId: string;
  status: EventStatus;
  revealed: number;
  /** The revision on which the last reveal was based. */
  revealedFrom: number | null;
  roster: RosterEntry[];
  tournament: JsonRecord;
}

export interface Album extends OfLeague {
  seasonKey: string;
  seasonLabel: string;
}

/** A guest's photo has no album, league or uploader. */
export interface Photo {
  id: string;
  albumId: string | null;
  organizationId: string | null;
  uploaderId: string | null;
  caption: string;
  eventDate: string | null;
  tagKeys: string[];
  revision: number;
  createdAt: string;
}

/** A tag that somebody made. */
export interface PhotoLabel {
  id: string;
  kind: 'album' | 'location' | 'custom';
  label: string;
  /** The label as it is compared. */
  folded: string;
}

/** Has the id of its request. It outlives the photo, so that a late repeat does not bring that back. */
interface Upload {
  id: string;
  tokenHash: string;
  photoId: string;
}

/** The latest that a device has changed of something, by its place in the device's order. */
interface LatestChange {
  id: string;
  place: number;
}

/** One run of the service, and how many changes it has made. */
interface Run {
  id: string;
  changes: number;
}

export interface Rows {
  runs: Run;
  latestChanges: LatestChange;
  accounts: Account;
  organizations: Organization;
  memberships: Membership;
  tokens: Token;
  devices: Device;
  deviceSessions: DeviceSession;
  players: Player;
  invitations: Invitation;
  joinRequests: JoinRequest;
  nights: Night;
  configurations: Configuration;
  nightBackups: NightBackup;
  deletions: Deletion;
  operations: Operation;
  boards: Board;
  assignments: Assignment;
  matches: Match;
  attempts: Attempt;
  submissions: Submission;
  payloads: Payload;
  results: Result;
  links: Link;
  /** One row, which nobody is told. */
  codeKeys: { id: string };
  signups: Signup;
  events: HostedEvent;
  albums: Album;
  photos: Photo;
  photoLabels: PhotoLabel;
  uploads: Upload;
}
