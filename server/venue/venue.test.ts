/*
 * Drives the venue routes through several clients of one league: the host, paired boards, phones
 * and the scorer of a cup. Every test makes its own league, so ids, nights and revisions never
 * carry over from one to the next. The host publishes a match, a device claims it, and it is then
 * played, released, freed or cancelled; the checks read it back from the service. Outcomes are
 * compared as text: 'ok', or the status with its code, such as '409 stale_revision'. Tests that
 * depend on elapsed time move the clock with wait().
 */
import { describe, expect, it } from 'vitest';
import { clock, nowISO } from '../../src/core/clock';
import { DAY, MINUTE } from '../store/times';
import { type Answer, type Client, wait } from '../testing/client';
import { aLeague, IN_CUP } from '../testing/league';

/**
 * The answer depends on who asks: a phone gets its own night, the host the whole venue. So the
 * device passed in is part of what is checked.
 */
const venueOf = (device: Client): Promise<Answer> => device.ok('GET venue-state');

it('a fixture is one match, whichever route or device of the host sends it, and is kept as it was sent', async () => {
  const league = await aLeague();
  const fixture = league.fixture('AB');
  const { match } = await league.host.ok('POST venue-matches', fixture);
  expect(match).toMatchObject({ matchId: match.id, revision: 1, status: 'ready' });
  // Compared as text because the order of keys counts here too; an object comparison would accept
  // a config that had been rebuilt in another order.
  expect(JSON.stringify(match.matchConfig)).toBe(JSON.stringify(fixture.matchConfig));
  expect((await league.host.ok('POST matches', fixture)).match.id).toBe(match.id);
  // Only clientMatchId differs, and the request comes from a second device of the host. The same
  // match must answer, so that id alone cannot be what makes a fixture a new match.
  const underOtherId = { ...fixture, clientMatchId: league.fixture('AB').clientMatchId };
  expect((await (await league.secondHostDevice()).ok('POST venue-matches', underOtherId)).match.id).toBe(match.id);
});

it('a match that was played before its night was shared is listed in that night, whatever night a request names', async () => {
  const league = await aLeague();
  // The night's id is read now because league.nightId names the newer night once openNight() has
  // run.
  const [fixture, ownNight] = [league.fixture('AB'), league.nightId];
  const { match } = await league.host.ok('POST matches', fixture);
  await league.submit(league.host, { ...fixture, ...match, matchConfig: fixture.matchConfig }, 'A');
  await league.openNight();
  // The new night, no night and the match's own night are named in turn. Each time the match stays
  // in its own, and the one-element array also proves that no second match was listed, since
  // toMatchObject compares the length of arrays.
  for (const leagueNightId of [league.nightId, null, ownNight]) {
    const moved = { ...fixture, leagueNightId };
    expect((await league.host.ok('POST venue-matches', moved)).match.leagueNightId).toBe(ownNight);
    expect((await venueOf(league.host)).matches).toMatchObject([{ id: match.id, leagueNightId: ownNight }]);
  }
});

