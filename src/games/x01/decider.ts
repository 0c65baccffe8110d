/** A leg whose rounds are used up is decided at the Bull. */
import type { MatchRecord, NightRecord, PlayerId } from '../../data/records';
import { dartHit } from '../../domain/darts';
import { isInPlay } from '../../domain/match/lifecycle';
import { saveUndo } from '../../domain/match/taking-back/undo';
import {
  type BullDart,
  type DeciderEvent,
  dueAtBull,
  sendToBull,
  t65ArmBull,
  throwAtBull,
} from '../../domain/match/throwing/bull-decider';
import { competitorIds, t641IsTeamX01 } from '../../domain/sides/sides';
import { clearTurn, x01Engine } from './engine';
import { x01AllPlayersFinishedRoundLimit } from './history/visits';
import { winX01Leg } from './leg';

/** Whether normal scoring waits for the Bull. */
export const deciderPending = (match: MatchRecord): boolean => {
  const { pendingBull, decider } = x01Engine(match);
  return Boolean(pendingBull || decider);
};

/** Stops normal scoring when the leg has used up its rounds. */
export function armDecider(match: MatchRecord): boolean {
  if (!isInPlay(match) || deciderPending(match) || !x01AllPlayersFinishedRoundLimit(match)) return false;
  const engine = x01Engine(match);
  clearTurn(engine);
  if (t641IsTeamX01(match)) t65ArmBull(match, competitorIds(match), 'round-limit');
  else sendToBull(match, match.playerIds);
  return true;
}

/** Gives the leg to the player who was nearest to the Bull. False when no such decision is due. */
export function decideByBull(night: NightRecord | null, match: MatchRecord, winner: PlayerId): boolean {
  const engine = x01Engine(match);
  if (!isInPlay(match) || engine.pendingBull?.legNumber !== engine.legNumber) return false;
  if (!match.playerIds.includes(winner)) return false;
  saveUndo(engine);
  engine.pendingBull = null;
  winX01Leg(night, match, winner, { decidedBy: 'bull' });
  return true;
}

/** One dart of a side's representative. When all have thrown, the best dart wins the leg, or they throw again. */
export function enterBullDart(night: NightRecord | null, match: MatchRecord, kind: BullDart): DeciderEvent | false {
  const engine = x01Engine(match);
  const decider = engine.decider;
  if (!isInPlay(match) || !decider || !dueAtBull(decider)) return false;
  saveUndo(engine);
  const dart = throwAtBull(decider, kind, { value: dartHit('S', kind).value, tieRound: decider.tieRound });
  if (decider.winnerSideId) winX01Leg(night, match, decider.winnerSideId, { decidedBy: 'bull', decider });
  return dart;
}
