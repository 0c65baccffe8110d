/*
 * Plays random games of the cricket family and compares the live record with one rebuilt from its
 * own dart log. `playOut` calls `step` until the match is completed; `step` moves on from a pause,
 * throws for a decider, or enters a dart after an occasional interruption and then hands the
 * record to `expectReplayGives`. The seed is set before each random match starts, so that a
 * failing game can be played again. The tests at the end feed handwritten logs straight to
 * `rebuildTargetFromEvents`, to pin down sparse darts, recorded points and places under Finish
 * All.
 */
import { expect, it } from 'vitest';
import { randomBelow, shuffled } from '../../core/clock';
import { clone } from '../../core/json';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { MatchRecord } from '../../data/records';
import { holdSaving } from '../../data/save';
import { isPaused } from '../../domain/match/lifecycle';
import { takeBackWin } from '../../domain/match/taking-back/reopen';
import { restartLeg } from '../../domain/match/taking-back/restart';
import { takeBackDart, takeBackTurn } from '../../domain/match/taking-back/turns';
import { enterDeciderDart } from '../../domain/match/throwing/bull-decider';
import { activatePlayer, ui653CorrectCurrentThrower } from '../../domain/match/throwing/current-thrower';
import { hfFormat } from '../../domain/match-format';
import { ui653ApplyIndividualOrder, ui653ApplyTeamConfig } from '../../domain/sides/pending-order';
import { isTeamPlay } from '../../domain/sides/sides';
import { startTarget, throwDarts } from '../../testing/games/cricket';
import { useSeed } from '../../testing/games/matches';
import { openDarts, targetEngine, targetsOf, throwerOf } from './engine';
import { dartRefusal, takesTurns } from './entry';
import { rebuildTargetFromEvents, rewindToDart } from './replay';
import { isBand } from './rules';
import { vqTargetRowState } from './screens/board/rows';
import { passTurn } from './turn';

/**
 * An empty list gives undefined in spite of the type, and `correctDart` relies on that for a leg
 * without darts.
 */
const oneOf = <T>(choices: readonly T[]): T => choices[randomBelow(choices.length)]!;

/** Everything that a replay must give again. */
function standOf(match: MatchRecord) {
  const { marks, points, rounds, dartsInTurn, completedOrder, legNumber, setNumber, turnNumber, turnCursor, events } =
    targetEngine(match);
  const { playerIds, legWins, setWins, pendingThrowOrder, pendingTeamOrder, targetStarterIndex, status } = match;
  return {
    ...{ marks, points, rounds, dartsInTurn, completedOrder, legNumber, setNumber, turnNumber, turnCursor },
    ...{ playerIds, legWins, setWins, pendingThrowOrder, pendingTeamOrder, targetStarterIndex, status },
    thrower: throwerOf(match),
    darts: events.map(dart => `${dart.id} ${dart.dartInTurn} ${dart.points} ${dart.overkill}`).join(),
  };
}

/** Compares on a copy, in which a full turn has passed. */
function expectReplayGives(match: MatchRecord): void {
  const night = state.nights[0]!;
  // Finished legs and undo data are emptied, since `standOf` looks at neither.
  const copy = clone({ ...match, legs: [], targetFinishUndo: null, engine: { ...match.engine!, undoStack: [] } });
  night.matches.push(copy);
  // The replay passes the turn by itself after a third dart, while the live match waits for
  // `next`. Without this step the two would differ by one turn after each full one.
  if (openDarts(copy) === 3) passTurn(copy);
  // Taken before the rebuild, which changes the copy itself and returns that same record.
  const played = standOf(copy);
  expect(standOf(rebuildTargetFromEvents(copy))).toEqual(played);
  night.matches.pop();
}

/** Only what an enabled control enters. There must always be one. */
function aDart(match: MatchRecord): string {
  const open = targetsOf(match).filter(target => vqTargetRowState(match, target) !== 'full');
  expect(open).not.toEqual([]);
  // The check above comes before the draw for a miss, so a board without an open row fails even
  // when this dart would have been a miss.
  const target = oneOf(open);
  if (!randomBelow(8)) return 'miss';
  // A band dart names its number and its credit, as in `D17>D`. The numbers run from 15 to 20,
  // which qualify in strict Tactics whatever its range, because the range never starts above 15.
  if (isBand(target)) return `${target}${15 + randomBelow(6)}>${target}`;
  return target === 'Bull' ? oneOf(['SB', 'DB']) : oneOf(['S', 'D', 'T', 'T']) + target;
}

