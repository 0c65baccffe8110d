/**
 * An evening at which everything breaks that can. People play at their devices as the cards there lead them, and the seed
 * decides who taps when and what goes wrong. Then it is calm, and the night must come to its end as if nothing had been.
 */
import { copyFileSync, existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished, vi } from 'vitest';
import { clock } from '../../../src/core/clock';
import { STORAGE_KEY } from '../../../src/data/keys';
import type { Played } from '../../../src/domain/match/result/shared';
import { aDocument, aPlayer } from '../../../src/testing/documents';
import { seeded } from '../../../src/testing/games/matches';
import { addHostedLeague, setPassword } from '../../accounts/accounts';
import { hashPassword } from '../../accounts/secrets';
import { issueTokens } from '../../accounts/tokens';
import { type Answer, aService, Client } from '../../testing/client';
import { Browser, type Page } from './browser';
import { eveningOf, PLAYERS } from './evenings';
import { aNetwork } from './network';
import { Timeline } from './timeline';

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;
/** How far devices' clocks are ahead. */
const CLOCKS = [0, 2 * SECOND, -2 * SECOND, 3 * HOUR, -3 * HOUR, 400 * 24 * HOUR];
/** The service waits for the disk at every write. */
const IN_MEMORY = existsSync('/dev/shm') ? '/dev/shm' : tmpdir();
const EMAIL = 'host@example.com';
const PASSWORD = 'one hundred and eighty';
/** At the least cost, or every sign-in would take a third of a second. */
const passwordHash = await hashPassword(PASSWORD, [2, 1, 1]);

type Role = 'host' | 'board' | 'phone' | 'scorer';

/** What nobody does who plays alone. */
const BY_HAND = 'data-vq27-finalize';
const CANCELS = 'cancels the match';
const REPLANS = 'changes the stages';

interface Person {
  name: string;
  role: Role;
  device: Browser;
}

/** Of a hundred looks at a card with nothing in hand, how many end with a new match. */
const KEEN: Record<Role, number> = { host: 10, board: 80, phone: 60, scorer: 60 };

/** One clock and one chance for all that happens. */
function aWorld(seed: number) {
  const time = new Timeline();
  const chance = seeded(seed);
  const trail: string[] = [];
  const below = (limit: number) => Math.floor(chance() * limit);
  const { random } = clock;
  Object.assign(clock, { now: () => time.now, random: chance });
  const ids = vi.spyOn(crypto, 'getRandomValues').mockImplementation(bytes => {
    const drawn = bytes as unknown as Uint8Array;
    for (let at = 0; at < drawn.length; at += 1) drawn[at] = below(256);
    return bytes;
  });
  onTestFinished(() => {
    clock.random = random;
    ids.mockRestore();
  });
  return {
    time,
    chance,
    trail,
    below,
    one: <T>(things: readonly T[]): T => things[below(things.length)]!,
    note: (text: string) => void trail.push(`${new Date(time.now).toISOString().slice(11, 19)} ${text}`),
  };
}
export type World = ReturnType<typeof aWorld>;

