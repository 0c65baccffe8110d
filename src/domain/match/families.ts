/**
 * What each family of games does in its own way in the life of a match. A family fills its place when it is loaded;
 * the first one that serves a match has it.
 */
import type { EngineRecord, MatchRecord, PlayerId } from '../../data/records';
import { matchTitle } from '../games/match-labels';

export interface FamilyRules {
  serves(match: MatchRecord): boolean;
  newEngine(match: MatchRecord): EngineRecord;
  /** For families that play legs and sets. */
  legs?: LegRules;
  /** Drops what has been typed or thrown of the turn in progress. */
  clearTurn?(match: MatchRecord): void;
  /** Undoes the action that won the match or the leg; false when that is no longer known. */
  takeBackWin?(match: MatchRecord): boolean;
  /** Keeps, of a match that has ended, only what takes back its winning action and the darts of that turn. */
  trimUndo?(match: MatchRecord): void;
}

export interface LegRules {
  /** For games that report a won leg to `completeMatch`: puts it into the match's legs. */
  record?(match: MatchRecord, winner: string): void;
  /** Sets the engine up for the given leg; its starter follows from the leg before. */
  reset(match: MatchRecord, legNumber: number): void;
  /** Who starts the leg after the running one, when players play for themselves. */
  nextStarter(match: MatchRecord): PlayerId | undefined;
}

export type FamilyId =
  'x01' | 'standard-cricket' | 'mickey' | 'half-it-custom' | 'golf' | 'half-it' | 'total-darts' | 'challenge';

export const familyRules: Record<FamilyId, FamilyRules | null> = {
  x01: null,
  'standard-cricket': null,
  mickey: null,
  'half-it-custom': null,
  golf: null,
  'half-it': null,
  'total-darts': null,
  challenge: null,
};

export const familyIdOf = (match: MatchRecord): FamilyId | null =>
  (Object.keys(familyRules) as FamilyId[]).find(id => familyRules[id]?.serves(match)) ?? null;

export const familyOf = (match: MatchRecord): FamilyRules | null => {
  const id = familyIdOf(match);
  return id && familyRules[id];
};

export function newEngine(match: MatchRecord): EngineRecord {
  const family = familyOf(match);
  if (!family) throw new Error(`${matchTitle(match)} cannot be scored here yet.`);
  return family.newEngine(match);
}