function reorder(match: MatchRecord): void {
  if (!match.sides) ui653ApplyIndividualOrder(match, shuffled(match.playerIds));
  else {
    // Members are shuffled within their own side, so nobody changes sides; the sides themselves
    // are shuffled below.
    const members = Object.fromEntries(match.sides.map(side => [side.id, shuffled(side.playerIds)]));
    ui653ApplyTeamConfig(match, { sideIds: shuffled(Object.keys(members)), members });
  }
}

function correctDart(match: MatchRecord): void {
  // The dart has to be the very object in the log, because `rewindToDart` looks it up with
  // `indexOf`.
  const dart = oneOf(targetEngine(match).events.slice(-12));
  if (!dart) return;
  rewindToDart(match, dart);
  // After the rewind the dart's place in the turn is free again: for a second dart, one dart stays
  // open, and 1 + 1 gives 2.
  expect([throwerOf(match).playerId, openDarts(match) + 1]).toEqual([dart.playerId, dart.dartInTurn]);
}

const correctThrower = (match: MatchRecord) =>
  (isTeamPlay(match) ? ui653CorrectCurrentThrower : activatePlayer)(match, oneOf(match.playerIds));

/**
 * Entries listed twice are drawn twice as often. The `clone` entry swaps the contents of the
 * record while the record object stays, so nothing may hold on to an engine or event from an
 * earlier step. A restart needs a second draw: 1/9 for an interruption, 1/9 for this entry and
 * 1/10 here make about one in 810 ordinary steps, so games still reach their end.
 */
const INTERRUPTIONS: ((match: MatchRecord) => unknown)[] = [
  takeBackDart,
  takeBackDart,
  takeBackTurn,
  correctDart,
  correctThrower,
  reorder,
  reorder,
  match => Object.assign(match, clone(match)),
  match => !randomBelow(10) && restartLeg(match),
];

function step(match: MatchRecord): void {
  // Three pauses in four go on to the next leg; the fourth corrects a dart of the leg just won,
  // which has to reopen it.
  if (isPaused(match)) (randomBelow(4) ? ops.hfAdvanceLeg : correctDart)(match);
  else if (match.engine!.decider) enterDeciderDart(match, oneOf(['MISS', 'SB', 'DB']));
  else {
    if (!randomBelow(9)) oneOf(INTERRUPTIONS)(match);
    // Checked after the interruption, which must leave a match that still takes entries. Any other
    // refusal is answered with `next` below.
    expect(dartRefusal(match)).not.toBe('closed');
    if (dartRefusal(match) || !randomBelow(25)) throwDarts(match, 'next');
    else throwDarts(match, aDart(match));
    if (takesTurns(match)) expectReplayGives(match);
  }
}

const LONGEST_GAME = 3000;
function playOut(match: MatchRecord): void {
  // A game that cannot be won would loop for ever; the limit turns that into a failure after 3000
  // steps.
  for (let steps = 0; match.status !== 'completed'; steps += 1) {
    expect(steps).toBeLessThan(LONGEST_GAME);
    step(match);
  }
}

const legs = { matchFormat: hfFormat({ mode: 'legs', legsToWin: 2 }) };
const sets = { matchFormat: hfFormat({ mode: 'sets', setsToWin: 2, legsPerSetToWin: 1 }) };
const finishAll = { continueAllPlacements: true };
/**
 * Each row holds the game, the players and the changed settings. A slash parts two sides, so `a b
 * / c d e` sets two members against three.
 */
const GAMES: [string, string, Partial<MatchRecord>][] = [
  ['standard', 'a', {}],
  ['standard', 'a b', legs],
  ['standard', 'a b c', finishAll],
  ['standard', 'a b / c d e', sets],
  ['no-score', 'a b c', { scoringMode: false, ...finishAll }],
  ['random', 'a b / c', { targets: ['19', '12', '7', '4', '2', '1', 'Bull'] }],
  ['cutthroat', 'a b c', {}],
  ['cutthroat', 'a b c', finishAll],
  ['cutthroat', 'a / b c', legs],
  ['tactics', 'a b c', { tacticsOverkill: true, tacticsRange: 13, ...finishAll }],
  ['tactics', 'a b', { maxRounds: 3, ...sets }],
  ['tactics', 'a b / c', { maxRounds: 1, tacticsOverkill: true, ...legs }],
  ['mickey', 'a b', legs],
  ['mickey', 'a b c', finishAll],
  ['mickey', 'a b / c d e', legs],
  ['mickey', 'a b / c', { scoringMode: false }],
];

