/** The drills of accuracy and of scoring. */

import type { MatchRecord } from '../../../data/records';
import { CHALLENGE_OPTIONS } from '../../../domain/games/options';
import { numbersUpTo } from '../../../domain/games/tables';
import { type ChallengePlayerState, challengeEngine, isDart, ownerOf } from '../engine';
import { ANY_SEGMENT, COMPLETE, challengeTargetValue, isShanghai, marksOf } from '../targets';
import { credit, creditValue, type GameRules, roundsOf, savedOr, type Throw } from './game';

/**
 * Bull comes last in either order: 'down' gives 20 to 1 and then Bull. `reverse` works in place,
 * so `numbersUpTo` has to hand out a new array on each call.
 */
export function v29AtcSequence({ atcSequence, atcOrder }: MatchRecord): string[] {
  const numbers = numbersUpTo(20);
  return savedOr(atcSequence, [...(atcOrder === 'down' ? numbers.reverse() : numbers), 'Bull']);
}

/**
 * A missing, zero, negative or unreadable setting gives 1. It must not reach 0, because
 * `aroundTheClock` takes a remainder by it.
 */
export const hitsNeeded = ({ atcHits }: MatchRecord): number => Math.max(1, Number(atcHits) || 1);

const isRound = (own: ChallengePlayerState, match: MatchRecord) => own.progress >= v29AtcSequence(match).length;

const aroundTheClock: GameRules = {
  target: (match, own) => v29AtcSequence(match)[own.progress] ?? COMPLETE,
  dart(thrown) {
    const { match, own, dart } = thrown;
    credit(thrown, 1, match.atcMode);
    if (!dart.matched) return;
    // Counts the hits on the present number and wraps to 0 when there are enough, which is the
    // sign to move on. With two needed, going down, S20 S20 S19 gives 1, 0 and 1.
    own.targetHits = ((own.targetHits ?? 0) + 1) % hitsNeeded(match);
    if (own.targetHits === 0) own.progress += 1;
    own.finished = isRound(own, match);
    if (own.finished) return { endsTurn: true };
  },
  turnEnd({ match, id, own }) {
    // The turn being closed is already in `own.turns`, so the last round allowed ends the game
    // here.
    own.finished = isRound(own, match) || own.turns >= roundsOf(match);
    if (own.finished && !match.atcContinueAll) return { winner: id };
  },
  // Progress comes first, and fewer darts decide between equals: five numbers in 40 darts give
  // 4960, in 42 darts 4958.
  rank: (own, relay) => own.progress * (relay ? 100_000 : 1000) - own.darts,
};

/** A routine of so many darts, three to a turn. */
const ofDarts = (darts: number): Pick<GameRules, 'limit' | 'done'> => ({
  // The darts must be a multiple of three, or the limit is no whole number of turns: 99 gives 33.
  limit: () => darts / 3,
  done: own => own.darts >= darts,
});

const ninetyNine: GameRules = {
  ...ofDarts(99),
  target: match => String(match.practiceTarget ?? 20),
  dart: thrown => credit(thrown, marksOf(thrown.dart), thrown.match.practiceSection),
};

const roundTheWorld: GameRules = {
  ...ofDarts(60),
  // The count of darts thrown so far picks both ring and number: 0, 1 and 2 give S1, D1 and T1, 3
  // gives S2, and 59 gives T20. A miss moves on just as a hit does.
  target: (_match, { darts }) => (darts < 60 ? `${'SDT'[darts % 3]}${Math.floor(darts / 3) + 1}` : COMPLETE),
  dart: thrown => credit(thrown, 1),
};

export const lowestCricketNumber = (match: MatchRecord): number =>
  CHALLENGE_OPTIONS.practiceCricketLow.read(match.practiceCricketLow);

const cricketCountUp: GameRules = {
  target: match => `20–${lowestCricketNumber(match)} & Bull`,
  dart: thrown => credit(thrown, marksOf(thrown.dart)),
};

const threeEach = (from: number) => numbersUpTo(6).flatMap(step => Array(3).fill(String(from - 1 + Number(step))));
const DOUBLES = numbersUpTo(20).map(number => `D${number}`);
/** The target of each of its darts. */
const JDC_ROUTINE: string[] = [...threeEach(10), ...DOUBLES, 'DB', ...threeEach(15)];
const SHANGHAI_BONUS = 100;

function jdcShanghai(thrown: Throw): void {
  const { match, id, own, dart } = thrown;
  creditValue(thrown);
  // The present dart is not counted yet, so a remainder of 2 marks the third dart at a number.
  if (own.darts % 3 !== 2) return;
  const earlier = challengeEngine(match).events.filter(isDart);
  // The log holds the darts of all competitors and not yet this one, so the thrower's last two are
  // picked out and this one is added.
  const three = [...earlier.filter(other => ownerOf(other) === id).slice(-2), dart];
  if (!isShanghai(three.filter(other => other.matched))) return;
  own.score += SHANGHAI_BONUS;
  own.shanghais += 1;
  dart.points += SHANGHAI_BONUS;
  dart.note = `Shanghai bonus +${SHANGHAI_BONUS}`;
}

const jdcChallenge: GameRules = {
  ...ofDarts(JDC_ROUTINE.length),
  target: (_match, own) => JDC_ROUTINE[own.darts] ?? COMPLETE,
  dart(thrown) {
    const { target } = thrown.dart;
    // Doubles pay a flat sum whatever their number. The other targets are bare numbers, so the
    // letter tells the two parts apart.
    if (target.startsWith('D')) credit(thrown, target === 'DB' ? 100 : 50);
    else jdcShanghai(thrown);
  },
};

const bobsDoubles = (match: MatchRecord) => (match.bobsIncludeBull === false ? DOUBLES : [...DOUBLES, 'DB']);

const bobs27: GameRules = {
  seed: () => ({ score: 27 }),
  target: (match, own) => bobsDoubles(match)[own.progress] ?? COMPLETE,
  limit: match => bobsDoubles(match).length,
  dart: creditValue,
  turnEnd({ match, own, target, hits, report }) {
    own.progress += 1;
    if (hits.length) return;
    const penalty = 2 * challengeTargetValue(target);
    // Only an explicit false holds the score at 0. Otherwise 21 blank turns lead from 27 to 27 −
    // 420 − 50 = −443.
    own.score = match.bobsAllowNegative === false ? Math.max(0, own.score - penalty) : own.score - penalty;
    report({ note: `Missed double · −${penalty}` });
  },
  done: (own, match) => own.progress >= bobsDoubles(match).length,
};

export const DRILLS = {
  'practice-around-clock': aroundTheClock,
  'practice-99-at': ninetyNine,
  'practice-round-world': roundTheWorld,
  'practice-cricket-countup': cricketCountUp,
  'practice-countup': { target: () => ANY_SEGMENT, dart: creditValue },
  'practice-jdc': jdcChallenge,
  'practice-bobs-27': bobs27,
} satisfies Record<string, GameRules>;
