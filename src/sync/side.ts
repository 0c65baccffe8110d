/** Loading and storing the side document, and the entities in it. */
import { isUuid, uuid, uuidOf } from '../core/clock';
import { browser } from '../core/dom';
import { isRecord, isRecordList, type JsonRecord, recordsIn } from '../core/json';
import { onFirstRead } from '../core/memory';
import { store } from '../core/storage';
import { plainText } from '../data/compact/forms';
import { hasSoundPieces } from '../data/compact/page-codec';
import { state } from '../data/document';
import { documentText } from '../data/document-text';
import { waitingSideChanges } from '../data/gateway';
import { SYNC_KEY } from '../data/keys';
import type { Id, PlayerId } from '../data/records';
import { recover } from '../data/recovery/recovery';
import { findsUnfinishedJournal } from '../data/roster-refresh/journal';
import { keyPrefix, readPhysical } from '../data/workspace';
import type { Assignment, RemoteCopies, VenueCopy } from './backend/answers';
import { endsPairing, isTransportFailure } from './backend/failure';
import { client, repaint, SOON, schedule, syncPlaces } from './memory';
import type { Entities, ErrorRecord, SideDocument, SyncEntity } from './records';

const INSTALLATION_KEY = 'vq.m2.installation.v1';

let unstoredId: Id | null = null;

export function installationId(): Id {
  const stored = store.getItem(INSTALLATION_KEY);
  if (isUuid(stored)) return stored;
  const id = unstoredId ?? uuid();
  try {
    store.setItem(INSTALLATION_KEY, id);
    unstoredId = null;
  } catch {
    // A full storage is the next save's to report. The id holds for this page, and is stored once there is room.
    unstoredId = id;
  }
  return id;
}

export const emptyVenue = (): VenueCopy => ({ boards: [], assignments: [], devices: [], matches: [] });
export const emptyRemote = (): RemoteCopies => ({
  players: [],
  leagueNights: [],
  matches: [],
  results: [],
  statistics: [],
});

/** Local ids also come from other devices, so no id may find an inherited member in these maps. */
export function entityMaps(stored: Partial<Entities> = {}): Entities {
  const kinds = ['players', 'nights', 'matches', 'golfMatches', 'results'] as const;
  const maps = kinds.map(kind => [kind, Object.assign(Object.create(null), stored?.[kind])]);
  return { ...stored, ...Object.fromEntries(maps) };
}

export const defaultSide = (): SideDocument => ({
  schema: 2,
  installationId: installationId(),
  device: null,
  entities: entityMaps(),
  queue: [],
  remote: { ...emptyRemote(), venue: emptyVenue() },
  adoptedStarterPlayers: {},
  lastSyncAt: null,
  lastError: null,
  revision: 0,
  boundAccountId: null,
  boundOrganizationId: null,
});

/** Throws with the stored bytes untouched, and their recovery on screen. */
export function loadSide(read = () => store.getItem(SYNC_KEY)): SideDocument {
  let text: string | null = null;
  try {
    text = read();
    if (!text) return defaultSide();
    const stored: unknown = JSON.parse(text);
    if (!isRecord(stored)) throw new Error('Invalid saved sync data');
    const side = { ...defaultSide(), ...stored };
    // Older builds did not note the service's time, nor apart from a device's own scores what its host has to bring back.
    side.heardAt ??= side.lastSyncAt ?? undefined;
    side.readAt ??= side.heardAt;
    side.toBringBack ??= side.putBack;
    return { ...side, entities: entityMaps(side.entities), remote: { ...emptyRemote(), ...side.remote } };
  } catch (error) {
    recover({ key: SYNC_KEY, mode: 'read', raw: () => text ?? readPhysical(SYNC_KEY), retry: browser.reload });
    throw error;
  }
}

/** The stored form, if it is compressed and sure to be readable. */
function soundPackedSide(): string | null {
  try {
    const form = readPhysical(SYNC_KEY);
    return form && hasSoundPieces(form) ? form : null;
  } catch {
    // Loading it fails in the same way, and is answered there.
    return null;
  }
}

/**
 * Unpacking a season's side document takes half as long as all the rest of a start, and most first screens show nothing
 * of it. So a compressed one is only checked here, and unpacked by whoever first reads `client.side`. Answers whether
 * that is still to come.
 */
export function openSide(): boolean {
  const [key, form] = [keyPrefix() + SYNC_KEY, soundPackedSide()];
  if (form) onFirstRead(client, 'side', () => loadSide(() => plainText(key, form)));
  else client.side = loadSide();
  return form !== null;
}

/** Throws when it cannot be stored; every change then stays in memory. */
export function saveSide(): void {
  const { side } = client;
  side.revision = (side.revision || 0) + 1;
  try {
    store.setItem(SYNC_KEY, documentText(side));
  } catch (error) {
    client.sideStorageBlocked = true;
    recover({ key: SYNC_KEY, mode: 'write', raw: () => JSON.stringify(client.side), retry: retrySave });
    throw error;
  }
  client.sideStorageBlocked = false;
  forgetWaiting();
}

function forgetWaiting(): void {
  client.waiting = { times: false, ids: false };
}

