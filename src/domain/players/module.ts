/** The roster as other modules read it, in copies. */
import { isRecord, type Unchecked } from '../../core/json';
import { nameOf, state } from '../../data/document';
import type { PlayerRecord } from '../../data/records';

declare module '../../data/records' {
  /** Of players that came from elsewhere. */
  interface PlayerRecord {
    firstName?: string;
    lastName?: string;
    type?: string;
  }
}

interface PlayerView {
  id: string;
  firstName: string;
  lastName: string;
  realName: string;
  displayName: string;
  nickname: string;
  active: boolean;
  type: string;
}

/**
 * The first truthy value as text, so an empty name gives way to the next: `text('', 'Ann')` is
 * 'Ann'. With none it is ''.
 */
const text = (...values: unknown[]) => String(values.find(Boolean) ?? '');

/**
 * Only a stored `false` makes a player inactive; a missing field counts as active.
 */
const viewOf = (player: Unchecked<PlayerRecord>): PlayerView => ({
  id: text(player.id),
  firstName: text(player.firstName),
  lastName: text(player.lastName),
  realName: text(player.realName),
  displayName: text(player.displayName, player.realName),
  nickname: text(player.nickname),
  active: player.active !== false,
  type: text(player.type, player.playerType, 'player'),
});

/**
 * The copies are shallow: setting a field leaves the state alone, but an object inside a record is
 * still shared.
 */
const all = (): PlayerRecord[] => state.players.map(player => ({ ...player }));
function byId(id: unknown): PlayerRecord | null {
  const found = state.players.find(player => String(player.id) === String(id));
  return found ? { ...found } : null;
}

/**
 * A record is viewed as it is handed in, without a look at the state; anything else is taken for
 * an id.
 */
function normalized(playerOrId: unknown): PlayerView | null {
  const player = isRecord(playerOrId) ? playerOrId : byId(playerOrId);
  return player && viewOf(player);
}

function search(query?: unknown, { activeOnly = true, includeGuests = true } = {}): PlayerRecord[] {
  const wanted = String(query ?? '')
    .trim()
    .toLowerCase();
  // The view is searched, so its fallbacks, the id and the type count too, but the stored record
  // is returned. An empty query matches everybody whom the options let through.
  return all().filter(player => {
    const view = viewOf(player);
    if ((activeOnly && !view.active) || (!includeGuests && view.type === 'guest')) return false;
    return Object.values(view).some(value => String(value).toLowerCase().includes(wanted));
  });
}

export const Players = {
  all,
  byId,
  // Unknown ids are dropped, so places in the result need not match those in `ids`.
  resolve: (ids: readonly unknown[] = []) => ids.map(byId).filter(player => player !== null),
  normalized,
  search,
  displayName: nameOf,
};
