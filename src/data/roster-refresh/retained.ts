/** The league's players received on this device, kept outside every workspace so that a tablet keeps its roster. */
import { isRecord, type JsonRecord } from '../../core/json';
import { type KeyValueStore, keysOf } from '../../core/storage';
import { SYNC_KEY, WORKSPACE_PREFIX, workspaceCode } from '../keys';

const ROSTER_KEY = 'vq.device-retained-roster.v1';
/** The workspaces whose players are in it, or were cleared with it. A start would take long to read them all again. */
const GATHERED_KEY = 'vq.gathered-workspaces';
const isUuid = (value: unknown): value is string =>
  typeof value === 'string' && /^[0-9a-f]{8}-[0-9a-f-]{27}$/i.test(value);

/** A player row as the backend sent it, with the members relied on here. */
interface RetainedRow extends JsonRecord {
  organizationPlayerId: string;
  displayName: string;
  revision: number;
  photoPath?: string;
  /** Where an inline photo is found: the key prefix of the side document that holds it. */
  retainedPhotoScope?: string;
}

export interface RetainedRoster {
  version: 1;
  leagues: Record<string, Record<string, RetainedRow>>;
  removed: Record<string, true>;
}

const noPlayers = (): RetainedRoster => ({ version: 1, leagues: {}, removed: {} });
const CLEARED = JSON.stringify(noPlayers());

function read(texts: KeyValueStore): RetainedRoster {
  const text = texts.getItem(ROSTER_KEY);
  if (text === null) return noPlayers();
  let roster: unknown;
  try {
    roster = JSON.parse(text);
  } catch {
    roster = null;
  }
  if (!isRecord(roster) || roster.version !== 1 || !isRecord(roster.leagues) || !isRecord(roster.removed)) {
    throw new Error('Saved tablet roster needs recovery.');
  }
  return roster as unknown as RetainedRoster;
}

const isRow = (row: unknown): row is RetainedRow =>
  isRecord(row) &&
  isUuid(row.organizationPlayerId) &&
  typeof row.displayName === 'string' &&
  Number.isSafeInteger(row.revision);

function stored(row: RetainedRow, photoScope: string): RetainedRow {
  if (!String(row.photoPath ?? '').startsWith('data:image/')) return { ...row };
  const { photoPath: _inline, ...rest } = row;
  return { ...rest, retainedPhotoScope: photoScope } as RetainedRow;
}

/** Keeps the rows that are newer than what is kept, or as new. False when nothing could be kept. */
export function retainPlayers(
  texts: KeyValueStore,
  organisationId: unknown,
  rows: unknown,
  photoScope: string,
): boolean {
  if (!isUuid(organisationId) || !Array.isArray(rows)) return false;
  try {
    const roster = read(texts);
    const before = JSON.stringify(roster);
    roster.leagues[organisationId] ??= {};
    const league = roster.leagues[organisationId];
    for (const row of rows) {
      if (!isRow(row) || roster.removed[row.organizationPlayerId]) continue;
      const kept = league[row.organizationPlayerId];
      if (!kept || kept.revision <= row.revision) league[row.organizationPlayerId] = stored(row, photoScope);
    }
    const after = JSON.stringify(roster);
    if (after !== before) texts.setItem(ROSTER_KEY, after);
    return true;
  } catch {
    return false;
  }
}

function sideDocument(texts: KeyValueStore, scope: string): { organisation: unknown; players: JsonRecord[] } | null {
  try {
    const side: unknown = JSON.parse(texts.getItem(scope + SYNC_KEY) ?? 'null');
    if (!isRecord(side) || !isRecord(side.remote) || !Array.isArray(side.remote.players)) return null;
    return { organisation: side.boundOrganizationId, players: side.remote.players.filter(isRecord) };
  } catch {
    return null;
  }
}

const workspaceScopes = (texts: KeyValueStore): string[] =>
  keysOf(texts)
    .filter(key => key.startsWith(WORKSPACE_PREFIX) && key.endsWith(`.${SYNC_KEY}`))
    .map(key => key.slice(0, -SYNC_KEY.length))
    .filter(scope => workspaceCode(scope.slice(WORKSPACE_PREFIX.length, -1)));

/** Rosters that workspaces received before there was a retained one. From then on each adds what it hears. */
function gatherWorkspaceRosters(texts: KeyValueStore): void {
  // An older build has noted a clearing by the empty roster alone.
  if (texts.getItem(GATHERED_KEY) === null && texts.getItem(ROSTER_KEY) === CLEARED) forgetRetainedPlayers(texts);
  const gathered = texts.getItem(GATHERED_KEY) ?? '';
  const taken = workspaceScopes(texts).filter(scope => {
    const side = gathered.includes(scope) ? null : sideDocument(texts, scope);
    return side?.organisation && retainPlayers(texts, side.organisation, side.players, scope);
  });
  if (taken.length) texts.setItem(GATHERED_KEY, gathered + taken.join(' '));
}

/** The retained roster with its inline photos put back. */
export function retainedPlayers(texts: KeyValueStore): RetainedRoster {
  gatherWorkspaceRosters(texts);
  const roster = read(texts);
  const photos = new Map<string, Map<unknown, unknown>>();
  const photosIn = (scope: string) => {
    if (!photos.has(scope)) {
      const players = sideDocument(texts, scope)?.players ?? [];
      photos.set(scope, new Map(players.map(row => [row.organizationPlayerId, row.photoPath])));
    }
    return photos.get(scope)!;
  };
  for (const league of Object.values(roster.leagues)) {
    for (const row of Object.values(league)) {
      const scope = row.retainedPhotoScope;
      if (scope === undefined) continue;
      delete row.retainedPhotoScope;
      const photo = photosIn(scope).get(row.organizationPlayerId);
      if (typeof photo === 'string' && photo) row.photoPath = photo;
    }
  }
  return roster;
}

/** Marks players as removed from this device: they are never retained again. */
export function removeRetainedPlayers(texts: KeyValueStore, ids: readonly unknown[]): void {
  const roster = read(texts);
  for (const id of ids.filter(isUuid)) {
    roster.removed[id] = true;
    for (const league of Object.values(roster.leagues)) delete league[id];
  }
  texts.setItem(ROSTER_KEY, JSON.stringify(roster));
}

/** With everything else on the device. */
export function forgetRetainedPlayers(texts: KeyValueStore): void {
  if (texts.getItem(ROSTER_KEY) === null) return;
  texts.setItem(ROSTER_KEY, CLEARED);
  texts.setItem(GATHERED_KEY, workspaceScopes(texts).join(' '));
}
