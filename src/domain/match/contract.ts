/** The match contract: one way to look at any stored match, and one way to finish one. */
import { nowISO } from '../../core/clock';
import { emit } from '../../core/events';
import { clone, fieldsOf, isRecord, type JsonRecord, listOf } from '../../core/json';
import type { Id, MatchFormat, MatchRecord, MatchSide, NightRecord, PlayerId, Tally } from '../../data/records';
import { save } from '../../data/save';
import { hfFormatForMatch } from '../match-format';
import { canonicalStatus, contextOf, gameIdOf, gameOptionsOf, type MatchContext } from './facts';
import { type CompleteOperation, ownerFor } from './owners';
import { countsOf, createResult, type MatchResult, resultOf } from './result/result';

/**
 * The mark that `hydrate` leaves on a record, and by which `adopt` tells a match it has met
 * before.
 */
export const CONTRACT = 'match-v1';

/**
 * These fields are optional because a stored record may lack them until `hydrate` has run.
 */
declare module '../../data/records' {
  interface MatchRecord {
    context?: MatchContext;
    gameId?: string | null;
    gameOptions?: JsonRecord;
    participantIds?: PlayerId[];
    startingSideKey?: Id | null;
    initialTurnOrder?: unknown[];
    createdAt?: IsoTime;
    updatedAt?: IsoTime;
    vqContract?: string;
  }
}

/**
 * Ids come out as strings, whatever was stored. An empty `participantIds` still counts as present,
 * so `playerIds` is not asked then.
 */
export const participantIdsOf = (record: JsonRecord): PlayerId[] =>
  listOf(record.participantIds || record.playerIds).map(String);

export const sidesOf = (record: JsonRecord): MatchSide[] => clone(listOf<MatchSide>(record.sides));
export const playModeOf = (record: JsonRecord) => record.playMode || 'individual';

/**
 * A side named on the record goes before one in its turn order, and that before the first side.
 * Null means that nothing names one, and `hydrate` then leaves the field alone.
 */
function startingSide({ startingSideKey, turnOrder, sides }: JsonRecord): unknown {
  const [first] = listOf<JsonRecord>(sides);
  return startingSideKey || (isRecord(turnOrder) && turnOrder.startingSideKey) || first?.id || first?.key || null;
}

/**
 * Turn orders from the most to the least explicit; the plain list of players serves when no order
 * was kept.
 */
const firstOrder = (record: JsonRecord): unknown =>
  record.initialTurnOrder || record.throwOrder || record.turnOrder || record.playerIds || record.participantIds || [];

function currentOrder(record: JsonRecord): unknown {
  const engine = isRecord(record.engine) ? record.engine : {};
  // The initial order is blanked so that it cannot pass for the current one. With
  // `initialTurnOrder` a, b and `throwOrder` b, a, and no order in the engine, the answer is b, a.
  return record.currentTurnOrder || engine.turnOrder || firstOrder({ ...record, initialTurnOrder: null });
}

/** What adoption fills in where it is missing, and never changes afterwards. */
const CONTRACT_FIELDS: Record<string, (record: JsonRecord, hint?: unknown) => unknown> = {
  context: contextOf,
  gameId: gameIdOf,
  gameOptions: gameOptionsOf,
  matchFormat: record => hfFormatForMatch(record),
  playMode: playModeOf,
  participantIds: participantIdsOf,
  startingSideKey: startingSide,
  // Copied, because the order may be the `playerIds` array itself, and a later change to that
  // would rewrite how the match began.
  initialTurnOrder: record => clone(firstOrder(record)),
  createdAt: record => record.startedAt || nowISO(),
  // Must stay below `createdAt`: the loop in `hydrate` has written that field by now, so a new
  // record gets the same time in both.
  updatedAt: record => record.createdAt,
};

/** Gives a record of any age the fields that every match has today. */
export function hydrate<T extends object | null | undefined>(record: T, hint?: unknown): T {
  if (!record) return record;
  const fields = fieldsOf(record);
  for (const [field, derive] of Object.entries(CONTRACT_FIELDS)) {
    // Only null and undefined count as missing; a stored false, 0 or empty text stays as it is.
    // Each derivation sees the fields filled in before it.
    const value = fields[field] ?? derive(fields, hint);
    if (value !== null) fields[field] = value;
  }
  fields.vqContract = CONTRACT;
  return record;
}

/** Takes a match into the contract. Its first context is the one it keeps. */
export function adopt(match: MatchRecord, night?: NightRecord | null, context?: unknown): MatchRecord {
  // Read before `hydrate`, which sets the mark. Asked afterwards, every match would seem known and
  // `match:created` would never be sent.
  const known = match.vqContract === CONTRACT;
  hydrate(match, context ?? { night });
  if (!known) emit('match:created', { matchId: match.id, context: clone(match.context), gameId: match.gameId });
  return match;
}

/**
 * Worked out afresh by each call of `viewOf`. Changing a copied part does not change the match;
 * `raw` leads back to the record.
 */
