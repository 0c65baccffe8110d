/*
 * Drives the module-wide registry through its exported functions, with keepers' retries and
 * repairs replaced by small recording callbacks. Entries go in through recover, retryAll runs
 * them, and the arrays or mocks show what ran and in which order. Since the registry outlives a
 * test, the cases depend on the clean-up after each of them.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { SYNC_KEY } from '../keys';
import { type RecoveryEntry, recover, recoveryCopy, recoveryState, retryAll, unsavedWork } from './recovery';

const entry = (change: Partial<RecoveryEntry> = {}): RecoveryEntry => ({
  mode: 'write',
  raw: () => 'text',
  retry: () => {},
  ...change,
});

// A read entry survives retryAll, so clearing takes two steps: a harmless write entry replaces
// whatever stands under either key, then one pass removes both.
afterEach(() => {
  recover(entry({ retry: () => {} }));
  recover(entry({ key: SYNC_KEY }));
  retryAll();
});

describe('the recovery registry', () => {
  it('keeps one entry for a key, with the repair that has not run yet', () => {
    const order: string[] = [];
    recover(entry({ beforeRetry: () => order.push('repair') }));
    recover(entry({ retry: () => order.push('save') }));
    expect(recoveryState().entries).toHaveLength(1);
    expect(unsavedWork()).toBe(true);
    expect(retryAll()).toBe('done');
    expect(order).toEqual(['repair', 'save']);
    expect(recoveryState()).toEqual({ pending: false, entries: [] });
  });

  it('runs a repair once, however often the save after it fails', () => {
    const repair = vi.fn();
    const save = vi.fn(() => {
      // The mock counts the running call too, so calls 1 and 2 register again and throw, while
      // call 3 returns and lets the entry go.
      if (save.mock.calls.length > 2) return;
      recover(entry({ retry: save }));
      throw new Error('still full');
    });
    recover(entry({ beforeRetry: repair, retry: save }));
    expect(retryAll()).toBe('failed');
    expect(retryAll()).toBe('failed');
    expect(retryAll()).toBe('done');
    expect(repair).toHaveBeenCalledTimes(1);
  });

  it('retries writes first and keeps what only a reload can prove', () => {
    const order: string[] = [];
    recover(entry({ mode: 'read', retry: () => order.push('reload') }));
    recover(entry({ key: SYNC_KEY, retry: () => order.push('save') }));
    expect(retryAll()).toBe('reload');
    expect(order).toEqual(['save', 'reload']);
    expect(recoveryState().entries).toEqual([{ key: 'wenloAndDarts.v1', mode: 'read' }]);
  });

  it('exports one text as it is, several in one file, and nothing unreadable', () => {
    recover(entry());
    expect(recoveryCopy()).toBe('text');
    recover(entry({ key: SYNC_KEY, raw: () => 'side' }));
    expect(JSON.parse(recoveryCopy())).toEqual({
      schema: 'vq-storage-recovery-v1',
      entries: [
        { key: 'wenloAndDarts.v1', raw: 'text' },
        { key: SYNC_KEY, raw: 'side' },
      ],
    });
    // Registering the same key again replaces the readable side text, so one missing part makes
    // the whole export throw.
    recover(entry({ key: SYNC_KEY, raw: () => null }));
    expect(recoveryCopy).toThrow();
  });
});
