/*
 * Plays scripted challenge games through the real operations and checks what they leave in the
 * match. Each test builds a match with aGame, where a bar in the player string divides sides, and
 * feeds it a string of darts in which a slash ends the turn and a hyphen is a miss. The result is
 * read back as a thrower with a dart count, such as a3, or as the log, the winner and the places.
 * Taking back is tested by playing on from the restored state as well as by comparing it. Toasts,
 * questions and dialogs are mocked, so a refusal shows as a call and not on a page.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { clone } from '../../core/json';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { MatchRecord } from '../../data/records';
import { tiedForFirst, vqPlacementRows } from '../../domain/match/result/ranking';
import { correctionSteps } from '../../domain/match/taking-back/corrections';
import { takeBackWin } from '../../domain/match/taking-back/reopen';
import { enterDeciderDart } from '../../domain/match/throwing/bull-decider';
import { activatePlayer } from '../../domain/match/throwing/current-thrower';
import { ui653ApplyIndividualOrder, ui653ApplyTeamConfig, ui653TeamConfig } from '../../domain/sides/pending-order';
import { placeLabel } from '../../match-end/body';
import { askToConfirm } from '../../page/ask';
import { modal } from '../../page/dialog';
import { toast } from '../../page/toast';
import { awardAtBull } from '../../scorers/bull-decider';
import { aGame, throwDarts } from '../../testing/games/challenges';
import { useStorage } from '../../testing/storage';
import { challengeEngine, isDart, standingOf, throwerOf } from './engine';
import {
  endChallengeTurnAction,
  finishByScores,
  m22ClearCurrentHalfItVisit,
  offersFinish,
  rewindChallenge,
  undoLastEntry,
} from './play';
import { v29AtcSequence } from './rules/drills';
import { undoChallenge } from './undo';

vi.mock('../../page/toast');
vi.mock('../../page/ask');
vi.mock('../../page/dialog');

// Questions are answered yes unless a test overrides the answer for one call.
beforeEach(() => void vi.mocked(askToConfirm).mockReturnValue(true));
// Recorded calls are dropped between tests, so a check of the last toast or dialog cannot see one
// from an earlier test.
afterEach(() => void vi.clearAllMocks());

/** Who throws, and how many darts of the turn are in. */
const turn = (match: MatchRecord) => `${throwerOf(match).playerId}${challengeEngine(match).dartsInTurn}`;
/**
 * Ids in order of placing, first place first.
 */
const places = (match: MatchRecord) => vqPlacementRows(match).map(row => row.id);
const darts = (match: MatchRecord) => challengeEngine(match).events.filter(isDart);
/**
 * Picks a dart by its index among the darts alone, not among all events; -1 is the latest. The
 * night is null, so confirmRewind skips opening the match again in its night.
 */
const rewind = (match: MatchRecord, dart: number) => rewindChallenge(null, match, darts(match).at(dart)!.id);
/**
 * The numbers are given by hand, so a test can know whose life a double takes: with 1,2,3 a D1
 * hits a, a D2 hits b and a D3 hits c.
 */
const killers = (who: string, numbers: string) =>
  aGame('party-killer', who, { killerNumberMode: 'manual', killerManualNumbers: numbers });

