/** The host's device runs a tournament, and sends it to the service whenever a result or its structure changes. */
import { clock } from '../../../core/clock';
import { clone, listOf } from '../../../core/json';
import { state } from '../../../data/document';
import type { Id, MatchRecord, TournamentRecord } from '../../../data/records';
import { hostEntry, vq65SaveHost } from '../../../domain/tournaments/host-map';
import { stagesOf } from '../../../domain/tournaments/records';
import { v50EventChampion } from '../../../domain/tournaments/stages';
import type { EventAnswer } from '../../../domain/tournaments/view/view';
import { TournamentView } from '../../../domain/tournaments/view/view';
import { toast } from '../../../page/toast';
import { pageHidden } from '../../../sync/memory';
import { client, codeOf, sync } from '../../client';
import { say } from '../texts';

function keepOnlyVisits(match: MatchRecord): void {
  const { engine, status } = match;
  for (const field of ['engine', 'finishUndo', 'undoStack']) Reflect.deleteProperty(match, field);
  if (engine && status === 'completed')
    Object.assign(match, { engine: { kind: engine.kind, visits: listOf(engine.visits) } });
}

export function vq65Snapshot(tournament: TournamentRecord): TournamentRecord {
  const { logoData: _logo, liveDraw: _draw, ...rest } = tournament;
  const copy = clone(rest) as TournamentRecord;
  for (const { match } of TournamentView.rows(copy)) keepOnlyVisits(match);
  // Decided here, and counted anew by nobody else.
  return Object.assign(copy, { championId: v50EventChampion(tournament) });
}

export async function vq65Publish(
  tournament: TournamentRecord | null | undefined,
  restored?: { expectedRevision: number; eventId: Id; revealed: number },
): Promise<EventAnswer> {
  if (!tournament?.eventVersion || tournament.leagueId) throw new Error(say('Choose a standalone tournament.'));
  const entry = hostEntry(tournament.id);
  const roster = entry?.roster ?? (await client().prepareTournamentPlayers(tournament.playerIds ?? []));
  const expected = entry?.revision !== undefined && { expectedRevision: entry.revision };
  const body = { tournament: vq65Snapshot(tournament), roster, ...expected, ...restored };
  const answer = await client().tournamentRequest<EventAnswer>('', 'POST', body);
  vq65SaveHost(tournament, answer, true);
  return answer;
}

/**
 * After the service was put back to an older copy, in which it may be missing, or its draw not have come so far. Only an
 * open one takes its matches; the publisher then tells its end.
 */
export async function restoreTournament(tournament: TournamentRecord): Promise<void> {
  const { eventId, revealed } = hostEntry(tournament.id) ?? {};
  if (eventId)
    await vq65Publish({ ...tournament, status: 'active' }, { expectedRevision: 0, eventId, revealed: revealed! });
}

/** Darts of an unfinished match leave it as it is. */
const signatureOf = (tournament: TournamentRecord): string =>
  JSON.stringify([
    tournament.name,
    tournament.status,
    stagesOf(tournament).map(stage => [
      stage.id,
      stage.status,
      TournamentView.matches(stage).map(({ id, a, b, status, winnerId, completedAt }) => [
        id,
        a,
        b,
        status === 'completed' ? winnerId : null,
        completedAt,
      ]),
    ]),
  ]);

const [TICK, BACK_OFF] = [10_000, 30_000];

export function startPublisher(): void {
  const published = new Map<Id, string>();
  let [busy, notBefore] = [false, 0];

  const hasNews = (tournament: TournamentRecord) => {
    const entry = tournament.leagueId ? undefined : hostEntry(tournament.id);
    return entry && (entry.revision === 0 || signatureOf(tournament) !== published.get(tournament.id));
  };

  async function publishOne(): Promise<void> {
    if (busy || pageHidden() || clock.steady() < notBefore) return;
    const tournament = state.tournaments?.find(hasNews);
    if (!tournament || !sync()?.networkOnline?.()) return;
    // Taken now: a result that comes while the request is away has not been sent.
    const signature = signatureOf(tournament);
    busy = true;
    try {
      await vq65Publish(tournament);
      published.set(tournament.id, signature);
    } catch (error) {
      notBefore = clock.steady() + BACK_OFF;
      if (codeOf(error) === 'stale_revision') {
        toast(
          say('Another host updated this event. Local changes are kept; do not overwrite the newer event.'),
          'bust',
        );
      }
    } finally {
      busy = false;
    }
  }

  setInterval(publishOne, TICK);
}
