/** The service's folder is put back to an older copy, and the night goes on. */
import { expect, it, vi } from 'vitest';
import '../../src/competition/tournament-play';
import { uuid } from '../../src/core/clock';
import { nameOf, state } from '../../src/data/document';
import type { MatchRecord } from '../../src/data/records';
import { change } from '../../src/data/save';
import { allNightDone } from '../../src/domain/nights/progress';
import type { VenueMatch } from '../../src/domain/nights/shared-night';
import { activeNight } from '../../src/domain/open-play';
import { leaveCopy } from '../../src/match-end/leaving/continue';
import { m22DiscardLeagueMatch } from '../../src/match-end/leaving/discard';
import { hasRunOut } from '../../src/sync/backend/session';
import { signIn } from '../../src/sync/backend/sign-in';
import { client } from '../../src/sync/memory';
import { drainQueue } from '../../src/sync/queue/drain';
import { syncService } from '../../src/sync/service';
import { saveSide } from '../../src/sync/side';
import { expectBackupKeeps } from '../../src/testing/backup';
import { aStage, inGroups, x01 } from '../../src/testing/nights';
import { decide, matchesOf } from '../../src/testing/tournaments';
import { meetTournaments, startPublisher } from '../../src/venue/live/hosting/meeting';
import { toldSinceStart, vq65Publish } from '../../src/venue/live/hosting/publishing';
import { leadOn } from '../../src/venue/live/hosting/taking-up';
import { readEvent, resumeAsScorer } from '../../src/venue/live/joining';
import { claimAndOpen, m22OpenRemoteMatch } from '../../src/venue/play/opening';
import { heldMatch, m22Remote } from '../../src/venue/record';
import { vq27ManualPayload } from '../../src/venue/results/manual-payload';
import { aCopiedVenue, aSecondHost, type CopiedVenue } from './copies';
import { names, noNetwork, PASSWORD, pass, rename, settle, unsentKeys } from './device';
import { hostTournament } from './play';
import {
  confirmResult,
  inScorer,
  onOffer,
  playNext,
  playTournament,
  playUnsent,
  resetNight,
  sharedNightId,
  shareNight,
  standings,
  theNight,
  throwDarts,
  VenueDevice,
} from './venue';

vi.mock('../../src/page/dialog');
vi.mock('../../src/page/toast');

// The flag decides when the copy is taken. Early, it is made before the night is shared and before
// any board is added, so the restored service knows neither; midway, it already holds the first
// match played and its board. Two further results follow the copy in both cases, and those are
// what the service loses.
it.each([
  ['in the middle of the night', true],
  ['before the night, with the boards unknown', false],
])('a copy from %s: every result counts once, and the night is played to its end', async (_when, isMidway) => {
  const venue = await aCopiedVenue();
  const { host, accepted, hearOfIt } = venue;
  if (!isMidway) venue.copy();
  await shareNight(venue, [x01('abcd', inGroups('ab', 'cd')), x01('abc')]);
  let board = await venue.addBoard();
  if (isMidway) {
    await playNext(board);
    venue.copy();
  }
  await playNext(board);
  await playNext(host);
  await host.catchUp();
  // Both lists are taken before the service is put back, with the host caught up, so that they can
  // serve as the measure afterwards.
  const [before, played] = [standings(), await accepted()];

  venue.putBack();
  // Proves that the copy really lacks results. Without this, the comparison below would also hold
  // if nothing had been lost at all.
  expect((await accepted()).length).toBeLessThan(played.length);
  // Each device gets a second turn after the other has had its first, so what one of them brings
  // back can still reach the other.
  await hearOfIt(board, host, board, host);
  // The early copy was made before the board was added, so a new one joins and takes over the
  // variable; the loop below then plays on that one.
  if (!isMidway) board = await venue.addBoard();
  await host.catchUp();
  // Equality of the whole lists covers both directions: a result that stayed lost would shorten
  // the accepted list, and one counted twice would lengthen it or change the standings.
  expect([await accepted(), standings()]).toEqual([played, before]);

  // The host catches up ahead of each look at the offers, so the loop ends only when nothing is on
  // offer to a host that has heard of the last result.
  while (await host.catchUp().then(() => onOffer().length)) await playNext(board);
  expect([allNightDone(theNight()), unsentKeys()]).toEqual([true, []]);
  expect(await accepted()).toEqual(
    theNight()
      .matches.map(match => match.venueCanonicalId)
      .sort(),
  );
  expectBackupKeeps(state);
});

