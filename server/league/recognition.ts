/** A backup may be older than the ids by which the league knows its records. Its matches tell who and what they are. */
import { type JsonRecord, listOf, recordsIn } from '../../src/core/json';
import type { LeagueCall } from '../http/call';
import { payloadOf } from '../results/official';
import type { Db } from '../store/database';
import type { Match } from '../store/records';
import { templateOf } from '../venue/matches';

/** The match as the host's device has it. One that was played there alone tells that only with its result. */
function asOnDevice(db: Db, match: Match): JsonRecord {
  if (match.published) return templateOf(match);
  const result = db.results.find({ matchId: match.id });
  const { match: played, golf } = result ? payloadOf(db, result.submissionId) : {};
  return recordsIn([played ?? golf])[0] ?? {};
}

function recognised(db: Db, match: Match) {
  const own = asOnDevice(db, match);
  const players = listOf<string>(own.playerIds ?? own.participantIds);
  return {
    localMatchId: match.localMatchId ?? own.id,
    matchId: match.id,
    clientMatchId: match.clientId,
    revision: match.revision,
    status: match.status,
    leagueNightId: match.nightId,
    players: players.map((localId, place) => ({ localId, organizationPlayerId: match.participantIds[place] })),
  };
}

export function recogniseMatches({ db, organizationId, body }: LeagueCall) {
  const asked = new Set<unknown>(body.texts('localMatchIds'));
  const matches = asked.size ? db.matches.all({ organizationId }).map(match => recognised(db, match)) : [];
  return { matches: matches.filter(({ localMatchId }) => asked.has(localMatchId)) };
}
