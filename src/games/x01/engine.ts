/** The engine of an X01 match, for players and for two sides. A side's members share its score. */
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
import type { Hit, Ring } from '../../domain/darts';
import type { PendingBull } from '../../domain/match/throwing/bull-decider';
import { t641LegTurnOrder } from '../../domain/sides/order';
import { competitorIds, t641IsTeamX01 } from '../../domain/sides/sides';
import { t641SyncActiveIndex } from '../../domain/sides/thrower';
import { validateMatchSides } from '../../domain/sides/validation';

export interface X01Dart extends Hit {
  id: Id;
  sideId?: Id;
  dartNumber: number;
  /** The value once scoring is open, else 0. */
  scoringValue: number;
  opened: boolean;
  remainingBefore: number;
  remainingAfter: number;
  timestamp: IsoTime;
}

/** One turn of up to three darts. */
export interface X01Visit {
  id: Id;
  playerId: PlayerId;
  sideId?: Id;
  legNumber: number;
  /** As thrown or entered, also on a bust. */
  score: number;
  pointsScored: number;
  bust: boolean;
  darts: number;
  dartsDetail?: X01Dart[];
  remainingBefore: number;
  remainingAfter: number;
  finishSegment?: string;
  /** The older name of `finishSegment`. */
  finishDouble?: string | null;
  checkout?: number;
  checkout60Plus?: boolean;
  timestamp: IsoTime;
}

/** A total that checks out and waits for the number of its darts. */
interface PendingFinish {
  playerId: PlayerId;
  sideId?: Id;
  score: number;
  startRemaining: number;
}

interface X01Fields {
  kind: 'x01';
  remaining: Tally;
  opened: Record<CompetitorId, boolean>;
  activeIndex: number;
  legNumber: number;
  /** Of the whole match. */
  visits: X01Visit[];
  pendingFinish: PendingFinish | null;
  input: string;
  /** What is typed was put back for a correction: the next digit replaces it. */
  inputPutBack?: boolean;
  ring: Ring;
  currentDarts: X01Dart[];
  turnStartRemaining: number | null;
  turnStartOpened: boolean | null;
  pendingBull: PendingBull | null;
  /** Players only: who started the leg, as a place in `playerIds`. */
  starterIndex?: number;
  /** Two sides only. */
  sideLegWins?: Tally;
}
declare module '../../data/records' {
  interface EngineRecord extends OfOneFamily<X01Fields> {}
}
export type X01Engine = EngineRecord & X01Fields;

/** The engine of a match that is known to be X01. */
export const x01Engine = (match: MatchRecord): X01Engine => match.engine as X01Engine;

/** What every leg starts with. */
const freshScores = (match: MatchRecord): Pick<X01Engine, 'remaining' | 'opened'> => {
  const ids = competitorIds(match);
  const open = (match.inMode ?? 'straight') === 'straight';
  return {
    remaining: Object.fromEntries(ids.map(id => [id, Number(match.type)])),
    opened: Object.fromEntries(ids.map(id => [id, open])),
  };
};

const emptyTurn = () => ({
  input: '',
  currentDarts: [],
  turnStartRemaining: null,
  turnStartOpened: null,
});
const nothingPending = () => ({ pendingFinish: null, pendingBull: null });

/** Drops what has been typed or thrown of the turn in progress. */
export const clearTurn = (engine: X01Engine): void => {
  Object.assign(engine, emptyTurn());
};

const baseEngine = (match: MatchRecord): X01Engine => ({
  kind: 'x01',
  ...freshScores(match),
  activeIndex: 0,
  legNumber: 1,
  visits: [],
  undoStack: [],
  ring: 'S',
  ...emptyTurn(),
  ...nothingPending(),
});

/** Gives the engine of a stored match what it lacks to be played on. */
export function completeX01Engine(match: MatchRecord): void {
  const engine = match.engine!;
  const lacking = { opened: {}, activeIndex: 0, legNumber: 1, visits: [], undoStack: [], ring: 'S', ...emptyTurn() };
  for (const [field, value] of Object.entries(lacking)) fieldsOf(engine)[field] ??= value;
  match.legWins ??= {};
}

export function t641NewTeamEngine(match: MatchRecord): X01Engine {
  validateMatchSides(match);
  const turnOrder = t641LegTurnOrder(match, 1);
  return {
    ...baseEngine(match),
    teamMode: true,
    sideLegWins: Object.fromEntries(competitorIds(match).map(id => [id, 0])),
    turnOrder,
    turnCursor: 0,
    activeIndex: match.playerIds.indexOf(turnOrder[0]!.playerId),
    decider: null,
  };
}

export const newX01Engine = (match: MatchRecord): X01Engine =>
  t641IsTeamX01(match) ? t641NewTeamEngine(match) : { ...baseEngine(match), starterIndex: 0 };

/** Sets the engine up for another leg; who starts it follows from the leg before. */
export function resetX01Leg(match: MatchRecord, legNumber: number): void {
  const engine = x01Engine(match);
  Object.assign(engine, freshScores(match), emptyTurn(), nothingPending(), { undoStack: [] });
  if (t641IsTeamX01(match)) {
    engine.decider = null;
    engine.turnOrder = t641LegTurnOrder(match, legNumber);
    engine.turnCursor = 0;
    t641SyncActiveIndex(match);
  } else {
    engine.starterIndex = ((engine.starterIndex ?? 0) + 1) % match.playerIds.length;
    engine.activeIndex = engine.starterIndex;
  }
}
