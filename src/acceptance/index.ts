/**
 * Publishes the built-in checks by their names. They are a seventh of the script, which few people ever run: the built
 * page keeps them as text (`scripts/kept-apart.mjs`) until one of the names is used.
 */
import { Vq } from '../core/root';
import { publishLater, publishMembers } from '../legacy/window';
import { checkRecords } from './records';

/**
 * The names come from the value checkRecords returns, so this type follows it. A record added
 * there is a compile error here until its name stands in OF_ROOT, OF_WINDOW or METHODS.
 */
type Records = ReturnType<typeof checkRecords>;

/**
 * These names become members of Vq; those in the next list become globals.
 */
const OF_ROOT = ['Tests', 'PlatformReadiness'] as const;

const OF_WINDOW = [
  'WenloDartsTest',
  'VqModernizationM1Runtime',
  'VqCompleteScorerVisibilityHotfix',
  'VqTabletLandscapeReflow',
  'VqNoScrollInteractionShell',
  'VqNoScrollNavigationHotfix',
  'VqExactOwnerLogoHotfix',
  'VqTabletFirstShellCorrection',
  'VqPhysicalGameplayFlowHotfix',
  'VqV98AcceptanceMigration',
  'VqV98SetupContracts',
  'VqM15BCricketMickey',
  'VqM15CR2R3',
  'VqM15CHalfGolf',
  'VqM15DReleaseCandidate',
  'VqGolfTabletTouchTargetHotfix',
  'VqSetupOptionsAccessibilityHotfix',
  'VqPrivateLeaguePhysicalUsabilityStabilization',
  'VqV6537ReleaseStabilization',
  'VqM15DR7',
] as const;
/**
 * Names in OF_WINDOW are published whole, so the type of METHODS leaves them out and asks for the
 * remaining records, member by member.
 */
type Own = (typeof OF_WINDOW)[number];

/** What joins the records of other rooms. */
const METHODS: { [Name in Exclude<keyof Records, Own | (typeof OF_ROOT)[number]>]: Record<keyof Records[Name], true> } =
  {
    VqM22Runtime: { runTests: true, qaSeedFixture: true, qaApplyVenue: true },
    VqM14GVisual: { assertions: true },
    VqM14RoutingTrace: { rerenderProbe: true },
    VqM15ALifecycle: { runTests: true },
    VqM15CHalfGolfScorers: { runTests: true },
    VqM15DR3LeagueShell: { runTests: true, viewportSnapshot: true },
    VqM15DR4LeagueTeams: { runTests: true, viewportSnapshot: true },
    VqM15DR6HalfItQA: { runTests: true },
    VqM15DR6PhysicalQA: { runTests: true },
    VqM13ATargetScorer: { fixtureHTML: true, auditMarkup: true, installRuntimeFixture: true, runtimeSnapshot: true },
    VqM13CCorrection: {
      snapshot: true,
      activeSnapshot: true,
      installX01Fixture: true,
      testX01Dart: true,
      testX01Visit: true,
      testMickeyDart: true,
      testEndTargetTurn: true,
    },
    VqM13DTargetScorer: { installRuntimeFixture: true, runtimeSnapshot: true, testDart: true, testEndTurn: true },
    VqM13DFormatLock: {
      installStandardFormatFixture: true,
      completeStandardFixture: true,
      advanceStandardFixture: true,
      runtimeSnapshot: true,
    },
    VqM13ERandomCricket: {
      installRuntimeFixture: true,
      runtimeSnapshot: true,
      testDart: true,
      fixtureTargets: true,
      persistRuntimeFixture: true,
    },
    VqM13FTactics: {
      installRuntimeFixture: true,
      runtimeSnapshot: true,
      testDart: true,
      testEndTurn: true,
      persistRuntimeFixture: true,
    },
    VqM13GCutthroat: {
      installRuntimeFixture: true,
      runtimeSnapshot: true,
      testDart: true,
      winReadyDiagnostic: true,
      persistRuntimeFixture: true,
    },
  };

/** The record of that name, made at its first use like all others. */
const recordOf = (name: string): object => Reflect.get(checkRecords(), name);

/**
 * Only callbacks are handed over here. The function itself does not call checkRecords, so
 * publishing the names does not build the records.
 */
export function publishChecks(): void {
  for (const name of OF_ROOT) publishLater(Vq, name, () => recordOf(name));
  for (const name of OF_WINDOW) publishLater(globalThis, name, () => recordOf(name));
  for (const [name, methods] of Object.entries(METHODS)) {
    const standIn =
      (method: string) =>
      (...given: unknown[]) =>
        Reflect.get(recordOf(name), method)(...given);
    // VqM14GVisual, for example, receives one member, `assertions`, whose call reaches the real
    // one through recordOf. The values `true` in METHODS are not read; the keys alone count.
    publishMembers(name, Object.fromEntries(Object.keys(methods).map(method => [method, standIn(method)])));
  }
}
