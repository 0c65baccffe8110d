/** What a game tells the engine. It is written once, for players and for the sides of a relay. */

import type { CompetitorId, MatchRecord } from '../../../data/records';
import { USUAL_ROUNDS } from '../../../domain/games/challenge-games';
import type { Section } from '../../../domain/games/options';
import type { ChallengeDart, ChallengePlayerState } from '../engine';
import { challengeMatches } from '../targets';

interface Throwing {
  match: MatchRecord;
  /** The player or the side that throws, and where it stands. */
  id: CompetitorId;
  own: ChallengePlayerState;
  relay: boolean;
}

/** A dart that is being recorded; it is not in the log yet, and not counted. */
export interface Throw extends Throwing {
  dart: ChallengeDart;
}

/** A turn that is being closed; it has been counted. */
export interface Turn extends Throwing {
  target: string;
  darts: ChallengeDart[];
  hits: ChallengeDart[];
  /** Writes into the turn's last dart what the turn came to. */
  report(fields: Pick<Partial<ChallengeDart>, 'note' | 'points'>): void;
}

export interface Outcome {
  endsTurn?: true;
  /** Has won the game, or under Finish All a place. */
  winner?: CompetitorId;
}

// biome-ignore lint/suspicious/noConfusingVoidType: most rules decide nothing
type Decided = Outcome | void;

export interface GameRules {
  /** What differs from a start with nothing. */
  seed?(match: MatchRecord, id: CompetitorId): Partial<ChallengePlayerState>;
  /** In a form that `challengeMatches` knows; no dart counts for any other. */
  target(match: MatchRecord, own: ChallengePlayerState): string;
  /** The turns of each competitor; without one, the rounds chosen for the match. */
  limit?(match: MatchRecord): number;
  dart?(thrown: Throw): Decided;
  turnEnd?(turn: Turn): Decided;
  /** Asked after every turn; without one, a competitor has finished when the limit is reached. */
  done?(own: ChallengePlayerState, match: MatchRecord): boolean;
  /** Higher is better; without one, the score. */
  rank?(own: ChallengePlayerState, relay: boolean): number;
  /** A third dart does not close the turn even in a replay: only the end of the turn that follows it does. */
  closesOnCommit?(relay: boolean): boolean;
  /** One UNDO after NEXT PLAYER brings back just the darts that were thrown. It does so in every relay. */
  undoesWholeCommit?: true;
}

export const UNLIMITED = Number.POSITIVE_INFINITY;

export function roundsOf({ maxRounds }: MatchRecord): number {
  const rounds = Number(maxRounds ?? Number.NaN);
  return rounds >= 0 ? rounds || UNLIMITED : USUAL_ROUNDS;
}

/** A dart that counts for its target adds these points to the score. */
export function credit({ own, dart }: Throw, points: number, section?: Section): void {
  dart.matched = challengeMatches(dart, dart.target, section);
  if (!dart.matched) return;
  dart.points = points;
  own.score += points;
}

export const creditValue = (thrown: Throw): void => credit(thrown, thrown.dart.value);

/** A list that was saved with the match, when there is one. */
export const savedOr = <T>(saved: T[] | null | undefined, otherwise: T[]): T[] => (saved?.length ? saved : otherwise);
