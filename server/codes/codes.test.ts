/*
 * Plays the host, tablets and phones against a test service, through the requests they would send,
 * to pin down what each kind of code allows and when it stops working. Each test builds its own
 * league, obtains codes as the host, lets devices join with them and compares answers as `ok` or
 * as status and reason. `wait` moves time on between steps, so the steps of a test build on one
 * another and their waits add up. Several cases hang on which of two applicable refusals is given,
 * so the order of checks in the service matters here.
 */
import { expect, it } from 'vitest';
import { uuid } from '../../src/core/clock';
import { newSecret } from '../accounts/secrets';
import { DAY, MINUTE } from '../store/times';
import { type Answer, Client, contents, wait } from '../testing/client';
import { aLeague, IN_CUP, type League } from '../testing/league';

/** A fresh device tries a code. */
const tries = ({ service }: League, route: string, code: string, more: object = {}) =>
  new Client(service).outcome(`POST /registration/${route}`, { code, credential: newSecret(), ...more });

it('a pairing code pairs one device within ten minutes, for 90 days; neither code nor credential is stored', async () => {
  const league = await aLeague();
  const { id } = await league.addBoard();
  // Both codes are made before either is used, so the spare is still open when the board already
  // has its tablet.
  const [code, spare] = [await league.pairingCode(id), await league.pairingCode(id)];
  // This refusal must not spend the code: the very next step pairs a board with it.
  expect(await tries(league, 'pair', code, { boundOrganizationId: uuid() })).toBe('409 device_bound_elsewhere');
  const board = await league.join('board', code);
  const { user } = await league.host.ok('GET /me/organizations');
  expect(await board.ok('GET /me/organizations')).toMatchObject({
    user,
    organizations: [{ id: league.host.organizationId }],
  });
  expect([await tries(league, 'pair', code), await tries(league, 'pair', spare)]).toEqual([
    '409 pairing_already_used',
    '409 board_already_registered',
  ]);
  for (const secret of [code, board.token.slice(-64)])
    expect(JSON.stringify(contents(league.service.db))).not.toContain(secret);
  wait(10 * MINUTE);
  expect(await tries(league, 'pair', spare)).toBe('410 registration_closed');
  // Together with the ten minutes above this makes 90 days less one minute. The last wait reaches
  // exactly 90 days, and the registration must already count as expired then.
  wait(90 * DAY - 11 * MINUTE);
  expect(await board.outcome('GET venue-state')).toBe('ok');
  wait(MINUTE);
  expect(await board.outcome('GET venue-state')).toBe('401 board_registration_expired');
});

it('a tablet that is paired anew stays the same device, and its old token ends', async () => {
  const league = await aLeague();
  const board = await league.board();
  // A copy that keeps the first token, because the second `join` changes `board` itself.
  const old = Object.assign(new Client(league.service), { ...board });
  await league.join('board', await league.pairingCode(), board);
  expect(board.deviceId).toBe(old.deviceId);
  expect(await old.outcome('GET venue-state')).toBe('403 board_registration_expired');
  // A late disconnect sent with the old token is answered, but must not undo the new pairing: the
  // board still has its one assignment below.
  await old.ok(`POST devices/${old.deviceId}/disconnect`, { expectedRevision: 2 });
  expect((await board.ok('GET venue-state')).assignments).toHaveLength(1);
});

it("a night's code works as link or as quick code, however typed, while the night is open; a phone lasts 30 days", async () => {
  const league = await aLeague();
  const { code, quickCode, name } = await league.host.ok(`POST ${league.night}/join-qr`, {});
  expect([name, quickCode]).toEqual(['Thursday', expect.stringMatching(/^[A-HJ-NP-Z2-9]{8}$/)]);
  // Turns ABCDEFGH, say, into a leading space and abcd-efgh, so trimming, case and separators are
  // all tried at once.
  const typed = ` ${quickCode.slice(0, 4)}-${quickCode.slice(4)}`.toLowerCase();
  expect(await league.host.ok('POST /registration/night-lookup', { code: typed })).toMatchObject({ name });
  // The kind is part of the search for a link, so a night's code is simply unknown to the event
  // route.
  expect(await tries(league, 'event-lookup', typed)).toBe('404 registration_not_found');
  const phone = await league.join('night', typed);
  await league.join('night', code);
  expect((await league.host.ok('GET venue-state')).nightPhones).toMatchObject([
    { deviceId: phone.deviceId, nightId: league.nightId, revoked: false },
    {},
  ]);
  await league.toNight('cancel');
  // The night's status is checked before the link, hence `night_join_closed` and not
  // `registration_closed`.
  for (const route of ['night-lookup', 'night-join'])
    expect(await tries(league, route, code)).toBe('410 night_join_closed');
  // The phone that is already in outlasts the cancelled night. It can still read one millisecond
  // before the 30 days are over, and no longer once they are.
  wait(30 * DAY - 1);
  expect((await phone.ok('GET venue-state')).nightSession.status).toBe('cancelled');
  wait(1);
  expect(await phone.outcome('GET venue-state')).toBe('401 night_session_ended');
});

