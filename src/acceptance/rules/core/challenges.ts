/** One rule of each of the main practice and party games. */
import type { MatchRecord } from '../../../data/records';
import { killerNumbersFor } from '../../../domain/games/killer';
import { challengeEngine, standingOf } from '../../../games/challenge/engine';
import { applyChallengeDart, commitTurn } from '../../../games/challenge/play';
import { challengeLimit, challengeTarget } from '../../../games/challenge/rules';
import { rebuildChallengeFromEvents } from '../../../games/challenge/undo';
import type { CasualOptions } from '../../../setup/launch/casual-record';
import { nightOf, startGame } from '../../fixtures/games';
import { same, withoutDrawing } from '../../fixtures/records';
import { group } from '../../runner';

/**
 * Brings practice and party games to a known point, mostly with a single turn, and compares the
 * standing of player a with figures worked out beforehand. `playTurn` throws the darts and
 * `withScore` sets a starting score; both change the match in place and return it, so the calls
 * can be nested inside `stands`. `begins` looks at a game before any dart is thrown. The last two
 * groups cover the limit on rounds and the rebuilding of a match from its dart events.
 */
const game = (choice: string, options: CasualOptions = {}, who = 'a') => startGame(choice, who, { options });

/** One turn, by the labels of its darts; those that are not named miss. */
function playTurn(match: MatchRecord, ...labels: string[]): MatchRecord {
  withoutDrawing(() => {
    // The first character is the ring and the rest is the number, so 'D20' becomes 'D' and '20'.
    for (const label of labels) applyChallengeDart(nightOf(match), match, label[0]!, label.slice(1));
    // After a last dart that ended the turn by itself the count is back at zero, and committing
    // again would use up a turn nobody threw. Without labels the count is zero as well, but there
    // the empty turn is the point: it stands for a visit of misses.
    const turnStands = challengeEngine(match).dartsInTurn > 0 || !labels.length;
    if (turnStands) commitTurn(match);
  });
  return match;
}

/**
 * Must come before the turn is played, since it overwrites the score of player a outright.
 */
function withScore(match: MatchRecord, score: number): MatchRecord {
  standingOf(match, 'a').score = score;
  return match;
}

/**
 * Only the named fields are compared, and strictly; a misspelt name reads as undefined and fails.
 */
const stands = (match: MatchRecord, wanted: Record<string, number>) =>
  Object.entries(wanted).every(([name, value]) => Reflect.get(standingOf(match, 'a'), name) === value);

/**
 * The limit is in visits and not in darts: 19 visits of three make the 57 of the JDC routine.
 */
const begins = (match: MatchRecord, target: string, visits: number) =>
  challengeTarget(match) === target && challengeLimit(match) === visits;

/**
 * Worked figures: with two hits needed, S1 and S1 finish target 1 and S2 counts towards the next,
 * so progress is 1 and score 3. S1 and D20 check out 41, which leaves 42 as the next target. In
 * Hammer Cricket the second dart counts double, so two S20 give 20 + 40 = 60. A blank visit in
 * Half-It turns 10 into 5.
 */
export const CHALLENGES = [
  group('Practice', {
    'Around the Clock advances after the requested hit': () =>
      stands(playTurn(game('practice-around-clock'), 'S1'), { progress: 1, score: 1 }) &&
      stands(playTurn(game('practice-around-clock', { atcHits: 2 }), 'S1', 'S1', 'S2'), { progress: 1, score: 3 }),
    'JDC routine begins at 10 and uses 57 darts': () => begins(game('practice-jdc'), '10', 19),
    "Bob's 27 subtracts the missed double": () =>
      stands(playTurn(game('practice-bobs-27')), { score: 25, progress: 1 }),
    'Successful checkout advances exactly one target': () =>
      stands(playTurn(game('practice-41-60'), 'S1', 'D20'), { progress: 1, remaining: 42 }),
  }),
  group('Party', {
    'Half-It halves the score after a blank target': () =>
      stands(playTurn(withScore(game('party-half-it'), 10)), { score: 5, progress: 1 }),
    'Custom Half-It uses its saved target order': () =>
      begins(game('party-half-it', { halfItMode: 'custom', halfItCustom: '1,D,Bull' }), '1', 3),
    'Killer supports automatic unique player numbers': () =>
      new Set(Object.values(killerNumbersFor(['a', 'b', 'c']))).size === 3,
    'Hammer Cricket weights later darts': () =>
      stands(playTurn(game('party-hammer-cricket'), 'S20', 'S20'), { score: 60 }),
    'Gotcha reaches exactly 301 and ends the game': () => {
      // 281 and 20 make exactly 301, so this one dart must end the match.
      const { status, winnerId } = playTurn(withScore(game('party-gotcha', {}, 'a b'), 281), 'S20');
      return status === 'completed' && winnerId === 'a';
    },
  }),
  group('Practice', {
    'Two-player Practice keeps separate scores and rotates turns': () => {
      // Three S20 give 60 to a, nothing to b, and the turn to index 1. Two rounds are set, so the
      // match is not over after this visit.
      const match = playTurn(game('practice-countup', { challengeRounds: 2 }, 'a b'), 'S20', 'S20', 'S20');
      return same([standingOf(match, 'a').score, standingOf(match, 'b').score, match.engine?.activeIndex], [60, 0, 1]);
    },
  }),
];

/**
 * The limit comes back as infinity and not as 0, so a comparison of visits played with the limit
 * can never reach it.
 */
export const ROUND_LIMITS = group('Round limits', {
  'Zero means unlimited': () =>
    challengeLimit(game('practice-countup', { challengeRounds: 0 })) === Number.POSITIVE_INFINITY,
});

export const CHALLENGE_REPLAY = group('Corrections', {
  'Practice replay preserves only kept dart events': () => {
    // S20, T20 and S5 make 85; keeping the first two events must bring the score down to 80.
    // `slice` makes a new list, so the rebuilding may clear the engine's own events without losing
    // the ones it was given.
    const match = playTurn(game('practice-countup'), 'S20', 'T20', 'S5');
    rebuildChallengeFromEvents(match, challengeEngine(match).events.slice(0, 2));
    return challengeEngine(match).events.length === 2 && stands(match, { score: 80 });
  },
});
