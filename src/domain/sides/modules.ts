/** `Vq.Teams` and `Vq.TurnOrder`: sides and throwing orders as other modules ask for them, in copies. */
import { clone, isRecord, type JsonRecord, listOf } from '../../core/json';
import { neighbour } from '../../core/neighbours';
import { ops } from '../../core/operations';
import { Vq } from '../../core/root';
import type { GolfGame, MatchRecord, PlayerId, TurnSlot } from '../../data/records';
import { hfOrder, t641LegTurnOrder } from './order';
import { type Contest, isTeamPlay } from './sides';
import { createTeamMatchRecord, validateMatchSides } from './validation';

interface OrderValidation {
  valid: boolean;
  errors: string[];
}

/**
 * The members are optional, so callers must allow for a module that is loaded without them.
 */
declare module '../../core/neighbours' {
  interface Neighbours {
    VqM14ER1TeamControl: { balanceAction?(): boolean };
    VqM14ETurnOrder: { validator?(): OrderValidation };
  }
}
declare module '../../core/operations' {
  interface Operations {
    /** Moves a player of the shared setup's draft to the side with the given key; true when the draft changed. */
    m14MovePlayerToTeam(playerId: PlayerId, sideKey: string): boolean;
  }
}

/**
 * Any number of sides but two gives an empty list. The clone keeps a caller's edits away from the
 * record.
 */
const twoSides = (record: Contest): JsonRecord[] => {
  const sides = listOf<JsonRecord>(record?.sides);
  return sides.length === 2 ? clone(sides) : [];
};

/** A match names its starting side itself, a draft of the setup in its turn order. */
function startingSideKey(record: Contest): unknown {
  // turnOrder may also be a list of turns, which holds no starting key, so it is read as an empty
  // draft. The search then goes from the record's own key to the draft's, to the first side's id
  // or key, and ends at null.
  const draft = isRecord(record?.turnOrder) ? record.turnOrder : {};
  const [first] = listOf<JsonRecord>(record?.sides);
  return record?.startingSideKey ?? draft.startingSideKey ?? first?.id ?? first?.key ?? null;
}

Vq.define('Teams', {
  owner: 'two-side-team-domain',
  sideCount: 2,
  createMatch: createTeamMatchRecord,
  validate: validateMatchSides,
  sides: twoSides,
  membership: (record: Contest) =>
    twoSides(record).map(side => ({
      sideId: side.id ?? side.key,
      name: side.displayName ?? side.name ?? '',
      playerIds: listOf<PlayerId>(side.playerIds),
    })),
  startingSideKey,
  // False also stands for a neighbour that is not there, so a caller can't tell that from a draft
  // left unchanged.
  balanceDraft: () => neighbour('VqM14ER1TeamControl')?.balanceAction?.() ?? false,
  moveDraftPlayer: (playerId: PlayerId, sideKey: string) => ops.m14MovePlayerToTeam?.(playerId, sideKey) ?? false,
});

type Turn = TurnSlot | JsonRecord | { playerId: unknown; index: number };

/**
 * Both conditions are needed before the rotation is worked out from the sides; other records fall
 * back to their stored lists.
 */
const hasTwoSides = (record: Contest): record is MatchRecord => isTeamPlay(record) && twoSides(record).length === 2;

function general(record: Contest): Turn[] {
  if (!record) return [];
  if (hasTwoSides(record)) return hfOrder(record);
  // The first field that is not null or undefined wins, even when it is an empty list.
  const order = record.throwOrder ?? record.turnOrder ?? record.playerIds ?? record.participantIds ?? [];
  // A draft keeps an object in turnOrder, which can't be read as a list and ends here.
  if (!Array.isArray(order)) throw new Error('The throwing order of this record is not a list.');
  // A plain id 'b' in first place becomes { playerId: 'b', index: 0 }; a record is copied one
  // level deep.
  return order.map((entry, index) => (isRecord(entry) ? { ...entry } : { playerId: entry, index }));
}

/**
 * Without a leg the engine's current one is used. Records without two sides give the same order
 * for every leg.
 */
const forLeg = (record: Contest, leg?: number): Turn[] =>
  hasTwoSides(record) ? t641LegTurnOrder(record, leg ?? record.engine?.legNumber) : general(record);

function golfNextHole(game: GolfGame, holeKey: string): PlayerId[] {
  // Looked up at each call, so the golf engine may be registered after this module; until then the
  // order is empty.
  const { Golf } = Vq.GameEngines as { Golf?: { nextHoleOrder?(game: GolfGame, holeKey: string): PlayerId[] } };
  return Golf?.nextHoleOrder?.(game, holeKey) ?? [];
}

Vq.define('TurnOrder', {
  owner: 'general-throwing-order',
  general,
  forLeg,
  validateDraft: (): OrderValidation =>
    neighbour('VqM14ETurnOrder')?.validator?.() ?? { valid: false, errors: ['Shared setup is not active.'] },
  golfNextHole,
});
