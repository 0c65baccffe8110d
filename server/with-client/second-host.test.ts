/** The host's tablet is gone, and another of the same account goes on with the night. */
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { vq116ChangeNight } from '../../src/competition/night/administration';
import { closeNight, showInHistory } from '../../src/competition/night/closing/close';
import { renderNightReview } from '../../src/competition/night/closing/review';
import { putStageEverywhere, setStageTeams } from '../../src/competition/night/planning/team-stage';
import '../../src/competition/tournament-play';
import { fieldsOf } from '../../src/core/json';
import { ops } from '../../src/core/operations';
import { nameOf, state } from '../../src/data/document';
import type { MatchRecord, NightRecord } from '../../src/data/records';
import { change } from '../../src/data/save';
import { leagueById } from '../../src/domain/leagues';
import { reopenRecord } from '../../src/domain/match/taking-back/reopen';
import { resolveFinal, vq46MakeFinal } from '../../src/domain/nights/group-final';
import { NIGHT_OPTIONS } from '../../src/domain/nights/options';
import { allNightDone } from '../../src/domain/nights/progress';
import { activeNight, leavePlay, nightById, openNight, openPlay } from '../../src/domain/open-play';
import { startGolf, startGolfStage } from '../../src/games/golf/start';
import { enterFinish, enterVisit } from '../../src/games/x01/entry';
import { rcParseAndValidateImportText } from '../../src/intake/import/import';
import { rcInstallValidatedCandidate } from '../../src/intake/import/install';
import { reopenNight } from '../../src/match-end/again/reopen';
import { deleteNightOrGame } from '../../src/match-end/leaving/deletion';
import { toast } from '../../src/page/toast';
import { endSession, signIn } from '../../src/sync/backend/sign-in';
import { client } from '../../src/sync/memory';
import { syncService as sync } from '../../src/sync/service';
import { saveSide } from '../../src/sync/side';
import { configurationOf } from '../../src/sync/venue/publish';
import { expectBackupKeeps } from '../../src/testing/backup';
import { textOf } from '../../src/testing/markup';
import { aLeagueNight, aStage, inGroups, x01 } from '../../src/testing/nights';
import { matchesOf } from '../../src/testing/tournaments';
import { m22MatchPlayersLabel } from '../../src/venue/labels';
import { stageSummary } from '../../src/venue/nights/stage-cards';
import { m22VenuePanel } from '../../src/venue/panels/panel';
import { claimAndOpen } from '../../src/venue/play/opening';
import { m22Remote } from '../../src/venue/record';
import { DAY } from '../store/times';
import { type Answer, wait } from '../testing/client';
import { finish, PASSWORD, refusal, unsentKeys } from './device';
import { beginTournament } from './play';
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
  type Venue,
  VenueDevice,
} from './venue';

// Vitest hoists these two calls above the imports, so the modules under test get the mocked page
// modules as well. That is also what lets a test ask `toast` what it was called with.
vi.mock('../../src/page/dialog');
vi.mock('../../src/page/toast');

/** Signs in on another tablet, and opens the night there. */
async function aSecondHost({ account }: Venue): Promise<VenueDevice> {
  // Starting a device makes it the current one: from here on `state`, `client` and the helpers
  // that read them speak of the second tablet, until another device starts or catches up.
  const second = new VenueDevice().start();
  await signIn(account.email, PASSWORD);
  // The night has to arrive before `theNight()` can find it; the catch-up after opening then
  // brings what depends on the night being open here.
  await second.catchUp();
  change(() => openNight(theNight()));
  return second.catchUp();
}

/**
 * Read anew at each call, because the ids belong to whichever device is current.
 */
const everyone = () => state.players.map(player => player.id);

/**
 * Leaves the current device in the scorer of a match that has nothing to do with the shared night.
 */
