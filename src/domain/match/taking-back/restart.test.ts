/*
 * Throws legs and matches anew after real play: the X01 family and the start are imported for what
 * they register, and `play` then enters visits as a scorer would. The tests compare the match
 * before and after a restart, a replay or an unstart, and check that a failure leaves it
 * untouched. The `beforeEach` further down runs before every test here, but several tests shadow
 * its `match` with their own.
 */
import { beforeEach, expect, it } from 'vitest';
import { clone } from '../../../core/json';
import { ops } from '../../../core/operations';
import type { MatchRecord } from '../../../data/records';
import '../../../games/x01/family';
import { x01Engine } from '../../../games/x01/engine';
import { enterFinish, enterVisit } from '../../../games/x01/entry';
import { throwerOf } from '../../../games/x01/turn';
import { aMatch, aTeamMatch } from '../../../testing/documents';
import { inNight } from '../../../testing/games/matches';
import { hfFormat } from '../../match-format';
import { ui653ApplyTeamConfig, ui653TeamConfig } from '../../sides/pending-order';
import { familyRules } from '../families';
import { replayWonLeg, restartLeg, restartMatch, unstartMatch } from './restart';
import '../start/start';

/**
 * One leg wins a set and two sets win the match, so a single leg ends in a pause after a set.
 */
const SETS = hfFormat({ mode: 'sets', setsToWin: 2, legsPerSetToWin: 1 });

/** Legs of 101: the one who starts wins each with 61 and 40, the other scores 45 in between. */
function play(match: MatchRecord, legs: number, matchFormat = hfFormat({ mode: 'legs', legsToWin: 3 })): MatchRecord {
  Object.assign(match, { type: '101', matchFormat });
  const night = inNight(match, { mode: 'league' });
  ops.startMatch(night, match);
  for (let leg = 0; leg < legs; leg += 1) {
    // The advance comes before each leg but the first, so the match is left in the pause after its
    // last won leg.
    if (leg) ops.hfAdvanceLeg(match);
    for (const total of [61, 45, 40]) {
      // Only the third visit finishes: 101 less 61 leaves 40 for the starter, while the other
      // stands at 56 after 45.
      if (enterVisit(match, total) === 'finish') enterFinish(night, match, 'DOUBLE', 2);
    }
  }
  return match;
}
const legsOfVisits = (match: MatchRecord) => x01Engine(match).visits.map(visit => visit.legNumber);
const counts = ({ legWins, setWins, currentSetLegWins }: MatchRecord) => [legWins, setWins, currentSetLegWins];

it.each([
  ['players', aMatch('m'), 'b'],
  ['two sides', aTeamMatch('m'), 'c'],
])('begins the running leg again, with its own starter: %s', (_name, match, starter) => {
  play(match, 1);
  ops.hfAdvanceLeg(match);
  expect(throwerOf(match).playerId).toBe(starter);
  // Copies are taken, so that a restart which changed these objects in place could not pass by
  // being compared with itself.
  const [won, first] = [clone(counts(match)), clone(x01Engine(match).remaining)];
  enterVisit(match, 60);
  restartLeg(match);
  expect(throwerOf(match).playerId).toBe(starter);
  // The three visits of the first leg stay; the 60 thrown in the second is gone.
  expect([legsOfVisits(match), counts(match), x01Engine(match).remaining]).toEqual([[1, 1, 1], won, first]);
  expect(match).toMatchObject({ status: 'in-progress', engine: { phase: 'active', legNumber: 2, undoStack: [] } });
});

it('gives a game of another family its own engine again', () => {
  const match = aMatch('m', { type: 'party-total-darts', challengeGame: 'party-total-darts', status: 'in-progress' });
  inNight(match);
  familyRules['total-darts'] = {
    serves: ({ challengeGame }) => challengeGame === 'party-total-darts',
    newEngine: () => ({ kind: 'total-darts', undoStack: [], activeIndex: 0 }),
  };
  // The events and the activeIndex of 1 mark the old engine. The new one must have neither, as its
  // thrower comes from the starter kept on the match.
  match.engine = { kind: 'total-darts', undoStack: [], events: [{}], activeIndex: 1 };
  restartLeg(match);
  expect(match.engine).toMatchObject({ kind: 'total-darts', activeIndex: 0 });
  expect(match.engine).not.toHaveProperty('events');
  familyRules['total-darts'] = null;
});

