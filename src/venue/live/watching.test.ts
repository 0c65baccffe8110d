/*
 * Checks the rhythm of watch against simulated time: growing pauses, hidden pages, ended views and
 * reads after a write. Each test opens a view through openView, lets time pass and compares when
 * loads began.
 */
import { expect, test, vi } from 'vitest';
import { gapsOf, usePageLife } from '../../testing/page-life';
import { watch } from './watching';

const page = usePageLife();

function openView(answer: () => unknown = () => 'news') {
  const reads: number[] = [];
  const view = { isShown: vi.fn(() => true), show: vi.fn(), fail: vi.fn() };
  // The push returns the new length, which is truthy, so answer always runs.
  return { ...view, reads, ...watch({ ...view, load: async () => reads.push(Date.now()) && answer() }) };
}

test('it waits five seconds more for each failure, at most thirty, and five again after an answer', async () => {
  let failures = 7;
  const { reads } = openView(() => (failures-- > 0 ? Promise.reject(new Error('down')) : 'news'));
  // Seven failures take 5+10+15+20+25+30+30 = 135 seconds; the ninth read follows at 140.
  await page.pass(140);
  expect(gapsOf(reads)).toEqual([5, 10, 15, 20, 25, 30, 30, 5]);
});

test('a hidden view asks nothing, and asks at once when it is back', async () => {
  const { reads } = openView();
  page.show(false);
  await page.pass(60);
  expect(reads).toHaveLength(1);
  page.show(true);
  expect(reads).toHaveLength(2);
});

test.each(['ended', 'replaced'])('a view that was %s while it read neither draws nor reads again', async how => {
  const view = openView();
  if (how === 'ended') view.end();
  else view.isShown.mockReturnValue(false);
  await page.pass(60);
  // Coming online would trigger a read if the listeners were still active.
  page.connect(true);
  expect([view.reads.length, view.show.mock.calls]).toEqual([1, []]);
});

test('after a write it reads again, behind the read that was under way', async () => {
  const view = openView(() => new Promise(resolve => setTimeout(resolve, 1000)));
  void view.refreshAnew();
  await page.pass(3);
  expect(gapsOf(view.reads)).toEqual([1]);
});
