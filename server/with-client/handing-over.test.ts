/** A match goes from device to device, and a night's plan changes under way. */
import { describe, expect, it, vi } from 'vitest';
import { setStageTeams } from '../../src/competition/night/planning/team-stage';
import '../../src/competition/tournament-play';
import { state } from '../../src/data/document';
import type { MatchRecord } from '../../src/data/records';
import { change } from '../../src/data/save';
import { newStagedEvent } from '../../src/domain/tournaments/creation';
import { DEFAULT_LEAGUE_ID } from '../../src/intake/defaults/initial';
import { signIn } from '../../src/sync/backend/sign-in';
import { drainQueue } from '../../src/sync/queue/drain';
import { registrationService as registration, syncService as sync } from '../../src/sync/service';
import { expectBackupKeeps } from '../../src/testing/backup';
import { inGroups, x01 } from '../../src/testing/nights';
import { draftStages } from '../../src/testing/tournaments';
import { countLateScore } from '../../src/venue/panels/night-tools';
import { claimAndOpen } from '../../src/venue/play/opening';
import { vq37OpenPickup } from '../../src/venue/play/pickup';
import { wait } from '../testing/client';
import { noNetwork, PASSWORD, pass, settle } from './device';
import {
  aVenue,
  confirmResult,
  inScorer,
  onOffer,
  playNext,
  shareNight,
  standings,
  theNight,
  throwDarts,
  VenueDevice,
} from './venue';

vi.mock('../../src/page/dialog');
vi.mock('../../src/page/toast');

/**
 * Looks the match up anew at each call, because every action on it needs the current revision; a
 * record kept from before an action would carry an old one.
 */
const shared = (id: string) => sync.venueState().matches.find(match => match.id === id)!;
const idOf = (device: VenueDevice): string => device.storedSide.device.id;

/**
 * Leaves the host as the running device, with two boards joined and `id` naming the first match on
 * offer. Tests that act as a board must start it or let it catch up first.
 */
async function aNightWithBoards() {
  const venue = await aVenue();
  await shareNight(venue, [x01('abcd')]);
  const [first, second] = [await venue.addBoard(), await venue.addBoard()];
  await first.catchUp();
  // Read while the first board is running, since `onOffer` answers for the device at hand.
  const { id } = onOffer()[0]!;
  venue.host.start();
  await drainQueue();
  return { ...venue, first, second, id };
}

