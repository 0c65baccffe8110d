/** What the client makes of records and answers, without a service. */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { uuid } from '../core/clock';
import { replaceState } from '../data/document';
import { SYNC_KEY } from '../data/keys';
import type { MatchRecord } from '../data/records';
import { rcParseAndValidateImportText } from '../intake/import/import';
import { aMatch, aNight, aSeason } from '../testing/documents';
import { useStorage } from '../testing/storage';
import { assignmentExplanation, failure } from './backend/failure';
import { parseResponse } from './backend/http';
import { client, freshMemory } from './memory';
import { withoutRemoved } from './pull/pruning';
import { enqueue } from './queue/rows';
import { hashObject } from './queue/views';
import type { MatchEntity, ResultEntity } from './records';
import { matchLegProgressPayload, tournamentProgressPayload } from './results/progress';
import { vqApplyReceipt } from './results/receipts';
import { readOnlyDiagnosticSnapshot, syncDiagnostics } from './screens/reports';
import { friendlyStatus } from './screens/status';
import { emptyVenue, loadSide, newEntity } from './side';
import { linkMatch, retainCancelledMatches } from './venue/state';

// Storage comes first, because loadSide reads the side document from it. The client object is
// filled in place, since the modules under test hold the same object.
beforeEach(() => {
  useStorage();
  vi.stubGlobal('navigator', { onLine: true });
  Object.assign(client, freshMemory(), { side: loadSide() });
});

it('hashes the 16-bit units of the JSON text, in the order of its members', () => {
  expect(hashObject('abc')).toBe('b6413aeb');
  expect(new Set([{ a: 1, b: 2 }, { b: 2, a: 1 }, '\u0141', 'A'].map(hashObject)).size).toBe(4);
});

// A body that cannot be parsed fails by its status: with 200 the answer itself is invalid, with
// 500 the status becomes the code. A readable error body gives its own code, from either `code` or
// `error`.
it.each([
  [200, '<html>', 'invalid_response'],
  [500, '<html>', 'http_500'],
  [400, '{"error":"invalid_grant"}', 'invalid_grant'],
  [409, '{"code":"stale_revision","message":"Old"}', 'stale_revision'],
])('an answer %i %s fails as %s', (status, text, code) => {
  expect(() => parseResponse({ ok: status === 200, status, text })).toThrow(expect.objectContaining({ code, status }));
});

it('an answer that is no record fails like one that never came', () => {
  // The text is sound JSON, but an array is no record. The status is left undefined although 200
  // came, so callers cannot take the request for one that was answered.
  expect(() => parseResponse({ ok: true, status: 200, text: '[]' })).toThrow(
    expect.objectContaining({ code: 'invalid_response', status: undefined }),
  );
});

// The same code reads differently by status: 404 asks for a server update, 410 shows its own
// message. A plain Error has its message looked up as a code, while a failed fetch outweighs the
// code that it carries. The code 'constructor' must not find the member that every plain object
// inherits, and gets the general sentence.
it.each([
  [failure('Gone', 'not_found', 404), 'Server update required — nothing was changed.'],
  [failure('Gone', 'not_found', 410), 'Gone'],
  [new Error('stage_locked'), 'This stage is not ready yet.'],
  [failure('Failed to fetch', 'stage_locked'), 'Could not confirm the result. Refresh before retrying.'],
  [failure('', 'constructor'), 'The action could not be saved.'],
])('explains %s', (error, sentence) => {
  expect(assignmentExplanation(error)).toBe(sentence);
});

