/*
 * Follows accounts from sign-up over the mailed link to sign-in and password reset, mostly through
 * requests to a service in memory. `scene` supplies that service and reads the link out of its
 * latest mail. `pasted` takes token and type from the link for the verify route, while
 * `request(link())` opens it as a browser does. Both look at the newest mail when they are called,
 * so a test that needs an earlier link keeps it before asking for another mail. The last test
 * writes real files in a temporary folder.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { buildSettings } from '../../src/core/build-settings';
import { HOUR, MINUTE } from '../store/times';
import { aService, Client, contents, wait } from '../testing/client';
import { setPassword } from './accounts';
import { writeMail } from './mail';

const auth = (route: string) => `POST //auth/v1/${route}`;
const SIGN_IN = auth('token?grant_type=password');
const NEW_PASSWORD = 'PUT //auth/v1/user';
const ANN = { email: 'Ann@example.com', password: 'treble twenty' };

function scene(settings = buildSettings) {
  const service = aService(':memory:', settings);
  const link = () => service.mails.at(-1)!.link;
  const pasted = () => ({ token_hash: link().searchParams.get('token'), type: link().searchParams.get('type') });
  return { ...service, client: new Client(service), link, pasted };
}

it('an account signs in only once a link has confirmed it, and a sign-up then changes nothing', async () => {
  const { db, client, mails, pasted } = scene();
  // Seven characters, one fewer than SHORTEST_PASSWORD.
  expect(await client.outcome(auth('signup'), { ...ANN, password: 'seven..' })).toBe('400 weak_password');
  expect(await client.outcome(auth('signup'), { ...ANN, email: 'a\u001b[2J@b.c' })).toBe('400 email_address_invalid');
  expect(await client.ok(auth('signup'), ANN)).toEqual({});
  // Only the right password learns that the account waits for confirmation; a wrong one gets the
  // usual refusal.
  expect(await client.outcome(SIGN_IN, ANN)).toBe('400 email_not_confirmed');
  expect(await client.outcome(SIGN_IN, { ...ANN, password: 'wrong' })).toBe('400 invalid_credentials');
  await client.ok(auth('resend'), { type: 'signup', email: ANN.email });
  expect(JSON.stringify(contents(db))).not.toContain(pasted().token_hash);
  // A token counts only for the type it was made for. The failed try does not use it up, as the
  // next step shows.
  expect(await client.outcome(auth('verify'), { ...pasted(), type: 'recovery' })).toBe('403 otp_expired');
  client.token = (await client.ok(auth('verify'), pasted())).access_token;
  expect((await client.ok('GET /player-account')).email).toBe('ann@example.com');
  expect(await client.outcome(auth('verify'), pasted())).toBe('403 otp_expired');

  // From here on, sign-up, resend and recover must all answer {} for a confirmed or unknown
  // address, leave the database as it was and send nothing: the two mails are those of the first
  // sign-up and the resend.
  const before = contents(db);
  expect(await client.ok(auth('signup'), { ...ANN, password: 'a thief’s own' })).toEqual({});
  expect(await client.ok(auth('resend'), ANN)).toEqual({});
  for (const route of ['resend', 'recover']) expect(await client.ok(auth(route), { email: 'no@body.nl' })).toEqual({});
  expect([contents(db), mails.length]).toEqual([before, 2]);
});

// The account was signed up twice before anybody confirmed it. With the same password twice, it
// works after the confirmation; with two different ones, neither does, so whoever typed the other
// password gains nothing from the owner's click.
it.each([
  ['treble twenty', 'ok'],
  ['a thief’s own', '400 invalid_credentials'],
])('after a second sign-up with %j and the confirmation, that password gives %s', async (password, outcome) => {
  const { client, pasted } = scene();
  await client.ok(auth('signup'), ANN);
  await client.ok(auth('signup'), { ...ANN, password });
  await client.ok(auth('verify'), pasted());
  expect(await client.outcome(SIGN_IN, { ...ANN, password })).toBe(outcome);
  expect(await client.outcome(SIGN_IN, ANN)).toBe(outcome);
});

it('an opened link confirms once and within its hour, without the key that the page must send', async () => {
  // With a publishable key set, the page sends it as the apikey header, but a link opened from a
  // mail cannot carry one.
  const { db, request, link } = scene({ ...buildSettings, publishableKey: 'key' });
  setPassword(db, ANN.email, 'no password', false);
  const resend = () =>
    request('/auth/v1/resend', { method: 'POST', headers: { apikey: 'key' }, body: JSON.stringify(ANN) });
  await resend();
  // A whole hour is already too late: the link is refused and the account stays unconfirmed.
  wait(HOUR);
  expect([(await request(link())).status, db.accounts.find({})!.confirmed]).toEqual([403, false]);
  await resend();
  const page = await (await request(link(), { headers: { 'Accept-Language': 'en' } })).text();
  expect(page).toMatch(/<h1>Your email is confirmed\.<\/h1>.*<a href="\/">Open the app<\/a>/);
  // Opening the link again is refused, yet the account stays confirmed.
  expect([(await request(link())).status, db.accounts.find({})!.confirmed]).toEqual([403, true]);
});

it('a mail that somebody else asks for leaves the link alone that the owner has just got', async () => {
  const { client, pasted } = scene();
  await client.ok(auth('signup'), ANN);
  // Kept now, because `pasted` would give the newer link after the requests below.
  const confirmation = pasted();
  for (const route of ['recover', 'resend']) await client.ok(auth(route), ANN);
  expect(await client.outcome(auth('verify'), confirmation)).toBe('ok');
  // Once one link has confirmed the account, the newer one is void as well.
  expect(await client.outcome(auth('verify'), pasted())).toBe('403 otp_expired');
  await client.ok(auth('recover'), ANN);
  const reset = pasted();
  await client.ok(auth('recover'), ANN);
  expect(await client.outcome(auth('verify'), reset)).toBe('ok');
});

it('the time of an answer does not tell who has an account', async () => {
  const { db, client } = scene();
  setPassword(db, ANN.email, 'no password');
  for (const email of [ANN.email, 'no@body.nl']) {
    const begun = performance.now();
    await client.ok(auth('recover'), { email });
    // Measured on the real clock: an address with an account and one without must both reach the
    // same least duration.
    expect(performance.now() - begun).toBeGreaterThan(290);
  }
});

it('a reset link is good until the password changes, and its token for nothing else', async () => {
  const { client, request, link, pasted } = scene();
  await client.ok(auth('signup'), ANN);
  const session = await client.ok(auth('verify'), pasted());
  const anew = { ...ANN, password: 'double sixteen' };
  client.token = session.access_token;
  // An ordinary sign-in may not set a password here; that takes the token which a reset link
  // gives.
  expect(await client.outcome(NEW_PASSWORD, anew)).toBe('401 reset_expired');

  await client.ok(auth('recover'), ANN);
  // Merely opening a reset link does not spend it, and neither does verifying it twice, as the
  // steps below do.
  await request(link());
  expect(await client.outcome(auth('verify'), { ...pasted(), type: 'signup' })).toBe('403 otp_expired');
  await client.ok(auth('verify'), pasted());
  const grant = await client.ok(auth('verify'), pasted());
  // toEqual allows no further field, so the grant comes without a refresh token and cannot be
  // renewed.
  expect(grant).toEqual({ access_token: expect.any(String), user: session.user });
  client.token = grant.access_token;
  expect(await client.outcome('GET /player-account')).toBe('401 unauthorized');
  // A refused password leaves the grant good, so the next call can still use it.
  expect(await client.outcome(NEW_PASSWORD, { password: 'short' })).toBe('400 weak_password');
  await client.ok(NEW_PASSWORD, anew);

  // The change of password ends everything older at once: this grant, the link it came from and
  // the session from the sign-up.
  expect(await client.outcome(NEW_PASSWORD, ANN)).toBe('401 reset_expired');
  expect(await client.outcome(auth('verify'), pasted())).toBe('403 otp_expired');
  client.token = session.access_token;
  expect(await client.outcome('GET /player-account')).toBe('401 unauthorized');
  expect(await client.outcome(SIGN_IN, anew)).toBe('ok');
});

it.each([
  ['', 'http://127.0.0.1:5000', 'http://127.0.0.1:5000'],
  ['', 'http://thief.example:5000', 'http://localhost:4180'],
  ['https://darts.example', 'http://127.0.0.1:5000', 'https://darts.example'],
])('with the base address %j, a request to %s gets a link to %s', async (baseAddress, asked, origin) => {
  const { db, request, link } = scene({ ...buildSettings, baseAddress });
  setPassword(db, ANN.email, 'no password');
  await request(`${asked}/auth/v1/recover`, { method: 'POST', body: JSON.stringify(ANN) });
  expect(link().origin + link().pathname).toBe(`${origin}/auth/v1/verify`);
});

it('mail after mail is refused for a minute, also for an address without an account', async () => {
  const { client } = scene();
  // Ten reset mails use up the allowance, and it is the resend route that is then refused: both
  // count together.
  for (let sent = 0; sent < 10; sent += 1) await client.ok(auth('recover'), ANN);
  expect(await client.outcome(auth('resend'), ANN)).toBe('429 over_email_send_rate_limit');
  wait(MINUTE);
  expect(await client.outcome(auth('resend'), ANN)).toBe('ok');
});

it("an account's latest mail is one private file, whatever its address spells; the console gets no link", () => {
  // The inner folder does not exist yet, so writeMail has to make it.
  const folder = join(mkdtempSync(join(tmpdir(), 'mail-test-')), 'mail');
  const logged = vi.spyOn(console, 'log').mockImplementation(() => {});
  onTestFinished(() => {
    logged.mockRestore();
    rmSync(join(folder, '..'), { recursive: true });
  });
  // Dots and slashes become underscores in the file name, which begins with
  // '______ann@example_com' and so stays in the folder. The name depends on the account alone,
  // which is why the second mail replaces the first.
  const account = setPassword(aService().db, '../../ann@example.com', 'no password');
  for (const text of ['first secret', 'second secret']) writeMail(account, 'Hello', text, folder);
  const files = readdirSync(folder).map(name => join(folder, name));
  // Comparing the whole list also proves that there is just one file. The mask 0o777 leaves only
  // the permission bits of the mode.
  expect(files.map(file => [readFileSync(file, 'utf8'), statSync(file).mode & 0o777])).toEqual([
    ['To: ../../ann@example.com\nSubject: Hello\n\nsecond secret\n', 0o600],
  ]);
  expect(logged).toHaveBeenLastCalledWith(`Mail for ../../ann@example.com: ${files[0]}`);
});
