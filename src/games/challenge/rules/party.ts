/** The party games that are played for points. */
import type { MatchRecord } from '../../../data/records';
import { numbersUpTo, V30_BERMUDA_DEFAULT } from '../../../domain/games/tables';
import { vqFinished } from '../../../domain/match/result/placements';
import { competitorIds } from '../../../domain/sides/sides';
import { type ChallengeDart, competitorName, standingOf } from '../engine';
import { HALF_IT, halfItTargets } from '../half-it/tokens';
import { halved, v45EvaluateHalfVisit } from '../half-it/visit';
import { COMPLETE, challengeTargetValue, isShanghai, mayFinish } from '../targets';
import { credit, creditValue, type GameRules, savedOr, type Turn } from './game';

/** A game of one turn at each target of a list. */
const inSequence = (
  targets: (match: MatchRecord) => readonly string[],
  { turnEnd, ...rest }: Omit<GameRules, 'target'>,
): GameRules => ({
  ...rest,
  target: (match, own) => targets(match)[own.progress] ?? COMPLETE,
  limit: match => targets(match).length,
  turnEnd(turn) {
    const outcome = turnEnd?.(turn);
    // Progress moves only after the game's own `turnEnd` has run, and not at all when that returns
    // an outcome, so a winner stays on the winning target.
    if (!outcome) turn.own.progress += 1;
    return outcome;
  },
  done: (own, match) => own.progress >= targets(match).length,
});

export const v30ShanghaiSequence = ({ shanghaiSequence, shanghaiMode }: MatchRecord): string[] =>
  savedOr(shanghaiSequence, numbersUpTo(shanghaiMode === 'seven' ? 7 : 20));

const shanghai = inSequence(v30ShanghaiSequence, {
  dart: creditValue,
  turnEnd({ id, own, relay, hits, report }) {
    // `hits` holds only darts that counted for the target. T1 S1 D1 wins at once, while S1 S1 D1
    // lacks a treble and just scores 4.
    if (!isShanghai(hits)) return;
    own.shanghais += 1;
    own.finished = true;
    report({ note: relay ? 'SHANGHAI · Team instant win' : 'SHANGHAI · instant win' });
    return { winner: id };
  },
});

export const v30BermudaSequence = ({ bermudaSequence }: MatchRecord): string[] =>
  savedOr(bermudaSequence, V30_BERMUDA_DEFAULT);

const bermuda = inSequence(v30BermudaSequence, {
  dart: creditValue,
  turnEnd({ own, hits, report }) {
    if (hits.length) return;
    // An odd score is rounded down: 25 becomes 12.
    own.score = halved(own.score);
    report({ note: 'Blank turn · score halved' });
  },
});

function v30HammerTarget({ hammerSection }: MatchRecord, base: string): string {
  // The bull has no treble, so under 'treble' it stays a plain Bull, while 'double' asks for the
  // inner one.
  if (base === 'Bull') return hammerSection === 'double' ? 'DB' : base;
  return `${hammerSection === 'double' ? 'D' : hammerSection === 'treble' ? 'T' : ''}${base}`;
}

function hammerTargets(match: MatchRecord): string[] {
  // Each wild number has its own default, so a list with one entry still gives nine targets.
  const [first = '14', second = '12'] = match.hammerWilds ?? [];
  return ['20', '19', '18', '17', '16', '15', 'Bull', first, second].map(base => v30HammerTarget(match, String(base)));
}

const hammerCricket = inSequence(hammerTargets, {
  // Later darts weigh more: three S20 give 20 + 40 + 60 = 120.
  dart: thrown => credit(thrown, thrown.dart.value * thrown.dart.dartInTurn),
  turnEnd({ own, target, hits, report }) {
    if (hits.length) return;
    // The target's value leaves out its ring, so a blank turn at D20 costs 3 × 20 = 60 and one at
    // Bull 75. Nothing stops the score from going below 0.
    const penalty = 3 * challengeTargetValue(target);
    own.score -= penalty;
    report({ note: `Hammer −${penalty}` });
  },
});

const halfIt = inSequence(halfItTargets, {
  undoesWholeCommit: true,
  closesOnCommit: relay => !relay,
  turnEnd({ own, relay, target, darts, report }) {
    // There is no `dart` rule here, so no dart counts as a hit before this point. The visit is
    // judged as a whole from `darts`, and its award is added once.
    const { ok, award, note } = v45EvaluateHalfVisit(target, darts);
    const before = own.score || 0;
    own.score = ok ? before + award : halved(before);
    if (ok) {
      for (const dart of darts) dart.matched = true;
      report({ points: award, note: relay ? note : `${note} · Half It visit +${award}` });
    } else {
      report({ note: `${note} · ${relay ? 'score halved' : `Blank turn · score halved ${before} → ${own.score}`}` });
    }
  },
});

export const GOTCHA_GOAL = 301;
const OUT_WORDS = { straight: 'Straight', double: 'Double', master: 'Master' };

const v30GotchaFinishAllowed = ({ gotchaOutMode }: MatchRecord, dart: ChallengeDart | undefined): boolean =>
  dart !== undefined && mayFinish(dart, gotchaOutMode ?? 'straight');

/** Whoever stands on the thrower's new total starts again; a player with a place is out of reach. */
function knockBack({ match, id, own, report }: Turn): void {
  for (const rival of competitorIds(match)) {
    const other = standingOf(match, rival);
    // A thrower who still has 0 sends nobody back; without that check, all who have yet to score
    // would be reported as reset.
    if (rival === id || !own.score || other.score !== own.score || vqFinished(match, rival)) continue;
    other.score = 0;
    report({ note: `Gotcha · ${competitorName(match, rival)} reset` });
  }
}

const gotcha: GameRules = {
  target: () => `Exactly ${GOTCHA_GOAL}`,
  dart({ own, dart }) {
    // Points gather in `turnTotal` and stay out of the score until the turn closes, so a bust has
    // nothing to take back.
    own.turnTotal += dart.value;
    dart.matched = dart.value > 0;
    dart.points = dart.value;
  },
  turnEnd(turn) {
    const { match, id, own, relay, hits, report } = turn;
    const total = own.score + own.turnTotal;
    // Cleared before the early returns below, or the points of a refused turn would leak into the
    // next one.
    own.turnTotal = 0;
    if (total > GOTCHA_GOAL) return report({ note: 'Bust · total restored' });
    // The last scoring dart is the one that must be a legal finish, as misses are not among
    // `hits`. From 180, T20 T20 S1 makes 301 but is refused under 'double'.
    if (total === GOTCHA_GOAL && !v30GotchaFinishAllowed(match, hits.at(-1))) {
      return report({ note: 'Invalid finish · total restored' });
    }
    // Has to come before `knockBack`, which compares the rivals with the new score.
    own.score = total;
    knockBack(turn);
    if (total < GOTCHA_GOAL) return;
    own.finished = true;
    report({ note: `${OUT_WORDS[match.gotchaOutMode ?? 'straight']} out · ${relay ? 'Team' : 'game'} won` });
    return { winner: id };
  },
};

export const GOTCHA = 'party-gotcha';

export const PARTY = {
  'party-shanghai': shanghai,
  'party-bermuda': bermuda,
  'party-hammer-cricket': hammerCricket,
  [HALF_IT]: halfIt,
  [GOTCHA]: gotcha,
} satisfies Record<string, GameRules>;
