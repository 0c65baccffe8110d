/**
 * The service's data were put back to an older copy. Every device sends the results again that the copy may lack, and a
 * host all else that it knows. Everything keeps the ids that it had, so that the devices go on with what they have.
 */
import { path } from '../core/paths';
import { state } from '../data/document';
import type { Id, NightRecord, PlayerRecord, TournamentRecord } from '../data/records';
import type { Played } from '../domain/match/result/shared';
import { isUnplayedOrRunning } from '../domain/nights/shared-night';
import type { RemoteNight, RemotePlayer, VenueCopy } from './backend/answers';
import { isTransportFailure } from './backend/failure';
import { get, send } from './backend/request';
import { type Guard, isHostSession } from './backend/session';
import { client } from './memory';
import { fetchLists } from './pull/pull';
import { captureState } from './queue/capture';
import { isGolfRow, isResult, matchEntityOf, queueRows, unsentRow } from './queue/rows';
import { nightView, playerProfile, playerView } from './queue/views';
import { resultKey, resultRowPayload, withSharedIds } from './results/delivery';
import { type Publishable, runtime, withoutCapture } from './runtime';
import { matchEntities, saveSide, sharedPlayerId, venueRemote } from './side';
import { configurationOf, publishedBody } from './venue/publish';
import { handOverVenue, sharedMatch } from './venue/state';

const allMatchEntities = () => [false, true].flatMap(golf => Object.values(matchEntities(golf)));

/** What the service refuses cannot be brought back, and keeps nothing else back. */
export const tryTo = <Answer>(work: Promise<Answer>): Promise<Answer | undefined> =>
  work.catch(error => {
    if (isTransportFailure(error)) throw error;
    return undefined;
  });

async function restorePlayer(player: PlayerRecord): Promise<void> {
  const entity = client.side.entities.players[player.id]!;
  await send('PUT', path`sync/players/${entity.clientId}`, {
    organizationPlayerId: entity.canonicalId,
    displayName: playerView(player).displayName,
    photoPath: player.photoPath || null,
    profile: playerProfile(player),
    expectedRevision: 0,
  });
}

/** As an open night: what was played in it is still to come. Its end is told with its next change. */
async function restoreNight(night: NightRecord): Promise<void> {
  const entity = client.side.entities.nights[night.id]!;
  const { participantIds, ...view } = nightView(night);
  const { nightPolicies: policies = [] } = venueRemote();
  await send('PUT', path`league-nights/by-client/${entity.clientId}`, {
    ...view,
    leagueNightId: entity.canonicalId,
    resultPolicy: policies.find(({ nightId }) => nightId === entity.canonicalId)?.policy ?? 'scorer_confirmed',
    status: 'open',
    expectedRevision: 0,
  });
  const organizationPlayerIds = participantIds.map(sharedPlayerId);
  await send('PUT', path`league-nights/${entity.canonicalId}/participants`, {
    expectedRevision: 1,
    organizationPlayerIds,
  });
}

async function restoreStages(night: NightRecord, row: RemoteNight | undefined): Promise<void> {
  const configuration = configurationOf(night);
  const [known, told] = [night.vqConfigurationRevision ?? 0, row?.configurationRevision ?? 0];
  if (!configuration || told >= known) return;
  const { canonicalId } = client.side.entities.nights[night.id]!;
  const body = { expectedRevision: told, revision: known, configuration };
  await send('PUT', path`league-nights/${canonicalId}/configuration`, body);
}

async function restoreResult(sharedId: Id, record: Played, night: NightRecord | undefined): Promise<void> {
  const { winnerLocalPlayerId, ...payload } = resultRowPayload(withSharedIds(record), night);
  await send('POST', path`matches/${sharedId}/submissions`, {
    expectedRevision: 0,
    clientResultId: record.vqOfficialResultId,
    winnerOrganizationPlayerId: sharedPlayerId(winnerLocalPlayerId),
    resultPayload: payload.resultPayload,
    completedAt: payload.completedAt,
    schemaVersion: 1,
    lost: { resultId: record.vqOfficialResultId, revision: Number(record.vqOfficialResultRevision ?? 1) },
  });
}

async function restoreMatch(event: NightRecord, offer: Publishable, { matches }: VenueCopy): Promise<void> {
  const golf = offer.gameType === 'golf';
  const sharedId = matchEntities(golf)[offer.localMatchId]?.canonicalId;
  if (!sharedId) return;
  const held = matches.find(match => match.id === sharedId);
  if (!held) await send('POST', 'venue-matches', publishedBody(offer));
  const record = runtime().localMatch(offer.localMatchId);
  if (record?.vqOfficialResultId && held?.status !== 'completed') {
    await restoreResult(sharedId, record, golf ? undefined : event);
  }
}

