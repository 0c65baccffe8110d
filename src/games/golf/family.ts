/** Golf takes its place among the games. */
import { neighbour } from '../../core/neighbours';
import { Vq } from '../../core/root';
import type { GolfGame, PlayerId } from '../../data/records';
import { familyRules } from '../../domain/match/families';
import { golfPlaces } from '../../domain/match/golf-places';
import { addEngineOwner } from '../../domain/match/start/engine-owners';
import type { Contested } from '../../domain/sides/sides';
import { resetGolfGame, resetGolfPlayer } from './corrections';
import { removeGolf } from './deletion';
import { advanceGolfHole } from './play';
import { v44GolfFormatInfo } from './rules/courses';
import { setupGolfRound } from './rules/holes';
import { beginGolfLeg, newGolfEngine, nextGolfStarter, recordGolfLeg, replayGolfLeg } from './rules/legs';
import { golfHoleScoreFromDarts, golfTotals } from './rules/scoring';

/**
 * The neighbour and its method are both treated as optional, which is why `nextHoleOrder` below
 * falls back to an empty list.
 */
declare module '../../core/neighbours' {
  interface Neighbours {
    VqM15DR6PhysicalQA: { nextGolfOrder?(game: GolfGame, holeKey?: string): PlayerId[] };
  }
}

// Registration happens while this module loads, so Golf has no rules among the families until it
// has been imported.
familyRules.golf = {
  // A game is recognised by its shape: three lists must be there and `playerIds` must not be one.
  // An empty list counts, so a game without a single dart is still Golf.
  serves: ({ participantIds, holeResults, darts, playerIds }: Contested) =>
    [participantIds, holeResults, darts].every(Array.isArray) && !Array.isArray(playerIds),
  newEngine: newGolfEngine,
  legs: { record: recordGolfLeg, reset: beginGolfLeg, nextStarter: nextGolfStarter },
};

// The domain code reaches Golf through these slots and need not import from the games. They are
// plain assignments, so a second one would replace the first.
golfPlaces.setupRound = setupGolfRound;
golfPlaces.restartPlayer = resetGolfPlayer;
golfPlaces.replayLeg = replayGolfLeg;
// `show` is off by default in `resetGolfGame`; from here the scorer is to open as well.
golfPlaces.reset = game => resetGolfGame(game, { show: true });
golfPlaces.remove = removeGolf;

addEngineOwner('Golf', {
  owner: 'existing-golf-engine',
  // Sets up the current hole again for those who play it. With four golfers and two of them in a
  // playoff, only the two get a turn; passing `participantIds` there would bring back golfers who
  // are already out.
  setup: (game: GolfGame) =>
    setupGolfRound(game, game.currentHoleKey, game.phase === 'playoff' ? game.activePlayoffIds : game.participantIds),
  holeScore: golfHoleScoreFromDarts,
  totals: golfTotals,
  format: v44GolfFormatInfo,
  // An empty list means that no order is known here, not that nobody throws.
  nextHoleOrder: (game: GolfGame, holeKey?: string) =>
    neighbour('VqM15DR6PhysicalQA')?.nextGolfOrder?.(game, holeKey) ?? [],
  advanceHole: advanceGolfHole,
  rules: Object.freeze({
    water: 'cumulative +1 per Water dart',
    honour: 'previous-hole score; stable prior order for ties',
  }),
});

Vq.legacy.adapters.push({
  name: 'Golf rule engine',
  owner: 'Vq.GameEngines.Golf',
  classification: 'ADAPTER',
  reason: 'A Golf game is a record of its own and no match; its rules are reached through the engine owner.',
});
