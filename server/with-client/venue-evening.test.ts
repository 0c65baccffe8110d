/*
 * Plays a host's league nights over boards and phones against the service and compares the
 * standings with the same games on one device. A night is shared, devices claim and score its
 * matches, and the host takes in the results when it catches up. The records and the client are
 * common to all devices, so a step acts for the device started last; start or catch up a device
 * before reading anything of its own. Faults and lost connections are made by replacing
 * world.network, and lapsed sessions by moving the clock.
 */
import { describe, expect, it, vi } from 'vitest';
import { closeNight } from '../../src/competition/night/closing/close';
import { ops } from '../../src/core/operations';
import { nameOf, state } from '../../src/data/document';
import type { MatchRecord, NightRecord, StagePlan } from '../../src/data/records';
import { change } from '../../src/data/save';
import { isOver, vq27Unconfirmed } from '../../src/domain/match/result/shared';
import { allNightDone } from '../../src/domain/nights/progress';
import { isGolfStage, stageMatches } from '../../src/domain/nights/stages/plans';
import type { NightOptions } from '../../src/domain/nights/start-night';
import { activeSessions } from '../../src/domain/open-play';
import { deriveMatchCountsByPlayer } from '../../src/domain/players/match-counts';
import { ui653ApplyIndividualOrder, ui653ApplyTeamConfig, ui653TeamConfig } from '../../src/domain/sides/pending-order';
import { startGolfStage } from '../../src/games/golf/start';
import { aggregateLeague } from '../../src/stats/figures/league';
import { completedMatchRecords } from '../../src/stats/figures/scopes';
import { renderNightDetail } from '../../src/stats/history/night';
import { hasRunOut, writeSession } from '../../src/sync/backend/session';
import { client } from '../../src/sync/memory';
import { drainQueue } from '../../src/sync/queue/drain';
import { syncService } from '../../src/sync/service';
import { expectBackupKeeps } from '../../src/testing/backup';
import { aLeagueNight, aStage, inGroups, inTeams } from '../../src/testing/nights';
import { vq114ScoredMatch } from '../../src/venue/local-records';
import { claimAndOpen, m22OpenRemote } from '../../src/venue/play/opening';
import { heldMatch } from '../../src/venue/record';
import { DAY } from '../store/times';
import { type Answer, wait } from '../testing/client';
import { Device, type Network, noNetwork, pass, refusal, settle, unsentKeys } from './device';
import {
  aVenue,
  confirmResult,
  inScorer,
  onOffer,
  playNext,
  playUnsent,
  shareNight,
  standings,
  theNight,
  throwDarts,
  type VenueDevice,
} from './venue';

vi.mock('../../src/page/dialog');
vi.mock('../../src/page/toast');

/**
 * What is passed in more wins over the defaults, as it is spread last.
 */
const x01 = (players: string, more: Partial<StagePlan> = {}) =>
  aStage('301:3', players, { type: '101', roundLimit: 0, ...more });

function playOut(night: NightRecord): void {
  for (const plan of night.stagePlans!) {
    if (isGolfStage(plan)) throwDarts(startGolfStage(night, plan.number)!);
    // The darts are thrown in the loop's last clause, after startMatch and before the next search.
    // The search begins afresh each time, because a finished match may bring a new one, such as
    // the final after the groups.
    for (let match: MatchRecord | undefined; ; throwDarts(match)) {
      match = stageMatches(night, plan).find(({ status }) => status === 'not-started');
      if (!match) break;
      ops.startMatch(night, match);
    }
  }
}

/** The standings of the same darts on one device. */
function playedAlone(plans: StagePlan[]) {
  // Starting this device replaces the state of the one before. Whatever is to be compared with the
  // result must have been read earlier.
  new Device('abcd').start();
  const night = aLeagueNight(plans, { scoringLocation: 'device' });
  playOut(night);
  return standings(night);
}

/**
 * Functions rather than plans, so that each use gets a plan of its own and nothing played in one
 * test reaches another.
 */
const GAMES: Record<string, () => StagePlan> = {
  X01: () => x01('ab'),
  'X01 in sets': () => x01('ab', { matchFormat: { mode: 'sets', legsToWin: 1, setsToWin: 2, legsPerSetToWin: 2 } }),
  'X01 of two sides': () => x01('abcd', inTeams('ab', 'cd')),
  'X01 in groups with a final': () => x01('abcd', inGroups('ab', 'cd')),
  Cricket: () => aStage('cricket:random', 'ab'),
  'Cricket of two sides': () => aStage('cricket:random', 'abc', inTeams('ab', 'c')),
  'Tactics that ends level': () => aStage('cricket:tactics', 'ab', { maxRounds: 1 }),
  'Half It': () => aStage('party-half-it', 'abc', { halfItSequence: ['20', 'D'] }),
  'Half It of two sides': () => aStage('party-half-it', 'abc', { halfItSequence: ['20'], ...inTeams('ab', 'c') }),
  Gotcha: () => aStage('party-gotcha', 'abc', { maxRounds: 2 }),
  'Count Up': () => aStage('practice-countup', 'ab', { maxRounds: 2 }),
  Golf: () => aStage('golf', 'abc', { golfFormat: 'front9' }),
};

