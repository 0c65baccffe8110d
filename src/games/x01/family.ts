/** X01 takes its place among the games. */

import { ops } from '../../core/operations';
import type { CompetitorId, MatchRecord, NightRecord } from '../../data/records';
import { familyRules } from '../../domain/match/families';
import { addEngineOwner } from '../../domain/match/start/engine-owners';
import { isX01 } from '../../domain/sides/sides';
import { clearTurn, newX01Engine, resetX01Leg, x01Engine } from './engine';
import { takeBackWin, trimUndo } from './history/undo';

// Runs on import, so a module that needs X01 matches to start only has to import this one.
familyRules.x01 = {
  serves: isX01,
  newEngine: newX01Engine,
  legs: {
    reset: resetX01Leg,
    // Works out the same step as the leg reset, without changing the engine: with two players,
    // index 1 wraps round to 0.
    nextStarter: match => match.playerIds[((x01Engine(match).starterIndex ?? 0) + 1) % match.playerIds.length],
  },
  clearTurn: match => clearTurn(x01Engine(match)),
  takeBackWin,
  trimUndo,
};

addEngineOwner('X01', {
  owner: 'existing-X01-engine',
  create: newX01Engine,
  is: isX01,
  // Looks the operation up when a leg is won, so it may be registered after this module has
  // loaded.
  completeLeg: (night: NightRecord | null, match: MatchRecord, winner: CompetitorId) =>
    ops.hfCompleteWinner(night, match, winner),
});
