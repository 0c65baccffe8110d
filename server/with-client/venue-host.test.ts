/*
 * Plays shared league nights and a league tournament from end to end, with a host, boards and
 * phones all living in one process. Imported state such as `state`, `m22Remote()` and `inScorer()`
 * belongs to whichever device was started, added or caught up last, so the order of those calls
 * decides whose data an assertion reads. A typical test shares a night from the host, claims a
 * match at a board, throws darts, confirms, and then lets the host catch up to see what counts.
 * Held or dropped network answers force the interleavings that some tests are about. Most match
 * tests run for Golf as well, because Golf games are kept in `state.golfGames` and not among a
 * night's matches.
 */
import { describe, expect, it, vi } from 'vitest';
import { vq116ChangeNight } from '../../src/competition/night/administration';
import '../../src/competition/tournament-play';
import { uuid } from '../../src/core/clock';
import { ops } from '../../src/core/operations';
import { nameOf, state } from '../../src/data/document';
import type { GolfGame, MatchRecord, StagePlan } from '../../src/data/records';
import { change } from '../../src/data/save';
import { sharedPlay, vq37ProtectedResult } from '../../src/domain/match/result/shared';
import { restartMatch } from '../../src/domain/match/taking-back/restart';
import { allNightDone } from '../../src/domain/nights/progress';
import { isOnOffer, type VenueMatch } from '../../src/domain/nights/shared-night';
import { activeSessions, leavePlay, openMatch, openWhereLeft } from '../../src/domain/open-play';
import { eligiblePlayers } from '../../src/domain/players/roster';
import { newStagedEvent } from '../../src/domain/tournaments/creation';
import { renderGolfDetail } from '../../src/games/golf/screens/result';
import { enterFinish, enterVisit } from '../../src/games/x01/entry';
import { DEFAULT_LEAGUE_ID } from '../../src/intake/defaults/initial';
import { deleteNightOrGame } from '../../src/match-end/leaving/deletion';
import { m22DiscardLeagueMatch } from '../../src/match-end/leaving/discard';
import { renderCompletedMatch } from '../../src/match-end/screen';
import { toast } from '../../src/page/toast';
import { hideOnDevice } from '../../src/roster/list/remove-selected';
import { aggregateGolf } from '../../src/stats/figures/golf';
import { renderNightDetail } from '../../src/stats/history/night';
import { registrationService as registration, syncService as sync } from '../../src/sync/service';
import { expectBackupKeeps } from '../../src/testing/backup';
import { aLeagueNight, aStage, inTeams, x01 } from '../../src/testing/nights';
import { draftStages, matchesOf } from '../../src/testing/tournaments';
import { m22DeviceLabel, m22MatchPlayersLabel } from '../../src/venue/labels';
import { proxyNightOf } from '../../src/venue/local-records';
import { vq108DismissSavedMatch } from '../../src/venue/nights/removal';
import { m22VenuePanel } from '../../src/venue/panels/panel';
import { hasNews } from '../../src/venue/play/decided';
import { claimAndOpen, m22OpenRemote, m22OpenRemoteMatch } from '../../src/venue/play/opening';
import { vq37OpenPickup } from '../../src/venue/play/pickup';
import { m22Remote } from '../../src/venue/record';
import { deviceAt } from '../../src/venue/registration/code-screen';
import { getData, m31Refresh, type RegistrationLink, refreshAnew } from '../../src/venue/registration/records';
import { closeLink, m31UseRoster } from '../../src/venue/registration/roster';
import { vqSendBoardCorrection } from '../../src/venue/results/board-controls';
import { evidence } from '../../src/venue/results/evidence';
import { templateOf } from '../../src/venue/results/manual-payload';
import { holdAnswers, noNetwork, pass, settle } from './device';
import {
  aVenue,
  confirmResult,
  enterByHand,
  inScorer,
  onOffer,
  playNext,
  resetNight,
  sharedNightId,
  shareNight,
  standings,
  theNight,
  throwDarts,
} from './venue';

vi.mock('../../src/page/dialog');
vi.mock('../../src/page/toast');

const golf = (players: string) => aStage('golf', players, { golfFormat: 'front9' });

