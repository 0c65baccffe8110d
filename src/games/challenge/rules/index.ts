/** The table of all games, and what is read from it. */
import { fieldsOf, isRecord, type JsonRecord } from '../../../core/json';
import type { CompetitorId, MatchRecord } from '../../../data/records';
import type { ChallengeId } from '../../../domain/games/challenge-games';
import { hfOrder } from '../../../domain/sides/order';
import { competitorIds, isTeamPlay } from '../../../domain/sides/sides';
import { type ChallengeEngine, type ChallengePlayerState, challengeEngine, standingOf } from '../engine';
import { CHECKOUTS } from './checkouts';
import { DRILLS } from './drills';
import { type GameRules, roundsOf, UNLIMITED } from './game';
import { KILLER, killer } from './killer';
import { PARTY } from './party';
import { RACES } from './races';

const TABLE: Record<ChallengeId, GameRules> = { ...DRILLS, ...CHECKOUTS, ...RACES, ...PARTY, [KILLER]: killer };
const GAMES = new Map<unknown, GameRules>(Object.entries(TABLE));

/** A game that this version does not know has its darts recorded, and no more. */
const UNKNOWN: GameRules = { target: () => 'Board' };

export const gameOf = (match: MatchRecord): GameRules => GAMES.get(match.challengeGame) ?? UNKNOWN;

export const isCheckoutDrill = ({ challengeGame = '' }: MatchRecord): boolean =>
  Object.hasOwn(CHECKOUTS, challengeGame);

/** Of a player or a side; without one, of whoever throws. */
export const challengeTarget = (match: MatchRecord, id?: CompetitorId): string =>
  gameOf(match).target(match, standingOf(match, id));

/** The turns that each competitor has; infinite where the game sets no end to them. */
export const challengeLimit = (match: MatchRecord): number => (gameOf(match).limit ?? roundsOf)(match);

export const isUnlimited = (match: MatchRecord): boolean => challengeLimit(match) === UNLIMITED;

export const challengeLimitLabel = (match: MatchRecord): string =>
  isUnlimited(match) ? 'Unlimited' : String(challengeLimit(match));

export function challengeRanking(match: MatchRecord, id: CompetitorId): number {
  const own = standingOf(match, id);
  return gameOf(match).rank?.(own, isTeamPlay(match)) ?? own.score;
}

const challengePlayerSeed = (match: MatchRecord, id: CompetitorId): ChallengePlayerState => ({
  score: 0,
  progress: 0,
  turns: 0,
  darts: 0,
  finished: false,
  remaining: null,
  attemptDarts: 0,
  lives: 0,
  killer: false,
  assignedNumber: null,
  successes: 0,
  shanghais: 0,
  turnTotal: 0,
  ...gameOf(match).seed?.(match, id),
});

const beforeTheFirstDart = () => ({
  activeIndex: 0,
  dartsInTurn: 0,
  turnNumber: 1,
  events: [],
  undoStack: [],
  completedOrder: [],
  ring: 'S' as const,
});

/** For players, or for the two sides of a relay; the first of either stands first in `playerIds`. */
export const newChallengeEngine = (match: MatchRecord): ChallengeEngine => ({
  kind: 'challenge',
  game: match.challengeGame ?? '',
  ...beforeTheFirstDart(),
  player: Object.fromEntries(competitorIds(match).map(id => [id, challengePlayerSeed(match, id)])),
  ...(isTeamPlay(match) && { teamMode: true, turnOrder: hfOrder(match), turnCursor: 0, decider: null }),
});

/** Gives the engine of a stored match what it lacks to be played on. A missing `remaining` is the whole target. */
export function completeChallengeEngine(match: MatchRecord): void {
  const fill = (record: JsonRecord, lacking: object) => {
    for (const [field, value] of Object.entries(lacking)) record[field] ??= value;
  };
  const engine = challengeEngine(match);
  fill(fieldsOf(engine), beforeTheFirstDart());
  for (const [id, own] of Object.entries(engine.player ?? {})) {
    if (isRecord(own)) fill(own, { ...challengePlayerSeed(match, id), remaining: null });
  }
}