describe('a turn', () => {
  // The wording follows the game's closesOnCommit, which is told whether sides play. Half It
  // closes by visit for single players and not for sides, while 20s does so for sides.
  it.each([
    ['practice-countup', 'a b', 'End the turn first'],
    ['party-half-it', 'a b', 'Press NEXT PLAYER to complete the visit'],
    ['party-half-it', 'a | b', 'End the turn first'],
    ['practice-20s', 'a | b', 'Press NEXT PLAYER to complete the visit'],
  ])('of %s for %s waits after three darts, and a fourth changes nothing', (game, who, refusal) => {
    const match = throwDarts(aGame(game, who), 'S20 S20 S20');
    // The match is changed in place, so a copy is needed to compare with. The comparison includes
    // the undo stack, because a refused dart must not leave a snapshot either.
    const before = clone(match);
    throwDarts(match, 'S20');
    expect([match, turn(match)]).toEqual([before, 'a3']);
    expect(toast).toHaveBeenLastCalledWith(refusal, 'bust');
  });

  // S1 and D20 take out 41 with two darts, so the turn passes to b without a slash. The miss, S1
  // and D20 of b check out with the third dart, and his turn stays open at b3. The log holds darts
  // alone, so the early close adds no event of its own.
  it('is closed at once by an early checkout, but not by one with the third dart', () => {
    const match = throwDarts(aGame('practice-41-60'), 'S1 D20 - S1 D20');
    expect([turn(match), challengeEngine(match).events.every(isDart)]).toEqual(['b3', true]);
  });

  // One slash records three misses and a turn end but may cause only one write and one drawing, so
  // seven slashes give seven of each.
  it('saves once and draws once when three misses are filled in', () => {
    const match = aGame('party-shanghai', 'a', { shanghaiMode: 'seven' });
    const storage = useStorage();
    ops.renderApp = vi.fn();
    throwDarts(match, '/ / / / / / /');
    expect([match.status, storage.writes, vi.mocked(ops.renderApp).mock.calls.length]).toEqual(['completed', 7, 7]);
  });

  // Sides alternate while each side goes through its own members. After a has begun, the second
  // side gives c d e c d e and the first b a b a b a, which takes twelve turns to come round.
  it('goes along the members of uneven sides', () => {
    const match = aGame('practice-countup', 'a b | c d e');
    const throwers = Array.from({ length: 12 }, () => throwerOf(throwDarts(match, '/')).playerId);
    expect(throwers.join('')).toBe('cbdaebcadbea');
  });

  // The fourth D1 of a costs him his last life, so closing adds no misses and his count stays at 4
  // where filling up would have made it 6.
  it('of a Killer who took his own last life is closed without misses, and he cannot be chosen again', () => {
    const match = throwDarts(killers('a b c', '1,2,3'), 'D1 D1 D1 / / / D1 /');
    expect([turn(match), standingOf(match, 'a').darts]).toEqual(['b0', 4]);
    // Someone who is out must not be made the thrower by hand.
    expect(activatePlayer(match, 'a')).toBe(false);
  });

  it('that finishes 20s asks first', () => {
    const match = throwDarts(aGame('practice-20s', 'a b', { accuracyGoal: 3 }), 'T20 T20');
    // The award for the two open darts already reaches the goal of 3, so the action opens the
    // dialog and closes nothing. That is why the turn still stands at a2.
    endChallengeTurnAction(match);
    expect(String(vi.mocked(modal).mock.lastCall?.[0])).toContain('FINISH PRACTICE?');
    expect(turn(match)).toBe('a2');
  });
});

