/** What a harness finds of the shell and its checks on `window`. */

import { ui657ApplyNightStep } from '../../../competition/night-form/controls';
import { ui657ApplyTournamentStep } from '../../../competition/tournament-setup/steps';
import { STATE_VERSION } from '../../../core/root';
import { state } from '../../../data/document';
import { resetNewGameWorkflow } from '../../../domain/fresh-setup';
import { ui6511MickeyMarks } from '../../../games/cricket/rules';
import { golfHoleScoreFromDarts } from '../../../games/golf/rules/scoring';
import { ui660ApplyOwnerBranding } from '../../../page/brand/loading';
import {
  UI660_OWNER_LOGO_BYTES,
  UI660_OWNER_LOGO_CROP,
  UI660_OWNER_LOGO_SHA,
  UI660_OWNER_LOGO_SIZE,
  UI661_DISPLAY_LOGO_CROP,
  UI661_DISPLAY_LOGO_SIZE,
} from '../../../page/brand/pictures';
import { setupForm, ui658SyncActionBar } from '../../../setup/wizard/form';
import { ui658CanAdvance } from '../../../setup/wizard/gates';
import { UI658_STEPS, ui657Ensure } from '../../../setup/wizard/state';
import { ui657ApplyStep } from '../../../setup/wizard/steps';
import { shellRecords } from '../../../shell/app-shell';
import { applyScrollAuthority, refreshViewport } from '../../../shell/screen-marks';
import { count, goTo } from '../../fixtures/hands';
import { withFixture } from '../../harness/isolation';

/**
 * Assembles `layoutRecords`, whose entries join fixed data with direct references to functions of
 * the setup, the competition, the branding and the games. Each entry spreads `record`, directly or
 * through `LATEST`, so they all report the same state version. Calling a member therefore runs the
 * application's own function; `probe` is the one that is wrapped in `withFixture` here.
 */
const record = { stateVersion: STATE_VERSION };

/**
 * Turns '390x844' into [390, 844]. The cast checks nothing, so a text without its 'x' would
 * compile and give a pair with one member. Only the outer list is frozen, not the pairs in it.
 */
const sizesOf = (...sizes: string[]) =>
  Object.freeze(sizes.map(text => text.split('x').map(Number) as [width: number, height: number]));

export const UI657_MILESTONE = 'NO-SCROLL INTERACTION SHELL';
export const UI658_MILESTONE = 'V6.5.5 SIMPLIFIED NO-SCROLL NAVIGATION HOTFIX';

/**
 * Opens the page inside the fixture and reads everything there, as plain strings and numbers, so
 * the answer stays valid after the fixture has ended. `page` is taken from the state and shows
 * where `goTo` really led.
 */
const ui657Probe = (page = 'games') =>
  withFixture(() => {
    goTo(page);
    // Without a setup form there is no dataset, and both values become empty strings, the same as
    // for a form that lacks these marks.
    const { ui657Enhanced = '', ui657Step = '' } = setupForm()?.dataset ?? {};
    return {
      page: state.ui.page,
      bodyClass: document.body.className,
      steps: count('.ui657-step-panel'),
      enhanced: ui657Enhanced,
      formStep: ui657Step,
      familyButtons: count('[data-game-choice]'),
    };
  });

/** The last release that has touched these records. */
const LATEST = { ...record, release: 'V6.5.14', milestone: 'V6.5.14 SETUP OPTIONS ACCESSIBILITY HOTFIX' };

/**
 * Spreads stand first in each entry, so a key written after them wins. Entries built on `LATEST`
 * take their milestone from it.
 */
export const layoutRecords = {
  VqNoScrollInteractionShell: {
    ...record,
    milestone: UI657_MILESTONE,
    viewports: sizesOf(
      '390x844',
      '412x915',
      '768x1024',
      '800x1100',
      '800x1280',
      '844x390',
      '915x412',
      '1024x768',
      '1100x800',
      '1280x800',
    ),
    ensure: ui657Ensure,
    applyStep: ui657ApplyStep,
    applyNightStep: ui657ApplyNightStep,
    applyTournamentStep: ui657ApplyTournamentStep,
    refreshViewport,
    probe: ui657Probe,
  },
  VqNoScrollNavigationHotfix: {
    ...record,
    milestone: UI658_MILESTONE,
    viewports: shellRecords.VqApplicationShellHotfix.viewports,
    steps: UI658_STEPS,
    canAdvance: ui658CanAdvance,
    applyStep: ui657ApplyStep,
    syncActionBar: ui658SyncActionBar,
    runtimeErrors: shellRecords.VqGlobalScrollAuthoritySetupLayoutCorrection.runtimeErrors,
  },
  VqExactOwnerLogoHotfix: {
    ...record,
    milestone: 'V6.5.7 EXACT OWNER LOGO HOTFIX',
    logoSha: UI660_OWNER_LOGO_SHA,
    logoBytes: UI660_OWNER_LOGO_BYTES,
    logoSize: UI660_OWNER_LOGO_SIZE,
    crop: UI660_OWNER_LOGO_CROP,
    apply: ui660ApplyOwnerBranding,
  },
  VqTabletFirstShellCorrection: {
    ...LATEST,
    tabletViewports: sizesOf('1280x800', '1100x800', '1024x768', '800x1280', '768x1024'),
    phoneViewports: sizesOf('844x390', '915x412', '390x844', '412x915'),
    logoSha: UI660_OWNER_LOGO_SHA,
    logoSize: UI661_DISPLAY_LOGO_SIZE,
    logoCrop: UI661_DISPLAY_LOGO_CROP,
    // Sets the scrolling first and the branding second, whereas `apply` of the owner logo entry is
    // the branding function alone.
    apply() {
      applyScrollAuthority();
      ui660ApplyOwnerBranding();
    },
  },
  VqPhysicalGameplayFlowHotfix: {
    ...LATEST,
    resetPlay: resetNewGameWorkflow,
    mickeyMarks: ui6511MickeyMarks,
    golfHoleScore: golfHoleScoreFromDarts,
  },
};