/**
 * Renders the venue panel of the device that is current at the moment of the call, so call it
 * right after that device has caught up.
 */
const panel = () => String(m22VenuePanel());
/**
 * Names of those with at least one counted win, in the order of the standings. A team win yields
 * both names, such as c and d, and a night without a counted result yields an empty list.
 */
const winners = () => standings().flatMap(row => (row.totalMatchWins ? row.name : []));
/**
 * Looked up afresh on each call, because a pull can change the match's status and revision, and an
 * outdated revision must not go into the next request.
 */
const first = () => m22Remote().matches[0]!;

/** A night of these stages, with its first match open at a board. */
async function underWay(...plans: StagePlan[]) {
  const venue = await aVenue();
  await shareNight(venue, plans);
  // Adding the board makes it the current device, so the offer below is read, and the match
  // claimed, at the board. The host has to catch up before a test can look at its side.
  const board = await venue.addBoard();
  const match = onOffer()[0]!;
  await claimAndOpen(match);
  // This `id` is the venue's id of the match. The copy in the scorer has a local id of its own,
  // which is why tests reach the board's copy through `proxyNightOf(id)`.
  return { ...venue, board, id: match.id };
}

it('names the tablet that has taken a board, though the usual pull begins meanwhile', async () => {
  const { world, host, addBoard } = await aVenue();
  await addBoard();
  // `addBoard` has left the tablet as the current device. The question of who sits at the board is
  // put by the host.
  host.start();
  const own = holdAnswers(world, /sync\/players/);
  const device = deviceAt(m22Remote().boards[0]!.id);
  // The lookup must be on its way before the usual pull starts, otherwise the two would not
  // overlap.
  await own.asked;
  const usual = holdAnswers(world, /venue-state/);
  const passed = pass();
  await usual.asked;
  own.release();
  // Gives the lookup time to go on with its own answer while the pull is still waiting. If both
  // were released at once, the order under test would be left to chance.
  await new Promise(resolve => setTimeout(resolve, 20));
  usual.release();
  await passed;
  expect(m22DeviceLabel(await device)).toBe('Tablet');
});

it('a signup that is closed during a poll of the registrations is shown as closed', async () => {
  const { world, host } = await aVenue();
  host.start();
  vi.stubGlobal('VqRegistrationSync', registration);
  const body = { kind: 'players', scopeType: 'board', scopeKey: m22Remote().boards[0]!.id, label: 'Board' };
  const { link } = await registration.manage<{ link: RegistrationLink }>('links', body);
  await m31Refresh();
  // The pattern ends in `$`, so it holds the plain read of the registrations and lets the request
  // that closes the link through.
  const answer = holdAnswers(world, /GET registration$/);
  const poll = m31Refresh();
  await answer.asked;
  await closeLink(link);
  // The closing shows at once, although the poll that began before it has no answer yet.
  expect(getData().links).toMatchObject([{ status: 'closed' }]);
  // Asked for while the older poll is still held. That poll may bring the link as it was before
  // the closing, so this refresh must not end up showing the old status.
  const shown = refreshAnew();
  answer.release();
  await poll;
  expect((await shown).links).toMatchObject([{ status: 'closed' }]);
});

it('whoever signs up is back on a tablet from which they were removed', async () => {
  const { host, account } = await aVenue();
  host.start();
  hideOnDevice(['a']);
  const body = { kind: 'players', scopeType: 'league', scopeKey: uuid(), label: 'Night' };
  const { link, code } = await registration.manage<{ link: RegistrationLink; code: string }>('links', body);
  for (const id of ['a', 'b']) {
    const request = { code, clientRequestId: uuid(), displayName: id };
    const signup = (await account.ok('POST /registration/submit', request)).registration;
    // Each signup is accepted as a player the organization already has, so no new player comes
    // about and the roster stays at four.
    const decision = { decision: 'accepted', organizationPlayerId: sync.playerCanonicalId(id) };
    await registration.manage(`requests/${signup.id}/review`, decision);
  }
  await m31Refresh();
  vi.stubGlobal('document', { getElementById: () => null });
  // Player b was not hidden, yet is returned too: the result lists everyone accepted through the
  // link, not just those who had to be brought back.
  expect(await m31UseRoster(link)).toEqual(['a', 'b']);
  // Had a stayed hidden on this device, the list would be b, c and d.
  expect(eligiblePlayers().map(player => player.id)).toEqual([...'abcd']);
});

