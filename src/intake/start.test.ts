/*
 * Starts the application on prepared storage and checks what ends up in state, in storage and in
 * the recovery entries. The cases go from an empty or unreadable store, through older documents
 * that are completed on loading, to saves that are grouped, broken off or refused. The test
 * storage counts its writes and can be told from which write on to fail; many cases rest on that
 * count. Start has to run before the count is reset or a failure is planned, since it may write by
 * itself.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { ops } from '../core/operations';
import { state } from '../data/document';
import { STORAGE_KEY } from '../data/keys';
import { openDocument } from '../data/load';
import type { StateDocument } from '../data/records';
import { recoveryCopy, recoveryState, retryAll } from '../data/recovery/recovery';
import { applicationStarted, change, commit, holdSaving, save, settleSteps } from '../data/save';
import { useStorage } from '../testing/storage';
import { completeDocument } from './defaults/complete';
import { initialState } from './defaults/initial';
import { normalizeLoaded, t64NormalizeRuntimeState } from './defaults/normalize';

const start = () => openDocument({ fresh: initialState, normalize: normalizeLoaded, complete: completeDocument });
const stored = (storage: { getItem(key: string): string | null }) => JSON.parse(storage.getItem(STORAGE_KEY)!);

/**
 * Leaves out nightType, countsForSeason, leagueId and stagePlans, so whatever a test finds there
 * was filled in on loading, unless it passed them itself.
 */
const oldNight = (change: object = {}) => ({
  id: 'night_1',
  mode: 'league',
  date: '2026-02-01',
  status: 'active',
  participantIds: ['a', 'b'],
  matches: [],
  ...change,
});
const oldMatch = (change: object) => ({ id: 'm', stage: 1, status: 'not-started', playerIds: ['a', 'b'], ...change });
/**
 * The document goes through JSON as real stored data does, so a property given as undefined is
 * simply absent when it is read.
 */
const load = (document: object): StateDocument => {
  useStorage({ [STORAGE_KEY]: JSON.stringify(document) });
  start();
  return state;
};

// A new mock for each test starts the count of draws at zero.
beforeEach(() => {
  ops.renderApp = vi.fn();
});

describe('the start', () => {
  it('brings up to date what a document has, and adds no list that a fresh one lacks', () => {
    const tournamentsIn = (parts: object) => normalizeLoaded(parts as StateDocument).tournaments;
    // Comparing the key lists also fixes their order: an empty document must come out with the
    // same keys, in the same order, as a fresh one.
    expect(Object.keys(normalizeLoaded({} as StateDocument))).toEqual(Object.keys(initialState()));
    // A string in place of the list becomes an empty list. In a real list the null is dropped, and
    // the remaining record passes through with nothing added.
    expect([{ tournaments: 'x' }, { tournaments: [{ id: 't' }, null] }].map(tournamentsIn)).toEqual([
      [],
      [{ id: 't' }],
    ]);
  });

  it('gives a new device a whole document, written once', () => {
    const storage = useStorage();
    start();
    expect(storage.writes).toBe(1);
    // State takes the same way through JSON as the stored copy, because undefined properties do
    // not survive it and would make the two differ.
    expect(stored(storage)).toEqual(JSON.parse(JSON.stringify(state)));
    expect(state).toMatchObject({ version: 11, ui: { page: 'home', playHub: false }, tournaments: [] });
    expect(state.settings.globalAccentPresetId).toBe('vq-cyan');
    expect(state.leagues.map(league => league.name)).toEqual(['Wenlo & Darts']);
    expect(state.players.map(player => player.id)).toEqual(['demo_p1', 'demo_p2', 'demo_p3', 'demo_p4', 'demo_p5']);
  });

  // The second start reads what the first has written. Had completing it again changed anything,
  // there would be a second write.
  it('writes nothing when nothing changed', () => {
    const storage = useStorage();
    start();
    start();
    expect(storage.writes).toBe(1);
  });

  // The first four texts are valid JSON but no document object; '"{}"' is a string that merely
  // looks like one. The last breaks off in the middle. All must stay in storage untouched and be
  // offered as they are for recovery.
  it.each(['null', '[]', '7', '"{}"', '{"version":'])('never overwrites %s', text => {
    const storage = useStorage({ [STORAGE_KEY]: text });
    expect(start).toThrow();
    expect(recoveryState().entries).toEqual([{ key: STORAGE_KEY, mode: 'read' }]);
    expect(recoveryCopy()).toBe(text);
    expect(storage.writes).toBe(0);
    expect(storage.getItem(STORAGE_KEY)).toBe(text);
  });

  it('keeps what was stored when the first save fails', () => {
    // Version 9 has to be brought up to date, so start must save, and that first write fails.
    // Storage then keeps the old text, while the recovery copy already holds version 11.
    const before = JSON.stringify({ version: 9, players: [] });
    const storage = useStorage({ [STORAGE_KEY]: before });
    storage.failsFrom = 1;
    expect(start).toThrow();
    expect(storage.getItem(STORAGE_KEY)).toBe(before);
    expect(recoveryState().entries[0]!.mode).toBe('write');
    expect(JSON.parse(recoveryCopy()).version).toBe(11);
  });
});

