/** A league with a host, the players A to D and an open night, built through the routes. */
import { uuid } from '../../src/core/clock';
import { addHostedLeague, setPassword } from '../accounts/accounts';
import { newSecret } from '../accounts/secrets';
import { issueTokens } from '../accounts/tokens';
import { type Answer, aService, Client, type TestService } from './client';

export const NIGHT = { name: 'Thursday', leagueDate: '2026-03-05', status: 'open', resultPolicy: 'scorer_confirmed' };

/** A whole profile, as its player's editor sends it. */
export const PROFILE = {
  realName: 'Ann',
  nickname: 'Arrow',
  nameMode: 'real',
  playerType: 'full',
  countryFrom: 'NL',
  countryLivesIn: null,
  manualLevel: 3,
  yearBorn: 1990,
  email: 'ann@example.com',
  preferredDouble: 'D16',
};

/**
 * The kind picks the route here and also the prefix of the token in `join`: 'board' posts to pair
 * and gets a token starting with vqboard_.
 */
const JOIN_ROUTES = { board: 'pair', night: 'night-join', pickup: 'pickup-claim', event: 'event-join' };

/** The host's device knows the players by their letters; a scoring device has ids of its own for them. */
const onBoard = (letter: string) => `board-${letter}`;

/**
 * The constructor writes the account and the league straight to the database. Players and the
 * night come only with `aLeague`, so methods that use `ids` or `nightId` need that to have run.
 */
export class League {
  readonly service: TestService;
  readonly host: Client;
  /**
   * From a letter to the organizationPlayerId that the server gave; `aLeague` fills it.
   */
  readonly ids: Record<string, string> = {};
  /** Signs the host in again, whose sign-in lasts an hour. */
  readonly renewHost: () => void;
  /**
   * Changes together with `nightId` in `openNight`; fixtures carry both, so they belong to the
   * night that was opened last.
   */
  nightClientId = uuid();
  nightId = '';

  constructor(service: TestService) {
    const { db } = service;
    const account = setPassword(db, `${uuid()}@example.com`, 'no password');
    this.service = service;
    this.host = new Client(service);
    this.host.organizationId = addHostedLeague(db, account, 'League').id;
    this.renewHost = () => {
      this.host.token = issueTokens(db, account).access_token;
    };
    // The host needs a token before `aLeague` registers its device.
    this.renewHost();
  }

  /** The path of the night. */
  get night(): string {
    // Built at each use, so it follows `openNight` to the new night.
    return `league-nights/${this.nightId}`;
  }

  /**
   * Keeps the order of the letters; a letter without a player gives undefined.
   */
  idsOf(letters: string): string[] {
    return [...letters].map(letter => this.ids[letter]!);
  }

  /**
   * Has the host's token as it is now but its own installation id, so it registers as a separate
   * device. A later `renewHost` does not reach it.
   */
  secondHostDevice(): Promise<Client> {
    const { token, organizationId } = this.host;
    return Object.assign(new Client(this.service), { token, organizationId }).register();
  }

  /** Somebody with a confirmed account, and no part in the league. */
  stranger(email = `${uuid()}@example.com`): Client {
    const { db } = this.service;
    // The organisation id is set so that its requests go to this league's paths, though the
    // account has no part in it. The device is not registered.
    const token = issueTokens(db, setPassword(db, email, 'no password')).access_token;
    return Object.assign(new Client(this.service), { token, organizationId: this.host.organizationId });
  }

  /**
   * Gives the token that the invited account hands in at accept.
   */
  async invite(letter: string, email: string): Promise<string> {
    return (await this.host.ok('POST community/invitations', { email, organizationPlayerId: this.ids[letter] })).token;
  }

  /** The account of this player. */
  async member(letter: string): Promise<Client> {
    // The account and the invitation share this address; being new each time, it allows several
    // members in one test.
    const email = `${uuid()}@example.com`;
    const member = this.stranger(email);
    await member.ok('POST /player-account/accept', { token: await this.invite(letter, email) });
    return member;
  }

  async openNight(change: object = {}): Promise<void> {
    // A new client id makes the upload create another night instead of changing the present one.
    this.nightClientId = uuid();
    this.nightId = (await this.uploadNight(change)).id;
    // A new night stands at revision 1 and this takes it to 2, which the scenes in writes.ts count
    // on.
    await this.host.ok(`PUT ${this.night}/participants`, {
      expectedRevision: 1,
      organizationPlayerIds: this.idsOf('ABCD'),
    });
  }

  /**
   * Addressed by the client id, so a repeated call reaches the same night. `change` overrides the
   * fields of NIGHT.
   */
  async uploadNight(change: object): Promise<Answer> {
    return (await this.host.ok(`PUT league-nights/by-client/${this.nightClientId}`, { ...NIGHT, ...change }))
      .leagueNight;
  }