describe('a claim', () => {
  it("of two wins; a board's puts the match on that board, a phone's on none", async () => {
    const league = await aLeague();
    const [board, phone, match] = [await league.board(), await league.phone(), await league.publish('AB')];
    const claim = (by: Client) => by.outcome(`POST matches/${match.id}/claim`, { expectedRevision: 1 });
    // The board's claim raises the revision from 1 to 2. Its second claim still says 1 but is
    // answered 'ok', so a device may repeat a claim whose answer it lost. The revision of 2 below
    // shows that the repeat changed nothing.
    expect([await claim(board), await claim(phone), await claim(board)]).toEqual([
      'ok',
      '409 match_already_started',
      'ok',
    ]);
    const [{ boardId }] = (await venueOf(board)).assignments;
    expect(await league.seen(match)).toMatchObject({
      status: 'in_progress',
      revision: 2,
      boardId,
      scoringOwnerDeviceId: board.deviceId,
    });
    expect(await league.claim(phone, await league.publish('CD'))).toMatchObject({
      boardId: null,
      scoringOwnerDeviceId: phone.deviceId,
    });

    await league.to(board, 'release', match);
    // The very request that was a harmless repeat a moment ago is now refused: the release has
    // moved the revision on, so an old claim cannot take the match back.
    expect(await claim(board)).toBe('409 stale_revision');
  });

  it('waits for a free device, free players and its stage, also while a result waits for the host', async () => {
    const league = await aLeague();
    // With the host's review on, the result of the first match stays undecided. Until it is
    // accepted, the board and players A and B count as busy.
    await league.hostReview();
    const [board, phone] = [await league.board(), await league.phone()];
    const [first, sharing, apart] = [
      await league.publish('AB'),
      await league.publish('BC'),
      await league.publish('CD'),
    ];
    const later = await league.publish('CD', { stageNumber: 2 });
    const receipt = await league.play(board, first, 'A');
    // Each refusal has one cause. C and D are free, but the board is not; the phone is free, but B
    // is still in the first match; the last match belongs to stage 2 while stage 1 is unfinished.
    expect(await league.to(board, 'claim', apart)).toBe('409 destination_busy');
    expect(await league.to(phone, 'claim', sharing)).toBe('409 players_busy');
    expect(await league.to(phone, 'claim', later)).toBe('409 stage_locked');
    await league.review(receipt, 'accepted');
    // Cancelling the rest of stage 1 is what opens stage 2. The cancelled match itself can no
    // longer be claimed, although its players and the board are free by now.
    for (const match of [sharing, apart]) await league.to(league.host, 'cancel', match);
    expect([await league.to(board, 'claim', apart), await league.to(board, 'claim', later)]).toEqual([
      '409 match_not_ready',
      'ok',
    ]);
  });

  // AB is running in each row. A waiting BA cannot start, as its players are busy, so it holds
  // nobody up; DC could start and therefore goes first. With one board, AB already uses it up. A
  // knockout stays locked even though its plan does not require previous results.
  it.each([
    [2, 'cricket', 'BA', 'ok'],
    [1, 'cricket', 'BA', '409 boards_busy'],
    [2, 'knockout', 'BA', '409 stage_locked'],
    [2, 'cricket', 'DC', '409 earlier_match_ready'],
  ])(
    'of an overlapping stage with %i boards, as %s, while %s waits: %s',
    async (boardCount, type, waiting, outcome) => {
      const league = await aLeague();
      const plans = [{ number: 2, type, requiresPreviousResults: false }];
      await league.configure({ allowStageOverlap: true, boardCount, stagePlans: plans });
      await league.claim(league.host, await league.publish('AB'));
      await league.publish(waiting);
      const later = await league.publish('CD', { stageNumber: 2 });
      // The match carries the night's scheduling rules in its own config, in the form in which
      // they were configured.
      expect(later.matchConfig.nightScheduling).toEqual({ allowStageOverlap: true, boardCount, plans });
      expect(await league.to(await league.phone(), 'claim', later)).toBe(outcome);
    },
  );
});

it('who sees one event alone is told whom another one keeps busy', async () => {
  const league = await aLeague();
  const [phone, scorer] = [await league.phone(), await league.cupScorer(await league.hostCup())];
  // The two matches share player A and nobody else, so A is the one name that either side can be
  // told.
  const [ofNight, ofCup] = [await league.publish('AC'), await league.publish('BA', IN_CUP)];
  const told = async () => [
    (await venueOf(phone)).matches[0].busyElsewhere,
    (await venueOf(scorer)).matches[0].busyElsewhere,
    (await scorer.ok('GET /event-access/view')).matches[0].busyElsewhere,
  ];
  expect(await told()).toEqual([undefined, undefined, undefined]);
  const { A } = league.ids;
  await league.claim(phone, ofNight);
  // The phone is playing A in the night, so both views of the cup's scorer name A. The phone is
  // told nothing, since its own match is not elsewhere. After the release the roles are swapped.
  expect(await told()).toEqual([undefined, [A], [A]]);
  await league.to(phone, 'release', ofNight);
  await league.claim(scorer, ofCup);
  expect(await told()).toEqual([[A], undefined, undefined]);
});