export async function anEvening(seed: number) {
  const folder = mkdtempSync(join(IN_MEMORY, 'storm-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const data = join(folder, 'league.sqlite');
  const service = aService(data);
  const world = aWorld(seed);
  const { time, trail, below, one, note } = world;
  const network = aNetwork(world, service);
  const { nights, cup, isReviewed } = eveningOf(seed);
  /** Its hosts change the stages, too. */
  const isReplanned = below(2) === 0;
  const people: Person[] = [];
  /** At the end; a tablet whose pairing has ended hears nothing. */
  const informed = new Set<Person>();
  let calm = true;
  /** By then all that breaks is whole again. */
  let wholeAt = 0;
  /** A device that joined after the copy was made would have to join again. */
  let copyKnowsAll = false;

  const account = setPassword(service.db, EMAIL, passwordHash);
  const league = Object.assign(new Client(service), {
    organizationId: addHostedLeague(service.db, account, 'League').id,
    token: issueTokens(service.db, account).access_token,
  });
  /** Asks the service itself, whatever becomes of the network. */
  const ask = (request: string, body?: object) =>
    new Promise<Answer>((resolve, reject) => {
      time.after(0, () => league.ok(request, body).then(resolve, reject));
    });
  const rest = (milliseconds: number) => new Promise(resolve => time.after(milliseconds, () => resolve(null)));

  function newDevice(name: string, role: string, players = ''): Browser {
    const document = aDocument({ players: [...players].map(id => aPlayer(id)) });
    const stored = { [STORAGE_KEY]: JSON.stringify(document), 'vq.device-role': role };
    const tell = (text: string) => note(`${name} is told: ${text}`);
    return new Browser({ time, chance: world.chance, ask: network.from(name), tell }, stored);
  }

  const isOneOf = (chances: number) => !calm && below(chances) === 0;

  /** The next thing that somebody does in the scorer. */
  function score(page: Page, record: Played): string {
    if (page.isOver(record)) {
      if (page.vq27Unconfirmed(record, 'holeResults' in record)) page.confirmResult(record);
      else page.leave();
      return 'is done with the match';
    }
    if (isOneOf(30)) {
      page.giveBack(record);
      return 'gives the match back';
    }
    // Groups wait for every result.
    if (isOneOf(60) && !nights.some(({ stages }) => stages.some(plan => plan.vq46Groups))) {
      page.cancel(record);
      return CANCELS;
    }
    page.throwDarts(record, calm ? undefined : 1 + below(5));
    return page.isOver(record) ? 'throws the last dart' : 'throws';
  }

  /** The next thing that somebody at the device does; nothing while there is nothing to do. */
  function act({ role, device: { page } }: Person): string {
    const record = page.inScorer();
    if (record) return score(page, record);
    if (role === 'host') {
      if (page.isSignedOut()) {
        void page.connectAsHost(EMAIL, PASSWORD).catch(error => note(`it fails: ${error}`));
        return 'signs in again';
      }
      if (page.offerCancelledAgain()) return 'offers a cancelled match of the tournament again';
      const events = page.events();
      page.showEvent(events.length > 1 ? one(events) : events[0]);
      if (isReviewed && below(10) === 0) page.useLateScores();
      if (isOneOf(3) && page.editPlayer()) return 'corrects a player';
      if (isReplanned && page.showsNight() && isOneOf(12)) {
        page.editStages();
        return REPLANS;
      }
      if (page.showsNight() && (page.isPaused() ? calm || isOneOf(3) : isOneOf(12))) {
        const action = page.isPaused() ? 'resume' : 'pause';
        page.changeNight(action);
        return `chooses to ${action} the night`;
      }
    }
    const buttons = page.buttons();
    const inHand = buttons.filter(({ takes }) => !takes);
    const choice = inHand.length ? inHand : below(100) < KEEN[role] ? buttons : [];
    if (!choice.length) return '';
    const { control, value } = one(choice);
    page.tap(control, value);
    return `taps ${control} ${value}`;
  }

  function live(person: Person): void {
    if (!people.includes(person)) return;
    time.after(calm ? 5 * SECOND : SECOND + below(20 * SECOND), () => live(person));
    const done = act(person);
    if (done) note(`${person.name}: ${done}`);
  }

  function sits(name: string, role: Role, device: Browser): void {
    const person = { name, role, device };
    people.push(person);
    copyKnowsAll = false;
    time.after(below(10 * SECOND), () => live(person));
  }

  /** Tries again until it has worked, with a new code where an older copy of the data does not know the first. */
  async function insist<T>(work: () => Promise<T>, withNewCode = work): Promise<T> {
    for (;;) {
      try {
        return await work();
      } catch (error) {
        note(`it fails: ${error}`);
        await rest(5 * SECOND);
        if (String(error).includes('code is not valid')) return withNewCode();
      }
    }
  }

  let devices = 0;
  /** At a board that has no tablet, or else at a new one. */
  async function pair(name: string, device: Browser): Promise<void> {
    const { boards, assignments } = await ask('GET venue-state');
    const taken = assignments.map((assignment: Answer) => assignment.boardId);
    const free =
      boards.find((board: Answer) => !taken.includes(board.id)) ??
      (
        await ask('POST boards', {
          label: `Board ${boards.length + 1}`,
          status: 'active',
          sortOrder: boards.length + 1,
        })
      ).board;
    const link = { kind: 'board_pair', scopeType: 'board', scopeKey: free.id, label: name };
    const { code } = await ask('POST registration/links', link);
    const pairAnew = () => pair(name, device);
    await insist(async () => {
      try {
        await device.page.pairBoard(code);
        copyKnowsAll = false;
      } catch (error) {
        if (!String(error).includes('already has a tablet')) throw error;
        // Another one was quicker there.
        await pairAnew();
      }
    }, pairAnew);
  }

  const joinAs: Record<Role, (players?: string) => Promise<void>> = {
    async host(players) {
      const name = `host ${++devices}`;
      const device = newDevice(name, 'host', players);
      await insist(() => device.page.connectAsHost(EMAIL, PASSWORD));
      sits(name, 'host', device);
    },
    async board() {
      const name = `board ${++devices}`;
      const device = newDevice(name, 'board');
      await pair(name, device);
      sits(name, 'board', device);
    },
    async phone() {
      const name = `phone ${++devices}`;
      const { leagueNights } = await ask('GET league-nights');
      const { id } = leagueNights.length > 1 ? one<Answer>(leagueNights) : leagueNights[0];
      const { code } = await ask(`POST league-nights/${id}/join-qr`, {});
      const device = newDevice(name, 'local');
      device.page.enterNight(code);
      await rest(SECOND);
      const join = async () => {
        await device.page.joinNight(code);
        device.start();
        sits(name, 'phone', device);
      };
      await insist(join, joinAs.phone);
    },
    async scorer() {
      const name = `scorer ${++devices}`;
      const { events } = await ask('GET tournaments');
      const { code } = await ask(`POST tournaments/${events[0].eventId}/join-access`, {});
      const device = newDevice(name, 'local');
      device.page.enterTournament(code);
      await rest(SECOND);
      const join = async () => {
        await device.page.joinAsScorer(code);
        device.start();
        sits(name, 'scorer', device);
      };
      await insist(join, joinAs.scorer);
    },
  };

  const hosts = () => people.filter(({ role }) => role === 'host').map(({ device }) => device.page);

  /** A host takes what the broken device had in hand from it, and another one comes in its place. */
  async function replace({ role, device }: Person): Promise<void> {
    const { deviceId } = device.page;
    await insist(() => one(hosts()).giveUp(deviceId()));
    await joinAs[role]();
  }

  const later = (limit: number, work: () => void) => time.after(Math.min(below(limit), wholeAt - time.now), work);

  function startService(): void {
    const isPutBack = copyKnowsAll && below(2) === 0;
    note(isPutBack ? 'the service is back, on an older copy of its data' : 'the service is back');
    const files = [data, `${data}.copy`] as const;
    network.startService(isPutBack, () => copyFileSync(files[isPutBack ? 1 : 0], files[isPutBack ? 0 : 1]));
    copyKnowsAll = true;
  }

  const mishaps = {
    'starts anew': ({ device }: Person) => device.start(),
    'is offline': ({ name, device }: Person) => {
      device.connect(false);
      later(5 * MINUTE, () => {
        note(`${name}: is online`);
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
      const { name, role, device } = person;
      if (role !== 'board') return;
      device.connect(false);
      const replaced = replace(person);
      later(4 * MINUTE, () => {
        note(`${name}: is found again`);
        device.connect(true);
        void replaced.then(() => pair(name, device));
      });
    },
    breaks: (person: Person) => {
      // A tournament is only on the device that runs it.
      if (person.role === 'host' && (hosts().length < 2 || person.device.page.runsTournament())) return;
      people.splice(people.indexOf(person), 1);
      person.device.end();
      void replace(person);
    },
  };

  function mishap(): void {
    const person = one(people);
    const what = one(Object.keys(mishaps) as (keyof typeof mishaps)[]);
    note(`${person.name}: ${what}`);
    mishaps[what](person);
  }

  await time.until(joinAs.host(PLAYERS));
  for (const night of nights) {
    hosts()[0]!.beginNight(night);
    await time.pass(20 * SECOND);
  }
  if (cup) await time.until(hosts()[0]!.hostTournament(cup));
  if (below(3) === 0 || isReviewed) {
    const { leagueNights } = await league.ok('GET league-nights');
    for (const { id } of leagueNights) {
      await league.ok(`POST league-nights/${id}/result-policy`, { policy: 'host_review' });
    }
    note('the host approves each result');
  }
  for (const role of ['host', 'board', 'board', 'phone'] as const) await time.until(joinAs[role]());
  if (cup) await time.until(joinAs.scorer());

  return {
    trail,

    async storm(minutes = 5): Promise<void> {
      calm = false;
      network.badness = below(35);
      note(`the storm begins, for ${network.badness} of 100 requests`);
      wholeAt = time.now + (minutes + 1) * MINUTE;
      for (let at = 0; at < minutes * MINUTE; at += below(MINUTE)) time.after(at, mishap);
      await time.pass(minutes * MINUTE);
      network.badness = 0;
      await time.pass(MINUTE + SECOND);
      calm = true;
      note('it is calm');
    },

    /** People play on until the night is done, and everybody hears of it. */
    async end(): Promise<void> {
      const isDone = () => hosts().every(page => page.isDone());
      for (let minutes = 0; minutes < 20 && !isDone(); minutes += 1) await time.pass(MINUTE);
      note(isDone() ? 'the night is done' : 'THE NIGHT IS STUCK');
      await time.pass(MINUTE);
      for (const person of people) {
        person.device.page.refresh().then(
          () => informed.add(person),
          error => note(`it fails: ${error}`),
        );
      }
      await time.pass(10 * SECOND);
    },

    /** What is not as if nothing had ever broken. */
    async faults(): Promise<string[]> {
      const found = trail.filter(line => /THE SERVICE FAILED|UNDOES/.test(line));
      const compare = (what: string, ...[seen, wanted]: [unknown, unknown]) => {
        const [is, should] = [JSON.stringify(seen), JSON.stringify(wanted)];
        if (is !== should) found.push(`${what}: ${is} instead of ${should}`);
      };
      const asAlone = !trail.some(line => [BY_HAND, CANCELS, REPLANS].some(text => line.includes(text)));
      const alone = newDevice('alone', 'local', PLAYERS).page;
      for (const night of nights) alone.playAlone(night);
      const standings = (asAlone ? alone : hosts()[0]!).standings();
      const players = (await league.ok('GET sync/players')).players
        .map((row: Answer) => [row.organizationPlayerId, row.displayName, row.profile.countryFrom])
        .sort();
      const stages = (await league.ok('GET league-nights')).leagueNights
        .map(({ name, paused, configuration }: Answer) => [
          name,
          paused,
          configuration.stagePlans.map((plan: Answer) => [plan.number, plan.playMode]),
          configuration.matches.flatMap((match: Answer) => (match.vq46Final ? [] : [match.id])).sort(),
        ])
        .sort();
      for (const person of people) {
        const { name, role, device } = person;
        const { page } = device;
        compare(`${name} has still to send`, page.unsent(), []);
        compare(`${name} still offers`, page.buttons(), []);
        if (role === 'host' || informed.has(person)) compare(`the players of ${name}`, page.players(), players);
        if (role !== 'host') continue;
        compare(`the stages of ${name}`, page.stages(), stages);
        compare(`for ${name} the night is done`, page.isDone(), true);
        compare(`the standings of ${name}`, page.standings(), standings);
      }
      for (const { eventId } of (await league.ok('GET tournaments')).events) {
        const { event } = await league.ok(`GET tournaments/${eventId}`);
        const told = event.stages.flatMap((stage: Answer) => stage.matches);
        compare(
          'the tournament as it is shown',
          told.map((match: Answer) => [match.id, match.winnerId]),
          hosts().flatMap(page => page.brackets()),
        );
      }
      const { results } = await league.ok('GET results');
      const { matches } = await league.ok('GET venue-state');
      const sorted = (rows: Answer[], name: string) => rows.map(row => row[name]).sort();
      const played = matches.filter((match: Answer) => match.status !== 'cancelled');
      compare('the matches with a result', sorted(results, 'matchId'), sorted(played, 'id'));
      const { conflicts } = await league.ok('GET result-conflicts');
      if (asAlone) compare('late scores that contradict a result', sorted(conflicts, 'matchId'), []);
      return found;
    },
  };
}
