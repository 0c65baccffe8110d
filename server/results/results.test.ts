/*
 * Follows a submitted score through a test league and checks when it counts at once, waits for the
 * host, is refused, or is kept as evidence beside the official result. Each test builds its own
 * league, directly or through `playing`, and usually publishes a match, claims it on a device and
 * submits a score. It then reads the outcome back through requests such as the results list, the
 * statistics or the list of conflicts. Expected revisions are written out as plain numbers, so an
 * added or moved step that raises a revision breaks the assertions after it.
 */
import { gunzipSync } from 'node:zlib';
import { describe, expect, it, vi } from 'vitest';
import { uuid } from '../../src/core/clock';
import { MINUTE } from '../store/times';
import { type Answer, FUNCTION, wait } from '../testing/client';
import { aLeague, IN_CUP, type League } from '../testing/league';

/**
 * Asks without `summary`, so `listResults` answers with the full parts, each with its
 * `resultPayload`, and not just ids and revisions.
 */
const official = async ({ host }: League): Promise<Answer[]> => (await host.ok('GET results')).results;
/**
 * Gives only the number of wins per row, in the order of the rows. The tests read the places as
 * players A, B, C and D, so [0, 1] means that B has won once.
 */
const wins = async ({ host }: League) =>
  (await host.ok('GET statistics/players')).statistics.map((row: Answer) => row.wins);

/**
 * Sets up the usual start: a match between the players named by `letters`, already claimed by a
 * board, with the path for its submissions ready. `options` are the rules it is published with,
 * which a submitted score is later held against.
 */
async function playing(options: object = {}, letters = 'AB') {
  const league = await aLeague();
  const board = await league.board();
  const match = await league.claim(board, await league.publish(letters, {}, options));
  return { league, board, match, submit: `POST matches/${match.id}/submissions` };
}

// The host asks for approval only after the match was claimed, so this score still counts at once.
// The match that is published and played afterwards falls under the new policy and waits. Calling
// `hostReview` before `playing` would turn the first expectation round.
it('a confirmed result counts at once under the policy of its claim, and is listed as it was sent', async () => {
  const { league, board, match, submit } = await playing();
  await league.hostReview();
  const body = league.result(match, 'B');
  const { result } = await board.ok(submit, body);
  expect(result).toMatchObject({
    approvalState: 'accepted',
    matchId: match.id,
    matchRevision: 3,
    submissionRevision: 1,
  });
  const [listed] = await official(league);
  expect(listed).toMatchObject({ id: result.resultId, matchId: match.id, revision: 1, completedAt: body.completedAt });
  // Compares text, because `toEqual` would overlook a changed order of keys. `resultPart` puts the
  // stored text of the payload into the answer as it is, and this holds it to that.
  expect(JSON.stringify(listed.resultPayload)).toBe(JSON.stringify(body.resultPayload));
  // `toEqual` is strict here: the summary may hold nothing beyond id, match and revision, since
  // boards use it to learn cheaply whether anything has changed.
  expect(await board.ok('GET results?summary=1')).toEqual({
    summary: true,
    results: [{ id: listed.id, matchId: match.id, revision: 1 }],
  });
  expect(await league.play(board, await league.publish('CD'), 'C')).toMatchObject({
    approvalState: 'awaiting_approval',
  });
});

// Three different reasons to wait, gathered in one list of receipts: no confirmation, a cup match,
// and a result entered by hand for a match that nobody claimed. The league has not asked for
// approval, so the policy cannot be what holds them back.
it("an unconfirmed result, a tournament's and one entered for review wait for the host", async () => {
  const { league, board, match, submit } = await playing();
  const unconfirmed = league.result(match, 'A');
  // A key with the value undefined is left out when the body becomes JSON, so the request carries
  // no confirmation at all.
  unconfirmed.resultPayload.confirmation = undefined;
  const receipts = [
    (await board.ok(submit, unconfirmed)).result,
    await league.play(league.host, await league.publish('CD', IN_CUP), 'C'),
  ];
  const unclaimed = await league.publish('AC');
  receipts.push(
    (await league.host.ok(`POST matches/${unclaimed.id}/manual-result`, league.byHand(unclaimed, 'A'))).result,
  );
  expect(receipts.map(receipt => receipt.approvalState)).toEqual(Array(3).fill('awaiting_approval'));
  expect(await official(league)).toEqual([]);
  // Turning down the third receipt puts its match back to 'ready', because no device had claimed
  // it. A claimed match goes back to its scorer as 'in_progress' instead, as a later test shows.
  await league.review(receipts[2], 'rejected');
  expect((await league.seen(unclaimed)).status).toBe('ready');
});