it('a match sent to a device waits there, ready, for that device alone', async () => {
  const league = await aLeague();
  const { host } = league;
  const [board, phone, match] = [await league.board(), await league.phone(), await league.publish('AB')];
  const send = (action: string, { deviceId }: Client) => league.to(host, action, match, { targetDeviceId: deviceId });
  await send('dispatch', board);
  // The match has an owner although its status is still 'ready': sending reserves it, and only the
  // claim starts it.
  expect(await league.seen(match)).toMatchObject({ status: 'ready', scoringOwnerDeviceId: board.deviceId });
  expect(await league.to(phone, 'claim', match)).toBe('409 match_sent_to_another_device');
  await league.claim(board, match);
  expect(await send('dispatch', phone)).toBe('409 match_already_started');
  wait(4 * MINUTE);
  // After four minutes of silence the phone counts as offline and cannot be given a match.
  // Registering is enough to make it a valid target again.
  expect(await send('takeover', phone)).toBe('409 tablet_offline');
  await send('takeover', await phone.register());
  // A takeover does not start the match on the new device. It goes back to 'ready', loses its
  // board and is reserved for the phone.
  expect(await league.seen(match)).toMatchObject({
    status: 'ready',
    boardId: null,
    scoringOwnerDeviceId: phone.deviceId,
  });
  // No confirmDiscard is needed, because the match is only reserved and nobody is scoring it. Sent
  // to the host's own device afterwards, it starts at once without a claim.
  await league.to(host, 'free-board', match);
  await send('dispatch', host);
  expect(await league.seen(match)).toMatchObject({ status: 'in_progress', scoringOwnerDeviceId: host.deviceId });
});

it('a match put on a board is for the device at that board', async () => {
  const league = await aLeague();
  const [board, match] = [await league.board(), await league.publish('AB')];
  const [{ boardId }] = (await venueOf(board)).assignments;
  await league.host.ok(`PATCH matches/${match.id}/board`, { boardId, expectedRevision: 1 });
  // The host named a board and no device, yet the match is reserved: a second board is refused
  // with the same code as after a dispatch to a device.
  expect(await league.to(await league.board(), 'claim', match)).toBe('409 match_sent_to_another_device');
  expect(await league.to(board, 'claim', match)).toBe('ok');
});

it('a device gives up only its own match, and the host frees one that is being scored only on purpose', async () => {
  const league = await aLeague();
  const [board, other] = [await league.board(), await league.board()];
  const match = await league.claim(board, await league.publish('AB'));
  for (const action of ['release', 'cancel'])
    expect(await league.to(other, action, match)).toBe('403 board_scope_only');
  expect(await league.to(league.host, 'free-board', match)).toBe('409 discard_not_confirmed');
  await league.to(league.host, 'free-board', match, { confirmDiscard: true });
  expect(await league.seen(match)).toMatchObject({ status: 'ready', boardId: null, scoringOwnerDeviceId: null });
  // The revision dates from before the host freed the match, and the board no longer owns it.
  // Giving up what is already gone still succeeds, so a late release does not leave the device
  // stuck.
  expect(await board.outcome(`POST matches/${match.id}/release`, { expectedRevision: match.revision })).toBe('ok');
  await league.hostReview();
  await league.play(board, match, 'A');
  expect(await league.to(board, 'release', match)).toBe('409 review_result_before_releasing');
});

it("progress moves only its own revision; late progress, or another device's, is ignored", async () => {
  const league = await aLeague();
  const [board, phone] = [await league.board(), await league.phone()];
  const match = await league.claim(board, await league.publish('AB'));
  const report = (by: Client, sequence: number) =>
    by.ok(`POST matches/${match.id}/progress`, { expectedRevision: match.revision, progressPayload: { sequence } });
  await report(board, 2);
  await report(board, 1);
  await report(phone, 3);
  // Of three reports only the first counts: sequence 1 is behind 2, and the phone is not the
  // owner. All are answered without an error. The progressRevision is 1 while the match's revision
  // stays 2, so progress never makes a claim stale.
  expect(await league.seen(match)).toMatchObject({
    revision: 2,
    progressRevision: 1,
    progressPayload: { sequence: 2, ownerRevision: 2 },
  });
  await league.to(board, 'release', match);
  await league.claim(board, match);
  // This report still carries the revision of the first claim. The board owns the match again, but
  // under a newer revision, so the report is dropped and the new claim starts without progress.
  await report(board, 4);
  expect((await league.seen(match)).progressPayload).toBeNull();
});