function playTournamentMatch(): void {
  const event = beginTournament(everyone());
  const [match] = matchesOf(event);
  ops.rcOpenTournamentMatch(event.id, String(match!.tournamentStageId), match!.id);
}

/** By name, as each device has its own ids. */
const shown = ({ status, vqConcluded, matches, results, stagePlans }: NightRecord = theNight()) => ({
  status,
  vqConcluded: Boolean(vqConcluded),
  stages: stagePlans!.map(plan => [plan.number, plan.playMode, plan.status]),
  matches: matches.map(match => [match.id, match.status, match.playerIds.map(nameOf), nameOf(match.winnerId)]),
  results: results?.map(row => [nameOf(row.playerId), row.sharedPlacement]),
  standings: standings(),
});

/**
 * Hosts catch up one after the other, so the order matters: what the first one sends reaches the
 * second, but not the other way round. Name the device with the news first, and name a device
 * twice if it also has to hear from the later ones. The last host named stays the current one.
 */
async function expectAgreement(...hosts: VenueDevice[]): Promise<void> {
  const seen = [];
  for (const host of hosts) {
    await host.catchUp();
    expect(unsentKeys()).toEqual([]);
    expectBackupKeeps(state);
    seen.push(shown());
  }
  // The snapshots are taken while their own device is current and compared afterwards, since
  // `shown` reads the current device's players and standings.
  for (const one of seen) expect(one).toEqual(seen[0]);
}

it('an option of a night that came later reaches the other tablet and a board, and is told only where it is chosen', async () => {
  Object.assign(NIGHT_OPTIONS, { newest: { usual: 'no', read: String } });
  // The table of options is shared by the whole module, so the extra entry is taken out again even
  // if the test fails.
  onTestFinished(() => void Reflect.deleteProperty(NIGHT_OPTIONS, 'newest'));
  const venue = await aVenue('ef');
  await shareNight(venue, [x01('ef')], fieldsOf({ newest: 'yes' }));
  await aSecondHost(venue);
  expect(theNight()).toMatchObject({ newest: 'yes' });
  // A value equal to the option's `usual` is left out of what is published, which is why the night
  // above was shared with `yes`.
  expect(configurationOf({ ...theNight(), ...{ newest: 'no' } })).not.toHaveProperty('newest');
  await venue.addBoard();
  await claimAndOpen(onOffer()[0]!);
  expect(activeNight()).toMatchObject({ vqVenueProxy: true, newest: 'yes' });
});

it('plays a night with a final to its end and closes it, and the first tablet agrees when it comes back', async () => {
  const venue = await aVenue('efgh');
  // Five matches follow from these plans: e against f and g against h in the groups, their final,
  // one in stage 2 and one in the golf stage. The board plays one before the second tablet signs
  // in, and the loop below plays the other four in turns.
  const plans = [x01('efgh', inGroups('ef', 'gh')), x01('ef'), aStage('golf', 'ef', { golfFormat: 'front9' })];
  await shareNight(venue, plans);
  const board = await venue.addBoard();
  await playNext(board);
  const second = await aSecondHost(venue);
  for (let played = 0; played < 4; played += 1) {
    await playNext(played % 2 ? board : second);
    await second.catchUp();
    // Results that come in from the board must not lead the second tablet away from the night's
    // page.
    expect([state.ui.page, state.currentNightId]).toEqual(['current', theNight().id]);
  }
  expect(allNightDone(theNight())).toBe(true);
  closeNight(theNight());
  // The second tablet goes first because it closed the night and has to send that before the first
  // one can agree.
  await expectAgreement(second, venue.host);
  expect(theNight()).toMatchObject({ status: 'complete', results: { length: 4 } });

  // The first tablet is current now, as the last one named above, so the night is reopened there
  // and the order of the hosts turns round.
  change(() => reopenRecord(theNight()));
  await expectAgreement(venue.host, second);
  expect(theNight()).toMatchObject({ status: 'active', results: null });
});