  /** Sends an action of the night with its present revision. */
  async toNight(action: string, body: object = {}): Promise<string> {
    // Read just before sending, so earlier steps cannot make it stale. A test that wants a stale
    // revision puts its own expectedRevision in `body`, which is spread last.
    const { revision } = (await this.host.ok(`GET ${this.night}/lifecycle`)).leagueNight;
    return this.host.outcome(`POST ${this.night}/${action}`, { expectedRevision: revision, ...body });
  }

  /**
   * Revision 0 stands for a night without a configuration, so this serves for the first one only.
   */
  configure(change: object = {}): Promise<Answer> {
    const configuration = { stagePlans: [{ number: 1, type: '501' }], matches: [{ id: 'm1', stage: 9 }], ...change };
    return this.host.ok(`PUT ${this.night}/configuration`, { expectedRevision: 0, configuration });
  }

  /**
   * `options` go into the template and `change` onto the fixture. Both are shallow: a matchConfig
   * in `change` replaces the whole of it, template included. New ids on each call make two
   * fixtures two matches, even with the same players.
   */
  fixture(letters: string, change: object = {}, options: object = {}) {
    const template = {
      type: '501',
      playerIds: [...letters],
      outMode: 'double',
      matchFormat: { legs: 1, sets: 0 },
      ...options,
    };
    return {
      clientMatchId: uuid(),
      leagueNightId: this.nightId,
      eventType: 'league',
      eventKey: `league:${this.nightClientId}`,
      stageNumber: 1,
      gameType: '501',
      organizationPlayerIds: this.idsOf(letters),
      matchConfig: { localMatchId: uuid(), template },
      ...change,
    };
  }

  async publish(letters: string, change: object = {}, options: object = {}): Promise<Answer> {
    return (await this.host.ok('POST venue-matches', this.fixture(letters, change, options))).match;
  }

  /** The match as it stands now. */
  async seen({ id }: Answer): Promise<Answer> {
    // Looked up by id in the host's view, so an old copy of the match will do; undefined when the
    // view does not hold it.
    return (await this.host.ok('GET venue-state')).matches.find((match: Answer) => match.id === id);
  }

  /** Sends an action of a match with its present revision. */
  async to(by: Client, action: string, match: Answer, body: object = {}): Promise<string> {
    // The host reads the revision whoever sends the action, so `by` may be a device that is
    // refused, and the refusal is then not due to a stale revision.
    const { revision } = await this.seen(match);
    return by.outcome(`POST matches/${match.id}/${action}`, { expectedRevision: revision, ...body });
  }

  /**
   * Gives the match with the revision after the claim; results are built from this copy, not from
   * the one passed in.
   */
  async claim(by: Client, match: Answer): Promise<Answer> {
    const { revision } = await this.seen(match);
    return (await by.ok(`POST matches/${match.id}/claim`, { expectedRevision: revision })).match;
  }

  /** A confirmed result of the attempt that `match` stands at. The winner threw a 180 and checked out 121. */
  result(match: Answer, winner: string, change: object = {}) {
    // Takes the revision from `match` itself and does not ask the server, so an older copy makes a
    // result for an older attempt. `change` alters only the played match inside the payload.
    const { template } = match.matchConfig;
    const letters: string[] = template.playerIds;
    const visits = [{ score: 180 }, { score: 60, bust: true }, { score: 121, checkout: 121 }];
    // The players stand in reverse: for 'AB' the list is board-B, board-A, while the map goes A,
    // B. Only the map ties a local id to a player; position would swap them.
    const played = {
      ...template,
      playerIds: letters.map(onBoard).reverse(),
      vqParticipantMap: letters.map(letter => ({
        localPlayerId: onBoard(letter),
        canonicalPlayerId: this.ids[letter],
      })),
      engine: { kind: 'x01', visits: visits.map(visit => ({ playerId: onBoard(winner), darts: 3, ...visit })) },
      ...change,
    };
    // A new clientResultId on each call makes it another result, not a resend. A winner without a
    // player in `ids` is sent as null.
    return {
      expectedRevision: match.revision,
      clientResultId: uuid(),
      winnerOrganizationPlayerId: this.ids[winner] ?? null,
      resultPayload: { match: played, confirmation: { contract: 'vq-confirmed-v1', confirmed: true } } as Answer,
      completedAt: '2026-03-05T19:30:00.000Z',
    };
  }

  /**
   * A result as the host enters it, with the operation id and the reason that come on top.
   */
  byHand(match: Answer, winner: string) {
    return { ...this.result(match, winner), operationId: uuid(), reason: 'Phone gone' };
  }

  async submit(by: Client, match: Answer, winner: string): Promise<Answer> {
    return (await by.ok(`POST matches/${match.id}/submissions`, this.result(match, winner))).result;
  }

  /**
   * Claims first and submits with the claimed copy, so `match` itself keeps its earlier revision.
   */
  async play(by: Client, match: Answer, winner: string): Promise<Answer> {
    return this.submit(by, await this.claim(by, match), winner);
  }

