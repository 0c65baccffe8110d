/*
 * Runs the session code, and the account and mail-link calls built on it, on a page whose clock,
 * storage, window and fetch are faked. Each test builds its page with aPage, which loads the
 * modules afresh, fills the storage and then starts the session. A fetch stays open until the test
 * answers or fails it, so a test can change the sign-in between a question and its answer.
 * Requests are numbered in the order they were sent, so the index given to request depends on what
 * was sent before.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';

const KEY = 'vq.player-account.session.v1';
const NOW = Date.parse('2026-03-05T19:00:00Z');

/**
 * Only the middle part is read by the session code. It is base64url without padding, as in a real
 * token.
 */
const jwt = (claims: object) => `x.${Buffer.from(JSON.stringify(claims)).toString('base64url')}.x`;
/**
 * With 61 seconds left the token is just beyond the renewal margin of 60 seconds, so it is used
 * without a renewal. A change overrides single fields.
 */
const record = (change: object = {}) =>
  JSON.stringify({ token: 't1', refresh: 'r1', expires: NOW + 61_000, email: 'ann@x.nl', userId: 'ann', ...change });
/**
 * Exactly 60 seconds left is not more than the margin, so the first request has to renew.
 */
const DUE = record({ expires: NOW + 60_000 });
/**
 * Compared as text with what a renewal stores, so the order of the fields matters as well as their
 * values. The expiry is 3600 seconds after NOW.
 */
const RENEWED = record({ token: 't2', refresh: 'r2', expires: NOW + 3_600_000 });
/**
 * The token carries no claims, so the id has to come from user.
 */
const BOB = { access_token: 'tb', refresh_token: 'rb', user: { id: 'bob', email: 'bob@x.nl' } };

/**
 * The options handed to fetch, with the two ways to end the request.
 */
interface Sent extends RequestInit {
  url: string;
  headers: Headers;
  answer(status: number, body: unknown): void;
  fail(error: Error): void;
}

/** A page that has just started, and whose requests the test answers by hand. */
async function aPage(stored?: string, baseAddress = 'https://darts.example') {
  // The held session, the epoch and the running renewal are module variables. Without the reset
  // they would leak from one test into the next.
  vi.resetModules();
  vi.useFakeTimers({ now: NOW });
  vi.stubEnv('VQ_BASE_ADDRESS', baseAddress);
  const window = new EventTarget();
  const sent: Sent[] = [];
  vi.stubGlobal('window', window);
  // No locks here, so a renewal starts at once instead of waiting 100 milliseconds under a lock.
  vi.stubGlobal('navigator', {});
  vi.stubGlobal('fetch', (url: string, options: RequestInit) => {
    return new Promise((resolve, fail) => {
      // Text goes out as it is, so that a test can answer with something that is no JSON.
      const answer = (status: number, body: unknown) =>
        resolve(new Response(typeof body === 'string' ? body : JSON.stringify(body), { status }));
      // A real fetch rejects when its signal aborts. Without this line a request past its deadline
      // would hang for good.
      options.signal!.onabort = () => fail(options.signal!.reason);
      sent.push({ ...options, url, answer, fail } as Sent);
    });
  });
  // The stored text must be there before startSession, which reads it once at the start.
  const storage = (await import('../testing/storage')).useStorage(stored ? { [KEY]: stored } : {});
  // Imported here and not at the top, so that the module is a new copy made after the reset and
  // the stubs.
  const { VqWebsiteSession: session, startSession, ACCOUNT_CHANGE } = await import('./session');
  const changed = vi.fn();
  window.addEventListener(ACCOUNT_CHANGE, changed);
  startSession();
  return {
    session,
    storage,
    sent,
    changed,
    /** The n-th request, once it has been sent. */
    request: (n: number) => vi.waitUntil(() => sent[n], { interval: 0 }),
    // Browsers send the storage event to the other pages and not to the writer, so the test has to
    // write and dispatch by itself.
    anotherPageStores(text: string | null) {
      if (text) storage.setItem(KEY, text);
      else storage.clear();
      // The key is null when the storage was cleared, as in a browser, and the session must take
      // that as a change too.
      window.dispatchEvent(Object.assign(new Event('storage'), { key: text && KEY }));
    },
  };
}

/**
 * The handler is attached at once, so a rejection that comes while the test is still answering is
 * not reported as unhandled. Work that succeeds gives the error of unreachable, which then fails
 * the caller's comparison.
 */
const failureOf = (work: Promise<unknown>) => work.then(() => expect.unreachable()).catch(error => error);

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
});

