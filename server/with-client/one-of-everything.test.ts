/** Tablets come and go, get old backups and play alone, and any copy of the league's data is put back at any time. */
import { expect, it, vi } from 'vitest';
import { clock, nowISO, today } from '../../src/core/clock';
import { ops } from '../../src/core/operations';
import { state } from '../../src/data/document';
import type { PlayerId } from '../../src/data/records';
import { change } from '../../src/data/save';
import { workspaceService } from '../../src/data/workspace-service';
import { stageConfig } from '../../src/domain/nights/stages/config';
import { createGuestPlayer } from '../../src/domain/players/record';
import { DEFAULT_LEAGUE_ID } from '../../src/intake/defaults/initial';
import { rcParseAndValidateImportText } from '../../src/intake/import/import';
import { rcInstallValidatedCandidate } from '../../src/intake/import/install';
import { endSession, signIn } from '../../src/sync/backend/sign-in';
import { syncService as sync } from '../../src/sync/service';
import { sharedPlayerId } from '../../src/sync/side';
import { seeded } from '../../src/testing/games/matches';
import { DAY, MINUTE } from '../store/times';
import { type Answer, wait } from '../testing/client';
import { aCopiedVenue, aSecondHost, shownHere } from './copies';
import { finish, names, noNetwork, PASSWORD, pass, rename, settle } from './device';
import { ASKED_FOR } from './storm/seeds';
import { VenueDevice } from './venue';

vi.mock('../../src/page/dialog');
vi.mock('../../src/page/toast');

/**
 * A backup takes the same way as an imported text: it is parsed and validated first, and only the
 * validated candidate is installed.
 */
const restore = (backup: string) => rcInstallValidatedCandidate(rcParseAndValidateImportText(backup));
/** Seeds that go wrong with a fault that there once was. A test of its own beside this one holds each fault, too. */
const KEPT: [number, string][] = [
  [2, 'a tablet that had stood at a board for weeks lacked an evening'],
  [13, 'a tablet with a backup doubled the players of a league that it visited'],
  [604, 'a tablet that stood at a board forgot whom it had renamed before'],
  [17, 'a look at a night doubled it, before the tablet with a backup had met its league'],
];

/**
 * Each choice of the walk draws from the one generator made of the seed, so a failing seed can be
 * run again. An added, removed or reordered draw sends the later steps elsewhere, and the seeds in
 * `KEPT` would then no longer lead to what they are kept for.
 */
