/*
 * Checks `BoardResult` with a small match of two, whose players go by four sets of ids: T in the
 * assigned template, X on the board, C in the shared match and H on this device. The helper
 * `reconcile` lays a change over a valid record and a valid template, so that a case shows just
 * what differs. Accepted records must come out under the H ids, and refused ones must give their
 * reason. The last test does the same for a result that replaces one already applied.
 */
import { describe, expect, it } from 'vitest';
import { uuid } from '../../core/clock';
import type { JsonRecord } from '../../core/json';
import { BoardResult } from './board-result';

/**
 * `rules` has its keys in another order than in `RECORD`, and the handicap goes by T1 instead of
 * X1. Both must still compare as equal once the ids are converted.
 */
const TEMPLATE = { id: 'm', playerIds: ['T1', 'T2'], rules: { handicap: { T1: 10 }, out: 'double' } };
/**
 * Splits each pair after two characters: 'X1C1' says that the board's X1 is the shared C1.
 */
const map = (...pairs: string[]) =>
  pairs.map(pair => ({ localPlayerId: pair.slice(0, 2), canonicalPlayerId: pair.slice(2) }));
/**
 * The players stand in reverse order on purpose. They are matched through the map, X2 to C2 to H2,
 * and not by their place.
 */
const RECORD = {
  id: 'copy',
  status: 'completed',
  playerIds: ['X2', 'X1'],
  vqParticipantMap: map('X1C1', 'X2C2'),
  winnerId: 'X2',
  rules: { out: 'double', handicap: { X1: 10 } },
};
/**
 * The overlay is shallow: a case that gives `rules` replaces them as a whole.
 */
const reconcile = (record: JsonRecord, template: JsonRecord = {}, local: (string | null)[] = ['H1', 'H2']) =>
  BoardResult.reconcile({ ...TEMPLATE, ...template }, { match: { ...RECORD, ...record } }, ['C1', 'C2'], local);

/**
 * Wraps a 0 in that many lists: `nested(2)` is [[0]]. A depth of 79 is still taken below, and 80
 * is refused.
 */
const nested = (levels: number): unknown => (levels ? [nested(levels - 1)] : 0);
const sides = (a: string[], b: string[]) => ({
  playMode: 'teams',
  sides: [
    { id: 'A', playerIds: a },
    { id: 'B', playerIds: b },
  ],
});

describe('a board’s record', () => {
  it('gets this device’s ids wherever it names a player, and keeps what people have written', () => {
    const record = {
      legWins: { X1: 1, X2: 2 },
      legs: [{ starterId: 'X1', note: 'X1' }],
      pendingTeamOrder: { members: { A: ['X2'] } },
      result: { winnerParticipantId: 'X2' },
      deep: nested(79),
    };
    // The note 'X1' looks like an id but is text, and must stay. The match id becomes the
    // template's, in the summary too.
    expect(reconcile(record)).toMatchObject({
      id: 'm',
      winnerId: 'H2',
      legWins: { H1: 1, H2: 2 },
      legs: [{ starterId: 'H1', note: 'X1' }],
      pendingTeamOrder: { members: { A: ['H2'] } },
      result: { winnerParticipantId: 'H2', matchId: 'm' },
    });
  });

  it('needs no map when it has the published ids', () => {
    const record = { ...TEMPLATE, vqParticipantMap: undefined, winnerId: 'T1' };
    expect(reconcile(record).winnerId).toBe('H1');
  });

  const teams = sides(['T1', 'T2'], []);
  // Each row has a part of the message, the change to the record, and where needed one to the
  // template or the local ids. `__proto__` comes from `JSON.parse` because a literal would set the
  // prototype instead of making a key. In the collision, X1 turns into H1, which is there already.
  it.each<[string, JsonRecord, JsonRecord?, (string | null)[]?]>([
    ['incomplete participant record', { status: 'in-progress' }],
    ['incomplete participant record', { playerIds: ['X1'] }],
    ['incomplete participant record', {}, {}, ['H1', null]],
    ['map is incomplete', { vqParticipantMap: map('X1C1') }],
    ['map does not match', { vqParticipantMap: map('X1C1', 'X2C3') }],
    ['map does not match', { vqParticipantMap: map('X1C1', 'X2C1') }],
    ['older board result', { vqParticipantMap: undefined }],
    ['nested too deeply', { deep: nested(80) }],
    ['Invalid result field', { engine: JSON.parse('{"__proto__":{}}') }],
    ['fields collide', { legWins: { X1: 1, H1: 1 } }],
    ['mode changed', sides(['X1'], ['X2'])],
    ['Sides changed', { playMode: 'teams', sides: [] }, teams],
    ['membership changed', sides(['X2', 'X1'], []), teams],
    [
      'winning Side is invalid',
      { ...sides(['X1', 'X2'], []), winnerSideId: 'A', result: { winnerSideKey: 'B' } },
      teams,
    ],
    ['winner is not an assigned', { winnerId: null }],
    ['rules differ', { rules: { out: 'straight' } }],
  ])('is refused: %s', (message, record, template, local) => {
    expect(() => reconcile(record, template, local)).toThrow(message);
  });
});

it('a replacement must follow the applied result, and explain itself', () => {
  const [applied, id] = [uuid(), uuid()];
  const correction = {
    previousResultId: applied,
    resolution: 'keep',
    reason: 'Typo',
    actorUserId: uuid(),
    at: '2026-03-05',
  };
  const replace = (change: JsonRecord) =>
    BoardResult.revision(
      { vqOfficialResultId: applied, vqOfficialResultRevision: 2 },
      { id, replacesResultId: applied, revision: 3, correction, ...change },
      'keep',
    );
  expect(replace({})).toEqual({ resultId: id, revision: 3, ...correction });
  // Null twice: the applied result coming again, and a first result where nothing was applied.
  expect([replace({ id: applied }), BoardResult.revision({}, { id }, 'keep')]).toEqual([null, null]);
  // With revision 2 applied, 4 skips one; the others name a different predecessor, or give a blank
  // reason.
  for (const change of [
    { revision: 4 },
    { replacesResultId: uuid() },
    { correction: { ...correction, reason: ' ' } },
  ]) {
    expect(() => replace(change)).toThrow('This replacement needs');
  }
});