// The rows separate two limits. The first and last both have 2000 visits, but ids hardly repeat
// while 26 does, so what matters there is how varied the text is. The middle row repeats itself
// just as much and waits for its length alone: a visit with score 26 takes about 44 characters,
// which makes some 396,000 for 9000 visits against 88,000 for 2000.
it.each([
  [
    'noise, which would fill the storage of every device that keeps it, waits for the host',
    2000,
    uuid,
    'awaiting_approval',
  ],
  ['endless text, which would make every save slow, waits for the host', 9000, () => 26, 'awaiting_approval'],
  ['very many darts counts', 2000, () => 26, 'accepted'],
])('a result of %s', async (_what, length, score, approvalState) => {
  const { league, board, match, submit } = await playing();
  // `score` is called anew for each visit, so `uuid` yields 2000 different texts. One value made
  // beforehand would repeat and defeat the first row.
  const visits = Array.from({ length }, () => ({ playerId: 'board-A', darts: 3, score: score() }));
  const result = league.result(match, 'A', { engine: { kind: 'x01', visits } });
  expect(await board.ok(submit, result)).toMatchObject({ result: { approvalState } });
});

describe('a result that says that the service has lost its claim', () => {
  // The empty `lost` object is enough to make the claim; the tests below add fields to it where
  // they need more. The score itself is an ordinary win for A.
  const lost = (league: League, match: Answer) => ({ ...league.result(match, 'A'), lost: {} });

  // Neither device has claimed the match, and both send the same kind of body. Only the board, to
  // which the host dispatched it, gets its score accepted; the phone's is kept aside and the match
  // stays 'ready'. The phone must go first: once the board's win for A is official,
  // `evidenceState` would give 'matched' for the same winner.
  it('brings back no match that the host has sent to another device', async () => {
    const league = await aLeague();
    const [board, phone, match] = [await league.board(), await league.phone(), await league.publish('AB')];
    expect(await league.to(league.host, 'dispatch', match, { targetDeviceId: board.deviceId })).toBe('ok');
    const submit = `POST matches/${match.id}/submissions`;
    expect((await phone.ok(submit, lost(league, match))).result.deliveryState).toBe('superseded');
    expect((await league.seen(match)).status).toBe('ready');
    expect((await board.ok(submit, lost(league, match))).result.approvalState).toBe('accepted');
  });

  it.each([
    ['phone that was removed', 'phone'],
    ['board that was disconnected', 'board'],
  ] as const)('is evidence from a %s', async (_who, kind) => {
    const league = await aLeague();
    const [device, match] = [await league[kind](), await league.publish('AB')];
    // A phone is disconnected under its night and a board under the devices of the league, so
    // `kind` picks the path as well as the way the device is made.
    const end = { phone: `${league.night}/phones/${device.deviceId}`, board: `devices/${device.deviceId}` }[kind];
    await league.host.ok(`POST ${end}/disconnect`, { expectedRevision: 1 });
    const { result } = await device.ok(`POST matches/${match.id}/submissions`, lost(league, match));
    expect([result.deliveryState, (await league.seen(match)).status]).toEqual(['superseded', 'ready']);
  });

  // The phone names the id of a result that belongs to another match, and the largest integer that
  // JavaScript counts exactly, beyond which a further amend could not raise the revision reliably.
  // The new result must get an id of its own and start at 1, which leaves both results at [1, 1].
  it("gets no other result's id, and from a phone no revision that the host could not amend", async () => {
    const league = await aLeague();
    const { resultId } = await league.play(league.host, await league.publish('AB'), 'A');
    const [phone, match] = [await league.phone(), await league.publish('AB')];
    const told = { ...lost(league, match), lost: { resultId, revision: Number.MAX_SAFE_INTEGER } };
    const { result } = await phone.ok(`POST matches/${match.id}/submissions`, told);
    expect(result.resultId).not.toBe(resultId);
    expect((await official(league)).map(({ revision }) => revision)).toEqual([1, 1]);
  });

  // Stage 2 needs the results before it, and the lock must hold with and without overlapping
  // stages. The same body is sent twice: refused while the first match is being played, accepted
  // once that has its result. The refusal therefore must not use the score up, or the phone could
  // never deliver it.
  it.each([{}, { allowStageOverlap: true, boardCount: 1 }])(
    'waits on its phone while the stage of its match is locked, with %o',
    async overlap => {
      const league = await aLeague();
      await league.configure({ ...overlap, stagePlans: [{ number: 2, requiresPreviousResults: true }] });
      const [phone, first, later] = [
        await league.phone(),
        await league.publish('AB'),
        await league.publish('AC', { stageNumber: 2 }),
      ];
      const submit = `POST matches/${later.id}/submissions`;
      const result = lost(league, later);
      const begun = await league.claim(league.host, first);
      expect(await phone.outcome(submit, result)).toBe('403 stage_locked');
      await league.submit(league.host, begun, 'A');
      expect((await phone.ok(submit, result)).result.approvalState).toBe('accepted');
    },
  );
});