describe('to a board and back', () => {
  it.each(Object.keys(GAMES))('%s counts as on one device, under the ids of the host', async game => {
    const plans = [GAMES[game]!()];
    const venue = await aVenue();
    await shareNight(venue, plans);
    const board = await venue.addBoard();
    // The host catches up before each look at the offers, since a later match such as the final
    // appears only when it has taken in the earlier results. No offer left ends the loop.
    while (await venue.host.catchUp().then(() => onOffer().length)) await playNext(board);

    const counted = standings();
    // The replacer leaves out the payload as the board sent it, so the search for foreign ids
    // below looks only at what the host made of it.
    const records = JSON.stringify([theNight(), state.golfGames], (name, part) =>
      name === 'vqRemoteResultPayload' ? undefined : part,
    );
    expect(records).not.toMatch(/vq_[0-9a-f]{8}-/);
    // The scored games in the whole state must be as many as those in the night and among the golf
    // games, so no second copy lies elsewhere. Without any scored game match gives null and the
    // test fails too.
    expect(JSON.stringify(state).match(/"(engine":\{"kind|holeResults":\[\{)/g)!.length).toBe(
      records.match(/"(engine":\{"kind|holeResults":\[\{)/g)!.length,
    );
    expect(String(renderNightDetail(theNight()))).not.toMatch(/Unknown player|undefined/);
    expectBackupKeeps(state);
    await board.catchUp();
    // The board opened the match in a night that only stands for the host's. Once the result is
    // taken in, none of these may remain active.
    expect(activeSessions().filter(night => night.vqVenueProxy)).toEqual([]);
    expectBackupKeeps(state);
    // This comes last because it starts another device and so puts the host's state aside. The
    // same plans are played, which is why the two standings can be equal.
    expect(counted).toEqual(playedAlone(plans));
  });

  it.each([
    ['players', () => aStage('cricket:random', 'ab')],
    ['sides', () => x01('abcd', inTeams('ab', 'cd'))],
  ])('an order of %s that was changed at the board comes back too', async (_who, plan) => {
    const venue = await aVenue();
    await shareNight(venue, [plan()]);
    await venue.addBoard();
    await claimAndOpen(onOffer()[0]!);
    const match = inScorer() as MatchRecord;
    // Some darts are thrown first, so the order changes in a match that is already under way.
    throwDarts(match, 1);
    const order = ui653TeamConfig(match);
    // A match of sides turns the order of the sides and leaves the rest of its configuration
    // alone; one of single players turns the players. toReversed makes a copy, so the match's own
    // list is not touched beforehand.
    if (match.sides) ui653ApplyTeamConfig(match, { ...order, sideIds: order.sideIds.toReversed() });
    else ui653ApplyIndividualOrder(match, match.playerIds.toReversed());
    throwDarts(match);
    confirmResult();
    await settle();
    await venue.host.catchUp();
    // The payload is set aside because it may keep the board's ids; the record around it must not.
    const { vqRemoteResultPayload: _sent, ...accepted } = theNight().matches[0]!;
    expect(accepted.status).toBe('completed');
    expect(JSON.stringify(accepted)).not.toMatch(/vq_[0-9a-f]{8}-/);
  });
});

it('a match that the host scores itself counts once', async () => {
  const venue = await aVenue();
  await shareNight(venue, [x01('ab'), aStage('golf', 'ab', { golfFormat: 'front9' })]);
  // One turn for the X01 match and one for the golf stage. After each, the host must still be in
  // its own night and not in one opened for the shared match.
  for (const _stage of [1, 2]) {
    await playNext(venue.host);
    await pass();
    expect(state.currentNightId).toBe(theNight().id);
  }
  expect(allNightDone(theNight())).toBe(true);
  // Golf is kept apart from the matches, so each list has one entry, while the player's count
  // takes both together and gives 2.
  expect([completedMatchRecords().length, state.golfGames.length]).toEqual([1, 1]);
  expect(deriveMatchCountsByPlayer(state).get('a')).toBe(2);
  expect(activeSessions()).toEqual([theNight()]);
  expect(vq27Unconfirmed(theNight().matches[0]!)).toBe(false);
  expectBackupKeeps(state);
});

/**
 * In the second and third fault the service does carry out the request: once with the answer
 * thrown away, and twice with only the second answer returned. Repeating a request must therefore
 * not count a result again.
 */
const FAULTS: Record<string, Network> = {
  'is lost': noNetwork,
  'loses its answer': deliver => deliver().then(noNetwork),
  'arrives twice': deliver => deliver().then(deliver),
  'is delayed': deliver => new Promise(resolve => setTimeout(resolve, 2)).then(deliver),
  'is refused with 503': async () => refusal(503, 'service_unavailable'),
};

/** The next thing that somebody at the device would do. */
async function attend(device: VenueDevice, scores: boolean): Promise<void> {
  // Every turn begins like a reloaded page, so only what the device has stored carries over from
  // its turn before.
  device.start();
  // A new page tells the service of itself once; a short rhythm of faults would else hit the same request for ever.
  client.deviceHeartbeatAt = Number.POSITIVE_INFINITY;
  const open = inScorer();
  // The turn ends once the darts are thrown, and the confirmation waits for the next. The finished
  // but unconfirmed match thus has to survive a reload.
  if (open && !isOver(open)) return throwDarts(open);
  if (open) confirmResult();
  // A new page pulls everything, which takes nine requests in a row; its next passes take fewer.
  for (let passes = 0; passes < 8; passes += 1) if (await pass()) break;
  // Read only after the passes, which may have changed both. A held match is opened again unless
  // its result is confirmed; a new one is claimed only by a device that scores, and a claim that
  // fails is left for a later turn.
  const [held, next] = [heldMatch(), onOffer()[0]];
  if (held && !vq114ScoredMatch(held)?.vqQuickConfirmed) await m22OpenRemote(held.id);
  else if (!held && next && scores) await claimAndOpen(next).catch(() => {});
  // Waits for the requests still under way, whether they succeed or fail, so that none of them
  // ends after the next device has taken over the shared state.
  await Promise.allSettled([client.flushPromise, ...client.pendingClaimRequests.values()]);
  await new Promise(resolve => setTimeout(resolve));
}

describe('an evening of a host, two boards and a phone', () => {
  // Five faults with three rhythms make fifteen evenings.
  const cases = Object.keys(FAULTS).flatMap(fault => [7, 11, 17].map(every => [every, fault] as const));

  it.each(cases)('every %i. request %s, and every result counts once', { timeout: 30_000 }, async (every, fault) => {
    const plans = [x01('abcd'), aStage('cricket:random', 'abc')];
    const venue = await aVenue();
    await shareNight(venue, plans);
    const scorers = [await venue.addBoard(), await venue.addBoard(), await venue.addPhone()];
    const { world, host, account } = venue;
    // Strikes when the number of requests so far is a multiple of every: with 7, a count of 14 is
    // hit and 15 goes through.
    world.network = (deliver, name) => (world.requests.length % every ? deliver() : FAULTS[fault]!(deliver, name));
    // The host is started within the condition so that theNight reads its state and not that of
    // the last scorer. The limit ends an evening that gets stuck, and the comparisons below then
    // fail.
    for (let rounds = 0; rounds < 120 && !(host.start() && allNightDone(theNight())); rounds += 1) {
      await attend(host, false);
      for (const device of scorers) await attend(device, true);
    }
    world.network = deliver => deliver();
    await host.catchUp();
    const counted = standings();
    // Four players make six pairs and three make three, so nine results. More would mean that a
    // repeated request was taken for a new result.
    expect((await account.ok('GET result-submissions?state=all')).submissions).toHaveLength(9);
    expect(counted).toEqual(playedAlone(plans));
  });
});

it('of two devices that take one match, one scores it and the other is told', async () => {
  const venue = await aVenue();
  await shareNight(venue, [x01('ab')]);
  const [first, second] = [await venue.addBoard(), await venue.addBoard()];
  first.start();
  expect(await claimAndOpen(onOffer()[0]!)).toBe(true);
  // The second board has not caught up since the claim, so it still offers the match. The service
  // has to refuse it, and the refusal must leave no night behind on the board.
  second.start();
  await expect(claimAndOpen(onOffer()[0]!)).rejects.toMatchObject({ code: 'match_already_started' });
  expect(state.nights.filter(night => night.vqVenueProxy)).toEqual([]);
});

it('nothing leaves before the confirmation, and a board that is offline sends its result later', async () => {
  const venue = await aVenue();
  await shareNight(venue, [x01('ab')]);
  const board = await venue.addBoard();
  await claimAndOpen(onOffer()[0]!);
  throwDarts(inScorer()!);
  // Everything that may be sent is sent here, so a count of 0 shows that the finished match is
  // held back only for want of the confirmation.
  await board.catchUp();
  const received = async () => (await venue.account.ok('GET result-submissions?state=all')).submissions.length;
  expect(await received()).toBe(0);

  venue.world.network = noNetwork;
  confirmResult();
  await pass();
  // The reload comes while the result is still unsent, so the result has to come from what the
  // board has stored. The account asks the service past the broken network, which is why the count
  // can be read meanwhile.
  board.start();
  await pass();
  expect(await received()).toBe(0);
  venue.world.network = deliver => deliver();
  await board.catchUp();
  await venue.host.catchUp();
  expect([await received(), allNightDone(theNight())]).toEqual([1, true]);
});

it('an answer that has not changed saves and draws nothing', async () => {
  const venue = await aVenue();
  await shareNight(venue, [x01('abc')]);
  await playNext(await venue.addBoard());
  await venue.host.catchUp();
  // The spy is set after the host has caught up, so only the drain that follows is watched, for
  // which the service has nothing new.
  const draws = vi.spyOn(ops, 'm22RefreshRemoteView');
  expect(await venue.host.writes(drainQueue)).toEqual([]);
  expect(draws).not.toHaveBeenCalled();
});

it('a phone whose session has run out joins again, and its unsent result counts', async () => {
  const venue = await aVenue();
  await shareNight(venue, [x01('abc')]);
  const phone = await venue.addPhone();
  await playUnsent(venue);
  venue.world.network = deliver => deliver();
  wait(30 * DAY);
  phone.start();
  await pass();
  // The lapse of the session must not take the unsent result with it: one key still waits when the
  // phone joins again.
  expect([hasRunOut(), unsentKeys().length]).toEqual([true, 1]);
  await syncService.joinMatchPhone(phone.workspace!.code);
  await phone.catchUp();
  expect([hasRunOut(), unsentKeys()]).toEqual([false, []]);
  const { results } = await venue.account.ok('GET results');
  expect(results).toHaveLength(1);
});

it('a phone that joined an older service stays for as long as the newer one says', async () => {
  const venue = await aVenue();
  await shareNight(venue, [x01('abc')]);
  const phone = await venue.addPhone();
  // expires_at counts in seconds and DAY in milliseconds, hence the division. The session ends 23
  // days sooner than the service had said.
  client.session!.expires_at -= 23 * (DAY / 1000);
  writeSession(client.session!);
  wait(6 * DAY);
  await phone.catchUp();
  // Together with the 6 days before, 26 have passed. The shortened session lasts just long enough
  // for the catch-up between them, which must bring the later end.
  wait(20 * DAY);
  phone.start();
  expect([hasRunOut(), await pass()]).toEqual([false, true]);
});

it('after evenings without a network the league reads the same season table as the host', async () => {
  const { world, host, account } = await aVenue();
  host.start();
  world.network = noNetwork;
  // A copy of the first league under its own id, so that one of the nights belongs to another
  // league than the one compared.
  state.leagues.push({ ...state.leagues[0]!, id: 'friday', name: 'Friday' });
  const nights: [StagePlan[], NightOptions][] = [
    [[GAMES.Golf!(), GAMES['Cricket of two sides']!()], {}],
    [[x01('da')], { nightType: 'league-event', name: 'Open day' }],
    [[x01('da')], { nightType: 'standalone' }],
    [[x01('da')], { leagueId: 'friday' }],
    [[GAMES['X01 in groups with a final']!()], {}],
  ];
  for (const [plans, options] of nights) {
    const night = change(() => aLeagueNight(plans, options));
    playOut(night);
    closeNight(night);
  }
  // The host's own table is worked out before the network is back, so nothing the service says can
  // have shaped it.
  const own = aggregateLeague('all', 'all', 'all', state.leagues[0]!.id).map(row => [
    nameOf(row.playerId),
    row.seasonPoints,
    row.totalMatchWins,
  ]);
  // All four players must have a row; otherwise two empty tables would pass as equal.
  expect(own).toHaveLength(4);
  world.network = deliver => deliver();
  await host.catchUp();
  const { season } = await account.ok('GET league-dashboard');
  const rows = season.rows.map((row: Answer) => [row.displayName, row.seasonPoints, row.wins]);
  // Both lists are sorted as text, a row such as a, 3, 1 by "a,3,1". The names differ, so equal
  // rows come to the same place and the order of the tables does not matter.
  expect(rows.sort()).toEqual(own.sort());
});