// The board finishes one match and begins another after the copy, so the restored service knows of
// neither. The first has to come back as a result, the second as a claim that can still be played
// to its end.
it('a result that only its board knows comes back from there, also one that was being played', async () => {
  const venue = await aCopiedVenue();
  const { host, accepted, hearOfIt } = venue;
  await shareNight(venue, [x01('abcd')]);
  const board = await venue.addBoard();
  venue.copy();
  await playNext(board);
  await claimAndOpen(onOffer()[0]!);
  throwDarts(inScorer()!, 1);
  const [played] = await accepted();

  venue.putBack();
  // Only the board is woken here. The host has its turn after the second match is confirmed, so
  // the first result cannot have come from there.
  await hearOfIt(board);
  expect(await accepted()).toEqual([played]);
  // The scorer still holds the match opened before the service was put back. Its remaining darts
  // go onto that same record, with no new claim by the test.
  throwDarts(inScorer()!);
  confirmResult();
  await settle();
  await host.catchUp();
  expect([(await accepted()).length, theNight().matches.filter(match => match.status === 'completed').length]).toEqual([
    2, 2,
  ]);
});

// The last column says how many answers to a claim get lost on the way. With 0 the first one is
// heard; with 4 the first four fall away and the fifth arrives.
it.each([
  ['301:1', 'is heard', { type: '101', roundLimit: 0 }, 0],
  ['golf', 'is heard', { golfFormat: 'front9' }, 0],
  ['golf', 'is lost again and again', { golfFormat: 'front9' }, 4],
])('a match of %s in play stays its board’s, with its darts, when its claim %s', async (game, _how, options, lost) => {
  const venue = await aCopiedVenue();
  const { account, hearOfIt } = venue;
  await shareNight(venue, [aStage(game, 'ab', options)]);
  const board = await venue.addBoard();
  venue.copy();
  await claimAndOpen(onOffer()[0]!);
  throwDarts(inScorer()!, 1);
  // Going through JSON detaches the snapshot from the live match, which is scored further below.
  // An X01 match brings an engine and Golf brings holeResults, so one of the two is undefined
  // here.
  const { id, engine, holeResults } = JSON.parse(JSON.stringify(inScorer()));
  await settle();

  venue.putBack();
  let claims = 0;
  // The request is delivered before its answer is dropped, so the service has already acted on a
  // claim that the board believes failed. Repeating it must not cost the board its match. The
  // counter moves only for names ending in /claim, because the test of the name comes first.
  venue.world.network = async (deliver, name) => {
    const answer = await deliver();
    return name.endsWith('/claim') && claims++ < lost ? noNetwork() : answer;
  };
  await hearOfIt(board);
  const [match]: VenueMatch[] = (await account.ok('GET venue-state')).matches;
  expect(match).toMatchObject({ status: 'in_progress', scoringOwnerDeviceId: m22Remote().currentDeviceId });
  // Leaving empties the scorer, so the match opened next has to be brought back with its darts
  // instead of merely staying on the screen.
  change(() => leaveCopy(activeNight()));
  expect(inScorer()).toBeUndefined();
  m22OpenRemoteMatch(heldMatch());
  expect(inScorer()).toMatchObject({ id, ...(engine ? { engine } : { holeResults }) });
  throwDarts(inScorer()!);
  confirmResult();
  await settle();
  expect(await venue.accepted()).toHaveLength(1);
});

