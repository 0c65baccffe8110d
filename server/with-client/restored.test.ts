/** The service was put back to an older copy. What was done since is done again, and the latest word holds. */
import { expect, it, vi } from 'vitest';
import { closeNight } from '../../src/competition/night/closing/close';
import { putStageEverywhere } from '../../src/competition/night/planning/team-stage';
import { nowISO, uuid } from '../../src/core/clock';
import { state } from '../../src/data/document';
import type { PlayerId } from '../../src/data/records';
import { change } from '../../src/data/save';
import { openNight } from '../../src/domain/open-play';
import { createGuestPlayer } from '../../src/domain/players/record';
import { rcParseAndValidateImportText } from '../../src/intake/import/import';
import { rcInstallValidatedCandidate } from '../../src/intake/import/install';
import { rcArchivePlayer } from '../../src/roster/removal';
import { endSession, signIn } from '../../src/sync/backend/sign-in';
import { client } from '../../src/sync/memory';
import { drainQueue } from '../../src/sync/queue/drain';
import { registrationService, syncService as sync } from '../../src/sync/service';
import { saveSide } from '../../src/sync/side';
import { aLeagueNight, x01 } from '../../src/testing/nights';
import { claimAndOpen } from '../../src/venue/play/opening';
import { DAY, MINUTE } from '../store/times';
import { type Answer, wait } from '../testing/client';
import { aCopiedVenue, aSecondHost, type CopiedVenue, leagueOf, shownHere } from './copies';
import { finish, holdAnswers, noNetwork, PASSWORD, pass, refusal, rename, settle, unsentKeys } from './device';
import {
  confirmResult,
  enterByHand,
  inScorer,
  onOffer,
  playNext,
  sharedNightId,
  shareNight,
  theNight,
  throwDarts,
  VenueDevice,
} from './venue';

vi.mock('../../src/page/dialog');
vi.mock('../../src/page/toast');

const restore = (backup: string) => rcInstallValidatedCandidate(rcParseAndValidateImportText(backup));
/**
 * Looks in the state of the tablet in use, where the same player can have another id than on the
 * first host. It goes by the present name, so after a rename the old name finds nobody and the
 * property access throws.
 */
const localId = (name: string): PlayerId => state.players.find(player => player.displayName === name)!.id;
/**
 * Each letter of players is a display name, turned into the id this tablet has for it. The night
 * comes back through change, so a caller can go on with its matches.
 */
const aNight = (name: string, players = 'ab') =>
  change(() => aLeagueNight([x01([...players].map(localId) as never)], { name }));

/**
 * The revision is the one this tablet last heard, so tests catch up before they call this; the
 * deletion goes out for that revision.
 */
async function deleteNight(): Promise<void> {
  const { canonicalId, revision } = sync.nightSyncEntry(theNight().id)!;
  await sync.deleteLeagueNight(canonicalId!, revision!);
}

/**
 * The preview comes first because the reset has to carry its fingerprint and the night's name as
 * confirmation. Each call takes a new operationId, so two resets are two operations.
 */
async function resetNight(): Promise<void> {
  const id = sharedNightId();
  const { fingerprint, name: confirmName } = await sync.previewNightReset(id);
  await sync.resetSharedNight(id, { operationId: uuid(), fingerprint, confirmName, confirmReset: true });
}

const callOff = () => sync.closeSharedNight(sharedNightId(), sync.nightSyncEntry(theNight().id)!.revision!);

/**
 * Catches up on the host it is given. A caller that acts from another tablet passes a venue with
 * that tablet as host, or the catch-up would switch to the wrong one.
 */
async function cancelNext({ host }: CopiedVenue): Promise<void> {
  const [match] = onOffer();
  await sync.cancelMatch(match!.id, match!.revision);
  await host.catchUp();
}

/**
 * Works through the account and not through the tablet, with a revision read just before, so it
 * needs no fresh tablet. The tablet learns of the change in the catch-up at the end.
 */
async function turnNight({ account, host }: CopiedVenue, action: string): Promise<void> {
  const lifecycle = `league-nights/${sharedNightId()}/lifecycle`;
  const { leagueNight }: Answer = await account.ok(`GET ${lifecycle}`);
  await account.ok(`POST ${lifecycle}`, { action, expectedRevision: leagueNight.revision });
  await host.catchUp();
}

