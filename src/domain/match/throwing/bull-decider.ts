/**
 * Two level sides decide at the Bull: one member of each throws a dart, and a level round is thrown again. These darts
 * stand in no log of the game and count in no statistic.
 */
import { nowISO, uid } from '../../../core/clock';
import { listOf } from '../../../core/json';
import { ops } from '../../../core/operations';
import type { CompetitorId, Id, IsoTime, MatchRecord, NightRecord, PlayerId } from '../../../data/records';
import { isTeamPlay } from '../../sides/sides';
import { t641NextRepForSide } from '../../sides/thrower';
import { isInPlay } from '../lifecycle';
import { t65Complete } from '../result/completion';
import { reopenWonLeg } from '../result/target-finish';
import { saveUndo } from '../taking-back/undo';

export type BullDart = 'DB' | 'SB' | 'MISS';

interface Representative {
  sideId: Id;
  playerId: PlayerId;
}

export interface DeciderEvent extends Representative {
  id: Id;
  ring: 'D' | 'S' | 'MISS';
  number: BullDart;
  /** The higher one wins: in X01 the dart's score, elsewhere its strength. */
  value: number;
  label: string;
  timestamp: IsoTime;
  /** Every game but X01. */
  kind?: 'decider';
  /** X01 only. */
  tieRound?: number;
}

export interface TeamBullDecider {
  type: 'bull';
  reason: 'round-limit' | 'tie-break';
  status: 'active' | 'completed';
  representatives: Representative[];
  events: DeciderEvent[];
  winnerSideId: Id | null;
  repIndex: number;
  tieRound: number;
}

/** A leg that players decide by one dart each at the Bull. The scorer taps who was nearest. */
export interface PendingBull {
  legNumber: number;
  playerIds: PlayerId[];
  createdAt: IsoTime;
}

declare module '../../../data/records' {
  interface EngineRecord {
    pendingBull?: PendingBull | null;
    /** Two sides only. */
    decider?: TeamBullDecider | null;
  }
}

/** Whether the Bull decides the leg, so that no turns are played. */
export const atBull = ({ engine }: MatchRecord): boolean => Boolean(engine?.decider || engine?.pendingBull);

/** Whether the Bull has decided the last leg. */
export const wonAtBull = ({ legs, engine, challengeTies }: MatchRecord): boolean =>
  legs?.at(-1)?.decidedBy === 'bull' ||
  engine?.decider?.status === 'completed' ||
  (engine?.pendingBull === null && listOf(challengeTies).length > 1);

/** Nothing is saved. */
export function sendToBull({ engine }: MatchRecord, playerIds: readonly PlayerId[]): void {
  engine!.pendingBull = { legNumber: engine!.legNumber ?? 1, playerIds: [...playerIds], createdAt: nowISO() };
}

/** Each side sends whoever of it would have thrown next. Nothing is saved. */
export function t65ArmBull(
  match: MatchRecord,
  sideIds: readonly Id[],
  reason: TeamBullDecider['reason'] = 'tie-break',
): boolean {
  if (!match.engine || !sideIds.length) return false;
  const representatives = sideIds.flatMap(sideId => {
    const playerId = t641NextRepForSide(match, sideId);
    return playerId ? [{ sideId, playerId }] : [];
  });
  match.engine.decider = {
    type: 'bull',
    reason,
    status: 'active',
    representatives,
    events: [],
    winnerSideId: null,
    repIndex: 0,
    tieRound: 1,
  };
  return true;
}

export const dueAtBull = (decider: TeamBullDecider): Representative | undefined =>
  decider.status === 'active' ? decider.representatives[decider.repIndex] : undefined;

/**
 * Sends level sides to the Bull, and the level players of a competition. False where nobody is level, and among friends:
 * there the earlier in the order wins. Nothing is saved.
 */
export function goesToBull(
  night: NightRecord | null,
  match: MatchRecord,
  leaders: readonly CompetitorId[],
  reason?: TeamBullDecider['reason'],
): boolean {
  if (leaders.length < 2) return false;
  if (isTeamPlay(match)) return t65ArmBull(match, leaders, reason);
  if ((night?.mode ?? 'casual') === 'casual') return false;
  sendToBull(match, leaders);
  return true;
}

/** Gives the game to the level player who was nearest the Bull. False for another one. Nothing is saved. */
export function decideAtBull(night: NightRecord | null, match: MatchRecord, winner: PlayerId): boolean {
  const { engine } = match;
  const level = engine?.pendingBull?.playerIds;
  if (!isInPlay(match) || !level?.includes(winner)) return false;
  // No dart is thrown any more that a snapshot would have to leave out.
  saveUndo(engine!, listOf(engine!.events).length);
  // A correction has cleared them.
  match.challengeTies = level;
  engine!.pendingBull = null;
  ops.completeMatch(night, match, winner);
  return true;
}

const BULL_DARTS: Record<BullDart, Pick<DeciderEvent, 'ring' | 'number' | 'label'>> = {
  DB: { ring: 'D', number: 'DB', label: 'Double Bull' },
  SB: { ring: 'S', number: 'SB', label: 'Single Bull' },
  MISS: { ring: 'MISS', number: 'MISS', label: 'Miss' },
};

function judgeRound(decider: TeamBullDecider): void {
  const round = decider.events.slice(-decider.representatives.length);
  const best = Math.max(...round.map(dart => dart.value));
  const [leader, ...level] = round.filter(dart => dart.value === best);
  if (level.length) Object.assign(decider, { tieRound: decider.tieRound + 1, repIndex: 0 });
  else Object.assign(decider, { status: 'completed', winnerSideId: leader!.sideId });
}

/** Adds the dart of whoever is due. After the last one of a round the decider has its winner, or another round. */
export function throwAtBull(
  decider: TeamBullDecider,
  code: BullDart,
  facts: Pick<DeciderEvent, 'value' | 'kind' | 'tieRound'>,
): DeciderEvent {
  const landed = BULL_DARTS[code] ?? BULL_DARTS.MISS;
  const dart = { id: uid('decider'), ...dueAtBull(decider)!, ...landed, ...facts, timestamp: nowISO() };
  decider.events.push(dart);
  decider.repIndex += 1;
  if (decider.repIndex === decider.representatives.length) judgeRound(decider);
  return dart;
}

const t65BullStrength = (code: string): number => ['SB', 'DB'].indexOf(code) + 1;

/** One decider dart of Tactics or a relay; the dart that decides wins the game. */
export function enterDeciderDart(match: MatchRecord, code: BullDart): DeciderEvent | false {
  const decider = match.engine?.decider;
  if (!decider || !dueAtBull(decider)) return false;
  const dart = throwAtBull(decider, code, { kind: 'decider', value: t65BullStrength(code) });
  if (decider.winnerSideId) t65Complete(match, decider.winnerSideId);
  return dart;
}

/** The decider as it was when so many of its darts had been thrown. */
export function deciderBefore(decider: TeamBullDecider, thrown: number): TeamBullDecider {
  const perRound = decider.representatives.length;
  return {
    ...decider,
    events: decider.events.slice(0, thrown),
    status: 'active',
    winnerSideId: null,
    repIndex: thrown % perRound,
    tieRound: Math.floor(thrown / perRound) + 1,
  };
}

/** Takes back the last decider dart of Tactics or a relay, and with it the game or the leg that it won. */
export function t65UndoBull(match: MatchRecord): boolean {
  const decider = match.engine?.decider;
  if (!decider?.events.length) return false;
  reopenWonLeg(match);
  Object.assign(decider, deciderBefore(decider, decider.events.length - 1));
  return true;
}