// In turn: text that does not parse, a null whose fields cannot be read, an expiry that is text
// and not a number, and a missing refresh token.
it.each(['{', 'null', record({ expires: '5' }), record({ refresh: null })])(
  '%s is no session, and stays',
  async text => {
    const { session, storage } = await aPage(text);
    expect([session.info(), storage.getItem(KEY)]).toEqual([null, text]);
    // Refused for want of a token, before any fetch.
    await expect(session.request('api', '/a')).rejects.toMatchObject({ code: 'reauth_required', status: 401 });
  },
);

it('a sign-in is stored, then announced; a sign-out holds although the service fails', async () => {
  const { session, storage, request, changed } = await aPage();
  // The domain needs a dot, so this address is turned down without a request.
  await expect(session.signIn('ann@x', 'secret')).rejects.toThrow('Enter your email and password.');
  // The name puts both special characters into the token: the three > become Pj4- and the three ?
  // become Pz8_. Reading sub works only if these are turned back into + and / first.
  const token = jwt({ sub: 'ann', name: '>>>???' });
  const signingIn = session.signIn(' ann@x.nl ', ' secret ');
  // The address is trimmed, but spaces in a password belong to it.
  expect((await request(0)).body).toBe('{"email":"ann@x.nl","password":" secret "}');
  // Without user and expires_in, the id comes from the sub claim and the lifetime falls back to
  // 3600 seconds.
  (await request(0)).answer(200, { access_token: token, refresh_token: 'r1' });
  await signingIn;
  expect(JSON.parse(storage.getItem(KEY)!)).toMatchObject({ token, userId: 'ann', expires: NOW + 3_600_000 });

  // The refresh token is missing, which is noticed before anything is stored.
  expect(() => session.accept({ access_token: 'tb' })).toThrow('Sign-in response was incomplete.');
  storage.failsFrom = 0;
  // Storing comes before holding, so a failed write leaves Ann signed in and announces nothing.
  expect(() => session.accept(BOB)).toThrow('quota');
  expect([session.info()?.userId, changed.mock.calls.length]).toEqual(['ann', 1]);

  const signingOut = session.signOut();
  // Checked before the service has answered: the page is signed out first and the service told
  // afterwards, with the token noted beforehand.
  expect([session.isSignedIn(), storage.getItem(KEY), changed.mock.calls.length]).toEqual([false, null, 2]);
  expect((await request(1)).headers.get('Authorization')).toBe(`Bearer ${token}`);
  (await request(1)).fail(new TypeError('Failed to fetch'));
  await signingOut;
});

it('what another page stores is taken over, and announced only when it is another sign-in', async () => {
  const { session, changed, anotherPageStores, request } = await aPage(record());
  // Neither t1 nor t2 carries claims, so both records have the identity ann/ and count as one
  // sign-in. The new token is used and nothing is announced.
  anotherPageStores(RENEWED);
  void session.request('api', '/a');
  expect([(await request(0)).headers.get('Authorization'), changed.mock.calls.length]).toEqual(['Bearer t2', 0]);
  // The session_id makes the identity ann/second, which is another sign-in of the same person, so
  // it is announced.
  anotherPageStores(record({ token: jwt({ session_id: 'second' }) }));
  anotherPageStores(null);
  expect([session.isSignedIn(), changed.mock.calls.length]).toEqual([false, 2]);
});

