/*
 * Checks, for one match at a time, whether its result is unconfirmed, protected from a reset, or
 * gone from the device. The answers depend on the match's own fields and on the receipt, which a
 * stubbed global supplies here and which is removed after each test.
 */
import { afterEach, expect, it, vi } from 'vitest';
import type { MatchRecord } from '../../../data/records';
import { aMatch } from '../../../testing/documents';
import { hasLeftDevice, type ResultReceipt, vq27Unconfirmed, vq37ProtectedResult } from './shared';

afterEach(() => vi.unstubAllGlobals());

const shared = { venueCanonicalId: 'v1' };
const confirmed = { ...shared, vqQuickConfirmed: { at: '2026-01-01' } };

// The last column names the answers that are true. A pending submission is protected but not gone,
// because only an answered one counts as having left. A returned result loses its protection even
// though it was confirmed before.
it.each<[string, Partial<MatchRecord>, ResultReceipt | null, string]>([
  ['a match of this device', {}, null, ''],
  ['a shared match that its scorer has not confirmed', shared, null, 'unconfirmed'],
  ['a confirmed one', confirmed, null, 'protected gone'],
  ['one that waits to be sent', {}, { approvalState: 'pending_submission' }, 'protected'],
  ['one that waits for the host', {}, { approvalState: 'awaiting_approval' }, 'protected gone'],
  ['an accepted one', confirmed, { approvalState: 'accepted', submissionId: 's' }, 'protected gone'],
  ['one that the host has returned', confirmed, { approvalState: 'correcting', submissionId: 's' }, ''],
  ['an official result', { vqOfficialResultId: 'o' }, null, 'protected gone'],
  ['a shared match in play', { ...shared, status: 'in-progress' }, null, ''],
])('%s', (_name, change, receipt, state) => {
  vi.stubGlobal('VqM22Sync', { resultStatus: () => receipt });
  const match = aMatch('m', { status: 'completed', ...change });
  const states = {
    unconfirmed: vq27Unconfirmed(match),
    protected: vq37ProtectedResult(match),
    gone: hasLeftDevice(match),
  };
  const holding = Object.entries(states).filter(([, holds]) => holds);
  expect(holding.map(([name]) => name).join(' ')).toBe(state);
});