it('takes over a night that the first tablet has left for another before it was on offer', async () => {
  const venue = await aVenue();
  venue.host.start();
  for (const [name, players] of [
    ['First', 'ab'],
    ['Second', 'cd'],
  ] as const) {
    // The second night is begun before any catch-up, so the first one has already been left when
    // the tablet first gets to send something.
    change(() => aLeagueNight([x01(players)], { name }));
  }
  await venue.host.catchUp();
  const second = new VenueDevice().start();
  await signIn(venue.account.email, PASSWORD);
  await second.catchUp();
  // Opening the first night on the second tablet, followed by another catch-up, is what puts its
  // match on offer beside that of the other night.
  change(() => openNight(state.nights.find(({ name }) => name === 'First')!));
  await second.catchUp();
  expect(onOffer().map(m22MatchPlayersLabel).sort()).toEqual(['a vs b', 'c vs d']);
});

it('finds no fault with what the first tablet has scored, when that one’s backup comes to it', async () => {
  const venue = await aVenue();
  await shareNight(venue, [x01('ab')]);
  await playNext(venue.host);
  await venue.host.catchUp();
  const backup = JSON.stringify(state);
  const second = await aSecondHost(venue);
  // The backup replaces the second tablet's document with the first one's, including a result that
  // the league already holds. Sending that again must not count as a rival result.
  rcInstallValidatedCandidate(rcParseAndValidateImportText(backup));
  await second.catchUp();
  expect((await venue.account.ok('GET result-conflicts')).conflicts).toEqual([]);
});

it('has the result of a match that was played before the night was shared', async () => {
  const venue = await aVenue('efg');
  venue.host.start();
  // Signed out, the tablet creates the night and plays its first match with no league to tell.
  // Signing in again has to share both.
  await endSession();
  finish(change(() => aLeagueNight([x01('efg')])).matches[0]!);
  await signIn(venue.account.email, PASSWORD);
  await venue.host.catchUp();
  const second = await aSecondHost(venue);
  // Three players make three pairs; one is finished, so two are left to play.
  expect(onOffer()).toHaveLength(2);
  await expectAgreement(venue.host, second);
});

it('changes, adds and concludes, and of two changes of one stage the later is told', async () => {
  const venue = await aVenue();
  await shareNight(venue, [x01('ab'), x01('abcd'), x01('abcd')]);
  const second = await aSecondHost(venue);
  const players = theNight().participantIds!;
  // Two teams of two turn the six pairings of stage 2 into a single match.
  await setStageTeams(theNight().id, 2, [players.slice(0, 2), players.slice(2)]);
  await putStageEverywhere(theNight(), { ...x01('abcd'), number: 4, participantIds: [...players] });
  venue.host.start();
  // The first tablet has not caught up since the second one changed stage 2, so its own change
  // rests on an outdated plan and is refused. Its change of stage 3, which nobody else touched,
  // goes through.
  await expect(setStageTeams(theNight().id, 2, null)).rejects.toThrow('changed on another device');
  await setStageTeams(theNight().id, 3, [['a'], [...'bcd']]);
  await expectAgreement(venue.host, second);
  // Stage 1 has one pair, stages 2 and 3 have one team match each, and the new stage 4 has the six
  // pairings of four players.
  expect(
    theNight()
      .matches.map(match => match.stage)
      .sort(),
  ).toEqual([1, 2, 3, 4, 4, 4, 4, 4, 4]);

  // Concluded on the second tablet, which the agreement above left current; hence it also comes
  // first in the next one.
  await vq116ChangeNight(theNight(), 'conclude');
  await expectAgreement(second, venue.host);
  // The other tablet had the night on its page, too.
  second.start();
  // The restart must show the concluded night in the history, although this tablet last had it
  // open for play.
  expect(state.ui).toMatchObject({ page: 'history', historyDetail: { kind: 'league', id: theNight().id } });
});

