/*
 * Runs the gate against a replaced storage whose contents, write count and failing writes the
 * tests control. The fixtures build a journal that passes the checks, and a case then overrides
 * one part of it or of the stored documents. Covered are the decision to pause, the offered
 * choice, the written pair and a repeat after a failed write. A new gate is opened wherever the
 * effect of the next start matters, because a gate reads its pending state only once.
 */
import { describe, expect, it } from 'vitest';
import type { JsonRecord } from '../../core/json';
import { useStorage } from '../../testing/storage';
import { STORAGE_KEY, SYNC_KEY } from '../keys';
import { openRosterGate } from './boot';

const JOURNAL = 'vq.recovery.roster-refresh.v3';
const REQUEST = '11111111-1111-4111-8111-111111111111';
const ORGANISATION = '22222222-2222-4222-8222-222222222222';

const app = (...ids: string[]) => JSON.stringify({ version: 11, players: ids.map(id => ({ id })), nights: [] });
const sync = (more: JsonRecord = {}) =>
  JSON.stringify({ queue: [], boundOrganizationId: ORGANISATION, boundAccountId: 'me', entities: {}, ...more });
const snapshot = { version: 2, organizationId: ORGANISATION, requestId: REQUEST };
/**
 * One refresh that adds player b beside a: the new side document differs only in its revision,
 * snapshot and player entities, which the comparison leaves out. Changing a single field is
 * therefore enough to make it fail.
 */
const journal = (change: JsonRecord = {}): JsonRecord => ({
  schema: 'vq-roster-refresh-journal-v3',
  committed: false,
  phase: 'prepared',
  requestId: REQUEST,
  organizationId: ORGANISATION,
  appKey: STORAGE_KEY,
  syncKey: SYNC_KEY,
  beforeApp: app('a'),
  nextApp: app('b', 'a'),
  beforeSync: sync(),
  nextSync: sync({ revision: 2, lastRosterSnapshot: snapshot, entities: { players: { b: {} } } }),
  ...change,
});
/**
 * Stores the new app text beside the old sync text, as if the refresh had stopped between its two
 * writes. Entries in stored come last and replace these defaults.
 */
const interrupted = (change?: JsonRecord, stored: Record<string, string> = {}) =>
  useStorage({
    [JOURNAL]: JSON.stringify(journal(change)),
    [STORAGE_KEY]: app('b', 'a'),
    [SYNC_KEY]: sync(),
    ...stored,
  });

describe('the start-up gate', () => {
  const CODE = 'ABCD2345';
  // Keys decide as much as contents. The checkpoint holds an empty object, which would count as
  // unfinished if its key matched the journal prefix, and with a workspace active the unprefixed
  // journal is ignored.
  it.each<[string, boolean, Record<string, string>]>([
    ['nothing stored', false, {}],
    [
      'a finished journal and a checkpoint',
      false,
      { [JOURNAL]: '{"committed":true}', 'vq.recovery-checkpoint.v1': '{}' },
    ],
    ['an unfinished journal', true, { [JOURNAL]: '{"committed":false}' }],
    ['an unreadable journal', true, { 'vq.recovery.other': 'no json' }],
    ['a journal outside the active workspace', false, { 'vq.active-match-phone': CODE, [JOURNAL]: '{}' }],
    [
      'a journal of the active workspace',
      true,
      { 'vq.active-match-phone': CODE, [`vq.match-phone.${CODE}.${JOURNAL}`]: '{}' },
    ],
  ])('with %s pauses the start: %s', (_what, pending, entries) => {
    const storage = useStorage(entries);
    expect(openRosterGate().pending).toBe(pending);
    expect(storage.writes).toBe(0);
  });

  it('offers both rosters while the two documents disagree, and writes the chosen pair', () => {
    const storage = interrupted();
    const gate = openRosterGate();
    expect(gate.inspect()).toEqual({ pending: true, canChoose: true, previousPlayers: 1, candidatePlayers: 2 });
    expect(gate.resolve('candidate')).toEqual({ committed: true, resolution: 'candidate', reloadRequired: true });
    expect([storage.getItem(STORAGE_KEY), storage.getItem(SYNC_KEY)]).toEqual([journal().nextApp, journal().nextSync]);
    expect(JSON.parse(storage.getItem(JOURNAL)!)).toMatchObject({ committed: true, phase: 'resolved' });
    // The open gate keeps pausing after the choice, while one opened afterwards finds the
    // committed journal and lets the start go on.
    expect(gate.pending).toBe(true);
    expect(openRosterGate().pending).toBe(false);
  });

  // Each row breaks one rule. The changed request id is still a well-formed UUID, so it fails only
  // because the snapshot names another request, and app('c') matches neither copy in the journal.
  it.each<[string, JsonRecord, Record<string, string>?]>([
    ['a player is missing from the new roster', { nextApp: app('b') }],
    ['more than the roster changed', { nextApp: app('a').replace('"nights":[]', '"nights":[1]') }],
    ['the request is another', { requestId: ORGANISATION }],
    ['the document was changed since', {}, { [STORAGE_KEY]: app('c') }],
  ])('offers no choice when %s', (_what, change, stored) => {
    interrupted(change, stored);
    const gate = openRosterGate();
    expect(gate.inspect()).toEqual({ pending: true, canChoose: false });
    expect(() => gate.resolve('before')).toThrow('Recovery data is incomplete or changed. Keep both saved copies.');
  });

  // The four writes are the resolving note, the app text, the sync text and the resolved note.
  // Even when only the fourth fails, with both documents in place, the journal is still
  // unfinished, so the next start pauses.
  it.each([1, 2, 3, 4])('keeps both copies when write %i fails, and can be asked again', failing => {
    const storage = interrupted();
    storage.failsFrom = failing;
    const gate = openRosterGate();
    expect(() => gate.resolve('before')).toThrow('Recovery did not finish.');
    expect(openRosterGate().pending).toBe(true);
    // Lifts the failure and asks the same gate again, which works because the journal still holds
    // both pairs.
    storage.failsFrom = Number.POSITIVE_INFINITY;
    expect(gate.resolve('before').committed).toBe(true);
    expect(storage.getItem(STORAGE_KEY)).toBe(journal().beforeApp);
  });
});
