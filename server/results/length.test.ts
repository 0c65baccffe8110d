/** What a score may weigh follows from what honest ones do: every game is played to its longest, as a board plays it. */
import { deflateRawSync } from 'node:zlib';
import { expect, it, vi } from 'vitest';
import { clock } from '../../src/core/clock';
import { state } from '../../src/data/document';
import type { GolfGame, MatchRecord, StagePlan } from '../../src/data/records';
import { holdSaving } from '../../src/data/save';
import { PARTY_GAMES, PRACTICE_GAMES } from '../../src/domain/games/challenge-games';
import { MICKEY_TARGETS } from '../../src/domain/games/tables';
import { isPaused } from '../../src/domain/match/lifecycle';
import { isOver, type Played, sharedPlay } from '../../src/domain/match/result/shared';
import { activeNight, golfById, openMatch } from '../../src/domain/open-play';
import { isTargetGame, isX01 } from '../../src/domain/sides/sides';
import { challengeEngine } from '../../src/games/challenge/engine';
import { completeChallenge } from '../../src/games/challenge/turn';
import { variantOf } from '../../src/games/cricket/engine';
import {
  creditedDart,
  cricketDart,
  dartRefusal,
  endTurn,
  enterDart as enterTarget,
  MISS,
} from '../../src/games/cricket/entry';
import { applyGolfDartEdit } from '../../src/games/golf/corrections';
import { advanceGolfHole, enterGolfDart } from '../../src/games/golf/play';
import { isBullHole } from '../../src/games/golf/rules/courses';
import { golfDartTypes, isDouble } from '../../src/games/golf/rules/scoring';
import { enterBullDart } from '../../src/games/x01/decider';
import { x01Engine } from '../../src/games/x01/engine';
import { enterDart, enterVisit } from '../../src/games/x01/entry';
import { awardX01BullDecider } from '../../src/games/x01/play';
import { scorerOf, throwerOf } from '../../src/games/x01/turn';
import { client, freshMemory } from '../../src/sync/memory';
import { safeGolfPayload, safeResultPayload } from '../../src/sync/results/payloads';
import { any, takeTurn } from '../../src/testing/games/any-game';
import { throwDarts } from '../../src/testing/games/challenges';
import { seeded, useSeed } from '../../src/testing/games/matches';
import { aLeagueNight, aStage, inTeams } from '../../src/testing/nights';
import { aVenueDevice, claimedBy, hear, offered } from '../../src/testing/venue';
import { beginGolfCopy, localPlayersOf } from '../../src/venue/play/copies';
import { m22OpenRemoteMatch } from '../../src/venue/play/opening';
import '../../src/venue';
import type { Match } from '../store/records';
import { isOfUsualLength, longestScore } from './score';

vi.mock('../../src/page/toast');
vi.mock('../../src/page/dialog');

/** Three darts for each golfer, none of them a double, and each corrected. */
function throwAtHole(game: GolfGame): void {
  // One call either moves on from a finished hole or throws one dart, so playToTheEnd counts both
  // as entries.
  if (game.roundComplete) advanceGolfHole(game);
  else {
    const type = any(Object.keys(golfDartTypes(isBullHole(game.currentHoleKey))).filter(one => !isDouble(one)));
    enterGolfDart(game, type);
    // Corrected to the type it already had: the score stays as it was, but an edit is made all the
    // same.
    applyGolfDartEdit(game, game.darts.at(-1)!.id, type);
  }
}

function throwAtX01(match: MatchRecord): void {
  const { remaining, pendingBull, decider } = x01Engine(match);
  const left = remaining[scorerOf(throwerOf(match))]!;
  // An even rest of 40 or less can be finished by one double: 32 by double 16.
  const atDouble = left <= 40 && left % 2 === 0;
  if (decider) enterBullDart(activeNight()!, match, clock.random() < 0.1 ? 'SB' : 'MISS');
  else if (pendingBull) awardX01BullDecider(activeNight()!, match, any(pendingBull.playerIds));
  else if (match.inputMode !== 'dart') enterVisit(match, any([3, 7, 11, 26]));
  else if (atDouble && clock.random() < 0.07) enterDart(activeNight()!, match, 'D', left / 2);
  else enterDart(activeNight()!, match, 'S', atDouble ? 'MISS' : left < 60 ? 1 : any([20, 20, 5, 1, 12, 7]));
}

function throwAtTargets(match: MatchRecord): void {
  const night = activeNight()!;
  const target = any(match.targets ?? MICKEY_TARGETS);
  if (dartRefusal(match)) endTurn(night, match);
  else if (clock.random() > 0.25) enterTarget(night, match, MISS);
  else if (!['mickey', 'tactics'].includes(variantOf(match))) enterTarget(night, match, cricketDart(target, 1));
  else if (target === 'D' || target === 'T') enterTarget(night, match, creditedDart(match, target, 3, target));
  else enterTarget(night, match, creditedDart(match, 'S', target === 'Bull' ? 'SB' : target, target));
}

const LONG_ENOUGH = 60;

function throwAtChallenge(match: MatchRecord): void {
  // The limit grows with the players: two may go on through turn 120, eight through turn 480.
  // After that the game is completed instead of played further.
  if (challengeEngine(match).turnNumber > LONG_ENOUGH * match.playerIds.length) completeChallenge(match);
  else throwDarts(match, `${any(['S20', 'D7', 'T5', '-'])} ${any(['S1', 'S19', '-'])} ${any(['S3', 'SB', '-'])} /`);
}

