/** Who plays a practice or party game alone. Ticks, count and order are all drawn from this one list. */
import { listOf } from '../../core/json';
import { state } from '../../data/document';
import type { PlayerId, PlayerRecord, UiState } from '../../data/records';
import { draftedPlayers } from '../../domain/players/drafts';
import { eligiblePlayers } from '../../domain/players/roster';

declare module '../../data/records' {
  interface UiState {
    /** The ticked players, first thrower first. */
    ui653IndividualOrder?: PlayerId[];
    /** Whether the pick offers guests. */
    p2GameIncludeGuests?: boolean;
  }
}

draftedPlayers.push(() => listOf(state.ui.ui653IndividualOrder));

export const offeredPlayers = (): PlayerRecord[] => eligiblePlayers(state.ui.p2GameIncludeGuests === true);

function ui653Ensure(): UiState {
  const { ui } = state;
  ui.ui653IndividualOrder = [...new Set(listOf(ui.ui653IndividualOrder))].filter(id => typeof id === 'string');
  return ui;
}

/** The order, less whoever is no longer offered. */
export function ui661SelectedPlayerIds(): PlayerId[] {
  const offered = new Set(offeredPlayers().map(({ id }) => id));
  return ui653Ensure().ui653IndividualOrder!.filter(id => offered.has(id));
}

export function untick(playerId: PlayerId): void {
  state.ui.ui653IndividualOrder = ui661SelectedPlayerIds().filter(id => id !== playerId);
}

/** Ticks a player as the last thrower; false for somebody the pick does not list. The caller saves and draws. */
export function tickLastThrower(playerId: PlayerId): boolean {
  if (!offeredPlayers().some(player => player.id === playerId)) return false;
  untick(playerId);
  state.ui.ui653IndividualOrder!.push(playerId);
  return true;
}
