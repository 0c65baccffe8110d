/** The host offers the matches of the night on its screen, and of every tournament under way, to the boards and phones. */
import { clone } from '../../core/json';
import { neighbour } from '../../core/neighbours';
import { path } from '../../core/paths';
import { state } from '../../data/document';
import type { Id, MatchRecord, NightRecord, TournamentRecord } from '../../data/records';
import { deviceOnline } from '../../device/connectivity';
import { isOver } from '../../domain/match/result/shared';
import { isOnOffer, type VenueMatch } from '../../domain/nights/shared-night';
import { nightById, nightCanResume } from '../../domain/open-play';
import { hostEntry } from '../../domain/tournaments/host-map';
import { factsOf, isTransportFailure } from '../backend/failure';
import { inTurn } from '../backend/in-turn';
import { send } from '../backend/request';
import { activeOrg, apiReady, type Guard, guard, m31BoardSession } from '../backend/session';
import { client } from '../memory';
import type { NightConfiguration } from '../night-configuration';
import { type Publishable, runtime } from '../runtime';
import { ensureEntity, matchEntities, saveNewIds, saveSide, sharedNightId, sharedPlayerId, venueRemote } from '../side';
import { ensureCurrentDeviceAssignment, ensureDefaultBoards } from './boards';
import { pullVenueState, sharedMatch } from './state';

export const currentEventKey = (): string | null => runtime().currentEventKey?.() ?? null;

/** A device may have been the host of another league before. */
function hostedHere(tournamentId: Id) {
  const entry = hostEntry(tournamentId);
  return entry?.organizationId === activeOrg()?.id ? entry : undefined;
}

/** Nothing for one that is not hosted here. Until its draw is known, the service takes none of its matches. */
function isDrawn({ id, seedOrder = [] }: TournamentRecord): boolean | undefined {
  const hosted = hostedHere(id);
  return hosted && hosted.revealed >= seedOrder.length;
}

/** Casual games and tournaments of this device alone stay here: nobody would ever send their results. */
function isForVenue({ eventType, matchConfig, localMatchId }: Publishable): boolean {
  if (eventType !== 'tournament') return eventType === 'league';
  const tournament = state.tournaments?.find(({ id }) => id === matchConfig.tournamentId);
  if (!tournament || runtime().localMatch(localMatchId)?.status === 'in-progress') return false;
  return Boolean(tournament.leagueId || isDrawn(tournament));
}

export const publishablesOf = (eventKey: string | null): Publishable[] =>
  eventKey ? (runtime().publishables?.() ?? []).filter(match => match.eventKey === eventKey && isForVenue(match)) : [];

export const configurationOf = (night: NightRecord | undefined): NightConfiguration | null =>
  (night && neighbour('VqNightConfiguration')?.capture(night, sharedPlayerId, state.leagues)) ?? null;

/** Sends a night's configuration to one of its two routes, and keeps the revision that it has then. */
export async function storeConfiguration(nightId: Id, body: object, route = ''): Promise<{ revision: number }> {
  const current = guard();
  const answer = await send<{ revision: number }>(
    'PUT',
    path`league-nights/${sharedNightId(nightId)}/configuration` + route,
    body,
  );
  if (current()) {
    ensureEntity(client.side.entities.nights, nightId).configurationRevision = answer.revision;
    saveSide();
  }
  return answer;
}

/** A night's stages go up once, before its first match. False while that is not possible. */
async function ensureConfiguration(nightId: Id): Promise<boolean> {
  const entity = client.side.entities.nights[nightId];
  if (!entity?.canonicalId) return false;
  const night = nightById(nightId);
  const listed = client.side.remote.leagueNights.find(row => row.id === entity.canonicalId);
  const hasGone = entity.configurationRevision || listed?.configurationRevision;
  const published = venueRemote().matches.some(
    match => match.leagueNightId === entity.canonicalId && !match.matchConfig?.playedAlone,
  );
  if (hasGone || night?.vqRemoteOnly || published || !neighbour('VqNightConfiguration')) return true;
  const configuration = configurationOf(night);
  if (configuration) await storeConfiguration(nightId, { expectedRevision: 0, configuration });
  return configuration !== null;
}