  /**
   * Takes the receipt that `submit` gives, and with it the revision of the submission, not of the
   * match.
   */
  async review({ submissionId, submissionRevision }: Answer, decision: string): Promise<Answer> {
    const body = { expectedRevision: submissionRevision, operationId: uuid(), decision, reason: 'Seen' };
    return (await this.host.ok(`POST result-submissions/${submissionId}/review`, body)).result;
  }

  /**
   * Must come before a result is submitted for that result to wait for the host; NIGHT starts with
   * scorer_confirmed.
   */
  hostReview(): Promise<Answer> {
    return this.host.ok(`POST ${this.night}/result-policy`, { policy: 'host_review' });
  }

  /**
   * The label is new by default, so several boards do not share one.
   */
  async addBoard(label = uuid()): Promise<Answer> {
    return (await this.host.ok('POST boards', { label, status: 'active', sortOrder: 1 })).board;
  }

  async pairingCode(boardId?: string): Promise<string> {
    // Makes a board of its own when the test names none.
    const scopeKey = boardId ?? (await this.addBoard()).id;
    return (
      await this.host.ok('POST registration/links', { kind: 'board_pair', scopeType: 'board', scopeKey, label: 'B' })
    ).code;
  }

  async nightCode(): Promise<string> {
    return (await this.host.ok(`POST ${this.night}/join-qr`, {})).code;
  }

  async matchCode(match: Answer): Promise<string> {
    // Here the caller picks the code and the server takes it over; for a night the code comes from
    // the answer.
    const code = newSecret();
    await this.host.ok(`POST matches/${match.id}/player-qr`, { expectedRevision: match.revision, code });
    return code;
  }

  signupLink(): Promise<Answer> {
    return this.host.ok('POST registration/links', {
      kind: 'players',
      scopeType: 'league',
      scopeKey: 'signup_1',
      label: 'Thursday',
    });
  }

  /**
   * The device makes up its credential, and the token is the kind and that credential: a phone
   * gets vqnight_ and the secret. Registering comes last because it needs the token. A device
   * passed in keeps its installation id but loses its former token.
   */
  async join(kind: keyof typeof JOIN_ROUTES, code: string, device = new Client(this.service)): Promise<Client> {
    const credential = newSecret();
    const answer = await device.ok(`POST /registration/${JOIN_ROUTES[kind]}`, {
      code,
      credential,
      deviceLabel: `My ${kind}`,
    });
    return Object.assign(device, {
      token: `vq${kind}_${credential}`,
      organizationId: answer.organization.id,
    }).register();
  }

  async board(): Promise<Client> {
    return this.join('board', await this.pairingCode());
  }

  async phone(): Promise<Client> {
    return this.join('night', await this.nightCode());
  }

  /** A final of two, drawn B before A. */
  snapshot(change: object = {}) {
    // `change` touches the tournament only; the roster stays at B and A.
    const final = { id: 'final', a: 'B', b: 'A', playerIds: ['B', 'A'], type: '501', status: 'not-started' };
    const eventStages = [{ id: 's1', number: 1, name: 'Final', type: 'final', status: 'ready', matches: [final] }];
    return {
      tournament: {
        id: 'cup',
        name: 'Cup',
        status: 'active',
        playerIds: ['A', 'B'],
        seedOrder: ['B', 'A'],
        eventStages,
        ...change,
      },
      roster: ['B', 'A'].map(id => ({ id, displayName: id, organizationPlayerId: this.ids[id] })),
    };
  }

  /** Gives the path of the event. */
  async hostCup(reveals = 2): Promise<string> {
    const path = `tournaments/${(await this.host.ok('POST tournaments', this.snapshot())).event.eventId}`;
    // Each reveal raises the revision by one, so two of them send 1 and 2. With `reveals` 0 the
    // event stays at revision 1.
    for (let done = 0; done < reveals; done += 1)
      await this.host.ok(`POST ${path}/reveal`, { expectedRevision: done + 1 });
    return path;
  }

  async cupScorer(cup: string): Promise<Client> {
    return this.join('event', (await this.host.ok(`POST ${cup}/join-access`, {})).code);
  }
}

/**
 * Passed as `change` to a fixture, it moves the match from the night to the event of `snapshot`,
 * whose id is cup.
 */
export const IN_CUP = { leagueNightId: null, eventType: 'tournament', eventKey: 'tournament:cup' };

/**
 * The order matters: the host's device registers first, and the players must have their ids before
 * `openNight` enters A to D as participants.
 */
export async function aLeague(service = aService()): Promise<League> {
  const league = new League(service);
  await league.host.register();
  for (const displayName of 'ABCD') {
    const profile = { realName: displayName, email: 'player@example.com', yearBorn: 1980 };
    const { player } = await league.host.ok(`PUT sync/players/${uuid()}`, { displayName, profile });
    league.ids[displayName] = player.organizationPlayerId;
  }
  await league.openNight();
  return league;
}