it.each<[string, (venue: CopiedVenue) => unknown]>([
  ['the night was deleted', deleteNight],
  ['a player was archived', () => change(() => void rcArchivePlayer('c'))],
  ['the night was called off', callOff],
  ['the night was paused', venue => turnNight(venue, 'pause')],
  [
    'a match was cancelled, and the night paused',
    async venue => {
      // The cancellation has to come before the pause, while onOffer still has a match to give.
      await cancelNext(venue);
      await turnNight(venue, 'pause');
    },
  ],
  ['the night was concluded', venue => turnNight(venue, 'conclude')],
  [
    'the night was concluded by mistake, and taken up again',
    async venue => {
      for (const action of ['conclude', 'resume']) await turnNight(venue, action);
    },
  ],
  [
    'somebody came late',
    async ({ account }) => {
      // Signing in a second host makes it the tablet in use, so theNight and localId below read
      // its records and the newcomer is added from there.
      await aSecondHost({ account });
      change(() => theNight().participantIds!.push(localId('c')));
      await settle();
    },
  ],
  [
    'the night was reset, and begun anew',
    async ({ host }) => {
      await resetNight();
      await host.catchUp();
      change(() => openNight(theNight()));
      await playNext(host);
    },
  ],
  [
    'a result was corrected',
    async venue => {
      // Takes the one result there is, from the match played before the copy, so the correction
      // concerns something the older copy holds in its uncorrected form.
      const [{ matchId }] = (await venue.account.ok('GET results')).results;
      await enterByHand(venue, matchId, 1, 'amend');
    },
  ],
  ['a stage was added', () => putStageEverywhere(theNight(), { ...x01('cd'), number: 2 })],
  [
    'a result waits for the host',
    async venue => {
      await venue.account.ok(`POST league-nights/${sharedNightId()}/result-policy`, { policy: 'host_review' });
      await playNext(venue.host);
    },
  ],
  [
    'another night was played without a network',
    ({ world }) => {
      // The night is made, finished and closed while nothing can be sent, so it reaches the
      // service whole in the catch-up after this step.
      world.network = noNetwork;
      const night = aNight('Offline');
      finish(night.matches[0]!);
      change(() => closeNight(night));
      world.network = deliver => deliver();
    },
  ],
])('%s, and it is so again', async (_what, work) => {
  // One match is played before the copy and the work is done after it, so the older copy knows the
  // night but not what became of it. The state is noted, the copy put back, and the host alone has
  // to bring about the same state again.
  const venue = await aCopiedVenue();
  const { host } = venue;
  await shareNight(venue, [x01('abc')], { name: 'One' });
  await playNext(host);
  await host.catchUp();
  venue.copy();
  await host.catchUp();
  await work(venue);
  await host.catchUp();
  // Winners are ids of this tablet, which is why this list is compared on the host only.
  const played = () => state.nights.flatMap(night => night.matches).map(match => [match.status, match.winnerId]);
  // Sorted, because the comparison is about which statuses there are and not about the order in
  // which the service lists matches.
  const offered = async () =>
    (await venue.account.ok('GET venue-state')).matches.map((match: Answer) => match.status).sort();
  const now = async () => [await leagueOf(venue), await offered(), shownHere(), played(), unsentKeys()];
  // Both are noted before the copy is put back. The first also covers unsent keys, so work that is
  // redone but still queued would fail the comparison.
  const [before, shown] = [await now(), shownHere()];

  venue.putBack();
  await venue.hearOfIt(host);
  await host.catchUp();
  expect(await now()).toEqual(before);
  // A tablet that signs in now knows nothing of its own, so what it shows can only have come from
  // the service. It is compared by what shownHere gives, not by local ids.
  await aSecondHost(venue);
  expect(shownHere()).toEqual(shown);
});

it('a deleted night keeps nobody from playing', async () => {
  const venue = await aCopiedVenue();
  await shareNight(venue, [x01('ab')]);
  const board = await venue.addBoard();
  await claimAndOpen(onOffer()[0]!);
  await settle();
  venue.copy();
  await venue.host.catchUp();
  await deleteNight();
  await venue.host.catchUp();
  await board.catchUp();
  venue.putBack();
  // The host brings the deletion first, then the board hears that its claimed match is gone, and
  // the host ends up as the tablet in use, from which the next night is shared.
  await venue.hearOfIt(venue.host, board, venue.host);
  await shareNight(venue, [x01('abcd')]);
  await board.catchUp();
  // Four players make 4 × 3 / 2 = 6 pairings. A match left over from the deleted night would be a
  // seventh, and a player still held by it would leave some match other than ready.
  expect(sync.venueState().matches.map(match => match.status)).toEqual(Array(6).fill('ready'));
});

it('a night that goes on since the copy is played at the boards', async () => {
  const venue = await aCopiedVenue();
  await shareNight(venue, [x01('ab')]);
  const board = await venue.addBoard();
  venue.host.start();
  // The pause is in the copy and the resumption is not, so the service comes back with a paused
  // night. The host has to tell it of the resumption before the board can play.
  await turnNight(venue, 'pause');
  venue.copy();
  await turnNight(venue, 'resume');
  venue.putBack();
  await venue.wake(venue.host);
  await playNext(board);
  expect((await leagueOf(venue)).results).toBe(1);
});

it('a tablet that slept takes no name back, and brings one that only it has heard of', async () => {
  const venue = await aCopiedVenue('abc');
  const second = await aSecondHost(venue);
  venue.copy();
  venue.host.start();
  // Three changes on the service that is lost, all of which the second tablet hears of as A3.
  // After the copy is put back, a changes only twice, to A3 and to Newest, so a plain count of
  // changes would favour the sleeping tablet's older name.
  for (const name of ['A1', 'A2', 'A3']) {
    rename('a', name);
    await settle();
  }
  await second.catchUp();
  // The second tablet is in use here, and this name reaches the service but not the host. Once the
  // copy is back, nobody else can bring it.
  rename(localId('b'), 'Late');
  await settle();
  venue.putBack();
  await venue.wake(venue.host);
  // The host has brought its own A3, while b still has the old name, since the tablet that knows
  // Late is asleep. Capitals sort before small letters in these lists.
  expect(shownHere().players).toEqual(['A3: true', 'b: true', 'c: true']);
  rename('a', 'Newest');
  await settle();
  // The second tablet brings Late and takes Newest in the same waking; the host then gets Late
  // from the service.
  for (const device of [second, venue.host]) {
    await venue.wake(device);
    expect(shownHere().players).toEqual(['Late: true', 'Newest: true', 'c: true']);
  }
  expect((await leagueOf(venue)).players).toEqual(['Late: active', 'Newest: active', 'c: active']);
});

// The match is played either on the service that is lost or on the one that came back. In both
// cases the night is closed afterwards, and the second tablet, which last saw it open, must not
// open it again.
it.each(['before', 'after'])('a night that was played %s the service was put back stays ended', async when => {
  const venue = await aCopiedVenue();
  const { host } = venue;
  await shareNight(venue, [x01('ab')], { name: 'One' });
  const second = await aSecondHost(venue);
  venue.copy();
  if (when === 'before') await playNext(host);
  await host.catchUp();
  rename('a', 'A1');
  await settle();
  await second.catchUp();
  venue.putBack();
  await venue.wake(host);
  if (when === 'after') await playNext(host);
  await host.catchUp();
  change(() => closeNight(theNight()));
  await host.catchUp();
  const league = await leagueOf(venue);
  // One result also in the first case, where the match was played before and is brought back: it
  // must not be counted twice.
  expect(league).toMatchObject({ nights: ['One: completed, 2 players'], results: 1 });
  for (const device of [second, host]) {
    await venue.wake(device);
    expect([await leagueOf(venue), shownHere().nights]).toEqual([league, ['One: complete, 1 played']]);
  }
});

