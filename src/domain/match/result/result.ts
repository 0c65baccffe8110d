/** The one form in which the outcome of any match is kept and handed on. */
import { clone, isRecord, type JsonRecord } from '../../../core/json';
import type { CompetitorId, Id, IsoTime, MatchRecord, PlayerId, Tally } from '../../../data/records';
import { isTeamPlay } from '../../sides/sides';
import { canonicalStatus, contextOf, type MatchContext } from '../facts';

export interface MatchResult {
  matchId: Id | null;
  winnerParticipantId: PlayerId | null;
  winnerSideKey: Id | null;
  loserParticipantId: PlayerId | null;
  loserSideKey: Id | null;
  scoreSummary: JsonRecord;
  legs: Tally;
  sets: Tally;
  gameSummary: JsonRecord;
  completedAt: IsoTime | null;
  competitionContext: MatchContext;
}

declare module '../../../data/records' {
  interface MatchRecord {
    /** Of the latest completion; it counts only while the match is completed. */
    result?: MatchResult | null;
  }
}

export const createResult = (input: Partial<MatchResult> = {}): MatchResult => ({
  matchId: input.matchId || null,
  winnerParticipantId: input.winnerParticipantId || null,
  winnerSideKey: input.winnerSideKey || null,
  loserParticipantId: input.loserParticipantId || null,
  loserSideKey: input.loserSideKey || null,
  scoreSummary: clone(input.scoreSummary ?? {}),
  legs: clone(input.legs ?? {}),
  sets: clone(input.sets ?? {}),
  gameSummary: clone(input.gameSummary ?? {}),
  completedAt: input.completedAt || null,
  competitionContext: clone(input.competitionContext ?? ({} as MatchContext)),
});

/** What the record itself counts. */
export const countsOf = ({ legWins = {}, setWins = {}, winnerId, winnerSideId }: Partial<MatchRecord>) => ({
  scoreSummary: clone({ legWins, setWins, winnerId: winnerId || null, winnerSideId: winnerSideId || null }),
  legs: clone(legWins),
  sets: clone(setWins),
});

/** The result of a record as it stands; null while nobody has won. */
export function resultOf(record: Partial<MatchRecord>, given: Partial<MatchResult> = {}): MatchResult | null {
  if (canonicalStatus(record) === 'completed' && isRecord(record.result)) return clone(record.result);
  const winnerParticipantId = given.winnerParticipantId || record.winnerId || null;
  const winnerSideKey = given.winnerSideKey || record.winnerSideId || null;
  if (!winnerParticipantId && !winnerSideKey && record.status !== 'completed') return null;
  return createResult({
    matchId: record.id,
    completedAt: record.completedAt,
    competitionContext: contextOf(record),
    ...countsOf(record),
    ...given,
    winnerParticipantId,
    winnerSideKey,
  });
}

/** The result that names this winner. */
export const resultFor = (match: MatchRecord, winner: CompetitorId): MatchResult =>
  resultOf(match, isTeamPlay(match) ? { winnerSideKey: winner } : { winnerParticipantId: winner })!;