it('knows a league event for one, also of one that was shared before its stages told it, and a league that was renamed', async () => {
  const venue = await aVenue();
  await shareNight(venue, [x01('ab')], { nightType: 'league-event', name: 'Open day' });
  await shareNight(venue, [x01('ab')], { nightType: 'standalone' });
  const { db } = venue.world.service;
  // Takes the type out of what the service has stored, as if the nights had been shared before it
  // was told.
  for (const stored of db.configurations.all({})) {
    db.configurations.update(stored, { configuration: { ...stored.configuration, nightType: undefined } });
  }
  const second = await aSecondHost(venue);
  // Without its type the league event is taken for a night that counts for the season. Once the
  // type has arrived, further down, it counts no longer.
  expect(state.nights.map(night => night.countsForSeason)).toEqual([true, false]);
  venue.host.start();
  // `nightById` looks each night up again, because concluding one can change the document that the
  // loop began with.
  for (const { id } of state.nights) await vq116ChangeNight(nightById(id)!, 'conclude');
  await second.catchUp();
  wait(20 * DAY);
  venue.host.start();
  // Without this mark the tablet has to tell the type of a night that is long over. The side is
  // saved so that the mark is still missing after the next start.
  delete client.side.entities.nights[theNight().id]!.typeTold;
  saveSide();
  // Two passes in a row, so that the count of requests below would also notice a type that is told
  // again with every pass.
  for (const _pass of [1, 2]) await venue.host.catchUp();
  expect(venue.world.requests.filter(name => name.endsWith('configuration/type'))).toHaveLength(2);
  await second.catchUp();
  expect(state.nights.map(night => night.nightType)).toEqual(['league-event', 'standalone']);
  expect(state.nights.map(night => night.countsForSeason)).toEqual([false, false]);

  venue.host.start();
  // The second tablet knows the league by its old name when a further night of it arrives. Both
  // nights must still end up under one league; the standalone night has none and drops out of the
  // set.
  change(() => Object.assign(leagueById(theNight().leagueId)!, { name: 'New name' }));
  change(() => aLeagueNight([x01('cd')], { leagueId: theNight().leagueId }));
  await venue.host.catchUp();
  await second.catchUp();
  expect(new Set(state.nights.flatMap(({ leagueId }) => leagueId ?? [])).size).toBe(1);
});