async function restoreTournament(tournament: TournamentRecord, venue: VenueCopy, current: Guard): Promise<void> {
  await tryTo(Promise.resolve(runtime().restoreTournament?.(tournament)));
  // As its scorer has it.
  const night = { ...tournament, mode: 'tournament' } as unknown as NightRecord;
  for (const offer of runtime().publishedOf?.(tournament.id) ?? []) {
    if (current()) await tryTo(restoreMatch(night, offer, venue));
  }
}

/** Answers the players that the service has, as it has them. */
async function restoreLeague(current: Guard): Promise<RemotePlayer[]> {
  const { players, nights } = client.side.entities;
  const lists = await fetchLists('players', 'leagueNights');
  const venue = await get<VenueCopy>('venue-state');
  const isMissing = (id: Id | null | undefined) =>
    id && !lists.players!.some(row => row.organizationPlayerId === id) && current();
  for (const player of state.players)
    if (isMissing(players[player.id]?.canonicalId)) await tryTo(restorePlayer(player));
  for (const night of state.nights) {
    const sharedId = nights[night.id]?.canonicalId;
    const row = lists.leagueNights!.find(({ id }) => id === sharedId);
    const isListed = !row || row.status === 'open' || venue.matches.some(match => match.leagueNightId === sharedId);
    if (!sharedId || night.vqVenueProxy || night.status === 'cancelled' || !isListed || !current()) continue;
    if (!row?.participantIds?.length) await tryTo(restoreNight(night));
    await tryTo(restoreStages(night, row));
    for (const offer of runtime().publishedOf?.(night.id) ?? []) {
      if (current()) await tryTo(restoreMatch(night, offer, venue));
    }
  }
  for (const tournament of state.tournaments ?? []) {
    if (current() && tournament.status !== 'cancelled') await restoreTournament(tournament, venue, current);
  }
  const cancelled = allMatchEntities().filter(({ status, removedAt }) => status === 'cancelled' && !removedAt);
  const isCancelled = (id: Id) => cancelled.some(({ canonicalId }) => canonicalId === id);
  for (const match of venue.matches.filter(match => isUnplayedOrRunning(match) && isCancelled(match.id))) {
    if (!current()) break;
    await tryTo(send('POST', path`matches/${match.id}/cancel`, { expectedRevision: match.revision }));
  }
  return lists.players!;
}

/** No revision that was heard of in the lost time stands in the way of what the service says now. */
function forgetLostTime(listed: RemotePlayer[]): void {
  const { side } = client;
  const { players, nights } = side.entities;
  for (const entity of Object.values(players)) {
    const revision = listed.find(row => row.organizationPlayerId === entity.canonicalId)?.revision ?? null;
    // An edit that the service has lost goes up again.
    if (revision && revision < (entity.revision ?? 0)) Object.assign(entity, { hash: null, profileHash: null });
    entity.revision = revision;
  }
  // The league hears again how each night stands.
  const unheard = { revision: null, hash: null, wasOver: undefined, typeTold: undefined };
  for (const entity of Object.values(nights)) Object.assign(entity, unheard);
  for (const entity of allMatchEntities().filter(({ canonicalId }) => canonicalId)) {
    Object.assign(entity, { lost: true, revision: null, status: undefined });
  }
  for (const result of Object.values(side.entities.results)) result.submissionRevision = null;
  Object.assign(side.remote, { venue: { ...venueRemote(), matches: [] }, results: [] });
  delete side.putBack;
  client.m34FullPullAt = 0;
  saveSide();
  handOverVenue();
  withoutCapture(() => runtime().forgetRevisions?.());
  captureState(state);
}

/** Before anything else is sent or pulled. */
export async function answerPutBack(current: Guard): Promise<void> {
  if (!client.side.putBack) return;
  const listed = isHostSession() ? await restoreLeague(current) : [];
  if (current()) forgetLostTime(listed);
}

/** A result that had arrived goes again, once, when its match is there without one. */
export function reopenLostResults(): void {
  for (const row of queueRows().filter(isResult)) {
    const entity = matchEntityOf(row);
    const match = entity?.lost ? sharedMatch(entity.canonicalId) : undefined;
    // It came before the host had offered its match again, or did not tell yet that its claim may be lost.
    const { status = 0 } = row.error ?? {};
    if (match && row.state === 'FAILED' && (status === 403 || status === 404)) row.state = 'PENDING';
    // A correction that still has to leave tells of the loss itself.
    if (!match || row.state !== 'SYNCED' || unsentRow(row.type, row.localId)) continue;
    const { approvalState = '', clientId } = client.side.entities.results[resultKey(row.localId, isGolfRow(row))] ?? {};
    if (match.status === 'completed') delete entity!.lost;
    else if (
      row.resultRequest?.clientResultId === clientId &&
      ['accepted', 'awaiting_approval', 'rejected'].includes(approvalState)
    ) {
      Object.assign(row, { state: 'PENDING', attempts: 0, nextAttemptAt: 0 });
    }
  }
}