// The same body, with a note of 2,000,000 characters, is sent ten times in a row; nine pass and
// the tenth is refused. Each send is awaited before the next, so it is certain which one meets the
// limit.
it('scores without end are refused until the minute is over, and no other request is', async () => {
  const league = await aLeague();
  const phone = await league.phone();
  const match = await league.claim(phone, await league.publish('AB'));
  const result = league.result(match, 'A', { engine: { visits: [{ note: 'x'.repeat(2_000_000) }] } });
  const send = () => phone.outcome(`POST matches/${match.id}/submissions`, result);
  const outcomes = [];
  for (let sent = 0; sent < 10; sent += 1) outcomes.push(await send());
  expect(outcomes).toEqual([...Array(9).fill('ok'), '429 too_many_requests']);
  // These two requests must come before `wait`. They show that the same phone and another device
  // can still do other things while the limit on scores holds.
  expect(await phone.outcome('POST /devices/register', {})).toBe('ok');
  expect(await league.to(await league.board(), 'claim', await league.publish('CD'))).toBe('ok');
  wait(MINUTE);
  expect(await send()).toBe('ok');
});

// Here the host asks for approval before the match is claimed, so the first score waits and can be
// returned. The test then follows the match from the scorer's correction to its acceptance, and
// checks that a late repeat of the old score changes nothing.
it("a returned result is its scorer's again; the correction waits, and counts with the request's winner", async () => {
  const league = await aLeague();
  await league.hostReview();
  const [board, other, match] = [await league.board(), await league.board(), await league.publish('AB')];
  const first = await league.play(board, match, 'A');
  expect(await league.review(first, 'rejected')).toMatchObject({
    submissionId: first.submissionId,
    approvalState: 'rejected',
    matchRevision: 4,
  });
  // `first` still carries the revision from before the decision, so a second decision on the same
  // receipt is refused and cannot turn the first one round.
  await expect(league.review(first, 'accepted')).rejects.toThrow('stale_revision');
  const returned = await league.seen(match);
  // The match returns to the board that scored it, which remains the owner and may read why it was
  // returned. Another board may not read the submission.
  expect(returned).toMatchObject({ status: 'in_progress', scoringOwnerDeviceId: board.deviceId });
  const read = `GET result-submissions/${first.submissionId}`;
  expect(await board.ok(read)).toMatchObject({
    canReview: false,
    submission: { reviewReason: 'Seen', resultPayload: { match: {} } },
  });
  expect(await other.outcome(read)).toBe('403 board_scope_only');

  const body = {
    ...league.result(returned, 'B'),
    correctsSubmissionId: first.submissionId,
    correctionReason: 'Miscounted',
  };
  // The payload now names A while the request names B. The wins of [0, 1] further down prove that
  // the winner of the request is the one that counts.
  body.resultPayload.outcome = { winner: league.ids.A };
  const correct = `POST matches/${match.id}/corrections`;
  // An unknown submission cannot be corrected. The next test sends such an id together with `lost`
  // and is let through, so the two expectations belong together.
  expect(await board.outcome(correct, { ...body, correctsSubmissionId: uuid() })).toBe('422 submission_not_returned');
  const { resultId } = await league.review((await board.ok(correct, body)).result, 'accepted');
  expect(await wins(league)).toEqual([0, 1]);

  // The board sends its old score for A once more after the correction was accepted.
  // `toMatchObject` also compares the length of a list, so the two rows expected below prove that
  // no third submission appears and that B's result stands.
  await league.submit(board, returned, 'A');
  expect((await board.ok('GET result-submissions?state=all')).submissions).toMatchObject([
    { clientResultId: body.clientResultId, approvalState: 'accepted', resultId, revision: 2 },
    { id: first.submissionId, approvalState: 'rejected' },
  ]);
  expect((await other.ok('GET result-submissions?state=all')).submissions).toEqual([]);
});

