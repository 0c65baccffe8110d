/** Who takes part in a match. */
import { listOf, recordsIn } from '../../core/json';
import type { MatchRecord, PlayerId } from '../../data/records';
import { stableString } from './record';

declare module '../../data/records' {
  interface MatchRecord {
    /** The two places of a tournament match; empty while undecided. */
    a?: PlayerId | null;
    b?: PlayerId | null;
  }
}

export const distinctPlayerIds = (values: readonly unknown[]): PlayerId[] => [...new Set(values.filter(stableString))];

/** The members of both sides, else the players, else the two places of a tournament match. */
export function participantsForMatch(match: Partial<MatchRecord>): PlayerId[] {
  if (match.playMode === 'teams' && Array.isArray(match.sides)) {
    return distinctPlayerIds(recordsIn(match.sides).flatMap(side => listOf(side.playerIds)));
  }
  const players = listOf(match.playerIds);
  return distinctPlayerIds(players.length ? players : [match.a, match.b]);
}