// The number picks the board that plays the second match. With 0 it is the same board that the
// copy still shows at the first match; with 1 it is the other board, while the first match had
// been played on the earlier one.
it.each([
  ['its board', 0],
  ['one of its players', 1],
])('a match in play stays its board’s, though by the copy %s is still at an earlier one', async (_who, place) => {
  const venue = await aCopiedVenue('abc');
  await shareNight(venue, [x01('abc')]);
  const boards = [await venue.addBoard(), await venue.addBoard()];
  const [earlier, board] = [boards[0]!, boards[place]!];
  // claimAndOpen names no device, so the order of calls decides who plays. The second board was
  // added last, and the first has to be brought up again before it claims.
  await earlier.catchUp();
  await claimAndOpen(onOffer()[0]!);
  await settle();
  // At this moment the first match is claimed and unfinished. Its result and the claim on the next
  // match both come later, so the restored service contradicts what the boards know.
  venue.copy();
  throwDarts(inScorer()!);
  confirmResult();
  await settle();
  await board.catchUp();
  await claimAndOpen(onOffer()[0]!);
  const { id } = heldMatch()!;
  venue.putBack();
  // The playing board wakes first, while the service may still count the earlier match as running,
  // and has another turn after the earlier board. With place 0 all three turns belong to one
  // device.
  await venue.hearOfIt(board, earlier, board);
  expect(heldMatch()).toMatchObject({ id, status: 'in_progress' });
});

it('a match in play stays its board’s, though an earlier version of the page has begun it', async () => {
  const venue = await aCopiedVenue();
  await shareNight(venue, [x01('ab')]);
  const board = await venue.addBoard();
  venue.copy();
  await claimAndOpen(onOffer()[0]!);
  await settle();
  // Every stored match loses its startedAt, so the board has to recognise its match in play
  // without that field. The change is made in memory and therefore needs saveSide to be written
  // down before the board wakes.
  for (const entity of Object.values(client.side.entities.matches)) delete entity.startedAt;
  saveSide();
  venue.putBack();
  await venue.hearOfIt(board);
  expect(heldMatch()).toMatchObject({ status: 'in_progress' });
});

it('a match in play stays its board’s, though an earlier version of the page has heard of the copy', async () => {
  const venue = await aCopiedVenue();
  const board = await venue.addBoard();
  venue.copy();
  await shareNight(venue, [x01('ab')]);
  await board.catchUp();
  await claimAndOpen(onOffer()[0]!);
  await settle();
  venue.putBack();
  await venue.hearOfIt(board);
  // Wherever inPlay holds something truthy, a bare true replaces it, so the board can rely on
  // nothing but the fact that the match is in play. This happens after the board has heard of the
  // copy once, and it must then get through another round with the host.
  for (const entity of Object.values(client.side.entities.matches)) if (entity.inPlay) entity.inPlay = true;
  saveSide();
  await venue.hearOfIt(venue.host, board);
  expect(heldMatch()).toMatchObject({ status: 'in_progress' });
});

// The function in each row ends the play. The first confirms the result, which the service accepts
// and then loses; the second does nothing, so the darts are thrown but no result exists yet.
it.each([
  ['a result that only it knows', 'Unsent work', () => confirmResult()],
  ['the darts of a match in play', 'Resolve this board’s assigned match', () => {}],
])('a board does not leave just then with %s', async (_what, refusal, end) => {
  const venue = await aCopiedVenue();
  await shareNight(venue, [x01('ab')]);
  const board = await venue.addBoard();
  venue.copy();
  await claimAndOpen(onOffer()[0]!);
  throwDarts(inScorer()!);
  end();
  await settle();
  const played = await venue.accepted();
  venue.putBack();
  // The board is only started, not given a turn to hear of the copy, so leaving is asked for
  // before the test has let it bring anything back.
  board.start();
  await expect(syncService.leaveBoard()).rejects.toThrow(refusal);
  await settle();
  // Refusing to leave is half of it. After settling, the service must hold the same accepted
  // results as before it was put back.
  expect(await venue.accepted()).toEqual(played);
});

