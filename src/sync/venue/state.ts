/** This device's copy of the venue: boards, devices and published matches. */
import { clone, listOf } from '../../core/json';
import type { Id } from '../../data/records';
import type { VenueMatch } from '../../domain/nights/shared-night';
import type { OfficialResult, VenueCopy } from '../backend/answers';
import { get } from '../backend/request';
import { serviceTime } from '../backend/service-clock';
import { apiReady, guard, takeExpiry } from '../backend/session';
import { client } from '../memory';
import { runtime, withoutCapture } from '../runtime';
import { assignChanged, deviceId, ensureEntity, matchEntities, saveSideIf, venueRemote } from '../side';

export const sharedMatch = (id: unknown): VenueMatch | undefined =>
  venueRemote().matches.find(match => match.id === id);

export const isSettled = ({ status }: VenueMatch): boolean => status === 'completed' || status === 'cancelled';

export const revisionOf = (match: { revision?: number | null } | undefined): number => Number(match?.revision) || 0;

/** An older answer never revives a cancelled match, and never lowers a revision. */
export function retainCancelledMatches(answered: VenueMatch[]): VenueMatch[] {
  const known = new Map(venueRemote().matches.map(match => [match.id, match]));
  const cancelled = (match: Pick<VenueMatch, 'id'>, ...seen: Parameters<typeof revisionOf>[0][]): VenueMatch => ({
    ...match,
    status: 'cancelled',
    revision: Math.max(...seen.map(revisionOf)),
  });
  for (const entity of [false, true].flatMap(golf => Object.values(matchEntities(golf)))) {
    const { canonicalId: id, status, removedAt } = entity;
    if (id && status === 'cancelled' && !removedAt)
      known.set(id, cancelled(known.get(id) ?? { id }, known.get(id), entity));
  }
  const kept = answered.map(match => {
    const held = known.get(match.id);
    known.delete(match.id);
    if (held?.status === 'cancelled' && match.status !== 'cancelled') return cancelled(match, match, held);
    return held && revisionOf(held) > revisionOf(match) ? held : match;
  });
  return [...kept, ...[...known.values()].filter(match => match.status === 'cancelled')];
}

/** Ties the local match to the shared one that was made of it. Answers whether anything changed. */
export function linkMatch(match: VenueMatch): boolean {
  const { id, revision, status, boardId, scoringOwnerDeviceId, startedAt, gameType, matchConfig } = match;
  if (!matchConfig?.localMatchId) return false;
  const entities = matchEntities(gameType === 'golf' || matchConfig.template?.type === 'golf');
  return assignChanged(ensureEntity(entities, matchConfig.localMatchId), {
    canonicalId: id,
    revision,
    status,
    boardId: boardId || null,
    scoringOwnerDeviceId: scoringOwnerDeviceId || null,
    startedAt: status === 'in_progress' ? startedAt : undefined,
    startQueued: true,
  });
}

/** Puts matches that the service has just confirmed into the copy. The caller saves. */
export function keepMatches(matches: VenueMatch[]): void {
  const venue = venueRemote();
  const others = venue.matches.filter(held => !matches.some(({ id }) => id === held.id));
  client.side.remote.venue = { ...venue, matches: [...others, ...clone(matches)] };
  for (const match of matches) linkMatch(match);
}

/** Every few seconds a season's darts would be copied for nothing: the application copies what it takes of them. */
const lent = (results: OfficialResult[]): OfficialResult[] => results.map(result => ({ ...result }));

/** Without results the application keeps those it has. */
export function handOverVenue(results?: OfficialResult[]): void {
  const venue = { ...clone(venueRemote()), ...(results && { results: lent(results) }), currentDeviceId: deviceId() };
  withoutCapture(() => runtime().applyRemoteVenueState?.(venue));
}

/** A start that was blocked may go ahead once the service shows this device as the owner at the same revision. */
function reconcileClaimStartAccess(nightSession: VenueCopy['nightSession'], matches: VenueMatch[]): boolean {
  if (nightSession && (nightSession.revoked || nightSession.status !== 'open')) return false;
  const starts = client.side.pendingMatchStarts ?? {};
  const confirmed = matches.filter(({ id, status, revision, scoringOwnerDeviceId: owner }) => {
    const start = starts[id];
    return (
      start?.startBlocked &&
      status === 'in_progress' &&
      revision === start.revision &&
      owner === start.deviceId &&
      owner === deviceId()
    );
  });
  for (const { id } of confirmed) delete starts[id]!.startBlocked;
  return confirmed.length > 0;
}

function storeVenue(answer: Partial<VenueCopy>): void {
  const { side } = client;
  const answered = listOf<VenueMatch>(answer.matches);
  const venue: VenueCopy = {
    eventSession: answer.eventSession ?? null,
    pickupDevices: listOf(answer.pickupDevices),
    pickupSession: Boolean(answer.pickupSession),
    nightPhones: listOf(answer.nightPhones),
    nightPolicies: listOf(answer.nightPolicies),
    nightSession: answer.nightSession ?? null,
    nightDevices: listOf(answer.nightDevices),
    playerNames: listOf(answer.playerNames),
    boards: listOf(answer.boards),
    assignments: listOf(answer.assignments),
    devices: listOf(answer.devices),
    tournaments: listOf(answer.tournaments),
    matches: retainCancelledMatches(answered),
  };
  const told = new Map<Id, VenueMatch>(answered.map(match => [match.id, match]));
  // The service stops listing an event that is long over; its cancelled matches are kept here, and differ from nothing.
  const events = new Set(answered.map(match => match.eventKey));
  const differs = ({ id, status, revision, eventKey }: VenueMatch) =>
    told.has(id) ? told.get(id)!.status !== status || told.get(id)!.revision !== revision : events.has(eventKey);
  side.venueCheckedAt = serviceTime();
  // A heartbeat is only a time, too.
  for (const held of venueRemote().devices)
    held.lastSeenAt = venue.devices.find(({ id }) => id === held.id)?.lastSeenAt;
  const changes = [
    assignChanged(side.remote, { venue }),
    reconcileClaimStartAccess(venue.nightSession, answered),
    assignChanged(side, { recoveryDiscrepancies: venue.matches.filter(differs).length }),
    ...venue.matches.map(linkMatch),
  ];
  saveSideIf(changes.includes(true));
}

/** Lets the taps that wait run first. */
const yieldToInput = () => new Promise(resolve => setTimeout(resolve));

async function pull(): Promise<VenueCopy> {
  const generation = ++client.venuePullGeneration;
  const current = guard(() => generation === client.venuePullGeneration);
  const answer = await get<Partial<VenueCopy>>('venue-state');
  if (current()) {
    storeVenue(answer);
    takeExpiry(Object(answer.nightSession ?? answer.eventSession).expiresAt);
  }
  await yieldToInput();
  if (current()) handOverVenue(client.side.remote.results);
  await yieldToInput();
  if (current()) withoutCapture(() => runtime().applyRemoteResults?.(lent(client.side.remote.results)));
  return clone(venueRemote());
}

/** Pulls overlap freely; only the newest writes. */
export async function pullVenueState(): Promise<VenueCopy> {
  if (!apiReady()) return clone(venueRemote());
  const pulling = pull();
  client.newestVenuePull = pulling;
  return pulling;
}

/** Ends only when the copy is fresh. It waits for a pull that overtakes its own: two that pulled again would never end. */
export async function pullVenueUntilFresh(): Promise<void> {
  const own = pullVenueState();
  let awaited = client.newestVenuePull;
  await own;
  while (awaited !== client.newestVenuePull) {
    awaited = client.newestVenuePull;
    await awaited;
  }
}
