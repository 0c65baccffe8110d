/** A backup may be older than the ids by which the league knows its records. Its matches tell who and what they are. */
import { listOf, recordsIn } from '../../src/core/json';
import type { LeagueCall } from '../http/call';
import { payloadOf } from '../results/official';
import type { Db } from '../store/database';
import type { Deletion, Match } from '../store/records';
import { templateOf } from '../venue/matches';

/** The match as the host's device has it. One that was played there alone tells that only with its result. */
export function asOnDevice(db: Db, match: Match): { localMatchId: string | null; playerIds: string[] } {
  const result = match.published ? undefined : db.results.find({ matchId: match.id });
  const { match: played, golf } = result ? payloadOf(db, result.submissionId) : { match: templateOf(match) };
  const { id, playerIds, participantIds } = recordsIn([played ?? golf])[0] ?? {};
  return {
    localMatchId: match.localMatchId ?? (typeof id === 'string' ? id : null),
    playerIds: listOf(playerIds ?? participantIds),
  };
}

function recognised(db: Db, match: Match) {
  const { localMatchId, playerIds } = asOnDevice(db, match);
  return {
    localMatchId,
    matchId: match.id,
    clientMatchId: match.clientId,
    revision: match.revision,
    status: match.status,
    leagueNightId: match.nightId,
    players: playerIds.map((localId, place) => ({ localId, organizationPlayerId: match.participantIds[place] })),
  };
}

const deleted = ({ localMatchId, id, clientId, nightId }: Deletion) => ({
  localMatchId,
  matchId: id,
  clientMatchId: clientId,
  revision: null,
  status: 'deleted',
  leagueNightId: nightId,
  players: [],
});

export function recogniseMatches({ db, organizationId, body }: LeagueCall) {
  const asked = new Set<unknown>(body.texts('localMatchIds'));
  const matches = !asked.size
    ? []
    : [
        ...db.deletions.all({ organizationId, kind: 'match' }).map(deleted),
        ...db.matches.all({ organizationId }).map(match => recognised(db, match)),
      ];
  return { matches: matches.filter(({ localMatchId }) => asked.has(localMatchId)) };
}
