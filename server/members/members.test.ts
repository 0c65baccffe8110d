/*
 * Drives the account routes of players, and the host's routes beside them, through clients of a
 * service that `aLeague` sets up. The tests cover who may call what, how invitations and requests
 * by league code tie an account to a player, the editing of one's own profile, and entering nights
 * and tournaments. Each test builds its own league, so none depends on what another has stored.
 * `ok` gives the body of an answer that must succeed, while `outcome` gives 'ok' or the status
 * with its reason. Requests by code are approved by calling the functions directly on the league's
 * database.
 */
import { describe, expect, it } from 'vitest';
import { uuid } from '../../src/core/clock';
import { newSecret } from '../accounts/secrets';
import { DAY } from '../store/times';
import { type Answer, Client, contents, wait } from '../testing/client';
import { aLeague, type League, PROFILE } from '../testing/league';
import { approveRequest, describeRequests, refuseRequest } from './requests';

const OWN = '/player-account';
const ACCEPT = `POST ${OWN}/accept`;
const REGISTER = `POST ${OWN}/register`;
const PHOTO = 'data:image/jpeg;base64,/9j/AAAA';

/**
 * The body for saving a profile. `change` replaces whole fields of the body, `profile` single
 * fields within PROFILE. Revision 1 is that of a player nobody has edited yet, so a second save
 * has to name a higher one.
 */
const saved = (change: object = {}, profile: object = {}) => ({
  expectedRevision: 1,
  displayName: 'Ann',
  photoPath: null,
  profile: { ...PROFILE, ...profile },
  ...change,
});
/**
 * The tests rely on the order of this list: A is at 0 and B at 1.
 */
const roster = async (by: Client): Promise<Answer[]> => (await by.ok('GET sync/players')).players;

it('every route answers each kind of caller as it should', async () => {
  const league = await aLeague();
  const { A, B, D } = league.ids;
  const night = `${OWN}/${league.night}`;
  const cup = `${OWN}/${await league.hostCup()}`;
  // Gives the revocation in the table an invitation to work on.
  await league.invite('B', 'bob@example.com');
  const invitation = league.service.db.invitations.find({ playerId: B })!.id;
  // Hosts a league of its own on the same service, but names the first league in its requests. So
  // the table shows that being a host somewhere gives no rights here.
  const otherHost = Object.assign((await aLeague(league.service)).host, { organizationId: league.host.organizationId });
  // The order is that of the status columns below. The host has no player at first, hence the 403
  // for joining the night whose dashboard it may read.
  const callers = [
    league.stranger(),
    await league.member('C'),
    await league.member('A'),
    league.host,
    otherHost,
    await league.phone(),
  ];
  const invited = { email: 'bob@example.com', organizationPlayerId: B };
  // A stranger, a member, the player concerned, the host, another league's host, a scoring device.
  const table: [request: string, statuses: number[], body?: object][] = [
    [`GET ${OWN}`, [200, 200, 200, 200, 200, 403]],
    [`GET ${OWN}/league-nights`, [200, 200, 200, 200, 200, 403]],
    [`PATCH ${OWN}/${A}`, [403, 403, 200, 403, 403, 403], saved()],
    [REGISTER, [200, 409, 409, 200, 200, 403], { organizationId: league.host.organizationId, displayName: 'Eve' }],
    [ACCEPT, [404, 404, 404, 404, 404, 403], { token: await league.invite('D', 'dan@example.com') }],
    [`GET ${night}/dashboard`, [404, 200, 200, 200, 404, 403]],
    [`POST ${night}/join`, [404, 200, 200, 403, 404, 403], { deviceLabel: 'Mine' }],
    [`GET ${OWN}/tournaments`, [200, 200, 200, 200, 200, 403]],
    [`GET ${cup}`, [404, 404, 200, 404, 404, 403]],
    [`POST ${cup}/join`, [404, 404, 200, 404, 404, 403], { credential: newSecret(), installationId: uuid() }],
    ['GET sync/players', [403, 200, 200, 200, 403, 200]],
    ['GET venue-state', [403, 403, 403, 200, 403, 200]],
    [`PATCH sync/players/${A}`, [403, 403, 403, 200, 403, 403], saved()],
    [`GET player-accounts/${A}`, [403, 403, 403, 200, 403, 403]],
    [`POST player-accounts/${D}/link-self`, [403, 403, 403, 200, 403, 403], { confirm: true }],
    ['POST community/invitations', [403, 403, 403, 200, 403, 403], invited],
    [`POST community/invitations/${invitation}/revoke`, [403, 403, 403, 200, 403, 403], {}],
  ];
  // The rows share one database and run in their order. The host is linked to D only near the end,
  // because earlier rows expect a host without a player.
  for (const [request, statuses, body] of table) {
    const answered = [];
    // One after another, not at once, so that each caller meets what the one before has left
    // behind.
    for (const caller of callers) answered.push((await caller.send(request, body)).status);
    // The request is the message, so a failure names its row.
    expect(answered, request).toEqual(statuses);
  }
});

