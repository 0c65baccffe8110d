/**
 * The service's data were put back to an older copy. Every device sends the results again that the copy may lack, and a
 * host all else that it knows. Everything keeps the ids that it had, so that the devices go on with what they have.
 */
import { listOf } from '../core/json';
import { path } from '../core/paths';
import { state } from '../data/document';
import type { Id, IsoTime, MatchRecord, NightRecord, PlayerId, TournamentRecord } from '../data/records';
import { change } from '../data/save';
import { isOver, type Played } from '../domain/match/result/shared';
import { isUnplayedOrRunning, type VenueMatch } from '../domain/nights/shared-night';
import { playersIn } from '../domain/players/player-ids';
import type { RemoteNight, RemotePlayer, VenueCopy } from './backend/answers';
import { tryTo } from './backend/in-turn';
import { get, send } from './backend/request';
import { serviceTime } from './backend/service-clock';
import { type Guard, isMatchPhone } from './backend/session';
import { client } from './memory';
import { captureState } from './queue/capture';
import { isGolfRow, isResult, matchEntityOf, queueRows, unsentRow, unsentRows } from './queue/rows';
import { nightView, normalizeGameType, playerProfile, playerView } from './queue/views';
import type { MatchEntity, SyncEntity } from './records';
import { resultKey, resultRowPayload, withSharedIds } from './results/delivery';
import { type Publishable, runtime, withoutCapture } from './runtime';
import { deviceId, matchEntities, saveSide, sharedNightId, sharedPlayerId, venueRemote } from './side';
import { configurationOf, publishedBody } from './venue/publish';
import { handOverVenue, sharedMatch } from './venue/state';

const allMatchEntities = () => [false, true].flatMap(golf => Object.values(matchEntities(golf)));

/**
 * The league's own word, and its revision. After a change of its own or a sign-out a device has only its document. What a
 * person has changed there since goes up as an edit, and the service only needs the record to take it.
 */
function wordOn<Row extends { revision: number }>(
  localId: Id,
  { revision }: SyncEntity,
  pulled: Row | undefined,
): { pulled?: Row; revision: number } {
  if (pulled && pulled.revision >= (revision ?? 0)) return { pulled, revision: pulled.revision };
  const isEdited = unsentRows().some(row => row.localId === localId && !isResult(row));
  return { revision: isEdited ? 0 : (revision ?? 0) };
}

/** What this device has to tell of them; nothing when the league knows as much. */
export function laterPlayer(id: PlayerId, held: RemotePlayer | undefined): object | undefined {
  const entity = client.side.entities.players[id]!;
  const row = listOf<RemotePlayer>(client.side.remote.players).find(
    one => one.organizationPlayerId === entity.canonicalId,
  );
  const { pulled, revision } = wordOn(id, entity, row);
  const player = state.players.find(one => one.id === id);
  // Who was removed from this device alone is still the league's.
  if ((held && held.revision >= revision) || !(pulled || player)) return undefined;
  return {
    ...(player && { ...playerView(player), profile: playerProfile(player) }),
    status: player?.active === false ? 'archived' : 'active',
    ...pulled,
    organizationPlayerId: entity.canonicalId,
    clientPlayerId: entity.clientId,
    revision,
  };
}

const STANDINGS: Record<string, string> = { complete: 'completed', cancelled: 'cancelled' };

export function laterNight(id: Id, held: RemoteNight | undefined): object | undefined {
  const entity = client.side.entities.nights[id]!;
  const night = state.nights.find(one => one.id === id);
  if (!night || night.vqVenueProxy || entity.removedAt) return undefined;
  const row = listOf<RemoteNight>(client.side.remote.leagueNights).find(one => one.id === entity.canonicalId);
  const { pulled, revision } = wordOn(id, entity, row);
  const configurationRevision = Math.max(night.vqConfigurationRevision ?? 0, entity.configurationRevision ?? 0);
  const hasStages = configurationRevision > (held?.configurationRevision ?? 0);
  if (held && held.revision >= revision && !hasStages) return undefined;
  const { nightPolicies: policies = [] } = venueRemote();
  const { participantIds, ...view } = nightView(night);
  const configuration = hasStages ? configurationOf(night) : null;
  return {
    ...view,
    status: STANDINGS[night.status] ?? 'open',
    paused: Boolean(night.vqPaused),
    concluded: Boolean(night.vqConcluded),
    participantIds: participantIds.map(sharedPlayerId).filter(shared => shared !== null),
    ...pulled,
    leagueNightId: entity.canonicalId,
    clientLeagueNightId: entity.clientId,
    revision,
    resultPolicy: policies.find(({ nightId }) => nightId === entity.canonicalId)?.policy ?? 'scorer_confirmed',
    configuration: configuration && { ...configuration, resetOperationId: night.vqResetOperationId },
    configurationRevision,
    heardAt: client.side.heardAt,
  };
}

