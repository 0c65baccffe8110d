/** A league at the service, and the people at its devices. They play as the cards there lead them. */
import { STORAGE_KEY } from '../../../src/data/keys';
import type { Played } from '../../../src/domain/match/result/shared';
import { aDocument, aPlayer } from '../../../src/testing/documents';
import { addHostedLeague, setPassword } from '../../accounts/accounts';
import { hashPassword } from '../../accounts/secrets';
import { issueTokens } from '../../accounts/tokens';
import { type Answer, Client, type TestService } from '../../testing/client';
import { Browser, type Page } from './browser';
import type { Evening } from './evenings';
import type { Network } from './network';
import type { PlannedNight } from './page';
import { MINUTE, SECOND, type World } from './world';

const PASSWORD = 'one hundred and eighty';
/** At the least cost, or every sign-in would take a third of a second. */
const passwordHash = await hashPassword(PASSWORD, [2, 1, 1]);

export type Role = 'host' | 'board' | 'phone' | 'scorer';

/** What nobody does who plays alone. */
const BY_HAND = 'data-vq27-finalize';
const CANCELS = 'cancels the match';
const REPLANS = 'changes the stages';
export const NOT_ALONE = [BY_HAND, CANCELS, REPLANS];

export interface Person {
  role: Role;
  device: Browser;
  /** At the end; a tablet whose pairing has ended hears nothing. */
  isInformed?: boolean;
}

/** Of a hundred looks at a card with nothing in hand, how many end with a new match. */
const KEEN: Record<Role, number> = { host: 10, board: 80, phone: 60, scorer: 60 };

/** While nothing breaks. */
const MOST_TRIES = 30;

export interface Surroundings {
  world: World;
  service: TestService;
  network: Network;
}