it.each(GAMES)('random %s of %s (%#) is what its darts make of it, and can always be won', (game, who, change) => {
  for (let seed = 1; seed <= 2; seed += 1) {
    useSeed(seed);
    // Rows share objects such as `legs` and `finishAll`, so each match gets its own copy of the
    // settings.
    const match = startTarget(game, who, clone(change));
    holdSaving(() => {
      playOut(match);
      // Seed 1 takes back the win and seed 2 corrects one of the last darts; either way the match
      // must then be playable to a second end.
      if (seed % 2) expect(takeBackWin(match)).toBe(true);
      else correctDart(match);
      playOut(match);
    });
    const won = Object.values(match.legWins).reduce((sum, count) => sum + count, 0);
    // Leg wins of 2 and 1 must leave legs numbered 1, 2, 3. A win that was taken back but left its
    // leg behind would show up as an extra number.
    expect(match.legs.map(leg => leg.number)).toEqual(Array.from({ length: won }, (_, leg) => leg + 1));
  }
});

/**
 * `a20` becomes a treble 20 by `a`, and a lone `b` a miss. Ring, points and place in the turn are
 * left out, so the replay has to do without them.
 */
const bare = (darts: string) =>
  darts.split(' ').map((dart, index) => ({
    id: `e${index}`,
    playerId: dart[0],
    ...(dart.slice(1) ? { target: dart.slice(1), multiplier: 3 } : { miss: true }),
  }));

it.each([
  ['standard', 'a b', { a: 60, b: 0 }],
  ['cutthroat', 'a b', { a: 0, b: 60 }],
  ['standard', 'a / b', { one: 0, two: 0 }],
])('%s of %s bears the barest darts, and drops those of strangers', (game, who, points) => {
  // `x` is no competitor, so that dart is dropped. The second `a20` finds the row closed and
  // leaves 3 × 20 = 60 points, which go to `a` in Standard and to `b` in Cut-Throat. Between sides
  // the points are read from the dart, which names none, hence 0. The Bull takes two marks at
  // most, though the multiplier says 3.
  const match = rebuildTargetFromEvents(startTarget(game, who), bare('a20 x19 a20 bBull'));
  const [first, second] = Object.values(targetEngine(match).marks);
  expect([first![20], first![19], second!.Bull]).toEqual([3, 0, 2]);
  expect(match.engine).toMatchObject({ points, dartsInTurn: 1, activeIndex: 1 });
});

it('keeps the points that Cut-Throat recorded, unless one dart does not tell them', () => {
  const match = throwDarts(startTarget('cutthroat'), 'T20 T20');
  const [first, second] = targetEngine(match).events;
  // Cloned, because both calls below rebuild the same match.
  const pointsFrom = (...darts: object[]) => clone(targetEngine(rebuildTargetFromEvents(match, darts as [])).points);
  const changed = { ...second, pointAwards: { b: 7, gone: 9 } };
  // Both darts carry awards, so the recorded 7 stands in place of the 60 that the rules would
  // give. `gone` has no marks in this match, and `addPoints` passes it over.
  expect(pointsFrom(first!, changed)).toEqual({ a: 0, b: 7 });
  // One dart without awards sends the whole log through the rules, which overrides the 7 as well.
  expect(pointsFrom({ ...first, pointAwards: undefined }, changed)).toEqual({ a: 0, b: 60 });
});

it('gives no place for a miss, and ends a game in which everyone has one', () => {
  const match = startTarget('cutthroat', 'a b c', { ...finishAll, targets: ['20', '19'] });
  const replay = (darts: string) => rebuildTargetFromEvents(match, bare(darts)).engine!.completedOrder;
  // `a` closes everything with 60 against him, and has the fewest only once `b` and `c` have given each other more.
  const lowest = 'b20 b20 b a20 a19 a c19 c19 c19 a a a';
  // The log leaves `a` and `c` on 60 and `b` on 114. `a` has closed everything and is level for
  // the fewest, yet three misses give no place.
  expect(replay(lowest)).toBeUndefined();
  expect(replay(`${lowest} a20`)).toEqual(['a']);
  // `b19` closes the last row of `b`, who has too many points for a place. `c20` then closes the
  // board for everyone: `c`, who threw, comes before `a` at 60 each, and `b` follows with 114.
  expect(replay(`${lowest} b19 c20`)).toEqual(['c', 'a', 'b']);
  expect(match).toMatchObject({ status: 'completed', winnerId: 'c', engine: { phase: 'match-complete' } });
});