it('under review a result is returned, corrected and accepted', async () => {
  const venue = await aVenue();
  await shareNight(venue, [x01('ab')]);
  await sync.quickCall(`league-nights/${sharedNightId()}/result-policy`, { policy: 'host_review' });
  const board = await venue.addBoard();
  await playNext(board);
  expect(panel()).toContain('Score received. Awaiting host approval.');
  // One round of approval, seen from the host. It first checks that the result waits and counts
  // for nobody, then decides with the submission's current revision. The `s` flag lets the pattern
  // run over line breaks between the winner and the first leg.
  const review = async (decision: 'accepted' | 'rejected') => {
    await venue.host.catchUp();
    expect([panel().includes('1 result needs approval'), winners()]).toEqual([true, []]);
    const { id, revision } = (await sync.listSubmissions()).submissions[0]!;
    expect(String(evidence((await sync.getSubmission(id)).submission))).toMatch(/Winner: [ab]<.*Leg 1/s);
    // The reason contains markup on purpose: the board later has to show it escaped, as text.
    await sync.reviewSubmission(id, { operationId: uuid(), expectedRevision: revision, decision, reason: '<b>no</b>' });
  };
  await review('rejected');

  await board.catchUp();
  expect(panel()).toContain('Returned for correction: &lt;b&gt;no&lt;/b&gt;');
  // Opening a returned match does nothing by itself. It takes `beginResultCorrection` first, and
  // after that the same call opens the match.
  await m22OpenRemote(first().id);
  expect(openMatch()).toBeUndefined();
  // The correction goes by the local id of the match, whereas opening it and sending the corrected
  // score go by the venue's id.
  await sync.beginResultCorrection(first().matchConfig!.localMatchId!, false, 'Wrong starter');
  expect(panel()).toContain('A saved result needs attention.');
  expect(panel()).not.toMatch(/syncing/i);
  await m22OpenRemote(first().id);
  change(() => restartMatch(openMatch()!));
  throwDarts(openMatch()!);
  // The replay may be won by either player, so the expected winner is read from the replayed match
  // and not fixed beforehand.
  const winner = nameOf(openMatch()!.winnerId);
  vqSendBoardCorrection(first().id);
  await settle();

  await review('accepted');
  await venue.host.catchUp();
  expect(winners()).toEqual([winner]);
});

describe('a result by hand', () => {
  // The last two columns are the winners when side 1 is entered by hand and when side 0 is entered
  // as the amendment. With the teams ab and cd, side 1 gives c and d, and side 0 gives a and b.
  it.each([
    ['X01', () => x01('ab'), ['b'], ['a']],
    ['two sides', () => x01('abcd', inTeams('ab', 'cd')), ['c', 'd'], ['a', 'b']],
    ['Half It', () => aStage('party-half-it', 'ab', { halfItSequence: ['20'] }), ['b'], ['a']],
    ['Golf', () => golf('ab'), ['b'], ['a']],
  ])('of %s stands against a late score, is drawn, and can be amended', async (_game, plan, entered, amended) => {
    const venue = await underWay(plan());
    // A single turn leaves the match unfinished at the board, so the host's entry overtakes a
    // score that is still being made.
    throwDarts(inScorer()!, 1);
    await enterByHand(venue, venue.id, 1);
    expect([winners(), allNightDone(theNight())]).toEqual([entered, true]);

    await venue.board.catchUp();
    // The board plays on to the end after the host's entry has counted. Its confirmed score is
    // then kept as evidence, and the winners on the host stay as entered.
    throwDarts(inScorer()!);
    const { id, holeResults } = inScorer() as GolfGame;
    confirmResult();
    await settle();
    // `holeResults` exists on Golf games, and its presence tells the status lookup which kind of
    // record the id belongs to.
    expect(sync.resultStatus(id, Boolean(holeResults))?.approvalState).toBe('reconciled');
    expect(toast).toHaveBeenLastCalledWith(expect.stringContaining('kept as evidence only'), 'warn');
    await venue.host.catchUp();
    expect(winners()).toEqual(entered);

    // For Golf the night has no match, so `match` is undefined and the game from `state.golfGames`
    // takes its place in the checks below.
    const [match, game] = [theNight().matches[0], state.golfGames[0]];
    expect(vq37ProtectedResult(match ?? game!, !match)).toBe(true);
    for (const screen of [
      renderNightDetail(theNight()),
      match ? renderCompletedMatch(theNight(), match) : renderGolfDetail(game!),
    ]) {
      expect(String(screen)).toContain('<td>31</td>');
      // A result by hand has no throws behind it. This catches any figure or name that a screen
      // would try to derive from them.
      expect(String(screen)).not.toMatch(/undefined|NaN|Unknown player/);
    }
    // In Golf a win by hand counts as a game played but has no score that could be a best one,
    // hence null. For the other games an empty list of rows passes.
    for (const row of aggregateGolf('all', 'all')) expect(row).toMatchObject({ gamesPlayed: 1, bestFront: null });
    expectBackupKeeps(state);

    await enterByHand(venue, venue.id, 0, 'amend');
    expect(winners()).toEqual(amended);
  });
});

