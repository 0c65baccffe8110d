/** One person on the league's roster: the record's fields, their rules, and the few ways in which it changes. */
import { nowISO, uid } from '../../core/clock';
import { messageOf } from '../../core/errors';
import { clone, isRecord, type JsonRecord } from '../../core/json';
import {
  FIRST_FIELDS,
  isBlank,
  normalizeCountry,
  PROFILE,
  PROFILE_FIELDS,
  type Profile,
  profileIn,
  thisYear,
} from '../../core/profile';
import type { PlayerId, PlayerRecord, StateDocument } from '../../data/records';

export {
  isValidCountry,
  isValidEmailMetadata,
  isValidManualLevel,
  isValidYearBorn,
  normalizeCountry,
  normalizeEmail,
  normalizeManualLevel,
  normalizeYearBorn,
  thisYear,
} from '../../core/profile';

/** The version of the player model, not of the document. */
export const PLAYER_VERSION = 10;
/**
 * validatePlayerV10 and promoteGuestToFull both check against this set, so a new type must be
 * added here before either accepts it. isPlayerEligibleForNewEvent compares the names itself and
 * would still turn it away.
 */
export const PLAYER_TYPES: ReadonlySet<string> = new Set(['full', 'guest']);

/**
 * Nothing is trimmed or converted: ' ' passes, while the number 5 and '' do not.
 */
export const stableString = (value: unknown): value is string => typeof value === 'string' && value !== '';

/** Those fields of the profile that are checked wherever a record comes from. */
const METADATA = PROFILE_FIELDS.filter(([, { refusal }]) => refusal);

/** A record that is older than a field stays without it: another device may have filled it in. */
const isOlderThan = (field: keyof Profile, value: unknown) => value === undefined && !FIRST_FIELDS.includes(field);

/**
 * Rewrites the record it is given, so a caller must pass a copy of its own, as both callers here
 * do.
 */
function readMetadata(record: JsonRecord): void {
  for (const [field, { read, empty }] of METADATA) {
    const value = record[field];
    // A reader that gives null or undefined leaves the field's empty value. `??` keeps 0, false
    // and '' as real values.
    if (!isOlderThan(field, value)) record[field] = (read ? read(value) : value) ?? empty;
  }
}

/** Documents older than the player model knew only full players, without metadata. */
export function normalizePlayerForState<T>(player: T, sourceVersion = PLAYER_VERSION, _currentYear?: number): T {
  // Anything else passes through as it is; in a migration validatePlayersV10 then refuses it with
  // its own message.
  if (!isRecord(player)) return player;
  const old = sourceVersion < PLAYER_VERSION;
  const copy: JsonRecord = { ...player };
  // A playerType that is present but wrong is kept, so that validation refuses it instead of the
  // player silently becoming full. { playerType: 'guest' } becomes 'full' from version 9 and stays
  // 'guest' from version 10.
  copy.playerType = old || !Object.hasOwn(player, 'playerType') ? 'full' : player.playerType;
  if (old) for (const [field] of METADATA) delete copy[field];
  readMetadata(copy);
  return copy as T;
}

/**
 * The second wording is kept beside the error rather than on it, and the weak key lets it go
 * together with the error.
 */
const refusalsByName = new WeakMap<object, string>();

/**
 * Words one refusal twice. For id '5' and name 'Bo' the message says "Player 5 active must be
 * boolean." and the remembered text "Player Bo active must be boolean."; without a name the id
 * stands in both.
 */
function refusalOf({ id, displayName }: JsonRecord, problem: string): Error {
  const refusal = new Error(`Player ${id} ${problem}`);
  refusalsByName.set(refusal, `Player ${displayName || id} ${problem}`);
  return refusal;
}

/** Why a record is refused, for those who know the player by name. */
export const refusalByName = (error: unknown): string => refusalsByName.get(error as object) ?? messageOf(error);

/**
 * Throws at the first broken rule and never returns false. The id is checked before the other
 * fields because their refusals quote it.
 */
export function validatePlayerV10(player: unknown, currentYear = thisYear()): true {
  if (!isRecord(player)) throw new Error('Player must be an object.');
  const { id, displayName, active, playerType } = player;
  if (!stableString(id)) throw new Error('Player id must be a non-empty stable string.');
  const refuse = (problem: string) => refusalOf(player, problem);
  if (typeof displayName !== 'string' || isBlank(displayName)) throw refuse('displayName is required.');
  if (typeof active !== 'boolean') throw refuse('active must be boolean.');
  if (!PLAYER_TYPES.has(playerType as string)) throw refuse('playerType must be full or guest.');
  for (const [field, { fits, refusal }] of METADATA) {
    // A later field may be absent, but a missing field of FIRST_FIELDS has to satisfy `fits` like
    // any other value.
    if (!isOlderThan(field, player[field]) && !fits(player[field], currentYear))
      throw refuse(`${field} ${refusal!(currentYear)}`);
  }
  return true;
}

/**
 * An empty list is valid. Each record is validated before its id is looked up, so `seen` holds
 * only non-empty strings.
 */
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
/**
 * A ready value wins over its generator, and a generator over the default from the clock module.
 * Tests and callers can thus fix the id, the time and the year.
 */
