/*
 * Checks whether a tablet counts as a board after the service has gone back to an older copy of
 * its data. Three tests copy the data while the tablet is a board and let it leave before the copy
 * is put back; in the other one the host gives it a board afterwards. `isBoardDevice` and `sync`
 * speak for the device that runs, so the tablet has to be started or woken before either is used.
 */
import { expect, it, vi } from 'vitest';
import { sharedPlay } from '../../src/domain/match/result/shared';
import { isBoardDevice } from '../../src/domain/nights/shared-night';
import { signIn } from '../../src/sync/backend/sign-in';
import { client } from '../../src/sync/memory';
import { syncService as sync } from '../../src/sync/service';
import type { Answer } from '../testing/client';
import { aCopiedVenue, aSecondHost } from './copies';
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

it('a tablet whose data were cleared after its time as a board is not taken for it at its first sign-in', async () => {
  const venue = await aCopiedVenue('ab');
  const tablet = await venue.addBoard();
  venue.copy();
  tablet.start();
  await sync.leaveBoard();
  // With its data cleared, the tablet has nothing of its own left to set against the copy, which
  // still has it as a board.
  sharedPlay.startOver();
  venue.putBack();
  await signIn(venue.account.email, PASSWORD);
  await tablet.catchUp();
  expect(isBoardDevice()).toBe(false);
});

it('a tablet of the host that another one has put at a board since the older copy stays there', async () => {
  const venue = await aCopiedVenue('ab');
  const tablet = await aSecondHost(venue);
  venue.copy();
  await tablet.catchUp();
  const { id } = client.side.device!;
  venue.putBack();
  const { boards, assignments } = await venue.account.ok('GET venue-state');
  // The revision is read after the copy is back, as the assignment has to name the one that the
  // service holds now.
  const { revision } = assignments.find((one: Answer) => one.deviceId === id);
  const place = { mode: 'board', boardId: boards[0].id, expectedRevision: revision };
  await venue.account.ok(`PUT devices/${id}/assignment`, place);
  await venue.wake(tablet);
  expect(isBoardDevice()).toBe(true);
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
