/*
 * Drives password sign-in, token renewal and sign-out through requests to a service, and checks
 * the outcomes as a status with a code. Each test gets its own service and signed-in account from
 * `signedIn`; they share only the password hash. The client sends whatever stands in
 * `client.token`, so a test sets that before it calls as somebody else. Hours and days pass
 * through `wait`, not in real time.
 */
import { expect, it } from 'vitest';
import { DAY, HOUR, MINUTE } from '../store/times';
import { aService, Client, contents, wait } from '../testing/client';
import { addHostedLeague, setPassword } from './accounts';
import { hashPassword } from './secrets';

const SIGN_IN = 'POST //auth/v1/token?grant_type=password';
const RENEW = 'POST //auth/v1/token?grant_type=refresh_token';
const ME = 'GET /me/organizations';
const ANN = { email: ' ANN@example.com', password: 'treble twenty' };
const passwordHash = await hashPassword(ANN.password);

async function signedIn() {
  const service = aService();
  const account = setPassword(service.db, 'ann@example.com', passwordHash);
  const client = new Client(service);
  const session = await client.ok(SIGN_IN, ANN);
  client.token = session.access_token;
  return { db: service.db, account, client, session };
}

it("a host signs in and is told the account's leagues; no secret is stored as it is", async () => {
  const { db, account, client, session } = await signedIn();
  // 'bar' differs from 'Bar' in case alone and gives back the league that is there, so three calls
  // make two leagues.
  for (const name of ['Bar', 'Club', 'bar']) addHostedLeague(db, account, name);
  expect(session).toMatchObject({ expires_in: 3600, user: { id: account.id, email: 'ann@example.com' } });
  expect(await client.ok(ME)).toMatchObject({
    user: session.user,
    organizations: [{ name: 'Bar', role: 'host' }, { name: 'Club' }],
  });
  for (const secret of [ANN.password, session.access_token, session.refresh_token]) {
    expect(JSON.stringify(contents(db))).not.toContain(secret);
  }
  client.token = session.refresh_token;
  expect(await client.outcome(ME)).toBe('401 unauthorized');
});

it('wrong passwords are refused, and after ten of them, even at once, all for a minute', async () => {
  const { client } = await signedIn();
  // An unknown address gets the same answer as a wrong password. It also takes nothing from Ann's
  // ten tries, as the eleven below show.
  expect(await client.outcome(SIGN_IN, { ...ANN, email: 'nobody@example.com' })).toBe('400 invalid_credentials');
  const outcomes = await Promise.all(
    Array.from({ length: 11 }, () => client.outcome(SIGN_IN, { ...ANN, password: 'no' })),
  );
  // The answers are sorted because the eleven requests run at once, and which of them is refused
  // is not fixed.
  expect(outcomes.sort()).toEqual([...Array(10).fill('400 invalid_credentials'), '429 too_many_requests']);
  expect(await client.outcome(SIGN_IN, ANN)).toBe('429 too_many_requests');
  wait(MINUTE);
  expect(await client.outcome(SIGN_IN, ANN)).toBe('ok');
});

it('an access token lasts an hour; a refresh token 30 days, or until its successor was used', async () => {
  const { client, session } = await signedIn();
  wait(HOUR);
  expect(await client.outcome(ME)).toBe('401 unauthorized');
  // Or of another tab, at the same moment.
  const lostAnswer = await client.ok(RENEW, session);
  // The same refresh token works a second time, since neither of its successors has been used yet.
  const afterLostAnswer = await client.ok(RENEW, session);
  client.token = afterLostAnswer.access_token;
  expect(await client.outcome(ME)).toBe('ok');
  // This first use of a successor is what retires the token of `session`; the other successor,
  // `lostAnswer`, stays good.
  const third = await client.ok(RENEW, afterLostAnswer);
  expect(await client.outcome(RENEW, session)).toBe('400 refresh_token_already_used');
  expect(await client.outcome(RENEW, lostAnswer)).toBe('ok');
  wait(30 * DAY);
  expect(await client.outcome(RENEW, third)).toBe('400 session_expired');
});

it('signing out ends that sign-in alone, and a new password every one', async () => {
  const { db, client, session } = await signedIn();
  const elsewhere = await client.ok(SIGN_IN, ANN);
  for (const _time of ['first', 'again']) await client.ok('POST //auth/v1/logout?scope=local');
  expect([await client.outcome(ME), await client.outcome(RENEW, session)]).toEqual([
    '401 unauthorized',
    '400 session_not_found',
  ]);
  client.token = elsewhere.access_token;
  expect(await client.outcome(ME)).toBe('ok');
  setPassword(db, ANN.email, 'another');
  // The code differs from the one after signing out, because setPassword removes the account's
  // token records altogether.
  expect([await client.outcome(ME), await client.outcome(RENEW, elsewhere)]).toEqual([
    '401 unauthorized',
    '400 refresh_token_not_found',
  ]);
});
