/** A league at the service, and how devices come to it and leave. */
import { STORAGE_KEY } from '../../../src/data/keys';
import { aDocument, aPlayer } from '../../../src/testing/documents';
import { addHostedLeague, setPassword } from '../../accounts/accounts';
import { hashPassword } from '../../accounts/secrets';
import { issueTokens } from '../../accounts/tokens';
import { type Answer, Client, type TestService } from '../../testing/client';
import { Browser, type Page } from './browser';
import type { Network } from './network';
import type { PlannedNight } from './page';
import { act, PASSWORD, type Person, type Role, type Setting } from './people';
import { MINUTE, SECOND, type World } from './world';

/** At the least cost, or every sign-in would take a third of a second. */
const passwordHash = await hashPassword(PASSWORD, [2, 1, 1]);

/** While nothing breaks. */
const MOST_TRIES = 30;

export interface Surroundings {
  world: World;
  service: TestService;
  network: Network;
}

/**
 * A device comes through joinAs, which ends in sits, and from then on live gives its person one
 * turn after another until that person is no longer in people. An evening runs through begin, end
 * and goHome, while played outlasts it.
 */
export class League {
  readonly people: Person[] = [];
  /** On all evenings. */
  readonly played: PlannedNight[] = [];
  readonly client: Client;
  /**
   * The same object is in setting, which act is handed, so it has to be changed in place; a new
   * one would leave act with the old evening.
   */
  readonly tonight: Setting['tonight'];
  /** One letter for each. */
  readonly players: string;

  private readonly surroundings: Surroundings;
  private readonly setting: Setting;
  private readonly account: Parameters<typeof issueTokens>[1];
  private readonly pairings = new Map<Browser, Promise<void>>();
  private devices = 0;

  constructor(surroundings: Surroundings, name: string, players: string, tonight: Setting['tonight']) {
    const { world, service } = surroundings;
    const email = `${name.toLowerCase()}@example.com`;
    this.surroundings = surroundings;
    this.players = players;
    this.tonight = tonight;
    this.setting = { world, tonight, email };
    this.account = setPassword(service.db, email, passwordHash);
    const organizationId = addHostedLeague(service.db, this.account, name).id;
    this.client = Object.assign(new Client(service), { organizationId });
    this.renew();
  }

  /** Its sign-in lasts an hour. */
  renew(): void {
    this.client.token = issueTokens(this.surroundings.service.db, this.account).access_token;
  }

  /** Asks the service itself, whatever becomes of the network. */
  private ask(request: string, body?: object): Promise<Answer> {
    return new Promise((resolve, reject) => {
      // The request waits for a timer of the world's clock, so whoever awaits it must let that
      // clock run.
      this.surroundings.world.time.after(0, () => this.client.ok(request, body).then(resolve, reject));
    });
  }

  newDevice(kind: string, role: string, players = ''): Browser {
    const { network, world } = this.surroundings;
    this.devices += 1;
    const name = `${kind} ${this.devices}`;
    const document = aDocument({ players: [...players].map(id => aPlayer(id)) });
    const stored = { [STORAGE_KEY]: JSON.stringify(document), 'vq.device-role': role };
    const tell = (text: string) => world.note(`${name} is told: ${text}`);
    return new Browser({ name, time: world.time, chance: world.chance, ask: network.from(name), tell }, stored);
  }

  hosts(): Page[] {
    return this.people.filter(({ role }) => role === 'host').map(({ device }) => device.page);
  }

  /**
   * One turn of a person, which books the next. Membership goes by the object and sits makes a new
   * one, so a timer left from an earlier seat ends at the first check even if the same device has
   * sat down again.
   */
  private live(person: Person): void {
    if (!this.people.includes(person)) return;
    const { time, calm, below, note } = this.surroundings.world;
    // No next turn is booked here, since joining again ends in sits, which starts turns of its
    // own.
    if (person.device.page.hasRunOut()) return void this.comeAgain(person);
    time.after(calm ? 5 * SECOND : SECOND + below(20 * SECOND), () => this.live(person));
    const done = act(this.setting, person);
    if (done) note(`${person.device.name}: ${done}`);
  }

