/*
 * Runs the roster's functions and the Players module on the shared live document, with a fake in
 * place of the storage. Each test starts from three new players: a full one, a guest with an empty
 * display name, and one who is inactive. The roster tests compare the live document with what was
 * written to storage, and expect a refused change to reach neither. The module's tests only read,
 * through copies and searches.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { clock } from '../../core/clock';
import { replaceState, state } from '../../data/document';
import { STORAGE_KEY } from '../../data/keys';
import { aDocument, aPlayer } from '../../testing/documents';
import { type FakeStorage, useStorage } from '../../testing/storage';
import { Players } from './module';
import {
  addGuestPlayer,
  addPlayer,
  eligiblePlayers,
  promoteGuestPlayerToFull,
  updatePlayerRosterMetadata,
} from './roster';

/**
 * Builds new records at each call, so a test can compare the changed roster with untouched
 * originals.
 */
const players = () => [
  aPlayer('a', { displayName: 'Ann', yearBorn: 1980 }),
  aPlayer('5', { displayName: '', realName: 'Bo', playerType: 'guest' }),
  aPlayer('c', { displayName: 'Cy', active: false }),
];
let storage: FakeStorage;
/**
 * There is something to read only after an action has stored the document, since replaceState
 * writes nothing.
 */
const stored = () => JSON.parse(storage.getItem(STORAGE_KEY)!).players;

beforeEach(() => {
  storage = useStorage();
  replaceState(aDocument({ players: players() }));
});

describe('the live roster', () => {
  it('takes a guest and stores it', () => {
    const guest = addGuestPlayer({ displayName: ' Di ' });
    expect(guest).toMatchObject({ displayName: 'Di', realName: 'Di', playerType: 'guest' });
    expect(stored().at(-1)).toEqual(guest);
    expect(eligiblePlayers(true)).toContain(guest);
    // Only Ann is left: Di and player 5 are guests, and c is inactive.
    expect(eligiblePlayers()).toEqual([state.players[0]]);
  });

  it('takes a full player by a name alone, also one that it has already', () => {
    // The same name twice gives two players, not an error. 'D16' is kept, while the lower-case
    // 'd20' ends as an empty preferredDouble.
    const added = [addPlayer(' Ann ', 'D16'), addPlayer('Ann', 'd20')];
    expect(added).toMatchObject([
      { realName: 'Ann', displayName: 'Ann', playerType: 'full', preferredDouble: 'D16', email: null },
      { displayName: 'Ann', preferredDouble: '' },
    ]);
    expect(() => addPlayer(' ')).toThrow('Enter the player’s real name.');
    // Skips the three players of the setup; the refused blank name has added nothing after them.
    expect(stored().slice(3)).toEqual(added);
  });

  it('never gives an id twice', () => {
    const { random, now } = clock;
    // With chance and time both fixed, the generator gives the same id again, which the roster
    // must refuse.
    Object.assign(clock, { random: () => 0.5, now: () => 1 });
    addGuestPlayer({ displayName: 'Di' });
    expect(() => addGuestPlayer({ displayName: 'Ed' })).toThrow('Generated duplicate Player ID.');
    // The clock is shared, so it is put back for the tests that follow.
    Object.assign(clock, { random, now });
    expect(state.players).toHaveLength(4);
  });

  it.each([
    ['an unknown player', () => updatePlayerRosterMetadata('x'), 'Player not found.'],
    ['a year in the future', () => updatePlayerRosterMetadata('a', { yearBorn: 9999 }), 'Player a yearBorn must be'],
    ['a guest without a name', () => addGuestPlayer({ displayName: ' ' }), 'Guest Player display name is required.'],
    [
      'a promotion with a wrong year',
      () => promoteGuestPlayerToFull('5', { displayName: 'Bo', yearBorn: 1899 }),
      'Player 5 yearBorn must be',
    ],
  ])('refuses %s and changes nothing', (_what, work, message) => {
    expect(work).toThrow(message);
    // For the promotion this means that player 5 is still a guest with an empty display name.
    expect(state.players).toEqual(players());
    expect(storage.writes).toBe(0);
  });

  it('promotes a guest with or without new metadata', () => {
    const guest = state.players[1]!;
    // The caller gets the record on the roster itself, not a copy, so `guest` shows the change
    // below.
    expect(promoteGuestPlayerToFull('5')).toBe(guest);
    expect(guest).toEqual({ ...players()[1], playerType: 'full' });
    // Player 5 is already full by now; a second promotion still takes the new metadata.
    promoteGuestPlayerToFull('5', { displayName: 'Bob', manualLevel: 4 });
    expect(stored()[1]).toMatchObject({ id: '5', displayName: 'Bob', manualLevel: 4 });
  });
});

describe('the players module', () => {
  it('hands out copies, by id as text', () => {
    // The number 5 finds the player whose id is the text '5'.
    const copy = Players.byId(5)!;
    copy.realName = 'changed';
    expect(state.players[1]!.realName).toBe('Bo');
    // The result follows the order asked for, not that of the roster, and leaves out the unknown
    // x.
    expect(Players.resolve(['c', 'x', 'a']).map(player => player.id)).toEqual(['c', 'a']);
    // Player 5 has an empty displayName, so the real name 'Bo' takes its place.
    expect(Players.normalized('5')).toMatchObject({ displayName: 'Bo', type: 'guest', firstName: '' });
    expect([Players.normalized('x'), Players.displayName('x')]).toEqual([null, 'Unknown player']);
  });

  it.each([
    ['true', {}, ['a', '5']],
    ['', { activeOnly: false }, ['a', '5', 'c']],
    [' GUEST', {}, ['5']],
    [undefined, { includeGuests: false }, ['a']],
    ['cy', {}, []],
  ])('searches %s with %o', (query, options, ids) => {
    // Inactive players are left out unless activeOnly is false, which is why 'cy' finds nobody. '
    // GUEST' finds the guest despite the space and the capitals.
    expect(Players.search(query, options).map(player => player.id)).toEqual(ids);
  });
});
