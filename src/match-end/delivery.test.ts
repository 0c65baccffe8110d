/*
 * Checks the waiting dialog of a shared result through one wait that passes from sending to an
 * ended connection, an uncounted score and a deleted night. Fake timers drive its polling, and a
 * stubbed document hands out plain objects whose text and visibility are then read. The stages
 * build on each other, so their order matters.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { state } from '../data/document';
import { sharedPlay } from '../domain/match/result/shared';
import { closeModal } from '../page/dialog';
import { toast } from '../page/toast';
import { aLeagueNight, aStage, useLeague } from '../testing/nights';
import { vq112WaitForResult } from './delivery';

vi.mock('../page/dialog');
vi.mock('../page/toast');

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

it('waits for its result to arrive, but not when its night has been deleted', () => {
  vi.useFakeTimers();
  useLeague();
  // The mocked modal renders nothing, so each element is made when its id is first asked for and
  // kept, which lets the test read what refresh wrote.
  const elements = new Map<string, object>();
  const getElementById = (id: string) => elements.get(id) ?? elements.set(id, { textContent: '', style: {} }).get(id);
  vi.stubGlobal('document', { getElementById });
  // The stub reads this variable on every call, so a later assignment acts like news from the
  // backend.
  let receipt: object | null = null;
  vi.stubGlobal('VqM22Sync', {
    resultStatus: () => receipt,
    matchStatus: () => 'in_progress',
    networkOnline: () => true,
  });
  const [match] = aLeagueNight([aStage('301:1', 'ab')]).matches;
  // Without this id vq112WaitForResult would finish at once and never poll.
  match!.venueCanonicalId = 'shared';
  vq112WaitForResult(match!, false, () => {});
  vi.advanceTimersByTime(2000);
  expect(closeModal).not.toHaveBeenCalled();
  expect(elements.get('vq112-wait-status')).toMatchObject({ textContent: expect.stringContaining('Sending result') });
  expect(elements.get('vq112-wait-note')).toMatchObject({ hidden: false });

  // Replaces the text only while the message is the sending one, and takes the retry button away.
  vi.spyOn(sharedPlay, 'connectionEnded').mockReturnValue('Join again');
  vi.advanceTimersByTime(1000);
  expect(elements.get('vq112-wait-status')).toMatchObject({ textContent: expect.stringContaining('Join again') });
  expect(elements.get('vq112-wait-retry')).toMatchObject({ hidden: true });

  // The ended connection is still mocked here, but no longer matters once the message is not the
  // sending one.
  receipt = { approvalState: 'reconciled' };
  vi.advanceTimersByTime(1000);
  expect(elements.get('vq112-wait-title')).toMatchObject({ textContent: 'Score not counted' });
  expect(elements.get('vq112-wait-note')).toMatchObject({ hidden: true });

  state.nights = [];
  vi.advanceTimersByTime(1000);
  // One second spans two polling intervals, yet one call is expected: the first refresh ends the
  // wait and sets no new timer.
  expect(closeModal).toHaveBeenCalledTimes(1);
  expect(toast).toHaveBeenCalledWith('The host has deleted this night.', 'warn');
});
