/** What a night asks of the sync client and the venue, either of which may be missing. */

import type { JsonRecord } from '../../core/json';
import type { MarkupPart } from '../../core/markup';
import { neighbour } from '../../core/neighbours';
import type { Id, IsoTime, MatchRecord, NightRecord, Tally } from '../../data/records';
import type { HeldOptions } from './options';
import type { SchedulingQuestion } from './scheduling';

export type NightAction = 'pause' | 'resume' | 'conclude';

/** What the host has published of a match, and what the service adds of its night. */
interface MatchConfig extends HeldOptions {
  localMatchId?: Id;
  localNightId?: Id;
  tournamentId?: Id;
  stageNumber?: number;
  date?: string;
  /** The match as it is set up, under the host's ids for the players. */
  template?: JsonRecord;
  canonicalParticipantIds?: Id[];
  dispatchDeviceId?: Id | null;
  nightScheduling?: Pick<SchedulingQuestion, 'allowStageOverlap' | 'boardCount' | 'plans'>;
  nightPaused?: boolean;
  notPlayed?: boolean;
  /** On the host's own device, and never on offer. */
  playedAlone?: boolean;
  /** A final whose groups have been corrected: it waits for the host to publish it anew. */
  awaitsFinalists?: boolean;
}

/** The shared copy of a match. */
export interface VenueMatch {
  id: Id;
  status: string;
  revision: number;
  eventKey?: string;
  eventType?: string;
  stageNumber?: number | null;
  gameType?: string;
  /** The players' shared ids. */
  participantIds?: Id[];
  /** Those of them who are held by an event that this device does not see. */
  busyElsewhere?: Id[];
  leagueNightId?: Id | null;
  boardId?: Id | null;
  scoringOwnerDeviceId?: Id | null;
  matchConfig?: MatchConfig;
  progressPayload?: { schema?: string; legWins?: Tally } | null;
  startedAt?: IsoTime | null;
  updatedAt?: IsoTime;
}

/** Nobody plays it, and it has been sent to nobody. */
export const isOnOffer = ({ status, boardId, scoringOwnerDeviceId }: VenueMatch): boolean =>
  status === 'ready' && !boardId && !scoringOwnerDeviceId;

export const isUnplayedOrRunning = ({ status }: VenueMatch): boolean => status === 'ready' || status === 'in_progress';

/** The venue fills these places when it is loaded. */
export const venuePlaces = {
  sharedCopyOf: (_matchId: Id): VenueMatch | null => null,
  isScoredHere: (_match: VenueMatch): boolean => false,
  /** False for this device's copy of a shared match that the league has decided without it, and perhaps long forgotten. */
  isAwaited: (_night: NightRecord): boolean => true,
  /** Opens the view of a live tournament where this device only scores in one. */
  showLiveEvent: (_tournamentId: Id | undefined): void => {},
  /** One of its players is still in another match, somewhere. */
  isHeldUp: (_match: MatchRecord): boolean => false,
  /** The device that scores it has not been heard from. */
  isUnheard: (_match: VenueMatch): boolean => false,
  /** A hosted tournament whose places are still being revealed. */
  isBeingDrawn: (_tournamentId: Id): boolean => false,
  /** What waits for the host in any event, above a page of no event. `main`: nothing else there calls. */
  hostCalls: (_main: boolean): MarkupPart => null,
  /** Something waits for the host in another event than this. */
  waitsElsewhere: (_eventKey: string): boolean => false,
  /** Empty while the match is on no board. */
  boardLabelOf: (_match: MatchRecord): string => '',
  /** The card that says what this device is doing in a night. */
  nightPanel: (_night: NightRecord): MarkupPart => null,
  /** How many results of the night the host has still to decide. */
  awaitingApproval: (_night: NightRecord): number => 0,
  /** Stands in place of the button of a tournament's match that is not this device's to start. */
  tournamentHint: (_match: MatchRecord): string => '',
  /** Throws when the host would rather look at the older nights that are still open. */
  vq22NewEventWarning: (): void => {},
};

export const isBoardDevice = (): boolean => Boolean(neighbour('VqM22Sync')?.isBoardDevice?.());

export const sharedIdOf = (night: NightRecord) => neighbour('VqM22Sync')?.nightSyncEntry?.(night.id)?.canonicalId;

export const isSharedNight = (night: NightRecord): boolean => Boolean(sharedIdOf(night));

/** The night as the league has it. */
function listedNight(night: NightRecord) {
  const sharedId = sharedIdOf(night);
  const shared = sharedId ? neighbour('VqM22Sync')?.recoveryState?.().nights : undefined;
  return shared?.find(({ id }) => id === sharedId);
}

/** False only where the shared copy says that this device may not. */
export const mayManage = (night: NightRecord): boolean => listedNight(night)?.canManage !== false;

/** Only the league can open such a night again. */
export const isConcludedForAll = (night: NightRecord): boolean => listedNight(night)?.concluded === true;

/** The nights whose matches count: a device's copy of a shared match does so only where the match itself is not held. */
export function withoutSecondCopies(nights: readonly NightRecord[]): NightRecord[] {
  if (!nights.some(night => night.vqVenueProxy)) return [...nights];
  const held = new Set(nights.flatMap(night => (night.vqVenueProxy ? [] : night.matches.map(match => match.id))));
  const isSecond = (match: MatchRecord) => held.has(match.id) || match.tournamentId;
  return nights.filter(night => !night.vqVenueProxy || !night.matches.some(isSecond));
}

declare module '../../data/records' {
  interface NightRecord {
    vqEventKey?: string;
  }
}

/** What the service knows the night's matches by; it changes when the night is reset there. */
export const eventKeyOf = (night: NightRecord): string => String(night.vqEventKey || `league:${night.id}`);

/** A Golf stage is shared as one match. */
export const golfStageId = (night: NightRecord, stageNumber: number): Id => `${eventKeyOf(night)}:golf:${stageNumber}`;

/** Cancels the matches that a concluded night never came to, and tells whether there were any. */
export function concludeUnplayed(night: NightRecord): boolean {
  const unplayed = night.matches.filter(match => match.status === 'not-started');
  for (const match of unplayed) Object.assign(match, { status: 'cancelled', notPlayed: true });
  return unplayed.length > 0;
}
