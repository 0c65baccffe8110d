/** Who is ticked in the player pick of a practice or party game: the pick is drawn from this order. */
import { listOf } from '../core/json';
import { state } from '../data/document';
import type { PlayerId } from '../data/records';
import { eligiblePlayers } from '../domain/players/roster';

declare module '../data/records' {
  interface UiState {
    /** The ticked players, first thrower first. */
    ui653IndividualOrder?: PlayerId[];
    /** Whether the pick offers guests. */
    p2GameIncludeGuests?: boolean;
  }
}

/** Ticks a player as the last thrower; false for somebody the pick does not list. The caller saves and draws. */
export function tickLastThrower(playerId: PlayerId): boolean {
  const { ui } = state;
  if (!eligiblePlayers(ui.p2GameIncludeGuests === true).some(player => player.id === playerId)) return false;
  ui.ui653IndividualOrder = [...listOf<PlayerId>(ui.ui653IndividualOrder).filter(id => id !== playerId), playerId];
  return true;
}
