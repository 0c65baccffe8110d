/*
 * Checks how darts and whole turns are taken back through the shared turn functions, with the X01
 * rules registered by importing the turns module for its side effect. Matches are played by
 * entering totals or darts, one step is taken back, and the visits left, the thrower and the
 * remaining score are compared. Further cases hold the refusals: another player's dart, a
 * completed match and damaged legs.
 */
import { expect, it } from 'vitest';
import type { MatchRecord } from '../../../data/records';
import {
  canPrevious,
  canUndoDart,
  previousTurn,
  takeBackDart,
  takeBackTurn,
} from '../../../domain/match/taking-back/turns';
import { hfFormat } from '../../../domain/match-format';
import '../../../domain/match/start/start';
import { ops } from '../../../core/operations';
import { aMatch, aTeamMatch } from '../../../testing/documents';
import { inNight } from '../../../testing/games/matches';
import { x01Engine } from '../engine';
import { enterDart, enterFinish, enterVisit } from '../entry';
import '../family';
import { throwerOf } from '../turn';
import './turns';

/**
 * Starts the match and enters the totals in turn. A total that reaches zero is finished on a
 * double with two darts, and a won leg is advanced only when another total follows.
 */
function play(match: MatchRecord, ...totals: number[]): MatchRecord {
  const night = inNight(match, { mode: 'league' });
  ops.startMatch(night, match);
  for (const total of totals) {
    if (match.engine!.phase === 'leg-complete') ops.hfAdvanceLeg(match);
    if (enterVisit(match, total) === 'finish') enterFinish(night, match, 'DOUBLE', 2);
  }
  return match;
}
/**
 * Writes the visits as player and score, such as "a60 b45", so that a case can state in one string
 * what must be left.
 */
const scores = (match: MatchRecord) =>
  x01Engine(match)
    .visits.map(visit => `${visit.playerId}${visit.score}`)
    .join(' ');

it('takes back the darts of the turn in progress, one by one, and no more', () => {
  const match = play(aMatch('m', { inputMode: 'dart' }));
  for (const [ring, number] of [
    ['S', 1],
    ['S', 1],
    ['S', 1],
    ['T', 20],
    ['S', 5],
  ] as const) {
    enterDart(null, match, ring, number);
  }
  // The three single ones have become a visit of a, so only the two darts of b are still open.
  expect(x01Engine(match).currentDarts.map(dart => dart.label)).toEqual(['T20', 'S5']);
  expect(takeBackDart(match)).toBe(true);
  expect(x01Engine(match).currentDarts.map(dart => dart.label)).toEqual(['T20']);
  expect(takeBackDart(match)).toBe(true);
  expect([canUndoDart(match), takeBackDart(match), throwerOf(match).playerId, scores(match)]).toEqual([
    false,
    false,
    'b',
    'a3',
  ]);
});

it('never passes the turn to someone else by an undone dart', () => {
  const match = play(aMatch('m', { inputMode: 'dart' }));
  enterDart(null, match, 'T', 20);
  // The open dart was thrown by a, and undoing it would hand the turn back from b.
  x01Engine(match).activeIndex = 1;
  expect(takeBackDart(match)).toBe(false);
  expect(x01Engine(match).currentDarts).toHaveLength(1);
});

const twoLegs = { type: '101', matchFormat: hfFormat({ mode: 'legs', legsToWin: 2 }) };
// Each case gives the totals played, the visits kept, who throws next and what that thrower has
// left. In the bust case a has 41 after 60, so the second 60 goes over, and taking it back leaves
// 41. The side has 501 - 60 = 441, as the 100 of b is gone.
it.each<[string, MatchRecord, number[], string, string, number]>([
  ['nothing is recorded', aMatch('m'), [], '', 'a', 501],
  ['the last visit', aMatch('m'), [60, 45], 'a60', 'b', 501],
  ['a bust', aMatch('m', { type: '101' }), [60, 45, 60], 'a60 b45', 'a', 41],
  ['a visit of a side', aTeamMatch('m'), [60, 45, 100], 'a60 c45', 'b', 441],
  ['the checkout of the leg before', aMatch('m', twoLegs), [61, 45, 40], 'a61 b45', 'a', 40],
])('goes back to the previous player: %s', (_name, match, totals, kept, thrower, remaining) => {
  play(match, ...totals);
  // The checkout is taken back from within the next leg, so the step has to cross the leg
  // boundary.
  if (match.engine!.phase === 'leg-complete') ops.hfAdvanceLeg(match);
  x01Engine(match).input = '7';
  const turn = takeBackTurn(match);
  expect(Boolean(turn)).toBe(totals.length > 0);
  const { playerId, sideId } = throwerOf(match);
  const engine = x01Engine(match);
  expect([scores(match), playerId, engine.remaining[sideId ?? playerId]]).toEqual([kept, thrower, remaining]);
  // The typed 7 is reported as lost and cleared, and the won leg is gone from both legs and
  // legWins.
  if (turn)
    expect([engine.input, turn.currentInput, match.legs, Object.values(match.legWins)]).toEqual([
      '',
      true,
      [],
      expect.not.arrayContaining([1]),
    ]);
});

it('says what goes along with the last visit', () => {
  const match = play(aMatch('m', { inputMode: 'dart' }));
  // Three darts close the visit of a; the fourth is the one open dart of b that goes along with
  // it.
  for (let dart = 0; dart < 4; dart += 1) enterDart(null, match, 'S', 5);
  expect(previousTurn(match)).toMatchObject({ kind: 'x01', playerId: 'a', sideId: null, team: false, partial: 1 });
  match.status = 'completed';
  expect(canPrevious(match)).toBe(false);
});

// Missing legs are read as none and written as an empty list. Anything else that is no list stops
// the step and stays untouched.
it.each([
  [undefined, true, []],
  ['lost', false, 'lost'],
])('goes back with the legs %o: %s', (legs, goes, kept) => {
  const match = play(aMatch('m'), 60, 45);
  (match as { legs: unknown }).legs = legs;
  expect([Boolean(takeBackTurn(match)), match.legs]).toEqual([goes, kept]);
});
