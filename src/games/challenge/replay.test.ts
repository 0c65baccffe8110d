/** Random games of every kind. After every entry, the engine rebuilt from the log must be the one that play gave. */
import { expect, it, vi } from 'vitest';
import { randomBelow, shuffled } from '../../core/clock';
import { clone } from '../../core/json';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { MatchRecord } from '../../data/records';
import { holdSaving } from '../../data/save';
import { T65_TEAM_CHALLENGES } from '../../domain/games/challenge-games';
import { isPaused } from '../../domain/match/lifecycle';
import { takeBackWin } from '../../domain/match/taking-back/reopen';
import { refill } from '../../domain/match/taking-back/undo';
import { enterDeciderDart } from '../../domain/match/throwing/bull-decider';
import { ui653CorrectCurrentThrower } from '../../domain/match/throwing/current-thrower';
import { ui653ApplyIndividualOrder, ui653ApplyTeamConfig, ui653TeamConfig } from '../../domain/sides/pending-order';
import { isTeamPlay } from '../../domain/sides/sides';
import { aGame, throwDarts } from '../../testing/games/challenges';
import { useSeed } from '../../testing/games/matches';
import { challengeEngine, isDart, standingOf } from './engine';
import { finishByScores, m22ClearCurrentHalfItVisit, offersFinish } from './play';
import { challengeTarget } from './rules';
import { survivors } from './rules/killer';
import { rebuildChallengeFromEvents, rewindToDart, undoChallenge } from './undo';

vi.mock('../../page/toast');
// The unlimited finish asks for confirmation, which has to be granted for a game to end that way.
vi.mock('../../page/ask', () => ({ askToConfirm: () => true }));

const pick = <T>(things: readonly T[]): T => things[randomBelow(things.length)]!;

const isWon = (match: MatchRecord) => match.status === 'completed';

function randomOptions(game: string) {
  const continueAllPlacements = pick([true, false]);
  // Gotcha under Finish All is always played without a limit of rounds.
  const rounds = continueAllPlacements && game === 'party-gotcha' ? 0 : pick([0, 2, 5]);
  return {
    continueAllPlacements,
    challengeRounds: rounds,
    partyRounds: rounds,
    atcOrder: pick(['up', 'random']),
    practiceStart: 81,
    practiceOutMode: pick(['straight', 'double', 'master']),
    bullGoal: 4,
    accuracyGoal: 3,
    shanghaiMode: 'seven',
    killerSegment: 'entire',
    killerSelfRule: pick(['lose-life', 'lose-status']),
    halfItMode: 'custom',
    halfItCustom: shuffled(['20', 'D', 'ODD', '3C', 'BOW', 'Score:60']).slice(0, 2).join(),
    ...(game === 'party-half-it' && {
      matchFormat: { mode: pick(['legs', 'sets'] as const), legsToWin: 2, setsToWin: 2, legsPerSetToWin: 1 },
    }),
  };
}

/** Mostly a dart at what the game asks for. */
function aDart(match: MatchRecord): string {
  const { remaining, score, turnTotal } = standingOf(match);
  // Gotcha counts up to 301, so what is left comes from the score and the running turn: 240 and 20
  // leave 41.
  const left = match.challengeGame === 'party-gotcha' ? 301 - score - turnTotal : remaining;
  // One dart in five ignores the target, so misses and stray hits occur too.
  if (!randomBelow(5)) return pick(['-', 'SB', 'DB', `${pick([...'SDT'])}${1 + randomBelow(20)}`]);
  // Aims at a finish: 100 left gives T20, 32 gives D16, and 57 gives S20. With nothing left to
  // count down the game's target is used.
  if (left) return left > 60 ? 'T20' : left <= 40 && left % 2 === 0 ? `D${left / 2}` : `S${Math.min(20, left)}`;
  const killer = match.challengeGame === 'party-killer';
  // Any survivor may be picked, the thrower himself included, so lives lost by one's own dart are
  // covered as well.
  const target = killer ? standingOf(match, pick(survivors(match))).assignedNumber! : challengeTarget(match);
  const number = /\d+/.exec(target)?.[0];
  // A target without a number, or one above 20 such as Score:60, is answered with a Bull.
  return number && Number(number) <= 20 ? `${pick([...'SDT'])}${number}` : pick(['SB', 'DB']);
}

function changeOrder(match: MatchRecord): void {
  if (!isTeamPlay(match)) return void ui653ApplyIndividualOrder(match, shuffled(match.playerIds));
  const { sideIds, members } = ui653TeamConfig(match);
  // Members are shuffled within their own side; nobody changes sides.
  const reordered = Object.fromEntries(sideIds.map(id => [id, shuffled(members[id]!)]));
  ui653ApplyTeamConfig(match, { sideIds: shuffled(sideIds), members: reordered });
}

function correctADart(match: MatchRecord): void {
  // Stays within the last eight darts, so a correction does not throw the game far back. An empty
  // log yields undefined, which the next line catches.
  const dart = pick(challengeEngine(match).events.filter(isDart).slice(-8));
  if (dart) rewindToDart(match, dart);
}