it('a result comes back from another tablet of the host than the one that has published its match', async () => {
  const venue = await aCopiedVenue();
  await shareNight(venue, [x01('ab')]);
  const second = new VenueDevice().start();
  // Signing in with the host's own account makes this device another tablet of the same host.
  await signIn(venue.account.email, PASSWORD);
  await second.catchUp();
  venue.copy();
  await playNext(venue.host);
  // The second tablet neither played nor published the match and learns its result only through
  // this catch-up. Since it alone is woken afterwards, what it has heard must be enough to restore
  // the result.
  await second.catchUp();
  const played = await venue.accepted();
  venue.putBack();
  await venue.hearOfIt(second);
  expect(await venue.accepted()).toEqual(played);
});

/** The night's only match is finished by hand, without any of the devices. */
async function enterThere({ account }: CopiedVenue, place: number): Promise<void> {
  // The match is read just before it is finalized, because its revision is sent along as the
  // expected one. Taking the first entry suffices only for a night with a single match.
  const [match]: VenueMatch[] = (await account.ok('GET venue-state')).matches;
  const players = match!.participantIds!;
  // The argument is the winner's index among the participants. With place 1, the first player gets
  // place 2 and the second player place 1, and the same index gives the winner's id below.
  const rows = players.map((id, at) => ({ id, place: at === place ? 1 : 2, score: '1' }));
  const resultPayload = vq27ManualPayload(match!, rows, players[place]!);
  await account.ok(`POST matches/${match!.id}/finalize`, {
    operationId: uuid(),
    expectedRevision: match!.revision,
    winnerOrganizationPlayerId: players[place],
    completedAt: resultPayload.result.completedAt,
    resultPayload,
    reason: 'Gone',
  });
}

// Each row lists the devices that hold the lost result, in the order in which they wake. The host
// is woken once more at the end in every case, and its view of the winner is checked.
it.each([
  ['the host, which has typed it in', ['host']],
  ['the host, and then its board', ['host', 'board']],
  ['its board, and then the host', ['board', 'host']],
  ['its board', ['board']],
] as const)(
  'a match that was played again since has its new result everywhere, and the lost one of %s is kept',
  async (_whose, order) => {
    const venue = await aCopiedVenue();
    const { account, host, world } = venue;
    await shareNight(venue, [x01('ab')]);
    const devices = { host, board: await venue.addBoard() };
    venue.copy();
    // Only when the host stands alone is the first result typed in; otherwise the board plays it.
    // The host then catches up only if it is listed, so in the last row it has never heard of the
    // result that gets lost.
    if (order.length === 1 && order[0] === 'host') await enterThere(venue, 0);
    else await playNext(devices.board);
    const [{ winnerOrganizationPlayerId: first }] = (await account.ok('GET results')).results;
    // The cast is for the compiler: order is a union of tuples, and one of them has no host, which
    // leaves includes no argument type common to all.
    if (order.includes('host' as never)) await host.catchUp();
    venue.putBack();
    const [{ participantIds }] = (await account.ok('GET venue-state')).matches;
    // Picks the other player than the first winner. If that was index 0, the condition is falsy
    // and gives 1; if it was index 1, it gives 0. The two results therefore always disagree.
    const second = participantIds.indexOf(first) ? 0 : 1;
    await enterThere(venue, second);
    // The new results come later than all else.
    let lost = 0;
    world.network = (deliver, name) => (name === 'GET results' && lost++ < 2 ? noNetwork() : deliver());
    for (const name of order) await venue.hearOfIt(devices[name]);
    await venue.hearOfIt(host);
    expect(theNight().matches[0]!.winnerId).toBe('ab'[second]);
    // Exactly one conflict is expected, also in the rows where both devices hold the lost result
    // and each could report it.
    const { conflicts } = await account.ok('GET result-conflicts');
    expect(conflicts).toHaveLength(1);
  },
);