describe('an invitation', () => {
  it('links its player for the invited address, and makes a plain member', async () => {
    const league = await aLeague();
    const ann = league.stranger('ann@example.com');
    const token = await league.invite('A', ' ANN@Example.com');
    // Looks through all stored contents, since the token may be kept only as a hash.
    expect(JSON.stringify(contents(league.service.db))).not.toContain(token);
    // The invitation alone gives no membership. Leagues and nights appear only once it is
    // accepted.
    expect(await ann.ok(`GET ${OWN}/league-nights`)).toEqual({ leagues: [], leagueNights: [] });
    await ann.ok(ACCEPT, { token });
    // The host takes B, so that the roster below has a player, an admin and two without an
    // account.
    await league.host.ok(`POST player-accounts/${league.ids.B}/link-self`, { confirm: true });

    expect((await ann.ok(`GET ${OWN}`)).profiles).toMatchObject([{ displayName: 'A', organizationName: 'League' }]);
    // Ann is a member by now, yet this list stays empty for her.
    expect((await ann.ok('GET /me/organizations')).organizations).toEqual([]);
    expect((await roster(ann)).map(player => player.accountStatus)).toEqual(['player', 'admin', 'none', 'none']);
    // Another player's profile shows a member the real name and nothing else.
    expect((await roster(ann))[1].profile).toEqual({ realName: 'B' });
    expect(await league.host.ok(`GET player-accounts/${league.ids.A}`)).toMatchObject({
      linked: true,
      isMine: false,
      invitations: [{ acceptedAt: expect.any(String) }],
    });
  });

  // The search has no condition, which is enough as the league has just one invitation at this
  // point.
  const revoke = ({ host, service }: League) =>
    host.ok(`POST community/invitations/${service.db.invitations.find({})!.id}/revoke`, {});
  // Each case has its name, what happens before the acceptance, and the refusal. A revoked
  // invitation is no longer found, hence 404, while an old one is found and then refused with 410.
  // The last two meet the two halves of one check in `linkPlayer`: the player has an account, or
  // the account has a player.
  it.each<[string, (league: League, ann: Client) => unknown, string]>([
    ['was revoked', revoke, '404 invitation_not_available'],
    ['is seven days old', () => wait(7 * DAY), '410 invitation_expired'],
    ['is for a player whom another has taken', league => league.member('A'), '409 player_already_linked'],
    [
      'is for an account with a player',
      async (league, ann) => ann.ok(ACCEPT, { token: await league.invite('B', 'ann@example.com') }),
      '409 player_already_linked',
    ],
  ])('is refused when it %s', async (_what, before, outcome) => {
    const league = await aLeague();
    const token = await league.invite('A', 'ann@example.com');
    // This client and the one below have the same address and so act for the same account. The
    // last case needs that, as it first links the account to B.
    await before(league, league.stranger('ann@example.com'));
    expect(await league.stranger('ann@example.com').outcome(ACCEPT, { token })).toBe(outcome);
  });
});