// The host alone knows how the night ended or paused, and it sleeps while the second tablet plays
// on. When it wakes, its older word has to give way to the newer play.
it.each<[string, (venue: CopiedVenue) => unknown]>([
  ['deleted', deleteNight],
  ['reset', resetNight],
  ['called off', callOff],
  ['concluded', venue => turnNight(venue, 'conclude')],
  ['paused', venue => turnNight(venue, 'pause')],
])('a night that was %s, and played on by another tablet since, keeps its results', async (_how, work) => {
  const venue = await aCopiedVenue();
  await shareNight(venue, [x01('abc')], { name: 'One' });
  await playNext(venue.host);
  await venue.host.catchUp();
  const second = await aSecondHost(venue);
  venue.copy();
  await venue.host.catchUp();
  await work(venue);
  await venue.host.catchUp();
  venue.putBack();
  // The second tablet wakes first, on a service that has never heard of what the host did, so the
  // night is still there to be opened and played.
  await venue.wake(second);
  change(() => openNight(theNight()));
  await playNext(second);
  await second.catchUp();
  const league = await leagueOf(venue);
  // One result is in the copy and one was played since, which makes 2. Noted before the host
  // wakes, this is what both tablets must leave as it is.
  expect(league).toMatchObject({ nights: ['One: open, 3 players'], results: 2 });
  for (const device of [venue.host, second]) {
    await venue.wake(device);
    await device.catchUp();
    // Looked at separately, because the text from shownHere says active and does not tell whether
    // the night is held as paused on this tablet.
    const paused = Boolean(theNight().vqPaused);
    expect([await leagueOf(venue), shownHere().nights, paused]).toEqual([league, ['One: active, 2 played'], false]);
  }
});

it.each(['before', 'after'])(
  'a night that was concluded is played on into its next stage, which comes %s the tablet that concluded it wakes',
  async when => {
    const venue = await aCopiedVenue();
    const { host } = venue;
    // Each stage has two players and so a single match: ab in the first, cd in the second.
    // Finishing ab is what puts cd on offer.
    await shareNight(venue, [x01('ab'), { ...x01('cd'), number: 2 }], { name: 'One' });
    const second = await aSecondHost(venue);
    venue.copy();
    await playNext(host);
    await host.catchUp();
    await turnNight(venue, 'conclude');
    // Sets the conclusion a minute apart from what the second tablet does next, so that the later
    // play is later by the clock too.
    wait(MINUTE);
    venue.putBack();
    await venue.wake(second);
    // On the older copy the match of a and b is still unplayed, so the second tablet claims the
    // same match that the host has already finished.
    await claimAndOpen(onOffer()[0]!);
    await settle();
    // In this case the host comes between the claim and the result, with its own result of the
    // match and its conclusion, while the second tablet has the match open.
    if (when === 'after') await venue.wake(host);
    second.start();
    throwDarts(inScorer()!);
    confirmResult();
    await second.catchUp();
    await claimAndOpen(onOffer()[0]!);
    await settle();
    // The host wakes while the match of the second stage is under way, and what it brings must not
    // take that match from the second tablet.
    await venue.wake(host);
    second.start();
    throwDarts(inScorer()!);
    confirmResult();
    await settle();
    // The match of a and b was played on both tablets but counts once; with that of c and d this
    // makes 2.
    expect((await leagueOf(venue)).results).toBe(2);
    await host.catchUp();
    expect(shownHere().nights).toEqual(['One: active, 2 played']);
  },
);

it('a night that was concluded stays so, though its tablet was switched off after it had heard of a match', async () => {
  const venue = await aCopiedVenue();
  await shareNight(venue, [x01('abc')], { name: 'One' });
  // The match is played at a board, so the host knows of it only by hearsay and not as its own
  // work. Its conclusion must still count as later than that match.
  await playNext(await venue.addBoard());
  await venue.host.catchUp();
  venue.copy();
  await venue.host.catchUp();
  await turnNight(venue, 'conclude');
  venue.putBack();
  await venue.wake(venue.host);
  expect((await leagueOf(venue)).nights).toEqual(['One: completed, 3 players']);
});

it('a night that was still to be closed brings no cancelled match back', async () => {
  const venue = await aCopiedVenue();
  const { host, account, world } = venue;
  await shareNight(venue, [x01('abc')]);
  await playNext(host);
  await host.catchUp();
  venue.copy();
  await host.catchUp();
  // The list is read once, before the first round, so there are two rounds: three players make
  // three matches and one is played. Within each round cancelNext takes whatever is then first on
  // offer.
  for (const _match of onOffer()) await cancelNext(venue);
  world.network = noNetwork;
  // The closing is made without a network and still waits to be sent when the older copy returns.
  // It goes up to a service that holds the two cancelled matches as open.
  change(() => closeNight(theNight()));
  world.network = deliver => deliver();
  venue.putBack();
  await venue.wake(host);
  const { matches }: Answer = await account.ok('GET venue-state');
  // The played match stays completed and both others are cancelled again; closing must not put
  // them on offer.
  expect(matches.map((match: Answer) => match.status).sort()).toEqual(['cancelled', 'cancelled', 'completed']);
});

// The result exists only on the host once the copy is back. The second tablet, which has not heard
// of it, acts on the match or the night first, and the result has to get through regardless.
it.each<[string, (venue: CopiedVenue) => unknown]>([
  ['cancels the match', cancelNext],
  ['concludes the night', venue => turnNight(venue, 'conclude')],
])('a result counts also where somebody who has not heard of it %s before it is back', async (_what, work) => {
  const venue = await aCopiedVenue();
  const { host } = venue;
  await shareNight(venue, [x01('ab')], { name: 'One' });
  const second = await aSecondHost(venue);
  venue.copy();
  await playNext(host);
  await host.catchUp();
  venue.putBack();
  await venue.wake(second);
  // With the second tablet as host, the catch-up inside the action stays on it, and the tablet
  // with the result sleeps on until the loop below.
  await work({ ...venue, host: second });
  for (const device of [host, second]) {
    await venue.wake(device);
    expect([(await leagueOf(venue)).results, shownHere().nights]).toEqual([1, [expect.stringContaining('1 played')]]);
  }
});