// This league has not asked for approval, yet the corrected match ends up as 'awaiting_approval'.
// With `lost` the unknown id is no reason to refuse, but the host still has to decide.
it('a correction is taken also when an older copy of the data does not know what it corrects', async () => {
  const league = await aLeague();
  const [board, match] = [await league.board(), await league.publish('AB')];
  const corrects = { correctsSubmissionId: uuid(), correctionReason: 'Miscounted', lost: {} };
  const body = { ...league.result(await league.claim(board, match), 'B'), ...corrects };
  expect(await board.outcome(`POST matches/${match.id}/corrections`, body)).toBe('ok');
  expect(await league.seen(match)).toMatchObject({ status: 'awaiting_approval' });
});

// The second send does not say which submission it corrects. It nevertheless takes the place of
// the first in the host's list, which holds one row and not two.
it('what the host had returned waits for the host again, whatever an older copy of the data knows of it', async () => {
  const league = await aLeague();
  const [board, match] = [await league.board(), await league.publish('AB')];
  const claimed = await league.claim(board, match);
  const send = async (lost: object) =>
    (await board.ok(`POST matches/${match.id}/submissions`, { ...league.result(claimed, 'B'), lost })).result;
  const returned = await send({ isForHost: true });
  expect(returned).toMatchObject({ approvalState: 'awaiting_approval' });
  const corrected = await send({ isForHost: true });
  const { submissions } = await league.host.ok('GET result-submissions');
  expect(submissions).toMatchObject([{ id: corrected.submissionId }]);
});

// `unshift` puts each new id in front, so `sent` is already in the expected order, newest first.
// The 52 submissions are spread over two requests, the second starting from the cursor of the
// first; a null cursor marks the end.
it('submissions are listed page by page, the newest first', async () => {
  const league = await aLeague();
  const sent: string[] = [];
  for (let count = 0; count < 52; count += 1)
    sent.unshift((await league.submit(league.host, await league.publish('AB'), 'A')).submissionId);
  const first = await league.host.ok('GET result-submissions?state=accepted');
  const second = await league.host.ok(`GET result-submissions?state=accepted&beforeId=${first.nextCursor}`);
  expect([...first.submissions, ...second.submissions].map(row => row.id)).toEqual(sent);
  expect(second.nextCursor).toBeNull();
  expect((await league.host.ok('GET result-submissions?state=awaiting_approval')).submissions).toEqual([]);
});