describe('progress', () => {
  const [a, b] = [uuid(), uuid()];
  const vqParticipantMap = [
    { localPlayerId: 'a', canonicalPlayerId: a },
    { localPlayerId: 'b', canonicalPlayerId: b },
  ];
  // The visit is spread last, so its own darts replace the default 3. In all that is 3 + 3 + 3 + 3
  // + 4 = 16 darts and 619 points, with the bust of 140 counted in.
  const visits = [
    { score: 180 },
    { score: 140, bust: true },
    { score: 179 },
    { score: 100, checkout: 100 },
    { score: 20, darts: 4 },
  ].map(visit => ({ playerId: 'a', darts: 3, ...visit }));
  const played = (more: object) => aMatch('m', { vqParticipantMap, ...more } as Partial<MatchRecord>);

  it('of a board counts won legs, and a bust by what was thrown', () => {
    // A leg that names a winning side instead of a winning player yields no payload.
    expect(matchLegProgressPayload(played({ legs: [{ winnerSideId: 'home', visits }] }))).toBeNull();
    // The bust adds its darts and its place among the 140s, but no points: 619 - 140 = 479, and
    // 479 / 16 * 3 = 89.81. The 140s are the bust and the 179. One leg is over, so the current one
    // is number 2, and b is listed with 0 wins.
    expect(matchLegProgressPayload(played({ legs: [{ winnerId: 'a', starterId: 'b', visits }] }))).toMatchObject({
      completedLegs: [{ number: 1, winnerOrganizationPlayerId: a, starterOrganizationPlayerId: b }],
      currentLegNumber: 2,
      legWins: { [a]: 1, [b]: 0 },
      stats: {
        [a]: {
          darts: 16,
          points: 479,
          scores100: 1,
          scores140: 2,
          scores180: 1,
          highestCheckout: 100,
          threeDartAverage: 89.81,
        },
      },
    });
  });

  it('of a tournament counts sound visits, and a bust as nothing', () => {
    expect(tournamentProgressPayload(played({ playerIds: ['a', 'stranger'] }))).toBeNull();
    // The visit of 4 darts is left out, which leaves 4 visits. The bust is one of them but scores
    // nothing: 180 + 179 + 100 = 459, and just the 179 counts as a 140.
    expect(tournamentProgressPayload(played({ engine: { visits } }))?.stats[a]).toMatchObject({
      visits: 4,
      points: 459,
      scores140: 1,
    });
  });
});

describe('a receipt', () => {
  const [matchId, submissionId, id] = [uuid(), uuid(), uuid()];
  // The device holds submission revision 2 and match revision 5. The receipt is spread last, so a
  // row of the tables can replace the matching ids and the newer revision 3.
  const apply = (receipt: object) => {
    const result: ResultEntity = { ...newEntity(), submissionId, submissionRevision: 2, approvalState: 'rejected' };
    const match: MatchEntity = { ...newEntity(), canonicalId: matchId, revision: 5 };
    const outcome = vqApplyReceipt(result, match, { matchId, submissionId, submissionRevision: 3, ...receipt });
    return [outcome, result.approvalState, match.status];
  };

  // Match revision 6 is above the held 5 and completes the match; 4 is below it, so the result is
  // accepted and the match left alone. Submission revision 1 is below the held 2 and changes
  // nothing. Superseded evidence settles the result as reconciled.
  it.each([
    [{ approvalState: 'accepted', resultId: id, matchRevision: 6 }, ['received', 'accepted', 'completed']],
    [{ approvalState: 'accepted', resultId: id, matchRevision: 4 }, ['received', 'accepted', undefined]],
    [{ approvalState: 'awaiting_approval', submissionRevision: 1 }, ['stale_receipt_retained', 'rejected', undefined]],
    [{ evidenceId: id, deliveryState: 'superseded' }, ['superseded', 'reconciled', undefined]],
  ])('%j is believed', (receipt, after) => {
    expect(apply(receipt)).toEqual(after);
  });

  // An acceptance must name its result and match revision, and ids must be UUIDs. A well-formed id
  // of another match is a conflict of identity, not a broken contract.
  it.each([
    [{ approvalState: 'accepted' }, 'receipt_contract_invalid'],
    [{ approvalState: 'awaiting_approval', submissionId: 'x' }, 'receipt_contract_invalid'],
    [{ approvalState: 'rejected', matchId: id }, 'receipt_identity_conflict'],
  ])('%j is not', (receipt, code) => {
    expect(() => apply(receipt)).toThrow(expect.objectContaining({ code }));
  });
});

it('an older answer revives no match and lowers no revision', () => {
  const held = [
    { id: 'cancelled', status: 'cancelled', revision: 2 },
    { id: 'claimed', status: 'in_progress', revision: 4 },
    { id: 'missing', status: 'cancelled', revision: 1 },
  ];
  client.side.remote.venue = { ...emptyVenue(), matches: [...held, { id: 'gone', status: 'ready', revision: 1 }] };
  const answered = ['cancelled', 'claimed'].map(id => ({ id, status: 'ready', revision: 3 }));
  // The cancelled match takes revision 3 but stays cancelled. The claimed one is at 4, above the
  // answered 3, and is kept whole. A cancelled match that the answer omits is kept too, while the
  // ready one, 'gone', is dropped.
  expect(retainCancelledMatches(answered)).toEqual([{ ...held[0], revision: 3 }, held[1], held[2]]);
});

