/**
 * Several evenings of one league. Between two of them its devices change their places, and the service may be put back to
 * a copy from the beginning of any evening. In the end the league must hold one of everything that was played.
 */

import { x01 } from '../../../src/testing/nights';
import { eveningOf } from './evenings';
import { faultsOf } from './faults';
import { League } from './league';
import type { Person, Role } from './people';
import { anEvening } from './storm';
import { HOUR, MINUTE, SECOND } from './world';

const DAYS = 3;
const OTHERS: Role[] = ['host', 'board', 'phone'];

/** The days of one seed are far apart in the list of evenings. Every night has a name of its own. */
function planFor(seed: number, day: number) {
  const { nights, cups, isReviewed } = eveningOf(3 * seed * day);
  const named = nights.map(night => ({ ...night, name: `${night.name ?? 'Night'} ${day}` }));
  return { nights: named, cups, isReviewed, others: OTHERS };
}

export async function someDays(seed: number) {
  const evening = await anEvening(seed, planFor(seed, 1));
  const { league, world } = evening;
  const { time, below, one, note, rest } = world;
  const other = new League(evening, 'Neighbours', 'pqr', { nights: [] });
  /** Devices that were there on an earlier evening. */
  const shelf: Person[] = [];
  const backups: string[] = [];
  /** Until every device has been awake again, the league may still lack something. */
  let isWhole = true;
  let neighbours: Person[] = [];

  async function becomes(role: Role, { role: before, device }: Person, where: League): Promise<void> {
    note(`${device.name} was a ${before} and becomes a ${role}`);
    await league.insist(() => device.page.leavePlace());
    await rest(SECOND);
    await where.joinAs[role](() => device);
  }

  async function takePlace(role: Role): Promise<void> {
    const [known] = below(4) ? shelf.splice(below(shelf.length), 1) : [];
    if (!known) return league.joinAs[role]();
    const { device } = known;
    device.start();
    // An older copy of the data may not know that it stands there.
    if (known.role === role && (role === 'host' || role === 'board') && isWhole) return league.sits(role, device);
    await becomes(role, known, league);
  }

  function aNewcomer(): Person {
    const person: Person = { role: 'phone', device: league.newDevice('newcomer', 'local') };
    shelf.push(person);
    return person;
  }

  async function openNeighbours(): Promise<void> {
    other.renew();
    if (!neighbours.length) await other.joinAs.host(() => other.newDevice('neighbour', 'host', other.players));
    for (const { role, device } of neighbours) {
      device.start();
      other.sits(role, device);
    }
  }

  /** A host's device, on its own. It signs in again, if it has to. */
  async function wake({ device }: Person, work = () => device.page.refresh()): Promise<void> {
    device.start();
    league.sits('host', device);
    await rest(MINUTE);
    await league.insist(work);
    await rest(20 * SECOND);
    league.people.pop();
    device.end();
  }

  /** Each is one thing that is done to a device between two evenings. */
  const moves: Record<string, (person: Person) => Promise<unknown>> = {
    async 'visits the neighbours'(person) {
      await time.until(openNeighbours());
      const night = { name: `Visit ${other.played.length}`, stages: [x01('pq')] };
      Object.assign(other.tonight, { nights: [night], others: ['phone'] });
      await other.begin(role => becomes(role, person, other));
      await other.end();
      await time.until(other.insist(() => other.hosts()[0]!.concludeNights()));
      Object.assign(person, other.people.pop());
      neighbours = other.goHome();
    },
    async 'is lent to the neighbours'() {
      const person = aNewcomer();
      await time.until(openNeighbours());
      await time.until(becomes('board', person, other));
      await time.pass(below(MINUTE));
      other.people.pop();
      await time.until(other.insist(() => person.device.page.leavePlace()));
      neighbours = other.goHome();
    },
    async 'is replaced by its backup'(person) {
      if (person.role !== 'host') return;
      const device = league.newDevice('spare', 'host');
      const text = below(2) ? person.device.page.backup() : one(backups);
      const isFirst = below(2) === 0;
      if (isFirst) await device.page.restore(text);
      await time.until(league.joinAs.host(() => device));
      if (!isFirst) await device.page.restore(text);
      await time.pass(below(MINUTE));
      person.device.end();
      Object.assign(person, league.people.pop());
    },
    async 'gets an old backup'({ role, device }) {
      if (role === 'host') await device.page.restore(one(backups));
    },
    async 'deletes a night'(person) {
      if (person.role !== 'host' || league.played.length < 2) return;
      const [night] = league.played.splice(below(league.played.length), 1);
      note(`it is ${night!.name}`);
      await time.until(wake(person, () => person.device.page.deleteNight(night!.name!)));
    },
    async 'removes a player'({ device }) {
      device.page.removeHere(one([...league.players]));
    },
    async 'is cleared'({ device }) {
      device.page.clearAllData();
    },
  };

  async function wentHome(day: number): Promise<void> {
    backups.push(league.hosts()[0]!.backup());
    const gone = league.goHome();
    shelf.push(...gone);
    await time.pass(20 * HOUR);
    if (below(2)) return;
    const from = 1 + below(day - 1);
    note(`the service is put back to the beginning of day ${from}`);
    evening.putBack(`day ${from}`);
    isWhole = false;
    league.renew();
    // Whoever has heard of all that was lost may be cleared or given away next.
    await time.until(wake(one(gone.filter(({ role }) => role === 'host'))));
  }

  async function beginDay(day: number): Promise<void> {
    await wentHome(day);
    note(`DAY ${day}`);
    league.renew();
    for (const [what, move] of Object.entries(moves)) {
      const person = below(4) ? one(shelf) : aNewcomer();
      note(`${person.device.name}: ${what}`);
      person.device.start();
      await move(person);
      await time.pass(below(MINUTE));
      person.device.end();
    }
    Object.assign(league.tonight, planFor(seed, day));
    await time.until(takePlace('host'));
    await time.pass(20 * SECOND);
    if (!league.hosts()[0]!.hasAll(league.players)) await time.until(league.joinAs.host());
    await time.pass(20 * SECOND);
    await league.begin(takePlace);
    evening.copyData(`day ${day}`);
  }

  /** Whatever a device was, it can still become anything. In the end each is a host's, and is switched off again. */
  async function changeAll(): Promise<void> {
    const everyone = [...shelf.splice(0), ...league.goHome()];
    for (const person of everyone) {
      // What a host's device has still to send keeps it from becoming anything else, and it may have to sign in again first.
      if (person.role === 'host' && !isWhole) await wake(person);
      person.device.start();
      for (const role of ['board', 'phone', 'host'] as const) {
        await becomes(role, person, league);
        Object.assign(person, league.people.pop());
      }
      await rest(20 * SECOND);
      await league.insist(() => person.device.page.refresh());
      person.device.end();
    }
    // Who was awake first has not heard of what the last one has brought.
    if (!isWhole) for (const person of everyone) await wake(person);
    league.people.push(...everyone);
  }

  return {
    trail: evening.trail,
    async live(): Promise<string[]> {
      for (let day = 1; ; day += 1) {
        if (day > 1) await beginDay(day);
        else evening.copyData('day 1');
        await evening.storm(2);
        await evening.end();
        await time.until(day === DAYS ? changeAll() : league.insist(() => league.hosts()[0]!.concludeNights()));
        await time.until(openNeighbours());
        await time.pass(MINUTE);
        const isChecked = isWhole || day === DAYS;
        const faults = isChecked ? [...(await evening.faults()), ...(await faultsOf(other, world))] : [];
        neighbours = other.goHome();
        if (faults.length || day === DAYS) return faults;
      }
    },
  };
}