interface Published {
  matchId: Id;
  revision: number;
  status: string;
  boardId?: Id | null;
}

/**
 * A corrected result has put another player into a match on offer: a tournament's next one, or the final of groups. Of the
 * `heard` matches this device knows the results from which their pairing follows.
 */
function isPairedAnew(
  shared: VenueMatch,
  players: (Id | null)[],
  { matchConfig }: Publishable,
  heard: VenueMatch[],
): boolean {
  if (!isOnOffer(shared)) return false;
  const wasHeard = heard.some(({ id, revision }) => id === shared.id && revision === shared.revision);
  if (shared.matchConfig?.awaitsFinalists) return wasHeard;
  const { replacesRevision } = matchConfig.template as Partial<MatchRecord>;
  const mayChange = shared.eventType === 'tournament' ? wasHeard : replacesRevision === shared.revision;
  return mayChange && String(shared.participantIds) !== String(players);
}

export function publishedBody(offer: Publishable) {
  const entity = ensureEntity(matchEntities(offer.gameType === 'golf'), offer.localMatchId);
  const players = offer.localPlayerIds.map(sharedPlayerId);
  return {
    clientMatchId: entity.clientId,
    // A service that was put back to an older copy gives it the id that it had.
    ...(entity.canonicalId && { matchId: entity.canonicalId }),
    leagueNightId: sharedNightId(offer.leagueNightLocalId),
    eventType: offer.eventType,
    eventKey: offer.eventKey || null,
    stageNumber: offer.stageNumber || null,
    gameType: offer.gameType,
    organizationPlayerIds: players,
    matchConfig: { ...clone(offer.matchConfig), canonicalParticipantIds: players },
    boardId: null,
  };
}

/** False for a match that is there already, or has to wait. */
async function publish(offer: Publishable, current: Guard, heard: VenueMatch[]): Promise<boolean> {
  const { leagueNightLocalId: nightId, gameType } = offer;
  const entity = ensureEntity(matchEntities(gameType === 'golf'), offer.localMatchId);
  const players = offer.localPlayerIds.map(sharedPlayerId);
  if (!players.length || players.includes(null)) return false;
  const shared = sharedMatch(entity.canonicalId);
  // An imported document may lack what was played on a host's device alone. Offering it brings the result back.
  const isMissing = !shared && (!entity.canonicalId || entity.lost || client.side.documentId);
  if (!isMissing && !(shared && isPairedAnew(shared, players, offer, heard))) return false;
  if ((nightId && !(await ensureConfiguration(nightId))) || !current()) return false;
  saveNewIds();
  const { match } = await send<{ match: Published }>('POST', 'venue-matches', publishedBody(offer));
  if (!current()) return false;
  const { matchId: canonicalId, revision, status, boardId } = match;
  Object.assign(entity, { canonicalId, revision, status, boardId: boardId || null, startQueued: true });
  return true;
}

const undisturbed = () => guard(() => !client.rosterRefreshPending);

const isFinal = ({ matchConfig }: Pick<VenueMatch, 'matchConfig'>) => Boolean(matchConfig?.template?.vq46Final);

/** Of groups whose night is not shown. A corrected result may send others into one, and nobody has to open the night. */
function offersOfFinals(shownKey: string | null): Publishable[] {
  const finals = venueRemote().matches.filter(match => isOnOffer(match) && isFinal(match));
  if (!finals.length) return [];
  const isShared = ({ eventKey, stageNumber }: Publishable) =>
    finals.some(final => final.eventKey === eventKey && final.stageNumber === stageNumber);
  return runtime().publishables!().filter(offer => offer.eventKey !== shownKey && isFinal(offer) && isShared(offer));
}

