/*
 * Checks the state export, the API and file providers and the modernization adapters through their
 * public calls. The export tests start from a new season document each time, then export it,
 * damage the export and look at the faults and warnings that come back. Registered providers live
 * in their modules and outlast a single test, so the calls that expect no provider have to come
 * before the first successful registration. The adapter test puts its own adapter in and takes it
 * out again.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { Vq } from '../core/root';
import { replaceState, state } from '../data/document';
import { hostAdapter } from '../legacy/host';
import { publish } from '../legacy/window';
import { aSeason } from '../testing/documents';
import { useStorage } from '../testing/storage';
import { Modernization } from './modernization';
import { API, Files } from './providers';
import { exportState11, previewRestore, transformToDatabaseModel, validateExport } from './state-export';
import '../legacy/repositories';

describe('the export of the state', () => {
  beforeEach(() => {
    replaceState(aSeason());
    publish({ __VqM16BHost: hostAdapter() });
  });

  it('is valid, holds copies, and writes nothing', () => {
    const storage = useStorage();
    // Kept as text, because a reference to the state would change along with it and hide a change.
    const before = JSON.stringify(state);
    const exported = exportState11();
    expect(previewRestore(exported)).toMatchObject({ valid: true, warnings: [], destructive: false });
    expect(exported.data.matches.map(match => match.id)).toEqual(['m1', 'm2', 'm3', 'golf', 's1', 's2']);
    expect(exported.data.results.map(result => result.matchId)).toEqual(['m2', 's2']);

    // Marks every object in the export, children first. A record still shared with the state would
    // carry the mark into the second JSON text and fail the comparison.
    const spoil = (value: unknown) => {
      if (typeof value !== 'object' || !value) return;
      Object.values(value).forEach(spoil);
      Object.assign(value, { spoilt: true });
    };
    spoil(exported);
    expect([JSON.stringify(state), storage.writes]).toEqual([before, 0]);
  });

  it('names every fault, in order', () => {
    const exported = exportState11();
    // As strings these are p1, 1, p1, 1, p1 and two empty ones, which are dropped. The first
    // repeat is p1 and the next is 1; the third p1 adds nothing, hence 'p1, 1'.
    const players = ['p1', 1, 'p1', '1', 'p1', '', ''].map(id => ({ id }));
    // The version is the string '11' where the number is required, and leagues is an object
    // instead of an array, which gives the first two faults.
    const faulty = { ...exported, stateVersion: '11', data: { ...exported.data, players, leagues: {} } };
    expect(() => transformToDatabaseModel(faulty)).toThrow(
      'Invalid State-11 export: Expected State 11 export. leagues must be an array. players contains duplicate IDs: p1, 1',
    );
    // Four faults for the payload itself and its three header fields, and six for the missing
    // tables. Missing tables add no duplicate faults.
    expect(validateExport(null).errors).toHaveLength(10);
  });

  it('keeps a participant without a profile, with a warning', () => {
    const exported = exportState11();
    // The match has no id, so the warning says '(unknown)'. The null participant is skipped, and
    // 'a' draws no warning because the season has a player with that id.
    exported.data.matches = [{ participantIds: ['a', null, 'visitor'] }];
    expect(transformToDatabaseModel(exported)).toMatchObject({
      sourceStateVersion: 11,
      matches: exported.data.matches,
      warnings: ['Match (unknown) references non-profile participant visitor; retain as guest/external participant.'],
    });
  });
});

it('a provider is needed for every call, and must offer every operation', () => {
  // Has to run before API.use below, since an API provider cannot be unregistered.
  expect(() => API.Results.list!()).toThrow('No remote Vq.API provider configured.');
  expect(() => Files.getURL('a')).toThrow('No Vq.Files provider configured.');
  expect(() => API.use({} as never)).toThrow('Vq.API provider must implement request(resource, action, payload).');
  expect(() => Files.use({ upload() {} } as never)).toThrow('must implement upload(), getURL(), remove().');
  // Results lists just 'list' and 'get', so no method is made for 'create'.
  expect(API.Results.create).toBeUndefined();

  // This provider answers with its own arguments, which lets the next line see exactly what
  // API.Players.get passes on.
  expect(API.use({ request: (...call) => call })).toBe(API);
  expect(API.Players.get!(7)).toEqual(['Players', 'get', 7]);
  Files.use({ upload: vi.fn(), getURL: id => `at ${id}`, remove: vi.fn() });
  expect(Files.getURL('a')).toBe('at a');
  // Takes the file provider away again while the API provider stays, which is why the snapshot
  // shows remoteAPI true and fileProvider false.
  Files.use(null);
  expect(Modernization.snapshot()).toMatchObject({ auth: 'guest', remoteAPI: true, fileProvider: false });
});

it('an adapter is registered for a known domain, and its coming and going is told', () => {
  const heard = vi.fn();
  (Vq.Events as { on(topic: string, handler: unknown): void }).on('modernization:adapter', heard);
  expect(() => Modernization.use('darts', {})).toThrow('Unknown Vq modernization domain: darts');
  expect(() => Modernization.use('storage', [])).toThrow('Modernization adapter must be an object.');

  Modernization.use('storage', { provider: 'cloud', contractVersion: 2 });
  expect(Modernization.capability('storage')).toEqual({
    domain: 'storage',
    active: true,
    provider: 'cloud',
    version: 2,
  });
  // Null removes the adapter and is announced as well, with active false.
  Modernization.use('storage', null);
  expect(Modernization.active('storage')).toBeNull();
  // Exactly two events: the refused domain and the refused array above announced nothing.
  expect(heard.mock.calls).toEqual([true, false].map(active => [{ domain: 'storage', active }]));
});