it('a result that was returned for correction goes to the host once more', async () => {
  const venue = await aCopiedVenue();
  const { host, account, hearOfIt } = venue;
  await shareNight(venue, [x01('ab')]);
  const { leagueNights } = await account.ok('GET league-nights');
  await account.ok(`POST league-nights/${leagueNights[0].id}/result-policy`, { policy: 'host_review' });
  const board = await venue.addBoard();
  venue.copy();
  // Id and revision are read anew for each decision. If there is no submission, taking the first
  // entry throws, so the second call also proves that the board has handed its result in again.
  const review = async (decision: 'accepted' | 'rejected') => {
    const [{ id, revision }] = (await account.ok('GET result-submissions')).submissions;
    const body = { operationId: uuid(), expectedRevision: revision, decision, reason: 'Seen' };
    await account.ok(`POST result-submissions/${id}/review`, body);
  };
  await playNext(board);
  // The refusal comes after the copy, so the restored service knows neither the submission nor the
  // decision. The board does know that its result was returned, and must still send it once more.
  await review('rejected');
  await board.catchUp();

  venue.putBack();
  await hearOfIt(board);
  await review('accepted');
  await hearOfIt(host);
  expect([allNightDone(theNight()), unsentKeys()]).toEqual([true, []]);
});

it.each([
  ['301:1', { type: '101', roundLimit: 0 }],
  ['golf', { golfFormat: 'front9' }],
])('a match of %s that its device had given back begins there anew', async (game, options) => {
  const venue = await aCopiedVenue();
  await shareNight(venue, [aStage(game, 'ab', options)]);
  const board = await venue.addBoard();
  await claimAndOpen(onOffer()[0]!);
  venue.copy();
  // The board gives the match back after the copy, so the restored service still shows it as
  // claimed there, while the board has nothing in its scorer.
  await m22DiscardLeagueMatch(activeNight(), inScorer() as MatchRecord);
  venue.putBack();
  await venue.hearOfIt(board);
  expect(inScorer()).toBeUndefined();
  m22OpenRemoteMatch(heldMatch());
  // Opening is not awaited above, so the scorer is polled until the match is there. The test then
  // plays it through to show that the new start can also be finished.
  await vi.waitFor(() => expect(inScorer()).toBeDefined());
  throwDarts(inScorer()!);
  confirmResult();
  await settle();
  expect(await venue.accepted()).toHaveLength(1);
});

it('a tournament’s match that was given back begins anew, though the service knows how it stood', async () => {
  const venue = await aCopiedVenue();
  venue.host.start();
  await hostTournament('abcd');
  await venue.host.catchUp();
  const board = await venue.addBoard();
  await claimAndOpen(onOffer()[0]!);
  throwDarts(inScorer()!, 1);
  await settle();
  // Makes sure that the service holds some progress before the copy is taken. Otherwise the test
  // would show only that a match without progress can begin anew.
  expect(heldMatch()!.progressPayload).toBeTruthy();
  venue.copy();
  await m22DiscardLeagueMatch(activeNight(), inScorer() as MatchRecord);
  venue.putBack();
  await venue.hearOfIt(board);
  m22OpenRemoteMatch(heldMatch());
  await vi.waitFor(() => expect(inScorer()).toBeDefined());
});