describe('older documents', () => {
  // The values are chosen to be corrected: a country in small letters, a double that no dartboard
  // has, and no realName, which is then taken from displayName.
  const player = { id: 'a', displayName: 'Ann', active: true, countryFrom: 'gb', preferredDouble: 'D21' };

  // The country counts from version 10 on. The same 'gb' is dropped to null in version 9 and
  // becomes 'GB' in version 10.
  it.each([
    [9, null],
    [10, 'GB'],
  ])('of version %i bring their players with the country %s', (version, countryFrom) => {
    const { players } = load({ version, players: [player], nights: [] });
    expect(players).toHaveLength(1);
    expect(players[0]).toMatchObject({ countryFrom, playerType: 'full', preferredDouble: '', realName: 'Ann' });
  });

  // Each null stands beside a good record, so the counts of one show both that the odd entry went
  // and that its neighbour stayed.
  it('lose entries that are no records, and nothing else', () => {
    const night = oldNight({ matches: [null, oldMatch({ type: '501' })] });
    const league = { id: 'l', name: 'Ours' };
    const document = { players: [null, player], nights: [null, night], golfGames: [7], leagues: [null, league] };
    const { players, nights, leagues } = load(document);
    expect([players.length, nights.length, nights[0]!.matches.length]).toEqual([1, 1, 1]);
    expect(leagues).toEqual([expect.objectContaining(league)]);
  });

  // An object, a string and a list without records all have to end as an empty list, at the top
  // level as well as inside a night.
  it.each([{}, 'none', [null]])('have no tournaments, and a night no matches, where %o stands for them', odd => {
    const { tournaments, nights } = load({ tournaments: odd, nights: [oldNight({ matches: odd })] });
    expect([tournaments, nights[0]!.matches]).toEqual([[], []]);
  });

  // A missing list and an empty one mean different things: the first gets five demonstration
  // players, the second is respected, or they would come back after a user had removed them all.
  it('without players get the demonstration roster, with an empty list stay empty', () => {
    expect(load({ version: 11 }).players).toHaveLength(5);
    expect(load({ version: 11, players: [] }).players).toHaveLength(0);
  });

  // A league night counts for the season and gets the default league unless told otherwise.
  // Practice loses even the league it names, while a league event keeps 'x' but does not count.
  it.each([
    [{}, { mode: 'league', nightType: 'league', countsForSeason: true, leagueId: 'league_wenlo_darts' }],
    [{ countsForSeason: false }, { countsForSeason: false, leagueId: null }],
    [
      { nightType: 'practice', leagueId: 'x' },
      { countsForSeason: false, leagueId: null },
    ],
    [
      { nightType: 'league-event', leagueId: 'x' },
      { countsForSeason: false, leagueId: 'x' },
    ],
  ])('settle the league of a night %o', (night, expected) => {
    expect(load({ version: 8, leagues: [], players: [], nights: [oldNight(night)] }).nights[0]).toMatchObject(expected);
  });

  // Zero is judged by field: killerLives 0 is replaced by 3, but maxRounds 0 is kept as a real
  // choice and becomes roundLimit 0 in X01. An empty string counts as not given and yields 15, and
  // '20' is read as the number 20. A type stored as the number 501 is still treated as X01.
  it.each([
    [
      { type: 'cricket', cricketVariant: 'tactics', tacticsRange: 14, maxRounds: 30 },
      { tacticsRange: 15, maxRounds: 50, targets: ['20', '19', '18', '17', '16', '15', 'D', 'T', 'Bull'] },
    ],
    [
      { type: 'party-killer', killerLives: 0 },
      { killerLives: 3, maxRounds: 20, killerSegment: 'double' },
    ],
    [
      { type: 'party-half-it', maxRounds: 0 },
      { maxRounds: 0, halfItMode: 'legacy' },
    ],
    [{ type: '501' }, { roundLimit: 15, outMode: 'double', inMode: 'straight', inputMode: 'round' }],
    [{ type: '501', maxRounds: 0 }, { roundLimit: 0 }],
    [{ type: 501, maxRounds: '20' }, { roundLimit: 20 }],
    [{ type: '501', maxRounds: '' }, { roundLimit: 15 }],
  ])('complete a match %o', (match, expected) => {
    const night = oldNight({ matches: [oldMatch(match)] });
    expect(load({ players: [], nights: [night] }).nights[0]!.matches[0]).toMatchObject(expected);
  });

  it('list the players of a match that has only its two seats', () => {
    // The seats are filled against the alphabet and against the order of the night's participants,
    // so ['b', 'a'] can have come from the seats alone.
    const match = oldMatch({ playerIds: undefined, a: 'b', b: 'a' });
    expect(load({ nights: [oldNight({ matches: [match] })] }).nights[0]!.matches[0]!.playerIds).toEqual(['b', 'a']);
  });

  // Stage, type and status are taken from the matches. The first choice joins type and bestOf as
  // '301:3'; the Cricket match, which has no bestOf and has scoringMode off, gives 'cricket:0'.
  it('give a night without plans the stages its matches were played in', () => {
    const matches = [
      oldMatch({ type: '301', bestOf: 3, status: 'completed' }),
      oldMatch({ id: 'n', stage: 2, type: 'cricket', scoringMode: false, status: 'in-progress' }),
    ];
    const plans = load({ players: [], nights: [oldNight({ matches })] }).nights[0]!.stagePlans!;
    expect(plans.map(plan => [plan.number, plan.choice, plan.status])).toEqual([
      [1, '301:3', 'completed'],
      [2, 'cricket:0', 'in-progress'],
    ]);
  });

  // Adopting the result a second time must change nothing, and the given object must stay as it
  // was. Comparing the texts also catches a mere change in the order of keys.
  it('are adopted whole at run time without a change to what was given', () => {
    const given = { version: 11, players: [player], nights: [oldNight()] } as unknown as StateDocument;
    const before = JSON.stringify(given);
    const once = t64NormalizeRuntimeState(given);
    expect(once).toMatchObject({ version: 11, players: [{ countryFrom: 'GB' }] });
    expect(JSON.stringify(t64NormalizeRuntimeState(once))).toBe(JSON.stringify(once));
    expect(JSON.stringify(given)).toBe(before);
  });
});

