/*
 * Plays games of many kinds up to a chosen point and checks that a backup brings the document back
 * as it was. The tables pair a description with a function that plays; it.each turns their entries
 * into tests that play first and then call expectBackupKeeps. The X01 matches are placed into
 * documents built for the purpose, while the Golf, Cricket and challenge helpers leave their games
 * in the shared state. The last test does the same for two devices that share a night.
 */
import { beforeEach, it, vi } from 'vitest';
import { replaceState, state } from '../data/document';
import type { MatchRecord } from '../data/records';
import { reopenLastHole, reopenRecord } from '../domain/match/taking-back/reopen';
import { enterDeciderDart } from '../domain/match/throwing/bull-decider';
import { ui653ApplyIndividualOrder, ui653ApplyTeamConfig } from '../domain/sides/pending-order';
import { setupTotalDartsPhase, totalEngine } from '../games/challenge/total-darts/engine';
import { startGolfStage } from '../games/golf/start';
import { newX01Engine } from '../games/x01/engine';
import { enterDart, enterFinish, enterVisit } from '../games/x01/entry';
import '../games/x01/family';
import { awardAtBull } from '../scorers/bull-decider';
import { expectBackupKeeps } from '../testing/backup';
import { aDocument, aMatch, aNight, aTeamMatch, aTournament } from '../testing/documents';
import { aGame, throwDarts as enter } from '../testing/games/challenges';
import { CLOSE_ALL, startTarget, throwDarts as throwAtTargets } from '../testing/games/cricket';
import { aGolfGame, aGolfNight, emptyClubhouse, playCourse, throwDarts } from '../testing/games/golf';
import { aLeagueNight, aStage } from '../testing/nights';
import { aVenueDevice, hear, offered, official, type Role, take } from '../testing/venue';
import { m22ApplyRemoteResults } from '../venue/results/official';

// Vitest lifts this call above the imports, so the game modules already receive the silent toast
// when they load.
vi.mock('../page/toast', () => ({ toast: () => {} }));

/**
 * Puts an engine on the match and marks it as running, the pair that an in-progress match needs.
 * The same object is changed and returned, so calls can be nested.
 */
const started = (match: MatchRecord, engine: (match: MatchRecord) => MatchRecord['engine']) => {
  match.engine = engine(match);
  match.status = 'in-progress';
  return match;
};

/**
 * Enters the totals as visits in turn. In a 101 with 61, 45, 40 the first player goes to 40, the
 * second scores 45, and the last 40 reaches zero; enterVisit then answers 'finish', and the leg is
 * closed by enterFinish.
 */
const x01 = (match: MatchRecord, ...totals: number[]) => {
  started(match, newX01Engine);
  for (const total of totals) {
    if (enterVisit(match, total) === 'finish') enterFinish(null, match, 'DOUBLE', 2);
  }
  return match;
};

/** Matches as play can leave them, one of every kind of engine at least. Each game adds its own. */
const PLAYED: Record<string, () => MatchRecord> = {
  'X01 by visits': () => x01(aMatch('m'), 60, 100, 180),
  'X01 by darts': () => {
    // Four trebles are thrown, one more than a visit holds: T20, T5 and T1 make 78, and T19 leaves
    // the next visit begun but not full.
    const match = x01(aMatch('m', { inputMode: 'dart' }));
    for (const number of [20, 5, 1, 19]) enterDart(null, match, 'T', number);
    return match;
  },
  'a won leg of X01': () => x01(aMatch('m', { type: '101', bestOf: 3 }), 61, 45, 40),
  'a won match of X01': () => x01(aMatch('m', { type: '101' }), 61, 45, 40),
  'X01 sent to the Bull': () => x01(aMatch('m', { roundLimit: 1 }), 60, 45),
  'X01 between sides': () => x01(aTeamMatch('m'), 60, 100, 45),
  'X01 between sides sent to the Bull': () => x01({ ...aTeamMatch('m'), roundLimit: 1 }, 60, 100),
};

// The PLAYED cases need no clearing of their own, since a fresh document is put in place before
// each test.
beforeEach(() => replaceState(aDocument()));

// play() is called again for every place, so the casual night, the league night and the tournament
// hold separate matches, and none is changed through another. A match between sides is left out of
// the tournament.
it.each(Object.entries(PLAYED))('%s comes back from a backup, wherever it was played', (_name, play) => {
  const nights = [aNight('casual', [play()]), aNight('league', [play()], { mode: 'league' })];
  const tournaments = play().sides ? [] : [aTournament('cup', [play()])];
  expectBackupKeeps(aDocument({ nights, tournaments }));
});

