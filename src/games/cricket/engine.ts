/** The one engine of Cricket, Tactics and Mickey Mouse. A side's members share its marks and points. */
import { fieldsOf } from '../../core/json';
import type {
  CompetitorId,
  EngineRecord,
  Id,
  IsoTime,
  MatchRecord,
  OfOneFamily,
  PlayerId,
  Tally,
} from '../../data/records';
import { DARTS_A_TURN, type Ring } from '../../domain/darts';
import { cricketTargets } from '../../domain/games/cricket-targets';
import { MICKEY_TARGETS } from '../../domain/games/tables';
import { hfOrder } from '../../domain/sides/order';
import { competitorIds, getSideForPlayer, isTeamPlay } from '../../domain/sides/sides';
import { t65Current } from '../../domain/sides/thrower';

export const MARKS_TO_CLOSE = 3;

/** A number as its text, `Bull`, or one of the bands `D` and `T`. */
export type Target = string;

export interface Thrower {
  playerId: PlayerId;
  /** Two sides only. */
  sideId?: Id;
}

/** One dart. Which fields it has depends on the game and on how it was entered; stored logs rely on that. */
export interface TargetEvent extends Thrower {
  id: Id;
  /** A dart without a kind is a dart too. */
  kind?: string;
  miss?: boolean;
  /** Cricket names the row that was hit. */
  target?: Target;
  multiplier?: number;
  /** Tactics and Mickey name where the dart landed, and the one target that it counts for. */
  ring?: Ring;
  number?: string;
  actualValue?: number;
  creditTarget?: Target | null;
  /** What the dart is worth, and how much of that was not needed to close. */
  marks?: number;
  overflow?: number;
  points?: number;
  pointAwards?: Tally;
  overkill?: true;
  note?: string;
  dartInTurn?: number;
  /** Two sides only. */
  turnNumber?: number;
  timestamp?: IsoTime;
}

/** A dart that waits for the choice of its target. */
export interface PendingAllocation {
  ring: Ring;
  number: string;
  choices: Target[];
}

interface TargetFields {
  marks: Record<CompetitorId, Record<Target, number>>;
  points: Tally;
  /** Completed turns. */
  rounds: Tally;
  activeIndex: number;
  dartsInTurn: number;
  /** Of the running leg. */
  events: TargetEvent[];
  multiplier: number;
  ring: Ring;
  pendingAllocation: PendingAllocation | null;
  /** Two sides only: the turn being thrown, counted over both. */
  turnNumber?: number;
}
export type TargetEngine = EngineRecord & TargetFields;

interface TacticsOptions {
  tacticsRange?: number;
  tacticsMode?: string;
  tacticsOverkill?: boolean;
}
declare module '../../data/records' {
  interface EngineRecord extends OfOneFamily<TargetFields> {}
  interface MatchRecord extends TacticsOptions {}
  interface StagePlan extends TacticsOptions {}
}

/** The engine of a match that is known to be of this family. */
export const targetEngine = (match: MatchRecord): TargetEngine => match.engine as TargetEngine;

export const isMickey = (match: MatchRecord): boolean => match.type === 'mickey';

/** Mickey matches may carry a variant too; it means nothing there. */
export const variantOf = (match: MatchRecord): string =>
  isMickey(match) ? 'mickey' : match.cricketVariant || 'standard';

/** The rows of the board, in their order. */
export const targetsOf = (match: MatchRecord): readonly Target[] =>
  isMickey(match) ? MICKEY_TARGETS : cricketTargets(match);

const forEach = <Value>(keys: readonly string[], value: () => Value): Record<string, Value> =>
  Object.fromEntries(keys.map(key => [key, value()]));

function baseEngine(match: MatchRecord, targets: readonly Target[]): TargetEngine {
  const ids = competitorIds(match);
  return {
    kind: match.type,
    marks: forEach(ids, () => forEach(targets, () => 0)),
    points: forEach(ids, () => 0),
    rounds: forEach(ids, () => 0),
    activeIndex: 0,
    dartsInTurn: 0,
    events: [],
    undoStack: [],
    multiplier: 1,
    ring: 'S',
    pendingAllocation: null,
  };
}

function t65NewTargetEngine(match: MatchRecord, targets = targetsOf(match)): TargetEngine {
  const turnOrder = hfOrder(match);
  return {
    ...baseEngine(match, targets),
    teamMode: true,
    turnOrder,
    turnCursor: 0,
    activeIndex: Math.max(0, match.playerIds.indexOf(turnOrder[0]?.playerId ?? '')),
    turnNumber: 1,
    decider: null,
  };
}

export const newTargetEngine = (match: MatchRecord, targets = targetsOf(match)): TargetEngine =>
  isTeamPlay(match) ? t65NewTargetEngine(match, targets) : baseEngine(match, targets);

/** Gives the engine of a stored match what it lacks to be played on. */
export function completeTargetEngine(match: MatchRecord): void {
  const engine = match.engine!;
  const lacking = { marks: {}, points: {}, activeIndex: 0, dartsInTurn: 0, events: [], undoStack: [] };
  for (const [field, value] of Object.entries(lacking)) fieldsOf(engine)[field] ??= value;
}

export function throwerOf(match: MatchRecord): Thrower {
  const slot = isTeamPlay(match) && t65Current(match);
  if (slot) return { playerId: slot.playerId, sideId: slot.sideId };
  return { playerId: match.playerIds[match.engine?.activeIndex ?? 0]! };
}

/** The player or the side that a dart scores for. */
export const scorerOf = (match: MatchRecord, { playerId, sideId }: Thrower = throwerOf(match)): CompetitorId =>
  isTeamPlay(match) ? (sideId ?? getSideForPlayer(match, playerId)?.id ?? '') : playerId;

export const marksOn = (engine: TargetEngine, id: CompetitorId, target: Target): number =>
  engine.marks[id]?.[target] ?? 0;

export const hasClosed = (engine: TargetEngine, id: CompetitorId, target: Target): boolean =>
  marksOn(engine, id, target) >= MARKS_TO_CLOSE;

export const pointsOf = (engine: TargetEngine, id: CompetitorId): number => engine.points[id] ?? 0;

export const openDarts = ({ engine }: MatchRecord): number =>
  Math.min(DARTS_A_TURN, Math.max(0, Number(engine?.dartsInTurn) || 0));

/** The darts that a player or a side has thrown in the running leg. */
export const dartsOf = (match: MatchRecord, id: CompetitorId): TargetEvent[] =>
  targetEngine(match).events.filter(event => (event.kind ?? 'dart') === 'dart' && scorerOf(match, event) === id);
