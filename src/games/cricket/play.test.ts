/*
 * Plays whole matches from short dart scripts through the scorer's operations and compares the
 * match record before and after. Toasts and dialogs are mocked and storage is counted, so a test
 * can also check what was said and how often the work saved or drew. The cases follow a match from
 * single taps through legs and level finishes to taking back wins and correcting earlier darts.
 * Many scripts rely on `next` filling an unfinished turn with misses, so event counts and places
 * include those misses. Steps within a test build on one another and cannot be reordered.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { clone } from '../../core/json';
import { ops } from '../../core/operations';
import type { MatchRecord } from '../../data/records';
import { correctionSteps } from '../../domain/match/taking-back/corrections';
import { takeBackWin } from '../../domain/match/taking-back/reopen';
import { restartLeg, restartMatch } from '../../domain/match/taking-back/restart';
import { takeBackDart, takeBackTurn } from '../../domain/match/taking-back/turns';
import { t65UndoBull } from '../../domain/match/throwing/bull-decider';
import { hfFormat } from '../../domain/match-format';
import { activeNight } from '../../domain/open-play';
import { ui653ApplyIndividualOrder } from '../../domain/sides/pending-order';
import { modal } from '../../page/dialog';
import { toast } from '../../page/toast';
import { awardAtBull, t65BullEvent } from '../../scorers/bull-decider';
import { CLOSE_ALL, startTarget, throwDarts } from '../../testing/games/cricket';
import { textOf } from '../../testing/markup';
import { useStorage } from '../../testing/storage';
import { targetEngine, throwerOf } from './engine';
import {
  allocateDart,
  applyCricketDart,
  applyTacticsDart,
  cancelAllocation,
  changeTargetEvent,
  editTargetEvent,
  endTargetTurn,
  enterMickeyDart,
  enterTacticsDart,
  targetMiss,
} from './play';
import { rebuildTargetFromEvents } from './replay';

vi.mock('../../page/toast', () => ({ toast: vi.fn() }));
vi.mock('../../page/dialog', () => ({ modal: vi.fn(), closeModal: vi.fn() }));

// Without this, `told()` and `asked()` could return a message from an earlier test, and the cases
// that expect silence would fail.
beforeEach(() => void vi.clearAllMocks());
const told = () => vi.mocked(toast).mock.lastCall?.[0];
const asked = () => textOf(vi.mocked(modal).mock.lastCall?.[0] ?? '');
const night = () => activeNight()!;
/**
 * Two legs to win, so that the first leg won pauses the match instead of completing it.
 */
const LEGS = { matchFormat: hfFormat({ mode: 'legs', legsToWin: 2 }) };

/** How often the work saves and draws. */
function costOf(work: () => unknown): [saves: number, draws: number] {
  // Set up for each call, so several taps measured in a row each give their own count and not a
  // running total.
  const storage = useStorage();
  let draws = 0;
  ops.renderApp = () => {
    draws += 1;
  };
  work();
  return [storage.writes, draws];
}

/**
 * The place is passed to `at`, so 0 is the first dart of the running leg and -1 the last, counting
 * the misses that filled turns.
 */
const correct = (match: MatchRecord, place: number) =>
  changeTargetEvent(night(), match, targetEngine(match).events.at(place)!.id);

// The script leaves the second player to throw and the first lacking only the Bull. The taps run
// in order on one match: an empty turn becomes three misses, then a miss, a double and a single
// Bull give 2 + 1 = 3 marks and win.
it('saves and draws once a tap, also when it fills a turn or wins', () => {
  const match = throwDarts(startTarget('standard'), 'T20 T19 T18 next next T17 T16 T15 next');
  const taps = [
    () => endTargetTurn(match),
    () => targetMiss(night(), match),
    () => applyCricketDart(night(), match, 'Bull', 2),
    () => applyCricketDart(night(), match, 'Bull', 1),
  ];
  expect(taps.map(costOf)).toEqual(taps.map(() => [1, 1]));
  expect(told()).toBe('MATCH WON');
});