it('a game that was reopened comes back from a backup', () => {
  // The non-null mark is needed because a Record lookup may be typed as possibly undefined. The
  // night is given as complete so that there is something to reopen.
  const night = aNight('casual', [PLAYED['a won match of X01']!()], { status: 'complete' });
  replaceState(aDocument({ nights: [night] }));
  reopenRecord(night);
  expectBackupKeeps(state);
});

/** Golf games are records of their own. */
const GOLF: Record<string, () => void> = {
  'in the middle of a hole': () => throwDarts(aGolfGame(['a', 'b']), 'double:2 wall'),
  'in a playoff': () => playCourse(aGolfGame(['a', 'b'])),
  'between two legs': () => playCourse(aGolfGame(['a', 'b'], 'back9', { mode: 'legs', legsToWin: 2 }), { a: 'inner' }),
  'that is complete': () => playCourse(aGolfGame(['a', 'b']), { a: 'inner' }),
  'that was reopened': () => {
    const game = aGolfGame(['a', 'b']);
    playCourse(game, { a: 'inner' });
    reopenLastHole(game);
  },
  'with a waiting order': () => void ui653ApplyIndividualOrder(aGolfGame(['a', 'b']), ['b', 'a'], false),
  'of a league stage': () => playCourse(startGolfStage(aGolfNight().night, 2)!, { a: 'inner' }),
};

// The result of play is ignored: the game is found in state, which is why emptyClubhouse has to
// run first and clear what an earlier case left.
it.each(Object.entries(GOLF))('a Golf game %s comes back from a backup', (_name, play) => {
  emptyClubhouse();
  play();
  expectBackupKeeps(state);
});

/**
 * One turn is thrown before the new order is given, so the order meets a round already begun. With
 * 'S19' it is still waiting when the backup is made; three times 'next' first carries play past
 * the end of the round, and the new order has taken over.
 */
function reordered(who: string, darts: string): void {
  const match = throwAtTargets(startTarget('mickey', who), 'T20 next');
  // Sides need two orders, that of the sides and that of the members within each; single players
  // need one flat list.
  if (match.sides) ui653ApplyTeamConfig(match, { sideIds: ['two', 'one'], members: { one: ['b', 'a'], two: ['c'] } });
  else ui653ApplyIndividualOrder(match, ['c', 'b', 'a']);
  throwAtTargets(match, darts);
}
/**
 * 'a b / c' is two sides, whatever the number of members; 'a b c' is three players.
 */
const competitors = (who: string) => (who.includes('/') ? 2 : 3);
/**
 * Uses one 'next' per competitor, so that the turn comes back to the same thrower: two for two
 * sides, three for three players.
 */
const closeAll = (who: string) => CLOSE_ALL.replaceAll('next next', 'next '.repeat(competitors(who)));
/**
 * Plays empty turns up to the limit of 20 rounds, 60 for three players and 40 for two sides, so
 * nobody is ahead when it is reached. The mode is set before the throws, as a league is handled
 * differently at the limit.
 */
function atBull(who: string, mode = 'casual'): MatchRecord {
  const match = startTarget('tactics', who, { tacticsRange: 15, maxRounds: 20 });
  state.nights[0]!.mode = mode;
  return throwAtTargets(match, 'next '.repeat(20 * competitors(who)));
}

/** Each is played in a document of its own, by players and by two sides. */
const TARGET_GAMES: Record<string, (who: string) => unknown> = {
  'with a full turn': who => throwAtTargets(startTarget('cutthroat', who), 'T20 next T19 T19 miss'),
  'with an open allocation': who => {
    // The open choice is written straight into the engine instead of being thrown: a double 17
    // that may count for the number or for the doubles.
    startTarget('tactics', who, { tacticsRange: 15 }).engine!.pendingAllocation = {
      ring: 'D',
      number: '17',
      choices: ['17', 'D'],
    };
  },
  'between two legs': who => throwAtTargets(startTarget('standard', who, { bestOf: 3 }), closeAll(who)),
  'that is won': who => throwAtTargets(startTarget('standard', who), closeAll(who)),
  'at its round limit': who => enterDeciderDart(atBull(who), 'SB'),
  'of a league at its round limit': who => atBull(who, 'league'),
  'that a league has decided at the Bull': who => awardAtBull(atBull(who, 'league'), 'b'),
  'with a waiting order': who => reordered(who, 'S19'),
  'with a replaced order': who => reordered(who, 'next next next S19'),
};