/** Nothing that was deleted comes back with an older copy. */
export const deletedNights = () =>
  Object.values(client.side.entities.nights)
    .filter(({ canonicalId, removedAt }) => canonicalId && removedAt)
    .map(({ canonicalId, clientId }) => ({ leagueNightId: canonicalId, clientLeagueNightId: clientId }));

/** By match, the official result that the service has. An older one does not tell its id. */
export type HeldResults = Map<Id, { id?: Id; revision: number }>;

const revisionOf = ({ vqOfficialResultRevision }: Played) => vqOfficialResultRevision || 1;

/**
 * The id of an official result that the service lacks, or has as it was before a correction. Where the match was played
 * again meanwhile, the service keeps this one beside the new one.
 */
function lostResultId(record: Played | null | undefined, golf: boolean, held: HeldResults): Id | null | undefined {
  const sharedId = record && matchEntities(golf)[record.id]?.canonicalId;
  if (!sharedId || !isOver(record)) return null;
  const resultId = record.vqOfficialResultId ?? client.side.entities.results[resultKey(record.id, golf)]?.canonicalId;
  const { id = resultId, revision = 0 } = held.get(sharedId) ?? {};
  return id === resultId && revision >= revisionOf(record) ? null : resultId;
}

/** Every device of the host sends it under the same id, which is another for each revision. */
async function restoreResult(resultId: Id, record: Played, night: NightRecord | undefined): Promise<void> {
  const { winnerLocalPlayerId, ...payload } = resultRowPayload(withSharedIds(record), night);
  const revision = revisionOf(record);
  await send('POST', path`matches/${matchEntities(!night)[record.id]!.canonicalId}/submissions`, {
    expectedRevision: 0,
    clientResultId: resultId.slice(0, -12) + revision.toString(16).padStart(12, '0'),
    winnerOrganizationPlayerId: sharedPlayerId(winnerLocalPlayerId),
    resultPayload: payload.resultPayload,
    completedAt: payload.completedAt,
    schemaVersion: 1,
    lost: { resultId, revision },
  });
}

const cancel = ({ id, revision }: VenueMatch) =>
  send('POST', path`matches/${id}/cancel`, { expectedRevision: revision });

async function restoreMatch(event: NightRecord, offer: Publishable, venue: VenueCopy, held: HeldResults) {
  const golf = offer.gameType === 'golf';
  const entity = matchEntities(golf)[offer.localMatchId];
  const { canonicalId: sharedId, status } = entity ?? {};
  if (!sharedId) return;
  const record = runtime().localMatch(offer.localMatchId);
  const resultId = lostResultId(record, golf, held);
  const isThere = held.has(sharedId) || venue.matches.some(match => match.id === sharedId);
  if (!isThere) {
    const body = { ...publishedBody(offer), lost: true };
    const { match } = await send<{ match: VenueMatch }>('POST', 'venue-matches', body);
    // Another device may have offered it first, and it may be in play there.
    entity!.canonicalId = match.id;
    if (status === 'cancelled' && match.id === sharedId) await cancel(match);
  }
  if (resultId) await restoreResult(resultId, record!, golf ? undefined : event);
}