// An undefined message means that the refusal is silent. The same full turn is tried in two games
// because just the classic scorer explains it; the shared one shows that by itself.
it.each<[string, string, string, Partial<MatchRecord>, [string, number], string | undefined]>([
  ['a treble Bull', 'standard', '', {}, ['Bull', 3], 'There is no treble Bull'],
  ['a number off the board', 'standard', '', {}, ['14', 1], undefined],
  ['a fourth dart', 'standard', 'S20 S20 S20', {}, ['19', 1], undefined],
  ['a fourth dart, classic', 'old', 'S20 S20 S20', {}, ['19', 1], 'Three darts recorded · Undo or press NEXT PLAYER'],
  ['a dart between legs', 'standard', CLOSE_ALL, LEGS, ['19', 1], undefined],
])('%s changes nothing', (_what, game, darts, change, dart, message) => {
  const match = throwDarts(startTarget(game, 'a b', change), darts);
  const before = clone(match);
  expect(costOf(() => applyCricketDart(night(), match, ...dart))).toEqual([0, 0]);
  expect([clone(match), told()]).toEqual([before, message]);
});

it('keeps the snapshots of the latest turn only, and takes back its darts one by one', () => {
  const match = throwDarts(startTarget('standard'), 'T20 T20 T20 next S19 next');
  // The stack is emptied in the expected value because the next turn's first dart discards the
  // earlier snapshots, and taking back all three new darts uses up the rest. That is also why the
  // fourth attempt returns false.
  const before = { ...clone(match.engine), undoStack: [] };
  throwDarts(match, 'T20 miss S18');
  expect(match.engine!.undoStack).toHaveLength(3);
  expect([1, 2, 3, 4].map(() => takeBackDart(match))).toEqual([true, true, true, false]);
  expect(match.engine).toEqual(before);
});

it('says that a match without an engine is unavailable', () => {
  endTargetTurn(Object.assign(startTarget('mickey'), { engine: null }));
  expect(told()).toBe('Match is unavailable. Return to the saved match.');
});

// D17 fits both the row 17 and the band `D`, so the dart has two choices and must not be recorded
// until one is made.
describe('a dart that could count for two targets', () => {
  it.each([
    ['tactics', enterTacticsDart, 'Credit this dart once D17 qualifies for more than one Tactics target. 17 D'],
    ['mickey', enterMickeyDart, 'Choose one target Double 17 can be credited once. Where should it go? 17 D'],
  ])('in %s waits for the choice, and is dropped without one', (game, enter, question) => {
    const match = startTarget(game);
    const before = clone(match);
    enter(night(), match, 'D', '17');
    expect(asked()).toBe(`${question} Cancel dart`);
    cancelAllocation(match);
    // Cancelling must leave no trace: no dart counted, no snapshot and no waiting choice.
    expect(clone(match)).toEqual(before);

    enter(night(), match, 'D', '17');
    allocateDart(night(), match, 'D');
    // Credited to the band, the dart gives one mark on `D` and nothing on 17, yet still uses up
    // one dart of the turn.
    expect(match.engine).toMatchObject({ marks: { a: { D: 1, 17: 0 } }, dartsInTurn: 1, pendingAllocation: null });
  });

  it('is entered raw without a save or a draw', () => {
    const match = startTarget('tactics');
    // The last argument asks for raw entry. Credited to its number, the double gives two marks on
    // 17.
    expect(costOf(() => applyTacticsDart(null, match, 'D', '17', '17', true))).toEqual([0, 0]);
    expect(targetEngine(match).marks.a![17]).toBe(2);
  });
});

