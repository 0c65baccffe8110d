/** The service's folder is put back to an older copy, and the night goes on. */
import { copyFileSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import '../../src/competition/tournament-play';
import { state } from '../../src/data/document';
import type { Id } from '../../src/data/records';
import { allNightDone } from '../../src/domain/nights/progress';
import { client } from '../../src/sync/memory';
import { drainQueue } from '../../src/sync/queue/drain';
import { expectBackupKeeps } from '../../src/testing/backup';
import { aStage, inGroups } from '../../src/testing/nights';
import { claimAndOpen } from '../../src/venue/play/opening';
import { aService } from '../testing/client';
import { settle, unsentKeys } from './device';
import {
  aVenue,
  confirmResult,
  inScorer,
  onOffer,
  playNext,
  shareNight,
  standings,
  theNight,
  throwDarts,
  type VenueDevice,
} from './venue';

vi.mock('../../src/page/dialog');
vi.mock('../../src/page/toast');

function aFile(): string {
  const folder = mkdtempSync(join(tmpdir(), 'league-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return join(folder, 'league.db');
}

const x01 = (players: string, more = {}) => aStage('301:1', players, { type: '101', roundLimit: 0, ...more });

/** A venue whose service can be copied, and put back to that copy. */
async function aCopiedVenue() {
  const file = aFile();
  const service = aService(file);
  const venue = await aVenue('abcd', service);
  const hearOfIt = async (...devices: VenueDevice[]) => {
    for (const device of devices) {
      device.start();
      for (let passes = 0; passes < 4; passes += 1) await drainQueue();
    }
  };
  return {
    ...venue,
    hearOfIt,
    copy: () => service.restart(() => copyFileSync(file, `${file}.copy`)),
    putBack: () => service.restart(() => copyFileSync(`${file}.copy`, file)),
    accepted: async (): Promise<Id[]> =>
      (await venue.account.ok('GET results')).results.map((result: { matchId: Id }) => result.matchId).sort(),
  };
}

it.each([
  ['in the middle of the night', true],
  ['before the night, with the boards unknown', false],
])('a copy from %s: every result counts once, and the night is played to its end', async (_when, isMidway) => {
  const venue = await aCopiedVenue();
  const { host, accepted, hearOfIt } = venue;
  if (!isMidway) venue.copy();
  await shareNight(venue, [x01('abcd', inGroups('ab', 'cd')), x01('abc')]);
  let board = await venue.addBoard();
  if (isMidway) {
    await playNext(board);
    venue.copy();
  }
  await playNext(board);
  await playNext(host);
  await host.catchUp();
  const [before, played] = [standings(), await accepted()];

  venue.putBack();
  expect((await accepted()).length).toBeLessThan(played.length);
  await hearOfIt(board, host, board, host);
  if (!isMidway) board = await venue.addBoard();
  await host.catchUp();
  expect([await accepted(), standings()]).toEqual([played, before]);

  while (await host.catchUp().then(() => onOffer().length)) await playNext(board);
  expect([allNightDone(theNight()), unsentKeys()]).toEqual([true, []]);
  expect(await accepted()).toEqual(
    theNight()
      .matches.map(match => match.venueCanonicalId)
      .sort(),
  );
  expectBackupKeeps(state);
});

it('a result that only its board knows comes back from there, also one that was being played', async () => {
  const venue = await aCopiedVenue();
  const { host, accepted, hearOfIt } = venue;
  await shareNight(venue, [x01('abcd')]);
  const board = await venue.addBoard();
  venue.copy();
  await playNext(board);
  await claimAndOpen(onOffer()[0]!);
  throwDarts(inScorer()!, 1);
  const [played] = await accepted();

  venue.putBack();
  await hearOfIt(board);
  expect(await accepted()).toEqual([played]);
  throwDarts(inScorer()!);
  confirmResult();
  await settle();
  await host.catchUp();
  expect([(await accepted()).length, theNight().matches.filter(match => match.status === 'completed').length]).toEqual([
    2, 2,
  ]);
});

it('a service that only starts anew has lost nothing', async () => {
  const venue = await aCopiedVenue();
  await shareNight(venue, [x01('ab')]);
  await playNext(await venue.addBoard());
  await venue.host.catchUp();
  venue.copy();
  await drainQueue();
  expect([client.putBacks, client.side.putBack]).toEqual([0, undefined]);
});