async function expectOneOfEverything(seed: number): Promise<void> {
  const chance = seeded(seed);
  const below = (limit: number) => Math.floor(chance() * limit);
  // An empty list gives undefined in spite of the type, so callers look at the length before they
  // draw.
  const one = <T>(things: readonly T[]): T => things[below(things.length)]!;
  const venue = await aCopiedVenue('abc');
  const { email, organizationId } = venue.account;
  const devices = [venue.host, await aSecondHost(venue)];
  /** The name of each, whoever has given it last. */
  const players = new Map<unknown, string>();
  // The key is the shared id, as the same player can be renamed on several tablets: a later name
  // then replaces the earlier one instead of standing beside it.
  const namePlayer = (id: PlayerId, name: string) => players.set(sharedPlayerId(id), name);
  venue.host.start();
  for (const { id, displayName } of state.players) namePlayer(id, displayName);
  /** And when each was played. */
  const nights = new Map<string, number>();
  const backups: string[] = [];
  const trail: string[] = [];
  const copies: string[] = [];

  // The name is what identifies a night in `nights`, so it has to be new at each step, and made of
  // word characters alone, or `playedHere` cannot read it back.
  function play(name: string): void {
    const ids = state.players.slice(0, 2).map(({ id }) => id);
    const options = { name, leagueId: DEFAULT_LEAGUE_ID, scoringLocation: 'boards' };
    const night = change(() => ops.startNight(today(), [stageConfig('501', ids, 1)], options));
    finish(night.matches[0]!);
    if (below(2)) change(() => Object.assign(night, { status: 'complete', completedAt: nowISO() }));
    nights.set(name, clock.now());
  }
  /** From the first ended night that a device has, it has every one. A new tablet gets those of two weeks, and open ones. */
  const since = new Map<VenueDevice, number>();
  // A line such as "N3: complete, 1 played" gives "N3". A night that is listed without its match,
  // or with the match twice, does not fit the pattern and drops out.
  const playedHere = (status = '.*') =>
    shownHere().nights.flatMap(night => new RegExp(`^(\\w+): ${status}, 1 played$`).exec(night)?.[1] ?? []);
  // This reads what is shown now, and the argument is only the key, so the device has to be the
  // one that runs. With no ended night the minimum is Infinity, and a night that is deleted from
  // `nights` counts as Infinity too, so neither sets a date.
  const noteNights = (device: VenueDevice) =>
    since.set(device, Math.min(...playedHere('complete').map(name => nights.get(name) ?? Number.POSITIVE_INFINITY)));
  /** Tablets that score, until somebody takes them home. */
  const atBoards = new Set<VenueDevice>();
  const wake = async (device: VenueDevice) => {
    // `delete` is true only for a tablet that stood at a board, so leaving happens once. It hears
    // from the service and leaves before it is woken as an ordinary tablet.
    if (atBoards.delete(device)) {
      await venue.hearOfIt(device);
      await sync.leaveBoard();
    }
    return venue.wake(device);
  };
  const wakeForAMoment = async (device: VenueDevice) => {
    const { network } = venue.world;
    // Only registration and tokens get through, so the tablet is awake but neither gives nor gets
    // any data. The swap comes before the start, and the former network is back before the next
    // device has its turn.
    venue.world.network = (deliver, name) => (/devices\/register|token/.test(name) ? deliver() : noNetwork());
    device.start();
    await pass();
    venue.world.network = network;
  };
  // The sign-in acts on the device that runs, so the callers start the tablet before they come
  // here.
  const join = async (tablet: VenueDevice) => {
    await signIn(email, PASSWORD);
    devices.push(await tablet.catchUp());
    noteNights(tablet);
  };
  /** Without a device, somebody comes with a new tablet, or the service is stopped. */
  const atTheService: Record<string, (name: string) => unknown> = {
    copy(name) {
      venue.copy(name);
      copies.push(name);
    },
    /** One tablet plays on. The others stand at a board, or are awake for a moment only. */
    async 'weeks pass'(name) {
      const host = one(devices);
      for (const week of [1, 2, 3]) {
        // Three rounds of 8 days make 24, which is more than the two weeks of ended nights that a
        // new tablet gets.
        wait(8 * DAY);
        await wake(host);
        play(`${name}week${week}`);
        await settle();
        for (const other of devices.filter(device => device !== host)) {
          await (atBoards.has(other) ? venue.hearOfIt(other) : wakeForAMoment(other));
        }
      }
      // The other tablets ran last, so the host is started again before its nights are noted.
      host.start();
      noteNights(host);
    },
    'put back': () => copies.length && venue.putBack(one(copies)),
    async 'new tablet'() {
      if (devices.length > 3) return;
      const tablet = new VenueDevice().start();
      if (backups.length && below(2)) restore(one(backups));
      await join(tablet);
    },
    async 'a visitor plays, and signs in'(name) {
      if (devices.length > 3) return;
      const { players: rows }: Answer = await venue.account.ok('GET sync/players');
      const tablet = new VenueDevice('').start();
      if (backups.length && below(2)) restore(one(backups));
      // The league's players are put in place first, the night is played while nobody is signed
      // in, and only `join` then brings both to the league.
      workspaceService().retainPlayers(organizationId, rows);
      sync.restoreRetainedPlayers();
      tablet.start();
      play(name);
      await join(tablet);
    },
  };
  const onTablet: Record<string, (name: string, tablet: VenueDevice) => unknown> = {
    // The state is turned into text at once, so later changes do not reach the backup. `import`
    // may put it on another tablet, many steps later.
    backup: () => backups.push(JSON.stringify(state)),
    async import() {
      if (!backups.length) return;
      restore(one(backups));
      // "View League Night", before the league has said who is who.
      if (below(2)) await sync.refreshRecovery();
    },
    async 'new player'(name) {
      const player = createGuestPlayer({ displayName: name });
      change(() => void state.players.push(player));
      await settle();
      namePlayer(player.id, name);
    },
    rename(name) {
      const { id } = one(state.players);
      namePlayer(id, name);
      rename(id, name);
    },
    async 'stand at a board'(label, tablet) {
      // The count from before the new board serves twice: with two boards there, the new one gets
      // sort order 3, and `addBoard` gets 2, its place in a list that starts at 0.
      const { boards }: Answer = await venue.account.ok('GET venue-state');
      await venue.account.ok('POST boards', { label, status: 'active', sortOrder: boards.length + 1 });
      await endSession();
      await venue.addBoard(tablet, boards.length);
      atBoards.add(tablet);
    },
    async delete() {
      const { leagueNights }: Answer = await venue.account.ok('GET league-nights');
      // The league may have lost one that a sleeping tablet brings back.
      const row = nights.size && leagueNights.find((night: Answer) => night.name === one([...nights.keys()]));
      if (!row) return;
      // The night leaves `nights` only after the deletion has gone through, and without a fitting
      // row nothing is expected to change.
      await sync.deleteLeagueNight(row.id, row.revision);
      nights.delete(row.name);
    },
    play,
    'play again': play,
    async 'play signed out'(name) {
      await endSession();
      play(name);
      await signIn(email, PASSWORD);
    },
  };
  // There are 14 moves with equal chances. As `play` is listed under two names, it comes up 2
  // times in 14.
  const moves = [...Object.entries(atTheService), ...Object.entries(onTablet)];
  for (let step = 0; step < 14; step += 1) {
    wait(below(3) * MINUTE);
    const [what, move] = one(moves);
    const at = below(devices.length);
    if (what in onTablet) await wake(devices[at]!);
    trail.push(`${step}: ${what in onTablet ? `tablet ${at}, ` : ''}${what}`);
    await move(`N${step}`, devices[at]!);
    if (!(what in onTablet)) continue;
    await settle();
    noteNights(devices[at]!);
  }

  // One round is not enough: what the last device brings to the league in the first round reaches
  // the first device only in the second.
  for (const device of [...devices, ...devices]) await wake(device);
  const { players: rows }: Answer = await venue.account.ok('GET sync/players');
  const { leagueNights }: Answer = await venue.account.ok('GET league-nights');
  const nameOf = ({ displayName, name }: Answer) => displayName ?? name;
  const wanted = [[...players.values()].sort(), [...nights.keys()].sort()];
  // Sorted lists are compared, not sets, so a doubled player or night fails as surely as a lost
  // one.
  const held = [rows.map(nameOf).sort(), leagueNights.map(nameOf).sort()];
  expect(held, trail.join('\n')).toEqual(wanted);
  for (const device of devices) {
    await device.catchUp();
    // Every night has to be listed, but its match has to show only from the device's `since` on.
    // If that is the time of N4, the match of N2 may be lacking; with Infinity, each of them may.
    const lacking = [...nights].filter(([name, at]) => at >= since.get(device)! && !playedHere().includes(name));
    expect([names(), shownHere().nights.length, lacking], trail.join('\n')).toEqual([wanted[0], nights.size, []]);
  }
}

it.each(KEPT)(
  'the league holds one of everything after seed %i, with which %s',
  { timeout: 120_000 },
  expectOneOfEverything,
);
it.each(ASKED_FOR)(
  'the league holds one of everything, and everybody shows it: seed %i',
  { timeout: 120_000 },
  expectOneOfEverything,
);