/**
 * Refills the match from its own copy, so play has to go on without relying on objects shared with
 * the old contents.
 */
const reload = (match: MatchRecord) => refill(match, clone(match));
/**
 * Undo is listed twice to be drawn twice as often.
 */
const DETOURS = [undoChallenge, undoChallenge, m22ClearCurrentHalfItVisit, correctADart, changeOrder, reload];

function standing(match: MatchRecord) {
  // These parts of the engine are left out of the direct comparison. The decider is compared only
  // by whether there is one, and a pause through isPaused.
  const { undoStack, ring, phase, decider, ...engine } = challengeEngine(match);
  const { status, winnerId, winnerSideId, playerIds, legWins, setWins, challengeTies } = match;
  const ends = [status, isPaused(match), Boolean(decider), winnerId, winnerSideId ?? null, challengeTies ?? null];
  return JSON.stringify([engine, ends, playerIds, legWins, setWins, match.legs.length]);
}

function expectReplayAgrees(match: MatchRecord): void {
  const [night] = state.nights;
  // The replay works on a copy without undo snapshots, so the match being played is untouched.
  const copy = clone({ ...match, engine: { ...match.engine!, undoStack: [] } });
  night!.matches = [copy];
  rebuildChallengeFromEvents(copy, challengeEngine(match).events);
  // The played match must be back in the night before its standing is read and play goes on.
  night!.matches = [match];
  const [replayed, played] = [standing(copy), standing(match)];
  // The strings are a quick test. Only when they differ are they parsed, which gives a readable
  // difference and forgives a mere change in the order of keys.
  if (replayed !== played) expect(JSON.parse(replayed)).toEqual(JSON.parse(played));
}

/** Enters a dart or ends the turn, which must always move play on. */
function enterSomething(match: MatchRecord, hurry: boolean): void {
  const { dartsInTurn, events } = challengeEngine(match);
  const before = events.length;
  if (!dartsInTurn && !randomBelow(15)) ui653CorrectCurrentThrower(match, pick(match.playerIds));
  // A full turn, a finished thrower or hurry forces the end; otherwise one entry in six closes the
  // turn early.
  const ends = dartsInTurn === 3 || standingOf(match).finished || hurry || !randomBelow(6);
  throwDarts(match, ends ? '/' : aDart(match));
  // A silently refused entry would let the game run on without progress, so the log has to grow
  // each time.
  expect(challengeEngine(match).events.length).toBeGreaterThan(before);
  // Hurried steps, and a third dart that does not win, go without the comparison.
  if (!hurry && (ends || dartsInTurn < 2 || isWon(match))) expectReplayAgrees(match);
}

const JUDGED_STEPS = 110;

/**
 * Early steps mix play with detours. Past the judged steps the detours stop and turns are often
 * ended straight away, so that the game can reach its end. A pause and a decider are dealt with
 * before ordinary entries, which are not accepted then.
 */
function playToTheEnd(match: MatchRecord): void {
  for (let step = 0; !isWon(match); step += 1) {
    // Turns a game that never ends into a failure.
    expect(step).toBeLessThan(3000);
    const late = step > JUDGED_STEPS;
    // Between legs a correction is the one detour tried; the alternative is to start the next leg.
    if (!late && !randomBelow(9)) pick(isPaused(match) ? [correctADart] : DETOURS)(match);
    else if (isPaused(match)) ops.hfAdvanceLeg(match);
    else if (match.engine!.decider) enterDeciderDart(match, pick(['SB', 'DB', 'MISS']));
    else if (late && offersFinish(match) && !challengeEngine(match).dartsInTurn) finishByScores(match);
    else enterSomething(match, late && randomBelow(2) > 0);
    // Half the wins in the early part are taken back, and the loop then carries on with the
    // reopened match.
    if (!late && isWon(match) && randomBelow(2)) pick([takeBackWin, correctADart])(match);
  }
}

const FIELDS = ['a b', 'a b c', 'a b c d', 'a | b', 'a b | c d e'];
/**
 * A factor on the number of games: 1 plays each field once, 10 plays each ten times with new
 * seeds.
 */
const ROUNDS = Number(process.env.RANDOM_GAMES ?? 1);

it.each(T65_TEAM_CHALLENGES)('%s is replayed as it was played, and comes to an end', game => {
  for (let round = 0; round < ROUNDS * FIELDS.length; round += 1) {
    // The seed depends only on game and round, so a failure comes back on the next run.
    useSeed(T65_TEAM_CHALLENGES.indexOf(game) * 1000 + round);
    const match = aGame(game, FIELDS[round % FIELDS.length], randomOptions(game));
    holdSaving(() => playToTheEnd(match));
    // A match between sides names its winner by side, the others by player.
    expect(match.winnerId ?? match.winnerSideId).toBeTruthy();
  }
});
