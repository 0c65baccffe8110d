/** The record of Total Darts: five disciplines on one scorecard. It is no longer offered; stored games are played on. */
import type { EngineRecord, Id, IsoTime, MatchRecord, OfOneFamily, PlayerId, Tally } from '../../../data/records';
import type { Hit, Ring } from '../../../domain/darts';
import { CRICKET_TARGETS, TOTAL_DARTS_DISCIPLINES } from '../../../domain/games/tables';
import { v45DartColour } from '../dartboard';

/**
 * Taken from the keys of the table, so `STARTS` and the table of rules must have an entry for each
 * discipline listed there.
 */
export type Discipline = (typeof TOTAL_DARTS_DISCIPLINES)[number][0];

/**
 * The phase is stored with each event, so an entry can still be placed after the match has moved
 * on to another discipline.
 */
interface Recorded {
  id: Id;
  /** The thrower, or who has won the Bull. */
  playerId: PlayerId;
  phaseIndex: number;
  discipline: Discipline;
  timestamp: IsoTime;
}

/**
 * `points` is what the discipline credits, not what the board shows: 0 before the opening double
 * in 301, and marks in Cricket. The optional fields are filled in by the rules.
 */
export interface TotalDart extends Recorded, Hit {
  kind: 'dart';
  turnNumber: number;
  dartInTurn: number;
  colour: string;
  points: number;
  bust?: boolean;
  checkout?: boolean;
  note?: string;
}

/**
 * `kind` tells the members apart. The darts share one list with turn ends and Bull awards, so code
 * that wants darts must filter with `isTotalDart`.
 */
export type TotalDartsEvent =
  TotalDart | (Recorded & { kind: 'end-turn'; turnNumber: number }) | (Recorded & { kind: 'tie-award' });

interface DisciplineResult {
  key: Discipline;
  label: string;
  winnerId: PlayerId;
  scores: Tally;
  completedAt: IsoTime;
}

/** Each is made when its discipline starts, and left in place afterwards. */
interface DisciplineStates {
  remaining: Tally;
  opened: Record<PlayerId, boolean>;
  /**
   * Empty until a player's first dart of a turn fills it; a bust copies it back.
   */
  turnStartRemaining: Tally;
  turnStartOpened: Record<PlayerId, boolean>;
  highScores: Tally;
  highRounds: Tally;
  cricketMarks: Record<PlayerId, Record<string, number>>;
  halversScores: Tally;
  halversTargetIndex: number;
  /**
   * Who has thrown at the current target; emptied when the target changes.
   */
  halversCompleted: PlayerId[];
}

interface TotalDartsFields extends DisciplineStates {
  kind: 'total-darts';
  phaseIndex: number;
  disciplineWins: Tally;
  disciplineResults: DisciplineResult[];
  /**
   * A position in `playerIds`, not an id.
   */
  activeIndex: number;
  starterIndex: number;
  dartsInTurn: number;
  turnNumber: number;
  ring: Ring;
  currentTurn: TotalDart[];
  events: TotalDartsEvent[];
  /**
   * Null unless a tie waits for its Bull winner. While it is set, the scorer takes no darts.
   */
  pendingTieIds: PlayerId[] | null;
  pendingTiePurpose: 'discipline' | 'overall' | null;
}

declare module '../../../data/records' {
  interface EngineRecord extends OfOneFamily<TotalDartsFields> {}
}
export type TotalDartsEngine = EngineRecord & TotalDartsFields;

/**
 * A cast without a check. The caller has to know that the match belongs to this family, and where
 * the engine may be absent the callers use `?.`.
 */
export const totalEngine = (match: MatchRecord) => match.engine as TotalDartsEngine;

export const totalThrower = (match: MatchRecord): PlayerId => match.playerIds[totalEngine(match).activeIndex] ?? '';

/**
 * Accepts `undefined`, so a lookup that found nothing can be passed straight in.
 */
export const isTotalDart = (event: TotalDartsEvent | undefined): event is TotalDart => event?.kind === 'dart';

/**
 * An index beyond the table falls back to the last discipline, so the screen still has a label and
 * rules.
 */
export function totalPhase({ phaseIndex }: TotalDartsEngine): { key: Discipline; label: string } {
  const [key, label] = TOTAL_DARTS_DISCIPLINES[phaseIndex] ?? TOTAL_DARTS_DISCIPLINES.at(-1)!;
  return { key, label };
}

export function totalDartColour(hit: Hit): string {
  const colour = v45DartColour(hit) ?? 'none';
  return colour === 'white' ? 'cream' : colour;
}

/**
 * `value` runs once per player, so objects made in it, such as the Cricket marks, are not shared
 * between players.
 */
export const forEveryone = <T>({ playerIds }: MatchRecord, value: (id: PlayerId) => T): Record<PlayerId, T> =>
  Object.fromEntries(playerIds.map(id => [id, value(id)]));

/**
 * Takes the numbers first and the match later, which lets 301 and 501 share one shape in `STARTS`.
 */
const x01Start = (start: number, opened: boolean) => (match: MatchRecord) => ({
  remaining: forEveryone(match, () => start),
  opened: forEveryone(match, () => opened),
  turnStartRemaining: {},
  turnStartOpened: {},
});

const STARTS: Record<Discipline, (match: MatchRecord) => Partial<DisciplineStates>> = {
  301: x01Start(301, false),
  501: x01Start(501, true),
  high: match => ({ highScores: forEveryone(match, () => 0), highRounds: forEveryone(match, () => 0) }),
  cricket: match => ({
    cricketMarks: forEveryone(match, () => Object.fromEntries(CRICKET_TARGETS.map(target => [target, 0]))),
  }),
  halvers: match => ({ halversScores: forEveryone(match, () => 0), halversTargetIndex: 0, halversCompleted: [] }),
};

/** Every discipline is begun by the next player. */
export function setupTotalDartsPhase(match: MatchRecord, engine: TotalDartsEngine, phaseIndex: number): void {
  // The remainder wraps around: two players start the five disciplines in the order 0, 1, 0, 1, 0.
  const starterIndex = phaseIndex % match.playerIds.length;
  Object.assign(engine, {
    phaseIndex,
    starterIndex,
    activeIndex: starterIndex,
    dartsInTurn: 0,
    currentTurn: [],
    pendingTieIds: null,
    pendingTiePurpose: null,
  });
  // Has to follow the first assignment, because `totalPhase` reads the `phaseIndex` set there.
  // States of earlier disciplines are not touched.
  Object.assign(engine, STARTS[totalPhase(engine).key](match));
}

export function newTotalDartsEngine(match: MatchRecord): TotalDartsEngine {
  const start: Partial<TotalDartsEngine> = {
    kind: 'total-darts',
    disciplineWins: forEveryone(match, () => 0),
    disciplineResults: [],
    turnNumber: 1,
    ring: 'S',
    events: [],
    undoStack: [],
  };
  // The cast comes early: the fields still missing are added to this same object by the setup
  // below. `turnNumber` is set here and not there, so a new discipline does not reset it.
  const engine = start as TotalDartsEngine;
  setupTotalDartsPhase(match, engine, 0);
  return engine;
}