it.each([
  ['deleted', 'has heard of it'],
  ['deleted', 'has slept'],
  ['reset', 'has heard of it'],
  ['reset', 'has slept'],
])('a night that was %s while it was played stays so, though its board %s and wakes first', async (what, how) => {
  const venue = await aCopiedVenue();
  await shareNight(venue, [x01('ab')]);
  const board = await venue.addBoard();
  venue.copy();
  await claimAndOpen(onOffer()[0]!);
  await venue.host.catchUp();
  await (what === 'reset' ? resetNight() : syncService.deleteLeagueNight(sharedNightId()));
  // Either the board learns of the deletion or reset here, or the host has this turn instead and
  // the board still believes in its match when the service is put back.
  await (how === 'has slept' ? venue.host : board).catchUp();
  venue.putBack();
  // The board comes first, ahead of the host that called the night off. Its last turn follows the
  // host's and is where the match must be gone.
  await venue.hearOfIt(board, venue.host, board);
  expect(heldMatch()).toBeUndefined();
});

it('a match that was cancelled while it was played is cancelled again', async () => {
  const venue = await aCopiedVenue();
  const { account, host, hearOfIt } = venue;
  await shareNight(venue, [x01('ab')]);
  await venue.addBoard();
  await claimAndOpen(onOffer()[0]!);
  venue.copy();
  const { id, revision } = heldMatch()!;
  await account.ok(`POST matches/${id}/cancel`, { expectedRevision: revision });
  // The cancellation went straight to the service, so the host has to hear of it before the copy
  // is restored. Afterwards it is the only device woken that can pass it on.
  await host.catchUp();
  venue.putBack();
  await hearOfIt(host);
  expect((await account.ok('GET venue-state')).matches).toMatchObject([{ id, status: 'cancelled' }]);
});

it('Golf that was cancelled at a board is so again, with a copy from before it was on offer', async () => {
  const venue = await aCopiedVenue();
  const { account, host } = venue;
  venue.copy();
  await shareNight(venue, [aStage('golf', 'ab', { golfFormat: 'front9' })]);
  await venue.addBoard();
  await claimAndOpen(onOffer()[0]!);
  const { id, revision } = heldMatch()!;
  await account.ok(`POST matches/${id}/cancel`, { expectedRevision: revision });
  await host.catchUp();
  expect(allNightDone(theNight())).toBe(true);
  venue.putBack();
  await venue.hearOfIt(host);
  // One more catch-up follows, because the game must not come back on offer at a later turn
  // either.
  await host.catchUp();
  expect([allNightDone(theNight()), onOffer()]).toEqual([true, []]);
});

it.each([
  ['after its draw', true],
  ['before it was hosted', false],
])('a tournament that has ended comes back from its host alone, with a copy from %s', async (_when, isDrawn) => {
  const venue = await aCopiedVenue();
  const { account, host, accepted, hearOfIt } = venue;
  host.start();
  if (!isDrawn) venue.copy();
  await hostTournament('abcd');
  if (isDrawn) venue.copy();
  await host.catchUp();
  const board = await venue.addBoard();
  // Four players in a knockout need three matches, two semi-finals and a final, which is also the
  // number of completed matches expected at the end.
  await playTournament(venue, board, 3);
  const [tournament] = state.tournaments!;
  expect(tournament!.status).toBe('completed');
  const [played, { events }] = [await accepted(), await account.ok('GET tournaments')];

  venue.putBack();
  expect(await accepted()).toEqual([]);
  // Only the host is woken, so results played on the board have to come back from what the host
  // holds. The tournament is published once more before the service's list of events is compared.
  await hearOfIt(host);
  await vq65Publish(state.tournaments![0]);
  expect(await accepted()).toEqual(played);
  expect((await account.ok('GET tournaments')).events).toMatchObject([{ ...events[0], status: 'completed' }]);
  const { matches } = await account.ok('GET venue-state');
  expect(matches.map((match: VenueMatch) => match.status)).toEqual(Array(3).fill('completed'));
  expect(state.tournaments![0]).toMatchObject({ status: 'completed', completedAt: tournament!.completedAt });
});

