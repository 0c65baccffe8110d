/** What a harness finds on `window` of the checks of scorers, picker and settings. */
import { STATE_VERSION } from '../../core/root';
import { ui6523TeamSetupMarkup } from '../../setup/wizard/sides/panel';
import { published } from '../fixtures/published';
import { fixtureProbe, setupOptions } from '../layout/picker-form';
import { VqV6537ReleaseStabilization } from './turn-ends';
import { usability } from './usability';

const stateVersion = STATE_VERSION;
/**
 * Shared by two records. Each spreads it into an object of its own, so adding a field to one does
 * not touch the other, and the milestone follows the group's name.
 */
const optionsRelease = { release: 'V6.5.14', milestone: setupOptions.name, stateVersion };

/**
 * Plain values are fixed when the module loads. What depends on the page or on other published
 * objects is wrapped in a function, so it is read at the time of asking.
 */
export const screenRecords = {
  VqGolfTabletTouchTargetHotfix: { ...optionsRelease },
  VqSetupOptionsAccessibilityHotfix: { ...optionsRelease, fixtureProbe },
  VqPrivateLeaguePhysicalUsabilityStabilization: {
    release: 'V6.5.23',
    milestone: usability.name,
    stateVersion,
    teamMarkup: () => String(ui6523TeamSetupMarkup()),
  },
  VqV6537ReleaseStabilization,
  VqM15DR7: {
    milestone: 'M1.5D-R7-golf-scorecard-shared-setup-fit',
    stateVersion,
    setupStyleId: 'vq-modernization-m15c-r2-compact-setup',
    // The casual owner falls back to a name in text. The league owner is sought in two published
    // records in turn, and null says that neither supplied one. Optional chaining lets the
    // question be asked even when those records are not there.
    sharedSetupOwner: () => ({
      casual: published.VqM14ASetupLock?.setupShell ?? 'm14RenderSetupShell',
      league: published.VqM15DR3LeagueShell?.owners ?? published.VqM15DR4LeagueTeams?.sharedOwners ?? null,
    }),
    // Gives null both when the record is not published and when it has no state to report.
    golfScorecardState: () => published.VqM15CHalfGolfScorers?.golfScorecardState() ?? null,
  },
};
