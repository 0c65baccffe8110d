/** Cricket and Mickey Mouse take their places among the games. */

import type { MatchRecord } from '../../data/records';
import { DARTS_A_TURN } from '../../domain/darts';
import { type FamilyRules, familyRules } from '../../domain/match/families';
import { hfRecordTargetLeg } from '../../domain/match/result/target-finish';
import { addEngineOwner } from '../../domain/match/start/engine-owners';
import { targetTurns } from '../../domain/match/taking-back/target-turns';
import { turnRules } from '../../domain/match/taking-back/turns';
import { t641LegTurnOrder } from '../../domain/sides/order';
import { isTeamPlay } from '../../domain/sides/sides';
import { t65SyncActiveIndex } from '../../domain/sides/thrower';
import { isMickey, newTargetEngine, openDarts, targetEngine, targetsOf } from './engine';
import { m13gRebuildCutthroatFromEvents, rebuildTargetFromEvents } from './replay';
import { countTurn } from './turn';
import { takeBackWin, trimUndo } from './undo';

export const TARGET_VARIANTS = Object.freeze(['standard', 'mickey', 'random', 'tactics', 'cut-throat']);

/**
 * A match with no stored index counts as started by player 0, so the second leg goes to index 1.
 * With three players, index 2 wraps to (2 + 1) % 3 = 0.
 */
const nextStarterIndex = ({ targetStarterIndex = 0, playerIds }: MatchRecord) =>
  (targetStarterIndex + 1) % playerIds.length;

/**
 * The new engine must be on the match before the two-sided branch, because the index is synced
 * through the match and has to follow the leg's own turn order.
 */
function resetLeg(match: MatchRecord, legNumber: number): void {
  const engine = newTargetEngine(match);
  match.engine = engine;
  if (isTeamPlay(match)) {
    engine.turnOrder = t641LegTurnOrder(match, legNumber);
    t65SyncActiveIndex(match);
  } else {
    // Kept on the match because the engine is replaced with each leg. `nextStarter` computes the
    // same step, so it names the coming starter only until this line has run.
    match.targetStarterIndex = nextStarterIndex(match);
    engine.activeIndex = match.targetStarterIndex;
  }
}

const rules: Omit<FamilyRules, 'serves'> = {
  newEngine: newTargetEngine,
  legs: {
    record: hfRecordTargetLeg,
    reset: resetLeg,
    nextStarter: match => match.playerIds[nextStarterIndex(match)],
  },
  // The darts already recorded stay in `events`; just the open count and a waiting choice are
  // dropped.
  clearTurn: match => void Object.assign(targetEngine(match), { dartsInTurn: 0, pendingAllocation: null }),
  // Three darts are a turn, as a replay of them will find.
  leaveTurn: match => void (openDarts(match) === DARTS_A_TURN && countTurn(match)),
  takeBackWin,
  trimUndo,
};

familyRules['standard-cricket'] = { ...rules, serves: match => match.type === 'cricket' };
familyRules.mickey = { ...rules, serves: isMickey };
turnRules.target = targetTurns(rebuildTargetFromEvents);

addEngineOwner('Target', {
  owner: 'existing-target-engine',
  create: (match: MatchRecord) => newTargetEngine(match),
  // A copy, since Mickey's rows are one shared table that a caller could otherwise change for
  // every match.
  targets: (match: MatchRecord) => [...targetsOf(match)],
  variants: TARGET_VARIANTS,
  rebuildCutThroat: m13gRebuildCutthroatFromEvents,
});