it('a night begun on one device keeps its results when it is shared, and a match begun there starts anew', async () => {
  const venue = await aVenue();
  const night = change(() =>
    aLeagueNight([aStage('301:3', 'abc', { type: '101', roundLimit: 0 })], { scoringLocation: 'device' }),
  );
  // Match 0 gets 2000 turns, enough to end it, and match 1 gets none, so it stays begun but
  // undecided. Match 2 is not touched at all.
  for (const [place, turns] of [2000, 0].entries()) {
    const match = night.matches[place]!;
    ops.startMatch(night, match);
    enterVisit(match, 101);
    enterFinish(night, match, 'DOUBLE', 3);
    throwDarts(match, turns);
  }
  // Leaves the begun match before the night is shared. A match still open in the scorer takes
  // another course, which the next test covers.
  change(() => Object.assign(state.ui, { nightMatchId: null }));
  await sync.prepareLeagueNightShare(night.id);
  await venue.host.catchUp();
  expect(theNight().scoringLocation).toBe('shared');
  const open = m22Remote().matches.filter(isOnOffer);
  // Two of the three matches are on offer, the begun one and the untouched one. Neither template
  // has legs, so what was scored in the begun match is not carried over to the board.
  expect(open.map(match => templateOf(match).legs)).toEqual([[], []]);

  const board = await venue.addBoard();
  await playNext(board);
  await playNext(board);
  await venue.host.catchUp();
  // Three players who all meet make three matches, and each player appears in two of them. The
  // match finished before sharing is among them, and it is also one of the three results on the
  // server.
  expect(standings().map(row => row.matchesPlayed)).toEqual([2, 2, 2]);
  expect((await venue.account.ok('GET results')).results).toHaveLength(3);
  expectBackupKeeps(state);
});

it('a match that the host goes on with after sharing its night waits for its confirmation', async () => {
  const venue = await aVenue();
  const night = change(() => aLeagueNight([x01('ab')], { scoringLocation: 'device' }));
  ops.startMatch(night, night.matches[0]!);
  await sync.prepareLeagueNightShare(night.id);
  await venue.host.catchUp();
  // The match is still open from before the sharing and was not claimed, yet its result has to
  // reach the venue once it is confirmed.
  throwDarts(openMatch()!);
  confirmResult(openMatch());
  await venue.host.catchUp();
  expect(winners()).toHaveLength(1);
});

it('a phone with no match to take tells whether it waits for players or for the host', async () => {
  const { board, addPhone } = await underWay(x01('ab'));
  const phone = await addPhone();
  // The night's one match is taken by the board, so the phone waits for players here. Once that
  // match is confirmed there is none left to wait for, and the message turns to the host.
  expect(panel()).toContain('Finish the remaining matches in this round');
  board.start();
  throwDarts(inScorer()!);
  confirmResult();
  await settle();
  await phone.catchUp();
  expect(panel()).toContain('The host goes on with the night.');
});

