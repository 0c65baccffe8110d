/** The rules for players, applied to the live roster. */
import type { JsonRecord } from '../../core/json';
import { isPreferredDouble } from '../../core/profile';
import { state } from '../../data/document';
import type { PlayerId, PlayerRecord } from '../../data/records';
import { save } from '../../data/save';
import {
  applyPlayerMetadata,
  createGuestPlayer,
  eligiblePlayersForNewEvent,
  type GuestInput,
  promoteGuestToFull,
  resolvePlayerById,
} from './record';
import { getPlayerDependencyInfo } from './removal/dependencies';

declare module '../../data/records' {
  interface UiState {
    /** Whether the two-side setup offers guests. */
    t641IncludeGuests?: boolean;
  }
}

export type PlayerPatch = Partial<PlayerRecord>;

export const eligiblePlayers = (includeGuests = false): PlayerRecord[] =>
  eligiblePlayersForNewEvent(state.players, { includeGuests });

/** Who may be chosen for a team. */
export const t641Eligible = (includeGuests = state.ui.t641IncludeGuests === true) => eligiblePlayers(includeGuests);

export const playerDependencyInfo = (playerId: PlayerId) => getPlayerDependencyInfo(state, playerId);

function knownPlayer(playerId: PlayerId): PlayerRecord {
  const player = resolvePlayerById(state, playerId);
  if (!player) throw new Error('Player not found.');
  return player;
}

/** Puts a new full player on the roster, or nobody when a detail is refused. The caller saves. */
export function enrolPlayer(name: string, details: JsonRecord = {}): PlayerRecord {
  const player = applyPlayerMetadata(promoteGuestToFull(createGuestPlayer({ displayName: name })), details);
  state.players.push(player);
  return player;
}

/** Names are never compared: a player is told by the id. */
export function addPlayer(name: string, preferredDouble = ''): PlayerRecord {
  if (!String(name ?? '').trim()) throw new Error('Enter the player’s real name.');
  const player = enrolPlayer(name, { preferredDouble: isPreferredDouble(preferredDouble) ? preferredDouble : '' });
  save();
  return player;
}

export function addGuestPlayer(input: GuestInput): PlayerRecord {
  const guest = createGuestPlayer(input);
  if (resolvePlayerById(state, guest.id)) throw new Error('Generated duplicate Player ID.');
  state.players.push(guest);
  save();
  return guest;
}

export function updatePlayerRosterMetadata(playerId: PlayerId, patch: PlayerPatch = {}): PlayerRecord {
  const player = applyPlayerMetadata(knownPlayer(playerId), patch);
  save();
  return player;
}

/** A refused patch leaves the player a guest. */
export function promoteGuestPlayerToFull(playerId: PlayerId, patch?: PlayerPatch): PlayerRecord {
  const player = knownPlayer(playerId);
  const promoted = promoteGuestToFull({ ...player });
  if (patch) applyPlayerMetadata(promoted, patch);
  Object.assign(player, promoted);
  save();
  return player;
}
