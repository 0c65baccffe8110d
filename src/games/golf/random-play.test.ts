/** Games of chance, with every correction at any point: the darts must stay the judge, and play must go on. */
import { expect, it, vi } from 'vitest';
import { shuffled } from '../../core/clock';
import { clone } from '../../core/json';
import { ops } from '../../core/operations';
import { replaceState, state } from '../../data/document';
import type { GolfGame, MatchFormat } from '../../data/records';
import { holdSaving } from '../../data/save';
import { isPaused } from '../../domain/match/lifecycle';
import { ui653CorrectCurrentThrower } from '../../domain/match/throwing/current-thrower';
import { ui653ApplyIndividualOrder } from '../../domain/sides/pending-order';
import { reopenGolf } from '../../match-end/again/reopen';
import { ui653RestartCurrent } from '../../match-end/again/restart';
import { expectBackupKeeps } from '../../testing/backup';
import { aGolfGame, emptyClubhouse, throwDarts } from '../../testing/games/golf';
import { useSeed } from '../../testing/games/matches';
import { applyGolfDartEdit, resetGolfGame, selectGolfPlayer, undoGolfDart } from './corrections';
import { advanceGolfHole, golfAvailableCompletionDarts } from './play';
import { currentGolfPlayer, golfPlayerDarts } from './record';

vi.mock('../../page/toast', () => ({ toast: () => {} }));
// Each question is answered with yes, so that corrections are carried out and do not stop at the
// dialog.
vi.mock('../../page/ask', () => ({ askToConfirm: () => true }));

/**
 * A table of its own, apart from the scoring rules, so that a mistake there shows up as a
 * difference. Wall and fallout are left out because they have no worth.
 */
const WORTH: Record<string, number> = { double: 1, db: 1, treble: 2, sb: 2, inner: 3, outer: 4, wrong: 5 };

/**
 * The best scoring dart counts, plus one for each wall: wall and wrong give 5 + 1 = 6. When
 * nothing scores, the base is 4 plus the number of darts, so wall, wall and fallout give 7 + 2 =
 * 9.
 */
function recount(types: string[]): number {
  const scoring = types.flatMap(type => WORTH[type] ?? []);
  return (scoring.length ? Math.min(...scoring) : 4 + types.length) + types.filter(type => type === 'wall').length;
}

/**
 * Compares who is in a list, whatever the order.
 */
const sorted = (ids: readonly string[]) => ids.toSorted().join('');

/** What is wrong with the game. */
function faultsOf(game: GolfGame, golfers: string[]): string[] {
  const thrown = new Map<string, string[]>();
  for (const { playerId, holeKey, resultType } of game.darts) {
    const hole = `${playerId} ${holeKey}`;
    // Darts are gathered by golfer and hole, so that each saved result can be counted again from
    // its own darts.
    thrown.set(hole, [...(thrown.get(hole) ?? []), resultType]);
  }
  // Kept in step with `holeResults`: the same index gives the key of the same result. A repeated
  // key would mean two results for one golfer on one hole.
  const saved = game.holeResults.map(result => `${result.playerId} ${result.holeKey}`);
  const open = game.currentTurnOrder.filter(id => !saved.includes(`${id} ${game.currentHoleKey}`));
  // Counted from the recorded legs, to be held against the running tally in `legWins`.
  const wins = (id: string) => game.legs!.filter(leg => leg.winnerId === id).length;
  const holds = {
    'a hole is what its darts score': game.holeResults.every(
      (result, index) => result.finalHoleScore === recount(thrown.get(saved[index]!)!),
    ),
    'one result a hole': new Set(saved).size === saved.length,
    'every golfer stays': [game.participantIds, game.throwOrder!].every(ids => sorted(ids) === sorted(golfers)),
    'the hole has its golfers':
      sorted(game.currentTurnOrder) === sorted(game.phase === 'playoff' ? game.activePlayoffIds : golfers),
    'an open golfer throws': game.roundComplete ? !open.length : open.includes(currentGolfPlayer(game)!),
    'wins are legs': golfers.every(id => game.legWins![id] === wins(id)),
    'the winner leads': game.status !== 'complete' || game.finalResults?.[0]?.playerId === game.winnerId,
  };
  // Gives the names of the rules that are broken; an empty list means that the game holds
  // together.
  return Object.entries(holds).flatMap(([rule, kept]) => (kept ? [] : rule));
}