it('pause, resume and conclude reach every device', async () => {
  const venue = await aVenue();
  await shareNight(venue, [x01('abc')]);
  const [board, phone] = [await venue.addBoard(), await venue.addPhone()];
  await playNext(board);
  const after = async (action: 'pause' | 'resume' | 'conclude') => {
    // The host has to be the current device when the night is changed, and its copy must be up to
    // date.
    await venue.host.catchUp();
    await vq116ChangeNight(theNight(), action);
    // The entries are awaited from left to right, so the board's panel is rendered before the
    // phone becomes the current device.
    return [await board.catchUp().then(panel), await phone.catchUp().then(panel)];
  };
  for (const shown of await after('pause')) expect(shown).toMatch(/Night paused/);
  for (const shown of await after('resume')) expect(shown).toContain('PLAY HERE');
  // The two devices part ways here: a board goes back to waiting for a night, while a phone is
  // told that its night is over.
  expect(await after('conclude')).toEqual([
    expect.stringContaining('No league night is open.'),
    expect.stringContaining('The night is over.'),
  ]);
  await venue.host.catchUp();
  expect(theNight()).toMatchObject({ status: 'complete', results: { length: 3 }, completedAt: expect.any(String) });
  // One of three matches was played before the conclusion. The two others end as cancelled, and
  // the played one keeps its result.
  expect(
    theNight()
      .matches.map(match => match.status)
      .sort(),
  ).toEqual(['cancelled', 'cancelled', 'completed']);
});

describe.each([
  ['a match', () => x01('ab')],
  ['Golf', () => golf('ab')],
])('%s that is open at a board', (_game, plan) => {
  it('closes when the night is cleared, and keeps its darts', async () => {
    const { host, board, id } = await underWay(plan());
    throwDarts(inScorer()!, 1);
    await host.catchUp();
    await sync.clearSharedNight(sharedNightId(), sync.recoveryState().nights[0]!.revision);
    // Read on the host: the night is cancelled, not removed, and is no longer the current one.
    expect([theNight().status, state.currentNightId]).toEqual(['cancelled', null]);
    await board.catchUp();
    expect([inScorer(), state.ui.page, activeSessions()]).toEqual([undefined, 'leagues', []]);
    // The board's own copy can still be found by the venue's id after the scorer has closed. It is
    // what holds the darts thrown so far.
    expect(proxyNightOf(id)?.status).toBe('cancelled');
    expectBackupKeeps(state);
  });

  it('stays open in a league that has deleted a night, and is found again at one tap until it is confirmed', async () => {
    const venue = await aVenue();
    await shareNight(venue, [x01('cd')]);
    // Leaves a deletion in the league's records, so the board that joins later hears of it. That
    // must not touch the match opened from the next night.
    await deleteNightOrGame(theNight(), true);
    await shareNight(venue, [plan()]);
    const board = await venue.addBoard();
    await claimAndOpen(onOffer()[0]!);
    const { id } = inScorer()!;
    // The first round leaves the match unfinished, the second plays it to the end without
    // confirming it. In both, a pull and a detour to the home page must lead back to the same
    // local match.
    for (const turns of [1, 2000]) {
      throwDarts(inScorer()!, turns);
      await board.catchUp();
      expect(inScorer()?.id).toBe(id);
      change(() => leavePlay({ page: 'home' }));
      openWhereLeft(proxyNightOf(first().id)!);
      expect(inScorer()?.id).toBe(id);
    }
    confirmResult();
    await settle();
    await venue.host.catchUp();
    expect(winners()).toHaveLength(1);
  });

  it('can be dismissed there once the host has finished it', async () => {
    const venue = await underWay(plan());
    await enterByHand(venue, venue.id, 0);
    await venue.board.catchUp();
    expect(hasNews()).toBe(true);
    // On the board this dismisses its saved copy, which is marked and stays in the records. The
    // shared night is not affected and remains active.
    await deleteNightOrGame(proxyNightOf(venue.id), true);
    expect(proxyNightOf(venue.id)).toMatchObject({ status: 'cancelled', vqDismissedSavedMatch: true });
    expect([inScorer(), state.ui.page, theNight().status]).toEqual([undefined, 'home', 'active']);
  });

  it('is not taken there again when it was released before its score came', async () => {
    const { host, board, id } = await underWay(plan());
    await host.catchUp();
    // The host takes the match away from the board while the board is still scoring it.
    await sync.recoverMatch(id, first().revision, true);
    await board.catchUp();
    expect(hasNews()).toBe(false);
    // The board can finish and confirm its copy all the same. Afterwards its panel must not claim
    // that results are syncing, and the board may not claim the match again.
    throwDarts(inScorer()!);
    confirmResult();
    await board.catchUp();
    expect(panel()).not.toContain('Results syncing');
    await expect(claimAndOpen(first())).rejects.toThrow('Play it on another device.');
    // The released match is open to other devices, and the host's play is the one that counts.
    await playNext(host);
    await host.catchUp();
    expect(winners()).toHaveLength(1);
  });

  it('goes when the night is deleted', async () => {
    const { host, board } = await underWay(plan());
    await host.catchUp();
    await deleteNightOrGame(theNight(), true);
    await board.catchUp();
    // Unlike clearing, deletion leaves the board no copy, neither in the nights nor among the Golf
    // games.
    expect([state.nights, state.golfGames, inScorer()]).toEqual([[], [], undefined]);
    expectBackupKeeps(state);
  });

  it('is ready again when it is discarded, and begins anew there when that cannot be told', async () => {
    const { board, world, id } = await underWay(plan());
    const discard = () => m22DiscardLeagueMatch(proxyNightOf(id), inScorer() as MatchRecord);
    // Dismissing is refused as long as the match is open in the scorer. Discarding is the way out
    // of an open one.
    expect(() => vq108DismissSavedMatch(proxyNightOf(id))).toThrow('This shared match is still open.');
    expect(await discard()).toBe(true);
    await board.catchUp();
    expect([proxyNightOf(id), state.golfGames, first().status]).toEqual([undefined, [], 'ready']);

    await claimAndOpen(first());
    // Now the release cannot reach the server. Discarding still succeeds on the board and removes
    // the copy, but the match stays `in_progress`, and the toast says that it remains reserved.
    world.network = noNetwork;
    expect(await discard()).toBe(true);
    expect([proxyNightOf(id), first().status]).toEqual([undefined, 'in_progress']);
    expect(toast).toHaveBeenLastCalledWith(expect.stringContaining('stays reserved'), 'good');
    board.start();
    // The reservation still belongs to this board, so the match opens there again, under the same
    // venue id.
    expect([m22OpenRemoteMatch(first()), inScorer()?.venueCanonicalId]).toEqual([true, id]);
  });
});