  /** An older copy of the service's data does not know who has come since. */
  private comeAgain(person: Person): Promise<void> {
    const { role, device } = person;
    this.surroundings.world.note(`${device.name}: has to join again`);
    // live has just found the person in people; with anybody else indexOf would give -1 and splice
    // would take out the last one.
    this.people.splice(this.people.indexOf(person), 1);
    return this.joinAs[role](() => device);
  }

  /**
   * The device must have joined already. Its person goes to the end of people, where days.ts takes
   * it back with pop(), and the first turn falls within ten seconds.
   */
  sits(role: Role, device: Browser): void {
    const { time, below } = this.surroundings.world;
    const person = { role, device };
    this.people.push(person);
    time.after(below(10 * SECOND), () => this.live(person));
  }

  /** Tries again until it has worked, with a new code where an older copy of the data does not know the first. */
  async insist<T>(work: () => Promise<T>, withNewCode = work): Promise<T> {
    const { world } = this.surroundings;
    for (let inVain = 0; ; ) {
      try {
        // Without await here a rejection would go straight to the caller and never reach the
        // catch.
        return await work();
      } catch (error) {
        world.note(`it fails: ${error}`);
        // Failures count only while the world is calm; otherwise it tries without limit. The
        // thirtieth that counts leaves a note that faultsOf reports, and is thrown.
        if (world.calm) inVain += 1;
        if (inVain === MOST_TRIES) world.note('SOMEBODY IS STUCK');
        if (inVain >= MOST_TRIES) throw error;
        await world.rest(5 * SECOND);
        // Whatever withNewCode throws goes to the caller and not back into this loop, so it has to
        // insist for itself, as pairAnew and joinAs do.
        if (String(error).includes('code is not valid')) return withNewCode();
      }
    }
  }

  /** One that has no tablet, or else a new one. */
  private async freeBoard(): Promise<Answer> {
    const { boards, assignments } = await this.ask('GET venue-state');
    const taken = assignments.map((assignment: Answer) => assignment.boardId);
    const free = boards.find((board: Answer) => !taken.includes(board.id));
    // If both of two boards are taken, the new one is 'Board 3' with sortOrder 3.
    const sortOrder = boards.length + 1;
    return free ?? (await this.ask('POST boards', { label: `Board ${sortOrder}`, status: 'active', sortOrder })).board;
  }

  private async pairAnew(device: Browser): Promise<void> {
    const board = await this.freeBoard();
    const link = { kind: 'board_pair', scopeType: 'board', scopeKey: board.id, label: device.name };
    const { code } = await this.ask('POST registration/links', link);
    // Not pair(): that would return the pairing still under way, which would then wait for itself.
    const withNewCode = () => this.pairAnew(device);
    await this.insist(async () => {
      try {
        await device.page.pairBoard(code);
      } catch (error) {
        if (!String(error).includes('already has a tablet')) throw error;
        // Another one was quicker there.
        await withNewCode();
      }
    }, withNewCode);
  }

  /** Nobody reads two codes with one tablet at once. */
  pair(device: Browser): Promise<void> {
    // A second caller gets the promise that is already running. It is removed once settled, failed
    // or not, so a later call begins afresh.
    const pairing = this.pairings.get(device) ?? this.pairAnew(device).finally(() => this.pairings.delete(device));
    this.pairings.set(device, pairing);
    return pairing;
  }

  /** With a new device, unless one is brought. */
  readonly joinAs: Record<Role, (bring?: () => Browser) => Promise<void>> = {
    host: async (bring = () => this.newDevice('host', 'host')) => {
      const device = bring();
      await this.insist(() => device.page.connectAsHost(this.setting.email, PASSWORD));
      this.sits('host', device);
    },
    board: async (bring = () => this.newDevice('board', 'board')) => {
      const device = bring();
      await this.pair(device);
      this.sits('board', device);
    },
    phone: async (bring = () => this.newDevice('phone', 'local')) => {
      const { leagueNights } = await this.ask('GET league-nights');
      const { id } = this.anyOpen(leagueNights);
      const { code } = await this.ask(`POST league-nights/${id}/join-qr`, {});
      const device = bring();
      device.page.enterNight(code);
      await this.comeIn('phone', device, page => page.joinNight(code), bring);
    },
    scorer: async (bring = () => this.newDevice('scorer', 'local')) => {
      const { events } = await this.ask('GET tournaments');
      const { code } = await this.ask(`POST tournaments/${this.anyOpen(events).eventId}/join-access`, {});
      const device = bring();
      device.page.enterTournament(code);
      await this.comeIn('scorer', device, page => page.joinAsScorer(code), bring);
    },
  };

