/** Who throws, whose score it is, and how the turn passes. */
import type { CompetitorId, Id, MatchRecord, PlayerId } from '../../data/records';
import { vqNextUnfinishedIndex } from '../../domain/match/result/placements';
import { throwNext } from '../../domain/match/throwing/current-thrower';
import { resolveCurrentThrower, t641Advance } from '../../domain/sides/cursor';
import { t641IsTeamX01 } from '../../domain/sides/sides';
import { x01Engine } from './engine';

export interface Thrower {
  playerId: PlayerId;
  /** Two sides only. */
  sideId?: Id;
}

/** The player or the side that a turn scores for. */
export const scorerOf = ({ playerId, sideId }: Thrower): CompetitorId => sideId ?? playerId;

export function throwerOf(match: MatchRecord): Thrower {
  const slot = resolveCurrentThrower(match);
  if (slot) return { playerId: slot.playerId, sideId: slot.sideId };
  return { playerId: match.playerIds[x01Engine(match).activeIndex]! };
}

export function passTurn(match: MatchRecord): void {
  const engine = x01Engine(match);
  if (t641IsTeamX01(match)) t641Advance(match);
  else engine.activeIndex = vqNextUnfinishedIndex(match, engine.activeIndex);
}

/** Lets a player throw next; a member of a side from that member's next turn on. False for a stranger. */
export const giveTurnTo = (match: MatchRecord, playerId: PlayerId): boolean =>
  throwNext(match, playerId, match.engine!.turnCursor);