it('a live tournament keeps its draw and its codes, also when its host starts anew just then', async () => {
  const ticks: (() => void)[] = [];
  // Timers are collected instead of run, so the test decides when the publisher ticks. The stub
  // must be in place before startPublisher, or its timer would escape.
  vi.stubGlobal('setInterval', (tick: () => void) => ticks.push(tick));
  startPublisher();
  const venue = await aCopiedVenue();
  const { account, host, world } = venue;
  host.start();
  venue.copy();
  await hostTournament('abcd');
  await host.catchUp();
  const theEvent = async () => {
    const [{ eventId }] = (await account.ok('GET tournaments')).events;
    const { event } = await account.ok(`GET tournaments/${eventId}`);
    return [eventId, event.draw.revealed];
  };
  const before = await theEvent();
  venue.putBack();
  host.start();
  // Starting the host does not by itself show that this set is empty, so it is cleared here to
  // match a page that has told nothing yet.
  toldSinceStart.clear();
  await meetTournaments([]);
  // Requests ending in sync/meeting fail without reaching the service while the queue drains and
  // the publisher ticks. The publisher gets its chance before the host can settle matters, and
  // must not replace the event or its draw.
  world.network = (deliver, name) => (name.endsWith('sync/meeting') ? noNetwork() : deliver());
  await drainQueue();
  for (const tick of ticks) tick();
  await pass();
  world.network = deliver => deliver();
  await venue.hearOfIt(host);
  expect(await theEvent()).toEqual(before);
});

it.each([
  ['on the way back to it', resumeAsScorer],
  ['while it looks on', readEvent],
])('the scorer of a tournament that the older copy does not know joins again %s', async (_when, act) => {
  const venue = await aCopiedVenue();
  venue.host.start();
  await hostTournament('abcd');
  const { id } = state.tournaments![0]!;
  await venue.addScorer(id);
  venue.copy();
  // The first scorer was added before the copy and this one after it, so the restored service
  // cannot know this phone's session.
  const phone = await venue.addScorer(id);
  venue.putBack();
  await venue.hearOfIt(phone);
  expect(hasRunOut()).toBe(true);
  // The call is not awaited; the poll below waits for the session to be valid again.
  void act();
  await vi.waitFor(() => expect(hasRunOut()).toBe(false));
});

it('a cancelled tournament stays so with a copy in which it is open, though another tablet has not heard of it', async () => {
  const venue = await aCopiedVenue();
  const { account, host } = venue;
  host.start();
  await hostTournament('abcd');
  await host.catchUp();
  const [{ eventId }] = (await account.ok('GET tournaments')).events;
  const second = await aSecondHost(venue);
  await leadOn(eventId);
  await second.catchUp();
  venue.copy();
  const { event } = await account.ok(`GET tournaments/${eventId}`);
  await account.ok(`POST tournaments/${eventId}/cancel`, { expectedRevision: event.revision });
  await host.catchUp();
  venue.putBack();
  // The tablet that still believes the tournament open wakes first, ahead of the host that knows
  // of the cancellation. After the host's turn the service must have it cancelled again, and the
  // last turn shows that the second tablet accepts this.
  for (const device of [second, host, second]) {
    await venue.wake(device);
    if (device === host) expect((await account.ok('GET tournaments')).events).toMatchObject([{ status: 'cancelled' }]);
  }
  expect(state.tournaments).toMatchObject([{ status: 'cancelled' }]);
});

