/** A backup may be older than the ids by which the league knows its records. Its matches tell who and what they are. */
import type { LeagueCall } from '../http/call';
import { payloadOf } from '../results/official';
import { identities, playedIn } from '../results/score';
import type { Db } from '../store/database';
import type { Deletion, Match } from '../store/records';
import { templateOf } from '../venue/matches';

/**
 * A score of an earlier version names its players by their places alone, and these may have changed since the match was
 * reported. Only the winner is known under both ids.
 */
function provenBy(localId: string, id: string, players: Map<string, string>): Map<string, string> {
  const other = [...players].find(pair => pair[1] === id)?.[0];
  if (players.get(localId) === id || !other) return players;
  return new Map([[localId, id], ...(players.size === 2 ? [[other, players.get(localId)!] as const] : [])]);
}

/** The match as the host's device has it. One that was played there alone tells that only with its result. */
export function asOnDevice(db: Db, match: Match): { localMatchId: string | null; players: Map<string, string> } {
  const wasAlone = !match.published || match.matchConfig?.playedAlone;
  const result = wasAlone ? db.results.find({ matchId: match.id }) : undefined;
  const played = (result && playedIn(payloadOf(db, result.submissionId))) ?? templateOf(match);
  const players = identities(match, played);
  const winner = result && !played.vqParticipantMap && db.submissions.find({ id: result.submissionId })?.winnerId;
  return {
    localMatchId: match.localMatchId ?? (typeof played.id === 'string' ? played.id : null),
    players: winner ? provenBy(String(played.winnerId), winner, players) : players,
  };
}

function recognised(db: Db, match: Match) {
  const { localMatchId, players } = asOnDevice(db, match);
  return {
    localMatchId,
    matchId: match.id,
    clientMatchId: match.clientId,
    revision: match.revision,
    status: match.status,
    leagueNightId: match.nightId,
    players: [...players].map(([localId, organizationPlayerId]) => ({ localId, organizationPlayerId })),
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
