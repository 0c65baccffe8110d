/*
 * Plays Total Darts from strings of darts, where a slash ends the turn and a dash is a miss, and
 * checks what the match has become. Single disciplines are entered directly to check scores and
 * labels; longer games check wins, ties at the Bull, restart, undo and changes of order. Undo and
 * rebuild replay the event log, so many expectations depend on how a replayed third dart ends its
 * turn.
 */
import { expect, it, vi } from 'vitest';
import { clone } from '../../../core/json';
import type { MatchRecord } from '../../../data/records';
import { takeBackWin } from '../../../domain/match/taking-back/reopen';
import { restartLeg } from '../../../domain/match/taking-back/restart';
import { ui653ApplyIndividualOrder } from '../../../domain/sides/pending-order';
import { toast } from '../../../page/toast';
import { aGame, throwDarts } from '../../../testing/games/challenges';
import { textOf } from '../../../testing/markup';
import { totalDartsScores } from './disciplines';
import { isTotalDart, setupTotalDartsPhase, totalEngine, totalThrower } from './engine';
import { totalDartsResolveTie } from './play';
import { renderTotalDarts, totalDartsEventLabel, totalDartsResult } from './screen';
import { rebuildTotalDarts, totalDartsAwardDiscipline, undoTotalDarts } from './turn';

// The mock lets refusals be checked by the message they show.
vi.mock('../../../page/toast');

const blank = (turns: number) => '/ '.repeat(turns);
/**
 * Thrower and darts thrown so far: `b2` is `b` with two darts gone.
 */
const turn = (match: MatchRecord) => `${totalThrower(match)}${totalEngine(match).dartsInTurn}`;

/**
 * With `a` alone, successive turns in a string all add to one score.
 */
function inDiscipline(index: number, who = 'a'): MatchRecord {
  const match = aGame('party-total-darts', who);
  setupTotalDartsPhase(match, totalEngine(match), index);
  return match;
}

// A bust gives the whole turn back: 301 - 170 leaves 131, and 130 more would leave 1, so 131
// stands. In Halvers a turn without a hit halves the total and rounds down: 20 + 19 = 39 becomes
// 19.
it.each([
  [0, 'T20 S1', 301, 'S1'],
  [0, 'S1 DB T20', 191, 'T20 · 60 points'],
  [0, 'DB T20 T20 / T20 T20 S10', 131, 'S10 · 10 points · BUST'],
  [1, 'T20 T20 T20 / T20 T20 T20 / T20 S1 D20 / S20 S20', 40, 'S20 · 20 points · BUST'],
  [2, 'T20 - SB /', 85, 'SB · 25 points'],
  [3, 'T20 DB SB / D20', 2, 'D20 · 2 marks'],
  [4, 'S20 T20 S1 /', 80, 'S1 · Halvers +80'],
  [4, 'S20 / S19 / S20 S20 S20 /', 19, 'S20 · Blank · total halved'],
  [4, `${blank(4)} DB S1 D1 /`, 52, 'D1 · Halvers +52'],
  [4, `${blank(7)} S20 S1 D20 /`, 61, 'D20 · Halvers +61'],
  [4, `${blank(10)} T19 - - /`, 57, 'Miss · Halvers +57'],
])('in discipline %i, %s leaves %i', (index, darts, score, label) => {
  const match = throwDarts(inDiscipline(index), darts);
  expect(totalDartsScores(match).a).toBe(score);
  // The search skips the turn end that a closing slash puts behind the last dart.
  expect(totalDartsEventLabel(totalEngine(match).events.findLast(isTotalDart)!)).toBe(label);
});

/**
 * 50 + 60 + 60 leaves 131, which 60 + 51 + 20 takes out. The empty turn between is the opponent's.
 */
const WINS_301 = 'DB T20 T20 / / T20 T17 D10';
const WINS_501 = 'T20 T20 T20 / / T20 T20 T20 / / T20 T19 D12';

/** `a` has won 301 and 501; High Score is level but for its last turn, which is `b`'s. */
const beforeLastTurn = () => throwDarts(aGame('party-total-darts'), `${WINS_301} / ${WINS_501} S5 / ${blank(8)}`);

