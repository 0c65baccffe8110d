/**
 * `Vq.BoardResult`: a board's record of a match under this device's ids, when it is of the match that was assigned.
 * Nothing is counted again, and nothing of the document is read.
 */
import { isUuid } from '../../core/clock';
import { clone, isRecord, type JsonRecord, recordsIn, stableText } from '../../core/json';
import { Vq } from '../../core/root';
import type { Id, PlayerId } from '../../data/records';
import { byPosition, type IdMap, playersIn, withPlayerIds } from '../../domain/players/player-ids';
import { rcRequire } from '../../intake/import/references';

/**
 * Empty lists, empty ids and duplicates fail: ['a', 'a'] makes a set of one. Ids are paired by
 * place and used as keys later, so a duplicate would merge two players.
 */
const isIdList = (ids: unknown): ids is Id[] =>
  Array.isArray(ids) &&
  ids.length > 0 &&
  ids.every(id => typeof id === 'string' && id) &&
  new Set(ids).size === ids.length;

/**
 * The order of keys does not count, but the order in a list does.
 */
const same = (a: unknown, b: unknown) => stableText(a) === stableText(b);
/**
 * Without a summary this is a fresh object: lookups find nothing, and what `stamp` writes to it
 * does not reach the record.
 */
const summaryOf = (record: JsonRecord): JsonRecord => (isRecord(record.result) ? record.result : {});

/** From the board's ids to this device's. A board that sent no map must have used the published ids. */
function identities(record: JsonRecord, destinations: IdMap, published: IdMap): IdMap {
  const players = playersIn(record);
  const entries = record.vqParticipantMap;
  if (!entries) {
    rcRequire(
      players.every(id => published.has(id)),
      'This older board result needs explicit Player reconciliation.',
    );
    return published;
  }
  // Equal length, together with the checks in the loop that no id comes twice, makes the map one
  // to one and complete.
  rcRequire(Array.isArray(entries) && entries.length === players.length, 'The result identity map is incomplete.');
  const ids = new Map<PlayerId, PlayerId>();
  for (const entry of entries) {
    // Goes from the board's id over the shared one to this device's, such as X1 to C1 to H1. An
    // empty entry gives undefined and is refused below with a proper message.
    const [from, to] = [entry?.localPlayerId, destinations.get(entry?.canonicalPlayerId)];
    // Two board ids must not end at one player: after X1 to C1, an entry X2 to C1 finds H1 taken
    // and fails.
    const fits = players.includes(from) && !ids.has(from) && to && ![...ids.values()].includes(to);
    rcRequire(fits, 'The result identity map does not match the assignment.');
    ids.set(from, to);
  }
  return ids;
}

function checkSides(assigned: JsonRecord, record: JsonRecord): void {
  const { sides, winnerSideId } = record;
  rcRequire(
    Array.isArray(assigned.sides) && Array.isArray(sides) && assigned.sides.length === sides.length,
    'Result Sides changed.',
  );
  const expected = recordsIn(assigned.sides);
  for (const { id, playerIds } of expected) {
    // Sides are found by id, so their order is free. The players within a side must keep theirs.
    const side = recordsIn(sides).find(one => one.id === id);
    rcRequire(side && same(side.playerIds, playerIds), 'Result Side membership changed.');
  }
  // The winner may be named twice, in the summary and on the record. A summary that names none is
  // no contradiction.
  const named = summaryOf(record).winnerSideKey || winnerSideId;
  rcRequire(
    expected.some(({ id }) => id === winnerSideId) && named === winnerSideId,
    'Result winning Side is invalid.',
  );
}

function checkWinner(assigned: JsonRecord, record: JsonRecord): void {
  const { winnerId } = record;
  const named = summaryOf(record).winnerParticipantId || winnerId;
  // A missing winner is refused too, as null is not among the assigned players.
  rcRequire(
    playersIn(assigned).some(id => id === winnerId) && named === winnerId,
    'Result winner is not an assigned Player.',
  );
}