it('a request by league code waits until it is approved, for a new or a named player, or refused', async () => {
  const league = await aLeague();
  const { db } = league.service;
  const { organizationId } = league.host;
  // Sends the code in capitals unless told otherwise, so every request also shows that case does
  // not matter.
  const ask = (by: Client, displayName: string, code = organizationId.toUpperCase()) =>
    by.outcome(REGISTER, { organizationId: code, displayName });
  const [eve, bob, max] = ['eve', 'bob', 'max'].map(name => league.stranger(`${name}@example.com`)) as Answer;
  expect(await ask(eve, 'Eve', uuid())).toBe('404 league_code_not_available');
  // Eve asks twice, and only the later name is left waiting. Max's name holds an escape character,
  // which must come out as a space when the requests are described.
  for (const [by, name] of [
    [eve, 'Eev'],
    [eve, 'Eve'],
    [bob, 'Bob'],
    [max, 'Max\u001b[2J'],
  ])
    await ask(by, name);
  const [heading, ...waiting] = describeRequests(db);
  expect(heading).toBe(`"League", league code ${organizationId}`);
  // A line begins with two spaces, eight characters of the request's id and two more spaces: 2 + 8
  // + 2 = 12.
  expect(waiting.map(line => line.slice(12))).toEqual([
    '"Eve"  eve@example.com',
    '"Bob"  bob@example.com',
    '"Max [2J"  max@example.com',
  ]);

  // The eight characters shown are all that is needed to name a request.
  const [first, second, third] = waiting.map(line => line.slice(2, 10)) as Answer;
  // Without a name, a new player is made under the name that was asked for.
  approveRequest(db, first);
  // Both failures must leave the request waiting, or the approval for B after them could not
  // succeed. 'eve' and 'b' also show that names are found in either case.
  expect(() => approveRequest(db, second, 'Nobody')).toThrow('no active player');
  expect(() => approveRequest(db, second, 'eve')).toThrow('already linked');
  approveRequest(db, second, 'b');
  refuseRequest(db, third);
  // A refused request is settled, so it cannot be approved afterwards.
  expect(() => approveRequest(db, third)).toThrow('is waiting');
  expect(await Promise.all([eve, bob, max].map(by => by.ok(`GET ${OWN}`)))).toMatchObject([
    { profiles: [{ displayName: 'Eve' }], requests: [{ status: 'approved' }] },
    { profiles: [{ organizationPlayerId: league.ids.B }], requests: [{ status: 'approved' }] },
    { profiles: [], requests: [{ status: 'rejected', organizationName: 'League' }] },
  ]);
  // An approved and a refused account are both turned away when they ask again, each with its own
  // reason.
  expect([await ask(eve, 'Eve'), await ask(max, 'Max')]).toEqual([
    '409 player_already_registered',
    '409 registration_already_reviewed',
  ]);
});

describe('the own profile', () => {
  // `save` acts as Ann on her own player A and gives the outcome, so that refusals can be compared
  // as text.
  async function editor() {
    const league = await aLeague();
    const ann = await league.member('A');
    return { league, save: (body: object) => ann.outcome(`PATCH ${OWN}/${league.ids.A}`, body) };
  }

  it('is saved under a new revision, keeps its type, and overwrites nothing unseen', async () => {
    const { league, save } = await editor();
    // The request says guest, but the profile read back is PROFILE: the type is not the player's
    // to change.
    expect(await save(saved({ photoPath: PHOTO }, { playerType: 'guest' }))).toBe('ok');
    expect((await roster(league.host))[0]).toMatchObject({ revision: 2, photoPath: PHOTO, profile: PROFILE });
    // Still names revision 1, though the save above has made it 2.
    expect(await save(saved({}, { manualLevel: 1 }))).toBe('409 stale_revision');
    // Archiving raises the revision to 3, which the next save names correctly. So it is refused
    // for the player's status and not for a stale revision.
    await league.host.ok(`POST sync/players/${league.ids.A}/status`, { expectedRevision: 2, status: 'archived' });
    expect(await save(saved({ expectedRevision: 3 }))).toBe('403 own_profile_required');
  });

  it('is not overwritten by the roster of the very device on which the host saved it', async () => {
    const { host, ids } = await aLeague();
    // Linking leaves the revision at 1, which is why the save after it may expect 1. That save
    // makes it 2, and the roster's edit, still expecting 1, comes too late.
    await host.ok(`POST player-accounts/${ids.A}/link-self`, { confirm: true });
    await host.ok(`PATCH ${OWN}/${ids.A}`, saved());
    expect(await host.outcome(`PATCH sync/players/${ids.A}`, { expectedRevision: 1, displayName: 'A' })).toBe(
      '409 stale_revision',
    );
  });

  it("keeps a long name and a photo's address that the host gave it, and a guest stays without details", async () => {
    const { league, save } = await editor();
    // A player may not choose an address like this one, as the test of the rules shows. It passes
    // here because the host has set it and it comes back unchanged.
    const given = { displayName: 'A'.repeat(60), photoPath: 'https://example.com/a.png' };
    const profile = { realName: given.displayName, playerType: 'guest' };
    await league.host.ok(`PATCH sync/players/${league.ids.A}`, { expectedRevision: 1, ...given, profile });
    expect(await save(saved({ ...given, expectedRevision: 2 }, profile))).toBe('ok');
    expect((await roster(league.host))[0]).toMatchObject({
      ...given,
      profile: { countryFrom: 'NL', nickname: '', yearBorn: null, email: null },
    });
  });

  it('is refused when it breaks a rule', async () => {
    const { save } = await editor();
    // Each entry breaks one rule while the rest comes from PROFILE. The undefined address is
    // dropped when the body becomes JSON, so that request lacks the field altogether.
    const faulty = [
      ...[{ yearBorn: 1899 }, { yearBorn: 2027 }, { manualLevel: 6 }, { countryFrom: 'XX' }, { email: 'a\nb' }],
      ...[{ preferredDouble: 'D21' }, { nickname: 'n'.repeat(31) }, { nameMode: 'nickname' }, { email: undefined }],
    ].map(profile => saved({}, profile));
    // An address the player was not given, another image type, and a photo that is too large.
    const photos = ['https://example.com/a.jpg', 'data:image/png;base64,AAAA', PHOTO + 'A'.repeat(90_000)];
    // All bodies may expect revision 1, since a refused save changes nothing.
    for (const body of [...faulty, ...photos.map(photoPath => saved({ photoPath }))]) {
      // The message is cut because one body carries a photo of over 90,000 characters.
      expect(await save(body), JSON.stringify(body).slice(0, 300)).toBe('422 invalid_player_profile');
    }
  });
});

