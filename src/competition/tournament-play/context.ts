/** The tournament match that the scorer has open, and the night that stands in for its tournament there. */
import { seasonFor, today } from '../../core/clock';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { NightRecord, UiState } from '../../data/records';
import '../../domain/open-play';
import { type EventMatch, v35TournamentById, v50FindEventMatch } from '../../domain/tournaments/records';

/**
 * The stored context without its empty values, so that holders of this type need no further check
 * for null.
 */
export type CompetitionContext = NonNullable<UiState['competitionContext']>;

/**
 * Both the current kind and the context type must say tournament. The stored ids are then looked
 * up in the document at each call, so a tournament, stage or match that has gone gives null
 * instead of an old record.
 */
export function rcTournamentContext(): (EventMatch & { context: CompetitionContext }) | null {
  const { currentKind, competitionContext: context } = state.ui;
  if (currentKind !== 'tournament' || context?.contextType !== 'tournament') return null;
  const tournament = v35TournamentById(context.tournamentId);
  if (!tournament) return null;
  const {
    stage,
    match,
    index = 0,
  } = v50FindEventMatch(tournament, context.tournamentStageId, context.competitionMatchId);
  return stage && match ? { context, tournament, stage, match, index } : null;
}

/** Made anew at every call, around the tournament's own record of the match. */
ops.rcTournamentAdapter = () => {
  const live = rcTournamentContext();
  if (!live) return undefined;
  const { tournament, stage, match } = live;
  const { playerIds = [], type, status, winnerId } = match;
  const date = tournament.date || today();
  // The player lists are copies, but `matches` holds the tournament's own match object: what is
  // scored on it lands in the tournament directly. Changes to other fields of this night are lost,
  // since the next call builds another. The season is taken from the same date as the night,
  // today's if the tournament has none.
  const night = {
    id: `tournament:${tournament.id}`,
    mode: 'tournament',
    tournamentId: tournament.id,
    leagueId: tournament.leagueId || null,
    date,
    season: seasonFor(date),
    status: 'active',
    participantIds: [...playerIds],
    participants: playerIds.map((playerId, seat) => ({
      id: `tournament-seat-${seat}`,
      playerId,
      seatNumber: seat + 1,
      boardNumber: 1,
    })),
    stagePlans: [{ number: stage.number, type, participantIds: [...playerIds], status, winnerId }],
    matches: [match],
    currentMatchId: match.id,
    results: null,
  };
  return night as NightRecord;
};