it('a match that was cancelled, and taken up at a board since, is played to its end', async () => {
  const venue = await aCopiedVenue();
  const { host } = venue;
  await shareNight(venue, [x01('ab')]);
  const board = await venue.addBoard();
  venue.copy();
  await host.catchUp();
  await cancelNext(venue);
  // Puts a minute between the cancellation and the claim that follows, so that the claim is
  // plainly the later of the two.
  wait(MINUTE);
  venue.putBack();
  await venue.hearOfIt(board);
  await claimAndOpen(onOffer()[0]!);
  await settle();
  // The host brings its cancellation while the board has the match open. The claim is newer, so
  // the board must be able to finish and have its result counted.
  await venue.wake(host);
  board.start();
  throwDarts(inScorer()!);
  confirmResult();
  await settle();
  expect((await leagueOf(venue)).results).toBe(1);
});

it('of a night that was reset, a tablet that slept brings no old result back', async () => {
  const venue = await aCopiedVenue();
  const { host } = venue;
  await shareNight(venue, [x01('ab')], { name: 'One' });
  venue.copy();
  await playNext(host);
  await host.catchUp();
  // Signs in after the match and before the reset, so it still holds the old result when it
  // sleeps. The host catches up next and becomes the tablet in use again.
  const second = await aSecondHost(venue);
  await host.catchUp();
  await resetNight();
  await host.catchUp();
  const before = [await leagueOf(venue), shownHere()];
  venue.putBack();
  // The host goes first and resets the night again; then comes the tablet with the old result. The
  // host wakes once more to show that nothing reached it by way of the second one.
  for (const device of [host, second, host]) {
    await venue.wake(device);
    expect([await leagueOf(venue), shownHere()]).toEqual(before);
  }
});

it('only a tablet is left that had signed in since the copy', async () => {
  const venue = await aCopiedVenue();
  // The copy is taken before the night exists and before the second tablet signs in, so the
  // service that comes back knows neither. That tablet has to bring everything though it played
  // nothing itself.
  venue.copy();
  await shareNight(venue, [x01('ab')]);
  await playNext(venue.host);
  await venue.host.catchUp();
  const second = await aSecondHost(venue);
  const before = await leagueOf(venue);
  venue.putBack();
  await venue.wake(second);
  expect([await leagueOf(venue), unsentKeys()]).toEqual([before, []]);
});

it('the host’s only tablet stood at a board meanwhile', async () => {
  const venue = await aCopiedVenue();
  const { host } = venue;
  await shareNight(venue, [x01('ab')]);
  venue.copy();
  host.start();
  change(() => void state.players.push(createGuestPlayer({ displayName: 'Tom' })));
  // The ids are read once Tom is in the players; both are needed for a night whose one player the
  // copy knows and whose other it does not.
  const [a, tom] = [localId('a'), localId('Tom')];
  change(() => aLeagueNight([x01([a, tom] as never)], { name: 'Two' }));
  await host.catchUp();
  await playNext(host);
  await host.catchUp();
  const before = await leagueOf(venue);
  await endSession();
  // The same tablet now becomes a board, so it hears of the older copy without a host's session
  // and can bring the league back only after it has left the board and signed in.
  await venue.addBoard(host);
  venue.putBack();
  await venue.hearOfIt(host);
  // Leaving may be refused by the older copy. The test goes on either way, as signing in has to
  // work after both outcomes.
  await sync.leaveBoard().catch(() => {});
  await signIn(venue.account.email, PASSWORD);
  // Several single passes give the work room to spread over more than one. At the end nothing may
  // wait and no error may be left.
  for (let passes = 0; passes < 6; passes += 1) await pass();
  expect([await leagueOf(venue), unsentKeys(), client.side.lastError]).toEqual([before, [], null]);
});

it('twice in a row, and each player has the latest name', async () => {
  const venue = await aCopiedVenue('ab');
  const second = await aSecondHost(venue);
  venue.copy();
  // Both names are given on the second tablet, and the host never hears of them before the copy is
  // put back.
  rename(localId('a'), 'First');
  rename(localId('b'), 'Only second');
  await settle();
  venue.putBack();
  await venue.hearOfIt(venue.host);
  rename('a', 'X');
  await settle();
  // The same copy returns again and takes X with it, so each tablet now knows one name that nobody
  // else has: the host X, the second Only second. For a, the second also brings First, which is
  // older than X and must lose.
  venue.putBack();
  for (const device of [venue.host, second, venue.host]) await venue.wake(device);
  expect([await leagueOf(venue), shownHere()]).toMatchObject([
    { players: ['Only second: active', 'X: active'] },
    { players: ['Only second: true', 'X: true'] },
  ]);
});

// Covers a player the copy knows and one it does not. In both cases the last change was made
// without a network and waits on the host, on top of a change that the copy has lost.
it.each(['a', 'Tom'])('what waited to be sent of %s goes up on what is there, and reaches everybody', async name => {
  const venue = await aCopiedVenue('ab');
  venue.copy();
  venue.host.start();
  if (name === 'Tom') change(() => void state.players.push(createGuestPlayer({ displayName: 'Tom' })));
  else rename('a', 'A1');
  await settle();
  const second = await aSecondHost(venue);
  venue.host.start();
  venue.world.network = noNetwork;
  // Tom's id was made here and is looked up by name. The other player is called A1 by now, so only
  // the id still finds him.
  rename(name === 'Tom' ? localId(name) : 'a', 'Waited');
  venue.putBack();
  venue.world.network = deliver => deliver();
  for (const device of [venue.host, second, venue.host]) {
    await venue.wake(device);
    expect(shownHere().players).toContain('Waited: true');
  }
  // Two players, or three with Tom: he has to come back as one player, not once as himself and
  // again as his waiting change.
  expect((await leagueOf(venue)).players).toHaveLength(name === 'Tom' ? 3 : 2);
});