it.each(['night', 'event'] as const)(
  "a %s's phone whose session has ended plays on with the code it knows",
  async kind => {
    const league = await aLeague();
    const cup = kind === 'event' ? await league.hostCup() : '';
    const code = cup ? (await league.host.ok(`POST ${cup}/join-access`, {})).code : await league.nightCode();
    const [phone, removed] = [await league.join(kind, code), await league.join(kind, code)];
    const match = await league.claim(phone, await league.publish('AB', cup ? IN_CUP : {}));
    // Sends the credential the device already holds, the part of its token after the underscore,
    // and not a new one as `tries` does.
    const joinAgain = (device: Client) =>
      device.outcome(`POST /registration/${kind}-join`, { code, credential: device.token.split('_')[1] });
    // The host's own session does not last through this wait either, so it is renewed before the
    // host acts again.
    wait(30 * DAY);
    league.renewHost();
    expect(await phone.outcome(`POST matches/${match.id}/submissions`, league.result(match, 'A'))).toBe(
      `401 ${kind}_session_ended`,
    );
    expect(await joinAgain(phone)).toBe('ok');
    expect(await league.submit(phone, match, 'A')).toMatchObject({
      approvalState: cup ? 'awaiting_approval' : 'accepted',
    });
    // In the night's case it is `phone` that gets disconnected, yet that closes the code for
    // everyone outside. So `removed`, whose session has ended as well, can no longer return by it.
    await league.host.ok(
      cup ? `POST ${cup}/revoke-access` : `POST ${league.night}/phones/${phone.deviceId}/disconnect`,
      {},
    );
    expect(await joinAgain(removed)).toBe('410 registration_closed');
  },
);

it('a phone that was removed does not come back by the code it knows; the others stay, and new ones get another', async () => {
  const league = await aLeague();
  const [code, phone, other] = [await league.nightCode(), await league.phone(), await league.phone()];
  const remove = () => league.host.ok(`POST ${league.night}/phones/${phone.deviceId}/disconnect`, {});
  await remove();
  for (const route of ['night-lookup', 'night-join'])
    expect(await tries(league, route, code)).toBe('410 registration_closed');
  expect((await other.ok('GET venue-state')).nightSession.revoked).toBe(false);
  // The closed link still holds its quick code, so `codesOf` goes on to its next attempt and the
  // new code differs.
  const next = await league.nightCode();
  // Removing the same phone a second time must not close the code that was made since.
  await remove();
  expect([next === code, await tries(league, 'night-lookup', next)]).toEqual([false, 'ok']);
});

it('one code lets in 200 phones, 100 of them from one address; a phone that comes again is still one', async () => {
  const league = await aLeague();
  const [code, signup] = [await league.nightCode(), await league.signupLink()];
  const at = (address: string) => Object.assign(new Client(league.service), { address });
  const join = (phone: Client) =>
    phone.outcome('POST /registration/night-join', { code, credential: newSecret(), deviceLabel: 'Al' });
  const signUp = (phone: Client) =>
    phone.outcome('POST /registration/submit', { code: signup.code, clientRequestId: uuid(), displayName: 'Al' });
  for (const come of [join, signUp]) {
    const first = at('10.0.0.1');
    expect(await come(first)).toBe('ok');
    for (const address of ['10.0.0.1', '10.0.0.2']) {
      // The first phone already counts for its address, so 99 more fill that one up to 100. The
      // second address then brings 100 of its own, and the total to 200.
      for (let count = address === first.address ? 1 : 0; count < 100; count += 1)
        expect(await come(at(address))).toBe('ok');
      expect(await come(at(address))).toBe('410 registration_closed');
    }
    // A new address has its whole share left, so only the total of 200 can be what refuses it.
    expect(await come(at('10.0.0.3'))).toBe('410 registration_closed');
    // `join` sends a new credential on every call, so the phone must be known by something else.
    // It gets in although the code is full, and the count below stays at 200.
    if (come === join) expect(await come(first)).toBe('ok');
  }
  expect((await league.host.ok('GET venue-state')).nightPhones).toHaveLength(200);
});

it('whoever guesses codes has to wait, also under ever new installation ids', async () => {
  const league = await aLeague();
  const [code, guesser] = [await league.nightCode(), new Client(league.service)];
  const look = (guess: string) => guesser.outcome('POST /registration/night-lookup', { code: guess });
  for (let count = 0; count < 10; count += 1) expect(await look('AAAAAAAA')).toBe('404 registration_not_found');
  // After ten misses even the right code is refused to this client, while a fresh one is still let
  // through.
  expect([await look(code), await tries(league, 'night-lookup', code)]).toEqual(['429 too_many_requests', 'ok']);
  // Every try comes from a new client, so none reaches ten misses by itself. With the ten before
  // they make 100, and from then on a fresh client is refused too.
  for (let count = 0; count < 90; count += 1) await tries(league, 'night-join', 'AAAAAAAA');
  expect(await tries(league, 'night-lookup', code)).toBe('429 too_many_requests');
  wait(MINUTE);
  expect(await look(code)).toBe('ok');
});