// Both line-ups run inside one test, and the state is checked after each, before the next game is
// started.
it.each(Object.entries(TARGET_GAMES))('a game of the Cricket family %s comes back from a backup', (_name, play) => {
  for (const who of ['a b c', 'a b / c']) {
    play(who);
    expectBackupKeeps(state);
  }
});

/**
 * Two legs are needed to win, so a match with this format is still open when its first leg ends.
 */
const TWO_LEGS = { mode: 'legs', legsToWin: 2, setsToWin: 1, legsPerSetToWin: 1 } as const;

/**
 * As with the Cricket games, a turn comes before the new order. 'S1' keeps the order waiting,
 * while '/ S13' ends the round first and throws under the new one.
 */
function playReordered(game: string, darts: string): void {
  const match = enter(aGame(game), 'S12 /');
  ui653ApplyIndividualOrder(match, ['b', 'a']);
  enter(match, darts);
}

/**
 * In these strings '/' ends a turn and '|' divides the sides, unlike the Cricket strings above,
 * where 'next' ends a turn and '/' divides the sides.
 */
const CHALLENGES: Record<string, () => unknown> = {
  'a running drill': () => enter(aGame('practice-catch-40'), 'T15 D8 T20 / S1'),
  'a running relay': () => enter(aGame('party-killer', 'a b | c'), 'D1 / D2'),
  'Killer before its numbers are confirmed': () => aGame('party-killer', 'a b c'),
  'Half It between two legs': () =>
    enter(
      aGame('party-half-it', 'a b', { halfItMode: 'custom', halfItCustom: 'Wedge:20', matchFormat: TWO_LEGS }),
      '/ /',
    ),
  'a won party game': () => enter(aGame('party-shanghai'), 'S1 D1 T1 /'),
  'a won relay': () => enter(aGame('practice-bulls', 'a | b', { bullGoal: 2 }), 'DB'),
  'a relay at the Bull': () => enter(aGame('practice-countup', 'a b | c', { challengeRounds: 1 }), '/ /'),
  'level players of a league at the Bull': () => {
    // One round of three empty turns leaves all three level at the limit. The night becomes a
    // league night before they are thrown, so the tie is met under league rules.
    const match = aGame('practice-countup', 'a b c', { challengeRounds: 1 });
    state.nights[0]!.mode = 'league';
    return enter(match, '/ / /');
  },
  'a party game with a waiting order': () => playReordered('party-bermuda', 'S1'),
  'a party game with a replaced order': () => playReordered('party-bermuda', '/ S13'),
  'Total Darts with a replaced order': () => playReordered('party-total-darts', '/ S13'),
  'Total Darts at a tie-break': () => {
    // The phase is set directly to avoid playing up to it. Ten empty turns then score nothing, so
    // no one pulls ahead.
    const match = aGame('party-total-darts');
    setupTotalDartsPhase(match, totalEngine(match), 2);
    enter(match, '/ '.repeat(10));
  },
};

it.each(Object.entries(CHALLENGES))('%s comes back from a backup', (_name, play) => {
  play();
  expectBackupKeeps(state);
});

// Three matches are shared: the host wins the first, the board wins the second, and the third
// stays in progress on the board with 45 scored.
it('the backups of a host and of a board bring back a shared night', () => {
  const host = aVenueDevice('host');
  aLeagueNight([aStage('301:1', 'abc', { type: '101' })]);
  const matches = offered();
  const won = (role: Role, place: number) => {
    // The stage is a 101, so a visit of 101 brings the score to zero at once and enterFinish can
    // close the match. What is kept is the official result, not the match itself.
    const { night, match } = take(role, matches[place]!);
    enterVisit(match, 101);
    enterFinish(night, match, 'DOUBLE', 3);
    return official(match);
  };
  const results = [won('host', 0)];
  const board = aVenueDevice('board');
  results.push(won('board', 1));
  enterVisit(take('board', matches[2]!).match, 45);
  for (const [role, document] of [['board', board] as const, ['host', host] as const]) {
    // The device's own document must be in place before it hears the matches and results, as they
    // are applied to the current state. Both results go to both devices, so each also takes in the
    // win scored on the other.
    replaceState(document);
    hear(role, matches, results);
    m22ApplyRemoteResults(results);
    expectBackupKeeps(document);
  }
});
