/** Two tablets of the host change the league in turn, and any copy of its data is put back at any time. */
import { expect, it, vi } from 'vitest';
import { state } from '../../src/data/document';
import type { Id, NightRecord, PlayerRecord } from '../../src/data/records';
import { change } from '../../src/data/save';
import { vq17SetPlayerActive } from '../../src/roster/removal';
import { syncService as sync } from '../../src/sync/service';
import { seeded } from '../../src/testing/games/matches';
import { x01 } from '../../src/testing/nights';
import { MINUTE } from '../store/times';
import { type Answer, wait } from '../testing/client';
import { aCopiedVenue, aSecondHost } from './copies';
import { rename, settle } from './device';
import { ASKED_FOR } from './storm/seeds';
import { shareNight } from './venue';

vi.mock('../../src/page/dialog');
vi.mock('../../src/page/toast');

/**
 * Brings a local night to the service's two words, so that both sides can be compared directly.
 */
const standing = ({ status }: NightRecord) => (status === 'active' ? 'open' : 'completed');
/**
 * Looked up by the service's id at every use, since the running tablet changes and a restored copy
 * replaces the records.
 */
const playerOf = (id: Id) => state.players.find(player => player.id === sync.localPlayerIdForCanonical(id))!;
const nightOf = (id: Id) => state.nights.find(night => sync.nightSyncEntry(night.id)?.canonicalId === id)!;
const statusOf = ({ active }: PlayerRecord) => (active === false ? 'archived' : 'active');

/**
 * Seeds asked for replace the usual three, so a failed run can be repeated alone.
 */
const SEEDS = ASKED_FOR.length ? ASKED_FOR : [1, 2, 3];

it.each(SEEDS)('whoever spoke last holds in the end: seed %i', { timeout: 120_000 }, async seed => {
  // Every choice below is drawn from this one generator, so a seed gives the same course of events
  // each time.
  const chance = seeded(seed);
  const below = (limit: number) => Math.floor(chance() * limit);
  const venue = await aCopiedVenue('abc');
  await shareNight(venue, [x01('ab')], { name: 'One' });
  await shareNight(venue, [x01('bc')], { name: 'Two' });
  const devices = [venue.host, await aSecondHost(venue)];
  const players = ['a', 'b', 'c'].map(name => state.players.find(player => player.displayName === name)!.id);
  const ids = players.map(id => sync.playerCanonicalId(id)!);
  const nights = state.nights.map(night => sync.nightSyncEntry(night.id)!.canonicalId!);
  /** A record has one revision: who changes one part of it has the say on the others, too. */
  const expected = new Map<Id, { name?: string; status?: string }>();
  // Used as the message of the comparisons, so a failure lists the steps that led to it.
  const trail: string[] = [];
  const copies: number[] = [];

  // Each entry makes one change on the running tablet and notes what must hold in the end. A later
  // change replaces the record's whole entry.
  const word: ((id: Id, night: Id, step: number) => void)[] = [
    (id, _night, step) => {
      rename(playerOf(id).id, `N${step}`);
      expected.set(id, { name: `N${step}` });
    },
    id => {
      // Reads the state as this tablet shows it and turns it round, so each call is a real change.
      const isActive = statusOf(playerOf(id)) === 'active';
      change(() => void vq17SetPlayerActive(playerOf(id).id, !isActive));
      expected.set(id, { status: isActive ? 'archived' : 'active' });
    },
    (_id, id) => {
      const night = nightOf(id);
      const isOpen = night.status === 'active';
      const end = isOpen
        ? { status: 'complete', completedAt: '2026-03-05T22:00:00.000Z' }
        : { status: 'active', completedAt: null };
      change(() => Object.assign(night, end));
      expected.set(id, { status: standing(night) });
    },
  ];
  for (let step = 0; step < 14; step += 1) {
    // Pauses of 0, 1 or 2 minutes, so changes may also fall on the same moment.
    wait(below(3) * MINUTE);
    // 0 takes a copy and 1 puts one back. From 2 to 5 a player is renamed, 6 switches active and
    // archived, 7 closes or reopens a night. A 1 with no copy yet becomes a rename.
    const what = below(8);
    if (what === 0) {
      venue.copy(step);
      copies.push(step);
    } else if (what === 1 && copies.length) venue.putBack(copies[below(copies.length)]);
    else {
      const [device, at, kind] = [below(2), below(3), Math.max(0, what - 5)];
      // The tablet wakes before it changes anything and settles afterwards, so the words are
      // spoken strictly one after another.
      await venue.wake(devices[device]!);
      // Records 0 and 2 both point to the first night, record 1 to the second.
      word[kind]!(ids[at]!, nights[at % 2]!, step);
      await settle();
      trail.push(`tablet ${device}, record ${at}: ${kind}`);
      continue;
    }
    trail.push(what ? 'put back' : 'copy');
  }

  // Two rounds, because the first tablet can receive what the second still had to send only on its
  // next turn.
  for (const device of [...devices, ...devices]) await venue.wake(device);
  const { players: rows }: Answer = await venue.account.ok('GET sync/players');
  const { leagueNights }: Answer = await venue.account.ok('GET league-nights');
  const held: Answer = Object.fromEntries([
    ...rows.map((row: Answer) => [row.organizationPlayerId, { name: row.displayName, status: row.status }]),
    ...leagueNights.map((row: Answer) => [row.id, { status: row.status }]),
  ]);
  // A partial match, since records that were not touched have no entry and others name only the
  // part last changed.
  expect(held, trail.join('\n')).toMatchObject(Object.fromEntries(expected));
  // Three players and two nights; a restored copy that was sent as new would add a sixth.
  expect(Object.keys(held)).toHaveLength(5);
  for (const device of devices) {
    await device.catchUp();
    const shown = Object.fromEntries([
      ...ids.map(id => [id, { name: playerOf(id).displayName, status: statusOf(playerOf(id)) }]),
      ...nights.map(id => [id, { status: standing(nightOf(id)) }]),
    ]);
    // Here the match is exact: both tablets must show the service's full picture, not only the
    // parts that were changed.
    expect(shown, trail.join('\n')).toEqual(held);
  }
});
