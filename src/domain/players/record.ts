/** One person on the league's roster: the record's fields, their rules, and the few ways in which it changes. */
import { clock, nowISO, uid } from '../../core/clock';
import { clone, isRecord, type JsonRecord } from '../../core/json';
import type { PlayerId, PlayerRecord, StateDocument } from '../../data/records';
import { ISO_ALPHA2 } from './countries';

/** The version of the player model, not of the document. */
export const PLAYER_VERSION = 10;
export const PLAYER_TYPES: ReadonlySet<string> = new Set(['full', 'guest']);

const isBlank = (value: unknown) =>
  value === null || value === undefined || (typeof value === 'string' && !value.trim());

export const stableString = (value: unknown): value is string => typeof value === 'string' && value !== '';

export const normalizeCountry = (value: unknown): string | null =>
  isBlank(value) ? null : String(value).trim().toUpperCase();
export const isValidCountry = (value: unknown) =>
  value === null || (typeof value === 'string' && ISO_ALPHA2.has(value));

export const normalizeEmail = (value: unknown): string | null => (isBlank(value) ? null : String(value).trim());
export const isValidEmailMetadata = (value: unknown) =>
  value === null ||
  (typeof value === 'string' &&
    value.length >= 1 &&
    value.length <= 254 &&
    value === value.trim() &&
    !['\0', '\r', '\n'].some(sign => value.includes(sign)));

/** Text that holds no number stays as it is, for validation to refuse. */
const normalizeNumber = (value: unknown): unknown => {
  if (isBlank(value)) return null;
  const number = Number(value);
  return Number.isNaN(number) ? value : number;
};
const within = (value: unknown, low: number, high: number) =>
  value === null || (Number.isInteger(value) && (value as number) >= low && (value as number) <= high);
export const thisYear = () => new Date(clock.now()).getFullYear();

export const normalizeManualLevel = normalizeNumber;
export const isValidManualLevel = (value: unknown) => within(value, 1, 5);
export const normalizeYearBorn = normalizeNumber;
export const isValidYearBorn = (value: unknown, currentYear = thisYear()) => within(value, 1900, currentYear);

type MetadataField = 'countryFrom' | 'countryLivesIn' | 'manualLevel' | 'yearBorn' | 'email';
const METADATA: Record<MetadataField, (value: unknown) => unknown> = {
  countryFrom: normalizeCountry,
  countryLivesIn: normalizeCountry,
  manualLevel: normalizeManualLevel,
  yearBorn: normalizeYearBorn,
  email: normalizeEmail,
};

/** Documents older than the player model knew only full players, without metadata. */
export function normalizePlayerForState<T>(player: T, sourceVersion = PLAYER_VERSION, _currentYear?: number): T {
  if (!isRecord(player)) return player;
  const old = sourceVersion < PLAYER_VERSION;
  const copy: JsonRecord = { ...player };
  copy.playerType = old || !Object.hasOwn(player, 'playerType') ? 'full' : player.playerType;
  for (const [field, normalize] of Object.entries(METADATA)) copy[field] = old ? null : normalize(player[field]);
  return copy as T;
}

export function validatePlayerV10(player: unknown, currentYear = thisYear()): true {
  if (!isRecord(player)) throw new Error('Player must be an object.');
  const { id, displayName, active, playerType, countryFrom, countryLivesIn, manualLevel, yearBorn, email } = player;
  if (!stableString(id)) throw new Error('Player id must be a non-empty stable string.');
  const refuse = (problem: string) => new Error(`Player ${id} ${problem}`);
  if (typeof displayName !== 'string' || isBlank(displayName)) throw refuse('displayName is required.');
  if (typeof active !== 'boolean') throw refuse('active must be boolean.');
  if (!PLAYER_TYPES.has(playerType as string)) throw refuse('playerType must be full or guest.');
  for (const [field, country] of Object.entries({ countryFrom, countryLivesIn })) {
    if (!isValidCountry(country)) throw refuse(`${field} must be a valid ISO 3166-1 alpha-2 code or null.`);
  }
  if (!isValidManualLevel(manualLevel)) throw refuse('manualLevel must be null or an integer from 1 to 5.');
  if (!isValidYearBorn(yearBorn, currentYear)) {
    throw refuse(`yearBorn must be null or an integer from 1900 through ${currentYear}.`);
  }
  if (!isValidEmailMetadata(email)) throw refuse('email metadata is invalid.');
  return true;
}