it('is won with the third discipline, and reopened at the dart that won', () => {
  const match = throwDarts(beforeLastTurn(), '/');
  expect(match).toMatchObject({ status: 'completed', winnerId: 'a', totalDartsWinnerId: 'a' });
  expect(textOf(totalDartsResult(match, false))).toContain('301 D/D a won 501 S/D a won High Score · 5 rounds a won');
  // `b` is left with two darts, not three: a replayed third dart ends the turn itself, so removing
  // only the turn end would win the game again.
  expect([takeBackWin(match), match.status, turn(match)]).toEqual([true, 'in-progress', 'b2']);
  expect(totalEngine(match).disciplineWins).toEqual({ a: 2, b: 0 });
});

it('sends a level discipline to the Bull, and replays that', () => {
  const match = throwDarts(beforeLastTurn(), 'S5 /');
  // While the tie is pending, neither darts nor a winner from outside it may change anything, so
  // the whole match is compared with this copy.
  const tied = clone(match);
  throwDarts(match, 'S1 /');
  totalDartsResolveTie(match, 'stranger');
  expect(match).toEqual(tied);
  expect(toast).toHaveBeenLastCalledWith('Choose the Bull tie-break winner first', 'bust');
  expect(textOf(renderTotalDarts(null, match))).toContain('DISCIPLINE TIE · CLOSEST TO BULL a won Bull b won Bull');

  totalDartsResolveTie(match, 'b');
  // `disciplineResults` is left out because a replay stamps a new completion time on each result.
  const { events, disciplineResults, ring, ...played } = clone(totalEngine(throwDarts(match, 'T20')));
  expect(played).toMatchObject({ phaseIndex: 3, disciplineWins: { a: 2, b: 1 }, highScores: { a: 5, b: 5 } });
  expect(rebuildTotalDarts(match, events)).toMatchObject(played);
});

it('sends level leaders to the Bull after the last discipline', () => {
  const match = aGame('party-total-darts', 'a b c');
  // Five awards give `a` 2, `b` 2 and `c` 1. Nobody has the three wins that end a game early, so
  // the last award has to compare the tallies.
  for (const winner of 'abcab') totalDartsAwardDiscipline(match, winner);
  expect(match.engine).toMatchObject({ pendingTieIds: ['a', 'b'], pendingTiePurpose: 'overall' });
  totalDartsResolveTie(match, 'b');
  expect(match.winnerId).toBe('b');
});

it('is restarted by its first player, whoever began the discipline', () => {
  // `b` begins this discipline, so `a0` below shows that its starter is not kept.
  const match = inDiscipline(1, 'a b');
  restartLeg(match);
  expect([totalEngine(match).phaseIndex, turn(match)]).toEqual([0, 'a0']);
});

it('takes back the end of a turn first, which looks idle, and then its darts', () => {
  const match = throwDarts(aGame('party-total-darts'), 'D20 S1 S1 S1');
  expect(toast).toHaveBeenLastCalledWith('This turn already has three darts', 'bust');
  throwDarts(match, '/');
  const seen = [];
  while (undoTotalDarts(match)) seen.push(turn(match));
  // Without the turn end, the replayed third dart still passes the turn on, hence `b0` first. The
  // next step removes that dart.
  expect(seen).toEqual(['b0', 'a2', 'a1', 'a0']);
});

it('changes the order with the next round or discipline, and back behind the change', () => {
  const match = throwDarts(aGame('party-total-darts', 'a b c'), 'DB T20 T20 / / /');
  const standing = () => `${match.playerIds.join('')} ${turn(match)}`;
  ui653ApplyIndividualOrder(match, ['c', 'b', 'a']);
  // This wins 301 in mid-round. The new discipline applies the waiting order at once, and `b`,
  // second in it, begins.
  throwDarts(match, 'T20 T17 D10');
  expect(standing()).toBe('cba b0');

  // `b` has begun 501, so its round ends with `c`.
  ui653ApplyIndividualOrder(match, ['a', 'c', 'b']);
  throwDarts(match, '/ /');
  expect(standing()).toBe('cba c0');
  throwDarts(match, '/');
  expect(standing()).toBe('acb a0');

  const undo = () => undoTotalDarts(match) && standing();
  // The first undo changes nothing visible, since the replayed third dart completes the round
  // again. The second takes that dart away, so the round is open and the former order returns.
  expect([undo(), undo()]).toEqual(['acb a0', 'cba c2']);
  throwDarts(match, '/');
  expect(standing()).toBe('acb a0');
});
