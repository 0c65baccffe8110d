/** Marks and points of Cricket, its variants and Mickey Mouse. */
import { cricketTargets, tacticsTargets } from '../../../domain/games/cricket-targets';
import { CRICKET_TARGETS } from '../../../domain/games/tables';
import { stageConfig } from '../../../domain/nights/stages/config';
import { marksOn, targetEngine } from '../../../games/cricket/engine';
import { allocateDart, applyCricketDart, enterMickeyDart } from '../../../games/cricket/play';
import { rebuildTargetFromEvents } from '../../../games/cricket/replay';
import {
  actualDartValue,
  cricketTransition,
  mickeyChoices,
  mickeyTransition,
  tacticsChoices,
} from '../../../games/cricket/rules';
import { targetWinReady } from '../../../games/cricket/winning';
import { nightOf, startGame } from '../../fixtures/games';
import { same, withoutDrawing } from '../../fixtures/records';
import { group } from '../../runner';

/** The first player's darts at the 20. */
function twenties(choice: string, who: string, ...multipliers: number[]) {
  const match = startGame(choice, who);
  withoutDrawing(() => {
    // The callers ask for two darts at most, so the visit is not full and both count for the first
    // player.
    for (const multiplier of multipliers) applyCricketDart(nightOf(match), match, 20, multiplier);
  });
  return targetEngine(match);
}

function winsWithPoints(): boolean {
  const match = startGame('cricket-standard', 'a b');
  const engine = targetEngine(match);
  // Gives every target the same number of marks; three close a target, so 2 leaves all of them
  // open.
  const everywhere = (marks: number) => Object.fromEntries(CRICKET_TARGETS.map(target => [target, marks]));
  Object.assign(engine, { marks: { a: everywhere(3), b: everywhere(2) }, points: { a: 10, b: 20 } });
  // Player a has closed everything but trails 10 to 20. This is read before the points are changed
  // below, since both readings come from the same engine.
  const behind = targetWinReady(match, 'a');
  // Level points are enough for a to win, while b, with the same 20, still has open targets and
  // must not be ready.
  engine.points.a = 20;
  return !behind && targetWinReady(match, 'a') && !targetWinReady(match, 'b');
}

/**
 * The events of one match are replayed into a fresh one with the same players. Its marks can
 * therefore come only from the events: a single and a double make 3 on the 20.
 */
function replays(): boolean {
  const kept = twenties('cricket-standard', 'a b', 1, 2).events;
  const match = startGame('cricket-standard', 'a b');
  rebuildTargetFromEvents(match, kept);
  return marksOn(targetEngine(match), 'a', '20') === 3 && targetEngine(match).events.length === 2;
}

/**
 * Starts from three marks, so the whole dart scores: treble 13 gives 39. It returns a function,
 * and the sum is done only when the check is run.
 */
const scoresWhenClosed = (ring: string, number: number, points: number) => () =>
  mickeyTransition(3, true, true, actualDartValue(ring, number)).points === points;

/**
 * T20 fits both the 20 and the trebles, so the dart waits until a target is chosen for it.
 */
function creditsOneTarget(): boolean {
  const match = startGame('mickey-1', 'a b');
  enterMickeyDart(nightOf(match), match, 'T', 20);
  // Read while the choice is still open, before `allocateDart` settles it.
  const offered = targetEngine(match).pendingAllocation?.choices;
  withoutDrawing(() => allocateDart(nightOf(match), match, 'T'));
  // Leaves out targets without marks, so that the comparison also shows that the 20 got nothing.
  // On T the dart counts as one mark and not three.
  const marked = Object.entries(targetEngine(match).marks.a!).filter(([, marks]) => marks);
  return offered?.length === 2 && same(marked, [['T', 1]]);
}

/**
 * A target is closed at three marks. From 2, a double makes 4, and the one mark over scores 20;
 * from 0, a treble closes exactly and scores nothing. With the third argument false no opponent is
 * open any more, and three further marks earn no points.
 */
export const CRICKET_RULES = [
  group('Cricket', {
    'Single, double and treble add 1, 2 and 3 marks': () =>
      [1, 2, 3].every(marks => cricketTransition(0, marks).marks === marks),
    'Overflow scores only after closing': () =>
      cricketTransition(2, 2).points === 20 && cricketTransition(0, 3).points === 0,
    'No points after all opponents close': () => cricketTransition(3, 3, false).points === 0,
    'Scoring win requires closed targets and enough points': winsWithPoints,
  }),
  group('Corrections', { 'Cricket replay rebuilds marks from kept darts': replays }),
  group('Mickey Mouse', {
    'T20 choices are 20 and T': () => same(mickeyChoices('T', 20), ['20', 'T']),
    'D19 choices are 19 and D': () => same(mickeyChoices('D', 19), ['19', 'D']),
    'DB choices are Bull and D': () => same(mickeyChoices('D', 'DB'), ['Bull', 'D']),
    'One dart adds one closing hit': () => mickeyTransition(1).marks === 2,
    'Closed T13 scores 39': scoresWhenClosed('T', 13, 39),
    'Closed D7 scores 14': scoresWhenClosed('D', 7, 14),
    'Closed 20 credited T20 scores 60': scoresWhenClosed('T', 20, 60),
    'One dart has one selected credit target': creditsOneTarget,
  }),
];

/**
 * Mode and range are passed on even when undefined, so `tactics()` shows the defaults of the game.
 */
const tactics = (tacticsMode?: string, tacticsRange?: number) =>
  startGame('cricket-tactics', 'a b', { options: { tacticsMode, tacticsRange } });

/**
 * The numbers are random, so only their form can be checked: seven targets, no repeats, and Bull
 * in the last place.
 */
function sixNumbersAndBull(): boolean {
  const targets = cricketTargets(stageConfig('cricket:random', ['a', 'b'], 1));
  return targets.length === 7 && new Set(targets).size === 7 && targets.at(-1) === 'Bull';
}

/**
 * The order of the targets is part of the check, as the lists are joined into text. D12 may go to
 * 12 or D once the range reaches 12, but T13 has no choice at all in the default strict range, and
 * D7 in slop mode can only go to D. In Cut-Throat the treble closes the 20 for a, and the single
 * after it gives 20 points to b and to c, who are still open.
 */
export const CRICKET_VARIANTS = group('Cricket variants', {
  'Tactics default includes 20–15, D, T and Bull': () =>
    cricketTargets(tactics()).join() === '20,19,18,17,16,15,D,T,Bull',
  'Tactics range can extend through 12': () =>
    tacticsTargets({ tacticsRange: 12 }).join() === '20,19,18,17,16,15,14,13,12,D,T,Bull' &&
    same(tacticsChoices(tactics('strict', 12), 'D', 12), ['12', 'D']),
  'Strict Tactics allocates T20 to 20 or T': () => same(tacticsChoices(tactics('strict'), 'T', 20), ['20', 'T']),
  'Strict Tactics rejects out-of-range treble objective': () => same(tacticsChoices(tactics('strict'), 'T', 13), []),
  'Slop Tactics accepts any numbered double or treble': () => same(tacticsChoices(tactics('slop'), 'D', 7), ['D']),
  'Random Cricket stores six unique numbers plus Bull': sixNumbersAndBull,
  'Cut-Throat overflow is awarded to open opponents': () =>
    same(twenties('cricket-cutthroat', 'a b c', 3, 1).points, { a: 0, b: 20, c: 20 }),
});
