/** What was deleted here must leave every device, and never come back from one. */
import type { LeagueCall } from '../http/call';
import { Packed } from '../http/packed';
import { refuse } from '../http/refusal';
import type { Db } from '../store/database';
import type { Deletion, Match, Night } from '../store/records';
import { expectOwnRevision } from '../store/revisions';
import { nightOf } from './nights';
import { asOnDevice } from './recognition';

function note(db: Db, { id, organizationId, clientId, sourceDeviceId }: Match | Night, more: Partial<Deletion>): void {
  db.deletions.insert({ id, organizationId, clientId, sourceDeviceId, ...more });
}

export const wasDeleted = ({ db, organizationId }: LeagueCall, kind: Deletion['kind'], id: string | null | undefined) =>
  Boolean(db.deletions.find({ organizationId, kind, id: id ?? '' }));

export function deleteMatchesOf(db: Db, night: Night): void {
  for (const match of db.matches.all({ nightId: night.id })) {
    const { localMatchId } = asOnDevice(db, match);
    db.results.remove({ matchId: match.id });
    db.submissions.remove({ matchId: match.id });
    db.matches.remove({ id: match.id });
    note(db, match, { kind: 'match', localMatchId, nightId: night.id });
  }
}

export function deleteNight(call: LeagueCall, onlyPractice = false) {
  if (!wasDeleted(call, 'night', call.params.night)) {
    const night = nightOf(call);
    if (onlyPractice && !night.practiceNight) refuse('not_a_practice_night');
    expectOwnRevision(call, night);
    deleteMatchesOf(call.db, night);
    call.db.nights.remove({ id: night.id });
    note(call.db, night, { kind: 'night' });
  }
  return { deleted: true, leagueNightId: call.params.night };
}

export const deletePracticeNight = (call: LeagueCall) => deleteNight(call, true);

export const listDeletions = ({ db, organizationId }: LeagueCall): Packed =>
  db.kept(organizationId, 'deletions', () => {
    const rows = (kind: Deletion['kind'], clientName: string) =>
      db.deletions
        .all({ organizationId, kind })
        .map(({ id, clientId, sourceDeviceId }) => ({ id, [clientName]: clientId, source_device_id: sourceDeviceId }));
    const [matches, nights] = [rows('match', 'client_match_id'), rows('night', 'client_league_night_id')];
    // Players are archived, never deleted.
    return new Packed(JSON.stringify({ players: [], matches, nights }));
  });