describe('a night that was concluded by mistake', () => {
  // Acts on the current device, and goes by way of the history, where a concluded night is shown.
  async function takeUp(): Promise<void> {
    change(() => showInHistory(theNight()));
    await reopenNight(theNight());
  }

  it('is taken up again for everybody, also where its end was slept through, and ends anew', async () => {
    const venue = await aVenue();
    // Stage 2 is on offer at the conclusion, those after it are not yet.
    const golf = aStage('golf', 'ab', { golfFormat: 'front9' });
    await shareNight(venue, [x01('ab'), golf, x01('abc'), golf]);
    // The devices are made one after another, as each becomes the current one while it is set up.
    // `asleep` gets no catch-up until the night has been taken up again, so it misses the
    // conclusion altogether.
    const [board, awake, asleep] = [await venue.addBoard(), await aSecondHost(venue), await aSecondHost(venue)];
    await playNext(board);
    const phone = await venue.addPhone();
    await venue.host.catchUp();
    await vq116ChangeNight(theNight(), 'conclude');
    // `awake` comes last and is therefore current for the lines that follow: the night is taken up
    // by another tablet than the one that concluded it.
    for (const device of [phone, board, awake]) await device.catchUp();
    expect(theNight().status).toBe('complete');
    await takeUp();
    expect([theNight().status, state.ui.page, state.currentNightId]).toEqual(['active', 'current', theNight().id]);
    // A change that is made before the tablet has heard of it leaves the night open.
    awake.start();
    change(() => Object.assign(theNight(), { name: 'Club night' }));
    await expectAgreement(awake, asleep, venue.host);
    expect(theNight().status).toBe('active');
    // One match of stage 1 and three pairs of stage 3 make four; the golf stages have no entry in
    // `matches`. The played one is unmarked, and the three that the conclusion cut off stay marked
    // as not played.
    expect(theNight().matches.map(match => match.notPlayed)).toEqual([undefined, true, true, true]);
    const badges = theNight().stagePlans!.map(plan =>
      textOf(stageSummary(theNight(), plan)).match(/Complete|Cut short/),
    );
    expect(badges.join()).toBe('Complete,Cut short,Cut short,Cut short');
    expect(String(renderNightReview(theNight()))).toContain('Add another stage');

    // What was cut short stays so, and the night goes on with a new stage. A tablet has to catch
    // up before the phone can play it.
    await putStageEverywhere(theNight(), { ...x01('ab'), number: 5 });
    await awake.catchUp();
    await playNext(phone);
    await asleep.catchUp();
    closeNight(theNight());
    await expectAgreement(asleep, venue.host, awake);
    // This time the night ended by being played out, so the mark of a conclusion must be gone.
    expect(theNight()).toMatchObject({ status: 'complete', vqConcluded: false });
  });

  it('is ended, and taken up again, although the connection drops as soon as the league has done so', async () => {
    const venue = await aVenue();
    await shareNight(venue, [x01('ab')]);
    // The lifecycle request itself is delivered and answered; from then on requests fail with the
    // error that `fetch` gives without a connection. Once down it stays down, so the second call,
    // with a fresh `isDown`, is what restores the connection for taking the night up.
    const dropAfterwards = () => {
      let isDown = false;
      venue.world.network = async (deliver, name) => {
        if (isDown) throw new TypeError('Failed to fetch');
        return deliver().finally(() => {
          isDown = name.startsWith('POST') && name.endsWith('lifecycle');
        });
      };
    };
    dropAfterwards();
    await vq116ChangeNight(theNight(), 'conclude');
    expect(theNight().status).toBe('complete');
    dropAfterwards();
    await takeUp();
    expect([theNight().status, state.ui.page]).toEqual(['active', 'current']);
  });

  it('is not taken up by a tablet that would end a pause', async () => {
    const venue = await aVenue();
    await shareNight(venue, [x01('ab')]);
    await vq116ChangeNight(theNight(), 'pause');
    // This tablet learns of the pause and then sleeps through the conclusion, so it would still
    // offer to resume. Ending a pause must not double as taking up a concluded night.
    const asleep = await aSecondHost(venue);
    venue.host.start();
    await vq116ChangeNight(theNight(), 'conclude');
    asleep.start();
    await expect(vq116ChangeNight(theNight(), 'resume')).rejects.toThrow('This night has concluded.');
    await expectAgreement(asleep, venue.host);
    expect(theNight().status).toBe('complete');
  });
});

it('of two hosts that choose a tied winner, the first to publish the final decides, and the other is told', async () => {
  const venue = await aVenue('efgh');
  await shareNight(venue, [x01('efgh', inGroups('efg', 'h'))]);
  // Each of the three wins once.
  for (let played = 0; played < 3; played += 1) {
    const next = onOffer()[0]!;
    // A first visit of 0 passes the throw to the second player. So e beats f, f beats g, and g
    // beats e, which leaves the group level and the final without a finalist.
    const secondWins = m22MatchPlayersLabel(next) === 'e vs g';
    await claimAndOpen(next);
    const match = inScorer() as MatchRecord;
    if (secondWins) enterVisit(match, 0);
    enterVisit(match, 101);
    enterFinish(activeNight()!, match, 'DOUBLE', 3);
    confirmResult();
    await venue.host.catchUp();
  }
  // Picks the winner of the tied group by name, as the ids differ between devices. The other group
  // is just h and needs no choice.
  const choose = (name: string) => {
    const choice = theNight().participantIds!.find(id => nameOf(id) === name)!;
    expect(vq46MakeFinal(theNight(), theNight().stagePlans![0]!, { a: choice })).toBe(true);
  };
  const second = await aSecondHost(venue);
  venue.host.start();
  // The first tablet chooses earlier but does not send it yet. The second one catches up first, so
  // its f stands, and the first is warned when it comes to publish e.
  choose('e');
  second.start();
  choose('f');
  await second.catchUp();
  expect(toast).not.toHaveBeenCalledWith(expect.stringContaining('already set this final'), 'warn');
  await venue.host.catchUp();
  expect(toast).toHaveBeenCalledWith(expect.stringContaining('already set this final'), 'warn');
  await expectAgreement(venue.host, second);
  expect(onOffer().map(m22MatchPlayersLabel)).toEqual(['f vs h']);
});

