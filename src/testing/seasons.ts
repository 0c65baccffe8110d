/** Seasons of two leagues and their casual games, played at random through the real engines. */

import { closeNight } from '../competition/night/closing/close';
import { randomBelow, shuffled } from '../core/clock';
import { ops } from '../core/operations';
import { state } from '../data/document';
import type { GolfGame, MatchRecord, NightRecord, StagePlan } from '../data/records';
import { holdSaving, settle } from '../data/save';
import '../competition/night/settling';
import { takeBackWin } from '../domain/match/taking-back/reopen';
import { enterDeciderDart } from '../domain/match/throwing/bull-decider';
import { hfFormat } from '../domain/match-format';
import { golfGameOf, isGolfStage, stageMatches } from '../domain/nights/stages/plans';
import { isTargetGame, isX01 } from '../domain/sides/sides';
import { cricketDart, dartRefusal, endTurn, enterDart, MISS } from '../games/cricket/entry';
import { DEFAULT_LEAGUE_ID } from '../intake/defaults/initial';
import '../games/cricket/family';
import { advanceGolfHole } from '../games/golf/play';
import { isBullHole } from '../games/golf/rules/courses';
import { startGolfStage } from '../games/golf/start';
import { findCheckout } from '../games/x01/checkout';
import { x01Engine } from '../games/x01/engine';
import { enterFinish, enterVisit, enterDart as enterX01Dart } from '../games/x01/entry';
import { awardAtBull } from '../scorers/bull-decider';
import '../games/x01/family';
import { scorerOf, throwerOf } from '../games/x01/turn';
import { openAgain } from '../match-end/again/open-again';
import { startCasual } from '../setup/launch/casual-start';
import { throwDarts as throwAtChallenge } from './games/challenges';
import { aGolfGame, throwDarts as throwAtGolf } from './games/golf';
import { playMatch } from './games/matches';
import { aStage, award, inTeams } from './nights';

export const OTHER_LEAGUE_ID = 'league_other';

/**
 * An entry that is listed twice comes up twice as often; the lists below set their chances this
 * way.
 */
const any = <T>(things: readonly T[]): T => things[randomBelow(things.length)]!;
/**
 * Shuffling before the cut means that nobody is drawn twice.
 */
const somePlayers = (count: number) => shuffled([...'abcdef']).slice(0, count);
const COURSES = ['front9', 'back9', '18'];

function throwAtX01(night: NightRecord, match: MatchRecord): void {
  const remaining = x01Engine(match).remaining[scorerOf(throwerOf(match))]!;
  // The first dart of a way out, or undefined when no checkout is found for this score.
  const [way] = findCheckout(remaining) ?? [];
  if (match.inputMode === 'dart') {
    // Two draws in five follow the checkout. Where there is none, those two are undefined and fall
    // back to `T20`.
    const bed = any([way, way, 'T20', 'S20', 'S5']) ?? 'T20';
    // A bed with a digit is split, `T20` into `T` and `20`. One without a digit is passed whole,
    // with `S` before it.
    enterX01Dart(night, match, ...((/\d/.test(bed) ? [bed[0], bed.slice(1)] : ['S', bed]) as [string, string]));
    return;
  }
  // With a checkout at hand, one visit in three takes exactly what is left. The other totals are
  // drawn without a look at the score, so they may be larger than it.
  const total = way && randomBelow(3) === 0 ? remaining : any([26, 41, 45, 45, 60, 60, 81, 85, 100, 140, 180]);
  // `finish` means that the visit is not entered completely yet: `enterFinish` has to follow with
  // the last bed and the number of darts.
  if (enterVisit(match, total) === 'finish') enterFinish(night, match, 'DOUBLE', 3);
}

function throwAtCricket(night: NightRecord, match: MatchRecord): void {
  const target = any(match.targets!);
  // Asked before each dart: when the match refuses one, the turn is ended instead, so that the
  // next call can go on.
  if (dartRefusal(match)) endTurn(night, match);
  else
    enterDart(night, match, any([MISS, ...[1, 3, 3].map(marks => cricketDart(target, target === 'Bull' ? 2 : marks))]));
}

/**
 * One step of a match, whatever its game. Open decisions come first: while a decider or a bull is
 * pending, that is answered and no ordinary dart is thrown. A pending bull in X01 is not answered
 * here but left to the X01 branch.
 */
export function takeTurn(night: NightRecord, match: MatchRecord): void {
  if (match.engine!.decider) enterDeciderDart(match, any(['SB', 'DB', 'MISS']));
  else if (match.engine!.pendingBull && !isX01(match)) awardAtBull(match, any(match.engine!.pendingBull.playerIds));
  else if (isX01(match)) throwAtX01(night, match);
  else if (isTargetGame(match)) throwAtCricket(night, match);
  else throwAtChallenge(match, `${any(['S20', 'D20', 'T5', 'S7', '-'])} /`);
}

