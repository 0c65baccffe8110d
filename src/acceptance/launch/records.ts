/** The suites on launches and leagues that can be run by themselves, by the records that they are found in. */
import { standalone } from '../runner';
import { VqM15BCricketMickey, VqM15CR2R3 } from './cricket';
import { golfOrder } from './golf-holes';
import { halfItAndGolfScorers, VqM15CHalfGolf } from './half-it-and-golf';
import { halfItBuilder } from './half-it-builder';
import { VqM15DReleaseCandidate } from './league-matches';
import { lifecycle } from './legs';
import { m15dR3ViewportSnapshot, m15dR4ViewportSnapshot, rerenderProbe } from './snapshots';
import { nightSetup, teamStages } from './stages';

/**
 * Collects the suites and measurements of launches and leagues under the names by which they are
 * called from outside. Some records come ready-made from their suites, and the others are put
 * together here by wrapping a group in `standalone`. Two of them also carry a snapshot, and the
 * routing trace has a probe but no tests. The keys are the contract, so renaming one breaks its
 * callers.
 */
export const launchRecords = {
  VqM14RoutingTrace: { rerenderProbe },
  VqM15ALifecycle: { runTests: standalone(lifecycle) },
  VqM15BCricketMickey,
  VqM15CR2R3,
  VqM15CHalfGolf,
  VqM15CHalfGolfScorers: { runTests: standalone(halfItAndGolfScorers) },
  VqM15DReleaseCandidate,
  VqM15DR3LeagueShell: { runTests: standalone(nightSetup), viewportSnapshot: m15dR3ViewportSnapshot },
  VqM15DR4LeagueTeams: { runTests: standalone(teamStages), viewportSnapshot: m15dR4ViewportSnapshot },
  VqM15DR6HalfItQA: { runTests: standalone(halfItBuilder) },
  VqM15DR6PhysicalQA: { runTests: standalone(golfOrder) },
};
