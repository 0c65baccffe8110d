/** The two drills that race to a goal: 10 Bulls and 20s. */
import type { MatchRecord } from '../../../data/records';
import type { ChallengeDart } from '../engine';
import { challengeMatches, isBullDart, marksOf } from '../targets';
import { type GameRules, UNLIMITED } from './game';

export const BULLS = 'practice-bulls';
export const TWENTIES = 'practice-20s';

/**
 * A goal that is missing, zero or unreadable becomes 10, and a negative one 1.
 */
export const goalOf = (match: MatchRecord): number =>
  Math.max(1, Number(match.challengeGame === BULLS ? match.bullGoal : match.accuracyGoal) || 10);

const bulls: GameRules = {
  target: () => 'Bull',
  limit: () => UNLIMITED,
  undoesWholeCommit: true,
  dart({ match, id, own, dart }) {
    dart.matched = isBullDart(dart);
    if (!dart.matched) return;
    const [worth, goal] = [marksOf(dart), goalOf(match)];
    // A bull is worth at most 2, so only a double from one short of the goal can pass it. With a
    // goal of 4, DB SB DB goes 2, 3 and back to 1.
    if (own.score + worth > goal) {
      dart.note = `Double Bull from ${own.score} · back to 1`;
      dart.resetTo = own.score = 1;
      return;
    }
    dart.points = worth;
    own.score += worth;
    if (own.score < goal) return;
    own.finished = true;
    dart.note = 'GOAL REACHED';
    return { endsTurn: true, winner: id };
  },
};

export const accuracyNumber = ({ accuracyTarget }: MatchRecord): string => String(accuracyTarget || 20);

/** By the trebles of a visit, then by its other hits. */
const AWARDS = [[0, 0, 0, 1], [1, 1, 3], [3, 4], [5]];

export function v6537TwentyAward(visit: readonly ChallengeDart[], target: string | number): number {
  const hits = visit.slice(0, 3).filter(dart => dart.matched && String(dart.number) === String(target));
  // Trebles choose the row of `AWARDS` and the remaining hits the column. T20 T20 S20 reads row 2,
  // column 1, for 4 points; T20 D20 D20 reads row 1, column 2, for 3. With at most three hits, the
  // index stays inside the table.
  const trebles = hits.filter(dart => dart.ring === 'T').length;
  return AWARDS[trebles]![hits.length - trebles]!;
}

const twenties: GameRules = {
  target: accuracyNumber,
  limit: () => UNLIMITED,
  undoesWholeCommit: true,
  closesOnCommit: () => true,
  dart({ dart }) {
    // Only marks the dart; the points depend on the whole visit and are given in `turnEnd`.
    dart.matched = challengeMatches(dart, dart.target);
    if (dart.matched && dart.ring === 'D') dart.note = 'Double counts as Single in Practice 20s';
  },
  turnEnd({ match, id, own, target, darts, report }) {
    const points = v6537TwentyAward(darts, target);
    own.score += points;
    report({ points, note: `Practice 20s · visit +${points}` });
    own.finished = own.score >= goalOf(match);
    if (own.finished) return { winner: id };
  },
};

export const RACES = { [BULLS]: bulls, [TWENTIES]: twenties };
