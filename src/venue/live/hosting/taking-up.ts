/** An imported backup has a live tournament as it was long ago. Its host leads it on from where the service has it. */
import { renamed } from '../../../core/json';
import { state } from '../../../data/document';
import type { MatchRecord, TournamentRecord } from '../../../data/records';
import { change } from '../../../data/save';
import { unstartMatch } from '../../../domain/match/taking-back/restart';
import { hostEntry, vq65SaveHost } from '../../../domain/tournaments/host-map';
import { v35TournamentById } from '../../../domain/tournaments/records';
import type { EventAnswer } from '../../../domain/tournaments/view/view';
import { TournamentView } from '../../../domain/tournaments/view/view';
import { client } from '../../client';
import { m22CanonicalPlayerToLocal } from '../../local-records';
import type { EventList } from '../answers';

interface HostedRecord extends EventAnswer {
  tournament: TournamentRecord;
}

/** The service keeps no darts. Those of the backup hold for what it has in the same state; the rest come with the results. */
function takeDarts(match: MatchRecord, own: MatchRecord | undefined): void {
  const isSame = own?.status === match.status && own.completedAt === match.completedAt;
  if (isSame && own.engine) Object.assign(match, own);
  else if (match.status === 'in-progress') unstartMatch(match);
  else if (match.vqOfficialResultId) match.vqOfficialResultRevision = 0;
}

function takeUp(own: TournamentRecord, hosted: HostedRecord): void {
  const ids = hosted.event.roster.map(
    ({ id, organizationPlayerId }) => [id, m22CanonicalPlayerToLocal(organizationPlayerId!) ?? id] as const,
  );
  const { event, tournament } = renamed(hosted, new Map(ids));
  const before = new Map(TournamentView.rows(own).map(({ match }) => [match.id, match]));
  for (const { match } of TournamentView.rows(tournament)) takeDarts(match, before.get(match.id));
  change(() =>
    state.tournaments!.splice(state.tournaments!.indexOf(own), 1, { ...tournament, logoData: own.logoData }),
  );
  vq65SaveHost(tournament, { event }, true);
}

export async function takeUpTournaments(): Promise<void> {
  const { events = [] } = await client().tournamentRequest<EventList>();
  for (const { eventId, localId } of events) {
    if (!v35TournamentById(localId) || hostEntry(localId!)) continue;
    const hosted = await client().tournamentRequest<HostedRecord>(`${eventId}/record`);
    const own = v35TournamentById(localId);
    if (own) takeUp(own, hosted);
  }
}