it("the host's result of a match that nobody owns counts at once, also on a finished night", async () => {
  const league = await aLeague();
  const { host } = league;
  const ready = await league.publish('AB');
  await league.uploadNight({ status: 'completed', expectedRevision: 2 });
  // The players are listed the other way round and the map of participants is left out, and the
  // score still counts. The order of players is thus no change of the rules, whereas leaving a
  // player out is, as the table of refused results shows.
  const own = league.result(ready, 'A', { playerIds: ['B', 'A'], vqParticipantMap: undefined });
  expect((await host.ok(`POST matches/${ready.id}/submissions`, own)).result.approvalState).toBe('accepted');
  const { match } = await host.ok('POST matches', league.fixture('CD'));
  expect(await league.submit(host, { ...ready, id: match.matchId }, 'D')).toMatchObject({ approvalState: 'accepted' });
  expect(await league.seen(match)).toMatchObject({ status: 'completed' });
  expect(await wins(league)).toEqual([1, 0, 0, 1]);
});

// `resultPart` reads the stored text through `textOf`, so counting its calls counts how often a
// result is written out. The spy lets the calls through. `mockClear` drops whatever was read while
// the match was played, so that only the lists are counted.
it('the results of a league are written once for all boards, and compressed, until one changes', async () => {
  const league = await aLeague();
  const { host, service } = league;
  const read = vi.spyOn(service.db.payloads, 'textOf');
  const list = async (by: League['host']) => {
    // Goes past the helpers of the test client to see the answer as it is sent: the header must
    // say gzip, and the body is unpacked by hand.
    const response = await service.request(`${FUNCTION}/api/v1/organizations/${host.organizationId}/results`, {
      headers: { Authorization: `Bearer ${by.token}`, 'Accept-Encoding': 'gzip' },
    });
    expect(response.headers.get('Content-Encoding')).toBe('gzip');
    const text = gunzipSync(Buffer.from(await response.arrayBuffer())).toString();
    return JSON.parse(text).results.length;
  };
  const boards = [await league.board(), await league.board()];
  await league.play(host, await league.publish('AB'), 'A');
  read.mockClear();
  // The items of an array are evaluated from left to right, so the calls are counted after both
  // lists have come. Two lists with one result each and a single read mean that the second board
  // got the answer kept in `listed`.
  expect([await list(boards[0]!), await list(boards[1]!), read.mock.calls.length]).toEqual([1, 1, 1]);
  await league.play(host, await league.publish('CD'), 'C');
  // A second result must alter the summary, because `listResults` hands out the kept answer as
  // long as the summary's ETag is the same. Otherwise this would still be 1.
  expect(await list(boards[0]!)).toBe(2);
});

// The venue offers a Golf match for stage 2 that nobody takes, while the host plays that stage in
// a match of its own. Accepting the host's score makes `takeGolfOffer` cancel the offer, so that a
// match of stage 3 can be claimed. Without that the offer would stay 'ready' and keep stage 2
// open.
it('a Golf stage that the host played alone does not hold up the next stage', async () => {
  const league = await aLeague();
  await league.publish('ABCD', { gameType: 'golf', stageNumber: 2 });
  const { match } = await league.host.ok('POST matches', league.fixture('ABCD', { gameType: 'golf' }));
  // The stage has to be that of the offer, as `takeGolfOffer` looks for it by night and stage. The
  // id 'golf' becomes the `localMatchId`, by which the played match is found again below.
  const resultPayload = { golf: { id: 'golf', participantIds: [...'ABCD'], leagueStageNumber: 2 } };
  // The body is borrowed from a match of stage 3, but its payload is replaced as a whole, so what
  // was played is described by the Golf data alone.
  await league.host.ok(`POST matches/${match.id}/submissions`, {
    ...league.result(await league.publish('AB', { stageNumber: 3 }), 'A'),
    resultPayload,
  });
  expect(await league.to(league.host, 'claim', await league.publish('CD', { stageNumber: 3 }))).toBe('ok');
  const { matches } = await league.host.ok('GET venue-state');
  const played = matches.find(({ matchConfig }: Answer) => matchConfig.localMatchId === 'golf');
  expect(played).toMatchObject({ matchId: match.id, status: 'completed', stageNumber: 2 });
});