describe('the host', () => {
  // Three devices try the same match: the host that sent it, a board that was not meant, and the
  // board it was sent to. Only the last gets in.
  it('sends a match to a board, which alone may begin it', async () => {
    const { first, second, id } = await aNightWithBoards();
    await sync.dispatchMatch(id, idOf(first), shared(id).revision);
    expect(sync.canInitializeClaim(id, shared(id).revision)).toBe(false);
    // The second board has to catch up first, so that it is refused for the dispatch and not for
    // an outdated revision.
    await second.catchUp();
    await expect(claimAndOpen(shared(id))).rejects.toMatchObject({ code: 'match_sent_to_another_device' });
    await first.catchUp();
    expect(await claimAndOpen(shared(id))).toBe(true);
  });

  it('may begin a match that it has sent to itself, and give it back', async () => {
    const { host, id } = await aNightWithBoards();
    // Sending the match changes its revision, so the answer's revision is used for the next two
    // calls.
    const { revision } = await sync.dispatchMatch(id, idOf(host), shared(id).revision);
    expect(sync.canInitializeClaim(id, revision)).toBe(true);
    await sync.releaseMatch(id, revision);
    expect(shared(id)).toMatchObject({ status: 'ready', scoringOwnerDeviceId: null });
  });

  // The first board confirms its result but makes no pass before the host moves the match. Its
  // result therefore reaches the service only after ownership has gone to the second board.
  it('moves a match to another board, and the first board’s late score does not count', async () => {
    const { account, host, first, second, id } = await aNightWithBoards();
    first.start();
    await claimAndOpen(shared(id));
    throwDarts(inScorer()!);
    confirmResult();
    await second.catchUp();
    host.start();
    await drainQueue();
    await sync.takeoverMatch(id, idOf(second), shared(id).revision);
    // This catch-up sends the old result. It is marked superseded and the service's results stay
    // empty, so the second board can still play the match.
    await first.catchUp();
    expect(sync.resultStatus(shared(id).matchConfig!.localMatchId!)).toMatchObject({ deliveryState: 'superseded' });
    expect((await account.ok('GET results')).results).toEqual([]);
    await second.catchUp();
    await claimAndOpen(shared(id));
    throwDarts(inScorer()!);
    confirmResult();
    await settle();
    await host.catchUp();
    // Exactly one completed match shows that the first score was not added beside the second.
    expect(theNight().matches.filter(match => match.status === 'completed')).toHaveLength(1);
    await first.catchUp();
    // Once the second board's result stands, the first board's entry moves on from superseded to
    // reconciled and no longer waits for anything.
    expect(sync.resultStatus(shared(id).matchConfig!.localMatchId!)).toMatchObject({ approvalState: 'reconciled' });
  });

  // Unlike the takeover above, no other board gets the match after it is freed, so the late score
  // has no rival and the host may accept it.
  it('uses the late score of a match that it has freed', async () => {
    const { account, host, first, id } = await aNightWithBoards();
    first.start();
    await claimAndOpen(shared(id));
    throwDarts(inScorer()!);
    // Counted before the host interferes, to be compared with the visits that the host's copy
    // holds after accepting.
    const thrown = ((inScorer() as MatchRecord).engine!.visits as unknown[]).length;
    host.start();
    await drainQueue();
    await sync.recoverMatch(id, shared(id).revision, true);
    first.start();
    confirmResult();
    await settle();
    host.start();
    const [late] = (await account.ok('GET result-conflicts')).conflicts;
    // Accepting the same conflict twice must be harmless, as a double tap would do just that.
    await countLateScore(late.id);
    await countLateScore(late.id);
    const [played] = theNight().matches.filter(match => match.status === 'completed');
    // Equal counts mean the whole leg came over, and that the second acceptance did not append the
    // visits again.
    expect(played!.engine!.visits).toHaveLength(thrown);
    expect((await account.ok('GET result-conflicts')).conflicts).toEqual([]);
    await first.catchUp();
    expect(sync.resultStatus(played!.id)).toMatchObject({ approvalState: 'accepted' });
  });

  // A cancelled match cannot be claimed even with its current revision.
  it('cancels a match for good, and it needs no attention once the service lists its night no more', async () => {
    const { host, first, id } = await aNightWithBoards();
    await sync.cancelMatch(id, shared(id).revision);
    await first.catchUp();
    await expect(sync.claimMatch(id, shared(id).revision)).rejects.toMatchObject({ code: 'match_not_ready' });
    host.start();
    await sync.changeNightLifecycle(theNight().id, 'conclude');
    // Fifteen days pass so that the concluded night drops out of what the service lists; the match
    // must keep its cancelled status and not count as a discrepancy.
    wait(15 * 24 * 3_600_000);
    await host.catchUp();
    expect([shared(id).status, sync.recoveryState().discrepancies]).toEqual(['cancelled', 0]);
  });

  it('puts a tournament’s matches on the boards that have a tablet', async () => {
    const venue = await aVenue('abcdefgh');
    await venue.addBoard();
    venue.host.start();
    // Without an open tournament page there is no current stage, which is why `state.ui` is
    // pointed at the cup further down.
    await expect(sync.autoAssignCurrentStage()).rejects.toThrow('Open the event you want to assign.');
    const playerIds = [...'abcdefgh'];
    const stages = draftStages(['knockout']);
    const made = newStagedEvent({ name: 'Cup', playerIds, seedOrder: playerIds, seeding: 'list', stages });
    change(() => {
      state.tournaments!.push({ ...made, leagueId: DEFAULT_LEAGUE_ID });
      Object.assign(state.ui, { page: 'tournament-detail', tournamentId: made.id });
    });
    // Eight players in a knockout give four first matches. One board takes one of them and three
    // wait.
    expect((await sync.autoAssignCurrentStage()).assignmentSummary).toEqual({ assigned: 1, waiting: 3 });
    // The board is still occupied, so a second call assigns nothing and leaves the match it has in
    // place.
    expect((await sync.autoAssignCurrentStage()).assignmentSummary).toEqual({ assigned: 0, waiting: 3 });
  });

  it('stores no document for a heartbeat, nor for its first pass after a start', async () => {
    const { host } = await aNightWithBoards();
    // The pause makes the heartbeat due again, so the pass has one to send and still must not
    // write.
    wait(91_000);
    host.start();
    expect(await host.writes(drainQueue)).toEqual([]);
  });
});

