/** All that a harness or the console finds of the built-in checks. Nothing here runs until it is called. */
import { VqCompleteScorerVisibilityHotfix, VqModernizationM1Runtime } from './drivers/scorer-markup';
import { targetScorerDrivers } from './drivers/target-scorers';
import { m22QaApplyVenue, m22QaSeedFixture } from './drivers/venue';
import { RUNTIME_GROUPS } from './groups';
import { launchRecords } from './launch/records';
import { layoutRecords } from './layout/shell/records';
import { VqTabletLandscapeReflow } from './layout/tablet-reflow';
import { runAcceptanceTests, Tests } from './report';
import { ruleFunctions } from './rules/functions';
import { PlatformReadiness } from './rules/platform';
import { rowsOf } from './runner';
import { v6536 } from './screens/probes';
import { screenRecords } from './screens/records';
import { visualAssertions } from './setup/family-looks';
import { VqV98AcceptanceMigration, VqV98SetupContracts } from './setup/probes';

/** By their names on `Vq` and on `window`; the members join those that another room has published there. */
const RECORDS = {
  Tests,
  PlatformReadiness,
  WenloDartsTest: { ...ruleFunctions, runAcceptanceTests, v6536 },
  VqM22Runtime: {
    runTests: () => rowsOf(...RUNTIME_GROUPS),
    qaSeedFixture: m22QaSeedFixture,
    qaApplyVenue: m22QaApplyVenue,
  },
  VqModernizationM1Runtime,
  VqCompleteScorerVisibilityHotfix,
  ...targetScorerDrivers,
  VqTabletLandscapeReflow,
  ...layoutRecords,
  VqV98AcceptanceMigration,
  VqV98SetupContracts,
  VqM14GVisual: { assertions: visualAssertions },
  ...launchRecords,
  ...screenRecords,
};

export const checkRecords = () => RECORDS;