describe('a late result is kept as evidence', () => {
  type Ending = (league: League, match: Answer, scorer: League['host']) => Promise<unknown>;
  const free: Ending = (league, match) => league.to(league.host, 'free-board', match, { confirmDiscard: true });
  // Takes the winner first and returns an `Ending`, so that the table can choose who wins by hand
  // while the call has the same shape as the others.
  const finish =
    (winner: string): Ending =>
    (league, match) =>
      league.host.ok(`POST matches/${match.id}/finalize`, league.byHand(match, winner));
  // The columns are how the match ended, the call that ends it, the state the late score gets, and
  // whether the host is asked about it. 'superseded' alone does not decide the last one: after a
  // freed match the host is asked, after a cancelled or deleted one not. With an official result,
  // 'matched' needs no decision and 'conflict' does.
  const ENDINGS: [string, Ending, string, boolean][] = [
    ['freed', free, 'superseded', true],
    [
      'freed and claimed anew',
      (league, match, scorer) => free(league, match, scorer).then(() => league.claim(scorer, match)),
      'superseded',
      true,
    ],
    ['cancelled', (league, match) => league.to(league.host, 'cancel', match), 'superseded', false],
    ['deleted', ({ host, night }) => host.ok(`DELETE ${night}/delete`, { expectedRevision: 2 }), 'superseded', false],
    ['finished by hand alike', finish('A'), 'matched', false],
    ['finished by hand otherwise', finish('B'), 'conflict', true],
  ];

  it.each(ENDINGS)('when its match was %s', async (_how, end, deliveryState, isForHost) => {
    for (const onHost of [false, true]) {
      const league = await aLeague();
      const scorer = onHost ? league.host : await league.board();
      const match = await league.claim(scorer, await league.publish('AB'));
      await end(league, match, scorer);
      // Taken after the match has ended and before the late score is sent. The comparison below
      // shows that evidence alters neither the match nor the official results.
      const before = [await league.seen(match), await official(league)];
      const receipt = await league.submit(scorer, match, 'A');
      expect(receipt).toEqual({ evidenceId: expect.any(String), matchId: match.id, deliveryState });
      expect([await league.seen(match), await official(league)]).toEqual(before);
      const conflicts = async () =>
        (await league.host.ok('GET result-conflicts')).conflicts.map((one: Answer) => one.id);
      expect(await conflicts()).toEqual(isForHost ? [receipt.evidenceId] : []);
      // The answer is not looked at, because this also runs for the rows where the list was empty.
      // What counts is that nothing is left afterwards.
      await league.host.send(`POST result-conflicts/${receipt.evidenceId}/resolve`, { resolution: 'kept_official' });
      expect(await conflicts()).toEqual([]);
    }
  });

  // The first board sends seven scores and the second one. Only five are kept for each device and
  // match, so the first two of the first board drop out and `sent[2]` to `sent[7]` remain. With
  // 3,000,000 characters each, the host gets them two at a time, and the next page appears once
  // the current one is resolved.
  it('but only the last five of a device and match, which the host gets in pages that it can read', async () => {
    const league = await aLeague();
    const long = 'x'.repeat(3_000_000);
    const matchFormat = { mode: 'sets', setsToWin: 9, legsPerSetToWin: 9 };
    const sent: string[] = [];
    for (const times of [7, 1]) {
      const board = await league.board();
      const match = await league.claim(board, await league.publish('AB', {}, { matchFormat }));
      await finish('B')(league, match, board);
      for (let count = 0; count < times; count += 1) {
        // Keeps these large scores out of the same minute; the test of scores without end shows
        // that too much within one is refused with 429.
        wait(MINUTE);
        const result = league.result(match, 'A');
        result.resultPayload.long = long;
        sent.push((await board.ok(`POST matches/${match.id}/submissions`, result)).result.evidenceId);
      }
    }
    const conflicts = async () => (await league.host.ok('GET result-conflicts')).conflicts.map((one: Answer) => one.id);
    for (const page of [sent.slice(2, 4), sent.slice(4, 6), sent.slice(6)]) {
      expect(await conflicts()).toEqual(page);
      for (const id of page)
        await league.host.ok(`POST result-conflicts/${id}/resolve`, { resolution: 'kept_official' });
    }
    expect(await conflicts()).toEqual([]);
  });

  // The first board's win for A arrives after its match was freed and waits as 'superseded'. When
  // the second board's score is accepted, `compareLateScores` looks at it again: a win for A makes
  // it 'matched' and leaves nothing to decide, a win for B makes it a 'conflict', and one is left.
  it.each([
    ['agrees', 'A', 0],
    ['differs', 'B', 1],
  ])('until its match has a result, and then only when that %s', async (_how, winner, left) => {
    const league = await aLeague();
    const [first, second, match] = [await league.board(), await league.board(), await league.publish('AB')];
    const claimed = await league.claim(first, match);
    await free(league, claimed, first);
    await league.submit(first, claimed, 'A');
    await league.submit(second, await league.claim(second, match), winner);
    expect((await league.host.ok('GET result-conflicts')).conflicts).toHaveLength(left);
  });

  // Without `lost`, a phone that never held the match is refused outright and gets no receipt for
  // evidence.
  it('but not from a device that never had the match', async () => {
    const { league, match, submit } = await playing();
    expect(await (await league.phone()).outcome(submit, league.result(match, 'A'))).toBe('403 night_scope_only');
  });
});

