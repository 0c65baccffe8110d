/*
 * Drives m31StartPolling with the page-life helper, which passes time in seconds and switches
 * visibility and connection. The two client globals are stubbed: a read notes its time and then
 * gives whatever `answer` holds at that moment. The records are shared by the whole module, so
 * they are forgotten before each test. The last test leaves the poller aside and checks the read
 * that it relies on.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { failure } from '../../sync/backend/failure';
import { gapsOf, usePageLife } from '../../testing/page-life';
import { m31StartPolling } from './polling';
import { forgetRegistrations, getData, m31Refresh } from './records';

const page = usePageLife();
const NEWS = { registrations: [{ id: 'request' }] };

let reads: number[];
let answer: () => unknown;
let account: string;

beforeEach(() => {
  [reads, answer, account] = [[], () => ({}), 'host'];
  forgetRegistrations();
  vi.stubGlobal('VqM22Sync', { sessionInfo: () => ({ account: { id: account } }) });
  // push answers the new length, which is at least 1, so && goes on to answer().
  vi.stubGlobal('VqRegistrationSync', { manage: async () => reads.push(Date.now()) && answer() });
});

function openPortal() {
  const screen = { inUse: vi.fn(() => false), tell: vi.fn(), redraw: vi.fn() };
  return { ...screen, stop: m31StartPolling(screen) };
}

test('failures slow the polls down to five minutes, and an answer brings them back', async () => {
  const { tell, redraw } = openPortal();
  answer = () => Promise.reject(new Error('down'));
  // The polls fall at 60, 180, 420 and 720 seconds. After the third failure the doubled delay
  // would be 480 seconds, and the limit makes it 300.
  await page.pass(60 + 120 + 240 + 300);
  expect(tell).toHaveBeenLastCalledWith('Registration could not refresh. Retrying less often; Refresh checks now.');
  answer = () => ({});
  await page.pass(300 + 60);
  expect(gapsOf(reads)).toEqual([120, 240, 300, 300, 60]);
  expect(redraw).not.toHaveBeenCalled();
});

test('news that come while the portal is in use are drawn by the next poll after that', async () => {
  const { inUse, redraw } = openPortal();
  // The answer itself puts the portal in use, so the news arrives too late to be drawn. The polls
  // at 120 and 180 seconds then read nothing, which leaves one read.
  answer = () => inUse.mockReturnValue(true) && NEWS;
  await page.pass(180);
  expect([reads.length, redraw.mock.calls.length]).toEqual([1, 0]);
  inUse.mockReturnValue(false);
  answer = () => NEWS;
  await page.pass(60);
  expect(redraw).toHaveBeenCalledOnce();
});

test('a hidden, offline or closed portal asks nothing', async () => {
  const { tell, stop } = openPortal();
  page.show(false);
  await page.pass(600);
  page.connect(false);
  page.show(true);
  await page.pass(600);
  expect(tell).toHaveBeenLastCalledWith('Offline. Registration updates will resume when connected.');
  expect(reads).toEqual([]);
  page.connect(true);
  await page.pass(60);
  stop();
  // stop has taken the listeners away, so showing the page again sets no timer.
  page.show(true);
  await page.pass(600);
  expect(reads).toHaveLength(1);
});

test('a denial ends the polls', async () => {
  const { tell } = openPortal();
  answer = () => Promise.reject(failure('', 'board_scope_only', 403));
  await page.pass(900);
  expect(reads).toHaveLength(1);
  expect(tell).toHaveBeenLastCalledWith('This action belongs to the host. Close and reopen registration to try again.');
});

test('callers share one read, whose answer is not for another account', async () => {
  answer = () => NEWS;
  const outcome = m31Refresh();
  expect(m31Refresh()).toBe(outcome);
  // Changes the account while the read is still under way; its answer must then be refused and
  // leave the records empty.
  account = 'other';
  await expect(outcome).rejects.toMatchObject({ code: 'registration_scope_changed' });
  expect(getData().registrations).toEqual([]);
});