it('a tournament keeps results and scorers, with a copy that another tablet of the host has told of last', async () => {
  const venue = await aCopiedVenue();
  const { account, host } = venue;
  host.start();
  await hostTournament('abcd');
  await host.catchUp();
  const [{ eventId, localId }] = (await account.ok('GET tournaments')).events;
  const second = await aSecondHost(venue);
  await leadOn(eventId);
  await second.catchUp();
  venue.copy();
  const phone = await venue.addScorer(localId);
  await host.catchUp();
  // A function and not a stored match, because state is read again for whichever device is awake
  // in the loop below.
  const first = () => matchesOf(state.tournaments![0]!)[0]!;
  change(() => decide(state.tournaments![0]!, first(), 'b'));
  await host.catchUp();
  venue.putBack();
  // The second tablet was last caught up before the decision, so it can show b as winner only
  // after the host has brought it back.
  for (const device of [host, second]) {
    await venue.wake(device);
    expect(nameOf(first().winnerId)).toBe('b');
  }
  await venue.hearOfIt(phone);
  resumeAsScorer();
  await vi.waitFor(() => expect(hasRunOut()).toBe(false));
});

it('a name that nobody brings back is gone from the boards and phones, too', async () => {
  const venue = await aCopiedVenue('ab');
  await shareNight(venue, [x01('ab')]);
  const devices = [await venue.addBoard(), await venue.addPhone()];
  venue.copy();
  await venue.host.catchUp();
  rename('a', 'Ann');
  await settle();
  // In the first round both devices take over the new name. The service is then put back and the
  // host that renamed the player stays asleep, so in the second round both must return to the
  // older name.
  for (const name of ['Ann', 'a']) {
    for (const device of devices) {
      await venue.hearOfIt(device);
      expect(names()).toContain(name);
    }
    venue.putBack();
  }
});

it('a service that only starts anew has lost nothing', async () => {
  const venue = await aCopiedVenue();
  await shareNight(venue, [x01('ab')]);
  await playNext(await venue.addBoard());
  await venue.host.catchUp();
  venue.copy();
  await drainQueue();
  // Taking a copy without putting it back must leave no trace: neither the count nor the mark in
  // the side document may change.
  expect([client.putBacks, client.side.putBack]).toEqual([0, undefined]);
});

it('a phone hears that its result counts, which the host has brought back first', async () => {
  const venue = await aCopiedVenue();
  await shareNight(venue, [x01('ab')]);
  const phone = await venue.addPhone();
  venue.copy();
  await playNext(phone);
  await venue.host.catchUp();
  venue.putBack();
  // The host restores the phone's result before the phone wakes. The phone must take it as
  // accepted and not keep a row waiting to send it again.
  await venue.hearOfIt(venue.host, phone);
  const results = Object.values(client.side.entities.results).map(result => result.approvalState);
  expect([results, unsentKeys()]).toEqual([['accepted'], []]);
});

it.each(['the phone', 'the night'])(
  'with a copy from before %s, a phone joins again by the same code, and its result counts',
  async lost => {
    const venue = await aCopiedVenue();
    if (lost === 'the night') venue.copy();
    await shareNight(venue, [x01('abc')]);
    const { leagueNights } = await venue.account.ok('GET league-nights');
    await venue.account.ok(`POST league-nights/${leagueNights[0].id}/join-qr`, {});
    // Here the service already knows the night and its join code but not the phone. In the other
    // case the copy is older than the night itself.
    if (lost === 'the phone') venue.copy();
    const phone = await venue.addPhone();
    await playUnsent(venue);
    venue.putBack();
    venue.world.network = deliver => deliver();
    // It has tried for a while, and rests.
    await venue.hearOfIt(phone, phone);
    // The session is gone, yet the result played without a connection is still queued. Losing the
    // session must not empty the queue.
    expect([hasRunOut(), unsentKeys().length]).toEqual([true, 1]);
    // If the night is missing from the copy, the host has to bring it back before the phone can
    // join by its code. The phone is started again afterwards, since the host was awake in
    // between.
    if (lost === 'the night') await venue.wake(venue.host);
    phone.start();
    await syncService.joinMatchPhone(phone.workspace!.code);
    for (let passes = 0; passes < 2; passes += 1) await drainQueue();
    expect([hasRunOut(), unsentKeys(), (await venue.accepted()).length]).toEqual([false, [], 1]);
  },
);