/**
 * `ids` turns a letter into an id, so the same sides can be written with the league's letters or
 * with a board's own ids. `sides(onBoard)` gives side0 with board-A and board-B, and side1 with
 * board-C and board-D.
 */
const sides = (ids: (letter: string) => string, first = 'AB', second = 'CD') =>
  [first, second].map((letters, place) => ({ id: `side${place}`, playerIds: [...letters].map(ids) }));
const onBoard = (letter: string) => `board-${letter}`;
const TEAMS = { playMode: 'teams', sides: sides(String), rules: { starter: 'A' } };
/**
 * The same sides and rules as in `TEAMS`, told with the board's own ids. They must be recognised
 * as equal, since a later test submits exactly this and is accepted.
 */
const AS_PLAYED = { sides: sides(onBoard), rules: { starter: 'board-A' }, winnerSideId: 'side1' };

// Each row gives the rules a match is published with and one departure from them in the score. In
// the last two rows the rest agrees with `TEAMS`, so the refusal can only come from the changed
// sides or the changed starter.
it.each([
  ['another option', {}, { outMode: 'straight' }],
  ['a format in another order', {}, { matchFormat: { sets: 0, legs: 1 } }],
  ['a player less', {}, { playerIds: ['board-A'] }],
  ['players it cannot name', {}, { vqParticipantMap: [] }],
  ['another course', { type: 'golf', golfFormat: '18' }, { golfFormat: 'front9' }],
  ['other sides', TEAMS, { ...AS_PLAYED, sides: sides(onBoard, 'AC', 'BD') }],
  ['other rules', TEAMS, { ...AS_PLAYED, rules: { starter: 'board-B' } }],
])('a result with %s is refused', async (_what, options, change) => {
  const { league, board, match, submit } = await playing(options, 'ABCD');
  expect(await board.outcome(submit, league.result(match, 'A', change))).toBe('422 assigned_rules_changed');
});

it('the winner is one of the players, or every member of a side', async () => {
  const single = await playing();
  expect(await single.board.outcome(single.submit, single.league.result(single.match, 'C'))).toBe(
    '422 assigned_rules_changed',
  );
  const { league, board, match, submit } = await playing(TEAMS, 'ABCD');
  // 'nobody' is no player, so the winner can only come from `winnerSideId`. It names side1, and
  // both C and D get a win.
  await board.ok(submit, league.result(match, 'nobody', AS_PLAYED));
  expect(await wins(league)).toEqual([0, 0, 1, 1]);
});