it("a participant enters the open night, scores a match there, and reads it in the night's statistics", async () => {
  const league = await aLeague();
  const ann = await league.member('A');
  // Holds the path of the first night. `league.night` names another one after `openNight` further
  // down.
  const enter = `POST ${OWN}/${league.night}/join`;
  const answer = await ann.ok(enter, { deviceLabel: 'Ann’s phone' });
  expect(answer).toMatchObject({
    nightId: league.nightId,
    nightName: 'Thursday',
    device: { deviceLabel: 'Ann’s phone' },
  });
  // Takes over the fields of Ann's client, then replaces her token by the night's credential. From
  // here on the phone speaks as a scoring device.
  const phone = Object.assign(new Client(league.service), ann, { token: `vqnight_${answer.credential}` });
  expect(JSON.stringify(await league.host.ok('GET venue-state'))).toContain('Ann’s phone');
  await league.play(phone, await league.publish('AB'), 'B');
  // A team match that nobody plays, so it stays among the upcoming ones, where a side of two
  // appears as one name, 'C & D'.
  const sides = ['CD', 'A'].map(letters => ({ id: letters, playerIds: league.idsOf(letters) }));
  await league.publish('CDA', {}, { playMode: 'teams', sides });

  const stats = await ann.ok(`GET ${OWN}/${league.night}/dashboard`);
  expect(stats).toMatchObject({
    league: { name: 'League' },
    night: { name: 'Thursday', date: '2026-03-05', status: 'open' },
    upcoming: [{ stageNumber: 1, gameType: '501', players: [{ name: 'C & D' }, { name: 'A' }] }],
    history: [
      {
        players: [{ name: 'A' }, { name: 'B' }],
        participantIds: league.idsOf('AB'),
        winnerId: league.ids.B,
        winnerIds: league.idsOf('B'),
      },
    ],
  });
  expect(stats.live.rows[0]).toMatchObject({ displayName: 'B', wins: 1 });
  // No mail address may slip into what all members of the league can read.
  expect(JSON.stringify(stats)).not.toContain('@');

  // The second night is a week later and completed already. It cannot be joined, and it comes
  // first in the list, ahead of the open one.
  await league.openNight({ status: 'completed', leagueDate: '2026-03-12' });
  expect(await ann.outcome(`POST ${OWN}/${league.night}/join`, {})).toBe('410 night_join_closed');
  const { leagueNights } = await ann.ok(`GET ${OWN}/league-nights`);
  expect(leagueNights.map((night: Answer) => night.status)).toEqual(['completed', 'open']);
});

it("a player's tournaments are listed, and entered as the workspace that is named", async () => {
  const league = await aLeague();
  const [ann, cup] = [await league.member('A'), await league.hostCup()];
  // `hostCup` gives a path, and the event's id is its second part.
  const eventId = cup.split('/')[1];
  expect((await ann.ok(`GET ${OWN}/tournaments`)).events).toEqual([{ eventId, name: 'Cup', status: 'open' }]);
  // C belongs to the same league but is not in the cup, so membership alone lists no tournament.
  expect((await (await league.member('C')).ok(`GET ${OWN}/tournaments`)).events).toEqual([]);
  expect((await ann.ok(`GET ${OWN}/${cup}`)).permissions).toMatchObject({ canPlay: true, canManage: false });

  // The scoring device makes its credential itself, and Ann's account enters it. Afterwards the
  // device gets in with that credential and without her account.
  const [scorer, credential] = [new Client(league.service), newSecret()];
  const { device } = await ann.ok(`POST ${OWN}/${cup}/join`, { credential, installationId: scorer.installationId });
  scorer.token = `vqevent_${credential}`;
  expect((await scorer.ok('GET /event-access/view')).event.eventId).toBe(eventId);
  // The device is recorded under the installation named in the request, not under that of Ann's
  // client, which sent it.
  expect(league.service.db.devices.find({ id: device.id })!.installationId).toBe(scorer.installationId);
});