/** Now and then the winning throw is taken back, and the match ends another way. */
export function play(night: NightRecord, match: MatchRecord): void {
  playMatch(night, match, () => takeTurn(night, match));
  // `randomBelow(5)` is 0 once in five, and only then is a win taken back. `takeBackWin` may also
  // decline, and then the first result stands. `openAgain` comes after it and before the second
  // round of play.
  if (randomBelow(5) || !takeBackWin(match)) return;
  openAgain(night, match);
  playMatch(night, match, () => takeTurn(night, match));
}

/** Few different scores, so that some games go to a playoff. */
function playGolf(game: GolfGame): void {
  // A finished hole must be advanced before the next throw, so `roundComplete` is looked at first.
  // Bull holes have their own words for a throw, hence the separate branch.
  while (game.status !== 'complete') {
    if (game.roundComplete) advanceGolfHole(game);
    else if (isBullHole(game.currentHoleKey)) throwAtGolf(game, `${any(['sb', 'wrong'])} stop`);
    else throwAtGolf(game, randomBelow(12) ? 'inner stop' : any(['double:1', 'wall treble stop']));
  }
}

function randomStage(): StagePlan {
  // Three or four players. In teams the first two stand against the rest, so three players make
  // two against one.
  const players = somePlayers(any([3, 4])).join('');
  const sides = () => any([{}, {}, inTeams(players.slice(0, 2), players.slice(2))]);
  const legs = () => ({ matchFormat: hfFormat({ mode: 'legs', legsToWin: any([1, 2]) }) });
  // The entries are functions, so only the stage that is drawn gets built.
  return any([
    () => aStage('501:1', players, { ...legs(), ...sides() }),
    () => aStage('301:1', players, { ...legs(), ...sides(), inputMode: any(['dart', 'round']) }),
    () => aStage('cricket:0', players, { ...legs(), ...sides() }),
    () => aStage('party-half-it', players, { halfItSequence: ['20', 'D'], ...sides() }),
    () => aStage('golf', players, { golfFormat: any(COURSES) }),
  ])();
}

/**
 * The game exists only once the stage has been started, so it is looked up from the plan
 * afterwards.
 */
export function playGolfStage(night: NightRecord, plan: StagePlan): void {
  startGolfStage(night, plan.number);
  playGolf(golfGameOf(plan)!);
}

function playNight(date: string): void {
  // Four nights in seven are plain league nights. The others give the statistics something to
  // leave out.
  const nightType = any(['league', 'league', 'league', 'league', 'standalone', 'practice', 'league-event'] as const);
  const leagueId = any([DEFAULT_LEAGUE_ID, DEFAULT_LEAGUE_ID, OTHER_LEAGUE_ID]);
  const night = ops.startNight(date, [randomStage(), randomStage()], {
    leagueId,
    nightType,
    name: nightType === 'league-event' ? 'Cup Night' : '',
  });
  for (const plan of night.stagePlans!) {
    if (isGolfStage(plan)) playGolfStage(night, plan);
    for (const match of stageMatches(night, plan)) {
      // One match in twelve is awarded without a dart, so there are also results with no visits or
      // events behind them.
      if (randomBelow(12)) play(night, match);
      else award(match, any(match.playerIds));
    }
    settle();
  }
  // Of ten nights, one stays open, one is closed and then cancelled, and eight are just closed.
  // The cancelled status is set after closing, so that closing does not start from it.
  const end = randomBelow(10);
  if (end > 0) closeNight(night);
  if (end === 1) night.status = 'cancelled';
}

function playCasualGame(date: string): void {
  const playerIds = somePlayers(2);
  const choice = any(['golf', 'golf', 'x01-501', 'practice-countup', 'party-gotcha']);
  if (choice === 'golf') {
    // A golf game is made directly for that date and has no match, so it returns before the search
    // for a night below.
    playGolf(aGolfGame(playerIds, any(COURSES), {}, date));
    return;
  }
  const match = startCasual({ date, choice, playerIds, options: { maxRounds: 2 } });
  // `startCasual` hands back only the match. Its night is found by identity, so the match must be
  // the very object in the live document.
  const night = state.nights.find(({ matches }) => matches.includes(match))!;
  play(night, match);
  if (randomBelow(5)) night.status = 'complete';
}

/** Adds to the document of `useLeague` a night and a casual game on each of these days. */
export function playSeasons(dates: readonly string[]): void {
  // The second league is added before any night is played, because nights draw its id at random.
  state.leagues.push({ id: OTHER_LEAGUE_ID, name: 'History', active: true, createdAt: '2025-01-01T12:00:00.000Z' });
  holdSaving(() => {
    for (const date of dates) {
      playNight(date);
      playCasualGame(date);
    }
  });
}

/** So many days, a week apart, up to the end of 2026. */
export const weeks = (count: number): string[] =>
  Array.from({ length: count }, (_, week) =>
    new Date(Date.UTC(2026, 11, 22 - 7 * (count - 1 - week))).toISOString().slice(0, 10),
  );