export interface GuestSource {
  id?: string;
  uid?: (prefix: string) => string;
  createdAt?: string;
  nowISO?: () => string;
  currentYear?: number;
}

type Own = Pick<PlayerRecord, 'id' | 'displayName' | 'photoData' | 'active' | 'createdAt'>;

/** Those who read the stored document know the fields of a new player in this order. */
export function playerRecord({ id, displayName, photoData, active, createdAt }: Own, profile: Profile): PlayerRecord {
  // Only the fields with a place among the first are taken out. Whatever else the profile holds
  // follows createdAt in the profile's own order.
  const { realName, nickname, nameMode, preferredDouble, ...details } = profile;
  return { id, realName, nickname, nameMode, displayName, photoData, preferredDouble, active, createdAt, ...details };
}

/** A new guest, not yet on any roster. */
export function createGuestPlayer(input: GuestInput, source: GuestSource = {}): PlayerRecord {
  // A missing input counts as one without a name and is refused on the next line, so the plain
  // `input.` further down is reached only when there is an input.
  const displayName = String(input?.displayName ?? '').trim();
  if (!displayName) throw new Error('Guest Player display name is required.');
  const id = source.id ?? (source.uid ?? uid)('player');
  // `??` replaces only null and undefined, so an id given as '' is not generated anew but refused
  // here.
  if (!stableString(id)) throw new Error('Guest Player requires a stable generated player ID.');
  const createdAt = source.createdAt ?? (source.nowISO ?? nowISO)();
  const guest = playerRecord(
    { id, displayName, photoData: String(input.photoData ?? ''), active: true, createdAt },
    {
      ...profileIn({ realName: displayName, playerType: 'guest' }),
      countryFrom: normalizeCountry(input.countryFrom),
      countryLivesIn: normalizeCountry(input.countryLivesIn),
    },
  );
  validatePlayerV10(guest, source.currentYear);
  return guest;
}

/**
 * Changes the given record itself. Both checks come before the write, so a refused record stays as
 * it was, and a player who is already full stays full.
 */
export function promoteGuestToFull(player: PlayerRecord): PlayerRecord {
  if (!isRecord(player) || !stableString(player.id)) throw new Error('A canonical Player record is required.');
  if (!PLAYER_TYPES.has(player.playerType)) throw new Error('Player has an invalid playerType.');
  player.playerType = 'full';
  return player;
}

/**
 * Without playerType here a patch cannot turn a guest into a full player. Names outside the list
 * are passed over without an error.
 */
const PATCHABLE = [...Object.keys(PROFILE).filter(name => name !== 'playerType'), 'photoData', 'displayName'];

/** Changes the record in place, or not at all when the result would not be valid. */
export function applyPlayerMetadata(player: PlayerRecord, patch: JsonRecord, currentYear = thisYear()): PlayerRecord {
  if (!isRecord(player)) throw new Error('Player is required.');
  const next: JsonRecord = normalizePlayerForState(player);
  // Testing for the member and not for its value lets a patch clear a field with null, while a
  // field it does not mention keeps its value.
  for (const field of PATCHABLE) if (Object.hasOwn(patch, field)) next[field] = patch[field];
  // The normalization above saw only the old values; the patch has brought in raw ones.
  readMetadata(next);
  validatePlayerV10(next, currentYear);
  // The roster and its callers may hold this very object, so the result is written back into it
  // rather than returned as a new one.
  return Object.assign(player, next);
}

export interface EligibilityOptions {
  includeGuests?: boolean;
}

/**
 * A missing playerType counts as full, but a missing `active` does not count as active. Guests
 * need includeGuests to be exactly true.
 */
export function isPlayerEligibleForNewEvent(player: unknown, options: EligibilityOptions = {}): boolean {
  if (!isRecord(player) || player.active !== true) return false;
  const type = player.playerType ?? 'full';
  return type === 'full' || (type === 'guest' && options?.includeGuests === true);
}

export const eligiblePlayersForNewEvent = (players: PlayerRecord[], options: EligibilityOptions = {}) =>
  players.filter(player => isPlayerEligibleForNewEvent(player, options));

/**
 * Ids are compared without conversion, so 5 does not find '5'. A missing state or list gives null,
 * like an unknown id.
 */
export const resolvePlayerById = (state: Pick<StateDocument, 'players'>, id: unknown): PlayerRecord | null =>
  state?.players?.find(player => player.id === id) ?? null;

/**
 * The record stays on the roster and can still be resolved. The result tells whether the player
 * was found, so archiving twice gives true both times.
 */
export function archivePlayer(state: Pick<StateDocument, 'players'>, id: unknown): boolean {
  const player = resolvePlayerById(state, id);
  if (player) player.active = false;
  return Boolean(player);
}

/** Brings a document of the player model 10 or older to version 10, as a copy. */
export function migrateStateV9ToV10(input: unknown, currentYear = thisYear()): JsonRecord {
  if (!isRecord(input)) throw new Error('State must be an object.');
  // A document without a version counts as 9, so its players lose their old types and metadata. A
  // version that is present but null is refused below.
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
/**
 * A document already at version 10 takes the same path: its player types are kept, and its
 * metadata is read again and validated.
 */
export const normalizeStateV10 = migrateStateV9ToV10;
