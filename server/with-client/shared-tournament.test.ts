/** A live tournament belongs to its league: any tablet of the host may go on with it. */
import { expect, it, vi } from 'vitest';
import '../../src/competition/tournament';
import { tournamentPage } from '../../src/competition/tournament/detail';
import '../../src/competition/tournament-play';
import { html } from '../../src/core/markup';
import { ops } from '../../src/core/operations';
import { nameOf, state } from '../../src/data/document';
import type { TournamentRecord } from '../../src/data/records';
import { change } from '../../src/data/save';
import { newStagedEvent } from '../../src/domain/tournaments/creation';
import { offerAgain } from '../../src/domain/tournaments/event-matches';
import { rcParseAndValidateImportText } from '../../src/intake/import/import';
import { rcInstallValidatedCandidate } from '../../src/intake/import/install';
import { toast } from '../../src/page/toast';
import { signIn } from '../../src/sync/backend/sign-in';
import { syncService } from '../../src/sync/service';
import { expectBackupKeeps } from '../../src/testing/backup';
import { aPlayer } from '../../src/testing/documents';
import { aStage } from '../../src/testing/nights';
import { decide, draftStages, matchesOf, stageOf } from '../../src/testing/tournaments';
import '../../src/venue/live';
import { m22MatchPlayersLabel } from '../../src/venue/labels';
import { vq65Publish } from '../../src/venue/live/hosting/publishing';
import { leadOn } from '../../src/venue/live/hosting/taking-up';
import { elsewhereLines } from '../../src/venue/panels/elsewhere';
import { m22Remote } from '../../src/venue/record';
import { DAY, MINUTE } from '../store/times';
import { type Answer, wait } from '../testing/client';
import { PASSWORD } from './device';
import { beginTournament, hostTournament, onOffer } from './play';
import { aVenue, enterByHand, playTournament, shareNight, type Venue, VenueDevice } from './venue';

// Vitest lifts these calls above the imports, so the application's own modules get the mocked
// dialog and toast as well.
vi.mock('../../src/page/dialog');
// The last test reads the calls of this mock to learn what the host was told.
vi.mock('../../src/page/toast');

/**
 * Looked up anew at each call: `state` is that of the device at work, so a record kept from before
 * a `start` or `catchUp` may belong to another tablet. With no tournament of that name the result
 * is undefined in spite of the type, and the first property read from it throws.
 */
const cup = (name = 'Cup'): TournamentRecord => state.tournaments!.find(one => one.name === name)!;
const champion = (name?: string) => nameOf(ops.v35TournamentChampion(cup(name)));
const showHome = () => change(() => Object.assign(state.ui, { page: 'home', tournamentId: null }));

/** What everybody is shown. */
async function told({ account }: Venue, name = 'Cup'): Promise<Answer> {
  // Asks the service through the account and not through a device, so the answer does not depend
  // on whose `state` is current. The list only serves to find the event's id by its name.
  const { events } = await account.ok('GET tournaments');
  const { event } = await account.ok(`GET tournaments/${events.find((one: Answer) => one.name === name).eventId}`);
  // Without a champion in the roster the empty object leaves `champion` undefined, so the function
  // also works for an event that is still going on.
  const { displayName } = event.roster.find(({ id }: Answer) => id === event.championId) ?? {};
  return { eventId: event.eventId, revision: event.revision, status: event.status, champion: displayName };
}

/**
 * Wraps the network the world has at that moment. Requests and answers pass unchanged, and only
 * answers of 400 and above leave an entry, such as 'POST venue-matches 409'. A request that fails
 * without an answer is not listed; its error reaches the caller.
 */
const refused = async (venue: Venue, work: () => Promise<unknown>): Promise<string[]> => {
  const before = venue.world.network;
  const names: string[] = [];
  venue.world.network = async (deliver, name) => {
    const answer = await before(deliver, name);
    if (answer.status >= 400) names.push(`${name} ${answer.status}`);
    return answer;
  };
  await work();
  venue.world.network = before;
  return names;
};

/** Another tablet of the host. */
async function aTablet({ account }: Venue, backup?: string): Promise<VenueDevice> {
  // The start comes first because it makes the new tablet's `state` the current one, and the
  // backup must be installed into that. Without a backup the tablet knows only what signing in and
  // catching up bring.
  const tablet = new VenueDevice().start();
  if (backup) rcInstallValidatedCandidate(rcParseAndValidateImportText(backup));
  await signIn(account.email, PASSWORD);
  return tablet.catchUp();
}