it('a tablet with damaged revisions has no say over the league, and can be worked with', async () => {
  const venue = await aCopiedVenue('ab');
  const second = await aSecondHost(venue);
  venue.copy();
  rename(localId('b'), 'Bert');
  await settle();
  await venue.host.catchUp();
  // One below the largest whole number that stays exact. Taken at its word, such a revision would
  // beat any real one, so the league must not let it decide.
  for (const entity of Object.values(client.side.entities.players)) entity.revision = Number.MAX_SAFE_INTEGER - 1;
  Object.assign(client.side.remote, { players: null });
  // The damage is saved, so it is on the device and not merely in the memory of the running page.
  saveSide();
  venue.putBack();
  await venue.wake(venue.host);
  rename('a', 'A1');
  await settle();
  for (const device of [second, venue.host]) {
    await venue.wake(device);
    expect(shownHere().players).toEqual(['A1: true', 'Bert: true']);
  }
});

// With 10 days, the clock goes forward, A1 is given at day 10, and the copy starts at day 0. With
// 9000, A1 is given at day 0, the copy starts at day -9000, and the clock comes right later.
// Either way A1 bears a later time than the service has when it starts.
it.each([
  ['days ahead before', 10 * DAY],
  ['years behind after', -9000 * DAY],
])('the service’s clock was %s the older copy was put back, and the latest name holds', async (_when, off) => {
  const venue = await aCopiedVenue('ab');
  const second = await aSecondHost(venue);
  const board = await venue.addBoard();
  venue.copy();
  if (off > 0) wait(off);
  venue.copy('lost');
  await venue.wake(venue.host);
  rename('a', 'A1');
  await settle();
  await venue.hearOfIt(board);
  wait(-Math.abs(off));
  venue.putBack();
  await venue.wake(venue.host);
  // Only the second case needs this: the clock returns to day 0 and the host wakes again under the
  // right time.
  if (off < 0) wait(-off);
  await venue.wake(venue.host);
  expect((await leagueOf(venue)).players).toEqual(['A1: active', 'b: active']);
  // A name given after all this must win over A1 on each tablet, also on the board, which had
  // heard from the service that was lost.
  rename('a', 'A2');
  await settle();
  for (const device of [second, venue.host, board]) {
    await venue.hearOfIt(device);
    expect(shownHere().players).toEqual(['A2: true', 'b: true']);
  }
});

it('a night that was deleted stays so, though its tablet’s clock was ahead, and its page is brought up to date just then', async () => {
  const venue = await aCopiedVenue();
  const { host } = venue;
  host.ahead = DAY;
  // The tablet starts after its clock is set, so what it stamps from here on lies a day ahead.
  host.start();
  const night = aNight('Alone');
  // The start is stamped by the tablet's fast clock and so lies later than the deletion does by
  // the service's. The deletion has to hold all the same and cannot rest on comparing these two
  // times.
  change(() => Object.assign(night.matches[0]!, { startedAt: nowISO() }));
  finish(night.matches[0]!);
  await settle();
  wait(MINUTE);
  venue.copy();
  await host.catchUp();
  await deleteNight();
  await host.catchUp();
  // An earlier version noted neither.
  for (const name of ['met', 'heardAt'] as const) delete client.side[name];
  // Saved before the copy is put back, so the page that wakes finds the reduced notes on the
  // device.
  saveSide();
  venue.putBack();
  await venue.wake(host);
  expect([await leagueOf(venue), shownHere().nights]).toMatchObject([{ nights: [] }, []]);
});

it('a page that had just heard of it is brought up to date', async () => {
  const venue = await aCopiedVenue();
  venue.copy();
  await shareNight(venue, [x01('ab')]);
  await playNext(venue.host);
  await venue.host.catchUp();
  const before = await leagueOf(venue);
  venue.putBack();
  await pass();
  // One pass is enough to notice the older copy and note it, but not to finish bringing things
  // back. This mark is what the updated page has to go on.
  expect(client.side.putBack).toBe(true);
  // An earlier version noted nothing else.
  for (const name of ['met', 'heardAt', 'toBringBack'] as const) delete client.side[name];
  saveSide();
  await venue.wake(venue.host);
  expect(await leagueOf(venue)).toEqual(before);
});

it('an old backup is imported on the league’s only tablet just then', async () => {
  const venue = await aCopiedVenue('ab');
  venue.host.start();
  const backup = JSON.stringify(state);
  venue.copy();
  await venue.host.catchUp();
  rename('a', 'A1');
  change(() => void rcArchivePlayer('b'));
  await settle();
  await venue.host.catchUp();
  // Service and document are both old from here on. The name A1 and the archiving survive only in
  // what the tablet keeps beside its document, and have to come from there.
  venue.putBack();
  restore(backup);
  await venue.wake(venue.host);
  expect([await leagueOf(venue), shownHere()]).toMatchObject([
    { players: ['A1: active', 'b: archived'] },
    { players: ['A1: true', 'b: false'] },
  ]);
});

it('somebody refreshes before the meeting with an old backup, and nothing old is taken for new', async () => {
  const venue = await aCopiedVenue('ab');
  const second = await aSecondHost(venue);
  venue.host.start();
  const backup = JSON.stringify(state);
  venue.copy();
  rename('a', 'A1');
  await settle();
  await second.catchUp();
  venue.putBack();
  // The host has already brought A1 back, so the service is right again before the second tablet
  // comes with its old backup.
  await venue.wake(venue.host);
  second.start();
  await endSession();
  restore(backup);
  await signIn(venue.account.email, PASSWORD);
  // Asking for news comes before the first catch-up, so the old name could be taken for a change
  // made here. The request may fail, and the test goes on in either case.
  await registrationService.refresh().catch(() => {});
  await second.catchUp();
  expect(shownHere().players).toEqual(['A1: true', 'b: true']);
});

