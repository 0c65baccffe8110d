/** The rules of the five disciplines. */
import type { MatchRecord, PlayerId, Tally } from '../../../data/records';
import { CRICKET_TARGETS, TOTAL_DARTS_HALVERS } from '../../../domain/games/tables';
import { halved, isDartByDart, qualifying, v45EvaluateHalfVisit } from '../half-it/visit';
import { isBullDart, marksOf, totalOf } from '../targets';
import {
  type Discipline,
  forEveryone,
  isTotalDart,
  type TotalDart,
  type TotalDartsEngine,
  totalEngine,
  totalPhase,
} from './engine';

/**
 * A discipline ends in one of two ways: `dart` returns 'won' for the thrower, or `turnEnd` returns
 * true and the scores decide. Each discipline below implements one or both, and the caller has to
 * cope with a missing one.
 */
interface Rules {
  score(engine: TotalDartsEngine, id: PlayerId): number;
  /** What the thrower has to do. */
  aim(engine: TotalDartsEngine, id: PlayerId): string;
  /**
   * May write points, notes and flags on the dart it is given. `undefined` means that the turn
   * goes on.
   */
  dart?(engine: TotalDartsEngine, dart: TotalDart): 'won' | 'bust' | undefined;
  /** True when that was the discipline's last turn; the highest score then wins it. */
  turnEnd?(engine: TotalDartsEngine, id: PlayerId, players: readonly PlayerId[]): boolean;
}

/**
 * Serves 301 and 501 alike. The difference lies in the starting state, where `opened` is false for
 * 301 and true for 501.
 */
const countDown = (aim: string): Rules => ({
  score: (engine, id) => engine.remaining[id]!,
  aim: () => aim,
  dart({ remaining, opened, turnStartRemaining, turnStartOpened, dartsInTurn }, dart) {
    const id = dart.playerId;
    // `dartsInTurn` must already include this dart. The snapshot has to be taken before `opened`
    // changes, or a bust could not restore the start of the turn.
    if (dartsInTurn === 1) [turnStartRemaining[id], turnStartOpened[id]] = [remaining[id]!, opened[id]!];
    // The opening double counts itself: at 301, a single 20 scores 0 and a double 20 after it
    // leaves 261.
    opened[id] ||= dart.ring === 'D';
    dart.points = opened[id] ? dart.value : 0;
    const left = remaining[id]! - dart.points;
    // One left cannot be finished on a double. From 40, a treble 20 gives -20 and busts; two
    // single 20s reach 0 but bust too, as the last is no double.
    if (left < 0 || left === 1 || (left === 0 && dart.ring !== 'D')) {
      Object.assign(dart, { bust: true, note: 'BUST' });
      [remaining[id], opened[id]] = [turnStartRemaining[id]!, turnStartOpened[id]!];
      return 'bust';
    }
    remaining[id] = left;
    if (left > 0) return;
    dart.checkout = true;
    return 'won';
  },
});

const HIGH_ROUNDS = 5;

const highScore: Rules = {
  score: (engine, id) => engine.highScores[id]!,
  // `highRounds` counts finished rounds, hence the + 1. The cap keeps the text at 'Round 5 of 5'
  // once a player is through.
  aim: (engine, id) => `Round ${Math.min(HIGH_ROUNDS, engine.highRounds[id]! + 1)} of ${HIGH_ROUNDS}`,
  dart(_engine, dart) {
    dart.points = dart.value;
    return undefined;
  },
  // Adds the turn as a whole, so `currentTurn` must still hold its darts when this is called.
  turnEnd({ highScores, highRounds, currentTurn }, id, players) {
    highScores[id]! += totalOf(currentTurn);
    highRounds[id]! += 1;
    return players.every(player => highRounds[player]! >= HIGH_ROUNDS);
  },
};

const closedTargets = (engine: TotalDartsEngine, id: PlayerId) =>
  Object.values(engine.cricketMarks[id]!).filter(marks => marks >= 3).length;

const cricket: Rules = {
  score: closedTargets,
  aim: () => 'Close 20–15 and Bull',
  dart(engine, dart) {
    const target = isBullDart(dart) ? 'Bull' : String(dart.number);
    // A dart outside the targets leaves the marks and its points as they are.
    if (!CRICKET_TARGETS.includes(target)) return;
    const marks = engine.cricketMarks[dart.playerId]!;
    dart.points = marksOf(dart);
    // Marks stop at three: a treble on a target with two marks leaves it at 3, although the dart
    // itself is noted with 3 marks.
    marks[target] = Math.min(3, marks[target]! + dart.points);
    return closedTargets(engine, dart.playerId) === CRICKET_TARGETS.length ? 'won' : undefined;
  },
};

/** The targets mean what they do in Half It. A turn that was stored with fewer darts counts by those it has. */
function halversEarned(target: string, turn: readonly TotalDart[]): number {
  // Elsewhere a bare number means the number of a segment. 57 is a total to be scored, so it gets
  // its own form.
  const token = target === '57' ? 'Score:57' : target;
  return isDartByDart(token) ? totalOf(qualifying(token, turn)) : v45EvaluateHalfVisit(token, turn).award;
}

const halvers: Rules = {
  score: (engine, id) => engine.halversScores[id]!,
  aim: engine => `Target ${TOTAL_DARTS_HALVERS[engine.halversTargetIndex] ?? 'complete'}`,
  turnEnd(engine, id, players) {
    const { halversScores, halversCompleted } = engine;
    const earned = halversEarned(TOTAL_DARTS_HALVERS[engine.halversTargetIndex]!, engine.currentTurn);
    // Nothing earned halves the score, so a blank turn costs points instead of adding 0.
    halversScores[id] = earned ? halversScores[id]! + earned : halved(halversScores[id]!);
    // After a reload the darts of `currentTurn` are copies of those in the log.
    const last = engine.events.findLast(isTotalDart);
    if (last) last.note = earned ? `Halvers +${earned}` : 'Blank · total halved';
    // The list holds who has thrown at the current target. The check keeps it free of duplicates,
    // because its length is compared with the number of players.
    if (!halversCompleted.includes(id)) halversCompleted.push(id);
    if (halversCompleted.length < players.length) return false;
    // Once everyone has thrown, the list starts afresh for the next target. Past the last one the
    // index equals the table's length, which ends the discipline and makes `aim` say 'complete'.
    engine.halversCompleted = [];
    engine.halversTargetIndex += 1;
    return engine.halversTargetIndex >= TOTAL_DARTS_HALVERS.length;
  },
};

const DISCIPLINES: Record<Discipline, Rules> = {
  301: countDown('Double in · Double out'),
  501: countDown('Straight in · Double out'),
  high: highScore,
  cricket,
  halvers,
};

/**
 * Looked up anew on each call, since the phase moves on during the match.
 */
export const disciplineOf = (match: MatchRecord): Rules => DISCIPLINES[totalPhase(totalEngine(match)).key];

export const totalDartsScores = (match: MatchRecord): Tally =>
  forEveryone(match, id => disciplineOf(match).score(totalEngine(match), id));