waitingSideChanges.drop = forgetWaiting;
waitingSideChanges.write = () => {
  try {
    if (client.waiting.times && !client.sideStorageBlocked && !client.recoveryError) saveSide();
  } catch {
    // The recovery screen has it, and the reader gets what is stored.
  }
};

function retrySave(): void {
  saveSide();
  repaint();
  schedule(SOON);
}

/** For a step that always moves a time: the time alone goes with the next write or read, or when the page is hidden. */
export function saveSideIf(changed: boolean): void {
  if (changed) saveSide();
  else client.waiting.times = true;
}

export function saveWaitingSide(): void {
  if (client.waiting.times || client.waiting.ids) saveSide();
}

/** A client id is stored before it is sent, or a restart would send the same record under another. */
export function saveNewIds(): void {
  if (client.waiting.ids) saveSide();
}

/** Writes the values that differ, and tells whether any did. */
export function assignChanged<Target extends object>(target: Target, values: Partial<Target>): boolean {
  const held = target as JsonRecord;
  const differing = Object.entries(values).filter(
    ([name, value]) => held[name] !== value && JSON.stringify(held[name]) !== JSON.stringify(value),
  );
  Object.assign(target, Object.fromEntries(differing));
  return differing.length > 0;
}

const sameError = (held: ErrorRecord | null, next: ErrorRecord | null): boolean =>
  held?.code === next?.code && held?.message === next?.message && held?.status === next?.status;

export function saveLastError(error: ErrorRecord | null): void {
  // A tablet that has left the host's network still knows that its pairing is over.
  if (error && isTransportFailure(error) && endsPairing(client.side.lastError)) return;
  const changed = !sameError(client.side.lastError, error);
  client.side.lastError = error;
  saveSideIf(changed);
}

export const newEntity = (clientId?: unknown): SyncEntity => ({
  clientId: isUuid(clientId) ? clientId : uuid(),
  canonicalId: null,
  revision: null,
  hash: null,
  lastSeenAt: null,
});

/** A record that came from the league has its id there behind a prefix. */
export const leagueIdIn = (localId: Id) => /^vq(?:night)?_(.{36})$/.exec(localId)?.[1];

/**
 * A backup brings a record to several devices, and the service must know it again from each. So the client id is one that
 * they all find: as `told`, or in the local id. It is left to chance only where another device may have made the same.
 */
export function ensureEntity<Entity extends SyncEntity>(map: Record<Id, Entity>, localId: Id, told?: unknown): Entity {
  const known = map[localId];
  if (known && isUuid(known.clientId)) return known;
  client.waiting.ids = true;
  const made = newEntity(told ?? leagueIdIn(localId) ?? uuidOf(localId)) as Entity;
  map[localId] = Object.assign(known ?? made, { clientId: made.clientId });
  return map[localId];
}

export const matchEntities = (golf: boolean) => client.side.entities[golf ? 'golfMatches' : 'matches'];

/** Since a backup was imported, the document may have a record under another id than before. */
function localIdIn(map: Record<Id, SyncEntity>, records: { id: Id }[], canonicalId: unknown): Id | null {
  const ids = Object.keys(map).filter(id => canonicalId && map[id]!.canonicalId === canonicalId);
  return (ids.length > 1 && ids.find(id => records.some(record => record.id === id))) || (ids[0] ?? null);
}

export const localPlayerIdForCanonical = (id: unknown): PlayerId | null =>
  localIdIn(client.side.entities.players, state.players, id);
export const localNightIdForCanonical = (id: unknown): Id | null =>
  localIdIn(client.side.entities.nights, state.nights, id);

export const sharedPlayerId = (localId: PlayerId | null | undefined): Id | null =>
  (localId && client.side.entities.players[localId]?.canonicalId) || null;

export const sharedNightId = (localId: Id | null | undefined): Id | null =>
  (localId && client.side.entities.nights[localId]?.canonicalId) || null;

export const deviceId = (): Id | null => client.side.device?.id ?? null;

const VENUE_LISTS = ['boards', 'assignments', 'devices', 'matches'] as const;

/** A damaged copy is read as far as it can be. It stays stored, for the readiness check to tell of, until the next pull. */
export function venueRemote(): VenueCopy {
  const venue = client.side.remote.venue ?? emptyVenue();
  if (VENUE_LISTS.every(name => isRecordList(venue[name]))) return venue;
  return { ...venue, ...Object.fromEntries(VENUE_LISTS.map(name => [name, recordsIn(venue[name])])) };
}

export const assignmentOf = (device: Id | null): Assignment | undefined =>
  venueRemote().assignments.find(assignment => device && assignment.deviceId === device);

export const ownAssignment = (): Assignment | undefined => assignmentOf(deviceId());

/** An unfinished journal pauses the whole client. It is only read here. */
export function checkPendingStorageRecovery(): void {
  client.recoveryError = null;
  if (!findsUnfinishedJournal()) return;
  client.recoveryError =
    'Unfinished data recovery. Sync is paused and the saved recovery copy is retained. Keep app data intact and request recovery support.';
  queueMicrotask(() => syncPlaces.openRosterRecovery());
}
