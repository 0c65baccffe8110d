/** The drills in which a number is checked out. */
import type { MatchRecord } from '../../../data/records';
import type { ChallengePlayerState } from '../engine';
import { mayFinish } from '../targets';
import { type GameRules, roundsOf, type Throw } from './game';

/** A bust begins the whole checkout again; its darts stay used. True when the dart checks out. */
function checkoutChallengeDart({ match, own, dart }: Throw): boolean {
  const rule = match.practiceOutMode ?? 'double';
  const before = own.remaining ?? Number(dart.target);
  const next = before - dart.value;
  const checkout = next === 0 && mayFinish(dart, rule);
  const bust = !checkout && (next <= 0 || (next === 1 && rule !== 'straight'));
  own.attemptDarts += 1;
  own.remaining = bust ? Number(dart.target) : next;
  if (checkout) own.successes += 1;
  Object.assign(dart, { remainingBefore: before, remainingAfter: own.remaining, checkout, bust, matched: checkout });
  return checkout;
}

type NumberDue = (match: MatchRecord, own: Pick<ChallengePlayerState, 'progress' | 'score'>) => number;

interface Drill extends Pick<GameRules, 'limit' | 'done' | 'rank'> {
  number: NumberDue;
  lives?: number;
  /** Rewards a checkout, and answers the points that its dart shows. */
  made(own: ChallengePlayerState, number: number): number;
  /** The darts that one attempt may take, where that is more than a turn. */
  darts?: number;
  /** Answers a note for the log, if any. */
  missed(own: ChallengePlayerState, match: MatchRecord, relay: boolean): string | undefined;
}

function checkoutDrill({ number, lives = 0, made, darts = 0, missed, ...rest }: Drill): GameRules {
  const beginAttempt = (match: MatchRecord, own: ChallengePlayerState) => {
    own.attemptDarts = 0;
    own.remaining = number(match, own);
  };
  return {
    ...rest,
    seed: match => ({ remaining: number(match, { progress: 0, score: 0 }), lives }),
    target: (match, own) => String(number(match, own)),
    dart(thrown) {
      const { match, own, dart } = thrown;
      if (!checkoutChallengeDart(thrown)) return;
      dart.points = made(own, Number(dart.target));
      beginAttempt(match, own);
      return { endsTurn: true };
    },
    turnEnd({ match, own, relay, hits, report }) {
      if (hits.length || own.attemptDarts < darts) return;
      const note = missed(own, match, relay);
      if (note) report({ note });
      beginAttempt(match, own);
    },
  };
}

function moveOn(own: ChallengePlayerState): undefined {
  own.progress += 1;
}

function scoreAndMoveOn(own: ChallengePlayerState, points: number): number {
  own.score += points;
  moveOn(own);
  return points;
}

/** So many numbers one after the other, a turn for each. */
const ladder = (length: number, number: NumberDue): GameRules =>
  checkoutDrill({
    number,
    made: own => scoreAndMoveOn(own, 1),
    missed: moveOn,
    limit: () => length,
    done: own => own.progress >= length,
  });

/** 99 cannot be done with two darts. */
function catchAward(darts: number, number: number): number {
  if (darts <= 2 || (darts === 3 && number === 99)) return 3;
  return darts === 3 ? 2 : 1;
}

const catch40 = checkoutDrill({
  number: (_match, own) => 61 + own.progress,
  darts: 6,
  made: (own, number) => scoreAndMoveOn(own, catchAward(own.attemptDarts, number)),
  missed: moveOn,
  limit: () => 80,
  done: own => own.progress >= 40,
});

const nineDarts = checkoutDrill({
  number: (match, own) => (Number(match.practiceStart) || 121) + own.score,
  lives: 3,
  darts: 9,
  made(own) {
    own.score += 1;
    if (own.attemptDarts <= 6) own.lives += own.attemptDarts <= 3 ? 3 : 1;
    return 1;
  },
  missed(own, match) {
    const oneBack = match.nineFallback === 'previous';
    own.lives -= 1;
    own.score = oneBack ? Math.max(0, own.score - 1) : 0;
    return `Nine darts missed · ${oneBack ? 'back one number' : 'back to base'}`;
  },
  done: (own, match) => own.lives <= 0 || own.turns >= roundsOf(match),
  rank: (own, relay) => own.score * (relay ? 1000 : 100) + own.lives,
});

const bigFish = checkoutDrill({
  number: () => 170,
  made(own) {
    own.score += 1;
    return 1;
  },
  // Only players keep count of the attempts they have missed.
  missed: (own, _match, relay) => (relay ? undefined : moveOn(own)),
});

export const CHECKOUTS = {
  'practice-41-60': ladder(20, (_match, own) => 41 + own.progress),
  'practice-random-checkout': ladder(10, (match, own) => Number(match.randomTargets?.[own.progress] ?? 41)),
  'practice-catch-40': catch40,
  'practice-nine-dart-out': nineDarts,
  'practice-170': bigFish,
} satisfies Record<string, GameRules>;