// On a plain object the key '__proto__' would reach Object.prototype, and the canonical id would
// then show up on unrelated objects. It has to be stored as an ordinary own key.
it('a match id from another device reaches no prototype', () => {
  linkMatch({ id: 'shared', status: 'ready', revision: 1, matchConfig: { localMatchId: '__proto__' } });
  expect([{}.constructor.prototype.canonicalId, Object.keys(client.side.entities.matches)]).toEqual([
    undefined,
    ['__proto__'],
  ]);
});

it('a deleted player takes matches along, and a casual game goes with its match', () => {
  const before = aSeason();
  before.tournaments = [];
  before.nights[0]!.matches.push(aMatch('kept', { playerIds: ['c', 'd'] }));
  before.nights.push(aNight('other', [aMatch('m4', { playerIds: ['c', 'd'] })]));
  Object.assign(before, { currentNightId: 'casual', currentGolfId: 'golf' });
  Object.assign(before.ui, {
    page: 'current',
    nightMatchId: 'm3',
    historyDetail: { kind: 'night', id: 'casual' },
    competitionContext: null,
  });
  replaceState(before);
  const none = new Set();
  // Only the player is named as removed; the matches, the casual night and the Golf game have to
  // follow from that.
  const after = withoutRemoved(before, { players: new Set(['b']), matches: none, nights: none, sharedMatches: none });
  expect(after.nights.map(night => [night.id, night.matches.map(match => match.id)])).toEqual([
    ['league', ['kept']],
    ['other', ['m4']],
  ]);
  expect(after).toMatchObject({
    currentNightId: null,
    currentGolfId: null,
    golfGames: [],
    ui: { page: 'home', nightMatchId: null, historyDetail: null },
  });
  // The quotes make this a search for the whole id. The removals are left out of it, because they
  // must still name b, marked as shared.
  expect(JSON.stringify({ ...after, localPlayerRemovals: {} })).not.toContain('"b"');
  expect(after.localPlayerRemovals?.b?.shared).toBe(true);
  // What is left must still pass the import check, so no reference may dangle in a way that it
  // refuses.
  expect(() => rcParseAndValidateImportText(JSON.stringify(after))).not.toThrow();
});

it('damaged rows are told by the status, and pass the reports without their words', () => {
  const error = { code: 'Bad Code', message: 'secret', status: 700, at: 'today' };
  // The row is damaged in place, in the queue itself. The word 'secret' sits in both the payload
  // and the error message, and the null row after it must not make a report throw.
  Object.assign(enqueue('PLAYER_UPSERT', 'a', { displayName: 'secret' }), { type: 'ODD', state: 'LOST', error });
  client.side.queue.push(null as never);
  const [snapshot, report] = [readOnlyDiagnosticSnapshot(), syncDiagnostics()];
  expect(friendlyStatus()).toBe('Saved sync data needs recovery');
  // The snapshot replaces each value that it does not know, also the status 700 and the time
  // 'today'. The report below keeps type, state and status, and replaces the malformed code.
  expect(snapshot.queue[0]).toEqual({
    type: 'unclassified',
    state: 'unclassified',
    attempts: 0,
    error: { code: 'unclassified', status: null, at: null },
  });
  expect(report.queue[0]).toMatchObject({ type: 'ODD', state: 'LOST', error: { code: 'unclassified', status: 700 } });
  expect(JSON.stringify([snapshot, report])).not.toContain('secret');
});

// Three of the texts parse but are no record, and the last does not parse. Loading must throw
// without writing defaults over the text, or what could be recovered from it would be lost.
it.each(['null', '[]', '7', '{'])('a side document %s is refused, and stays as it is', text => {
  const storage = useStorage({ [SYNC_KEY]: text });
  expect(loadSide).toThrow();
  expect(storage.getItem(SYNC_KEY)).toBe(text);
});