describe('saving', () => {
  it('makes one save and one draw of all that a change holds', () => {
    const storage = useStorage();
    start();
    // Start has already written the new document once, so the count is reset to see the writes of
    // the change alone.
    storage.writes = 0;
    // The inner change ends first but must not write by itself; the save, the nested commit and
    // the outer change come to one write and one draw.
    change(() => {
      state.ui.page = 'players';
      save();
      change(() => commit());
    });
    expect(storage.writes).toBe(1);
    expect(ops.renderApp).toHaveBeenCalledTimes(1);
    expect(stored(storage).ui.page).toBe('players');
  });

  it('stores nothing of a change that breaks off', () => {
    const storage = useStorage();
    start();
    storage.writes = 0;
    // The save comes before the error, so it must be put off until the change ends, and dropped
    // when the change throws. The error itself still reaches the caller.
    expect(() =>
      change(() => {
        save();
        throw new Error('broken off');
      }),
    ).toThrow('broken off');
    holdSaving(save);
    expect(storage.writes).toBe(0);
  });

  it('offers recovery when the records cannot be settled', () => {
    useStorage();
    start();
    applicationStarted();
    // A settling step is made to throw, so the commit fails before storage is at fault. It is
    // still recorded as a failed write, which makes Retry available.
    const fail = vi.spyOn(settleSteps, 'nightStages').mockImplementation(() => {
      throw new Error('odd record');
    });
    expect(commit).toThrow('odd record');
    expect(recoveryState().entries[0]!.mode).toBe('write');
    // The real step has to be back before the retry, which would otherwise run into the same
    // error.
    fail.mockRestore();
    expect(retryAll()).toBe('done');
  });

  it('keeps a change that cannot be stored, and stores and draws it on Retry', () => {
    const storage = useStorage();
    start();
    applicationStarted();
    const before = storage.getItem(STORAGE_KEY);
    // Counted from the writes made so far, so that the very next one is the first to fail: after a
    // single write at the start, from the second on.
    storage.failsFrom = storage.writes + 1;
    state.ui.page = 'more';
    expect(commit).toThrow('quota');
    expect(ops.renderApp).not.toHaveBeenCalled();
    expect(storage.getItem(STORAGE_KEY)).toBe(before);
    // A retry that fails keeps the change, so a later one can still store it.
    expect(retryAll()).toBe('failed');
    storage.failsFrom = Number.POSITIVE_INFINITY;
    expect(retryAll()).toBe('done');
    expect(stored(storage).ui.page).toBe('more');
    // One draw in all: neither the failed commit nor the failed retry has drawn anything.
    expect(ops.renderApp).toHaveBeenCalledTimes(1);
  });
});
