/** What a night asks of the sync client and the venue, either of which may be missing. */

import type { JsonRecord } from '../../core/json';
import { neighbour } from '../../core/neighbours';
import type { Id, NightRecord } from '../../data/records';

export type NightAction = 'pause' | 'resume' | 'conclude';

/** The shared copy of a match. */
export interface VenueMatch {
  id: Id;
  status: string;
  revision?: number;
  eventKey?: string;
  eventType?: string;
  gameType?: string;
  /** The players' shared ids. */
  participantIds?: Id[];
  leagueNightId?: Id | null;
  boardId?: Id | null;
  scoringOwnerDeviceId?: Id | null;
  matchConfig?: { localNightId?: Id; localMatchId?: Id; dispatchDeviceId?: Id | null; template?: JsonRecord };
}

/** The venue fills these places when it is loaded. */
export const venuePlaces = {
  sharedCopyOf: (_matchId: Id): VenueMatch | null => null,
  /** Throws when the host would rather look at the older nights that are still open. */
  vq22NewEventWarning: (): void => {},
};

export const isBoardDevice = (): boolean => Boolean(neighbour('VqM22Sync')?.isBoardDevice?.());

const sharedIdOf = (night: NightRecord) => neighbour('VqM22Sync')?.nightSyncEntry?.(night.id)?.canonicalId;

export const isSharedNight = (night: NightRecord): boolean => Boolean(sharedIdOf(night));

/** False only where the shared copy says that this device may not. */
export function mayManage(night: NightRecord): boolean {
  const sharedId = sharedIdOf(night);
  const shared = sharedId ? neighbour('VqM22Sync')?.recoveryState?.().nights : undefined;
  return shared?.find(({ id }) => id === sharedId)?.canManage !== false;
}

/** What the service knows the night's matches by; it changes when the night is reset there. */
export const eventKeyOf = (night: NightRecord): string => String(night.vqEventKey || `league:${night.id}`);

/** Cancels the matches that a concluded night never came to, and tells whether there were any. */
export function concludeUnplayed(night: NightRecord): boolean {
  const unplayed = night.matches.filter(match => match.status === 'not-started');
  for (const match of unplayed) Object.assign(match, { status: 'cancelled', notPlayed: true });
  return unplayed.length > 0;
}
