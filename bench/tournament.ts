import { ops } from '../src/core/operations';
import '../src/competition/tournament-play';
import { state } from '../src/data/document';
import '../src/games/x01/family';
import { anEvent, matchesOf } from '../src/testing/tournaments';

/** A stored document with a tournament of one stage: on its page, or with its first match in the scorer. */
export function tournamentDocument(type: string, size: number, scoring = false): string {
  const event = anEvent(size, { type, gameChoice: '301:1' });
  const { id, tournamentStageId } = matchesOf(event)[0]!;
  Object.assign(state.ui, { page: 'tournament-detail', tournamentId: event.id });
  if (scoring) ops.rcOpenTournamentMatch(event.id, String(tournamentStageId), id);
  return JSON.stringify(state);
}