describe('a renewal', () => {
  it('is one for all who wait, and announces nothing', async () => {
    const { session, request, sent, changed, storage } = await aPage(DUE);
    // Both calls find the token due and wait for the same promise.
    for (const path of ['/a', '/b']) void session.request('api', path);
    (await request(0)).answer(200, { access_token: 't2', refresh_token: 'r2', expires_in: 3600 });
    await request(2);
    // The renewal has a body and the two GET requests have none, so these show their bearer
    // instead.
    expect(sent.map(({ body, headers }) => body ?? headers.get('Authorization'))).toEqual([
      '{"refresh_token":"r1"}',
      'Bearer t2',
      'Bearer t2',
    ]);
    expect([storage.getItem(KEY), changed.mock.calls.length]).toEqual([RENEWED, 0]);
  });

  it('is left out when the page that held the lock has made it, although that is seen only later', async () => {
    const { session, request, storage } = await aPage(DUE);
    const lock = vi.fn((_name: string, work: () => unknown) => work());
    // The locks are looked up when a renewal starts, so it is early enough to add them now.
    vi.stubGlobal('navigator', { locks: { request: lock } });
    void session.request('api', '/a');
    await vi.advanceTimersByTimeAsync(50);
    // Written halfway through the 100 milliseconds and without an event. The renewal reads the
    // storage again after the wait, finds a fresh token and sends nothing, so request 0 is already
    // the call itself.
    storage.setItem(KEY, RENEWED);
    await vi.advanceTimersByTimeAsync(50);
    expect((await request(0)).headers.get('Authorization')).toBe('Bearer t2');
    expect(lock.mock.calls[0]![0]).toBe('vq-website-session-refresh');
  });

  // Announced, the event has replaced the held record before the refusal arrives. Unannounced, it
  // is found by reading the storage after the refusal. Either way r2 differs from the r1 that was
  // sent, so the session is kept and t2 is used.
  it.each(['unannounced', 'announced'])("that is refused takes another page's, which came late and %s", async how => {
    const { session, request, storage, anotherPageStores } = await aPage(DUE);
    void session.request('api', '/a');
    const renewal = await request(0);
    if (how === 'announced') anotherPageStores(RENEWED);
    else storage.setItem(KEY, RENEWED);
    renewal.answer(400, { code: 'refresh_token_already_used' });
    expect([(await request(1)).headers.get('Authorization'), storage.getItem(KEY)]).toEqual(['Bearer t2', RENEWED]);
  });

  // A 400 or 401 says that the refresh token is no longer good. A 503 says nothing about it, so
  // the sign-in stays for another attempt.
  it.each([
    [400, false],
    [401, false],
    [503, true],
  ])('that fails with %i leaves the session: %s', async (status, stays) => {
    const { session, request } = await aPage(DUE);
    const failure = failureOf(session.request('api', '/a'));
    (await request(0)).answer(status, {});
    expect([(await failure).status, session.isSignedIn()]).toEqual([status, stays]);
  });
});

// The epoch is compared before an answer is stored and before a refusal signs anyone out. So
// neither the 200 nor the 401 or 400 of Ann's call reaches Bob's session, and the caller gets
// account_changed in place of the real outcome.
it.each([
  ['a request', record(), 200, 'Account changed. Reopen this page.'],
  ['a request', record(), 401, 'Account changed. Reopen this page.'],
  ['a renewal', DUE, 200, 'Account changed.'],
  ['a renewal', DUE, 400, 'Account changed.'],
  ['a sign-in', undefined, 200, 'Account changed. Try signing in again.'],
])('the late answer to %s never touches a newer session', async (_what, stored, status, message) => {
  const { session, request } = await aPage(stored);
  const failure = failureOf(stored ? session.request('api', '/a') : session.signIn('ann@x.nl', 'secret'));
  const late = await request(0);
  // Takes effect at once and raises the epoch while Ann's request is still open.
  session.accept(BOB);
  late.answer(status, { access_token: 't2', refresh_token: 'r2', user: { id: 'ann' } });
  expect(await failure).toMatchObject({ code: 'account_changed', message });
  expect(session.info()).toEqual({ email: 'bob@x.nl', userId: 'bob' });
});

describe('a request', () => {
  // A number as code is passed over for error_code; an error object is searched for both message
  // and code; an error that is text serves as the code. The page of HTML fails although its status
  // is 200.
  it.each([
    [409, { msg: 'No.', code: 409, error_code: 'busy' }, { message: 'No.', code: 'busy' }],
    [403, { error: { message: 'No.', code: 'denied' } }, { message: 'No.', code: 'denied' }],
    [401, { error: 'expired' }, { message: 'Request failed.', code: 'expired' }],
    [200, '<html>', { message: 'Could not read the server response.', code: 'invalid_response' }],
  ])('that is answered %i %j fails in words, once; only 401 signs out', async (status, body, expected) => {
    const { session, request, sent } = await aPage(record());
    const failure = failureOf(session.request('api', '/a'));
    (await request(0)).answer(status, body);
    expect(await failure).toMatchObject({ ...expected, status });
    expect([session.isSignedIn(), sent.length]).toEqual([status !== 401, 1]);
  });

  it('has 25 seconds, or 60 with a form, which goes as it is', async () => {
    const { session, request } = await aPage(record());
    const form = new FormData();
    // The caller's authorization must lose against the session's bearer, while its other headers
    // are kept.
    const plain = failureOf(session.request('api', '/a', 'POST', { a: 1 }, { authorization: 'mine', 'x-a': '1' }));
    const upload = failureOf(session.request('gallery', '/photos', 'POST', form));
    const [first, second] = [await request(0), await request(1)];
    expect(Object.fromEntries(first.headers)).toEqual({
      authorization: 'Bearer t1',
      'content-type': 'application/json',
      'x-a': '1',
    });
    // With a form the Content-Type is left to fetch, which adds the boundary between the parts.
    expect([second.url, second.body, second.headers.has('Content-Type')]).toEqual([
      'https://darts.example/functions/v1/vq-gallery/photos',
      form,
      false,
    ]);
    await vi.advanceTimersByTimeAsync(25_000);
    // A missed deadline has a name but no code, since no answer came.
    expect([(await plain).message, (await plain).code]).toEqual([expect.stringContaining('took too long'), undefined]);
    expect(second.signal!.aborted).toBe(false);
    // 25 and 35 seconds make the 60 that a form is allowed.
    await vi.advanceTimersByTimeAsync(35_000);
    expect((await upload).name).toBe('AbortError');
  });

  it('is not sent to a route that could lead elsewhere, nor without a base address', async () => {
    const { session, sent } = await aPage(record(), '');
    // The first three are stopped by the slash and dot checks. The encoded dots and the backslash
    // pass those and are left to leadsWhereItSays.
    for (const path of ['a', '//a', '/a/../b', '/%2e%2E/b', '/a\\b']) {
      await expect(session.request('api', path), path).rejects.toThrow('Invalid Vq route.');
    }
    // Every object inherits toString, so a plain lookup would find it; only the table's own names
    // count.
    await expect(session.request('toString' as never, '/a')).rejects.toThrow('Invalid Vq route.');
    await expect(session.request('api', '/a')).rejects.toThrow('Accounts need the league’s service.');
    expect(sent).toEqual([]);
  });
});

