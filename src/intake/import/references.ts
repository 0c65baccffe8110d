/** Whether everything a backup refers to is in it. Each check throws what is wrong first; none changes anything. */

import { fieldsOf, isRecord, type JsonRecord, listOf } from '../../core/json';
import type { Contested } from '../../domain/sides/sides';

/**
 * Lookups are exact: the number 7 does not find the id '7'.
 */
export type KnownIds = ReadonlySet<unknown>;

/** The ids that the records of a backup may refer to. */
export interface KnownRecords {
  players: KnownIds;
  leagues: KnownIds;
  nights: KnownIds;
}

/**
 * The assertion lets the compiler narrow the type after the call, so callers need no cast for what
 * they have just required.
 */
export function rcRequire(condition: unknown, message: string): asserts condition {
  if (!condition) throw new Error(message);
}

/**
 * The prototype decides. What JSON.parse makes of an object passes, while lists, dates and
 * instances of classes do not.
 */
export const rcPlainObject = (value: unknown): value is JsonRecord =>
  isRecord(value) && [Object.prototype, null].includes(Object.getPrototypeOf(value));

/**
 * Blanks alone are no id. The id is not trimmed otherwise, so ' a ' stays different from 'a'.
 */
const rcStableId = (value: unknown): value is string => typeof value === 'string' && value.trim() !== '';

/**
 * An empty text, zero and false are present, so a reference that holds one is looked up like any
 * other.
 */
export const isPresent = (value: unknown) => value !== null && value !== undefined;

/** The one reference that a record may have, as a list. */
export const named = (value: unknown) => (isPresent(value) ? [value] : []);

/** Adds the id of a record to those taken. */
export function claimId(
  owner: unknown,
  taken: Set<unknown>,
  missing: string,
  duplicate: (id: string) => string,
): string {
  // Something that is not a record is treated like a record without an id and gets the same
  // message.
  const id = isRecord(owner) ? owner.id : null;
  rcRequire(rcStableId(id), missing);
  rcRequire(!taken.has(id), duplicate(id));
  // The set belongs to the caller, who decides by it how far ids must be unique: within a list, a
  // night or wider.
  taken.add(id);
  return id;
}

export function rcRequireUniqueIds(list: unknown, label: string): void {
  const ids = new Set<unknown>();
  for (const item of listOf(list)) {
    const duplicate = (id: string) => `${label} contains duplicate ID ${id}.`;
    claimId(item, ids, `${label} contains an item without a stable ID.`, duplicate);
  }
}

/** A list that a record may have. */
export function listIn(owner: object, member: string, path: string): unknown[] {
  // An absent list is read as an empty one, which is not written back to the record.
  const list = fieldsOf(owner)[member] ?? [];
  rcRequire(Array.isArray(list), `${path}.${member} must be an array.`);
  return list;
}

export function recordsAt(owner: object, member: string, path: string): JsonRecord[] {
  const list = listIn(owner, member, path);
  rcRequire(list.every(isRecord), `${path}.${member} must hold records.`);
  return list as JsonRecord[];
}

/**
 * Stops at the first unknown id; an empty list passes.
 */
export function requireKnown(ids: unknown[], known: KnownIds, message: (id: unknown) => string): void {
  for (const id of ids) rcRequire(known.has(id), message(id));
}

export const checkLeague = (owner: { leagueId?: unknown }, label: string, { leagues }: KnownRecords): void =>
  requireKnown(named(owner.leagueId), leagues, id => `${label} references missing league ${id}.`);

/**
 * The whole name has to match, in capitals or not: PLAYERID does, playerIdList does not.
 */
const ONE = /^(player|winner|champion|holder)id$/i;
const MANY = /^(player|winner|champion|holder)ids$/i;

/** Searches everything inside a value for members that name players. */
export function rcValidateKnownPlayerRefs(value: unknown, path: string, players: KnownIds): void {
  // Each object is visited once, which also ends the search in a value that contains itself.
  const seen = new Set<object>();

  const checkMember = (name: string, inner: unknown, at: string) => {
    // Null is allowed under these names, as for a winner who is not yet known.
    if (!isPresent(inner)) return;
    if (ONE.test(name)) {
      // A member with such a name is not searched further: a record in its place is simply not a
      // known id.
      rcRequire(players.has(inner), `${at} references a missing player.`);
    } else if (MANY.test(name)) {
      rcRequire(Array.isArray(inner), `${at} must be an array.`);
      for (const id of inner) rcRequire(players.has(id), `${at} references a missing player.`);
    } else {
      walk(inner, at);
    }
  };
  const walk = (part: unknown, at: string) => {
    if (part === null || typeof part !== 'object' || seen.has(part)) return;
    seen.add(part);
    // List positions become names here, which gives paths such as `engine.visits.0.PLAYERID`.
    for (const [name, inner] of Object.entries(part)) checkMember(name, inner, `${at}.${name}`);
  };

  walk(value, path);
}

export function rcValidateMatchPlayers(match: Contested, path: string, players: KnownIds): void {
  // The players may be in playerIds, in a and b, or in both; each one named has to exist.
  const participants = [...listIn(match, 'playerIds', path), ...[match.a, match.b].filter(isPresent)];
  requireKnown(participants, players, id => `${path} references missing player ${id}.`);
  if (isPresent(match.winnerId)) {
    rcRequire(players.has(match.winnerId), `${path}.winnerId references a missing player.`);
    // Being a known player is not enough: with a and b in the match, a winner c passes the line
    // above and is refused here.
    rcRequire(participants.includes(match.winnerId), `${path}.winnerId is not one of the match participants.`);
  }
  // A match without an engine passes, since the search ignores whatever is not an object.
  rcValidateKnownPlayerRefs(match.engine, `${path}.engine`, players);
}
