/** A leg whose rounds are used up is decided at the Bull. */
import { nowISO, uid } from '../../core/clock';
import type { MatchRecord, NightRecord, PlayerId } from '../../data/records';
import { isInPlay } from '../../domain/match/lifecycle';
import { saveUndo } from '../../domain/match/undo';
import { getMatchSides, t641IsTeamX01 } from '../../domain/sides/sides';
import { clearTurn, type DeciderEvent, type TeamBullDecider, x01Engine } from './engine';
import { winX01Leg } from './leg';
import { t641NextRepForSide } from './turn';
import { x01AllPlayersFinishedRoundLimit } from './visits';

/** Whether normal scoring waits for the Bull. */
export const deciderPending = (match: MatchRecord): boolean => {
  const { pendingBull, decider } = x01Engine(match);
  return Boolean(pendingBull || decider);
};

/** Each side sends whoever of it would have thrown next. */
const newTeamDecider = (match: MatchRecord): TeamBullDecider => ({
  type: 'bull',
  reason: 'round-limit',
  status: 'active',
  representatives: getMatchSides(match).map(({ id }) => ({
    sideId: id,
    playerId: t641NextRepForSide(match, id)!,
  })),
  events: [],
  winnerSideId: null,
  repIndex: 0,
  tieRound: 1,
});

/** Stops normal scoring when the leg has used up its rounds. */
export function armDecider(match: MatchRecord): boolean {
  if (!isInPlay(match) || deciderPending(match) || !x01AllPlayersFinishedRoundLimit(match)) return false;
  const engine = x01Engine(match);
  clearTurn(engine);
  if (t641IsTeamX01(match)) engine.decider = newTeamDecider(match);
  else engine.pendingBull = { legNumber: engine.legNumber, playerIds: [...match.playerIds], createdAt: nowISO() };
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

export type BullDart = 'DB' | 'SB' | 'MISS';
const BULL_DARTS: Record<BullDart, Pick<DeciderEvent, 'ring' | 'number' | 'value' | 'label'>> = {
  DB: { ring: 'D', number: 'DB', value: 50, label: 'Double Bull' },
  SB: { ring: 'S', number: 'SB', value: 25, label: 'Single Bull' },
  MISS: { ring: 'MISS', number: 'MISS', value: 0, label: 'Miss' },
};

/** Of the darts of one round, the only best one; none on a tie. */
function bestDart(darts: DeciderEvent[]): DeciderEvent | undefined {
  const best = Math.max(...darts.map(dart => dart.value));
  const leaders = darts.filter(dart => dart.value === best);
  return leaders.length === 1 ? leaders[0] : undefined;
}

/** One dart of a side's representative. When all have thrown, the best dart wins the leg, or they throw again. */
export function enterBullDart(night: NightRecord | null, match: MatchRecord, kind: BullDart): DeciderEvent | false {
  const engine = x01Engine(match);
  const decider = engine.decider;
  const thrower = decider?.representatives[decider.repIndex];
  if (!isInPlay(match) || decider?.status !== 'active' || !thrower) return false;
  saveUndo(engine);
  const { tieRound } = decider;
  const dart: DeciderEvent = { id: uid('decider'), ...thrower, ...BULL_DARTS[kind], timestamp: nowISO(), tieRound };
  decider.events.push(dart);
  decider.repIndex += 1;
  if (decider.repIndex < decider.representatives.length) return dart;

  const best = bestDart(decider.events.filter(event => event.tieRound === tieRound));
  if (best) {
    Object.assign(decider, { status: 'completed', winnerSideId: best.sideId });
    winX01Leg(night, match, best.sideId, { decidedBy: 'bull', decider });
  } else {
    Object.assign(decider, { tieRound: tieRound + 1, repIndex: 0 });
  }
  return dart;
}
