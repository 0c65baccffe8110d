/** The practice drills: how they count, and which keys they offer. */

import { numbersUpTo } from '../../../domain/games/tables';
import { standingOf } from '../../../games/challenge/engine';
import type { CasualOptions } from '../../../setup/launch/casual-record';
import { showScorer } from '../../fixtures/games';
import { count, valuesOf } from '../../fixtures/hands';
import { playGame, throwDarts, throwVisits } from '../../fixtures/play';
import { same } from '../../fixtures/records';
import { allShown } from '../../layout/measures';
import type { Check } from '../../runner';
import { group } from '../../runner';

/**
 * The entries are written without their common prefix, which is added at the end: `170` becomes
 * `practice-170`.
 */
export const PRACTICE_ROUTINES = [
  'around-clock',
  'jdc',
  '41-60',
  'catch-40',
  'nine-dart-out',
  '99-at',
  'round-world',
  'bobs-27',
  'random-checkout',
  '170',
  'cricket-countup',
  'countup',
  'bulls',
  '20s',
].map(routine => `practice-${routine}`);

/** A visit is awarded as a whole, when the turn is ended. */
export const twentiesVisit =
  (darts: string, award: number, options: CasualOptions = {}): Check =>
  () => {
    // The options are written onto the match after it has started, so the rules meet them whatever
    // the setup would have made of them. The goal of 30 is far above the awards checked here.
    const match = Object.assign(playGame('practice-20s', 'A1', { accuracyGoal: 30 }), options);
    const { score, darts: thrown, turns } = standingOf(throwVisits(match, darts), 'A1');
    // A visit that earns nothing must still count three darts and one turn.
    return same([score, thrown, turns], [award, 3, 1]);
  };

export const drills = group('Practice v2.3', {
  '10 Bulls resets 9 + DB to 1': () => {
    // With a goal of 10, three double bulls give 6 and the next two darts 2 + 1, which makes 9.
    const match = throwVisits(playGame('practice-bulls', 'A1', { bullGoal: 10 }), 'DB DB DB', 'DB SB');
    // The 9 is read first, because the next dart changes the same match. Another double bull would
    // make 11, past the goal, and the score must become 1.
    return standingOf(match, 'A1').score === 9 && standingOf(throwDarts(match, 'DB'), 'A1').score === 1;
  },
  // A double counts as a single, and this visit as 3.
  '20s scores one treble plus two S/D hits as 2': twentiesVisit('T20 S20 D20', 3),
  '20s scores three trebles as 5': twentiesVisit('T20 T20 T20', 5),
  '20s blank visit awards zero with retired penalty flag': twentiesVisit('S1 S5 S20', 0, {
    accuracyTarget: 19,
    accuracyPenalty: true,
  }),
});

/** The values of a mark on the keys that can be seen. */
function keysOf(mark: string, choice: string, options?: CasualOptions): string[] {
  // The scorer stays on the page afterwards, so a check may go on to count its keys or read their
  // rings, provided that it calls this first.
  showScorer(choice, 'A1', { options });
  return allShown(`.challenge-pad [${mark}]`, document).map(key => key.getAttribute(mark)!);
}
/**
 * The names of two marks: the first is on keys that give number and ring in one tap, the second on
 * keys that carry a number.
 */
const [DIRECT, NUMBER] = ['data-challenge-direct-number', 'data-challenge-number'];

/**
 * For 20s aimed at 19, the three keys share the number 19 and differ by ring. Where the order on
 * the pad does not matter, both lists are sorted as text, so 10 comes before 2 on either side.
 */
export const drillPads = group('Practice controls v2.4', {
  '10 Bulls uses Bull-only controls': () =>
    same(keysOf(DIRECT, 'practice-bulls'), ['SB', 'DB']) && count('.challenge-pad button') === 2,
  '20s uses only S/D/T of selected number': () =>
    same(keysOf(DIRECT, 'practice-20s', { accuracyTarget: 19 }), ['19', '19', '19']) &&
    same(valuesOf('data-challenge-direct-ring'), ['S', 'D', 'T']),
  'Checkout practice keeps the full board': () => same(keysOf(NUMBER, 'practice-170').sort(), numbersUpTo(20).sort()),
  'Cricket Count Up removes invalid board numbers': () =>
    same(keysOf(NUMBER, 'practice-cricket-countup').sort(), ['15', '16', '17', '18', '19', '20']),
});