it('a match code gives one phone the match, ready for its claim; its next match then comes first', async () => {
  const league = await aLeague();
  const [match, next] = [await league.publish('AB'), await league.publish('CD')];
  const code = await league.matchCode(match);
  const phone = await league.join('pickup', code);
  const sees = async () => (await phone.ok('GET venue-state')).matches.map(({ id, status }: Answer) => [id, status]);
  expect(await sees()).toEqual([[match.id, 'ready']]);
  // The phone that used the code may still look it up, which `lookUpMatch` allows to the owner
  // alone. Other devices are told below that it is used.
  expect((await phone.ok('POST /registration/match-lookup', { code })).match).toMatchObject({
    gameType: '501',
    players: ['A', 'B'],
  });
  for (const route of ['match-lookup', 'pickup-claim'])
    expect(await tries(league, route, code)).toBe('409 match_code_used');
  expect(await league.to(league.host, 'player-qr', match, { code: newSecret() })).toBe('409 free_match_before_qr');
  expect(await league.to(phone, 'claim', next)).toBe('403 match_scope_only');

  const further = { code: await league.matchCode(next) };
  // The phone still has its first match to play. The refusal comes before the link is marked as
  // used, so the same code works once that match is over.
  expect(await phone.outcome('POST pickup', further)).toBe('409 destination_busy');
  await league.play(phone, match, 'A');
  await phone.ok('POST pickup', further);
  expect(await sees()).toEqual([
    [next.id, 'ready'],
    [match.id, 'completed'],
  ]);
  // A second league on the same service: its code is valid, but is answered like an unknown one to
  // a phone of the first.
  const other = await aLeague(league.service);
  expect(await phone.outcome('POST pickup', { code: await other.matchCode(await other.publish('AB')) })).toBe(
    '404 registration_not_found',
  );
});

it('a match code ends with a change of its match, and after ten minutes', async () => {
  const league = await aLeague();
  const match = await league.publish('AB');
  const code = await league.matchCode(match);
  // The claim changes the match, so its revision is no longer the one noted in the link.
  await league.claim(league.host, match);
  expect(await tries(league, 'pickup-claim', code)).toBe('409 match_changed');
  // Now the code is both outdated and expired. Expiry is checked first, so the answer changes.
  wait(10 * MINUTE);
  expect(await tries(league, 'pickup-claim', code)).toBe('410 match_code_expired');
});

it('signups are linked to a player, made into one, or declined, and come in until the link closes', async () => {
  const league = await aLeague();
  const { host } = league;
  const [{ link, code }, newer] = [await league.signupLink(), await league.signupLink()];
  expect(await host.ok('POST /registration/lookup', { code })).toEqual({ registration: { label: 'Thursday' } });
  const review = async (displayName: string, decision: string, organizationPlayerId?: string) => {
    const { registration } = await host.ok('POST /registration/submit', { code, clientRequestId: uuid(), displayName });
    await host.ok(`POST registration/requests/${registration.id}/review`, { decision, organizationPlayerId });
    return registration.id;
  };
  await review('Al', 'accepted', league.ids.A);
  await review(' Eve ', 'accepted');
  const declined = await review('Mal', 'rejected');
  expect(await host.outcome(`POST registration/requests/${declined}/review`, { decision: 'accepted' })).toBe(
    '409 request_already_reviewed',
  );
  await host.ok(`POST registration/links/${link.id}/close`, {});

  // The league starts with four players. Only Eve comes after them, with the spaces trimmed: Al
  // was linked to an existing player, and Mal was declined.
  const [eve, ...more] = (await host.ok('GET sync/players')).players.slice(4);
  expect([eve.displayName, more]).toEqual(['Eve', []]);
  expect(await host.ok('GET registration')).toMatchObject({
    links: [
      { id: newer.link.id, status: 'open' },
      { id: link.id, status: 'closed' },
    ],
    registrations: [league.ids.A, eve.organizationPlayerId, null].map(organizationPlayerId => ({
      linkId: link.id,
      organizationPlayerId,
    })),
  });
  expect(await tries(league, 'submit', code, { clientRequestId: uuid(), displayName: 'Late' })).toBe(
    '410 registration_closed',
  );
  // Nobody closed the newer link. It ends by its lifetime of seven days, with the same answer as a
  // closed one.
  wait(7 * DAY);
  expect(await tries(league, 'lookup', newer.code)).toBe('410 registration_closed');
});