// Three players give three matches, each with its own code, so the phone can be refused once for
// an unsent result and once for a match in progress.
it('a phone picks up one match after another, each once its last result has left', async () => {
  const venue = await aVenue();
  await shareNight(venue, [x01('abc')]);
  const codes = onOffer().map(match => ({ match, code: registration.code() }));
  for (const { match, code } of codes) await sync.createMatchQr(match.id, match.revision, code);
  await venue.joinAs('match', codes[0]!.code);
  await vq37OpenPickup();
  throwDarts(inScorer()!);
  confirmResult();
  // The confirmed result is still in the queue here; `settle` sends it, after which the same code
  // is accepted.
  await expect(sync.pickupMatch(codes[1]!.code)).rejects.toThrow('Send the saved result before');
  await settle();
  await sync.pickupMatch(codes[1]!.code);
  await vq37OpenPickup();
  expect(inScorer()!.venueCanonicalId).toBe(codes[1]!.match.id);
  // The second match is open and unplayed, so the phone has no room for a third.
  await expect(sync.pickupMatch(codes[2]!.code)).rejects.toMatchObject({ code: 'destination_busy' });
});

describe('a stage that is given teams', () => {
  const teams = [[...'ab'], [...'cd']];

  it('is published with them when its turn comes; one that is on offer stays', async () => {
    const venue = await aVenue();
    await shareNight(venue, [x01('ab'), x01('abcd')]);
    // Stage 1 went out when the night was shared, so its line-up is fixed; stage 2 is still only a
    // plan.
    await expect(setStageTeams(theNight().id, 1, [['a'], ['b']])).rejects.toThrow('already published');
    await setStageTeams(theNight().id, 2, teams);
    // Two players make a single match, so playing one completes stage 1 and brings stage 2 on
    // offer.
    await playNext(venue.host);
    await venue.host.catchUp();
    expect(onOffer()).toMatchObject([{ stageNumber: 2, matchConfig: { template: { playMode: 'teams' } } }]);
  });

  it('comes by the next pull when the answer was lost, and an earlier stage keeps its final', async () => {
    const venue = await aVenue();
    await shareNight(venue, [x01('abcd', inGroups('ab', 'cd')), x01('ab'), x01('abcd')]);
    // Two groups of two need one match each, and their winners meet in the final: three matches
    // finish stage 1.
    for (let played = 0; played < 3; played += 1) await playNext(venue.host);
    await venue.host.catchUp();
    const final = () => theNight().matches.filter(match => match.vq46Final);
    const { id, winnerId } = final()[0]!;
    // The service carries out the change and only its answer is lost, so the call fails although
    // the teams are stored.
    venue.world.network = (deliver, name) => (name.endsWith('/stage') ? deliver().then(noNetwork) : deliver());
    await expect(setStageTeams(theNight().id, 3, teams)).rejects.toThrow();
    await pass();
    // The pass brings stage 3 with teams without a second attempt by the host.
    expect(theNight().matches.filter(match => match.stage === 3)).toMatchObject([{ playMode: 'teams' }]);
    // The same id and winner show that the pull did not rebuild the finished final of stage 1.
    expect(final()).toMatchObject([{ id, winnerId, status: 'completed' }]);
  });
});

it('a second device of the host sees who won the final of two groups', async () => {
  const venue = await aVenue('efgh');
  await shareNight(venue, [x01('efgh', inGroups('ef', 'gh'))]);
  const second = new VenueDevice().start();
  await signIn(venue.account.email, PASSWORD);
  for (let played = 0; played < 3; played += 1) {
    await playNext(venue.host);
    // Catching up after each match lets the second device see the final appear and finish, rather
    // than receive the whole stage at once.
    await second.catchUp();
  }
  // Taken before the host catches up, because `standings` reads the running device; afterwards it
  // would compare the host with itself.
  const seen = standings();
  expect(theNight().matches.map(match => match.status)).toEqual(Array(3).fill('completed'));
  expectBackupKeeps(state);
  await venue.host.catchUp();
  expect(seen).toEqual(standings());
});
