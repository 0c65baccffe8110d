/**
 * What each family of games does in its own way in the life of a match. A family fills its place when it is loaded;
 * the first one that serves a match has it.
 */
import type { EngineRecord, GolfGame, MatchRecord, PlayerId } from '../../data/records';
import { matchTitle } from '../games/labels/match';
import type { Game } from '../sides/thrower';

export interface FamilyRules<Played extends Game = MatchRecord> {
  serves(match: Played): boolean;
  newEngine(match: Played): NonNullable<Played['engine']>;
  /** For families that play legs and sets. */
  legs?: LegRules<Played>;
  /** Drops what has been typed or thrown of the turn in progress. */
  clearTurn?(match: MatchRecord): void;
  /** Runs before the turn is given to another player by hand. */
  leaveTurn?(match: MatchRecord): void;
  /** For games that pass the turn themselves: takes a player who has got a place out of play. */
  retire?(match: MatchRecord, playerId: PlayerId): void;
  /** Whether a player has no turn left in a game that goes on, place or no place. */
  isOut?(match: MatchRecord, playerId: PlayerId): boolean;
  /** For games that take their win back without a snapshot. */
  canTakeBackWin?(match: MatchRecord): boolean;
  /** Undoes the action that won the match or the leg; false when that is no longer known. */
  takeBackWin?(match: MatchRecord): boolean;
  /** Keeps, of a match that has ended, only what takes back its winning action and the darts of that turn. */
  trimUndo?(match: MatchRecord): void;
}

interface LegRules<Played extends Game = MatchRecord> {
  /** For games that report a won leg to `completeMatch`: puts it into the match's legs. */
  record?(match: Played, winner: string): void;
  /** Sets the engine up for the given leg; its starter follows from the leg before. */
  reset(match: Played, legNumber: number): void;
  /** Who starts the leg after the running one, when players play for themselves. */
  nextStarter(match: Played): PlayerId | undefined;
}

export type EngineFamily =
  'x01' | 'standard-cricket' | 'mickey' | 'half-it-custom' | 'golf' | 'half-it' | 'total-darts' | 'challenge';

export const familyRules: { [Id in EngineFamily]: FamilyRules<Id extends 'golf' ? GolfGame : MatchRecord> | null } = {
  x01: null,
  'standard-cricket': null,
  mickey: null,
  'half-it-custom': null,
  golf: null,
  'half-it': null,
  'total-darts': null,
  challenge: null,
};

/** A family is only ever handed a game that it has said it serves. */
const rulesOf = <Played extends Game>(id: EngineFamily) => familyRules[id] as FamilyRules<Played> | null;

export const familyIdOf = (game: Game): EngineFamily | null =>
  (Object.keys(familyRules) as EngineFamily[]).find(id => rulesOf(id)?.serves(game)) ?? null;

export function familyOf<Played extends Game>(game: Played): FamilyRules<Played> | null {
  const id = familyIdOf(game);
  return id && rulesOf<Played>(id);
}

export function newEngine(match: MatchRecord): EngineRecord {
  const family = familyOf(match);
  if (!family) throw new Error(`${matchTitle(match)} cannot be scored here yet.`);
  return family.newEngine(match);
}
