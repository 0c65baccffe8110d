/**
 * Two level sides decide at the Bull: one member of each throws a dart, and a level round is thrown again. These darts
 * stand in no log of the game and count in no statistic.
 */
import { nowISO, uid } from '../../../core/clock';
import type { Id, IsoTime, MatchRecord, PlayerId } from '../../../data/records';
import { t641NextRepForSide } from '../../sides/thrower';
import { t65Complete } from '../result/completion';
import { reopenWonLeg } from '../result/target-finish';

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

/** Takes back the last decider dart of Tactics or a relay, and with it the game or the leg that it won. */
export function t65UndoBull(match: MatchRecord): boolean {
  const decider = match.engine?.decider;
  if (!decider?.events.length) return false;
  reopenWonLeg(match);
  decider.events.pop();
  const [thrown, perRound] = [decider.events.length, decider.representatives.length];
  Object.assign(decider, {
    status: 'active',
    winnerSideId: null,
    repIndex: thrown % perRound,
    tieRound: Math.floor(thrown / perRound) + 1,
  });
  return true;
}
