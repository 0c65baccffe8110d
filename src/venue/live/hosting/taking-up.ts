/**
 * A tournament belongs to its league, and a host's device takes it as the league has it. What was entered here and has
 * never arrived is put on top, and goes up from there.
 */
import { renamed } from '../../../core/json';
import { ops } from '../../../core/operations';
import { nameOf, state } from '../../../data/document';
import type { Id, MatchRecord, TournamentRecord } from '../../../data/records';
import { save } from '../../../data/save';
import { firstId } from '../../../domain/tournaments/event-matches';
import { hostEntry, vq65SaveHost } from '../../../domain/tournaments/host-map';
import { v50EventStageMatches } from '../../../domain/tournaments/matches';
import { stagesOf, v35TournamentById } from '../../../domain/tournaments/records';
import type { RosterEntry } from '../../../domain/tournaments/view/statistics';
import type { EventAnswer } from '../../../domain/tournaments/view/view';
import { TournamentView } from '../../../domain/tournaments/view/view';
import { toast } from '../../../page/toast';
import type { HostedTournament } from '../../../sync/backend/answers';
import { tryTo } from '../../../sync/backend/in-turn';
import { SHARED_PREFIX } from '../../../sync/queue/players';
import { client } from '../../client';
import { m22CanonicalPlayerToLocal } from '../../local-records';
import { saidBy, vq65Publish } from './publishing';

interface HostedRecord extends EventAnswer {
  tournament: TournamentRecord;
}

const isSamePair = (one: MatchRecord, other: MatchRecord) => one.a === other.a && one.b === other.b;
const isRunning = ({ engine, winnerId }: MatchRecord) => Boolean(engine) && !winnerId;
const isPlayed = ({ engine, completedAt }: MatchRecord) => Boolean(engine || completedAt);

/** The service keeps no darts. Those held here are of what it has in the same state; the rest come with the results. */
function takeDarts(match: MatchRecord, own: MatchRecord | undefined): void {
  const isSame =
    own?.id === match.id &&
    isSamePair(own, match) &&
    own.status === match.status &&
    own.completedAt === match.completedAt;
  if (isSame && own.engine) Object.assign(match, own);
  else if (match.vqOfficialResultId) match.vqAwaitsDarts = true;
}

/** Answers the matches that have come to something else in the league. */
function putOnTop(own: Map<Id, MatchRecord>, hasNews: boolean, tournament: TournamentRecord): MatchRecord[] {
  const overruled: MatchRecord[] = [];
  for (const stage of stagesOf(tournament)) {
    for (const match of v50EventStageMatches(stage)) {
      const here = own.get(firstId(match.id));
      const isLater = Boolean(here) && here!.id.length > match.id.length;
      if (!here || !(isRunning(here) || (hasNews && (isLater || isPlayed(here))))) continue;
      const isOfferedAnew = here.id.length < match.id.length;
      if (!match.winnerId && isSamePair(match, here) && (here.winnerId || !isOfferedAnew)) {
        Object.assign(match, here, { id: isOfferedAnew ? match.id : here.id });
        if (here.winnerId) ops.rcResolveTournamentProgress(tournament, stage);
      } else if (isPlayed(here) && match.winnerId !== here.winnerId && !here.vqOfficialResultId) overruled.push(here);
    }
  }
  return overruled;
}

/** Logo, colours and whatever else its words do not tell stay as they are here. */
function takeOver(own: TournamentRecord, before: Map<Id, MatchRecord>, tournament: TournamentRecord): MatchRecord[] {
  const { said, roster = [] } = hostEntry(own.id) ?? {};
  // Nobody takes it back; an older copy of the service's data may not know of it.
  const isCancelled =
    tournament.status === 'cancelled' || (own.status === 'cancelled' && tournament.status === 'active');
  const isChangedHere = said?.all !== saidBy(own, roster).all;
  tournament.completedAt ??= own.completedAt;
  if (said && own.name !== said.name) tournament.name = own.name;
  if (said && own.date !== said.date) tournament.date = own.date;
  const overruled = putOnTop(before, isChangedHere, tournament);
  if (isCancelled) tournament.status = 'cancelled';
  else if (ops.v47TournamentComplete(tournament)) tournament.status = 'completed';
  const { name, date, completedAt, updatedAt, eventStages } = tournament;
  Object.assign(own, { name, date, status: tournament.status, completedAt, updatedAt, eventStages });
  return overruled;
}

function tellOverruled(overruled: MatchRecord[]): void {
  const pairs = overruled.map(({ a, b }) => `${nameOf(a)} vs ${nameOf(b)}`);
  if (pairs.length) toast(`${pairs.join(', ')}: what another device of the host has entered counts.`, 'warn');
}

/** Every device has its own ids for the players, also for who is so new that the next pull will bring them. */
function inOwnIds({ event, tournament }: HostedRecord) {
  const ownId = ({ organizationPlayerId }: RosterEntry) =>
    m22CanonicalPlayerToLocal(organizationPlayerId!) ?? SHARED_PREFIX + organizationPlayerId;
  const { championId: _counted, ...record } = tournament;
  return {
    roster: event.roster.map(entry => ({ ...entry, id: ownId(entry) })),
    tournament: renamed<TournamentRecord>(record, new Map(event.roster.map(entry => [entry.id, ownId(entry)]))),
  };
}

/** Answers the tournament as it is on this device then. */
export async function takeUp(eventId: Id): Promise<TournamentRecord> {
  const answer = await client().tournamentRequest<HostedRecord>(`${eventId}/record`);
  const { roster, tournament } = inOwnIds(answer);
  const said = saidBy(tournament, roster);
  const own = v35TournamentById(tournament.id);
  if (own && saidBy(own, roster).all === said.all) {
    vq65SaveHost(own, answer, true, { roster, said });
    return own;
  }
  const before = new Map(own && TournamentView.rows(own).map(({ match }) => [firstId(match.id), match]));
  for (const { match } of TournamentView.rows(tournament)) takeDarts(match, before.get(firstId(match.id)));
  const overruled = own ? takeOver(own, before, tournament) : [];
  if (!own) state.tournaments = [...(state.tournaments ?? []), tournament];
  save();
  vq65SaveHost(tournament, answer, true, { roster, said });
  tellOverruled(overruled);
  ops.m22RefreshRemoteView();
  return own ?? tournament;
}

/** On a device that had nothing of it. Its followers hear that a host is there. */
export async function leadOn(eventId: Id): Promise<TournamentRecord> {
  const tournament = await takeUp(eventId);
  await vq65Publish(tournament);
  return tournament;
}

/** Those of an imported backup, also when they are long over, and what has become of the others while nobody was here. */
export async function takeUpTournaments(listed: HostedTournament[]): Promise<void> {
  for (const { eventId, localId, revision } of listed) {
    const isBehind = v35TournamentById(localId) && hostEntry(localId)?.revision !== revision;
    if (isBehind) await tryTo(() => takeUp(eventId));
  }
}
