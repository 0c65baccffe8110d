/** What a harness or the console finds of the players on `window`. */

import { p2CountryName } from '../../core/profile';
import { state } from '../../data/document';
import type { StateDocument } from '../../data/records';
import { VqP1Core } from '../../domain/players/core';
import { p2LevelLabel, p2MatchesLabel } from '../../domain/players/labels';
import { deriveMatchCountsByPlayer } from '../../domain/players/match-counts';
import {
  isPlayerEligibleForNewEvent,
  resolvePlayerById,
  validatePlayersV10,
  validatePlayerV10,
} from '../../domain/players/record';
import {
  addGuestPlayer,
  eligiblePlayers,
  playerDependencyInfo,
  promoteGuestPlayerToFull,
  updatePlayerRosterMetadata,
} from '../../domain/players/roster';
import { p2CountryFlag } from '../../roster/countries';
import { p2PlayerCard } from '../../roster/list/card';
import { defaultFilters } from '../../roster/list/choices';
import { p2RosterData } from '../../roster/list/rows';

/** The rules over the live document. Some bear the name of a rule of `VqP1Core` that takes other arguments. */
const livePlayers = {
  // The default is evaluated at each call, so leaving the document out means the one current at
  // that moment, also after it was replaced. Passing null does not bring in the default.
  deriveMatchCountsByPlayer: (document: StateDocument = state) => deriveMatchCountsByPlayer(document),
  // Turns a positional flag into the options object of the rule. Anything truthy counts as yes:
  // even `{ includeGuests: false }` passed here lets guests in, because an object is truthy.
  isPlayerEligibleForNewEvent: (player: unknown, includeGuests?: unknown) =>
    isPlayerEligibleForNewEvent(player, { includeGuests: Boolean(includeGuests) }),
  // Without an argument the flag becomes false, so guests have to be asked for.
  eligiblePlayersForNewEvent: (includeGuests?: unknown) => eligiblePlayers(Boolean(includeGuests)),
  // Takes the id alone and supplies the live document itself.
  resolvePlayerById: (playerId: unknown) => resolvePlayerById(state, playerId),
  playerDependencyInfo,
  createGuestPlayer: addGuestPlayer,
  promoteGuestPlayerToFull,
  updatePlayerRosterMetadata,
};

/**
 * The live rules stand here twice, directly and under `VqP1`, as the same functions. Exchanging
 * one of them in one place leaves the other as it was.
 */
export const playerNames = {
  VqP1Core,
  ...livePlayers,
  VqP1: {
    stateVersion: 11,
    /** The build this one was made from: there is none. */
    ancestry: { file: 'index.html', sha256: '0'.repeat(64) },
    ...livePlayers,
    validatePlayer: validatePlayerV10,
    validatePlayers: validatePlayersV10,
  },
  VqP2: {
    milestone: 'V6.2 PLAYER EXPERIENCE',
    // The wrapper drops whatever it is given, so `p2RosterData` runs without arguments.
    rosterData: () => p2RosterData(),
    levelLabel: p2LevelLabel,
    matchesLabel: p2MatchesLabel,
    countryName: p2CountryName,
    countryFlag: p2CountryFlag,
    playerCard: (...card: Parameters<typeof p2PlayerCard>) => String(p2PlayerCard(...card)),
    filterDefault: defaultFilters,
  },
};