describe('the end of a game', () => {
  it('goes to the earlier of level players, and records the tie', () => {
    // With one round, b and c both end on 5 against 1 for a. The win goes to b, who comes first in
    // the order, and both names are kept as tied.
    const match = throwDarts(aGame('practice-countup', 'a b c', { challengeRounds: 1 }), 'S1 / S5 / S5 /');
    expect(match).toMatchObject({ winnerId: 'b', challengeTies: ['b', 'c'] });
  });

  it('sends level sides to the Bull, whose last dart is the winning action', () => {
    // The sides are level after one round each, so the match waits for the Bull. The S1 and the
    // slash after it are refused, and the log stays at the six darts of the two turns.
    const match = throwDarts(aGame('practice-countup', 'a | b', { challengeRounds: 1 }), 'S5 / S5 / S1 /');
    expect([match.status, darts(match).length]).toEqual(['in-progress', 6]);
    enterDeciderDart(match, 'SB');
    enterDeciderDart(match, 'DB');
    expect(match.winnerSideId).toBe(match.sides![1]!.id);
    // Taking back the win removes just the DB, so the decider stays open with its SB.
    takeBackWin(match);
    expect([match.winnerSideId, match.engine!.decider!.events.length]).toEqual([null, 1]);
    // The next undo leaves the decider altogether, clears the tie and reopens the last turn. For
    // sides the misses go with the turn end in one step, so b is back at one dart.
    undoChallenge(match);
    expect([match.engine!.decider, match.challengeTies, turn(match)]).toEqual([null, null, 'b1']);
  });

  it('places the survivors of Killer by rank, then those who went out', () => {
    // The darts of c do the work: D3 on his own number, then D1 twice, and a third D1 in his next
    // turn puts a out. That leaves b and c as survivors when the game is finished.
    const match = throwDarts(killers('a b c', '1,2,3'), '/ / D3 D1 D1 / / / D1 /');
    finishByScores(match);
    expect([match.winnerId, places(match)]).toEqual(['c', ['c', 'b', 'a']]);
  });

  it('under Finish All counts the turn of a place taken with the third dart, and skips nobody', () => {
    const match = aGame('practice-bulls', 'a b c', { bullGoal: 3, continueAllPlacements: true });
    // The third dart takes the place and passes the turn on without a slash. It still has to count
    // as one turn for a, and b must come next.
    throwDarts(match, 'SB SB SB');
    expect([turn(match), standingOf(match, 'a').turns]).toEqual(['b0', 1]);
    // A miss turn by b is followed by DB and SB from c, who finishes on 3 with two darts. With a
    // finished too, the last DB and SB belong to b, which makes the order a, c, b.
    throwDarts(match, '/ DB SB DB SB');
    expect([match.winnerId, places(match)]).toEqual(['a', ['a', 'c', 'b']]);
  });

  it('of Around the Clock under Finish All knows no tie', () => {
    const match = aGame('practice-around-clock', 'a b c', { continueAllPlacements: true });
    const targets = v29AtcSequence(match).map(target => (target === 'Bull' ? 'SB' : `S${target}`));
    for (let turn = 0; turn < targets.length; turn += 3) {
      // Every player is given the same hits in the same round, which would look level by score.
      // Finishing first still decides, so no tie may be recorded.
      for (const _player of 'abc') throwDarts(match, `${targets.slice(turn, turn + 3).join(' ')} /`);
    }
    expect([match.status, match.winnerId, places(match)]).toEqual(['completed', 'a', ['a', 'b', 'c']]);
    expect([match.challengeTies ?? null, tiedForFirst(match)]).toEqual([null, []]);
  });

  it('by FINISH GAME under Finish All places everyone left by rank', () => {
    const match = aGame('practice-bulls', 'a b c d', { bullGoal: 3, continueAllPlacements: true });
    // After a misses, b reaches 3 with two darts, c stops at 1 and d at 2. The three without a
    // place are then ranked 2, 1, 0 behind b.
    finishByScores(throwDarts(match, '/ DB SB SB / DB /'));
    expect([match.status, match.winnerId, places(match)]).toEqual(['completed', 'b', ['b', 'd', 'c', 'a']]);
    expect(match.challengeTies ?? null).toBeNull();
  });

  it('by FINISH GAME is refused in a turn, changes nothing when declined, and can be taken back', () => {
    // Zero rounds means no limit, which makes FINISH GAME available to sides here. The S1 leaves a
    // turn open, and an open turn blocks it.
    const match = throwDarts(aGame('practice-countup', 'a | b', { challengeRounds: 0 }), 'S1');
    finishByScores(match);
    expect(toast).toHaveBeenLastCalledWith('End the current turn first', 'bust');
    const before = clone(throwDarts(match, '/'));
    // The question comes before the snapshot, so declining must leave even the undo stack as it
    // was.
    vi.mocked(askToConfirm).mockReturnValueOnce(false);
    finishByScores(match);
    expect(match).toEqual(before);
    finishByScores(match);
    expect(match.winnerSideId).toBe(match.sides![0]!.id);
    // The way back ends just before the finish, with b due to throw and no darts in.
    expect([takeBackWin(match), turn(match)]).toEqual([true, 'b0']);
  });

  // Bulls counts as unlimited even with five rounds set, so single players are offered the button.
  // Sides also need a game whose length is rounds, which lets 170 through and keeps Bulls out.
  it.each([
    ['practice-170', 'a | b', 0, true],
    ['practice-170', 'a | b', 5, false],
    ['practice-bulls', 'a | b', 0, false],
    ['practice-bulls', 'a b', 5, true],
  ])('%s for %s over %i rounds offers FINISH GAME: %s', (game, who, challengeRounds, offered) => {
    expect(offersFinish(aGame(game, who, { challengeRounds }))).toBe(offered);
  });
});

