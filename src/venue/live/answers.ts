/** What the service tells of a hosted tournament. Players go by the host's own ids, except in `matches`. */
import type { Id } from '../../data/records';
import type { VenueMatch } from '../../domain/nights/shared-night';
import type { EventAnswer } from '../../domain/tournaments/view/view';

export interface LiveAnswer extends EventAnswer {
  matches?: VenueMatch[];
  /** An older service does not tell. */
  hostConnected?: boolean;
  permissions?: { canPlay?: boolean; canManage?: boolean };
  /** Without it the viewer may play for anybody. */
  allowedPlayerIds?: Id[];
  submissions?: { id: Id; approvalState: string; winnerOrganizationPlayerId?: Id | null }[];
  /** Added on this device to what was read through a player's account. */
  playerEventId?: Id;
}

export interface EventList {
  events?: { eventId: Id; name: string; status: string; localId?: Id }[];
}
