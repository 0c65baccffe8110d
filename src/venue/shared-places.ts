import type { MarkupPart } from '../core/markup';
import type { Id, NightRecord } from '../data/records';

/** Where a night that is not this device's alone goes on. Shared play fills these places when it is loaded. */
export const sharedNightPlaces = {
  /** The card of a host or a board. */
  panel: (): MarkupPart => null,
  manage: async (_sharedNightId?: Id): Promise<unknown> => false,
  /** Deletes a practice night on the backend, then here; false when the host declines. */
  deletePractice: async (_night: NightRecord): Promise<boolean> => false,
};