describe('taking back', () => {
  // Where the commit is a single step, one UNDO removes the turn end together with the two filled
  // misses and goes straight to a1. Count-up for single players keeps a snapshot for each of them,
  // so it passes through a3 and a2 first.
  it.each([
    ['practice-countup', 'a b', 'a3 a2 a1 a0'],
    ['practice-bulls', 'a b', 'a1 a0'],
    ['practice-20s', 'a b', 'a1 a0'],
    ['party-half-it', 'a b', 'a1 a0'],
    ['practice-countup', 'a | b', 'a1 a0'],
  ])('in %s for %s, UNDO after NEXT PLAYER goes %s', (game, who, steps) => {
    const match = throwDarts(aGame(game, who), 'SB /');
    const seen = [];
    // An undo with nothing left to take back answers false, which ends the loop at a0.
    while (undoChallenge(match)) seen.push(turn(match));
    expect(seen.join(' ')).toBe(steps);
  });

  it('keeps closed turns out of the snapshots, and restores those with a whole log too', () => {
    const match = throwDarts(aGame('party-bermuda'), '/ '.repeat(8));
    const engine = challengeEngine(match);
    // Three misses and a turn end take four snapshots, so eight turns take 32, of which 25 remain.
    expect(engine.undoStack).toHaveLength(25);
    // A snapshot holds the events of its own turn alone: at most three darts, just before the turn
    // end.
    expect(Math.max(...engine.undoStack.map(kept => (kept.events as unknown[]).length))).toBe(3);
    // A copy of the engine without its stack serves as a snapshot that carries the complete log.
    // Undo has to restore that form as it is, without adding the closed turns a second time.
    const { undoStack, ...whole } = clone(engine);
    throwDarts(match, 'S1');
    engine.undoStack = [whole];
    undoChallenge(match);
    expect(match.engine).toEqual({ ...whole, undoStack: [] });
  });

  it('leaves an ended match the snapshots of its last turn, and takes the note back with the win', () => {
    // The Shanghai of b wins when his turn is closed. The four snapshots are those of his three
    // darts and that close; the ones from the turn of a are gone.
    const match = throwDarts(aGame('party-shanghai'), '/ S1 D1 T1 /');
    expect(match.engine!.undoStack).toHaveLength(4);
    takeBackWin(match);
    // The note on the last dart comes with the close, so it must go with it and leave b with three
    // plain darts.
    expect([match.status, turn(match), darts(match).at(-1)!.note]).toEqual(['in-progress', 'b3', undefined]);
  });

  it('behind a change of order brings the earlier order back, and the change waits again', () => {
    const match = throwDarts(aGame('practice-countup', 'a b c'), 'S1 /');
    // The new order waits for the end of the round, since a has already thrown. So b and c still
    // throw in the old order.
    ui653ApplyIndividualOrder(match, ['c', 'b', 'a']);
    throwDarts(match, 'S2 / S3 /');
    // Undoing the last turn end of the round also undoes the change of order that came with it,
    // which is why c is back at three darts and his order is pending again.
    undoChallenge(match);
    expect([turn(match), match.playerIds, match.pendingThrowOrder?.order]).toEqual([
      'c3',
      ['a', 'b', 'c'],
      ['c', 'b', 'a'],
    ]);
    // Closing the round again puts the order c, b, a in force. The S5 rewound here was thrown
    // after that, so the new order stays.
    rewind(throwDarts(match, '/ S4 / S5'), -1);
    expect([turn(match), match.playerIds]).toEqual(['b0', ['c', 'b', 'a']]);
  });

  it('behind a change of the order of sides does the same', () => {
    const match = throwDarts(aGame('practice-countup', 'a | b'), 'S1 /');
    const config = ui653TeamConfig(match);
    ui653ApplyTeamConfig(match, { ...config, sideIds: config.sideIds.toReversed() });
    // Indexes 0 to 2 are the filled turn of a, so index 3 is the S2 of b, thrown before the sides
    // changed places.
    rewind(throwDarts(match, 'S2 / S3'), 3);
    expect([turn(match), match.playerIds]).toEqual(['b0', ['a', 'b']]);
    // The waiting change takes effect once b closes the round, so b opens the next one and throws
    // twice running.
    expect(turn(throwDarts(match, 'S2 /'))).toBe('b0');
  });

  it('CLEAR ALL removes the open visit of Half It, but no darts that a correction has kept', () => {
    const match = throwDarts(aGame('party-half-it'), 'S1 / S2 S3');
    // The two open darts of b go, while the three of the closed turn of a stay.
    expect([m22ClearCurrentHalfItVisit(match), turn(match), darts(match).length]).toEqual([true, 'b0', 3]);
    rewind(throwDarts(match, 'S2 S3'), -1);
    // The rewind removed S3 and kept S2. That dart has come through a correction, so CLEAR ALL
    // refuses and leaves it at b1.
    expect([m22ClearCurrentHalfItVisit(match), turn(match)]).toEqual([false, 'b1']);
  });

  it('changes nothing where a correction is not allowed', () => {
    const match = throwDarts(aGame('party-half-it'), 'S1 S2');
    const before = clone(match);
    // One failing step is enough to make the shared preparation refuse, and all three ways back go
    // through it.
    const refusing = vi.spyOn(correctionSteps, 'sharedResult').mockReturnValue(false);
    undoLastEntry(null, match);
    m22ClearCurrentHalfItVisit(match);
    rewind(match, 0);
    // Restored before the check, so that a failing comparison cannot leave the step refusing in
    // later tests.
    refusing.mockRestore();
    expect(match).toEqual(before);
  });
});