it('a backup brings a new player and their match first, and what its own tablet has played there counts', async () => {
  const venue = await aCopiedVenue('ab');
  const { host } = venue;
  venue.copy();
  host.start();
  change(() => void state.players.push(createGuestPlayer({ displayName: 'Tom' })));
  change(() => aLeagueNight([x01([localId('a'), localId('Tom')] as never)]));
  await host.catchUp();
  // The backup holds Tom and the match before it is played; the result is known only to the tablet
  // that plays it next.
  const backup = JSON.stringify(state);
  await playNext(host);
  await host.catchUp();
  const before = await leagueOf(venue);
  venue.putBack();
  // A new device brings the player and the match from the backup under a fresh sign-in. The host
  // comes later, and its result has to find these same records: a second Tom or a second night
  // would change the league.
  const tablet = new VenueDevice('').start();
  restore(backup);
  await signIn(venue.account.email, PASSWORD);
  await tablet.catchUp();
  await venue.hearOfIt(host);
  expect([await leagueOf(venue), unsentKeys()]).toEqual([before, []]);
});

it('an old backup that is imported just then takes back no stage that another tablet knows', async () => {
  const venue = await aCopiedVenue();
  const { host } = venue;
  await shareNight(venue, [x01('ab')]);
  const backup = JSON.stringify(state);
  venue.copy();
  await host.catchUp();
  await putStageEverywhere(theNight(), { ...x01('cd'), number: 2 });
  const second = await aSecondHost(venue);
  // The import works on the tablet in use, so the host has to be started again after the second
  // one signed in.
  host.start();
  venue.putBack();
  restore(backup);
  for (const device of [host, second, host]) await venue.wake(device);
  // The host wakes last, so this is its own night. It was put back to one stage by the backup and
  // has its second again from what the other tablet knows.
  expect(theNight().stagePlans).toHaveLength(2);
});

it('the service’s clock was behind when it started on the older copy, and the latest name holds', async () => {
  const venue = await aCopiedVenue('ab');
  const second = await aSecondHost(venue);
  venue.copy();
  wait(DAY);
  venue.copy('lost');
  await venue.wake(venue.host);
  rename('a', 'A1');
  await settle();
  // The clock stood at day 1 when A1 was given. It goes to day -1 for the start on the older copy
  // and returns to day 1 afterwards, so the service started two days before the name it has lost.
  wait(-2 * DAY);
  venue.putBack();
  wait(2 * DAY);
  await venue.wake(second);
  // Given by a tablet that has not heard of A1, on the restored service. It is the later of the
  // two, so the host must take it and not bring A1 back over it.
  rename(localId('a'), 'A2');
  await settle();
  await venue.wake(venue.host);
  expect((await leagueOf(venue)).players).toEqual(['A2: active', 'b: active']);
});

it('an old backup is imported just then', async () => {
  const venue = await aCopiedVenue('ab');
  const { host } = venue;
  host.start();
  const backup = JSON.stringify(state);
  venue.copy();
  const second = await aSecondHost(venue);
  host.start();
  rename('a', 'A1');
  change(() => void state.players.push(createGuestPlayer({ displayName: 'Tom' })));
  await settle();
  await second.catchUp();
  host.start();
  // The service and the host's document now both lack Tom and A1, while the second tablet has
  // them. The host wakes before and after it, so what it says first must not do harm and what it
  // hears last must complete it.
  venue.putBack();
  restore(backup);
  for (const device of [host, second, host]) await venue.wake(device);
  expect([await leagueOf(venue), shownHere()]).toMatchObject([
    { players: ['A1: active', 'Tom: active', 'b: active'] },
    { players: ['A1: true', 'Tom: true', 'b: true'] },
  ]);
});

/**
 * The session is looked at after the drain, which gives a session that ran out during the days
 * between the chance to be dropped. Signing in again only where it is gone leaves a valid session
 * as it is.
 */
const signedInAgain = async ({ account }: CopiedVenue, tablet: VenueDevice) => {
  tablet.start();
  await drainQueue();
  if (!client.session) await signIn(account.email, PASSWORD);
  return tablet.catchUp();
};

/**
 * The night is looked up by its id after each catch-up, since the object made at the start may no
 * longer be the one in state. Each step is followed by a catch-up, so the evening is whole on the
 * service at the end.
 */
async function playAndClose(host: VenueDevice, name: string): Promise<void> {
  const night = aNight(name);
  await host.catchUp();
  change(() => openNight(state.nights.find(({ id }) => id === night.id)!));
  await playNext(host);
  await host.catchUp();
  change(() => closeNight(state.nights.find(({ id }) => id === night.id)!));
  await host.catchUp();
}

it.each(['its own tablet', 'a new one'])('a backup that is weeks old empties no evening since, on %s', async which => {
  const venue = await aCopiedVenue();
  venue.host.start();
  await playAndClose(venue.host, 'One');
  // Holds the evening One and nothing later. By the time it is imported, 3 × 7 + 2 = 23 days have
  // passed and three more evenings are on the service.
  const backup = JSON.stringify(state);
  const tablet = which === 'a new one' ? await aSecondHost(venue) : venue.host;
  for (const name of ['Two', 'Three', 'Four']) {
    wait(7 * DAY);
    await signedInAgain(venue, tablet);
    await playAndClose(tablet, name);
  }
  wait(2 * DAY);
  await signedInAgain(venue, tablet);
  const before = shownHere().nights;
  restore(backup);
  // What the backup lacks may take two rounds to come. Afterwards the evenings must be as before,
  // with their number of played matches and not merely their names.
  await tablet.catchUp();
  await tablet.catchUp();
  expect(shownHere().nights).toEqual(before);
});

it('a tablet that was away for weeks has every result of its last night, and the evenings since', async () => {
  const venue = await aCopiedVenue();
  await shareNight(venue, [x01('abc')], { name: 'One' });
  await playNext(venue.host);
  const away = await aSecondHost(venue);
  await venue.host.catchUp();
  // Each round catches up before it looks, so the offer is current; the loop ends when nothing is
  // left to play. The tablet that is away has seen one of the three matches.
  while (await venue.host.catchUp().then(() => onOffer().length)) await playNext(venue.host);
  change(() => closeNight(theNight()));
  await venue.host.catchUp();
  wait(5 * DAY);
  await signedInAgain(venue, venue.host);
  await playAndClose(venue.host, 'Two');
  const shown = shownHere().nights;
  wait(20 * DAY);
  await signedInAgain(venue, venue.host);
  await signedInAgain(venue, away);
  // The tablet was away for 25 days. It needs the two missing results of an evening it knows and
  // the whole of one it does not.
  expect(shownHere().nights).toEqual(shown);
});