// Four players make two semi-finals and a final, three matches in all. So 1 leaves a semi-final
// open, and 2 leaves only the final.
it.each([
  ['the first semi-final', 1],
  ['both semi-finals', 2],
])('a tablet that dies is replaced after %s, and hears of the champion when it comes back', async (_when, played) => {
  const venue = await aVenue('wxyz');
  const { host } = venue;
  host.start();
  await hostTournament('wxyz');
  showHome();
  await host.catchUp();
  const board = await venue.addBoard();

  const second = await aTablet(venue);
  // The copied venue puts the second tablet in the host's place, while the board and the account
  // stay the same. The first host does nothing from here until it comes back.
  await playTournament({ ...venue, host: second }, board, played);
  wait(4 * MINUTE);
  await second.catchUp();
  // Signing in and catching up alone do not hand over the tournament; the tablet has it only after
  // `leadOn`.
  expect(state.tournaments ?? []).toEqual([]);
  // Nobody can play on until a host does something.
  const isCalled = String(html`${elsewhereLines(m22Remote(), '', true)}`).includes('VIEW TOURNAMENT');
  // After one semi-final the other can still be played, so no call is shown. After both, the final
  // waits for a tablet of the host.
  expect(isCalled).toBe(played === 2);
  await leadOn((await told(venue)).eventId);
  await second.catchUp();
  expect(ops.v35TournamentChampion(cup())).toBeNull();
  // Results from before the takeover must come along, neither lost nor doubled.
  expect(matchesOf(cup()).filter(match => match.status === 'completed')).toHaveLength(played);
  expectBackupKeeps(state);
  // Plays what is left: 2 matches after one semi-final, 1 after both.
  await playTournament({ ...venue, host: second }, board, 3 - played);
  // Kept as a plain name now, because the next `catchUp` of the host turns `state` to the other
  // tablet.
  const won = champion();
  expect(await told(venue)).toMatchObject({ status: 'completed', champion: won });

  await host.catchUp();
  expect([cup().status, champion()]).toEqual(['completed', won]);
  // Asked once more after the old host is back, since its outdated copy must not overwrite the
  // result at the service.
  expect(await told(venue)).toMatchObject({ status: 'completed', champion: won });
});

it('what another tablet has by a backup keeps no tournament of this one back', async () => {
  const venue = await aVenue('wxyz');
  const { host } = venue;
  host.start();
  await hostTournament('wxyz');
  await host.catchUp();
  // Taken as text while the host's `state` is current, so later changes cannot reach into it.
  const backup = JSON.stringify(state);
  const { revision } = await told(venue);
  const second = await aTablet(venue, backup);
  await second.catchUp();
  // An unchanged revision shows that the tablet with the backup has published nothing of its own
  // over the host's tournament.
  expect(await told(venue)).toMatchObject({ revision });

  host.start();
  await hostTournament('wxyz', beginTournament('wxyz', { name: 'New' }));
  // The league night is on the host's screen, and all three go on.
  await shareNight(venue, [aStage('501', 'wx')]);
  expect(await refused(venue, () => host.catchUp())).toEqual([]);
  const board = await venue.addBoard();
  // Three matches for each of the two tournaments and one between w and x in the league night: 3 +
  // 3 + 1 = 7.
  await playTournament(venue, board, 7);
  // Tournament matches that end in the background must not take the screen away from the league
  // night.
  expect(state.ui.page).toBe('current');
  expect([cup().status, cup('New').status]).toEqual(['completed', 'completed']);
  expect(await told(venue)).toMatchObject({ champion: champion() });
  expect(await told(venue, 'New')).toMatchObject({ champion: champion('New') });
});

it('the draw may be revealed on one tablet, and the first matches come from another', async () => {
  const venue = await aVenue('wxyz');
  const { host } = venue;
  host.start();
  await vq65Publish(beginTournament('wxyz'));
  showHome();
  await host.catchUp();
  const { eventId } = await told(venue);
  await aTablet(venue);
  // The published event stands at revision 1 and each reveal raises it by one, so the requests
  // have to go out one after another, each naming the revision the one before has left.
  for (const expectedRevision of [1, 2, 3, 4]) {
    await syncService.tournamentRequest(`${eventId}/reveal`, 'POST', { expectedRevision });
  }
  await host.catchUp();
  // Sorted, because the order in which the two matches are offered does not matter here.
  expect(onOffer().map(m22MatchPlayersLabel).sort()).toEqual(['w vs x', 'y vs z']);
});

