/*
 * Checks which way out of the roster a player is given, and that a refusal by the league leaves
 * the record as it was. Each test starts from a fresh document with one night and one match, and
 * from a stubbed `VqM22Sync` that stands for the league.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { replaceState, state } from '../data/document';
import { aDocument, aMatch, aNight } from '../testing/documents';
import { rcArchivePlayer, rcDeletePlayerRecord, vq17SetPlayerActive, vq21RemovePlayer } from './removal';

const refusal = 'Ask the host to archive or reactivate shared players.';
/**
 * Player 'd' is the one shared with the league. The queue accepts everything until a test gives it
 * another implementation.
 */
const sync = { sharedPlayer: (id: string) => id === 'd', queuePlayerStatus: vi.fn(() => true) };
const player = (id: string) => state.players.find(entry => entry.id === id);

beforeEach(() => {
  vi.stubGlobal('document', { getElementById: () => null });
  vi.stubGlobal('VqM22Sync', sync);
  replaceState(aDocument({ nights: [aNight('n', [aMatch('m')])] }));
});
afterEach(() => vi.unstubAllGlobals());

it.each([
  ['a', 'archived', 'somebody with a match'],
  ['d', 'archived', 'somebody shared with the league'],
  ['c', 'deleted', 'somebody nobody mentions'],
])('leaves %s %s: %s', (id, outcome) => {
  expect(vq21RemovePlayer(id)).toBe(outcome);
  // A deleted player is no longer found, so `active` reads as undefined; an archived one stays
  // with false.
  expect(player(id)?.active).toBe(outcome === 'archived' ? false : undefined);
  expect(rcDeletePlayerRecord('d')).toBe(false);
});

it('changes nothing where the league refuses', () => {
  sync.queuePlayerStatus.mockImplementation(() => {
    throw new Error(refusal);
  });
  // The two fail for different reasons: 'a' because the queue throws, 'x' because no such player
  // exists, which is noticed before the league is asked.
  expect([rcArchivePlayer('a'), vq17SetPlayerActive('x', true)]).toEqual([false, false]);
  expect(() => vq21RemovePlayer('a')).toThrow('Archive could not be queued. Ask the host or check sync.');
  expect(() => vq21RemovePlayer('x')).toThrow('Player no longer exists. Refresh the roster.');
  // The queue is asked before `active` is written, so a throw leaves the old value.
  expect(player('a')!.active).toBe(true);
});

it('archives without a league', () => {
  vi.stubGlobal('VqM22Sync', undefined);
  expect(rcArchivePlayer('a')).toBe(true);
  expect(player('a')!.active).toBe(false);
});
