/**
 * An evening at which everything breaks that can. People play at their devices as the cards there lead them, and the seed
 * decides who taps when and what goes wrong. Then it is calm, and the night must come to its end as if nothing had been.
 */
import { copyFileSync, existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';
import { aService } from '../../testing/client';
import { eveningOf, PLAYERS } from './evenings';
import { faultsOf } from './faults';
import { League } from './league';
import { aNetwork } from './network';
import type { Person } from './people';
import { aWorld, HOUR, MINUTE, SECOND } from './world';

/** How far devices' clocks are ahead. After 30 days a phone would ask at its start whether to join again. */
const CLOCKS = [0, 2 * SECOND, -2 * SECOND, 3 * HOUR, -3 * HOUR, 20 * 24 * HOUR];
/** The service waits for the disk at every write. */
const IN_MEMORY = existsSync('/dev/shm') ? '/dev/shm' : tmpdir();

export async function anEvening(seed: number, tonight = eveningOf(seed)) {
  const folder = mkdtempSync(join(IN_MEMORY, 'storm-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const data = join(folder, 'league.sqlite');
  const service = aService(data);
  const world = aWorld(seed);
  const { time, trail, below, one, note } = world;
  const network = aNetwork(world, service);
  const surroundings = { world, service, network };
  const league = new League(surroundings, 'League', PLAYERS, { ...tonight, isReplanned: below(2) === 0 });
  const { people, joinAs } = league;
  /** By then all that breaks is whole again. */
  let wholeAt = 0;
  /** In the evening that is under way. */
  let isCopied = false;

  const later = (limit: number, work: () => void) => time.after(Math.min(below(limit), wholeAt - time.now), work);

  function startService(): void {
    const files = [data, `${data}.copy`] as const;
    const isPutBack = isCopied && below(2) === 0;
    note(isPutBack ? 'the service is back, on an older copy of its data' : 'the service is back');
    network.startService(isPutBack, () => copyFileSync(files[isPutBack ? 1 : 0], files[isPutBack ? 0 : 1]));
    isCopied = true;
  }

  const mishaps = {
    'starts anew': ({ device }: Person) => device.start(),
    'is offline': ({ device }: Person) => {
      device.connect(false);
      later(5 * MINUTE, () => {
        note(`${device.name}: is online`);
        device.connect(true);
      });
    },
    'has its clock set': ({ device }: Person) => {
      device.clockAhead = one(CLOCKS);
    },
    'sees the service die': () => {
      network.killService();
      later(MINUTE, startService);
    },
    'is taken for lost': (person: Person) => {
      const { role, device } = person;
      if (role !== 'board') return;
      device.connect(false);
      const replaced = league.replace(person);
      later(4 * MINUTE, () => {
        note(`${device.name}: is found again`);
        device.connect(true);
        void replaced.then(() => league.pair(device));
      });
    },
    breaks: (person: Person) => {
      if (person.role === 'host' && league.hosts().length < 2) return;
      people.splice(people.indexOf(person), 1);
      person.device.end();
      void league.replace(person);
    },
  };

  function mishap(): void {
    const person = one(people);
    const what = one(Object.keys(mishaps) as (keyof typeof mishaps)[]);
    note(`${person.device.name}: ${what}`);
    mishaps[what](person);
  }

  await time.until(joinAs.host(() => league.newDevice('host', 'host', PLAYERS)));
  await league.begin();

  return {
    ...surroundings,
    league,
    trail,

    async storm(minutes = 5): Promise<void> {
      world.calm = false;
      isCopied = false;
      network.badness = below(35);
      note(`the storm begins, for ${network.badness} of 100 requests`);
      wholeAt = time.now + (minutes + 1) * MINUTE;
      for (let at = 0; at < minutes * MINUTE; at += below(MINUTE)) time.after(at, mishap);
      await time.pass(minutes * MINUTE);
      network.badness = 0;
      await time.pass(MINUTE + SECOND);
      world.calm = true;
      note('it is calm');
    },

    /** The service is stopped for it, also to put the copy back. */
    copyData: (name: string) => network.startService(false, () => copyFileSync(data, `${data}.${name}`)),
    putBack: (name: string) => network.startService(true, () => copyFileSync(`${data}.${name}`, data)),

    end: () => league.end(),
    faults: () => faultsOf(league, world),
  };
}