it('answers are the same text while nothing changes; registering moves the time seen, and never a given name', async () => {
  const league = await aLeague();
  const board = await league.board();
  await league.play(board, await league.publish('AB'), 'A');
  const pulled = async () => {
    const paths = [
      'venue-state',
      'results',
      'league-nights',
      'sync/players',
      'matches',
      'result-submissions?state=all',
    ];
    return JSON.stringify(await Promise.all(paths.map(path => board.ok(`GET ${path}`))));
  };
  const before = await pulled();
  // A minute passes without any change. An answer that contained the current time, or rows in a
  // varying order, would differ as text here.
  wait(MINUTE);
  expect(await pulled()).toBe(before);
  await board.register();
  expect((await venueOf(league.host)).devices[0]).toEqual({
    id: board.deviceId,
    deviceLabel: 'My board',
    lastSeenAt: nowISO(),
  });
});

it('a paired board stands in every open night until it is taken off', async () => {
  const league = await aLeague();
  const [board, first, match] = [await league.board(), league.nightId, await league.publish('AB')];
  // The path is built before the second night opens, so it keeps pointing to the first one.
  const takeOff = `PUT ${league.night}/devices/${board.deviceId}`;
  await league.openNight();
  const nights = async () => (await venueOf(board)).nightDevices.map((row: Answer) => row.leagueNightId);
  // Opening a night was enough to add the board to it; nobody registered the board there.
  expect(await nights()).toEqual([first, league.nightId]);
  await league.host.ok(takeOff, { registered: false, expectedAssignmentRevision: 1 });
  expect(await league.to(board, 'claim', match)).toBe('409 tablet_not_registered_for_night');
  await league.toNight('cancel');
  expect(await nights()).toEqual([]);
});

it('a board leaves, or moves, only without a match, and its token ends with it', async () => {
  const league = await aLeague();
  const [board, other] = [await league.board(), await league.board()];
  const match = await league.claim(board, await league.publish('AB'));
  const disconnect = (by: Client) => by.outcome(`POST devices/${board.deviceId}/disconnect`, { expectedRevision: 1 });
  const move = (boardId: string | null) =>
    league.host.outcome(`PUT devices/${board.deviceId}/assignment`, {
      mode: boardId ? 'board' : 'host',
      boardId,
      expectedRevision: 1,
    });
  // Scope is checked for the other board, whereas the board itself is stopped by its unfinished
  // match.
  expect([await disconnect(other), await disconnect(board)]).toEqual([
    '403 board_scope_only',
    '409 resolve_board_matches_before_disconnect',
  ]);
  expect(await move((await league.addBoard()).id)).toBe('409 active_match_blocks_device_reassignment');
  await league.submit(board, match, 'A');
  // The submitted result has ended the match, so it no longer blocks the move. What remains is the
  // target: a board that has a device already, or the host's role, which needs a host's account.
  expect(await move((await venueOf(other)).assignments[1].boardId)).toBe('409 board_already_registered');
  expect(await move(null)).toBe('409 host_account_required');
  expect(await disconnect(league.host)).toBe('ok');
  expect(await board.outcome('GET venue-state')).toBe('403 board_registration_expired');
});

