/** A device leaves one league and serves another: a tablet is lent, comes home, and its owner hosts. */
import { expect, it, vi } from 'vitest';
import { syncService as sync } from '../../src/sync/service';
import { aStage } from '../../src/testing/nights';
import { claimAndOpen } from '../../src/venue/play/opening';
import { noNetwork, pass, unsentKeys } from './device';
import { aVenue, inScorer, onOffer, shareNight, throwDarts } from './venue';

vi.mock('../../src/page/dialog');
vi.mock('../../src/page/toast');

it.each(['hears of it', 'asks', 'is home'])(
  'a board that the host has disconnected is left when it %s, also with a match half played',
  async when => {
    const venue = await aVenue();
    await shareNight(venue, [aStage('301:3', 'abc', { type: '101', roundLimit: 0 })]);
    const board = await venue.addBoard();
    const match = onOffer()[0]!;
    await claimAndOpen(match);
    await board.catchUp();
    venue.world.network = noNetwork;
    while (when !== 'asks' && !unsentKeys().length) throwDarts(inScorer()!, 1);
    await pass();
    venue.world.network = deliver => deliver();
    await venue.host.catchUp();
    const { matches, assignments } = sync.venueState();
    await sync.recoverMatch(match.id, matches.find(one => one.id === match.id)!.revision, true);
    const { deviceId, revision } = assignments.find(one => one.mode === 'board')!;
    await sync.disconnectDevice(deviceId, revision);
    board.start();
    expect(unsentKeys()).toHaveLength(when === 'asks' ? 0 : 1);
    if (when !== 'asks') await pass();
    if (when === 'is home') {
      venue.world.network = noNetwork;
      await pass();
    }
    expect([await sync.leaveBoard(), sync.sessionInfo(), unsentKeys()]).toEqual([true, null, []]);
  },
);
