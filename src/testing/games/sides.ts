import type { EngineRecord, MatchRecord, TurnSlot } from '../../data/records';
import { t641LegTurnOrder } from '../../domain/sides/order';
import { isX01, sideMembers } from '../../domain/sides/sides';
import { aMatch } from '../documents';

/** A match between two sides named by their members: `aSidedMatch('a b', 'c')`. */
export function aSidedMatch(first: string, second: string, change: Partial<MatchRecord> = {}): MatchRecord {
  const sides = Object.entries({ one: first, two: second }).map(([id, members]) => ({
    id,
    playerIds: members.split(' '),
    displayName: null,
    competitionEntryId: null,
  }));
  return aMatch('m', { playMode: 'teams', sides, playerIds: sideMembers(sides), legWins: {}, ...change });
}

/** Gives a match between sides the engine of its first leg. */
export function startSides(match: MatchRecord, engine: Partial<EngineRecord> = {}): MatchRecord {
  match.status = 'in-progress';
  match.engine = {
    kind: isX01(match) ? 'x01' : match.type,
    undoStack: [],
    teamMode: true,
    legNumber: 1,
    turnOrder: t641LegTurnOrder(match),
    turnCursor: 0,
    activeIndex: 0,
    ...engine,
  };
  return match;
}

export const throwers = (order: readonly TurnSlot[]): string => order.map(turn => turn.playerId).join(' ');