function checkAssignment(assigned: JsonRecord, record: JsonRecord): void {
  // A record without a mode counts as individual, so it agrees with one that says so.
  const modeOf = ({ playMode }: JsonRecord) => playMode || 'individual';
  rcRequire(modeOf(assigned) === modeOf(record), 'Result participant mode changed.');
  (modeOf(assigned) === 'teams' ? checkSides : checkWinner)(assigned, record);
  const { rules } = assigned;
  // A template without rules leaves nothing to compare. Otherwise the record's rules must match,
  // and the summary's too where it has them.
  const kept = !rules || (same(rules, record.rules) && same(rules, summaryOf(record).rules ?? rules));
  rcRequire(kept, 'Result rules differ from the assigned game.');
}

/**
 * Writes into the record it is given. The context is cloned for each place, so that summary and
 * record do not share one object.
 */
function stamp(record: JsonRecord, id: unknown, context: unknown): JsonRecord {
  Object.assign(summaryOf(record), { matchId: id }, context ? { competitionContext: clone(context) } : {});
  return Object.assign(record, { id }, context ? { context: clone(context) } : {});
}

/** `localIds` are this device's for `sharedIds`, place by place. Throws why the record cannot be taken. */
function reconcile(
  template: JsonRecord,
  payload: { match?: unknown; golf?: unknown } | null | undefined,
  sharedIds: readonly Id[],
  localIds: readonly (PlayerId | null)[],
  context?: unknown,
): JsonRecord {
  const record = (payload?.match ?? payload?.golf) as JsonRecord | undefined;
  const lists = [playersIn(record), playersIn(template), sharedIds];
  // All four lists need the same length and no gaps, because the ids are paired by place next. A
  // null among `localIds`, a player unknown here, fails as well.
  const whole = isIdList(localIds) && lists.every(ids => isIdList(ids) && ids.length === localIds.length);
  const over = record?.status === 'completed' || record?.status === 'complete';
  rcRequire(record && over && whole, 'The accepted result has an incomplete participant record.');
  const published = byPosition(playersIn(template), localIds);
  const converted = withPlayerIds(record, identities(record, byPosition(sharedIds, localIds), published));
  // Both are under this device's ids by now; before the conversion, the same player would look
  // different in each.
  checkAssignment(withPlayerIds(template, published), converted);
  return stamp(converted, template.id, context);
}

const LONGEST_REASON = 1000;

/**
 * The correction must name the same replaced result as the incoming one, and the same decision as
 * the caller.
 */
function explains(correction: unknown, replaced: unknown, resolution: unknown): correction is JsonRecord {
  if (!isRecord(correction)) return false;
  const { reason, at } = correction;
  return (
    correction.previousResultId === replaced &&
    correction.resolution === resolution &&
    typeof reason === 'string' &&
    reason.trim() !== '' &&
    reason.length <= LONGEST_REASON &&
    isUuid(correction.actorUserId) &&
    !Number.isNaN(Date.parse(String(at)))
  );
}

/** The record of a result that replaces the applied one; null when it replaces none. */
function revision(local: JsonRecord, incoming: JsonRecord, resolution: unknown): JsonRecord | null {
  const { id, replacesResultId: replaced, correction } = incoming;
  const [applied, number] = [local.vqOfficialResultId, incoming.revision ?? 1];
  // With a result applied, only that same result again counts as no replacement. With none
  // applied, it takes a plain first revision without a correction or predecessor.
  if (applied ? id === applied : !correction && !replaced && number === 1) return null;
  // With revision 2 applied, only 3 that names it fits. A device that has applied none may start
  // at a later revision.
  const follows = !applied || (replaced === applied && number === Number(local.vqOfficialResultRevision ?? 1) + 1);
  const named =
    Number.isSafeInteger(number) && Number(number) >= 2 && isUuid(id) && isUuid(replaced) && id !== replaced;
  rcRequire(
    follows && named && explains(correction, replaced, resolution),
    'This replacement needs a matching result revision and explicit fixture decision. Refresh its history before applying it.',
  );
  return clone({ resultId: id, previousResultId: replaced, revision: number, ...correction });
}

export const BoardResult = Object.freeze({ version: 1, reconcile, revision });
Vq.BoardResult = BoardResult;