describe('legs', () => {
  // The second leg belongs to the next player, or with two sides to the first player of the other
  // side, which is c in `a b / c`.
  it.each([
    ['a b', 'b'],
    ['a b / c', 'c'],
  ])('of %s are started in turn, also after a replay without darts; a reset begins with the first', (who, starter) => {
    const match = throwDarts(startTarget('cutthroat', who, LEGS), CLOSE_ALL);
    // While the match pauses, the engine still holds the darts of the finished leg, equal to those
    // in its record.
    expect([match.engine!.phase, match.legs[0]!.events]).toEqual(['leg-complete', targetEngine(match).events]);
    ops.hfAdvanceLeg(match);
    // Rewinding to the first dart leaves nothing to replay. The leg number, its starter and the
    // one finished leg must survive that.
    correct(throwDarts(match, 'T20 next S19'), 0);
    expect([match.engine!.legNumber, throwerOf(match).playerId, match.legs.length]).toEqual([2, starter, 1]);
    restartMatch(match);
    // After a restart of the match, an empty replay must begin with the first player again and not
    // with the starter of the abandoned leg.
    expect(throwerOf(rebuildTargetFromEvents(match, [])).playerId).toBe('a');
  });

  it('count once when a dart is corrected on the pause or the result screen', () => {
    const match = throwDarts(startTarget('standard', 'a b', LEGS), CLOSE_ALL);
    correct(match, -1);
    // Correcting the winning dart on the pause has to remove the recorded leg and its win too, or
    // winning the leg again would count it twice.
    expect(match).toMatchObject({ legs: [], legWins: { a: 0 }, lastTransition: null, engine: { phase: 'active' } });
    ops.hfAdvanceLeg(throwDarts(match, 'SB'));
    // The second player starts leg two, so his turn is passed before the first player closes
    // everything for the second win.
    throwDarts(match, `next ${CLOSE_ALL}`);
    correct(match, -1);
    expect(match).toMatchObject({ status: 'in-progress', winnerId: null, legWins: { a: 1 }, legs: [{ number: 1 }] });
    expect(throwDarts(match, 'DB')).toMatchObject({ status: 'completed', legWins: { a: 2, b: 0 } });
  });

  it('that the last round has ended keep their last dart when the win is taken back', () => {
    // One round each: the first player closes a single row and the second closes three. His turn
    // is already full, so the final `next` adds no dart and merely ends the game.
    const match = throwDarts(startTarget('tactics', 'a b', { maxRounds: 1 }), 'T20 next T19 T18 T17');
    const { undoStack: _before, ...thrown } = clone(targetEngine(match));
    throwDarts(match, 'next');
    expect([match.status, match.winnerId]).toEqual(['completed', 'b']);
    // A full turn gets a snapshot at this point because its end finishes the game. Taking the win
    // back therefore returns to three darts thrown, and the next step removes T17.
    expect(takeBackWin(match)).toBe(true);
    expect(targetEngine(match)).toMatchObject(thrown);
    takeBackDart(match);
    expect(targetEngine(match).events.length).toBe(thrown.events.length - 1);
  });

  it('that ended level leave no tie behind', () => {
    // Two empty turns in a one-round game are six misses, which leaves both players level.
    const level = (change = {}) => throwDarts(startTarget('tactics', 'a b', { maxRounds: 1, ...change }), 'next next');
    const roads = [
      () => ops.hfAdvanceLeg(level(LEGS)) as MatchRecord,
      () => rebuildTargetFromEvents(level(), []),
      ...[restartLeg, takeBackWin].map(road => () => {
        // Each road changes the match it is given, so each gets a fresh one.
        const match = level();
        road(match);
        return match;
      }),
    ];
    // Proves that the set-up really ties; otherwise the nulls below would show nothing.
    expect(level().challengeTies).toEqual(['a', 'b']);
    expect(roads.map(road => road().challengeTies)).toEqual([null, null, null, null]);
  });
});

it.each(['standard', 'cutthroat'])('a won match of %s keeps one snapshot, and gives back its last turn', game => {
  // The first player has closed all but 15 here, with the Bull made up of a double and a later
  // single. His last turn needs S15 and T15, and the T20 between them falls on a row he has
  // closed.
  const match = throwDarts(startTarget(game), 'T20 T19 T18 next next T17 T16 DB next next SB next next');
  const before = { ...clone(match.engine), undoStack: [] };
  throwDarts(match, 'S15 T20 T15');
  expect([match.status, match.engine!.undoStack.length]).toEqual(['completed', 1]);
  expect([takeBackWin(match), match.status, match.winnerId]).toEqual([true, 'in-progress', null]);
  // Taking back the win already removes the final T15, so two darts of the turn remain to be taken
  // back and the third attempt fails.
  expect([1, 2, 3].map(() => takeBackDart(match))).toEqual([true, true, false]);
  expect(match.engine).toEqual(before);
});

