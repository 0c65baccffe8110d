/** What a staged event says, whichever device tells it: by the league's ids, and without what nobody is shown. */
import type { Unchecked } from '../../../core/json';
import type { TournamentRecord } from '../../../data/records';
import { stagesOf } from '../records';
import type { RosterEntry } from './statistics';
import { TournamentView } from './view';

/** Unfinished play leaves it as it is. Two copies that say the same need not be sent to each other. */
export function wordsOf(event: Unchecked<TournamentRecord>, roster: readonly RosterEntry[]): string {
  const shared = new Map(roster.map(({ id, organizationPlayerId }) => [id, organizationPlayerId || id]));
  const who = (id: unknown) => (id ? (shared.get(id as string) ?? id) : null);
  const stages = stagesOf(event as TournamentRecord).map(stage => [
    stage.id,
    stage.status,
    TournamentView.matches(stage).map(match => [
      match.id,
      who(match.a),
      who(match.b),
      match.status === 'completed' && who(match.winnerId),
      match.completedAt || null,
      // A corrected score may have left winner and time as they were.
      match.vqOfficialResultRevision || 1,
    ]),
  ]);
  return JSON.stringify([event.name, event.date, event.status, stages]);
}