describe('Half It over legs', () => {
  // A set is one leg and two sets win the match. With the single target 20 a leg is one round, so
  // S20 against three misses decides a set.
  const matchFormat = { mode: 'sets', legsToWin: 1, setsToWin: 2, legsPerSetToWin: 1 } as const;
  function inSecondSet(): MatchRecord {
    const match = aGame('party-half-it', 'a b', { halfItMode: 'custom', halfItCustom: '20', matchFormat });
    ops.hfAdvanceLeg(throwDarts(match, 'S20 / /'));
    return match;
  }

  it('is begun by the next player, and a correction keeps leg, set and starter', () => {
    const match = inSecondSet();
    expect(match.legs).toMatchObject([{ number: 1, winnerId: 'a', scores: { a: { score: 20 } } }]);
    // The log begins anew with each leg, so index 0 is the first dart of the second leg. Rewinding
    // it empties the log, but b remains the one who starts.
    rewind(throwDarts(match, 'S1 / S2'), 0);
    expect(match.engine).toMatchObject({ legNumber: 2, setNumber: 2, activeIndex: 1, events: [] });
    expect(match.setWins).toEqual({ a: 1, b: 0 });
  });

  it('is ranked by sets and legs before the last leg, which may have been level', () => {
    // Both score the same in this leg, yet a has two sets to none. The sets decide, so no shared
    // first place may be shown.
    const match = throwDarts(inSecondSet(), 'S20 / S20 /');
    expect(match).toMatchObject({ status: 'completed', winnerId: 'a', setWins: { a: 2, b: 0 } });
    expect(vqPlacementRows(match).map(placeLabel)).toEqual(['1st', '2nd']);
    expect(tiedForFirst(match)).toEqual([]);
  });

  // In the first case b wins the leg and the match pauses at one set each; in the other two a wins
  // the match. The leg just won must be removed in all three, leaving the first leg and its set
  // for a.
  it.each([
    ['a correction in the pause', 'S20 / /', (match: MatchRecord) => rewind(match, -1)],
    ['a correction of the result', '/ S20 /', (match: MatchRecord) => rewind(match, -1)],
    ['taking back the win', '/ S20 /', takeBackWin],
  ])('%s takes the won leg back first', (_road, leg, goBack) => {
    const match = throwDarts(inSecondSet(), leg);
    goBack(match);
    expect(match).toMatchObject({ status: 'in-progress', legWins: { a: 1, b: 0 }, setWins: { a: 1, b: 0 } });
    expect([match.legs.length, match.engine!.phase]).toEqual([1, 'active']);
  });
});

it('lets the Bull decide between players who are level in a competition, and takes that back', () => {
  const match = aGame('practice-countup', 'a b c', { challengeRounds: 1 });
  // In a league night level single players may not simply be settled by order, as they are in the
  // open game tested above.
  state.nights[0]!.mode = 'league';
  throwDarts(match, 'S20 / S20 / S5 /');
  expect([match.status, match.winnerId]).toEqual(['in-progress', null]);
  // With 5 against 20, c is not among the level players, so naming him is ignored. The dart after
  // it is refused because the Bull is still due.
  awardAtBull(match, 'c');
  throwDarts(match, 'S20 /');
  expect(match.status).toBe('in-progress');
  awardAtBull(match, 'b');
  expect(match).toMatchObject({ status: 'completed', winnerId: 'b', challengeTies: ['a', 'b'] });
  expect(vqPlacementRows(match).map(row => row.id + placeLabel(row))).toEqual(['b1st', 'a2nd', 'c3rd']);
  expect(takeBackWin(match)).toBe(true);
  awardAtBull(match, 'a');
  expect(match).toMatchObject({ status: 'completed', winnerId: 'a', challengeTies: ['a', 'b'] });
  // Taking back the win returns to the decision, and one more undo steps behind it to the open
  // last turn of c with three darts in.
  expect([takeBackWin(match), undoChallenge(match), turn(match)]).toEqual([true, true, 'c3']);
});
