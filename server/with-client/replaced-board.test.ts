/** A board's tablet died, another has taken its place, and then the old one comes back with a finished match. */
import { expect, it, vi } from 'vitest';
import '../../src/competition/tournament-play';
import { isOver } from '../../src/domain/match/result/shared';
import { registrationService, syncService as sync } from '../../src/sync/service';
import { aStage } from '../../src/testing/nights';
import { nextStepOf } from '../../src/venue/panels/lists';
import { claimAndOpen } from '../../src/venue/play/opening';
import { m22Remote } from '../../src/venue/record';
import { noNetwork, pass, settle, unsentKeys } from './device';
import { aVenue, confirmResult, inScorer, onOffer, shareNight, throwDarts } from './venue';

// Vitest hoists these calls above the imports, so the modules imported above already get the
// mocked dialog and toast.
vi.mock('../../src/page/dialog');
vi.mock('../../src/page/toast');

/**
 * Leaves the old board with one unsent key, after its match has been taken from it and its device
 * disconnected. With 2000 turns the match is over and gets confirmed; with 40 it stays half
 * played, isOver skips the confirmation, and the match still waits to be sent.
 */
async function aReplacedBoard(turns = 2000) {
  const venue = await aVenue();
  await shareNight(venue, [aStage('301:3', 'abc', { type: '101', roundLimit: 0 })]);
  const old = await venue.addBoard();
  const match = onOffer()[0]!;
  await claimAndOpen(match);
  await old.catchUp();
  venue.world.network = noNetwork;
  throwDarts(inScorer()!, turns);
  const localId = inScorer()!.id;
  if (isOver(inScorer()!)) confirmResult();
  await pass();
  expect(unsentKeys()).toHaveLength(1);
  venue.world.network = deliver => deliver();

  // The host catches up first, because recoverMatch and disconnectDevice each take a revision, and
  // both are read from what it has just heard.
  await venue.host.catchUp();
  const { matches, assignments } = sync.venueState();
  const { deviceId, boardId, revision } = assignments.find(one => one.mode === 'board')!;
  await sync.recoverMatch(match.id, matches.find(one => one.id === match.id)!.revision, true);
  await sync.disconnectDevice(deviceId, revision);
  // A function, so that each test asks for the code when it pairs and not while the board is being
  // replaced.
  const codeFor = async () => {
    const link = { kind: 'board_pair', scopeType: 'board', scopeKey: boardId, label: 'Board' };
    return (await venue.account.ok('POST registration/links', link)).code;
  };
  return { ...venue, old, match, localId, codeFor };
}

it.each(['first delivers', 'is first paired anew'])('and %s', async order => {
  const { account, old, match, localId, codeFor } = await aReplacedBoard();
  old.start();
  const delivered = () => sync.resultStatus(localId)?.approvalState === 'reconciled';
  if (order === 'first delivers') {
    // The pass answers false because the connection has ended, yet the waiting result is gone from
    // the queue and counts as reconciled.
    expect(await pass()).toBe(false);
    expect([unsentKeys(), delivered(), sync.boardConnectionInfo().status]).toEqual([
      [],
      true,
      'Connection ended · ask the host to reconnect',
    ]);
    // It hears no more of the night, whose match it still holds for its own.
    const row = String(nextStepOf(m22Remote().matches.find(({ id }) => id === match.id)!, ''));
    expect([row.includes('PLAY HERE'), row.includes('Syncing results…')]).toEqual([false, false]);
  }
  await registrationService.pair(await codeFor(), 'Tablet');
  await settle();
  expect([unsentKeys(), delivered()]).toEqual([[], true]);
  // Reconciled here means settled, not counted: the match was recovered, so its result is absent
  // from the list.
  expect((await account.ok('GET results')).results).toEqual([]);

  await claimAndOpen(onOffer().find(({ id }) => id !== match.id)!);
  throwDarts(inScorer()!);
  confirmResult();
  await settle();
  // Exactly one shows both that the newly paired board counts again and that its old result did
  // not slip in beside the new one.
  expect((await account.ok('GET results')).results).toHaveLength(1);
});

it('with a match half played, which keeps it from nothing', async () => {
  const { old, codeFor } = await aReplacedBoard(40);
  old.start();
  await pass();
  await registrationService.pair(await codeFor(), 'Tablet');
  await settle();
  // One key was waiting when aReplacedBoard returned, so an empty list means that the unfinished
  // match no longer holds up the queue.
  expect(unsentKeys()).toEqual([]);
});
