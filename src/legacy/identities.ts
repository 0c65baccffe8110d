/** The names by which harnesses know the published records apart. They say nothing of what a record does. */
import { MILESTONE } from '../core/root';
import { APP_VERSION } from '../core/version';
import { publishMembers } from './window';

/**
 * The text has two uses: it is published whole as the milestone, and a version at its very start
 * is also published as the release. Rewording the beginning of an entry can therefore add, change
 * or remove its release. VqM14FR2Routing and VqM14RoutingTrace share one text on purpose of being
 * two names for it.
 */
const MILESTONES = {
  VqApplicationShellHotfix: 'V6.5.6 APPLICATION SHELL HOTFIX',
  VqLocalMasterAdminPhysicalTest: 'V6.5.22 PRIVATE LEAGUE LOCAL MASTER ADMIN + PHYSICAL TEST SOURCE',
  VqResponsiveUIModernizationFoundation: 'V6.5.24 RESPONSIVE UI MODERNIZATION FOUNDATION',
  VqAndroidResponsiveUsabilityCorrection: 'V6.5.25 ANDROID RESPONSIVE USABILITY CORRECTION',
  VqApplicationWideResponsiveShellNormalization:
    'V6.5.27 APPLICATION-WIDE RESPONSIVE SHELL / SAFE AREA / SCROLL OWNERSHIP NORMALIZATION',
  VqGlobalScrollAuthoritySetupLayoutCorrection: 'V6.5.30 GLOBAL SCROLL AUTHORITY AND SETUP LAYOUT CORRECTION',
  VqPrivateLeagueOwnerPhysicalHotfix: 'PRIVATE LEAGUE OWNER PHYSICAL / MUSIC / RESUME HOTFIX',
  VqM15DR6HalfItQA: 'M1.5D-R6-half-it-custom-refinement',
  VqM14ASetupPreview: 'M1.4A SHARED SELECT-A-GAME SETUP SHELL',
  VqM14BX01Setup: 'M1.4B X01 OPTIONS REFERENCE ADAPTER',
  VqM14R1FamilyColorLock: 'M1.4B-R1 SETUP FAMILY COLOR LOCK',
  VqM14R2FamilyColorVisibility: 'M1.4B-R2 FAMILY COLOR VISIBILITY CORRECTION',
  VqM14R3HomepageCategoryColorMatch: 'M1.4B-R3 HOMEPAGE CATEGORY COLOR MATCH',
  VqM14R4HomepageFamilyParity: 'M1.4B-R4 HOMEPAGE FAMILY COLOR PARITY CORRECTION',
  VqM14R5FamilyColorOwnership: 'M1.4B-R5 HOMEPAGE FAMILY COLOR SINGLE-SOURCE OWNERSHIP',
  VqM14R6FamilySelectorOwnership: 'M1.4B-R6 ACTUAL FAMILY SELECTOR VISUAL OWNERSHIP',
  VqM14R7GameFamilyRegistry: 'M1.4B-R7 SHARED GAME FAMILY REGISTRY + STEP 1 OWNERSHIP',
  VqM14CModeFormat: 'M1.4C SHARED MODE / MATCH FORMAT — X01 REFERENCE',
  VqM14DPlayers: 'M1.4D SHARED PLAYERS SELECTION — X01 REFERENCE',
  VqM14DR2TeamIsolation: 'M1.4D-R2 REMOVE LEGACY TEAM SLIDER / TEAM UI LEAKAGE',
  VqM14ETurnOrder: 'M1.4E SMART TEAMS / TURN ORDER',
  VqM14ER1TeamControl: 'M1.4E-R1 TEAM BALANCE + STARTING-SIDE CONTROL',
  VqM14FFinalLaunch: 'M1.4F FINAL SUMMARY + CASUAL X01 REAL GAME FLOW CONNECTION',
  VqM14FR1Routing: 'M1.4F-R1 REAL CASUAL X01 ROUTING OWNERSHIP CORRECTION',
  VqM14FR2Routing: 'M1.4F-R2 LIVE X01 ROUTING OWNER TRACE + AUTHORITATIVE CHOKEPOINT',
  VqM14RoutingTrace: 'M1.4F-R2 LIVE X01 ROUTING OWNER TRACE + AUTHORITATIVE CHOKEPOINT',
  VqM14FR3Routing: 'M1.4F-R3 CONTINUE PATH ROUTING CONVERGENCE',
  VqM14FR4Routing: 'M1.4F-R4 SELECTED-GAME AUTHORITY + FAMILY ROUTING GUARD',
  VqM14FR6FamilyRouting: 'M1.4F-R6 PRODUCTION FAMILY SELECTOR INTERACTION RESTORATION',
};

/** These have no name of their own, and carry the application's. */
const UNNAMED = [
  'VqSetupNavigationGameManagementHotfix',
  'VqSettingsGameManagementPositionHotfix',
  'VqTabletShellAcceptanceHotfix',
];

/**
 * VqM15DR6HalfItQA also appears among the Half It records, which give it no milestone; that comes
 * from the table above.
 */
export function publishIdentities(): void {
  for (const [name, milestone] of Object.entries(MILESTONES)) {
    // The pattern takes a V at the start and the digits and dots after it, and stops at the first
    // other character: 'V6.5.6 APPLICATION SHELL HOTFIX' gives 'V6.5.6'. A text such as 'M1.4C
    // SHARED MODE' does not match, and the empty list then stands in for null, which could not be
    // destructured.
    const [release] = /^V[\d.]+/.exec(milestone) ?? [];
    // Spreading undefined adds nothing, so a record without a version has no release key at all,
    // rather than one that holds undefined.
    publishMembers(name, { milestone, ...(release && { release }) });
  }
  // These take both values from the application's constants, so they change with it and need no
  // entry in the table.
  for (const name of UNNAMED) publishMembers(name, { milestone: MILESTONE, release: APP_VERSION });
}
