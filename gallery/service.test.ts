/*
 * Checks the gallery's small decisions as tables of inputs and outcomes: which picture addresses
 * are shown, how failed replies and sign-ins are told apart, which language a device gets, and how
 * counts, attributions and swipes come out. Tests that need another fetch or clock replace it
 * themselves, and both are put back after each test, so that no case depends on an earlier one.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { failure } from '../src/identity/transport';
import { swipeStep } from './browse/viewer';
import { attribution, countText } from './copy';
import { isTimeout, loginError, request, safeMedia } from './service';
import { languageFor } from './site/language';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

// The origin must equal the base exactly, port included. A blob address has the origin of the page
// that made it, so it passes that comparison and is refused for its protocol. The last case
// matches its origin too, but plain HTTP is accepted for this machine alone.
it.each([
  ['https://league.example', 'https://league.example/a.jpg', true],
  ['https://league.example', 'https://league.example.evil.test/a.jpg', false],
  ['https://league.example', 'http://league.example/a.jpg', false],
  ['https://league.example', '/a.jpg', false],
  ['https://league.example', 'blob:https://league.example/1', false],
  ['http://localhost:4180', 'http://localhost:4180/a.jpg', true],
  ['http://[::1]:4180', 'http://[::1]:4180/a.jpg', true],
  ['http://localhost:4180', 'http://localhost:4181/a.jpg', false],
  ['http://localhost:4180', 'http://127.0.0.1:4180/a.jpg', false],
  ['http://localhost:4180', 'blob:http://localhost:4180/1', false],
  ['http://192.168.1.9:4180', 'http://192.168.1.9:4180/a.jpg', false],
])('with the service at %s, %s is shown: %s', (base, address, shown) => {
  expect(safeMedia(address, base)).toBe(shown ? address : '');
});

// The body is parsed before the status is looked at, so '<html>' fails alike with 200 and 500 and
// carries no status. 'null' is valid JSON without a code, which leaves the status alone.
it.each([
  ['<html>', 200, { code: 'invalid_response' }],
  ['<html>', 500, { code: 'invalid_response' }],
  ['{"error_code":"slow_down"}', 429, { code: 'slow_down', status: 429 }],
  ['null', 503, { status: 503 }],
])('the public channel fails on %s with %i', async (text, status, expected) => {
  vi.stubGlobal('fetch', async () => new Response(text, { status }));
  expect({ ...(await request<object>('/?').catch(error => error)) }).toEqual(expected);
});

// The stubbed fetch answers at once and only its body hangs, so this holds the timer to running
// until the text has been read.
it.each([
  [undefined, 25_000],
  [new FormData(), 60_000],
])('a reply whose body stalls times out', async (body, deadline) => {
  vi.useFakeTimers();
  vi.stubGlobal('fetch', async (_address: string, { signal }: Request) => ({
    text: () => new Promise((_resolve, reject) => signal.addEventListener('abort', () => reject(signal.reason))),
  }));
  // As the catch handler it records both when the request fails and what isTimeout says of the
  // error: nothing at 24,999 ms, true at 25,000.
  const failed = vi.fn(isTimeout);
  void request('/', { body }).catch(failed);
  await vi.advanceTimersByTimeAsync(deadline - 1);
  expect(failed).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(failed).toHaveReturnedWith(true);
});

// The status 429 outranks the code, so wrong credentials with it are reported as a rate limit.
it.each([
  [Object.assign(new Error(), { name: 'AbortError' }), 'timeout'],
  [Object.assign(new Error(), { name: 'NetworkError' }), 'network'],
  [failure('', 'invalid_credentials', 429), 'rateLimit'],
  [failure('', 'email_not_confirmed', 400), 'confirmEmail'],
  [failure('', 'invalid_login_credentials', 400), 'invalidCredentials'],
  [failure('', 'account_changed'), 'authFailed'],
])('a failed sign-in is told apart: %#', (error, key) => expect(loginError(error)).toBe(key));

// Only 'zh' alone or before a hyphen counts, in either case and anywhere in the list; 'zh_CN' does
// not.
it.each([
  ['zh', ['en'], 'zh'],
  ['en', ['zh'], 'en'],
  ['fr', ['en-GB', 'ZH-cn'], 'zh'],
  ['', ['zh_CN'], 'en'],
])('stored %j on a device with %j gives %s', (stored, device, language) => {
  expect(languageFor(stored, device)).toBe(language);
});

it('counts and attributions leave out what is not known', () => {
  expect([countText(1), countText(1, true), countText(0)]).toEqual(['1 photo', '1+ photos', '0 photos']);
  expect(attribution({ publishedAt: 'never' })).toBe('Uploaded by Uploader unavailable');
});

// At 61 across, a drift of 40 passes and 41 does not; 60 across is too short even when level.
it('a swipe is long and level', () => {
  expect([swipeStep(-61, 40), swipeStep(61, -40), swipeStep(61, 41), swipeStep(60, 0)]).toEqual([1, -1, 0, 0]);
});