// Both ways make the sleeping tablet believe that it has something to send about the night, which
// it still holds as active.
it.each([
  ['somebody adds a player on it', () => void change(() => theNight().participantIds!.push('c'))],
  [
    'its new version tells one more field of a night',
    () => {
      // With a hash that no longer matches and no note of whether the night was over, the tablet
      // takes each night for changed since it was last sent. The empty change below then saves and
      // sets that off.
      const ofLastVersion = { hash: 'another', wasOver: undefined };
      for (const entity of Object.values(client.side.entities.nights)) Object.assign(entity, ofLastVersion);
      saveSide();
      change(() => {});
    },
  ],
])('opens no night again that was ended while it slept, when %s', async (_what, wakeUp) => {
  const venue = await aVenue('abc');
  await shareNight(venue, [x01('ab')]);
  const second = await aSecondHost(venue);
  await playNext(venue.host);
  await second.catchUp();
  await venue.host.catchUp();
  change(() => closeNight(theNight()));
  await venue.host.catchUp();

  second.start();
  wakeUp();
  await second.catchUp();
  // A second pass, in case the first one merely leaves something to be sent.
  await second.catchUp();
  // Asked of the league itself, since the tablet's own copy would not tell whether it had sent the
  // night as active.
  const { leagueNights }: Answer = await venue.account.ok('GET league-nights');
  expect(leagueNights).toMatchObject([{ status: 'completed' }]);
});