it('takes a won leg back, and the set that it won', () => {
  const match = play(aMatch('m'), 1, SETS);
  expect(match.engine!.phase).toBe('set-complete');
  expect(replayWonLeg(match)).toBe(true);
  // The leg had also won a set, so the set count must fall back together with the legs.
  expect(counts(match)).toEqual([
    { a: 0, b: 0 },
    { a: 0, b: 0 },
    { a: 0, b: 0 },
  ]);
  expect([match.legs, legsOfVisits(match), match.lastTransition, throwerOf(match).playerId]).toEqual([
    [],
    [],
    null,
    'a',
  ]);
  // The leg is running again after the first call, so there is no pause left to take back.
  expect(replayWonLeg(match)).toBe(false);
});

it('changes nothing when it is not known who has won the leg', () => {
  const match = play(aMatch('m'), 1);
  // Without the last transition the winner is unknown and taking the leg back throws; `wholly`
  // must then leave the match as it was.
  match.lastTransition = null;
  const before = clone(match);
  expect(() => replayWonLeg(match)).toThrow('The completed leg has no winner to reverse.');
  expect(match).toEqual(before);
});

let match: MatchRecord;
beforeEach(() => {
  // With b listed first, b starts and wins leg one and a does the same in leg two. Each has one
  // leg of the three needed, so the match is still undecided.
  match = play(aMatch('m', { playerIds: ['b', 'a'] }), 2);
  match.result = { matchId: 'm' } as MatchRecord['result'];
});

/**
 * `clearPlay` does not itself set setWins, currentSetLegWins, lastTransition or result; for an
 * unstarted match these rest on `m27ResetLifecycle`.
 */
const NOTHING_PLAYED = {
  winnerId: null,
  completedAt: null,
  legWins: { a: 0, b: 0 },
  setWins: { a: 0, b: 0 },
  currentSetLegWins: { a: 0, b: 0 },
  legs: [],
  lastTransition: null,
  finishUndo: null,
  result: null,
};

it('starts the whole match again, by the same rules', () => {
  // Copied before the restart, to show that the setup survives it unchanged.
  const { id, playerIds, matchFormat } = clone(match);
  restartMatch(match);
  expect(match).toMatchObject({ id, playerIds, matchFormat, ...NOTHING_PLAYED, status: 'in-progress' });
  expect([x01Engine(match).visits, x01Engine(match).legNumber, throwerOf(match).playerId]).toEqual([[], 1, 'b']);
});

it('starts again with the side that was put first', () => {
  const sides = { ...aTeamMatch('m'), startingPlayerId: 'a' };
  // No legs are played: the match is only started. The sides are reversed afterwards, and the
  // restart must follow that order and not the starter named at first.
  play(sides, 0);
  ui653ApplyTeamConfig(sides, { ...ui653TeamConfig(sides), sideIds: sides.sides!.map(side => side.id).reverse() });
  restartMatch(sides);
  expect(throwerOf(sides).playerId).toBe('c');
});

it('leaves a match that is given up as if it had never been started, in its second leg too', () => {
  unstartMatch(match);
  expect(match).toMatchObject({ ...NOTHING_PLAYED, status: 'not-started', engine: null, startedAt: null });
  // The status is 'not-started' again, so this start makes a new engine and must not bring back
  // the old leg wins.
  ops.startMatch(inNight(match, { mode: 'league' }), match);
  expect(match.legWins).toEqual({ a: 0, b: 0 });
});

it('keeps everything when no engine can be made', () => {
  const before = clone(match);
  const { x01 } = familyRules;
  // With no X01 rules `newEngine` throws. Both restarts call it before they change anything, which
  // is why the match stays whole.
  familyRules.x01 = null;
  expect(() => restartMatch(match)).toThrow('cannot be scored here yet');
  expect(() => restartLeg(match)).toThrow('cannot be scored here yet');
  familyRules.x01 = x01;
  expect(match).toEqual(before);
});