it('after a reset the same devices play every match again, Golf too', async () => {
  const venue = await aVenue();
  await shareNight(venue, [x01('ab'), golf('ab'), x01('cd')]);
  // Three devices for three matches: each plays one in every round. The host comes last, so it is
  // the current device when the night is reset.
  const devices = [await venue.addBoard(), await venue.addPhone(), venue.host];
  const playAll = async () => {
    for (const device of devices) {
      await playNext(device);
      await venue.host.catchUp();
    }
    expect(allNightDone(theNight())).toBe(true);
    return standings();
  };
  const before = await playAll();
  await resetNight();
  await venue.host.catchUp();
  expect([winners(), state.golfGames]).toEqual([[], []]);
  // Equal standings show that the second round counts in full and that nothing of the first is
  // left in it.
  expect(await playAll()).toEqual(before);
  // `state` is read after the catch-up, so each backup check sees the records of its own device.
  for (const device of devices) expectBackupKeeps(await device.catchUp().then(() => state));
});

it.each([
  ['a match', () => x01('ab')],
  ['Golf', () => golf('ab')],
])('%s that is cancelled at a board counts for nobody, and the night goes on', async (_game, plan) => {
  const venue = await underWay(plan(), x01('cd'));
  await sync.cancelMatch(venue.id, first().revision);
  // The spy has to be in place before the host catches up, since the redraw happens during that
  // call.
  const draws = vi.spyOn(ops, 'm22RefreshRemoteView');
  await venue.host.catchUp();
  expect(draws).toHaveBeenCalled();
  await playNext(venue.board);
  await venue.host.catchUp();
  // The cancelled match counts as dealt with but gives no win, so the one winner comes from the
  // match of c and d.
  expect([allNightDone(theNight()), winners().length]).toEqual([true, 1]);
  expect(String(renderNightDetail(theNight()))).not.toMatch(/Unknown player|undefined/);
});

