import { isRecord } from '../../../core/json';
import type { PlayerId } from '../../../data/records';

/** `playerId`, `winnerIds`, `best_holder`; not `sideId` or `winnerSideId`. */
const NAMES_A_PLAYER = /(?:^|_)(?:player|winner|champion|holder|participant)(?:ids?)?$/i;

/** Every text inside a record that may name a player: in a member that names players, or in any list. */
function referencesIn(value: object): Set<unknown> {
  const found = new Set<unknown>();
  const seen = new Set<object>();

  const search = (part: unknown, name: string): void => {
    if (typeof part === 'string' && NAMES_A_PLAYER.test(name)) found.add(part);
    if (part === null || typeof part !== 'object' || seen.has(part)) return;
    seen.add(part);
    if (!Array.isArray(part)) {
      for (const [member, inner] of Object.entries(part)) search(inner, member);
      return;
    }
    const ofParticipants = name.toLowerCase() === 'participants';
    for (const entry of part) {
      if (ofParticipants && isRecord(entry)) found.add(entry.id);
      if (typeof entry === 'string') found.add(entry);
      else search(entry, name);
    }
  };

  search(value, '');
  return found;
}

let remembered: Map<object, Set<unknown>> | null = null;

/** For work that asks about many players and changes no game, night or tournament: each is read only once. */
export function withRecordsUnchanged<T>(work: () => T): T {
  const before = remembered;
  remembered ??= new Map();
  try {
    return work();
  } finally {
    remembered = before;
  }
}

/** Whether a record names the player anywhere inside. */
export function containsPlayerReference(value: unknown, playerId: PlayerId): boolean {
  if (value === null || typeof value !== 'object') return false;
  const references = remembered?.get(value) ?? referencesIn(value);
  remembered?.set(value, references);
  return references.has(playerId);
}