describe('the Bull decider', () => {
  // Both sides miss everything in the single round, so the game ends level and goes to the Bull.
  const atBull = (change = {}) =>
    throwDarts(startTarget('tactics', 'a b / c', { maxRounds: 1, ...change }), 'next next');

  it('is thrown again while it is level, and takes no dart of the game', () => {
    const match = atBull();
    const before = clone(match);
    targetMiss(night(), match);
    endTargetTurn(match);
    expect(clone(match)).toEqual(before);
    // The throws count in pairs, one from each side: two misses and two single Bulls are level,
    // then a double beats a single in the third round.
    for (const dart of ['MISS', 'MISS', 'SB', 'SB', 'SB', 'DB'] as const) t65BullEvent(match, dart);
    expect(match).toMatchObject({ status: 'completed', winnerSideId: 'two', engine: { decider: { tieRound: 3 } } });
    // The six events are the misses of the two empty turns; throws at the Bull are kept out of the
    // game's darts.
    expect([told(), targetEngine(match).events.length]).toEqual(['TEAM BULL DECIDER WON', 6]);
    expect(t65BullEvent(match, 'DB')).toBe(false);

    takeBackWin(match);
    expect(match).toMatchObject({ status: 'in-progress', winnerSideId: null });
    // The first step back leaves no throw in round 3, and the second reopens round 2 before its
    // second throw.
    const stands = [1, 2].map(() => t65UndoBull(match) && clone(match.engine!.decider));
    expect(stands).toMatchObject([
      { status: 'active', tieRound: 3, repIndex: 0 },
      { tieRound: 2, repIndex: 1 },
    ]);
  });

  it('takes back the leg with the throw that won it', () => {
    const match = atBull(LEGS);
    // The first side's double beats the single and wins the leg, so undoing the deciding throw
    // must also remove that leg.
    for (const dart of ['DB', 'SB'] as const) t65BullEvent(match, dart, false);
    expect(match.legWins).toEqual({ one: 1, two: 0 });
    t65UndoBull(match);
    expect(match).toMatchObject({ legs: [], legWins: { one: 0 }, engine: { phase: 'active' } });
  });
});

it('level players of a competition wait at the Bull, which is taken back like a won game', () => {
  const match = startTarget('tactics', 'a b c', { maxRounds: 1 });
  // Set before the round is played, since the last `next` decides what happens to level players.
  // The first two have one closed row each, and the third has none.
  night().mode = 'league';
  throwDarts(match, 'T20 next T19 next next');
  expect(match).toMatchObject({
    status: 'in-progress',
    winnerId: null,
    engine: { pendingBull: { playerIds: ['a', 'b'] } },
  });
  targetMiss(night(), match);
  endTargetTurn(match);
  // The third player is not among those waiting at the Bull, so awarding it to him changes
  // nothing. The nine events are three full turns.
  awardAtBull(match, 'c');
  expect([match.status, targetEngine(match).events.length]).toEqual(['in-progress', 9]);
  for (const winner of ['b', 'a']) {
    awardAtBull(match, winner);
    expect(match).toMatchObject({ status: 'completed', winnerId: winner, challengeTies: ['a', 'b'] });
    // Taking back the award returns to the waiting Bull, so the other level player can be chosen
    // in the next pass of the loop.
    expect([takeBackWin(match), match.winnerId]).toEqual([true, null]);
  }
  expect(takeBackTurn(match)).toMatchObject({ playerId: 'c' });
  // With his turn back, the third player closes two rows against one each, which settles the game
  // without the Bull.
  expect(throwDarts(match, 'T20 T19 next')).toMatchObject({ status: 'completed', winnerId: 'c', challengeTies: ['c'] });
});