describe("the dialogs' requests", () => {
  it('keep to the player routes, with an id as one segment', async () => {
    const { request, sent } = await aPage(record());
    const { configure, read, tournamentRequest } = await import('./account');
    // Starts like the player route but goes on with another letter, so the beginning alone must
    // not be enough.
    await expect(read('/api/v1/player-accounts')).rejects.toThrow('Player route required.');
    configure({ installationId: () => 'here' });
    // The slash in a/b?c is encoded as part of an id, while the one before join stays a separator.
    for (const tail of [undefined, 'a/b?c', 'cup/join']) void tournamentRequest(tail);
    expect((await request(2)).headers.get('x-vq-installation-id')).toBe('here');
    expect(sent.map(({ url }) => url.split('/api/v1/player-account')[1])).toEqual([
      '/tournaments',
      '/tournaments/a%2Fb%3Fc',
      '/tournaments/cup/join',
    ]);
  });

  it("are the host's on a host, for whom a member's profiles are unknown", async () => {
    const { sent } = await aPage(record());
    const { ask, configure, keepLinkedProfiles, linkInfo, sessionInfo } = await import('./account');
    keepLinkedProfiles([{ organizationPlayerId: 'p', organizationId: 'o' } as never]);
    expect([sessionInfo(), linkInfo({ stableKey: 'p' })?.isMine]).toEqual([{ email: 'ann@x.nl', userId: 'ann' }, true]);
    // This request hands back its own arguments, so the last check shows that ask went to the host
    // and that nothing was fetched.
    configure({ host: () => ({ organizationId: 'o', email: null }), request: async (...call) => call });
    expect([sessionInfo(), linkInfo({ stableKey: 'p' })]).toEqual([{ email: '', organizationId: 'o' }, null]);
    expect([await ask('/accept', 'POST', {}), sent]).toEqual([['/api/v1/player-account/accept', 'POST', {}], []]);
  });

  // The rows follow the order of the checks: is it a link, is it ours and of the right type, does
  // it have a code. A type that suits one kind is foreign to the other.
  it.each([
    ['confirmation', 'not a link', 'Paste the confirmation link from your email.'],
    ['confirmation', 'https://thief.example/auth/v1/verify?type=signup&token=a', 'Use the original Vq confirmation'],
    ['confirmation', 'https://darts.example/other?type=signup&token=a', 'Use the original Vq confirmation'],
    ['confirmation', 'https://darts.example/auth/v1/verify?type=recovery&token=a', 'Use the original Vq confirmation'],
    ['confirmation', 'https://darts.example/auth/v1/verify?type=email', 'Confirmation code missing.'],
    ['reset', 'https://darts.example/auth/v1/verify?type=signup&token=a', 'Use the Vq password-reset link'],
    ['reset', 'https://darts.example/auth/v1/verify?type=recovery', 'The reset link is incomplete.'],
  ] as const)('send nothing of a %s link like %s', async (kind, link, message) => {
    const { sent } = await aPage();
    await expect((await import('./mail-links')).verifyLink(kind, link)).rejects.toThrow(message);
    expect(sent).toEqual([]);
  });
});