  /**
   * At least one must be open, since the callers read an id from what comes back. Chance is asked
   * only if there is a choice.
   */
  private anyOpen(events: Answer[]): Answer {
    const open = events.filter(({ status }) => status === 'open');
    return open.length > 1 ? this.surroundings.world.one(open) : open[0];
  }

  /** With a code that was scanned: the page begins anew with what that opens. */
  private async comeIn(role: Role, device: Browser, join: (page: Page) => Promise<unknown>, bring: () => Browser) {
    await this.surroundings.world.rest(SECOND);
    const work = async () => {
      await join(device.page);
      device.start();
      this.sits(role, device);
    };
    // A code that is not valid starts the whole joining again, and bring with it: the default
    // makes another device, while a caller that brings its own gets the same one back.
    await this.insist(work, () => this.joinAs[role](bring));
  }

  /** The first host begins the nights, and the others come. */
  async begin(come: (role: Role) => Promise<void> = role => this.joinAs[role]()): Promise<void> {
    const { time, below, note } = this.surroundings.world;
    const { nights, cups = [], isReviewed, others = ['host', 'board', 'board', 'phone'] } = this.tonight;
    this.played.push(...nights);
    // Needs a host that knows all players. beginDay sees to that by letting another host join if
    // the first lacks one.
    const host = this.hosts().find(page => page.hasAll(this.players))!;
    for (const night of nights) {
      host.beginNight(night);
      await time.pass(20 * SECOND);
    }
    for (const [who, ...stages] of cups) await time.until(host.beginCup(who, stages));
    // below(3) is drawn even if isReviewed is set, so the flag does not shift later draws. Without
    // the flag about one evening in three is reviewed.
    if (below(3) === 0 || isReviewed) {
      const { leagueNights } = await this.client.ok('GET league-nights');
      for (const { id } of leagueNights) {
        await this.client.ok(`POST league-nights/${id}/result-policy`, { policy: 'host_review' });
      }
      note('the host approves each result');
    }
    for (const role of others) await time.until(come(role));
    for (const _cup of cups) await time.until(come('scorer'));
  }

  /** Everybody switches their device off. */
  goHome(): Person[] {
    // Empties the same array rather than replacing it, so a pending turn finds its person gone and
    // stops.
    const gone = this.people.splice(0);
    for (const { device } of gone) device.end();
    return gone;
  }

  /** People play on until the night is done, and everybody hears of it. */
  async end(): Promise<void> {
    const { time, note } = this.surroundings.world;
    const isDone = () => this.hosts().every(page => page.isDone());
    // Gives up after 20 minutes of the world's clock; the note below then counts as a fault.
    for (let minutes = 0; minutes < 20 && !isDone(); minutes += 1) await time.pass(MINUTE);
    note(isDone() ? 'the night is done' : 'THE NIGHT IS STUCK');
    await time.pass(MINUTE);
    for (const person of this.people) {
      // Not awaited, so that the devices refresh side by side during the ten seconds below.
      // faultsOf checks the players of a device that is no host only if isInformed was set here.
      person.device.page.refresh().then(
        () => Object.assign(person, { isInformed: true }),
        error => note(`it fails: ${error}`),
      );
    }
    await time.pass(10 * SECOND);
  }

  /** A host takes what the broken device had in hand from it, and another one comes in its place. */
  async replace({ role, device }: Person): Promise<void> {
    const { deviceId } = device.page;
    // The host is chosen anew at each try, so one that cannot do it does not hold up the rest. The
    // old person stays in people.
    await this.insist(() => this.surroundings.world.one(this.hosts()).giveUp(deviceId()));
    await this.joinAs[role]();
  }
}