describe('correcting a dart', () => {
  const { sharedResult } = correctionSteps;
  // The steps are one shared object and a test below replaces a function on it. Clearing the mocks
  // does not undo a plain assignment, so it is put back here.
  afterEach(() => void Object.assign(correctionSteps, { sharedResult }));

  it.each([
    ['standard', 'This selected dart will be rewound. 3 later recorded darts will also be removed.'],
    ['standard', 'SELECTED POINT ROUND 2 · a · DART 2 · T20 · +60 pts CANCEL CHANGE THROW'],
    ['old', 'Check recorded dart a · T20 · +60 pts Safe correction This dart and 3 later darts will be rewound'],
  ])('of %s asks: %s', (game, question) => {
    const match = throwDarts(startTarget(game), 'next next T20 T20 next S19 S18');
    // The two empty turns take places 0 to 5 and the T20s take 6 and 7. After place 7 come one
    // filled miss, S19 and S18, the three later darts. The first T20 closed the row, so the second
    // is worth 60.
    editTargetEvent(night(), match, targetEngine(match).events[7]!.id);
    expect(asked()).toContain(question);
  });

  it('removes it and all that followed, and lets its player go on with that turn', () => {
    const match = throwDarts(startTarget('standard'), 'T20 D20 next S19 S18');
    expect(costOf(() => correct(match, 1))).toEqual([1, 1]);
    // T20 stays as the first dart of the turn. D20 and its points are gone, and the multiplier
    // stands at 2, as it was for the removed double.
    expect(match.engine).toMatchObject({ activeIndex: 0, dartsInTurn: 1, multiplier: 2, points: { a: 0 } });
    expect([targetEngine(match).marks.b![19], told()]).toEqual([0, 'Dart rewound; enter the correction now']);
  });

  it('of two sides takes back a game that a wrong dart has won', () => {
    const match = throwDarts(startTarget('standard', 'a b / c'), CLOSE_ALL);
    expect([match.status, Boolean(match.winnerSideId)]).toEqual(['completed', true]);
    // Read before the correction, which removes this dart from the events.
    const { playerId } = targetEngine(match).events.at(-1)!;
    correct(match, -1);
    expect(match).toMatchObject({ status: 'in-progress', winnerSideId: null });
    expect(throwerOf(match).playerId).toBe(playerId);
  });

  it('is not done to a result that must stay', () => {
    const match = throwDarts(startTarget('standard'), CLOSE_ALL);
    const before = clone(match);
    correctionSteps.sharedResult = () => false;
    editTargetEvent(night(), match, targetEngine(match).events[0]!.id);
    correct(match, 0);
    // An empty question shows that the dialog was not opened, and the equal record that nothing
    // was rewound.
    expect([clone(match), asked()]).toEqual([before, '']);
  });

  it('behind a change of order in Mickey Mouse brings back the earlier order, until play comes round again', () => {
    const match = throwDarts(startTarget('mickey', 'a b c'), 'S20 next');
    ui653ApplyIndividualOrder(match, ['c', 'b', 'a']);
    throwDarts(match, 'next next S19');
    correct(match, -1);
    // The new order took effect once b and c had finished the first round, so taking back S19
    // leaves it in force with c to throw.
    expect([match.playerIds.join(' '), throwerOf(match).playerId]).toEqual(['c b a', 'c']);
    // Place 4 is b's second miss in the first round, when the old order still held. Two more turns
    // finish that round and bring the changed order in again.
    correct(match, 4);
    expect([match.playerIds.join(' '), throwerOf(match).playerId]).toEqual(['a b c', 'b']);
    expect(throwDarts(match, 'next next').playerIds.join(' ')).toBe('c b a');
  });
});

it('begins a changed order with its first player who has no place', () => {
  const match = throwDarts(startTarget('mickey', 'a b c', { continueAllPlacements: true }), 'S20 next');
  // Placed by hand, so that the player who heads the new order must be skipped when the round
  // comes to an end.
  match.engine!.completedOrder = ['a'];
  ui653ApplyIndividualOrder(match, ['a', 'c', 'b']);
  expect(throwerOf(throwDarts(match, 'next next')).playerId).toBe('c');
});
