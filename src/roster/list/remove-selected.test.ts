/*
 * Runs the two ways of removing selected players against a sample season, with fake storage and
 * stubbed neighbours in place of the sync and workspace services. The first test drives
 * `removeSelected` through a refusal and a second run, and the later ones hide players through
 * `hideOnDevice`. Between them, one test checks that dependency answers follow a change in the
 * records. Results are read from `state`, from the stored text and from the calls the stubs
 * received, so the setup renews all of these before each test.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { clone } from '../../core/json';
import { ops } from '../../core/operations';
import { replaceState, state } from '../../data/document';
import { STORAGE_KEY } from '../../data/keys';
import { recoveryState } from '../../data/recovery/recovery';
import { withRecordsUnchanged } from '../../domain/players/removal/references';
import { playerDependencyInfo } from '../../domain/players/roster';
import { rcValidateImportCandidate } from '../../intake/import/import';
import { aSeason } from '../../testing/documents';
import { type FakeStorage, useStorage } from '../../testing/storage';
import { hideOnDevice, removeSelected } from './remove-selected';
import { rosterSelection } from './selection';

const queuePlayerStatus = vi.fn();
const removeRetainedPlayers = vi.fn();
/**
 * A deep copy, so that a later change to the live records cannot also change the earlier picture
 * it is compared with.
 */
const play = () => clone([state.nights, state.golfGames, state.tournaments]);
let storage: FakeStorage;

beforeEach(() => {
  vi.resetAllMocks();
  vi.stubGlobal('document', { getElementById: () => null });
  vi.stubGlobal('VqM22Sync', {
    queuePlayerStatus,
    // Player `d` alone is known to the league; the others have no shared identity.
    sharedPlayer: (id: string) => id === 'd',
    playerCanonicalId: (id: string) => (id === 'd' ? 'shared-d' : null),
  });
  vi.stubGlobal('VqMatchWorkspace', { removeRetainedPlayers });
  ops.renderApp = () => {};
  storage = useStorage();
  replaceState(aSeason());
});
afterEach(() => vi.unstubAllGlobals());

it('stops at a refusal, goes on from there, and leaves all play and a document that can be imported', () => {
  const before = play();
  // The set is walked in this order: `e` is unused and gets deleted, `a` has history and is
  // archived with the first queue answer, and `d` meets the error from the second. `f` is not
  // reached.
  Object.assign(rosterSelection, { selecting: true, ids: new Set(['e', 'a', 'd', 'f']) });
  queuePlayerStatus.mockReturnValueOnce(true).mockImplementationOnce(() => {
    throw new Error('Ask the host.');
  });
  expect(withRecordsUnchanged(removeSelected)).toEqual({
    archived: 1,
    deleted: 1,
    stopped: 'Stopped at d: Archive could not be queued. Ask the host or check sync.',
  });
  expect(rosterSelection).toMatchObject({ selecting: true, ids: new Set(['d', 'f']) });
  // The second run starts from what was left, so `d` is archived and `f` deleted, and the
  // selection ends.
  expect(withRecordsUnchanged(removeSelected)).toEqual({ archived: 1, deleted: 1 });
  expect(rosterSelection.selecting).toBe(false);
  expect(state.players.map(({ id, active }) => `${id} ${active}`)).toEqual(['a false', 'b true', 'c true', 'd false']);
  expect(play()).toEqual(before);
  expect(rcValidateImportCandidate(clone(state)).players).toEqual(state.players);
});

it('remembers nothing of the records from one removal to the next', () => {
  const inUse = () => withRecordsUnchanged(() => playerDependencyInfo('f').hasActiveDependency);
  expect(inUse()).toBe(false);
  // The change falls between two separate `withRecordsUnchanged` calls, so an answer kept from the
  // first would show up as a wrong false.
  state.golfGames[0]!.participantIds!.push('f');
  expect(inUse()).toBe(true);
});

it('hides players on this device with one write, and tells the league nothing', () => {
  hideOnDevice(['d', 'e']);
  const stored = rcValidateImportCandidate(JSON.parse(storage.getItem(STORAGE_KEY)!));
  expect(stored.players.filter(player => player.hiddenOnDevice && !player.active)).toHaveLength(2);
  expect(stored.localPlayerRemovals).toMatchObject({ d: { deviceOnly: true }, e: { deviceOnly: true } });
  expect(storage.writes).toBe(1);
  // `e` has no canonical id and is left out of the list.
  expect(removeRetainedPlayers).toHaveBeenCalledWith(['shared-d']);
  expect(queuePlayerStatus).not.toHaveBeenCalled();
});

it('hides nobody while one of them plays, or when it cannot be stored', () => {
  const before = clone(state.players);
  // `a` is in play, and that alone must stop `e` from being hidden too.
  expect(() => hideOnDevice(['e', 'a'])).toThrow('A selected player is now in an unfinished event.');
  storage.failsFrom = 1;
  expect(() => hideOnDevice(['e'])).toThrow();
  // After the failed write the players are as before, the removals are undefined again rather than
  // an empty record, and no recovery is pending.
  expect([state.players, state.localPlayerRemovals, recoveryState().pending]).toEqual([before, undefined, false]);
});
