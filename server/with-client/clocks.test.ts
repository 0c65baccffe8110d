/** The devices of a venue, whose clocks differ. */
import { expect, it, vi } from 'vitest';
import '../../src/competition/tournament-play';
import { drainQueue } from '../../src/sync/queue/drain';
import { syncService as sync } from '../../src/sync/service';
import { x01 } from '../../src/testing/nights';
import { m22VenuePanel } from '../../src/venue/panels/panel';
import { claimAndOpen } from '../../src/venue/play/opening';
import { wait } from '../testing/client';
import { noNetwork, settle, unsentKeys } from './device';
import { aVenue, confirmResult, inScorer, onOffer, shareNight, throwDarts } from './venue';

vi.mock('../../src/page/dialog');
vi.mock('../../src/page/toast');

const HOUR = 3_600_000;
/**
 * Twelve pairs, four hosts with three boards each. The extremes are three hours either way for the
 * host and 400 days, or 34,560,000,000 ms, for the board.
 */
const CLOCKS = [0, -2000, 3 * HOUR, -3 * HOUR].flatMap(host => [0, 2000, 400 * 24 * HOUR].map(board => [host, board]));

it.each(CLOCKS)('a host %i ms ahead hears of a board %i ms ahead, and of its silence', async (host, board) => {
  const venue = await aVenue();
  venue.host.ahead = host!;
  await shareNight(venue, [x01('abc')]);
  const tablet = await venue.addBoard();
  // A device's `ahead` counts only from its next start, so it is set before one.
  tablet.ahead = board!;
  await tablet.catchUp();
  await claimAndOpen(onOffer()[0]!);
  tablet.start();
  await drainQueue();
  const seen = async () => {
    venue.host.start();
    await drainQueue();
    return String(m22VenuePanel()).includes('offline, match in progress');
  };
  expect(await seen()).toBe(false);
  // The tablet makes no request from here on, as the host is the running device. After 200 seconds
  // it still counts as present, after 220 as offline, whatever the two clocks say.
  wait(200_000);
  expect(await seen()).toBe(false);
  wait(20_000);
  expect(await seen()).toBe(true);
});

it.each(['by itself', 'when it is asked to'])(
  'a result that got no answer goes again %s, whatever the clock has been set to',
  async how => {
    const venue = await aVenue();
    await shareNight(venue, [x01('ab')]);
    const board = await venue.addBoard();
    await claimAndOpen(onOffer()[0]!);
    throwDarts(inScorer()!);
    venue.world.network = noNetwork;
    confirmResult();
    await drainQueue();
    expect(unsentKeys()).toHaveLength(1);
    venue.world.network = deliver => deliver();
    // Three hours back: a time for the next try that was noted by the old clock would lie far
    // beyond the five passes of 61 seconds that settle makes, and settle throws if a row is left.
    board.ahead = -3 * HOUR;
    board.start();
    if (how === 'by itself') await settle();
    else await sync.flushResults();
    expect(unsentKeys()).toEqual([]);
  },
);