it('an amend keeps the id of the result, raises its revision and keeps the earlier text', async () => {
  const { league, board, match } = await playing();
  const { resultId, submissionId } = await league.submit(board, match, 'A');
  const byHand = (action: string, expectedRevision: number) =>
    league.host.outcome(`POST matches/${match.id}/${action}`, { ...league.byHand(match, 'B'), expectedRevision });
  // The calls run in this order, and the one that succeeds must be last, as it raises the
  // revision. An amend expects the revision of the result, which is 1 after the first score, so 3
  // is stale.
  expect([await byHand('finalize', 3), await byHand('amend', 3), await byHand('amend', 1)]).toEqual([
    '409 match_already_finalized',
    '409 stale_revision',
    'ok',
  ]);
  expect(await official(league)).toMatchObject([
    { id: resultId, revision: 2, winnerOrganizationPlayerId: league.ids.B },
  ]);
  expect(await wins(league)).toEqual([0, 1]);
  // The amend points the result at a new submission. The first one can still be read by its own
  // id, with the visits as the board sent them.
  const { submission } = await league.host.ok(`GET result-submissions/${submissionId}`);
  expect(submission.resultPayload.match.engine.visits[0].playerId).toBe('board-A');
});

it.each([
  ['the next round of a tournament', IN_CUP, {}, '409 dependent_matches_started'],
  ['a stage that needs the results', {}, { stageNumber: 2 }, '409 dependent_matches_started'],
  ['a stage of its own', {}, { stageNumber: 3 }, 'ok'],
])('an amend of the winner after %s has begun', async (_what, event, later, outcome) => {
  const league = await aLeague();
  await league.configure({ stagePlans: [{ number: 2, requiresPreviousResults: true }, { number: 3 }] });
  const match = await league.publish('AB', event);
  await league.submit(league.host, match, 'A');
  wait(MINUTE);
  await league.claim(league.host, await league.publish('AC', { ...event, ...later }));
  const amend = (winner: string, expectedRevision: number) =>
    league.host.outcome(`POST matches/${match.id}/amend`, { ...league.byHand(match, winner), expectedRevision });
  // Amending to the same winner is allowed even though a later match has begun, as nobody's place
  // depends on it. It raises the revision to 2, which the second amend therefore has to expect.
  expect([await amend('A', 1), await amend('B', 2)]).toEqual(['ok', outcome]);
});

it('an amend of a group match cannot free a final that is over', async () => {
  const league = await aLeague();
  const match = await league.publish('AB', {}, { vq46Group: 'a' });
  await league.submit(league.host, match, 'A');
  wait(MINUTE);
  const board = await league.board();
  const final = await league.claim(board, await league.publish('AC', {}, { vq46Final: true }));
  // The expected revision can stay 1 for all three calls: the first two are refused and leave the
  // result as it was. The amend to A succeeds and so must come last.
  const amend = (winner: string) =>
    league.host.outcome(`POST matches/${match.id}/amend`, { ...league.byHand(match, winner), expectedRevision: 1 });
  const taken = await amend('B');
  await league.submit(board, final, 'A');
  expect([taken, await amend('B'), await amend('A')]).toEqual([
    '409 final_already_taken',
    '409 final_already_played',
    'ok',
  ]);
});

// A won the group match, and the final is set up with A and C. If the amend keeps A, the final can
// be claimed; if it names B, the final is locked until the host sends it again with B and C. The
// last claim uses the old id, so the final must keep it when its players change.
it.each([
  ['the same winner', 'A', 'ok'],
  ['another winner', 'B', '409 stage_locked'],
])('an amend of a group match to %s leaves the final as it should be', async (_what, winner, outcome) => {
  const league = await aLeague();
  const match = await league.publish('AB', {}, { vq46Group: 'a' });
  await league.submit(league.host, match, 'A');
  wait(MINUTE);
  const final = league.fixture('AC', {}, { vq46Final: true });
  const { id } = (await league.host.ok('POST venue-matches', final)).match;
  await league.host.ok(`POST matches/${match.id}/amend`, { ...league.byHand(match, winner), expectedRevision: 1 });
  const board = await league.board();
  expect(await league.to(board, 'claim', { id })).toBe(outcome);
  if (outcome === 'ok') return;
  await league.host.ok('POST venue-matches', { ...final, organizationPlayerIds: league.idsOf('BC') });
  expect(await league.to(board, 'claim', { id })).toBe('ok');
});