it('a tablet that stood at a board for weeks has every evening since', async () => {
  const venue = await aCopiedVenue();
  venue.host.start();
  await playAndClose(venue.host, 'One');
  const tablet = await aSecondHost(venue);
  await endSession();
  await venue.addBoard(tablet);
  for (const name of ['Two', 'Three', 'Four']) {
    await signedInAgain(venue, venue.host);
    await playAndClose(venue.host, name);
    // As a board the tablet hears from the service each week but is not signed in as a host.
    // Hearing in this way must not count as having received the league's evenings.
    await tablet.catchUp();
    wait(7 * DAY);
  }
  await signedInAgain(venue, venue.host);
  const shown = shownHere().nights;
  tablet.start();
  await sync.leaveBoard();
  await signedInAgain(venue, tablet);
  expect(shownHere().nights).toEqual(shown);
});

it('a tablet that was awake for a moment only lacks no evening afterwards', async () => {
  const venue = await aCopiedVenue();
  const { host, world } = venue;
  host.start();
  await playAndClose(host, 'One');
  const tablet = await aSecondHost(venue);
  await signedInAgain(venue, host);
  await playAndClose(host, 'Two');
  const shown = shownHere().nights;
  wait(10 * DAY);
  tablet.start();
  // Registering and getting a token go through and everything else fails, so the service has seen
  // the tablet while the tablet has learned nothing. Being seen must not move the point from which
  // it is owed news.
  world.network = (deliver, name) => (/devices\/register|token/.test(name) ? deliver() : noNetwork());
  await pass();
  world.network = deliver => deliver();
  wait(10 * DAY);
  await signedInAgain(venue, tablet);
  expect(shownHere().nights).toEqual(shown);
});

it('a tablet that was away for weeks hears of a corrected result', async () => {
  const venue = await aCopiedVenue();
  await shareNight(venue, [x01('ab')], { name: 'One' });
  await playNext(venue.host);
  await venue.host.catchUp();
  const away = await aSecondHost(venue);
  venue.host.start();
  // Gives the name and not the id, because the two tablets can have different ids for the same
  // player and the answer is compared across them.
  const winner = () => state.players.find(({ id }) => id === theNight().matches[0]!.winnerId)!.displayName;
  const [{ matchId }] = (await venue.account.ok('GET results')).results;
  // Chooses the other side, so the amendment does change the winner. With the same one, the tablet
  // that was away would pass without having heard anything.
  await enterByHand(venue, matchId, winner() === 'a' ? 1 : 0, 'amend');
  change(() => closeNight(theNight()));
  await venue.host.catchUp();
  const corrected = winner();
  wait(20 * DAY);
  await signedInAgain(venue, away);
  expect(winner()).toBe(corrected);
});

it('what is changed while the league is asked who is who holds', async () => {
  const venue = await aCopiedVenue('abc');
  const { host, world } = venue;
  await shareNight(venue, [x01('abc')], { name: 'One' });
  await playNext(host);
  await host.catchUp();
  const backup = JSON.stringify(state);
  rename('c', 'C1');
  await host.catchUp();
  // The league has C1 and the document has c again, so the coming meeting has something to bring
  // to this tablet while new changes are made on it.
  restore(backup);
  const { asked, release } = holdAnswers(world, /sync\/meeting$/);
  // Not awaited yet, as the pass cannot end while its answer is held. Waiting for asked makes sure
  // that the question is out before the changes below, so the answer knows nothing of them.
  const passing = pass();
  await asked;
  rename('a', 'A1');
  change(() => Object.assign(theNight(), { name: 'Uno' }));
  change(() => aLeagueNight([x01('ab')], { name: 'Two' }));
  release();
  await passing;
  world.network = deliver => deliver();
  await host.catchUp();
  // Both directions must survive: C1 from the league, and the new name, the renamed night and the
  // second night made here during the question.
  expect([await leagueOf(venue), shownHere().nights]).toEqual([
    {
      players: ['A1: active', 'C1: active', 'b: active'],
      nights: ['Two: open, 2 players', 'Uno: open, 3 players'],
      results: 1,
    },
    ['Two: active, 0 played', 'Uno: active, 1 played'],
  ]);
});

// With 2, requests 2, 4 and 6 are lost; with 3, requests 3, 6 and 9. Bringing back has to carry on
// from a break at any step and must not repeat what had already arrived.
it.each([2, 3])('what an older copy lacks comes back over a network that loses every %i. request', async every => {
  const venue = await aCopiedVenue();
  const { host, world } = venue;
  venue.copy();
  await shareNight(venue, [x01('abcd')], { name: 'One' });
  for (let played = 0; played < 4; played += 1) await playNext(host);
  for (const id of 'abcd') rename(id, `${id}1`);
  await host.catchUp();
  const before = await leagueOf(venue);
  venue.putBack();
  let asked = 0;
  world.network = deliver => (++asked % every ? deliver() : noNetwork());
  host.start();
  // Single passes instead of a catch-up, each of which may break off. Sixteen are the room it gets
  // for the night, four results and four names.
  for (let passes = 0; passes < 16; passes += 1) await pass();
  world.network = deliver => deliver();
  expect(await leagueOf(venue)).toEqual(before);
});

it('a new tablet gets the photos and the evenings of two weeks once', async () => {
  const venue = await aCopiedVenue('ab');
  await shareNight(venue, [x01('ab')]);
  await playNext(venue.host);
  const photo = 'data:image/jpeg;base64,AAAA';
  change(() => Object.assign(state.players[0]!, { photoData: photo, photoPath: photo }));
  await venue.host.catchUp();
  const withPhoto: string[] = [];
  venue.world.network = async (deliver, name) => {
    const answer = await deliver();
    // A body can be read once only, so a clone is searched and the tablet gets the answer itself
    // unread.
    if ((await answer.clone().text()).includes(photo)) withPhoto.push(name);
    return answer;
  };
  await aSecondHost(venue);
  expect(state.players.find(player => player.displayName === 'a')).toMatchObject({ photoData: photo });
  expect(shownHere().nights).toEqual([expect.stringContaining('1 played')]);
  // The evenings have come, but not through a request for a whole one, and below, the meeting must
  // not have carried the photo either.
  expect(venue.world.requests.filter(name => name.endsWith('/whole'))).toEqual([]);
  expect(withPhoto).not.toContain('POST sync/meeting');
});

