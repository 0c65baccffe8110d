/** `Vq.GameEngines`: whose rules a match is scored by. Each family of games adds its own record. */
import type { JsonRecord } from '../../../core/json';
import { ops } from '../../../core/operations';
import { Vq } from '../../../core/root';
import type { EngineRecord, MatchRecord } from '../../../data/records';
import { type Contested, isTargetGame, isX01 } from '../../sides/sides';
import { isGolf } from '../facts';

export type EngineOwnerName = 'X01' | 'Target' | 'Golf' | 'HalfIt';
export interface EngineOwner extends JsonRecord {
  owner: string;
  create?(match: MatchRecord): EngineRecord;
}

/**
 * Partial, because a name has no entry until its family has added one. The lookup functions
 * assigned at the end of the module live on this same object.
 */
const engines = Vq.GameEngines as Partial<Record<EngineOwnerName, Readonly<EngineOwner>>>;

export function addEngineOwner(name: EngineOwnerName, owner: EngineOwner): void {
  // The owner is spread last, so its own values win over these defaults. Adding a name again
  // replaces the earlier record, and the freeze covers only the top level.
  engines[name] = Object.freeze({ apiVersion: 1, stateVersion: 11, authoritative: true, ...owner });
}

/**
 * The first entry that serves a record decides, so the order matters if two tests could both
 * accept it.
 */
const SERVES: [EngineOwnerName, (record: Contested) => boolean][] = [
  ['X01', isX01],
  ['Target', isTargetGame],
  ['HalfIt', record => record.challengeGame === 'party-half-it'],
  ['Golf', isGolf],
];

export const ownerNameOf = (record: Contested | null | undefined): EngineOwnerName | null =>
  (record && SERVES.find(([, serves]) => serves(record))?.[0]) ?? null;

/**
 * Null both when no entry serves the record and when the serving family has not been added yet, so
 * a family must be loaded before its matches are started.
 */
const resolve = (record: Contested | null | undefined): EngineOwner | null => {
  const name = ownerNameOf(record);
  return (name && engines[name]) || null;
};

export const engineOwnerOf = (record: Contested | null | undefined): string | null => resolve(record)?.owner ?? null;

/** Gives the match a new engine; null for games that no owner makes one for. */
export function initializeEngine(match: MatchRecord): EngineRecord | null {
  const engine = resolve(match)?.create?.(match);
  // Leaves before anything is written, so a match without a maker keeps the engine it had.
  if (!engine) return null;
  match.engine = engine;
  // The engine has to be on the match first, because this step receives nothing but the match.
  ops.hfInitLifecycle(match);
  return match.engine;
}

Object.assign(engines, { resolve, initialize: initializeEngine, ownerFor: engineOwnerOf });
