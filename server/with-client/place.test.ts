import { expect, it, vi } from 'vitest';
import { isBoardDevice } from '../../src/domain/nights/shared-night';
import { signIn } from '../../src/sync/backend/sign-in';
import { syncService as sync } from '../../src/sync/service';
import { aCopiedVenue } from './copies';
import { PASSWORD } from './device';

vi.mock('../../src/page/dialog');
vi.mock('../../src/page/toast');

it('a tablet that was a board in the older copy, and is the host’s since, can begin a night', async () => {
  const venue = await aCopiedVenue('ab');
  const tablet = await venue.addBoard();
  venue.copy();
  tablet.start();
  await sync.leaveBoard();
  await signIn(venue.account.email, PASSWORD);
  await tablet.catchUp();
  expect(isBoardDevice()).toBe(false);
  venue.putBack();
  await venue.wake(tablet);
  await tablet.catchUp();
  expect(isBoardDevice()).toBe(false);
});

it('a board that was paired anew since the older copy, and left then, can begin a night', async () => {
  const venue = await aCopiedVenue('ab');
  const tablet = await venue.addBoard();
  venue.copy();
  tablet.start();
  await sync.leaveBoard();
  await venue.addBoard(tablet, 0);
  venue.putBack();
  await venue.hearOfIt(tablet);
  await sync.leaveBoard();
  await signIn(venue.account.email, PASSWORD);
  await tablet.catchUp();
  expect(isBoardDevice()).toBe(false);
});
