/** What a night asks of the sync client and the venue, either of which may be missing. */
import { neighbour } from '../../core/neighbours';
import type { Id, MatchRecord, NightRecord, StagePlan } from '../../data/records';

export type NightAction = 'pause' | 'resume' | 'conclude';

export interface NightSyncEntry {
  canonicalId?: Id | null;
  revision?: number;
}

declare module '../../core/neighbours' {
  interface SyncClient {
    isBoardDevice?(): boolean;
    isNightPhone?(): boolean;
    nightSyncEntry?(nightId: Id): NightSyncEntry | null | undefined;
    /** Match starts, progress or results wait to be sent. */
    nightAdminPending?(): boolean;
    recoveryState?(): { nights?: { id: Id; canManage?: boolean }[] };
    changeNightLifecycle?(nightId: Id, action: NightAction): Promise<unknown>;
    replaceUpcomingStage?(
      nightId: Id,
      stage: number,
      plan: StagePlan,
      matches: MatchRecord[],
    ): Promise<{ revision: number }>;
  }
}

/** The shared copy of a match. */
export interface VenueMatch {
  id: Id;
  status: string;
  eventKey?: string;
  leagueNightId?: Id | null;
  boardId?: Id | null;
  scoringOwnerDeviceId?: Id | null;
  matchConfig?: { localNightId?: Id; localMatchId?: Id; dispatchDeviceId?: Id | null };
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