/** `players` has one letter for each. `tonight` is what is played there; its hosts may change the stages, too. */
export function aLeague(
  { world, service, network }: Surroundings,
  name: string,
  players: string,
  tonight: Evening & { isReplanned?: boolean },
) {
  const { time, below, one, note, rest } = world;
  const email = `${name.toLowerCase()}@example.com`;
  const people: Person[] = [];
  const account = setPassword(service.db, email, passwordHash);
  const client = Object.assign(new Client(service), {
    organizationId: addHostedLeague(service.db, account, name).id,
    token: issueTokens(service.db, account).access_token,
  });
  /** Its sign-in lasts an hour. */
  const renew = () => {
    client.token = issueTokens(service.db, account).access_token;
  };
  /** Asks the service itself, whatever becomes of the network. */
  const ask = (request: string, body?: object) =>
    new Promise<Answer>((resolve, reject) => {
      time.after(0, () => client.ok(request, body).then(resolve, reject));
    });

  let devices = 0;
  function newDevice(kind: string, role: string, players = ''): Browser {
    const name = `${kind} ${++devices}`;
    const document = aDocument({ players: [...players].map(id => aPlayer(id)) });
    const stored = { [STORAGE_KEY]: JSON.stringify(document), 'vq.device-role': role };
    const tell = (text: string) => note(`${name} is told: ${text}`);
    return new Browser({ name, time, chance: world.chance, ask: network.from(name), tell }, stored);
  }

  const isOneOf = (chances: number) => !world.calm && below(chances) === 0;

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
    if (isOneOf(60) && !tonight.nights.some(({ stages }) => stages.some(plan => plan.vq46Groups))) {
      page.cancel(record);
      return CANCELS;
    }
    page.throwDarts(record, world.calm ? undefined : 1 + below(5));
    return page.isOver(record) ? 'throws the last dart' : 'throws';
  }

  /** What only a host does; nothing most of the time. */
  function manage(page: Page): string {
    if (page.isSignedOut()) {
      void page.connectAsHost(email, PASSWORD).catch(error => note(`it fails: ${error}`));
      return 'signs in again';
    }
    if ((world.calm || isOneOf(5)) && page.leadTournamentOn()) return 'leads the tournament on';
    if (page.offerCancelledAgain()) return 'offers a cancelled match of the tournament again';
    const events = page.events();
    page.showEvent(events.length > 1 ? one(events) : events[0]);
    if (tonight.isReviewed && below(10) === 0) page.useLateScores();
    if (isOneOf(3) && page.editPlayer()) return 'corrects a player';
    if (tonight.isReplanned && page.showsNight() && isOneOf(12)) {
      page.editStages();
      return REPLANS;
    }
    if (page.showsNight() && (page.isPaused() ? world.calm || isOneOf(3) : isOneOf(12))) {
      const action = page.isPaused() ? 'resume' : 'pause';
      page.changeNight(action);
      return `chooses to ${action} the night`;
    }
    return '';
  }

  /** The next thing that somebody at the device does; nothing while there is nothing to do. */
  function act({ role, device: { page } }: Person): string {
    const record = page.inScorer();
    if (record) return score(page, record);
    const managed = role === 'host' && manage(page);
    if (managed) return managed;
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
    time.after(world.calm ? 5 * SECOND : SECOND + below(20 * SECOND), () => live(person));
    const done = act(person);
    if (done) note(`${person.device.name}: ${done}`);
  }

  function sits(role: Role, device: Browser): void {
    const person = { role, device };
    people.push(person);
    league.joined += 1;
    time.after(below(10 * SECOND), () => live(person));
  }

  /** Tries again until it has worked, with a new code where an older copy of the data does not know the first. */
  async function insist<T>(work: () => Promise<T>, withNewCode = work): Promise<T> {
    for (let inVain = 0; ; ) {
      try {
        return await work();
      } catch (error) {
        note(`it fails: ${error}`);
        if (world.calm) inVain += 1;
        if (inVain === MOST_TRIES) note('SOMEBODY IS STUCK');
        if (inVain >= MOST_TRIES) throw error;
        await rest(5 * SECOND);
        if (String(error).includes('code is not valid')) return withNewCode();
      }
    }
  }

  /** At a board that has no tablet, or else at a new one. */
  async function pairAnew(device: Browser): Promise<void> {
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
    const link = { kind: 'board_pair', scopeType: 'board', scopeKey: free.id, label: device.name };
    const { code } = await ask('POST registration/links', link);
    const withNewCode = () => pairAnew(device);
    await insist(async () => {
      try {
        await device.page.pairBoard(code);
        league.joined += 1;
      } catch (error) {
        if (!String(error).includes('already has a tablet')) throw error;
        // Another one was quicker there.
        await withNewCode();
      }
    }, withNewCode);
  }

  const pairings = new Map<Browser, Promise<void>>();
  /** Nobody reads two codes with one tablet at once. */
  function pair(device: Browser): Promise<void> {
    const pairing = pairings.get(device) ?? pairAnew(device).finally(() => pairings.delete(device));
    pairings.set(device, pairing);
    return pairing;
  }

  /** With a new device, unless one is brought. */
  const joinAs: Record<Role, (bring?: () => Browser) => Promise<void>> = {
    async host(bring = () => newDevice('host', 'host')) {
      const device = bring();
      await insist(() => device.page.connectAsHost(email, PASSWORD));
      sits('host', device);
    },
    async board(bring = () => newDevice('board', 'board')) {
      const device = bring();
      await pair(device);
      sits('board', device);
    },
    async phone(bring = () => newDevice('phone', 'local')) {
      const { leagueNights } = await ask('GET league-nights');
      const open = leagueNights.filter(({ status }: Answer) => status === 'open');
      const { id } = open.length > 1 ? one<Answer>(open) : open[0];
      const { code } = await ask(`POST league-nights/${id}/join-qr`, {});
      const device = bring();
      device.page.enterNight(code);
      await rest(SECOND);
      const join = async () => {
        await device.page.joinNight(code);
        device.start();
        sits('phone', device);
      };
      await insist(join, () => joinAs.phone(bring));
    },
    async scorer(bring = () => newDevice('scorer', 'local')) {
      const { events } = await ask('GET tournaments');
      const { code } = await ask(`POST tournaments/${events[0].eventId}/join-access`, {});
      const device = bring();
      device.page.enterTournament(code);
      await rest(SECOND);
      const join = async () => {
        await device.page.joinAsScorer(code);
        device.start();
        sits('scorer', device);
      };
      await insist(join, () => joinAs.scorer(bring));
    },
  };

  const hosts = () => people.filter(({ role }) => role === 'host').map(({ device }) => device.page);

  const league = {
    players,
    people,
    tonight,
    /** On all evenings. */
    played: [] as PlannedNight[],
    client,
    hosts,
    newDevice,
    renew,
    joinAs,
    sits,
    insist,
    pair,
    /** How often a device has come, which an older copy of the service's data would not know. */
    joined: 0,

    /** The first host begins the nights, and the others come. */
    async begin(come: (role: Role) => Promise<void> = role => joinAs[role]()): Promise<void> {
      const { nights, cup, isReviewed, others = ['host', 'board', 'board', 'phone'] } = tonight;
      league.played.push(...nights);
      for (const night of nights) {
        const host = hosts().find(page => page.hasAll(players))!;
        host.beginNight(night);
        await time.pass(20 * SECOND);
      }
      if (cup) await time.until(hosts()[0]!.hostTournament(cup));
      if (below(3) === 0 || isReviewed) {
        const { leagueNights } = await client.ok('GET league-nights');
        for (const { id } of leagueNights) {
          await client.ok(`POST league-nights/${id}/result-policy`, { policy: 'host_review' });
        }
        note('the host approves each result');
      }
      for (const role of others) await time.until(come(role));
      if (cup) await time.until(come('scorer'));
    },

    /** Everybody switches their device off. */
    goHome(): Person[] {
      const gone = people.splice(0);
      for (const { device } of gone) device.end();
      return gone;
    },

    /** People play on until the night is done, and everybody hears of it. */
    async end(): Promise<void> {
      const isDone = () => hosts().every(page => page.isDone());
      for (let minutes = 0; minutes < 20 && !isDone(); minutes += 1) await time.pass(MINUTE);
      note(isDone() ? 'the night is done' : 'THE NIGHT IS STUCK');
      await time.pass(MINUTE);
      for (const person of people) {
        person.device.page.refresh().then(
          () => Object.assign(person, { isInformed: true }),
          error => note(`it fails: ${error}`),
        );
      }
      await time.pass(10 * SECOND);
    },

    /** A host takes what the broken device had in hand from it, and another one comes in its place. */
    async replace({ role, device }: Person): Promise<void> {
      const { deviceId } = device.page;
      await insist(() => one(hosts()).giveUp(deviceId()));
      await joinAs[role]();
    },
  };
  return league;
}
export type League = ReturnType<typeof aLeague>;
