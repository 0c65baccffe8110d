/** One turn at whatever is being played, left to chance, through the real engines. */
import { clock } from '../../core/clock';
import { ops } from '../../core/operations';
import type { GolfGame, MatchRecord, NightRecord } from '../../data/records';
import { isPaused } from '../../domain/match/lifecycle';
import { type BullDart, enterDeciderDart } from '../../domain/match/throwing/bull-decider';
import { isTargetGame, isX01 } from '../../domain/sides/sides';
import { awardAtBull } from '../../scorers/bull-decider';
import '../../games/cricket';
import { cricketDart, dartRefusal, endTurn, enterDart } from '../../games/cricket/entry';
import '../../games/golf';
import { advanceGolfHole, enterGolfDart, finishGolfPlayer } from '../../games/golf/play';
import { isBullHole } from '../../games/golf/rules/courses';
import { golfDartTypes, isDouble } from '../../games/golf/rules/scoring';
import '../../games/x01';
import { enterBullDart } from '../../games/x01/decider';
import { x01Engine } from '../../games/x01/engine';
import { enterFinish, enterVisit } from '../../games/x01/entry';
import { scorerOf, throwerOf } from '../../games/x01/turn';
import { throwDarts } from './challenges';

/**
 * Makes one random move in a match or a golf game, chosen by the state it is in. takeTurn deals
 * first with what comes before ordinary throwing, such as a paused leg or a decider at the bull,
 * and then passes the match to the thrower for its game. The chance function is handed down all
 * the way and falls back to clock.random, so a seeded source decides the picks. Golf has its own
 * entry, because its game is not a match record.
 */
type Chance = () => number;

/**
 * With four things, a chance of 0.6 gives 2.4, rounded down to 2, the third. An empty list gives
 * undefined, despite the type.
 */
export const any = <T>(things: readonly T[], chance: Chance = clock.random): T =>
  things[Math.floor(chance() * things.length)]!;

function throwAtX01(night: NightRecord, match: MatchRecord, chance?: Chance): void {
  const remaining = x01Engine(match).remaining[scorerOf(throwerOf(match))]!;
  // One of the three picks is the whole remaining score, so a leg can end. With 45 left, two of
  // the three picks are 45.
  if (enterVisit(match, any([remaining, 26, 45], chance)) === 'finish') enterFinish(night, match, 'DOUBLE', 3);
}

function throwAtCricket(night: NightRecord, match: MatchRecord, chance?: Chance): void {
  // A refused dart ends the turn instead, so a call makes one entry either way.
  if (dartRefusal(match)) endTurn(night, match);
  else enterDart(night, match, cricketDart(any(match.targets!, chance), 3));
}

const throwAtBull = (night: NightRecord, match: MatchRecord, dart: BullDart) =>
  isX01(match) ? enterBullDart(night, match, dart) : enterDeciderDart(match, dart);

/** X01 must be thrown from 101. */
export function takeTurn(night: NightRecord, match: MatchRecord, chance?: Chance): void {
  // The order matters: a pause and a decider go before any throw. An X01 match with a pending bull
  // is passed on to its own thrower.
  if (isPaused(match)) ops.hfAdvanceLeg(match);
  else if (match.engine!.decider) throwAtBull(night, match, any(['SB', 'DB', 'MISS'], chance));
  else if (match.engine!.pendingBull && !isX01(match))
    awardAtBull(match, any(match.engine!.pendingBull.playerIds, chance));
  else if (isX01(match)) throwAtX01(night, match, chance);
  else if (isTargetGame(match)) throwAtCricket(night, match, chance);
  else throwDarts(match, `${any(['S20', 'D20', 'T5', '-'], chance)} /`);
}

export function throwAtGolf(game: GolfGame, chance?: Chance): void {
  if (game.roundComplete) advanceGolfHole(game);
  else {
    // Doubles are left out, since the entry below passes neither a confirmation nor the number of
    // darts used.
    const singles = Object.keys(golfDartTypes(isBullHole(game.currentHoleKey))).filter(type => !isDouble(type));
    enterGolfDart(game, any(singles, chance));
    // Stopping after a single dart ends this player's hole.
    finishGolfPlayer(game);
  }
}