const FORMATS: Partial<MatchFormat>[] = [
  {},
  { mode: 'legs', legsToWin: 2 },
  { mode: 'sets', setsToWin: 2, legsPerSetToWin: 1 },
];

// Eighteen seeds meet every pairing of the three formats with the two ways of throwing, as one
// depends on `seed % 3` and the other on `seed % 2`.
it.each(Array.from({ length: 18 }, (_, seed) => seed))('game %i keeps the rules and comes to an end', seed => {
  const random = useSeed(seed);
  // An empty list gives undefined, which the dart correction below relies on.
  const oneOf = <T>(things: readonly T[]): T => things[Math.floor(random() * things.length)]!;
  // Where all score alike there are playoffs.
  const typeAt = (holeKey: string) =>
    oneOf(
      holeKey.startsWith('B')
        ? ['db', 'sb', 'wrong', 'wall', 'fallout']
        : seed % 2
          ? ['wrong']
          : ['double', 'treble', 'inner', 'outer', 'wrong', 'wall', 'fallout'],
    );

  // Makes one step of ordinary play: the next leg, the next hole, or a dart or stop on the open
  // hole.
  function playOn(game: GolfGame): void {
    if (isPaused(game)) return void ops.hfAdvanceLeg(game);
    if (game.roundComplete) return void advanceGolfHole(game);
    const free = golfAvailableCompletionDarts(game);
    // A golfer with darts must stop when no number is left, and otherwise does so about half the
    // time. One without darts has to throw, since a stop would be refused.
    const stops = golfPlayerDarts(game, currentGolfPlayer(game)).length && (!free.length || random() < 0.5);
    throwDarts(game, stops ? 'stop' : `${typeAt(game.currentHoleKey)}:${oneOf(free)}`);
  }
  const corrections: ((game: GolfGame) => unknown)[] = [
    undoGolfDart,
    ui653RestartCurrent,
    game => selectGolfPlayer(game, oneOf(game.participantIds)),
    game => ui653CorrectCurrentThrower(game, oneOf(game.participantIds)),
    game => ui653ApplyIndividualOrder(game, shuffled(game.currentTurnOrder)),
    game => {
      // After a reset or an undo there may be no dart to edit, and then this correction does
      // nothing.
      const dart = oneOf(game.darts);
      return dart && applyGolfDartEdit(game, dart.id, typeAt(dart.holeKey));
    },
    () => replaceState(clone(state)),
  ];

  function playToEnd(): GolfGame {
    for (let step = 0; state.golfGames[0]!.status !== 'complete'; step += 1) {
      // Read from the state at each step, because one of the corrections replaces the whole state
      // with a copy and an older reference would no longer be the live game.
      const game = state.golfGames[0]!;
      const progress = () =>
        `${game.currentHoleKey} ${game.darts.length} ${game.holeResults.length} ${game.status} ${game.engine?.phase}`;
      // Ordinary play has to alter at least one of these parts. A correction need not, so it is
      // not held to this.
      const before = progress();
      // A paused game is corrected more often, as each pause lasts only until the next step of
      // play.
      if (random() < (isPaused(game) ? 0.5 : 0.2)) {
        oneOf(corrections)(game);
      } else {
        playOn(game);
        if (progress() === before) throw new Error(`Play does not move on from ${before}.`);
      }
      // Checked after each step, corrections included, so a failure names the step that caused it.
      const faults = faultsOf(state.golfGames[0]!, golfers);
      // The limit turns a game that does not end into a failure; otherwise the loop would run on.
      if (faults.length || step > 20_000) throw new Error(`Step ${step}: ${faults.join(', ')}`);
    }
    return state.golfGames[0]!;
  }

  emptyClubhouse();
  // Seeds 0 to 4 give 1, 2, 3, 4 and again 1 golfer, and then the pattern repeats.
  const golfers = [...'abcd'].slice(0, 1 + ((seed % 5) % 4));
  aGolfGame(golfers, oneOf(['front9', 'back9', '18']), FORMATS[seed % 3]);
  holdSaving(() => {
    // The same game is finished three times: from the start, after being reopened, and after a
    // full reset. Reopening must make it active again, and the reset must leave no darts.
    reopenGolf(playToEnd());
    expect(state.golfGames[0]!.status).toBe('active');
    resetGolfGame(playToEnd());
    expect(state.golfGames[0]!.darts).toEqual([]);
    playToEnd();
  });
  // The state to be backed up has been through all the corrections above, not just through plain
  // play.
  expectBackupKeeps(state);
});
