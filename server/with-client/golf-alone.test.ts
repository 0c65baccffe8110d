/** A round of Golf that the host played before its night was shared. */
import { expect, it, vi } from 'vitest';
import { nameOf, state } from '../../src/data/document';
import { change } from '../../src/data/save';
import { openNight } from '../../src/domain/open-play';
import { startGolfStage } from '../../src/games/golf/start';
import { endSession, signIn } from '../../src/sync/backend/sign-in';
import { syncService as sync } from '../../src/sync/service';
import { aLeagueNight, aStage, x01 } from '../../src/testing/nights';
import { claimAndOpen } from '../../src/venue/play/opening';
import { PASSWORD } from './device';
import { aVenue, theNight, throwDarts, VenueDevice } from './venue';

vi.mock('../../src/page/dialog');
vi.mock('../../src/page/toast');

// The golf stage is played while signed out, so the service first learns of it when the night is
// already under way.
it('is played on the host’s second tablet, too, and the next stage is open', async () => {
  const { host, account } = await aVenue('ab');
  host.start();
  await endSession();
  const night = change(() => aLeagueNight([aStage('golf', 'ab', { golfFormat: 'front9' }), x01('ab')]));
  change(() => openNight(night));
  throwDarts(startGolfStage(night, 1)!);
  await signIn(account.email, PASSWORD);
  await host.catchUp();
  await host.catchUp();
  const second = new VenueDevice().start();
  await signIn(account.email, PASSWORD);
  await second.catchUp();
  // The second tablet opens the night itself; the passes after it must not begin another golf
  // round.
  change(() => openNight(theNight()));
  await second.catchUp();
  await second.catchUp();
  // Ids are compared along with status and winner, so a replayed round with the same winner would
  // still be noticed.
  const golf = () => state.golfGames.map(({ id, status, winnerId }) => [id, status, nameOf(winnerId)]);
  const played = golf();
  expect([played.length, theNight().stagePlans![0]!.status]).toEqual([1, 'completed']);
  // The next stage can be played, on whichever device.
  await host.catchUp();
  // The host must keep the very round it played, not one that came back from the second tablet.
  expect(golf()).toEqual(played);
  // The only other stage is x01, so a match that is not golf belongs to stage 2; claiming it shows
  // that the service counts stage 1 as done.
  const next = sync.venueState().matches.find(({ gameType }) => gameType !== 'golf')!;
  expect(await claimAndOpen(next)).toBe(true);
});