describe('a published final that nobody has taken', () => {
  /** A host's two tablets and a board that know of the final, once the groups have played. */
  async function withFinal(first: string, second: string) {
    const venue = await aVenue('efgh');
    await shareNight(venue, [x01('efgh', inGroups(first, second))]);
    const board = await venue.addBoard();
    // The host catches up before each look, because the final comes from a host and not from the
    // board. The loop ends once nothing but a final is on offer, or nothing at all.
    while (await venue.host.catchUp().then(() => onOffer().some(match => !match.matchConfig!.template!.vq46Final))) {
      await playNext(board);
    }
    // The second tablet is current when this returns, so tests that want to act on the first one
    // let it catch up before anything else.
    const other = await aSecondHost(venue);
    return { venue, board, other };
  }
  const finalists = () => onOffer().map(m22MatchPlayersLabel);
  const playedBy = (players: string) => m22Remote().matches.find(match => m22MatchPlayersLabel(match) === players)!.id;
  // `loser` is the side that did not win, 0 or 1. Entered as the winner it turns the result round:
  // if e won as side 0 against f, it is 1, and f wins instead.
  const groupMatch = (player: string) => {
    const match = theNight().matches.find(
      ({ vq46Group, playerIds }) => vq46Group && playerIds.some(id => nameOf(id) === player),
    )!;
    return { id: match.venueCanonicalId!, loser: match.playerIds.findIndex(id => id !== match.winnerId) };
  };
  // Makes the named player the winner of the first group against h, and returns whether the choice
  // was accepted.
  const rename = (name: string) => {
    const [choice, other] = ['h', name].map(wanted => theNight().participantIds!.find(id => nameOf(id) === wanted)!);
    return change(() => resolveFinal(theNight(), theNight().stagePlans![0]!, { a: other, b: choice }));
  };

  it('is made anew on every device when a group result is corrected', async () => {
    const { venue, board, other } = await withFinal('ef', 'gh');
    await venue.host.catchUp();
    const before = finalists();
    const { id, loser } = groupMatch('e');
    change(() => Object.assign(state.ui, { page: 'home' }));
    // The league refuses new matches for now, so the old final can be withdrawn but no new one put
    // in its place. That holds the state in between still, for the other devices to be looked at.
    venue.world.network = async (deliver, name) =>
      name === 'POST venue-matches' ? refusal(409, 'stage_locked') : deliver();
    await enterByHand(venue, id, loser, 'amend');
    for (const device of [board, other, await venue.addPhone()]) {
      await device.catchUp();
      expect(finalists()).toEqual([]);
    }
    // The phone is current here; with no final to offer it has to say whom it is waiting for.
    expect(String(m22VenuePanel())).toContain('The host goes on with the night.');
    venue.world.network = deliver => deliver();
    // With the connection as usual again, the host's next catch-up publishes the final that was
    // held back.
    await venue.host.catchUp();
    const corrected = finalists();
    expect(corrected).toHaveLength(1);
    expect(corrected).not.toEqual(before);
    await expectAgreement(venue.host, other);
    await board.catchUp();
    expect(finalists()).toEqual(corrected);
    await playNext(board);
    await expectAgreement(venue.host, other);
    expect(allNightDone(theNight())).toBe(true);
  });

  it('is made anew when a correction changes only who leads a group by legs, whatever page the host is on', async () => {
    const venue = await aVenue('efgh');
    await shareNight(venue, [x01('efgh', inGroups('efg', 'h'))]);
    const board = await venue.addBoard();
    // The ids are noted first, while the matches can still be found by their players.
    const ids = ['e vs f', 'f vs g', 'e vs g'].map(playedBy);
    // Each of the three wins once, and e by the most legs.
    await enterByHand(venue, ids[0]!, 0, 'finalize', 3);
    await enterByHand(venue, ids[1]!, 0, 'finalize', 1);
    await enterByHand(venue, ids[2]!, 1, 'finalize', 1);
    await venue.host.catchUp();
    await board.catchUp();
    expect(finalists()).toEqual(['e vs h']);
    venue.host.start();
    change(() => Object.assign(state.ui, { page: 'home' }));
    // The winner stays the same and just the legs go from 1 to 3. Before, e had won 3 legs against
    // 1 for g; now both have won 3, but e has also lost 3 and g only 1, so g leads.
    await enterByHand(venue, ids[2]!, 1, 'amend', 3);
    await board.catchUp();
    expect(finalists()).toEqual(['g vs h']);
  });

  it('is offered by nobody after a correction that leaves a group level, until a host has chosen', async () => {
    const venue = await aVenue('efgh');
    await shareNight(venue, [x01('efgh', inGroups('efg', 'h'))]);
    const [board, other] = [await venue.addBoard(), await aSecondHost(venue)];
    const ids = ['e vs f', 'f vs g', 'e vs g'].map(playedBy);
    // The first player wins each match: e beats f and g, and f beats g. So e leads with two wins
    // until the correction below gives the last match to g and everyone has one.
    for (const id of ids) await enterByHand(venue, id, 0, 'finalize');
    await venue.host.catchUp();
    await board.catchUp();
    expect(finalists()).toEqual(['e vs h']);
    await enterByHand(venue, ids[2]!, 1, 'amend');
    for (const device of [board, other, venue.host]) {
      await device.catchUp();
      expect(finalists()).toEqual([]);
    }
    // The first tablet came last in the loop, so it is the one that chooses.
    expect(rename('f')).toBe(true);
    await expectAgreement(venue.host, other);
    await board.catchUp();
    expect(finalists()).toEqual(['f vs h']);
  });

  it('stands in place of one that a conclusion cut short on another tablet before it was on offer', async () => {
    const { venue, board, other } = await withFinal('efg', 'h');
    await venue.host.catchUp();
    expect(rename('f')).toBe(true);
    // The conclusion comes before any catch-up, so the final with f is cut short without having
    // been on offer anywhere.
    await vq116ChangeNight(theNight(), 'conclude');
    await venue.host.catchUp();
    change(() => showInHistory(theNight()));
    await reopenNight(theNight());
    await other.catchUp();
    change(() => openNight(theNight()));
    // The second tablet makes a final of its own for the night that was taken up again. This one
    // gets played, and the first tablet has to accept it in place of its cut-short one.
    expect(rename('e')).toBe(true);
    await other.catchUp();
    await playNext(board);
    await expectAgreement(other, venue.host);
  });

  it('gets another winner of a tied group, until a device takes it', async () => {
    const { venue, board, other } = await withFinal('efg', 'h');
    await venue.host.catchUp();
    expect(rename('e')).toBe(true);
    await venue.host.catchUp();
    await other.catchUp();
    expect(finalists()).toEqual(['e vs h']);
    expect(rename('f')).toBe(true);
    // The second tablet is named twice: it sends the new choice, the first tablet takes it over,
    // and then the second has to agree with the outcome.
    await expectAgreement(other, venue.host, other);
    await board.catchUp();
    expect(finalists()).toEqual(['f vs h']);

    // The board is current and takes the final. From then on a host can neither choose another
    // finalist nor correct a group result, as either might change who plays in a match under way.
    await claimAndOpen(onOffer()[0]!);
    await other.catchUp();
    expect(rename('g')).toBe(false);
    const { id, loser } = groupMatch('e');
    await expect(enterByHand(venue, id, loser, 'amend')).rejects.toMatchObject({ code: 'final_already_taken' });
  });
});

