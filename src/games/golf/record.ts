/** The record of a Golf game, which is its own engine. It is stored and sent as it is: names and values are fixed. */
import type { Season } from '../../core/clock';
import { listOf } from '../../core/json';
import type { EnginePhase, GolfGame, Id, IsoTime, PlayerId } from '../../data/records';
import { isPaused, type LastTransition } from '../../domain/match/lifecycle';

interface GolfParticipant {
  id: Id;
  playerId: PlayerId;
  seatNumber: number;
  boardNumber: number;
}

export interface GolfDart {
  id: Id;
  gameId: Id;
  playerId: PlayerId;
  holeKey: string;
  target: string;
  /** 1 to 3, with gaps: a double may be reported as the third dart without the two before it. */
  dartNumber: number;
  resultType: string;
  baseScore: number | null;
  adjustedScore: number | null;
  waterHazard: boolean;
  fallout: boolean;
  label: string;
  timestamp: IsoTime;
  editedAt?: IsoTime;
}

/** What follows from one golfer's darts on one hole. */
export interface GolfHoleScore {
  bestBaseScore: number;
  bestDartScore: number;
  additionalDartPenalty: number;
  waterHazardPenalties: number;
  finalHoleScore: number;
  holeInOne: boolean;
  bestDartId: Id | null;
}

export interface GolfHoleResult extends GolfHoleScore {
  id: Id;
  gameId: Id;
  playerId: PlayerId;
  holeKey: string;
  holeNumber: number | null;
  target: string;
  /** A statistic, not a count: whoever stops without a double has used three. */
  dartsThrown: number;
  completed: true;
  completedAt: IsoTime;
  editedAt?: IsoTime;
}

export interface GolfTotals {
  front: number;
  back: number;
  playoff: number;
  total: number;
  hio: number;
  hazards: number;
  holes: number;
}

export interface GolfResultRow extends GolfTotals {
  playerId: PlayerId;
  position: number;
  winner: boolean;
  /** Of a result that the host has typed in, in place of the totals. */
  measurement?: string;
}

export interface GolfStanding extends GolfResultRow {
  /** Legs, or sets where these are played; absent of a single course. */
  won?: number;
}

export interface GolfLegRecord {
  id: Id;
  number: number;
  winnerId: PlayerId;
  golfFormat: string;
  results: GolfResultRow[];
  darts: GolfDart[];
  holeResults: GolfHoleResult[];
  completedAt: IsoTime;
}

/** Only where the game stands among its legs and sets. */
export interface GolfEngine {
  kind: 'golf';
  phase?: EnginePhase;
  legNumber?: number;
  setNumber?: number;
  /** The order in which the first hole of this leg was thrown. */
  openingOrder?: PlayerId[];
}

declare module '../../data/records' {
  interface GolfGame {
    leagueStageNumber?: number | null;
    season?: Season;
    boardNumber?: number;
    participantIds: PlayerId[];
    participants?: GolfParticipant[];
    /** "1" to "20", then "B1", "B2" and so on at the Bull. */
    currentHoleKey: string;
    currentTarget: string;
    phase: 'regular' | 'playoff';
    playoffRequired: boolean;
    playoffRound: number;
    activePlayoffIds: PlayerId[];
    /** The order on the hole that is being played. */
    currentTurnOrder: PlayerId[];
    currentPlayerIndex: number;
    /** Everyone on the hole has a result. */
    roundComplete: boolean;
    darts: GolfDart[];
    holeResults: GolfHoleResult[];
    finalResults: GolfResultRow[] | null;
    createdAt: IsoTime;
    completedAt: IsoTime | null;
    /** Older games have none, and are of 18 holes. */
    golfFormat?: string;
    throwOrder?: PlayerId[];
    winnerId?: PlayerId | null;

    /** These only on games that were started from the setup. */
    matchFormat?: MatchFormat;
    bestOf?: number;
    engine?: GolfEngine;
    legWins?: Tally;
    setWins?: Tally;
    currentSetLegWins?: Tally;
    legs?: GolfLegRecord[];
    lastTransition?: LastTransition | null;
  }
}

/** Whether the hole can be scored and corrected: the game is not over, and does not wait for its next leg. */
export const isGolfInPlay = (game: GolfGame): boolean => game.status === 'active' && !isPaused(game);

export const currentGolfPlayer = (game: GolfGame): PlayerId | undefined =>
  game.currentTurnOrder?.[game.currentPlayerIndex ?? 0];

const onHole = (playerId: PlayerId | undefined, holeKey: unknown) => (entry: GolfDart | GolfHoleResult) =>
  entry.playerId === playerId && String(entry.holeKey) === String(holeKey);

export const golfResult = (
  game: GolfGame,
  playerId: PlayerId | undefined,
  holeKey: unknown = game.currentHoleKey,
): GolfHoleResult | undefined => listOf<GolfHoleResult>(game.holeResults).find(onHole(playerId, holeKey));

/** In the order they were entered. */
export const golfPlayerDarts = (
  game: GolfGame,
  playerId: PlayerId | undefined,
  holeKey: unknown = game.currentHoleKey,
): GolfDart[] => listOf<GolfDart>(game.darts).filter(onHole(playerId, holeKey));
