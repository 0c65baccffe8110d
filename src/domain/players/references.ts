import { isRecord } from '../../core/json';
import type { PlayerId } from '../../data/records';

/** `playerId`, `winnerIds`, `best_holder`; not `sideId` or `winnerSideId`. */
const NAMES_A_PLAYER = /(?:^|_)(?:player|winner|champion|holder|participant)(?:ids?)?$/i;

/** Whether a record names the player anywhere inside, by a member that names players or in any list. */
export function containsPlayerReference(value: unknown, playerId: PlayerId): boolean {
  const seen = new Set<object>();

  const search = (part: unknown, name: string): boolean => {
    if (typeof part === 'string') return part === playerId && NAMES_A_PLAYER.test(name);
    if (part === null || typeof part !== 'object' || seen.has(part)) return false;
    seen.add(part);
    if (Array.isArray(part)) {
      const ofParticipants = name.toLowerCase() === 'participants';
      return part.some(
        entry =>
          entry === playerId ||
          (ofParticipants && isRecord(entry) && entry.id === playerId) ||
          (typeof entry !== 'string' && search(entry, name)),
      );
    }
    return Object.entries(part).some(([member, inner]) => search(inner, member));
  };

  return search(value, '');
}