it('a host’s tablet stays at the board that it was given after an old pairing had run out', async () => {
  const league = await aLeague();
  const { deviceId, installationId } = await league.board();
  wait(91 * DAY);
  league.renewHost();
  const { id: boardId } = await league.addBoard();
  await league.host.ok(`PUT devices/${deviceId}/assignment`, { mode: 'board', boardId, expectedRevision: 1 });
  // The second host device takes over the installationId of the tablet, so it registers as the
  // same installation, now under the host's account. Exactly one assignment must remain, with the
  // old device id and the new board.
  await Object.assign(await league.secondHostDevice(), { installationId, order: clock.now() }).register();
  expect((await venueOf(league.host)).assignments).toMatchObject([{ deviceId, boardId }]);
});

describe('a phone', () => {
  it('sees and claims only in its own night', async () => {
    const league = await aLeague();
    const [phone, own, nightId] = [await league.phone(), await league.publish('AB'), league.nightId];
    await league.board();
    await league.openNight();
    const foreign = await league.publish('CD');
    expect(await venueOf(phone)).toMatchObject({
      matches: [{ id: own.id }],
      boards: [],
      devices: [{ id: phone.deviceId }],
      nightSession: { nightId, status: 'open', revoked: false },
    });
    expect(await league.to(phone, 'claim', foreign)).toBe('403 night_scope_only');
    expect(await league.to(league.host, 'dispatch', foreign, { targetDeviceId: phone.deviceId })).toBe(
      '409 tablet_not_registered_for_night',
    );
  });

  it.each(['removed', 'cleared'])('that was %s claims nothing, and sees only what it has to deliver', async how => {
    const league = await aLeague();
    const [phone, next] = [await league.phone(), await league.publish('CD')];
    // This match the phone gave up itself, so it owes no result for it. It must not show up in
    // what the phone sees after its removal.
    await league.to(phone, 'release', await league.claim(phone, await league.publish('CD')));
    const match = await league.claim(phone, await league.publish('AB'));
    const remove = () => league.host.outcome(`POST ${league.night}/phones/${phone.deviceId}/disconnect`, {});
    expect(await remove()).toBe('409 finish_match_before_disconnect');
    if (how === 'cleared') await league.toNight('clear', { confirmClear: true });
    else {
      await league.to(league.host, 'free-board', match, { confirmDiscard: true });
      await remove();
    }
    // A removed phone can still register. It has to, because it may hold a result, and this answer
    // is how it learns that its session has ended.
    expect((await venueOf(await phone.register())).nightSession.revoked).toBe(true);
    expect(await league.to(phone, 'claim', next)).toBe('403 night_session_ended');
    const seen = async () => [
      (await venueOf(phone)).matches.map(({ id }: Answer) => id),
      (await phone.ok('GET sync/players')).players.map(({ displayName }: Answer) => displayName),
    ];
    expect(await seen()).toEqual([[match.id], ['A', 'B']]);
    // The late result is taken in as 'superseded', not refused. With that nothing is left to
    // deliver, and the phone loses sight of the match and its players.
    expect(await league.submit(phone, match, 'A')).toMatchObject({ deliveryState: 'superseded' });
    expect(await seen()).toEqual([[], []]);
  });

  it('is removed although it takes a match as often as the host frees one', async () => {
    const league = await aLeague();
    const [phone, match] = [await league.phone(), await league.publish('AB')];
    const remove = () => league.host.outcome(`POST ${league.night}/phones/${phone.deviceId}/disconnect`, {});
    await league.claim(phone, match);
    // Asking twice does not remove the phone; the host has to free its match in between.
    expect([await remove(), await remove()]).toEqual(Array(2).fill('409 finish_match_before_disconnect'));
    const takeAgain = async () => {
      await league.to(league.host, 'free-board', match, { confirmDiscard: true });
      await league.claim(phone, match);
    };
    await takeAgain();
    // After five minutes the earlier refusal and the freeing no longer count, and removal is
    // refused again. When the match is freed right after a refusal, the next removal succeeds
    // although the phone has claimed it once more.
    wait(5 * MINUTE);
    expect(await remove()).toBe('409 finish_match_before_disconnect');
    await takeAgain();
    expect(await remove()).toBe('ok');
    expect(await league.to(phone, 'claim', match)).toBe('403 night_session_ended');
    expect(await league.to(await league.phone(), 'claim', match)).toBe('ok');
  });
});