/** Whoever waits for the next match need not wait until the host looks at the tournament's page. */
function hasBegun(tournament: TournamentRecord): boolean {
  if (!tournament.eventVersion || tournament.status !== 'active') return false;
  const isListed = () => venueRemote().matches.some(match => match.eventKey === `tournament:${tournament.id}`);
  return isDrawn(tournament) ?? isListed();
}

const tournamentsUnderWay = (): string[] =>
  (state.tournaments ?? []).filter(hasBegun).map(({ id }) => `tournament:${id}`);

function offersOfTournaments(keys: string[]): Publishable[] {
  return keys.length
    ? runtime().publishables!().filter(offer => keys.includes(offer.eventKey) && isForVenue(offer))
    : [];
}

/** Answers whether any match was published, and nothing where this device publishes none. */
export async function publishVenueMatches(
  requiredKey?: string,
  heard: VenueMatch[] = [],
): Promise<boolean | undefined> {
  const current = undisturbed();
  if (!current() || m31BoardSession() || !runtime().publishables) return;
  const eventKey = currentEventKey();
  const others = tournamentsUnderWay().filter(key => key !== eventKey);
  if (requiredKey && ![eventKey, ...others].includes(requiredKey)) {
    throw new Error('Open this tournament on the setup device to publish its fixtures. Saved scores are kept.');
  }
  let published = false;
  const offers = [...publishablesOf(eventKey), ...offersOfFinals(eventKey), ...offersOfTournaments(others)];
  const steps = offers.map(offer => async () => {
    const sent = await publish(offer, current, heard).catch(error => {
      if (factsOf(error).code !== 'stage_locked') throw error;
    });
    published ||= sent === true;
  });
  await inTurn(current, ...steps).finally(() => {
    if (published && current()) saveSide();
  });
  return published;
}

/**
 * Another tablet of the host can only go on with a night whose stages have gone up, or show what was played in it, whatever
 * page this one shows.
 */
async function shareStages(current: Guard): Promise<void> {
  const isShared = (night: NightRecord) =>
    !night.vqVenueProxy && night.scoringLocation !== 'device' && sharedNightId(night.id);
  const hasStages = (night: NightRecord): boolean => night.matches.some(isOver) || nightCanResume(night);
  for (const night of state.nights.filter(isShared).filter(hasStages)) {
    if (current()) await ensureConfiguration(night.id);
  }
}

/** Once, of the events that were shared before their stages told it. An event without stages there counts as a night. */
async function tellEvents(current: Guard): Promise<void> {
  const { nights } = client.side.entities;
  for (const { id, nightType, vqRemoteOnly } of state.nights) {
    const entity = nights[id];
    if (nightType !== 'league-event' || vqRemoteOnly || !entity?.canonicalId || entity.typeTold || !current()) continue;
    await send('PUT', path`league-nights/${entity.canonicalId}/configuration/type`, { nightType }).catch(error => {
      if (isTransportFailure(error)) throw error;
    });
    if (!current()) return;
    entity.typeTold = true;
    saveSide();
  }
}

/** The end of every pull. */
export async function syncVenue(): Promise<void> {
  const current = undisturbed();
  if (!apiReady() || !deviceOnline() || !current()) return;
  // The results were pulled just before: a match that is new here may follow from a later one.
  const heard = venueRemote().matches;
  await pullVenueState();
  if (m31BoardSession()) return;
  if (current()) await ensureCurrentDeviceAssignment();
  if (current() && !currentEventKey()?.startsWith('tournament:')) await ensureDefaultBoards();
  const publish = async () => {
    if ((await publishVenueMatches(undefined, heard)) && current()) await pullVenueState();
  };
  // What can be played next follows from what the league has.
  const meet = async () => runtime().meetTournaments?.(venueRemote().tournaments ?? []);
  await inTurn(
    current,
    meet,
    publish,
    () => shareStages(current),
    () => tellEvents(current),
  );
}