it('a tournament’s page offers none of its matches before the draw is known', async () => {
  const venue = await aVenue('wxyz');
  const { host } = venue;
  host.start();
  await vq65Publish(beginTournament('wxyz'));
  // Nothing has been revealed, so a match sent now would be refused by the service and show up in
  // this list.
  expect(await refused(venue, () => host.catchUp())).toEqual([]);
});

it.each([
  ['one has ended', false],
  ['the final of one was corrected', true],
])('a tablet that was away for weeks hears that %s', async (_news, isCorrected) => {
  const venue = await aVenue('wxyz');
  const { host, account } = venue;
  host.start();
  await hostTournament('wxyz');
  await host.catchUp();
  const board = await venue.addBoard();
  const away = await aTablet(venue);
  // Leading on gives the second tablet its own copy of the tournament, which is then out of date
  // while the host plays to the end.
  await leadOn((await told(venue)).eventId);
  await away.catchUp();
  await playTournament(venue, board, 3);
  if (isCorrected) {
    // In this case the tablet first hears of the original champion, so the correction has to
    // replace a result it already holds as final.
    await away.catchUp();
    const final = matchesOf(cup()).at(-1)!;
    // Picks the loser: if the winner has index 0 the expression gives 1, and if the winner has
    // index 1 it gives 0.
    await enterByHand(venue, final.venueCanonicalId!, final.playerIds.indexOf(final.winnerId!) ? 0 : 1, 'amend');
  }
  const won = champion();
  wait(20 * DAY);
  away.start();
  await signIn(account.email, PASSWORD);
  await away.catchUp();
  expect([cup().status, champion()]).toEqual(['completed', won]);
});

it('one that ended long ago is told no more, and comes back to no device after an update', async () => {
  const venue = await aVenue('wxyz');
  const { host, account, world } = venue;
  host.start();
  await hostTournament('wxyz');
  await host.catchUp();
  await playTournament(venue, await venue.addBoard(), 3);
  await host.catchUp();
  expect(await told(venue)).toMatchObject({ status: 'completed' });
  // As an earlier version has left it.
  const key = 'vq.tournament-access.host.v1';
  const [[id, entry]] = Object.entries<Answer>(JSON.parse(host.storage.getItem(key)!)) as [[string, Answer]];
  // JSON leaves out a field that is undefined, so the entry is stored without `said`. This has to
  // happen before `host.start()`, which runs the application on what is stored.
  host.storage.setItem(key, JSON.stringify({ [id]: { ...entry, said: undefined } }));
  wait(30 * DAY);
  host.start();
  await signIn(account.email, PASSWORD);
  // Emptied after signing in, so that only the requests of the catch-up are counted.
  world.requests.length = 0;
  await host.catchUp();
  expect(world.requests.filter(name => name.includes('tournaments'))).toEqual([]);
  expect((await account.ok('GET venue-state')).matches).toEqual([]);
});

it('a tablet that has not heard of the newest players yet may lead their tournament on', async () => {
  const venue = await aVenue('wx');
  const { host } = venue;
  // Set up while the league has only w and x; y and z are added on the host afterwards.
  const second = await aTablet(venue);
  host.start();
  change(() => state.players.push(aPlayer('y'), aPlayer('z')));
  await hostTournament('wxyz');
  await host.catchUp();
  const board = await venue.addBoard();
  await playTournament(venue, board, 1);
  second.start();
  await leadOn((await told(venue)).eventId);
  await second.catchUp();
  // The names can only be resolved if the two new players have arrived together with the
  // tournament.
  expect(cup().playerIds!.map(nameOf)).toEqual([...'wxyz']);
  // The league's record of a tournament has no darts.
  expect(matchesOf(cup()).find(match => match.winnerId)!.engine).toHaveProperty('marks');
  await playTournament({ ...venue, host: second }, board, 2);
  expect(await told(venue)).toMatchObject({ status: 'completed', champion: champion() });
});

