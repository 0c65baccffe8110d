/** What was deleted here must leave every device, and never come back from one. */
import type { LeagueCall } from '../http/call';
import { Fields } from '../http/fields';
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

function remove(db: Db, night: Night): void {
  deleteMatchesOf(db, night);
  db.nights.remove({ id: night.id });
  note(db, night, { kind: 'night' });
}

/** Whether anybody has played in the night since the caller heard of the league, before an older copy was put back. */
export const isPlayedOn = ({ db, body }: LeagueCall, nightId: string): boolean =>
  db.matches.all({ nightId }).some(match => (match.startedAt ?? '') > (body.optionalText('heardAt') ?? ''));

/** An older copy of the data may have brought them back, or another device may still do so. */
export function deleteAgain(call: LeagueCall): void {
  const { db, organizationId } = call;
  for (const told of call.body.records('deletedNights').map(night => new Fields(night))) {
    const [id, clientId] = [told.uuid('leagueNightId'), told.uuid('clientLeagueNightId')];
    const night = db.nights.find({ id });
    // Another league's match may be told, too, and could not be deleted any more.
    if (db.deletions.find({ id }) || db.matches.find({ id })) continue;
    if (!night) db.deletions.insert({ id, organizationId, clientId, kind: 'night' });
    else if (night.organizationId === organizationId && !isPlayedOn(call, id)) remove(db, night);
  }
}

export function deleteNight(call: LeagueCall, onlyPractice = false) {
  if (!wasDeleted(call, 'night', call.params.night)) {
    const night = nightOf(call);
    if (onlyPractice && !night.practiceNight) refuse('not_a_practice_night');
    expectOwnRevision(call, night);
    remove(call.db, night);
  }
  return { deleted: true, leagueNightId: call.params.night };
}

export const deletePracticeNight = (call: LeagueCall) => deleteNight(call, true);

export function deletionsIn({ db, organizationId }: LeagueCall) {
  const rows = (kind: Deletion['kind'], clientName: string) =>
    db.deletions
      .all({ organizationId, kind })
      .map(({ id, clientId, sourceDeviceId }) => ({ id, [clientName]: clientId, source_device_id: sourceDeviceId }));
  // Players are archived, never deleted.
  return {
    players: [],
    matches: rows('match', 'client_match_id'),
    nights: rows('night', 'client_league_night_id'),
  };
}

export const listDeletions = (call: LeagueCall): Packed =>
  call.db.kept(call.organizationId, 'deletions', () => new Packed(JSON.stringify(deletionsIn(call))));