/** What is on screen. */
const screen = () => [state.ui.page, (openPlay().match ?? openPlay().golf)?.id];

// The second column is the page on which someone playing in the night must end up. The third is
// called on the first tablet, and reads the night's id and revision at that moment.
describe.each<[string, string, () => Promise<unknown>]>([
  ['clears', 'leagues', () => sync.clearSharedNight(sharedNightId(), sync.recoveryState().nights[0]!.revision)],
  ['resets', 'current', resetNight],
  ['deletes', 'home', () => deleteNightOrGame(theNight(), true)],
])('when the first tablet %s the night', (_does, page, end) => {
  it.each<[string, () => unknown]>([
    ['Golf of its own', () => startGolf('2026-02-01', everyone())],
    ['a match of a tournament', playTournamentMatch],
    ['another page', () => change(() => leavePlay({ page: 'players' }))],
  ])('the second one stays with %s', async (_what, begin) => {
    const venue = await aVenue();
    await shareNight(venue, [x01('ab')]);
    const second = await aSecondHost(venue);
    begin();
    // Taken before the first tablet becomes current, as `screen` reads the current device.
    const before = screen();
    await venue.host.catchUp();
    await end();
    await second.catchUp();
    expect(screen()).toEqual(before);
    expectBackupKeeps(state);
  });

  it('whoever plays in it on the second one is led away', async () => {
    const venue = await aVenue();
    await shareNight(venue, [aStage('golf', 'ab')]);
    const second = await aSecondHost(venue);
    startGolfStage(theNight(), 1);
    await venue.host.catchUp();
    await end();
    await second.catchUp();
    // Nothing is open any more in any of the three cases. Only a reset leaves the night in place,
    // so only there does the tablet stay on the night's page with it active.
    expect([...screen(), activeNight()]).toEqual([page, undefined, page === 'current' ? theNight() : undefined]);
    expectBackupKeeps(state);
  });
});