it('a match begun on a tablet alone is not lost when another one leads on meanwhile', async () => {
  const venue = await aVenue('wxyz');
  const { host } = venue;
  host.start();
  const made = beginTournament('wxyz');
  const [match] = matchesOf(made);
  // Opened on the host's tablet before the tournament is shared, so this match is under way there
  // and not on a board.
  ops.rcOpenTournamentMatch(made.id, stageOf(made, match!).id, match!.id);
  await hostTournament('wxyz', made);
  await host.catchUp();
  const board = await venue.addBoard();

  const second = await aTablet(venue);
  await leadOn((await told(venue)).eventId);
  await second.catchUp();
  // Exactly one match can be offered again, the one opened on the other tablet. With none, `match`
  // gives null and the check fails.
  expect(String(tournamentPage(cup())).match(/data-offer-again/g)).toHaveLength(1);
  await playTournament({ ...venue, host: second }, board, 1);
  const again = matchesOf(cup())[0]!;
  change(() => offerAgain(again, cup(), stageOf(cup(), again)));
  await second.catchUp();

  host.start();
  const own = matchesOf(cup())[0]!;
  // Meanwhile the first tablet finishes its own copy of the match, with x as the winner, although
  // the second has offered it again.
  change(() => decide(cup(), own, own.playerIds[1]));
  await host.catchUp();
  await second.catchUp();
  const first = () => nameOf(matchesOf(cup())[0]!.winnerId);
  expect(first()).toBe('x');
  // One semi-final came from a board and the other from the first tablet, so only the final is
  // left.
  await playTournament({ ...venue, host: second }, board, 1);
  await host.catchUp();
  expect([first(), cup().status]).toEqual(['x', 'completed']);
  expect(await told(venue)).toMatchObject({ status: 'completed', champion: champion() });
});

it.each([
  ['the final', 'wxyz', [{ type: 'semi-final' }, { type: 'final' }], 2],
  ['a stage in which somebody has a bye', 'uvwxyz', [{ type: 'groups', groupCount: 3 }, { type: 'knockout' }], 3],
])('a corrected result sends another player into %s, on every tablet', async (_stage, players, types, matches) => {
  const venue = await aVenue(players);
  const { host } = venue;
  host.start();
  const stages = draftStages(types.map(type => ({ ...type, gameChoice: 'cricket:0', advancePerGroup: 1 })));
  const playerIds = [...players];
  const made = newStagedEvent({ name: 'Cup', playerIds, seedOrder: playerIds, seeding: 'list', stages });
  change(() => state.tournaments!.push(made));
  await hostTournament(players, made);
  await host.catchUp();
  await playTournament(venue, await venue.addBoard(), matches);
  const [first] = matchesOf(cup());
  const other = first!.playerIds.find(id => id !== first!.winnerId)!;
  // The amendment gives the first match to its former loser, after the next stage has already been
  // filled with the former winner.
  await enterByHand(venue, first!.venueCanonicalId!, first!.playerIds.indexOf(other), 'amend');
  await host.catchUp();
  expect(matchesOf(cup(), 1)[0]!.playerIds).toContain(other);
  expect(m22MatchPlayersLabel(onOffer()[0]!)).toContain(other);
});

it('two tablets that have decided a match differently come to one result, and the other is named', async () => {
  const venue = await aVenue('wxyz');
  const { host } = venue;
  host.start();
  await hostTournament('wxyz');
  await host.catchUp();
  const second = await aTablet(venue, JSON.stringify(state));
  // The order matters: the host's result for w reaches the service first, and the second tablet
  // then arrives with x.
  for (const [device, winner] of [
    [host, 0],
    [second, 1],
  ] as const) {
    device.start();
    const match = matchesOf(cup())[0]!;
    // Both tablets change the logo, but only the second sets a date: spreading 0 adds nothing,
    // spreading the object adds the field.
    change(() => Object.assign(cup(), { logoData: `logo ${winner}`, ...(winner && { date: '2026-01-02' }) }));
    change(() => decide(cup(), match, match.playerIds[winner]));
    await device.catchUp();
  }
  // For the match the result that came first counts, for the logo the later change.
  expect([nameOf(matchesOf(cup())[0]!.winnerId), cup().logoData]).toEqual(['w', 'logo 1']);
  expect(vi.mocked(toast).mock.lastCall).toEqual([
    'w vs x: what another device of the host has entered counts.',
    'warn',
  ]);
  // What only one of them has changed holds.
  await host.catchUp();
  expect([nameOf(matchesOf(cup())[0]!.winnerId), cup().date]).toEqual(['w', '2026-01-02']);
});
