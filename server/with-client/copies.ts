/** A venue whose service can be copied, and put back to any of its copies. */
import { copyFileSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';
import { state } from '../../src/data/document';
import type { Id } from '../../src/data/records';
import { isOver } from '../../src/domain/match/result/shared';
import { signIn } from '../../src/sync/backend/sign-in';
import { client } from '../../src/sync/memory';
import { drainQueue } from '../../src/sync/queue/drain';
import { type Answer, aService } from '../testing/client';
import { PASSWORD } from './device';
import { aVenue, type Venue, VenueDevice } from './venue';

/**
 * Gives the service a database file in a folder of its own, which is removed with its copies when
 * the test ends.
 */
export async function aCopiedVenue(players = 'abcd') {
  const folder = mkdtempSync(join(tmpdir(), 'league-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const file = join(folder, 'league.db');
  const service = aService(file);
  const venue = await aVenue(players, service);
  const hearOfIt = async (...devices: VenueDevice[]) => {
    for (const device of devices) {
      device.start();
      // The clock is not moved between these passes, unlike in pass(). The last device named stays
      // the running one.
      for (let passes = 0; passes < 4; passes += 1) await drainQueue();
    }
  };
  return {
    ...venue,
    hearOfIt,
    /** A host's tablet that has slept. Who had signed in since the copy has to do so again. */
    async wake(device: VenueDevice): Promise<VenueDevice> {
      await hearOfIt(device);
      // A session begun after the copy was made is unknown to a service put back to it. The passes
      // before have to bring that to light, so that client.session is empty here.
      if (!client.session) await signIn(venue.account.email, PASSWORD);
      return device.catchUp();
    },
    // A second copy under the same name replaces the first. A copy stays after it is put back, so
    // it can serve again; putting back a name that was never copied throws.
    copy: (name: string | number = 0) => service.restart(() => copyFileSync(file, `${file}.${name}`)),
    putBack: (name: string | number = 0) => service.restart(() => copyFileSync(`${file}.${name}`, file)),
    accepted: async (): Promise<Id[]> =>
      (await venue.account.ok('GET results')).results.map((result: Answer) => result.matchId).sort(),
  };
}
export type CopiedVenue = Awaited<ReturnType<typeof aCopiedVenue>>;

/**
 * The second tablet uses the same account and brings no players. It is the running device
 * afterwards, so the first has to be started again before it is used.
 */
export async function aSecondHost({ account }: Pick<Venue, 'account'>): Promise<VenueDevice> {
  const second = new VenueDevice().start();
  await signIn(account.email, PASSWORD);
  return second.catchUp();
}

/**
 * The lists are sorted, so that two states compare equal whatever the order of the answers. A
 * player is shown here with the status, but in shownHere with `active`, so the two forms do not
 * match each other.
 */
export async function leagueOf({ account }: Pick<Venue, 'account'>) {
  const { players }: Answer = await account.ok('GET sync/players');
  const { leagueNights }: Answer = await account.ok('GET league-nights');
  const { results }: Answer = await account.ok('GET results');
  return {
    players: players.map((player: Answer) => `${player.displayName}: ${player.status}`).sort(),
    nights: leagueNights
      .map((night: Answer) => `${night.name}: ${night.status}, ${night.participantIds.length} players`)
      .sort(),
    results: results.length as number,
  };
}

/** What the running device shows. */
export const shownHere = () => ({
  players: state.players.map(player => `${player.displayName}: ${player.active}`).sort(),
  nights: state.nights
    .filter(night => !night.vqVenueProxy)
    .map(night => `${night.name}: ${night.status}, ${night.matches.filter(isOver).length} played`)
    .sort(),
});
