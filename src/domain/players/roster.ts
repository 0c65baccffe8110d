/** The rules for players, applied to the live roster. */
import { state } from '../../data/document';
import type { PlayerId, PlayerRecord } from '../../data/records';
import { save } from '../../data/save';
import { getPlayerDependencyInfo } from './dependencies';
import {
  applyPlayerMetadata,
  createGuestPlayer,
  eligiblePlayersForNewEvent,
  type GuestInput,
  promoteGuestToFull,
  resolvePlayerById,
} from './record';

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
