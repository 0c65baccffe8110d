/** Every device has its own ids for the players. A record that changes device is given the new one's. */

import { isRecord, type JsonRecord } from '../../core/json';
import type { PlayerId } from '../../data/records';
import type { Contest } from '../sides/sides';

/** The fields whose texts name players. Any other text is somebody's words, and stays. */
const ID_FIELDS = new Set([
  'a',
  'activeIds',
  'activePlayoffIds',
  'away',
  'b',
  'challengePlacementIds',
  'challengeTies',
  'completedOrder',
  'currentTurnOrder',
  'displayOrder',
  'doubles',
  'halversCompleted',
  'home',
  'initialTurnOrder',
  'localPlayerId',
  'loserId',
  'loserParticipantId',
  'members',
  'openingOrder',
  'order',
  'participantId',
  'participantIds',
  'pendingTieIds',
  'playerId',
  'playerIds',
  'players',
  'resolvedStartingPlayerId',
  'selectedPlayerId',
  'starterId',
  'starterPlayerId',
  'startingPlayerId',
  'throwOrder',
  'ties',
  'totalDartsWinnerId',
  'turnOrder',
  'winnerId',
  'winnerLocalPlayerId',
  'winnerParticipantId',
]);

const DEEPEST = 80;
const RESERVED = ['__proto__', 'constructor', 'prototype'];

export type IdMap = ReadonlyMap<PlayerId, PlayerId>;

export const byPosition = (from: readonly PlayerId[], to: readonly PlayerId[]): IdMap =>
  new Map(from.slice(0, to.length).map((id, place) => [id, to[place]!]));

function convertRecord(record: JsonRecord, ids: IdMap, field: string, depth: number): JsonRecord {
  const converted: JsonRecord = {};
  for (const [name, value] of Object.entries(record)) {
    const newName = ids.get(name) ?? name;
    if (RESERVED.includes(newName)) throw new Error('Invalid result field.');
    if (Object.hasOwn(converted, newName)) throw new Error('Result identity fields collide.');
    // The members of sides stand under the ids of their sides.
    converted[newName] = convert(value, ids, field === 'members' ? field : name, depth + 1);
  }
  return converted;
}

function convert(value: unknown, ids: IdMap, field: string, depth: number): unknown {
  if (depth > DEEPEST) throw new Error('The result record is nested too deeply.');
  if (typeof value === 'string') return (ID_FIELDS.has(field) && ids.get(value)) || value;
  if (Array.isArray(value)) return value.map(part => convert(part, ids, field, depth + 1));
  return isRecord(value) ? convertRecord(value, ids, field, depth) : value;
}

/** A copy in which every player has the id that `ids` gives; an id without one stays. */
export const withPlayerIds = <T>(value: T, ids: IdMap): T => convert(value, ids, '', 0) as T;

/** A Golf game has only participants. */
export const playersIn = (record: Contest): PlayerId[] =>
  (record?.playerIds ?? record?.participantIds ?? []) as PlayerId[];
