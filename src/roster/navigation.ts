/*
 * Turns to a player's profile; entries in also override those set here.
 */
import { showChoice } from '../data/choices';
import type { PlayerId, UiState } from '../data/records';

export const openProfile = (playerId: PlayerId, also: Partial<UiState> = {}): void =>
  showChoice({ page: 'player-profile', playerProfileId: playerId, ...also });