it.each([
  ['a match', () => x01('ab')],
  ['Golf', () => golf('ab')],
])('a phone that has scanned %s opens it by itself, and goes Home when its result counts', async (_game, plan) => {
  const venue = await aVenue();
  await shareNight(venue, [plan()]);
  const code = 'a1'.repeat(32);
  await sync.createMatchQr(first().id, first().revision, code);
  const phone = await venue.joinAs('match', code);
  // This call opens the scanned match without a tap. The second one, after the last dart, must
  // leave the unconfirmed match in the scorer, and the third goes Home because the result counts
  // by then.
  await vq37OpenPickup();
  throwDarts(inScorer()!);
  await vq37OpenPickup();
  sharedPlay.vq27Confirm(inScorer()!, 'holeResults' in inScorer()!);
  await phone.catchUp();
  await vq37OpenPickup();
  expect([state.ui.page, inScorer(), panel()]).toEqual([
    'home',
    undefined,
    expect.stringContaining('Scan for a match'),
  ]);
});

it('a league’s tournament is played by host and board, and a corrected winner goes into the final', async () => {
  const venue = await aVenue();
  const playerIds = [...'abcd'];
  const stages = draftStages(['knockout']);
  const made = newStagedEvent({ name: 'Cup', playerIds, seedOrder: playerIds, seeding: 'list', stages });
  for (const match of matchesOf(made)) match.type = '101';
  // The stage's specification gets the same game type as the matches already drawn, so that the
  // two agree.
  Object.assign(made.eventStages![0]!.matchSpec!, { type: '101' });
  const showEvent = () => change(() => Object.assign(state.ui, { page: 'tournament-detail', tournamentId: made.id }));
  // The tournament belongs to a league. One without a `leagueId` is not published to the venue.
  state.tournaments!.push({ ...made, leagueId: DEFAULT_LEAGUE_ID });
  showEvent();
  await venue.host.catchUp();
  await venue.account.ok('POST boards', { label: 'Board A', status: 'active', sortOrder: 1 });
  const matches = () => matchesOf(state.tournaments![0]!);

  const { id, tournamentStageId } = matches()[0]!;
  // Once published, a match cannot be opened straight from the tournament: the call returns false
  // and the match stays unstarted. It has to be claimed like any other.
  expect(ops.rcOpenTournamentMatch(made.id, String(tournamentStageId), id)).toBe(false);
  expect(matches()[0]!.status).toBe('not-started');
  await playNext(await venue.addBoard());
  await playNext(venue.host);
  // Results wait for approval here, and the final is not offered until both semifinals count.
  for (const { id, revision } of (await sync.listSubmissions()).submissions) {
    await sync.reviewSubmission(id, { operationId: uuid(), expectedRevision: revision, decision: 'accepted' });
  }
  await venue.host.catchUp();
  const final = (): VenueMatch => onOffer()[0]!;
  expect(m22MatchPlayersLabel(final())).toBe(
    matches()
      .slice(0, 2)
      .map(match => match.winnerId)
      .join(' vs '),
  );

  const semi = matches()[0]!;
  // Index of the semifinal's loser, 0 or 1. Entering that side as an amendment turns the result
  // round: if a beat b, the index is 1 and b goes into the final.
  const loser = semi.playerIds.findIndex(player => player !== semi.winnerId);
  await enterByHand(venue, semi.venueCanonicalId!, loser, 'amend');
  expect(m22MatchPlayersLabel(final())).toContain(semi.playerIds[loser]);
  await enterByHand(venue, final().id, 0);
  // Side 0 of the final is filled from the first semifinal, so entering side 0 makes the corrected
  // semifinalist the winner.
  expect(matches()[2]!.winnerId).toBe(semi.playerIds[loser]);
  expectBackupKeeps(state);
});
