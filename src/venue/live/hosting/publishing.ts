/** What a host's device tells the league of a tournament. */
import { clone, listOf } from '../../../core/json';
import { rememberedMap } from '../../../core/memory';
import { state } from '../../../data/document';
import type { Id, MatchRecord, TournamentRecord } from '../../../data/records';
import { forgetHostRevisions, hostEntry, type Said, vq65SaveHost } from '../../../domain/tournaments/host-map';
import { v50EventChampion } from '../../../domain/tournaments/stages';
import type { RosterEntry } from '../../../domain/tournaments/view/statistics';
import type { EventAnswer } from '../../../domain/tournaments/view/view';
import { TournamentView } from '../../../domain/tournaments/view/view';
import { wordsOf } from '../../../domain/tournaments/view/words';
import { hashObject } from '../../../sync/queue/views';
import { client } from '../../client';
import { say } from '../texts';

function keepOnlyVisits(match: MatchRecord): void {
  const { engine, status } = match;
  for (const field of ['engine', 'finishUndo', 'undoStack', 'vqAwaitsDarts']) Reflect.deleteProperty(match, field);
  if (engine && status === 'completed')
    Object.assign(match, { engine: { kind: engine.kind, visits: listOf(engine.visits) } });
}

export function vq65Snapshot(tournament: TournamentRecord): TournamentRecord {
  const { logoData: _logo, liveDraw: _draw, ...rest } = tournament;
  const copy = clone(rest) as TournamentRecord;
  for (const { match } of TournamentView.rows(copy)) keepOnlyVisits(match);
  // Decided here, and counted anew by nobody else.
  const championId = v50EventChampion(tournament);
  return Object.assign(copy, championId && { championId });
}

/** Two copies that say the same are one, whatever else their devices have added. */
export const saidBy = (tournament: TournamentRecord, roster: RosterEntry[]): Said => ({
  name: tournament.name,
  date: tournament.date,
  all: hashObject(wordsOf(tournament, roster)),
});

/** They may have been renamed since the league was first told of them. */
const asCalledNow = <Entry extends RosterEntry>(entry: Entry): Entry => ({
  ...entry,
  displayName: state.players.find(({ id }) => id === entry.id)?.displayName || entry.displayName,
});

export const toldSinceStart = rememberedMap<Id, true>();

export async function vq65Publish(
  tournament: TournamentRecord | null | undefined,
  restored?: { expectedRevision: number; eventId: Id; revealed: number },
): Promise<EventAnswer> {
  if (!tournament?.eventVersion || tournament.leagueId) throw new Error(say('Choose a standalone tournament.'));
  const entry = hostEntry(tournament.id);
  const roster =
    entry?.roster.map(asCalledNow) ?? (await client().prepareTournamentPlayers(tournament.playerIds ?? []));
  const expected = entry?.revision !== undefined && { expectedRevision: entry.revision };
  const body = { tournament: vq65Snapshot(tournament), roster, ...expected, ...restored };
  // Taken now: a result that comes while the request is away has not been sent.
  const told = { roster, said: saidBy(tournament, roster) };
  const answer = await client().tournamentRequest<EventAnswer>('', 'POST', body);
  vq65SaveHost(tournament, answer, true, told);
  toldSinceStart.set(tournament.id, true);
  return answer;
}

/**
 * After the service was put back to an older copy, in which it may be missing, or its draw not have come so far. Only an
 * open one takes its matches; the publisher then tells its end.
 */
export async function restoreTournament(tournament: TournamentRecord): Promise<void> {
  const { eventId, revealed } = hostEntry(tournament.id) ?? {};
  if (!eventId) return;
  // Where another device of the host has told of it since, this one's results go on top.
  forgetHostRevisions();
  try {
    await vq65Publish({ ...tournament, status: 'active' }, { expectedRevision: 0, eventId, revealed: revealed! });
  } finally {
    // By the code that it had, its scorers come in again.
    if (tournament.status === 'active') await client().tournamentRequest(`${eventId}/join-access`, 'POST', {});
  }
}
