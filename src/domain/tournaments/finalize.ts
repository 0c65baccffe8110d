/** The result of a match and all that follows from it in its event, together or not at all. */
import { nowISO } from '../../core/clock';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import { waitingChanges } from '../../data/gateway';
import type { MatchRecord, PlayerId, TournamentRecord } from '../../data/records';
import { recover } from '../../data/recovery/recovery';
import { commit, save } from '../../data/save';
import { refill } from '../match/taking-back/undo';
import { rcResolveEventKnockout } from './event-matches';
import { v47TournamentMatches } from './matches';
import { type EventStage, stagesOf, v35TournamentById, v50FindEventMatch } from './records';
import { v50AdvanceEvent } from './stages';

declare module '../../core/operations' {
  interface Operations {
    rcResolveTournamentProgress(tournament: TournamentRecord, stage: EventStage): void;
    rcFinalizeTournamentMatch(
      tournament: TournamentRecord,
      stage: EventStage,
      match: MatchRecord,
      winnerId: PlayerId,
      persist?: boolean,
    ): MatchRecord;
  }
}

ops.rcResolveTournamentProgress = (tournament, stage) => {
  // Winners have to be seated before the matches are decorated, because decorating copies the
  // sides into the fields that name the players. A stage without a knockout goes straight on to
  // advancing.
  const bracket = stage.knockout && rcResolveEventKnockout(stage.knockout);
  for (const match of bracket?.rounds?.flat() ?? []) ops.v50DecorateTournamentMatch(match, tournament, stage);
  v50AdvanceEvent(tournament);
};

/** Shallow copies are enough: advancing replaces fields, and never changes what they hold. */
function remember(tournament: TournamentRecord): () => void {
  // The event, its stages and their matches are each copied, and put back into the same objects,
  // so references held elsewhere stay good.
  const records: object[] = [tournament, ...stagesOf(tournament), ...v47TournamentMatches(tournament)];
  const copies = records.map(record => [record, { ...record }] as const);
  return () => {
    for (const [record, copy] of copies) refill(record, copy);
  };
}

/** Holds the page until the event has advanced: stored without that, it would have no next match. */
function recoverAdvance(tournamentId: string, stageId: string, matchId: string, winnerId: PlayerId): void {
  waitingChanges.drop();
  recover({
    mode: 'write',
    raw: () => JSON.stringify(state),
    // The records are looked up again by id, not held from the failed attempt. Passing false for
    // persist keeps a second failure from opening another recovery: it throws before save is
    // reached.
    beforeRetry() {
      const tournament = v35TournamentById(tournamentId);
      const { stage, match } = tournament ? v50FindEventMatch(tournament, stageId, matchId) : {};
      if (tournament && stage && match) ops.rcFinalizeTournamentMatch(tournament, stage, match, winnerId, false);
      save();
    },
    retry: () => commit(),
  });
}

ops.rcFinalizeTournamentMatch = (tournament, stage, match, winnerId, persist = true) => {
  // Tested before anything is written, so a wrong winner leaves the match as it was.
  if (!match.playerIds?.includes(winnerId)) throw new Error('Scorer winner is not a Tournament match participant.');
  // Finalizing the same winner again, as a retry does, keeps the first time of completion; another
  // winner gets a new one.
  const stands = match.status === 'completed' && match.winnerId === winnerId;
  Object.assign(match, { winnerId, status: 'completed', completedAt: (stands && match.completedAt) || nowISO() });
  // Taken after the result is set, so putting back undoes the advance but leaves the winner on the
  // match.
  const putBack = remember(tournament);
  try {
    ops.rcResolveTournamentProgress(tournament, stage);
  } catch (error) {
    putBack();
    // With persist false there is neither recovery nor saving, and both are up to the caller. The
    // error is passed on in either case.
    if (persist) recoverAdvance(tournament.id, stage.id, match.id, winnerId);
    throw error;
  }
  if (persist) save();
  return match;
};