/** What the host has played alone was never offered to the venue. */
async function restoreOwnMatch(night: NightRecord, record: Played, held: HeldResults): Promise<void> {
  const golf = !('playerIds' in record);
  const { canonicalId, clientId } = matchEntities(golf)[record.id] ?? {};
  const resultId = canonicalId && lostResultId(record, golf, held);
  if (!resultId) return;
  await send('POST', 'matches', {
    clientMatchId: clientId,
    matchId: canonicalId,
    leagueNightId: sharedNightId(night.id),
    gameType: golf ? 'golf' : normalizeGameType(record as MatchRecord),
    organizationPlayerIds: playersIn(record).map(sharedPlayerId),
    startedAt: (record as MatchRecord).startedAt || night.createdAt,
  });
  await restoreResult(resultId, record, golf ? undefined : night);
}

async function restoreTournament(tournament: TournamentRecord, venue: VenueCopy, held: HeldResults, current: Guard) {
  await tryTo(() => runtime().restoreTournament?.(tournament));
  // As its scorer has it.
  const night = { ...tournament, mode: 'tournament' } as unknown as NightRecord;
  for (const offer of runtime().publishedOf?.(tournament.id) ?? []) {
    if (current()) await tryTo(() => restoreMatch(night, offer, venue, held));
  }
}

/** It was over here, and the league goes on with it. What was not played may be played again. */
function goOnWith(night: NightRecord): void {
  for (const match of night.matches.filter(({ status }) => status === 'cancelled')) {
    Object.assign(match, { status: 'not-started', notPlayed: undefined });
  }
  const shared = venueRemote().matches.filter(match => match.leagueNightId === sharedNightId(night.id));
  for (const entity of allMatchEntities().filter(({ canonicalId }) => shared.some(({ id }) => id === canonicalId))) {
    entity.status = undefined;
  }
}

export async function restorePlay(nights: RemoteNight[], held: HeldResults, current: Guard): Promise<void> {
  // One that this device has still to close is not the league's word.
  const wasOver = ({ id, status }: NightRecord) =>
    status === 'cancelled' || (status !== 'active' && client.side.entities.nights[id]?.wasOver);
  const goesOn = (night: NightRecord) =>
    wasOver(night) && nights.some(row => row.id === sharedNightId(night.id) && row.status === 'open');
  withoutCapture(() => change(() => state.nights.filter(goesOn).forEach(goOnWith)));
  const venue = await get<VenueCopy>('venue-state');
  for (const night of state.nights) {
    const sharedId = sharedNightId(night.id);
    if (night.vqVenueProxy || !sharedId || client.side.entities.nights[night.id]!.removedAt) continue;
    // By the code that it had, its phones come in again.
    if (night.status === 'active') await tryTo(() => send('POST', path`league-nights/${sharedId}/join-qr`, {}));
    const offers = runtime().publishedOf?.(night.id) ?? [];
    const played = [...night.matches, ...state.golfGames.filter(game => game.leagueNightId === night.id)];
    const isOffered = ({ id }: Played) => offers.some(offer => offer.localMatchId === id);
    for (const offer of offers) if (current()) await tryTo(() => restoreMatch(night, offer, venue, held));
    for (const record of played) {
      if (!isOffered(record) && current()) await tryTo(() => restoreOwnMatch(night, record, held));
    }
  }
  for (const tournament of state.tournaments ?? []) {
    if (current() && tournament.status !== 'cancelled') await restoreTournament(tournament, venue, held, current);
  }
  const cancelled = allMatchEntities().filter(({ status, removedAt }) => status === 'cancelled' && !removedAt);
  const changedAt = new Map(venueRemote().matches.map(match => [match.id, match.updatedAt]));
  // Unless somebody has taken it up since.
  const isCancelled = ({ id, startedAt }: VenueMatch) =>
    (startedAt ?? '') <= (changedAt.get(id) ?? '') && cancelled.some(({ canonicalId }) => canonicalId === id);
  for (const match of venue.matches.filter(match => isUnplayedOrRunning(match) && isCancelled(match))) {
    if (!current()) break;
    await tryTo(() => cancel(match));
  }
}

const isScoredHere = ({ status, scoringOwnerDeviceId }: Pick<MatchEntity, 'status' | 'scoringOwnerDeviceId'>) =>
  status === 'in_progress' && scoringOwnerDeviceId === deviceId();