it.each(['a new tablet', 'an old backup'])(
  'whoever is renamed before the photos have come to %s keeps theirs',
  async which => {
    const venue = await aCopiedVenue('ab');
    const { host, account, world } = venue;
    host.start();
    const backup = JSON.stringify(state);
    const photo = 'data:image/jpeg;base64,AAAA';
    change(() => Object.assign(state.players[0]!, { photoData: photo, photoPath: photo }));
    await host.catchUp();
    // The request that would bring the photos fails and the rest works, so the rename is made by a
    // tablet that knows the player without a photo. Its change must not send that gap as if the
    // photo had been removed.
    world.network = (deliver, name) => (name === 'GET sync/players' ? noNetwork() : deliver());
    if (which === 'an old backup') restore(backup);
    else {
      new VenueDevice().start();
      await signIn(account.email, PASSWORD);
    }
    await pass();
    rename(localId('a'), 'A1');
    await pass();
    world.network = deliver => deliver();
    await settle();
    const { players }: Answer = await account.ok('GET sync/players');
    // Both have to be true of the same player: the new name has arrived and the photo on the
    // service was left alone.
    expect(players[0]).toMatchObject({ displayName: 'A1', photoPath: photo });
  },
);

it('tonight’s result arrives, though the league cannot be met', async () => {
  const venue = await aCopiedVenue('abc');
  await shareNight(venue, [x01('abc')]);
  venue.world.network = (deliver, name) =>
    name.endsWith('sync/meeting') ? Promise.resolve(refusal(503, 'service_unavailable')) : deliver();
  await claimAndOpen(onOffer()[0]!);
  // The import brings nothing older, since it is the present state, but it happens while the match
  // is open; inScorer has to find the match again right after it.
  restore(JSON.stringify(state));
  throwDarts(inScorer()!);
  confirmResult();
  rename('a', 'A1');
  for (let passes = 0; passes < 3; passes += 1) await pass();
  // The result counts although the meeting is refused, while the name still waits: a change to the
  // league goes up only after the league has been met.
  expect(await leagueOf(venue)).toMatchObject({ players: ['a: active', 'b: active', 'c: active'], results: 1 });
  venue.world.network = deliver => deliver();
  await venue.host.catchUp();
  expect(await leagueOf(venue)).toMatchObject({ players: ['A1: active', 'b: active', 'c: active'], results: 1 });
});

it('a service that knows no meetings gets everything all the same, and nothing twice', async () => {
  const venue = await aCopiedVenue();
  await shareNight(venue, [x01('ab')], { name: 'One' });
  await playNext(venue.host);
  await venue.host.catchUp();
  // The players are set apart from the rest, so that the expected league below can be this one
  // with a single name added.
  const [backup, { players, ...rest }] = [JSON.stringify(state), await leagueOf(venue)];
  venue.world.network = (deliver, name) =>
    name.includes('sync/meeting') ? Promise.resolve(refusal(404, 'not_found')) : deliver();
  const tablet = new VenueDevice('').start();
  restore(backup);
  await signIn(venue.account.email, PASSWORD);
  change(() => void state.players.push(createGuestPlayer({ displayName: 'Tom' })));
  await tablet.catchUp();
  // Tom is the one addition; the backup's players, night and result are recognised as known. He
  // stands first because capitals sort before small letters.
  expect(await leagueOf(venue)).toEqual({ players: ['Tom: active', ...players], ...rest });
});

it('a service that knows no meetings is asked nothing else where everybody is known', async () => {
  const venue = await aCopiedVenue('ab');
  const { world, host } = venue;
  await host.catchUp();
  // Makes the tablet hold that it has not met the league yet, so the next pass asks for a meeting
  // and gets the refusal.
  client.side.met = undefined;
  world.network = (deliver, name) =>
    name.includes('sync/meeting') ? Promise.resolve(refusal(404, 'not_found')) : deliver();
  // Empties the list in place, so what is read below begins with the rename.
  world.requests.length = 0;
  rename('a', 'A1');
  await pass();
  // The refused meeting is followed by the change itself. Were anybody unknown, a further POST
  // would stand between the two.
  expect(world.requests.filter(name => /POST sync|PATCH/.test(name))).toEqual([
    'POST sync/meeting',
    expect.stringMatching(/^PATCH sync.players/),
  ]);
});

it('a service that knows no meetings tells what was deleted before anything goes up, also when somebody asks for news first', async () => {
  const venue = await aCopiedVenue('ab');
  const { world, host, account } = venue;
  aNight('Tonight');
  await host.catchUp();
  const { canonicalId, revision } = sync.nightSyncEntry(theNight().id)!;
  // Deleted through the account, so the tablet does not know of it and still holds the night as
  // shared.
  await account.ok(`DELETE league-nights/${canonicalId}/delete`, { expectedRevision: revision });
  client.side.met = undefined;
  world.network = (deliver, name) =>
    name.includes('sync/meeting') ? Promise.resolve(refusal(404, 'not_found')) : deliver();
  // Leaves an unsent change to the deleted night. If it went up before the news of the deletion
  // came down, it could bring the night back.
  change(() => Object.assign(theNight(), { name: 'Later' }));
  world.requests.length = 0;
  await registrationService.refresh();
  expect(state.nights).toEqual([]);
  // No PUT was made and nothing was posted to the players; they were only read. A set is used
  // because the same reading may happen more than once.
  expect(new Set(world.requests.filter(name => /^PUT|sync.players$/.test(name)))).toEqual(
    new Set(['GET sync/players']),
  );
});
