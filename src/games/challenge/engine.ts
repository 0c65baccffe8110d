/** The record of a practice or party game: every dart and end of turn, and where each competitor stands after them. */
import { nameOf } from '../../data/document';
import type { CompetitorId, EngineRecord, Id, IsoTime, MatchRecord, OfOneFamily, PlayerId } from '../../data/records';
import type { Hit, Ring } from '../../domain/darts';
import { isTeamPlay, t65SideLabel, t65SideOf } from '../../domain/sides/sides';
import { t65Current } from '../../domain/sides/thrower';

declare module '../../data/records' {
  interface EngineRecord extends OfOneFamily<ChallengeFields> {}
  interface MatchLeg {
    /** Where everybody stood at its end. */
    scores?: ChallengeFields['player'];
  }
  interface MatchRecord {
    /** Set once the numbers of Killer have been confirmed. */
    ui6520KillerReady?: boolean;
  }
}

/** Where one player, or one side of a relay, stands. */
export interface ChallengePlayerState {
  score: number;
  /** Targets done, or attempts made. */
  progress: number;
  turns: number;
  darts: number;
  finished: boolean;
  /** Points left of a checkout, and the darts used on it. */
  remaining: number | null;
  attemptDarts: number;
  lives: number;
  killer: boolean;
  assignedNumber: string | null;
  successes: number;
  shanghais: number;
  /** Gotcha: the points of the open turn. */
  turnTotal: number;
  /** Around the Clock: hits on the current target. */
  targetHits?: number;
}

/** Who throws, and in a relay for which side. */
export interface Thrower {
  playerId: PlayerId;
  sideId?: Id;
}

interface Recorded extends Thrower {
  id: Id;
  turnNumber: number;
  timestamp: IsoTime;
}

export interface ChallengeDart extends Recorded, Hit {
  kind: 'dart';
  dartInTurn: number;
  target: string;
  matched: boolean;
  points: number;
  note?: string;
  remainingBefore?: number;
  remainingAfter?: number;
  checkout?: boolean;
  bust?: boolean;
  resetTo?: number;
}

interface TurnEnd extends Recorded {
  kind: 'end-turn';
}

export type ChallengeEvent = ChallengeDart | TurnEnd;

interface ChallengeFields {
  kind: 'challenge';
  game: string;
  activeIndex: number;
  dartsInTurn: number;
  /** One count for everyone, raised at every change of thrower. */
  turnNumber: number;
  events: ChallengeEvent[];
  ring: Ring;
  player: Record<CompetitorId, ChallengePlayerState>;
  completedOrder: CompetitorId[];
}
export type ChallengeEngine = EngineRecord & ChallengeFields;

export const challengeEngine = (match: MatchRecord) => match.engine as ChallengeEngine;

export const isDart = (event: ChallengeEvent): event is ChallengeDart => event.kind === 'dart';

/** Whose score a dart goes to. */
export const ownerOf = ({ sideId, playerId }: Thrower): CompetitorId => sideId ?? playerId;

export function throwerOf(match: MatchRecord): Thrower {
  const slot = isTeamPlay(match) && t65Current(match);
  if (slot) return { playerId: slot.playerId, sideId: slot.sideId };
  return { playerId: match.playerIds[challengeEngine(match).activeIndex ?? 0] ?? '' };
}

/** Where a competitor stands; without an id, the one who throws. */
export const standingOf = (match: MatchRecord, id = ownerOf(throwerOf(match))): ChallengePlayerState =>
  challengeEngine(match).player[id]!;

export const competitorName = (match: MatchRecord, id: CompetitorId): string =>
  isTeamPlay(match) ? t65SideLabel(t65SideOf(match, id)) : nameOf(id);

/** How many events belong to turns that are closed. Nothing writes into those any more. */
export const closedEvents = ({ events, turnNumber = 1 }: ChallengeEngine): number =>
  events.findLastIndex(event => event.turnNumber !== turnNumber) + 1;

/** The darts of the open turn. */
export function openDarts(match: MatchRecord): ChallengeDart[] {
  const engine = challengeEngine(match);
  return engine.events.slice(closedEvents(engine)).filter(isDart);
}