export interface MatchView {
  id: Id | null;
  context: MatchContext;
  gameId: string | null;
  gameOptions: JsonRecord;
  matchFormat: MatchFormat;
  playMode: unknown;
  participantIds: PlayerId[];
  sides: MatchSide[];
  startingSideKey: unknown;
  initialTurnOrder: unknown;
  currentTurnOrder: unknown;
  lifecycle: {
    legNumber: number;
    setNumber: number;
    legWins: Tally;
    setWins: Tally;
    currentSetLegWins: Tally;
    phase: string | null;
  };
  /**
   * The engine itself, not a copy, so a change made here reaches the match.
   */
  gameState: JsonRecord | null;
  events: unknown[];
  status: string;
  result: MatchResult | null;
  createdAt: unknown;
  updatedAt: unknown;
  /** The record itself. */
  raw: JsonRecord;
}

/** Any stored match in the same shape; its parts are copies, but for the engine and the record itself. */
export function viewOf(stored: object | null | undefined, hint?: unknown): MatchView | null {
  if (!stored) return null;
  const record = fieldsOf(stored);
  const match = stored as Partial<MatchRecord>;
  const engine = match.engine ?? null;
  return {
    id: match.id || null,
    context: contextOf(record, hint),
    gameId: gameIdOf(record),
    gameOptions: gameOptionsOf(record),
    matchFormat: hfFormatForMatch(record),
    playMode: playModeOf(record),
    participantIds: participantIdsOf(record),
    sides: sidesOf(record),
    startingSideKey: startingSide(record),
    initialTurnOrder: clone(firstOrder(record)),
    currentTurnOrder: clone(currentOrder(record)),
    lifecycle: {
      legNumber: engine?.legNumber || 1,
      setNumber: engine?.setNumber || 1,
      legWins: clone(match.legWins ?? {}),
      setWins: clone(match.setWins ?? {}),
      currentSetLegWins: clone(match.currentSetLegWins ?? {}),
      phase: engine?.phase ?? null,
    },
    gameState: engine && fieldsOf(engine),
    events: clone(listOf(record.events || engine?.events || engine?.visits || record.visits)),
    status: canonicalStatus(record),
    result: resultOf(match),
    createdAt: record.createdAt || record.startedAt || null,
    updatedAt: record.updatedAt || record.completedAt || record.startedAt || record.createdAt || null,
    raw: record,
  };
}

const CONTEXT_TYPES = ['casual', 'league', 'tournament', 'practice'];
/**
 * `canonicalStatus` passes unknown words through, so a status such as "paused" is caught by this
 * list.
 */
const STATUSES = ['not-started', 'in-progress', 'completed', 'cancelled'];
/**
 * Each test answers true when the view fails it, and the messages come out in this order.
 */
const CHECKS: [fails: (view: Partial<MatchView>) => boolean, message: string][] = [
  [view => !view.id, 'Match id is required.'],
  [view => !view.gameId, 'gameId is required.'],
  [view => !CONTEXT_TYPES.includes(view.context?.type ?? ''), 'Match context type is invalid.'],
  [view => !view.participantIds?.length, 'At least one participant is required.'],
  [view => view.playMode === 'teams' && view.sides?.length !== 2, 'Team Matches require exactly two sides.'],
  [view => !STATUSES.includes(view.status ?? ''), 'Match status is invalid.'],
];

/** Of a record, or of a view of one. */
export function validateMatch(match: object | null | undefined) {
  // A view is recognised by its `raw` record and built again from it, so changes made to the view
  // alone are not judged.
  const raw = match && fieldsOf(match).raw;
  const view = viewOf(isRecord(raw) ? raw : match);
  // Without a match the checks run on an empty object, and the missing match is reported as faults
  // instead of throwing.
  const errors = CHECKS.filter(([fails]) => fails(view ?? {})).map(([, message]) => message);
  return { valid: !errors.length, errors, match: view };
}

/**
 * `night` and `context` help to place a match that names no context of its own; `legacyComplete`
 * is handed on to the owner.
 */
export interface CompletionMeta {
  night?: NightRecord | null;
  context?: unknown;
  legacyComplete?: CompleteOperation;
}

/**
 * Hands a result to the owner of the match's competition, who ends the match or one leg of it, and keeps it with the
 * counts that stand then. A match that has its result already answers that.
 */
export function completeWithResult(
  match: MatchRecord | null | undefined,
  given: Partial<MatchResult>,
  { night = null, context, legacyComplete }: CompletionMeta = {},
): MatchResult {
  if (!match) throw new Error('Match completion requires a Match record.');
  // Both conditions are needed. After one leg of a longer match a result is kept while the match
  // is not completed, and the next leg must still get through. A finished match only answers with
  // a copy: no event, no save.
  if (match.status === 'completed' && match.result) return clone(match.result);
  // A given context counts only when it has a type. Otherwise the match's own context goes first,
  // then the caller's hint, then the night.
  const competitionContext = given.competitionContext?.type
    ? given.competitionContext
    : contextOf(match, context ?? { night });
  // The match id and context stand last, so they replace whatever the given result says about
  // them.
  const result = createResult({ ...given, matchId: match.id, competitionContext });
  // The owner goes first. If it throws, the match has no new result, no event is sent and nothing
  // is saved here.
  ownerFor(competitionContext.type).consumeResult({ night, match, result, legacyComplete });
  // Counted only now, because the owner may just have added the leg that this result is about.
  Object.assign(result, countsOf(match));
  match.result = result;
  match.updatedAt = result.completedAt ?? nowISO();
  match.vqContract = CONTRACT;
  // Listeners get copies, so they cannot change the stored result or context through the event.
  emit('match:completed', { matchId: match.id, result: clone(result), context: clone(competitionContext) });
  save();
  return result;
}