export function validatePlayersV10(players: unknown, currentYear = thisYear()): true {
  if (!Array.isArray(players)) throw new Error('players must be an array.');
  const seen = new Set<PlayerId>();
  for (const player of players) {
    validatePlayerV10(player, currentYear);
    if (seen.has(player.id)) throw new Error(`players contains duplicate ID ${player.id}.`);
    seen.add(player.id);
  }
  return true;
}

export interface GuestInput {
  displayName?: unknown;
  photoData?: unknown;
  countryFrom?: unknown;
  countryLivesIn?: unknown;
}
export interface GuestSource {
  id?: string;
  uid?: (prefix: string) => string;
  createdAt?: string;
  nowISO?: () => string;
  currentYear?: number;
}

/** A new guest, not yet on any roster. */
export function createGuestPlayer(input: GuestInput, source: GuestSource = {}): PlayerRecord {
  const displayName = String(input?.displayName ?? '').trim();
  if (!displayName) throw new Error('Guest Player display name is required.');
  const id = source.id ?? (source.uid ?? uid)('player');
  if (!stableString(id)) throw new Error('Guest Player requires a stable generated player ID.');
  const guest: PlayerRecord = {
    id,
    realName: displayName,
    nickname: '',
    nameMode: 'real',
    displayName,
    photoData: String(input.photoData ?? ''),
    preferredDouble: '',
    active: true,
    createdAt: source.createdAt ?? (source.nowISO ?? nowISO)(),
    playerType: 'guest',
    countryFrom: normalizeCountry(input.countryFrom),
    countryLivesIn: normalizeCountry(input.countryLivesIn),
    manualLevel: null,
    yearBorn: null,
    email: null,
  };
  validatePlayerV10(guest, source.currentYear);
  return guest;
}

export function promoteGuestToFull(player: PlayerRecord): PlayerRecord {
  if (!isRecord(player) || !stableString(player.id)) throw new Error('A canonical Player record is required.');
  if (!PLAYER_TYPES.has(player.playerType)) throw new Error('Player has an invalid playerType.');
  player.playerType = 'full';
  return player;
}

const PATCHABLE = [
  ...Object.keys(METADATA),
  'photoData',
  'realName',
  'nickname',
  'nameMode',
  'displayName',
  'preferredDouble',
];

/** Changes the record in place, or not at all when the result would not be valid. */
export function applyPlayerMetadata(player: PlayerRecord, patch: JsonRecord, currentYear = thisYear()): PlayerRecord {
  if (!isRecord(player)) throw new Error('Player is required.');
  const next: JsonRecord = normalizePlayerForState(player);
  for (const field of PATCHABLE) if (Object.hasOwn(patch, field)) next[field] = patch[field];
  for (const [field, normalize] of Object.entries(METADATA)) next[field] = normalize(next[field]);
  validatePlayerV10(next, currentYear);
  return Object.assign(player, next);
}

export interface EligibilityOptions {
  includeGuests?: boolean;
}

export function isPlayerEligibleForNewEvent(player: unknown, options: EligibilityOptions = {}): boolean {
  if (!isRecord(player) || player.active !== true) return false;
  const type = player.playerType ?? 'full';
  return type === 'full' || (type === 'guest' && options?.includeGuests === true);
}

export const eligiblePlayersForNewEvent = (players: PlayerRecord[], options: EligibilityOptions = {}) =>
  players.filter(player => isPlayerEligibleForNewEvent(player, options));

export const resolvePlayerById = (state: Pick<StateDocument, 'players'>, id: unknown): PlayerRecord | null =>
  state?.players?.find(player => player.id === id) ?? null;

export function archivePlayer(state: Pick<StateDocument, 'players'>, id: unknown): boolean {
  const player = resolvePlayerById(state, id);
  if (player) player.active = false;
  return Boolean(player);
}

/** Brings a document of the player model 10 or older to version 10, as a copy. */
export function migrateStateV9ToV10(input: unknown, currentYear = thisYear()): JsonRecord {
  if (!isRecord(input)) throw new Error('State must be an object.');
  const version = Object.hasOwn(input, 'version') ? input.version : 9;
  if (!Number.isInteger(version) || (version as number) < 1) {
    throw new Error('State version must be a positive integer.');
  }
  if ((version as number) > PLAYER_VERSION) throw new Error('State was created by a newer unsupported Vq version.');
  const copy = clone(input);
  if (!Array.isArray(copy.players)) throw new Error('State players must be an array.');
  copy.players = copy.players.map(player => normalizePlayerForState(player, version as number, currentYear));
  copy.version = PLAYER_VERSION;
  validatePlayersV10(copy.players, currentYear);
  return copy;
}
export const normalizeStateV10 = migrateStateV9ToV10;