/** As players who hit little. */
function throwAtMatch(match: MatchRecord): void {
  const { kind, decider, pendingBull } = match.engine!;
  // This comes first, or ordinary throws would be tried on a match that waits for something else.
  // The bull questions of x01 are left out, because throwAtX01 answers them itself.
  if (isPaused(match) || ((decider || pendingBull) && !isX01(match))) takeTurn(activeNight()!, match);
  else if (isX01(match)) throwAtX01(match);
  else if (isTargetGame(match)) throwAtTargets(match);
  else if (kind === 'challenge') throwAtChallenge(match);
}

/**
 * Guards against a match that stands still, as when no branch of throwAtMatch fits its kind: the
 * case then fails with a message instead of running on.
 */
const MOST_ENTRIES = 20_000;

/**
 * Goes the way of real devices: a night offers a match, the board claims and opens it, and throws
 * follow until it is over. What comes back is the match and the JSON text of its score, the two
 * things that the length check needs.
 */
function playToTheEnd(plan: StagePlan): { match: Match; text: string } {
  aLeagueNight([plan], { scoringLocation: 'boards' });
  const shared = claimedBy('board', offered()[0]!);
  hear('board', [shared]);
  if (plan.type === 'golf') beginGolfCopy(shared, localPlayersOf(shared)!);
  else m22OpenRemoteMatch(shared, { newClaim: true });
  // Looked up only now, after the golf copy has been begun or the match opened. Without a golf
  // game the open match is taken.
  const golf = golfById(state.currentGolfId);
  const record: Played = golf ?? openMatch()!;
  holdSaving(() => {
    for (let entries = 0; !isOver(record); entries += 1) {
      if (entries > MOST_ENTRIES) throw new Error('The match does not come to an end.');
      if (golf) throwAtHole(golf);
      else throwAtMatch(record as MatchRecord);
    }
  });
  sharedPlay.vq27Confirm(record, Boolean(golf));
  const payload = golf ? safeGolfPayload(golf) : safeResultPayload(activeNight()!, record as MatchRecord);
  return { match: shared as unknown as Match, text: JSON.stringify(payload) };
}

const legs = (legsToWin: number): Partial<StagePlan> => ({
  matchFormat: { mode: 'legs', legsToWin, setsToWin: 1, legsPerSetToWin: 1 },
});
const byDarts = (legsToWin: number, roundLimit: number): Partial<StagePlan> => ({
  ...legs(legsToWin),
  roundLimit,
  inputMode: 'dart',
});
const SIDES = inTeams('ab', 'cd');

type Case = [choice: string, players: string, change: Partial<StagePlan>];
/**
 * Crosses every choice with every way: the four x01 choices and their six ways make 24 cases.
 */
const each = (choices: string[], ...ways: [players: string, change: Partial<StagePlan>][]): Case[] =>
  choices.flatMap(choice => ways.map(([players, change]): Case => [choice, players, change]));

/**
 * Practice and party games come from the application's own lists, so a game added there is tried
 * here without a change.
 */
const GAMES: Case[] = [
  ...each(
    ['301:1', '501:1', '701:1', '1001:1'],
    ['ab', byDarts(1, 15)],
    ['ab', byDarts(5, 15)],
    ['ab', byDarts(3, 0)],
    ['abcd', { ...byDarts(1, 15), ...SIDES }],
    ['abcd', { ...byDarts(3, 15), ...SIDES }],
    ['ab', legs(5)],
  ),
  ...each(
    ['cricket:1', 'cricket:random', 'cricket:tactics', 'cricket:cutthroat', 'mickey:1'],
    ['ab', legs(3)],
    ['abcd', SIDES],
  ),
  ...each(['golf'], ['ab', {}], ['abcdefgh', {}], ['abcdefgh', { golfFormat: 'front9' }]),
  ...each(
    [...PRACTICE_GAMES.map(({ key }) => `practice-${key}`), ...PARTY_GAMES.map(({ key }) => `party-${key}`)],
    ['ab', {}],
    ['abcdefgh', {}],
  ),
  ['party-half-it', 'abcd', SIDES],
];

it.each(GAMES)('%s between %s, set up with %j, is no longer than its allowance expects', (choice, players, change) => {
  // A fixed seed, so that a failing case can be played again with the same throws.
  useSeed(7);
  let now = Date.parse('2026-03-05T19:00:00Z');
  // Of its own: the clock is asked a different number of times whenever the application changes.
  const pause = seeded(11);
  // Every look at the clock moves it on by 3 to just under 12 seconds: a pause() of 0.5 adds 7500
  // ms. Uneven times compress less well than regular ones, as in a real match.
  clock.now = () => (now += 3000 + Math.floor(pause() * 9000));
  aVenueDevice('host', players);
  client.side = { ...freshMemory().side, entities: { nights: {} } } as never;
  const { match, text } = playToTheEnd(aStage(choice, players, change));
  // Level 1 is the quickest and weakest compression, so the measured length lies on the long side.
  const length = deflateRawSync(text, { level: 1 }).length;
  expect(length).toBeLessThan(longestScore(match));
  // The service asks the same: were this false, countsAtOnce would leave even a confirmed score to
  // the host's approval.
  expect(isOfUsualLength(match, text)).toBe(true);
});