/** No revision that was heard of in the lost time stands in the way of what the service says now. */
export function forgetLostTime(): void {
  const { side } = client;
  for (const entity of Object.values(side.entities.nights)) entity.typeTold = undefined;
  for (const entity of allMatchEntities().filter(({ canonicalId }) => canonicalId)) {
    // An earlier version did not note since when.
    const inPlay = isScoredHere(entity) && !entity.removedAt && (entity.startedAt || serviceTime());
    Object.assign(entity, { lost: true, revision: null, status: undefined }, inPlay && { inPlay });
  }
  for (const result of Object.values(side.entities.results)) result.submissionRevision = null;
  // Only a host's tablet brings a name back, if need be once it is home.
  const isHosts = side.ownWork ? side.ownWork.boundAccountId : !isMatchPhone();
  if (!isHosts) {
    for (const entity of Object.values(side.entities.players)) entity.revision = null;
  }
  Object.assign(side.remote, { venue: { ...venueRemote(), matches: [] }, results: [] });
  delete side.putBack;
  client.m34FullPullAt = 0;
  saveSide();
  handOverVenue();
  withoutCapture(() => runtime().forgetRevisions?.());
  captureState(state);
}

/** Refused until the result of an earlier match is back, which the copy lacks as well. */
const PASSING = ['destination_busy', 'players_busy', 'stage_locked'];

/** Before anybody else takes a match that is being played here, or its players. They play on meanwhile. */
export async function claimAgain(): Promise<void> {
  for (const entity of allMatchEntities().filter(({ inPlay }) => inPlay)) {
    const match = sharedMatch(entity.canonicalId);
    if (!match) continue;
    const { claimIntents = {} } = client.side;
    const { rejected, expectedRevision } = claimIntents[match.id] ?? {};
    const isPassing = PASSING.includes(rejected?.code ?? '');
    if (isPassing) delete claimIntents[match.id];
    const isRefused = rejected && !isPassing && expectedRevision === match.revision;
    // The answer to the claim was lost, or the copy knows of an earlier one.
    if (isScoredHere(match)) keepAttempt(match);
    else if (match.status !== 'ready') delete entity.inPlay;
    else if (!isRefused) await tryTo(() => runtime().claimMatch?.(match));
  }
}

const entityInPlay = (matchId: Id) =>
  allMatchEntities().find(({ canonicalId, inPlay }) => inPlay && canonicalId === matchId);

/** Told with the new claim, or what the host has deleted or closed since would count as played on. */
export function playedSince(matchId: Id): IsoTime | undefined {
  const inPlay = entityInPlay(matchId)?.inPlay;
  return inPlay === true ? undefined : inPlay;
}

/** What was thrown before goes on under the new claim. */
export function keepAttempt(match: VenueMatch): void {
  const entity = entityInPlay(match.id);
  if (!entity) return;
  delete entity.inPlay;
  delete client.side.claimIntents?.[match.id];
  if (runtime().keepAttempt?.(match)) delete client.side.pendingMatchStarts?.[match.id];
  saveSide();
}

/** A result that had arrived goes again, once, when its match is there without it. */
export function reopenLostResults(): void {
  for (const row of queueRows().filter(isResult)) {
    const entity = matchEntityOf(row);
    const match = entity?.lost ? sharedMatch(entity.canonicalId) : undefined;
    // It came before the host had offered its match again, or did not tell yet that its claim may be lost.
    const { status = 0 } = row.error ?? {};
    if (match && row.state === 'FAILED' && (status === 403 || status === 404)) row.state = 'PENDING';
    // A correction that still has to leave tells of the loss itself.
    if (!match || row.state !== 'SYNCED' || unsentRow(row.type, row.localId)) continue;
    const {
      approvalState = '',
      clientId,
      canonicalId,
    } = client.side.entities.results[resultKey(row.localId, isGolfRow(row))] ?? {};
    const isDecided = match.status === 'completed';
    const isBack = isDecided && client.side.remote.results.some(({ id }) => id === canonicalId);
    const hadArrived = ['accepted', 'awaiting_approval', ...(isDecided ? [] : ['rejected'])].includes(approvalState);
    if (hadArrived && !isBack && row.resultRequest?.clientResultId === clientId) {
      Object.assign(row, { state: 'PENDING', attempts: 0, nextAttemptAt: 0 });
    } else if (isDecided) delete entity!.lost;
  }
}
